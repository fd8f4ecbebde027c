/*
 * Converts the scan area between paper units, preview pixels and percent margins. A single
 * proportional mapping works edge by edge and serves both directions, with the paper and its
 * rectangle in the preview changing places. Since pixels are much coarser than paper units, the
 * way back from a drag takes from the former area whatever the drag left alone.
 */
#include "controls/scanner/ScanGeometry.h"

#include <algorithm>

namespace {

// Indexed by Edge, so the order must match that enum; it lets the loops treat the four sides
// alike.
constexpr LONG RECT::*coordinates[EDGE_COUNT] = {&RECT::left, &RECT::top, &RECT::right, &RECT::bottom};

bool IsAcross(int edge) { return edge == EDGE_LEFT || edge == EDGE_RIGHT; }
bool IsFar(int edge) { return edge == EDGE_RIGHT || edge == EDGE_BOTTOM; }
int Extent(CSize size, int edge) { return IsAcross(edge) ? size.cx : size.cy; }

// `rect` is to `from` as the result is to `to`.
CRect Mapped(const CRect& rect, const CRect& from, const CRect& to) {
    CRect result;
    for (int edge = 0; edge < EDGE_COUNT; ++edge) {
        const auto origin = IsAcross(edge) ? &RECT::left : &RECT::top;
        // MulDiv rounds to the nearest unit and multiplies in 64 bits, so large paper extents do
        // not overflow. An empty `from` would make the divisor zero, for which MulDiv returns -1.
        result.*coordinates[edge] = to.*origin + MulDiv(rect.*coordinates[edge] - from.*origin,
                                                        Extent(to.Size(), edge), Extent(from.Size(), edge));
    }
    return result;
}

} // namespace

CRect FitPaper(CSize preview, CSize paper) {
    constexpr int border = 10;
    const CSize room(preview.cx - 2 * border, preview.cy - 2 * border);
    CPoint corner(border, border);
    // Compares the proportions by cross-multiplying, in 64 bits. A preview of 220 x 220 leaves
    // room for 200 x 200; paper of 10200 x 13200 then fills the height, is 200 * 10200 / 13200 =
    // 154 wide and starts at x = 33.
    if (int64_t(room.cx) * paper.cy < int64_t(room.cy) * paper.cx)
        corner.y = (preview.cy - std::max(1, int(int64_t(room.cx) * paper.cy / paper.cx))) / 2;
    else
        corner.x = (preview.cx - std::max(1, int(int64_t(room.cy) * paper.cx / paper.cy))) / 2;
    return {corner.x, corner.y, preview.cx - corner.x, preview.cy - corner.y};
}

CRect AreaToPreview(const CRect& rcArea, CSize paper, const CRect& rcSource) {
    return Mapped(rcArea, CRect(CPoint(), paper), rcSource);
}

CRect AreaFromPreview(const CRect& rcDragged, const CRect& rcFormerArea, CSize paper, const CRect& rcSource) {
    const CRect rcFormer = AreaToPreview(rcFormerArea, paper, rcSource);
    CRect rcArea = Mapped(rcDragged, rcSource, CRect(CPoint(), paper));
    // With 10200 units on 154 pixels, one pixel is about 66 units, so an edge that went through
    // pixels and back would drift at every drag.
    for (int edge = 0; edge < EDGE_COUNT; ++edge)
        if (rcDragged.*coordinates[edge] == rcFormer.*coordinates[edge])
            rcArea.*coordinates[edge] = rcFormerArea.*coordinates[edge];
    if (rcDragged.Size() != rcFormer.Size()) // an area thinner than its handles can be dragged inside out
        return rcArea.IntersectRect(CRect(rcArea), CRect(CPoint(), paper)) ? rcArea : rcFormerArea;
    // The same size in pixels means a move. The corner is held back so that rounding cannot push
    // the far edges off the paper.
    const CSize size = rcFormerArea.Size();
    return {CPoint(std::min(rcArea.left, paper.cx - size.cx), std::min(rcArea.top, paper.cy - size.cy)),
            size};
}

std::array<int, EDGE_COUNT> MarginsOf(const CRect& rcArea, CSize paper) {
    std::array<int, EDGE_COUNT> margins;
    for (int edge = 0; edge < EDGE_COUNT; ++edge) {
        const int extent = Extent(paper, edge), place = rcArea.*coordinates[edge];
        // Far edges are measured from the far side: a right edge at 9180 on paper 10200 wide gives
        // 1020 * 100 / 10200 = 10.
        margins[edge] = MulDiv(IsFar(edge) ? extent - place : place, 100, extent);
    }
    return margins;
}

CRect WithMargin(const CRect& rcArea, CSize paper, Edge edge, int nPercent) {
    const int extent = Extent(paper, edge), margin = MulDiv(extent, nPercent, 100);
    const int opposite = rcArea.*coordinates[Opposite(edge)];
    // Margins that add up to 100 % leave a hairline, since an empty area would mean the whole paper.
    CRect result = rcArea;
    result.*coordinates[edge] =
        IsFar(edge) ? std::max(extent - margin, opposite + 1) : std::min(margin, opposite - 1);
    return result;
}
