// Painting: the passes that put a part of the page together off the screen, and the page on paper.
#include "controls/imageviewer/ImgRender.h"

#include "controls/imageviewer/ImageMessages.h"
#include "frame/control/TraceScope.h"
#include "frame/pages/SmrtPage.h"
#include "platform/mfc/App.h"
#include "platform/user/System.h"

#include <numeric>

namespace {

constexpr LogChannel traceChannel = LogChannel::ImageViewer;

HM::RenderRequest MakeRequest(const CRect& source, const CRect& destination) {
    return {source, destination, 2, 0, 1.0, 0, nullptr};
}

// Returns null on failure, so callers have one thing to test. With pComplete the picture may be a
// coarse one, and the flag says so; without it the full picture is requested.
HM::IP<HM::IDIB> GetPicture(const HM::IP<HM::IImage>& image, const HM::RenderRequest& request,
                            BOOL* pComplete = nullptr) {
    HM::IP<HM::IDIB> picture;
    if (!image || FAILED(pComplete ? image->RenderSoFar(request, picture.Out(), pComplete)
                                   : image->Render(request, picture.Out())))
        picture.Release();
    return picture;
}

BOOL CopyPicture(const HM::IP<HM::IDIB>& picture, const CRect& destination, CDC* pDC) {
    const void* bits = nullptr;
    const BITMAPINFO* info = nullptr;
    if (!picture || FAILED(picture->GetBytes(&bits)) || FAILED(picture->GetBitmapInfo(&info)))
        return FALSE;
    // Source and destination share this size, so nothing is stretched: the picture must have been
    // rendered for a rectangle of this size.
    const CSize size = destination.Size();
    ::StretchDIBits(*pDC, destination.left, destination.top, size.cx, size.cy, 0, 0, size.cx, size.cy, bits,
                    info, DIB_RGB_COLORS, SRCCOPY);
    return TRUE;
}

} // namespace

// ---- one painting -----------------------------------------------------------------------------------------

CImgRender::CCanvas::CCanvas(CDC* pLike, const CRect& part) : rcPart(part) {
    // BITMAPINFO declares a single colour, so this layout adds the 16 that the mask needs. The
    // negative height puts the top row first in memory, which UpdateProgress relies on.
    struct {
        BITMAPINFOHEADER header;
        RGBQUAD colours[16];
    } description{{sizeof(BITMAPINFOHEADER), part.Width(), -part.Height(), 1, 24, BI_RGB, 0, 0, 0, 0, 0}, {}};
    const auto prepare = [&](CDC& dc, CBitmap& bitmap, BYTE*& bits) {
        void* memory = nullptr;
        bitmap.Attach(::CreateDIBSection(nullptr, reinterpret_cast<const BITMAPINFO*>(&description),
                                         DIB_RGB_COLORS, &memory, nullptr, 0));
        bits = static_cast<BYTE*>(memory);
        dc.CreateCompatibleDC(pLike);
        dc.SelectObject(&bitmap);
        // Lets callers draw in view pixels: if the part starts at (300, 200), that point lands on
        // pixel (0, 0) of the bitmap.
        dc.SetViewportOrg(-part.TopLeft());
    };
    prepare(dcImage, bmpImage, pImageBits);
    // The same description now serves the mask: 4 bits a pixel hold 16 values, so drawing in a
    // palette colour stores that colour's index.
    description.header.biBitCount = 4;
    for (size_t k = 0; k < m_palette.size(); ++k)
        description.colours[k] = {GetBValue(m_palette[k]), GetGValue(m_palette[k]), GetRValue(m_palette[k]),
                                  0};
    prepare(dcMask, bmpMask, pMaskBits);
}

void CImgRender::SetRenderArea(RECT area) {
    const CRect rcRender(area);
    TRACE_MESSAGE(Detail, "ImgRender.SetRenderArea: Output values <rcRender.left = ", rcRender.left,
                  "> <rcRender.top = ", rcRender.top, "> <rcRender.right = ", rcRender.right,
                  "> <rcRender.bottom = ", rcRender.bottom, ">");
    // clang-format off
    TRACE_CHECK(!rcRender.IsRectEmpty( )); // as it stands in the log
    // clang-format on
    m_rcRender = rcRender;
    // One pixel more on each side; GetPaintedPart cuts off what lies beyond the image.
    m_rcRender.InflateRect(1, 1);
}

void CImgRender::SetFAZState(int FAZState) {
    TRACE_MESSAGE(Detail, "ImgRender.SetFAZState: <FAZState = ", FAZState, ">");
    m_nFAZState = FAZState;
}

// The image is drawn before the host is told of the zones, so that the host's drawing stays.
void CImgRender::Render(CDC* pDC, CWnd* pView) {
    TRACE_MESSAGE(Detail, "ImgRender.Render.");
    if (const CRect part = GetPaintedPart(); !part.IsRectEmpty()) {
        CCanvas canvas(pDC, part);
        if (!canvas.pImageBits || !canvas.pMaskBits)
            return;
        // A nonzero answer from the host replaces all the passes, but CDDS_POSTPAINT is still
        // sent.
        if (!NotifyStage(pView, canvas, CDDS_PREPAINT)) {
            DrawImage(canvas);
            CreateMask(canvas, pView);
            DrawZonePolygons(canvas);
            DrawZoneIcons(canvas);
            ApplyMask(canvas);
            DrawZoneOrder(canvas, pView);
            UpdateProgress(canvas);
        }
        NotifyStage(pView, canvas, CDDS_POSTPAINT);
        // Comes after the last notice, so that the host's drawing in dcImage is included. Both
        // sides use view pixels, so the origin of pDC must be the image's corner.
        pDC->BitBlt(part.left, part.top, part.Width(), part.Height(), &canvas.dcImage, part.left, part.top,
                    SRCCOPY);
    }
    DrawFrame(pDC);
}

LRESULT CImgRender::NotifyStage(CWnd* pView, CCanvas& canvas, DWORD stage, const CRZone* pZone) const {
    // 0 makes Render go on with its own passes when there is no host to ask.
    if (!pView || !pView->m_hWnd || !m_bCustomDraw)
        return 0;
    NMIVCCUSTOMDRAW notice{};
    notice.nmcd.hdr = {pView->m_hWnd, 0, UINT(NM_CUSTOMDRAW)};
    notice.nmcd.dwDrawStage = stage;
    notice.nmcd.hdc = canvas.dcImage;
    notice.nmcd.dwItemSpec = DWORD_PTR(-1);
    // Declared outside the branch because pRects must stay valid until SendMessage returns.
    LLEPolyShape shape; // the list of zones may change meanwhile
    if (pZone) {
        shape = pZone->shape;
        notice.nmcd.dwItemSpec = DWORD_PTR(pZone->nIndex);
        notice.nmcd.uItemState = UINT(pZone->nSelection);
        notice.nRects = shape.GetRectCount();
        notice.pRects = shape.GetRectArray();
    } else {
        notice.nmcd.rc = canvas.rcPart;
    }
    return pView->SendMessage(WM_NOTIFY, 0, LPARAM(&notice));
}

namespace {

struct Extent { // in one direction
    int from, to;
    int imageFrom, imageTo;
};

// The image is scaled in whole blocks, at whose corners a pixel of the image and one of the view begin
// together. So each part looks exactly as it does within the whole, at every zoom.
Extent GetBlocksAround(int from, int to, int percent, int imageSize, int scaledSize) {
    // Reduces percent / 100 to lowest terms. At 75 per cent, 4 image pixels become 3 view pixels,
    // so view pixels 10 to 20 widen to 9 to 21, taken from image pixels 12 to 28. The ends are
    // exclusive.
    const int common = std::gcd(percent, 100), block = percent / common, imageBlock = 100 / common;
    if (imageBlock >= imageSize)
        return {0, scaledSize, 0, imageSize};
    // The start is rounded down and the end up, so the last block may reach past the image: at 19
    // per cent, a part ending at 471 gives 475 in the view and 2500 in an image of 2480.
    const int first = from / block, end = (to - 1) / block + 1;
    return {first * block, end * block, first * imageBlock, end * imageBlock};
}

} // namespace

void CImgRender::DrawImage(CCanvas& canvas) {
    TRACE_MESSAGE(Detail, "ImgRender.DrawImage.");
    const CRect& part = canvas.rcPart;
    // The cached picture serves again if it is complete and contains the whole part; a coarse one
    // is requested anew.
    if (!m_pScaledImage || !m_bComplete || !((m_rcScaledImage & part) == part)) {
        // In floating point 0.29 * 100 falls just short of 29, so plain truncation would give 28.
        const int percent = int(m_ratio.fScale * 100 + 0.5);
        if (percent <= 0)
            return;
        const Extent x =
            GetBlocksAround(part.left, part.right, percent, m_sizeImage.cx, m_sizeScaledImage.cx);
        const Extent y =
            GetBlocksAround(part.top, part.bottom, percent, m_sizeImage.cy, m_sizeScaledImage.cy);
        m_rcScaledImage = CRect(x.from, y.from, x.to, y.to);
        // Set beforehand, because a request that waits is given no flag to fill in.
        m_bComplete = TRUE;
        m_pScaledImage = GetPicture(
            m_pImage, MakeRequest(CRect(x.imageFrom, y.imageFrom, x.imageTo, y.imageTo), m_rcScaledImage),
            m_bWaitForImage ? nullptr : &m_bComplete);
    }
    if (!CopyPicture(m_pScaledImage, m_rcScaledImage,
                     &canvas.dcImage)) // a damaged picture shows as blank paper
        canvas.dcImage.FillSolidRect(part, RGB(255, 255, 255));
}

BOOL CImgRender::Render(HM::IP<HM::IImage> image, HM::RenderRequest request, CDC* pDC) {
    TRACE_MESSAGE(Detail, "ImgRender.Render.");
    // Having no image counts as success, since there is nothing to draw.
    return !image || CopyPicture(GetPicture(image, request), request.destination, pDC);
}

// The part that has been recognised turns yellow.
void CImgRender::UpdateProgress(CCanvas& canvas) {
    TRACE_MESSAGE(Detail, "ImgRender.UpdateProgress.");
    if (!m_bShowProgress || m_nProgress <= 0)
        return;
    const CRect& part = canvas.rcPart;
    constexpr int yellow = 0x60; // added to green and red
    // Progress is a share of the whole page, not of the part. At 50 per cent of 666 rows, 333 are
    // done, so a part from 200 to 400 gets 133 yellow rows. For a part that starts below row 333
    // the count is negative and the loop doesn't run.
    const int done = std::min<int>(m_nProgress * m_sizeScaledImage.cy / 100, part.bottom) - part.top;
    for (int y = 0; y < done; ++y) {
        BYTE* pixel = canvas.pImageBits + y * canvas.GetImagePitch();
        for (int x = 0; x < part.Width(); ++x, pixel += 3) {
            // Leaves about five eighths of the value, 158 at most, so adding 96 gives no more than
            // 254 and fits a byte. White becomes 158 in blue and 254 in green and red.
            const auto darker = [](BYTE value) { return (value >> 3) + (value >> 1); };
            pixel[0] = BYTE(darker(pixel[0]));
            pixel[1] = BYTE(darker(pixel[1]) + yellow);
            pixel[2] = BYTE(darker(pixel[2]) + yellow);
        }
    }
}

// A line around the page, and a shadow that falls to the lower right.
void CImgRender::DrawFrame(CDC* pDC) {
    TRACE_MESSAGE(Detail, "ImgRender.DrawFrame.");
    const int width = m_sizeScaledImage.cx, height = m_sizeScaledImage.cy;
    const COLORREF black = RGB(0, 0, 0);
    // Line and shadow lie outside the image, so they don't cover what Render has just copied.
    pDC->Draw3dRect(CRect(-1, -1, width + 1, height + 1), black, black);
    pDC->FillSolidRect(CRect(width + 1, 1, width + 3, height + 3), black);
    pDC->FillSolidRect(CRect(1, height + 1, width + 1, height + 3), black);
}

// ---- paper ------------------------------------------------------------------------------------------------

// A picture keeps its size on paper, unless the sheet would cut it off. Scanners are not exact, so a scan of
// that very paper may be a little larger.
static CSize FitSheet(const CSize& size, CDC& printer, const CPrintInfo& info) {
    // Allows 1 per cent too much: on a sheet 4960 wide, 5009 still fits.
    const auto fits = [](int length, int sheet) { return length <= sheet + sheet / 100; };
    if (fits(size.cx, info.m_rectDraw.Width()) && fits(size.cy, info.m_rectDraw.Height()))
        return size;
    const CSize room(printer.GetDeviceCaps(HORZRES), printer.GetDeviceCaps(VERTRES));
    // The side that is longer in proportion fills the printable area and the other follows: 6000 x
    // 3000 in 4800 x 6800 becomes 4800 x 2400. The minimum of 1 keeps a very thin picture from
    // vanishing.
    return int64_t(size.cx) * room.cy > int64_t(size.cy) * room.cx
               ? CSize(room.cx, std::max(MulDiv(size.cy, room.cx, size.cx), 1))
               : CSize(std::max(MulDiv(size.cx, room.cy, size.cy), 1), room.cy);
}

void CImgRender::Print(HM::IP<HM::IDocument> document, CDC* pDC, CPrintInfo* pInfo) {
    TRACE_MESSAGE(Detail, "ImgRender.Print.");
    if (!document)
        return;
    // MFC counts printed pages from 1, while the index here starts at 0.
    const HM::IP<HM::IPage> page = CSmrtPage(document, LONG(pInfo->m_nCurPage) - 1).GetPage();
    HM::IP<HM::IImage> image;
    HM::ImageInfo info{};
    if (!page || FAILED(page->GetImage(HM::IMG_PAGE, image.Out())) || !image ||
        FAILED(image->GetImageInfo(&info)))
        return;
    // Turns pixels into printer dots: 2480 pixels at 300 dpi become 4960 dots at 600 dpi. Each
    // direction has its own resolution, as the two may differ.
    const CSize size(MulDiv(info.width, pDC->GetDeviceCaps(LOGPIXELSX), info.xDpi),
                     MulDiv(info.height, pDC->GetDeviceCaps(LOGPIXELSY), info.yDpi));
    Render(image,
           MakeRequest(CRect(0, 0, info.width, info.height), CRect({0, 0}, FitSheet(size, *pDC, *pInfo))),
           pDC);
}
