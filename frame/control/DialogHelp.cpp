#include "frame/control/DialogHelp.h"

#include "platform/dialogs/Dialog.h"
#include "platform/user/Input.h"
#include "toolkit/support/NotifyHandler.h"

namespace {

void Ask(const CDialogHelp& help, HWND window, UINT command, DWORD_PTR data) {
    if (help.channel)
        help.channel->Ask(window, command, data);
    else
        CNotifyHandler::GetInstance().Notify(NOTIFY_HELP, help.code, window, command, data);
}

void AskForControl(const CDialogHelp& help, HWND control, UINT command) {
    Ask(help, control, command, reinterpret_cast<DWORD_PTR>(help.controlTopics));
}

} // namespace

BOOL CDialogHelp::OnHelpInfo(const CWnd& dialog, const HELPINFO& info) const {
    if (GetKeyState(VK_F1) < 0 && GetKeyState(VK_SHIFT) >= 0)
        ShowTopic(dialog);
    else if (info.iCtrlId != IDC_STATIC)
        AskForControl(*this, static_cast<HWND>(info.hItemHandle), HH_TP_HELP_WM_HELP);
    return TRUE;
}

void CDialogHelp::OnContextMenu(const CWnd& dialog, const CWnd* pClicked) const {
    if (pClicked != &dialog)
        AskForControl(*this, pClicked ? pClicked->m_hWnd : nullptr, HH_TP_HELP_CONTEXTMENU);
}

void CDialogHelp::ShowTopic(const CWnd& dialog) const {
    if (topic)
        Ask(*this, dialog.m_hWnd, HH_HELP_CONTEXT, topic);
}
