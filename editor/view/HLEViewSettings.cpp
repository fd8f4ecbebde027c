// What the view shows, as bits of the engine's properties, and the settings that last from one run to the
// next.
#include "editor/dialogs/BulletSlots.h"
#include "editor/layout/HLEFormEditor.h"
#include "editor/layout/HLELayoutEditor.h"
#include "editor/view/HLEFrame.h"
#include "editor/view/HLEView.h"
#include "editor/view/HLEZoneManager.h"
#include "editor/view/controls/HLEUnitEdit.h"
#include "frame/text/HLEMeasure.h"
#include "platform/mfc/App.h"

#include <cstring>

// ---- display properties ----

BOOL CHLEView::ChangeProperty(DWORD dwBit, BOOL bOn) {
    // Any nonzero bOn counts as on. The early return keeps the flip below right, since flipping a
    // bit that already has the wanted value would undo it. Callers take FALSE to mean that there
    // is nothing to redraw.
    if (HasProperty(dwBit) == (bOn != FALSE))
        return FALSE;
    // An error while switching read-only is reported as one of editing, the others as one of
    // display. The XOR turns over this one bit and leaves the rest: flags 0101 with bit 0100 give
    // 0001.
    return Guarded(dwBit == LLE_PROPERTY_READONLY ? HLE_PROCESS_EDIT : HLE_PROCESS_DISPLAY,
                   [&] { m_document.SetProperties({m_document.GetProperties().flags ^ dwBit}); });
}

void CHLEView::SetReadOnly(BOOL bReadOnly) { ChangeProperty(LLE_PROPERTY_READONLY, bReadOnly); }

void CHLEView::SetShowNonprChars(BOOL bShow) {
    if (ChangeProperty(LLE_PROPERTY_NONPRINTING, bShow))
        RefreshView();
}

void CHLEView::SetShowMarkers(BOOL bShow) {
    // The bit changes even before the view has a window; only the repaint needs one.
    if (ChangeProperty(LLE_PROPERTY_MARKERS, bShow) && m_hWnd)
        Invalidate(FALSE);
}

LRESULT CHLEView::OnShowMarkers(WPARAM bShow, LPARAM) {
    SetShowMarkers(bShow != 0);
    return 0;
}

void CHLEView::SetHiliteFormFields(BOOL bShow) {
    if (ChangeProperty(LLE_PROPERTY_HIGHLIGHTFIELDS, bShow) && m_hWnd)
        Invalidate(FALSE);
}

void CHLEView::SetHeaderFooterVisible(BOOL bShow) {
    // Without a real change the selection and the cursor stay where they are. Otherwise both
    // editors drop their selections and the cursor goes to the start of the text.
    if (!ChangeProperty(LLE_PROPERTY_HEADERFOOTER, bShow))
        return;
    RefreshView();
    if (m_pLayoutEditor)
        m_pLayoutEditor->ClearSelection();
    if (m_pFormEditor)
        m_pFormEditor->ClearSelection();
    MoveSelection(HLE_MOVE_TEXTSTART, FALSE);
}

// Plain text never wraps, so nothing has to be drawn there.
void CHLEView::SetWordWrap(BOOL bWrap) {
    // The wish is kept in m_bWordWrap apart from the engine's bit, and SaveSettings stores the
    // member.
    const BOOL bFormer = std::exchange(m_bWordWrap, bWrap != FALSE);
    // ChangeProperty stands before the test of the format, so in plain text the bit is still set
    // and only the refresh is left out.
    if (bFormer != m_bWordWrap && ChangeProperty(LLE_PROPERTY_WORDWRAP, bWrap) &&
        m_nViewFormat != HLE_VIEW_PLAINTEXT)
        RefreshAfterChange();
}

void CHLEView::SetMarkNonDictWords(BOOL bMark) {
    // The bit is set even with no page ready; the refresh and the new statistics have to wait for
    // a page.
    if (!ChangeProperty(LLE_PROPERTY_NONDICTIONARY, bMark) || !IsPageReady())
        return;
    RefreshView();
    if (Guarded(HLE_PROCESS_DISPLAY, [&] { return m_document.UpdatePageStatistics(); }))
        OnStatisticsChanged();
}

// This flag belongs to the view and is no bit of the engine's properties. A repaint is asked for
// only while there is a layout editor.
void CHLEView::SetShowReadingOrder(BOOL bShow) {
    if (std::exchange(m_bShowReadingOrder, bShow != FALSE) != m_bShowReadingOrder && m_pLayoutEditor)
        Invalidate(FALSE);
}

// ---- the profile ----

namespace {

// LoadSettings and SaveSettings share these names, so a renamed key loses the value that was
// stored under the old one.
constexpr LPCWSTR KEY_VIEWFORMAT = _T("ViewFormat"), KEY_UNIT = _T("MeasurementUnit"),
                  KEY_ZOOMTYPE = _T("ZoomType"), KEY_ZOOMFACTOR = _T("ZoomFactor"),
                  KEY_OUTLINESIZE = _T("OutlineSize"), KEY_READINGORDER = _T("ShowReadingOrder"),
                  KEY_SPEECH = _T("TextToSpeech"), KEY_FONTNAME = _T("ForcedFontName"),
                  KEY_FONTSIZE = _T("ForcedFontSize");

// Load and save both run through these tables, so a new row is read and written without further
// code. Here the pointer to member picks the field of the style.
constexpr struct {
    LPCWSTR pszKey;
    BOOL bDefault;
    BOOL HLEToolBarStyle::*pValue;
} BAR_STYLE_SETTINGS[] = {{_T("LargeButtons"), FALSE, &HLEToolBarStyle::bLargeButtons},
                          {_T("ShowToolTips"), TRUE, &HLEToolBarStyle::bToolTips},
                          {_T("ShowShortcutKeys"), TRUE, &HLEToolBarStyle::bShortcutKeys}};

// Each row pairs the call that shows a bar with the one that asks whether it is visible: loading
// uses the first, saving the second.
constexpr struct {
    LPCWSTR pszKey;
    BOOL bDefault;
    void (CHLEFrame::*pfnShow)(BOOL);
    BOOL (CHLEFrame::*pfnIsShown)() const;
} BAR_SETTINGS[] = {
    {_T("ShowFormatBar"), TRUE, &CHLEFrame::ShowFormatBar, &CHLEFrame::IsFormatBarVisible},
    {_T("ShowFormDrawingBar"), FALSE, &CHLEFrame::ShowFormDrawingBar, &CHLEFrame::IsFormDrawingBarVisible},
    {_T("ShowFormArrangeBar"), FALSE, &CHLEFrame::ShowFormArrangeBar, &CHLEFrame::IsFormArrangeBarVisible},
    {_T("ShowMarkTextBar"), FALSE, &CHLEFrame::ShowMarkTextBar, &CHLEFrame::IsMarkTextBarVisible},
    {_T("ShowRulerBar"), TRUE, &CHLEFrame::ShowRulers, &CHLEFrame::AreRulersOn},
    {_T("ShowStatusBar"), FALSE, &CHLEFrame::ShowStatusBar, &CHLEFrame::IsStatusBarVisible}};

constexpr struct {
    LPCWSTR pszKey;
    BOOL bDefault;
    DWORD dwBit;
} DISPLAY_SETTINGS[] = {{_T("ShowNonprChars"), FALSE, LLE_PROPERTY_NONPRINTING},
                        {_T("ShowMarkers"), TRUE, LLE_PROPERTY_MARKERS},
                        {_T("WordWrap"), TRUE, LLE_PROPERTY_WORDWRAP},
                        {_T("MarkNonDictWords"), FALSE, LLE_PROPERTY_NONDICTIONARY},
                        {_T("HiliteFormFields"), TRUE, LLE_PROPERTY_HIGHLIGHTFIELDS}};

// Gives an empty rectangle if the value is missing or its size isn't that of a RECT.
CRect LoadRect(LPCWSTR pszSection, LPCWSTR pszKey) {
    RECT rect{};
    BYTE* pBytes = nullptr;
    UINT nSize = 0;
    if (AfxGetApp()->GetProfileBinary(pszSection, pszKey, &pBytes, &nSize) && nSize == sizeof(rect))
        std::memcpy(&rect, pBytes, sizeof(rect));
    // GetProfileBinary hands over a buffer that the caller must free. This stands outside the
    // condition so that a value of the wrong size is freed too.
    delete[] pBytes;
    return rect;
}

bool IsFontInstalled(HDC hDC, std::u16string_view name) {
    LOGFONTW filter{};
    filter.lfCharSet = DEFAULT_CHARSET;
    const auto goOn = [](const LOGFONTW* pFont, const TEXTMETRICW*, DWORD, LPARAM wanted) {
        // Zero on a match ends the enumeration, and EnumFontFamiliesExW returns the callback's
        // last value, so zero from it means that the font was found. The comparison is exact,
        // including upper and lower case.
        return int(*reinterpret_cast<std::u16string_view*>(wanted) != pFont->lfFaceName);
    };
    return ::EnumFontFamiliesExW(hDC, &filter, goOn, reinterpret_cast<LPARAM>(&name), 0) == 0;
}

} // namespace

// Reads only the groups in m_nSettingsMask; members of the other groups keep their values, which
// are applied all the same. All of it is one guarded block, so an exception in one step skips the
// steps after it.
void CHLEView::LoadSettings(LPCWSTR pszSection) {
    const auto flag = [&](LPCWSTR pszKey, BOOL bDefault) {
        return BOOL(AfxGetApp()->GetProfileInt(pszSection, pszKey, bDefault) != 0);
    };
    const auto number = [&](LPCWSTR pszKey, int nMin, int nMax, int nDefault) {
        const int nValue = int(AfxGetApp()->GetProfileInt(pszSection, pszKey, nDefault));
        // A value out of range gives the default and not the nearest limit: a stored zoom of 600
        // becomes 100, not 500.
        return nValue >= nMin && nValue <= nMax ? nValue : nDefault;
    };

    Guarded(HLE_PROCESS_GENERAL, [&] {
        if (m_nSettingsMask & HLE_SETTINGS_VIEWFORMAT)
            m_nViewFormat = number(KEY_VIEWFORMAT, HLE_VIEW_PLAINTEXT, HLE_VIEW_FACSIVIEW, HLE_VIEW_DEFAULT);
        if (m_nSettingsMask & HLE_SETTINGS_UNIT)
            m_nUnit = number(KEY_UNIT, HLE_INCHES, HLE_LINES, HLEDefaultUnit());
        if (m_nSettingsMask & HLE_SETTINGS_ZOOM)
            m_zoom = {number(KEY_ZOOMTYPE, HLE_ZOOM_FACTOR, HLE_ZOOM_WHOLEPAGE, HLE_ZOOM_FACTOR),
                      number(KEY_ZOOMFACTOR, HLE_ZOOM_MIN, HLE_ZOOM_MAX, 100)};
        if (m_nSettingsMask & HLE_SETTINGS_OUTLINESIZE)
            m_rectOutline = LoadRect(pszSection, KEY_OUTLINESIZE);
        if (m_nSettingsMask & HLE_SETTINGS_BARS && m_pFrame) {
            HLEToolBarStyle style;
            for (const auto& setting : BAR_STYLE_SETTINGS)
                style.*setting.pValue = flag(setting.pszKey, setting.bDefault);
            m_pFrame->SetToolBarStyle(&style);
            for (const auto& setting : BAR_SETTINGS)
                (m_pFrame->*setting.pfnShow)(flag(setting.pszKey, setting.bDefault));
        }
        if (m_nSettingsMask & HLE_SETTINGS_DISPLAY) {
            // Headers and footers have no key of their own, so loading the display group always
            // turns them off.
            ChangeProperty(LLE_PROPERTY_HEADERFOOTER, FALSE);
            // The bits are changed directly and not through the setters, which would refresh or
            // repaint the view for each one.
            for (const auto& setting : DISPLAY_SETTINGS)
                ChangeProperty(setting.dwBit, flag(setting.pszKey, setting.bDefault));
        }
        // Takes the engine's value, so the member agrees with the bit even if the display group
        // wasn't loaded.
        m_bWordWrap = HasProperty(LLE_PROPERTY_WORDWRAP);
        SetViewFormat(m_nViewFormat, TRUE);
        SetZoom(&m_zoom, TRUE);

        if (m_nSettingsMask & HLE_SETTINGS_READINGORDER)
            SetShowReadingOrder(flag(KEY_READINGORDER, FALSE));
        if (m_nSettingsMask & HLE_SETTINGS_SPEECH)
            InitTextToSpeech(flag(KEY_SPEECH, FALSE));
        LoadForcedFont(pszSection);
        LoadBulletsSettings(pszSection);
        LoadNumberingSettings(pszSection);
    });
}

// The font of the plain text, and the size of a page that has none of its own.
void CHLEView::LoadForcedFont(LPCWSTR pszSection) {
    constexpr LPCWSTR FONT_OF_ALL_SCRIPTS = _T("Arial Unicode MS");
    constexpr int DEFAULT_SIZE = 1000;

    CString strName = AfxGetApp()->GetProfileString(pszSection, KEY_FONTNAME);
    // With no stored name, the font of all scripts is taken if it is installed, and otherwise
    // Arial.
    if (strName.IsEmpty())
        strName = IsFontInstalled(CClientDC(this), FONT_OF_ALL_SCRIPTS) ? FONT_OF_ALL_SCRIPTS : _T("Arial");
    LLECharFormat size{.mask = LLE_CHAR_SIZE,
                       .size = int(AfxGetApp()->GetProfileInt(pszSection, KEY_FONTSIZE, DEFAULT_SIZE))};
    if (!size.IsValid())
        size.size = DEFAULT_SIZE;

    // The globals are read, altered and set as a whole, so that the values not touched here
    // survive.
    LLEGlobals globals = m_document.GetGlobals();
    globals.forcedFont = {.name = strName};
    globals.forcedFormat.CopyEx(size);
    GetDefaultPageGeometry(globals.defaultPage);
    m_document.SetGlobals(globals);
}

// The counterpart of LoadSettings: write skips the groups that the mask leaves out, so their
// stored values stay as they were.
void CHLEView::SaveSettings(LPCWSTR pszSection) {
    const auto write = [&](UINT nGroup, LPCWSTR pszKey, int nValue) {
        if (m_nSettingsMask & nGroup)
            AfxGetApp()->WriteProfileInt(pszSection, pszKey, nValue);
    };

    Guarded(HLE_PROCESS_GENERAL, [&] {
        // Zone validation may have switched the view to formatted text for a while, so the format
        // from before it is stored.
        write(HLE_SETTINGS_VIEWFORMAT, KEY_VIEWFORMAT,
              m_pZoneManager ? m_pZoneManager->GetFormerViewFormat() : m_nViewFormat);
        write(HLE_SETTINGS_UNIT, KEY_UNIT, m_nUnit);
        write(HLE_SETTINGS_ZOOM, KEY_ZOOMTYPE, m_zoom.nType);
        write(HLE_SETTINGS_ZOOM, KEY_ZOOMFACTOR, m_zoom.nFactor);
        if (m_nSettingsMask & HLE_SETTINGS_OUTLINESIZE)
            AfxGetApp()->WriteProfileBinary(pszSection, KEY_OUTLINESIZE,
                                            reinterpret_cast<BYTE*>(&m_rectOutline), sizeof(RECT));
        if (m_pFrame) {
            HLEToolBarStyle style;
            m_pFrame->GetToolBarStyle(&style);
            for (const auto& setting : BAR_STYLE_SETTINGS)
                write(HLE_SETTINGS_BARS, setting.pszKey, style.*setting.pValue);
            for (const auto& setting : BAR_SETTINGS)
                write(HLE_SETTINGS_BARS, setting.pszKey, (m_pFrame->*setting.pfnIsShown)());
        }
        // Word wrap comes from the member that holds the wish, the others from the engine's bits.
        for (const auto& setting : DISPLAY_SETTINGS)
            write(HLE_SETTINGS_DISPLAY, setting.pszKey,
                  setting.dwBit == LLE_PROPERTY_WORDWRAP ? m_bWordWrap : HasProperty(setting.dwBit));
        write(HLE_SETTINGS_READINGORDER, KEY_READINGORDER, m_bShowReadingOrder);
        write(HLE_SETTINGS_SPEECH, KEY_SPEECH, IsSpeechMode());

        // From here on the mask has no say. An empty name isn't written, so a name stored earlier
        // remains.
        if (!m_strPlainTextFont.IsEmpty())
            AfxGetApp()->WriteProfileString(pszSection, KEY_FONTNAME, m_strPlainTextFont);
        AfxGetApp()->WriteProfileInt(pszSection, KEY_FONTSIZE, m_document.GetGlobals().forcedFormat.size);
        SaveBulletsSettings(pszSection);
        SaveNumberingSettings(pszSection);
    });
}

// Sizes are in 1440ths of an inch. Without a usable printer the page is 8.5 by 11 inches, that is
// 12240 by 15840, with margins of 1440.
void CHLEView::GetDefaultPageGeometry(LLEPageAttr& page) {
    constexpr int INCH = 1440;
    page = {.width = 17 * INCH / 2,
            .height = 11 * INCH,
            .left = INCH,
            .top = INCH,
            .right = INCH,
            .bottom = INCH};
    if (CDC printer; AfxGetApp()->CreatePrinterDC(printer) && printer.GetDeviceCaps(PHYSICALWIDTH) > 0) {
        // Device pixels divided by pixels per inch: 4960 pixels at 600 per inch give 4960 * 1440 /
        // 600 = 11904. MulDiv keeps the product in 64 bits and rounds. The height uses its own
        // resolution, and the margins stay at one inch.
        page.width = ::MulDiv(printer.GetDeviceCaps(PHYSICALWIDTH), INCH, printer.GetDeviceCaps(LOGPIXELSX));
        page.height =
            ::MulDiv(printer.GetDeviceCaps(PHYSICALHEIGHT), INCH, printer.GetDeviceCaps(LOGPIXELSY));
    }
}
