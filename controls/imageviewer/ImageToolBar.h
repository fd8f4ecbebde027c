// The tool bars of the image viewer, one for each group of commands, and the frame around one that floats.
#pragma once

#include "frame/customise/GroupToolBar.h"

class CIVCToolBar : public CGroupToolBar {
    DECLARE_DYNAMIC(CIVCToolBar)
public:
    LRESULT WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) override;

protected:
    afx_msg void OnDestroy();
    afx_msg LRESULT OnHelpHitTest(WPARAM wParam, LPARAM lParam);
    afx_msg LRESULT OnGetText(WPARAM nMaxCount, LPARAM pszBuffer);
    afx_msg LRESULT OnGetTextLength(WPARAM wParam, LPARAM lParam);
    DECLARE_MESSAGE_MAP()
};

class CIVCMiniDockFrameWnd : public CGroupMiniDockFrameWnd {
    DECLARE_DYNCREATE(CIVCMiniDockFrameWnd)
};
