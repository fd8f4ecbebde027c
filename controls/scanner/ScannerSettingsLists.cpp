// What the lists of the settings window offer.
#include "controls/scanner/ScannerLists.h"
#include "controls/scanner/ScannerSettings.h"
#include "controls/scanner/ScannerTrace.h"

#include <algorithm>
#include <span>

namespace {

// One choice of a list: the scanner's flag for it and the string resource that names it.
struct Entry {
    LONG flag;
    UINT nTextID;
};

// Used only to build the constant table below. A resolution missing from SCAN_RESOLUTIONS would
// dereference the end of the array, which a constant expression forbids, so the mistake stops the
// build.
constexpr LONG FlagOf(LONG nDpi) {
    return std::ranges::find(SCAN_RESOLUTIONS, nDpi, &ScanResolution::dpi)->flag;
}

// 0 for a flag that stands for no fixed resolution.
LONG DpiOf(LONG nFlag) {
    const auto row = std::ranges::find(SCAN_RESOLUTIONS, nFlag, &ScanResolution::flag);
    return row == std::end(SCAN_RESOLUTIONS) ? 0 : row->dpi;
}

// clang-format off
constexpr Entry g_Resolutions[] = {
    {FlagOf(75), 4150},   {FlagOf(100), 4151},  {FlagOf(150), 4152},  {FlagOf(200), 4153},  {FlagOf(240), 4154},
    {FlagOf(300), 4155},  {FlagOf(400), 4156},  {FlagOf(600), 4157},  {FlagOf(800), 4158},  {FlagOf(1200), 4159},
    {FlagOf(1600), 4160}, {FlagOf(2400), 4161}, {FlagOf(3200), 4162}, {FlagOf(4800), 4163},
    {SCAN_RESOLUTION_HIGHEST, 4164}, {SCAN_RESOLUTION_CURRENT, 4165}};
constexpr Entry g_PaperSources[] = {
    {SCAN_FLATBED, 4122}, {SCAN_TRANSPARENCY, 4123}, {SCAN_FEEDER, 4124}, {SCAN_HANDFED, 4126}, {SCAN_ANYSOURCE, 4127}};
constexpr Entry g_ADFModes[] = {{SCAN_FEED_DEFAULT, 4280}, {SCAN_FEED_ONE, 4281}, {SCAN_FEED_ALL, 4282}};
constexpr Entry g_Orientations[] = {
    {SCAN_UPRIGHT, 4140}, {SCAN_TURNRIGHT, 4141}, {SCAN_TURNOVER, 4142}, {SCAN_TURNLEFT, 4143}, {SCAN_TURNASNEEDED, 4144}};
constexpr Entry g_DuplexModes[] = {{SCAN_FRONTONLY, 4070}, {SCAN_DUPLEXBOOK, 4071}, {SCAN_DUPLEXPAD, 4072}};
constexpr Entry g_StartModes[] = {{SCAN_START_OWNWINDOW, 4080}, {SCAN_START_DIRECT, 4081}, {SCAN_START_OWNSETTINGS, 4082}};
constexpr Entry g_ColorModes[] = {
    {SCAN_BLACKWHITE, 4090}, {SCAN_HALFTONE, 4091}, {SCAN_GREY16, 4094}, {SCAN_GREY, 4095}, {SCAN_COLOUR, 4099}};
constexpr Entry g_DropoutColors[] = {
    {SCAN_DROPOUT_NONE, 4110}, {SCAN_DROPOUT_RED, 4111}, {SCAN_DROPOUT_GREEN, 4112}, {SCAN_DROPOUT_BLUE, 4113},
    {SCAN_DROPOUT_CYAN, 4114}, {SCAN_DROPOUT_MAGENTA, 4115}, {SCAN_DROPOUT_YELLOW, 4116}};
// clang-format on

// The bits of a value that its list does not choose; they go back to the scanner as they came.
constexpr LONG otherStartBits = ~0xF0, otherColorBits = 0xF000, otherDropoutBits = ~0x7F;

// Offers the entries that the scanner supports and selects the one that matches `nValue`. If none
// matches, nothing is selected, and SelectedData then gives -1.
void FillList(CComboBox& combo, std::span<const Entry> entries, LONG nSupported, LONG nValue,
              LONG nKeptBits = 0) {
    combo.ResetContent();
    for (const Entry& entry : entries) {
        // An entry with flag 0 has no bit to test against the mask, so it is always offered.
        if (entry.flag && !(entry.flag & nSupported))
            continue;
        // The entry carries the kept bits along with its flag, so storing the item data as the new
        // value loses nothing. With otherStartBits, a value of 0x13 keeps 0x03, and an entry with
        // flag 0x20 stores 0x23.
        const int index = AddEntry(combo, LoadText(entry.nTextID), entry.flag | (nValue & nKeptBits));
        // The comparison serves entries with flag 0, which the bit test can never match. If the
        // value has the bits of several entries, the last one stays selected.
        if (entry.flag & nValue || entry.flag == nValue)
            combo.SetCurSel(index);
    }
    // With one entry or none there is nothing to choose.
    combo.EnableWindow(combo.GetCount() > 1);
}

} // namespace

void CScannerSettings::LoadGenCombos(CComboBox& comboPaperSource, CComboBox& comboResolution,
                                     CComboBox& comboOrientation, CComboBox& comboADFModes) {
    TRACE_CALL(
        "ScannerSettings.LoadGenCombos",
        "comboPaperSource = 0x%x, comboResolution = 0x%x, comboOrientation = 0x%x, comboADFModes = 0x%x",
        &comboPaperSource, &comboResolution, &comboOrientation, &comboADFModes);
    FillList(comboPaperSource, g_PaperSources, m_nPaperSources, m_nPaperSource);
    FillList(comboOrientation, g_Orientations, m_nOrientations, m_nOrientation);
    // When the scanner could not tell its feeder modes, an empty span leaves the list empty and
    // disabled.
    FillList(comboADFModes, m_nADFModes ? g_ADFModes : std::span<const Entry>(), m_nADFModes.value_or(0),
             m_nADFMode);

    // m_nResolution is in dpi while the entries hold flags, so FillList cannot find the selection;
    // the loop below does.
    FillList(comboResolution, g_Resolutions, m_nResolutions, /*nValue*/ 0);
    int nNearest = 0;
    int64_t nLeastDistance = INT64_MAX;
    for (int i = 0; i < comboResolution.GetCount(); ++i) {
        const LONG nDpi = DpiOf(LONG(comboResolution.GetItemData(i)));
        const int64_t nDistance = std::abs(int64_t(m_nResolution) - nDpi);
        m_nMaxResolution = std::max(m_nMaxResolution, nDpi);
        // Entries without a fixed resolution have 0 dpi and are passed over. For 250 dpi and a
        // list of 200, 240 and 300, the distances are 50, 10 and 50, so 240 is chosen; on a tie
        // the earlier entry stays.
        if (nDpi > 0 && nDistance < nLeastDistance) {
            nLeastDistance = nDistance;
            nNearest = i;
        }
    }
    comboResolution.SetCurSel(nNearest);
    // Brings m_nResolution in line with what the list shows. m_bModified is not set, so this
    // adjustment alone is not sent to the scanner.
    SetResolution(SelectedData(comboResolution));
}

void CScannerSettings::SetResolution(LONG SelectedRsdrs) {
    TRACE_CALL("ScannerSettings.SetResolution", "SelectedRsdrs = %i", SelectedRsdrs);
    // Turns the chosen flag into dpi. The highest resolution depends on the maximum that
    // LoadGenCombos found, so that has to run first. A flag that yields no dpi leaves the present
    // resolution alone.
    if (SelectedRsdrs == SCAN_RESOLUTION_HIGHEST && m_nMaxResolution > 0)
        m_nResolution = m_nMaxResolution;
    else if (SelectedRsdrs == SCAN_RESOLUTION_CURRENT)
        m_nResolution = m_nLoadedResolution;
    else if (const LONG nDpi = DpiOf(SelectedRsdrs))
        m_nResolution = nDpi;
}

void CScannerSettings::LoadAdvCombos(CComboBox& comboDuplexMode, CComboBox& comboStartMode,
                                     CButton& checkKeepUI, CComboBox& comboColorMode,
                                     CComboBox& comboDropout) {
    TRACE_CALL("ScannerSettings.LoadAdvCombos",
               "pDuplexModeCombo = 0x%x, pStartModeCombo = 0x%x, pKeepUI = 0x%x, pColorModeCombo = 0x%x, "
               "pDropoutCombo = 0x%x",
               &comboDuplexMode, &comboStartMode, &checkKeepUI, &comboColorMode, &comboDropout);
    // The supported flags and present values come from LoadAdvancedSettings, which has to run
    // before this. Duplex passes no bits to keep, unlike the three lists after it.
    FillList(comboDuplexMode, g_DuplexModes, m_nDuplexModes, m_nDuplexMode);
    FillList(comboStartMode, g_StartModes, m_nStartModes, m_nStartMode, otherStartBits);
    checkKeepUI.SetCheck(m_bKeepUI);
    // Tests the bit instead of comparing the whole value, since the start mode may carry other
    // bits as well.
    checkKeepUI.EnableWindow(!(m_nStartMode & SCAN_START_DIRECT));
    // Keeps only the bits in 0xF000: a value of 0x1002 adds 0x1000 to each entry's flag.
    FillList(comboColorMode, g_ColorModes, m_nColorModes, m_nColorMode, otherColorBits);
    FillList(comboDropout, g_DropoutColors, m_nDropoutColors, m_nDropoutColor, otherDropoutBits);
}
