// Routing of commands, texts, tips and help between control, view and tool bars.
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
        // Only the question about the state is answered here, and TRUE ends its routing. MFC asks
        // the same question before it carries out a WM_COMMAND, so a disabled command isn't run
        // either.
        if ((m_menuChoice.IsAboutMenu(*item) ? m_menuGroups : m_toolGroups).IsDisabled(nID)) {
            item->Enable(FALSE);
            return TRUE;
        }
    }
    return CTearOffFrameWnd::OnCmdMsg(nID, nCode, pExtra, pHandlerInfo);
}

void CImageFrame::SetMenuGroup(int iGroup, const CCommandItems& items) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ImageFrame.SetMenuGroup: <iGroup = ", iGroup, ">");
    // The states follow only what the view has accepted, so that they match the menu it makes.
    // Without a view the call has no effect.
    if (CImageView* view = GetImageView(); view && view->SetMenuGroup(iGroup, items))
        m_menuGroups.SetGroup(UINT(iGroup), items);
}

void CImageFrame::SetTooltips(const CCommandTips& tips) {
    TRACE_MESSAGE(Detail, "ImageFrame.SetTooltips.");
    // The new tips replace all earlier ones: a command that isn't among them gets its own text
    // back. Tips for commands without a picture are ignored, and of two for the same command the
    // last one counts.
    for (auto& [id, button] : m_mapButtons)
        button.strToolTip.Empty();
    for (const CCommandTip& tip : tips)
        if (const auto button = m_mapButtons.find(tip.nID); button != m_mapButtons.end())
            button->second.strToolTip = tip.strText;
}

BOOL CImageFrame::OnToolTipText(UINT id, NMHDR* pNMHDR, LRESULT* pResult) {
    TRACE_MESSAGE(Detail, "ImageFrame.OnToolTipText: <id = ", id, ">");
    const auto button = m_mapButtons.find(ground::toolCommand(pNMHDR));
    // A tip set by the host comes first and ends the search; an empty one counts as none.
    if (button != m_mapButtons.end() && !button->second.strToolTip.IsEmpty()) {
        ground::answerToolText(pNMHDR, button->second.strToolTip);
        *pResult = 0;
        ::SetWindowPos(pNMHDR->hwndFrom, HWND_TOP, 0, 0, 0, 0,
                       SWP_NOSIZE | SWP_NOMOVE | SWP_NOACTIVATE | SWP_NOOWNERZORDER);
        return TRUE;
    }
    const BOOL answered = CTearOffFrameWnd::OnToolTipText(id, pNMHDR, pResult);
    const HWND control = ::GetParent(m_hWnd);
    // The control receives the same structure with the text already filled in, so it can leave or
    // replace it. It isn't asked if the base class found no text.
    if (answered && control) // the host may have another text
        ::SendMessageW(control, WM_NOTIFY, id, reinterpret_cast<LPARAM>(pNMHDR));
    return answered;
}

LRESULT CImageFrame::OnSetMessageString(WPARAM wParam, LPARAM lParam) {
    TRACE_MESSAGE(Detail, "ImageFrame.OnSetMessageString.");
    m_nIDLastMessage = UINT(wParam);
    if (const HWND control = ::GetParent(m_hWnd)) {
        // The control gets the text itself instead of an id. The string has to live until
        // SendMessageW returns, hence the local variable. With wParam 0, lParam is passed on as it
        // came.
        const CString text = wParam ? GetCommandText(UINT(wParam), 0) : CString();
        ::SendMessageW(control, WM_SETMESSAGESTRING, 0,
                       wParam ? reinterpret_cast<LPARAM>(text.GetString()) : lParam);
    }
    return 0;
}

LRESULT CImageFrame::OnIdleUpdateCmdUI(WPARAM wParam, LPARAM lParam) {
    TRACE_MESSAGE(Detail, "ImageFrame.OnIdleUpdateCmdUI.");
    // Each bar is addressed directly because a floating one is not a descendant of the frame's
    // window.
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
    // The table's 0 for no topic becomes -1, the answer that unknown and hidden commands get too.
    return command && command->nHelpID ? command->nHelpID : -1;
}
