// Coordinates of the image on the screen, and what a host asks of the view by them.
#include "controls/imageviewer/ImageView.h"
#include "controls/imageviewer/Ivc.h"

#include <limits>

// Converts points between image pixels and three systems on the screen, and uses this to carry out
// what the host asks of the view. The public conversions are generated by one macro and differ
// only in direction and system; they check the pointers and leave the arithmetic to
// ConvertFromImage and ConvertToImage. These scale by the ratio of the image's real and displayed
// size and shift by GetImageOrigin. The arithmetic is done in double and limited to the range of
// LONG, so extreme input from a host gives a border value instead of wrapping round. Without a
// view the methods do nothing and still report success.
constexpr LogChannel traceChannel = LogChannel::ImageViewer;

namespace {

// Rounds halves away from 0. Neither a size of 0 nor an overflow leads to a result outside the type's range.
LONG Scale(double value, int numerator, int denominator) {
    // The displayed size can be 0, and then every point maps to 0.
    if (denominator == 0)
        return 0;
    // The limit is applied before the cast, as converting a double outside the range of LONG is
    // undefined. Casting cuts off the fraction, hence the half added first: 5 * 1 / 2 gives 2.5,
    // then 3, and -5 gives -3. The sign is taken from value alone, so numerator and denominator
    // must not be negative.
    constexpr double most = std::numeric_limits<LONG>::max();
    return LONG(std::clamp(value * numerator / denominator + (value > 0 ? 0.5 : -0.5), -most, most));
}

// Adds in double, where two LONGs cannot overflow: 2147483647 + 1 stays at 2147483647 instead of
// turning negative.
LONG Add(LONG one, LONG other) { return Scale(double(one) + other, 1, 1); }

// Makes edges from position and size: left 10 and width 5 give right 15. The left edge enters the
// sum unlimited and each edge is limited afterwards, so a rectangle wholly beyond FARTHEST shrinks
// to an empty one at the limit. A negative width leaves right before left.
CRect MakeRect(const DORVRECT& rect) {
    const auto limit = [](LONG at) { return std::clamp(at, -CImgRender::FARTHEST, CImgRender::FARTHEST); };
    return {limit(rect.left), limit(rect.top), limit(Add(rect.left, rect.Width)),
            limit(Add(rect.top, rect.Height))};
}

} // namespace

// ---- coordinates ------------------------------------------------------------------------------------------

// The device is all that scrolls, the window what can be seen of it.
CPoint CIvc::GetImageOrigin(CoordinateSystem system) const {
    // Starts as (0, 0), which is already the answer for VIEW. With an image offset of (10, 10) and
    // a scroll position of (0, 100), DEVICE gives (10, 10) and WINDOW (10, -90).
    CPoint origin;
    if (system != VIEW)
        origin = m_pView->m_render.GetImgOffset();
    if (system == WINDOW)
        origin -= m_pView->GetScrollPosition();
    return origin;
}

HRESULT CIvc::ConvertFromImage(CoordinateSystem to, POINT from, LONG* x, LONG* y) const {
    *x = *y = 0;
    if (!m_pView)
        return S_FALSE;
    // For an image 1000 wide and shown 500 wide, x = 301 becomes 150.5, rounded to 151; with an
    // origin of 10 the result is 161.
    const CSize image = m_pView->m_render.GetImageSize(), scaled = m_pView->m_render.GetScaledImageSize();
    const CPoint origin = GetImageOrigin(to);
    *x = Add(Scale(from.x, scaled.cx, image.cx), origin.x);
    *y = Add(Scale(from.y, scaled.cy, image.cy), origin.y);
    return S_OK;
}

HRESULT CIvc::ConvertToImage(CoordinateSystem of, POINT from, LONG* x, LONG* y) const {
    *x = *y = 0;
    if (!m_pView)
        return S_FALSE;
    const CSize image = m_pView->m_render.GetImageSize(), scaled = m_pView->m_render.GetScaledImageSize();
    // The reverse order: the origin goes off first, then the sizes change places. In the example
    // above 161 becomes 151 and then 302, not 301, so a point sent there and back can be off by
    // the rounding.
    const CPoint origin = GetImageOrigin(of);
    *x = Scale(double(from.x) - origin.x, image.cx, scaled.cx);
    *y = Scale(double(from.y) - origin.y, image.cy, scaled.cy);
    return S_OK;
}

// The parameter names are pasted together from the names of the two systems, so the Img and View
// of the first use give ImgX, ImgY, ViewX and ViewY. The null test has to stay before the call,
// because the converting methods write their zeros at once.
#define CONVERSION(Name, from, to, entry, Convert, system)                                                   \
    HRESULT CIvc::Name(LONG from##X, LONG from##Y, LONG* to##X, LONG* to##Y) {                               \
        AFX_MANAGE_STATE(AfxGetStaticModuleState())                                                          \
        TRACE_SCOPE("Ivc." #Name, entry, from##X, from##Y, to##X, to##Y);                                    \
        if (!to##X || !to##Y) {                                                                              \
            TRACE_MESSAGE(Error, "Ivc." #Name ": invalid parameter!");                                       \
            return trace.LogReturn(E_POINTER);                                                               \
        }                                                                                                    \
        const HRESULT result = Convert(system, {from##X, from##Y}, to##X, to##Y);                            \
        if (result == S_OK)                                                                                  \
            TRACE_MESSAGE(Detail, "Ivc." #Name ": <l" #to "X = ", *to##X, "> <l" #to "Y = ", *to##Y, ">");   \
        return trace.LogReturn(result);                                                                      \
    }
CONVERSION(ConvImgToView, Img, View, "ImgX = %i, ImgY = %i, ViewX = 0x%x, ViewY = 0x%x", ConvertFromImage,
           VIEW)
CONVERSION(ConvViewToImg, View, Img, "ViewX = %i, liewY = %i, ImgX = 0x%x, ImgY = 0x%x", ConvertToImage, VIEW)
CONVERSION(ConvImgToDevice, Img, Device, "ImgX = %i, ImgY = %i, DeviceX = 0x%x, DeviceY = 0x%x",
           ConvertFromImage, DEVICE)
CONVERSION(ConvDeviceToImg, Device, Img, "DeviceX = %i, DeviceY = %i, ImgX = 0x%x, ImgY = 0x%x",
           ConvertToImage, DEVICE)
CONVERSION(ConvImgToWindow, Img, Window, "ImgX = %i, ImgY = %i, WindowX = 0x%x, WindowY = 0x%x",
           ConvertFromImage, WINDOW)
CONVERSION(ConvWindowToImg, Window, Img, "WindowX = %i, WindowY = %i, ImgX = 0x%x, ImgY = 0x%x",
           ConvertToImage, WINDOW)

// ---- the view ---------------------------------------------------------------------------------------------

HRESULT CIvc::PrintImage() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_SCOPE("Ivc.PrintImage");
    if (m_pView)
        m_pView->SendMessage(WM_COMMAND, ID_IVC_PRINT);
    return trace.LogReturn(S_OK);
}

// Page numbers are passed in 16 bits each; the view knows how many pages there are.
HRESULT CIvc::PrintImageEx(LONG FromPage, LONG ToPage) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_SCOPE("Ivc.PrintImageEx", "FromPage = %i, ToPage = %i", FromPage, ToPage);
    // Without the limit a page of 70000 would wrap to 4464; now it becomes 65535, and a negative
    // one 0.
    const auto pack = [](LONG page) { return WORD(std::clamp<LONG>(page, 0, 0xFFFF)); };
    // The first page is in the low word and the last in the high one, so 2 to 5 is sent as
    // 0x00050002. In a usual WM_COMMAND this parameter is the handle of a control, so the receiver
    // has to know that this command is different.
    if (m_pView)
        m_pView->SendMessage(WM_COMMAND, ID_IVC_PRINT_RANGE, MAKELPARAM(pack(FromPage), pack(ToPage)));
    return trace.LogReturn(S_OK);
}

HRESULT CIvc::UpdateCtrlRect(DORVRECT* Rect) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_SCOPE("Ivc.UpdateCtrlRect", "Rect = 0x%x", Rect);
    // The rectangle goes to InvalidateRect as it is, so it is in client coordinates of the view
    // and not in image pixels as for EnsureVisible. A null Rect repaints the whole view.
    if (m_pView && Rect)
        m_pView->InvalidateRect(MakeRect(*Rect));
    else if (m_pView)
        m_pView->Invalidate();
    return trace.LogReturn(S_OK);
}

HRESULT CIvc::UpdateCtrl() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_SCOPE("Ivc.UpdateCtrl");
    if (m_pView)
        m_pView->Invalidate();
    return trace.LogReturn(S_OK);
}

HRESULT CIvc::EnsureVisible(DORVRECT* Rect) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_SCOPE("Ivc.EnsureVisible", "Rect = 0x%x", Rect);
    if (!m_pView || !Rect)
        return trace.LogReturn(S_OK);
    TRACE_MESSAGE(Detail, "Ivc.EnsureVisible: <prcRect->left = ", Rect->left, "> <prcRect->top = ", Rect->top,
                  "> <prcRect->width = ", Rect->Width, "> <prcRect->height = ", Rect->Height, ">");
    const CRect image = MakeRect(*Rect);
    CPoint first, last;
    ConvertFromImage(WINDOW, image.TopLeft(), &first.x, &first.y);
    ConvertFromImage(WINDOW, image.BottomRight(), &last.x, &last.y);
    CRect client;
    m_pView->GetClientRect(client);
    // Both corners have to be inside, and PtInRect does not count the right and bottom edges. As
    // first is measured from the window's corner, it is also the distance to scroll: at (900, 50)
    // the view moves by just that, which brings the rectangle to the top left if the range allows.
    if (!client.PtInRect(first) || !client.PtInRect(last))
        m_pView->OnScrollBy(CSize(first));
    return trace.LogReturn(S_OK);
}

HRESULT CIvc::HighlightRect(DORVRECT* Rect) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_SCOPE("Ivc.HighlightRect", "Rect = 0x%x", Rect);
    if (!m_pView || !Rect)
        return trace.LogReturn(S_OK);
    TRACE_MESSAGE(Detail, "Ivc.HighlightRect: <prcRect->left = ", Rect->left, "> <prcRect->top = ", Rect->top,
                  "> <prcRect->width = ", Rect->Width, "> <prcRect->height = ", Rect->Height, ">");
    const CLifeGuard guard(m_pView);
    m_pView->SetHighlightRect(MakeRect(*Rect));
    return trace.LogReturn(S_OK);
}

HRESULT CIvc::put_ActiveZone(LONG newVal) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_SCOPE("Ivc.put_ActiveZone", "ID = %i", newVal);
    // The number is not kept in the control, so without a view it is dropped, though the answer is
    // still S_OK.
    if (m_pView) {
        // The view deletes itself along with its window, and a change of zone is reported to the
        // host, which may close the window in response. The guard therefore spans the call.
        const CLifeGuard guard(m_pView);
        m_pView->SetCurrentZone(newVal);
    }
    return trace.LogReturn(S_OK);
}

// Gives -1 when there is no view, and reports S_OK even then.
HRESULT CIvc::get_ActiveZone(LONG* pVal) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_SCOPE("Ivc.get_ActiveZone", "ID = 0x%x", pVal);
    if (!pVal) {
        TRACE_MESSAGE(Error, "Ivc.get_ActiveZone: invalid parameter!");
        return trace.LogReturn(E_POINTER);
    }
    *pVal = m_pView ? m_pView->GetCurrentZone() : -1;
    TRACE_MESSAGE(Detail, "Ivc.get_ActiveZone: <ID = ", *pVal, ">");
    return trace.LogReturn(S_OK);
}
