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
    void OnOK() override;

    afx_msg void OnBnUpClicked() { ButtonUpClicked(); }
    afx_msg void OnBnDnClicked() { ButtonDnClicked(); }
    afx_msg void OnListCtrlChange(NMHDR*, LRESULT*) { ListCtrlOnChange(); }
    afx_msg void OnListCtrlItemChanged(NMHDR* pNMHDR, LRESULT*) {
        ListCtrlOnItemChanged(*reinterpret_cast<const NMLISTVIEW*>(pNMHDR));
    }
    afx_msg void OnEditSetFocus() { EditWidthSetFocus(); }
    afx_msg void OnEditUpdate() { EditWidthUpdate(); }
    afx_msg void OnEditKillFocus() { UpdateWidth(); }
    DECLARE_MESSAGE_MAP()

private:
    const CComPtr<IDmc> m_pDmc;
};
