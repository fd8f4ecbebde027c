// The dialog in which the user chooses, orders and sizes the columns. OK writes them to the control.
#pragma once

#include "controls/docmanager/pagelist/DmcPropsBasic.h"
#include "frame/control/HelpDialog.h"

class CDmcCustomDlg : public CHelpDialog, private CDmcPropsBasic {
public:
    CDmcCustomDlg(IDmc* pDmc, CWnd* pParentWnd);

protected:
    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnInitDialog() override;

    afx_msg void OnBnOKClicked();
    afx_msg void OnBnCancelClicked();
    afx_msg void OnBnUpClicked();
    afx_msg void OnBnDnClicked();
    afx_msg void OnListCtrlChange(NMHDR* pNMHDR, LRESULT* pResult);
    afx_msg void OnListCtrlItemChanged(NMHDR* pNMHDR, LRESULT* pResult);
    afx_msg void OnEditSetFocus();
    afx_msg void OnEditUpdate();
    afx_msg void OnEditKillFocus();
    afx_msg BOOL OnHelpInfo(HELPINFO* pHelpInfo);
    afx_msg void OnContextMenu(CWnd* pWnd, CPoint point);
    DECLARE_MESSAGE_MAP()

private:
    const CComPtr<IDmc> m_pDmc;
};
