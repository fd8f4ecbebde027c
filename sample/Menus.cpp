/*
 * Builds each menu as a list of lines that carry their text, state, shortcut and action, partly
 * from the host's own commands and partly from those that the controls offer through ControlMenus.
 * menuTable sets the order, and its index is what MenuTitles, MakeMenu and the menu bar share.
 * RunShortcut builds the same lines and looks for the pressed key among them, so a shortcut can do
 * just what its line could do at that moment. The lines are run after the functions that made them
 * have returned, so their actions may refer to the window and the session but must copy local
 * values.
 */
#include "sample/Menus.h"

#include "controls/docmanager/pagelist/DmcTypes.h"
#include "controls/imageviewer/IvcTypes.h"
#include "controls/thumbnails/TvcTypes.h"
#include "editor/control/TecTypes.h"
#include "frame/control/UILanguageTypes.h"
#include "platform/core/Translation.h"
#include "platform/user/Mnemonic.h"
#include "sample/ControlMenus.h"
#include "sample/MainWindow.h"
#include "sample/ReadingLanguages.h"
#include "sample/Recognizing.h"
#include "sample/Saving.h"
#include "sample/Tools.h"
#include "sample/TrainingFiles.h"

#include <algorithm>
#include <iterator>

using platform::tr;
using platform::translatable;

namespace {

using enum Place;

// ---- the host's own lines ----

MenuLine named(LPCWSTR text, MenuLine line) {
    // The line keeps its action, state and shortcut; only the text is replaced by the host's.
    line.text = text;
    return line;
}

// A built-in workflow, on those pages where it needs any.
MenuLine step(Session& session, LPCWSTR text, LONG kind, std::optional<LONG> pages = {}, UINT key = 0) {
    // Without pages given, the step is offered for an empty document too and runs with PAGES_ALL.
    // With them, it needs a document that has pages. Both forms are disabled while a workflow
    // runs. The kind and the pages are copied into the action, since the parameters are gone when
    // it is run.
    return {.text = text,
            .run = [=, &session] { session.Run(kind, pages.value_or(PAGES_ALL)); },
            .enabled = !session.IsRunning() && (!pages || session.HasPages()),
            .key = key};
}

// The keyboard's way from document to document.
MenuLines documentLines(Session& session) {
    MenuLines lines;
    for (const CComPtr<IHDocument>& document : session.Documents()) {
        CString title = StoreOf(document)->data.title.c_str();
        // In a menu a single & marks the next letter, so one in a title has to be doubled to be
        // seen. The title R&D in third place becomes "&3 R&&D".
        title.Replace(u"&", u"&&");
        // The size before the push gives the number, so counting starts at 1. From the tenth
        // document on, the marked digit is the first one only, so 10 shares its letter with 1
        // until the letters are made distinct.
        lines.push_back({.text = platform::format(u"&%d %s", {lines.size() + 1, LPCWSTR(title)}),
                         .run = [document] { document->put_Active(VARIANT_TRUE); },
                         .checked = document == session.document});
    }
    return lines;
}

// ---- the menus ----

MenuLines fileMenu(MainWindow& window, const ControlMenus& controls) {
    // A reference caught by [&] stands for the object itself, which is still there when a line is
    // run. A plain local such as inEditor would not be, so no action here uses one.
    Session& session = window.session;
    // This decides who gets a shortcut that both panes could use: Ctrl+P prints the text while the
    // editor has the focus, and the image otherwise. A key of 0 leaves a line without a shortcut,
    // so the two never compete.
    const bool inEditor = window.FocusedPane().row.place == Text;
    const bool savable = session.HasPages(); // during a workflow, they say why it can't be saved
    MenuLines lines = {
        {.text = tr(u"&New Document"), .run = [&] { window.documents.New(); }, .key = 'N'},
        {.text = tr(u"&Open Document..."), .run = [&] { window.documents.Open(); }, .key = 'O'},
        {.text = tr(u"&Close Document"),
         .run = [&] { window.documents.Close(session.document); },
         .key = 'W'},
        menuSeparator,
        step(session, tr(u"Add &Pictures..."), STEP_LOAD, {}, inEditor ? 0 : 'L'), // there it aligns text
        step(session, tr(u"Scan Pa&ges"), STEP_SCAN),
        menuSeparator,
        {.text = tr(u"&Save"),
         .run = [&] { SaveDocument(window, session.document); },
         .enabled = savable,
         .key = 'S'},
        {.text = tr(u"Save &As..."),
         .run = [&] { SaveDocumentAs(window, session.document); },
         .enabled = savable},
        step(session, tr(u"&Export Text..."), STEP_EXPORT, PAGES_ALL),
        menuSeparator,
        named(tr(u"Print &Image..."), controls.Line({Image, IVC_CMD_PRINT}, inEditor ? 0 : 'P')),
        named(tr(u"Print &Text..."), controls.Line({Text, TEC_CMD_PRINT}, inEditor ? 'P' : 0)),
        menuSeparator,
    };
    std::ranges::move(documentLines(session), std::back_inserter(lines));
    lines.push_back(menuSeparator);
    // The message is posted, not sent, so the window starts to close only after this action has
    // returned to the menu or shortcut code that called it.
    lines.push_back({.text = tr(u"&Quit"), .run = [&] { window.PostMessage(WM_CLOSE); }, .key = 'Q'});
    return lines;
}

// The same act has another command number in each control, hence the pairs of place and command. A
// place that is missing from a list has no such command here: Cut, for instance, is given for the
// text alone. The last three lines name one fixed place, so they do not depend on the focus. The
// window is unused, but the parameter has to be there to fit menuTable.
MenuLines editMenu(MainWindow&, const ControlMenus& controls) {
    return {
        controls.OfFocused(
            {{Documents, TVC_UNDO}, {PageList, DMC_UNDO}, {Image, IVC_CMD_UNDO}, {Text, TEC_CMD_UNDO}}, 'Z'),
        controls.OfFocused(
            {{Documents, TVC_REDO}, {PageList, DMC_REDO}, {Image, IVC_CMD_REDO}, {Text, TEC_CMD_REDO}}, 'Y'),
        menuSeparator,
        controls.OfFocused({{Text, TEC_CMD_CUT}}, 'X'),
        controls.OfFocused({{Documents, TVC_COPY}, {PageList, DMC_EDIT_COPY}, {Text, TEC_CMD_COPY}}, 'C'),
        controls.OfFocused({{Documents, TVC_PASTE}, {PageList, DMC_EDIT_PASTE}, {Text, TEC_CMD_PASTE}}, 'V'),
        controls.OfFocused({{Documents, TVC_CLEAR},
                            {PageList, DMC_CLEAR},
                            {Image, IVC_CMD_ZONE_REMOVE},
                            {Text, TEC_CMD_CLEAR}}),
        controls.OfFocused({{Documents, TVC_SELECTALL},
                            {PageList, DMC_SELECTALL},
                            {Image, IVC_CMD_ZONE_SELECT_ALL},
                            {Text, TEC_CMD_SELECTALL}},
                           'A'),
        menuSeparator,
        controls.Line({Text, TEC_CMD_FINDDLG}, 'F'),
        controls.Line({Text, TEC_CMD_REPLACEDLG}, 'H'),
        controls.Line({Documents, TVC_GOTOPAGE}, 'G'),
    };
}

// A single command is asked for with Line, a group with Group under a title of the host's, and a
// run of commands with Lines, where the control's own separator number divides them.
MenuLines imageMenu(MainWindow&, const ControlMenus& controls) {
    return {
        controls.Line({Image, IVC_CMD_ZOOMIN}),
        controls.Line({Image, IVC_CMD_ZOOMOUT}),
        controls.Group(tr(u"&Zoom"), {Image, IVC_GRP_ZOOM}),
        controls.Group(tr(u"&Rotate"), {Image, IVC_GRP_ROTATE}),
        {.text = tr(u"&Go To"),
         .submenu = controls.Lines(Image, {IVC_CMD_GOTO_FIRST_PAGE, IVC_CMD_GOTO_PREV_PAGE,
                                           IVC_CMD_GOTO_NEXT_PAGE, IVC_CMD_GOTO_LAST_PAGE})},
        menuSeparator,
        {.text = tr(u"&Draw Zones"),
         .submenu =
             controls.Lines(Image, {IVC_CMD_SELECT, IVC_SEPARATOR, IVC_CMD_ZONE_DRW_TEXT,
                                    IVC_CMD_ZONE_DRW_TABLE, IVC_CMD_ZONE_DRW_GRAPHICS, IVC_CMD_ZONE_DRW_FORM,
                                    IVC_CMD_ZONE_DRW_PROCESS, IVC_CMD_ZONE_DRW_IGNORE})},
        controls.Line({Image, IVC_CMD_SPB}),
        controls.Line({Image, IVC_CMD_SIB}),
        controls.Line({Image, IVC_CMD_REORDER}),
        controls.Line({Image, IVC_CMD_ZONE_REMOVE_ALL}),
        menuSeparator,
        controls.Line({Image, IVC_CMD_TOGGLE_OVERVIEW}),
    };
}

MenuLines textMenu(MainWindow&, const ControlMenus& controls) {
    // Numbers of groups and of commands may be mixed in one list. The separator at its end divides
    // the control's lines from the submenu that is added below.
    MenuLines lines =
        controls.Lines(Text, {TEC_CMD_VIEW_FACSIVIEW, TEC_CMD_VIEW_FORMATTEDTEXT, TEC_CMD_VIEW_PLAINTEXT,
                              TEC_SEPARATOR, TEC_GRP_ZOOM, TEC_GRP_MMTUNIT, TEC_SEPARATOR,
                              TEC_CMD_TOGGLE_NONPRCHARS, TEC_CMD_TOGGLE_HEADERFOOTER,
                              TEC_CMD_TOGGLE_READINGORDER, TEC_CMD_TOGGLE_WORDWRAP, TEC_SEPARATOR});
    lines.push_back(
        {.text = tr(u"&Bars"),
         .submenu = controls.Lines(Text, {TEC_CMD_TOGGLE_RULERBAR, TEC_CMD_TOGGLE_FORMATBAR,
                                          TEC_CMD_TOGGLE_MARKTEXTBAR, TEC_CMD_TOGGLE_FORMDRAWINGBAR,
                                          TEC_CMD_TOGGLE_FORMARRANGEBAR, TEC_CMD_TOGGLE_CHARMAPBAR,
                                          TEC_CMD_TOGGLE_PROOFBAR, TEC_CMD_TOGGLE_STATUSBAR})});
    return lines;
}

// All of these act on the text, so their numbers are the editor's, including the separators.
MenuLines formatMenu(MainWindow&, const ControlMenus& controls) {
    return controls.Lines(Text, {TEC_CMD_FONTDLG, TEC_CMD_PARADLG, TEC_CMD_BULNUMDLG, TEC_CMD_TABSDLG,
                                 TEC_CMD_DROPCAPDLG, TEC_CMD_STYLEDLG, TEC_SEPARATOR, TEC_GRP_PARAALIGN,
                                 TEC_GRP_CELLALIGN, TEC_CMD_MERGECELLS, TEC_CMD_SPLITCELLS, TEC_SEPARATOR,
                                 TEC_GRP_HLINK, TEC_GRP_EDITPICTURE});
}

MenuLines reviewMenu(MainWindow& window, const ControlMenus& controls) {
    Session& session = window.session;
    // This is a local, so the line that saves the training takes a copy of it. The copy holds a
    // reference to the control's interface for as long as the line exists.
    const CComQIPtr<ITec> editor(window.PaneAt(Text).commands);
    MenuLines lines = controls.Lines(
        Text,
        {TEC_CMD_PROOFREADDLG, TEC_CMD_NEXTSUSPECT, TEC_CMD_RECHECKPAGE, TEC_CMD_LANGUAGEDLG, TEC_SEPARATOR,
         TEC_CMD_TOGGLE_VERIFIER, TEC_CMD_TOGGLE_VERIFIERDYNAMIC, TEC_CMD_ZONE_TOGGLE_VALIDATION,
         TEC_SEPARATOR, TEC_CMD_MARKTEXTDLG, TEC_GRP_MARKTEXT, TEC_SEPARATOR, TEC_CMD_TTS_TOGGLE_SPEECHMODE,
         TEC_CMD_TTS_SPEECHSETTINGSDLG, TEC_SEPARATOR, TEC_CMD_TRAINCHARDLG, TEC_CMD_EDITTRAININGDLG});
    lines.push_back({.text = tr(u"L&oad Training..."),
                     .run = [&] { LoadTraining(window, session); },
                     .enabled = !session.IsRunning()});
    lines.push_back({.text = tr(u"S&ave Training..."),
                     .run = [&, editor] { SaveTraining(window, session, *editor.p); },
                     .enabled = !session.IsRunning()});
    return lines;
}

MenuLines processMenu(MainWindow& window, const ControlMenus& controls) {
    Session& session = window.session;
    // The workflow bar's own start command is preferred, since it does what the bar shows.
    MenuLine recognize =
        named(tr(u"&Recognize Selected Pages"), controls.Line({WorkflowBar, WBC_CMD_PROCESS_START}, VK_F5));
    // Only the action and the state are replaced; the text and F5 stay, so the person sees the
    // same line whichever of the two does the work. It remains disabled while a workflow runs or
    // when there are no pages.
    if (!recognize.enabled) { // the bar may show other steps
        recognize.run = [&] { RecognizeSelected(window, session); };
        recognize.enabled = !session.IsRunning() && session.HasPages();
    }
    return {
        recognize,
        step(session, tr(u"Recognize &All Pages"), STEP_RECOGNIZE, PAGES_ALL),
        menuSeparator,
        controls.Group(tr(u"&Workflow"), {WorkflowBar, WBC_GRP_WORKFLOW}),
        controls.Group(tr(u"S&ource"), {WorkflowBar, WBC_GRP_SOURCE}),
        controls.Group(tr(u"&Layout"), {WorkflowBar, WBC_GRP_PROCESS}),
        controls.Group(tr(u"&Target"), {WorkflowBar, WBC_GRP_TARGET}),
        menuSeparator,
        {.text = tr(u"&Stop"), .run = [&] { session.Stop(); }, .enabled = session.IsRunning(), .key = VK_F12},
    };
}

MenuLines workflowMenu(MainWindow& window, const ControlMenus& controls) {
    // Both are read once, when the menu is made. The action for the bar copies twoSteps, so it
    // switches away from the state that the check mark showed: from WBC_MODE_1_23 to WBC_MODE_123,
    // or back.
    const bool idle = !window.session.IsRunning(), twoSteps = window.bar.Mode() == WBC_MODE_1_23;
    return {
        {tr(u"&New Workflow..."), [&] { window.workflows.Create(window); }},
        {tr(u"&Edit Workflow..."), [&] { window.workflows.Edit(window); }},
        {.text = tr(u"&Run Workflow..."), .run = [&] { window.workflows.Run(window); }, .enabled = idle},
        {.text = tr(u"Save &Zones as Template..."),
         .run = [&] { window.workflows.SaveZoneTemplate(window); },
         .enabled = window.workflows.HasZones()},
        menuSeparator,
        controls.Line({WorkflowBar, WBC_CMD_ASSISTANT}),
        controls.Line({WorkflowBar, WBC_CMD_WFRESULT}),
        menuSeparator,
        {.text = tr(u"Show &Viewer"),
         .run =
             [&] {
                 // Asked again when the line is run, so the choice follows the viewer's state at
                 // that moment and not the one when the menu was made.
                 if (window.workflows.IsViewerOpen())
                     window.workflows.CloseViewer();
                 else
                     window.workflows.ShowViewer(window);
             },
         .checked = window.workflows.IsViewerOpen()},
        {.text = tr(u"&Two-Step Bar"),
         .run = [&window, twoSteps] { window.bar.SetMode(twoSteps ? WBC_MODE_123 : WBC_MODE_1_23); },
         .enabled = idle,
         .checked = twoSteps},
    };
}

// This is a submenu of the options and not an entry of menuTable, so it needs no ControlMenus.
MenuLines propertiesMenu(MainWindow& window) {
    return {
        {tr(u"&Thumbnails..."), [&] { window.documents.ShowThumbnailProperties(); }},
        {tr(u"&Image Viewer..."), [&] { window.PaneAt(Image).ShowProperties(); }},
        {tr(u"Text &Editor..."), [&] { window.PaneAt(Text).ShowProperties(); }},
        {tr(u"&Page List..."), [&] { window.PaneAt(PageList).ShowProperties(); }},
        {tr(u"&Scanner Control..."), [&] { ShowScannerProperties(window); }},
        {tr(u"Workflow &Assistant..."), [&] { window.workflows.ShowStepProperties(window); }},
        {tr(u"Workflow &Viewer..."), [&] { window.workflows.ShowViewerProperties(window); }},
    };
}

MenuLines languageMenu(MainWindow& window) {
    MenuLines lines;
    // The loop variable has to be a reference. The action catches it by reference too and so
    // reaches the entry of UI_LANGUAGES; a copy would be gone by the time the line is run.
    for (const UILanguage& language : UI_LANGUAGES)
        lines.push_back({.text = language.name,
                         .run = [&] { window.SetLanguage(language.id); },
                         .checked = window.session.Language() == language.id});
    // The order is that of the UTF-16 code units, not of a dictionary: names in Greek or Cyrillic
    // letters come after those that begin with a plain Latin letter.
    std::ranges::sort(lines, {}, &MenuLine::text);
    return lines;
}

MenuLines optionsMenu(MainWindow& window, const ControlMenus&) {
    // Wraps a dialog function so that the bar is told afterwards, whatever the person did in the
    // dialog. The pointer to the function is copied, since the parameter ends with this call,
    // while the line is run later.
    const auto changeScanner = [&](void (*show)(HWND, Session&)) {
        return [&window, show] {
            show(window, window.session);
            window.bar.ScannerChanged();
        };
    };
    return {
        {tr(u"Ch&oose Scanner..."), changeScanner(ChooseScanner)},
        {tr(u"&Scanner Settings..."), changeScanner(ShowScannerSettings)},
        {.text = tr(u"Put Pictures of a Folder on the Sca&nner..."),
         .run = [&] { PutPaperOnScanner(window, window.session); },
         .enabled = IsScannerSimulated(window.session)},
        menuSeparator,
        {.text = tr(u"&Recognition Languages..."),
         .run = [&] { ChooseLanguages(window, window.session); },
         .enabled = !window.session.IsRunning()},
        {tr(u"E&xport Format..."), [&] { ChooseExportFormat(window, window.session); }},
        {tr(u"&Fonts..."), [&] { ChooseFonts(window, window.session); }},
        {.text = tr(u"&Characters..."),
         .run = [&] { ShowCharacters(window, window.session, window.characters); },
         .checked = window.characters.IsWindow() != FALSE},
        menuSeparator,
        {.text = tr(u"&Properties of the Controls"), .submenu = propertiesMenu(window)},
        {.text = tr(u"&Language"), .submenu = languageMenu(window)},
    };
}

// A position here is the index that the menu bar passes to MakeMenu, so the order of the entries
// is the order of the titles. The titles are translated each time MenuTitles is called, which lets
// a change of language show without rebuilding the table.
const struct {
    LPCWSTR title;
    MenuLines (*make)(MainWindow& window, const ControlMenus& controls);
} menuTable[] = {
    {translatable(u"&File"), fileMenu},       {translatable(u"&Edit"), editMenu},
    {translatable(u"&Image"), imageMenu},     {translatable(u"&Text"), textMenu},
    {translatable(u"Fo&rmat"), formatMenu},   {translatable(u"Re&view"), reviewMenu},
    {translatable(u"&Process"), processMenu}, {translatable(u"&Workflow"), workflowMenu},
    {translatable(u"&Options"), optionsMenu},
};

// ---- shortcuts ----

bool isFunctionKey(UINT key) { return key >= UINT(VK_F1) && key <= UINT(VK_F12); }

std::u16string shortcutName(UINT key) {
    // Keys are virtual key codes, so letters must be given as capitals: a small p has the code
    // 0x70, which is VK_F1. VK_F12 is 0x7B and gives 0x7B - 0x70 + 1 = 12, hence F12, while S
    // gives Ctrl+S.
    return isFunctionKey(key) ? platform::format(u"F%d", {key - VK_F1 + 1})
                              : platform::format(tr(u"Ctrl+%c"), {WCHAR(key)});
}

} // namespace

int MenuCount() { return int(std::size(menuTable)); }

std::vector<std::u16string> MenuTitles() {
    std::vector<std::u16string> titles;
    for (const auto& menu : menuTable)
        titles.push_back(tr(menu.title));
    // Translated titles may mark the same letter, and Alt with that letter would then reach only
    // the first of them. It is done for the whole row at once, so the bar paints, measures and
    // compares the same texts.
    platform::makeMnemonicsDistinct(titles);
    return titles;
}

MenuLines MakeMenu(MainWindow& window, int index) {
    // The index is not checked: it has to be from 0 to MenuCount() - 1.
    MenuLines lines = menuTable[index].make(window, ControlMenus(window));
    // What follows the tab is set apart as the shortcut, so "&Save" with the key S becomes
    // "&Save", a tab and "Ctrl+S". A text that already has a tab is left alone, or it would show
    // two. Lines within submenus are not visited.
    for (MenuLine& line : lines)
        if (line.key && line.text.find(u'\t') == std::u16string::npos)
            line.text += u'\t' + shortcutName(line.key);
    return lines;
}

bool RunShortcut(MainWindow& window, UINT key) {
    const bool control = GetKeyState(VK_CONTROL) < 0;
    // Function keys count only without Ctrl and others only with it, so the two conditions must
    // differ. F5 alone and Ctrl+S go on; S alone and Ctrl+F5 end here. Ctrl itself is turned away
    // first, because it would pass that test and have all the menus built for nothing.
    if (key == UINT(VK_CONTROL) || GetKeyState(VK_SHIFT) < 0 || control == isFunctionKey(key))
        return false;
    // The first enabled line in the order of the menus wins, and a disabled one does not end the
    // search. Like MakeMenu, this looks at the top lines only, so a key given to a line in a
    // submenu would have no effect. The menu's list lives until the action has returned.
    for (int index = 0; index < MenuCount(); ++index)
        for (const MenuLine& line : MakeMenu(window, index))
            if (line.key == key && line.enabled)
                return line.run(), true;
    return false;
}
