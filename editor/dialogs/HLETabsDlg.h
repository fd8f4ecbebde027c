// Edits the tab stops of paragraphs.
#pragma once

#include "editor/dialogs/HLEDialog.h"
#include "editor/view/controls/HLETabsComboBox.h"
#include "toolkit/store/LLEFormats.h"

class CHLETabsDlg : public CHLEDialog {
public:
    CHLETabsDlg(CHLEView* pView, CWnd* pParent);

    // Before the run.
    LLEParaFormat m_pfSource{.mask = 0};
    int m_nUnit; // at first the view's

    LLEParaFormat m_pfResult{.mask = 0}; // after OK: the source with the new stops

protected:
    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnInitDialog() override;
    void OnOK() override;
    afx_msg void OnPositionSelected();
    afx_msg void OnPositionTyped();
    afx_msg void OnRadioClicked(UINT nID);
    afx_msg void OnSet();
    afx_msg void OnClear();
    afx_msg void OnClearAll();
    DECLARE_MESSAGE_MAP()

private:
    void SetAlignment(int nAlignment);
    void SetLeader(int nLeader);
    BOOL GetTypedTab(LLETab& tab);
    BOOL SetTypedTab();
    void OnListChanged();
    void UpdateButtons();

    CHLETabsComboBox m_comboTabs;
    LLETab m_tab; // alignment and leader as the radio buttons stand for them
    bool m_bListChanged = false;
};
