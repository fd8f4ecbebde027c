// The frame inside the image viewer: a tool bar for each group of commands around the image view. It routes
// commands, their states, texts, tips and help between control, view and tool bars.
//
// What the host has arranged (groups, tips, large buttons, whether there are tool bars at all) may be set
// before the window exists; only the menus need the view.
#pragma once

#include "controls/imageviewer/ImageCommands.h"
#include "controls/imageviewer/ImageToolBar.h"
#include "frame/customise/MenuChoice.h"

#include <array>
#include <map>

class CImageView;

struct BUTTONINFO {
    UINT nImage;        // see CImageCommand
    CString strToolTip; // the host's, where there is one
};

class CImageFrame : public CTearOffFrameWnd {
    DECLARE_DYNCREATE(CImageFrame)
public:
    CImageFrame();
    ~CImageFrame() override;

    // ---- what the host arranges; groups by their menu command ----
    void SetToolGroup(int iGroup, const CCommandItems& buttons);
    void SetMenuGroup(int iGroup, const CCommandItems& items);
    void SetTooltips(const CCommandTips& tips);
    void SetLargeButton(bool bLarge);
    void EnableToolbar(BOOL bEnable);
    BOOL ToolbarEnabled() const { return m_bToolbarEnabled; }
    bool LargeButton() const { return m_bLargeButtons; }
    void ReloadTexts(); // after the language has changed

    void SaveBars();              // before the first of them is destroyed
    int GetHelpID(int iID) const; // of a menu command; -1 without one
    CImageView* GetImageView() const;

    BOOL OnCmdMsg(UINT nID, int nCode, void* pExtra, AFX_CMDHANDLERINFO* pHandlerInfo) override;
    void RecalcLayout(BOOL bNotify = TRUE) override;
    LRESULT WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) override;

    // ---- tool bars, as menus show them ----
    BOOL OnBar(UINT nID); // by the menu command of the group
    void OnUpdateBar(CCmdUI* pCmdUI);
    BOOL OnBarCheck(UINT nID); // by the id of the bar
    void OnUpdateControlBarMenu(CCmdUI* pCmdUI);

protected:
    BOOL OnCreateClient(LPCREATESTRUCT pCreate, CCreateContext* pContext) override;

    afx_msg int OnCreate(LPCREATESTRUCT pCreate);
    afx_msg void OnInitMenuPopup(CMenu* pMenu, UINT nIndex, BOOL bSystemMenu);
    afx_msg void OnDestroy();
    afx_msg void OnKillFocus(CWnd* pNewWnd);
    afx_msg BOOL OnEraseBkgnd(CDC* pDC);
    afx_msg void OnShowWindow(BOOL bShow, UINT nStatus);
    afx_msg void OnInitMenu(CMenu* pMenu);
    afx_msg LRESULT OnSetMessageString(WPARAM wParam, LPARAM lParam);
    afx_msg LRESULT OnIdleUpdateCmdUI(WPARAM wParam, LPARAM lParam);
    afx_msg BOOL OnToolTipText(UINT id, NMHDR* pNMHDR, LRESULT* pResult);
    DECLARE_MESSAGE_MAP()

private:
    // ---- filling the tool bars ----
    void RebuildBars();
    CCommandTree MakeTree() const;
    void SetBars(const CCommandTree& tree);
    void SetBar(const CCommandTree& buttons, CIVCToolBar* pBar);
    void ResetBar(CIVCToolBar* pBar);
    void HideUnusedBar(CIVCToolBar* pBar);

    // ---- floating tool bars are hidden and shown with the frame ----
    void UpdateFloatingBars(BOOL bFrameVisible);
    void CollectHiddenBars();
    void ShowHiddenBars();
    void LoadHiddenBars();
    void SaveHiddenBars();

    std::array<CIVCToolBar, IMAGE_GROUP_COUNT> m_aBars;
    bool m_bLargeButtons = false;
    std::vector<UINT> m_arrHiddenBars; // those that floated and were visible when the frame was hidden
    std::map<UINT, BUTTONINFO> m_mapButtons;
    CCommandGroups m_toolGroups{ID_IVC_GRP_FIRST, IMAGE_GROUP_COUNT};
    CCommandGroups m_menuGroups{ID_IVC_GRP_FIRST,
                                IMAGE_GROUP_COUNT}; // for the states; the view makes the menu
    BOOL m_bToolbarEnabled = TRUE;
    bool m_bSaved = false;
    bool m_bRebuilding = false;
    CMenuChoice m_menuChoice{*this};
};
