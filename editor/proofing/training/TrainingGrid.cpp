/*
 * Lays out the learned shapes as lines of cells and lets mouse and keyboard select, mark and
 * retype them. LoadItems fills and sorts m_arrItems, and Calculate splits it into m_arrLines,
 * which hold index ranges into it. The cells' rectangles count from the top of the whole content,
 * so painting, hit tests and popups must shift them by GetScrollOffset. Edits change the items and
 * are reported to the parent; UnloadItems hands them on or drops them.
 */
#include "editor/proofing/training/TrainingGrid.h"

#include "editor/proofing/training/TrainingInplaceEdit.h"
#include "frame/control/Platform.h"
#include "frame/control/ScopedValue.h"
#include "frame/control/TraceScope.h"
#include "platform/user/Keyboard.h"
#include "platform/user/System.h"

#include <algorithm>

constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

constexpr SIZE LARGEST_CELL{50, 80}, GAP{15, 10}; // on a screen of 96 dpi
constexpr UINT LAST_MAIN_BLOCK_SCANCODE = 0x35;   // letters, digits and punctuation

void Frame(CDC* pDC, CRect rect, int nDistance, COLORREF color) {
    rect.InflateRect(nDistance, nDistance);
    pDC->Draw3dRect(rect, color, color);
}

// Empty unless the key gives exactly one character that can be seen: Ctrl+C gives U+0003.
CString GetTypedText(UINT nChar, UINT nScanCode) {
    // The keyboard state brings Shift and the like into the translation. A dead key makes
    // ToUnicode return a negative count, so it gives an empty string too.
    BYTE keys[256] = {};
    WCHAR character = 0;
    GetKeyboardState(keys);
    const bool bTyped = ToUnicode(nChar, nScanCode, keys, &character, 1, 0) == 1 && character >= u' ';
    return bTyped ? CString(character) : CString();
}

} // namespace

BEGIN_MESSAGE_MAP(CTrainingGrid, CWnd)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_VSCROLL()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_KEYDOWN()
ON_WM_SETFOCUS()
ON_WM_KILLFOCUS()
ON_WM_GETDLGCODE()
END_MESSAGE_MAP()

CTrainingGrid::CTrainingGrid() = default;

CTrainingGrid::~CTrainingGrid() = default;

BOOL CTrainingGrid::Create(CWnd* pParent, DWORD dwStyle, DWORD dwExStyle, const RECT& rect, UINT nID) {
    // Without CS_DBLCLKS the window would get no double clicks, which open the popup. The class
    // has no background brush, so OnEraseBkgnd must fill the window.
    return CreateEx(dwExStyle, AfxRegisterWndClass(CS_DBLCLKS, LoadCursor(nullptr, IDC_ARROW)), nullptr,
                    dwStyle, rect, pParent, nID);
}

// ---- items ----

BOOL CTrainingGrid::LoadItems() {
    // Loading again drops earlier edits without applying them.
    UnloadItems(FALSE);
    for (HART hART = LearnEnumTrainedLetters(0); hART; hART = LearnEnumTrainedLetters(hART))
        m_arrItems.emplace_back(hART);
    if (m_arrItems.empty())
        return FALSE;
    // Being stable, the sort keeps shapes with equal text in the order of the enumeration.
    std::ranges::stable_sort(m_arrItems, [](const CTrainingItem& one, const CTrainingItem& other) {
        return one.m_strText.Compare(other.m_strText) < 0;
    });
    // The lines must exist before the selection is set, because GetIndexFromItem searches them.
    Calculate();
    m_ptSel = GetIndexFromItem(&m_arrItems.front());
    return TRUE;
}

void CTrainingGrid::UnloadItems(BOOL bApply) {
    if (bApply)
        std::ranges::for_each(m_arrItems, &CTrainingItem::Apply);
    m_arrItems.clear();
    m_arrLines.clear();
    m_nFirstLine = m_nLastLine = 0;
    m_ptSel = {-1, -1};
}

// Gives 0 for a line out of range, so GetItemFromIndex turns the index (-1, -1) of an empty
// selection into null without touching the arrays.
int CTrainingGrid::GetItemCount(int nLine) const {
    if (nLine < 0 || nLine >= GetLineCount())
        return 0;
    return m_arrLines[size_t(nLine)].nEnd - m_arrLines[size_t(nLine)].nFirst;
}

CTrainingItem* CTrainingGrid::GetItemFromIndex(CPoint index) {
    if (index.x < 0 || index.x >= GetItemCount(index.y))
        return nullptr;
    return &m_arrItems[size_t(m_arrLines[size_t(index.y)].nFirst + index.x)];
}

CPoint CTrainingGrid::GetIndexFromItem(const CTrainingItem* pItem) const {
    const int nItem = int(pItem - m_arrItems.data());
    const auto line = std::ranges::upper_bound(m_arrLines, nItem, {}, &Line::nEnd);
    return line == m_arrLines.end() ? CPoint(-1, -1)
                                    : CPoint(nItem - line->nFirst, int(line - m_arrLines.begin()));
}

// ---- layout and scrolling ----

void CTrainingGrid::Calculate() {
    CClientDC dc(this);
    ShowScrollBar(SB_VERT, FALSE); // the gap at the right edge leaves room for it
    CRect rcClient;
    GetClientRect(rcClient);
    m_arrLines.clear();
    const CSize largest(ground::onThisScreen(LARGEST_CELL)), gap(ground::onThisScreen(GAP));
    for (int i = 0, x = 0; CTrainingItem & item : m_arrItems) {
        item.Calculate(&dc, largest.cx, largest.cy);
        // The first cell opens a line, and so does one that would cross the right gap; a line
        // therefore has at least one cell, however wide. With a client width of 320, a gap of 15
        // and cells 50 wide, the fourth ends at 245 and fits into 290, but the fifth would end at
        // 310.
        if (m_arrLines.empty() || x + item.m_rcItem.Width() > rcClient.Width() - 2 * gap.cx) {
            m_arrLines.push_back({i, i, 0});
            x = 0;
        }
        Line& line = m_arrLines.back();
        line.nEnd = ++i;
        line.nHeight = std::max(line.nHeight, item.m_rcItem.Height() + gap.cy);
        x += item.m_rcItem.Width() + gap.cx;
    }

    int yBottom = 0; // the cells of a line stand on it
    for (const Line& line : m_arrLines) {
        yBottom += line.nHeight;
        for (int i = line.nFirst, x = gap.cx; i < line.nEnd; ++i) {
            CTrainingItem& item = m_arrItems[size_t(i)];
            // Cells of unequal height share their bottom edge. The gap in nHeight thus lies above
            // the tallest cell of the line.
            item.SetItemPosition({x, yBottom - item.m_rcItem.Height()});
            x = item.m_rcItem.right + gap.cx;
        }
    }

    // Each layout scrolls back to the top, so a caller that wants a certain cell in sight has to
    // scroll to it afterwards.
    m_nFirstLine = m_nLastLine = 0;
    if (yBottom + gap.cy <= rcClient.Height())
        return;
    // At least 1, because the lines alone may fit when the gap below them does not. Two lines of
    // 95 in a height of 195 give 0 here, yet need 200 with a gap of 10.
    m_nLastLine = std::max(GetFirstLineShowing(GetLineCount() - 1), 1);
    ShowScrollBar(SB_VERT, TRUE);
    SetScrollRange(SB_VERT, 0, m_nLastLine);
    SetScrollPos(SB_VERT, 0);
}

// The scroll position at which `nLine` is the last line that fits.
int CTrainingGrid::GetFirstLineShowing(int nLine) const {
    CRect rcClient;
    GetClientRect(rcClient);
    for (int k = nLine, nSum = 0; k >= 0; --k)
        if ((nSum += m_arrLines[size_t(k)].nHeight) > rcClient.Height())
            return k + 1;
    return 0;
}

// The extra pixel hides the frames of the line above.
int CTrainingGrid::GetScrollOffset() const {
    int nOffset = m_nFirstLine > 0 ? 1 : 0;
    for (int k = 0; k < std::min(m_nFirstLine, GetLineCount()); ++k)
        nOffset += m_arrLines[size_t(k)].nHeight;
    return nOffset;
}

// Moves the origin so that cells can be drawn at their content coordinates. Any DC that draws
// cells or the selection needs this first.
void CTrainingGrid::OnPrepareDC(CDC* pDC) const { pDC->SetWindowOrg(0, GetScrollOffset()); }

BOOL CTrainingGrid::HitTest(CPoint pt, CPoint* pIndex) const {
    // The mouse gives window coordinates; adding the offset is the reverse of what OnPrepareDC
    // does.
    pt.y += GetScrollOffset();
    const auto hit = std::ranges::find_if(
        m_arrItems, [&](const CTrainingItem& item) { return item.m_rcItem.PtInRect(pt); });
    if (hit != m_arrItems.end())
        *pIndex = GetIndexFromItem(&*hit);
    return hit != m_arrItems.end();
}

void CTrainingGrid::ScrollTo(int nLine) {
    nLine = std::clamp(nLine, 0, m_nLastLine);
    if (std::exchange(m_nFirstLine, nLine) == nLine)
        return;
    SetScrollPos(SB_VERT, nLine);
    Invalidate();
}

// A line above the first one shown becomes the first, a lower one the last that fits. A result of
// 0 means that everything down to `nLine` fits from the top, so nothing has to move.
void CTrainingGrid::EnsureVisible(int nLine) {
    if (nLine <= m_nFirstLine)
        ScrollTo(nLine);
    else if (const int nFirst = GetFirstLineShowing(nLine))
        ScrollTo(nFirst);
}

void CTrainingGrid::OnVScroll(UINT nSBCode, UINT nPos, CScrollBar*) {
    if (nSBCode == SB_LINEUP || nSBCode == SB_PAGEUP)
        ScrollTo(m_nFirstLine - 1);
    else if (nSBCode == SB_LINEDOWN || nSBCode == SB_PAGEDOWN)
        ScrollTo(m_nFirstLine + 1);
    else if (nSBCode == SB_THUMBPOSITION || nSBCode == SB_THUMBTRACK)
        ScrollTo(int(nPos));
}

// ---- painting ----

BOOL CTrainingGrid::OnEraseBkgnd(CDC* pDC) {
    CRect rcClient;
    GetClientRect(rcClient);
    pDC->FillSolidRect(rcClient, GetSysColor(COLOR_BTNHIGHLIGHT));
    return TRUE;
}

void CTrainingGrid::OnPaint() {
    CPaintDC dc(this);
    OnPrepareDC(&dc);
    for (const CTrainingItem& item : m_arrItems) {
        CRect rcFramed = item.m_rcItem;
        // The frame lies one pixel outside the cell, so the visibility test must include it. The
        // selection is drawn after all cells, at distances of 2, 3 and 5 pixels.
        rcFramed.InflateRect(1, 1);
        if (!dc.RectVisible(rcFramed))
            continue;
        Frame(&dc, rcFramed, 0, GetSysColor(COLOR_WINDOWTEXT));
        item.Draw(&dc);
    }
    DrawSelection(&dc, FALSE);
}

void CTrainingGrid::DrawSelection(CDC* pDC, BOOL bErase) {
    const CTrainingItem* const pItem = GetItemFromIndex(m_ptSel);
    if (!pItem)
        return;
    for (const int nDistance : {2, 3})
        Frame(pDC, pItem->m_rcItem, nDistance, GetSysColor(bErase ? COLOR_WINDOW : COLOR_HIGHLIGHT));
    CRect rcFocus = pItem->m_rcItem;
    rcFocus.InflateRect(5, 5);
    Frame(pDC, rcFocus, 0, GetSysColor(COLOR_WINDOW)); // a second focus rectangle would undo the first
    // The ring was just wiped, so leaving here is enough to remove it. That lets OnSetFocus and
    // OnKillFocus make the same call.
    if (bErase || GetFocus() != this)
        return;
    pDC->SetBkColor(GetSysColor(COLOR_WINDOW));
    pDC->SetTextColor(GetSysColor(COLOR_WINDOWTEXT));
    pDC->DrawFocusRect(rcFocus);
}

void CTrainingGrid::RefreshSelection(BOOL bErase) {
    CClientDC dc(this);
    OnPrepareDC(&dc);
    DrawSelection(&dc, bErase);
}

void CTrainingGrid::OnSetFocus(CWnd* pOldWnd) {
    CWnd::OnSetFocus(pOldWnd);
    RefreshSelection();
}

void CTrainingGrid::OnKillFocus(CWnd* pNewWnd) {
    CWnd::OnKillFocus(pNewWnd);
    RefreshSelection();
}

// ---- mouse and keyboard ----

void CTrainingGrid::SelectItem(CPoint index, BOOL bForce) {
    if (!bForce && index == m_ptSel)
        return;
    // The old marks must go before m_ptSel and the scroll position change, as both decide where
    // they are drawn.
    RefreshSelection(TRUE);
    m_ptSel = index;
    EnsureVisible(index.y);
    RefreshSelection();
}

CTrainingItem* CTrainingGrid::SelectAt(CPoint pt) {
    // A click beside the cells still takes the focus but leaves the selection alone. The null that
    // it returns is refused by EditItem.
    SetFocus();
    CPoint index;
    if (!HitTest(pt, &index))
        return nullptr;
    SelectItem(index, FALSE);
    return GetItemFromIndex(index);
}

void CTrainingGrid::OnLButtonDown(UINT, CPoint pt) { SelectAt(pt); }

void CTrainingGrid::OnLButtonDblClk(UINT, CPoint pt) { EditItem(SelectAt(pt), nullptr); }

UINT CTrainingGrid::OnGetDlgCode() {
    // Normally Tab, Enter and Esc are left to the dialog; while the popup is open all keys are
    // claimed.
    return m_bEditing ? DLGC_WANTALLKEYS : DLGC_WANTARROWS | DLGC_WANTCHARS;
}

CPoint CTrainingGrid::GetNeighbour(CPoint index, UINT nKey) const {
    if (nKey == VK_LEFT || nKey == VK_RIGHT) {
        const int nItem = m_arrLines[size_t(index.y)].nFirst + index.x + (nKey == VK_LEFT ? -1 : 1);
        return GetIndexFromItem(&m_arrItems[size_t(std::clamp(nItem, 0, int(m_arrItems.size()) - 1))]);
    }
    const int nLine = std::clamp(index.y + (nKey == VK_UP ? -1 : 1), 0, GetLineCount() - 1);
    return {std::min(index.x, GetItemCount(nLine) - 1), nLine};
}

void CTrainingGrid::OnKeyDown(UINT nChar, UINT nRepCnt, UINT nFlags) {
    CTrainingItem* const pItem = GetItemFromIndex(m_ptSel);
    if (!pItem)
        return;
    const UINT nScanCode = nFlags & 0xFF;
    if (nChar == VK_LEFT || nChar == VK_RIGHT || nChar == VK_UP || nChar == VK_DOWN) {
        SelectItem(GetNeighbour(m_ptSel, nChar), FALSE);
    } else if (nChar == VK_DELETE) {
        // A second Delete takes the mark back; the parent is told both times.
        pItem->m_bDeleted = !pItem->m_bDeleted;
        InvalidateRect(pItem->m_rcItem - CSize(0, GetScrollOffset()));
        SendNotifyToParent(TGN_ITEMCHANGED);
    } else if (nChar == VK_SPACE) {
        EditItem(pItem, nullptr);
    } else if (nChar >= '0' && nScanCode <= LAST_MAIN_BLOCK_SCANCODE) {
        const CString strTyped = GetTypedText(nChar, nScanCode);
        EditItem(pItem, strTyped.IsEmpty() ? nullptr : strTyped.GetString());
    } else {
        CWnd::OnKeyDown(nChar, nRepCnt, nFlags); // F1 asks for help
    }
}

// The popup starts with `pszInitial`, or else with the item's text.
BOOL CTrainingGrid::EditItem(CTrainingItem* pItem, LPCWSTR pszInitial) {
    TRACE_CHECK(!m_bEditing);
    if (!pItem || m_bEditing)
        return FALSE;
    CPoint place(pItem->m_rcItem.left, pItem->m_rcItem.bottom - GetScrollOffset());
    ClientToScreen(&place);
    LLEString strText = pszInitial ? LLEString(pszInitial) : pItem->m_strText;
    {
        const CScopedValue editing(m_bEditing, true);
        // The window or the items may go away while the popup is open, and `pItem` would then
        // dangle. It is used again only after these checks.
        if (!CTrainingInplaceEdit().DoEdit(&strText, place, this) || !m_hWnd || m_arrItems.empty())
            return FALSE;
    }
    if (strText == pItem->m_strText)
        return TRUE;
    pItem->m_strText = strText;
    pItem->m_bChanged = true;
    // The new text may change the cell's size and so the line breaks. The items are not sorted
    // again, which keeps `pItem` valid for the selection below.
    Calculate();
    Invalidate();
    SelectItem(GetIndexFromItem(pItem), TRUE);
    SendNotifyToParent(TGN_ITEMCHANGED);
    return TRUE;
}

void CTrainingGrid::SendNotifyToParent(UINT nCode) {
    // The header lives on the stack, so it has to be sent and not posted.
    NMHDR header{m_hWnd, UINT_PTR(GetDlgCtrlID()), nCode};
    GetParent()->SendMessage(WM_NOTIFY, header.idFrom, reinterpret_cast<LPARAM>(&header));
}
