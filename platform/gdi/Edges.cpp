// The borders of fields, panels and groups: one clear line where the classic look has two shades.
#include "platform/core/Machine.h"
#include "platform/gdi/Draw.h"

#include <algorithm>

namespace {

// Draws an edge as two nested rings, each one pixel wide, with system brushes. DrawEdge looks the
// edge up in a table, picks the colours of each ring and lets drawRing draw the wanted sides. That
// call also shrinks the rectangle, so the outer ring must come first for the inner one to lie
// within it. What remains can be filled or handed back to the caller.
constexpr int none = -1;

// Colours of the outer and the inner ring, each at the top left and at the bottom right.
struct Rings {
    UINT edge;
    int colours[2][2];
};
// Matched by the whole value: a combination that is not listed makes DrawEdge return FALSE with
// nothing drawn.
constexpr Rings edges[] = {
    {EDGE_SUNKEN, {{COLOR_BTNSHADOW, COLOR_BTNSHADOW}, {COLOR_WINDOW, COLOR_WINDOW}}},
    {EDGE_RAISED, {{COLOR_BTNSHADOW, COLOR_BTNSHADOW}, {COLOR_BTNHIGHLIGHT, COLOR_BTNFACE}}},
    {EDGE_ETCHED, {{COLOR_BTNSHADOW, COLOR_BTNHIGHLIGHT}, {COLOR_BTNHIGHLIGHT, COLOR_BTNSHADOW}}},
    {EDGE_BUMP, {{COLOR_BTNHIGHLIGHT, COLOR_BTNSHADOW}, {COLOR_BTNSHADOW, COLOR_BTNHIGHLIGHT}}},
    {BDR_SUNKENOUTER, {{COLOR_BTNSHADOW, COLOR_BTNHIGHLIGHT}, {none, none}}},
    {BDR_RAISEDOUTER, {{COLOR_BTNHIGHLIGHT, COLOR_BTNSHADOW}, {none, none}}},
    {BDR_SUNKENINNER, {{none, none}, {COLOR_BTNSHADOW, COLOR_BTNHIGHLIGHT}}},
    {BDR_RAISEDINNER, {{none, none}, {COLOR_BTNHIGHLIGHT, COLOR_BTNSHADOW}}},
};
constexpr int flat[2][2] = {{COLOR_BTNSHADOW, COLOR_BTNSHADOW}, {COLOR_BTNFACE, COLOR_BTNFACE}};
constexpr int mono[2][2] = {{COLOR_WINDOWFRAME, COLOR_WINDOWFRAME}, {COLOR_WINDOW, COLOR_WINDOW}};

// Draws the wanted sides and takes them off the rectangle. The bottom right colour gets both shared corners.
void drawRing(HDC context, RECT& rectangle, const int (&colours)[2], UINT sides) {
    const RECT all = rectangle;
    const auto side = [&](UINT which, RECT line, int colour) {
        if (sides & which)
            FillRect(context, &line, platform::systemBrush(colour));
    };
    side(BF_LEFT, {all.left, all.top, all.left + 1, all.bottom}, colours[0]);
    side(BF_TOP, {all.left, all.top, all.right, all.top + 1}, colours[0]);
    side(BF_RIGHT, {all.right - 1, all.top, all.right, all.bottom}, colours[1]);
    side(BF_BOTTOM, {all.left, all.bottom - 1, all.right, all.bottom}, colours[1]);
    // A comparison counts as 1 for a wanted side: 0, 0, 10, 10 with BF_LEFT and BF_TOP becomes 1,
    // 1, 10, 10.
    rectangle.left += (sides & BF_LEFT) != 0;
    rectangle.top += (sides & BF_TOP) != 0;
    rectangle.right -= (sides & BF_RIGHT) != 0;
    rectangle.bottom -= (sides & BF_BOTTOM) != 0;
}

} // namespace

BOOL DrawEdge(HDC context, RECT* rectangle, UINT edge, UINT flags) {
    const auto found = std::find_if(std::begin(edges), std::end(edges),
                                    [&](const Rings& rings) { return rings.edge == edge; });
    if (found == std::end(edges))
        return FALSE;
    RECT inside = *rectangle;
    for (int ring = 0; ring < 2; ++ring) {
        // BF_MONO takes precedence over BF_FLAT.
        const auto& colours = flags & BF_MONO   ? mono[ring]
                              : flags & BF_FLAT ? flat[ring]
                                                : found->colours[ring];
        // The table decides which rings exist even when other colours replace its own, so
        // BDR_SUNKENOUTER with BF_FLAT still has one ring.
        if (found->colours[ring][0] != none)
            drawRing(context, inside, colours, flags);
    }
    if (flags & BF_MIDDLE)
        FillRect(context, &inside, platform::systemBrush(flags & BF_MONO ? COLOR_WINDOW : COLOR_BTNFACE));
    if (flags & BF_ADJUST)
        *rectangle = inside;
    return TRUE;
}
