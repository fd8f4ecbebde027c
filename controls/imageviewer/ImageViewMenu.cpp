// The context menu, as the host has arranged it.
#include "controls/imageviewer/ImageView.h"

#include "frame/control/TraceScope.h"
#include "frame/customise/CommandBars.h"
#include "platform/mfc/App.h"

namespace {
constexpr LogChannel traceChannel = LogChannel::ImageViewer;
}

BOOL CImageView::SetMenuGroup(int iGroup, const CCommandItems& items) {
    TRACE_MESSAGE(Detail, "ImageView.SetMenuGroup: <iGroup = ", iGroup, ">");
    return m_menuGroups.SetGroup(UINT(iGroup), items);
}

// The menu's commands change the active zone, which must be the one that was clicked.
void CImageView::ActivateZoneAt(CPoint ptScreen) {
    ScreenToClient(&ptScreen);
    // LookAt leaves out the zones that are only recommended, so a click on one of them changes
    // nothing.
    const CPressed pressed = m_pPage ? LookAt(ptScreen) : CPressed();
    if (!pressed.zone)
        return;
    // A click on a selected zone keeps the whole selection, so that the commands apply to all of
    // it. A click on another zone replaces the selection.
    if (!(pressed.lState & HM::ZS_SELECTED))
        RemoveSelection();
    AddZoneToSelection(pressed.zone);
}

void CImageView::OnContextMenu(CWnd*, CPoint point) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_MESSAGE(Detail, "ImageView.OnContextMenu.");
    // While the view holds the mouse a drag is going on, and a menu would interrupt it.
    if (!m_bMenuVisible || GetCapture() == this)
        return;
    // Windows sends (-1, -1) when the menu is opened from the keyboard. No zone was clicked then,
    // so the active one stays.
    const bool bFromKeyboard = point == CPoint(-1, -1);
    if (!bFromKeyboard) {
        // Activating a zone can end with the window destroyed. The guard covers this call and the
        // look at m_hWnd after it.
        const CLifeGuard guard(this);
        ActivateZoneAt(point);
        if (!m_hWnd)
            return;
    }
    CMenu texts, menu;
    texts.LoadMenu(IDR_IVC_CONTEXTMENU);
    menu.CreatePopupMenu();
    TRACE_MESSAGE(Detail, "ImageView.MakeMenuTree.");
    AppendCommandMenu(menu, m_menuGroups, texts);
    if (m_pWFStep) { // the user can finish the workflow's task
        CString pageReady, documentReady;
        if (texts.GetMenuString(ID_IVC_PAGE_READY, pageReady, MF_BYCOMMAND) &&
            texts.GetMenuString(ID_IVC_DOCUMENT_READY, documentReady, MF_BYCOMMAND)) {
            // Everything is inserted at the top, so the order here is reversed: the menu begins
            // with the page, then the document, then the separator and the host's commands.
            menu.InsertMenu(0, MF_BYPOSITION | MF_SEPARATOR);
            menu.InsertMenu(0, MF_BYPOSITION, ID_IVC_DOCUMENT_READY, documentReady);
            menu.InsertMenu(0, MF_BYPOSITION, ID_IVC_PAGE_READY, pageReady);
        }
    }
    if (bFromKeyboard) {
        CRect place;
        GetWindowRect(place);
        point = place.TopLeft() + CSize(10, 10);
    }
    // The parent owns the menu, so the chosen command goes there and not to the view.
    menu.TrackPopupMenu(TPM_RIGHTBUTTON, point.x, point.y, GetParent());
}
