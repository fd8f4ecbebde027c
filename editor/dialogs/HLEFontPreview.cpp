/*
 * Paints an owner-drawn button that shows a font's own name as a sample of a character format.
 * SetFormat stores the font and the format, and DrawItem reads them at the next paint. DrawItem
 * first widens or narrows the font by the scale, then runs DrawName twice, to measure for the
 * centring and to draw, and lets DrawLines add strikeout and underline. The letter spacing must be
 * set in the DC before the measuring, since the widths of both passes include it.
 */
#include "editor/dialogs/HLEFontPreview.h"

#include "frame/text/HLEColors.h"
#include "frame/text/PaintBuffer.h"
#include "platform/user/System.h"
#include "toolkit/support/PixelUtils.h"

void CHLEFontPreview::SetFormat(const LOGFONT& font, const LLECharFormat& format) {
    m_font = font;
    m_format = format;
}

LOGFONT CHLEFontPreview::GetScaledFont(CDC& dc) const {
    LOGFONT description = m_font;
    if (m_format.scale == LLECharFormat().scale)
        return description;
    CFont font;
    font.CreateFontIndirect(&description);
    const CSaveClipRgn saved(&dc);
    dc.SelectObject(&font);
    TEXTMETRIC metrics{};
    dc.GetTextMetrics(&metrics);
    // A LOGFONT has no percentage for the width, so the natural average is measured and scaled in
    // thousandths: 8 pixels at 1500 give 12. The minimum is 1 because a width of 0 would make GDI
    // choose the natural one again.
    description.lfWidth = std::max(1, MulDiv(metrics.tmAveCharWidth, m_format.scale, 1000));
    return description;
}

// Returns the name's width. Without a start it is only measured.
int CHLEFontPreview::DrawName(CDC& dc, const LOGFONT& font, const CPoint* pStart) const {
    LOGFONT reduced = font;
    reduced.lfHeight = MulDiv(font.lfHeight, 57, 72);
    reduced.lfWidth = MulDiv(font.lfWidth, 57, 72);
    CFont fontFull, fontSmallCapitals;
    fontFull.CreateFontIndirect(&font);
    fontSmallCapitals.CreateFontIndirect(&reduced);

    const CSaveClipRgn saved(&dc);
    const CString strName(font.lfFaceName);
    const CString strShown = m_format.smallCapitals ? CString(strName).MakeUpper() : strName;
    int nWidth = 0;
    for (int i = 0; i < strName.GetLength(); ++i) {
        // A letter that MakeUpper has changed gets the reduced font: in small capitals "Arial"
        // shows a full A and a reduced RIAL. Digits and capitals stay full.
        dc.SelectObject(strShown[i] == strName[i] ? &fontFull : &fontSmallCapitals);
        const CString strLetter = strShown.Mid(i, 1);
        if (pStart)
            dc.TextOut(pStart->x + nWidth, pStart->y, strLetter);
        nWidth += dc.GetTextExtent(strLetter).cx;
    }
    return nWidth;
}

// Strikeout and underline, for text of the selected font whose base line is at y.
void CHLEFontPreview::DrawLines(CDC& dc, int x, int y, int nWidth) const {
    OUTLINETEXTMETRIC metrics{};
    // For a font without outline metrics the call fails and the zeros stay; the bars then start at
    // the base line and are one pixel high.
    dc.GetOutlineTextMetrics(sizeof metrics, &metrics);
    const COLORREF color = dc.GetTextColor();
    const auto bar = [&](int top, int nHeight) {
        dc.FillSolidRect(x, top, nWidth, std::max(nHeight, 1), color);
    };

    if (m_format.strikeOut)
        bar(y - metrics.otmsStrikeoutPosition, int(metrics.otmsStrikeoutSize));
    // The metrics count upwards from the base line, the DC downwards: position -2 with y = 44
    // gives 46.
    const int yUnderline = y - metrics.otmsUnderscorePosition;
    if (m_format.underline == LLE_UNDERLINE_SINGLE)
        bar(yUnderline, metrics.otmsUnderscoreSize);
    if (m_format.underline == LLE_UNDERLINE_DOUBLE) {
        const int nThin = std::max(metrics.otmsUnderscoreSize / 2, 1);
        bar(yUnderline - nThin, nThin);
        bar(yUnderline + nThin, nThin);
    }
}

void CHLEFontPreview::DrawItem(LPDRAWITEMSTRUCT pItem) {
    constexpr int gap = 5; // between the name and the marks of the base line
    CRect area(pItem->rcItem);
    CPaintBuffer dc(*CDC::FromHandle(pItem->hDC), area.Size());
    const LOGFONT description = GetScaledFont(dc);
    CFont font;
    font.CreateFontIndirect(&description);
    const CSaveClipRgn saved(&dc);

    dc.Draw3dRect(area, GetSysColor(COLOR_BTNSHADOW), GetSysColor(COLOR_BTNSHADOW));
    area.DeflateRect(1, 1);
    dc.IntersectClipRect(area);
    dc.FillSolidRect(area, ResolveAutoColor(COLORREF(m_format.background)));
    const COLORREF clrText = ResolveAutoColor(COLORREF(m_format.textColour));
    dc.SetTextColor(clrText);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextAlign(TA_BASELINE);
    dc.SetTextCharacterExtra(MulDiv(m_format.spacing, dc.GetDeviceCaps(LOGPIXELSX), 1440));
    dc.SelectObject(&font);

    const int nWidth = DrawName(dc, description, nullptr);
    const int x = (area.Width() - nWidth) / 2, y = 2 * area.bottom / 3 + 5;
    const int nRaise = dc.GetTextExtent(description.lfFaceName).cy / 3;
    const CPoint start(x, m_format.position == LLE_POSITION_SUBSCRIPT     ? y + nRaise
                          : m_format.position == LLE_POSITION_SUPERSCRIPT ? y - nRaise
                                                                          : y);
    DrawName(dc, description, &start);
    DrawLines(dc, start.x, start.y, nWidth);
    // The marks stay on the unraised base line, so a raised or lowered name stands out against
    // them. With x = 40 each is 35 pixels long; a name that leaves no room gets none.
    if (x > gap) {
        dc.FillSolidRect(CRect(area.left, y, x - gap, y + 1), clrText);
        dc.FillSolidRect(CRect(area.right - x + gap, y, area.right, y + 1), clrText);
    }
}
