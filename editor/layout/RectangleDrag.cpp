#include "editor/layout/RectangleDrag.h"

#include "editor/view/HLEView.h"
#include "frame/control/Platform.h"

#include <algorithm>

namespace {

// The edges of the whole cells from the start towards the end; without any, just those two.
std::vector<int> Divide(int nStart, int nEnd, int nCell) {
    const int nCount = nCell > 0 ? std::abs(nEnd - nStart) / nCell : 0;
    if (nCount == 0)
        return {nStart, nEnd};
    std::vector<int> edges;
    for (int i = 0; i <= nCount; ++i)
        edges.push_back(nStart + (nEnd < nStart ? -i : i) * nCell);
    return edges;
}

CRect Span(CPoint one, CPoint other) {
    CRect rect(one, other);
    rect.NormalizeRect();
    return rect;
}

} // namespace

std::optional<CRect> CRectangleDrag::Run(CHLEView& view) const {
    CPoint corner = start;
    const auto invertFeedback = [&] {
        CClientDC dc(&view);
        view.OnPrepareDC(&dc);
        const std::vector<int> xs = Divide(start.x, corner.x, cell.cx),
                               ys = Divide(start.y, corner.y, cell.cy);
        for (size_t x = 1; x < xs.size(); ++x)
            for (size_t y = 1; y < ys.size(); ++y)
                dc.DrawFocusRect(Span({xs[x - 1], ys[y - 1]}, {xs[x], ys[y]}));
    };
    const auto moveTo = [&](CPoint point) {
        view.ClientToDoc(&point);
        corner = limits ? CPoint(std::clamp(point.x, limits->left, limits->right),
                                 std::clamp(point.y, limits->top, limits->bottom))
                        : point;
        if (onMove)
            onMove(point);
    };

    bool bReleased = false, bShown = false;
    view.UpdateWindow();
    ground::track(view.m_hWnd, [&](MSG& message) {
        if (std::exchange(bShown, false)) // any message may paint
            invertFeedback();
        if (message.message == WM_SYSKEYDOWN ||
            (message.message == WM_KEYDOWN && message.wParam == VK_ESCAPE))
            return false;
        bReleased = message.message == WM_LBUTTONUP;
        if (bReleased || message.message == WM_MOUSEMOVE)
            moveTo(CPoint(message.lParam));
        else if (message.message < WM_KEYFIRST || message.message > WM_KEYLAST)
            ::DispatchMessageW(&message);
        bShown = !bReleased && view.IsPageReady();
        if (bShown)
            invertFeedback();
        return bShown;
    });
    if (bShown && view.IsPageReady())
        invertFeedback();
    return bReleased && view.IsPageReady() ? std::optional(Span(start, corner)) : std::nullopt;
}
