/*
 * Plays mouse and keyboard input against a thumbnail view and checks which pages end up selected
 * and which one is viewed. The tests share a fixture with a robot and a frame, make lettered
 * documents of their own, hand them to the view with SetIHDocument, and read the result back from
 * the model as strings such as "CE". Selection and viewed page are compared apart, since input may
 * change one and leave the other. A table of short scripts covers the plain rules, and the later
 * tests cover focus, scrolling, workflow state and presses that lose their release.
 */
#include "tests/controls/thumbnails/ThumbnailRig.h"

namespace {

struct Selection : testing::Test {
    Robot robot;
    LoadedLibrary library;
    Frame frame;
};

// What a person does: `page` by its name, or a key.
struct Step {
    // Zero marks a key step: take() clicks if `page` is set and sends `key` otherwise.
    char page;
    UINT key;
    std::vector<UINT> held;

    // The modifiers go down before the click or key and come up after it, so none is left held for
    // the next step.
    void take(Selection& test) const {
        for (const UINT modifier : held)
            test.robot.keyDown(modifier);
        if (page)
            test.robot.click(test.frame.tile(page - 'A'));
        else
            test.robot.key(key);
        for (const UINT modifier : held)
            test.robot.keyUp(modifier);
    }
};
Step Click(char page, std::vector<UINT> held = {}) { return {page, 0, held}; }
Step Key(UINT key, std::vector<UINT> held = {}) { return {0, key, held}; }

TEST_F(Selection, ByMouseAndKeyboard) {
    const UINT ctrl = VK_CONTROL, shift = VK_SHIFT;
    // The tiles stand in three columns: ABC, DEF, GH. From F there is no tile straight below, so
    // Down goes one page on to G; from C, Up goes one page back to B.
    const struct {
        const char* name;
        std::vector<Step> steps;
        const char *selected, *viewed;
    } cases[] = {
        {"a click selects and shows one page", {Click('C')}, "C", "C"},
        {"another click moves on", {Click('C'), Click('F')}, "F", "F"},
        {"Ctrl adds", {Click('C'), Click('E', {ctrl})}, "CE", "C"},
        {"Ctrl takes away, and what is left isn't shown",
         {Click('C'), Click('E', {ctrl}), Click('C', {ctrl})},
         "E",
         "C"},
        {"Ctrl keeps the last selected page", {Click('C'), Click('C', {ctrl})}, "C", "C"},
        {"one of several, released at once", {Click('B'), Click('E', {ctrl}), Click('E')}, "E", "E"},
        {"Shift selects a run", {Click('C'), Click('F', {shift})}, "CDEF", "C"},
        {"in both directions", {Click('E'), Click('B', {shift})}, "BCDE", "E"},
        {"and drops what lies outside", {Click('C'), Click('G', {ctrl}), Click('E', {shift})}, "CDE", "C"},
        {"Ctrl and Shift together do nothing", {Click('C'), Click('F', {ctrl, shift})}, "C", "C"},

        {"Right and Left", {Click('C'), Key(VK_RIGHT), Key(VK_RIGHT), Key(VK_LEFT)}, "D", "C"},
        {"Down, Up", {Click('A'), Key(VK_DOWN), Key(VK_DOWN), Key(VK_UP)}, "D", "A"},
        {"Down to a short last row", {Click('F'), Key(VK_DOWN)}, "G", "F"},
        {"Up in the first row", {Click('C'), Key(VK_UP)}, "B", "C"},
        {"no further than the ends", {Click('H'), Key(VK_RIGHT), Key(VK_END), Key(VK_DOWN)}, "H", "H"},
        {"Home and End", {Click('C'), Key(VK_END), Key(VK_HOME)}, "A", "C"},
        {"Page Down goes by what is in sight", {Click('A'), Key(VK_NEXT)}, "H", "A"},
        {"Shift grows a run from where it began",
         {Click('C'), Key(VK_RIGHT, {shift}), Key(VK_RIGHT, {shift}), Key(VK_RIGHT, {shift}),
          Key(VK_LEFT, {shift})},
         "CDE",
         "C"},
        {"a plain key ends it", {Click('C'), Key(VK_RIGHT, {shift}), Key(VK_RIGHT)}, "E", "C"},
        {"Ctrl only walks; Space selects",
         {Click('B'), Key(VK_RIGHT, {ctrl}), Key(VK_RIGHT, {ctrl}), Key(VK_SPACE, {ctrl})},
         "BD",
         "B"},
        {"Shift and Space", {Click('B'), Key(VK_DOWN, {ctrl}), Key(VK_SPACE, {shift})}, "BCDE", "B"},
        {"Return shows the page", {Click('B'), Key(VK_DOWN), Key(VK_RETURN)}, "E", "E"},
    };
    for (const auto& c : cases) {
        Pages pages("ABCDEFGH");
        // A new document for each row, so the selection left by one row isn't there for the next.
        frame.view->SetIHDocument(pages.host);
        for (const Step& step : c.steps)
            step.take(*this);
        EXPECT_EQ(pages.selected(), c.selected) << c.name;
        EXPECT_EQ(pages.viewed(), c.viewed) << c.name;
        // The view outlives the row's Pages, so it lets go of the document first.
        frame.view->SetIHDocument(nullptr);
    }
}

// No click comes first, so the arrows have to start from the shown page A however the pages
// arrived: present from the start, inserted afterwards, or opened anew while shown. Three steps
// right reach D, or with Shift the run ABCD.
TEST_F(Selection, KeysBeginAtThePageThatIsShown) {
    const std::function<void(Pages&)> ways[] = {
        [&](Pages& pages) { frame.view->SetIHDocument(pages.host); },
        [&](Pages& pages) {
            // A copy, as the model's own list is empty after the removal.
            const store::PageList all = pages.model().data.pages;
            pages.model().remove(all);
            frame.view->SetIHDocument(pages.host);
            pages.model().insert(0, all);
        },
        [&](Pages& pages) {
            const store::PageList all = pages.model().data.pages;
            frame.view->SetIHDocument(pages.host);
            pages.model().open(u"", all, 0);
        },
    };
    frame.view->SetFocus();
    for (const auto& arrive : ways)
        for (const bool bShift : {false, true}) {
            Pages pages("ABCDE");
            arrive(pages);
            for (int i = 0; i < 3; ++i)
                robot.key(VK_RIGHT, bShift ? Robot::Keys{VK_SHIFT} : Robot::Keys{});
            // `arrive` refers to an element of `ways`, so the difference is the index of the way
            // that failed.
            EXPECT_EQ(pages.selected(), bShift ? "ABCD" : "D") << &arrive - ways;
            frame.view->SetIHDocument(nullptr);
        }
}

// End puts the start of a range at F, and Ctrl+Home moves the focus to A without selecting it.
// Once F is removed, its index 5 lies past the last page, so Shift+Right has to begin at the
// focused A and gives AB.
TEST_F(Selection, ARangeDoesNotBeginAtAPageThatHasGone) {
    Pages pages("ABCDEF");
    frame.view->SetIHDocument(pages.host);
    frame.view->SetFocus();
    robot.key(VK_END);
    robot.key(VK_HOME, {VK_CONTROL});
    pages.model().remove({pages.model().data.at(5)});
    robot.key(VK_RIGHT, {VK_SHIFT});
    EXPECT_EQ(pages.selected(), "AB");
}

TEST_F(Selection, OnlyTilesReact) {
    Pages pages("ABCD");
    frame.view->SetIHDocument(pages.host);
    robot.click(frame.tile(1));
    robot.click(frame.tile(2, 2)); // its margin
    robot.click(frame.tile(5));    // no tile there
    // Neither the margin nor the empty place clears the selection made before.
    EXPECT_EQ(pages.selected(), "B");
    EXPECT_FALSE(robot.capture().exists());
}

// The focused page comes into sight with the focus, but not under the pointer.
TEST_F(Selection, AClickHitsWhatItPointsAt) {
    Pages pages("ABCDEFGHIJKLMNOPQRSTUVWXYZ");
    frame.view->SetIHDocument(pages.host);
    robot.click(frame.tile(0));
    // The view has to lose the focus here, so that the later click gives it back while the focused
    // page A is scrolled out of sight.
    frame.SetFocus();
    robot.wheel(frame.tile(0), -1);
    robot.wheel(frame.tile(0), -1);
    const int offset = Seen(*frame.view).scroll(SB_VERT).position;
    ASSERT_EQ(offset, 240);
    // Two rows of 120 are scrolled away, so the point in row 0, column 1 lies on page 2 * 3 + 1 =
    // 7, which is H. Had the view first scrolled back to A, the click would hit B.
    robot.click(frame.tile(1));
    EXPECT_EQ(pages.selected(), "H");
    EXPECT_EQ(Seen(*frame.view).scroll(SB_VERT).position, offset);
}

TEST_F(Selection, ARunningWorkflowLetsPagesBeShownButNotChosen) {
    Pages pages("ABCDE");
    frame.view->SetIHDocument(pages.host);
    RunOf(pages.host).state = RUN_RUNNING;
    robot.click(frame.tile(3));
    EXPECT_EQ(pages.viewed(), "D");
    // A was selected before the run and stays so. The plain click changes the viewed page alone,
    // and the Ctrl and Shift clicks below change neither.
    EXPECT_EQ(pages.selected(), "A");
    robot.click(frame.tile(2), {VK_CONTROL});
    robot.click(frame.tile(2), {VK_SHIFT});
    EXPECT_EQ(pages.selected() + pages.viewed(), "AD");
}

TEST_F(Selection, ProofreadingBlocksInput) {
    Pages pages("ABCDE");
    frame.view->SetIHDocument(pages.host);
    // A proofreading task is stricter than a mere run: not even the viewed page changes.
    RunOf(pages.host).tasks.push_back({HM::WF_PROOFREAD});
    robot.click(frame.tile(3));
    robot.key(VK_RIGHT);
    EXPECT_EQ(pages.selected() + pages.viewed(), "AA");
}

TEST_F(Selection, ALostReleaseIsForgotten) {
    Pages pages("ABCDE");
    frame.view->SetIHDocument(pages.host);
    robot.press(frame.tile(1));
    ReleaseCapture(); // as a dialog does
    robot.key(VK_RIGHT);
    EXPECT_EQ(pages.selected(), "B");
    // This release belongs to a press that has lost its capture, and must not disturb the click
    // that follows.
    robot.release(frame.tile(1));
    robot.click(frame.tile(3));
    EXPECT_EQ(pages.selected(), "D");
}

TEST_F(Selection, ADocumentThatGoesDuringAPressFreesTheMouse) {
    Pages pages("ABCDE");
    frame.view->SetIHDocument(pages.host);
    robot.press(frame.tile(1));
    frame.view->SetIHDocument(nullptr);
    robot.release(frame.tile(1));
    // The capture has to go even though the document of the pressed page was taken away before the
    // release.
    EXPECT_FALSE(robot.capture().exists());
    frame.view->SetIHDocument(pages.host);
    robot.click(frame.tile(3));
    EXPECT_EQ(pages.selected(), "D");
}

} // namespace
