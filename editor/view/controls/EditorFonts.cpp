/*
 * Creates the controls' fonts from LOGFONT records, turning sizes in points into heights for the
 * screen, and measures fonts on a screen context.
 */
#include "editor/view/controls/EditorFonts.h"

#include "platform/mfc/Wnd.h"

namespace {

constexpr LPCTSTR UNICODE_FACE = _T("Arial");

LONG HeightOfPoints(int nPointSize) {
    // A point is 1/72 inch: 8 points at 96 pixels per inch give 10.67, rounded to -11. The minus
    // sign asks for the height of the characters, without the leading inside the line.
    return -MulDiv(nPointSize, CClientDC(nullptr).GetDeviceCaps(LOGPIXELSY), 72);
}

void SetFace(LOGFONT& font, const CString& face) {
    std::ranges::fill(font.lfFaceName, 0);
    // At most 31 of the 32 places are filled, so a terminating zero remains.
    std::ranges::copy(face.Left(std::size(font.lfFaceName) - 1).view(), font.lfFaceName);
}

LOGFONT PlainFont(int nPointSize) {
    LOGFONT font{};
    font.lfHeight = HeightOfPoints(nPointSize);
    font.lfWeight = FW_NORMAL;
    font.lfCharSet = DEFAULT_CHARSET;
    font.lfPitchAndFamily = VARIABLE_PITCH | FF_SWISS;
    return font;
}

} // namespace

void CreateDialogUnicodeFont(CFont& font, const CFont* pBase, int nPointSize) {
    LOGFONT base = PlainFont(10);
    if (pBase)
        pBase->GetLogFont(&base);
    CreateDialogUnicodeFont(font, base, nPointSize);
}

void CreateDialogUnicodeFont(CFont& font, LOGFONT base, int nPointSize) {
    SetFace(base, UNICODE_FACE);
    if (nPointSize != -1)
        base.lfHeight = HeightOfPoints(nPointSize);
    // The font must be empty before it can take a new handle. The base was copied earlier, so
    // `pBase` may be this same font.
    font.DeleteObject();
    font.CreateFontIndirect(&base);
}

CScreenFont::CScreenFont(LPCTSTR pszFace, int nPointSize, int nEscapement) {
    LOGFONT font = PlainFont(nPointSize);
    // In tenths of a degree, so 900 is a quarter turn.
    font.lfEscapement = font.lfOrientation = nEscapement;
    SetFace(font, pszFace);
    if (!CreateFontIndirect(&font))
        CreateStockObject(SYSTEM_FONT);
}

NONCLIENTMETRICS GetSystemFonts() {
    NONCLIENTMETRICS metrics{sizeof metrics};
    ::SystemParametersInfo(SPI_GETNONCLIENTMETRICS, sizeof metrics, &metrics, 0);
    return metrics;
}

TEXTMETRIC MeasureFont(CFont* pFont) {
    CClientDC dc(nullptr);
    const int nSaved = dc.SaveDC();
    if (pFont)
        dc.SelectObject(pFont);
    TEXTMETRIC metrics{};
    dc.GetTextMetrics(&metrics);
    dc.RestoreDC(nSaved);
    return metrics;
}
