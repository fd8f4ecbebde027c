// Frames whose tool bars can be torn off, and come back where they were.
#pragma once

#include "toolkit/docking/TearOffToolBar.h"

// Around a torn-off bar, or one that is open as a popup.
class CTearOffMiniDockFrameWnd : public CMiniDockFrameWnd {
    DECLARE_DYNCREATE(CTearOffMiniDockFrameWnd)
};

// Of a bar that lies in its button, m_nDockBarID is the id of the tool bar with that button.
using CTearOffDockState = CDockState;

class CTearOffFrameWnd : public CSkinnedFrameWnd {
    DECLARE_DYNCREATE(CTearOffFrameWnd)
public:
    void EnableDocking(DWORD sides);

    // Which buttons there are is not part of the state. A bar that had none then or has none now stays where
    // it is.
    void GetDockState(CTearOffDockState& state) const;
    void SetDockState(const CTearOffDockState& state);
    void SaveBarState(LPCWSTR profileName) const;
    void LoadBarState(LPCWSTR profileName);
};
