/*
 * Paints a small model of bordered text and turns mouse clicks on it into requests for a line or
 * into changed corners. The geometry starts from the inner rectangle, the client area less a
 * margin, and the pixel widths in m_sides are taken off it, so painting and hit testing work from
 * the same rectangles. A click on a side changes nothing here: the parent is told and can answer
 * with SetLine. A click on a corner flips its bit in m_nCorners. The setters merely repaint, so
 * UpdateRegion has to follow a change of m_nCorners or m_bRounded to keep m_region in step.
 */
#include "editor/dialogs/HLEGridLineCtrl.h"

#include "editor/dialogs/ResourceIds.h"
#include "frame/control/Platform.h"
#include "frame/text/HLEGlobals.h"
#include "frame/text/PaintBuffer.h"
#include "platform/user/System.h"
#include "platform/widgets/Button.h"
#include "toolkit/engine/LLEUtils.h"
#include "toolkit/support/PixelUtils.h"

namespace {

using ground::onThisScreen;
int GetMargin() { return onThisScreen(20); } // around the inner rectangle
int GetRadius() { return onThisScreen(10); } // of a rounded corner, and how far a rounded outline stands out
int GetTargetSize() { return onThisScreen(20); } // of what can be clicked
using Ctrl = CHLEGridLineCtrl;

// The signs let one formula serve the four corners. At the top right dx is -1 and dy is 1, so
// Inwards(rect, 10, 0) gives the point (right - 10, top).
struct Corner {
    int nBit;
    int nHorizontal, nVertical; // the sides that meet here
    int dx, dy;                 // 1 or -1: the way inwards

    CPoint Of(const CRect& rect) const {
        return {dx > 0 ? rect.left : rect.right, dy > 0 ? rect.top : rect.bottom};
    }
    CPoint Inwards(const CRect& rect, int x, int y) const { return Of(rect) + CSize(dx * x, dy * y); }
    CRect Square(const CRect& rect, int nSize) const {
        // The two points can come in the wrong order, which PtInRect would never match. At a
        // bottom right corner of (100, 100), size 20 gives 100, 100, 80, 80, and normalizing turns
        // that into 80, 80, 100, 100.
        CRect square(Of(rect), Inwards(rect, nSize, nSize));
        square.NormalizeRect();
        return square;
    }
    // Counterclockwise, its arc runs from the horizontal side to the vertical one.
    bool IsHorizontalFirst() const { return dx == dy; }
};
// The order counts twice: FindCorner computes an index into this table, and HitTest returns that
// index as an offset from FirstCorner.
constexpr Corner corners[] = {{LLE_CORNER_TOPLEFT, Ctrl::Top, Ctrl::Left, 1, 1},
                              {LLE_CORNER_TOPRIGHT, Ctrl::Top, Ctrl::Right, -1, 1},
                              {LLE_CORNER_BOTTOMLEFT, Ctrl::Bottom, Ctrl::Left, 1, -1},
                              {LLE_CORNER_BOTTOMRIGHT, Ctrl::Bottom, Ctrl::Right, -1, -1}};

// A negative dx adds 1 and a negative dy adds 2, so (-1, 1) finds entry 1, top right, and (1, -1)
// finds entry 2, bottom left.
const Corner& FindCorner(int dx, int dy) { return corners[(dx < 0 ? 1 : 0) + (dy < 0 ? 2 : 0)]; }

bool IsHorizontal(int nSide) {
    return nSide == Ctrl::Top || nSide == Ctrl::Bottom || nSide == Ctrl::InnerHorizontal;
}

// The bars that stand for text use the face colour. Where that equals the window colour they would
// vanish on a window-coloured ground, so the highlight colour replaces it.
COLORREF GetLineColor() {
    const COLORREF face = GetSysColor(COLOR_BTNFACE);
    return face == GetSysColor(COLOR_WINDOW) ? GetSysColor(COLOR_BTNHIGHLIGHT) : face;
}

} // namespace

BEGIN_MESSAGE_MAP(CHLEGridLineCtrl, CWnd)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
END_MESSAGE_MAP()

CHLEGridLineCtrl::CHLEGridLineCtrl() {
    std::ranges::fill(m_sides, CHLELineDesc(LLE_LINE_NONE, 0, HLE_AUTO_TEXT));
}

void CHLEGridLineCtrl::SetScope(int nScope) {
    // Scopes are compared as numbers here, so the order of the LLE_SCOPE_ values matters: a new
    // value gets its inner lines by its place in that order.
    Change(m_bInnerHorizontal, nScope == LLE_SCOPE_COLUMN || nScope >= LLE_SCOPE_BLOCK);
    Change(m_bInnerVertical, nScope >= LLE_SCOPE_ROW);
}

bool CHLEGridLineCtrl::HasSide(int nSide) const {
    return nSide == InnerVertical ? m_bInnerVertical : nSide == InnerHorizontal ? m_bInnerHorizontal : true;
}

// ---- geometry ----

CRect CHLEGridLineCtrl::GetInnerRect() const {
    CRect rect;
    GetClientRect(rect);
    rect.DeflateRect(GetMargin(), GetMargin());
    return rect;
}

CRect CHLEGridLineCtrl::GetOutlineRect() const {
    CRect rect = GetInnerRect();
    if (m_bRounded)
        rect.InflateRect(GetRadius(), GetRadius());
    return rect;
}

int CHLEGridLineCtrl::GetWidth(int nSide) const {
    return HLELineWidthToPixels(&m_sides[nSide], IsHorizontal(nSide));
}

CRect CHLEGridLineCtrl::GetSideRect(int nSide) const {
    CRect all = GetInnerRect();
    // A rounded outline pushes a side outwards but doesn't lengthen it. With an inner rectangle
    // from 20 to 120 and a radius of 10, the left side moves to x = 10 while its ends are still
    // measured from 20 and 120. The space left over at the ends belongs to the arcs.
    if (m_bRounded)
        all.InflateRect(nSide <= Right ? CSize(GetRadius(), 0) : CSize(0, GetRadius()));
    CRect within = all;
    within.DeflateRect(GetWidth(Left), GetWidth(Top), GetWidth(Right), GetWidth(Bottom));
    // Half the line's width is taken off so that the line straddles the centre: 3 pixels around 70
    // cover 69 to 71.
    const CPoint middle =
        all.CenterPoint() - CSize(GetWidth(InnerVertical) / 2, GetWidth(InnerHorizontal) / 2);
    switch (nSide) {
    case Left:
        return {all.left, within.top, within.left, within.bottom};
    case Right:
        return {within.right, within.top, all.right, within.bottom};
    // Top and bottom run the full width and the vertical sides fit between them, so a square
    // corner belongs to the horizontal line. DrawOuterLines follows the same rule.
    case Top:
        return {all.left, all.top, all.right, within.top};
    case Bottom:
        return {all.left, within.bottom, all.right, all.bottom};
    case InnerVertical:
        return {middle.x, within.top, middle.x + GetWidth(InnerVertical), within.bottom};
    case InnerHorizontal:
        return {within.left, middle.y, within.right, middle.y + GetWidth(InnerHorizontal)};
    }
    return {};
}

std::vector<CRect> CHLEGridLineCtrl::GetBlocks() const {
    CRect all = GetInnerRect();
    all.DeflateRect(GetWidth(Left), GetWidth(Top), GetWidth(Right), GetWidth(Bottom));
    using Spans = std::vector<std::pair<int, int>>;
    // Only left and right are used of the vertical line and only top and bottom of the horizontal
    // one, so the longer vertical line of the rounded mode doesn't affect the blocks. An inner
    // line splits its direction in two, which gives one, two or four blocks.
    const CRect vertical = GetSideRect(InnerVertical), horizontal = GetSideRect(InnerHorizontal);
    const Spans columns = m_bInnerVertical ? Spans{{all.left, vertical.left}, {vertical.right, all.right}}
                                           : Spans{{all.left, all.right}};
    const Spans rows = m_bInnerHorizontal ? Spans{{all.top, horizontal.top}, {horizontal.bottom, all.bottom}}
                                          : Spans{{all.top, all.bottom}};
    std::vector<CRect> blocks;
    for (const auto& [top, bottom] : rows)
        for (const auto& [left, right] : columns)
            blocks.emplace_back(left, top, right, bottom);
    return blocks;
}

void CHLEGridLineCtrl::UpdateRegion() {
    CRect outline = GetInnerRect();
    outline.InflateRect(GetRadius(), GetRadius());
    // The old region has to go first, since a CRgn that still holds a handle can't take a new one.
    m_region.DeleteObject();
    m_region.CreateRectRgnIndirect(outline);
    for (const Corner& corner : corners) {
        if (!IsRounded(corner.nBit))
            continue;
        // What is cut away is the sliver between the corner and its arc. For a radius of 10 that
        // is a square of 10 at the corner, less a circle of 20 across that touches both sides.
        const CRect circle = corner.Square(outline, 2 * GetRadius());
        CRgn cut, round;
        cut.CreateRectRgnIndirect(corner.Square(outline, GetRadius()));
        round.CreateEllipticRgn(circle.left, circle.top, circle.right, circle.bottom);
        cut.CombineRgn(&cut, &round, RGN_DIFF);
        m_region.CombineRgn(&m_region, &cut, RGN_DIFF);
    }
    Invalidate(FALSE);
}

// ---- clicks ----

int CHLEGridLineCtrl::HitTest(CPoint point) const {
    // Sides are tried before corners and in the order of Zone. Where the widened targets of Left
    // and Top overlap near a corner, Left wins.
    for (int nSide = 0; nSide < SideCount; ++nSide) {
        CRect target = GetSideRect(nSide);
        // Thin lines get a wider target. With a target size of 20, a line of 1 pixel gains 19 / 2
        // = 9 on both sides, a missing one of width 0 gains 10, and one of 30 gains nothing.
        const int nMore = std::max(GetTargetSize() - GetWidth(nSide), 0) / 2;
        target.InflateRect(IsHorizontal(nSide) ? CSize(0, nMore) : CSize(nMore, 0));
        if (HasSide(nSide) && target.PtInRect(point))
            return nSide;
    }
    CRect client;
    GetClientRect(client);
    // These squares sit in the corners of the client area, not of the outline. They are as large
    // as the margin and so end where the inner rectangle begins.
    for (int i = 0; m_bRounded && i < std::ssize(corners); ++i)
        if (corners[i].Square(client, GetTargetSize()).PtInRect(point))
            return FirstCorner + i;
    return Nothing;
}

void CHLEGridLineCtrl::OnLButtonDown(UINT, CPoint point) {
    const int nZone = HitTest(point);
    // The new corners stay in this control until they are read with GetRoundCorners; the parent
    // gets no message. UpdateRegion also asks for the repaint.
    if (nZone >= FirstCorner) {
        m_nCorners ^= corners[nZone - FirstCorner].nBit;
        UpdateRegion();
    } else if (nZone != Nothing) {
        // The zone is added to the first button's ID, so the IDs of the six side buttons must be
        // consecutive and in the order of Zone: Left is the first plus 0, InnerHorizontal the
        // first plus 5.
        GetParent()->SendMessage(WM_COMMAND, MAKEWPARAM(IDC_BORDER_SIDE_FIRST + nZone, BN_CLICKED),
                                 LPARAM(m_hWnd));
    }
}

// ---- painting ----

BOOL CHLEGridLineCtrl::OnEraseBkgnd(CDC*) { return TRUE; }

void CHLEGridLineCtrl::OnPaint() {
    CPaintDC target(this);
    CRect client;
    GetClientRect(client);
    CPaintBuffer dc(target, client.Size());
    // The whole client area is filled in the buffer, which is why OnEraseBkgnd can report success
    // without drawing and the repaints pass FALSE for erasing.
    dc.FillSolidRect(client, GetSysColor(COLOR_WINDOW));
    Draw(dc);
}

void CHLEGridLineCtrl::Draw(CDC& dc) {
    // The order is that of layers. Blocks go over the fill and lines over the blocks; the outer
    // lines come last because the shadow's thick pen reaches into the outline.
    dc.FillSolidRect(GetInnerRect(), ResolveAutoColor(m_clrFill));
    if (!m_bRounded)
        DrawCropMarks(dc);
    for (const CRect& block : GetBlocks())
        DrawBlock(dc, block);
    DrawShadow(dc);
    for (const int nSide : {InnerVertical, InnerHorizontal})
        if (const CRect rect = GetSideRect(nSide); HasSide(nSide))
            HLEDrawLineCentered(&m_sides[nSide], IsHorizontal(nSide), &dc, rect.left, rect.top, rect.right,
                                rect.bottom);
    DrawOuterLines(dc);
}

// They show where lines can be put.
void CHLEGridLineCtrl::DrawCropMarks(CDC& dc) const {
    const int length = onThisScreen(9);
    const CSaveClipRgn saved(&dc);
    dc.SelectObject(&HLEGlobals().m_brushHalftone);
    dc.SetTextColor(GetSysColor(COLOR_WINDOWTEXT));
    dc.SetBkColor(GetSysColor(COLOR_3DLIGHT));
    // From a point: outwards, which is against the sign, or for 0 to both sides.
    const auto mark = [&](int x, int y, int dx, int dy) {
        const auto start = [=](int at, int d) {
            // With a length of 9, a mark at 50 covers 42 to 50 for a positive sign, 50 to 58 for a
            // negative one, and 46 to 54 for 0.
            return d > 0 ? at - length + 1 : d < 0 ? at : at - length / 2;
        };
        dc.PatBlt(start(x, dx), y, length, 1, PATCOPY);
        dc.PatBlt(x, start(y, dy), 1, length, PATCOPY);
    };
    CRect around = GetInnerRect();
    const CPoint middle = around.CenterPoint();
    // Only left and top move out. The right and bottom edges of a rectangle already lie one pixel
    // past its inside, so the marks now touch it on the four sides without covering it.
    around.InflateRect(1, 1, 0, 0);
    for (const Corner& corner : corners) {
        const CPoint point = corner.Of(around);
        mark(point.x, point.y, corner.dx, corner.dy);
        // Two corners share each middle mark, so it is drawn twice in the same place. PATCOPY
        // overwrites, so the second pass changes nothing.
        if (m_bInnerVertical)
            mark(middle.x, point.y, 0, corner.dy);
        if (m_bInnerHorizontal)
            mark(point.x, middle.y, corner.dx, 0);
    }
}

// A paragraph with an indented first line and a short last one.
void CHLEGridLineCtrl::DrawBlock(CDC& dc, const CRect& block) const {
    const int lineStep = onThisScreen(6), lineHeight = onThisScreen(3);
    const COLORREF clrPattern = m_pattern.colour == HLE_AUTO_TEXT ? RGB(0, 0, 0) : m_pattern.colour;
    LLEUtils::FillRect(dc, block, ResolveAutoColor(m_clrFill), {m_pattern.number, clrPattern});
    // One pixel is kept free at each edge. A block 82 high with a step of 6 gets 80 / 6 = 13 bars;
    // one too low for a step gets none.
    const int nWidth = block.Width() - 2, nLines = (block.Height() - 2) / lineStep;
    for (int i = 0; i < nLines; ++i)
        dc.FillSolidRect(block.left + 1 + (i == 0 ? nWidth / 2 : 0), block.top + 1 + lineStep * i,
                         i == 0 || i == nLines - 1 ? nWidth / 2 : nWidth, lineHeight, GetLineColor());
    if (!m_bRounded)
        return;
    // What lies outside the rounded outline is painted white. This uses m_region, so UpdateRegion
    // must have run for the present size before a rounded preview is painted.
    CRgn outside;
    outside.CreateRectRgnIndirect(block);
    if (outside.CombineRgn(&outside, &m_region, RGN_DIFF) != NULLREGION)
        dc.FillRgn(&outside, CBrush::FromHandle(HBRUSH(GetStockObject(WHITE_BRUSH))));
}

// Along the two sides that meet in its corner.
void CHLEGridLineCtrl::DrawShadow(CDC& dc) const {
    const int thickness = onThisScreen(3), gapAtEnd = onThisScreen(6);
    CRect around = GetOutlineRect();
    around.InflateRect(1, 1);
    const int saved = dc.SaveDC();
    CPen pen(PS_SOLID, thickness, GetSysColor(COLOR_BTNFACE));
    dc.SelectObject(&pen);
    for (const Corner& corner : corners) {
        if (corner.nBit != m_nShadowCorner)
            continue;
        // The far ends of the shadow: across is the other corner on the same horizontal side,
        // along the other one on the same vertical side.
        const Corner &across = FindCorner(-corner.dx, corner.dy), &along = FindCorner(corner.dx, -corner.dy);
        // At its own corner the shadow starts right at the point, or after the radius if an arc
        // will fill the space. At the far ends it stops short even of a square corner.
        const int nStart = IsRounded(corner.nBit) ? GetRadius() : 0;
        const auto gap = [&](const Corner& end) { return IsRounded(end.nBit) ? GetRadius() : gapAtEnd; };
        CPoint horizontal = corner.Inwards(around, nStart, 0), vertical = corner.Inwards(around, 0, nStart);
        const CPoint acrossEnd = across.Inwards(around, gap(across), 0);
        const CPoint alongEnd = along.Inwards(around, 0, gap(along));
        dc.MoveTo(horizontal.x, horizontal.y);
        dc.LineTo(acrossEnd.x, acrossEnd.y);
        dc.MoveTo(vertical.x, vertical.y);
        dc.LineTo(alongEnd.x, alongEnd.y);
        // Arc draws counterclockwise by default, so at the top right and bottom left the vertical
        // side's point has to come first. Otherwise the other three quarters of the circle would
        // appear.
        if (!corner.IsHorizontalFirst())
            std::swap(horizontal, vertical);
        if (nStart)
            dc.Arc(corner.Square(around, 2 * GetRadius()), horizontal, vertical);
    }
    // Restoring takes the pen out of the context while it still exists; a pen that is selected
    // can't be deleted.
    dc.RestoreDC(saved);
}

void CHLEGridLineCtrl::DrawOuterLines(CDC& dc) const {
    const CRect outline = GetOutlineRect();
    // How far from a corner a straight line ends. At a square one the horizontal line has the corner.
    const auto gap = [&](const Corner& corner, int nSquare) {
        return IsRounded(corner.nBit) ? GetRadius() : nSquare;
    };
    // The first pass draws top and left, the second bottom and right.
    for (const int d : {1, -1}) {
        const Corner &left = FindCorner(1, d), &right = FindCorner(-1, d);
        const int x = outline.left + gap(left, 0);
        m_sides[left.nHorizontal].FillLine(TRUE, &dc, x,
                                           d > 0 ? outline.top : outline.bottom - GetWidth(Bottom),
                                           outline.right - gap(right, 0) - x);

        const Corner &top = FindCorner(d, 1), &bottom = FindCorner(d, -1);
        const int y = outline.top + gap(top, IsPresent(Top) ? GetWidth(Top) : 0);
        m_sides[top.nVertical].FillLine(FALSE, &dc, d > 0 ? outline.left : outline.right - GetWidth(Right), y,
                                        outline.bottom -
                                            gap(bottom, IsPresent(Bottom) ? GetWidth(Bottom) : 0) - y);
    }
    // Each of the two sides draws its half of an arc.
    for (const Corner& corner : corners) {
        // An arc needs a line on both sides. If one is missing the corner stays open, and the
        // other side still ends a radius short of it.
        if (!IsRounded(corner.nBit) || !IsPresent(corner.nHorizontal) || !IsPresent(corner.nVertical))
            continue;
        std::pair first(corner.nHorizontal, corner.Inwards(outline, GetRadius(), 0));
        std::pair second(corner.nVertical, corner.Inwards(outline, 0, GetRadius()));
        if (!corner.IsHorizontalFirst())
            std::swap(first, second);
        // The outline's corner point lies on the diagonal through the circle's centre, so it parts
        // the quarter arc into equal halves, each in its own side's line style.
        const CRect circle = corner.Square(outline, 2 * GetRadius());
        m_sides[first.first].DrawPenLine(&dc, circle, first.second, corner.Of(outline));
        m_sides[second.first].DrawPenLine(&dc, circle, corner.Of(outline), second.second);
    }
}
