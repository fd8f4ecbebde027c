/*
 * Draws small figures on a Canvas and compares them pixel by pixel. The cases table pairs a
 * drawing function with the picture it should leave, and one test runs the table in each of
 * allFormats. Every run there gets a fresh canvas, so a case may leave its context changed. The
 * later tests cover what does not fit the table, such as colour matching, xor that undoes itself,
 * extreme coordinates and wide dashed pens.
 */
#include "tests/platform/gdi/Canvas.h"

#include <gtest/gtest.h>

#include <random>

using namespace platform;

namespace {

constexpr COLORREF black = RGB(0, 0, 0), white = RGB(255, 255, 255);

// The drawing is a plain function pointer, so the lambdas in the table cannot capture anything.
// The picture is five rows of eight letters, the size of the canvas they run on.
struct Case {
    const char* name;
    void (*draw)(HDC context);
    std::vector<std::string> expected;
};

HBRUSH patternBrush() { // the upper left quarter of each 4 x 4 is set
    // The low byte comes first in memory, so 0x00C0 sets the two leftmost pixels of a row.
    const WORD rows[4] = {0x00C0, 0x00C0, 0, 0};
    const HBITMAP bitmap = CreateBitmap(4, 4, 1, 1, rows);
    const HBRUSH brush = CreatePatternBrush(bitmap);
    // The brush keeps the pattern without the bitmap. The brush itself is the caller's to delete,
    // which Selected does.
    DeleteObject(bitmap);
    return brush;
}

const Case cases[] = {
    {"FillRect leaves out its right and bottom edge",
     [](HDC context) {
         const RECT area{1, 1, 4, 3};
         FillRect(context, &area, static_cast<HBRUSH>(GetStockObject(BLACK_BRUSH)));
     },
     {"........", ".###....", ".###....", "........", "........"}},
    {"FrameRect",
     [](HDC context) {
         const RECT area{1, 0, 6, 4};
         FrameRect(context, &area, static_cast<HBRUSH>(GetStockObject(BLACK_BRUSH)));
     },
     {".#####..", ".#...#..", ".#...#..", ".#####..", "........"}},
    {"Rectangle: brush inside, pen around it",
     [](HDC context) {
         // Holds on to the brush that was there before and puts it back at the end, even though
         // another one is selected below.
         const Selected brush(context, GetStockObject(WHITE_BRUSH));
         PatBlt(context, 0, 0, 8, 5, BLACKNESS);
         Selected pen(context, CreatePen(PS_SOLID, 0, white));
         SelectObject(context, GetStockObject(BLACK_BRUSH));
         Rectangle(context, 1, 1, 6, 5);
     },
     {"########", "#.....##", "#.###.##", "#.###.##", "#.....##"}},
    {"Rectangle: hollow brush, no pen",
     [](HDC context) {
         const Selected hollow(context, GetStockObject(NULL_BRUSH));
         Rectangle(context, 0, 0, 4, 3);
         SelectObject(context, GetStockObject(BLACK_BRUSH));
         // Without a pen the right and bottom outline is missing: 5 to 8 and 0 to 4 fill only
         // columns 5 and 6 and rows 0 to 2.
         const Selected pen(context, GetStockObject(NULL_PEN));
         Rectangle(context, 5, 0, 8, 4); // one pixel smaller
     },
     {"####.##.", "#..#.##.", "####.##.", "........", "........"}},
    {"Rectangle: a wide pen lies astride its outline",
     [](HDC context) {
         const Selected pen(context, CreatePen(PS_SOLID, 3, black));
         const Selected hollow(context, GetStockObject(NULL_BRUSH));
         // The outline runs through columns 1 and 6 and row 1. Three pixels wide, it covers 0 to 2
         // and 5 to 7, and its lower side lies below the canvas.
         Rectangle(context, 1, 1, 7, 20);
     },
     {"########", "########", "########", "###..###", "###..###"}},
    {"a line lacks its last point",
     [](HDC context) {
         MoveToEx(context, 1, 1, nullptr);
         // Stops short of 5,1, which the next line paints as its first point. The end at 5,4 stays
         // white.
         LineTo(context, 5, 1);
         LineTo(context, 5, 4);
     },
     {"........", ".#####..", ".....#..", ".....#..", "........"}},
    {"a slanted line backwards has the pixels of the same line forwards",
     [](HDC context) {
         // Pixels drawn in both directions are inverted twice and return to white. Only 0,0 and
         // 6,3 are drawn once, as each line lacks its last point, so just these two turn black.
         SetROP2(context, R2_XORPEN);
         const Selected pen(context, CreatePen(PS_SOLID, 1, white));
         const POINT there[] = {{0, 0}, {6, 3}}, back[] = {{6, 3}, {0, 0}};
         Polyline(context, there, 2);
         Polyline(context, back, 2);
     },
     {"#.......", "........", "........", "......#.", "........"}},
    {"a pen with gaps paints them in the background colour",
     [](HDC context) {
         // On black ground the gaps show: filled with white in the first row, left black in the
         // second, where the background is transparent.
         PatBlt(context, 0, 0, 8, 2, BLACKNESS);
         const Selected pen(context, CreatePen(PS_DOT, 1, black));
         MoveToEx(context, 0, 0, nullptr);
         LineTo(context, 8, 0);
         SetBkMode(context, TRANSPARENT);
         MoveToEx(context, 0, 1, nullptr);
         LineTo(context, 8, 1);
         // Dots are counted from where the line starts, three on and three off, so this one begins
         // at the right with columns 7 to 5.
         MoveToEx(context, 7, 3, nullptr);
         LineTo(context, -1, 3);
     },
     {"###...##", "########", "........", "##...###", "........"}},
    {"Polygon",
     [](HDC context) {
         const Selected pen(context, GetStockObject(NULL_PEN));
         SelectObject(context, GetStockObject(BLACK_BRUSH));
         const POINT points[] = {{0, 0}, {7, 0}, {7, 4}, {3, 4}, {3, 2}, {0, 2}};
         Polygon(context, points, 6);
     },
     {"#######.", "#######.", "...####.", "...####.", "........"}},
    {"a pattern starts at the brush origin, 0 bits in the text colour",
     [](HDC context) {
         const Selected brush(context, patternBrush());
         // Moves the pattern one to the right and one up. Its set bits fall on columns 1, 2, 5 and
         // 6 of rows 0, 3 and 4 and take the white background colour.
         SetBrushOrgEx(context, 1, -1, nullptr);
         PatBlt(context, 0, 0, 8, 5, PATCOPY);
     },
     {"#..##..#", "########", "########", "#..##..#", "#..##..#"}},
    {"clip region and viewport origin",
     [](HDC context) {
         const HRGN corner = CreateRectRgn(0, 0, 6, 4);
         SelectClipRgn(context, corner);
         // The context has its own copy of the region by now.
         DeleteObject(corner);
         // The clip region is in device units and does not move with the origin. The rectangle
         // excluded next is logical, so 1,1 means the pixel at 3,2.
         SetViewportOrgEx(context, 2, 1, nullptr);
         ExcludeClipRect(context, 1, 1, 2, 2);
         PatBlt(context, 0, 0, 100, 100, BLACKNESS);
     },
     {"........", "..####..", "..#.##..", "..####..", "........"}},
    {"the focus rectangle is dotted",
     [](HDC context) {
         const RECT area{0, 0, 6, 4};
         // The dots are the border pixels whose x + y is even, which is why they run on around the
         // corners.
         DrawFocusRect(context, &area);
     },
     {"#.#.#...", ".....#..", "#.......", ".#.#.#..", "........"}},
    {"what was saved comes back",
     [](HDC context) {
         const int level = SaveDC(context);
         IntersectClipRect(context, 0, 0, 1, 1);
         SetViewportOrgEx(context, 3, 3, nullptr);
         SelectObject(context, GetStockObject(WHITE_BRUSH));
         SaveDC(context);
         // Going back to the first level also drops the state saved after it. The fill then starts
         // at 0,0 again and is not cut to one pixel.
         RestoreDC(context, level);
         const RECT area{0, 0, 2, 2};
         FillRect(context, &area, static_cast<HBRUSH>(GetStockObject(BLACK_BRUSH)));
     },
     {"##......", "##......", "........", "........", "........"}},
};

} // namespace

TEST(Draw, IsExactAtEveryDepth) {
    for (const Case& one : cases)
        for (PixelFormat format : allFormats) {
            Canvas canvas(8, 5, format);
            one.draw(canvas.context);
            EXPECT_EQ(canvas.rows(), one.expected) << one.name << ", " << int(format) << " bits";
        }
}

TEST(Draw, NearestEntryOfTheColourTableIsStored) {
    Canvas canvas(2, 1, PixelFormat::Indexed4);
    canvas.surface->colours.assign(16, RGB(10, 10, 10));
    // The brush colour is not in the table, and this red is the nearest. Of the two equal entries
    // the lower is taken, so both 4-bit pixels hold 3 and the byte is 0x33.
    canvas.surface->colours[3] = canvas.surface->colours[9] = RGB(200, 0, 0);
    const RECT all{0, 0, 2, 1};
    const HBRUSH red = CreateSolidBrush(RGB(255, 40, 40));
    FillRect(canvas.context, &all, red);
    DeleteObject(red);
    EXPECT_EQ(canvas.surface->memory()[0], 0x33);
}

// Everything that a tracker draws twice to take it away again.
TEST(Draw, RepeatedXorRestoresEveryPixel) {
    for (PixelFormat format : allFormats) {
        // With 37 pixels a row ends inside a byte at 4 bits and at 1 bit.
        Canvas canvas(37, 23, format);
        // A fixed seed gives the same pixels on every run.
        std::minstd_rand random(5);
        for (int y = 0; y < 23; ++y)
            for (int x = 0; x < 37; ++x)
                canvas.surface->setPixel(x, y, COLORREF(random() & 0xFFFFFF));
        const auto before = canvas.bytes();
        // The second round repeats the first exactly. Its operations are all xor, so overlapping
        // figures cancel out as well.
        for (int time = 0; time < 2; ++time) {
            const HDC context = canvas.context;
            const Selected pattern(context, patternBrush());
            PatBlt(context, 3, 2, 20, 20, PATINVERT);
            const RECT focus{1, 1, 30, 20};
            DrawFocusRect(context, &focus);
            SetROP2(context, R2_XORPEN);
            for (int width : {1, 4}) {
                const Selected pen(context,
                                   CreatePen(width == 1 ? PS_DASHDOT : PS_SOLID, width, RGB(200, 255, 7)));
                Rectangle(context, 5, 5, 33, 18);
                const POINT points[] = {{2, 3}, {30, 9}, {11, 21}, {35, 1}};
                Polygon(context, points, 4);
            }
            if (time == 0) {
                // Makes sure that something was drawn, or the final comparison would prove
                // nothing.
                EXPECT_NE(canvas.bytes(), before);
            }
        }
        EXPECT_EQ(canvas.bytes(), before) << int(format) << " bits";
    }
}

TEST(Draw, FarAwayCoordinatesAreHarmless) {
    Canvas canvas(4, 4);
    // The distance between the first two points does not fit into a signed 32-bit number. The line
    // must still cross row 2 of the canvas.
    const POINT points[] = {{INT32_MIN, 2}, {INT32_MAX, 2}, {INT32_MAX, INT32_MIN}};
    Polyline(canvas.context, points, 3);
    const RECT huge{INT32_MIN, 3, INT32_MAX, INT32_MAX};
    FillRect(canvas.context, &huge, static_cast<HBRUSH>(GetStockObject(BLACK_BRUSH)));
    EXPECT_EQ(canvas.rows(), (std::vector<std::string>{"....", "....", "####", "####"}));
}

TEST(Draw, EdgesTakeTheirPlace) {
    Canvas canvas(10, 10);
    RECT area{0, 0, 10, 10};
    // A sunken edge is two rings of one pixel, and BF_ADJUST shrinks the rectangle to what they
    // leave: 2 to 8.
    DrawEdge(canvas.context, &area, EDGE_SUNKEN, BF_RECT | BF_ADJUST);
    EXPECT_TRUE(area.left == 2 && area.top == 2 && area.right == 8 && area.bottom == 8);
    // A single ring on the upper side only, so just the top moves, from 2 to 3.
    DrawEdge(canvas.context, &area, BDR_SUNKENOUTER, BF_TOP | BF_ADJUST);
    EXPECT_TRUE(area.left == 2 && area.top == 3 && area.right == 8 && area.bottom == 8);
}

TEST(Draw, AnArcRunsCounterclockwiseBetweenItsRays) {
    Canvas canvas(9, 5);
    // The first ray points up from the centre and the second to the left. Counterclockwise between
    // them lies the upper left quarter of the circle.
    Arc(canvas.context, 0, 0, 9, 9, 4, -10, -10, 4);
    EXPECT_EQ(canvas.rows(),
              (std::vector<std::string>{"...##....", "..#......", ".#.......", "#........", "........."}));
}

TEST(Draw, OnlyAGeometricPenKeepsItsDashesWhenWide) {
    const LOGBRUSH black{BS_SOLID, RGB(0, 0, 0), 0};
    // CreatePen has dashes only at a width of one, so its wide pen draws a solid line. Geometric
    // dashes grow with the width: at 2 pixels a dash is six on and two off, a dot two on and two
    // off.
    const std::pair<HPEN, std::string> cases[] = {
        {CreatePen(PS_DASH, 2, 0), "################"},
        {ExtCreatePen(PS_GEOMETRIC | PS_DASH, 2, &black, 0, nullptr), "######..######.."},
        {ExtCreatePen(PS_GEOMETRIC | PS_DOT, 2, &black, 0, nullptr), "##..##..##..##.."}};
    for (const auto& [handle, row] : cases) {
        Canvas canvas(16, 3);
        const Selected pen(canvas.context, handle);
        MoveToEx(canvas.context, 1, 1, nullptr);
        // Ends beyond the canvas, so the end of the line does not disturb the pattern.
        LineTo(canvas.context, 30, 1);
        EXPECT_EQ(canvas.rows()[1], row);
    }
}

TEST(Draw, WindingFillsWhatIsCircledTwice) {
    // The square is walked twice in the same direction. Inside, a ray crosses an even number of
    // sides, which ALTERNATE leaves empty, while the winding count is two and WINDING fills it.
    // The pen draws the outline either way.
    const POINT twice[] = {{0, 0}, {4, 0}, {4, 4}, {0, 4}, {0, 0}, {4, 0}, {4, 4}, {0, 4}};
    for (int mode : {ALTERNATE, WINDING}) {
        Canvas canvas(5, 5);
        SelectObject(canvas.context, GetStockObject(BLACK_BRUSH));
        SetPolyFillMode(canvas.context, mode);
        Polygon(canvas.context, twice, 8);
        EXPECT_EQ(canvas.rows()[2], mode == WINDING ? "#####" : "#...#");
    }
}
