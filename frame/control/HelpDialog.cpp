#include "frame/control/HelpDialog.h"

#include "toolkit/support/AppHelper.h"

BEGIN_MESSAGE_MAP(CHelpDialog, CDialog)
ON_WM_HELPINFO()
ON_WM_CONTEXTMENU()
ON_WM_SYSCOMMAND()
END_MESSAGE_MAP()

void CHelpDialog::OnSysCommand(UINT nID, LPARAM lParam) {
    if (nID == SC_CONTEXTHELP && !CAppHelper::m_this.m_bWhatsThisMode)
        m_help.ShowTopic(*this);
    else
        CDialog::OnSysCommand(nID, lParam);
}
