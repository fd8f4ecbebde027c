#include "frame/control/DlgPrint.h"

#include "frame/control/ResourceIds.h"
#include "frame/control/TraceScope.h"
#include "platform/mfc/App.h"

constexpr LogChannel traceChannel = LogChannel::Editor;

BOOL g_bPrintUserAbort = FALSE;

CPrintingDialog::CPrintingDialog(CWnd* pParent) {
    TRACE_SCOPE("CPrintingDialog.CPrintingDialog", "pParent = 0x%x", pParent);
    Create(IDD_PRINTING, pParent);
    g_bPrintUserAbort = FALSE;
}

BOOL CPrintingDialog::OnInitDialog() {
    TRACE_SCOPE("PrintingDialog.OnInitDialog");
    CenterWindow();
    return trace.LogReturn(CDialog::OnInitDialog());
}

void CPrintingDialog::OnCancel() {
    TRACE_SCOPE("PrintingDialog.OnCancel");
    g_bPrintUserAbort = TRUE;
    CDialog::OnCancel();
}

BOOL PrintingAbortProc(HDC, int) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    MSG waiting;
    while (!g_bPrintUserAbort && PeekMessage(&waiting, nullptr, 0, 0, PM_NOREMOVE))
        if (waiting.message == WM_QUIT ||
            !AfxGetThread()->PumpMessage()) // WM_QUIT is left for the program's own loop
            return FALSE;
    return !g_bPrintUserAbort;
}
