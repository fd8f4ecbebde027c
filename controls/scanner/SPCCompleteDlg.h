// The settings window without tabs: all items in a left column, the scan area beside them. It looks as if it
// had been laid out for exactly the items that the host wants.
#pragma once

#include "controls/scanner/BaseAdvHandler.h"
#include "controls/scanner/BaseGeneralHandler.h"

class CSPCCompleteDlg : public CDialog, private CBaseAdvHandler, private CBaseGeneralHandler {
public:
    CSPCCompleteDlg(CScannerSettings& settings, DWORD dwCtrlsMask, CWnd* pParent);
    ~CSPCCompleteDlg() override;

protected:
    DECLARE_MESSAGE_MAP()
    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnInitDialog() override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;

private:
    afx_msg void OnHScroll(UINT nSBCode, UINT nPos, CScrollBar* pScrollBar);
    afx_msg void OnBnOKClicked();
    afx_msg void OnBnApplyClicked();
    afx_msg void OnBnDefaultClicked();
    afx_msg BOOL OnHelpInfo(HELPINFO* pInfo);
    afx_msg void OnContextMenu(CWnd* pWnd, CPoint point);
    void SetModified();
    void RepositionItems();

    CScannerSettings& m_settings;
    const DWORD m_dwCtrlsMask;
};
