// The overlay editors inside the control, where messages come from the host's loop.
#include "editor/view/CommandIds.h"
#include "tests/ScratchFolder.h"
#include "tests/editor/HostedTec.h"
#include "toolkit/engine/LLEProofing.h"
#include "toolkit/kernel/Dictionaries.h"

using HostedOverlay = TecTest;

TEST_F(HostedOverlay, TheOrderModeBringsABarThatEndsIt) {
    open({u"The fox"});
    tec.run(TEC_CMD_VIEW_FACSIVIEW);
    tec.run(TEC_CMD_LAYOUT_TOGGLE_REORDER);
    robot.idle();
    ASSERT_TRUE(tec.editorView().IsOverlayTracking());
    const Seen bar = tec.frame().item(IDW_TEC_LAYOUTREORDERBAR);
    // The bar's own button has to end the mode and hide the bar as well.
    robot.click(bar.button(ID_TEC_LAYOUT_REORDER_CANCEL));
    EXPECT_FALSE(tec.editorView().IsOverlayTracking() || bar.visible());
}

TEST_F(HostedOverlay, ARightClickKeepsTheWordThatWasJustFormatted) {
    open({u"The quick fox"});
    tec.run(TEC_CMD_VIEW_FACSIVIEW);
    // Letter 6 lies within "quick", so the double click selects that word. The right click later
    // lands on the same letter and must not reduce the selection to a caret.
    robot.doubleClick(tec.letter(6));
    const Seen fonts = tec.frame().item(ID_TEC_FONT_BOX);
    robot.choose(fonts, fonts.rows().at(0));
    // The menu holds up the right click until it closes, so the Escape is arranged beforehand.
    robot.next(Robot::Menu, [&] { robot.key(VK_ESCAPE); });
    robot.rightClick(tec.letter(6));
    EXPECT_EQ(tec.editorView().GetSelection()->GetText(), u"quick");
}

TEST_F(HostedOverlay, AMisspeltWordIsAddedToTheDictionaryFromItsMenu) {
    open({u"The (*xqzzy), and *xqzzy"});
    tec.run(TEC_CMD_VIEW_FACSIVIEW);
    const ScratchFolder folder;
    // Points the user dictionary at a scratch file, so the added word does not end up in a real
    // one.
    KernelSetUserDictionary(tec.editorView().GetSID(), folder.file(u"user.words").c_str(), nullptr);
    const auto suspects = [&] { return tec.editorView().GetProofing()->GetSuspectWordCount(); };
    ASSERT_EQ(suspects(), 2);
    robot.next(Robot::Menu, [&](Seen menu) { robot.click(menu.row(u"Add to Dictionary")); });
    robot.rightClick(tec.letter(7));
    // Adding the word once clears both places where it occurs, and one undo makes both suspect
    // again.
    EXPECT_EQ(suspects(), 0);
    tec.run(TEC_CMD_UNDO);
    // The count after the undo is read only once idle work has run.
    robot.idle();
    EXPECT_EQ(suspects(), 2);
}
