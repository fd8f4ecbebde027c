// Shows how far a print job has got, with a button that cancels it. One job at a time.
#pragma once

#include "platform/mfc/Dialog.h"

extern BOOL g_bPrintUserAbort; // the person has cancelled; cleared by the next dialog

// Modeless, and there as long as the object. The job writes the texts IDC_PRINTING_….
class CPrintingDialog : public CDialog {
public:
    explicit CPrintingDialog(CWnd* pParent);

protected:
    BOOL OnInitDialog() override;
    void OnCancel() override;
};

// For SetAbortProc, and for the job itself after each page: lets the dialog work; FALSE ends the job.
BOOL PrintingAbortProc(HDC printer, int error);
