/*
 * Builds the host's menu lines by asking the controls in the panes for their texts, states and
 * submenus. Line describes a single command and is the base of the other methods. Group has a
 * control make a real menu, and linesOf copies that menu into lines. States are read when a line
 * is built, so lines have to be built anew for each showing.
 */
#include "sample/ControlMenus.h"

#include "platform/user/Menu.h"
#include "sample/MainWindow.h"

#include <algorithm>

MenuLine ControlMenus::Line(Command command, UINT key) const {
    Pane& pane = window.PaneAt(command.place);
    const CComPtr<ICmnVisualUIHelper> control = pane.commands;
    CComBSTR text, status;
    VARIANT_BOOL enabled = VARIANT_FALSE, checked = VARIANT_FALSE;
    control->GetMenuString(command.number, &text);
    control->GetMessageString(command.number, &status);
    control->GetCommandState(command.number, &enabled, &checked);
    // The lambda holds its own reference to the control, but the pane only by reference, so the
    // pane must outlive the line.
    const auto run = [=, &pane] {
        if (command.place == Place::Text && !pane.Contains(GetFocus())) // typing usually follows
            pane.window.SetFocus();
        control->ExecuteCommand(command.number);
    };
    return {.text = text ? text.m_str : u"",
            .run = run,
            .enabled = enabled != VARIANT_FALSE,
            .checked = checked != VARIANT_FALSE,
            .status = status ? status.m_str : u"",
            .key = key};
}

// The list must not be empty: its first command supplies the line when the focused pane has none,
// and the text when the control gives none.
MenuLine ControlMenus::OfFocused(std::initializer_list<Command> commands, UINT key) const {
    const auto found = std::ranges::find(commands, window.FocusedPane().row.place, &Command::place);
    MenuLine line = Line(found == commands.end() ? *commands.begin() : *found, key);
    line.enabled = line.enabled && found != commands.end();
    if (line.text.empty()) // the page list has no texts for undo and redo
        line.text = Line(*commands.begin()).text;
    return line;
}

MenuLine ControlMenus::Group(LPCWSTR text, Command group) const {
    LONG_PTR menu = 0;
    window.PaneAt(group.place).commands->GetMenu(group.number, &menu);
    // The entries are copied before the menu is destroyed. If the control makes no menu, there are
    // no lines and the group is disabled.
    const MenuLines lines = linesOf(group.place, reinterpret_cast<HMENU>(menu));
    DestroyMenu(reinterpret_cast<HMENU>(menu));
    return {.text = text, .enabled = !lines.empty(), .submenu = lines};
}

MenuLines ControlMenus::Lines(Place place, std::initializer_list<LONG> numbers) const {
    MenuLines lines;
    for (const LONG number : numbers) {
        if (number < 0) {
            lines.push_back(menuSeparator);
            continue;
        }
        const MenuLine line = Line({place, number}), group = Group(line.text.c_str(), {place, number});
        // A group with fewer than two entries is shown as the plain command.
        lines.push_back(group.submenu.size() > 1 ? group : line);
    }
    return lines;
}

MenuLines ControlMenus::linesOf(Place place, HMENU menu) const {
    MenuLines lines;
    for (int position = 0; position < GetMenuItemCount(menu); ++position) {
        WCHAR text[200] = {};
        GetMenuStringW(menu, UINT(position), text, int(std::size(text)), MF_BYPOSITION);
        if (const HMENU inner = GetSubMenu(menu, position))
            lines.push_back({.submenu = linesOf(place, inner)});
        else
            lines.push_back(*text ? Line({place, LONG(GetMenuItemID(menu, position))}) : menuSeparator);
        if (lines.back().text.empty()) // the workflow bar has most of its texts in its menus only
            lines.back().text = text;
    }
    return lines;
}
