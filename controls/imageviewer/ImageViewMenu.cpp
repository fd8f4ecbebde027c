// The context menu, as the host has arranged it.
#include "controls/imageviewer/ImageView.h"

#include "frame/control/TraceScope.h"
#include "platform/mfc/App.h"

namespace {
constexpr LogChannel traceChannel = LogChannel::ImageViewer;
}

BOOL CImageView::SetMenuGroup(int iGroup, const CCommandItems& items) {
    TRACE_MESSAGE(Detail, "ImageView.SetMenuGroup: <iGroup = ", iGroup, ">");
    const int group = GetImageGroupIndex(UINT(iGroup));
    if (group < 0)
        return FALSE;
    CMenuGroup& commands = m_menuGroups[size_t(group)];
    commands.clear();
    for (const CCommandItem& item : items)
        commands.push_back(item.nID);
    return TRUE;
}

// `texts` knows all commands and groups; what it doesn't know is left out.
void CImageView::MakeMenuTree(const CMenu& texts, CMenu& menu, const CMenuGroup& group) {
    TRACE_MESSAGE(Detail, "ImageView.MakeMenuTree.");
    for (const UINT id : group) {
        if (id == ID_IVC_SEPARATOR) {
            menu.AppendMenu(MF_SEPARATOR);
            continue;
        }
        CString text;
        if (!texts.GetMenuString(id, text, MF_BYCOMMAND))
            continue;
        if (const int inner = GetImageGroupIndex(id); inner > 0) {
            // A group that leads back to itself is left out there: the host may name any group in any other.
            bool& inside = m_aInMenu[size_t(inner)];
            if (inside)
                continue;
            inside = true;
            CMenu submenu;
            submenu.CreatePopupMenu();
            MakeMenuTree(texts, submenu, m_menuGroups[size_t(inner)]);
            inside = false;
            if (submenu.GetMenuItemCount() > 0)
                menu.AppendMenu(MF_POPUP, reinterpret_cast<UINT_PTR>(submenu.Detach()), text);
            continue;
        }
        MENUITEMINFOW item{};
        item.cbSize = sizeof item;
        item.fMask = MIIM_FTYPE;
        if (::GetMenuItemInfoW(texts, id, FALSE, &item))
            menu.AppendMenu(item.fType, id, text);
    }
}

void CImageView::OnContextMenu(CWnd*, CPoint point) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_MESSAGE(Detail, "ImageView.OnContextMenu.");
    if (!m_bMenuVisible || GetCapture() == this)
        return;
    CMenu texts, menu;
    texts.LoadMenu(IDR_IVC_CONTEXTMENU);
    menu.CreatePopupMenu();
    MakeMenuTree(texts, menu, m_menuGroups[0]);
    if (m_pWFStep) { // the person can end his task in the workflow
        CString pageReady, documentReady;
        if (texts.GetMenuString(ID_IVC_PAGE_READY, pageReady, MF_BYCOMMAND) &&
            texts.GetMenuString(ID_IVC_DOCUMENT_READY, documentReady, MF_BYCOMMAND)) {
            menu.InsertMenu(0, MF_BYPOSITION | MF_SEPARATOR);
            menu.InsertMenu(0, MF_BYPOSITION, ID_IVC_DOCUMENT_READY, documentReady);
            menu.InsertMenu(0, MF_BYPOSITION, ID_IVC_PAGE_READY, pageReady);
        }
    }
    if (point == CPoint(-1, -1)) { // from the keyboard
        CRect place;
        GetWindowRect(place);
        point = place.TopLeft() + CSize(10, 10);
    }
    menu.TrackPopupMenu(TPM_RIGHTBUTTON, point.x, point.y, GetParent());
}
