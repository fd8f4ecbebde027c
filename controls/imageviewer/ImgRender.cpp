// The renderer's page, its scaling, and how each page was shown.
#include "controls/imageviewer/ImgRender.h"

#include "controls/imageviewer/ImageView.h"
#include "controls/imageviewer/ZoneHandler.h"
#include "frame/control/Platform.h"
#include "frame/control/TraceScope.h"
#include "frame/pages/SmrtPage.h"
#include "platform/gdi/Gdiplus.h"
#include "platform/user/System.h"

namespace {
constexpr LogChannel traceChannel = LogChannel::ImageViewer;
constexpr int MARGIN = 5; // around the page
} // namespace

// The reset leaves an empty page, so painting is possible before InitImgRendering. The destructor
// needs the token to end GDI+.
CImgRender::CImgRender() : m_crBackColor(::GetSysColor(COLOR_BTNSHADOW)) {
    TRACE_SCOPE("CImgRender.CImgRender");
    ResetRenderParams();
    const Gdiplus::GdiplusStartupInput input;
    Gdiplus::GdiplusStartup(&m_gdiplusToken, &input, nullptr);
}

CImgRender::~CImgRender() {
    Gdiplus::GdiplusShutdown(m_gdiplusToken);
    ResetRenderParams();
    TRACE_MESSAGE(Info, "CImgRender.~CImgRender Return ", 0);
}

// ---- the page ---------------------------------------------------------------------------------------------

BOOL CImgRender::InitImgRendering(HM::IP<HM::IDocument> document, int pageIndex) {
    TRACE_MESSAGE(Detail, "ImgRender.InitImgRendering: <pageIndex = ", pageIndex, ">");
    // If a later step fails, the scaled size stays zero and Render draws just the frame. After
    // success, too, UpdateScaling must run before the page can appear.
    ResetRenderParams();
    const auto failed = [](const char* reason) {
        TRACE_MESSAGE(Error, "ImgRender.InitImgRendering: ", reason);
        return FALSE;
    };
    const HM::IP<HM::IPage> page = CSmrtPage(document, pageIndex).GetPage();
    if (!page)
        return failed("HM::IPage object is NULL!");
    if (FAILED(page->GetImage(HM::IMG_PAGE, m_pImage.Out())))
        return failed("function HM::IPage::GetImage failed!");
    if (!m_pImage)
        return failed("HM::IImage object is NULL!");
    HM::ImageInfo info{};
    if (FAILED(m_pImage->GetImageInfo(&info)))
        return failed("function HM::IImage::GetImageInfo failed!");
    m_sizeImage = {info.width, info.height};
    m_sizeImageDPI = {info.xDpi, info.yDpi};

    HM::IP<HM::IZoneEditor> editor;
    // The mode is optional: if the editor can't supply it, the UPDATE_COLLECT from the reset stays
    // and the page is still shown.
    LONG mode = m_nUpdateMode;
    if (SUCCEEDED(page->GetZoneEditor(editor.Out())) && SUCCEEDED(editor->GetUpdateMode(&mode)))
        m_nUpdateMode = mode;

    // The reset has dropped the table. For 16 masks it takes 16 * 256 * 3 = 12288 bytes.
    m_pTintTable = std::make_unique<BYTE[]>(m_masks.size() * 256 * 3);
    for (size_t k = 0; k < m_masks.size(); ++k)
        BuildTintTable(int(k));
    return TRUE;
}

void CImgRender::ExitImgRendering() {
    TRACE_MESSAGE(Detail, "ImgRender.ExitImgRendering.");
    ResetRenderParams();
    m_pImage.Release();
    m_listPageViewParams.clear();
}

// Two of these values mark a page as not yet scaled: the empty scaled size makes GetPaintedPart
// empty, and the zero denominator makes GetScaling return early for a factor it doesn't list.
// m_pImage and m_nScaleFactor stay, so the next UpdateScaling can work from them.
void CImgRender::ResetRenderParams() {
    TRACE_MESSAGE(Detail, "ImgRender.ResetRenderParams.");
    m_rcRender.SetRectEmpty();
    m_ptImgOffset = {MARGIN, MARGIN};
    m_sizeImage = m_sizeImageDPI = m_sizeScaledImage = CSize();
    m_ratio = {};
    m_nUpdateMode = HM::UPDATE_COLLECT;
    m_nFAZState = 1;
    m_nProgress = 0;
    m_bShowRecommended = FALSE;
    m_pTintTable.reset();
    m_listZones.clear();
    m_pScaledImage.Release();
    m_bComplete = TRUE;
}

BOOL CImgRender::HasImage() const {
    TRACE_MESSAGE(Detail, "ImgRender.HasImage.");
    return bool(m_pImage);
}

void CImgRender::SetUpdateMode(int mode, HM::IP<HM::IPage> page) {
    TRACE_MESSAGE(Detail, "ImgRender.SetUpdateMode.");
    m_nUpdateMode = HM::UPDATE_COLLECT;
    HM::IP<HM::IZoneEditor> editor;
    if (!page || FAILED(page->GetZoneEditor(editor.Out())))
        return;
    // The result is not tested; what the editor reports afterwards is what counts. Without a page
    // or an editor the mode is UPDATE_COLLECT.
    editor->SetUpdateMode(mode);
    LONG kept = m_nUpdateMode;
    if (SUCCEEDED(editor->GetUpdateMode(&kept)))
        m_nUpdateMode = kept;
}
int CImgRender::GetUpdateMode() const {
    TRACE_MESSAGE(Detail, "ImgRender.GetUpdateMode.");
    return m_nUpdateMode;
}

// ---- scaling ----------------------------------------------------------------------------------------------

CImgRender::CScaling CImgRender::GetScaling(const CRect& client, int scale) const {
    const CSize room(client.Width() - 2 * MARGIN, client.Height() - 2 * MARGIN);
    const CSize image = m_sizeImage;
    const bool fits = m_pImage && room.cx > 0 && room.cy > 0 && image.cx > 0 && image.cy > 0;
    // Compares width / height of image and room by cross-multiplying, in 64 bits so that large
    // sizes don't overflow. If true, the height limits the fit.
    const bool tall = int64_t(image.cx) * room.cy <= int64_t(image.cy) * room.cx;

    // Starts from the current ratio, so a factor that the switch does not list keeps the present
    // scale.
    CScaling result{{MARGIN, MARGIN}, m_ratio, {}};
    CScaleRatio& ratio = result.ratio;
    switch (scale) {
    case IVC_FIT_HORZ:
    case IVC_FIT_VERT:
    case IVC_FIT_IN_WINDOW:
        if (!fits)
            ratio = {1, 1};
        else if (scale == IVC_FIT_VERT || (scale == IVC_FIT_IN_WINDOW && tall))
            ratio = {image.cy, room.cy};
        else
            ratio = {image.cx, room.cx};
        break;
    case IVC_FIT_100:
        ratio = {1, 1};
        break;
    case IVC_FIT_75:
        ratio = {4, 3};
        break;
    case IVC_FIT_50:
        ratio = {2, 1};
        break;
    case IVC_FIT_25:
        ratio = {4, 1};
        break;
    }
    if (ratio.nDenominator == 0)
        return result;
    // Cut down to whole per cent, so the fitted side stays within its room. An image of 2480 x
    // 3508 in a client area of 810 x 710 has a room of 800 x 700. The height limits it: 700 / 3508
    // gives 19 per cent, hence a scaled size of 471 x 666 at offset (169, 22).
    const int percent = int(double(ratio.nNumerator) / ratio.nDenominator * 100);
    ratio.fScale = percent / 100.0;
    ratio.nNumerator = int(ratio.nDenominator * ratio.fScale);
    if (m_pImage)
        result.size = {int(image.cx * ratio.fScale), int(image.cy * ratio.fScale)};
    // A smaller image is centred. A larger one keeps the margin set above as its offset, such as
    // 2480 pixels at 100 per cent in a width of 810.
    if (client.Width() > result.size.cx)
        result.offset.x = (client.Width() - result.size.cx) / 2;
    if (client.Height() > result.size.cy)
        result.offset.y = (client.Height() - result.size.cy) / 2;
    return result;
}

CRect CImgRender::ScaleFromImage(const RECT& rect) const {
    const auto scale = [](int at, int scaled, int image) {
        // Using the two sizes instead of fScale puts the far edges exactly on each other: with
        // 2480 scaled to 471, 2480 gives 471 and 1240 gives 235. The product needs 64 bits, the
        // clamp bounds far-off coordinates, and an image without a size gives 0 instead of a
        // division by zero.
        return image > 0 ? int(std::clamp<int64_t>(int64_t(at) * scaled / image, -FARTHEST, FARTHEST)) : 0;
    };
    const auto x = [&](int at) { return scale(at, m_sizeScaledImage.cx, m_sizeImage.cx); };
    const auto y = [&](int at) { return scale(at, m_sizeScaledImage.cy, m_sizeImage.cy); };
    return {x(rect.left), y(rect.top), x(rect.right), y(rect.bottom)};
}

void CImgRender::UpdateScaling(CWnd* pView) {
    TRACE_MESSAGE(Detail, "ImgRender.UpdateScaling.");
    if (!pView || !pView->m_hWnd)
        return;
    CRect client;
    pView->GetClientRect(client);
    const CScaling scaling = GetScaling(client, m_nScaleFactor);
    // This must come before m_ratio is overwritten. A resize that leaves the percentage unchanged
    // keeps the cached picture. Exact comparison works because both values are whole numbers
    // divided by 100.
    if (scaling.ratio.fScale != m_ratio.fScale)
        m_pScaledImage.Release();
    m_ptImgOffset = scaling.offset;
    m_ratio = scaling.ratio;
    m_sizeScaledImage = scaling.size;
}

int CImgRender::GetScaleFactor() const {
    TRACE_MESSAGE(Detail, "ImgRender.GetScaleFactor: <scale = ", m_nScaleFactor, ">");
    return m_nScaleFactor;
}
void CImgRender::SetScaleFactor(int scale) {
    TRACE_MESSAGE(Detail, "ImgRender.SetScaleFactor: <scale = ", scale, ">");
    // Takes effect at the next UpdateScaling, which derives ratio, size and offset from it.
    m_nScaleFactor = scale;
}
const CSize& CImgRender::GetImageSize() const {
    TRACE_MESSAGE(Detail, "ImgRender.GetImageSize: <ImageSize.cx = ", m_sizeImage.cx,
                  "> <ImageSize.cy = ", m_sizeImage.cy, ">");
    return m_sizeImage;
}
const CPoint& CImgRender::GetImgOffset() const {
    TRACE_MESSAGE(Detail, "ImgRender.GetImgOffset: <ImgOffset.x = ", m_ptImgOffset.x,
                  "> <ImgOffset.y = ", m_ptImgOffset.y, ">");
    return m_ptImgOffset;
}
const CSize& CImgRender::GetScaledImageSize() const {
    TRACE_MESSAGE(Detail, "ImgRender.GetScaledImageSize: <ScaledImageSize.cx = ", m_sizeScaledImage.cx,
                  "> <ScaledImageSize.cy = ", m_sizeScaledImage.cy, ">");
    return m_sizeScaledImage;
}
const CSize& CImgRender::GetImageDPI() const {
    TRACE_MESSAGE(Detail, "ImgRender.GetImageDPI: <ImageDPI.cx = ", m_sizeImageDPI.cx,
                  "> <ImageDPI.cy = ", m_sizeImageDPI.cy, ">");
    return m_sizeImageDPI;
}
int CImgRender::GetHandleSize() const {
    // Clamping the half and doubling it afterwards keeps the size even, whatever the zoom.
    const int half = std::clamp(ZoneHandler::ToPixels(30, m_sizeImageDPI.cx, m_ratio.fScale),
                                ground::onThisScreen(2), ground::onThisScreen(4));
    TRACE_MESSAGE(Detail, "ImgRender.GetHandleSize: <HandleSize = ", 2 * half, ">");
    return 2 * half;
}

// ---- how each page was shown ------------------------------------------------------------------------------

void CImgRender::StoreRenderParams(CScrollView* pView, HM::IP<HM::IPage> page) {
    TRACE_MESSAGE(Detail, "ImgRender.StoreRenderParams.");
    // Removing the old entry first leaves one entry for a page. With a null page this just drops
    // the pages that have gone.
    std::erase_if(m_listPageViewParams, [&](const CPageViewParams& known) {
        return known.pPage.get() == page.get() || CSmrtPage(known.pPage).GetIndex() < 0; // or has gone
    });
    if (page)
        m_listPageViewParams.push_back({page, pView->GetScrollPosition(), m_nScaleFactor});
}

// The position comes last: scroll bars clamp it to their current range.
void CImgRender::RestoreRenderParams(CImageView* pView, HM::IP<HM::IPage> page) {
    TRACE_MESSAGE(Detail, "ImgRender.RestoreRenderParams.");
    const auto known = std::ranges::find(m_listPageViewParams, page.get(),
                                         [](const CPageViewParams& params) { return params.pPage.get(); });
    if (known == m_listPageViewParams.end())
        return;
    // A copy, so the values stay valid even if the calls on the view change the list.
    const CPageViewParams params = *known;
    SetScaleFactor(params.nScaleFactor);
    pView->UpdateScaling();
    pView->SetScrollPos(SB_HORZ, params.ptScroll.x);
    pView->SetScrollPos(SB_VERT, params.ptScroll.y);
}
