/*
 * Paints one part of a document view's header at each call: the title's ground, or a button with
 * its glyph, while the pane itself is left to the default drawing. The part's state sets how much
 * highlight colour is mixed into the button face.
 */
#include "sample/HeaderSkin.h"

#include "controls/docmanager/documentview/DvcTypes.h"
#include "platform/gdi/Draw.h"
#include "platform/user/Drawing.h"
#include "platform/user/System.h"

namespace {

// How much of the highlight colour a header has, in percent.
int tintOf(UINT state) {
    switch (state) {
    case CDIS_CHECKED:
        return 45;
    case CDIS_FOCUS: // flashing
        return 60;
    case CDIS_SELECTED:
        return 28;
    case CDIS_HOT:
        return 15;
    default:
        return 0;
    }
}

// Built from bars one pixel high, one or two in each column. With a reach of 3 and a half width of
// 1, closing gives rows i and -i, a cross; otherwise the row is 1 in the middle and -2 at both
// ends, an arrow that points down.
void drawGlyph(HDC context, const RECT& button, bool closes) {
    const int x = (button.left + button.right) / 2, y = (button.top + button.bottom) / 2;
    const int reach = platform::onThisScreen(3), halfWidth = platform::onThisScreen(1);
    for (int i = -reach; i <= reach; ++i) {
        const auto dot = [&](int down) {
            platform::fill(context, {x + i - halfWidth, y + down, x + i + halfWidth, y + down + 1},
                           GetSysColor(COLOR_BTNTEXT));
        };
        if (closes)
            dot(i), dot(-i);
        else
            dot(halfWidth - std::abs(i));
    }
}

} // namespace

LRESULT DrawHeaderPart(const NMCUSTOMDRAW& part) {
    if (part.dwItemSpec == DVC_IS_PANE)
        return CDRF_DODEFAULT;
    const bool isTitle = part.dwItemSpec == DVC_IS_SELECT;
    RECT face = part.rc;
    // The lowest row is left for the shadow line, and the glyph is centred in the rest.
    --face.bottom;
    if (isTitle || part.uItemState != CDIS_DEFAULT) // a button at rest lies on its header
        platform::fill(part.hdc, face,
                       platform::mixed(GetSysColor(COLOR_BTNFACE), GetSysColor(COLOR_HIGHLIGHT),
                                       tintOf(part.uItemState)));
    platform::fill(part.hdc, {face.left, face.bottom, face.right, part.rc.bottom},
                   GetSysColor(COLOR_BTNSHADOW));
    if (!isTitle)
        drawGlyph(part.hdc, face, part.dwItemSpec == DVC_IS_CLOSE);
    return CDRF_SKIPDEFAULT;
}
