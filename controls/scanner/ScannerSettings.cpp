#include "controls/scanner/ScannerSettings.h"

#include "frame/control/PropertyTable.h"

#include <algorithm>

constexpr LogChannel traceChannel = LogChannel::Scanner;

namespace {

using enum CScannerValues::Name;

CString ReadText(IScanner& scanner, HRESULT (IScanner::*get)(BSTR*)) {
    CComBSTR text;
    return SUCCEEDED((scanner.*get)(&text)) && text ? CString(text.m_str) : CString();
}

LONG ReadFlags(IScanner& scanner, HRESULT (IScanner::*get)(LONG*)) {
    LONG nFlags = 0;
    return SUCCEEDED((scanner.*get)(&nFlags)) ? nFlags : 0;
}

// The part of x, y, width and height that lies on the paper; the whole paper if there is none.
CRect AreaOnPaper(const CScannerValues::Value& area, CSize paper) {
    const auto within = [](int64_t place, int extent) { return int(std::clamp<int64_t>(place, 0, extent)); };
    const CRect rect(within(area[0], paper.cx), within(area[1], paper.cy),
                     within(int64_t(area[0]) + area[2], paper.cx),
                     within(int64_t(area[1]) + area[3], paper.cy));
    return rect.IsRectEmpty() ? CRect(CPoint(), paper) : rect;
}

} // namespace

CScannerSettings::CScannerSettings(IScanner& scanner, eUnitType eUnit)
    : m_pScanner(&scanner), m_eUnit(eUnit == UT_INCHES ? UT_INCHES : UT_CENTIMETERS) {
    TRACE_SCOPE("CScannerSettings.CScannerSettings", "IScanner = 0x%x", &scanner);
}

CScannerSettings::~CScannerSettings() {
    TRACE_MESSAGE(Info, "CScannerSettings.~CScannerSettings Return ", 0);
}

// ---- loading ----

void CScannerSettings::LoadSettings() {
    TRACE_SCOPE("ScannerSettings.LoadSettings");
    BackUpOriginalSettings();
    LoadGeneralSettings();
    LoadAdvancedSettings();
}

void CScannerSettings::LoadDefaults() {
    m_pScanner->Reset();
    LoadSettings();
}

void CScannerSettings::TakeOriginal(CScannerValues::Name name, LONG& nValue) const {
    if (m_original[name])
        nValue = m_original[name]->front();
}

void CScannerSettings::LoadGeneralSettings() {
    TRACE_SCOPE("ScannerSettings.LoadGeneralSettings");
    IScanner& scanner = *m_pScanner;
    m_strScannerText1 = ReadText(scanner, &IScanner::GetModel);
    m_strScannerText2 = ReadText(scanner, &IScanner::GetDriver);

    VARIANT_BOOL bAutomatic = VARIANT_FALSE;
    m_brightness.bOffered = SUCCEEDED(scanner.IsAutoBrightnessSupported(&bAutomatic)) &&
                            SUCCEEDED(scanner.GetDefaultBrightness(&m_brightness.nDefault)) &&
                            SUCCEEDED(scanner.GetMaxBrightness(&m_brightness.nMax)) && m_original[Brightness];
    m_bAutoBrightnessSupported = bAutomatic != VARIANT_FALSE;
    TakeOriginal(Brightness, m_brightness.nValue);
    if (m_brightness.nValue == SCAN_AUTOBRIGHTNESS && !m_bAutoBrightnessSupported)
        m_brightness.nValue = m_brightness.nDefault;
    m_contrast.bOffered = m_original[Contrast] &&
                          SUCCEEDED(scanner.GetDefaultContrast(&m_contrast.nDefault)) &&
                          SUCCEEDED(scanner.GetMaxContrast(&m_contrast.nMax));
    TakeOriginal(Contrast, m_contrast.nValue);

    TakeOriginal(PaperSource, m_nPaperSource);
    m_nPaperSources = ReadFlags(scanner, &IScanner::GetSupportedPaperSources);
    TakeOriginal(Resolution, m_nResolution);
    m_nResolutions = ReadFlags(scanner, &IScanner::GetSupportedResolutions);
    m_nLoadedResolution = m_nResolution;
    TakeOriginal(Orientation, m_nOrientation);
    m_nOrientations = ReadFlags(scanner, &IScanner::GetSupportedOrientations);
    if (m_nOrientation == 0)
        m_nOrientation = SCAN_UPRIGHT;
    TakeOriginal(Feeder, m_nADFMode);
    LONG nADFModes = 0;
    m_nADFModes =
        SUCCEEDED(scanner.GetSupportedFeeders(&nADFModes)) ? std::optional(nADFModes) : std::nullopt;

    const CScannerValues::Value paper = m_original[PaperSize].value_or(CScannerValues::Value{});
    m_sizePaper = CSize(std::max(paper[0], 0), std::max(paper[1], 0));
    if (FAILED(scanner.GetMaxPaperSize(&m_sizeMax.cx, &m_sizeMax.cy)))
        m_sizeMax = CSize();
}

void CScannerSettings::LoadAdvancedSettings() {
    TRACE_SCOPE("ScannerSettings.LoadAdvancedSettings");
    m_nDuplexModes = ReadFlags(*m_pScanner, &IScanner::GetSupportedDuplexModes);
    TakeOriginal(Duplex, m_nDuplexMode);
    m_nStartModes = ReadFlags(*m_pScanner, &IScanner::GetSupportedStartModes);
    TakeOriginal(StartMode, m_nStartMode);
    m_bKeepUI = m_original[StartMode] && (*m_original[StartMode])[1] == VARIANT_TRUE &&
                m_nStartMode != SCAN_START_DIRECT;
    m_nColorModes = ReadFlags(*m_pScanner, &IScanner::GetSupportedColorModes);
    TakeOriginal(ColorMode, m_nColorMode);
    m_nDropoutColors = ReadFlags(*m_pScanner, &IScanner::GetSupportedDropoutColors);
    TakeOriginal(DropoutColor, m_nDropoutColor);
    m_rcScanArea = AreaOnPaper(m_original[ScanArea].value_or(CScannerValues::Value{}), m_sizePaper);
}

// ---- saving ----

CScannerValues CScannerSettings::GetValues() const {
    using Value = CScannerValues::Value;
    CScannerValues values;
    if (m_brightness.bOffered)
        values[Brightness] = Value{m_brightness.nValue};
    if (m_contrast.bOffered)
        values[Contrast] = Value{m_contrast.nValue};
    if (!m_rcScanArea.IsRectEmpty()) {
        values[PaperSize] = Value{m_sizePaper.cx, m_sizePaper.cy};
        values[ScanArea] =
            Value{m_rcScanArea.left, m_rcScanArea.top, m_rcScanArea.Width(), m_rcScanArea.Height()};
    }
    values[PaperSource] = Value{m_nPaperSource};
    values[Feeder] = Value{m_nADFMode};
    values[Resolution] = Value{m_nResolution};
    values[Orientation] = Value{m_nOrientation};
    values[Duplex] = Value{m_nDuplexMode};
    values[StartMode] = Value{m_nStartMode, ToVariantBool(m_bKeepUI)};
    values[ColorMode] = Value{m_nColorMode};
    values[DropoutColor] = Value{m_nDropoutColor};
    return values;
}

void CScannerSettings::SaveSettings() {
    TRACE_SCOPE("ScannerSettings.SaveSettings");
    if (!m_bModified) // the lists may show the nearest of a value that they don't have
        return;
    GetValues().Write(*m_pScanner);
    BackUpOriginalSettings();
}

void CScannerSettings::BackUpOriginalSettings() {
    TRACE_SCOPE("ScannerSettings.BackUpOriginalSettings");
    m_original = CScannerValues::Read(*m_pScanner);
    m_bModified = false;
}

void CScannerSettings::RestoreOriginalSettings() {
    TRACE_SCOPE("ScannerSettings.RestoreOriginalSettings");
    m_original.Write(*m_pScanner);
}

HRESULT CScannerSettings::PerformTestScan(const CString& strFile) {
    TRACE_SCOPE("ScannerSettings.PerformTestScan");
    GetValues().OnlyThoseOf(m_original).Write(*m_pScanner); // the others could not be put back
    const HRESULT result = m_pScanner->ScanPages(CComBSTR(strFile), SCAN_FORMAT_BMP, 0, 0);
    if (FAILED(result))
        TRACE_MESSAGE(Error,
                      "ScannerSettings.PerformTestScan: function ScanPages failed! HRESULT = ", result);
    RestoreOriginalSettings();
    return trace.LogReturn(result);
}
