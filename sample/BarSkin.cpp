/*
 * Paints one part of the workflow bar at a time, in answer to the custom-draw notice that BarHost
 * hands on. Only the item prepaint stage is handled; the control does the others itself. The
 * item's state picks the colours and its number picks the joined sides and the arrow. The control
 * then writes the caption in the text colour left in the device context.
 */
#include "sample/BarSkin.h"

#include "controls/workflow/bar/WbcTypes.h"
#include "platform/user/Drawing.h"
#include "platform/user/System.h"

#include <algorithm>

using namespace platform;

namespace {

enum Direction { Left, Right, Up, Down }; // in the order of each group of WBC_IS_…ARROW…

void drawArrow(HDC context, const RECT& area, Direction direction, COLORREF colour) {
    constexpr int usualLength = 4, margins = 5;
    // A part of 16 by 20 has room for (16 - 5) / 2 = 5. Where the scaled length is 8, the arrow is
    // then 5 long with a base of 9; it never gets shorter than 4.
    const int room = (std::min(width(area), height(area)) - margins) / 2;
    const int arrowLength = std::clamp(room, usualLength, onThisScreen(usualLength)); // from base to tip
    const bool sideways = direction == Left || direction == Right;
    const int base = 2 * arrowLength - 1;
    const RECT box = centred(area, sideways ? SIZE{arrowLength, base} : SIZE{base, arrowLength});
    for (int i = 0; i < arrowLength; ++i) {
        // Each step away from the base loses one pixel on both sides, down to a tip of one pixel.
        const int inset = direction == Left || direction == Up ? arrowLength - 1 - i : i;
        fill(context,
             sideways ? RECT{box.left + i, box.top + inset, box.left + i + 1, box.bottom - inset}
                      : RECT{box.left + inset, box.top + i, box.right - inset, box.top + i + 1},
             colour);
    }
}

// Where a part joins its neighbour, its card reaches beyond the area, so that no border shows.
RECT cardOf(RECT area, LONG spec) {
    if (spec == WBC_IS_LEFTBUTTON || spec == WBC_IS_MIDDLEBUTTON)
        ++area.right;
    if (spec == WBC_IS_RIGHTBUTTON || spec == WBC_IS_MIDDLEBUTTON)
        --area.left;
    return area;
}

} // namespace

LRESULT DrawBarPart(const NMCUSTOMDRAW& part) {
    if (part.dwDrawStage != CDDS_ITEMPREPAINT)
        return CDRF_DODEFAULT;
    const LONG spec = LONG(part.dwItemSpec);
    // Pressed counts as hot, and either outranks disabled.
    const bool pressed = part.uItemState & CDIS_CHECKED, hot = pressed || (part.uItemState & CDIS_HOT);
    const bool disabled = !hot && (part.uItemState & CDIS_DISABLED);
    const bool scrolls = spec == WBC_IS_ARROWLEFT || spec == WBC_IS_ARROWRIGHT; // they lie over the buttons
    const COLORREF ground = GetSysColor(COLOR_BTNFACE), paper = GetSysColor(COLOR_WINDOW),
                   accent = GetSysColor(COLOR_HIGHLIGHT), ink = GetSysColor(COLOR_BTNTEXT);
    const COLORREF border = mixed(ground, ink, disabled ? 10 : 20);
    const COLORREF text = disabled ? GetSysColor(COLOR_GRAYTEXT) : ink;
    {
        const SavedContext saved(part.hdc);
        // The card may reach one pixel past the part. The clip cuts that pixel off, and with it
        // the border on the joined side.
        IntersectClipRect(part.hdc, part.rc.left, part.rc.top, part.rc.right, part.rc.bottom);
        const RECT card = cardOf(part.rc, spec);
        fill(part.hdc, card,
             disabled || (scrolls && !hot) ? mixed(ground, ink, scrolls ? 6 : 0)
                                           : mixed(paper, accent,
                                                   pressed ? 25
                                                   : hot   ? 10
                                                           : 0));
        frame(part.hdc, card, border);
        const bool joinsLeft = spec >= WBC_IS_RIGHTARROWLEFT,
                   joinsRight = !joinsLeft && spec >= WBC_IS_LEFTARROWLEFT;
        // Softens the corners. On a joined side the pixel falls outside the clip, so that corner
        // stays square.
        for (const int y : {card.top, card.bottom - 1})
            for (const int x : {card.left - joinsLeft, card.right - 1 + joinsRight})
                fill(part.hdc, {x, y, x + 1, y + 1}, mixed(ground, border, 25));
        // The arrows are numbered in fours, in the order of Direction: six past the first gives 6
        // % 4 = 2, Up.
        if (spec >= WBC_IS_ARROWLEFT)
            drawArrow(part.hdc, part.rc, Direction((spec - WBC_IS_ARROWLEFT) % 4), mixed(text, ground, 20));
    }
    // Set outside the block so that it outlasts the saved context; CDRF_NEWFONT tells the control
    // that the context has changed.
    SetTextColor(part.hdc, text);
    return CDRF_SKIPDEFAULT | CDRF_NEWFONT;
}
