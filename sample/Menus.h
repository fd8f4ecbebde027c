// The main window's menus and shortcuts. A menu is made anew each time it opens, so its texts and states are
// always the controls' present ones.
#pragma once

#include "platform/core/Types.h"

#include <functional>
#include <string>
#include <vector>

class MainWindow;

// One line of a menu as it is now. Without a text it is a separator.
struct MenuLine {
    std::u16string text;
    std::function<void()> run;
    bool enabled = true;
    bool checked = false;
    std::u16string status; // shown while the line is highlighted
    UINT key = 0;          // its shortcut: a function key alone, any other with Ctrl
    std::vector<MenuLine> submenu;
};
using MenuLines = std::vector<MenuLine>;
inline const MenuLine menuSeparator;

int MenuCount();
std::vector<std::u16string> MenuTitles();
MenuLines MakeMenu(MainWindow& window, int index);
bool RunShortcut(MainWindow& window, UINT key); // false when no enabled line has it
