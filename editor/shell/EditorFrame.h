// The frame of the text editor control. To the bars of its base it adds the docked verifier, the character
// map, the proof bar, the view's scroll bars and the tool bars that the host arranges.
#pragma once

#include "editor/proofing/charmap/CharMapBar.h"
#include "editor/shell/EditorBars.h"
#include "editor/shell/ProofBar.h"
#include "editor/shell/verifier/PopupDlgBar.h"
#include "editor/view/CommandIds.h"
#include "editor/view/HLEFrame.h"
#include "frame/customise/CommandGroups.h"
#include "frame/customise/MenuChoice.h"

class CEditorView;
class CUpdateCmdUIHelper;

class CEditorFrame : public CHLEFrame {
    DECLARE_DYNCREATE(CEditorFrame)
public:
    static constexpr size_t GROUP_COUNT = ID_TEC_GRP_LAST - ID_TEC_GRP_FIRST + 1;

    CEditorFrame() = default;
    ~CEditorFrame() override;

    CEditorView* GetEditorView() const;
    CPopupDlgBar& GetVerifierBar() { return m_wndVerifierBar; }
    CCharMapBar& GetCharMapBar() { return m_wndCharMapBar; }
    CProofBar& GetProofBar() { return m_wndProofBar; }
    HMENU GetCharMapMenu(); // the caller owns it
    void RegisterBars(CUpdateCmdUIHelper* pHelper);
    void UnRegisterBars(CUpdateCmdUIHelper* pHelper);

    CScrollBar* GetScrollBarCtrl(int nBar) const override;
    BOOL PreTranslateMessage(MSG* pMsg) override;
    void OnUILangChanged() override;

    // ---- which bars are shown (EditorFrameBars.cpp) ----
    BOOL IsCharacterBarVisible() const;
    BOOL IsProofBarVisible() const;
    BOOL IsCustomToolbarVisible() const;
    void ShowCharacterBar(BOOL bShow);
    void ShowProofBar(BOOL bShow);
    void ShowCustomToolbar(BOOL bShow);
    void LoadBarState(LPCTSTR pszSection); // all come back hidden; the settings show them
    void SaveBarState(LPCTSTR pszSection);
    // Called before floating bars end with the host's window, which owns them: the last chance to save them.
    std::function<void()> m_beforeBarsEnd;

    // ---- what the host arranges (EditorFrameGroups.cpp); a group is named by its ID_TEC_GRP_ ----
    void SetToolGroup(int nGroup, const CCommandItems& items);
    void SetMenuGroup(int nGroup, const CCommandItems& items);
    void SetTooltips(const CCommandTips& tips);
    BOOL SetToolbarState(const HLEToolBarStyle* pStyle);
    void EnableCustomToolbarRefreshing(BOOL bEnable);
    void RefreshCustomToolbar();
    BOOL OnCmdMsg(UINT nID, int nCode, void* pExtra, AFX_CMDHANDLERINFO* pHandlerInfo) override;
    afx_msg BOOL OnToolTipText(UINT nID, NMHDR* pHeader, LRESULT* pResult);

protected:
    BOOL OnCreateClient(LPCREATESTRUCT pCreate, CCreateContext* pContext) override;
    BOOL OnCreateControlBars() override;
    LRESULT WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) override;

    afx_msg int OnCreate(LPCREATESTRUCT pCreate);
    afx_msg void OnDestroy();
    afx_msg void OnSize(UINT nType, int cx, int cy);
    afx_msg void OnShowWindow(BOOL bShow, UINT nStatus);
    afx_msg LRESULT OnSetMessageString(WPARAM nID, LPARAM pszText);
    afx_msg LRESULT OnIdleUpdateCmdUI(WPARAM wParam, LPARAM lParam);
    afx_msg void OnCharacterBar() { ShowCharacterBar(!IsCharacterBarVisible()); }
    afx_msg void OnCharMapBarCommands(UINT nID) { m_wndCharMapBar.OnCommands(nID); }
    afx_msg void OnUpdateCharMapBarCommands(CCmdUI* pCmdUI) { m_wndCharMapBar.OnUpdateCommands(pCmdUI); }
    afx_msg void OnProofBar() { ShowProofBar(!IsProofBarVisible()); }
    afx_msg void OnCustomToolbar() { ShowCustomToolbar(!IsCustomToolbarVisible()); }
    afx_msg void OnUpdateCustomToolbar(CCmdUI* pCmdUI) { pCmdUI->SetCheck(IsCustomToolbarVisible() ? 1 : 0); }
    afx_msg BOOL OnBarCheck(UINT nID);
    afx_msg void OnUpdateControlBarMenu(CCmdUI* pCmdUI);
    afx_msg BOOL OnBar(UINT nID);
    afx_msg void OnUpdateBar(CCmdUI* pCmdUI);
    DECLARE_MESSAGE_MAP()

private:
    BOOL CreateCustomBars();
    std::vector<CControlBar*> GetFloatableBars();
    std::vector<HWND> GetUpdatedWindows();
    void CollectHiddenBars();
    void ShowHiddenBars();

    CCommandTree MakeTree() const;
    void SetBars(const CCommandTree& tree);
    void SetBar(const CCommandTree& nodes, CTECToolbar* pBar);
    void ResetBar(CTearOffToolBar* pBar);
    void HideUnusedBar(CTearOffToolBar* pBar);

    CPopupDlgBar m_wndVerifierBar;
    CCharMapBar m_wndCharMapBar{CCharMapBar::NO_MENU_BUTTON};
    CProofBar m_wndProofBar;
    CEditorHorzBar m_wndHorzBar;
    CEditorVertBar m_wndVertBar;
    std::vector<UINT> m_hiddenBarIDs; // of floating bars that were hidden with the frame

    CCommandGroups m_toolGroups{ID_TEC_GRP_FIRST, GROUP_COUNT};
    CCommandGroups m_menuGroups{ID_TEC_GRP_FIRST, GROUP_COUNT};
    std::map<UINT, CString> m_tooltips;
    CTECToolbar m_customBars[GROUP_COUNT];
    BOOL m_bRefreshCustomBars = TRUE;
    CMenuChoice m_menuChoice{*this};
    UINT m_nRoutedID = 0; // the command that is being carried out
};

HLEToolBarStyle& GetEditorToolBarStyle(); // what SetToolbarState got last, in any editor
