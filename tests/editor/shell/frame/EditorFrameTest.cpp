/*
 * Checks the frame round the editor's view: how its bars fit, float, come back from the settings
 * and command the view, and which tips, pictures and status texts they have. A hosted editor is
 * worked with the mouse and keys of robot, and the bars are read as windows through bar() and
 * item(). The proof bar has a fixture of its own, which forwards messages as a host does and
 * starts at the first flagged word.
 */
#include "editor/proofing/charmap/ResourceIds.h"
#include "editor/shell/ButtonPictures.h"
#include "editor/shell/FrameResourceIds.h"
#include "platform/mfc/App.h"
#include "tests/editor/HostedTec.h"

namespace {

struct EditorFrame : TecTest {
    // The star is no part of the text but flags the word behind it, and the tilde is a character
    // that could not be read. The proof bar stops at both, in this order.
    EditorFrame() { open({u"The *qnick brown f~x\njumps over the lazy dog"}); }

    // The bar must exist already: GetControlBar() returns null for one that has not been made, as
    // for the zone bar before its first use.
    Seen bar(int id) { return tec.editorFrame().GetControlBar(UINT(id))->m_hWnd; }
    std::u16string tipOf(int barId, int command) {
        // Going to the view first makes the pointer enter the button afresh, so that a new tip is
        // due, and the wait gives it time to appear.
        robot.move(tec.view());
        robot.move(bar(barId).button(command));
        robot.pass(1000);
        return robot.tip();
    }
    void arrange(int group, const CCommandItems& items) {
        tec.editorFrame().SetToolGroup(group, items);
        tec.editorFrame().ShowCustomToolbar(TRUE);
        robot.idle();
    }
    // Floats the bar, and lets its place pass through the settings while the frame is hidden.
    void floatAndRestore(int barId) {
        CEditorFrame& frame = tec.editorFrame();
        frame.FloatControlBar(frame.GetControlBar(UINT(barId)), {300, 300});
        frame.ShowWindow(SW_HIDE);
        EXPECT_FALSE(bar(barId).visible());
        {
            // MFC finds the application's settings through the current module state, so the one of
            // the module that holds GetButtonPicture is set for these calls. The closing brace
            // ends it before the frame is shown again.
            AFX_MANAGE_STATE(platform::moduleState(reinterpret_cast<const void*>(&GetButtonPicture)));
            frame.SaveBarState(u"Test");
            // Docking between saving and loading makes sure that the floating place can come from
            // the settings alone.
            frame.DockControlBar(frame.GetControlBar(UINT(barId)));
            frame.LoadBarState(u"Test");
        }
        frame.ShowWindow(SW_SHOW);
    }
};

TEST_F(EditorFrame, AllBarsFitIntoTheFrame) {
    for (const LPCWSTR property : {u"RulerVisible", u"FormattingToolbarVisible", u"FormDrawingToolbarVisible",
                                   u"FormArrangementToolbarVisible", u"MarkTextToolbarVisible",
                                   u"CustomToolbarVisible", u"ProofingBarVisible", u"VerifierVisible"})
        tec.put(property, true);
    tec.control->put_VerifierDynamic(VARIANT_FALSE);
    tec.editorFrame().ShowStatusBar(TRUE);
    arrange(ID_TEC_GRP_ZOOM, {{ID_TEC_ZOOM_50, TRUE}, {ID_TEC_ZOOM_100, TRUE}});
    // The main group names the zoom group by its id, which puts the zoom commands into a drop-down
    // of the custom bar.
    arrange(ID_TEC_GRP_MAIN, {{ID_TEC_CUT, TRUE}, {ID_COMMAND_SEPARATOR, TRUE}, {ID_TEC_GRP_ZOOM, TRUE}});
    robot.click(bar(IDW_TEC_PROOFBAR).item(IDC_PROOFBAR_FINDNEXT));
    for (const bool large : {false, true}) {
        tec.put(u"LargeToolbarButtons", large);
        robot.idle();
        Robot::save(*robot.picture(), large ? "editor-large" : "editor-small");
        const CRect frame = tec.frame().rectangle(), view = tec.view().rectangle();
        // A visible bar may not cover any of the view and must at least touch the frame, unless
        // its rectangle is empty.
        for (const CControlBar* one : tec.editorFrame().controlBars())
            if (const CRect place = Seen(*one).rectangle(); one->IsWindowVisible()) {
                EXPECT_TRUE((place & view).IsRectEmpty()) << one->GetDlgCtrlID();
                EXPECT_TRUE(place.IsRectEmpty() || !(place & frame).IsRectEmpty()) << one->GetDlgCtrlID();
            }
        EXPECT_GT(view.Height(), 150);
    }
}

TEST_F(EditorFrame, TheBoxesOfTheFormatBarStayInSightWhenItsButtonsAreLoadedAgain) {
    tec.window.MoveWindow(0, 0, 350, 640);
    robot.idle();
    tec.put(u"ToolTipsVisible", false);
    robot.idle();
    const CRect whole = bar(IDW_TEC_FORMATBAR).rectangle();
    const CRect size = bar(IDW_TEC_FORMATBAR).item(ID_TEC_FONTSIZE_BOX).rectangle();
    // The intersection equals the box just when the box lies wholly within the bar.
    EXPECT_EQ(whole & size, size);
}

TEST_F(EditorFrame, EveryButtonHasItsTextsAndBothPictures) {
    // Strings and bitmaps are looked up in the module that holds GetButtonPicture.
    AFX_MANAGE_STATE(platform::moduleState(reinterpret_cast<const void*>(&GetButtonPicture)));
    int buttons = 0;
    // A result of 0 means that the id has no picture, so the loop finds the buttons without a list
    // of them.
    for (UINT id = 1; id < 0x8000; ++id)
        if (const UINT picture = GetButtonPicture(id)) {
            ++buttons;
            CString text;
            // The string holds the status text, a line break and the tip. A break at position 0
            // would mean an empty status text, so Find() must give more than 0.
            EXPECT_TRUE(text.LoadString(id) && text.Find(u'\n') > 0) << id;
            EXPECT_TRUE(CBitmap().LoadBitmap(picture) && CBitmap().LoadBitmap(picture + 1)) << id;
        }
    // The number has to change with the set of buttons. It catches a command that loses its
    // picture, which the loop would pass over in silence.
    EXPECT_EQ(buttons, 159);
}

TEST_F(EditorFrame, TheButtonsBesideTheScrollBarChooseTheFormat) {
    for (const int format : {HLE_VIEW_PLAINTEXT, HLE_VIEW_FORMATTEDTEXT, HLE_VIEW_FACSIVIEW}) {
        // The command ids must run in the order of the view formats, from 0 to 2, for this sum and
        // the comparison below to hold.
        robot.click(tec.frame().item(ID_TEC_VIEW_PLAINTEXT + format));
        EXPECT_EQ(tec.editorView().GetViewFormat(), format);
        for (int button = 0; button < 3; ++button)
            EXPECT_EQ(tec.frame().item(ID_TEC_VIEW_PLAINTEXT + button).checked(), button == format);
    }
}

TEST_F(EditorFrame, TheirStatusTextGoesWithThePointer) {
    const auto host = platform::make<HelperCallback>();
    DWORD cookie = 0;
    AtlAdvise(tec.control, host, IID_ICmnVisualUIHelperCallback, &cookie);
    for (int i = 0; i < 2; ++i) {
        robot.move(tec.frame().item(ID_TEC_VIEW_PLAINTEXT + 1));
        // Going straight from one button to its neighbour must replace the text, and leaving for
        // the view must bring back the idle one. The second round shows that this works again
        // after such a reset.
        robot.move(tec.frame().item(ID_TEC_VIEW_PLAINTEXT));
        EXPECT_EQ(host->status, u"Shows the text without its formats");
        robot.move(tec.view());
        EXPECT_EQ(host->status, u"Ready");
    }
}

TEST_F(EditorFrame, ADisabledButtonDoesNothingAndAGroupThatNamesItselfEnds) {
    // The zoom group names itself and also the main group, which names it in turn, so filling the
    // bar must come to an end in spite of the circle.
    arrange(ID_TEC_GRP_ZOOM, {{ID_TEC_ZOOM_50, TRUE}, {ID_TEC_GRP_ZOOM, TRUE}, {ID_TEC_GRP_MAIN, TRUE}});
    arrange(
        ID_TEC_GRP_MAIN,
        {{ID_TEC_SELECTALL, TRUE}, {ID_TEC_CLEAR, FALSE}, {ID_TEC_FILE_OPEN, TRUE}, {ID_TEC_GRP_ZOOM, TRUE}});
    const Seen main = bar(IDW_TEC_CUSTOMBAR_FIRST);
    EXPECT_EQ(SendMessage(main, TB_BUTTONCOUNT, 0, 0), 3);
    robot.click(main.button(ID_TEC_SELECTALL));
    // Clear is disabled. If this click worked, it would remove what Select All has just selected,
    // and the selection would be empty.
    robot.click(main.button(ID_TEC_CLEAR));
    EXPECT_NE(tec.selection(), u"");
}

TEST_F(EditorFrame, TipsNameTheStepTheKeyOrWhatTheHostWants) {
    arrange(ID_TEC_GRP_MAIN, {{ID_TEC_UNDO, TRUE}, {ID_TEC_COPY, TRUE}});
    // Nothing has been done yet, so there is no step to name; after the typing below there is one.
    EXPECT_EQ(tipOf(IDW_TEC_CUSTOMBAR_FIRST, ID_TEC_UNDO), u"Undo (Ctrl+Z)");
    tec.select(0);
    robot.type(u"x");
    EXPECT_EQ(tipOf(IDW_TEC_CUSTOMBAR_FIRST, ID_TEC_UNDO), u"Undo Typing (Ctrl+Z)");
    tec.put(u"ShortcutKeysInToolTipsVisible", false);
    EXPECT_EQ(tipOf(IDW_TEC_CUSTOMBAR_FIRST, ID_TEC_COPY), u"Copy");
    tec.editorFrame().SetTooltips({{ID_TEC_COPY, CString(u'x', 100)}});
    // The text field of the Windows tool tip structure holds 80 characters with the closing null,
    // so 79 of the 100 remain.
    EXPECT_EQ(tipOf(IDW_TEC_CUSTOMBAR_FIRST, ID_TEC_COPY), std::u16string(79, u'x'));
}

TEST_F(EditorFrame, AFloatingBarComesAndGoesWithTheFrame) {
    tec.editorFrame().ShowMarkTextBar(TRUE);
    floatAndRestore(IDW_TEC_MARKTEXTBAR);
    // While it floats, the bar is a child of a window of its own, found here by its title.
    EXPECT_TRUE(robot.window(u"Mark Text").item(IDW_TEC_MARKTEXTBAR).visible());
    EXPECT_TRUE(bar(IDW_TEC_VERTBAR).visible());
}

TEST_F(EditorFrame, TheCustomBarComesBackWithItsDropDowns) {
    arrange(ID_TEC_GRP_ZOOM, {{ID_TEC_ZOOM_50, TRUE}, {ID_TEC_ZOOM_100, TRUE}});
    arrange(ID_TEC_GRP_MAIN, {{ID_TEC_CUT, TRUE}, {ID_TEC_GRP_ZOOM, TRUE}});
    EXPECT_TRUE(tec.checked(TEC_CMD_TOGGLE_CUSTOMBAR));
    floatAndRestore(IDW_TEC_CUSTOMBAR_FIRST);
    EXPECT_TRUE(bar(IDW_TEC_CUSTOMBAR_FIRST).visible());
    // The bar alone is not enough: the drop-down of the nested group must be shown in it as well.
    EXPECT_FALSE(SendMessage(bar(IDW_TEC_CUSTOMBAR_FIRST), TB_ISBUTTONHIDDEN, ID_TEC_GRP_ZOOM, 0));
}

TEST_F(EditorFrame, FloatingBarsAreRememberedWhenTheHostSimplyDestroysItsWindow) {
    const auto characterMap = [](const HostedTec& host) {
        return host.editorFrame().GetControlBar(IDW_TEC_CHARMAPBAR);
    };
    {
        const HostedTec first;
        first.editorFrame().ShowCharacterBar(TRUE);
        first.editorFrame().FloatControlBar(characterMap(first), {330, 440});
        first.put(u"Zoom", LONG(75));
        robot.idle();
        // This is all the host does, so places and zoom must be stored while the window is
        // destroyed. The cast is needed because the host object is const.
        const_cast<CAxWindow&>(first.window).DestroyWindow();
    }
    const HostedTec second;
    robot.idle();
    EXPECT_TRUE(characterMap(second)->IsFloating() && characterMap(second)->IsVisible());
    const CRect place = Seen(characterMap(second)->GetDockingFrame()->m_hWnd).rectangle();
    EXPECT_EQ(place.TopLeft(), CPoint(330, 440));
    EXPECT_EQ(second.get(u"Zoom").lVal, 75);
}

TEST_F(EditorFrame, TheViewButtonsKeepTheirPlaceInEveryFormat) {
    tec.put(u"RulerVisible", true);
    std::vector<CRect> places;
    for (const TECCOMMAND format : {TEC_CMD_VIEW_FACSIVIEW, TEC_CMD_VIEW_FORMATTEDTEXT}) {
        tec.run(format);
        robot.idle();
        places.push_back(bar(IDW_TEC_HORZBAR).item(ID_TEC_VIEW_PLAINTEXT).rectangle());
        EXPECT_EQ(bar(IDW_TEC_HORZBAR).size().cx, tec.frame().size().cx);
        Robot::save(*robot.picture(), "editor-view-buttons-" + std::to_string(format));
    }
    // The host window is not moved in between, so equal screen rectangles mean an unchanged place
    // in the frame.
    EXPECT_EQ(places[0], places[1]);
}

TEST_F(EditorFrame, PicturesThatStandAloneHaveTips) {
    // Unlike tipOf(), this looks for child windows with item() and not for toolbar buttons with
    // button().
    const auto tip = [&](int barId, int item) {
        robot.move(tec.view());
        robot.move(bar(barId).item(item));
        robot.pass(1000);
        return robot.tip();
    };
    tec.editorFrame().ShowCharacterBar(TRUE);
    tec.put(u"FormattingToolbarVisible", true);
    robot.idle();
    EXPECT_EQ(tip(IDW_TEC_HORZBAR, ID_TEC_VIEW_PLAINTEXT), u"Plain Text");
    EXPECT_EQ(tip(IDW_TEC_HORZBAR, ID_TEC_VIEW_FACSIVIEW), u"Faithful Page");
    EXPECT_NE(tip(IDW_TEC_FORMATBAR, ID_TEC_FONT_BOX), u"");
    EXPECT_NE(tip(IDW_TEC_FORMATBAR, ID_TEC_FONTSIZE_BOX), u"");
    EXPECT_EQ(tip(IDW_TEC_CHARMAPBAR, IDC_CHARMAP_MAPRIGHT), u"Next Character");
}

TEST_F(EditorFrame, AFloatingBarStillCommandsTheView) {
    CEditorFrame& frame = tec.editorFrame();
    // Floating gives the bar another parent window. Its commands must still reach the view from
    // there, and the view's state must still reach its buttons.
    frame.FloatControlBar(frame.GetControlBar(IDW_TEC_FORMATBAR), {100, 400});
    tec.select(0, 3);
    robot.idle();
    robot.click(bar(IDW_TEC_FORMATBAR).button(ID_TEC_FONT_BOLD));
    EXPECT_TRUE(tec.editorView().GetSelBold());
    EXPECT_TRUE(SendMessage(bar(IDW_TEC_FORMATBAR), TB_GETSTATE, ID_TEC_FONT_BOLD, 0) & TBSTATE_CHECKED);
}

TEST_F(EditorFrame, TheZoneBarIsMadeWhenItIsFirstNeeded) {
    EXPECT_EQ(tec.editorFrame().GetControlBar(IDW_TEC_ZONEVALIDATIONBAR), nullptr);
    tec.run(TEC_CMD_ZONE_TOGGLE_VALIDATION);
    robot.idle();
    robot.click(bar(IDW_TEC_ZONEVALIDATIONBAR).button(ID_TEC_ZONE_TOGGLE_VALIDATION));
    EXPECT_FALSE(tec.checked(TEC_CMD_ZONE_TOGGLE_VALIDATION));
    EXPECT_FALSE(bar(IDW_TEC_ZONEVALIDATIONBAR).visible());
}

struct ProofBar : EditorFrame {
    ProofBar() {
        tec.put(u"ProofingBarVisible", true);
        // An answer other than 0 means that the control has used the message; otherwise it stays
        // with the host.
        robot.translate = [this](MSG& message) {
            return tec.window.SendMessage(WM_FORWARDMSG, 0, LPARAM(&message)) != 0; // all that a host does
        };
        robot.idle();
        // The tests therefore begin with "qnick" found and the focus in the field.
        robot.click(item(IDC_PROOFBAR_FINDNEXT));
    }
    Seen item(int id) { return bar(IDW_TEC_PROOFBAR).item(id); }
};

TEST_F(ProofBar, WalksTheFlaggedWordsAndChangesThem) {
    EXPECT_EQ(item(IDC_PROOFBAR_WORD).text(), u"qnick");
    // The typed text replaces the found word, so finding must leave the content of the field
    // selected.
    robot.type(u"quick");
    robot.click(item(IDC_PROOFBAR_CHANGE));
    // Change goes on to the next flagged place by itself, here the tilde in "f~x".
    EXPECT_EQ(item(IDC_PROOFBAR_KIND).text(), u"Unreadable character:");
    robot.type(u"o"); // only that character is selected
    robot.click(item(IDC_PROOFBAR_CHANGE));
    EXPECT_EQ(document.text(0), u"The quick brown fox\njumps over the lazy dog");
    EXPECT_EQ(item(IDC_PROOFBAR_WORD).text(), u"");
    robot.key(VK_ESCAPE);
    EXPECT_TRUE(tec.view().focused());
}

TEST_F(ProofBar, WorksByKeysAlone) {
    robot.type(u"quick");
    // Alt+C is the access key of Change; the second word takes the way by Tab and Return instead.
    robot.key('C', {VK_MENU});
    robot.type(u"o");
    robot.key(VK_TAB);
    robot.key(VK_TAB);
    ASSERT_TRUE(item(IDC_PROOFBAR_CHANGE).focused());
    robot.key(VK_RETURN);
    EXPECT_EQ(document.text(0), u"The quick brown fox\njumps over the lazy dog");

    // Alt+F is no key of the bar, so the control must leave it to the host's menu.
    MSG hostsMenu{.hwnd = GetFocus(), .message = WM_SYSCHAR, .wParam = 'f'};
    EXPECT_FALSE(robot.translate(hostsMenu));
}

TEST_F(ProofBar, ShortcutsInItsFieldLeaveThePageAlone) {
    // Ctrl+X must cut within the field. If it reached the view, the selected word would vanish
    // from the page.
    robot.key('X', {VK_CONTROL});
    EXPECT_EQ(tec.selection(), u"qnick");
}

TEST_F(ProofBar, ShowsAllItsButtonsInANarrowPaneToo) {
    // The return to 360 checks that the buttons also find room again after a wide layout.
    for (const int width : {360, 900, 360}) {
        tec.window.SetWindowPos(nullptr, 0, 0, width, 640, SWP_NOMOVE | SWP_NOZORDER);
        robot.idle();
        Robot::save(*tec.frame().picture(), "proof-bar-" + std::to_string(width));
        // This is the part of the bar within the frame, so a button cut off at the frame's edge
        // fails too.
        const CRect shown = CRect(bar(IDW_TEC_PROOFBAR).rectangle()) & tec.frame().rectangle();
        for (const int id : {IDC_PROOFBAR_FINDNEXT, IDC_PROOFBAR_CHANGE, IDC_PROOFBAR_CHANGEALL})
            EXPECT_EQ(shown & item(id).rectangle(), CRect(item(id).rectangle())) << width;
    }
    robot.type(u"quick");
    robot.click(item(IDC_PROOFBAR_CHANGEALL));
    EXPECT_TRUE(document.text(0).starts_with(u"The quick brown"));
}

TEST_F(ProofBar, StaysOnAWordThatCouldNotBeChanged) {
    robot.type(u"quick");
    // The text changes without the bar, so the word it has found is no longer there to be
    // replaced.
    tec.put(u"SelText", u"gone");
    robot.click(item(IDC_PROOFBAR_CHANGE));
    EXPECT_EQ(item(IDC_PROOFBAR_KIND).text(), u"Could not change:");
    EXPECT_EQ(item(IDC_PROOFBAR_WORD).text(), u"qnick");
}

} // namespace
