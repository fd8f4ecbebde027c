// The formatting tool bar: boxes for style, font and size, which show and set those of the selection, among
// ordinary buttons.
#pragma once

#include "editor/dialogs/HLEFontComboBox.h"
#include "editor/view/EditorToolBar.h"
#include "editor/view/controls/HLEStyleComboBox.h"
#include "editor/view/controls/HLETip.h"
#include "toolkit/engine/LLERecords.h"

#include <array>

class CHLEView;

class CHLEFormatBar : public CEditorToolBar {
public:
    void SetView(CHLEView* pView) { m_pView = pView; } // null before the view goes
    void PlaceCombos();                                // after each loading of the buttons
    // LLE_DIRECTION_ of the selection at the last update; the frame chooses the buttons' pictures by it.
    int GetTextFlow() const { return m_nDirection; }

    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    CSize CalcDynamicLayout(int nLength, DWORD dwMode) override;
    void OnUpdateCmdUI(CFrameWnd* pTarget, BOOL bDisableWithoutHandler) override;

protected:
    afx_msg int OnCreate(LPCREATESTRUCT pCreate);
    afx_msg void OnDestroy();
    afx_msg void OnLButtonDown(UINT nFlags, CPoint point);
    afx_msg void OnTimer(UINT_PTR nID);
    afx_msg LRESULT OnUpdateStyleList(WPARAM wParam, LPARAM lParam);
    afx_msg LRESULT OnPrinterChanged(WPARAM wParam, LPARAM lParam);
    afx_msg LRESULT OnStyleDrawn(WPARAM nID, LPARAM item);
    afx_msg void OnChoiceMade(UINT nID);
    afx_msg void OnChoiceCancelled(UINT nID);
    afx_msg void OnListClosed(UINT nID);
    afx_msg void OnReturn(UINT nID, NMHDR* pHeader, LRESULT* pResult);
    afx_msg void OnEscape(UINT nID, NMHDR* pHeader, LRESULT* pResult);
    afx_msg void OnSizeDropDown();
    DECLARE_MESSAGE_MAP()

private:
    struct Box {
        CHLELocalComboBox& combo;
        UINT nID;
    };
    std::array<Box, 3> GetBoxes();
    void MoveCombos();

    bool HasFocusInBox() const;
    void FillFonts();
    void ShowStyle(const LLEContext& context);
    void ShowSelection(const LLEContext& context);
    void Apply(UINT nID);
    void ApplyStyle();
    void ApplyFont();
    void ApplySize();
    CString DescribeStyle(int nItem) const;
    void HideTip();

    CHLEView* m_pView = nullptr;
    CDC m_dcPrinter;
    CHLEStyleComboBox m_comboStyle;
    CHLEFontComboBox m_comboFont;
    CHLEFontSizeComboBox m_comboSize;
    CHLETip m_tip;
    CRect m_rectTipItem;    // on the screen: the entry that the tip describes
    bool m_bChosen = false; // the open list is closing on a choice
    int m_nDirection = LLE_DIRECTION_HORIZONTAL;
};
