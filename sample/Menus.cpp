#include "sample/Menus.h"

#include "controls/docmanager/pagelist/DmcTypes.h"
#include "controls/imageviewer/IvcTypes.h"
#include "controls/thumbnails/TvcTypes.h"
#include "editor/control/TecTypes.h"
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
    if (line.text.empty()) // the page list has no texts for undo and redo
        line.text = of(window, commands.front()).text;
    return line;
}

MenuLine named(LPCWSTR text, MenuLine line) {
    line.text = text;
    return line;
}

Lines linesOf(MainWindow& window, Place place, HMENU menu) {
    Lines lines;
    for (int position = 0; position < GetMenuItemCount(menu); ++position) {
        WCHAR text[200] = {};
        GetMenuStringW(menu, UINT(position), text, int(std::size(text)), MF_BYPOSITION);
        if (const HMENU inner = GetSubMenu(menu, position))
            lines.push_back({.submenu = linesOf(window, place, inner)});
        else
            lines.push_back(*text ? of(window, {place, LONG(GetMenuItemID(menu, position))}) : separator);
        if (lines.back().text.empty()) // the workflow bar has most of its texts in its menus only
            lines.back().text = text;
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

// Commands and separators of the text editor. One whose own menu has several lines is a group.
Lines ofEditor(MainWindow& window, std::initializer_list<TECCOMMAND> commands) {
    Lines lines;
    for (const TECCOMMAND command : commands) {
        const MenuLine line = command == TEC_SEPARATOR ? separator : of(window, {Text, command});
        const MenuLine submenu = group(window, line.text.c_str(), {Text, command});
        lines.push_back(submenu.submenu.size() > 1 ? submenu : line);
    }
    return lines;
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
    const bool inEditor = window.FocusedPane().row.place == Text;
    return {
        {.text = u"&New Document", .run = [&] { window.session.NewDocument(); }, .key = 'N'},
        {.text = u"&Open Document...", .run = [&] { window.documents.Open(); }, .key = 'O'},
        {.text = u"&Close Document",
         .run = [&] { window.documents.Close(window.session.document); },
         .key = 'W'},
        step(window, u"&Add Pictures...", STEP_LOAD, {}),
        step(window, u"Sca&n", STEP_SCAN, {}),
        separator,
        step(window, u"&Save Document...", STEP_SAVE, PAGES_ALL, 'S'),
        step(window, u"&Export Text...", STEP_EXPORT, PAGES_ALL),
        separator,
        named(u"&Print Image...", of(window, {Image, IVC_CMD_PRINT}, inEditor ? 0 : 'P')),
        named(u"Print &Text...", of(window, {Text, TEC_CMD_PRINT}, inEditor ? 'P' : 0)),
        separator,
        {.text = u"&Quit", .run = [&] { window.PostMessage(WM_CLOSE); }, .key = 'Q'},
    };
}

Lines editMenu(MainWindow& window) {
    return {
        ofFocused(window,
                  {{Documents, TVC_UNDO}, {PageList, DMC_UNDO}, {Image, IVC_CMD_UNDO}, {Text, TEC_CMD_UNDO}},
                  'Z'),
        ofFocused(window,
                  {{Documents, TVC_REDO}, {PageList, DMC_REDO}, {Image, IVC_CMD_REDO}, {Text, TEC_CMD_REDO}},
                  'Y'),
        separator,
        ofFocused(window, {{Text, TEC_CMD_CUT}}, 'X'),
        ofFocused(window, {{Documents, TVC_COPY}, {PageList, DMC_EDIT_COPY}, {Text, TEC_CMD_COPY}}, 'C'),
        ofFocused(window, {{Documents, TVC_PASTE}, {PageList, DMC_EDIT_PASTE}, {Text, TEC_CMD_PASTE}}, 'V'),
        ofFocused(window, {{Documents, TVC_CLEAR},
                           {PageList, DMC_CLEAR},
                           {Image, IVC_CMD_ZONE_REMOVE},
                           {Text, TEC_CMD_CLEAR}}),
        ofFocused(window,
                  {{Documents, TVC_SELECTALL},
                   {PageList, DMC_SELECTALL},
                   {Image, IVC_CMD_ZONE_SELECT_ALL},
                   {Text, TEC_CMD_SELECTALL}},
                  'A'),
        separator,
        of(window, {Text, TEC_CMD_FINDDLG}, 'F'),
        of(window, {Text, TEC_CMD_REPLACEDLG}, 'H'),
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

Lines textMenu(MainWindow& window) {
    Lines lines = ofEditor(window, {TEC_CMD_VIEW_FACSIVIEW, TEC_CMD_VIEW_FORMATTEDTEXT,
                                    TEC_CMD_VIEW_PLAINTEXT, TEC_SEPARATOR, TEC_GRP_ZOOM, TEC_GRP_MMTUNIT,
                                    TEC_SEPARATOR, TEC_CMD_TOGGLE_NONPRCHARS, TEC_CMD_TOGGLE_HEADERFOOTER,
                                    TEC_CMD_TOGGLE_READINGORDER, TEC_CMD_TOGGLE_WORDWRAP, TEC_SEPARATOR});
    lines.push_back({.text = u"&Bars",
                     .submenu = ofEditor(window, {TEC_CMD_TOGGLE_RULERBAR, TEC_CMD_TOGGLE_FORMATBAR,
                                                  TEC_CMD_TOGGLE_MARKTEXTBAR, TEC_CMD_TOGGLE_FORMDRAWINGBAR,
                                                  TEC_CMD_TOGGLE_FORMARRANGEBAR, TEC_CMD_TOGGLE_CHARMAPBAR,
                                                  TEC_CMD_TOGGLE_PROOFBAR, TEC_CMD_TOGGLE_STATUSBAR})});
    return lines;
}

Lines formatMenu(MainWindow& window) {
    return ofEditor(window, {TEC_CMD_FONTDLG, TEC_CMD_PARADLG, TEC_CMD_BULNUMDLG, TEC_CMD_TABSDLG,
                             TEC_CMD_DROPCAPDLG, TEC_CMD_STYLEDLG, TEC_SEPARATOR, TEC_GRP_PARAALIGN,
                             TEC_GRP_CELLALIGN, TEC_CMD_MERGECELLS, TEC_CMD_SPLITCELLS, TEC_SEPARATOR,
                             TEC_GRP_HLINK, TEC_GRP_EDITPICTURE});
}

Lines reviewMenu(MainWindow& window) {
    return ofEditor(window,
                    {TEC_CMD_PROOFREADDLG, TEC_CMD_NEXTSUSPECT, TEC_CMD_RECHECKPAGE, TEC_CMD_LANGUAGEDLG,
                     TEC_SEPARATOR, TEC_CMD_TOGGLE_VERIFIER, TEC_CMD_TOGGLE_VERIFIERDYNAMIC,
                     TEC_CMD_ZONE_TOGGLE_VALIDATION, TEC_SEPARATOR, TEC_CMD_TRAINCHARDLG,
                     TEC_CMD_EDITTRAININGDLG, TEC_SEPARATOR, TEC_CMD_MARKTEXTDLG, TEC_GRP_MARKTEXT,
                     TEC_SEPARATOR, TEC_CMD_TTS_TOGGLE_SPEECHMODE, TEC_CMD_TTS_SPEECHSETTINGSDLG});
}

Lines processMenu(MainWindow& window) {
    return {
        step(window, u"&Recognize Selected Pages", STEP_RECOGNIZE, PAGES_SELECTED, VK_F5),
        step(window, u"Recognize &All Pages", STEP_RECOGNIZE, PAGES_ALL),
        separator,
        group(window, u"&Workflow", {WorkflowBar, WBC_GRP_WORKFLOW}),
        group(window, u"S&ource", {WorkflowBar, WBC_GRP_SOURCE}),
        group(window, u"&Layout", {WorkflowBar, WBC_GRP_PROCESS}),
        group(window, u"&Target", {WorkflowBar, WBC_GRP_TARGET}),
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
        of(window, {WorkflowBar, WBC_CMD_ASSISTANT}),
        of(window, {WorkflowBar, WBC_CMD_WFRESULT}),
        {.text = u"&Two-Step Bar",
         .run = [&] { window.bar.SetMode(window.bar.Mode() == WBC_MODE_123 ? WBC_MODE_1_23 : WBC_MODE_123); },
         .enabled = !window.session.IsRunning(),
         .checked = window.bar.Mode() == WBC_MODE_1_23},
        separator,
        line(u"Show &Viewer", &WorkflowTools::ShowViewer),
        line(u"Viewer &Options...", &WorkflowTools::ShowViewerProperties),
        line(u"&Steps Offered...", &WorkflowTools::ShowStepProperties),
    };
}

Lines optionsMenu(MainWindow& window) {
    Lines lines;
    for (Pane& pane : window.panes)
        if (pane.row.place != WorkflowBar) // it has no property pages
            lines.push_back({pane.row.title + std::u16string(u"..."), [&] {
                                 pane.row.place == Documents ? window.documents.ShowThumbnailProperties()
                                                             : pane.ShowProperties();
                             }});
    lines.insert(lines.end(),
                 {
                     separator,
                     {u"&Scanner Settings...", [&] { ShowScannerSettings(window, window.session); }},
                     {u"Scanner &Window...", [&] { ShowScannerProperties(window); }},
                     {u"&Put Paper on the Scanner...", [&] { PutPaperOnScanner(window, window.session); }},
                     {u"E&xport Format...", [&] { ChooseExportFormat(window, window.session); }},
                     {u"&Fonts...", [&] { ChooseFonts(window, window.session); }},
                     {u"&Characters...", [&] { ShowCharacters(window, window.session); }},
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
    {u"&Text", textMenu},       {u"Fo&rmat", formatMenu},     {u"Re&view", reviewMenu},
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
