// The list of paper formats, and the paper that is chosen in it.
#include "controls/scanner/ResourceIds.h"
#include "controls/scanner/ScannerLists.h"
#include "controls/scanner/ScannerSettings.h"
#include "controls/scanner/ScannerTrace.h"

#include <algorithm>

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

void CScannerSettings::LoadMaxPaperSize() {
    if (FAILED(m_pScanner->GetMaxPaperSize(&m_nMaxWidth, &m_nMaxHeight)))
        m_nMaxWidth = m_nMaxHeight = 0;
}

// The scanner tells the largest paper only of the source that it is set to.
void CScannerSettings::SetPaperSource(LONG nPaperSource) {
    m_nPaperSource = nPaperSource;
    if (!m_original.CanRestore(CScannerValues::PaperSource, *m_pScanner) ||
        !m_original.CanRestore(CScannerValues::PaperSize, *m_pScanner))
        return;
    m_pScanner->SetPaperSource(nPaperSource);
    LoadMaxPaperSize();
    const bool bTooLarge = m_nMaxWidth > 0 && (m_sizePaper.cx > m_nMaxWidth || m_sizePaper.cy > m_nMaxHeight);
    const bool bOtherMaximum = m_sizePaper != CSize(m_nMaxWidth, m_nMaxHeight);
    if ((m_nPaperSize == PAPER_MAXIMUM && bOtherMaximum) || (m_nPaperSize == PAPER_CUSTOM && bTooLarge)) {
        m_nPaperSize = PAPER_MAXIMUM;
        SetPaperSize();
    }
}

void CScannerSettings::LoadPaperSize(CComboBox& comboPaperSize) {
    TRACE_CALL("ScannerSettings.LoadPaperSize", "comboPaperSize = 0x%x", &comboPaperSize);
    for (size_t i = 0; i < g_PaperFormats.size(); ++i)
        m_pOrientationTable[i] = {
            IsSupported(*m_pScanner, g_PaperFormats[i].id, VARIANT_TRUE, m_nPaperSource),
            IsSupported(*m_pScanner, g_PaperFormats[i].id, VARIANT_FALSE, m_nPaperSource)};

    const auto choice = IdentifyPaper(m_sizePaper, {m_nMaxWidth, m_nMaxHeight}, m_eUnit);
    m_nPaperSize = choice ? choice->id : noPaper;
    m_bPortrait = !choice || choice->bPortrait;
    if (m_nPaperSize == PAPER_CUSTOM) {
        m_nCustomWidth = m_sizePaper.cx;
        m_nCustomHeight = m_sizePaper.cy;
    }
    FillPaperList(comboPaperSize);
    comboPaperSize.EnableWindow(comboPaperSize.GetCount() > 1);
    if (const CSize shown = SizeOf(RowOf(m_nPaperSize), m_bPortrait); shown != m_sizePaper) {
        m_sizePaper = shown;
        ResetScanRects(/*bKeep*/ false);
    }
}

void CScannerSettings::ChangeOrientation(CComboBox& comboPaperSize) {
    TRACE_CALL("ScannerSettings.ChangeOrientation", "comboPaperSize = 0x%x", &comboPaperSize);
    FillPaperList(comboPaperSize);
    SetPaperSize();
}

void CScannerSettings::FillPaperList(CComboBox& comboPaperSize) {
    comboPaperSize.ResetContent();
    for (size_t i = 0; i < g_PaperFormats.size(); ++i)
        if (m_pOrientationTable[i].bPortrait || m_pOrientationTable[i].bLandscape)
            AddPaperFormat(comboPaperSize, i);
    int index = FindData(comboPaperSize, m_nPaperSize);
    // The scanner may know the size only by the name that belongs to the other unit.
    for (int i = 0; index < 0 && i < comboPaperSize.GetCount(); ++i)
        if (TwinForUnit(LONG(comboPaperSize.GetItemData(i)), m_eUnit) == m_nPaperSize)
            index = i;
    comboPaperSize.SetCurSel(index >= 0 ? index : GetFirstValidPSFromCombo(comboPaperSize));
    m_nPaperSize = SelectedData(comboPaperSize);
}

void CScannerSettings::AddPaperFormat(CComboBox& comboPaperSize, size_t nFormat) const {
    InsertPaperFormat(comboPaperSize, nFormat, /*nWhere*/ -1);
}

void CScannerSettings::InsertPaperFormat(CComboBox& comboPaperSize, size_t index, int nWhere) const {
    TRACE_CALL("ScannerSettings.InsertPaperFormat", "comboPaperSize = 0x%x, index = %i, nWhere = %i",
               &comboPaperSize, int(index), nWhere);
    const PAPERORIENTATION& allowed = m_pOrientationTable[index];
    const CSize size = SizeOf(index, !allowed.bLandscape || (allowed.bPortrait && m_bPortrait));
    CString text = LoadText(g_PaperFormats[index].nNameID);
    text.Replace(u"%1", FormatLength(size.cx, m_eUnit));
    text.Replace(u"%2", FormatLength(size.cy, m_eUnit));
    text.Replace(u"%3", LoadText(m_eUnit == UT_INCHES ? IDS_SPC_INCH : IDS_SPC_CM));
    comboPaperSize.SetItemData(comboPaperSize.InsertString(nWhere, text),
                               DWORD_PTR(g_PaperFormats[index].id));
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
        return format.id == PAPER_CUSTOM ? CSize(m_nCustomWidth, m_nCustomHeight)
                                         : CSize(m_nMaxWidth, m_nMaxHeight);
    return format.Size(bPortrait);
}

void CScannerSettings::SetPaperSize() {
    const CSize size = SizeOf(RowOf(m_nPaperSize), m_bPortrait);
    TRACE_CALL("ScannerSettings.SetPaperSize", "editWidth = %i, editHeight = %i", size.cx, size.cy);
    if (m_original.CanRestore(CScannerValues::PaperSize, *m_pScanner) && size.cx > 0 && size.cy > 0)
        m_pScanner->SetPaperSize(size.cx, size.cy);
    m_sizePaper = size;
    ResetScanRects(/*bKeep*/ false);
}

void CScannerSettings::ResetScanRects(bool bKeep) {
    TRACE_CALL("ScannerSettings.ResetScanRects", "bKeep = %i", int(bKeep));
    if (!bKeep)
        m_rcScanArea = CRect(CPoint(), m_sizePaper);
    if (m_rcScanArea.IsRectEmpty())
        TRACE_MESSAGE(Error, "ScannerSettings.ResetScanRects: lPaperHeight == 0!");
    if (m_onPaperChange)
        m_onPaperChange();
}

PAPERORIENTATION CScannerSettings::GetSupportOrientation() const {
    const PAPERORIENTATION& allowed = m_pOrientationTable[RowOf(m_nPaperSize)];
    TRACE_CALL("ScannerSettings.GetSupportOrientation", "bPortrait = 0x%x, bLandscape = 0x%x",
               int(allowed.bPortrait), int(allowed.bLandscape));
    return allowed;
}
