// Edits alignment, indents and spacing of paragraphs.
#pragma once

#include "editor/dialogs/HLEDialog.h"
#include "editor/dialogs/UnitChecks.h"
#include "toolkit/store/LLEFormats.h"

class CHLEParaDlg : public CHLEDialog {
public:
    CHLEParaDlg(CHLEView* pView, CWnd* pParent, BOOL bHideBullets);

    // Before the run.
    LLEParaFormat m_pfSource{.mask = 0};
    int m_nUnit;                                            // at first the view's
    int m_nColumnLeft = 0, m_nColumnRight = HLE_MAX_LENGTH; // twips; the indents must leave room between them

    LLEParaFormat m_pfResult{.mask = 0}; // after OK

protected:
    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnInitDialog() override;
    void OnOK() override;
    afx_msg void OnFirstKindChosen();
    afx_msg void OnFirstTyped();
    afx_msg void OnRuleChosen();
    afx_msg void OnLineTyped();
    afx_msg void OnSpin(UINT nID, NMHDR* pHeader, LRESULT* pResult);
    afx_msg void OnBulletedClicked();
    afx_msg void OnTabs();
    DECLARE_MESSAGE_MAP()

private:
    enum FirstLineKind { NoIndent, FirstLine, Hanging };

    void ShowFirstLine(int nTwips);
    void UseRule(int nRule);
    BOOL ReadLength(CHLEUnitEdit& edit, int nLower, DWORD dwBit, int& nValue);
    BOOL ReadIndents();
    BOOL ReadLineSpacing();
    void ReadBullets();

    const BOOL m_bHideBullets;
    CComboBox m_comboAlignment, m_comboFirst, m_comboRule;
    CHLEUnitEdit m_editLeft, m_editRight, m_editFirst, m_editBefore, m_editAfter, m_editLine;
    CHLEUnitSpinCtrl m_spins[6];
    CButton m_checkBulleted;
    int m_nRule = -1;
    LLEParaFormat m_pfTabs; // the source with what the tabs dialog has changed
};
