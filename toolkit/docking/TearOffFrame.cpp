/*
 * Saves and restores the places of a frame's bars when a tool bar may also sit in a button of
 * another one. GetDockState notes such a bar under the ID of its holder instead of a dock bar, and
 * SetDockState recognises it by that and puts it back. The other entries go to the base class.
 */
#include "toolkit/docking/TearOffFrame.h"

IMPLEMENT_DYNCREATE(CTearOffMiniDockFrameWnd, CMiniDockFrameWnd)
IMPLEMENT_DYNCREATE(CTearOffFrameWnd, CSkinnedFrameWnd)

void CTearOffFrameWnd::EnableDocking(DWORD sides) {
    CSkinnedFrameWnd::EnableDocking(sides);
    // Set after the base call, which puts in MFC's own class for floating frames.
    m_pFloatingFrameClass = RUNTIME_CLASS(CTearOffMiniDockFrameWnd);
}

void CTearOffFrameWnd::GetDockState(CTearOffDockState& state) const {
    CSkinnedFrameWnd::GetDockState(state);
    std::erase_if(state.m_arrBarInfo, [this](CControlBarInfo& info) {
        const auto* bar = DYNAMIC_DOWNCAST(CTearOffToolBar, GetControlBar(UINT(info.m_nBarID)));
        if (bar && bar->IsInButton()) {
            info.m_nDockBarID = bar->m_pHolder->GetDlgCtrlID();
            info.m_bFloating = FALSE;
            info.m_bVisible = bar->IsButtonShown();
        }
        return bar && bar->GetCount() == 0;
    });
}

void CTearOffFrameWnd::SetDockState(const CTearOffDockState& state) {
    CTearOffDockState others;
    for (const CControlBarInfo& info : state.m_arrBarInfo) {
        auto* bar = DYNAMIC_DOWNCAST(CTearOffToolBar, GetControlBar(UINT(info.m_nBarID)));
        // A bar may have lost its buttons since the state was saved, so this is checked here as
        // well as on saving.
        if (bar && bar->GetCount() == 0)
            continue;
        // The ID belongs to a tool bar, so the entry means a place in a button. If the bar or its
        // holder no longer exists, the entry is dropped, as the base class could not place it.
        if (DYNAMIC_DOWNCAST(CTearOffToolBar, GetControlBar(UINT(info.m_nDockBarID)))) {
            if (bar && bar->m_pHolder) {
                bar->ReturnToButton();
                bar->ShowBar(info.m_bVisible);
            }
            continue;
        }
        // What gets here lies in a dock bar or floats, so it counts as torn off before the base
        // class places it.
        if (bar)
            bar->m_bTornOff = TRUE;
        others.m_arrBarInfo.push_back(info);
    }
    CSkinnedFrameWnd::SetDockState(others);
}

void CTearOffFrameWnd::SaveBarState(LPCWSTR profileName) const {
    CTearOffDockState state;
    GetDockState(state);
    state.SaveState(profileName);
}

void CTearOffFrameWnd::LoadBarState(LPCWSTR profileName) {
    CTearOffDockState state;
    state.LoadState(profileName);
    SetDockState(state);
}
