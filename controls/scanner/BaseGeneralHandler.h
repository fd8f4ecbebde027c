// The logic of the general items, for the general page and the single dialog alike. The owner binds the
// controls and passes their notifications on; the handler edits the settings.
#pragma once

#include "controls/scanner/ScannerSettings.h"
#include "platform/mfc/Dialog.h"

class CBaseGeneralHandler {
protected:
    CBaseGeneralHandler(CWnd& owner, CScannerSettings& settings) : m_owner(owner), m_settings(settings) {}

    void BindGenControls(CDataExchange* pDX);
    void UpdateGenControls(); // from the settings
    void EnableGenControls();
    // Both return whether the person has changed a setting.
    bool OnGenCommand(UINT nID, UINT nCode);
    bool OnGenScroll(const CWnd* pSender);

private:
    // A slider with its number field and its button for the default.
    struct CLevelControls {
        LONG& nValue;
        const LONG &nDefault, &nMax;
        const bool& bNotOffered;
        CSliderCtrl slider;
        CEdit edit;
        CButton buttonDefault;

        void Fill();
        void Show(); // the value, or the default while that is automatic
        void Enable(bool bEnable);
        void OnEditChange();
    };

    void OnBnClickedSpcButtonDefBrightness();
    void OnBnClickedSpcButtonDefContrast();
    void OnBnClickedButtonAutoBrightness();
    void OnBrightnessEditChange();
    void OnContrastEditChange();
    void OnChangePaperSource();
    void OnChangePaperSize();
    void OnChangeResolution();
    void OnChangeOrientation();
    void OnChangeADF();
    void OnBnClickedRadioPortrait();
    void OnBnClickedRadioLandscape();

    bool AskForCustomSize(); // false: the owner has been destroyed meanwhile
    void TurnPaper(bool bPortrait);
    void UpdateOrientationButtons();
    void UpdateADFCombo();
    bool HasFeeder() const;

    CWnd& m_owner;
    CScannerSettings& m_settings;
    bool m_bFilling = false; // notifications come from the handler's own changes

    CLevelControls m_brightness{m_settings.m_nBrightness, m_settings.m_nDefBrightness,
                                m_settings.m_nMaxBrightness, m_settings.m_bNoBrightness};
    CLevelControls m_contrast{m_settings.m_nContrast, m_settings.m_nDefContrast, m_settings.m_nMaxContrast,
                              m_settings.m_bNoContrast};
    CButton m_checkAutoBrightness, m_radioPortrait, m_radioLandscape;
    CComboBox m_comboPaperSource, m_comboPaperSize, m_comboResolution, m_comboOrientation, m_comboADF;
};
