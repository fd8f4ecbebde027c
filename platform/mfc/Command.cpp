/*
 * Finds the handler of a command or notification in the message maps of a target, and carries a
 * handler's answer about a command's state over to a menu item or control. DoUpdate sends the
 * CCmdUI itself through OnCmdMsg as `extra`; the handler then calls Enable, SetCheck or SetText on
 * it. Without a menu or window these setters change nothing on screen.
 */
#include "platform/mfc/Command.h"

#include "platform/mfc/Wnd.h"
#include "platform/widgets/Button.h"

IMPLEMENT_DYNAMIC(CCmdTarget, CObject)

const AFX_MSGMAP* CCmdTarget::GetThisMessageMap() {
    // The null base getter ends the walk through the maps.
    static const AFX_MSGMAP map{nullptr, {}};
    return &map;
}

BOOL CCmdTarget::OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* info) {
    // MAKELONG(5, WM_NOTIFY) becomes message WM_NOTIFY with code 5. The update code, -1, must stay
    // whole, as its high word would pass for a message.
    UINT message = WM_COMMAND, wanted = UINT(code);
    if (code != CN_UPDATE_COMMAND_UI) {
        wanted = LOWORD(UINT(code));
        if (HIWORD(UINT(code)))
            message = HIWORD(UINT(code));
    }
    for (const AFX_MSGMAP* map = GetMessageMap(); map;
         map = map->pfnGetBaseMap ? map->pfnGetBaseMap() : nullptr)
        for (const AFX_MSGMAP_ENTRY& row : map->entries) {
            if (row.nMessage != message || row.nCode != wanted || id < row.nID || id > row.nLastID)
                continue;
            if (info) {
                *info = {this, row.handler};
                return TRUE;
            }
            platform::MessageCall call{.id = id, .extra = extra};
            // The first matching row decides: if its handler declines, neither later rows nor base
            // maps are tried.
            return row.handler(*this, call);
        }
    return FALSE;
}

// ---- the state of a command -------------------------------------------------------------------------------

BOOL CCmdUI::DoUpdate(CCmdTarget* target, BOOL disableWithoutHandler) {
    if (m_nID == 0 || LOWORD(m_nID) == 0xFFFF)
        return TRUE; // a separator or a mere text
    m_bEnableChanged = FALSE;
    const BOOL answered = target->OnCmdMsg(m_nID, CN_UPDATE_COMMAND_UI, this, nullptr);
    if (disableWithoutHandler && !m_bEnableChanged) {
        AFX_CMDHANDLERINFO info;
        // Passing `info` only looks the handler up; without it the command would run.
        Enable(target->OnCmdMsg(m_nID, CN_COMMAND, this, &info));
    }
    return answered;
}

void CCmdUI::Enable(BOOL enable) {
    m_bEnableChanged = TRUE;
    if (m_pMenu) {
        if (!m_pSubMenu) // a popup opens whatever its items are
            m_pMenu->EnableMenuItem(m_nIndex,
                                    MF_BYPOSITION | (enable ? MF_ENABLED : MF_DISABLED | MF_GRAYED));
    } else if (m_pOther) {
        // The focus must move on first, or it would stay in a disabled window.
        if (!enable && ::GetFocus() == m_pOther->m_hWnd)
            m_pOther->GetParent()->SendMessage(WM_NEXTDLGCTL);
        m_pOther->EnableWindow(enable);
    }
}

void CCmdUI::SetCheck(int check) {
    if (m_pMenu) {
        if (!m_pSubMenu)
            m_pMenu->CheckMenuItem(m_nIndex, MF_BYPOSITION | (check ? MF_CHECKED : MF_UNCHECKED));
    } else if (m_pOther && (m_pOther->SendMessage(WM_GETDLGCODE) & DLGC_BUTTON)) {
        m_pOther->SendMessage(BM_SETCHECK, WPARAM(check));
    }
}

void CCmdUI::SetRadio(BOOL on) {
    SetCheck(on ? 1 : 0);
    if (!m_pMenu || m_pSubMenu)
        return;
    MENUITEMINFO info{.cbSize = sizeof(MENUITEMINFO), .fMask = MIIM_FTYPE};
    ::GetMenuItemInfoW(m_pMenu->m_hMenu, m_nIndex, TRUE, &info);
    // Added to the type just read, because setting MIIM_FTYPE replaces all type flags.
    info.fType |= MFT_RADIOCHECK;
    m_pMenu->SetMenuItemInfo(m_nIndex, &info, TRUE);
}

void CCmdUI::SetText(LPCWSTR text) {
    if (m_pMenu) {
        if (m_pSubMenu)
            return;
        MENUITEMINFO info{.cbSize = sizeof(MENUITEMINFO), .fMask = MIIM_STRING};
        info.dwTypeData = const_cast<LPWSTR>(text);
        m_pMenu->SetMenuItemInfo(m_nIndex, &info, TRUE);
    } else if (m_pOther) {
        CString former;
        m_pOther->GetWindowText(former);
        // Setting equal text again would needlessly repaint the control.
        if (former != text)
            m_pOther->SetWindowText(text);
    }
}
