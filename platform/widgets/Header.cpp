// Column headings keep the widths and the order of a list's columns.
#include "platform/widgets/Header.h"

#include "platform/core/Text.h"
#include "platform/user/Drawing.h"
#include "platform/user/Input.h"
#include "platform/user/System.h"
#include "platform/widgets/Classes.h"
#include "platform/widgets/Control.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace platform {

namespace {

// Shows a row of column headings that the mouse can click and resize. Programs address headings by
// their index in items, while order lists the same indexes from left to right. It must hold each
// index exactly once, since painting and hit testing walk through it and add up widths. The mouse
// messages lead to press, move and release, which share pressed, tracked and grip while the mouse
// is captured. The parent is told through tell and may change the items while it answers, so an
// index is tested again before it is used after that.
struct Heading {
    std::u16string text;
    int width = 0;
    int format = HDF_LEFT;
    int image = -1;
    LPARAM data = 0;
};

class Header : public Control {
public:
    using Control::Control;
    LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    // What lies under a point; item is -1 exactly when where is HHT_NOWHERE.
    struct Hit {
        int item = -1;
        UINT where = HHT_NOWHERE;
    };
    // Serves both for -1, which stands for no item, and for indexes whose item may have been
    // removed meanwhile.
    bool known(int item) const { return item >= 0 && item < int(items.size()); }
    RECT placeOf(int item) const;
    Hit hit(POINT point) const;

    void paint(HDC context) override;
    void insert(int index, const HDITEMW& data);
    void remove(int index);
    void change(int index, const HDITEMW& data);
    void get(int index, HDITEMW& data) const;
    void setWidth(int index, int width);
    LRESULT tell(UINT code, int item, int width = -1);

    void press(POINT point);
    void move(POINT point);
    void release(POINT point);

    std::vector<Heading> items;
    std::vector<int> order; // from left to right
    int pressed = -1;
    int hovered = -1;
    int tracked = -1; // whose divider is dragged...
    int grip = 0;     // ...and how far from it the mouse is
};

// Adds up widths from the left until the item is reached. With order 2, 0, 1 and widths of 50, 70
// and 30 for items 0, 1 and 2, item 0 lies from 30 to 80. An index not in a filled order gives an
// empty place behind the last item.
RECT Header::placeOf(int item) const {
    RECT place = client();
    for (const int index : order) {
        place.right = place.left + items[size_t(index)].width;
        if (index == item)
            break;
        place.left = place.right;
    }
    return place;
}

// The divider belongs to the item on its left, also where that one has no width.
Header::Hit Header::hit(POINT point) const {
    const int reach = onThisScreen(4);
    const RECT area = client();
    if (!PtInRect(&area, point))
        return {};
    Hit found;
    for (const int index : order) {
        const RECT place = placeOf(index);
        // Dividers win over headings: with a divider at 50, x = 52 is already in the next item but
        // still counts as the divider. Of several dividers in reach the last one wins, so an item
        // of width 0 can be pulled open again.
        if (std::abs(point.x - place.right) <= reach)
            found = {index, HHT_ONDIVIDER};
        else if (point.x >= place.left && point.x < place.right && found.where != HHT_ONDIVIDER)
            found = {index, HHT_ONHEADER};
    }
    return found;
}

void Header::paint(HDC context) {
    const RECT area = client();
    const COLORREF face = GetSysColor(COLOR_3DFACE), line = mixed(face, GetSysColor(COLOR_3DSHADOW), 45);
    const COLORREF ground = mixed(face, GetSysColor(COLOR_WINDOW), 60), accent = GetSysColor(COLOR_HIGHLIGHT);
    fill(context, area, ground);
    fill(context, {area.left, area.bottom - 1, area.right, area.bottom}, line);
    SetTextColor(context, GetSysColor(enabled() ? COLOR_BTNTEXT : COLOR_GRAYTEXT));
    for (const int index : order) {
        const RECT place = placeOf(index);
        if (width(place) == 0)
            continue;
        const Heading& item = items[size_t(index)];
        // A pressed item is tinted more strongly than a hovered one; the others keep the plain
        // ground.
        if (const int tint = index == pressed ? 25 : index == hovered && hot() ? 10 : 0)
            fill(context, {place.left, place.top, place.right, place.bottom - 1},
                 mixed(ground, accent, tint));
        fill(context, {place.right - 1, place.top + 3, place.right, place.bottom - 4}, line);
        // Only the two lowest bits hold the alignment; other flags in the format would spoil the
        // comparisons.
        const int side = item.format & 3;
        drawText(context, item.text, inflated(place, -5, 0),
                 DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS |
                     (side == HDF_RIGHT    ? DT_RIGHT
                      : side == HDF_CENTER ? DT_CENTER
                                           : DT_LEFT));
    }
}

// ---- items ----------------------------------------------------------------------------------------------

void Header::insert(int index, const HDITEMW& data) {
    // Indexes from the new one on move up before it is added. Inserting 1 into the order 1, 0
    // first gives 2, 0 and then 2, 1, 0.
    for (int& each : order)
        each += each >= index;
    items.insert(items.begin() + index, Heading());
    order.insert(order.begin() + index, index);
    // Comes last, because the data may ask for another place in the order and the index must be
    // there to be moved.
    change(index, data);
}

// Closes the gap in the numbering: removing 1 from the order 2, 0, 1 leaves 2, 0, which becomes 1,
// 0. The index must be known.
void Header::remove(int index) {
    items.erase(items.begin() + index);
    std::erase(order, index);
    for (int& each : order)
        each -= each > index;
    redraw();
}

void Header::change(int index, const HDITEMW& data) {
    Heading& item = items[size_t(index)];
    if (data.mask & HDI_WIDTH)
        item.width = std::max(data.cxy, 0);
    // Without a text pointer the old text stays.
    if (data.mask & HDI_TEXT && data.pszText)
        item.text = data.pszText;
    if (data.mask & HDI_FORMAT)
        item.format = data.fmt;
    if (data.mask & HDI_LPARAM)
        item.data = data.lParam;
    if (data.mask & HDI_IMAGE)
        item.image = data.iImage;
    // The index is taken out first, so the wanted place counts among the others. With three items,
    // place 2 is then the end of the remaining two.
    if (data.mask & HDI_ORDER && known(data.iOrder)) {
        std::erase(order, index);
        order.insert(order.begin() + data.iOrder, index);
    }
    redraw();
}

void Header::get(int index, HDITEMW& data) const {
    const Heading& item = items[size_t(index)];
    // lstrcpynW cuts a long text to the buffer and ends it with a zero. The fields below are
    // filled in whatever the mask asks for.
    if (data.mask & HDI_TEXT && data.pszText && data.cchTextMax > 0)
        lstrcpynW(data.pszText, item.text.c_str(), data.cchTextMax);
    data.cxy = item.width;
    data.fmt = item.format;
    data.lParam = item.data;
    data.iImage = item.image;
    // order maps places to items, so the place of an item has to be searched for.
    data.iOrder = int(std::ranges::find(order, index) - order.begin());
}

// Returns the parent's answer, where nonzero is a refusal for the notifications that ask first. A
// negative width sends no item data. The data lives on the stack, so the parent may use it only
// during the call.
LRESULT Header::tell(UINT code, int item, int width) {
    HDITEMW data{};
    data.mask = HDI_WIDTH;
    data.cxy = width;
    NMHEADERW record{};
    record.iItem = item;
    record.pitem = width < 0 ? nullptr : &data;
    return notify(code, record);
}

void Header::setWidth(int index, int width) {
    // The index must be known on entry, as its width is read first. An unchanged width isn't
    // reported, and the index is tested again after tell because the parent may have removed the
    // item.
    if (items[size_t(index)].width == width || tell(HDN_ITEMCHANGINGW, index, width) || !known(index))
        return;
    items[size_t(index)].width = width;
    redraw();
    tell(HDN_ITEMCHANGEDW, index, width);
}

// ---- mouse ----------------------------------------------------------------------------------------------

void Header::press(POINT point) {
    const Hit found = hit(point);
    if (found.where == HHT_ONDIVIDER) {
        // The parent may refuse the drag; then neither the capture nor any state is taken.
        if (tell(HDN_BEGINTRACKW, found.item, items[size_t(found.item)].width) || !known(found.item))
            return;
        tracked = found.item;
        // Keeps the divider from jumping to the mouse. Pressed at 103 with the divider at 100,
        // grip is 3, and moving to 113 puts the divider at 110.
        grip = point.x - placeOf(tracked).right;
    } else if (found.where == HHT_ONHEADER && has(HDS_BUTTONS)) {
        pressed = found.item;
    } else {
        return;
    }
    SetCapture(window);
    redraw();
}

void Header::move(POINT point) {
    if (known(tracked)) {
        // The left edge is computed anew for each move, and dragging past it stops at width 0.
        setWidth(tracked, std::max(0, int(point.x) - grip - int(placeOf(tracked).left)));
        return;
    }
    const Hit found = hit(point);
    const int now = found.where == HHT_NOWHERE ? -1 : found.item;
    if (now != hovered) {
        hovered = now;
        redraw();
    }
}

void Header::release(POINT point) {
    // Both are taken out before the capture is released, because ReleaseCapture sends
    // WM_CAPTURECHANGED at once, which clears them.
    const int clicked = std::exchange(pressed, -1), moved = std::exchange(tracked, -1);
    if (GetCapture() == window)
        ReleaseCapture();
    redraw();
    // The end of a drag is never a click as well. A click counts only if the button is released
    // over the item where it was pressed.
    if (known(moved))
        tell(HDN_ENDTRACKW, moved, items[size_t(moved)].width);
    else if (known(clicked) && hit(point).item == clicked)
        tell(HDN_ITEMCLICKW, clicked);
}

// ---- messages -------------------------------------------------------------------------------------------

LRESULT Header::handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    const int index = int(wParam);
    switch (message) {
    case WM_LBUTTONDOWN:
        return press(point), 0;
    case WM_MOUSEMOVE:
        // Unlike press and release, the message then also goes on to Control.
        move(point);
        break;
    case WM_LBUTTONUP:
        return release(point), 0;
    case WM_LBUTTONDBLCLK: {
        const Hit found = hit(point);
        if (found.item >= 0)
            tell(found.where == HHT_ONDIVIDER ? HDN_DIVIDERDBLCLICKW : HDN_ITEMDBLCLICKW, found.item);
        return 0;
    }
    case WM_CAPTURECHANGED:
        // Losing the capture to another window ends a press or drag without telling the parent.
        // After release there is nothing left to clear.
        pressed = tracked = -1;
        redraw();
        return 0;
    case WM_SETCURSOR: {
        // This message carries no mouse position, so it is asked for and converted to client
        // points.
        POINT mouse;
        GetCursorPos(&mouse);
        ScreenToClient(window, &mouse);
        if (hit(mouse).where != HHT_ONDIVIDER)
            break;
        SetCursor(LoadCursorW(nullptr, IDC_SIZEWE));
        return TRUE;
    }

    case HDM_GETITEMCOUNT:
        return LRESULT(items.size());
    case HDM_INSERTITEMW: {
        // An index beyond the end appends, and a negative one inserts at the front; the caller
        // learns the real index from the result.
        const int place = std::clamp(index, 0, int(items.size()));
        insert(place, *reinterpret_cast<const HDITEMW*>(lParam));
        return place;
    }
    case HDM_DELETEITEM:
        return known(index) && (remove(index), true);
    case HDM_GETITEMW:
        return known(index) && (get(index, *reinterpret_cast<HDITEMW*>(lParam)), true);
    case HDM_SETITEMW: {
        if (!known(index))
            return FALSE;
        const auto& data = *reinterpret_cast<const HDITEMW*>(lParam);
        if (data.mask & HDI_WIDTH)
            setWidth(index, std::max(data.cxy, 0));
        if (known(index))
            change(index, data);
        return TRUE;
    }
    case HDM_GETITEMRECT:
        return known(index) && (*reinterpret_cast<RECT*>(lParam) = placeOf(index), true);
    case HDM_HITTEST: {
        auto& info = *reinterpret_cast<HDHITTESTINFO*>(lParam);
        const Hit found = hit(info.pt);
        info.flags = found.where;
        return info.iItem = found.item;
    }
    case HDM_SETORDERARRAY: {
        const auto* wanted = reinterpret_cast<const INT*>(lParam);
        // The count is compared first, as is_permutation reads as many entries from the caller's
        // array as order has. A list with a missing or repeated index is refused, because items
        // would vanish or appear twice.
        if (wParam != order.size() || !std::is_permutation(order.begin(), order.end(), wanted))
            return FALSE;
        order.assign(wanted, wanted + wParam);
        redraw();
        return TRUE;
    }
    }
    return Control::handle(message, wParam, lParam);
}

} // namespace

LRESULT headerProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return controlProcedure<Header>(window, message, wParam, lParam);
}

} // namespace platform
