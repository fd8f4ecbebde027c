// The tool bars of the image viewer, one for each group of commands, and the frame around one that floats.
#pragma once

#include "toolkit/docking/TearOffFrame.h"

class CIVCToolBar : public CTearOffToolBar {
    DECLARE_DYNAMIC(CIVCToolBar)
public:
    UINT m_nGroupID = 0; // the menu command of its group

    using CTearOffToolBar::DockControlBar;
    void DockControlBar(CTearOffToolBar* pBar, RECT rc) override;
    void FloatControlBar(CPoint pt, DWORD dwStyle) override;
    void ShowPopup(CPoint pt, BOOL bShow) override;
    UINT GetButtonID() const override { return m_nGroupID; }
    LRESULT WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) override;

protected:
    afx_msg void OnDestroy();
    afx_msg LRESULT OnHelpHitTest(WPARAM wParam, LPARAM lParam);
    afx_msg LRESULT OnGetText(WPARAM nMaxCount, LPARAM pszBuffer);
    afx_msg LRESULT OnGetTextLength(WPARAM, LPARAM);
    DECLARE_MESSAGE_MAP()

private:
    void UpdateButtons(); // of all bars, at once
};

class CIVCMiniDockFrameWnd : public CTearOffMiniDockFrameWnd {
    DECLARE_DYNCREATE(CIVCMiniDockFrameWnd)
protected:
    afx_msg void OnClose();
    DECLARE_MESSAGE_MAP()
};
