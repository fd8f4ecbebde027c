// The small frame with the verifier's tool bar, which appears when the mouse rests on the verifier.
#pragma once

#include "editor/view/EditorToolBar.h"

class CPopupVerToolBar : public CEditorToolBar {};

class CPopupToolsFrame : public CMiniFrameWnd {
public:
    CPopupVerToolBar m_wndToolBar;

protected:
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    afx_msg int OnCreate(LPCREATESTRUCT pCreate);
    afx_msg int OnMouseActivate(CWnd*, UINT, UINT) { return MA_NOACTIVATE; }
    DECLARE_MESSAGE_MAP()
};
