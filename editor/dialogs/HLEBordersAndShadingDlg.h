// The property sheet for the lines, shading and shadow of table cells, layout elements and form fields. The
// caller adds the pages it wants, in the order of this file. Each page writes its part of the record when it
// is left.
#pragma once

#include "editor/dialogs/HLEDialog.h"
#include "editor/dialogs/HLEGridLineCtrl.h"
#include "editor/dialogs/HLEImageRadioButton.h"
#include "editor/dialogs/HLELineChooser.h"
#include "editor/view/controls/HLELineButton.h"
#include "editor/view/controls/HLEUnitEdit.h"
#include "frame/pickers/HLEColorGrid.h"
#include "frame/pickers/HLECornerComboBox.h"
#include "frame/pickers/HLEPatternComboBox.h"

// The optional controls of a page: rounded corners, or patterns.
inline constexpr DWORD HLE_OPTIONS_HIDDEN = 0, HLE_OPTIONS_SHOWN = 0x10000000,
                       HLE_OPTIONS_DISABLED = 0x18000000;

class CHLEBordersAndShadingDlg : public CHLEPropertySheet {
public:
    CHLEBordersAndShadingDlg(UINT nCaptionID, CHLEView* pView, UINT nFirstPage = 0);

    LLEBorderAttr m_border; // set before the run; after OK `changed` says what to apply

private:
    friend class CHLEBorderSheetPage;

    // These exist once and move to the active page.
    CHLEGridLineCtrl m_preview;
    CComboBox m_comboScope;
    CStatic m_labelScope;
};

// What the three pages do alike with the sheet's record, preview and scope.
class CHLEBorderSheetPage : public CHLEPropertyPage {
protected:
    CHLEBorderSheetPage(UINT nTemplate, const HLEHelpTopics& help, DWORD dwOptions);

    BOOL OnInitDialog() override;
    BOOL OnSetActive() override;
    virtual void OnScopeChanged() {}
    afx_msg void OnScopeChosen();
    DECLARE_MESSAGE_MAP()

    LLEBorderAttr& GetBorder() const { return GetSheet().m_border; }
    CHLEGridLineCtrl& GetPreview() const { return GetSheet().m_preview; }
    int GetUnit() const { return GetSheet().m_link.GetUnit(); }
    bool HasOptions() const { return m_dwOptions == HLE_OPTIONS_SHOWN; }
    void InitOptions(std::initializer_list<int> ids);
    void StoreScopeAndLines();

private:
    CHLEBordersAndShadingDlg& GetSheet() const { return GetSheetAs<CHLEBordersAndShadingDlg>(); }
    void LoadPreview();
    void FillScopes();

    const DWORD m_dwOptions;
    bool m_bShowsScope = false;
};

// A length that can be switched off. Its field is then empty and disabled, and the value is remembered.
class CHLEOptionalLength {
public:
    void Attach(CDataExchange* pDX, int nEditID, int nSpinID);
    void Init(int nUnit, bool bOn, int nTwips);
    void Switch(bool bOn);

    CHLEUnitEdit m_edit;

private:
    void Show(bool bOn);

    CHLEUnitSpinCtrl m_spin;
    int m_nRemembered = 0;
};

class CHLEBordersPage : public CHLEBorderSheetPage {
    DECLARE_DYNCREATE(CHLEBordersPage)
public:
    explicit CHLEBordersPage(DWORD dwOptions = HLE_OPTIONS_HIDDEN);

protected:
    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnInitDialog() override;
    BOOL OnSetActive() override;
    BOOL OnKillActive() override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    void OnScopeChanged() override;
    afx_msg void OnPresetClicked(UINT nID);
    afx_msg void OnSideClicked(UINT nID);
    afx_msg void OnRoundedClicked();
    afx_msg void OnRadiusSpin(NMHDR* pHeader, LRESULT* pResult);
    DECLARE_MESSAGE_MAP()

private:
    enum Preset { None, Box, All, Custom };

    Preset GetPresetOfRecord() const;
    bool HasInnerSides();
    void UpdatePresets();
    void UpdateSideButtons();
    void ApplyPreset();
    void RestylePresentSides();

    CHLELineChooser m_chooser;
    CHLELineButton m_sideButtons[CHLEGridLineCtrl::SideCount];
    CHLEImageRadioButton m_presetButtons[4];
    CHLEOptionalLength m_radius;
    Preset m_preset = Custom;
};

class CHLEShadingPage : public CHLEBorderSheetPage {
    DECLARE_DYNCREATE(CHLEShadingPage)
public:
    explicit CHLEShadingPage(DWORD dwOptions = HLE_OPTIONS_HIDDEN);

protected:
    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnInitDialog() override;
    BOOL OnKillActive() override;
    void OnScopeChanged() override;
    afx_msg void OnFillChosen();
    afx_msg void OnMoreColors();
    afx_msg void OnPatternChosen();
    DECLARE_MESSAGE_MAP()

private:
    void UpdateShading();

    CHLEColorGrid m_grid;
    CHLEPatternComboBox m_comboPattern;
    CHLEColorComboBox m_comboColor;
    bool m_bOpen = false; // the grid reports the page's own selection too
};

class CHLEShadowPage : public CHLEBorderSheetPage {
    DECLARE_DYNCREATE(CHLEShadowPage)
public:
    CHLEShadowPage();

protected:
    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnInitDialog() override;
    BOOL OnKillActive() override;
    afx_msg void OnCornerChosen();
    afx_msg void OnDistanceSpin(NMHDR* pHeader, LRESULT* pResult);
    DECLARE_MESSAGE_MAP()

private:
    CHLECornerComboBox m_comboCorner;
    CHLEOptionalLength m_distance;
};
