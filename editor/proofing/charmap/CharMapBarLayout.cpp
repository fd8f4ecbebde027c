// How large the bar is, docked and floating, and where its parts lie.
#include "editor/proofing/charmap/CharMapBar.h"

#include "editor/proofing/charmap/Cell.h"
#include "editor/proofing/charmap/MapView.h"
#include "editor/proofing/charmap/RecentView.h"
#include "editor/proofing/charmap/ResourceIds.h"
#include "platform/user/System.h"
#include "toolkit/support/Skin.h"

#include <algorithm>

namespace {

constexpr int gap = 2; // between the recent strip and the map, and the thickness of a separator

// Room for the border lines along two opposite edges.
int GetEdgesWidth() { return 4 * ::GetSystemMetrics(SM_CXBORDER); }

} // namespace

// ---- size ----

bool CCharMapBar::IsHorz() const { return !m_pDockBar || (m_pDockBar->GetBarStyle() & CBRS_ORIENT_HORZ); }

CSize CCharMapBar::Along(int nAlong, int nAcross) const {
    return IsHorz() ? CSize(nAlong, nAcross) : CSize(nAcross, nAlong);
}

void CCharMapBar::AdviseSize(int nDockX, int nDockY, int nFloatX, int nFloatY) {
    m_nDockX = std::clamp(nDockX, 1, MAX_CELLS);
    m_nDockY = std::clamp(nDockY, 1, MAX_CELLS);
    m_nFloatX = std::clamp(nFloatX, MIN_FLOATING_CELLS, MAX_CELLS);
    m_nFloatY = std::clamp(nFloatY, MIN_FLOATING_CELLS, MAX_CELLS);
    RecalcFrame();
}

void CCharMapBar::AddLines(int nLines) {
    // For a horizontal bar more lines mean more height, so m_nDockY changes; for a vertical one it
    // is m_nDockX. AdviseSize clamps, so taking a line from a bar of one leaves one.
    const CSize more = Along(0, nLines);
    AdviseSize(m_nDockX + more.cx, m_nDockY + more.cy, m_nFloatX, m_nFloatY);
    UpdateControls();
}

// This starts a chain: RecalcLayout asks CalcDynamicLayout for the size, a resulting change
// reaches OnWindowPosChanging, and that posts the request on which FullRefresh places the parts.
void CCharMapBar::RecalcFrame() const {
    if (CFrameWnd* pFrame = m_hWnd ? GetParentFrame() : nullptr)
        pFrame->RecalcLayout();
}

CSize CCharMapBar::CalcDynamicLayout(int nLength, DWORD nMode) {
    if (!(nMode & (LM_VERTDOCK | LM_HORZDOCK)))
        return nMode & LM_HORZ ? CalcFloatingSize(nLength, nMode) : CSize();
    CRect rcSite;
    if (m_pDockSite)
        m_pDockSite->GetClientRect(rcSite);
    const auto Thickness = [this](int nLines, int nBorders) {
        // Neighbouring cells share a frame line, hence the pitch per line and one pixel more at
        // the end. With a pitch of 15, borders of 2 in sum and edges of 4, one line takes 22
        // pixels, and three lines with the recent strip take 55.
        nLines = m_bShowMap ? nLines : 1;
        return GetPitch() * nLines + nBorders + GetEdgesWidth() + 1 + (m_bShowRecent && nLines > 1 ? 3 : 0);
    };
    const CRect borders = GetBorders();
    if (nMode & LM_VERTDOCK)
        return {Thickness(m_nDockX, borders.left + borders.right), rcSite.Height()};
    return {rcSite.Width(), Thickness(m_nDockY, borders.top + borders.bottom)};
}

// The bar grows or shrinks by one cell whenever the dragged edge is more than a cell away from it.
CSize CCharMapBar::CalcFloatingSize(int nLength, DWORD nMode) {
    // Each call moves the count by at most one. With a last length of 100 and cells of 16, 117
    // adds a cell, 83 takes one away, and 84 to 116 change nothing.
    const auto Follow = [&](LONG& nCells, int nLastLength) {
        if (nLength > nLastLength + m_nCellSize && nCells < MAX_CELLS)
            ++nCells;
        else if (nLength < nLastLength - m_nCellSize && nCells > MIN_FLOATING_CELLS)
            --nCells;
    };
    // Dragging changes just the tracked size; the commit copies it to the counts that SaveState
    // writes. A length of 0 goes back to those counts, and a negative length or LM_MRUWIDTH
    // computes the pixels again from the tracked size.
    if (nMode & LM_COMMIT) {
        m_nFloatX = m_sizeFloatTrack.cx;
        m_nFloatY = m_sizeFloatTrack.cy;
    } else if (nLength == 0) {
        m_sizeFloatTrack = CSize(m_nFloatX, m_nFloatY);
    } else if (nLength > 0 && !(nMode & LM_MRUWIDTH)) {
        if (!(nMode & LM_LENGTHY))
            Follow(m_sizeFloatTrack.cx, m_sizeFloating.cx);
        else if (m_bShowMap)
            Follow(m_sizeFloatTrack.cy, m_sizeFloating.cy);
    }
    const int nColumns = m_sizeFloatTrack.cx, nRows = m_bShowMap ? m_sizeFloatTrack.cy : 1;
    const CRect borders = GetBorders();
    // The result is kept because the next Follow compares with it. Four columns at a pitch of 15,
    // with edges of 4 and borders of 2, give 70 pixels.
    m_sizeFloating.cx = nColumns * GetPitch() + GetEdgesWidth() + borders.left + borders.right +
                        (nColumns == MIN_FLOATING_CELLS ? 4 : 2);
    m_sizeFloating.cy = nRows * GetPitch() + GetEdgesWidth() + borders.top + borders.bottom + 3;
    return m_sizeFloating;
}

// ---- when to lay out again ----

void CCharMapBar::RequestLayout() {
    // Posted, not sent: OnWindowPosChanging asks for it before the new size is in force, and the
    // layout has to measure the window afterwards.
    if (m_hWnd)
        PostMessage(WM_READJUST);
}

LRESULT CCharMapBar::OnWindowPosChanging(WPARAM, LPARAM pPosition) {
    const WINDOWPOS& position = *reinterpret_cast<const WINDOWPOS*>(pPosition);
    if (position.flags & SWP_HIDEWINDOW)
        m_wndCell->Hide();
    CRect rcWindow;
    GetWindowRect(rcWindow);
    const bool bResized =
        !(position.flags & SWP_NOSIZE) && !(rcWindow.Size() == CSize(position.cx, position.cy));
    if (m_pDockBar && (bResized || (position.flags & (IsWindowVisible() ? SWP_HIDEWINDOW : SWP_SHOWWINDOW))))
        RequestLayout();
    return Default();
}

void CCharMapBar::OnShowWindow(BOOL bShow, UINT) {
    if (bShow)
        RequestLayout();
}

// A docked bar asks for the whole side of its frame; here it is fitted to its dock bar, which may be shorter.
LRESULT CCharMapBar::OnReadjustWindowSize(WPARAM, LPARAM) {
    if (!m_pDockBar)
        return 0;
    if (IsFloating()) {
        CString caption;
        caption.LoadString(IDS_CHARMAPBAR_TITLE);
        m_pDockBar->SetWindowText(caption);
        GetParentFrame()->SetWindowText(caption);
    } else {
        CRect rcDockBar, rcBar;
        m_pDockBar->GetClientRect(rcDockBar);
        GetWindowRect(rcBar);
        m_pDockBar->ScreenToClient(rcBar);
        // Negative if the bar reaches beyond its dock bar, and then it shrinks. With right edges
        // at 1000 and 800, a horizontal bar loses 200 of its width and keeps its height.
        const CSize missing = rcDockBar.BottomRight() - rcBar.BottomRight();
        const CSize size = rcBar.Size() + Along(IsHorz() ? missing.cx : missing.cy);
        // SWP_NOSENDCHANGING keeps this resize from reaching OnWindowPosChanging, which would post
        // another layout.
        if (!(size == rcBar.Size()))
            SetWindowPos(nullptr, 0, 0, size.cx, size.cy,
                         SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOSENDCHANGING);
    }
    FullRefresh();
    return 0;
}

void CCharMapBar::FullRefresh() {
    if (!m_hWnd || !m_pDockBar)
        return;
    m_wndCell->Hide(); // its character moves, or goes
    if (IsFloating())
        CalcFloatedLayout();
    else
        CalcDockedLayout();
    UpdateControls();
    // Place and Hide move the children without redrawing, so the whole bar is painted once, here.
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN | RDW_UPDATENOW);
}

// ---- places ----

void CCharMapBar::Place(CWnd& child, const CRect& rect) {
    child.SetWindowPos(nullptr, rect.left, rect.top, rect.Width(), rect.Height(),
                       SWP_SHOWWINDOW | SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOREDRAW | SWP_NOSENDCHANGING);
}

void CCharMapBar::Hide(std::initializer_list<CWnd*> children) {
    for (CWnd* pChild : children)
        pChild->SetWindowPos(nullptr, 0, 0, 0, 0,
                             SWP_HIDEWINDOW | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE |
                                 SWP_NOREDRAW | SWP_NOSENDCHANGING);
}

void CCharMapBar::PlaceButton(CBmpButton& button, CPoint ptCell, UINT nBitmap) const {
    button.SetBmpNonAB(nBitmap);
    // One pixel stays free on each side for the frame of the cell: a cell of 16 holds a button of
    // 14.
    Place(button, CRect(ptCell + CSize(1, 1), CSize(m_nCellSize - 2, m_nCellSize - 2)));
}

// With one line, the recent strip takes its first half. With several, it takes one and the map the others.
void CCharMapBar::CalcDockedLayout() {
    CRect rcMap;
    GetClientRect(rcMap);
    (IsHorz() ? rcMap.left : rcMap.top) += PlaceOwnButtons(rcMap);

    const bool bBottom = m_pDockBar->GetDlgCtrlID() == AFX_IDW_DOCKBAR_BOTTOM;
    CRect rcRecent = rcMap;
    // In a bar docked at the bottom, the strip lies on the last line instead of the first, next to
    // the frame's edge.
    if (bBottom)
        rcRecent.top = rcRecent.bottom - m_nCellSize;
    if (GetLines() == 1 && m_bShowMap) {
        if (IsHorz())
            rcRecent.right = rcMap.left + rcMap.Width() / 2;
        else
            rcRecent.bottom = rcMap.top + rcMap.Height() / 2;
        if (bBottom)
            rcMap.top = rcRecent.top;
    }
    // The strip comes first: it gets a pointer to its rectangle, and the map's edge is taken from
    // rcRecent afterwards.
    m_wndRecent->CalcLayout(&rcRecent);

    if (m_bShowRecent && m_bShowMap) {
        if (GetLines() == 1 && IsHorz())
            rcMap.left = rcRecent.right;
        else if (GetLines() == 1)
            rcMap.top = rcRecent.bottom;
        else if (bBottom)
            rcMap.bottom -= m_nCellSize + gap;
        else
            (IsHorz() ? rcMap.top : rcMap.left) += m_nCellSize + gap;
    }
    m_wndMap->CalcLayout(&rcMap);
}

// The menu and size buttons begin on the line at the frame's edge and continue towards the document.
int CCharMapBar::PlaceOwnButtons(const CRect& rcInside) {
    const UINT nSide = UINT(m_pDockBar->GetDlgCtrlID());
    const bool bFarSide = nSide == AFX_IDW_DOCKBAR_RIGHT || nSide == AFX_IDW_DOCKBAR_BOTTOM;
    const int nThickness = IsHorz() ? rcInside.Height() : rcInside.Width();
    // nInward counts from the frame's edge towards the document, so it is turned round at the
    // right and bottom: with a thickness of 50 and cells of 16, 0 gives 34.
    const auto CellAt = [&](int nAlong, int nInward) {
        return rcInside.TopLeft() + Along(nAlong, bFarSide ? nThickness - m_nCellSize - nInward : nInward);
    };
    Hide({&m_btnMenu, &m_btnIncrease, &m_btnDecrease, &m_wndSep1});
    if (m_bMenuButton)
        PlaceButton(m_btnMenu, CellAt(0, 0), IDB_CHARMAP_MENU);
    // Without the map the bar has one line whatever its setting, so the size buttons would have
    // nothing to change.
    if (!m_bSizeButtons || !m_bShowMap)
        return m_bMenuButton ? m_nCellSize : 0;

    UINT nInwardBitmap = IsHorz() ? IDB_CHARMAP_DOWN : IDB_CHARMAP_RIGHT;
    UINT nOutwardBitmap = IsHorz() ? IDB_CHARMAP_UP : IDB_CHARMAP_LEFT;
    if (bFarSide)
        std::swap(nInwardBitmap, nOutwardBitmap);
    // Three lines leave room for the menu button and both size buttons in one stack. With fewer,
    // the size buttons go beside the menu button.
    const bool bBelowMenu = m_bMenuButton && GetLines() > 2;
    const int nAlong = m_bMenuButton && !bBelowMenu ? m_nCellSize : 0;
    int nInward = bBelowMenu ? m_nCellSize + (m_bShowRecent ? gap : 0) : 0;
    // A single line cannot become fewer, so it gets no decrease button. In a stack with the strip
    // shown and cells of 16, decrease lies at 18 and increase at 33.
    if (GetLines() > 1) {
        PlaceButton(m_btnDecrease, CellAt(nAlong, nInward), nOutwardBitmap);
        nInward += m_nCellSize + (bBelowMenu ? -1 : gap);
    }
    PlaceButton(m_btnIncrease, CellAt(nAlong, nInward), nInwardBitmap);
    Place(m_wndSep1, CRect(rcInside.TopLeft() + Along(nAlong + m_nCellSize), Along(gap, nThickness)));
    return nAlong + m_nCellSize + gap;
}

void CCharMapBar::CalcFloatedLayout() {
    CRect rcMap;
    GetClientRect(rcMap);
    CRect rcRecent = rcMap;
    Hide({&m_btnMenu, &m_btnIncrease, &m_btnDecrease, &m_wndSep1});
    if (m_bMenuButton) {
        PlaceButton(m_btnMenu, rcRecent.TopLeft(), IDB_CHARMAP_MENU);
        rcRecent.left += GetPitch();
    }
    m_wndRecent->CalcLayout(&rcRecent);
    rcMap.top += m_nCellSize + 1;
    m_wndMap->CalcLayout(&rcMap);
}

// ---- the window ----

LRESULT CCharMapBar::OnSetIcon(WPARAM, LPARAM) {
    if (m_bSizeButtons)
        OnFontChange();
    return Default();
}

BOOL CCharMapBar::OnEraseBkgnd(CDC* pDC) {
    CRect rcClient;
    GetClientRect(rcClient);
    if (!m_bPlainBackground && CSkinnedCharacterMap::m_manifest.Draw(*pDC, rcClient, 0, 0, nullptr))
        return TRUE;
    return CDialogBar::OnEraseBkgnd(pDC);
}

void CCharMapBar::OnLButtonDown(UINT nFlags, CPoint point) {
    // The base class begins to drag the bar on this message, so withholding it keeps the bar in
    // its place.
    if (m_bMouseDocking)
        CDialogBar::OnLButtonDown(nFlags, point);
}

void CCharMapBar::OnLButtonDblClk(UINT nFlags, CPoint point) {
    if (m_bMouseDocking)
        CDialogBar::OnLButtonDblClk(nFlags, point);
}

LRESULT CCharMapBar::OnVScroll(WPARAM wParam, LPARAM lParam) {
    // The scroll bar is a child of the bar, not of the map, so its messages arrive here and are
    // passed on unchanged.
    return m_wndMap->SendMessage(WM_VSCROLL, wParam, lParam);
}
