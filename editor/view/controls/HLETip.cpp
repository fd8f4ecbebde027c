#include "editor/view/controls/HLETip.h"

#include "editor/view/controls/EditorFonts.h"
#include "frame/control/Platform.h"
#include "toolkit/support/PixelUtils.h"

namespace {
constexpr int MAX_WIDTH = 300, MARGIN = 2; // on a screen of 96 dpi
constexpr UINT TEXT_FORMAT = DT_WORDBREAK | DT_NOPREFIX;
} // namespace

BEGIN_MESSAGE_MAP(CHLETip, CWnd)
ON_MESSAGE(WM_SETTEXT, &CHLETip::OnSetText)
ON_WM_PAINT()
END_MESSAGE_MAP()

CHLETip::CHLETip() {
    const LOGFONT font = GetSystemFonts().lfStatusFont;
    m_font.CreateFontIndirect(&font);
}

BOOL CHLETip::Create(int x, int y, CWnd* pParent, UINT nID) {
    return CWnd::Create(nullptr, nullptr, WS_CHILD, CRect(x, y, x, y), pParent, nID);
}

BOOL CHLETip::PreCreateWindow(CREATESTRUCT& cs) {
    cs.lpszClass = AfxRegisterWndClass(0);
    cs.style |= LONG(WS_BORDER);
    return TRUE;
}

LRESULT CHLETip::OnSetText(WPARAM, LPARAM pszText) {
    const LRESULT result = Default();
    CClientDC dc(this);
    const CSaveClipRgn saved(&dc);
    dc.SelectObject(&m_font);
    CRect rect(0, 0, ground::onThisScreen(MAX_WIDTH), 0);
    dc.DrawText(CString(reinterpret_cast<LPCWSTR>(pszText)), rect, TEXT_FORMAT | DT_CALCRECT);
    rect.InflateRect(ground::onThisScreen(MARGIN), ground::onThisScreen(MARGIN));
    CalcWindowRect(rect);
    SetWindowPos(nullptr, 0, 0, rect.Width(), rect.Height(), SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    Invalidate(FALSE);
    return result;
}

void CHLETip::OnPaint() {
    CPaintDC dc(this);
    const CSaveClipRgn saved(&dc);
    CRect rect;
    GetClientRect(rect);
    dc.FillSolidRect(rect, ::GetSysColor(COLOR_INFOBK));
    dc.SelectObject(&m_font);
    dc.SetTextColor(::GetSysColor(COLOR_INFOTEXT));
    dc.SetBkMode(TRANSPARENT);
    CString text;
    GetWindowText(text);
    rect.DeflateRect(ground::onThisScreen(MARGIN), ground::onThisScreen(MARGIN));
    dc.DrawText(text, rect, TEXT_FORMAT | DT_CENTER | DT_NOCLIP);
}
