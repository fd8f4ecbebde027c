#include "frame/pickers/HLEColorGrid.h"

#include "frame/control/Platform.h"
#include "frame/control/ResourceIds.h"
#include "frame/text/HLEColors.h"
#include "platform/user/System.h"

BEGIN_MESSAGE_MAP(CHLEColorGrid, CWnd)
ON_WM_PAINT()
ON_WM_LBUTTONDOWN()
ON_WM_MOUSEMOVE()
ON_WM_KEYDOWN()
ON_WM_GETDLGCODE()
END_MESSAGE_MAP()

CHLEColorGrid::CHLEColorGrid() : m_clrSelected(HLE_AUTO_BACKGROUND) {
    m_arrItems.Add({HLE_AUTO_BACKGROUND, IDS_COLOR_AUTOMATIC, m_nColumns, {}});
    for (const HLENamedColor& named : g_HLENamedColors)
        m_arrItems.Add({named.color, named.nameId, 1, {}});
    LayOut();
}

// Cells stand one pixel apart.
void CHLEColorGrid::LayOut() {
    const CSize cell(ground::onThisScreen(SIZE{m_cxCell, m_cyCell}));
    int column = 0, row = 0;
    for (CItem& item : m_arrItems) {
        if (column + item.m_nSpan > m_nColumns) {
            column = 0;
            ++row;
        }
        const CPoint corner((cell.cx + 1) * column, (cell.cy + 1) * row);
        item.m_rect = CRect(corner, CSize((cell.cx + 1) * item.m_nSpan - 1, cell.cy));
        column += item.m_nSpan;
    }
}

int CHLEColorGrid::HitTest(CPoint point) const {
    for (int i = 0; i < int(m_arrItems.GetSize()); ++i)
        if (m_arrItems[i].m_rect.PtInRect(point))
            return i;
    return -1;
}

// ---- selection ----

void CHLEColorGrid::Select(int index) {
    if (index == m_nSelected)
        return;
    CRect changed;
    if (m_nSelected >= 0)
        changed = m_arrItems[m_nSelected].m_rect;
    m_nSelected = index;
    if (index >= 0) {
        changed |= m_arrItems[index].m_rect;
        m_clrSelected = m_arrItems[index].m_clr;
    }
    if (!m_hWnd)
        return;
    changed.InflateRect(1, 1);
    InvalidateRect(changed);
    GetParent()->SendMessage(WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(), SelectionChanged), LPARAM(m_hWnd));
}

void CHLEColorGrid::SelectColor(COLORREF color) {
    for (int i = 0; i < int(m_arrItems.GetSize()); ++i)
        if (m_arrItems[i].m_clr == color)
            return Select(i);
    m_clrSelected = color;
    Select(-1);
}

void CHLEColorGrid::SelectAt(CPoint point) {
    if (const int index = HitTest(point); index >= 0)
        Select(index);
}

void CHLEColorGrid::OnLButtonDown(UINT keys, CPoint point) {
    SetFocus();
    SelectAt(point);
    CWnd::OnLButtonDown(keys, point);
}

void CHLEColorGrid::OnMouseMove(UINT keys, CPoint point) {
    if (keys & MK_LBUTTON)
        SelectAt(point);
    CWnd::OnMouseMove(keys, point);
}

void CHLEColorGrid::OnKeyDown(UINT key, UINT repeats, UINT flags) {
    const int last = int(m_arrItems.GetUpperBound());
    if (key >= VK_LEFT && key <= VK_DOWN) {
        if (m_nSelected < 0)
            Select(0);
        else if (key == VK_LEFT)
            Select(m_nSelected < 1 ? last : m_nSelected - 1);
        else if (key == VK_RIGHT)
            Select(m_nSelected == last ? 0 : m_nSelected + 1);
        else {
            const CRect& cell = m_arrItems[m_nSelected].m_rect;
            SelectAt(CPoint(cell.left, key == VK_UP ? cell.top - 2 : cell.bottom + 2));
        }
    }
    CWnd::OnKeyDown(key, repeats, flags);
}

UINT CHLEColorGrid::OnGetDlgCode() { return CWnd::OnGetDlgCode() | DLGC_WANTARROWS; }

// ---- painting ----

void CHLEColorGrid::OnPaint() {
    CPaintDC dc(this);
    for (int i = 0; i < int(m_arrItems.GetSize()); ++i)
        if (i != m_nSelected)
            DrawCell(dc, m_arrItems[i]);
    if (m_nSelected >= 0) // its frame lies on its neighbours' edges
        DrawSelectedCell(dc, m_arrItems[m_nSelected]);
}

void CHLEColorGrid::DrawCell(CDC& dc, const CItem& item) {
    CRect cell = item.m_rect;
    const COLORREF face = GetSysColor(COLOR_BTNFACE);
    dc.FillSolidRect(cell.left - 1, cell.bottom, cell.Width() + 2, 1, face);
    dc.FillSolidRect(cell.right, cell.top - 1, 1, cell.Height() + 1, face);
    dc.Draw3dRect(cell, GetSysColor(COLOR_BTNSHADOW), GetSysColor(COLOR_BTNHIGHLIGHT));
    cell.DeflateRect(1, 1);
    dc.Draw3dRect(cell, GetSysColor(COLOR_WINDOWTEXT), face);
    cell.DeflateRect(1, 1);
    dc.FillSolidRect(cell, ResolveAutoColor(item.m_clr));
}

void CHLEColorGrid::DrawSelectedCell(CDC& dc, const CItem& item) {
    CRect cell = item.m_rect;
    cell.InflateRect(0, 0, 1, 1);
    for (const int frame : {COLOR_HIGHLIGHT, COLOR_HIGHLIGHT, COLOR_WINDOW}) {
        dc.Draw3dRect(cell, GetSysColor(frame), GetSysColor(frame));
        cell.DeflateRect(1, 1);
    }
    dc.FillSolidRect(cell, ResolveAutoColor(item.m_clr));
}
