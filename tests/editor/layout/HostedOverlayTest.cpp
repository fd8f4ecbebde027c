// The overlay editors inside the control, where messages come from the host's loop.
#include "editor/view/CommandIds.h"
#include "tests/editor/HostedTec.h"

using HostedOverlay = TecTest;

TEST_F(HostedOverlay, TheOrderModeBringsABarThatEndsIt) {
    open({u"The fox"});
    tec.run(TEC_CMD_VIEW_FACSIVIEW);
    tec.run(TEC_CMD_LAYOUT_TOGGLE_REORDER);
    robot.idle();
    ASSERT_TRUE(tec.editorView().IsOverlayTracking());
    const Seen bar = tec.frame().item(IDW_TEC_LAYOUTREORDERBAR);
    robot.click(bar.button(ID_TEC_LAYOUT_REORDER_CANCEL));
    EXPECT_FALSE(tec.editorView().IsOverlayTracking() || bar.visible());
}

TEST_F(HostedOverlay, ARightClickKeepsTheWordThatWasJustFormatted) {
    open({u"The quick fox"});
    tec.run(TEC_CMD_VIEW_FACSIVIEW);
    robot.doubleClick(tec.letter(6));
    const Seen fonts = tec.frame().item(ID_TEC_FONT_BOX);
    robot.choose(fonts, fonts.rows().at(0));
    robot.next(Robot::Menu, [&] { robot.key(VK_ESCAPE); });
    robot.rightClick(tec.letter(6));
    EXPECT_EQ(tec.editorView().GetSelection()->GetText(), u"quick");
}
