// A person drags shapes on a scrolling view, which shows stripes so that no pixel left behind goes unseen.
#include "frame/control/ResourceIds.h"
#include "frame/tracking/HLEShapeTracker.h"
#include "tests/frame/Inside.h"

#include <ostream>

using namespace platform;

// Plays mouse and keyboard input to a shape tracker on a scrolling view and checks the resulting
// shape, the cursor, the capture and the pixels. A press reaches the view's button handler, where
// the fixture picks a tracking call by what HitTest finds. That call returns only when tracking is
// over, so actions during it are handed to the robot beforehand and run once the mouse is
// captured. The shape is kept in coordinates of the whole sheet, whereas tracking calls take those
// of the client area. Pictures taken before and after show whether anything was left behind.
inline bool operator==(const RECT& one, const RECT& other) { return EqualRect(&one, &other); }
// googletest finds this by the type of its argument and prints rectangles with it when a
// comparison fails.
inline void PrintTo(const RECT& r, std::ostream* out) {
    *out << r.left << "," << r.top << " - " << r.right << "," << r.bottom;
}

namespace {

constexpr RECT none{0, 0, 0, 0};
// 80 wide and 60 high. As usual with RECT, right and bottom lie just outside, so the last pixel is
// at (119, 99).
constexpr RECT start{40, 40, 120, 100};

// The smallest rectangle that holds all pixels in which two pictures differ.
RECT difference(const Surface& one, const Surface& other) {
    RECT found = none;
    // Both pictures must have the same size, for only the first one's is used.
    for (int y = 0; y < one.height; ++y)
        for (int x = 0; x < one.width; ++x)
            if (one.pixel(x, y) != other.pixel(x, y)) {
                // One pixel wide and high, because UnionRect ignores empty rectangles. For the
                // same reason the first find replaces the empty start instead of stretching from
                // (0, 0).
                const RECT pixel{x, y, x + 1, y + 1};
                UnionRect(&found, &found, &pixel);
            }
    return found;
}

// Owns its parent window, and paints stripes over a sheet larger than itself.
class Sheet : public CScrollView {
public:
    Sheet() {
        host.CreateEx(0, nullptr, u"Host", WS_POPUP | WS_VISIBLE, 100, 100, 300, 240, nullptr, nullptr);
        Create(nullptr, nullptr, WS_VISIBLE, CRect(0, 0, 300, 240), &host, 1);
        // Larger than the window both ways, so both scroll bars appear and take their share: of
        // 240 pixels in height, 223 remain.
        SetScrollSizes(MM_TEXT, {600, 500});
        // Paints at once, so that the first picture a test takes is complete.
        UpdateWindow();
        // Keys go to the window with the focus.
        SetFocus();
    }
    void OnDraw(CDC* dc) override {
        // The blue part changes between neighbouring stripes and the rest drifts with y, so
        // contents shifted up or down are noticed. The values stay within a byte: the last stripe,
        // at 495, has 132 for red and 249 for green.
        for (int y = 0; y < 500; y += 5)
            dc->FillSolidRect(0, y, 600, 5, RGB(255 - y / 4, 200 + y / 10, 160 + 60 * (y / 5 % 2)));
        if (shows)
            shows->Draw(dc);
    }
    // The whole tracking runs inside this handler, so it returns only after the drag has ended.
    void OnLButtonDown(UINT, CPoint point) {
        if (pressed)
            pressed(point);
    }
    // CView deletes itself here, but these views belong to a unique_ptr or to the stack and would
    // be freed twice.
    void PostNcDestroy() override {}

    std::function<void(CPoint)> pressed;
    // Not owned; it must live as long as the view may paint.
    CHLEShapeTracker* shows = nullptr;
    CWnd host;
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(Sheet, CScrollView)
ON_WM_LBUTTONDOWN()
END_MESSAGE_MAP()

struct Tracker : CHLEShapeTracker {
    int changes = 0;
    // May alter the shape or refuse it by returning FALSE. Left empty, it accepts what is
    // proposed.
    std::function<BOOL(LLEPolyShape&, BOOL)> mayBe;
    BOOL OnChangeShape(LLEPolyShape* shape, BOOL moving) override {
        ++changes;
        return !mayBe || mayBe(*shape, moving);
    }
};

class ShapeTracker : public InsideLibrary {
protected:
    ShapeTracker() {
        tracker = std::make_unique<Tracker>();
        tracker->SetShape(LLEPolyShape(start));
        view->pressed = [this](CPoint client) {
            CPoint point = client;
            // HitTest wants a point on the sheet, so the scroll position is added; the tracking
            // calls below get the client point as it came.
            point += CSize(view->GetScrollPosition());
            const int handle = tracker->HitTest(point);
            Tracker& it = *tracker;
            // A negative handle means that nothing was hit, so a new rectangle begins. What is
            // neither node nor edge is the inside, 0, or the outline, 9, and moves the shape. The
            // result goes to the fixture, where it can still be stored if the tracker is destroyed
            // during the call.
            done = handle < 0                ? it.TrackRubberBand(view.get(), client.x, client.y, FALSE)
                   : it.IsNodeHandle(handle) ? it.TrackHandle(view.get(), handle, client.x, client.y, FALSE)
                   : it.IsEdgeHandle(handle) ? it.TrackEdge(view.get(), handle, client.x, client.y, FALSE)
                                             : it.TrackMove(view.get(), client.x, client.y, FALSE);
        };
    }
    // Two presses in the same place are no double click.
    void press(POINT point) {
        robot.pass(1000);
        robot.press(at(point.x, point.y));
    }
    Spot at(int x, int y) { return Spot(view->m_hWnd, POINT{x, y}); }
    std::shared_ptr<Surface> picture() { return Seen(view->m_hWnd).picture(); }
    // Whether the view looks as if it had just been painted anew.
    void expectClean() {
        // Has to be taken before the next line, which paints everything at once and would remove
        // the traces looked for.
        const auto now = picture();
        view->RedrawWindow();
        EXPECT_EQ(difference(*now, *picture()), none);
    }

    std::unique_ptr<Sheet> view = std::make_unique<Sheet>();
    std::unique_ptr<Tracker> tracker;
    // Neither TRUE nor FALSE, so a tracking call that has not returned can be told from one that
    // has.
    BOOL done = -1;
};

} // namespace

TEST_F(ShapeTracker, DragsWhatIsUnderThePointer) {
    // A move adds the way of the pointer: (20, 30) turns 40, 40 into 60, 70. A corner goes to the
    // pointer itself, and an edge follows it in one direction only, so 200 is ignored for the
    // upper one. Pressing and releasing on the spot still counts as done.
    const struct {
        const char* what;
        POINT from, to;
        RECT becomes;
        int cursor;
    } cases[] = {
        {"inside", {80, 60}, {100, 90}, {60, 70, 140, 130}, IDC_TRACK_SHAPE},
        {"outline", {50, 40}, {60, 50}, {50, 50, 130, 110}, IDC_TRACK_SHAPE},
        {"corner", {120, 100}, {150, 140}, {40, 40, 150, 140}, IDC_TRACK_HANDLE},
        {"edge, also sideways", {80, 40}, {200, 20}, {40, 20, 120, 100}, IDC_TRACK_HANDLE},
        {"corner beyond the other side", {120, 100}, {20, 140}, {40, 40, 40 + 4, 140}, IDC_TRACK_HANDLE},
        {"beside it", {200, 200}, {100, 90}, {0, 0, 0, 0}, IDC_TRACK_ADD},
        {"nowhere", {80, 60}, {80, 60}, start, IDC_TRACK_SHAPE},
    };
    // The view does not draw the tracker in this test, so each drag must leave exactly this
    // picture.
    const auto before = picture();
    for (const auto& given : cases) {
        SCOPED_TRACE(given.what);
        robot.pass(1000);
        tracker->SetShape(LLEPolyShape(start));
        robot.drag({at(given.from.x, given.from.y), at(given.to.x, given.to.y)});
        EXPECT_EQ(done, TRUE);
        EXPECT_EQ(robot.cursor(), given.cursor);
        EXPECT_EQ(difference(*before, *picture()), none);
        if (given.cursor == IDC_TRACK_ADD) { // united with what was there
            // (100, 90) to (200, 200) joined to the old shape gives three bands: 40 to 90 with the
            // old width, 90 to 100 with the full width, and 100 to 200 with the new one.
            EXPECT_EQ(tracker->m_Shape.GetRectCount(), 3);
            EXPECT_EQ(tracker->m_Shape.bound, (RECT{40, 40, 200, 200}));
        } else if (given.becomes.right != 44) {
            EXPECT_EQ(tracker->m_Shape.bound, given.becomes);
        } else { // stays at the last shape that was possible
            EXPECT_EQ(tracker->m_Shape.bound.left, 40);
            // The right side depends on the last point before the corner crossed over, so 44 only
            // marks this case and is not compared.
            EXPECT_GT(tracker->m_Shape.bound.right, 40);
        }
    }
    EXPECT_EQ(GetCapture(), nullptr);
}

TEST_F(ShapeTracker, ShowsOnlyAnOutlineMeanwhile) {
    const auto before = picture();
    // Runs inside press() further down, as soon as tracking has captured the mouse.
    robot.next(Robot::Capture, [&] {
        robot.move(at(100, 90));
        const auto during = picture();
        Robot::save(*during, "tracking");
        // The pointer went (20, 30) further, so the shape would be 60, 70 to 140, 130. The outline
        // also covers the pixels at 140 and 130, hence one more. At the old place nothing has
        // changed.
        EXPECT_EQ(difference(*before, *during), (RECT{60, 70, 141, 131}));
        EXPECT_EQ(during->pixel(80, 90), before->pixel(80, 90));
        // The shape itself is replaced only when tracking succeeds.
        EXPECT_EQ(tracker->m_Shape.bound, start);

        // Others go on painting, and find no outline in their way.
        view->InvalidateRect(CRect(0, 0, 100, 100));
        robot.idle();
        EXPECT_EQ(difference(*during, *picture()), none);
        robot.key(VK_ESCAPE);
    });
    press({80, 60});
    EXPECT_EQ(done, FALSE);
    EXPECT_EQ(tracker->m_Shape.bound, start);
    EXPECT_EQ(difference(*before, *picture()), none);
    // Escape ended the tracking while the button was still down.
    robot.release();
}

TEST_F(ShapeTracker, FollowsTheKeyboard) {
    // An arrow moves by 10 pixels, with Alt by 1: right and a fine step up turn 40, 40 into 50,
    // 39. Return accepts, Escape or a lost capture gives up, and other keys are ignored.
    const struct {
        POINT from;
        std::function<void()> keys;
        BOOL done;
        RECT becomes;
    } cases[] = {
        {{80, 60},
         [&] { robot.key(VK_RIGHT), robot.key(VK_UP, {VK_MENU}), robot.key(VK_RETURN); },
         TRUE,
         {50, 39, 130, 99}},
        {{80, 60}, [&] { robot.key(VK_RIGHT), robot.key('X'), robot.key(VK_ESCAPE); }, FALSE, start},
        {{80, 60}, [&] { robot.key(VK_DOWN), ReleaseCapture(); }, FALSE, start},
        {{200, 150}, // a new rectangle: two steps wide, one high, then as a whole
         [&] {
             // From (200, 150) the arrows stretch the rectangle to 220, 160. With Control it moves
             // as a whole to 190 to 210, and joined to the old shape it reaches 210, 160.
             robot.key(VK_RIGHT), robot.key(VK_RIGHT), robot.key(VK_DOWN);
             robot.key(VK_LEFT, {VK_CONTROL}), robot.key(VK_RETURN);
         },
         TRUE,
         {40, 40, 210, 160}},
        {{200, 150}, [&] { robot.key(VK_DOWN), robot.key(VK_RETURN); }, FALSE, start}, // no area
    };
    for (const auto& given : cases) {
        tracker->SetShape(LLEPolyShape(start));
        robot.next(Robot::Capture, given.keys);
        press(given.from);
        robot.release();
        EXPECT_EQ(done, given.done);
        EXPECT_EQ(tracker->m_Shape.bound, given.becomes);
        expectClean();
    }
}

TEST_F(ShapeTracker, ScrollsAsLongAsThePointerIsOutside) {
    robot.next(Robot::Capture, [&] {
        robot.move(at(80, 260)); // the client area ends at 223
        const CPoint once = view->GetScrollPosition();
        EXPECT_GT(once.y, 0);
        EXPECT_EQ(once.x, 0);
        // The pointer rests here, so it is time alone that scrolls further.
        robot.pass(50);
        EXPECT_GT(view->GetScrollPosition().y, once.y);
        // Long enough to reach the end of the sheet.
        robot.pass(2000);
        robot.release();
    });
    press({80, 60});
    EXPECT_EQ(view->GetScrollPosition(), CPoint(0, 500 - 223));
    EXPECT_EQ(done, TRUE);
    // The pointer would be at 260 + 277 = 537 on the sheet but is held at its last row, 499.
    // Pressed at 60, the shape moves down by 439.
    EXPECT_EQ(tracker->m_Shape.bound.top, start.top + 499 - 60);
    expectClean();
}

TEST_F(ShapeTracker, MayRefuseOrChangeWhatIsProposed) {
    tracker->mayBe = [](LLEPolyShape&, BOOL) { return FALSE; };
    robot.drag({at(80, 60), at(100, 90)});
    EXPECT_EQ(done, TRUE);
    // Shows that each step of the drag was proposed, and that the shape did not stay merely
    // because nobody asked.
    EXPECT_GT(tracker->changes, 10);
    EXPECT_EQ(tracker->m_Shape.bound, start);

    tracker->mayBe = [](LLEPolyShape& shape, BOOL moving) {
        EXPECT_TRUE(moving);
        // A proposal with its top at 70 is pushed back by 40 - 70 = -30.
        shape.Offset(0, start.top - shape.bound.top); // only sideways
        return TRUE;
    };
    robot.pass(1000);
    robot.drag({at(80, 60), at(100, 90)});
    EXPECT_EQ(tracker->m_Shape.bound, (RECT{60, 40, 140, 100}));
    expectClean();
}

TEST_F(ShapeTracker, GivesUpWhenTheGroundIsPulledAway) {
    // The window comes last, because the loop makes a new tracker but no new view.
    const std::function<void()> pulls[] = {
        [&] { PostQuitMessage(7); },
        [&] { tracker.reset(); },
        [&] { view->DestroyWindow(); },
    };
    for (const auto& pull : pulls) {
        if (!tracker)
            tracker = std::make_unique<Tracker>(), tracker->SetShape(LLEPolyShape(start));
        done = -1;
        constexpr UINT WM_PULL = WM_APP + 1;
        // A window apart from the view, so that the blow comes from a message that has nothing to
        // do with the tracking.
        struct Other : CWnd {
            std::function<void()> pull;
            LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
                return message == WM_PULL ? pull(), 0 : CWnd::WindowProc(message, wParam, lParam);
            }
        } other;
        other.pull = pull;
        other.CreateEx(0, nullptr, u"", WS_POPUP, 0, 0, 10, 10, nullptr, nullptr);
        robot.next(Robot::Capture, [&] {
            other.PostMessage(WM_PULL);
            robot.idle();
        });
        press({80, 60});
        EXPECT_EQ(done, FALSE);
        EXPECT_EQ(GetCapture(), nullptr);
        MSG message;
        // Tracking has to stop for the request to quit without swallowing it. Taking it here also
        // keeps it from ending the next round.
        if (&pull == &pulls[0]) { // the program can end
            EXPECT_FALSE(GetMessage(&message, nullptr, 0, 0));
            EXPECT_EQ(message.wParam, 7u);
        }
        robot.release();
    }
}

TEST_F(ShapeTracker, TellsAnInterestedView) {
    struct Follower : Sheet, CImgViewFollower {
        // Pairs of the former position and the new one. (-1, -1) stands for no position, at the
        // start as the former and at the end as the new one.
        std::vector<std::pair<CPoint, CPoint>> positions;
        CRect object;
        CPoint FollowPositionInImgView(const CPoint& last, const CPoint& position) override {
            positions.emplace_back(last, position);
            return position;
        }
        void SetSeletedobjInImgView(CRect rectangle) override { object = rectangle; }
    } follower;
    robot.next(Robot::Capture, [&] {
        robot.move(Spot(follower.m_hWnd, POINT{90, 65}));
        robot.key(VK_RIGHT);
        robot.key(VK_ESCAPE);
    });
    EXPECT_FALSE(tracker->TrackMove(&follower, 80, 60, TRUE));
    const CPoint none(-1, -1), moved(90, 65), further(100, 65);
    EXPECT_EQ(follower.positions,
              (decltype(follower.positions){{none, moved}, {moved, further}, {further, none}}));
    // The shape moved by (10, 5), which is the way from (80, 60) to (90, 65).
    EXPECT_EQ(follower.object, CRect(50, 45, 130, 105));
}

TEST_F(ShapeTracker, RefusesWithoutSideEffects) {
    // Four nodes have the handles 1 to 4 and the edges 5 to 8, so 0 and 5 are no nodes, and 4 and
    // 9 no edges.
    EXPECT_FALSE(tracker->TrackHandle(view.get(), 0, 40, 40, FALSE));
    EXPECT_FALSE(tracker->TrackHandle(view.get(), 5, 40, 40, FALSE));
    EXPECT_FALSE(tracker->TrackEdge(view.get(), 4, 40, 40, FALSE));
    EXPECT_FALSE(tracker->TrackEdge(view.get(), 9, 40, 40, FALSE));
    EXPECT_EQ(GetCapture(), nullptr);
    // Tracking must not take the mouse from a window that already holds it.
    view->host.SetCapture();
    EXPECT_FALSE(tracker->TrackMove(view.get(), 80, 60, FALSE));
    EXPECT_EQ(GetCapture(), view->host.m_hWnd);
    ReleaseCapture();
}

TEST_F(ShapeTracker, KnowsItsHandles) {
    // A corner's handle reaches from one pixel before it to at least three behind it: 39 and 43
    // hit, 38 does not. Bit 0 of the active handles belongs to handle 1. Without bit 4 the upper
    // edge has no handle, and the outline cannot be grasped either.
    const struct {
        RECT shape;
        BYTE active;
        POINT point;
        int handle;
        int cursor; // 0: none
    } cases[] = {
        {start, 255, {39, 39}, 1, 32642},
        {start, 255, {43, 43}, 1, 32642}, // reaches further to the right and down
        {start, 255, {38, 40}, -1, 0},
        {start, 255, {120, 40}, 2, 32643},
        {start, 255, {120, 100}, 3, 32642},
        {start, 255, {40, 100}, 4, 32643},
        {start, 255, {80, 40}, 5, 32645},
        {start, 255, {120, 70}, 6, 32644},
        {start, 255, {60, 41}, 9, IDC_TRACK_SHAPE},
        {start, 255, {60, 60}, 0, IDC_TRACK_SHAPE},
        {start, 255, {130, 60}, -1, 0},
        {start, 0xFE, {40, 40}, 0, IDC_TRACK_SHAPE},           // an inactive corner is inside the shape
        {start, 0xEF, {80, 40}, 0, IDC_TRACK_SHAPE},           // an inactive edge
        {start, 0xEF, {39, 60}, -1, 0},                        // and no outline
        {{10, 10, 20, 20}, 255, {15, 10}, 5, IDC_TRACK_SHAPE}, // short edges have no handle: the outline
        {{0, 0, 0, 0}, 255, {0, 0}, -1, 0},
    };
    for (const auto& given : cases) {
        SCOPED_TRACE(testing::Message() << given.point.x << "," << given.point.y);
        tracker->SetShape(IsRectEmpty(&given.shape) ? LLEPolyShape() : LLEPolyShape(given.shape));
        tracker->m_ActiveHandles = given.active;
        EXPECT_EQ(tracker->HitTest(given.point), given.handle);
        ::SetCursor(nullptr);
        // The cursor was cleared just before, so a 0 in the table means that SetCursor left it
        // untouched.
        EXPECT_EQ(tracker->SetCursor(given.point), given.handle >= 0);
        EXPECT_EQ(robot.cursor(), given.cursor);
    }
}

TEST_F(ShapeTracker, DrawsEachStyle) {
    LLEPolyShape shape(RECT{20, 20, 90, 70});
    shape.Union(RECT{60, 50, 130, 110});
    std::vector<std::unique_ptr<Tracker>> trackers;
    // The view shows a single tracker, so this one passes the drawing on to all four.
    struct All : Tracker {
        std::vector<std::unique_ptr<Tracker>>& trackers;
        explicit All(std::vector<std::unique_ptr<Tracker>>& trackers) : trackers(trackers) {}
        void Draw(CDC* dc) override {
            for (const auto& each : trackers)
                each->Draw(dc);
        }
    } all(trackers);
    for (int style = 1; style <= 4; ++style) {
        auto& each = *trackers.emplace_back(std::make_unique<Tracker>());
        each.m_Border = {style, 5, RGB(0, 0, 160), RGB(255, 255, 0)};
        each.m_Handles = {style, 9, RGB(160, 0, 0), RGB(255, 255, 255)};
        each.SetShape(shape);
        each.m_ActiveHandles = 0x5F;
        // Lays the four out in two rows: right by 140, then back and down by 115, then right
        // again.
        shape.Offset(style == 2 ? -140 : 140, style == 2 ? 115 : 0);
    }
    trackers[3]->SetShape(LLEPolyShape(RECT{170, 140, 280, 210})); // four nodes: some handles are hollow
    view->shows = &all;
    view->RedrawWindow();
    const auto drawn = picture();
    Robot::save(*drawn, "tracker-styles");
    EXPECT_EQ(drawn->pixel(40, 20), RGB(0, 0, 160));
    EXPECT_EQ(drawn->pixel(18, 40), RGB(0, 0, 160)); // five pixels around the edge
    EXPECT_EQ(drawn->pixel(22, 40), RGB(0, 0, 160));
    EXPECT_NE(drawn->pixel(23, 40), RGB(0, 0, 160));
    // The handle is 9 pixels wide around the node at 20, so it covers 16 to 24.
    EXPECT_EQ(drawn->pixel(16, 16), RGB(160, 0, 0));
    EXPECT_EQ(drawn->pixel(160, 20), RGB(255, 255, 255)); // framed and filled

    // Patterns go with the contents: what has been scrolled looks like what is painted anew.
    view->ScrollToPosition({3, 5});
    view->UpdateWindow();
    expectClean();
}
