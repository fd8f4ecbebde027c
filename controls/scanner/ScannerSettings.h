// The scanner's values while a settings window is open. The window edits them here; the scanner gets them on
// OK and Apply, for the length of a test scan, and the paper's source and size at once. Lengths are 1/1200
// inch.
#pragma once

#include "controls/scanner/PaperFormats.h"
#include "controls/scanner/ScannerValues.h"
#include "platform/mfc/Controls.h"

#include <functional>

struct PAPERORIENTATION {
    bool bPortrait = false;
    bool bLandscape = false;
};

class CScannerSettings {
public:
    CScannerSettings(IScanner& scanner, eUnitType eUnit);
    ~CScannerSettings();
    CScannerSettings(const CScannerSettings&) = delete;
    CScannerSettings& operator=(const CScannerSettings&) = delete;

    // ---- the scanner (ScannerSettings.cpp) ----
    void LoadSettings(); // and backs them up
    void LoadDefaults();
    void SaveSettings(); // and backs them up; nothing is sent unless m_bModified
    void RestoreOriginalSettings();
    // One page with the present values. Afterwards the scanner has its backed-up values again.
    HRESULT PerformTestScan(const CString& strFile);

    // In these start modes the scanner ignores all other values, so their items are disabled.
    bool IsLocked() const {
        return m_nStartMode == SCAN_START_OWNWINDOW || m_nStartMode == SCAN_START_OWNSETTINGS;
    }

    // ---- lists (ScannerSettingsLists.cpp) ----
    void LoadGenCombos(CComboBox& comboPaperSource, CComboBox& comboResolution, CComboBox& comboOrientation,
                       CComboBox& comboADFModes);
    void LoadAdvCombos(CComboBox& comboDuplexMode, CComboBox& comboStartMode, CButton& checkKeepUI,
                       CComboBox& comboColorMode, CComboBox& comboDropout);
    void SetResolution(LONG SelectedRsdrs); // a flag of the list

    // ---- paper (ScannerSettingsPaper.cpp) ----
    void SetPaperSource(LONG nPaperSource);        // before the formats that it takes are loaded
    void LoadPaperSize(CComboBox& comboPaperSize); // asks the scanner which formats the source takes
    void ChangeOrientation(CComboBox& comboPaperSize);
    // The new entry, for a row of g_PaperFormats, takes that place in the list; -1 is the end.
    void InsertPaperFormat(CComboBox& comboPaperSize, size_t index, int nWhere) const;
    int GetFirstValidPSFromCombo(const CComboBox& comboPaperSize) const;
    void SetPaperSize(); // sends the chosen format; the scan area becomes the whole paper
    PAPERORIENTATION GetSupportOrientation() const;
    // Has the preview show the paper anew. Unless `bKeep`, the scan area becomes the whole paper.
    void ResetScanRects(bool bKeep);

    const CComPtr<IScanner> m_pScanner;
    const eUnitType m_eUnit;
    bool m_bModified = false;              // by the person, since the last backup
    std::function<void()> m_onPaperChange; // tells the preview

    CString m_strScannerText1, m_strScannerText2;
    LONG m_nBrightness = 0; // from 0 to the maximum, or SCAN_AUTOBRIGHTNESS
    LONG m_nDefBrightness = 0, m_nMaxBrightness = 0;
    bool m_bNoBrightness = true, m_bAutoBrightnessSupported = false;
    LONG m_nContrast = 0, m_nDefContrast = 0, m_nMaxContrast = 0;
    bool m_bNoContrast = true;
    LONG m_nPaperSource = 0;
    LONG m_nADFMode = SCAN_FEED_DEFAULT;
    LONG m_nOrientation = SCAN_UPRIGHT;
    LONG m_nResolution = 0;
    LONG m_nDuplexMode = SCAN_FRONTONLY;
    LONG m_nStartMode = 1; // none of the listed ones
    bool m_bKeepUI = false;
    LONG m_nColorMode = SCAN_BLACKWHITE;
    LONG m_nDropoutColor = SCAN_DROPOUT_NONE;

    LONG m_nPaperSize = PAPER_MAXIMUM; // id of the format
    bool m_bPortrait = true;
    CSize m_sizePaper;
    LONG m_nCustomWidth = 0, m_nCustomHeight = 0;
    LONG m_nMaxWidth = 0, m_nMaxHeight = 0;
    CRect m_rcScanArea; // within the paper; empty only when that is

private:
    void LoadGeneralSettings();
    void LoadAdvancedSettings();
    void LoadMaxPaperSize();
    void SaveGeneralSettings(CScannerValues& values) const;
    void SaveAdvancedSettings(CScannerValues& values) const;
    CScannerValues GetValues() const;
    void BackUpOriginalSettings();
    void TakeOriginal(CScannerValues::Name name, LONG& nValue) const;
    CSize SizeOf(size_t nFormat, bool bPortrait) const;
    void AddPaperFormat(CComboBox& comboPaperSize, size_t nFormat) const;
    void FillPaperList(CComboBox& comboPaperSize); // selects m_nPaperSize, or else the first valid one

    CScannerValues m_original; // what Cancel restores
    LONG m_nLoadedResolution = 0;
    LONG m_nMaxResolution = 0; // among those listed
    // Flags of what the scanner supports.
    LONG m_nPaperSources = 0, m_nOrientations = 0, m_nResolutions = 0;
    LONG m_nDuplexModes = 0, m_nStartModes = 0, m_nColorModes = 0, m_nDropoutColors = 0;
    std::optional<LONG> m_nADFModes;
    std::array<PAPERORIENTATION, g_PaperFormats.size()> m_pOrientationTable;
};
