// Coordinates of the view, and its scroll bars.
#include "controls/imageviewer/ImageView.h"
#include "controls/imageviewer/MiniImageFrame.h"
#include "controls/imageviewer/ZoneHandler.h"
#include "frame/control/TraceScope.h"
#include "platform/user/System.h"

namespace {
constexpr LogChannel traceChannel = LogChannel::ImageViewer;
}

CSize CImageView::GetViewOrigin() const { return m_render.GetImgOffset() - GetScrollPosition(); }

CRect& CImageView::ViewDPToLP(CRect& rect) const { return rect -= GetViewOrigin(); }
CPoint& CImageView::ViewDPToLP(CPoint& point) const { return point -= GetViewOrigin(); }
CRect& CImageView::ViewLPToDP(CRect& rect) const { return rect += GetViewOrigin(); }
CPoint& CImageView::ViewLPToDP(CPoint& point) const { return point += GetViewOrigin(); }

void CImageView::ScalePointFromTwips(CPoint& point, int dpiX, int dpiY, double zoom) {
    point = {ZoneHandler::ToPixels(point.x, dpiX, zoom), ZoneHandler::ToPixels(point.y, dpiY, zoom)};
}

bool CImageView::CanScroll(int bar) const {
    BOOL horizontal = FALSE, vertical = FALSE;
    CheckScrollBars(horizontal, vertical);
    return bar == SB_HORZ ? horizontal : bar == SB_VERT && vertical;
}

void CImageView::GetScrollRange(int bar, int* min, int* max) {
    *min = 0;
    *max = CanScroll(bar) ? GetScrollLimit(bar) : 0;
}

int CImageView::GetScrollEnd(int bar) {
    int first, last;
    GetScrollRange(bar, &first, &last);
    return last;
}

double CImageView::GetScrollPlace(int bar) {
    const int end = GetScrollEnd(bar);
    return end > 0 ? double(GetScrollPos(bar)) / end : 0;
}

void CImageView::SetScrollPlace(int bar, double place) {
    SetScrollPos(bar, int(place * GetScrollEnd(bar) + 0.5));
}

void CImageView::SetScrollSizes(int mapMode, SIZE total, const SIZE& page, const SIZE& line) {
    TRACE_MESSAGE(Detail, "ImageView.SetScrollSizes.");
    const CPoint margin = m_render.GetImgOffset();
    const int factor = m_render.GetScaleFactor();
    total.cx = factor == IVC_FIT_HORZ ? 0 : total.cx + 2 * margin.x;
    total.cy = factor == IVC_FIT_VERT ? 0 : total.cy + 2 * margin.y;
    CScrollView::SetScrollSizes(mapMode, total, page, line);
    UpdateOverview();
}

// Scroll bars that appear or disappear change the room that the image is fitted into. A bar may become
// unnecessary as soon as it is shown: then the image keeps the size that leaves room for it, or this would
// loop for ever.
void CImageView::UpdateScaling() {
    if (m_bScaling)
        return;
    m_bScaling = true;
    m_ptDblClick.reset();
    const double scale = m_render.GetScaleRatio().fScale;
    const double across = GetScrollPlace(SB_HORZ), down = GetScrollPlace(SB_VERT);
    CRect now, before;
    GetClientRect(now);
    for (bool barsCame = false;;) {
        before = now;
        m_render.UpdateScaling(this);
        SetScrollSizes(MM_TEXT, m_render.GetScaledImageSize());
        GetClientRect(now);
        const bool smaller = now.Width() < before.Width() || now.Height() < before.Height();
        if (now == before || (barsCame && !smaller))
            break;
        barsCame |= smaller;
    }
    if (scale > 0 && scale != m_render.GetScaleRatio().fScale) { // what is being looked at stays in sight
        SetScrollPlace(SB_HORZ, across);
        SetScrollPlace(SB_VERT, down);
        UpdateOverview();
    }
    m_bScaling = false;
}

// What UpdateScaling would arrive at, whichever bars there are now.
int CImageView::GetHeightWith(int nScaleFactor) const {
    const CSize bars(::GetSystemMetrics(SM_CXVSCROLL), ::GetSystemMetrics(SM_CYHSCROLL));
    CRect room;
    GetClientRect(room);
    room.right += GetStyle() & WS_VSCROLL ? bars.cx : 0;
    room.bottom += GetStyle() & WS_HSCROLL ? bars.cy : 0;
    const CSize withoutBars = m_render.GetScaling(room, nScaleFactor).size;
    if (nScaleFactor == IVC_FIT_HORZ && withoutBars.cy >= room.Height())
        room.right -= bars.cx;
    if (nScaleFactor == IVC_FIT_VERT && withoutBars.cx >= room.Width())
        room.bottom -= bars.cy;
    return m_render.GetScaling(room, nScaleFactor).size.cy;
}

// Outline and handles of a zone reach beyond its shape. Where it comes into sight, they lie in a strip that
// was painted without it.
void CImageView::MovePixels(CSize by) {
    const int reach = m_render.GetHandleSize();
    CRect client;
    GetClientRect(client);
    ScrollWindow(by.cx, by.cy);
    const auto repaint = [&](LONG CRect::*first, LONG CRect::*last, int distance) {
        CRect strip(client);
        if (distance > 0)
            strip.*last = strip.*first + distance + reach;
        else
            strip.*first = strip.*last + distance - reach;
        if (distance != 0)
            InvalidateRect(strip, FALSE);
    };
    repaint(&CRect::left, &CRect::right, by.cx);
    repaint(&CRect::top, &CRect::bottom, by.cy);
}

// Zones and marks lie over the image, so the view repaints instead of moving its pixels.
BOOL CImageView::OnScrollBy(CSize amount, BOOL doScroll) {
    TRACE_MESSAGE(Detail, "ImageView.OnScrollBy.");
    const auto target = [&](int bar, int by) {
        return CanScroll(bar) ? int(std::clamp<int64_t>(int64_t(GetScrollPos(bar)) + by, 0,
                                                        std::max(GetScrollEnd(bar), 0)))
                              : GetScrollPos(bar);
    };
    const CPoint former = GetScrollPosition();
    const CPoint position(target(SB_HORZ, amount.cx), target(SB_VERT, amount.cy));
    if (position == former)
        return FALSE;
    if (doScroll) {
        // What stays in sight is moved, unless a host, a drag or the text editor may have drawn over it.
        if (m_render.IsCustomDraw() || GetCapture() || !m_rcEditor.IsRectNull() ||
            m_ptEditorCaret != CPoint())
            Invalidate();
        else
            MovePixels(former - position);
        if (position.x != former.x)
            SetScrollPos(SB_HORZ, position.x);
        if (position.y != former.y)
            SetScrollPos(SB_VERT, position.y);
    }
    UpdateOverview();
    return TRUE;
}

void CImageView::UpdateOverview() {
    if (m_pPage && m_pOverview)
        m_pOverview->Notify();
}
