// A person who looks at everything in every dialog that opens: each tab, option and list entry, and the
// dialog behind each button that ends in "...". Then the dialog is cancelled. The test fails on a text that
// is cut off, on controls that overlap or stick out, and on a mnemonic that is shown twice.
//
// With LUMERIC_DIALOG_PICTURES set to a folder, each dialog and page is saved there as a picture.
#pragma once

#include "platform/gdi/TextWatch.h"
#include "platform/robot/Robot.h"

#include <set>

class DialogTour {
public:
    using Seen = platform::Seen;

    // Answers every modal loop for which the robot has no other answer. `name` begins the names of pictures.
    DialogTour(platform::Robot& robot, std::string name);
    ~DialogTour();

    void look(Seen window);    // as it is now
    void explore(Seen window); // and in all states, except for pages like one that has been explored
    void dismiss(Seen dialog);

    std::string stop;    // what is being opened, for messages
    int windowsSeen = 0; // how often a visible window was looked at
    std::set<uint32_t> templatesSeen;
    std::function<bool(const platform::DrawnText&)> mayBeCut; // optional

private:
    void answer(const platform::ModalLoop& loop);
    void chooseFromMenu(Seen menu);
    void explorePage(Seen window);
    void tryControl(Seen window, Seen control);
    void tryRows(Seen window, Seen list, int count);
    void tryEntries(Seen window, Seen box);
    void openDialogsBehind(Seen button);
    void measure(const platform::DrawnText& drawn);
    void checkPlaces(Seen parent);
    void savePicture(Seen window);
    void fail(Seen window, const std::string& what);

    platform::Robot& robot;
    const std::string name;
    const platform::TextWatch watch{[this](const platform::DrawnText& drawn) { measure(drawn); }};
    std::set<std::u16string> explored;
    std::set<std::string> failures; // each is reported once
    int pictures = 0;
    struct {
        int next = 0, count = 0;
    } menuLines; // of the menu behind the button that is being pressed
};
