// The road of commands, texts, tips and help between control, view and tool bars.
#include "controls/imageviewer/ImageFrame.h"

#include "controls/imageviewer/ImageView.h"
#include "frame/control/Platform.h"
#include "frame/control/TraceScope.h"
#include "platform/mfc/App.h"

namespace {
constexpr LogChannel traceChannel = LogChannel::ImageViewer;
}

// What the host has disabled stays so, whatever the view would say. Menus and tool bars have a list each.
BOOL CImageFrame::OnCmdMsg(UINT nID, int nCode, void* pExtra, AFX_CMDHANDLERINFO* pHandlerInfo) {
    TRACE_MESSAGE(Detail, "ImageFrame.OnCmdMsg.");
    if (nCode == CN_UPDATE_COMMAND_UI && pExtra) {
        auto* item = static_cast<CCmdUI*>(pExtra);
        const bool fromMenu = std::exchange(m_bFromMenu, false) || item->m_pMenu;
        if ((fromMenu ? m_menuGroups : m_toolGroups).IsDisabled(nID)) {
            item->Enable(FALSE);
            return TRUE;
        }
    }
    return CTearOffFrameWnd::OnCmdMsg(nID, nCode, pExtra, pHandlerInfo);
}

// Before a command is carried out its state is asked for once more, without a menu. For a choice from a menu
// the menu's list has to answer, or an item that looks enabled would do nothing.
BOOL CImageFrame::OnCommand(WPARAM wParam, LPARAM lParam) {
    m_bFromMenu = !lParam && wParam && wParam == m_nMenuChoice;
    return CTearOffFrameWnd::OnCommand(wParam, lParam);
}

void CImageFrame::OnMenuSelect(UINT nItemID, UINT nFlags, HMENU hSysMenu) {
    constexpr UINT closed = 0xFFFF;
    if (nFlags == closed)
        PostMessage(WM_IVC_MENUCLOSED, 1);
    else
        m_nMenuChoice = nFlags & MF_POPUP ? 0 : nItemID;
    CTearOffFrameWnd::OnMenuSelect(nItemID, nFlags, hSysMenu);
}

// The chosen command is posted only after the menu has closed: the second of two such messages comes behind
// it.
LRESULT CImageFrame::OnMenuClosed(WPARAM nSteps, LPARAM) {
    if (nSteps)
        PostMessage(WM_IVC_MENUCLOSED, nSteps - 1);
    else
        m_nMenuChoice = 0;
    return 0;
}

void CImageFrame::SetMenuGroup(int iGroup, const CCommandItems& items) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ImageFrame.SetMenuGroup: <iGroup = ", iGroup, ">");
    if (CImageView* view = GetImageView(); view && view->SetMenuGroup(iGroup, items))
        m_menuGroups.SetGroup(UINT(iGroup), items);
}

void CImageFrame::SetTooltips(const CCommandTips& tips) {
    TRACE_MESSAGE(Detail, "ImageFrame.SetTooltips.");
    for (auto& [id, button] : m_mapButtons)
        button.strToolTip.Empty();
    for (const CCommandTip& tip : tips)
        if (const auto button = m_mapButtons.find(tip.nID); button != m_mapButtons.end())
            button->second.strToolTip = tip.strText;
}

BOOL CImageFrame::OnToolTipText(UINT id, NMHDR* pNMHDR, LRESULT* pResult) {
    TRACE_MESSAGE(Detail, "ImageFrame.OnToolTipText: <id = ", id, ">");
    const auto button = m_mapButtons.find(ground::toolCommand(pNMHDR));
    if (button != m_mapButtons.end() && !button->second.strToolTip.IsEmpty()) {
        ground::answerToolText(pNMHDR, button->second.strToolTip);
        *pResult = 0;
        ::SetWindowPos(pNMHDR->hwndFrom, HWND_TOP, 0, 0, 0, 0,
                       SWP_NOSIZE | SWP_NOMOVE | SWP_NOACTIVATE | SWP_NOOWNERZORDER);
        return TRUE;
    }
    const BOOL answered = CTearOffFrameWnd::OnToolTipText(id, pNMHDR, pResult);
    const HWND control = ::GetParent(m_hWnd);
    if (answered && control) // the host may have another text
        ::SendMessageW(control, WM_NOTIFY, id, reinterpret_cast<LPARAM>(pNMHDR));
    return answered;
}

LRESULT CImageFrame::OnSetMessageString(WPARAM wParam, LPARAM lParam) {
    TRACE_MESSAGE(Detail, "ImageFrame.OnSetMessageString.");
    m_nIDLastMessage = UINT(wParam);
    if (const HWND control = ::GetParent(m_hWnd)) {
        const CString text = wParam ? GetCommandText(UINT(wParam), 0) : CString();
        ::SendMessageW(control, WM_SETMESSAGESTRING, 0,
                       wParam ? reinterpret_cast<LPARAM>(text.GetString()) : lParam);
    }
    return 0;
}

LRESULT CImageFrame::OnIdleUpdateCmdUI(WPARAM wParam, LPARAM lParam) {
    TRACE_MESSAGE(Detail, "ImageFrame.OnIdleUpdateCmdUI.");
    for (const CIVCToolBar& bar : m_aBars)
        if (bar.m_hWnd)
            bar.SendMessage(WM_IDLEUPDATECMDUI, wParam, lParam);
    return 0;
}

int CImageFrame::GetHelpID(int iID) const {
    TRACE_MESSAGE(Detail, "ImageFrame.GetHelpID: <iID = ", iID, ">");
    constexpr int imageTopic = 439;
    if (iID == ID_IVC_IMAGE)
        return imageTopic;
    const CImageCommand* command = FindImageCommandByID(UINT(iID));
    return command && command->nHelpID ? command->nHelpID : -1;
}
