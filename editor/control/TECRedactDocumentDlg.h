// Asks before a document is redacted, and whether a copy is to be kept. DoModal returns the id of the chosen
// radio button, or IDCANCEL.
#pragma once

#include "platform/mfc/Controls.h"
#include "platform/mfc/Dialog.h"

class CTECRedactDocumentDlg : public CDialog {
public:
    explicit CTECRedactDocumentDlg(CWnd* pParent);

protected:
    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override;

    afx_msg BOOL OnHelpInfo(HELPINFO* pInfo);
    afx_msg void OnContextMenu(CWnd* pWnd, CPoint point);
    afx_msg void OnSysCommand(UINT nID, LPARAM lParam);
    DECLARE_MESSAGE_MAP()

private:
    CStatic m_wndIcon;
};
