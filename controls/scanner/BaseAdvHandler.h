// The logic of the advanced items and the scan area, for the advanced page and the single dialog alike. The
// owner binds the controls and passes their notifications on; the handler edits the settings.
#pragma once

#include "controls/scanner/ScanGeometry.h"
#include "controls/scanner/ScanPreview.h"
#include "controls/scanner/ScannerSettings.h"
#include "platform/mfc/Dialog.h"

class CBaseAdvHandler {
protected:
    CBaseAdvHandler(CWnd& owner, const char* szOwnerName, CScannerSettings& settings);
    ~CBaseAdvHandler();

    void BindAdvControls(CDataExchange* pDX);
    void UpdateAdvControls();                // from the settings
    bool OnAdvCommand(UINT nID, UINT nCode); // returns whether the person has changed a setting

private:
    void EnableAdvControls();
    void EnableScanPreviewGroup(bool bEnable);
    void UpdateDropoutCLRCombo();
    void ShowPaper(); // drops the test scan
    void ShowScanArea();
    void UpdateMargins();
    bool ValidateMargin(Edge edge, int lNewVal);

    void OnChangeDuplexMode();
    void OnChangeStartMode();
    void OnBnKeepUIClicked();
    void OnChangeColorMode();
    void OnChangeDropoutColor();
    void OnAreaDragged();
    template <Edge edge>
    void OnChangedMargin();
    void OnBnTestScanClicked();

    CWnd& m_owner;
    const char* const m_szOwnerName; // in the log
    CScannerSettings& m_settings;
    bool m_bFilling = false; // notifications come from the handler's own changes

    CComboBox m_comboDuplex, m_comboStartMode, m_comboColorMode, m_comboDropout;
    CButton m_checkKeepUI, m_buttonTestScan;
    CScanPreview m_preview;
    std::array<CEdit, EDGE_COUNT> m_editMargins;
    std::array<int, EDGE_COUNT> m_margins{}; // as last accepted
};
