// What is seen, what has to be painted, and what happens to the pixels when windows and their contents move.
#include "tests/platform/user/Watched.h"

#include "platform/gdi/Draw.h"
#include "platform/gdi/Surface.h"
#include "platform/user/Paint.h"
#include "platform/user/ScrollBar.h"
#include "platform/user/WindowRecord.h"

#include <gtest/gtest.h>

namespace {

using platform::Region;

constexpr COLORREF ink = RGB(200, 0, 0);

std::vector<RECT> rectangles(const Region& region) { return region.rectangles(); }
// Reads the invalid region straight from the window's record, in client coordinates. The record is
// used unchecked, so the window must exist.
std::vector<RECT> invalid(HWND window) { return rectangles(platform::findWindow(window)->invalid); }

// Draws at once, outside any WM_PAINT. The context clips to what is visible, and what was invalid
// stays invalid.
void fill(HWND window, RECT area, COLORREF colour = ink) {
    const HDC context = GetDC(window);
    const HBRUSH brush = CreateSolidBrush(colour);
    FillRect(context, &area, brush);
    DeleteObject(brush);
    ReleaseDC(window, context);
}
// Reads the window's own picture, not the screen. It counts from the outer corner, so (0, 0) of a
// bordered window is its border, and the pixels of its children are part of it.
COLORREF pixel(HWND window, int x, int y) { return platform::windowPicture(window)->pixel(x, y); }

// Gives each test a parent window at (100, 100) on the screen, where Watched puts it by default.
// Places passed to child() count from the parent's client area.
class Paint : public testing::Test {
protected:
    // 200 x 150, shown and painted.
    Watched top{{.style = WS_POPUP | WS_VISIBLE}};

    // Painting first leaves nothing invalid, so what a test finds invalid later comes from its own
    // calls.
    void SetUp() override { UpdateWindow(top.window); }
    Watched::Options child(RECT place, DWORD style = 0) {
        return {.style = WS_CHILD | WS_VISIBLE | style, .parent = top.window, .place = place};
    }
};

TEST_F(Paint, TouchesOnlyWhatIsSeen) {
    // The child made first stands in front. The first two overlap in the square from 30 to 40, and
    // the third reaches past the parent's edge at 200 by 150.
    Watched above(child({10, 10, 40, 40})), below(child({30, 30, 60, 60}, WS_CLIPSIBLINGS)),
        outside(child({180, 140, 300, 300}));
    // Returns the area a fresh context may draw on, in the window's own coordinates. It is read
    // before ReleaseDC, while the context still exists.
    const auto seen = [](const Watched& window) {
        const HDC context = GetDC(window.window);
        const auto drawable = rectangles(platform::findContext(context)->targets.at(0).visible);
        ReleaseDC(window.window, context);
        return drawable;
    };
    EXPECT_EQ(seen(above), (std::vector<RECT>{{0, 0, 30, 30}}));
    // The overlap is {0, 0, 10, 10} in this window's coordinates. What remains is a piece 20 wide
    // beside it and the full width below.
    EXPECT_EQ(seen(below), (std::vector<RECT>{{10, 0, 30, 10}, {0, 10, 30, 30}})) << "less its elder sibling";
    EXPECT_EQ(seen(outside), (std::vector<RECT>{{0, 0, 20, 10}})) << "within its parent";
    EXPECT_EQ(seen(top), (std::vector<RECT>{{0, 0, 200, 150}}));
    SetWindowLong(top.window, GWL_STYLE, LONG(WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN));
    // With WS_CLIPCHILDREN the children are cut out of the parent. The first begins at y = 10, so
    // the band above it keeps the full width.
    EXPECT_EQ(seen(top).front(), (RECT{0, 0, 200, 10}));
    ShowWindow(top.window, SW_HIDE);
    // The child still has WS_VISIBLE, but nothing of it shows while its parent is hidden.
    EXPECT_TRUE(seen(above).empty());
}

TEST_F(Paint, ComesOnceForEverythingInvalidAndIsClippedToIt) {
    RECT painted{};
    int times = 0;
    top.answer = [&](HWND window, UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
        if (message != WM_PAINT)
            return {};
        PAINTSTRUCT paint;
        const HDC context = BeginPaint(window, &paint);
        const RECT all{0, 0, 200, 150};
        // Tries to fill the whole client area, so that only the clipping can keep pixels outside
        // the invalid parts as they were.
        FillRect(context, &all, static_cast<HBRUSH>(GetStockObject(BLACK_BRUSH)));
        painted = paint.rcPaint;
        ++times;
        EndPaint(window, &paint);
        return 0;
    };
    const RECT one{10, 10, 20, 20}, two{50, 50, 60, 60};
    InvalidateRect(top.window, &one, FALSE);
    InvalidateRect(top.window, &two, FALSE);
    UpdateWindow(top.window);
    // BeginPaint has validated the window, so this second update finds nothing to do.
    UpdateWindow(top.window);
    EXPECT_EQ(times, 1);
    EXPECT_EQ(painted, (RECT{10, 10, 60, 60}));
    EXPECT_EQ(pixel(top.window, 15, 15), RGB(0, 0, 0));
    // The point lies inside rcPaint, which is merely the box around both squares, but in neither
    // square. So clipping goes by the exact region.
    EXPECT_EQ(pixel(top.window, 30, 30), GetSysColor(COLOR_WINDOW));
}

TEST_F(Paint, ErasesWhenAWindowAppearsSoThatLaterDrawingStays) {
    Watched tip(Watched::Options{.place = {0, 0, 50, 20}});
    fill(tip.window, {0, 0, 50, 20}); // hidden: nothing happens
    // The background is erased inside this call. If that were left to the first WM_PAINT, it would
    // wipe out the ink drawn in between.
    SetWindowPos(tip.window, nullptr, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOMOVE | SWP_NOACTIVATE | SWP_SHOWWINDOW);
    EXPECT_EQ(pixel(tip.window, 5, 5), GetSysColor(COLOR_WINDOW));
    fill(tip.window, {0, 0, 50, 20});
    UpdateWindow(tip.window); // the default painting only validates
    EXPECT_EQ(pixel(tip.window, 5, 5), ink);
}

TEST_F(Paint, AParentThatDrawsOverItsChildrenComesFirst) {
    const Watched inner(child({10, 10, 60, 60}, WS_BORDER));
    InvalidateRect(top.window, nullptr, TRUE);
    // The parent does not clip its children, so its own painting would cover the border. It is
    // still invalid here and has to be painted before the child, although only the child is asked
    // for.
    UpdateWindow(inner.window);
    const COLORREF border = pixel(inner.window, 0, 0);
    UpdateWindow(top.window);
    // Shows that the border was painted at all; otherwise the comparison below could hold for two
    // plain backgrounds.
    EXPECT_NE(border, GetSysColor(COLOR_WINDOW));
    EXPECT_EQ(pixel(inner.window, 0, 0), border) << "nothing has covered it since";
}

TEST_F(Paint, AParentThatDrawsOverAChildRepaintsThatChildsChildrenToo) {
    const Watched middle(child({10, 10, 90, 90}, WS_CLIPCHILDREN));
    const Watched inner(
        {.style = WS_CHILD | WS_VISIBLE | WS_BORDER, .parent = middle.window, .place = {10, 10, 60, 60}});
    UpdateWindow(top.window);
    const COLORREF border = pixel(inner.window, 0, 0);
    InvalidateRect(top.window, nullptr, TRUE);
    // The direct parent clips its children, so looking one level up is not enough: it is the
    // window above that one that draws over them both.
    UpdateWindow(inner.window);
    UpdateWindow(top.window);
    EXPECT_NE(border, GetSysColor(COLOR_WINDOW));
    EXPECT_EQ(pixel(inner.window, 0, 0), border);
}

// As the header of a list reaches over its scroll bar.
TEST_F(Paint, AChildWiderThanTheClientAreaCoversNoFrame) {
    const Watched framed(child({10, 10, 90, 90}, WS_CLIPCHILDREN | WS_BORDER));
    // Reaches past the client area of its parent on the left, at the top and on the right, so it
    // would lie over the border if it were not cut off there.
    const Watched wide({.style = WS_CHILD | WS_VISIBLE, .parent = framed.window, .place = {-5, -5, 100, 20}});
    const HDC context = GetWindowDC(framed.window);
    const auto drawable = rectangles(platform::findContext(context)->targets.at(0).visible);
    ReleaseDC(framed.window, context);
    // The frame's top row keeps its full width of 80, so the child is limited to the client area
    // before it is taken out of the window's region.
    EXPECT_EQ(drawable.front(), (RECT{0, 0, 80, 1}));
}

TEST_F(Paint, TakesPixelsAlongWhenAChildMoves) {
    Watched moving(child({10, 10, 40, 40}));
    UpdateWindow(top.window);
    fill(moving.window, {0, 0, 30, 30});
    MoveWindow(moving.window, 20, 15, 30, 30, TRUE);
    EXPECT_TRUE(invalid(moving.window).empty());
    // The child leaves 10 to 40 both ways and now covers x from 20 and y from 15. What it uncovers
    // is a strip 5 high at the top and one 10 wide on the left.
    EXPECT_EQ(invalid(top.window), (std::vector<RECT>{{10, 10, 40, 15}, {10, 15, 20, 40}}));
    UpdateWindow(top.window);
    // The last pixel of the child's new place, 20 + 30 - 1 by 15 + 30 - 1, shows that all of it
    // was carried along.
    EXPECT_EQ(pixel(top.window, 49, 44), ink);
    EXPECT_EQ(pixel(top.window, 12, 12), GetSysColor(COLOR_WINDOW));

    MoveWindow(moving.window, 20, 15, 40, 25, TRUE); // wider and lower
    // From 30 x 30 to 40 x 25 the child gains only a column on the right, and the parent gets back
    // the 5 rows below.
    EXPECT_EQ(invalid(moving.window), (std::vector<RECT>{{30, 0, 40, 25}}));
    EXPECT_EQ(invalid(top.window), (std::vector<RECT>{{20, 40, 50, 45}}));

    Watched redrawn({.style = WS_CHILD | WS_VISIBLE,
                     .parent = top.window,
                     .place = {0, 0, 10, 10},
                     .classStyle = CS_HREDRAW});
    UpdateWindow(top.window);
    // One more column would do for an ordinary window, but CS_HREDRAW makes any change of width
    // invalidate the whole client area.
    MoveWindow(redrawn.window, 0, 0, 11, 10, TRUE);
    EXPECT_EQ(invalid(redrawn.window), (std::vector<RECT>{{0, 0, 11, 10}}));
}

TEST_F(Paint, ScrollsPixelsAndMarksWhatComesIntoView) {
    fill(top.window, {0, 0, 10, 10});
    fill(top.window, {100, 100, 110, 110}, RGB(0, 0, 200));
    struct {
        int dx, dy;
        POINT ink;
        std::vector<RECT> invalid;
    } const cases[] = {
        {0, 20, {5, 25}, {{0, 0, 200, 20}}},
        {30, 0, {35, 25}, {{0, 0, 30, 150}}},
        {-20, -10, {15, 15}, {{180, 0, 200, 140}, {0, 140, 200, 150}}},
    };
    // The cases build on each other: the ink goes from (0, 0) to (0, 20), then (30, 20), then (10,
    // 10). The blue square shifts by the same total of 10 both ways, which is checked after the
    // loop.
    for (const auto& each : cases) {
        // Without this, the strip left by the case before would still be invalid and move along
        // with the pixels.
        ValidateRect(top.window, nullptr);
        ScrollWindow(top.window, each.dx, each.dy, nullptr, nullptr);
        EXPECT_EQ(pixel(top.window, each.ink.x, each.ink.y), ink) << each.dx << "," << each.dy;
        EXPECT_EQ(invalid(top.window), each.invalid);
    }
    EXPECT_EQ(pixel(top.window, 115, 115), RGB(0, 0, 200));

    // Only a part moves, and what waits to be painted moves along.
    ValidateRect(top.window, nullptr);
    const RECT waiting{50, 50, 55, 55}, part{40, 40, 80, 80};
    InvalidateRect(top.window, &waiting, FALSE);
    // The part from 40 to 80 moves down by 10. That uncovers its rows 40 to 50 and takes the
    // waiting square from 50 to 60.
    ScrollWindow(top.window, 0, 10, &part, &part);
    EXPECT_EQ(invalid(top.window), (std::vector<RECT>{{40, 40, 80, 50}, {50, 60, 55, 65}}));
}

TEST_F(Paint, StopsWhileRedrawingIsOff) {
    // From here on neither invalidating nor drawing has an effect, and neither is made up for
    // later: the ink is still missing once redrawing is on again.
    SendMessage(top.window, WM_SETREDRAW, FALSE, 0);
    InvalidateRect(top.window, nullptr, TRUE);
    fill(top.window, {0, 0, 10, 10});
    EXPECT_TRUE(invalid(top.window).empty());
    SendMessage(top.window, WM_SETREDRAW, TRUE, 0);
    EXPECT_EQ(pixel(top.window, 5, 5), GetSysColor(COLOR_WINDOW));
    InvalidateRect(top.window, nullptr, FALSE);
    EXPECT_EQ(invalid(top.window).size(), 1u);
}

TEST_F(Paint, MarksOnTheScreenCrossWindowsAndUndoThemselves) {
    Watched covering(Watched::Options{.style = WS_POPUP | WS_VISIBLE, .place = {150, 120, 250, 220}});
    UpdateWindow(covering.window);
    const auto before = platform::screenPicture();
    // Draws through a context for the whole screen, which no window clips. Inverting twice gives
    // back the old colours.
    const auto invert = [] {
        const HDC screen = GetDC(nullptr);
        PatBlt(screen, 50, 50, 150, 150, DSTINVERT);
        ReleaseDC(nullptr, screen);
    };
    invert();
    const auto marked = platform::screenPicture();
    // The points lie on the bare screen, on the top window and on the window covering it, one
    // each.
    for (const POINT point : {POINT{60, 60}, POINT{110, 110}, POINT{160, 130}}) {
        EXPECT_EQ(marked->pixel(point.x, point.y), before->pixel(point.x, point.y) ^ 0xFFFFFF);
    }
    // This is (160, 160) on the screen, where the covering window lies, so the mark went into that
    // window's picture and not into this one.
    EXPECT_EQ(pixel(top.window, 60, 60), GetSysColor(COLOR_WINDOW)) << "covered there";
    invert();
    const auto after = platform::screenPicture();
    EXPECT_EQ(memcmp(before->memory(), after->memory(), before->size()), 0);
}

TEST_F(Paint, ScrollBarsClampAndChangeTheClientAreaInsideTheCall) {
    std::vector<int> widths;
    top.answer = [&](HWND, UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
        if (message == WM_SIZE)
            widths.push_back(LOWORD(uint64_t(lParam)));
        return {};
    };
    SCROLLINFO info{sizeof info, SIF_ALL, 0, 99, 10, 95, 0};
    // The range 0 to 99 with a page of 10 can be scrolled to 99 - 10 + 1 = 90 at most, so 95 is
    // pulled back.
    EXPECT_EQ(SetScrollInfo(top.window, SB_VERT, &info, TRUE), 90) << "the last page";
    // WM_SIZE has already come when the call returns: the bar takes 17 of the 200 pixels.
    EXPECT_EQ(widths, std::vector{183});
    // The mask names only the position, so the zeros in the other fields leave range and page as
    // they were.
    info = {sizeof info, SIF_POS, 0, 0, 0, -5, 0};
    EXPECT_EQ(SetScrollInfo(top.window, SB_VERT, &info, TRUE), 0);
    info = {sizeof info, SIF_PAGE, 0, 0, 100, 0, 0};
    SetScrollInfo(top.window, SB_VERT, &info, TRUE); // everything is in view
    EXPECT_EQ(widths, (std::vector{183, 200}));
    // The page is still 100, so a range up to 200 needs the bar again. With the next range, up to
    // 10, everything fits, but SIF_DISABLENOSCROLL keeps the bar and no further WM_SIZE comes.
    info = {sizeof info, SIF_RANGE | SIF_DISABLENOSCROLL, 0, 200, 0, 0, 0};
    SetScrollInfo(top.window, SB_VERT, &info, TRUE);
    info = {sizeof info, SIF_RANGE | SIF_DISABLENOSCROLL, 0, 10, 0, 0, 0};
    SetScrollInfo(top.window, SB_VERT, &info, TRUE);
    EXPECT_EQ(widths, (std::vector{183, 200, 183})) << "greyed, not gone";
}

} // namespace
