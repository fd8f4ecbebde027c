/*
 * Paints a text that it keeps itself, not the window's own text. SetText stores it and asks for a
 * repaint; OnPaint and GetCharsRect both build the same font from the control's, so that the
 * measured places match the painted ones.
 */
#include "editor/view/controls/HLEUnicodeStatic.h"

#include "editor/view/controls/EditorFonts.h"
#include "toolkit/support/PixelUtils.h"

BEGIN_MESSAGE_MAP(CHLEUnicodeStatic, CStatic)
ON_WM_PAINT()
END_MESSAGE_MAP()

void CHLEUnicodeStatic::SetText(LPCWSTR pszText) {
    if (m_text == pszText)
        return;
    m_text = pszText;
    // Without erasing, because OnPaint fills the whole client area together with the text.
    if (m_hWnd)
        Invalidate(FALSE);
}

BOOL CHLEUnicodeStatic::GetCharsRect(int nStart, int nCount, LPRECT pRect) {
    // Subtracting avoids the overflow that nStart + nCount could have. In a text of 5, start 3
    // allows a count of up to 2.
    if (!m_hWnd || !pRect || nStart < 0 || nCount < 0 || nCount > m_text.GetLength() - nStart)
        return FALSE;
    CFont font;
    CreateDialogUnicodeFont(font, GetFont());
    CClientDC dc(this);
    const CSaveClipRgn saved(&dc);
    dc.SelectObject(&font);
    *pRect =
        CRect(CPoint(dc.GetTextExtent(m_text, nStart).cx, 0), dc.GetTextExtent(m_text.Mid(nStart, nCount)));
    return TRUE;
}

void CHLEUnicodeStatic::OnPaint() {
    CFont font;
    CreateDialogUnicodeFont(font, GetFont());
    CPaintDC dc(this);
    const CSaveClipRgn saved(&dc);
    CRect rect;
    GetClientRect(rect);
    dc.SelectObject(&font);
    dc.SetBkColor(::GetSysColor(COLOR_BTNFACE));
    dc.SetTextColor(::GetSysColor(COLOR_WINDOWTEXT));
    dc.ExtTextOut(0, 0, ETO_CLIPPED | ETO_OPAQUE, rect, m_text, nullptr);
}
