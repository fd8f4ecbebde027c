// A modeless dialog with a text and a bar from 0 to 100, for work on the window's thread. Each report that
// moves the bar dispatches the waiting messages.
#pragma once

#include "platform/mfc/Controls.h"
#include "platform/mfc/Dialog.h"

class CProgressDlg : public CDialog {
public:
    explicit CProgressDlg(CWnd* pParent);
    ~CProgressDlg() override { DestroyWindow(); }

    using CDialog::Create;
    BOOL Create(BOOL bCanCancel, CWnd* pParent);
    void SetProgressText(LPCWSTR pszText);
    void SetProgress(int nPercent); // does nothing without a window

    BOOL m_bCancelled = FALSE; // the dialog stays open all the same

protected:
    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override { m_bCancelled = m_bCanCancel; }

private:
    CProgressCtrl m_ctlProgress;
    CString m_strText;
    BOOL m_bCanCancel = FALSE;
};
