// The list of paper formats, and the paper that is chosen in it.
#include "controls/scanner/ResourceIds.h"
#include "controls/scanner/ScannerLists.h"
#include "controls/scanner/ScannerSettings.h"
#include "frame/control/TraceScope.h"

#include <algorithm>

constexpr LogChannel traceChannel = LogChannel::Scanner;

namespace {

constexpr LONG noPaper = -3; // in no list

size_t RowOf(LONG id) {
    return size_t(std::ranges::find(g_PaperFormats, id, &PAPERFORMAT::id) - g_PaperFormats.begin());
}

// A query that fails leaves portrait allowed and landscape not.
bool IsSupported(IScanner& scanner, LONG id, VARIANT_BOOL bPortrait, LONG nSource) {
    VARIANT_BOOL bSupported = bPortrait;
    if (id >= 0)
        scanner.IsPaperSupported(id, bPortrait, nSource, &bSupported);
    return bSupported == VARIANT_TRUE;
}

} // namespace

void CScannerSettings::LoadPaperSize(CComboBox& comboPaperSize) {
    TRACE_SCOPE("ScannerSettings.LoadPaperSize", "comboPaperSize = 0x%x", &comboPaperSize);
    for (size_t i = 0; i < g_PaperFormats.size(); ++i)
        m_orientationTable[i] = {
            IsSupported(*m_pScanner, g_PaperFormats[i].id, VARIANT_TRUE, m_nPaperSource),
            IsSupported(*m_pScanner, g_PaperFormats[i].id, VARIANT_FALSE, m_nPaperSource)};

    const auto choice = IdentifyPaper(m_sizePaper, m_sizeMax, m_eUnit);
    m_nPaperSize = choice ? choice->id : noPaper;
    m_bPortrait = !choice || choice->bPortrait;
    if (m_nPaperSize == PAPER_CUSTOM)
        m_sizeCustom = m_sizePaper;
    FillPaperList(comboPaperSize);
    comboPaperSize.EnableWindow(comboPaperSize.GetCount() > 1);
    if (const CSize shown = SizeOf(RowOf(m_nPaperSize), m_bPortrait); shown != m_sizePaper)
        TakePaper(shown);
}

void CScannerSettings::ChangeOrientation(CComboBox& comboPaperSize) {
    TRACE_SCOPE("ScannerSettings.ChangeOrientation", "comboPaperSize = 0x%x", &comboPaperSize);
    FillPaperList(comboPaperSize);
    SetPaperSize();
}

void CScannerSettings::FillPaperList(CComboBox& comboPaperSize) {
    comboPaperSize.ResetContent();
    for (size_t i = 0; i < g_PaperFormats.size(); ++i)
        if (m_orientationTable[i].bPortrait || m_orientationTable[i].bLandscape)
            AddPaperFormat(comboPaperSize, i);
    const int index = FindData(comboPaperSize, m_nPaperSize);
    comboPaperSize.SetCurSel(index >= 0 ? index : GetFirstValidPSFromCombo(comboPaperSize));
    m_nPaperSize = SelectedData(comboPaperSize);
}

void CScannerSettings::AddPaperFormat(CComboBox& comboPaperSize, size_t nFormat) const {
    const PAPERORIENTATION& allowed = m_orientationTable[nFormat];
    const CSize size = SizeOf(nFormat, !allowed.bLandscape || (allowed.bPortrait && m_bPortrait));
    CString text = LoadText(g_PaperFormats[nFormat].nNameID), number;
    number.Format(u"%.2f", ConvertMeasurementToUnit(size.cx, m_eUnit));
    text.Replace(u"%1", number);
    number.Format(u"%.2f", ConvertMeasurementToUnit(size.cy, m_eUnit));
    text.Replace(u"%2", number);
    text.Replace(u"%3", LoadText(m_eUnit == UT_INCHES ? IDS_SPC_INCH : IDS_SPC_CM));
    AddEntry(comboPaperSize, text, g_PaperFormats[nFormat].id);
}

// The first format of the table; the maximum size when the scanner takes none of them.
int CScannerSettings::GetFirstValidPSFromCombo(const CComboBox& comboPaperSize) const {
    TRACE_SCOPE("ScannerSettings.GetFirstValidPSFromCombo", "comboPaperSize = 0x%x", &comboPaperSize);
    for (int i = 0; i < comboPaperSize.GetCount(); ++i)
        if (const LONG id = LONG(comboPaperSize.GetItemData(i)); id >= 0)
            return trace.LogReturn(std::max(i, FindData(comboPaperSize, TwinForUnit(id, m_eUnit))));
    return trace.LogReturn(FindData(comboPaperSize, PAPER_MAXIMUM));
}

CSize CScannerSettings::SizeOf(size_t nFormat, bool bPortrait) const {
    const PAPERFORMAT& format = g_PaperFormats[nFormat];
    if (format.id < 0)
        return format.id == PAPER_CUSTOM ? m_sizeCustom : m_sizeMax;
    return format.Size(bPortrait);
}

void CScannerSettings::SetPaperSize() {
    const CSize size = SizeOf(RowOf(m_nPaperSize), m_bPortrait);
    TRACE_SCOPE("ScannerSettings.SetPaperSize", "editWidth = %i, editHeight = %i", size.cx, size.cy);
    if (m_original[CScannerValues::PaperSize] && size.cx > 0 && size.cy > 0)
        m_pScanner->SetPaperSize(size.cx, size.cy);
    TakePaper(size);
}

void CScannerSettings::TakePaper(CSize size) {
    m_sizePaper = size;
    m_rcScanArea = CRect(CPoint(), size);
    if (m_onPaperChange)
        m_onPaperChange();
}

PAPERORIENTATION CScannerSettings::GetSupportOrientation() const {
    return m_orientationTable[RowOf(m_nPaperSize)];
}
