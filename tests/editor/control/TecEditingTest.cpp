// A person corrects a page in the hosted control, in each of the three formats.
#include "tests/editor/HostedTec.h"

namespace {

// The page is opened once per test and format, in the constructor; '*' makes "fivc" a suspect word
// and is not part of the text.
struct TecEditingTest : TecTest, testing::WithParamInterface<TECFORMATS> {
    TecEditingTest() {
        open({u"one two three\nfour *fivc"});
        tec.put(u"Format", LONG(GetParam()));
        tec.put(u"EnableSkillgraft", no);
        robot.idle();
    }
};
INSTANTIATE_TEST_SUITE_P(, TecEditingTest,
                         testing::Values(TEC_FMT_PLAINTEXT, TEC_FMT_FORMATTEDTEXT, TEC_FMT_FACSIVIEW));

TEST_P(TecEditingTest, KeysMouseAndClipboardWorkAsInAnyWordProcessor) {
    const auto control = [&](UINT key) { robot.key(key, {VK_CONTROL}); };
    // Positions count a paragraph's end as one character: "two" begins at 4, "three" at 8, "four"
    // at 14 and "fivc" at 19. Each case starts from the original text with the caret at 0.
    const struct {
        const char* what;
        std::function<void()> steps;
        LPCWSTR text;
    } cases[] = {
        {"typing at a click", [&] { robot.click(tec.letter(4)), robot.type(u"and "); },
         u"one and two three\nfour fivc"},
        {"typing over a dragged selection",
         [&] {
             // Released at the left edge of position 7, the drag selects 4 to 6, which is "two"
             // without its space.
             robot.drag({tec.letter(4), tec.letter(6), tec.letter(7)}), robot.type(u"2");
         },
         u"one 2 three\nfour fivc"},
        {"Shift and a click",
         [&] { robot.click(tec.letter(4)), robot.click(tec.letter(19), {VK_SHIFT}), robot.key(VK_DELETE); },
         u"one fivc"},
        {"a double click", [&] { robot.doubleClick(tec.letter(10)), robot.type(u"3"); },
         u"one two 3\nfour fivc"},
        {"selecting by words",
         [&] {
             robot.key(VK_RIGHT, {VK_CONTROL, VK_SHIFT}), robot.key(VK_BACK);
         },
         u"two three\nfour fivc"},
        {"joining paragraphs", [&] { robot.key(VK_DOWN), robot.key(VK_HOME), robot.key(VK_BACK); },
         u"one two threefour fivc"},
        {"a new paragraph", [&] { robot.key(VK_END), robot.key(VK_RETURN), robot.type(u"new"); },
         u"one two three\nnew\nfour fivc"},
        {"cut and paste", [&] { tec.select(0, 4), control('X'), robot.click(tec.letter(4)), control('V'); },
         u"two one three\nfour fivc"},
        {"dragging text",
         [&] {
             // The press lies inside the selected "one ", so it moves the text; the drop before
             // position 8 puts it in front of "three".
             tec.select(0, 4), robot.drag({tec.letter(1), tec.letter(6), tec.letter(8)});
         },
         u"two one three\nfour fivc"},
        {"dragging a copy",
         [&] {
             tec.select(0, 4), robot.drag({tec.letter(1), tec.letter(6), tec.letter(8)}, {VK_CONTROL});
         },
         u"one two one three\nfour fivc"},
    };
    const std::u16string original = document.text(0);
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        // Keeps the first click of a case from counting as a double click with the last one before
        // it.
        robot.pass(1000);
        tec.select(0);
        each.steps();
        EXPECT_EQ(document.text(0), each.text);
        control('Z');
        // One undo need not restore everything, as a case may have several steps, but it must
        // change something that one redo brings back.
        EXPECT_NE(document.text(0), each.text);
        control('Y');
        EXPECT_EQ(document.text(0), each.text);
        for (int steps = 0; steps < 5 && tec.enabled(TEC_CMD_UNDO); ++steps)
            control('Z');
        // Stops the test here, because the remaining cases expect the original text.
        ASSERT_EQ(document.text(0), original);
    }
}

TEST_P(TecEditingTest, TheContextMenuCorrectsASuspectWord) {
    // Prepared before the click that opens the menu. Position 21 is the 'v' of "fivc".
    robot.next(Robot::Menu, [&](Seen menu) { robot.click(menu.row(0)); });
    robot.rightClick(tec.letter(21));
    EXPECT_EQ(document.text(0), u"one two three\nfour five"); // the first suggestion
}

} // namespace
