// The tie between objects and windows, from the first message to the last.
#include "platform/mfc/App.h"
#include "platform/mfc/Controls.h"
#include "platform/mfc/Dialog.h"
#include "platform/mfc/View.h"
#include "platform/robot/Robot.h"
#include "platform/widgets/ScrollBar.h"
#include "tests/platform/mfc/Desk.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

// Checks how objects and window handles are tied, what becomes of exceptions in handlers, how a
// view works with a scroll bar that isn't its own, and in which order a view prints. Watcher logs
// the stages of its window's life, from attaching to the final PostNcDestroy, and can refuse
// creation or throw on request. Report does the same for print jobs. The tests empty the log after
// each step, so each comparison covers just the calls since the last one.
class Watcher : public CWnd {
public:
    Log log;
    bool make() { return CreateEx(0, nullptr, u"Watcher", WS_POPUP, 10, 10, 50, 50, nullptr, nullptr); }
    bool refuses = false;

private:
    void PreSubclassWindow() override { log.push_back("attached"); }
    // The handle must be cleared by now, or the object couldn't take another window.
    void PostNcDestroy() override { log.push_back(m_hWnd ? "window left" : "gone"); }
    int OnCreate(LPCREATESTRUCT create) {
        log.push_back("create");
        // -1 from the creation message makes the system destroy the window, and the creating call
        // fails.
        return refuses ? -1 : CWnd::OnCreate(create);
    }
    LRESULT OnThrow(WPARAM kind, LPARAM) {
        // The two kinds travel differently: the library's exception is thrown as a pointer, the
        // standard one as an object.
        if (kind)
            AfxThrowResourceException();
        throw std::runtime_error("on purpose");
    }
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(Watcher, CWnd)
ON_WM_CREATE()
ON_MESSAGE(WM_USER, &Watcher::OnThrow)
END_MESSAGE_MAP()

} // namespace

TEST(Windows, AnObjectMayHaveOneAfterTheOther) {
    Watcher watcher;
    for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(watcher.make());
        // The object is attached before its first handler runs, so OnCreate can already use the
        // window.
        EXPECT_EQ(take(watcher.log), (Log{"attached", "create"}));
        // Kept apart, because DestroyWindow clears the handle in the object.
        const HWND window = watcher;
        EXPECT_EQ(CWnd::FromHandle(window), &watcher);
        watcher.DestroyWindow();
        EXPECT_EQ(take(watcher.log), Log{"gone"});
        EXPECT_EQ(CWnd::FromHandlePermanent(window), nullptr);
    }
    watcher.refuses = true;
    EXPECT_FALSE(watcher.make());
    // A refused window goes through the same end as one that was destroyed.
    EXPECT_EQ(take(watcher.log), (Log{"attached", "create", "gone"}));
    // The object that failed doesn't get somebody else's window.
    EXPECT_FALSE(watcher.CreateEx(0, u"No such class", nullptr, WS_POPUP, 0, 0, 0, 0, nullptr, nullptr));
    // The failed call never got a window. If the object still waited for one, it would be attached
    // to this.
    const HWND other =
        CreateWindowExW(0, WC_STATICW, nullptr, WS_POPUP, 0, 0, 0, 0, nullptr, nullptr, nullptr, nullptr);
    EXPECT_EQ(CWnd::FromHandlePermanent(other), nullptr);
    DestroyWindow(other);
}

TEST(Windows, ForeignOnesHaveANameOnly) {
    const HWND window =
        CreateWindowExW(0, WC_STATICW, u"Foreign", WS_POPUP, 0, 0, 9, 9, nullptr, nullptr, nullptr, nullptr);
    CWnd* named = CWnd::FromHandle(window);
    EXPECT_EQ(named, CWnd::FromHandle(window));
    EXPECT_EQ(CWnd::FromHandlePermanent(window), nullptr);
    {
        Watcher watcher;
        EXPECT_TRUE(watcher.SubclassWindow(window));
        EXPECT_EQ(CWnd::FromHandle(window), &watcher);
        CWnd second;
        // A window belongs to one object at a time.
        EXPECT_FALSE(second.SubclassWindow(window));
        // Lets go of the window before the watcher's destructor would destroy it, so it can be
        // used again below.
        EXPECT_EQ(watcher.UnsubclassWindow(), window);
    }
    EXPECT_TRUE(IsWindow(window));
    CString text;
    CWnd::FromHandle(window)->GetWindowText(text);
    EXPECT_EQ(text, u"Foreign");
    DestroyWindow(window);
    EXPECT_EQ(CWnd::FromHandle(nullptr), nullptr);
}

TEST(Windows, NoExceptionLeavesThem) {
    Watcher watcher;
    watcher.make();
    EXPECT_EQ(watcher.SendMessage(WM_USER, 0), 0);
    EXPECT_EQ(watcher.SendMessage(WM_USER, 1), 0);
}

TEST(Windows, ScrollBarsMayBeSomebodyElses) {
    Robot robot;
    struct View : CScrollView {
        CScrollBar bar;
        // Offers the bar only once it has a window; null leaves the view to its own bars. The cast
        // is needed because the method is const.
        CScrollBar* GetScrollBarCtrl(int which) const override {
            return which == SB_VERT && bar.m_hWnd ? const_cast<CScrollBar*>(&bar) : nullptr;
        }
        void OnDraw(CDC*) override {}
        void PostNcDestroy() override {}
    } view;
    CWnd host;
    host.CreateEx(0, nullptr, nullptr, WS_POPUP | WS_VISIBLE, 0, 0, 300, 300, nullptr, nullptr);
    // A sibling of the view, right beside it, so the view keeps its full 200 x 200.
    view.bar.Create(SBS_VERT | WS_CHILD | WS_VISIBLE, CRect(200, 0, 217, 200), &host, 2);
    view.Create(nullptr, nullptr, WS_VISIBLE, CRect(0, 0, 200, 200), &host, 1);
    view.SetScrollSizes(MM_TEXT, {100, 1000});
    EXPECT_FALSE(view.GetStyle() & WS_VSCROLL);
    // 1000 - 200, with no room lost to a bar inside the view.
    EXPECT_EQ(view.GetScrollLimit(SB_VERT), 800);
    view.ScrollToPosition({0, 300});
    EXPECT_EQ(view.bar.GetScrollPos(), 300);
    view.SendMessage(WM_VSCROLL, SB_LINEDOWN, LPARAM(view.bar.m_hWnd));
    // A line is a hundredth of the total, 1000 / 100 = 10.
    EXPECT_EQ(view.bar.GetScrollPos(), 310);
    view.SendMessage(WM_VSCROLL, SB_LINEDOWN); // from a bar it doesn't have
    EXPECT_EQ(view.bar.GetScrollPos(), 310);
    // A disabled bar blocks scrolling, although 310 is far from the limit of 800.
    view.bar.EnableWindow(FALSE);
    EXPECT_FALSE(view.OnScrollBy({0, 10}));
}

// ---- printing ---------------------------------------------------------------------------------------------

namespace {

class Report : public CView {
public:
    Log log;
    UINT pages = 3;
    bool direct = true;
    void OnDraw(CDC* context) override { context->FillSolidRect(0, 0, 100, 100, RGB(200, 0, 0)); }
    void PostNcDestroy() override {}
    void print() { OnFilePrint(); }

private:
    BOOL OnPreparePrinting(CPrintInfo* info) override {
        // A direct job skips the print dialog. This and the last page must be set before
        // DoPreparePrinting, which works with them.
        info->m_bDirect = direct;
        info->SetMaxPage(pages);
        return DoPreparePrinting(info);
    }
    void OnBeginPrinting(CDC* context, CPrintInfo*) override {
        log.push_back(context->IsPrinting() ? "begin" : "?");
    }
    void OnPrint(CDC* context, CPrintInfo* info) override {
        log.push_back("page " + std::to_string(info->m_nCurPage));
        // The base class draws the page through OnDraw; without this call the pages would be
        // blank.
        CView::OnPrint(context, info);
    }
    void OnEndPrinting(CDC*, CPrintInfo*) override { log.push_back("end"); }
};

} // namespace

TEST(Printing, GoesFromTheFirstPageToTheLast) {
    Robot robot;
    CWnd host;
    host.CreateEx(0, nullptr, u"Report", WS_POPUP | WS_VISIBLE, 0, 0, 300, 300, nullptr, nullptr);
    Report report;
    report.Create(nullptr, nullptr, WS_VISIBLE, CRect(0, 0, 200, 200), &host, 1);
    report.print();
    EXPECT_EQ(take(report.log), (Log{"begin", "page 1", "page 2", "page 3", "end"}));
    // Counts all jobs so far, so a test that prints has to forget its own at the end.
    ASSERT_EQ(printJobs().size(), 1u);
    EXPECT_EQ(printJobs()[0]->state, PrintJob::State::Done);
    ASSERT_EQ(printJobs()[0]->pages.size(), 3u);
    EXPECT_EQ(printJobs()[0]->pages[2]->pixel(120, 120), RGB(200, 0, 0));

    report.direct = false;
    // Has to be set up first, because print() doesn't return while its dialog is open.
    robot.next(Robot::Print, [&] { robot.key(VK_ESCAPE); });
    report.print();
    // Cancelling ends the job before OnBeginPrinting, so not even the end is reported.
    EXPECT_EQ(take(report.log), Log{});
    forgetPrintJobs();
}
