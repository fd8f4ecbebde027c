// Edits the font and the character format. The results hold only what the person has changed.
#pragma once

#include "editor/dialogs/HLEDialog.h"
#include "editor/dialogs/HLEFontComboBox.h"
#include "editor/dialogs/HLEFontPreview.h"
#include "editor/view/controls/HLEUnitEdit.h"
#include "frame/pickers/HLEColorComboBox.h"

class CHLEFontDlg : public CHLEDialog {
public:
    CHLEFontDlg(CHLEView* pView, CWnd* pParent);

    // Before the run.
    LLEFontAttr m_fontSource{.name = {}}; // no name: mixed
    LLECharFormat m_cfSource{.mask = 0};
    CDC* m_pPrinterDC = nullptr;
    int m_nFocusID = 0; // IDC_FONT_SIZE, say

    // After OK.
    LLEFontAttr m_fontResult{.name = {}}; // no name: unchanged
    LLECharFormat m_cfResult{.mask = 0};

protected:
    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnInitDialog() override;
    void OnOK() override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    afx_msg void OnReturn(UINT nID, NMHDR* pHeader, LRESULT* pResult);
    afx_msg void OnEffectClicked(UINT nID);
    afx_msg void OnSpacingKindChosen();
    afx_msg void OnSpacingTyped();
    afx_msg void OnSpacingSpin(NMHDR* pHeader, LRESULT* pResult);
    DECLARE_MESSAGE_MAP()

private:
    enum SpacingKind { Normal, Expanded, Condensed };

    void InitColor(CHLEColorComboBox& combo, DWORD dwBit, int nColor);
    void InitEffect(int nID, DWORD dwBit, bool bOn);
    void RefillSizes();
    void ShowSpacing(int nTwips);
    int GetSpacing();
    int GetPosition() const;
    LOGFONT BuildPreviewFont();
    void UpdatePreview();

    void ReadChoices(LLECharFormat& format) const;
    BOOL CheckStyle(LLECharFormat& format);
    BOOL CheckSize(LLECharFormat& format);
    BOOL CheckScale(LLECharFormat& format);
    BOOL CheckSpacing(LLECharFormat& format);
    BOOL CheckFace();

    CHLEFontComboBox m_comboFace;
    CHLELocalComboBox m_comboStyle;
    CHLEFontSizeComboBox m_comboSize;
    CHLEScaleComboBox m_comboScale;
    CComboBox m_comboUnderline, m_comboSpacing;
    CHLEColorComboBox m_comboColor, m_comboBackground;
    CHLEUnitEdit m_editSpacing;
    CHLEUnitSpinCtrl m_spinSpacing;
    CHLEFontPreview m_preview;
    DWORD m_dwChanged = 0; // LLE_CHAR_ bits of the fields that the person has touched
    bool m_bOpen = false;  // all fields are filled
};
