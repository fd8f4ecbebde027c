// Menu lines that come from the controls, with the texts, status lines and states that they give them.
#pragma once

#include "sample/Layout.h"
#include "sample/Menus.h"

#include <initializer_list>

struct Command {
    Place place;
    LONG number; // of the control's own enumeration
};

class ControlMenus {
public:
    explicit ControlMenus(MainWindow& window) : window(window) {}

    MenuLine Line(Command command, UINT key = 0) const;
    // The command of the control that has the focus; disabled while that has none of them.
    MenuLine OfFocused(std::initializer_list<Command> commands, UINT key = 0) const;
    // The submenu that the control makes for one of its command groups.
    MenuLine Group(LPCWSTR text, Command group) const;
    // A line for each command, a submenu for each group, and a separator for each -1.
    MenuLines Lines(Place place, std::initializer_list<LONG> numbers) const;

private:
    MenuLines linesOf(Place place, HMENU menu) const;

    MainWindow& window;
};
