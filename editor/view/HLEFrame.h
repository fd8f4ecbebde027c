// The frame around an editing view, with the format bar, six more tool bars, the status bar and the rulers.
#pragma once

#include "editor/view/EditorToolBar.h"
#include "toolkit/docking/TearOffFrame.h"

#include <array>
#include <memory>

class CHLEFormatBar;
class CHLERulerLeft;
class CHLERulerTop;
class CHLEView;

struct HLEToolBarStyle {
    BOOL bLargeButtons = FALSE;
    BOOL bToolTips = TRUE;
    BOOL bShortcutKeys = FALSE; // in the tool tips
};

class CHLEFrame : public CTearOffFrameWnd {
    DECLARE_DYNCREATE(CHLEFrame)
public:
    CHLEFrame();
    ~CHLEFrame() override;

    // All are null before the frame's window is created; the view also after its own window has gone.
    CHLEView* GetView() const;
    CHLERulerTop* GetTopRuler() const { return m_pTopRuler.get(); }
    CHLERulerLeft* GetLeftRuler() const { return m_pLeftRuler.get(); }
    CHLEFormatBar* GetFormatBar() const;

    void ShowFormatBar(BOOL bShow) { ShowToolBar(FORMAT_BAR, bShow); }
    void ShowFormDrawingBar(BOOL bShow) { ShowToolBar(FORM_DRAWING_BAR, bShow); }
    void ShowFormArrangeBar(BOOL bShow) { ShowToolBar(FORM_ARRANGE_BAR, bShow); }
    void ShowMarkTextBar(BOOL bShow) { ShowToolBar(MARK_TEXT_BAR, bShow); }
    void ShowFormTabOrderBar(BOOL bShow) { ShowToolBar(FORM_TAB_ORDER_BAR, bShow); }
    void ShowLayoutReorderBar(BOOL bShow) { ShowToolBar(LAYOUT_REORDER_BAR, bShow); }
    void ShowZoneValidationBar(BOOL bShow) { ShowToolBar(ZONE_VALIDATION_BAR, bShow); }
    BOOL IsFormatBarVisible() const { return IsToolBarVisible(FORMAT_BAR); }
    BOOL IsFormDrawingBarVisible() const { return IsToolBarVisible(FORM_DRAWING_BAR); }
    BOOL IsFormArrangeBarVisible() const { return IsToolBarVisible(FORM_ARRANGE_BAR); }
    BOOL IsMarkTextBarVisible() const { return IsToolBarVisible(MARK_TEXT_BAR); }
    void ShowStatusBar(BOOL bShow);
    BOOL IsStatusBarVisible() const;
    // Keeps the user's choice, and shows the rulers that page and view format allow.
    void ShowRulers(BOOL bShow);
    BOOL AreRulersOn() const { return m_bRulersOn; }
    void UpdateRulers(); // lays both out now

    void GetToolBarStyle(HLEToolBarStyle* pStyle) const { *pStyle = m_toolBarStyle; }
    BOOL SetToolBarStyle(const HLEToolBarStyle* pStyle);
    BOOL AddAccelTable(UINT nResourceID);

    virtual void OnUILangChanged();
    BOOL PreCreateWindow(CREATESTRUCT& cs) override;
    afx_msg BOOL OnToolTipText(UINT nID, NMHDR* pHeader, LRESULT* pResult);

protected:
    enum ToolBar {
        FORMAT_BAR,
        FORM_DRAWING_BAR,
        FORM_ARRANGE_BAR,
        MARK_TEXT_BAR,
        FORM_TAB_ORDER_BAR, // from here on they are created when they are first shown
        LAYOUT_REORDER_BAR,
        ZONE_VALIDATION_BAR,
        TOOL_BAR_COUNT
    };

    virtual BOOL OnCreateControlBars();
    BOOL OnCreateClient(LPCREATESTRUCT pCreate, CCreateContext* pContext) override;
    CWnd* GetMessageBar() override { return m_wndStatusBar.m_hWnd ? &m_wndStatusBar : nullptr; }
    std::vector<CControlBar*> GetPermanentToolBars() const;
    void FollowTextFlow(); // turns the format bar's pictures with the text at the caret
    static void SetBarTitle(CControlBar& bar, UINT nTitleID);
    static void ShowToolTip(NMHDR* pHeader, const CString& text, LRESULT* pResult);

    afx_msg int OnCreate(LPCREATESTRUCT pCreate);
    afx_msg void OnInitMenuPopup(CMenu* pMenu, UINT nIndex, BOOL bSystemMenu);
    afx_msg void OnSysColorChange();
    afx_msg LRESULT OnSetMessageString(WPARAM nID, LPARAM pszText);
    afx_msg LRESULT OnIdleUpdateCmdUI(WPARAM wParam, LPARAM lParam);
    afx_msg void OnUpdateToggleBar(CCmdUI* pCmdUI);
    afx_msg void OnToggleRulers();
    afx_msg void OnUpdateToggleRulers(CCmdUI* pCmdUI);
    afx_msg LRESULT OnShowBarMessage(WPARAM bShow, LPARAM);
    afx_msg LRESULT OnDestroyBar(WPARAM pBar, LPARAM);
    DECLARE_MESSAGE_MAP()

    HWND m_hView = nullptr;
    HLEToolBarStyle m_toolBarStyle;
    CSkinnedStatusBar m_wndStatusBar;

private:
    BOOL CreateToolBar(ToolBar which);
    void LoadButtons(ToolBar which);
    void ShowToolBar(ToolBar which, BOOL bShow);
    BOOL IsToolBarVisible(ToolBar which) const;
    CString GetUndoLabel(UINT nID) const;

    std::unique_ptr<CHLERulerTop> m_pTopRuler;
    std::unique_ptr<CHLERulerLeft> m_pLeftRuler;
    BOOL m_bRulersOn = FALSE;
    std::array<std::unique_ptr<CEditorToolBar>, TOOL_BAR_COUNT> m_toolBars;
    int m_nFormatBarFlow; // the text direction that the format bar's pictures show
};
