// A person who uses whatever can be reached: the controls, their floating windows, and the dialogs and menus
// that open on the way.
#pragma once

#include "platform/robot/Robot.h"
#include "tests/random/RandomHost.h"

class RandomPerson {
public:
    RandomPerson(platform::Robot& robot, Dice& dice, Journal& journal, RandomHost& host)
        : robot(robot), dice(dice), journal(journal), host(host) {}

    // Calls `act` a few times while the loop is open, then closes it.
    void answer(const platform::ModalLoop& loop, const std::function<void()>& act);

    void click();
    void doubleClick();
    void rightClick();
    void pressButton();
    void drag();
    void wheel();
    void hover();
    void pressKey();
    void pressShortcut();
    void type();
    void wait();

private:
    HWND chooseArea();
    POINT choosePoint(HWND area);
    POINT choosePoint() { return choosePoint(chooseArea()); }
    const platform::Robot::Keys& chooseModifiers();
    bool mayType();
    void use(const platform::ModalLoop& loop, const std::function<void()>& act);
    void chooseFromMenu(const platform::ModalLoop& menu);
    void chooseFile();
    void close(const platform::ModalLoop& loop);

    platform::Robot& robot;
    Dice& dice;
    Journal& journal;
    RandomHost& host;
    std::vector<const platform::ModalLoop*> loops; // those being answered, innermost last
    std::vector<POINT> recentPoints;               // what was drawn there has its handles there
};
