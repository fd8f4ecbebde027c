// The two questions of the Start button when the document has pages already.
#pragma once

#include "frame/control/DialogHelp.h"
#include "platform/atl/Window.h"

// What the bar's dialogs do for help.
class CBarDialogHelp {
public:
    constexpr CBarDialogHelp(DWORD topic, const DWORD* controlTopics)
        : m_help{helpCode, topic, controlTopics} {}

    LRESULT OnHelpInfo(HWND hDialog, LPARAM info) const;
    bool OnSysCommand(HWND hDialog, WPARAM command) const; // true: the application was asked for the topic

private:
    static constexpr int helpCode = 0x69; // by which the application knows the bar

    const CDialogHelp m_help;
};

// A group of radio buttons with consecutive ids, of which the first is preselected.
class CStartChoiceDlg : public CDialogImpl<CStartChoiceDlg> {
public:
    const UINT IDD;
    int m_nResult; // the id of the chosen button

    BEGIN_MSG_MAP(CStartChoiceDlg)
    MESSAGE_HANDLER(WM_INITDIALOG, OnInitDialog)
    COMMAND_RANGE_HANDLER(IDOK, IDCANCEL, OnEnd)
    COMMAND_RANGE_CODE_HANDLER(m_nFirst, m_nLast, 0, OnClick)
    MESSAGE_HANDLER(WM_HELP, OnHelpInfo)
    MESSAGE_HANDLER(WM_SYSCOMMAND, OnSysCommand)
    END_MSG_MAP()

protected:
    CStartChoiceDlg(const char* logName, UINT templateId, int first, int last, CBarDialogHelp help)
        : IDD(templateId), m_nResult(first), m_szLogName(logName), m_nFirst(first), m_nLast(last),
          m_help(help) {}

private:
    LRESULT OnInitDialog(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnEnd(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled);
    LRESULT OnClick(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled);
    LRESULT OnHelpInfo(UINT uMsg, WPARAM wParam, LPARAM info, BOOL& bHandled);
    LRESULT OnSysCommand(UINT uMsg, WPARAM command, LPARAM lParam, BOOL& bHandled);

    const char* const m_szLogName;
    const int m_nFirst, m_nLast;
    const CBarDialogHelp m_help;
};

// For a workflow file: on which pages.
class CWorkflowStartDlg : public CStartChoiceDlg {
public:
    CWorkflowStartDlg();
};

// For the three steps: with new pages or without.
class CAutoStartDlg : public CStartChoiceDlg {
public:
    CAutoStartDlg();
};
