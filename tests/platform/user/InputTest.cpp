// Mouse and keyboard on their way to a window, and what a person can do with its frame.
#include "tests/platform/user/Watched.h"

#include "platform/core/Machine.h"
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Draw.h"
#include "platform/robot/Robot.h"
#include "platform/user/Input.h"
#include "platform/user/Paint.h"
#include "platform/user/ScrollBar.h"

#include <gtest/gtest.h>

namespace {

using platform::Robot;
using platform::Spot;
using Messages = std::vector<UINT>;

class Input : public testing::Test {
protected:
    // Declared before the window, so the robot is there when the window is created and still there
    // when it is destroyed.
    Robot robot;
    Watched top{{.style = WS_OVERLAPPEDWINDOW | WS_VISIBLE, .place = {100, 100, 400, 300}}};

    // Lets the messages of creation run out before a test begins.
    void SetUp() override { robot.idle(); }
    // The place is relative to the client area of top, which must still exist when the child is
    // created.
    Watched::Options child(RECT place, DWORD style = 0, UINT classStyle = 0) {
        return {.style = WS_CHILD | WS_VISIBLE | style,
                .parent = top.window,
                .place = place,
                .classStyle = classStyle};
    }
    RECT place() {
        RECT result;
        GetWindowRect(top.window, &result);
        return result;
    }
};

// Keeps order and repeats, so a test can compare a sequence exactly without listing the messages
// it doesn't care about.
Messages among(const Messages& all, std::initializer_list<UINT> wanted) {
    Messages result;
    for (const UINT message : all)
        if (std::find(wanted.begin(), wanted.end(), message) != wanted.end())
            result.push_back(message);
    return result;
}

TEST_F(Input, AWindowIsClickedPaintedAndPhotographed) {
    bool clicked = false;
    Watched window(
        child({20, 20, 60, 60}), [&](HWND handle, UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
            // Only notes the click and asks for a repaint; the new colour appears when WM_PAINT
            // comes. The message then goes on to its usual handling, as no result is returned.
            if (message == WM_LBUTTONUP) {
                clicked = true;
                InvalidateRect(handle, nullptr, FALSE);
            }
            if (message != WM_PAINT)
                return {};
            PAINTSTRUCT paint;
            const HDC context = BeginPaint(handle, &paint);
            FillRect(context, &paint.rcPaint, GetSysColorBrush(clicked ? COLOR_HIGHLIGHT : COLOR_BTNSHADOW));
            EndPaint(handle, &paint);
            return 0;
        });
    robot.idle();
    // Used for both pictures, so the two colours are read from the same pixel.
    const POINT middle = Spot(window.window);
    EXPECT_EQ(robot.picture()->pixel(middle.x, middle.y), GetSysColor(COLOR_BTNSHADOW));
    robot.click(window.window);
    EXPECT_EQ(robot.picture()->pixel(middle.x, middle.y), GetSysColor(COLOR_HIGHLIGHT));
}

TEST_F(Input, APressAsksForTheCursorAndForActivationFirst) {
    Watched other({.style = WS_POPUP | WS_VISIBLE, .place = {500, 100, 600, 200}});
    Watched inside(child({0, 0, 50, 50}, 0, CS_DBLCLKS));
    robot.idle();
    ASSERT_EQ(GetActiveWindow(), other.window);
    // Drops what creation has sent, since the next comparison is exact.
    inside.take(), top.take();
    robot.click(inside.window);
    // Move, press and release each begin with a hit test and a question for the cursor. Only the
    // press asks for activation, and it does so before the button message arrives.
    EXPECT_EQ(inside.take(),
              (Messages{WM_NCHITTEST, WM_SETCURSOR, WM_MOUSEMOVE, WM_NCHITTEST, WM_SETCURSOR,
                        WM_MOUSEACTIVATE, WM_LBUTTONDOWN, WM_NCHITTEST, WM_SETCURSOR, WM_LBUTTONUP}));
    EXPECT_EQ(among(top.take(), {WM_MOUSEACTIVATE, WM_ACTIVATE, WM_SETFOCUS}),
              (Messages{WM_MOUSEACTIVATE, WM_ACTIVATE, WM_SETFOCUS}));
    EXPECT_EQ(GetActiveWindow(), top.window);

    // This answer refuses activation and swallows the press. The release still arrives, and the
    // other window stays active.
    inside.answer = [](HWND, UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
        if (message == WM_MOUSEACTIVATE)
            return MA_NOACTIVATEANDEAT;
        return {};
    };
    SetActiveWindow(other.window);
    inside.take();
    robot.click(inside.window);
    EXPECT_EQ(among(inside.take(), {WM_LBUTTONDOWN, WM_LBUTTONUP}), Messages{WM_LBUTTONUP});
    EXPECT_EQ(GetActiveWindow(), other.window);
}

TEST_F(Input, DoubleClicksAreForClassesThatWantThem) {
    Watched wants(child({0, 0, 50, 50}, 0, CS_DBLCLKS)), plain(child({60, 0, 110, 50}));
    const auto buttons = {WM_LBUTTONDOWN, WM_LBUTTONUP, WM_LBUTTONDBLCLK};
    robot.doubleClick(wants.window);
    robot.doubleClick(plain.window);
    // The double click message replaces the second press, not the second release. A class without
    // CS_DBLCLKS sees two ordinary clicks.
    EXPECT_EQ(among(wants.take(), buttons),
              (Messages{WM_LBUTTONDOWN, WM_LBUTTONUP, WM_LBUTTONDBLCLK, WM_LBUTTONUP}));
    EXPECT_EQ(among(plain.take(), buttons),
              (Messages{WM_LBUTTONDOWN, WM_LBUTTONUP, WM_LBUTTONDOWN, WM_LBUTTONUP}));
}

TEST_F(Input, TheMouseGoesThroughWhatIsDisabledOrTransparent) {
    Watched disabled(child({0, 0, 50, 50}, WS_DISABLED));
    Watched transparent(child({60, 0, 110, 50}),
                        [](HWND, UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
                            if (message == WM_NCHITTEST)
                                return HTTRANSPARENT;
                            return {};
                        });
    // Both children are passed over, one for its style and one for its answer to the hit test, so
    // the window below them is found.
    EXPECT_EQ(WindowFromPoint(Spot(disabled.window)), top.window);
    EXPECT_EQ(WindowFromPoint(Spot(transparent.window)), top.window);
    // With the parent disabled too, nobody is left to take the click, and top must not even hear
    // of the movement.
    EnableWindow(top.window, FALSE); // as below a modal dialog
    top.take();
    robot.click(disabled.window);
    EXPECT_TRUE(among(top.take(), {WM_LBUTTONDOWN, WM_LBUTTONUP, WM_MOUSEMOVE}).empty());
}

TEST_F(Input, WhoAsksHearsOnceThatTheMouseHasLeft) {
    Watched tracking(child({0, 0, 50, 50}),
                     [](HWND window, UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
                         // The request is made anew with each move inside, because it is used up
                         // once WM_MOUSELEAVE has been sent.
                         if (message == WM_MOUSEMOVE) {
                             TRACKMOUSEEVENT event{sizeof event, TME_LEAVE, window, 0};
                             TrackMouseEvent(&event);
                         }
                         return {};
                     });
    robot.move(tracking.window);
    // TME_QUERY writes the window that is being tracked into the structure instead of starting
    // anything.
    TRACKMOUSEEVENT query{sizeof query, TME_QUERY, nullptr, 0};
    TrackMouseEvent(&query);
    EXPECT_EQ(query.hwndTrack, tracking.window);
    robot.move({top.window, POINT{200, 100}});
    // A second move outside, which must not bring a second WM_MOUSELEAVE.
    robot.move({top.window, POINT{210, 100}});
    EXPECT_EQ(among(tracking.take(), {WM_MOUSELEAVE}), Messages{WM_MOUSELEAVE});
}

TEST_F(Input, FocusActivatesFirstAndEachSideLearnsTheOther) {
    Watched one(child({0, 0, 50, 50})), dialog({.style = WS_POPUP | WS_VISIBLE, .parent = top.window});
    std::vector<std::pair<UINT, HWND>> story;
    // Notes the message and the window it names, which is the other side and not the receiver:
    // wParam for the focus, lParam for activation.
    const auto listen = [&](HWND, UINT message, WPARAM wParam, LPARAM lParam) -> std::optional<LRESULT> {
        if (message == WM_SETFOCUS || message == WM_KILLFOCUS)
            story.emplace_back(message, reinterpret_cast<HWND>(wParam));
        if (message == WM_ACTIVATE)
            story.emplace_back(message, reinterpret_cast<HWND>(lParam));
        return {};
    };
    // Done before anyone listens, so the story starts with the dialog active and focused.
    SetFocus(dialog.window);
    one.answer = top.answer = dialog.answer = listen;
    SetFocus(one.window);
    // Activation goes first: the dialog hears of top, then top of the dialog. Top takes the focus
    // on being activated, which gives the middle pair, and only then passes it to the child, which
    // gives the last pair.
    EXPECT_EQ(story, (std::vector<std::pair<UINT, HWND>>{{WM_ACTIVATE, top.window},
                                                         {WM_ACTIVATE, dialog.window},
                                                         {WM_KILLFOCUS, top.window},
                                                         {WM_SETFOCUS, dialog.window},
                                                         {WM_KILLFOCUS, one.window},
                                                         {WM_SETFOCUS, top.window}}));
    // Hiding the window with the focus hands the focus to its parent.
    ShowWindow(one.window, SW_HIDE);
    EXPECT_EQ(GetFocus(), top.window) << "the focus leaves what is hidden";
    SetFocus(dialog.window);
    // The dialog is owned by top, so destroying it while active brings activation and focus back
    // to the owner.
    DestroyWindow(dialog.window);
    EXPECT_EQ(GetActiveWindow(), top.window);
    EXPECT_EQ(GetFocus(), top.window);
    // The listeners refer to story, which is gone before the windows are, and destroying those
    // sends focus and activation messages again.
    one.answer = top.answer = dialog.answer = {};
}

TEST_F(Input, KeysBecomeCharactersForTheFocus) {
    std::u16string typed;
    Watched field(child({0, 0, 50, 50}),
                  [&](HWND, UINT message, WPARAM wParam, LPARAM) -> std::optional<LRESULT> {
                      if (message == WM_CHAR)
                          typed += char16_t(wParam);
                      return {};
                  });
    SetFocus(field.window);
    robot.type(u"Az 9!\u00DF");
    // Control turns a letter into its place in the alphabet, so C arrives as character 3.
    robot.key('C', {VK_CONTROL});
    EXPECT_EQ(typed, u"Az 9!\u00DF\x03");
    field.take();
    robot.key('X', {VK_MENU});
    // The first WM_SYSKEYDOWN is the Alt key itself, the second is X. No plain WM_KEYDOWN may
    // appear while Alt is down.
    EXPECT_EQ(among(field.take(), {WM_SYSKEYDOWN, WM_KEYDOWN, WM_SYSCHAR}),
              (Messages{WM_SYSKEYDOWN, WM_SYSKEYDOWN, WM_SYSCHAR}));
}

TEST_F(Input, TheFrameMovesSizesAndCloses) {
    const RECT start = place();
    const POINT caption{start.left + 50, start.top + 12};
    robot.drag({caption, POINT{caption.x + 40, caption.y + 30}});
    EXPECT_EQ(place(), (RECT{start.left + 40, start.top + 30, start.right + 40, start.bottom + 30}));

    // Right and bottom lie just outside a rectangle. After the move the right edge is start.right
    // + 40, so + 39 is the last column of the window, and + 29 the last row.
    robot.move(POINT{start.right + 39, start.bottom + 29});
    EXPECT_EQ(robot.cursor(), 32642) << "the arrow for a corner";
    // The pointer goes 50 to the left and 30 down, and the corner goes with it: right from + 40 to
    // - 10, bottom from + 30 to + 60.
    robot.drag({POINT{start.right + 39, start.bottom + 29}, POINT{start.right - 11, start.bottom + 59}});
    EXPECT_EQ(place(), (RECT{start.left + 40, start.top + 30, start.right - 10, start.bottom + 60}));
    // The pointer ends far beyond the left edge, where the width would be negative without a
    // limit.
    robot.drag({POINT{start.right - 11, start.bottom + 59}, POINT{0, 0}});
    EXPECT_EQ(place().right - place().left, GetSystemMetrics(SM_CXMINTRACK)) << "no smaller than that";

    // Pressed, but released elsewhere; then in earnest.
    const POINT close{place().right - 14, place().top + 13};
    robot.drag({close, POINT{close.x - 60, close.y}});
    EXPECT_TRUE(IsWindow(top.window));
    robot.click(close);
    EXPECT_FALSE(IsWindow(top.window));
}

TEST_F(Input, ScrollBarsAreDraggedPagedAndStepped) {
    std::vector<std::pair<int, int>> codes;
    // Range 0 to 999 with a page of 100: the last position is 999 - 100 + 1 = 900, which the end
    // of the drag must reach.
    SCROLLINFO info{sizeof info, SIF_ALL, 0, 999, 100, 0, 0};
    SetScrollInfo(top.window, SB_VERT, &info, TRUE);
    top.answer = [&](HWND window, UINT message, WPARAM wParam, LPARAM) -> std::optional<LRESULT> {
        if (message != WM_VSCROLL)
            return {};
        SCROLLINFO now{.cbSize = sizeof now, .fMask = SIF_ALL};
        GetScrollInfo(window, SB_VERT, &now);
        const int code = LOWORD(wParam);
        // The track position is noted only for the two thumb messages; the others get 0, so that
        // they can be compared as fixed pairs.
        codes.emplace_back(code, code == SB_THUMBTRACK || code == SB_THUMBPOSITION ? now.nTrackPos : 0);
        // SB_ENDSCROLL takes the last branch as well. The position stays at 10 after a click on
        // the arrow only because nTrackPos equals the current position when no thumb is dragged.
        const int to = code == SB_LINEDOWN   ? now.nPos + 10
                       : code == SB_PAGEDOWN ? now.nPos + 100
                                             : now.nTrackPos;
        SetScrollPos(window, SB_VERT, to, TRUE);
        return 0;
    };
    RECT client;
    GetClientRect(top.window, &client);
    // Just right of the client area, hence on the scroll bar; 8 above the bottom is its lower
    // arrow.
    const int x = client.right + 8;
    robot.click({top.window, POINT{x, client.bottom - 8}});
    EXPECT_EQ(codes, (std::vector<std::pair<int, int>>{{SB_LINEDOWN, 0}, {SB_ENDSCROLL, 0}}));
    EXPECT_EQ(GetScrollPos(top.window, SB_VERT), 10);

    const Spot track(top.window, POINT{x, client.bottom - 40});
    robot.drag({track, track, track, track, track, track, track}); // held: pages until the thumb is there
    const int paged = GetScrollPos(top.window, SB_VERT);
    // Paging starts at 10 and goes on by 100, so it ends at 610, 710 or 810: the thumb has come
    // under the pointer before the end of the range.
    EXPECT_GT(paged, 600);
    EXPECT_LT(paged, 900);

    codes.clear();
    SetScrollPos(top.window, SB_VERT, 0, TRUE);
    // Well below the bar, so the thumb has to stop at its last position.
    const int end = client.bottom * 2;
    robot.drag({{top.window, POINT{x, 22}}, {top.window, POINT{x, end}}});
    EXPECT_EQ(codes.front().first, SB_THUMBTRACK);
    // The last message but one carries the final position, and SB_ENDSCROLL closes the series.
    EXPECT_EQ(codes[codes.size() - 2], (std::pair{SB_THUMBPOSITION, 900}));
    EXPECT_EQ(codes.back().first, SB_ENDSCROLL);
    EXPECT_EQ(GetScrollPos(top.window, SB_VERT), 900);
}

TEST_F(Input, TheCaretIsSeenAndDamagesNothing) {
    // Set before the caret exists, so that the pictures don't depend on the phase of its blinking.
    platform::changeMachine([](platform::Machine& machine) { machine.caretBlinkTime = 0; });
    CreateCaret(top.window, nullptr, 2, 10);
    SetCaretPos(20, 20);
    const auto without = platform::windowPicture(top.window);
    ShowCaret(top.window);
    POINT corner{20, 20};
    ClientToScreen(top.window, &corner);
    const COLORREF paper = GetSysColor(COLOR_WINDOW);
    // The caret covers 2 by 10 pixels from the corner, so (1, 9) is its last one. It shows the
    // inverse of what lies below.
    EXPECT_EQ(robot.picture()->pixel(corner.x + 1, corner.y + 9), paper ^ 0xFFFFFF);
    const HWND above = CreateWindowEx(0, u"Static", u"", WS_POPUP | WS_VISIBLE, corner.x, corner.y, 30, 30,
                                      top.window, nullptr, nullptr, nullptr);
    EXPECT_EQ(robot.picture()->pixel(corner.x + 1, corner.y + 9), paper) << "covered";
    DestroyWindow(above);
    // Scrolls while the caret is visible. The window must equal its first picture byte for byte,
    // so the caret may leave no trace at its old place or its new one.
    ScrollWindow(top.window, 0, 30, nullptr, nullptr);
    DestroyCaret();
    const auto after = platform::windowPicture(top.window);
    EXPECT_EQ(memcmp(without->memory(), after->memory(), after->size()), 0);
}

TEST_F(Input, TheCursorKnowsItsNumber) {
    top.answer = [](HWND, UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
        // The low word of lParam is the hit test result, so the frame keeps its usual cursors.
        if (message != WM_SETCURSOR || LOWORD(uint64_t(lParam)) != HTCLIENT)
            return {};
        SetCursor(LoadCursor(nullptr, IDC_CROSS));
        return TRUE;
    };
    Watched inside(child({0, 0, 50, 50}));
    robot.move(inside.window);
    // The child has no answer of its own, so default handling asks the parent, whose TRUE ends the
    // matter. 32515 is the number of IDC_CROSS.
    EXPECT_EQ(robot.cursor(), 32515) << "the parent comes first";
    EXPECT_EQ(LoadCursor(nullptr, IDC_CROSS), GetCursor());
}

} // namespace
