/*
 * Lays out the bars at the frame's edges that hold the view's scroll bars, and ties floating tool
 * bars to the frame they came from. The edge bars wrap scroll bars from their dialog templates,
 * resize them in OnSize and hand scroll messages to the active view. A floating frame reaches the
 * main frame through its owner, a control bar, and that bar's dock site; without them it does only
 * what its base class does.
 */
#include "editor/shell/EditorBars.h"

#include "editor/shell/EditorFrame.h"
#include "editor/shell/FrameResourceIds.h"
#include "editor/view/CommandIds.h"
#include "frame/control/RegisteredNames.h"
#include "platform/mfc/View.h"
#include "platform/user/System.h"

namespace {

constexpr int WHOLE_EDGE = 32767;

} // namespace

// ---- the bars with the scroll bars ----

CScrollBar* CEditorBar::GetScrollBar() const { return m_scrollBar.m_hWnd ? &m_scrollBar : nullptr; }

BOOL CEditorBar::CreateBar(CWnd* pParent, UINT nID, UINT nStyle, UINT nScrollBarID) {
    if (!CDialogBar::Create(pParent, nID, nStyle, nID))
        return FALSE;
    m_scrollBar.SubclassDlgItem(nScrollBarID, this);
    return TRUE;
}

BOOL CEditorBar::PreCreateWindow(CREATESTRUCT& cs) {
    // CalcFixedLayout asks for exactly the thickness of a scroll bar, which leaves no room for a
    // border. It is removed from the window style and from the bar's own style.
    cs.style &= ~LONG(WS_BORDER);
    m_dwStyle &= ~CBRS_BORDER_ANY;
    return CDialogBar::PreCreateWindow(cs);
}

// Moving from the bar onto one of its buttons must not clear that button's prompt.
BOOL CEditorBar::SetStatusText(int nHit) {
    if (nHit == -1) {
        // For -1 the control under the cursor is looked up, and its id is passed on instead. If
        // there is none, -1 remains and the prompt is cleared.
        CPoint point;
        ::GetCursorPos(&point);
        ScreenToClient(&point);
        nHit = int(OnToolHitTest(point, nullptr));
    }
    return CDialogBar::SetStatusText(nHit);
}

LRESULT CEditorBar::WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) {
    // The view gets the message with its parameters unchanged, including the scroll bar's handle
    // in lParam. Without an active view the bar handles it itself.
    if (nMessage == WM_HSCROLL || nMessage == WM_VSCROLL)
        if (const CFrameWnd* pFrame = GetParentFrame(); pFrame && pFrame->GetActiveView())
            return pFrame->GetActiveView()->SendMessage(nMessage, wParam, lParam);
    return CDialogBar::WindowProc(nMessage, wParam, lParam);
}

BEGIN_MESSAGE_MAP(CEditorHorzBar, CEditorBar)
ON_WM_SIZE()
END_MESSAGE_MAP()

BOOL CEditorHorzBar::Create(CWnd* pParent) {
    if (!CreateBar(pParent, IDW_TEC_HORZBAR, CBRS_BOTTOM | CBRS_FLYBY | CBRS_TOOLTIPS, IDC_HORZ_SCROLL))
        return FALSE;
    // The index is added to both the first command id and the first bitmap id, so both series must
    // be consecutive and in the same order.
    for (UINT nFormat = 0; nFormat < std::size(m_buttons); ++nFormat) {
        if (!m_buttons[nFormat].SubclassDlgItem(ID_TEC_VIEW_PLAINTEXT + nFormat, this)) {
            // A bar with a missing button isn't kept: the window is destroyed before the failure
            // is returned.
            DestroyWindow();
            return FALSE;
        }
        m_buttons[nFormat].SetBitmap(IDB_VIEW_FORMATS + nFormat);
    }
    return TRUE;
}

// The length is more than a frame offers, and the frame's layout cuts it down to the space there
// is.
CSize CEditorHorzBar::CalcFixedLayout(BOOL, BOOL) { return {WHOLE_EDGE, ::GetSystemMetrics(SM_CYHSCROLL)}; }

// The corner under the vertical scroll bar stays free.
void CEditorHorzBar::OnSize(UINT nType, int cx, int cy) {
    CEditorBar::OnSize(nType, cx, cy);
    int x = 0;
    // This is the order from left to right; x gathers the widths. With a bar 500 wide, three
    // buttons of 20 and a vertical scroll bar of 17, the scroll bar starts at 60 and gets 500 - 17
    // - 60 = 423. In a narrow window the width stops at 0.
    for (const int nID : {ID_TEC_VIEW_FACSIVIEW, ID_TEC_VIEW_FORMATTEDTEXT, ID_TEC_VIEW_PLAINTEXT})
        if (CWnd* pButton = GetDlgItem(nID)) {
            CRect rect;
            pButton->GetWindowRect(rect);
            pButton->MoveWindow(x, 0, rect.Width(), cy);
            x += rect.Width();
        }
    if (CScrollBar* pScrollBar = GetScrollBar())
        pScrollBar->MoveWindow(x, 0, std::max(cx - ::GetSystemMetrics(SM_CXVSCROLL) - x, 0), cy);
    Invalidate(); // a scroll bar whose drawing is turned off doesn't clear the place that it leaves
}

BEGIN_MESSAGE_MAP(CEditorVertBar, CEditorBar)
ON_WM_SIZE()
END_MESSAGE_MAP()

BOOL CEditorVertBar::Create(CWnd* pParent) {
    return CreateBar(pParent, IDW_TEC_VERTBAR, CBRS_RIGHT, IDC_VERT_SCROLL);
}

CSize CEditorVertBar::CalcFixedLayout(BOOL, BOOL) { return {::GetSystemMetrics(SM_CXVSCROLL), WHOLE_EDGE}; }

void CEditorVertBar::OnSize(UINT nType, int cx, int cy) {
    CEditorBar::OnSize(nType, cx, cy);
    if (CScrollBar* pScrollBar = GetScrollBar())
        pScrollBar->MoveWindow(0, 0, cx, cy);
}

// ---- the host's tool bars ----

IMPLEMENT_DYNAMIC(CTECToolbar, CTearOffToolBar)

BEGIN_MESSAGE_MAP(CTECToolbar, CTearOffToolBar)
ON_MESSAGE(WM_HELPHITTEST, &CTECToolbar::OnHelpHitTest)
END_MESSAGE_MAP()

IMPLEMENT_DYNCREATE(CEditorMiniDockFrameWnd, CTearOffMiniDockFrameWnd)

BEGIN_MESSAGE_MAP(CEditorMiniDockFrameWnd, CGroupMiniDockFrameWnd)
ON_WM_CLOSE()
ON_WM_DESTROY()
END_MESSAGE_MAP()

void CEditorMiniDockFrameWnd::RecalcLayout(BOOL bNotify) {
    CGroupMiniDockFrameWnd::RecalcLayout(bNotify);
    // The update is sent at once instead of waiting for idle time. FALSE means that buttons
    // without a handler aren't disabled for that reason.
    if (const auto* pBar = DYNAMIC_DOWNCAST(CControlBar, GetOwner()); pBar && pBar->m_pDockSite)
        pBar->m_pDockSite->SendMessage(WM_IDLEUPDATECMDUI, FALSE);
}

// The command that shows the bar must not stay checked.
void CEditorMiniDockFrameWnd::OnClose() {
    CGroupMiniDockFrameWnd::OnClose();
    // Posted after the base class has closed the frame, so the view updates its commands when the
    // bar's new state is in place.
    if (const auto* pBar = DYNAMIC_DOWNCAST(CControlBar, GetOwner()); pBar && pBar->m_pDockSite)
        if (CView* const pView = pBar->m_pDockSite->GetActiveView())
            pView->PostMessage(MSG_UPDATECMDUI);
}

// It is empty when its bars have only gone elsewhere.
void CEditorMiniDockFrameWnd::OnDestroy() {
    const auto* pBar = DYNAMIC_DOWNCAST(CControlBar, GetOwner());
    // The frame's callback runs before the base class handles the destruction, and only if bars
    // are still docked here. It is called through a local copy, which lasts even if the call
    // changes the member.
    if (const auto* pFrame = pBar ? DYNAMIC_DOWNCAST(CEditorFrame, pBar->m_pDockSite) : nullptr;
        pFrame && m_wndDockBar.GetDockedCount() > 0)
        if (const auto beforeBarsEnd = pFrame->m_beforeBarsEnd)
            beforeBarsEnd();
    CGroupMiniDockFrameWnd::OnDestroy();
}
