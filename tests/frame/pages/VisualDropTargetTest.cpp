/*
 * Drags data over a window whose CVisualDropTarget passes the events on to a CDropTargetNotifier,
 * and checks that the window scrolls while the pointer rests near its lower edge. The view is
 * window and notifier in one: it accepts everything, counts the rows scrolled and logs enter,
 * leave and drop. The drag runs in a loop of its own, so the pointer's path is queued with the
 * robot before the drag begins.
 */
#include "frame/pages/VisualDropTarget.h"

#include "platform/core/Files.h"
#include "platform/robot/Robot.h"

#include <gtest/gtest.h>

using platform::Robot;

namespace {

// A window that takes everything and can scroll up and down.
class View : public CWnd, public CDropTargetNotifier {
public:
    std::string log;
    int rows = 0;

    DROPEFFECT OnDragEnter(COleDataObject*, DWORD, CPoint) override { return Note("enter", DROPEFFECT_COPY); }
    void OnDragLeave() override { Note("leave", 0); }
    DROPEFFECT OnDragOver(COleDataObject*, DWORD, CPoint) override { return DROPEFFECT_COPY; }
    DROPEFFECT OnDropEx(COleDataObject*, DROPEFFECT, DROPEFFECT, CPoint) override {
        return Note("drop", DROPEFFECT_COPY);
    }
    BOOL OnDrop(COleDataObject*, DROPEFFECT, CPoint) override { return FALSE; }
    DROPEFFECT OnDragScroll(DWORD, CPoint) override { return DROPEFFECT_SCROLL; }
    BOOL OnScrollDragDrop(WORD code, BOOL scroll) override {
        // The high byte holds the vertical direction: 0xFF for none, 0 for a line up and 1 for a
        // line down. FALSE says that there is nothing to scroll that way, and without the scroll
        // flag the call is just a question.
        if (HIBYTE(code) == 0xFF)
            return FALSE;
        if (scroll)
            rows += HIBYTE(code) ? 1 : -1;
        return TRUE;
    }
    HRESULT DoPagesDragDrop(int) override { return E_NOTIMPL; }
    HRESULT CreatePagesDataSource(CPagesDataSource**, CLIPFORMAT, void*) override { return E_NOTIMPL; }
    HRESULT DoCopyOrCut(int, BOOL) override { return E_NOTIMPL; }
    HRESULT DoPaste(int) override { return E_NOTIMPL; }

private:
    DROPEFFECT Note(const char* what, DROPEFFECT effect) {
        log += std::string(log.empty() ? "" : " ") + what;
        return effect;
    }
};

TEST(VisualDropTarget, ScrollsWhileThePointerRestsNearTheEdge) {
    Robot robot;
    View view;
    view.CreateEx(0, AfxRegisterWndClass(0), u"", WS_POPUP | WS_VISIBLE, CRect(100, 100, 300, 300), nullptr,
                  0);
    CVisualDropTarget target;
    target.SetDropTargetNotifier(&view);
    target.Register(&view);

    COleDataSource source;
    source.CacheGlobalData(CF_TEXT, GlobalAlloc(GHND, 4));
    DROPEFFECT effect = DROPEFFECT_NONE;
    // DoDragDrop returns after the button is released, so the release has to be part of these
    // queued steps.
    robot.next(Robot::Drag, [&] {
        robot.move(POINT{200, 200});
        robot.move(POINT{200, 295}); // 5 pixels above the lower edge
        const int before = view.rows;
        robot.pass(500);
        // Five to ten rows in 500 mean one scroll for every 50 to 100, although the pointer does
        // not move.
        EXPECT_GE(view.rows - before, 5);
        EXPECT_LE(view.rows - before, 10);
        robot.move(POINT{200, 200});
        robot.release();
    });
    robot.press(POINT{200, 200});
    effect = source.DoDragDrop();
    EXPECT_EQ(effect, DROPEFFECT_COPY);
    // Scrolling begins with a leave, and the way back to the middle brings a second enter before
    // the drop.
    EXPECT_EQ(view.log, "enter leave enter drop");
    view.DestroyWindow();
}

} // namespace
