// A dialog that passes all its requests for help to the application, as CDialogHelp describes them. The help
// button of its caption asks for the dialog's topic, unless the application is in "What's this?" mode.
#pragma once

#include "frame/control/DialogHelp.h"
#include "platform/mfc/Dialog.h"

class CHelpDialog : public CDialog {
protected:
    CHelpDialog(UINT nTemplateID, CWnd* pParentWnd, const CDialogHelp& help)
        : CDialog(nTemplateID, pParentWnd), m_help(help) {}

    afx_msg BOOL OnHelpInfo(HELPINFO* pHelpInfo) { return m_help.OnHelpInfo(*this, *pHelpInfo); }
    afx_msg void OnContextMenu(CWnd* pWnd, CPoint) { m_help.OnContextMenu(*this, pWnd); }
    afx_msg void OnSysCommand(UINT nID, LPARAM lParam);
    DECLARE_MESSAGE_MAP()

private:
    const CDialogHelp m_help;
};
