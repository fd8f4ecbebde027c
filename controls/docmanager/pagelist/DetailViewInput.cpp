// Mouse, keyboard, focus and help. A handler that doesn't call its base keeps the message from the list
// control.
#include "controls/docmanager/pagelist/DetailView.h"

#include "controls/docmanager/pagelist/ResourceIds.h"
#include "frame/control/ScopedValue.h"
#include "platform/mfc/App.h"
#include "toolkit/support/NotifyHandler.h"

namespace {

constexpr LogChannel traceChannel = LogChannel::DocumentManager;
constexpr LRESULT helpContext = 0x10802;
constexpr int helpTopic = 1400;

bool IsDown(int nKey) { return GetKeyState(nKey) < 0; }

} // namespace

// ---- mouse ------------------------------------------------------------------------------------------------

void CDetailView::OnLButtonDown(UINT nFlags, CPoint point) {
    TRACE_MESSAGE(Detail, "DetailView.OnLButtonDown.");
    m_pEditNote->Close();
    const int nItem = m_hWnd ? HitTest(point) : -1;
    if (nItem < 0) {
        TRACE_MESSAGE(Info, "DetailView.OnLButtonDown: not an item!");
        if (m_hWnd)
            SetFocus();
        return;
    }
    CPoint onScreen = point;
    ClientToScreen(&onScreen);
    if (m_pTitleTip->IsSecondClick(onScreen)) {
        SendMessage(WM_LBUTTONDBLCLK, nFlags, MAKELPARAM(point.x, point.y));
        return;
    }
    m_pQvPageOnLBDown = CSmrtPage(m_pQvIDocument, nItem).GetPage();
    if (!IsPageRow(nItem)) {
        TRACE_MESSAGE(Info, "DetailView.OnLButtonDown: not a normal item!");
        return;
    }
    if (OpenNoteEditor(nItem, point))
        return;
    {
        const CScopedValue collecting(m_bCollectMode, true);
        CListCtrl::OnLButtonDown(nFlags, point); // returns when the button is up again, or after a drag
    }
    ApplyCollectedSelection();
}

// A press on the Note cell of the row that is selected and focused already.
bool CDetailView::OpenNoteEditor(int nItem, CPoint point) {
    constexpr UINT current = LVIS_SELECTED | LVIS_FOCUSED;
    LVHITTESTINFO hit{.pt = point};
    SubItemHitTest(&hit);
    const CDetailColumn* const pColumn = GetDMLVColumn(hit.iSubItem);
    return pColumn && pColumn->id == DMLV_CNOTE && GetItemState(nItem, current) == current &&
           m_pEditNote->Show(m_pQvIDocument, nItem, RevealCell(nItem, hit.iSubItem));
}

// Scrolls sideways where the cell is cut off, or the user would type unseen. Of a cell that is wider than the
// list, the beginning stays in sight: one step goes as far as a row is high.
CRect CDetailView::RevealCell(int nItem, int nSubItem) {
    CRect cell, client;
    GetClientRect(&client);
    for (;;) {
        GetSubItemRect(nItem, nSubItem, LVIR_BOUNDS, cell);
        const int nPosition = GetScrollPos(SB_HORZ);
        if (cell.left < 0)
            SendMessage(WM_HSCROLL, SB_LINELEFT);
        else if (cell.right > client.right && cell.left >= cell.Height())
            SendMessage(WM_HSCROLL, SB_LINERIGHT);
        if (GetScrollPos(SB_HORZ) == nPosition)
            return cell;
    }
}

void CDetailView::OnLButtonUp(UINT nFlags, CPoint point) {
    TRACE_MESSAGE(Detail, "DetailView.OnLButtonUp.");
    m_pQvPageOnLBDown.Release();
    CListCtrl::OnLButtonUp(nFlags, point);
}

void CDetailView::OnLButtonDblClk(UINT nFlags, CPoint point) {
    TRACE_MESSAGE(Detail, "DetailView.OnLButtonDblClk.");
    if (!m_pQvIDocument) {
        TRACE_MESSAGE(Error, "DetailView.OnLButtonDblClk: HM::IDocument object is empty!");
        return;
    }
    const int nItem = HitTest(point);
    if (!IsPageRow(nItem))
        return;
    PostMessage(WM_SETVIEWINGPAGE, WPARAM(nItem));
    GotoPage(nItem + 1);
    CListCtrl::OnLButtonDblClk(nFlags, point);
}

void CDetailView::OnRButtonDown(UINT nFlags, CPoint point) {
    TRACE_MESSAGE(Detail, "DetailView.OnRButtonDown.");
    m_pEditNote->Close();
    if (!m_hWnd)
        return;
    if (IsPageRow(HitTest(point)))
        return CListCtrl::OnRButtonDown(nFlags, point);
    TRACE_MESSAGE(Info, "DetailView.OnRButtonDown: not an item!");
    SetFocus();
}

// The left half of a row's icon leads to the page when it is clicked; the right half shows its picture.
void CDetailView::OnClick(NMHDR* pNMHDR, LRESULT* pResult) {
    TRACE_MESSAGE(Detail, "DetailView.OnClick.");
    *pResult = 0;
    if (!m_pQvIDocument) {
        TRACE_MESSAGE(Error, "DetailView.OnClick: HM::IDocument object is empty!");
        return;
    }
    const int nItem = GetFocusedItem();
    CRect icon;
    if (!IsPageRow(nItem) || !GetItemRect(nItem, &icon, LVIR_ICON))
        return;
    icon.right = icon.CenterPoint().x;
    CPoint cursor;
    GetCursorPos(&cursor);
    ScreenToClient(&cursor);
    if (icon.PtInRect(cursor))
        GotoPage(nItem + 1);
}

void CDetailView::OnMouseMove(UINT nFlags, CPoint point) {
    if (!m_bEnableTooltips)
        return;
    CListCtrl::OnMouseMove(nFlags, point);
    const int nItem = nFlags == 0 ? HitTest(point) : -1;
    CRect icon;
    if (!IsPageRow(nItem) || !GetItemRect(nItem, &icon, LVIR_ICON))
        return;
    ++icon.right;
    icon.left += icon.Width() / 2;
    if (icon.PtInRect(point))
        m_pTitleTip->ShowImage(m_pQvIDocument, icon, nItem);
}

// Note editor and picture would stay behind while their row moves.
LRESULT CDetailView::OnScroll(WPARAM wParam, LPARAM lParam) {
    m_pTitleTip->Hide();
    m_pEditNote->Close();
    return m_hWnd ? Default() : 0;
}

// ---- keyboard and focus -----------------------------------------------------------------------------------

void CDetailView::OnKeyDown(UINT nChar, UINT nRepCnt, UINT nFlags) {
    TRACE_MESSAGE(Detail, "DetailView.OnKeyDown.");
    m_pTitleTip->Hide();
    if (m_bInSelChange)
        return;
    if (!m_pQvIDocument) {
        TRACE_MESSAGE(Error, "DetailView.OnKeyDown: HM::IDocument is empty!");
        return CListCtrl::OnKeyDown(nChar, nRepCnt, nFlags);
    }
    if (m_pEditNote->IsOpen()) {
        m_pEditNote->SendMessage(WM_KEYDOWN, nChar, MAKELPARAM(nRepCnt, nFlags));
        return;
    }
    const bool bCtrl = IsDown(VK_CONTROL), bPlain = !bCtrl && !IsDown(VK_SHIFT) && !IsDown(VK_MENU);
    switch (nChar) {
    case VK_DELETE:
        if (bPlain)
            ClearByKey(ID_DMC_CLEAR);
        return;
    case VK_F2:
        if (bPlain)
            SendMessage(WM_COMMAND, ID_DMC_EDITNOTE);
        return;
    case 'C':
        if (bCtrl)
            SendMessage(WM_COMMAND, ID_DMC_COPY);
        return;
    case 'X':
        if (bCtrl && IsEnableCommand(ID_DMC_COPY))
            DoCopyOrCut(RUN_SELECTED, FALSE);
        return;
    case 'V':
        if (bCtrl)
            SendMessage(WM_COMMAND, ID_DMC_PASTE);
        return;
    case VK_RETURN:
        if (const int nFirst = GetFirstSelectedPageIndex(); nFirst >= 0 && !IsInputBlocked())
            HM::IP<HM::IDocument>(m_pQvIDocument)->SetActivePageNum(nFirst, 0);
    }
    if (m_hWnd)
        CListCtrl::OnKeyDown(nChar, nRepCnt, nFlags);
}

// Shows the row below the focused one too, but never pulls the rows away from under a press.
void CDetailView::OnSetFocus(CWnd* pOldWnd) {
    TRACE_MESSAGE(Detail, "DetailView.OnSetFocus.");
    CListCtrl::OnSetFocus(pOldWnd);
    if (const int nFocused = GetFocusedItem(); nFocused > 0 && !IsDown(VK_LBUTTON) && !IsDown(VK_RBUTTON))
        EnsureVisible(nFocused + 1, FALSE);
}

// ---- going to a page --------------------------------------------------------------------------------------

void CDetailView::OnDoubleClick(NMHDR* pNMHDR, LRESULT* pResult) {
    TRACE_MESSAGE(Detail, "DetailView.OnDoubleClick.");
    OnReturn(pNMHDR, pResult);
}

void CDetailView::OnReturn(NMHDR* pNMHDR, LRESULT* pResult) {
    TRACE_MESSAGE(Detail, "DetailView.OnReturn.");
    *pResult = 0;
    if (!m_pQvIDocument)
        TRACE_MESSAGE(Error, "DetailView.OnReturn: HM::IDocument object is empty!");
    else if (const int nFocused = GetFocusedItem(); IsPageRow(nFocused))
        GotoPage(nFocused + 1);
}

// The host decides what it shows. Where it has no application object, its main window is the one that the
// list belongs to.
void CDetailView::GotoPage(int nPageNum) {
    TRACE_MESSAGE(Detail, "DetailView.GotoPage: <nPageNum = ", nPageNum, ">");
    const CWnd* const pMainWnd = AfxGetMainWnd();
    ::PostMessageW(pMainWnd ? pMainWnd->m_hWnd : ::GetAncestor(m_hWnd, GA_ROOTOWNER), WM_SETVIEWINGPAGE,
                   WPARAM(nPageNum - 1), 0);
}

LRESULT CDetailView::OnSetViewingPage(WPARAM nViewingPage, LPARAM bForce) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_MESSAGE(Detail, "DetailView.OnSetViewingPage.");
    return IsInputBlocked() || !SetViewingPage(int(nViewingPage), bForce != 0);
}

// ---- help -------------------------------------------------------------------------------------------------

LRESULT CDetailView::OnHelpHitTest(WPARAM wParam, LPARAM lParam) { return helpContext; }

BOOL CDetailView::OnHelpInfo(HELPINFO* pHelpInfo) {
    TRACE_MESSAGE(Detail, "DetailView.OnHelpInfo.");
    if (IsDown(VK_F1) && !IsDown(VK_SHIFT))
        CNotifyHandler::GetInstance().Notify(NOTIFY_HELP, HELPCODE_PAGELIST, m_hWnd, HH_HELP_CONTEXT,
                                             helpTopic);
    return TRUE;
}
