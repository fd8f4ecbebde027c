// Whatever a person does, nothing breaks, the window shows what a fresh paint would, and undo leads back.
#include "tests/editor/view/ViewRig.h"

#include <random>

namespace {

// A host that refuses all dialogs and messages.
class RefusingView : public CHLEView {
    DECLARE_DYNCREATE(RefusingView)
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        // The message is answered here and does not reach CHLEView. The random test prepares no
        // answers, so a dialog would wait for one that never comes.
        return message == MSG_ENTERMODAL ? 1 : CHLEView::WindowProc(message, wParam, lParam);
    }
};
IMPLEMENT_DYNCREATE(RefusingView, CHLEView)

constexpr UINT keys[] = {'A',   VK_SPACE, VK_RETURN, VK_BACK, VK_DELETE, VK_TAB,  VK_LEFT,  VK_RIGHT,
                         VK_UP, VK_DOWN,  VK_HOME,   VK_END,  VK_PRIOR,  VK_NEXT, VK_ESCAPE};
// Each pair is the first and last id of a range, and act() may draw any number between them, ends
// included. A pair is drawn first, so a command in a short range comes up more often than one in a
// long range.
constexpr std::pair<UINT, UINT> commands[] = {{ID_TEC_UNDO, ID_TEC_SELECTALL},
                                              {ID_TEC_VIEW_PLAINTEXT, ID_TEC_VIEW_DEFAULT},
                                              {ID_TEC_ZOOM_50, ID_TEC_ZOOM_100},
                                              {ID_TEC_TOGGLE_NONPRCHARS, ID_TEC_TOGGLE_HEADERFOOTER},
                                              {ID_TEC_FONT_BOLD, ID_TEC_PARAALIGN_JUSTIFY},
                                              {ID_TEC_MERGECELLS, ID_TEC_CELLALIGN_BOTTOM},
                                              {ID_TEC_MARKTEXT_HILITE, ID_TEC_MARKTEXT_MARKREDACT},
                                              {ID_TEC_LAYOUT_FIRST, ID_TEC_LAYOUT_LAST},
                                              {ID_TEC_FORM_FIRST, ID_TEC_FORM_TABORDER_CANCEL},
                                              {ID_TEC_FORMDRAW_SELECT, ID_TEC_FORM_DELETE}};

struct RandomInput : ViewTest, testing::WithParamInterface<int> {
    // The result lies between 0 and count - 1; count must not be 0.
    int below(size_t count) { return int(dice() % count); }
    // This gives x from 20 to 379 and y from 20 to 539. Braces evaluate from left to right, so a
    // seed leads to the same places on each run.
    Spot somewhere() { return {view->m_hWnd, POINT{20 + below(360), 20 + below(520)}}; }

    void act() {
        // Half of the draws hold no key, a quarter Shift and a quarter Control.
        const UINT modifier = below(2) ? 0 : below(2) ? VK_SHIFT : VK_CONTROL;
        const auto holding = [&](auto action) {
            modifier ? action(Robot::Keys{modifier}) : action(Robot::Keys{});
        };
        const auto [first, last] = commands[below(std::size(commands))];
        // Of eight equal chances, three go to the mouse, two to keys and three to commands.
        switch (below(8)) {
        case 0:
            return holding([&](Robot::Keys held) { robot.click(somewhere(), held); });
        case 1:
            return robot.doubleClick(somewhere());
        case 2:
            return holding([&](Robot::Keys held) { robot.drag({somewhere(), somewhere()}, held); });
        case 3:
        case 4:
            return holding([&](Robot::Keys held) { robot.key(keys[below(std::size(keys))], held); });
        default:
            return run(first + UINT(below(last - first + 1)));
        }
    }

    bool showsAFreshPaint() {
        // A caret in only one of the two pictures would count as a difference.
        view->ShowCaret(FALSE);
        const auto before = Seen(*view).picture();
        view->RedrawWindow();
        const auto after = Seen(*view).picture();
        // Every second dot in both directions is compared, a quarter of the area.
        for (int y = 0; y < 600; y += 2)
            for (int x = 0; x < 500; x += 2)
                if (before->pixel(x, y) != after->pixel(x, y))
                    return Robot::save(*before, "editor-stale"), Robot::save(*after, "editor-fresh"), false;
        return true;
    }

    std::mt19937 dice{unsigned(GetParam())};
};

} // namespace

TEST_P(RandomInput, LeavesNoTraceAfterUndo) {
    viewClass = RUNTIME_CLASS(RefusingView);
    open({mixedPage()}, GetParam() % 3);
    run(ID_TEC_ZOOM_50);
    const std::string former = text(0);
    for (int step = 0; step < 60; ++step) {
        act();
        // The check follows each step, so a failure names the action that left the stale dots.
        ASSERT_TRUE(showsAFreshPaint()) << "step " << step;
    }
    // The random commands may have left another format, so undoing starts from a fixed one.
    run(ID_TEC_VIEW_FORMATTEDTEXT);
    while (view->Undo()) {
    }
    EXPECT_EQ(text(0), former);
}

// Range leaves out its end: the seeds are 0, 1 and 2, and each also chooses a different view
// format.
INSTANTIATE_TEST_SUITE_P(Seeds, RandomInput, testing::Range(0, 3));
