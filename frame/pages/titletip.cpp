/*
 * Shows two kinds of pop-up tip for a list of pages: the thumbnail of a page and lines of text.
 * Their common base creates the window hidden, shows it without activating it, and on a key, click
 * or wheel turn hides it and deals with that input. The picture holds the mouse capture and so
 * notices at once when the pointer leaves the title. The text tip has no capture; a timer checks
 * the pointer and also limits how long the tip stays. Create has to succeed before a tip is shown,
 * since showing uses both the window and the remembered parent.
 */
#include "frame/pages/titletip.h"

#include "frame/control/Platform.h"
#include "frame/control/TraceScope.h"
#include "frame/pages/SmrtPage.h"
#include "platform/mfc/App.h"
#include "platform/mfc/Controls.h"
#include "platform/user/System.h"

#include <algorithm>
#include <cstdlib>

constexpr LogChannel traceChannel = LogChannel::Module;

// ---- both tips ----

BEGIN_MESSAGE_MAP(CTipWnd, CWnd)
ON_WM_MOUSEACTIVATE()
ON_MESSAGE(WM_LBUTTONDOWN, &CTipWnd::OnButtonDown)
ON_MESSAGE(WM_RBUTTONDOWN, &CTipWnd::OnButtonDown)
ON_MESSAGE(WM_MBUTTONDOWN, &CTipWnd::OnButtonDown)
ON_MESSAGE(WM_MOUSEWHEEL, &CTipWnd::OnMouseWheel)
END_MESSAGE_MAP()

BOOL CTipWnd::CreateTip(LPCWSTR className, CWnd* parent, LPCSTR method) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    WNDCLASS tip{};
    // The class is registered once; later tips with the same name find it here.
    if (!GetClassInfo(AfxGetInstanceHandle(), className, &tip)) {
        tip = {};
        tip.style = CS_SAVEBITS;
        tip.lpfnWndProc = ::DefWindowProcW;
        tip.hInstance = AfxGetInstanceHandle();
        tip.hCursor = LoadCursor(nullptr, IDC_ARROW);
        // A system colour used as a class brush must be given as its number plus 1.
        tip.hbrBackground = reinterpret_cast<HBRUSH>(uintptr_t(COLOR_INFOBK + 1));
        tip.lpszClassName = className;
        if (!AfxRegisterClass(&tip)) {
            TRACE_MESSAGE(Error, method, ": function AfxRegisterClass failed!");
            return FALSE;
        }
    }
    m_pParentWnd = parent;
    // Created hidden, with no size and no owner; the parent is only remembered, for coordinates
    // and for passing input on. ShowAt supplies the place later.
    if (CreateEx(WS_EX_TOOLWINDOW | WS_EX_TOPMOST, className, nullptr, WS_POPUP | WS_BORDER, 0, 0, 0, 0,
                 nullptr, nullptr))
        return TRUE;
    TRACE_MESSAGE(Error, method, ": function CreateEx failed!");
    return FALSE;
}

void CTipWnd::ShowAt(const CRect& place) {
    SetWindowPos(&wndTop, place.left, place.top, place.Width(), place.Height(),
                 SWP_SHOWWINDOW | SWP_NOACTIVATE);
}

// Only builds the message for the window under the pointer; sending it is up to the caller. If
// that window is the tip itself, the parent takes its place and overTip is set. Once the tip is
// hidden, the search finds what lay beneath it.
CTipWnd::MouseMessage CTipWnd::PassOn(UINT message, WPARAM keys, CPoint point) const {
    ClientToScreen(&point);
    HWND target = ::WindowFromPoint(point);
    const bool overTip = target == m_hWnd;
    if (overTip)
        target = m_pParentWnd->GetSafeHwnd();

    const LPARAM onScreen = MAKELPARAM(point.x, point.y);
    const LRESULT place = ::SendMessageW(target, WM_NCHITTEST, 0, onScreen);
    // Outside the client area, on a scroll bar for example, the target needs the non-client
    // message, with the hit-test code and screen coordinates. WM_LBUTTONDOWN, 0x201, becomes 0x201
    // - 0x200 + 0xA0 = 0xA1, WM_NCLBUTTONDOWN.
    if (place != HTCLIENT)
        return {target, message - WM_MOUSEMOVE + WM_NCMOUSEMOVE, WPARAM(place), onScreen, overTip};
    ::ScreenToClient(target, &point);
    return {target, message, keys, MAKELPARAM(point.x, point.y), overTip};
}

// The keyboard stays with the list's window.
int CTipWnd::OnMouseActivate(CWnd*, UINT, UINT) {
    if (m_pParentWnd->GetSafeHwnd())
        ::SetActiveWindow(::GetAncestor(*m_pParentWnd, GA_ROOT));
    // The tip is not activated, but unlike with MA_NOACTIVATEANDEAT it still receives the click.
    return MA_NOACTIVATE;
}

void CTipWnd::TakeClick(UINT message, WPARAM keys, LPARAM point) {
    // Must come before Hide: with the tip gone, PassOn could no longer tell that the click was on
    // it.
    const MouseMessage click = PassOn(message, keys, CPoint(point));
    Hide();
    OnClick(click);
}

LRESULT CTipWnd::OnButtonDown(WPARAM keys, LPARAM point) {
    TakeClick(GetCurrentMessage()->message, keys, point);
    return 0;
}

LRESULT CTipWnd::OnMouseWheel(WPARAM wParam, LPARAM lParam) {
    Hide();
    // The wheel message carries screen coordinates, so it can go to another window unchanged.
    m_pParentWnd->PostMessage(WM_MOUSEWHEEL, wParam, lParam);
    return 0;
}

BOOL CTipWnd::PreTranslateMessage(MSG* message) {
    // Keys and clicks are caught before they are dispatched. TRUE ends their handling here, so the
    // parent gets a key once, through the post.
    switch (message->message) {
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN:
        Hide();
        m_pParentWnd->PostMessage(message->message, message->wParam, message->lParam);
        return TRUE;
    case WM_LBUTTONDOWN:
    case WM_RBUTTONDOWN:
    case WM_MBUTTONDOWN:
        TakeClick(message->message, message->wParam, message->lParam);
        return TRUE;
    }
    // GetFocus sees only this thread's windows. Null means that the focus has gone elsewhere, and
    // the tip must not stay on top there.
    if (!GetFocus()) {
        Hide();
        return TRUE;
    }
    return CWnd::PreTranslateMessage(message);
}

// ---- the picture of a page ----

BEGIN_MESSAGE_MAP(CTitleTip, CTipWnd)
ON_WM_MOUSEMOVE()
ON_WM_CAPTURECHANGED()
END_MESSAGE_MAP()

CTitleTip::CTitleTip() { TRACE_SCOPE("CTitleTip.CTitleTip"); }
CTitleTip::~CTitleTip() { TRACE_MESSAGE(Info, "CTitleTip.~CTitleTip Return ", 0); }

BOOL CTitleTip::Create(CWnd* pParentWnd) {
    TRACE_SCOPE("TitleTip.Create", "pParentWnd = 0x%x", pParentWnd);
    return trace.LogReturn(CreateTip(u"ZTitleTip", pParentWnd, "TitleTip.Create"));
}

// At most 100 pixels wide or 150 high, more on a fine screen, and never enlarged.
static CSize FitPicture(const HM::ImageInfo& image) {
    if (image.width > image.height) {
        const int width = std::min<int>(image.width, ground::onThisScreen(100));
        return {width, MulDiv(image.height, width, image.width)};
    }
    // The longer side is limited and the other follows in proportion. With a limit of 150, 1700 x
    // 2200 becomes 116 x 150; with a limit of 100, 2200 x 1700 becomes 100 x 77.
    const int height = std::min<int>(image.height, ground::onThisScreen(150));
    return {MulDiv(image.width, height, image.height), height};
}

// To the lower right of the title's corner; above the title where there is no room below it.
static CRect PlacePicture(const CRect& title, CSize size) {
    const int distance = ground::onThisScreen(18);
    CRect work, tip(title.TopLeft() + CSize(distance, distance), size);
    SystemParametersInfo(SPI_GETWORKAREA, 0, &work, 0);
    if (tip.bottom > work.bottom)
        tip.MoveToY(title.top - tip.Height());
    if (tip.right > work.right)
        tip.MoveToX(work.right - tip.Width());
    return tip;
}

void CTitleTip::ShowImage(HM::IP<HM::IDocument> pIDocument, CRect rectTitle, int nPagePosition) {
    TRACE_SCOPE("TitleTip.ShowImage", "pIDocument = 0x%x, nPagePosition = %i", pIDocument.get(),
                nPagePosition);
    // A visible tip stays as it is, even when another page is asked for.
    if (IsWindowVisible() || !GetFocus())
        return;

    HM::IP<HM::IImage> image;
    HM::ImageInfo info{};
    const CSmrtPage page(pIDocument, nPagePosition);
    // FitPicture divides by the longer side, so empty images must be turned away first.
    if (!page.GetPage() || FAILED(page.GetPage()->GetImage(HM::IMG_THUMBNAIL, image.Out())) || !image ||
        FAILED(image->GetImageInfo(&info)) || info.width <= 0 || info.height <= 0)
        return;
    const CSize size = FitPicture(info);

    // The picture is rendered before the tip appears, so that an empty tip is never shown.
    HM::IP<HM::IDIB> picture;
    const HM::RenderRequest request{.source = {0, 0, info.width, info.height},
                                    .destination = {0, 0, size.cx, size.cy},
                                    .scale = 1.0,
                                    .fit = 1};
    if (FAILED(image->Render(request, picture.Out()))) {
        TRACE_MESSAGE(Error, "TitleTip.ShowImage: function HM::IImage::Render failed!");
        return;
    }
    if (!picture) {
        TRACE_MESSAGE(Error, "TitleTip.ShowImage: HM::IDIB object is NULL!");
        return;
    }
    const void* bytes = nullptr;
    if (FAILED(picture->GetBytes(&bytes)) || !bytes) {
        TRACE_MESSAGE(Error, "TitleTip.ShowImage: function HM::IDIB::GetBytes failed!");
        return;
    }
    const BITMAPINFO* description = nullptr;
    if (FAILED(picture->GetBitmapInfo(&description)) || !description) {
        TRACE_MESSAGE(Error, "TitleTip.ShowImage: function HM::IDIB::GetBitmapInfo failed!");
        return;
    }

    // The title comes in the parent's client coordinates, while placing needs the screen's. It is
    // kept in the tip's own, because OnMouseMove compares there; that conversion must follow
    // ShowAt, which moves the tip.
    m_pParentWnd->ClientToScreen(&rectTitle);
    ShowAt(PlacePicture(rectTitle, CSize(size.cx, size.cy - 3)));
    m_rectTitle = rectTitle;
    ScreenToClient(&m_rectTitle);
    m_rectTitle.InflateRect(0, 2, 3, 1); // for an unsteady hand
    CClientDC dc(this);
    ::StretchDIBits(dc, 0, 0, size.cx, size.cy, 0, 0, size.cx, size.cy, bytes, description, DIB_RGB_COLORS,
                    SRCCOPY);
    // From now on mouse messages come here although the pointer is over the title, not the tip.
    SetCapture();
}

void CTitleTip::Hide() {
    // Releasing the capture sends WM_CAPTURECHANGED, whose handler already hides the tip. It calls
    // the base's Hide, not this one, so nothing runs in a circle. The call below serves a tip that
    // has no capture.
    if (GetCapture() == this)
        ReleaseCapture();
    CTipWnd::Hide();
}

void CTitleTip::OnMouseMove(UINT keys, CPoint point) {
    if (m_rectTitle.PtInRect(point))
        return;
    Hide();
    // Posted after hiding, so that the window beneath learns of the move that the capture kept
    // from it.
    PassOn(WM_MOUSEMOVE, keys, point).Post();
}

void CTitleTip::OnClick(const MouseMessage& click) {
    // Starts the count for IsSecondClick, which recognises a double click whose first press landed
    // on the tip instead of the window beneath.
    m_passedOn = {.nPresses = 0, .nTime = GetMessageTime()};
    GetCursorPos(&m_passedOn.place);
    click.Post();
}

bool CTitleTip::IsSecondClick(CPoint onScreen) {
    const CSize distance = onScreen - m_passedOn.place;
    // Counts every call, so it must be asked once for each press, the passed-on one included: that
    // makes 1 and fails, the next makes 2 and can succeed, later ones fail. The system's
    // double-click area is centred on the first press, hence the halves: a width of 4 allows 2
    // pixels to either side.
    return ++m_passedOn.nPresses == 2 && DWORD(GetMessageTime() - m_passedOn.nTime) <= GetDoubleClickTime() &&
           std::abs(distance.cx) <= GetSystemMetrics(SM_CXDOUBLECLK) / 2 &&
           std::abs(distance.cy) <= GetSystemMetrics(SM_CYDOUBLECLK) / 2;
}

// Without the capture the tip would never learn that the pointer has left.
void CTitleTip::OnCaptureChanged(CWnd*) { CTipWnd::Hide(); }

// ---- lines of text ----

namespace {

constexpr UINT_PTR TOOLTIPDURATIONTIMER = 6;
constexpr UINT tickLength = 250;
constexpr int tickLimit = 24;

} // namespace

BEGIN_MESSAGE_MAP(CImageToolTip, CTipWnd)
ON_WM_MOUSEMOVE()
ON_WM_TIMER()
END_MESSAGE_MAP()

CImageToolTip::CImageToolTip() { TRACE_SCOPE("CImageToolTip.CImageToolTip"); }
CImageToolTip::~CImageToolTip() { TRACE_MESSAGE(Info, "CImageToolTip.~CImageToolTip Return ", 0); }

BOOL CImageToolTip::Create(CWnd* pParentWnd) {
    TRACE_SCOPE("ImageToolTip.Create", "pParentWnd = 0x%x", pParentWnd);
    return trace.LogReturn(CreateTip(u"ImgToolTip", pParentWnd, "ImageToolTip.Create"));
}

// To the lower right of the pointer, or where the work area leaves room for it.
static CRect PlaceBeside(const CRect& anchor) {
    const int right = ground::onThisScreen(12), down = ground::onThisScreen(22);
    CRect work, tip(anchor);
    SystemParametersInfo(SPI_GETWORKAREA, 0, &work, 0);
    if (tip.right + right < work.right)
        tip.OffsetRect(right, 0);
    else {
        // With a right margin of 12, a tip 200 wide in a work area ending at 1920 starts at 1708.
        // If it is wider than the work area, its left edge is cut to 0 and it becomes narrower.
        tip.MoveToX(work.right - right - tip.Width());
        tip.left = std::max<int>(tip.left, 0);
    }
    // Without room below, the tip moves up by its own height and ends where the anchor begins.
    tip.OffsetRect(0, tip.bottom + down < work.bottom ? down : -tip.Height());
    return tip;
}

// With DT_CALCRECT only measures. File names may hold an ampersand: it is shown, not taken for a mnemonic.
void CImageToolTip::DrawLines(CFont* font, const CString& text, CRect& area, UINT format) {
    CClientDC dc(this);
    CFont* const former = dc.SelectObject(font);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(GetSysColor(COLOR_INFOTEXT));
    dc.DrawText(text, &area, format | DT_NOPREFIX);
    // The font belongs to the caller and must not stay selected when the DC goes.
    dc.SelectObject(former);
}

void CImageToolTip::ShowText(CPoint ptTitle, LPCWSTR lpszTitleText) {
    TRACE_SCOPE("ImageToolTip.ShowText", "lpszTitleText = %ws", lpszTitleText);
    if (IsWindowVisible() || !GetFocus()) {
        TRACE_MESSAGE(Detail, "ImageToolTip.ShowText Return");
        return;
    }
    // Never shown; it has to live until the second DrawLines, which asks it for the font again.
    CToolTipCtrl systemTip; // knows the font
    systemTip.Create(m_pParentWnd);
    const CString text(lpszTitleText);
    CRect textArea;
    DrawLines(systemTip.GetFont(), text, textArea, DT_CALCRECT);

    // The 4 pixels are the border, 1 on each side, and the offset of 2 below. Text 100 wide gets a
    // window of 104 with 102 inside, and fills it from 2 to 102.
    CRect anchor(ptTitle, textArea.Size() + CSize(4, 4));
    m_pParentWnd->ClientToScreen(&anchor);
    const CRect tip = PlaceBeside(anchor);
    ShowAt(tip);
    textArea.OffsetRect(2, 2);
    DrawLines(systemTip.GetFont(), text, textArea, 0);

    // Covers the title, the tip and the gap between them, so the pointer can cross from one to the
    // other without hiding the tip.
    m_rectHover = tip | anchor;
    ScreenToClient(&m_rectHover);
    m_rectHover.InflateRect(5, 5);
    StartTooltipDurationTimer();
}

void CImageToolTip::HideTooltip() {
    TRACE_SCOPE("ImageToolTip.HideTooltip");
    // Can also be called before the window is created or after it is destroyed.
    if (::IsWindow(m_hWnd))
        Hide();
}

void CImageToolTip::StartTooltipDurationTimer() {
    TRACE_SCOPE("ImageToolTip.StartTooltipDurationTimer");
    // The id doubles as the sign that the timer runs; a second start changes nothing, not even the
    // tick count.
    if (m_nTimerID)
        return;
    m_nTimerID = SetTimer(TOOLTIPDURATIONTIMER, tickLength);
    m_nTimerTicks = 0;
}

void CImageToolTip::KillTooltipDurationTimer() {
    TRACE_SCOPE("ImageToolTip.KillTooltipDurationTimer");
    if (!m_nTimerID)
        return;
    CPoint cursor;
    // Without the capture no mouse message tells of a pointer outside the tip, so each tick looks
    // for it.
    GetCursorPos(&cursor);
    ScreenToClient(&cursor);
    // Despite the name, most calls only count. While the pointer stays, ticks 0 to 24 pass and the
    // 26th call hides the tip, after 26 x 250 ms = 6.5 seconds; if the pointer has left, the next
    // tick does.
    if (m_nTimerTicks <= tickLimit && m_rectHover.PtInRect(cursor)) {
        ++m_nTimerTicks;
        return;
    }
    m_nTimerID = 0;
    KillTimer(TOOLTIPDURATIONTIMER);
    HideTooltip();
    m_nTimerTicks = 0;
}

void CImageToolTip::OnTimer(UINT_PTR nIDEvent) {
    if (nIDEvent == TOOLTIPDURATIONTIMER)
        KillTooltipDurationTimer();
    else
        CTipWnd::OnTimer(nIDEvent);
}

void CImageToolTip::OnMouseMove(UINT keys, CPoint point) {
    if (m_rectHover.PtInRect(point))
        return;
    Hide();
    PassOn(WM_MOUSEMOVE, keys, point).Post();
}

// A click on the tip only hides it.
void CImageToolTip::OnClick(const MouseMessage& click) {
    if (!click.overTip)
        click.Post();
}
