/*
 * Shows how far work on the window's own thread has come; the caller reads m_bCancelled between
 * its reports to learn of a click on Cancel.
 */
#include "editor/shell/ProgressDlg.h"

#include "editor/shell/EditorViewIds.h"
#include "frame/text/HLEGlobals.h"

CProgressDlg::CProgressDlg(CWnd* pParent) : CDialog(IDD_PROGRESS, pParent) {}

BOOL CProgressDlg::Create(BOOL bCanCancel, CWnd* pParent) {
    // Set first, because OnInitDialog runs inside CDialog::Create and reads it.
    m_bCanCancel = bCanCancel;
    return CDialog::Create(IDD_PROGRESS, pParent);
}

void CProgressDlg::DoDataExchange(CDataExchange* pDX) {
    DDX_Control(pDX, IDC_PROGRESS_BAR, m_ctlProgress);
    DDX_Text(pDX, IDC_PROGRESS_TEXT, m_strText);
}

BOOL CProgressDlg::OnInitDialog() {
    CDialog::OnInitDialog();
    if (!m_bCanCancel)
        GetDlgItem(IDCANCEL)->ShowWindow(SW_HIDE);
    m_ctlProgress.SetRange(0, 100);
    m_ctlProgress.SetPos(0);
    CenterWindow();
    return TRUE;
}

void CProgressDlg::SetProgressText(LPCWSTR pszText) {
    m_strText = pszText;
    UpdateData(FALSE);
}

void CProgressDlg::SetProgress(int nPercent) {
    if (!m_hWnd || m_ctlProgress.GetPos() == nPercent)
        return;
    m_ctlProgress.SetPos(nPercent);
    m_ctlProgress.Invalidate();
    // Draws at once, as the busy thread would get to the paint message late. A repeated percentage
    // returns above and pumps no messages.
    m_ctlProgress.UpdateWindow();
    PumpWaitingMessages();
}
