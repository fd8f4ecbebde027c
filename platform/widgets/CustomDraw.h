// Lets the parent take part in the painting of a list, its items and their parts: each result says whether it
// wants the next stage.
#pragma once

#include "platform/user/Drawing.h"
#include "platform/widgets/Notify.h"

namespace platform {

struct DrawnItem {
    RECT place;
    DWORD_PTR id;
    LPARAM data;
    bool marked;      // selected, or the target of a drop
    bool active;      // the mark has its full colour
    bool staysMarked; // also while the focus is elsewhere
    bool focused;
    bool enabled;
};

// Tells the parent's record place, state and colours of an item. The parent may then change the colours.
template <class Record>
Highlight describe(const DrawnItem& item, Record& record) {
    const Highlight highlight = item.marked && item.active        ? Highlight::Focused
                                : item.marked && item.staysMarked ? Highlight::Unfocused
                                                                  : Highlight::Off;
    const ItemColours colours = itemColours(highlight, item.enabled, {record.clrText, record.clrTextBk});
    record.clrText = colours.text;
    record.clrTextBk = colours.ground;
    record.nmcd.rc = item.place;
    record.nmcd.dwItemSpec = item.id;
    record.nmcd.lItemlParam = item.data;
    record.nmcd.uItemState = (item.marked ? CDIS_SELECTED : 0) | (item.focused ? CDIS_FOCUS : 0) |
                             (item.enabled ? 0 : CDIS_DISABLED);
    return highlight;
}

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
