/*
 * Runs the two start questions, which share one dialog class and differ in their template, range
 * of radio buttons and help topics. Opening the dialog checks the first button, a click records
 * the button's id in m_nResult, and OK or Cancel ends the dialog with its own id. The caller
 * therefore needs both: the dialog's result to know whether to go on, and m_nResult for the
 * choice. Help requests pass through CBarDialogHelp.
 */
#include "controls/workflow/bar/WbcDialogs.h"

#include "controls/workflow/bar/ResourceIds.h"
#include "frame/control/TraceScope.h"
#include "toolkit/support/AppHelper.h"

constexpr LogChannel traceChannel = LogChannel::WorkflowBar;

namespace {

// clang-format off
constexpr DWORD workflowStartTopic = 1810, workflowStartTopics[] = {
    IDC_WBC_START_OWNPAGES, 1811, IDC_WBC_START_ALL, 1812, IDC_WBC_START_SELECTED, 1813,
    IDC_WBC_START_CURRENT, 1814, IDOK, 1815, IDCANCEL, 1816, 0, 0};
// Pairs of a control id and its help topic, closed by two zeros.
constexpr DWORD autoStartTopic = 1820, autoStartTopics[] = {
    IDC_WBC_AUTO_FINISH, 1821, IDC_WBC_AUTO_ADD, 1822, IDC_WBC_AUTO_AGAIN, 1823,
    IDOK, 1824, IDCANCEL, 1825, 0, 0};
// clang-format on

} // namespace

LRESULT CBarDialogHelp::OnHelpInfo(HWND hDialog, LPARAM info) const {
    return m_help.OnHelpInfo(*CWnd::FromHandle(hDialog), *reinterpret_cast<const HELPINFO*>(info));
}

bool CBarDialogHelp::OnSysCommand(HWND hDialog, WPARAM command) const {
    // The command comes from the question mark in the caption. It is passed on only while the
    // application isn't in its own help mode.
    const bool asks = command == SC_CONTEXTHELP && !CAppHelper::m_this.m_bWhatsThisMode;
    if (asks)
        m_help.ShowTopic(*CWnd::FromHandle(hDialog));
    return asks;
}

CWorkflowStartDlg::CWorkflowStartDlg()
    : CStartChoiceDlg("CWbc::CWorkflowStartDlg", IDD_WBC_WORKFLOWSTART, IDC_WBC_START_OWNPAGES,
                      IDC_WBC_START_CURRENT, {workflowStartTopic, workflowStartTopics}) {}

CAutoStartDlg::CAutoStartDlg()
    : CStartChoiceDlg("CWbc::CAutoStartDlg", IDD_WBC_AUTOSTART, IDC_WBC_AUTO_FINISH, IDC_WBC_AUTO_AGAIN,
                      {autoStartTopic, autoStartTopics}) {}

LRESULT CStartChoiceDlg::OnInitDialog(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, m_szLogName, ".OnInitDialog.");
    ModifyStyleEx(0, WS_EX_CONTEXTHELP);
    // The constructor has put the same id into m_nResult, so OK without a click returns the button
    // shown as checked.
    CheckRadioButton(m_nFirst, m_nLast, m_nFirst);
    return TRUE;
}

LRESULT CStartChoiceDlg::OnEnd(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, m_szLogName, wID == IDOK ? ".OnOk." : ".OnCancel.");
    EndDialog(wID);
    return 0;
}

LRESULT CStartChoiceDlg::OnClick(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, m_szLogName, ".OnClick: <wID = ", wID, ">");
    m_nResult = wID;
    return 0;
}

LRESULT CStartChoiceDlg::OnHelpInfo(UINT uMsg, WPARAM wParam, LPARAM info, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, m_szLogName, ".OnHelpInfo.");
    return m_help.OnHelpInfo(m_hWnd, info);
}

LRESULT CStartChoiceDlg::OnSysCommand(UINT uMsg, WPARAM command, LPARAM lParam, BOOL& bHandled) {
    m_help.OnSysCommand(m_hWnd, command);
    // The system must still handle the command, or the dialog could no longer be moved or closed
    // from its caption.
    bHandled = FALSE;
    return 0;
}
