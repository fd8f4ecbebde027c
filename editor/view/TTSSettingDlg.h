// Chooses the speech engine, the voice, and how fast and loud it speaks.
#pragma once

#include "editor/dialogs/HLEDialog.h"
#include "toolkit/speech/TTSManager.h"

class CTTSSettingDlg : public CHLEDialog {
public:
    CTTSSettingDlg(CHLEView* pView, ITTSManager& manager);

protected:
    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnInitDialog() override;
    void OnOK() override;
    afx_msg void FillVoices();
    afx_msg void OnDefaults();
    DECLARE_MESSAGE_MAP()

private:
    struct Choice {
        CString strEngine, strVoice, strVariant;
    };
    void ShowRateAndVolume();
    void SetSlider(CSliderCtrl& slider, int nFirstLabelID, int nMin, int nMax, int nValue);

    ITTSManager& m_manager;
    CComboBox m_comboEngine, m_comboVoice;
    CSliderCtrl m_sliderRate, m_sliderVolume; // upright: the greatest value is at the top
    std::vector<Choice> m_choices;            // as in the voice box
};
