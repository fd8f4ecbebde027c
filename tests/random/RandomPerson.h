// A person who uses whatever can be reached: the controls, their floating windows, and the dialogs and menus
// that open on the way.
#pragma once

#include "platform/robot/Robot.h"
#include "tests/random/RandomHost.h"
#include "toolkit/speech/DictationProduct.h"
#include "toolkit/speech/Microphone.h"

#include <optional>

class RandomPerson {
public:
    RandomPerson(platform::Robot& robot, Dice& dice, Journal& journal, RandomHost& host);

    // Calls `act` a few times while the loop is open, then closes it.
    void answer(const platform::ModalLoop& loop, const std::function<void()>& act);

    void click();
    void doubleClick();
    void rightClick();
    void pressButton();
    void pressTool();
    void pickRow();
    void drag();
    void dragWhatIsClicked();
    void dragAHandle();
    void dragWithAKey();
    void wheel();
    void hover();
    void pressKey();
    void pressShortcut();
    void type();
    void fillIn();
    void speak();
    void wait();

private:
    HWND chooseArea();
    POINT choosePoint(HWND area);
    POINT choosePoint() { return choosePoint(chooseArea()); }
    POINT chooseTarget(HWND area, POINT from);
    void dragFrom(HWND area, POINT from);
    HWND chooseWindow(const std::function<bool(platform::Seen)>& suits);
    void clickRow(platform::Seen list);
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
    std::optional<toolkit::Microphone> microphone; // at most one of these two is installed
    std::optional<toolkit::DictationProduct> dictation;
};
