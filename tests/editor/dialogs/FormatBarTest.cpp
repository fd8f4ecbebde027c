// The format bar, and the dialogs as a host reaches them: in the whole control.
#include "editor/dialogs/ResourceIds.h"
#include "editor/view/CommandIds.h"
#include "frame/control/RegisteredNames.h"
#include "platform/gdi/InstalledFonts.h"
#include "tests/editor/HostedTec.h"

namespace {

struct FormatBar : TecTest {
    // Position 4 and length 5 select "quick", so each test starts with that word.
    FormatBar() {
        open({u"The quick fox"});
        select(4, 5);
    }
    void select(int start, int length) {
        tec.select(start, length);
        update();
    }
    // MFC sends this message in its idle time to bring bars up to date. Sent by hand, it makes the
    // boxes follow the selection at a known moment.
    void update() {
        robot.idle();
        tec.editorFrame().SendMessageToDescendants(WM_IDLEUPDATECMDUI, TRUE);
    }
    Seen box(int id) const { return tec.frame().item(id); }
    // Updates the bar once before Return as well: an update must not overwrite what is still being
    // typed.
    void enter(int id, std::u16string_view text) {
        SetFocus(box(id));
        robot.type(text);
        update();
        EXPECT_EQ(box(id).text(), text);
        robot.key(VK_RETURN);
        update();
    }
    const LLEContext& context() const { return tec.editorView().GetSelectionContext(); }
    int undoSteps() const { return tec.editorView().GetLLEDocument().GetUndoLevels(); }
};

TEST_F(FormatBar, ShowsAndSetsTheFormatOfTheSelection) {
    EXPECT_EQ(box(ID_TEC_STYLE_BOX).text(), u"Normal");
    EXPECT_EQ(box(ID_TEC_FONT_BOX).text(), u"Times New Roman");
    EXPECT_EQ(box(ID_TEC_FONTSIZE_BOX).text(), u"12");
    robot.choose(box(ID_TEC_FONT_BOX), u"Arial");
    EXPECT_EQ(context().font->name, u"Arial");
    // After a choice the focus has to be back in the text, or the next key would go to the box.
    EXPECT_TRUE(tec.view().focused());
    enter(ID_TEC_FONTSIZE_BOX, u"10.5");
    // Sizes are kept in hundredths of a point, so 10.5 becomes 1050.
    EXPECT_EQ(context().charFormat->size, 1050);
    EXPECT_EQ(undoSteps(), 2);

    // These nine letters are "The quick". The first four still have the old font and size, so
    // neither box has one value to show.
    select(0, 9);
    EXPECT_EQ(box(ID_TEC_FONT_BOX).text() + box(ID_TEC_FONTSIZE_BOX).text(), u"");
}

// No update follows the message here: refilling the list must itself leave the name in the box.
TEST_F(FormatBar, ARefilledListOfStylesShowsTheStyleAtOnce) {
    tec.editorFrame().SendMessageToDescendants(HLE_UPDATESTYLELIST);
    EXPECT_EQ(box(ID_TEC_STYLE_BOX).text(), u"Normal");
}

TEST_F(FormatBar, TypingAfterAClickIntoABoxReplacesItsText) {
    // The click has to select the whole name. Otherwise "Ari" would land inside "Times New Roman"
    // and lead to no known font.
    robot.click(box(ID_TEC_FONT_BOX));
    robot.type(u"Ari");
    robot.key(VK_RETURN);
    EXPECT_EQ(context().font->name, u"Arial");
}

TEST_F(FormatBar, EscapeLeadsBackToTheText) {
    for (const int id : {ID_TEC_STYLE_BOX, ID_TEC_FONT_BOX, ID_TEC_FONTSIZE_BOX}) {
        const std::u16string former = box(id).text();
        SetFocus(box(id));
        // The digit is only typed, not confirmed, so Escape must bring back the former text of
        // each box.
        robot.type(u"7");
        robot.key(VK_ESCAPE);
        EXPECT_TRUE(tec.view().focused());
        EXPECT_EQ(box(id).text(), former);
    }
    // The selection has outlived the three visits to the bar, so typing replaces "quick".
    robot.type(u"slow");
    EXPECT_EQ(tec.text(), u"The slow fox");
}

TEST_F(FormatBar, WorksByKeysAndEscapeChangesNothing) {
    SetFocus(box(ID_TEC_STYLE_BOX));
    // Down picks another style in the box, but without Return nothing reaches the document.
    for (const UINT key : {VK_DOWN, VK_ESCAPE})
        robot.key(key);
    EXPECT_EQ(undoSteps(), 0);
    SetFocus(box(ID_TEC_FONTSIZE_BOX));
    for (const UINT key : {VK_DOWN, VK_DOWN, VK_RETURN})
        robot.key(key);
    // Two entries below 12 stands 14, which is 1400 in hundredths of a point.
    EXPECT_EQ(context().charFormat->size, 1400);
    // The Return that confirms the size must not go on to the text, where it would replace the
    // selected word.
    EXPECT_EQ(tec.text(), u"The quick fox");
}

TEST_F(FormatBar, RefusesAWrongSizeAndAsksAboutAnUnknownFont) {
    // What happens in a modal window has to be arranged before the action that opens it, because
    // that action returns only when the window has closed.
    robot.next(Robot::MessageBox, [&](Seen message) { robot.click(message.item(IDOK)); });
    enter(ID_TEC_FONTSIZE_BOX, u"145");
    EXPECT_EQ(box(ID_TEC_FONTSIZE_BOX).text(), u"12");
    // No comes first: after a Yes the text would already have the font, and a refusal could no
    // longer be seen.
    for (const int answer : {IDNO, IDYES}) {
        robot.next(Robot::MessageBox, [&](Seen message) { robot.click(message.item(answer)); });
        enter(ID_TEC_FONT_BOX, u"Rare");
        EXPECT_EQ(context().font->name == u"Rare", answer == IDYES);
    }
}

TEST_F(FormatBar, CompletesTheStartOfAFontName) {
    // enter() expects the box to show "cour" unchanged until Return, so the name is completed by
    // that key and not while typing.
    enter(ID_TEC_FONT_BOX, u"cour");
    EXPECT_EQ(context().font->name, u"Courier New");
}

TEST_F(FormatBar, TheHostMayDestroyItDuringAQuestion) {
    robot.next(Robot::MessageBox, [&](Seen message) {
        // The control is deactivated while its own question is still open, so the code that asked
        // goes on after the answer in a changed world.
        tec.activate(false);
        // The question may have gone together with the control. If it is still there, it is
        // answered with Yes, the answer that would change the text.
        if (message.exists())
            robot.click(message.item(IDYES));
    });
    SetFocus(box(ID_TEC_FONT_BOX));
    robot.type(u"Rare");
    robot.key(VK_RETURN);
    tec.activate(true);
    open({});
    select(4, 5);
    EXPECT_NE(context().font->name, u"Rare");
}

TEST_F(FormatBar, ShowsAParagraphStyleThatWasMadeByKeysAlone) {
    // The steps are nested like the windows: styles, new style, menu, paragraph. Each inner step
    // is arranged while the outer window is open, before the key that opens the next one.
    robot.next(Robot::Dialog, IDD_HLE_STYLES, [&] {
        robot.next(Robot::Dialog, IDD_HLE_NEWSTYLE, [&] {
            robot.type(u"Quote");
            robot.next(Robot::Menu, [&] {
                robot.next(Robot::Dialog, IDD_HLE_PARAGRAPH, [&] {
                    // The letter reaches the control that has the focus when the paragraph dialog
                    // opens, and picks the centred alignment that is checked at the end.
                    robot.type(u"c");
                    robot.key(VK_RETURN);
                });
                robot.type(u"p");
            });
            robot.key('O', {VK_MENU});
            robot.key(VK_RETURN); // a button's key has left the focus in the name
        });
        robot.key('N', {VK_MENU});
        robot.key(VK_RETURN);
    });
    tec.run(TEC_CMD_STYLEDLG);
    update();
    EXPECT_EQ(context().paraFormat->alignment, LLE_ALIGN_CENTRE);
    EXPECT_EQ(box(ID_TEC_STYLE_BOX).text(), u"Quote");
}

TEST_F(FormatBar, DescribesTheStyleUnderThePointer) {
    robot.click(box(ID_TEC_STYLE_BOX));
    // The open list is a window apart from the box, and its handle comes from this structure,
    // whose size must be set before the call.
    COMBOBOXINFO parts{sizeof parts};
    GetComboBoxInfo(box(ID_TEC_STYLE_BOX), &parts);
    robot.move(Seen(parts.hwndList).row(0));
    robot.pass(1100);
    Robot::save(*robot.picture(), "dialog-FormatBar");
    HWND tip = nullptr;
    // The tip is found by the beginning of its text among the descendants of the frame. The
    // callback returns TRUE even after a match, so the search runs to the end.
    EnumChildWindows(
        tec.frame(),
        [](HWND child, LPARAM found) -> BOOL {
            if (Seen(child).text().starts_with(u"Font: Times New Roman, 10 pt"))
                *reinterpret_cast<HWND*>(found) = child;
            return TRUE;
        },
        LPARAM(&tip));
    ASSERT_TRUE(tip);
    EXPECT_TRUE(Seen(tip).visible());
    robot.key(VK_ESCAPE);
    EXPECT_FALSE(Seen(tip).visible());
}

TEST_F(FormatBar, OffersTheInstalledFonts) {
    platform::offerInstalledFonts();
    tec.editorFrame().SendMessageToDescendants(HLE_PRINTERCHANGED);
    const auto faces = box(ID_TEC_FONT_BOX).rows();
    // Exactly one: refilling the list must neither miss a font nor enter it twice.
    EXPECT_EQ(std::ranges::count(faces, u"Liberation Serif"), 1);
    EXPECT_EQ(std::ranges::count(faces, u"Arial"), 1);
    EXPECT_EQ(box(ID_TEC_FONT_BOX).text(), u"Times New Roman");
}

TEST_F(FormatBar, EachDialogCommandOfTheHostOpensItsDialog) {
    const std::pair<TECCOMMAND, const char16_t*> dialogs[] = {{TEC_CMD_FONTDLG, u"Font"},
                                                              {TEC_CMD_PARADLG, u"Paragraph"},
                                                              {TEC_CMD_TABSDLG, u"Tabs"},
                                                              {TEC_CMD_DROPCAPDLG, u"Drop Cap"},
                                                              {TEC_CMD_STYLEDLG, u"Styles"},
                                                              {TEC_CMD_BULNUMDLG, u"Bullets and Numbering"},
                                                              {TEC_CMD_LANGUAGEDLG, u"Language"},
                                                              {TEC_CMD_HLINK_EDITDLG, u"Insert Hyperlink"},
                                                              {TEC_CMD_FINDDLG, u"Find and Replace"},
                                                              {TEC_CMD_MARKTEXTDLG, u"Find and Replace"}};
    for (const auto& row : dialogs) {
        // Escape closes each dialog as it came up. The focus must then be in the text again, and
        // after the whole round there is nothing to undo.
        robot.next(Robot::Dialog, [&](Seen dialog) {
            EXPECT_EQ(dialog.text(), row.second);
            robot.key(VK_ESCAPE);
        });
        tec.run(row.first);
        robot.idle();
        EXPECT_TRUE(tec.view().focused()) << row.first;
    }
    EXPECT_EQ(undoSteps(), 0);
}

// Keys, menus and bar buttons reach the editor from the host's loop, not through the control's methods.
TEST_F(FormatBar, ADialogOpensFromTheHostsMessageLoop) {
    robot.next(Robot::Dialog, [&](Seen dialog) {
        EXPECT_EQ(dialog.text(), u"Font");
        robot.key(VK_ESCAPE);
    });
    // Posted rather than sent, the command waits in the queue until a message loop takes it out.
    PostMessage(tec.view(), WM_COMMAND, ID_TEC_FONTDLG, 0);
    robot.idle();
}

} // namespace
