#include "editor/proofing/charmap/RecentView.h"

#include "editor/proofing/charmap/Cell.h"
#include "editor/proofing/charmap/ResourceIds.h"
#include "frame/control/TraceScope.h"
#include "toolkit/diagnostics/Settings.h"

#include <algorithm>

constexpr LogChannel traceChannel = LogChannel::Editor;

BEGIN_MESSAGE_MAP(CCharMapBar::CRecentView, CView)
ON_WM_MOUSEMOVE()
ON_MESSAGE(WM_MOUSEWHEEL, &CRecentView::OnMouseWheel)
END_MESSAGE_MAP()

void CCharMapBar::CRecentView::CalcLayout(CRect* pRect) {
    TRACE_MESSAGE(Detail, "CharMapBar::CRecentView.CalcLayout.");
    Hide({&m_bar.m_btnRecentLeft, &m_bar.m_btnRecentRight, &m_bar.m_wndSep2, this});
    m_nFirst = m_nCurrent = m_nVisible = 0;
    if (!m_bar.m_bShowRecent || pRect->IsRectEmpty())
        return;
    const bool bHorz = m_bar.IsHorz();
    const int nSeparator = !m_bar.IsFloating() && m_bar.GetLines() == 1 && m_bar.m_bShowMap ? 2 : 0;
    const int nLength = (bHorz ? pRect->Width() : pRect->Height()) - nSeparator - 1;
    if (nLength <= 0)
        return;

    const int nPitch = m_bar.GetPitch();
    m_nVisible = std::clamp(nLength / nPitch - 2, 0, int(MAX_RECENT));
    const auto CellAt = [&, ptStart = pRect->TopLeft()](int n) { return ptStart + m_bar.Along(n * nPitch); };
    m_bar.PlaceButton(m_bar.m_btnRecentLeft, CellAt(0), bHorz ? IDB_CHARMAP_LEFT : IDB_CHARMAP_UP);
    if (m_nVisible > 0)
        Place(*this, CRect(CellAt(1), m_bar.Along(m_nVisible * nPitch + 1, m_bar.m_nCellSize)));
    m_bar.PlaceButton(m_bar.m_btnRecentRight, CellAt(m_nVisible + 1),
                      bHorz ? IDB_CHARMAP_RIGHT : IDB_CHARMAP_DOWN);
    *pRect = CRect(CellAt(m_nVisible + 2), m_bar.Along(nSeparator, nSeparator ? m_bar.m_nCellSize : 0));
    if (nSeparator)
        Place(m_bar.m_wndSep2, *pRect);
}

void CCharMapBar::CRecentView::OnDraw(CDC* pDC) {
    TRACE_MESSAGE(Detail, "CharMapBar::CRecentView.OnDraw.");
    const CSIDSwitch settings(m_bar.GetDrawingSID());
    for (int nCell = 0; nCell < m_nVisible; ++nCell) {
        const int nIndex = m_nFirst + nCell;
        DrawCell(*pDC, CPoint(m_bar.Along(nCell * m_bar.GetPitch())),
                 nIndex < GetLength() ? s_recentChars[size_t(nIndex)] : 0);
    }
}

// A character that is listed already keeps its place, where the person will look for it.
void CCharMapBar::CRecentView::InsertChar(WCHAR wChar) {
    TRACE_MESSAGE(Detail, "CharMapBar::CRecentView.InsertChar: <wChar = ", int(wChar), ">");
    if (IsRecent(wChar))
        return;
    s_recentChars = (wChar + s_recentChars).substr(0, MAX_RECENT);
    if (m_nFirst > 0)
        m_nFirst = std::min(m_nFirst + 1, GetLength() - 1);
    else if (m_nCurrent < GetLength() - 1)
        ++m_nCurrent;
    InvalidateAll();
}

void CCharMapBar::CRecentView::RewindAll() {
    for (CRecentView* pStrip : s_strips)
        pStrip->m_nFirst = pStrip->m_nCurrent = 0;
    InvalidateAll();
}

void CCharMapBar::CRecentView::InvalidateAll() {
    for (CRecentView* pStrip : s_strips)
        if (pStrip->m_hWnd)
            pStrip->Invalidate();
}

// ---- scrolling ----

void CCharMapBar::CRecentView::ScrollLeft() {
    TRACE_MESSAGE(Detail, "CharMapBar::CRecentView.ScrollLeft.");
    if (m_bar.m_btnRecentLeft.IsWindowVisible() && HasMoreBefore())
        ScrollTo(m_nFirst - 1);
}

void CCharMapBar::CRecentView::ScrollRight() {
    TRACE_MESSAGE(Detail, "CharMapBar::CRecentView.ScrollRight.");
    if (m_bar.m_btnRecentRight.IsWindowVisible() && HasMoreBehind())
        ScrollTo(m_nFirst + 1);
}

LRESULT CCharMapBar::CRecentView::OnMouseWheel(WPARAM wParam, LPARAM) {
    TRACE_MESSAGE(Detail, "CharMapBar::CRecentView.OnMouseWheel.");
    const int nFormerFirst = m_nFirst;
    if (const auto nDelta = short(HIWORD(wParam)); nDelta > 0)
        ScrollLeft();
    else if (nDelta < 0)
        ScrollRight();
    return FollowWheel(nFormerFirst);
}

// ---- the magnified cell ----

BOOL CCharMapBar::CRecentView::HitTest(CPoint point) {
    TRACE_MESSAGE(Detail, "CharMapBar::CRecentView.HitTest.");
    CRect rcClient;
    GetClientRect(rcClient);
    const int nCell = (m_bar.IsHorz() ? point.x : point.y) / m_bar.GetPitch();
    if (!rcClient.PtInRect(point) || nCell >= m_nVisible || m_nFirst + nCell >= GetLength())
        return FALSE;
    m_nCurrent = m_nFirst + nCell;
    return TRUE;
}

void CCharMapBar::CRecentView::OnMouseMove(UINT, CPoint point) {
    TRACE_MESSAGE(Detail, "CharMapBar::CRecentView.OnMouseMove.");
    if (m_bar.m_wndCell->FollowsMouse() && HitTest(point))
        Popup();
}

void CCharMapBar::CRecentView::Popup() {
    TRACE_MESSAGE(Detail, "CharMapBar::CRecentView.Popup.");
    const int nLast = std::min(m_nFirst + m_nVisible, GetLength()) - 1; // another bar may load a shorter list
    if (nLast < m_nFirst)
        return;
    m_nCurrent = std::clamp(m_nCurrent, m_nFirst, nLast);
    CPoint ptCell(m_bar.Along((m_nCurrent - m_nFirst) * m_bar.GetPitch()));
    ClientToScreen(&ptCell);
    m_bar.m_wndCell->ShowOver(ptCell);
    m_bar.m_wndCell->SetCapture(s_recentChars[size_t(m_nCurrent)], m_nCurrent != GetLength() - 1, this);
}

void CCharMapBar::CRecentView::PopupLeft() {
    TRACE_MESSAGE(Detail, "CharMapBar::CRecentView.PopupLeft.");
    if (m_nCurrent == 0)
        return;
    if (m_nCurrent == m_nFirst)
        ScrollLeft();
    --m_nCurrent;
    Popup();
}

void CCharMapBar::CRecentView::PopupRight() {
    TRACE_MESSAGE(Detail, "CharMapBar::CRecentView.PopupRight.");
    if (m_nCurrent >= GetLength() - 1)
        return;
    if (m_nCurrent >= m_nFirst + m_nVisible - 1)
        ScrollRight();
    ++m_nCurrent;
    Popup();
}
