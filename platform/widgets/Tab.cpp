// Tabs in one row; where there is too little room, all are narrowed.
#include "platform/widgets/Tab.h"

#include "platform/core/Text.h"
#include "platform/user/Drawing.h"
#include "platform/user/Input.h"
#include "platform/user/System.h"
#include "platform/user/TabOrder.h"
#include "platform/widgets/Classes.h"
#include "platform/widgets/Control.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace platform {

namespace {

// Keeps a row of tabs, paints them and tells the parent when the user picks another. The layout
// stores a rectangle with each tab, and painting, hit testing and TCM_GETITEMRECT read it from
// there, so it has to run again after a change of the tabs. Mouse and keys select through one
// method that lets the parent refuse, while TCM_SETCURSEL selects without any notice. The contents
// below are the parent's: it learns their place through TCM_ADJUSTRECT.
struct TabItem {
    std::u16string text;
    LPARAM data = 0;
    RECT place{};
};

class Tab : public Control {
public:
    using Control::Control;
    LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    static constexpr int raise = 2; // how much the selected tab stands out, at each side but the lower one
    bool known(int index) const { return index >= 0 && index < int(items.size()); }
    int hit(POINT point) const;
    void set(TabItem& item, const TCITEMW& from);
    void choose(int index); // by the user

    void layout() override;
    void paint(HDC context) override;
    void paintTab(HDC context, int index);

    std::vector<TabItem> items;
    // Index of a tab, or -1 for none; insertions must shift it to stay on the same tab.
    int selected = -1;
    int hovered = -1;
    // Follows the font with each layout; paint and TCM_ADJUSTRECT rely on it to find the edge of
    // the contents.
    int tabHeight = 20;
};

// Measures all tabs first, since whether and how much to narrow depends on their sum.
void Tab::layout() {
    const Measure context(window, font());
    tabHeight = lineHeight(context) + onThisScreen(7);
    std::vector<int> widths;
    int sum = 0;
    for (const TabItem& item : items) {
        widths.push_back(textWidth(context, item.text) + onThisScreen(16));
        sum += widths.back();
    }
    // All stay visible: where there is too little room, all are narrowed.
    const int room = std::max(width(client()) - 2 * raise, 1);
    // The margin at both ends leaves space for the selected tab, which is painted wider by
    // `raise`.
    int x = raise;
    for (size_t i = 0; i < items.size(); ++i) {
        // Widths of 80 and 120 in a room of 150 become 60 and 90. The division rounds down, so the
        // narrowed tabs never exceed the room.
        const int wide = sum > room ? widths[i] * room / sum : widths[i];
        items[i].place = {x, raise, x + wide, raise + tabHeight};
        x += wide;
    }
}

// PtInRect leaves out the right and lower edges, so a point between two adjoining tabs belongs to
// one of them. The raised rim of the selected tab doesn't count.
int Tab::hit(POINT point) const {
    for (int i = 0; i < int(items.size()); ++i)
        if (PtInRect(&items[size_t(i)].place, point))
            return i;
    return -1;
}

void Tab::paint(HDC context) {
    const RECT area = client();
    fill(context, area, GetSysColor(COLOR_3DFACE));
    const COLORREF line = mixed(GetSysColor(COLOR_3DFACE), GetSysColor(COLOR_3DSHADOW), 70);
    // The upper edge of the frame runs through the lowest pixel row of the tabs. The others end
    // one pixel above it; the selected one covers it and so opens towards the contents.
    frame(context, {area.left, area.top + raise + tabHeight - 1, area.right, area.bottom}, line);
    for (int i = 0; i < int(items.size()); ++i)
        if (i != selected)
            paintTab(context, i);
    // Last, because it overlaps its neighbours on both sides.
    if (known(selected))
        paintTab(context, selected);
}

void Tab::paintTab(HDC context, int index) {
    const TabItem& item = items[size_t(index)];
    const bool chosen = index == selected;
    const COLORREF face = GetSysColor(COLOR_3DFACE), shadow = GetSysColor(COLOR_3DSHADOW);
    const COLORREF line = mixed(face, shadow, 70);
    RECT place = item.place;
    if (chosen)
        place = {place.left - raise, place.top - raise, place.right + raise, place.bottom};
    else
        place.bottom -= 1;
    const COLORREF quiet = mixed(face, shadow, 12);
    // First all in the line's colour, then the inside one pixel smaller at the left, top and
    // right, which leaves an outline open at the bottom.
    fill(context, place, line);
    fill(context, {place.left + 1, place.top + 1, place.right - 1, place.bottom},
         chosen                      ? face
         : index == hovered && hot() ? mixed(quiet, GetSysColor(COLOR_HIGHLIGHT), 12)
                                     : quiet);
    if (chosen)
        fill(context, {place.left, place.top, place.right, place.top + 2}, GetSysColor(COLOR_HIGHLIGHT));

    // Measured from the stored place, not from the raised one, so the text doesn't move when the
    // tab is selected.
    const RECT text = inflated(item.place, -3, 0);
    SetTextColor(context, GetSysColor(enabled() ? COLOR_BTNTEXT : COLOR_GRAYTEXT));
    drawText(context, item.text, text, DT_SINGLELINE | DT_CENTER | DT_VCENTER | DT_END_ELLIPSIS);
    if (chosen && focused()) {
        const RECT ring = inflated(item.place, -2, -3);
        DrawFocusRect(context, &ring);
    }
}

// Takes over just what the mask names; a null text counts as empty. The new text may change every
// tab's width, hence the layout.
void Tab::set(TabItem& item, const TCITEMW& from) {
    if (from.mask & TCIF_TEXT)
        item.text = from.pszText ? from.pszText : u"";
    if (from.mask & TCIF_PARAM)
        item.data = from.lParam;
    layout();
    redraw();
}

void Tab::choose(int index) {
    // A result other than 0 from TCN_SELCHANGING is the parent's refusal, and the old tab stays.
    // The tests before it keep the parent from being asked about nothing.
    if (!known(index) || index == selected || notify(TCN_SELCHANGING))
        return;
    // Set before TCN_SELCHANGE, so that the parent reads the new index when it asks for
    // TCM_GETCURSEL in response.
    selected = index;
    redraw();
    notify(TCN_SELCHANGE);
}

LRESULT Tab::handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    const int index = int(wParam);
    switch (message) {
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        // A first click switches the tab and leaves the focus where it is; a click on the tab
        // already selected takes it.
        if (hit(point) == selected)
            SetFocus(window);
        choose(hit(point));
        return 0;
    case WM_MOUSEMOVE:
        if (const int now = hit(point); now != hovered) {
            hovered = now;
            redraw();
        }
        break;
    case WM_KEYDOWN:
        // No wrapping round: a step before the first or behind the last tab is an unknown index,
        // which choose() ignores.
        if (wParam == VK_LEFT || wParam == VK_RIGHT)
            return choose(selected + (wParam == VK_LEFT ? -1 : 1)), 0;
        if (wParam == VK_HOME || wParam == VK_END)
            return choose(wParam == VK_HOME ? 0 : int(items.size()) - 1), 0;
        break;

    case TCM_GETITEMCOUNT:
        return LRESULT(items.size());
    case TCM_INSERTITEMW: {
        const int place = std::clamp(index, 0, int(items.size()));
        items.insert(items.begin() + place, TabItem());
        // With none selected, tab 0 is selected, wherever the new one goes. Otherwise the same tab
        // stays selected: with 2 selected, inserting at 1 makes it 3, inserting at 3 leaves it 2.
        selected = selected < 0 ? 0 : selected + (selected >= place);
        set(items[size_t(place)], *reinterpret_cast<const TCITEMW*>(lParam));
        return place;
    }
    case TCM_GETITEMW: {
        if (!known(index))
            return FALSE;
        auto& to = *reinterpret_cast<TCITEMW*>(lParam);
        // Cut to the caller's buffer, closing null included.
        if (to.mask & TCIF_TEXT && to.pszText && to.cchTextMax > 0)
            lstrcpynW(to.pszText, items[wParam].text.c_str(), to.cchTextMax);
        to.lParam = items[wParam].data;
        return TRUE;
    }
    case TCM_GETITEMRECT:
        return known(index) && (*reinterpret_cast<RECT*>(lParam) = items[wParam].place, true);
    case TCM_GETCURSEL:
        return selected;
    case TCM_SETCURSEL: {
        // An unknown index other than -1 changes nothing; the former index is returned in any
        // case.
        const int former = selected;
        if (known(index) || index == -1)
            selected = index;
        redraw();
        return former;
    }
    case TCM_ADJUSTRECT: {
        // wParam: from the contents to the whole control, else the other way.
        auto& box = *reinterpret_cast<RECT*>(lParam);
        // With a tab height of 20, a control of 0, 0, 200, 100 has its contents at 3, 24, 197, 97.
        // The other sign undoes exactly that.
        const int sign = wParam ? -1 : 1, border = 3;
        box.left += sign * border;
        box.top += sign * (raise + tabHeight + border - 1);
        box.right -= sign * border;
        box.bottom -= sign * border;
        return 0;
    }
    }
    return Control::handle(message, wParam, lParam);
}

} // namespace

LRESULT tabProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return controlProcedure<Tab>(window, message, wParam, lParam);
}

} // namespace platform
