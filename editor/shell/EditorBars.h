// The fixed bars that carry the view's scroll bars, and the tool bars that show the host's groups.
#pragma once

#include "editor/view/controls/HLELineButton.h"
#include "frame/customise/GroupToolBar.h"

class CEditorBar : public CDialogBar {
public:
    CScrollBar* GetScrollBar() const;

    BOOL PreCreateWindow(CREATESTRUCT& cs) override;
    BOOL SetStatusText(int nHit) override;
    LRESULT WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) override; // scrolling goes to the view

protected:
    BOOL CreateBar(CWnd* pParent, UINT nID, UINT nStyle, UINT nScrollBarID); // its template has the bar's id

private:
    mutable CScrollBar m_scrollBar;
};

// Along the bottom: a button for each view format, then the scroll bar.
class CEditorHorzBar : public CEditorBar {
public:
    BOOL Create(CWnd* pParent);
    CSize CalcFixedLayout(BOOL bStretch, BOOL bHorizontal) override;

protected:
    afx_msg void OnSize(UINT nType, int cx, int cy);
    DECLARE_MESSAGE_MAP()

private:
    CHLELineButton m_buttons[3];
};

class CEditorVertBar : public CEditorBar {
public:
    BOOL Create(CWnd* pParent);
    CSize CalcFixedLayout(BOOL bStretch, BOOL bHorizontal) override;

protected:
    afx_msg void OnSize(UINT nType, int cx, int cy);
    DECLARE_MESSAGE_MAP()
};

class CTECToolbar : public CGroupToolBar {
    DECLARE_DYNAMIC(CTECToolbar)
protected:
    afx_msg LRESULT OnHelpHitTest(WPARAM, LPARAM) { return -1; }
    DECLARE_MESSAGE_MAP()
};

class CEditorMiniDockFrameWnd : public CGroupMiniDockFrameWnd {
    DECLARE_DYNCREATE(CEditorMiniDockFrameWnd)
public:
    void RecalcLayout(BOOL bNotify = TRUE) override;

protected:
    afx_msg void OnClose();
    afx_msg void OnDestroy();
    DECLARE_MESSAGE_MAP()
};
