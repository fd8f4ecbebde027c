// The tear-off tool bar that shows one group of commands, and the frame around one that floats. A host's
// message loop sends no idle updates, so the bar asks for one whenever buttons come into view.
#pragma once

#include "toolkit/docking/TearOffFrame.h"

class CGroupToolBar : public CTearOffToolBar {
public:
    UINT m_nGroupID = 0; // the command that stands for its group

    using CTearOffToolBar::DockControlBar;
    void DockControlBar(CTearOffToolBar* pBar, RECT rect) override;
    void FloatControlBar(CPoint point, DWORD dwStyle) override;
    void ShowPopup(CPoint point, BOOL bShow) override;
    UINT GetButtonID() const override { return m_nGroupID; }

private:
    void UpdateButtons(); // of all bars of the frame, at once
};

// Closing only hides its bar.
class CGroupMiniDockFrameWnd : public CTearOffMiniDockFrameWnd {
protected:
    afx_msg void OnClose();
    DECLARE_MESSAGE_MAP()
};
