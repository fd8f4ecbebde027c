/*
 * Moves values between the scanner and the members that the settings window edits. Loading first
 * reads a backup and then fills the members from it and from the scanner's flags of what it
 * supports. Saving goes the other way: the members are collected into one set, which is written
 * only after a change and then read back as the new backup. A test scan writes such a set for the
 * length of one scan and then puts the backup back.
 */
#include "controls/scanner/ScannerSettings.h"

#include "controls/scanner/ScannerTrace.h"
#include "frame/control/PropertyTable.h"

#include <algorithm>

namespace {

using enum CScannerValues::Name;
using Value = CScannerValues::Value;

CString ReadText(IScanner& scanner, HRESULT (IScanner::*get)(BSTR*)) {
    CComBSTR text;
    // A call can succeed and still leave the string null; both that and a failure give an empty
    // text.
    return SUCCEEDED((scanner.*get)(&text)) && text ? CString(text.m_str) : CString();
}

LONG ReadFlags(IScanner& scanner, HRESULT (IScanner::*get)(LONG*)) {
    LONG nFlags = 0;
    return SUCCEEDED((scanner.*get)(&nFlags)) ? nFlags : 0;
}

// The part of x, y, width and height that lies on the paper; the whole paper if there is none.
CRect AreaOnPaper(const Value& area, CSize paper) {
    // Sums are made in 64 bits, since a position plus a size from the scanner could overflow 32
    // bits. On paper 10200 wide, x = 9000 with a width of 3000 becomes 9000 to 10200.
    const auto within = [](int64_t place, int extent) { return int(std::clamp<int64_t>(place, 0, extent)); };
    const CRect rect(within(area[0], paper.cx), within(area[1], paper.cy),
                     within(int64_t(area[0]) + area[2], paper.cx),
                     within(int64_t(area[1]) + area[3], paper.cy));
    return rect.IsRectEmpty() ? CRect(CPoint(), paper) : rect;
}

} // namespace

// Any unit other than inches is taken as centimetres, so the rest of the class has just two cases.
CScannerSettings::CScannerSettings(IScanner& scanner, eUnitType eUnit)
    : m_pScanner(&scanner), m_eUnit(eUnit == UT_INCHES ? UT_INCHES : UT_CENTIMETERS) {
    TRACE_SCOPE("CScannerSettings.CScannerSettings", "IScanner = 0x%x", &scanner);
}

CScannerSettings::~CScannerSettings() {
    TRACE_MESSAGE(Info, "CScannerSettings.~CScannerSettings Return ", 0);
}

// ---- loading ----

void CScannerSettings::LoadSettings() {
    TRACE_CALL("ScannerSettings.LoadSettings");
    // Must come first, because the two loaders take their values from m_original. The general
    // settings come before the advanced ones, which need the paper size.
    BackUpOriginalSettings();
    LoadGeneralSettings();
    LoadAdvancedSettings();
}

void CScannerSettings::LoadDefaults() {
    // Resets the scanner itself, not just the window's values; these are then read from it as
    // usual.
    m_pScanner->Reset();
    LoadSettings();
}

void CScannerSettings::TakeOriginal(CScannerValues::Name name, LONG& nValue) const {
    // A value that the backup lacks leaves the member as it was. For values with several numbers,
    // only the first is taken here.
    if (m_original[name])
        nValue = m_original[name]->front();
}

void CScannerSettings::LoadGeneralSettings() {
    TRACE_CALL("ScannerSettings.LoadGeneralSettings");
    IScanner& scanner = *m_pScanner;
    m_strScannerText1 = ReadText(scanner, &IScanner::GetModel);
    m_strScannerText2 = ReadText(scanner, &IScanner::GetDriver);

    VARIANT_BOOL bAutomatic = VARIANT_FALSE;
    // The chain stops at the first failure, so the default and the maximum are reliable only while
    // m_bNoBrightness is false.
    m_bNoBrightness = FAILED(scanner.IsAutoBrightnessSupported(&bAutomatic)) ||
                      FAILED(scanner.GetDefaultBrightness(&m_nDefBrightness)) ||
                      FAILED(scanner.GetMaxBrightness(&m_nMaxBrightness)) || !m_original[Brightness];
    m_bAutoBrightnessSupported = bAutomatic != VARIANT_FALSE;
    TakeOriginal(Brightness, m_nBrightness);
    // Without automatic brightness, the special value would lie outside the range from 0 to the
    // maximum.
    if (m_nBrightness == SCAN_AUTOBRIGHTNESS && !m_bAutoBrightnessSupported)
        m_nBrightness = m_nDefBrightness;
    m_bNoContrast = !m_original[Contrast] || FAILED(scanner.GetDefaultContrast(&m_nDefContrast)) ||
                    FAILED(scanner.GetMaxContrast(&m_nMaxContrast));
    TakeOriginal(Contrast, m_nContrast);

    TakeOriginal(PaperSource, m_nPaperSource);
    m_nPaperSources = ReadFlags(scanner, &IScanner::GetSupportedPaperSources);
    TakeOriginal(Resolution, m_nResolution);
    m_nResolutions = ReadFlags(scanner, &IScanner::GetSupportedResolutions);
    // Remembered as loaded, because m_nResolution soon changes to the nearest listed one;
    // SetResolution returns to this value for SCAN_RESOLUTION_CURRENT.
    m_nLoadedResolution = m_nResolution;
    TakeOriginal(Orientation, m_nOrientation);
    m_nOrientations = ReadFlags(scanner, &IScanner::GetSupportedOrientations);
    if (m_nOrientation == 0)
        m_nOrientation = SCAN_UPRIGHT;
    TakeOriginal(Feeder, m_nADFMode);
    LONG nADFModes = 0;
    // A failed query differs from an answer without flags: with no value the list stays empty,
    // while 0 would still let an entry with flag 0 through.
    m_nADFModes =
        SUCCEEDED(scanner.GetSupportedFeeders(&nADFModes)) ? std::optional(nADFModes) : std::nullopt;

    const Value paper = m_original[PaperSize].value_or(Value{});
    m_sizePaper = CSize(std::max(paper[0], 0), std::max(paper[1], 0));
    LoadMaxPaperSize();
}

void CScannerSettings::LoadAdvancedSettings() {
    TRACE_CALL("ScannerSettings.LoadAdvancedSettings");
    m_nDuplexModes = ReadFlags(*m_pScanner, &IScanner::GetSupportedDuplexModes);
    TakeOriginal(Duplex, m_nDuplexMode);
    m_nStartModes = ReadFlags(*m_pScanner, &IScanner::GetSupportedStartModes);
    TakeOriginal(StartMode, m_nStartMode);
    // The second number of the start mode tells whether to keep the scanner's window. It is
    // dropped for a direct start, where the checkbox is disabled too.
    m_bKeepUI = m_original[StartMode] && (*m_original[StartMode])[1] == VARIANT_TRUE &&
                m_nStartMode != SCAN_START_DIRECT;
    m_nColorModes = ReadFlags(*m_pScanner, &IScanner::GetSupportedColorModes);
    TakeOriginal(ColorMode, m_nColorMode);
    m_nDropoutColors = ReadFlags(*m_pScanner, &IScanner::GetSupportedDropoutColors);
    TakeOriginal(DropoutColor, m_nDropoutColor);
    // Without a stored area the zeros give an empty rectangle, which AreaOnPaper turns into the
    // whole paper. Needs m_sizePaper, so the general settings must be loaded already.
    m_rcScanArea = AreaOnPaper(m_original[ScanArea].value_or(Value{}), m_sizePaper);
}

// ---- saving ----

void CScannerSettings::SaveGeneralSettings(CScannerValues& values) const {
    TRACE_CALL("ScannerSettings.SaveGeneralSettings");
    // A value that the scanner could not supply stays unset instead of being sent with a made-up
    // number.
    if (!m_bNoBrightness)
        values[Brightness] = Value{m_nBrightness};
    if (!m_bNoContrast)
        values[Contrast] = Value{m_nContrast};
    values[PaperSource] = Value{m_nPaperSource};
    values[Feeder] = Value{m_nADFMode};
    if (m_sizePaper.cx > 0 && m_sizePaper.cy > 0)
        values[PaperSize] = Value{m_sizePaper.cx, m_sizePaper.cy};
    values[Resolution] = Value{m_nResolution};
    values[Orientation] = Value{m_nOrientation};
}

void CScannerSettings::SaveAdvancedSettings(CScannerValues& values) const {
    TRACE_CALL("ScannerSettings.SaveAdvancedSettings");
    values[Duplex] = Value{m_nDuplexMode};
    values[StartMode] = Value{m_nStartMode, ToVariantBool(m_bKeepUI)};
    values[ColorMode] = Value{m_nColorMode};
    values[DropoutColor] = Value{m_nDropoutColor};
    // Stored as position and size, the form that AreaOnPaper reads: edges 1200, 600, 9000 and
    // 12000 become 1200, 600, 7800 and 11400.
    if (const CRect& area = m_rcScanArea; !area.IsRectEmpty())
        values[ScanArea] = Value{area.left, area.top, area.Width(), area.Height()};
}

CScannerValues CScannerSettings::GetValues() const {
    CScannerValues values;
    SaveGeneralSettings(values);
    SaveAdvancedSettings(values);
    return values;
}

void CScannerSettings::SaveSettings() {
    TRACE_CALL("ScannerSettings.SaveSettings");
    if (!m_bModified) // a list that lacks the scanner's value shows the nearest, which nobody chose
        return;
    GetValues().Write(*m_pScanner);
    // Reads the values back, so the backup holds what the scanner now reports, and clears
    // m_bModified.
    BackUpOriginalSettings();
}

void CScannerSettings::BackUpOriginalSettings() {
    TRACE_CALL("ScannerSettings.BackUpOriginalSettings");
    m_original = CScannerValues::Read(*m_pScanner);
    m_bModified = false;
}

void CScannerSettings::RestoreOriginalSettings() {
    TRACE_CALL("ScannerSettings.RestoreOriginalSettings");
    m_original.Write(*m_pScanner);
}

HRESULT CScannerSettings::PerformTestScan(const CString& strFile) {
    TRACE_SCOPE("ScannerSettings.PerformTestScan");
    // Works on a copy, so turning the orientation upright does not touch the person's choice in
    // m_nOrientation.
    CScannerValues values = GetValues();
    values[Orientation] = Value{SCAN_UPRIGHT}; // the preview shows where the sheet lies in the scanner
    values.RestorableBy(m_original, *m_pScanner).Write(*m_pScanner);
    const HRESULT result = m_pScanner->ScanPages(CComBSTR(strFile), SCAN_FORMAT_BMP, /*reserved*/ 0, 0);
    if (FAILED(result))
        TRACE_MESSAGE(Error,
                      "ScannerSettings.PerformTestScan: function ScanPages failed! HRESULT = ", result);
    // Runs after a failed scan as well. It does not read the scanner again, so the edits and
    // m_bModified survive and can still be saved.
    RestoreOriginalSettings();
    return trace.LogReturn(result);
}
