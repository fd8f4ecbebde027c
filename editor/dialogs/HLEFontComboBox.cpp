/*
 * Fills the combo boxes for font, size and scale, and turns their text into values and back. A
 * font list comes from GDI's enumeration on the printer or the screen: each accepted font becomes
 * an entry of m_fonts, and the item's data is the index of that entry. A size list is then built
 * for one such entry, on the device that the entry came from. Emptying a box also clears its text,
 * so the refilling methods read the text first and put it back last. Mixed or unknown values are
 * passed as negative numbers and shown as an empty field.
 */
#include "editor/dialogs/HLEFontComboBox.h"

#include "editor/dialogs/ResourceIds.h"
#include "frame/control/Platform.h"
#include "frame/text/GrownCopy.h"
#include "frame/text/HLEGlobals.h"
#include "frame/text/HLEMeasure.h"
#include "platform/dialogs/MessageBox.h"
#include "platform/user/System.h"
#include "toolkit/support/PixelUtils.h"

#include <algorithm>

namespace {

// Calls `visit(font, metrics, type)` until it returns false.
template <class Visit>
void EnumFonts(HDC hDC, LPCWSTR pszFace, BYTE nCharSet, Visit visit) {
    // Everything but the character set and the face stays zero, as EnumFontFamiliesEx requires for
    // the pitch. An empty face name asks for all faces, a given one for the variants of that face.
    LOGFONT filter{};
    filter.lfCharSet = nCharSet;
    lstrcpyn(filter.lfFaceName, pszFace, LF_FACESIZE);
    // A lambda can become a plain function pointer only without captures, so the visitor travels
    // through the LPARAM. The enumeration is synchronous, so the address of the local visitor
    // stays valid throughout.
    const auto callback = [](const LOGFONT* pFont, const TEXTMETRIC* pMetrics, DWORD dwType,
                             LPARAM data) -> int {
        return (*reinterpret_cast<Visit*>(data))(*reinterpret_cast<const ENUMLOGFONTEX*>(pFont), *pMetrics,
                                                 dwType);
    };
    EnumFontFamiliesEx(hDC, &filter, callback, reinterpret_cast<LPARAM>(&visit), 0);
}

bool IsUsable(const CDC* pDC) { return pDC && pDC->m_hDC; }

} // namespace

CString HLECompleteText(CHLELocalComboBox& combo) {
    CString strText;
    combo.GetCurrentText(strText);
    // The flag says whether the whole text is already an entry. The text is read again afterwards
    // because completion may have lengthened it.
    if (!strText.IsEmpty())
        combo.SetCurrentText(strText, combo.FindStringExact(-1, strText) >= 0);
    combo.GetCurrentText(strText);
    return strText;
}

// ---- fonts ----

void CHLEFontComboBox::FillFonts(CDC* pPrinter, BYTE nCharSet) {
    CString strShown;
    GetCurrentText(strShown);
    ClearFonts();

    const bool bPrinter = IsUsable(pPrinter);
    const CClientDC screen(nullptr);
    EnumFonts(bPrinter ? pPrinter->m_hDC : screen.m_hDC, u"", nCharSet,
              [&](const ENUMLOGFONTEX& font, const TEXTMETRIC&, DWORD dwType) {
                  AddFont(font, dwType, bPrinter);
                  return true;
              });
    // Labels have to wait until the enumeration is over, since whether a face needs its script
    // beside it depends on the entries that come later. AddString returns the item's actual
    // position, which can differ from `i` in a sorted box, so the index is stored as the item's
    // data.
    for (size_t i = 0; i < m_fonts.size(); ++i) {
        const HLEFontEntry& font = m_fonts[i];
        const bool bTwice = std::ranges::count(m_fonts, font.strFace, &HLEFontEntry::strFace) > 1;
        const bool bScript = bTwice && !font.strScript.IsEmpty();
        SetItemData(AddString(bScript ? font.strFace + u" (" + font.strScript + u")" : font.strFace), i);
    }
    if (!strShown.IsEmpty())
        SetCurrentText(strShown, FALSE);
}

// Lists fonts of the ANSI character set only. Names that begin with '@' are variants for vertical
// writing and are dropped on double-byte systems. Raster fonts are dropped from the screen's list
// but kept in a printer's.
void CHLEFontComboBox::AddFont(const ENUMLOGFONTEX& font, DWORD dwType, bool bPrinter) {
    const LOGFONT& description = font.elfLogFont;
    const bool bVertical = description.lfFaceName[0] == u'@' && GetSystemMetrics(SM_DBCSENABLED);
    if (description.lfCharSet != ANSI_CHARSET || bVertical || (!bPrinter && (dwType & RASTER_FONTTYPE)))
        return;
    DWORD dwFlags = bPrinter ? DWORD(HLEFontEntry::Printer) : 0;
    if (dwType & TRUETYPE_FONTTYPE)
        dwFlags |= HLEFontEntry::TrueType;
    else if (bPrinter && (dwType & DEVICE_FONTTYPE))
        dwFlags |= HLEFontEntry::Device;
    m_fonts.push_back({description.lfFaceName, font.elfScript, description.lfCharSet,
                       description.lfPitchAndFamily, dwFlags});
}

// Both must be emptied together, because the items' data are indexes into m_fonts. Pointers from
// FindFont are invalid after this.
void CHLEFontComboBox::ClearFonts() {
    ResetContent();
    m_fonts.clear();
}

// A negative item is mapped to the size of the vector, which fails the range check just as CB_ERR
// from GetItemData does. With 3 fonts, item -1 gives index 3 and so null.
const HLEFontEntry* CHLEFontComboBox::GetEntry(int nItem) const {
    const size_t nIndex = nItem < 0 ? m_fonts.size() : GetItemData(nItem);
    return nIndex < m_fonts.size() ? &m_fonts[nIndex] : nullptr;
}

const HLEFontEntry* CHLEFontComboBox::FindFont(LPCWSTR pszText) const {
    return GetEntry(FindStringExact(-1, pszText));
}

void CHLEFontComboBox::SelectFont(LPCWSTR pszFace, BYTE nCharSet) {
    // Compares the face of the entry, not the item's text, so a face that is listed with its
    // script in brackets is found too. DEFAULT_CHARSET accepts any character set.
    const auto matches = [&](int nItem) {
        const HLEFontEntry* pFont = GetEntry(nItem);
        return pFont && pFont->strFace == pszFace &&
               (nCharSet == DEFAULT_CHARSET || pFont->nCharSet == nCharSet);
    };
    // Keeps the current item if it fits; otherwise a face listed twice would jump back to its
    // first entry.
    if (matches(GetCurSel()))
        return;
    for (int nItem = 0, nCount = GetCount(); nItem < nCount; ++nItem)
        if (matches(nItem)) {
            SetCurSel(nItem);
            return;
        }
    SetCurrentText(pszFace, TRUE);
}

std::optional<LLEFontAttr> CHLEFontComboBox::AskForUnlisted(const CString& strFace) {
    CString strQuestion;
    AfxFormatString1(strQuestion, IDS_MSG_UNKNOWN_FONT, strFace);
    // Any answer but Yes counts as declining. The accepted font carries just its name, as nothing
    // else is known of it.
    if (HLEMessageBox(strQuestion, MB_YESNO | MB_ICONQUESTION, 0) != IDYES)
        return std::nullopt;
    return LLEFontAttr{strFace};
}

void CHLEFontComboBox::DrawItem(LPDRAWITEMSTRUCT pItem) {
    constexpr int glyphWidth = 16, glyphHeight = 15, textIndent = 22; // on a screen of 96 dpi
    CDC& dc = *CDC::FromHandle(pItem->hDC);
    const CSaveClipRgn saved(&dc);
    const CRect area(pItem->rcItem);
    const bool bSelected = pItem->itemState & ODS_SELECTED;
    dc.FillSolidRect(area, GetSysColor(bSelected ? COLOR_HIGHLIGHT : COLOR_WINDOW));
    if (pItem->itemState & ODS_FOCUS)
        dc.DrawFocusRect(area);
    // Windows passes an itemID of -1 for an empty box. GetEntry then returns null, and the
    // background and focus are all that is drawn.
    const HLEFontEntry* pFont = GetEntry(int(pItem->itemID));
    if (!pFont)
        return;

    if (pFont->dwFlags & (HLEFontEntry::TrueType | HLEFontEntry::Device)) {
        if (!m_bmpKinds.m_hObject)
            m_bmpKinds.LoadBitmap(IDB_FONT_KINDS);
        CDC source;
        source.CreateCompatibleDC(&dc);
        const CSaveClipRgn savedSource(&source);
        source.SelectObject(&m_bmpKinds);
        // The bitmap holds two glyphs side by side: the device font's at 0 and the TrueType one at
        // 16. SRCAND lets the background show through where the glyph is white.
        const int x = pFont->dwFlags & HLEFontEntry::TrueType ? glyphWidth : 0;
        CopyGrown(dc, area.TopLeft(), source, {{x, 0}, CSize(glyphWidth, glyphHeight)}, SRCAND);
    }
    CString strText;
    GetLBText(int(pItem->itemID), strText);
    dc.SetTextColor(GetSysColor(bSelected ? COLOR_HIGHLIGHTTEXT : COLOR_WINDOWTEXT));
    dc.SetBkMode(TRANSPARENT);
    // The indent applies with or without a glyph, so that all names line up.
    dc.TextOut(area.left + ground::onThisScreen(textIndent), area.top + 1, strText);
}

// ---- sizes ----

void CHLEFontSizeComboBox::EnumSizes(CDC& dc, LPCWSTR pszFace) {
    // The resolution has to be stored before the enumeration, as AddSizesOf converts pixels with
    // it. A null face skips the enumeration and ends up with the standard sizes.
    ResetContent();
    m_nPixelsPerInch = dc.GetDeviceCaps(LOGPIXELSY);
    if (pszFace)
        EnumFonts(dc, pszFace, DEFAULT_CHARSET,
                  [this](const ENUMLOGFONTEX&, const TEXTMETRIC& metrics, DWORD dwType) {
                      return AddSizesOf(metrics, dwType);
                  });
    if (GetCount() == 0) // a face that isn't installed is drawn with a scalable one
        AddSizesOf({}, TRUETYPE_FONTTYPE);
}

// A raster font reports one existing size per call, so the enumeration goes on. At 96 dpi a height
// of 16 with an internal leading of 3 gives 13 * 1440 / 96 = 195 twips, which AddSize rounds to
// 200, or 10 points. Any other font can be scaled: the standard sizes replace what was collected
// so far, and false ends the enumeration.
bool CHLEFontSizeComboBox::AddSizesOf(const TEXTMETRIC& metrics, DWORD dwType) {
    if ((dwType & RASTER_FONTTYPE) && !(dwType & TRUETYPE_FONTTYPE)) {
        AddSize(MulDiv(metrics.tmHeight - metrics.tmInternalLeading, 1440, m_nPixelsPerInch));
        return true;
    }
    ResetContent();
    for (const int nPoints : {8, 9, 10, 11, 12, 14, 16, 18, 20, 22, 24, 26, 28, 36, 48, 72})
        AddSize(nPoints * 20);
    return false;
}

void CHLEFontSizeComboBox::AddSize(int nTwips) {
    nTwips = (nTwips + 5) / 10 * 10; // half points
    const CString strText = HLEFormatMeasureValue(nTwips, HLE_POINTS, 1);
    // Different pixel heights can round to the same half point, so duplicates are looked for after
    // rounding.
    if (FindStringExact(-1, strText) >= 0)
        return;
    // InsertString doesn't sort, so the place is found by the twips in the items' data. Sorted as
    // text, 10 would come before 8.
    int nItem = 0;
    while (nItem < GetCount() && int(GetItemData(nItem)) <= nTwips)
        ++nItem;
    SetItemData(InsertString(nItem, strText), DWORD_PTR(nTwips));
}

// The size is read before EnumSizes clears the box. The printer is used only for a font that was
// listed from it and while its DC is usable; a null font gets the standard sizes by way of the
// screen.
void CHLEFontSizeComboBox::Refill(const HLEFontEntry* pFont, CDC* pPrinter, int nOtherwise) {
    const int nKept = GetValidSize().value_or(nOtherwise);
    CClientDC screen(nullptr);
    const bool bPrinter = pFont && (pFont->dwFlags & HLEFontEntry::Printer) && IsUsable(pPrinter);
    EnumSizes(bPrinter ? *pPrinter : screen, pFont ? pFont->strFace.GetString() : nullptr);
    SetSize(nKept);
}

int CHLEFontSizeComboBox::GetSize(int& nTwips) {
    CString strText;
    GetCurrentText(strText);
    nTwips = 0;
    const int nResult = HLEParseMeasure(strText, HLE_POINTS, &nTwips);
    // A negative size becomes 0, which GetValidSize rejects as below MinSize.
    nTwips = std::max(nTwips, 0);
    return nResult;
}

// Valid sizes run from 20 to 2880 twips, which is 1 to 144 points, both included.
std::optional<int> CHLEFontSizeComboBox::GetValidSize() {
    int nTwips = 0;
    const bool bValid = GetSize(nTwips) == HLE_READ_OK && nTwips >= MinSize && nTwips <= MaxSize;
    return bValid ? std::optional(nTwips) : std::nullopt;
}

void CHLEFontSizeComboBox::SetSize(int nTwips) {
    // Remembered even if the text already matches. The field itself is rewritten only when its
    // text differs.
    m_nLastSize = nTwips;
    const CString strText = nTwips < 0 ? CString() : HLEFormatMeasureValue(nTwips, HLE_POINTS, 2);
    CString strShown;
    GetCurrentText(strShown);
    if (strShown != strText)
        SetCurrentText(strText, TRUE);
}

// ---- scales ----

static CString FormatScale(int nPercent) {
    CString strText;
    if (nPercent >= 0)
        strText.Format(u"%d%%", nPercent);
    return strText;
}

void CHLEScaleComboBox::FillScales() {
    ResetContent();
    for (const int nPercent : {200, 150, 100, 90, 80, 66, 50, 33})
        AddString(FormatScale(nPercent));
}

// Accepts an optional sign, digits, and a percent sign that may follow spaces: "80", "80%" and "80
// %" all give 80, while "80x" is invalid. A negative number is read as 0 with HLE_READ_OK, so the
// caller has to check the range.
int CHLEScaleComboBox::GetScale(int& nPercent) {
    CString strText;
    GetCurrentText(strText);
    nPercent = 0;
    if (strText.Trim().IsEmpty())
        return HLE_READ_EMPTY;
    const int nSign = strText[0] == u'-' || strText[0] == u'+';
    const int nDigits = strText.Mid(nSign).SpanIncluding(u"0123456789").GetLength();
    const CString strRest = strText.Mid(nSign + nDigits).TrimLeft();
    if (nDigits == 0 || !(strRest.IsEmpty() || strRest == u"%"))
        return HLE_READ_INVALID;
    nPercent = std::max(_wtoi(strText), 0);
    return HLE_READ_OK;
}

void CHLEScaleComboBox::SetScale(int nPercent) { SetCurrentText(FormatScale(nPercent), TRUE); }
