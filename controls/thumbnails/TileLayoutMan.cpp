/*
 * Derives the rows, columns and covering rectangles of the thumbnail grid from the available
 * width, the tile size, the tile count and the multicolumn setting. The setters clamp and store
 * their input, then call RecalcLayout, which rebuilds all derived members together; only an
 * unchanged width skips that. The getters of counts and areas return these stored results after a
 * call to AssertValid, which compares them with one another while the log channel is on. As long
 * as the stored width or the tile count is 0, the grid has no rows and no columns.
 */
#include "controls/thumbnails/TileLayoutMan.h"

#include "controls/thumbnails/PropertyNotifier.h"
#include "frame/control/TraceScope.h"

#include <algorithm>

namespace {

constexpr LogChannel traceChannel = LogChannel::Thumbnails;

} // namespace

// Tile sizes are kept at 1 or more because they serve as divisors. Width and tile count are still
// 0 here, so RecalcLayout yields an empty grid. Called from a constructor, it is this class's
// version that runs, not an override.
CTileLayoutMan::CTileLayoutMan(int nTileWidth, int nTileHeight, CPropertyNotifier* pNotifier)
    : m_nTileWidth(std::max(nTileWidth, 1)), m_nTileHeight(std::max(nTileHeight, 1)), m_pNotifier(pNotifier) {
    TRACE_SCOPE("CTileLayoutMan.CTileLayoutMan", "nTileWidth = %i, nTileHeight = %i, pNotifier = 0x%x",
                nTileWidth, nTileHeight, pNotifier);
    RecalcLayout();
}

CTileLayoutMan::~CTileLayoutMan() { TRACE_MESSAGE(Info, "CTileLayoutMan.~CTileLayoutMan Return ", 0); }

// Without a notifier the grid has a single column. The setting is asked for anew on each call and
// not stored, so a change reaches the column count only with the next RecalcLayout.
bool CTileLayoutMan::IsMulticolumn() const {
    VARIANT_BOOL bMulticolumn = VARIANT_FALSE;
    if (m_pNotifier)
        m_pNotifier->get_EnableMulticolumn(&bMulticolumn);
    return bMulticolumn == VARIANT_TRUE;
}

void CTileLayoutMan::SetAvailableWidth(int nAvailableWidth) {
    TRACE_CHECK(nAvailableWidth >= 0);
    TRACE_MESSAGE(Detail, "TileLayoutMan.SetAvailableWidth: <nAvailableWidth = ", nAvailableWidth, ">");
    if (nAvailableWidth == m_nAvailableWidth)
        return;
    // With tiles 100 wide, a width of 60 is stored as 100, so that the division in RecalcLayout
    // gives one column and not zero. A negative width becomes 0.
    m_nAvailableWidth = nAvailableWidth > 0 ? std::max(nAvailableWidth, m_nTileWidth) : 0;
    RecalcLayout();
}

// The virtual count is merely kept for GetVirtualTileCount; rows, columns and rectangles take just
// nTileCount into account.
void CTileLayoutMan::SetTileCount(int nTileCount, int nVirtualTileCount) {
    TRACE_MESSAGE(Detail, "TileLayoutMan.SetTileCount: <nTileCount = ", nTileCount,
                  "> <nVirtualTileCount = ", nVirtualTileCount, ">");
    m_nNormalTileCount = std::max(nTileCount, 0);
    m_nVirtualTileCount = std::max(nVirtualTileCount, 0);
    RecalcLayout();
}

void CTileLayoutMan::SetTileWidth(int nWidth) {
    TRACE_CHECK(nWidth > 0);
    TRACE_MESSAGE(Detail, "TileLayoutMan.SetTileWidth: <nWidth = ", nWidth, ">");
    m_nTileWidth = std::max(nWidth, 1);
    m_nAvailableWidth = std::max(m_nAvailableWidth, m_nTileWidth);
    RecalcLayout();
}

void CTileLayoutMan::SetTileHeight(int nHeight) {
    TRACE_CHECK(nHeight > 0);
    TRACE_MESSAGE(Detail, "TileLayoutMan.SetTileHeight: <nHeight = ", nHeight, ">");
    m_nTileHeight = std::max(nHeight, 1);
    RecalcLayout();
}

void CTileLayoutMan::RecalcLayout() {
    TRACE_MESSAGE(Detail, "TileLayoutMan.RecalcLayout.");
    TRACE_CHECK(m_nNormalTileCount >= 0);
    // The reset comes first because the block below is skipped without width or tiles, and then
    // these zeros are the result.
    m_nRowCount = m_nColCount = m_nTileCountInLastRow = 0;
    m_rectFilledCover.SetRectEmpty();
    m_rectPartialCover.SetRectEmpty();

    if (m_nAvailableWidth > 0 && m_nNormalTileCount > 0) {
        TRACE_CHECK(m_nAvailableWidth >= m_nTileWidth);
        m_nColCount = IsMulticolumn() ? m_nAvailableWidth / m_nTileWidth : 1;
        TRACE_CHECK(m_nColCount >= 1);
        // A remainder of 0 means that the last row is full, not that it is empty. Ten tiles 100
        // wide in a width of 350 give 3 columns, a remainder of 1 and thus 4 rows with 1 tile in
        // the last; nine tiles give 3 rows with 3 in the last.
        const int nRest = m_nNormalTileCount % m_nColCount;
        m_nTileCountInLastRow = nRest ? nRest : m_nColCount;
        m_nRowCount = m_nNormalTileCount / m_nColCount + (nRest > 0);
        TRACE_CHECK(m_nRowCount >= 1);

        // A single row counts as the partial one, also when it is full.
        const int nFilledRows = m_nRowCount == 1 ? 0 : m_nRowCount - (nRest > 0);
        const int nFilledBottom = nFilledRows * m_nTileHeight;
        const int nPartialTiles = nFilledRows == m_nRowCount ? 0 : m_nTileCountInLastRow;
        // For those ten tiles, 120 high, the filled rows cover (0, 0)-(300, 360) and the partial
        // row (0, 360)-(100, 480). For nine, the partial rectangle has neither width nor height
        // and sits at the lower edge of the filled one.
        m_rectFilledCover.SetRect(0, 0, nFilledRows ? m_nColCount * m_nTileWidth : 0, nFilledBottom);
        m_rectPartialCover.SetRect(0, nFilledBottom, nPartialTiles * m_nTileWidth,
                                   m_nRowCount * m_nTileHeight);
    }
    // Columns times tile width never exceeds the available width, so a strip can't get a negative
    // width. Beside the filled rows of the ten tiles it is 50 wide, beside their last row 250.
    const auto nRemainder = [this](const CRect& rectCover) {
        return CRect(rectCover.right, rectCover.top, m_nAvailableWidth, rectCover.bottom);
    };
    m_rectFilledRem = nRemainder(m_rectFilledCover);
    m_rectPartialRem = nRemainder(m_rectPartialCover);
    AssertValid();
}

void CTileLayoutMan::AssertValid() const {
    // The getters come through here on each call, so the comparisons are skipped unless the
    // channel is being logged.
    if (!g_RecLogModules[int(traceChannel)])
        return;
    TRACE_MESSAGE(Detail, "TileLayoutMan.AssertValid.");
    TRACE_CHECK(m_nNormalTileCount >= 0);
    TRACE_CHECK(m_nVirtualTileCount >= 0);
    TRACE_CHECK(m_nAvailableWidth >= 0);
    if (m_nAvailableWidth == 0 || m_nNormalTileCount == 0) {
        TRACE_CHECK(m_nRowCount == 0);
        TRACE_CHECK(m_nColCount == 0);
        TRACE_CHECK(m_nTileCountInLastRow == 0);
    }
    if (m_nAvailableWidth == 0) {
        TRACE_CHECK(m_rectFilledCover.IsRectEmpty());
        TRACE_CHECK(m_rectFilledRem.IsRectEmpty());
        TRACE_CHECK(m_rectPartialCover.IsRectEmpty());
        TRACE_CHECK(m_rectPartialRem.IsRectEmpty());
        // The tile count may be positive here while rows and columns are 0, so the equations below
        // wouldn't hold.
        return;
    }
    if (m_nNormalTileCount > 0) {
        TRACE_CHECK(m_nRowCount > 0);
        TRACE_CHECK(m_nColCount > 0);
        TRACE_CHECK((m_nTileCountInLastRow > 0) && (m_nTileCountInLastRow <= m_nColCount));
    }
    // Without tiles both sides are 0, and the first equation holds as 0 == 0.
    if (m_nTileCountInLastRow == m_nColCount)
        TRACE_CHECK(m_nNormalTileCount == m_nColCount * m_nRowCount);
    else
        TRACE_CHECK(m_nNormalTileCount == (m_nRowCount - 1) * m_nColCount + m_nTileCountInLastRow);
    TRACE_CHECK((m_nAvailableWidth == 0) || (m_nAvailableWidth >= m_nTileWidth));

    TRACE_CHECK(m_rectFilledCover.left == 0);
    TRACE_CHECK(m_rectFilledCover.top == 0);
    TRACE_CHECK(m_rectFilledRem.left == m_rectFilledCover.right);
    TRACE_CHECK(m_rectFilledRem.top == m_rectFilledCover.top);
    TRACE_CHECK(m_rectFilledRem.bottom == m_rectFilledCover.bottom);
    TRACE_CHECK(m_rectPartialCover.left == 0);
    TRACE_CHECK(m_rectPartialCover.top == m_rectFilledCover.bottom);
    TRACE_CHECK(m_rectPartialRem.left == m_rectPartialCover.right);
    TRACE_CHECK(m_rectPartialRem.top == m_rectPartialCover.top);
    TRACE_CHECK(m_rectPartialRem.bottom == m_rectPartialCover.bottom);
    TRACE_CHECK(m_rectFilledRem.right == m_nAvailableWidth);
    TRACE_CHECK(m_rectPartialRem.right == m_nAvailableWidth);

    if (m_nNormalTileCount == 0) {
        TRACE_CHECK(m_rectFilledCover.IsRectEmpty());
        TRACE_CHECK(m_rectPartialCover.IsRectEmpty());
    } else if (m_nRowCount == 1) {
        TRACE_CHECK(m_nTileCountInLastRow == m_nNormalTileCount);
        TRACE_CHECK(m_rectFilledCover.right == 0);
        TRACE_CHECK(m_rectFilledCover.bottom == 0);
        TRACE_CHECK(m_rectPartialCover.right == m_nTileCountInLastRow * m_nTileWidth);
        TRACE_CHECK(m_rectPartialCover.bottom == m_nTileHeight);
    } else {
        TRACE_CHECK(m_rectFilledCover.right == m_nColCount * m_nTileWidth);
        if (m_nTileCountInLastRow == m_nColCount) {
            TRACE_CHECK(m_rectFilledCover.bottom == m_nRowCount * m_nTileHeight);
            TRACE_CHECK(m_rectPartialCover.right == 0);
            TRACE_CHECK(m_rectPartialCover.Height() == 0);
        } else {
            TRACE_CHECK(m_rectFilledCover.bottom == (m_nRowCount - 1) * m_nTileHeight);
            TRACE_CHECK(m_rectPartialCover.right == m_nTileCountInLastRow * m_nTileWidth);
            TRACE_CHECK(m_rectPartialCover.Height() == m_nTileHeight);
        }
    }
    TRACE_CHECK(m_nAvailableWidth == m_rectFilledCover.Width() + m_rectFilledRem.Width());
    TRACE_CHECK(m_nAvailableWidth == m_rectPartialCover.Width() + m_rectPartialRem.Width());
}

// Also true for an empty grid, where both counts are 0.
bool CTileLayoutMan::IsLastRowFull() {
    AssertValid();
    return m_nTileCountInLastRow == m_nColCount;
}
int CTileLayoutMan::GetNormalTileCount() {
    AssertValid();
    return m_nNormalTileCount;
}
int CTileLayoutMan::GetVirtualTileCount() {
    AssertValid();
    return m_nVirtualTileCount;
}
int CTileLayoutMan::GetRowCount() {
    AssertValid();
    return m_nRowCount;
}
int CTileLayoutMan::GetColCount() {
    AssertValid();
    return m_nColCount;
}
CRect CTileLayoutMan::GetFilledRowsArea() {
    AssertValid();
    return m_rectFilledCover;
}
CRect CTileLayoutMan::GetFilledRowsRemainderArea() {
    AssertValid();
    return m_rectFilledRem;
}
CRect CTileLayoutMan::GetPartialRowArea() {
    AssertValid();
    return m_rectPartialCover;
}
CRect CTileLayoutMan::GetPartialRowRemainderArea() {
    AssertValid();
    return m_rectPartialRem;
}
// Joins the top left corner of the filled rows to the bottom right corner of the strip beside the
// partial row. The result is as wide as the available width, not just as the tiles; without tiles
// its height is 0.
CRect CTileLayoutMan::GetLayoutArea() {
    const CRect rectFilled = GetFilledRowsArea(), rectRem = GetPartialRowRemainderArea();
    return CRect(rectFilled.left, rectFilled.top, rectRem.right, rectRem.bottom);
}
CSize CTileLayoutMan::GetTileSize() { return CSize(m_nTileWidth, m_nTileHeight); }
