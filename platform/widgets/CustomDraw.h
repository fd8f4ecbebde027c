// Lets the parent take part in the painting of a list, its items and their parts: each result says whether it
// wants the next stage.
#pragma once

#include "platform/widgets/Notify.h"

namespace platform {

// `ask(stage)` sends the notification and returns the parent's result, `draw(wanted)` paints; `wanted` says
// whether the parent wants to see the parts too. `part` is 0, CDDS_ITEM or CDDS_ITEM | CDDS_SUBITEM.
template <class Ask, class Draw>
void customDraw(bool wanted, DWORD part, const Ask& ask, const Draw& draw) {
    const LRESULT answer = wanted ? ask(part | CDDS_PREPAINT) : CDRF_DODEFAULT;
    if (!(answer & CDRF_SKIPDEFAULT))
        draw((answer & CDRF_NOTIFYITEMDRAW) != 0);
    if (answer & CDRF_NOTIFYPOSTPAINT)
        ask(part | CDDS_POSTPAINT);
}

} // namespace platform
