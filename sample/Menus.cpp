#include "sample/Menus.h"

#include "controls/imageviewer/IvcTypes.h"
#include "controls/thumbnails/TvcTypes.h"
#include "platform/user/Menu.h"
#include "sample/MainWindow.h"
#include "sample/Tools.h"

#include <algorithm>

namespace {

using enum Place;
using Lines = std::vector<MenuLine>;

const MenuLine separator;

// ---- lines of the controls ----

struct Command {
    Place place;
    LONG number; // of the control's own enumeration
};

// With the text, status line and state that the control gives it.
MenuLine of(MainWindow& window, Command command, UINT key = 0) {
    const CComPtr<ICmnVisualUIHelper> control = window.PaneAt(command.place).commands;
    CComBSTR text, status;
    VARIANT_BOOL enabled = VARIANT_FALSE, checked = VARIANT_FALSE;
    control->GetMenuString(command.number, &text);
    control->GetMessageString(command.number, &status);
    control->GetCommandState(command.number, &enabled, &checked);
    return {text ? text.m_str : u"",     [=] { control->ExecuteCommand(command.number); },
            enabled != VARIANT_FALSE,    checked != VARIANT_FALSE,
            status ? status.m_str : u"", key};
}

// The command of the control that has the focus; disabled while that has none of them.
MenuLine ofFocused(MainWindow& window, const std::vector<Command>& commands, UINT key = 0) {
    const auto found = std::ranges::find(commands, window.FocusedPane().row.place, &Command::place);
    MenuLine line = of(window, found == commands.end() ? commands.front() : *found, key);
    line.enabled = line.enabled && found != commands.end();
    return line;
}

Lines linesOf(MainWindow& window, Place place, HMENU menu) {
    Lines lines;
    for (int position = 0; position < GetMenuItemCount(menu); ++position) {
        WCHAR text[200] = {};
        GetMenuStringW(menu, UINT(position), text, int(std::size(text)), MF_BYPOSITION);
        if (const HMENU inner = GetSubMenu(menu, position))
            lines.push_back({.text = text, .submenu = linesOf(window, place, inner)});
        else
            lines.push_back(*text ? of(window, {place, LONG(GetMenuItemID(menu, position))}) : separator);
    }
    return lines;
}

// The submenu that the control makes for one of its command groups.
MenuLine group(MainWindow& window, LPCWSTR text, Command command) {
    LONG_PTR menu = 0;
    window.PaneAt(command.place).commands->GetMenu(command.number, &menu);
    const Lines lines = linesOf(window, command.place, reinterpret_cast<HMENU>(menu));
    DestroyMenu(reinterpret_cast<HMENU>(menu));
    return {.text = text, .enabled = !lines.empty(), .submenu = lines};
}

// ---- the host's own lines ----

// A built-in workflow, on those pages where it needs any.
MenuLine step(MainWindow& window, LPCWSTR text, LONG kind, std::optional<LONG> pages, UINT key = 0) {
    Session& session = window.session;
    return {.text = text,
            .run = [=, &session] { session.Run(kind, pages.value_or(PAGES_ALL)); },
            .enabled = !session.IsRunning() && (!pages || session.HasPages()),
            .key = key};
}

MenuLine languages(Session& session) {
    static constexpr std::pair<LPCWSTR, LONG> all[] = {{u"English", 0},
                                                       {u"Deutsch", 1},
                                                       {u"Español", 10},
                                                       {u"Français", 2},
                                                       {u"Italiano", 13},
                                                       {u"Nederlands", 3},
                                                       {u"Português (Brasil)", 45},
                                                       {u"Svenska", 5},
                                                       {u"Русский", 36}};
    MenuLine line{u"&Language of the Controls"};
    for (const auto& language : all)
        line.submenu.push_back({.text = language.first,
                                .run = [&] { session.SetLanguage(language.second); },
                                .checked = session.Language() == language.second});
    return line;
}

// ---- the menus ----

Lines fileMenu(MainWindow& window) {
    return {
        step(window, u"&Open Document...", STEP_OPEN, {}, 'O'),
        step(window, u"&Add Pictures...", STEP_LOAD, {}),
        step(window, u"Sca&n", STEP_SCAN, {}),
        separator,
        step(window, u"&Save Document...", STEP_SAVE, PAGES_ALL, 'S'),
        step(window, u"&Export Text...", STEP_EXPORT, PAGES_ALL),
        separator,
        of(window, {Image, IVC_CMD_PRINT}, 'P'),
        separator,
        {.text = u"&Quit", .run = [&] { window.PostMessage(WM_CLOSE); }, .key = 'Q'},
    };
}

Lines editMenu(MainWindow& window) {
    return {
        ofFocused(window, {{Documents, TVC_UNDO}, {Image, IVC_CMD_UNDO}}, 'Z'),
        ofFocused(window, {{Documents, TVC_REDO}, {Image, IVC_CMD_REDO}}, 'Y'),
        separator,
        ofFocused(window, {{Documents, TVC_COPY}}, 'C'),
        ofFocused(window, {{Documents, TVC_PASTE}}, 'V'),
        ofFocused(window, {{Documents, TVC_CLEAR}, {Image, IVC_CMD_ZONE_REMOVE}}),
        ofFocused(window, {{Documents, TVC_SELECTALL}, {Image, IVC_CMD_ZONE_SELECT_ALL}}, 'A'),
        separator,
        of(window, {Documents, TVC_GOTOPAGE}, 'G'),
    };
}

Lines imageMenu(MainWindow& window) {
    return {
        of(window, {Image, IVC_CMD_ZOOMIN}),
        of(window, {Image, IVC_CMD_ZOOMOUT}),
        group(window, u"&Zoom", {Image, IVC_GRP_ZOOM}),
        group(window, u"&Rotate", {Image, IVC_GRP_ROTATE}),
        separator,
        of(window, {Image, IVC_CMD_REORDER}),
        of(window, {Image, IVC_CMD_ZONE_REMOVE_ALL}),
        separator,
        of(window, {Image, IVC_CMD_TOGGLE_OVERVIEW}),
    };
}

Lines processMenu(MainWindow& window) {
    return {
        step(window, u"&Recognize Selected Pages", STEP_RECOGNIZE, PAGES_SELECTED, VK_F5),
        step(window, u"Recognize &All Pages", STEP_RECOGNIZE, PAGES_ALL),
        separator,
        {.text = u"&Stop",
         .run = [&] { window.session.Stop(); },
         .enabled = window.session.IsRunning(),
         .key = VK_F12},
    };
}

Lines workflowMenu(MainWindow& window) {
    const auto line = [&](LPCWSTR text, void (WorkflowTools::*command)(HWND), bool enabled = true) {
        return MenuLine{text, [&window, command] { (window.workflows.*command)(window); }, enabled};
    };
    return {
        line(u"&New Workflow...", &WorkflowTools::Create),
        line(u"&Edit Workflow...", &WorkflowTools::Edit),
        line(u"&Run Workflow...", &WorkflowTools::Run, !window.session.IsRunning()),
        separator,
        line(u"Show &Viewer", &WorkflowTools::ShowViewer),
        line(u"Viewer &Options...", &WorkflowTools::ShowViewerProperties),
        line(u"&Steps Offered...", &WorkflowTools::ShowStepProperties),
    };
}

Lines optionsMenu(MainWindow& window) {
    Lines lines;
    for (Pane& pane : window.panes)
        lines.push_back({pane.row.title + std::u16string(u"..."), [&] { pane.ShowProperties(); }});
    lines.insert(lines.end(),
                 {
                     separator,
                     {u"&Scanner Settings...", [&] { ShowScannerSettings(window, window.session); }},
                     {u"Scanner &Window...", [&] { ShowScannerProperties(window); }},
                     {u"&Put Paper on the Scanner...", [&] { PutPaperOnScanner(window, window.session); }},
                     {u"E&xport Format...", [&] { ChooseExportFormat(window, window.session); }},
                     {u"&Fonts...", [&] { ChooseFonts(window, window.session); }},
                     separator,
                     languages(window.session),
                 });
    return lines;
}

const struct {
    LPCWSTR title;
    Lines (*make)(MainWindow& window);
} menuTable[] = {
    {u"&File", fileMenu},       {u"&Edit", editMenu},         {u"&Image", imageMenu},
    {u"&Process", processMenu}, {u"&Workflow", workflowMenu}, {u"&Options", optionsMenu},
};

bool isFunctionKey(UINT key) { return key >= UINT(VK_F1) && key <= UINT(VK_F12); }

std::u16string shortcutName(UINT key) {
    return platform::fromUtf8(isFunctionKey(key) ? "F" + std::to_string(key - VK_F1 + 1)
                                                 : std::string("Ctrl+") + char(key));
}

} // namespace

std::vector<std::u16string> MenuTitles() {
    std::vector<std::u16string> titles;
    for (const auto& menu : menuTable)
        titles.push_back(menu.title);
    return titles;
}

std::vector<MenuLine> MakeMenu(MainWindow& window, int index) {
    Lines lines = menuTable[index].make(window);
    for (MenuLine& line : lines)
        if (line.key && line.text.find(u'\t') == std::u16string::npos)
            line.text += u'\t' + shortcutName(line.key);
    return lines;
}

bool RunShortcut(MainWindow& window, UINT key) {
    const bool control = GetKeyState(VK_CONTROL) < 0;
    if (key == UINT(VK_CONTROL) || GetKeyState(VK_SHIFT) < 0 || control == isFunctionKey(key))
        return false;
    for (const auto& menu : menuTable)
        for (const MenuLine& line : menu.make(window))
            if (line.key == key && line.enabled)
                return line.run(), true;
    return false;
}
