#include "frame/control/DlgWait.h"

#include "frame/control/ResourceIds.h"
#include "frame/control/TraceScope.h"

constexpr LogChannel traceChannel = LogChannel::Editor;

CDlgWait::CDlgWait(UINT nIDText, CWnd* pParent) : CDialog(IDD_WAIT, pParent), m_nIDText(nIDText) {
    TRACE_SCOPE("CDlgWait.CDlgWait", "nIDText = %i, pParent = 0x%x", nIDText, pParent);
}

BOOL CDlgWait::OnInitDialog() {
    TRACE_SCOPE("DlgWait.OnInitDialog");
    CDialog::OnInitDialog();
    CString text;
    text.LoadString(m_nIDText);
    SetDlgItemText(IDC_WAIT_TEXT, text);
    return trace.LogReturn(TRUE);
}

void CDlgWait::OnCancel() {
    TRACE_SCOPE("DlgWait.OnCancel");
    CDialog::OnCancel();
}
