/*
 * Checks regions and the state of device contexts: clipping, selected objects, saved states and
 * handles that belong to nobody. Drawing mostly goes through a Canvas. The last test instead
 * builds a Context by hand from two targets, each with a surface, an offset and the region seen
 * through it, and shows that one call reaches both.
 */
#include "platform/gdi/Context.h"

#include "tests/platform/gdi/Canvas.h"

#include <gtest/gtest.h>

using namespace platform;

TEST(Region, CombinesInEveryWay) {
    // The squares share 5 to 10 in both directions, so 2,2 lies only in one, 7,7 in both and 12,12
    // only in other. CombineRgn needs an existing region to write to, hence the empty result.
    const HRGN one = CreateRectRgn(0, 0, 10, 10), other = CreateRectRgn(5, 5, 15, 15),
               result = CreateRectRgn(0, 0, 0, 0);
    // The answer is SIMPLEREGION where a single rectangle is left, as with the overlap or a copy,
    // and COMPLEXREGION for the other shapes.
    const struct {
        int mode, answer;
        bool onlyOne, both, onlyOther;
    } cases[] = {{RGN_AND, SIMPLEREGION, false, true, false},
                 {RGN_OR, COMPLEXREGION, true, true, true},
                 {RGN_XOR, COMPLEXREGION, true, false, true},
                 {RGN_DIFF, COMPLEXREGION, true, false, false},
                 {RGN_COPY, SIMPLEREGION, true, true, false}};
    for (const auto& row : cases) {
        EXPECT_EQ(CombineRgn(result, one, other, row.mode), row.answer) << row.mode;
        EXPECT_EQ(PtInRegion(result, 2, 2), row.onlyOne) << row.mode;
        EXPECT_EQ(PtInRegion(result, 7, 7), row.both) << row.mode;
        EXPECT_EQ(PtInRegion(result, 12, 12), row.onlyOther) << row.mode;
        // Right and bottom edges are not part of a region.
        EXPECT_FALSE(PtInRegion(result, 15, 15)) << row.mode;
    }
    // The target may also be a source. A region less itself is empty.
    EXPECT_EQ(CombineRgn(one, one, one, RGN_DIFF), NULLREGION);
    EXPECT_EQ(CombineRgn(result, one, reinterpret_cast<HRGN>(7), RGN_OR), ERROR_REGION);
    RECT box;
    EXPECT_EQ(OffsetRgn(other, -5, 1), SIMPLEREGION);
    GetRgnBox(other, &box);
    EXPECT_TRUE(box.left == 0 && box.top == 6 && box.right == 10 && box.bottom == 16);
    for (HRGN region : {one, other, result})
        EXPECT_TRUE(DeleteObject(region));
}

TEST(Context, ClipBoxIsLogical) {
    Canvas canvas(20, 10);
    // The 20 pixels of width end at logical 20 - 3 = 17, which cuts the 100 asked for below. The
    // height of 2 fits and stays.
    SetViewportOrgEx(canvas.context, 3, 4, nullptr);
    IntersectClipRect(canvas.context, 0, 0, 100, 2);
    RECT box;
    EXPECT_EQ(GetClipBox(canvas.context, &box), SIMPLEREGION);
    EXPECT_TRUE(box.left == 0 && box.top == 0 && box.right == 17 && box.bottom == 2);
    EXPECT_TRUE(PtVisible(canvas.context, 16, 1));
    EXPECT_FALSE(PtVisible(canvas.context, 17, 1));
    EXPECT_EQ(IntersectClipRect(canvas.context, 50, 50, 60, 60), NULLREGION);
}

TEST(Context, ObjectsInUseAreNotDeleted) {
    Canvas canvas(2, 2);
    const HBRUSH brush = CreateSolidBrush(RGB(1, 2, 3));
    const HGDIOBJ former = SelectObject(canvas.context, brush);
    EXPECT_EQ(former, GetStockObject(WHITE_BRUSH));
    // The saved state keeps the brush in use even after another one is selected.
    SaveDC(canvas.context);
    SelectObject(canvas.context, former);
    EXPECT_FALSE(DeleteObject(brush)) << "a saved state still has it";
    RestoreDC(canvas.context, -1);
    EXPECT_EQ(SelectObject(canvas.context, former), brush);
    EXPECT_TRUE(DeleteObject(brush));
    // The handle died with the first call, so deleting or selecting it again fails.
    EXPECT_FALSE(DeleteObject(brush));
    EXPECT_EQ(SelectObject(canvas.context, brush), nullptr);
}

TEST(Context, ForeignHandlesAreRefused) {
    // A value that was never handed out. Each function has to answer with its own sign of failure
    // and not follow it as a pointer.
    const auto nobody = reinterpret_cast<HDC>(uintptr_t(0x123456789ABCDEF0));
    const RECT area{0, 0, 1, 1};
    RECT box;
    EXPECT_FALSE(FillRect(nobody, &area, nullptr));
    EXPECT_EQ(GetClipBox(nobody, &box), ERROR_REGION);
    EXPECT_EQ(SetTextColor(nobody, 0), CLR_INVALID);
    EXPECT_EQ(SelectObject(nobody, GetStockObject(BLACK_PEN)), nullptr);
    EXPECT_FALSE(DeleteDC(nobody));
}

// As the screen's context: two windows side by side, drawn on across their border and read back as one
// picture.
TEST(Context, DrawsAcrossSurfaces) {
    const auto left = Surface::create(4, 2, PixelFormat::Rgb32),
               right = Surface::create(4, 2, PixelFormat::Rgb32);
    auto screen = std::make_shared<Context>();
    screen->device = {0, 0, 6, 3};
    // A surface position is the device position plus the offset: device 1,1 is 2,1 on the left
    // surface, and device 4,1 is 1,0 on the right one.
    screen->targets = {{left, {1, 0}, Region(RECT{0, 0, 3, 2})}, {right, {-3, -1}, Region(RECT{3, 1, 6, 3})}};
    const HDC context = addContext(screen);
    PatBlt(context, 0, 0, 6, 3, WHITENESS);
    const RECT mark{1, 1, 5, 2};
    FillRect(context, &mark, static_cast<HBRUSH>(GetStockObject(BLACK_BRUSH)));
    EXPECT_EQ(left->pixel(0, 0), RGB(0, 0, 0)) << "outside what can be seen";
    EXPECT_EQ(left->pixel(1, 1), RGB(255, 255, 255));
    EXPECT_EQ(left->pixel(2, 1), RGB(0, 0, 0));
    EXPECT_EQ(right->pixel(1, 0), RGB(0, 0, 0));
    EXPECT_EQ(right->pixel(2, 0), RGB(255, 255, 255));
    Canvas picture(6, 3);
    BitBlt(picture.context, 0, 0, 6, 3, context, 0, 0, SRCCOPY);
    // The right end of the first row and the left end of the last belong to neither region and
    // read as black.
    EXPECT_EQ(picture.rows(), (std::vector<std::string>{"...###", ".####.", "###..."}));
    removeContext(context);
}
