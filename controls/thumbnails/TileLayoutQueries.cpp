// The questions about single tiles.
#include "controls/thumbnails/TileLayoutMan.h"

#include "frame/control/Platform.h"
#include "frame/control/TraceScope.h"

#include <algorithm>

namespace {

constexpr LogChannel traceChannel = LogChannel::Thumbnails;
constexpr int nInsensitiveBorder = 5; // on a screen of 96 dpi

// Rounds toward minus infinity, where plain division truncates toward zero; nBy must be positive.
// With tiles 100 high, -11 gives row -1 and not 0, so a rectangle wholly above the grid isn't
// taken to reach the first row.
int DivideDown(int nValue, int nBy) { return nValue >= 0 ? nValue / nBy : -((-nValue + nBy - 1) / nBy); }
// Rounds up by rounding the negated value down: for 101 and 100, DivideDown(-101, 100) is -2,
// which makes 2.
int DivideUp(int nValue, int nBy) { return -DivideDown(-nValue, nBy); }

} // namespace

// Logs the result of a query and returns it.
#define TRACED(query, name, value)                                                                           \
    [&] {                                                                                                    \
        const auto answer = value;                                                                           \
        TRACE_MESSAGE(Detail, "TileLayoutMan." query ": <" name " = ", answer, ">");                         \
        return answer;                                                                                       \
    }()

// A bad index is not stopped here, so the callers guard their division by m_nColCount themselves.
void CTileLayoutMan::CheckIndex(int nIndex) const {
    TRACE_CHECK((nIndex >= 0) && (nIndex < m_nNormalTileCount));
    TRACE_CHECK(m_nColCount > 0);
}

void CTileLayoutMan::CheckPoint(const CPoint& pt) const {
    TRACE_CHECK(pt.x >= 0);
    TRACE_CHECK(pt.y >= 0);
    TRACE_CHECK(m_nTileWidth > 0);
    TRACE_CHECK(m_nTileHeight > 0);
}

// Looks at the tile count alone: an index can be valid while the available width is 0 and the row
// and column form rejects every tile.
bool CTileLayoutMan::IsValidTile(int nIndex) {
    return TRACED("IsValidTile", "bRet", nIndex >= 0 && nIndex < m_nNormalTileCount);
}
bool CTileLayoutMan::IsValidTile(const CPoint& pt) {
    // The signs are tested before dividing because division truncates toward zero: with tiles 100
    // wide, x = -50 would otherwise land in column 0.
    return pt.x >= 0 && pt.y >= 0 && IsValidTile(pt.y / m_nTileHeight, pt.x / m_nTileWidth);
}
bool CTileLayoutMan::IsValidTile(int row, int col) {
    TRACE_CHECK(row >= 0);
    TRACE_CHECK(col >= 0);
    // The last row may be shorter than the others: ten tiles in 3 columns leave it 1 tile, so (3,
    // 0) is valid and (3, 1) isn't. In an empty grid this is 0 for any row.
    const int nTiles = row < m_nRowCount - 1    ? m_nColCount
                       : row == m_nRowCount - 1 ? m_nTileCountInLastRow
                                                : 0;
    return TRACED("IsValidTile", "bRet", m_nAvailableWidth > 0 && row >= 0 && col >= 0 && col < nTiles);
}

int CTileLayoutMan::GetTileIndex(int nRow, int nCol) {
    TRACE_CHECK(IsValidTile(nRow, nCol));
    // A column past the end of its row runs on into the next one: with 3 columns, (0, 3) gives 3,
    // which is the index of (1, 0).
    return TRACED("GetTileIndex", "nTileIndex", nRow * m_nColCount + nCol);
}
int CTileLayoutMan::GetTileIndex(const CPoint& pt) {
    CheckPoint(pt);
    return GetTileIndex(pt.y / m_nTileHeight, pt.x / m_nTileWidth);
}

int CTileLayoutMan::GetTileRow(int nIndex) {
    CheckIndex(nIndex);
    // Without columns there is nothing to divide by; the tiles then count as one column, as in
    // GetTileRect.
    return TRACED("GetTileRow", "nTileRow", m_nColCount > 0 ? nIndex / m_nColCount : nIndex);
}
int CTileLayoutMan::GetTileRow(const CPoint& pt) {
    CheckPoint(pt);
    return TRACED("GetTileRow", "nTileRow", int(pt.y / m_nTileHeight));
}
int CTileLayoutMan::GetTileCol(int nIndex) {
    CheckIndex(nIndex);
    return TRACED("GetTileCol", "nTileCol", m_nColCount > 0 ? nIndex % m_nColCount : 0);
}
int CTileLayoutMan::GetTileCol(const CPoint& pt) {
    CheckPoint(pt);
    return TRACED("GetTileCol", "nTileCol", int(pt.x / m_nTileWidth));
}

CRect CTileLayoutMan::GetTileRect(int nRow, int nCol) {
    TRACE_CHECK(IsValidTile(nRow, nCol));
    // Right and bottom are exclusive, so neighbours share an edge without overlapping. With tiles
    // of 100 x 120, row 2 and column 1 give (100, 240)-(200, 360).
    const CRect rect(CPoint(nCol * m_nTileWidth, nRow * m_nTileHeight), GetTileSize());
    TRACE_MESSAGE(Detail, "TileLayoutMan.GetTileRect: <rect.left = ", rect.left, "> <rect.top = ", rect.top,
                  "> <rect.right = ", rect.right, "> <rect.bottom = ", rect.bottom, ">");
    return rect;
}
CRect CTileLayoutMan::GetTileRect(int nIndex) {
    CheckIndex(nIndex);
    // The setting is read afresh here, while m_nColCount dates from the last RecalcLayout. After a
    // change of the setting, RecalcLayout has to run before this agrees with GetTileRow and
    // GetTileCol.
    return m_nColCount > 0 && IsMulticolumn() ? GetTileRect(nIndex / m_nColCount, nIndex % m_nColCount)
                                              : GetTileRect(nIndex, 0);
}
CRect CTileLayoutMan::GetTileRect(const CPoint& pt) { return GetTileRect(GetTileRow(pt), GetTileCol(pt)); }

CRect CTileLayoutMan::GetTileSensitiveRect(int nRow, int nCol) {
    CRect rect = GetTileRect(nRow, nCol);
    const int nBorder = ground::onThisScreen(nInsensitiveBorder);
    // The border comes off all four sides: with a border of 5, a tile at (0, 0)-(100, 120) reacts
    // within (5, 5)-(95, 115).
    rect.DeflateRect(nBorder, nBorder);
    return rect;
}
CRect CTileLayoutMan::GetTileSensitiveRect(int nIndex) {
    return GetTileSensitiveRect(GetTileRow(nIndex), GetTileCol(nIndex));
}
CRect CTileLayoutMan::GetTileSensitiveRect(const CPoint& pt) {
    return GetTileSensitiveRect(GetTileRow(pt), GetTileCol(pt));
}

bool CTileLayoutMan::IsCloserToTileHead(const CPoint& pt) {
    const CRect rect = GetTileRect(pt);
    // The column count decides, not the setting, so a multicolumn grid too narrow for two tiles is
    // split into upper and lower halves as well. The middle itself belongs to the tail: in a tile
    // 120 high at the top, y = 59 is nearer the head and y = 60 isn't.
    return TRACED("IsCloserToTileHead", "bRet",
                  m_nColCount == 1 ? pt.y < rect.top + rect.Height() / 2
                                   : pt.x < rect.left + rect.Width() / 2);
}

namespace {

// Rectangles that merely touch have no common area and don't count as intersecting.
bool Intersects(const CRect& rect, const CRect& rectTile) {
    CRect rectCommon;
    return rectCommon.IntersectRect(&rect, &rectTile) != FALSE;
}
// A tile lies inside when cutting it to the rectangle takes nothing away. Without overlap the
// common part is empty and can't equal a tile, which is at least 1 x 1.
bool IsInside(const CRect& rect, const CRect& rectTile) {
    CRect rectCommon;
    rectCommon.IntersectRect(&rect, &rectTile);
    return EqualRect(&rectCommon, &rectTile) != FALSE;
}

} // namespace

bool CTileLayoutMan::IsTileIntersectingRect(const CRect& rect, int nIndex) {
    return Intersects(rect, GetTileRect(nIndex));
}
bool CTileLayoutMan::IsTileIntersectingRect(const CRect& rect, const CPoint& pt) {
    return Intersects(rect, GetTileRect(pt));
}
bool CTileLayoutMan::IsTileIntersectingRect(const CRect& rect, int nRow, int nCol) {
    return Intersects(rect, GetTileRect(nRow, nCol));
}
bool CTileLayoutMan::IsTileInsideRect(const CRect& rect, int nIndex) {
    return IsInside(rect, GetTileRect(nIndex));
}
bool CTileLayoutMan::IsTileInsideRect(const CRect& rect, const CPoint& pt) {
    return IsInside(rect, GetTileRect(pt));
}
bool CTileLayoutMan::IsTileInsideRect(const CRect& rect, int nRow, int nCol) {
    return IsInside(rect, GetTileRect(nRow, nCol));
}
bool CTileLayoutMan::IsTileFullHeightInRect(const CRect& rect, int nIndex) {
    CRect rectCommon;
    rectCommon.IntersectRect(&rect, GetTileRect(nIndex));
    // The sides may be cut off, but some of the width must overlap, or the common rectangle is
    // empty and its height 0.
    return TRACED("IsTileFullHeightInRect", "bRet", rectCommon.Height() == m_nTileHeight);
}

// Cuts the wanted block of rows and columns down to the grid, then computes its first or last tile
// without a search. Callers may therefore pass bounds that are negative or beyond the last tile.
int CTileLayoutMan::FindTile(int nFirstRow, int nLastRow, int nFirstCol, int nLastCol, bool bForward) const {
    const int nNone = bForward ? -1 : m_nNormalTileCount;
    nFirstRow = std::max(nFirstRow, 0);
    nLastRow = std::min(nLastRow, m_nRowCount - 1);
    nFirstCol = std::max(nFirstCol, 0);
    nLastCol = std::min(nLastCol, m_nColCount - 1);
    // The last row may end before the first column that is asked for.
    if (nLastRow == m_nRowCount - 1 && nFirstCol >= m_nTileCountInLastRow)
        --nLastRow;
    // Also catches the empty grid, where the last row is negative by now.
    if (nFirstRow > nLastRow || nFirstCol > nLastCol)
        return nNone;
    if (bForward)
        return nFirstRow * m_nColCount + nFirstCol;
    // The block's corner may lie past the end of a short last row. With ten tiles in 3 columns,
    // row 3 and column 2 would be 11, so the last tile, 9, is taken.
    return std::min(nLastRow * m_nColCount + nLastCol, m_nNormalTileCount - 1);
}

int CTileLayoutMan::FindTileIntersectingRect(const CRect& rect, bool bForward) {
    // An empty rectangle would otherwise find a tile: top and bottom both at 50 yield row 0 for
    // the first and the last row.
    if (rect.IsRectEmpty())
        return bForward ? -1 : m_nNormalTileCount;
    // Bottom and right are exclusive, hence the - 1. With tiles 120 high, 100 to 240 touches rows
    // 0 and 1; dividing 240 itself would add row 2.
    return TRACED("FindTileIntersectingRect", "nTileIndex",
                  FindTile(DivideDown(rect.top, m_nTileHeight), DivideDown(rect.bottom - 1, m_nTileHeight),
                           DivideDown(rect.left, m_nTileWidth), DivideDown(rect.right - 1, m_nTileWidth),
                           bForward));
}
int CTileLayoutMan::FindTileInsideRect(const CRect& rect, bool bForward) {
    // Here the near edges round up and the far edges down, leaving only whole tiles: with tiles
    // 120 high, 100 to 360 gives rows 1 to 2. An empty rectangle needs no test of its own, since
    // its last row comes out before its first.
    return TRACED("FindTileInsideRect", "nTileIndex",
                  FindTile(DivideUp(rect.top, m_nTileHeight), DivideDown(rect.bottom, m_nTileHeight) - 1,
                           DivideUp(rect.left, m_nTileWidth), DivideDown(rect.right, m_nTileWidth) - 1,
                           bForward));
}

bool CTileLayoutMan::IsRightEdgeTile(int nRow, int nCol) {
    TRACE_CHECK(IsValidTile(nRow, nCol));
    if (nRow < m_nRowCount - 1)
        return TRACED("IsRightEdgeTile", "bRet", nCol == m_nColCount - 1);
    TRACE_CHECK(nRow == m_nRowCount - 1);
    // In a short last row the last tile is the edge, though there is room beside it. Of ten tiles
    // in 3 columns, tile 9 is thus both a left and a right edge.
    return TRACED("IsRightEdgeTile", "bRet", nCol == m_nTileCountInLastRow - 1);
}
bool CTileLayoutMan::IsLeftEdgeTile(int nRow, int nCol) {
    TRACE_CHECK(IsValidTile(nRow, nCol));
    return TRACED("IsLeftEdgeTile", "bRet", nCol == 0);
}
bool CTileLayoutMan::IsBottomEdgeTile(int nRow, int nCol) {
    TRACE_CHECK(IsValidTile(nRow, nCol));
    if (nRow == m_nRowCount - 1)
        return TRACED("IsBottomEdgeTile", "bRet", true);
    TRACE_CHECK(nRow < m_nRowCount - 1);
    // Tiles of the last row but one are at the bottom where the short last row doesn't reach. With
    // ten tiles in 3 columns, that holds for 7 and 8 but not for 6, which has 9 below it.
    return TRACED("IsBottomEdgeTile", "bRet", nRow == m_nRowCount - 2 && nCol >= m_nTileCountInLastRow);
}
bool CTileLayoutMan::IsTopEdgeTile(int nRow, int nCol) {
    TRACE_CHECK(IsValidTile(nRow, nCol));
    return TRACED("IsTopEdgeTile", "bRet", nRow == 0);
}
bool CTileLayoutMan::IsRightEdgeTile(int nIndex) {
    return IsRightEdgeTile(GetTileRow(nIndex), GetTileCol(nIndex));
}
bool CTileLayoutMan::IsRightEdgeTile(const CPoint& pt) {
    return IsRightEdgeTile(GetTileRow(pt), GetTileCol(pt));
}
bool CTileLayoutMan::IsLeftEdgeTile(int nIndex) {
    return IsLeftEdgeTile(GetTileRow(nIndex), GetTileCol(nIndex));
}
bool CTileLayoutMan::IsLeftEdgeTile(const CPoint& pt) {
    return IsLeftEdgeTile(GetTileRow(pt), GetTileCol(pt));
}
bool CTileLayoutMan::IsBottomEdgeTile(int nIndex) {
    return IsBottomEdgeTile(GetTileRow(nIndex), GetTileCol(nIndex));
}
bool CTileLayoutMan::IsBottomEdgeTile(const CPoint& pt) {
    return IsBottomEdgeTile(GetTileRow(pt), GetTileCol(pt));
}
bool CTileLayoutMan::IsTopEdgeTile(int nIndex) {
    return IsTopEdgeTile(GetTileRow(nIndex), GetTileCol(nIndex));
}
bool CTileLayoutMan::IsTopEdgeTile(const CPoint& pt) { return IsTopEdgeTile(GetTileRow(pt), GetTileCol(pt)); }

int CTileLayoutMan::CalcMaxVisibleTileCount(const CRect& rect) {
    TRACE_CHECK(m_nTileHeight > 0);
    TRACE_CHECK(m_nTileWidth > 0);
    // Both divisions drop cut-off tiles before multiplying: 350 x 300 with tiles of 100 x 120
    // gives 2 * 3 = 6. A rectangle narrower than a tile still counts one column, while one lower
    // than a tile gives 0.
    return TRACED("CalcMaxVisibleTileCount", "nCount",
                  rect.Height() / m_nTileHeight * std::max(rect.Width() / m_nTileWidth, 1));
}

int CTileLayoutMan::GetUpperTile(int nIndex) {
    return TRACED("GetUpperTile", "nTileIndex", IsTopEdgeTile(nIndex) ? -1 : nIndex - m_nColCount);
}
int CTileLayoutMan::GetLowerTile(int nIndex) {
    return TRACED("GetLowerTile", "nTileIndex", IsBottomEdgeTile(nIndex) ? -1 : nIndex + m_nColCount);
}
int CTileLayoutMan::GetLeftTile(int nIndex) {
    // The edge test keeps the step within the row: with 3 columns, tile 3 begins row 1, and 3 - 1
    // would be the end of row 0.
    return TRACED("GetLeftTile", "nTileIndex", IsLeftEdgeTile(nIndex) ? -1 : nIndex - 1);
}
int CTileLayoutMan::GetRightTile(int nIndex) {
    return TRACED("GetRightTile", "nTileIndex", IsRightEdgeTile(nIndex) ? -1 : nIndex + 1);
}
