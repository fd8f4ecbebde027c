/*
 * Creates a tool bar, sizes the mini frame to fit it and passes its commands on to the bar's
 * owner.
 */
#include "editor/shell/verifier/PopupToolsFrame.h"

#include "editor/shell/EditorFrame.h"
#include "editor/shell/FrameResourceIds.h"
#include "platform/mfc/App.h"

BEGIN_MESSAGE_MAP(CPopupToolsFrame, CMiniFrameWnd)
ON_WM_CREATE()
ON_WM_MOUSEACTIVATE()
END_MESSAGE_MAP()

int CPopupToolsFrame::OnCreate(LPCREATESTRUCT pCreate) {
    const DWORD dwStyle = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN | CBRS_ALIGN_TOP | CBRS_FLYBY |
                          (GetEditorToolBarStyle().bToolTips ? CBRS_TOOLTIPS : 0);
    if (CMiniFrameWnd::OnCreate(pCreate) == -1 ||
        !m_wndToolBar.CreateEx(this, TBSTYLE_FLAT, dwStyle, CRect(), IDR_VERIFIER_TOOLS))
        return -1;
    m_wndToolBar.LoadToolBar(AfxGetResourceHandle(), IDR_VERIFIER_TOOLS, IDB_VERIFIER_TOOLS,
                             IDB_VERIFIER_TOOLS);

    CRect window, client;
    GetWindowRect(window);
    GetClientRect(client);
    // The difference of window and client is the frame's border: a bar of 120 by 26 in a window of
    // 200 by 40 with a client of 194 by 34 needs 126 by 32.
    const CSize size = m_wndToolBar.CalcFixedLayout(FALSE, TRUE) + window.Size() - client.Size();
    SetWindowPos(nullptr, 0, 0, size.cx, size.cy, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    RecalcLayout();
    return 0;
}

// To the editor's frame, which owns the tool bar. Posted, since most of the commands close this window.
BOOL CPopupToolsFrame::OnCommand(WPARAM wParam, LPARAM) {
    const CWnd* pOwner = m_wndToolBar.GetOwner();
    // While the owner is still this frame nothing is posted, as the command would come straight
    // back. LOWORD keeps only the command's number.
    return pOwner && pOwner != this && pOwner->PostMessage(WM_COMMAND, LOWORD(wParam));
}
