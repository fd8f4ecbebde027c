// The settings window with tabs: the pages that have any item to show, and a button for the scanner's
// defaults.
#pragma once

#include "controls/scanner/SPCPropertyPage.h"

class CSPCPropertySheet : public CPropertySheet {
public:
    CSPCPropertySheet(CScannerSettings& settings, UINT nCaptionID, CWnd* pParent);
    ~CSPCPropertySheet() override;

    INT_PTR DoModal(DWORD dwCtrlsMask); // -1 when the mask has no item

protected:
    DECLARE_MESSAGE_MAP()
    BOOL OnInitDialog() override;

private:
    afx_msg void OnDefault();
    afx_msg BOOL OnHelpInfo(HELPINFO* pInfo);
    afx_msg void OnContextMenu(CWnd* pWnd, CPoint point);

    CScannerSettings& m_settings;
    CSPCGeneralPage m_pageGeneral;
    CSPCAdvancedPage m_pageAdvanced;
    CButton m_btnDefault;
};
