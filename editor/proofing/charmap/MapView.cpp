#include "editor/proofing/charmap/MapView.h"

#include "editor/proofing/charmap/Cell.h"
#include "editor/proofing/charmap/ResourceIds.h"
#include "frame/control/TraceScope.h"
#include "toolkit/diagnostics/Settings.h"

#include <algorithm>
#include <climits>

constexpr LogChannel traceChannel = LogChannel::Editor;

BEGIN_MESSAGE_MAP(CCharMapBar::CMapView, CScrollView)
ON_WM_MOUSEMOVE()
ON_MESSAGE(WM_MOUSEWHEEL, &CMapView::OnMouseWheel)
END_MESSAGE_MAP()

WCHAR CCharMapBar::CMapView::GetCharacter(int nIndex) const {
    TRACE_MESSAGE(Detail, "CharMapBar::CMapView.GetCharacter: <dwIndex = ", nIndex, ">");
    size_t nRest = size_t(nIndex);
    for (const SETDESC& set : m_bar.m_aSets) {
        if (!set.bSelected)
            continue;
        if (nRest < set.pChars.size())
            return set.pChars[nRest];
        nRest -= set.pChars.size();
    }
    return 0;
}

int CCharMapBar::CMapView::GetCharacterCount() const {
    int nCount = 0;
    for (const SETDESC& set : m_bar.m_aSets)
        nCount += set.bSelected ? int(set.pChars.size()) : 0;
    TRACE_MESSAGE(Detail, "CharMapBar.CMapView.GetCharacterCount: <dwCount = ", nCount, ">");
    return nCount;
}

// ---- layout ----

void CCharMapBar::CMapView::CalcLayout(const CRect* pRect) {
    TRACE_MESSAGE(Detail, "CharMapBar::CMapView.CalcLayout.");
    Hide({&m_bar.m_btnMapLeft, &m_bar.m_btnMapRight, &m_bar.m_btnMapHome, &m_bar.m_btnMapEnd,
          &m_bar.m_wndScrollBar, this});
    m_nCols = m_nRows = m_nFirst = m_nCurrent = 0;
    if (!m_bar.m_bShowMap || pRect->IsRectEmpty())
        return;
    m_bGrid = m_bar.IsFloating() || m_bar.GetLines() > (m_bar.m_bShowRecent ? 2 : 1);
    if (m_bGrid)
        LayOutGrid(*pRect);
    else
        LayOutStrip(*pRect);
}

// The scroll bar takes the place of a column.
void CCharMapBar::CMapView::LayOutGrid(const CRect& rect) {
    const int nPitch = m_bar.GetPitch(), nTotal = GetCharacterCount();
    const int nRoomX = std::max((rect.Width() - 1) / nPitch, 1), nRoomY = (rect.Height() - 1) / nPitch;
    const bool bScrolls = nRoomX * nRoomY < nTotal;
    m_nCols = bScrolls ? std::max(nRoomX - 1, 1) : nRoomX;
    m_nRows = (nTotal + m_nCols - 1) / m_nCols;

    const CSize total(m_nCols * nPitch + 1, m_nRows * nPitch + 1);
    Place(*this,
          CRect(rect.TopLeft(), CSize(total.cx, bScrolls ? std::max(nRoomY, 1) * nPitch + 1 : total.cy)));
    SetScrollSizes(MM_TEXT, total, sizeDefault, CSize(0, nPitch));
    ScrollToPosition(CPoint());
    if (bScrolls)
        Place(m_bar.m_wndScrollBar,
              CRect(rect.TopLeft() + CSize(total.cx, 0), CSize(m_bar.m_nCellSize, rect.Height())));
}

// In this order: step back, to the start, the cells, to the end, step forward. What starts beyond the
// rectangle stays hidden.
void CCharMapBar::CMapView::LayOutStrip(const CRect& rect) {
    const bool bHorz = m_bar.IsHorz();
    const int nPitch = m_bar.GetPitch(), nLength = bHorz ? rect.Width() : rect.Height();
    const auto Button = [&](CBmpButton& button, int nAt, UINT nHorzBitmap, UINT nVertBitmap) {
        if (nAt + 1 < nLength)
            m_bar.PlaceButton(button, rect.TopLeft() + m_bar.Along(nAt), bHorz ? nHorzBitmap : nVertBitmap);
    };
    Button(m_bar.m_btnMapLeft, 0, IDB_CHARMAP_LEFT, IDB_CHARMAP_UP);
    Button(m_bar.m_btnMapHome, nPitch, IDB_CHARMAP_HOME, IDB_CHARMAP_TOP);
    const int nStart = 2 * nPitch;
    if (nStart >= nLength)
        return;

    const int nEnd = nLength - 2 * nPitch - 1 > nStart ? nLength - 2 * nPitch - 1 : nLength;
    const int nCells = std::max((nEnd - nStart) / nPitch, 1);
    m_nCols = bHorz ? nCells : 1;
    m_nRows = bHorz ? 1 : nCells;
    const CSize total = m_bar.Along(nCells * nPitch + 1, m_bar.m_nCellSize);
    Place(*this, CRect(rect.TopLeft() + m_bar.Along(nStart), total));
    SetScrollSizes(MM_TEXT, total);
    Button(m_bar.m_btnMapEnd, nStart + nCells * nPitch, IDB_CHARMAP_END, IDB_CHARMAP_BOTTOM);
    Button(m_bar.m_btnMapRight, nStart + (nCells + 1) * nPitch, IDB_CHARMAP_RIGHT, IDB_CHARMAP_DOWN);
}

CScrollBar* CCharMapBar::CMapView::GetScrollBarCtrl(int nBar) const {
    return nBar == SB_VERT ? &m_bar.m_wndScrollBar : nullptr;
}

void CCharMapBar::CMapView::OnDraw(CDC* pDC) {
    TRACE_MESSAGE(Detail, "CharMapBar::CMapView.OnDraw.");
    const CSIDSwitch settings(m_bar.GetDrawingSID());
    const int nPitch = m_bar.GetPitch();
    CRect rcClip;
    pDC->GetClipBox(rcClip);
    const int nLastRow = std::min<int>(m_nRows - 1, rcClip.bottom / nPitch);
    for (int nRow = std::max<int>(0, rcClip.top / nPitch - 1); nRow <= nLastRow; ++nRow)
        for (int nColumn = 0; nColumn < m_nCols; ++nColumn)
            DrawCell(*pDC, CPoint(nColumn * nPitch, nRow * nPitch),
                     GetCharacter(m_nFirst + nRow * m_nCols + nColumn));
}

// ---- scrolling ----

void CCharMapBar::CMapView::ScrollLeft() {
    TRACE_MESSAGE(Detail, "CharMapBar::CMapView.ScrollLeft.");
    if (m_bar.m_btnMapLeft.IsWindowVisible() && HasMoreBefore())
        ScrollTo(m_nFirst - 1);
}

void CCharMapBar::CMapView::ScrollRight() {
    TRACE_MESSAGE(Detail, "CharMapBar::CMapView.ScrollRight.");
    if (m_bar.m_btnMapRight.IsWindowVisible() && HasMoreBehind())
        ScrollTo(m_nFirst + 1);
}

void CCharMapBar::CMapView::ScrollFastLeft() {
    TRACE_MESSAGE(Detail, "CharMapBar::CMapView.ScrollFastLeft.");
    if (!m_bar.m_btnMapLeft.IsWindowVisible() || !HasMoreBefore())
        return;
    m_nCurrent = 0;
    ScrollTo(0);
}

void CCharMapBar::CMapView::ScrollFastRight() {
    TRACE_MESSAGE(Detail, "CharMapBar::CMapView.ScrollFastRight.");
    if (!m_bar.m_btnMapRight.IsWindowVisible() || !HasMoreBehind())
        return;
    m_nCurrent = GetCharacterCount() - 1;
    ScrollTo(GetCharacterCount() - GetVisibleCount());
}

void CCharMapBar::CMapView::ScrollGrid(UINT nCode) {
    SendMessage(WM_VSCROLL, nCode, LPARAM(m_bar.m_wndScrollBar.m_hWnd));
}

// Returns 0 when the view has scrolled.
LRESULT CCharMapBar::CMapView::OnMouseWheel(WPARAM wParam, LPARAM) {
    TRACE_MESSAGE(Detail, "CharMapBar::CMapView.OnMouseWheel.");
    const auto nDelta = short(HIWORD(wParam));
    if (nDelta == 0)
        return 1;
    if (m_bar.m_wndScrollBar.IsWindowVisible()) {
        ScrollGrid(nDelta > 0 ? SB_LINEUP : SB_LINEDOWN);
        return 0;
    }
    const int nFormerFirst = m_nFirst;
    if (nDelta > 0)
        ScrollLeft();
    else
        ScrollRight();
    return FollowWheel(nFormerFirst);
}

// ---- the magnified cell ----

BOOL CCharMapBar::CMapView::HitTest(CPoint point) {
    TRACE_MESSAGE(Detail, "CharMapBar::CMapView.HitTest.");
    const CSize total = GetTotalSize();
    if (!CRect(1, 1, total.cx, total.cy).PtInRect(point))
        return FALSE;
    point += GetScrollPosition();
    const int nPitch = m_bar.GetPitch();
    const int nIndex = m_nFirst + (point.y - 1) / nPitch * m_nCols + (point.x - 1) / nPitch;
    if (!GetCharacter(nIndex))
        return FALSE;
    m_nCurrent = nIndex;
    return TRUE;
}

CPoint CCharMapBar::CMapView::GetCellOrigin(int nIndex) const {
    const int nCell = nIndex - m_nFirst, nPitch = m_bar.GetPitch();
    CPoint ptCell(nCell % m_nCols * nPitch + 1, nCell / m_nCols * nPitch + 1);
    ptCell -= GetScrollPosition();
    ClientToScreen(&ptCell);
    return ptCell;
}

// A cell is in sight when its centre is.
bool CCharMapBar::CMapView::IsInSight(int nIndex) const {
    CRect rcWindow;
    GetWindowRect(rcWindow);
    const int nHalf = m_bar.GetPitch() / 2;
    return GetCharacter(nIndex) && rcWindow.PtInRect(GetCellOrigin(nIndex) + CSize(nHalf, nHalf));
}

void CCharMapBar::CMapView::Magnify() {
    m_bar.m_wndCell->ShowOver(GetCellOrigin(m_nCurrent));
    m_bar.m_wndCell->SetCapture(GetCharacter(m_nCurrent), FALSE, this);
}

void CCharMapBar::CMapView::OnMouseMove(UINT, CPoint point) {
    TRACE_MESSAGE(Detail, "CharMapBar::CMapView.OnMouseMove.");
    if (m_nCols > 0 && m_bar.m_wndCell->FollowsMouse() && HitTest(point))
        Magnify();
}

// When the current character has been scrolled out of sight, a visible one becomes current.
void CCharMapBar::CMapView::Popup() {
    TRACE_MESSAGE(Detail, "CharMapBar::CMapView.Popup.");
    if (m_nCols == 0 || m_nRows == 0)
        return;
    if (!m_bGrid)
        m_nCurrent = std::clamp(m_nCurrent, m_nFirst, m_nFirst + GetVisibleCount() - 1);
    if (IsInSight(m_nCurrent) || HitTest(CPoint(1, 1)))
        Magnify();
}

void CCharMapBar::CMapView::PopupLeft() {
    TRACE_MESSAGE(Detail, "CharMapBar::CMapView.PopupLeft.");
    if (m_nCurrent == 0 || (m_bGrid && m_nCurrent % m_nCols == 0))
        return;
    if (!m_bGrid && m_nCurrent == m_nFirst)
        ScrollLeft();
    --m_nCurrent;
    Popup();
}

void CCharMapBar::CMapView::PopupRight() {
    TRACE_MESSAGE(Detail, "CharMapBar::CMapView.PopupRight.");
    if (m_nCols == 0 || !GetCharacter(m_nCurrent + 1) || (m_bGrid && (m_nCurrent + 1) % m_nCols == 0))
        return;
    if (!m_bGrid && m_nCurrent - m_nFirst + 1 == GetVisibleCount())
        ScrollRight();
    ++m_nCurrent;
    Popup();
}

void CCharMapBar::CMapView::PopupInRow(int nIndex, UINT nScrollCode) {
    m_nCurrent = nIndex;
    if (!IsInSight(m_nCurrent))
        ScrollGrid(nScrollCode);
    Popup();
}

void CCharMapBar::CMapView::PopupUp() {
    TRACE_MESSAGE(Detail, "CharMapBar::CMapView.PopupUp.");
    if (!m_bGrid)
        PopupLeft();
    else if (m_nRows > 0 && m_nCurrent >= m_nCols)
        PopupInRow(m_nCurrent - m_nCols, SB_LINEUP);
}

void CCharMapBar::CMapView::PopupDown() {
    TRACE_MESSAGE(Detail, "CharMapBar::CMapView.PopupDown.");
    if (!m_bGrid)
        PopupRight();
    else if (m_nRows > 0 && m_nCurrent / m_nCols + 1 < m_nRows)
        PopupInRow(std::min(m_nCurrent + m_nCols, GetCharacterCount() - 1), SB_LINEDOWN);
}

void CCharMapBar::CMapView::PopupHome() {
    TRACE_MESSAGE(Detail, "CharMapBar::CMapView.PopupHome.");
    if (m_nRows == 0)
        return;
    if (m_bGrid)
        ScrollToPosition(CPoint());
    else
        ScrollFastLeft();
    m_nCurrent = 0;
    Popup();
}

void CCharMapBar::CMapView::PopupEnd() {
    TRACE_MESSAGE(Detail, "CharMapBar::CMapView.PopupEnd.");
    if (m_nRows == 0)
        return;
    if (m_bGrid)
        ScrollToPosition(CPoint(0, INT_MAX));
    else
        ScrollFastRight();
    m_nCurrent = std::max(GetCharacterCount() - 1, 0);
    Popup();
}
