/*
 * Cuts the area around one fragment out of a page scan, scales it to the window and paints it with
 * the fragment's ink tinted and the marks highlighted. A new fragment, scale or window size only
 * drops the finished picture and invalidates the window; the next OnPaint has LoadImage build it
 * again from the stored twips. LoadImage fetches one-bit rows from the kernel, moves the marks
 * into client coordinates and, below full scale, turns the bits into a gray picture. Clicks step
 * through a table of scales and pass the same step to the twin, while a timer keeps the cursor in
 * line with the keys.
 */
#include "editor/shell/verifier/ImageFragment.h"

#include "editor/shell/AreaOptions.h"
#include "editor/shell/FrameResourceIds.h"
#include "editor/shell/verifier/InkColours.h"
#include "frame/control/Platform.h"
#include "frame/control/TraceScope.h"
#include "platform/mfc/App.h"
#include "platform/user/System.h"
#include "toolkit/kernel/PageImages.h"
#include "toolkit/support/PixelUtils.h"

namespace {

constexpr LogChannel traceChannel = LogChannel::Editor;

// Must stay in ascending order, because DoZoomViewScale searches it by bisection. Its ends equal
// kImageFrag_ScaleMin and kImageFrag_ScaleMax.
constexpr double FIXED_SCALES[] = {0.25, 0.5, 1.0, 1.5, 2.0};
constexpr UINT_PTR CURSOR_TIMER = 913; // lets the cursor follow Shift and Ctrl while the mouse rests
constexpr UINT CURSOR_PERIOD = 200;
constexpr int EDGE = 2, FRAGMENT_MARGIN = 2;
constexpr int KERNEL_SETTINGS = 0;

int RowBytes(const CRect& extent, int nBitsPerPixel) {
    return CalcRowBytes(extent.Width(), nBitsPerPixel, CAreaOptions::ROW_ALIGNMENT);
}

// Position and size are rounded separately, so marks of equal width stay equally wide wherever
// they lie. At scale 0.5 a mark from 3 to 8 gets left 2 and width 3, and so ends at 5.
CRect ScaleMark(const CRect& mark, double dScale) {
    const auto scaled = [&](int nPixels) { return int(nPixels * dScale + 0.5); };
    return CRect(CPoint(scaled(mark.left), scaled(mark.top)),
                 CSize(scaled(mark.Width()), scaled(mark.Height())));
}

// One bit a pixel.
int FetchArea(HPAGE hPage, LONG nImageType, const CRect& rect, IMGINFO& info, BYTE*& pBits) {
    // Any type other than black-and-white and thumbnail is fetched as II_PAGE.
    const IMAGEINDEX nImage = nImageType == HM::IMG_BLACKWHITE  ? II_BLACKWHITE
                              : nImageType == HM::IMG_THUMBNAIL ? II_THUMBNAIL
                                                                : II_PAGE;
    const CAreaOptions options(KERNEL_SETTINGS);
    KernelSetAreaMode(KERNEL_SETTINGS, AREA_ONE_BIT);
    // The size asked for is that of the rectangle, one pixel for one pixel; scaling is left to
    // MakeGrayImage or to the drawing.
    const CSize size = rect.Size();
    // On success the bits are in memory of the kernel, which the caller has to give back with
    // krnFree.
    return krnGetImgArea(KERNEL_SETTINGS, hPage, nImage, rect, &size, &info, pBits);
}

} // namespace

IMPLEMENT_DYNCREATE(CImageFragment, CWnd)

BEGIN_MESSAGE_MAP(CImageFragment, CWnd)
ON_WM_CREATE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_SIZE()
ON_WM_LBUTTONDOWN()
ON_WM_SETCURSOR()
ON_WM_TIMER()
END_MESSAGE_MAP()

CImageFragment::CImageFragment() { UtilCreateFont(m_font, nullptr, _T("MS Sans Serif"), 8, 1); }

// MFC detaches the handle before it calls PostNcDestroy, which deletes the object, so a handle
// here means a deletion by some other way.
CImageFragment::~CImageFragment() { TRACE_CHECK(m_hWnd == NULL); }

BOOL CImageFragment::Create(DWORD dwStyle, const RECT& rect, CWnd* pParent, UINT nID,
                            CCreateContext* pContext) {
    // This window class has neither a cursor nor a background brush, hence OnSetCursor chooses the
    // cursor and OnPaint has to cover the whole client area.
    return CWnd::Create(AfxRegisterWndClass(0), _T("CImageFragment"), dwStyle, rect, pParent, nID, pContext);
}

int CImageFragment::OnCreate(LPCREATESTRUCT pCreate) {
    if (CWnd::OnCreate(pCreate) == -1)
        return -1;
    // Needs no KillTimer, since Windows removes a window's timers together with the window.
    SetTimer(CURSOR_TIMER, CURSOR_PERIOD);
    return 0;
}

void CImageFragment::OnSize(UINT nType, int cx, int cy) {
    CWnd::OnSize(nType, cx, cy);
    DisposeImage();
}

void CImageFragment::SetImageFragment(HM::IP<HM::IImage> spImage, const RECT& rcFragment,
                                      std::vector<CRect> marks, COLORREF clrFragment, COLORREF clrMarks) {
    m_spImage = spImage;
    m_rcFragment = rcFragment;
    // The marks are kept in twips, so another scale or window size can be worked out later without
    // the caller.
    m_arMarks = std::move(marks);
    m_clrFragment = clrFragment;
    m_clrMarks = clrMarks;
    DisposeImage();
}

// Passes the present colours back in, so they survive the clearing.
void CImageFragment::ClearImageFragment() { SetImageFragment({}, CRect(), {}, m_clrFragment, m_clrMarks); }

// The next painting builds the picture again.
void CImageFragment::DisposeImage() {
    m_picture.reset();
    if (m_hWnd)
        Invalidate();
}

// ---- building the picture ----

CRect CImageFragment::GetDrawingArea() const {
    CRect area;
    GetClientRect(area);
    // EDGE is the thickness of the sunken edge that OnPaint draws, so a client area of 200 by 60
    // leaves the rectangle from (2, 2) to (198, 58).
    area.DeflateRect(EDGE, EDGE);
    return area;
}

// OnPaint ignores the result and looks at m_picture instead. After a failure m_picture stays
// empty, so the next painting tries again.
BOOL CImageFragment::LoadImage() {
    if (!m_spImage) {
        TRACE_MESSAGE(Info, "ImageFragment.LoadImage: there is no fragment!");
        return TRUE;
    }
    if (m_picture) {
        TRACE_MESSAGE(Info, "ImageFragment.LoadImage: DIB is already loaded!");
        return TRUE;
    }
    HM::ImageInfo info{};
    if (const HRESULT result = m_spImage->GetImageInfo(&info); FAILED(result)) {
        TRACE_MESSAGE(
            Error, "ImageFragment.LoadImage: function HM::IImage::GetImageInfo failed! HRESULT = ", result);
        return FALSE;
    }
    const CRect image(0, 0, info.width, info.height);
    const CRect exact = TwipsToImagePixels(m_rcFragment, info.xDpi, info.yDpi);
    CRect fragment = exact;
    // The margin also gives a fragment without any extent 4 by 4 pixels to show. The cut with the
    // image then keeps the kernel from being asked for pixels outside the page; a fragment wholly
    // outside becomes empty and is refused below.
    fragment.InflateRect(FRAGMENT_MARGIN, FRAGMENT_MARGIN);
    fragment &= image;
    const double dScale = m_dScale * (ground::onThisScreen(100) / 100.0); // as the texts beside it
    const CFragmentLayout layout = CalcFragmentLayout(image, fragment, dScale, GetDrawingArea());
    if (fragment.IsRectEmpty() || layout.source.IsRectEmpty() || layout.destination.IsRectEmpty())
        return FALSE;

    CRect fetched = layout.source;
    // A left edge of 21 becomes 16: the extent then starts at pixel 16 of the image, and the
    // source 5 pixels into the extent.
    fetched.left &= ~7; // whole bytes
    CPicture picture{.extent = fetched - fetched.TopLeft(),
                     .source = layout.source - fetched.TopLeft(),
                     .destination = layout.destination,
                     .fragment = layout.fragment};
    if (!LoadRawImageData(fetched, picture.bits))
        return FALSE;
    for (const CRect& mark : m_arMarks) {
        // Taken relative to the widened fragment, scaled, then moved to where the fragment lies in
        // the window. With the fragment at pixel 100, a mark at 110, scale 1.5 and the fragment
        // drawn at 20, the mark starts at 15 + 20 = 35.
        const CRect pixels = TwipsToImagePixels(mark, info.xDpi, info.yDpi) - fragment.TopLeft();
        picture.marks.push_back(ScaleMark(pixels, dScale) + layout.fragment.TopLeft());
    }
    // The screen's factor counts here too: a view scale of 0.5 on a screen with factor 2 gives
    // 1.0, and the picture stays black-and-white.
    if (dScale < 1.0)
        MakeGrayImage(picture);
    // Stored only when complete, so an early return never leaves a half-built picture to be
    // painted.
    m_picture = std::move(picture);
    return TRUE;
}

BOOL CImageFragment::LoadRawImageData(const CRect& rect, std::vector<BYTE>& bits) const {
    LONG nType = 0;
    if (const HRESULT result = m_spImage->GetType(&nType); FAILED(result))
        TRACE_MESSAGE(
            Error, "ImageFragment.LoadRawImageData: function HM::IImage::GetType failed! HRESULT = ", result);
    CComPtr<HM::IEngPage> spPage;
    if (const HRESULT result = m_spImage->GetHPAGE(&spPage); FAILED(result) || !spPage) {
        TRACE_MESSAGE(
            Error,
            "ImageFragment.LoadRawImageData: function HM::IImage::GetHPAGE failed! HRESULT = ", result);
        return FALSE;
    }
    HPAGE hPage = nullptr;
    spPage->GetHPAGE(&hPage);

    IMGINFO info{};
    BYTE* pArea = nullptr;
    if (const int nError = FetchArea(hPage, nType, rect, info, pArea)) {
        TRACE_MESSAGE(Error,
                      "ImageFragment.LoadRawImageData: function krnGetImgArea failed! KRNERR = ", nError);
        return FALSE;
    }
    // The length comes from our own row size and the copy takes the smaller of the two lengths, so
    // neither buffer is overrun; what the kernel did not deliver stays zero. The copy is one run,
    // which relies on both sides having rows of equal length.
    bits.assign(size_t(RowBytes(rect, 1)) * size_t(rect.Height()), 0);
    std::copy_n(pArea, std::min(bits.size(), size_t(info.height) * size_t(info.rowBytes)), bits.begin());
    if (const int nError = krnFree(pArea)) {
        TRACE_MESSAGE(Error, "ImageFragment.LoadRawImageData: function krnFree failed! KRNERR = ", nError);
        return FALSE;
    }
    return TRUE;
}

// Exactly the size of the destination. When that fails the black-and-white picture stays.
void CImageFragment::MakeGrayImage(CPicture& picture) {
    const CRect target(CPoint(), picture.destination.Size());
    const CRect &source = picture.source, &extent = picture.extent;
    // Passed to the scaler by address, along with a buffer that was sized from it.
    int nRowBytes = RowBytes(target, 4);
    std::vector<BYTE> gray;
    try {
        gray.resize(size_t(nRowBytes) * size_t(target.Height()));
    } catch (const std::bad_alloc&) {
        TRACE_MESSAGE(Error, "ImageFragment.MakeGrayImage: out of memory!");
        return;
    }
    if (scale_tofit_to4bit(source.left, source.top, source.Width(), source.Height(), picture.bits.data(),
                           extent.Width(), extent.Height(), RowBytes(extent, 1), nullptr, gray.data(),
                           target.Width(), target.Height(), &nRowBytes, nullptr) != 0)
        return;
    // The one-bit data is the scaler's input, so it may be replaced only after the call has
    // succeeded.
    picture.bits = std::move(gray);
    picture.nBitsPerPixel = 4;
    // Source and destination now have the same size, so DrawImage copies without scaling. The
    // marks and the fragment are in client coordinates already and need no change.
    picture.extent = picture.source = target;
}

// ---- painting ----

void CImageFragment::OnPaint() {
    // A finished picture is kept, so repeated paintings cost only the drawing.
    LoadImage();
    CPaintDC dc(this);
    CRect client;
    GetClientRect(client);
    dc.DrawEdge(client, EDGE_SUNKEN, BF_RECT);
    const CRect area = GetDrawingArea();
    const CSaveClipRgn saved(&dc);
    dc.IntersectClipRect(area);
    m_picture ? DrawImage(&dc, area) : DrawNoImage(&dc, area);
}

void CImageFragment::DrawImage(CDC* pDC, const CRect& area) const {
    const CPicture& picture = *m_picture;
    if (picture.destination != area) { // the image ends within the window
        // One pixel further out, so that the black line does not cover the picture.
        CRect frame = picture.destination;
        frame.InflateRect(1, 1);
        ::FillRect(*pDC, area, HBRUSH(::GetStockObject(LTGRAY_BRUSH)));
        ::FrameRect(*pDC, frame, HBRUSH(::GetStockObject(BLACK_BRUSH)));
    }
    CBinaryDIB(picture.extent, picture.bits.data(), picture.nBitsPerPixel, CBinaryDIB::WhiteToBlack)
        .Draw(pDC, picture.source, picture.destination);
    CBrush marker(m_clrMarks);
    CBrush* pFormer = pDC->SelectObject(&marker);
    for (const CRect& mark : picture.marks)
        DrawCopyRect(pDC, mark);
    // The marker must leave the device context before it is destroyed at the end of the method, as
    // GDI does not delete a selected brush.
    pDC->SelectObject(pFormer);
    // Combines the colour with the pixels already on the screen, so it has to come after the
    // picture.
    TintInk(*pDC, picture.fragment, m_clrFragment);
}

// Also reached when there is an image but LoadImage failed.
void CImageFragment::DrawNoImage(CDC* pDC, const CRect& area) {
    CString text;
    text.LoadString(IDS_FRAGMENT_NOIMAGE);
    pDC->FillSolidRect(area, ::GetSysColor(COLOR_WINDOW));
    // The font is a member and outlives the paint DC, so it may stay selected.
    pDC->SelectObject(&m_font);
    pDC->SetBkMode(TRANSPARENT);
    CRect place = area;
    pDC->DrawText(text, place, DT_SINGLELINE | DT_CENTER | DT_VCENTER | DT_NOPREFIX);
}

// ---- zoom ----

void CImageFragment::SetViewScale(double scale) {
    TRACE_CHECK((scale >= kImageFrag_ScaleMin) && (scale <= kImageFrag_ScaleMax));
    // Written as a comparison with the minimum so that a value that is not a number ends up at the
    // minimum as well.
    scale = scale >= kImageFrag_ScaleMin ? std::min(scale, kImageFrag_ScaleMax) : kImageFrag_ScaleMin;
    if (std::exchange(m_dScale, scale) == scale)
        return;
    // At either end the next plain click turns round; in between the direction stays. From 1.0 the
    // clicks give 1.5, 2.0, 1.5, 1.0, 0.5, 0.25 and then 0.5 again.
    if (scale == kImageFrag_ScaleMin || scale == kImageFrag_ScaleMax)
        m_bZoomOut = scale == kImageFrag_ScaleMax;
    DisposeImage();
}

void CImageFragment::DoZoomViewScale(BOOL bZoomOut) {
    // The lower bound is the first step not below the scale, so the one before it is the next
    // smaller; the upper bound is the next larger. From 1.2 this gives 1.0 or 1.5, from 1.0 it
    // gives 0.5 or 1.5. Beyond the ends nothing happens.
    const double* pStep = bZoomOut ? std::ranges::lower_bound(FIXED_SCALES, m_dScale)
                                   : std::ranges::upper_bound(FIXED_SCALES, m_dScale);
    if (bZoomOut ? pStep != std::begin(FIXED_SCALES) : pStep != std::end(FIXED_SCALES))
        SetViewScale(bZoomOut ? pStep[-1] : *pStep);
}

void CImageFragment::OnLButtonDown(UINT nFlags, CPoint) {
    // Worked out once before zooming, because reaching an end flips m_bZoomOut and the twin must
    // still go the same way. The twin is zoomed directly and not clicked, so two windows that are
    // each other's twin do not call one another forever.
    const bool bZoomOut = bool(m_bZoomOut) != bool(nFlags & (MK_SHIFT | MK_CONTROL));
    DoZoomViewScale(bZoomOut);
    if (m_pTwin)
        m_pTwin->DoZoomViewScale(bZoomOut);
}

// Shows what a click would do.
void CImageFragment::SetZoomCursor() const {
    const bool bZoomOut = bool(m_bZoomOut) != (::GetKeyState(VK_SHIFT) < 0 || ::GetKeyState(VK_CONTROL) < 0);
    // The arrow appears when no step is left: at 2.0 a plain click zooms out, but with Shift held
    // the direction is in and nothing would happen.
    const bool bZooms =
        m_spImage && (bZoomOut ? m_dScale > kImageFrag_ScaleMin : m_dScale < kImageFrag_ScaleMax);
    const int nCursorID = bZoomOut ? IDC_VERIFIER_ZOOMOUT : IDC_VERIFIER_ZOOMIN;
    ::SetCursor(bZooms ? ::LoadCursorW(AfxGetResourceHandle(), MAKEINTRESOURCE(nCursorID))
                       : ::LoadCursorW(nullptr, IDC_ARROW));
}

BOOL CImageFragment::OnSetCursor(CWnd* pWnd, UINT nHitTest, UINT nMessage) {
    if (pWnd != this || nHitTest != HTCLIENT)
        return CWnd::OnSetCursor(pWnd, nHitTest, nMessage);
    SetZoomCursor();
    return TRUE;
}

void CImageFragment::OnTimer(UINT_PTR nTimerID) {
    CPoint point;
    ::GetCursorPos(&point);
    // Pressing a key moves no mouse and so brings no WM_SETCURSOR. The tests leave the cursor
    // alone while any window of this thread has the capture or the pointer is outside this client
    // area.
    if (nTimerID == CURSOR_TIMER && !::GetCapture() && ::WindowFromPoint(point) == m_hWnd &&
        SendMessage(WM_NCHITTEST, 0, MAKELPARAM(point.x, point.y)) == HTCLIENT)
        SetZoomCursor();
}
