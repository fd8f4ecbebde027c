// The running sample in other languages: switching reaches every control, and no menu has a mnemonic twice.
#include "controls/imageviewer/IvcTypes.h"
#include "controls/scanner/ResourceIds.h"
#include "controls/workflow/bar/ResourceIds.h"
#include "editor/control/TecTypes.h"
#include "editor/dialogs/ResourceIds.h"
#include "editor/proofing/ResourceIds.h"
#include "editor/shell/FrameResourceIds.h"
#include "editor/view/CommandIds.h"
#include "platform/mfc/Frame.h"
#include "platform/user/MenuRecord.h"
#include "platform/user/Resource.h"
#include "sample/ControlMenus.h"
#include "sample/Menus.h"
#include "sample/SampleDocument.h"
#include "sample/Tools.h"
#include "tests/resources/Languages.h"
#include "tests/sample/SampleRig.h"
#include "toolkit/host/Hosting.h"
#include "toolkit/kernel/Languages.h"

#include <algorithm>
#include <map>

namespace {

// What a control shows now, and the texts of its windows, hidden ones too.
struct Look {
    std::shared_ptr<platform::Surface> picture;
    std::vector<std::string> texts;

    // Equal pictures give equal PNG bytes, so this compares the size and the pixels in one step.
    bool showsSameAs(const Look& other) const { return encodePng(*picture) == encodePng(*other.picture); }
};

// GetWindow() lists hidden children as well. A window's own text is added before those of its
// children, and repeated texts are kept, so their number counts in a comparison.
void appendTexts(HWND parent, std::vector<std::string>& texts) {
    for (HWND child = GetWindow(parent, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        if (const std::u16string text = Seen(child).text();
            !text.empty() && GetDlgCtrlID(child) != int(AFX_IDW_DOCKBAR_FLOAT)) // whose text never shows
            texts.push_back(platform::toUtf8(text));
        appendTexts(child, texts);
    }
}

Look lookOf(Seen window) {
    Look look{window.picture()};
    appendTexts(window, look.texts);
    // Siblings come in their stacking order, which may differ between a switched window and a
    // newly started one. Sorting takes that difference out.
    std::ranges::sort(look.texts);
    return look;
}

void expectSame(const std::string& name, const Look& switched, const Look& started) {
    EXPECT_EQ(switched.texts, started.texts) << name;
    EXPECT_TRUE(switched.showsSameAs(started)) << name;
    Robot::save(*switched.picture, "switched " + name);
    Robot::save(*started.picture, "started " + name);
}

// A mnemonic has to be distinct only within its own menu, so a submenu is checked by itself, under
// a path such as "Text > Font". The handle must belong to a menu that has a record.
void checkMnemonics(const std::string& where, HMENU menu) {
    std::vector<std::u16string> texts;
    for (const platform::MenuItem& item : platform::findMenuRecord(menu)->items) {
        texts.push_back(item.text);
        if (item.submenu)
            checkMnemonics(where + " > " + platform::toUtf8(item.text), item.submenu);
    }
    expectDistinctMnemonics(where, texts);
}

struct SampleLanguage : SampleRig {
    SampleLanguage() {
        OpenSampleDocuments(session);
        open();
    }

    void switchTo(LONG language) {
        window->SetLanguage(language);
        robot.idle();
    }

    // What each control says about its commands.
    std::map<std::string, std::u16string> descriptions() {
        // Commands are asked for by number from 0 to 399, and those that fail or have no text are
        // left out. A key joins the pane's title and the number, as in "Page List 12", and has to
        // stay the same across languages for the tests to find it again.
        constexpr LONG commandsAsked = 400; // every control has some below that
        std::map<std::string, std::u16string> all;
        for (const Pane& each : window->panes)
            for (LONG command = 0; each.commands && command < commandsAsked; ++command)
                if (CComBSTR text;
                    SUCCEEDED(each.commands->GetMessageString(command, &text)) && text.Length())
                    all[platform::toUtf8(each.row.title) + " " + std::to_string(command)] = text.m_str;
        return all;
    }

    std::map<std::string, Look> looks() {
        robot.click(pane(Place::Text)); // the same caret and command states each time
        settle();
        std::map<std::string, Look> all;
        for (const PaneRow& row : PaneRows())
            all[platform::toUtf8(row.title)] = lookOf(pane(row.place));
        return all;
    }

    // Opens six windows: the overview, the character map, the results, the workflow viewer, the
    // characters and the proofreader. The proofreader comes last, because it is then the active
    // window whose button is clicked.
    void openModelessWindows() {
        control<IIvc>(Place::Image)->put_OverviewVisible(VARIANT_TRUE);
        control<ITec>(Place::Text)->put_CharacterMapVisible(VARIANT_TRUE);
        robot.idle();
        // Only a docked bar is double-clicked, which makes it float. The gripper lies outside the
        // client area, hence the negative 4.
        if (const HWND docked = GetDlgItem(pane(Place::Text).item(AFX_IDW_DOCKBAR_TOP), IDW_TEC_CHARMAPBAR))
            robot.doubleClick(Seen(docked).at(-4, 10)); // on its gripper
        // The command toggles, so running it while the results are shown would close them.
        if (!ControlMenus(*window).Line({Place::WorkflowBar, WBC_CMD_WFRESULT}).checked)
            run(Place::WorkflowBar, WBC_CMD_WFRESULT);
        window->workflows.ShowViewer(*window);
        ShowCharacters(*window, session, window->characters);
        run(Place::Text, TEC_CMD_PROOFREADDLG);
        robot.click(robot.active().item(IDC_PROOF_MORE));
    }

    // By their titles.
    std::map<std::string, Look> floatingLooks() {
        // With the main window active the floating ones have inactive captions, whichever of them
        // was used last.
        SetActiveWindow(*window);
        settle();
        std::map<std::string, Look> all;
        for (const Seen floating : robot.windows())
            if (GetWindowLongW(floating, GWL_STYLE) & WS_DLGFRAME)
                all[platform::toUtf8(floating.text())] = lookOf(floating);
        return all;
    }

    void settle() {
        SetFocus(nullptr); // no caret blinks
        robot.pass(2000);
    }

    void checkNextMenu(const std::string& where) {
        // The handler is given before the menu opens and runs after this function has returned, so
        // it takes its own copy of where. Escape ends the menu's loop, without which the opening
        // click or key would not come back.
        robot.next(Robot::Menu, [=, this](Seen menu) {
            checkMnemonics(where, reinterpret_cast<HMENU>(SendMessageW(menu, MN_GETHMENU, 0, 0)));
            robot.key(VK_ESCAPE);
        });
    }
};

} // namespace

TEST_F(SampleLanguage, SwitchedControlsLookAsIfStartedInThatLanguage) {
    const auto before = looks();
    switchTo(LANGUAGE_GERMAN);
    const auto switched = looks();
    // The session outlives its window and keeps the language and the documents. The second window
    // therefore starts in German with the same content, and serves as the model for the switched
    // one.
    window->DestroyWindow();
    open();
    const auto started = looks();

    for (const auto& [control, look] : switched)
        expectSame(control, look, started.at(control));
    // Without this the test would also pass if switching changed nothing and the new window
    // ignored the language as well.
    for (const char* showsWords : {"Workflow Bar", "Page List"})
        EXPECT_FALSE(switched.at(showsWords).showsSameAs(before.at(showsWords))) << showsWords;
}

TEST_F(SampleLanguage, EveryControlDescribesItsCommandsInTheNewLanguage) {
    const auto before = descriptions();
    ASSERT_FALSE(before.empty());
    switchTo(LANGUAGE_GERMAN);
    for (const auto& [command, text] : descriptions())
        EXPECT_NE(text, before.at(command)) << command;
}

TEST_F(SampleLanguage, AHostNeedNotTakeMessagesForTheNewTexts) {
    const auto firstRow = [&] { return pane(Place::PageList).child(u"SysListView32").rows().at(0); };
    const auto before = descriptions();
    const std::u16string rowBefore = firstRow();
    // Sets the language at the application and does not let the robot idle afterwards. The texts
    // asked for next must be new although no message has been handled in between.
    SetUserLanguage(session.application, LANGUAGE_GERMAN);
    for (const auto& [command, text] : descriptions())
        if (!command.starts_with("Workflow Bar")) // it is to be attached again
            EXPECT_NE(text, before.at(command)) << command;
    EXPECT_NE(firstRow(), rowBefore) << "the list makes its rows when it hears of the language";
}

// They have the resources' texts as they stand.
TEST_F(SampleLanguage, TheMenusThatAHostGetsHaveDistinctMnemonics) {
    constexpr LONG groupsAsked = 400;
    for (const UILanguage& language : UI_LANGUAGES) {
        switchTo(language.id);
        for (const Pane& each : window->panes)
            for (LONG group = 0; each.commands && group < groupsAsked; ++group) {
                LONG_PTR handle = 0;
                if (FAILED(each.commands->GetMenu(group, &handle)) || !handle)
                    continue;
                const auto menu = reinterpret_cast<HMENU>(handle);
                checkMnemonics(std::string(language.catalogue) + ", " + platform::toUtf8(each.row.title) +
                                   " " + std::to_string(group),
                               menu);
                // A menu obtained from GetMenu() belongs to the caller, so it is destroyed here
                // once it has been checked.
                DestroyMenu(menu);
            }
    }
}

TEST_F(SampleLanguage, OpenModelessWindowsFollowToo) {
    openModelessWindows();
    const auto before = floatingLooks();
    switchTo(LANGUAGE_RUSSIAN);
    const auto switched = floatingLooks();
    // The open proofreader counts as a run, which has to end before its window is destroyed and a
    // new one is opened.
    session.Stop(); // the proofreading
    waitForTheRun();
    window->DestroyWindow();
    open();
    openModelessWindows();
    const auto started = floatingLooks();

    // The counts are asserted first: titles are the keys, so two windows with the same title would
    // leave fewer than six entries.
    ASSERT_EQ(before.size(), 6u);
    ASSERT_EQ(switched.size(), started.size());
    for (const auto& [title, look] : switched) {
        EXPECT_FALSE(before.contains(title)) << title;
        ASSERT_TRUE(started.contains(title)) << title;
        expectSame(title, look, started.at(title));
    }
}

TEST_F(SampleLanguage, TheProofreaderKeepsItsWordAndWhatWasTyped) {
    run(Place::Text, TEC_CMD_PROOFREADDLG);
    const Seen dialog = robot.active(), line = dialog.item(IDC_PROOF_CONTEXT);
    // Moves on to the second word, which is why the German progress text has to begin with "Wort 2
    // von" after the switch.
    robot.click(dialog.item(IDC_PROOF_IGNORE));
    robot.click(dialog.item(IDC_PROOF_MORE));
    SetFocus(line);
    robot.type(u"xy");
    const std::u16string typed = line.text();
    const RECT place = dialog.rectangle();
    switchTo(LANGUAGE_GERMAN);

    const RECT now = dialog.rectangle();
    EXPECT_EQ(dialog.item(IDCANCEL).text(), u"Schließen");
    EXPECT_TRUE(dialog.item(IDC_PROOF_PROGRESS).text().starts_with(u"Wort 2 von"));
    EXPECT_EQ(line.text(), typed);
    EXPECT_TRUE(line.focused());
    EXPECT_TRUE(EqualRect(&place, &now));
    // The typed text goes into the document only now, which shows that the dialog still works on
    // its word after the switch.
    robot.click(dialog.item(IDC_PROOF_CHANGE));
    CComBSTR text;
    control<ITec>(Place::Text)->get_Text(&text);
    EXPECT_NE(platform::view(text).find(u"xy"), std::u16string_view::npos);
}

TEST_F(SampleLanguage, TheProofBarNamesItsWordsKindInTheNewLanguage) {
    run(Place::Text, TEC_CMD_TOGGLE_PROOFBAR);
    const Seen bar = pane(Place::Text).item(IDW_TEC_PROOFBAR);
    robot.click(bar.item(IDC_PROOFBAR_FINDNEXT));
    const std::u16string word = bar.item(IDC_PROOFBAR_WORD).text();
    switchTo(LANGUAGE_GERMAN);
    // The expected label is read from the language's own resources. Index 1 has to be the German
    // entry of UI_LANGUAGES.
    EXPECT_EQ(bar.item(IDC_PROOFBAR_KIND).text(),
              platform::findText(LanguageModule(UI_LANGUAGES[1]).handle, IDS_PROOFBAR_NONDICTWORD));
    EXPECT_EQ(bar.item(IDC_PROOFBAR_WORD).text(), word);
}

TEST_F(SampleLanguage, AUsualStyleIsModifiedUnderTheNameThatTheListShows) {
    switchTo(LANGUAGE_RUSSIAN);
    robot.next(Robot::Dialog, IDD_HLE_STYLES, [&](Seen dialog) {
        const Seen list = dialog.item(IDC_STYLES_LIST);
        const std::vector<std::u16string> names = list.rows();
        // Given inside the outer handler, before the click that opens the second dialog. That
        // click returns after Return has closed the dialog, so the list can be compared at once:
        // accepting the style unchanged must not rename it.
        robot.next(Robot::Dialog, IDD_HLE_NEWSTYLE, [&](Seen style) {
            EXPECT_EQ(style.item(IDC_NEWSTYLE_NAME).text(), names.at(size_t(list.selected())));
            robot.key(VK_RETURN);
        });
        robot.click(dialog.item(IDC_STYLES_MODIFY));
        EXPECT_EQ(list.rows(), names);
        robot.key(VK_ESCAPE);
    });
    run(Place::Text, TEC_CMD_STYLEDLG);
}

TEST_F(SampleLanguage, TheWorkflowBarKeepsItsRunAndWhatToCloseAfterIt) {
    const WorkflowRig rig(session.application, session.document);
    startOnAllPages(rig.write(u"Zones.xwf", "workflow 1\nname=Zones\nzone\n"));
    run(Place::WorkflowBar, WBC_CMD_QUERYCLOSEDOC);
    switchTo(LANGUAGE_FRENCH);

    const ControlMenus commands(*window);
    EXPECT_TRUE(commands.Line({Place::WorkflowBar, WBC_CMD_QUERYCLOSEDOC}).checked);
    // Shows that the run has survived the switch. If it had ended, stopping it would prove
    // nothing, so the test breaks off here.
    ASSERT_TRUE(commands.Line({Place::WorkflowBar, WBC_CMD_STOP}).enabled);
    run(Place::WorkflowBar, WBC_CMD_STOP);
    waitForTheRun();
}

TEST_F(SampleLanguage, TheScannerSheetsDefaultButtonGrowsWithItsText) {
    switchTo(LANGUAGE_RUSSIAN);
    robot.next(Robot::Dialog, [&](Seen sheet) {
        // The button must be wider than OK and still end to the left of it, so it has grown
        // without covering its neighbour.
        const RECT button = sheet.item(IDC_SPC_DEFAULT).rectangle(), ok = sheet.item(IDOK).rectangle();
        EXPECT_GT(button.right - button.left, ok.right - ok.left);
        EXPECT_LT(button.right, ok.left);
        robot.key(VK_ESCAPE);
    });
    ShowScannerSettings(*window, session);
}

TEST_F(SampleLanguage, MenusPutTogetherAtRunTimeHaveDistinctMnemonics) {
    for (const UILanguage& language : UI_LANGUAGES) {
        SCOPED_TRACE(language.catalogue);
        switchTo(language.id);
        expectDistinctMnemonics("the menu bar", MenuTitles());
        for (const std::u16string& title : MenuTitles()) {
            checkNextMenu(platform::toUtf8(title));
            // The character is posted, not sent, so the menu opens while the robot idles, just as
            // Alt and the letter would open it. The handler for it is already in place by then.
            window->PostMessage(WM_SYSCHAR, platform::mnemonicIn(title));
            robot.idle();
        }
        for (const Place place : {Place::Image, Place::Text}) {
            checkNextMenu("the context menu of " + platform::toUtf8(window->PaneAt(place).row.title));
            robot.rightClick(pane(place));
        }
    }
}
