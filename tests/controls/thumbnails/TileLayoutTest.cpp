/*
 * Checks the arithmetic that arranges tiles of 100 x 120 in rows and columns, without a window. A
 * small grid type is both the layout and the source of the multicolumn property that the layout
 * asks for, so a test needs little more than a width and a number of tiles. Areas, neighbours, hit
 * tests and capacity are compared with fixed values, and the rectangle searches with a plain loop
 * over the tiles.
 */
#include "controls/thumbnails/PropertyNotifier.h"
#include "controls/thumbnails/TileLayoutMan.h"

#include <gtest/gtest.h>

#include <sstream>

namespace {

// Multicolumn is the one property it provides; the others fail.
struct Switch : CPropertyNotifier {
    VARIANT_BOOL on = VARIANT_TRUE;
    HRESULT put_EnableAlphaBlend(VARIANT_BOOL) override { return E_NOTIMPL; }
    HRESULT get_EnableAlphaBlend(VARIANT_BOOL*) override { return E_NOTIMPL; }
    HRESULT put_BackgroundColor(OLE_COLOR) override { return E_NOTIMPL; }
    HRESULT get_BackgroundColor(OLE_COLOR*) override { return E_NOTIMPL; }
    HRESULT get_EnableMulticolumn(VARIANT_BOOL* value) override {
        *value = on;
        return S_OK;
    }
};

// Switch comes first among the bases, so the property source is complete when the layout's
// constructor receives `this`.
struct Grid : Switch, CTileLayoutMan {
    Grid(int width, int tiles, VARIANT_BOOL multicolumn = VARIANT_TRUE) : CTileLayoutMan(100, 120, this) {
        // Set before the width and the count, because the columns worked out from them depend on
        // it.
        on = multicolumn;
        SetAvailableWidth(width);
        SetTileCount(tiles, 0);
    }
    std::string areas() {
        std::ostringstream text;
        // The full rows, the strip to their right, the last row, and the strip to its right.
        for (const CRect& r : {GetFilledRowsArea(), GetFilledRowsRemainderArea(), GetPartialRowArea(),
                               GetPartialRowRemainderArea()})
            text << '(' << r.left << ' ' << r.top << ' ' << r.right << ' ' << r.bottom << ')';
        return text.str();
    }
};

TEST(TileLayout, AreasForEveryShape) {
    // Seven tiles in 350 pixels: 350 / 100 gives 3 columns, two full rows reach down to 240, and
    // the tile left over takes 0 to 100 of the next row. A lone row counts as the partial one even
    // when it is full, as with 3 tiles, whereas 6 tiles make two filled rows and no partial one. A
    // width of 50 still gives a column of 100.
    const struct {
        int width, tiles;
        VARIANT_BOOL multicolumn;
        int rows, columns;
        const char* areas;
    } cases[] = {
        {0, 0, VARIANT_TRUE, 0, 0, "(0 0 0 0)(0 0 0 0)(0 0 0 0)(0 0 0 0)"},
        {350, 0, VARIANT_TRUE, 0, 0, "(0 0 0 0)(0 0 350 0)(0 0 0 0)(0 0 350 0)"},
        {350, 7, VARIANT_TRUE, 3, 3, "(0 0 300 240)(300 0 350 240)(0 240 100 360)(100 240 350 360)"},
        {350, 6, VARIANT_TRUE, 2, 3, "(0 0 300 240)(300 0 350 240)(0 240 0 240)(0 240 350 240)"},
        {350, 3, VARIANT_TRUE, 1, 3, "(0 0 0 0)(0 0 350 0)(0 0 300 120)(300 0 350 120)"},
        {350, 3, VARIANT_FALSE, 3, 1, "(0 0 100 360)(100 0 350 360)(0 360 0 360)(0 360 350 360)"},
        {350, 3, 1, 3, 1,
         "(0 0 100 360)(100 0 350 360)(0 360 0 360)(0 360 350 360)"}, // only VARIANT_TRUE is on
        {50, 1, VARIANT_TRUE, 1, 1, "(0 0 0 0)(0 0 100 0)(0 0 100 120)(100 0 100 120)"},
    };
    for (const auto& c : cases) {
        Grid grid(c.width, c.tiles, c.multicolumn);
        EXPECT_EQ(grid.GetRowCount(), c.rows);
        EXPECT_EQ(grid.GetColCount(), c.columns);
        EXPECT_EQ(grid.areas(), c.areas) << c.width << ' ' << c.tiles;
    }
}

TEST(TileLayout, WiderTilesWidenTheGrid) {
    Grid grid(100, 2);
    grid.SetTileWidth(150);
    // One column remains, as wide as its tile, so the grid goes beyond the available 100.
    EXPECT_EQ(grid.GetLayoutArea().right, 150);
}

TEST(TileLayout, ValidTilesAndHeads) {
    Grid grid(350, 7), column(350, 3, VARIANT_FALSE);
    // Row and column, from 0: (1, 2) is tile 1 * 3 + 2 = 5, while (2, 1) would be tile 7, one past
    // the last.
    EXPECT_TRUE(grid.IsValidTile(1, 2));
    EXPECT_FALSE(grid.IsValidTile(2, 1));
    EXPECT_FALSE(grid.IsValidTile(CPoint(320, 10)));
    EXPECT_FALSE(grid.IsValidTile(CPoint(150, 250)));
    EXPECT_FALSE(grid.IsValidTile(CPoint(-1, 10)));
    EXPECT_EQ(grid.GetTileIndex(CPoint(150, 130)), 4);
    // With several columns the halves of a tile lie side by side: 149 is 49 into its tile, and 150
    // begins the second half.
    EXPECT_TRUE(grid.IsCloserToTileHead(CPoint(149, 10)));
    EXPECT_FALSE(grid.IsCloserToTileHead(CPoint(150, 10)));
    // In a single column they lie one above the other: 179 is 59 into its tile, 180 is 60. Going
    // by x would give the opposite answers.
    EXPECT_TRUE(column.IsCloserToTileHead(CPoint(90, 179)));
    EXPECT_FALSE(column.IsCloserToTileHead(CPoint(10, 180)));
}

TEST(TileLayout, Neighbours) {
    Grid grid(350, 7);
    // Neighbours end with the row: tile 3 has none to its left, although tile 2 comes before it.
    // Below tile 4 would be 7, which doesn't exist.
    const int left[] = {-1, 0, 1, -1, 3, 4, -1}, right[] = {1, 2, -1, 4, 5, -1, -1};
    const int upper[] = {-1, -1, -1, 0, 1, 2, 3}, lower[] = {3, 4, 5, 6, -1, -1, -1};
    for (int tile = 0; tile < 7; ++tile) {
        EXPECT_EQ(grid.GetLeftTile(tile), left[tile]);
        EXPECT_EQ(grid.GetRightTile(tile), right[tile]);
        EXPECT_EQ(grid.GetUpperTile(tile), upper[tile]);
        EXPECT_EQ(grid.GetLowerTile(tile), lower[tile]);
    }
}

// The searches give what asking tile by tile gives.
TEST(TileLayout, SearchesAgreeWithTheSingleTests) {
    for (const int tiles : {0, 1, 3, 6, 7}) {
        Grid grid(350, tiles);
        // The rectangles start left of and above the grid and go on past its last tile, and one of
        // the sizes is empty.
        for (int left = -120; left <= 340; left += 20)
            for (int top = -130; top <= 380; top += 30)
                for (const CSize size : {CSize(0, 50), CSize(20, 20), CSize(110, 130), CSize(400, 250)}) {
                    const CRect rect(CPoint(left, top), size);
                    // What a search gives without a hit: -1 from the front, the number of tiles
                    // from the back.
                    int first = -1, last = tiles, firstInside = -1, lastInside = tiles;
                    for (int tile = 0; tile < tiles; ++tile) {
                        if (grid.IsTileIntersectingRect(rect, tile)) {
                            first = first < 0 ? tile : first;
                            last = tile;
                        }
                        if (grid.IsTileInsideRect(rect, tile)) {
                            firstInside = firstInside < 0 ? tile : firstInside;
                            lastInside = tile;
                        }
                    }
                    EXPECT_EQ(grid.FindTileIntersectingRect(rect, true), first);
                    EXPECT_EQ(grid.FindTileIntersectingRect(rect, false), last);
                    EXPECT_EQ(grid.FindTileInsideRect(rect, true), firstInside);
                    EXPECT_EQ(grid.FindTileInsideRect(rect, false), lastInside);
                }
    }
}

TEST(TileLayout, Capacity) {
    Grid grid(350, 7);
    // 500 / 120 gives 4 rows, and a width of 50 still counts as one column. The full width gives 3
    // * 4 = 12 although there are 7 tiles: it is what would fit, not what is there.
    EXPECT_EQ(grid.CalcMaxVisibleTileCount(CRect(0, 0, 50, 500)), 4);
    EXPECT_EQ(grid.CalcMaxVisibleTileCount(CRect(0, 0, 350, 500)), 12);
    EXPECT_EQ(grid.CalcMaxVisibleTileCount(CRect(0, 0, 350, 100)), 0);
    // Tile 3 reaches from 120 to 240, and its width doesn't matter here. A rectangle that begins
    // at 130 cuts off its top.
    EXPECT_TRUE(grid.IsTileFullHeightInRect(CRect(0, 120, 50, 240), 3));
    EXPECT_FALSE(grid.IsTileFullHeightInRect(CRect(0, 130, 350, 250), 3));
    EXPECT_FALSE(grid.IsLastRowFull());
    EXPECT_TRUE(Grid(350, 9).IsLastRowFull());
}

} // namespace
