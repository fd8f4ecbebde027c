// Shows the progress of a print job, with a button that cancels it. One job at a time.
#pragma once

#include "platform/mfc/Dialog.h"

extern BOOL g_bPrintUserAbort; // the user has cancelled; cleared by the next dialog

// Modeless; the window exists as long as the object. The job sets the texts IDC_PRINTING_….
class CPrintingDialog : public CDialog {
public:
    explicit CPrintingDialog(CWnd* pParent);

protected:
    BOOL OnInitDialog() override;
    void OnCancel() override;
};

// For SetAbortProc, and for the job itself after each page: pumps the dialog's messages. FALSE aborts the
// job.
BOOL PrintingAbortProc(HDC printer, int error);
