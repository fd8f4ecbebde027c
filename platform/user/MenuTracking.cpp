// Showing menus: popup windows that the user walks through by mouse and keyboard until an item is chosen.
#include "platform/user/Drawing.h"
#include "platform/user/Input.h"
#include "platform/user/MenuRecord.h"
#include "platform/user/Message.h"
#include "platform/user/Mnemonic.h"
#include "platform/user/OwnerDraw.h"
#include "platform/user/Paint.h"
#include "platform/user/Queue.h"
#include "platform/user/ScreenPlace.h"
#include "platform/user/System.h"
#include "platform/user/Timer.h"
#include "platform/user/Tracking.h"
#include "platform/user/Window.h"

#include <algorithm>

namespace platform {
namespace {

// Also the distance by which openSubmenu raises a popup, so that its first item is level with the
// item it belongs to.
constexpr int frameWidth = 3; // a line and two pixels of padding
int separatorHeight() { return onThisScreen(7); }
int keysGap() { return onThisScreen(24); } // between a text and its keys
int arrowWidth() { return onThisScreen(18); }
constexpr UINT_PTR hoverTimer = 1;

// One open menu window. The rectangles are worked out once, on opening, while the owner may change
// the menu later, so code that uses both checks the position against both counts.
struct Popup {
    HMENU menu = nullptr;
    HWND window = nullptr;
    // -1 while no item is selected.
    int selected = -1;
    std::vector<RECT> places; // of the items, in client points
};

// The part before the tab, or the whole text without one, as `substr` accepts npos for a length.
// Both functions return views into the item's own string, so the item must outlive them.
std::u16string_view mainText(const MenuItem& item) {
    return std::u16string_view(item.text).substr(0, item.text.find(u'\t'));
}
std::u16string_view keysText(const MenuItem& item) {
    const size_t tab = item.text.find(u'\t');
    return tab == std::u16string::npos ? std::u16string_view()
                                       : std::u16string_view(item.text).substr(tab + 1);
}

// The first letter where none is underlined.
char16_t mnemonicOf(const MenuItem& item) {
    const std::u16string_view text = mainText(item);
    const char16_t underlined = mnemonicIn(text);
    // An empty text gives 0, so its first letter isn't read.
    return underlined || text.empty() ? underlined : lower(text[0]);
}

HFONT menuFont() { return static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT)); }
// Width of the column for check marks at the left of an item; arrange adds it to the width and
// drawItem starts the text after it.
int checkWidth() { return GetSystemMetrics(SM_CXMENUCHECK) + 7; }

// One run of a menu, from opening to choice. `popups` is the chain of open windows, the root first
// and each submenu after its parent; an index into it is called a level. Mouse and keyboard both
// work through select, openSubmenu and choose, and the modal loop goes on until `ended` is set.
// The owner gets messages along the way and may change menus while handling them, so records are
// looked up again by handle rather than kept.
class Tracker {
public:
    // Links the window procedure and the free functions below to the running menu. Being per
    // thread, it also limits a thread to one menu at a time.
    static thread_local Tracker* current;

    // The pointer's place is noted before anything opens; mouse() compares with it to recognise
    // the release of the opening click.
    Tracker(HWND owner, UINT flags) : owner(owner), flags(flags) { GetCursorPos(&start); }

    UINT run(HMENU menu, POINT point, const RECT* exclude) {
        // Set before the first window is made, because creating a window already sends it
        // messages, and cleared only after the last one is destroyed.
        current = this;
        notify(WM_ENTERMENULOOP, TRUE, 0);
        notify(WM_INITMENU, reinterpret_cast<WPARAM>(menu), 0);
        // The place is worked out by a callback, since the size isn't known until open has
        // measured the items. If nothing could be opened, the closing messages are still sent and
        // the result is 0.
        if (open(menu, 0, [&](SIZE size) { return placeRoot(point, size, exclude); }))
            loop();
        closeFrom(0);
        // Flags of 0xFFFF with no menu are the usual sign that the menu has closed.
        notify(WM_MENUSELECT, MAKEWPARAM(0, 0xFFFF), 0);
        notify(WM_EXITMENULOOP, TRUE, 0);
        current = nullptr;
        return chosen;
    }

    // Only raises a flag, so it may be called from within a message. The windows are closed in
    // run, once the loop has returned.
    void end() { ended = true; }

    LRESULT handle(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
        // Equals `popups.size()` for a window not in the chain, as during its creation, when open
        // hasn't added it yet. That is why the cases below test the level.
        const size_t level = levelOf(window);
        switch (message) {
        case WM_PAINT: {
            PAINTSTRUCT paint;
            const HDC context = BeginPaint(window, &paint);
            if (level < popups.size())
                draw(popups[level], context);
            EndPaint(window, &paint);
            return 0;
        }
        case WM_PRINTCLIENT:
            if (level < popups.size())
                draw(popups[level], reinterpret_cast<HDC>(wParam));
            return 0;
        case WM_ERASEBKGND:
            // Says that the background is done, since draw fills the whole client area itself.
            return 1;
        case WM_MOUSEACTIVATE:
            // A click must not take the activation from the owner's window.
            return MA_NOACTIVATE;
        case MN_GETHMENU:
            return level < popups.size() ? reinterpret_cast<LRESULT>(popups[level].menu) : 0;
        case WM_CAPTURECHANGED:
            // Losing the capture to somebody else ends the menu. `closing` tells that apart from
            // closeFrom giving it up itself.
            if (level == 0 && !closing)
                end();
            return 0;
        case WM_TIMER:
            // Window timers repeat, and this one should fire once per hover.
            KillTimer(window, hoverTimer);
            openHovered(false);
            return 0;
        case WM_MOUSEMOVE:
        case WM_LBUTTONDOWN:
        case WM_LBUTTONUP:
        case WM_RBUTTONDOWN:
        case WM_RBUTTONUP:
        case WM_MBUTTONDOWN: {
            // The root has the capture, so its messages also carry points over other popups,
            // relative to the root and possibly negative. Screen coordinates make them comparable
            // with all the windows.
            POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
            ClientToScreen(window, &point);
            mouse(message, point);
            return 0;
        }
        default:
            return DefWindowProcW(window, message, wParam, lParam);
        }
    }

    // Finds the item only while its menu is open. Otherwise the rectangle is empty, which
    // GetMenuItemRect turns into FALSE.
    RECT placeOf(HMENU menu, UINT position) const {
        for (const Popup& popup : popups) {
            if (popup.menu != menu || position >= popup.places.size())
                continue;
            RECT place = popup.places[position];
            // Mapping to a null window gives screen coordinates; the 2 counts the rectangle's two
            // corners as points.
            MapWindowPoints(popup.window, nullptr, reinterpret_cast<POINT*>(&place), 2);
            return place;
        }
        return {};
    }

private:
    // ---- telling the owner

    void notify(UINT message, WPARAM wParam, LPARAM lParam) {
        // The owner is checked each time, as it may have been destroyed while handling an earlier
        // message. WM_MEASUREITEM and WM_DRAWITEM are sent without this method, so TPM_NONOTIFY
        // doesn't stop them.
        if (!(flags & TPM_NONOTIFY) && IsWindow(owner))
            SendMessageW(owner, message, wParam, lParam);
    }

    void tellSelection(const Popup& popup) {
        const auto menu = findMenuRecord(popup.menu);
        if (!menu || popup.selected < 0 || size_t(popup.selected) >= menu->items.size())
            return;
        const MenuItem& item = menu->items[size_t(popup.selected)];
        // The low word is the id, or the position for a submenu, and the high word the flags. A
        // plain submenu in third place, reached by mouse, sends 2 with 0x0080 | 0x0010 | 0x8000 =
        // 0x8090.
        const UINT bits = item.type | item.state | MF_HILITE | (item.submenu ? MF_POPUP : 0) |
                          (byMouse ? MF_MOUSESELECT : 0);
        const UINT what = item.submenu ? UINT(popup.selected) : item.id;
        notify(WM_MENUSELECT, MAKEWPARAM(what, bits), reinterpret_cast<LPARAM>(popup.menu));
    }

    // ---- popups

    template <class Place>
    bool open(HMENU menu, UINT position, Place place) {
        // Sent before the record is read, so that the owner can fill or change the menu at the
        // last moment. It may also call EndMenu there, hence the test of `ended` below.
        notify(WM_INITMENUPOPUP, reinterpret_cast<WPARAM>(menu), MAKELPARAM(position, 0));
        const auto record = findMenuRecord(menu);
        if (!record || record->items.empty() || ended)
            return false;
        Popup popup;
        popup.menu = menu;
        // Works on a copy of the items, because measuring asks the owner, who might change the
        // menu meanwhile.
        const SIZE size = arrange(std::vector(record->items), popup.places);
        const POINT corner = place(size);
        popup.window =
            CreateWindowExW(WS_EX_TOPMOST | WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE, menuClass, u"", WS_POPUP,
                            corner.x, corner.y, size.cx, size.cy, owner, nullptr, nullptr, nullptr);
        if (!popup.window)
            return false;
        // Added before the window is shown, so that its painting finds the popup.
        popups.push_back(popup);
        ShowWindow(popup.window, SW_SHOWNOACTIVATE);
        return true;
    }

    void closeFrom(size_t level) {
        // Closes from the innermost outwards and leaves `level` popups open; 0 closes the whole
        // menu.
        while (popups.size() > level) {
            const Popup popup = popups.back();
            // The highlight bit is in the menu's record, which outlives the window, so it has to
            // be taken back here.
            highlight(popup, popup.selected, false);
            // Covers the release of the capture and the window's destruction, either of which may
            // bring WM_CAPTURECHANGED.
            closing = true;
            if (level == 0 && popups.size() == 1 && GetCapture() == popup.window)
                ReleaseCapture();
            DestroyWindow(popup.window);
            closing = false;
            // The popup leaves the chain before the owner is told, so the owner's handler finds it
            // already closed.
            popups.pop_back();
            notify(WM_UNINITMENUPOPUP, reinterpret_cast<WPARAM>(popup.menu), 0);
        }
    }

    // Columns from top to bottom; a new one where an item asks for it or the screen ends.
    SIZE arrange(const std::vector<MenuItem>& items, std::vector<RECT>& places) const {
        const Measure measure(nullptr, menuFont());
        const int line = lineHeight(measure) + 7;
        // With a work area 100 high the room is 94. Lines of 20 start at 3, 23, 43 and 63; a fifth
        // would end at 103, so it starts a new column.
        const int room = height(machine().workArea) - 2 * frameWidth;
        int x = frameWidth, y = frameWidth, columnWidth = 0, bottom = 0;
        size_t columnStart = 0;
        // A column's width is known only after its last item, so the right edges are filled in
        // here for the items since `columnStart`. Then x moves on to the next column.
        const auto endColumn = [&] {
            for (size_t i = columnStart; i < places.size(); ++i)
                places[i].right = x + columnWidth;
            bottom = std::max(bottom, y);
            columnStart = places.size();
            x += columnWidth;
            y = frameWidth;
            columnWidth = 0;
        };
        for (const MenuItem& item : items) {
            SIZE size{0, item.separator() ? separatorHeight() : line};
            if (item.type & MFT_OWNERDRAW) {
                size = measureByOwner(item, line);
            } else if (!item.separator()) {
                size.cx = textSize(measure, mainText(item), DT_SINGLELINE).cx;
                if (const auto keys = keysText(item); !keys.empty())
                    size.cx += keysGap() + textWidth(measure, keys);
                size.cx += arrowWidth();
            }
            const bool breaks = item.type & (MFT_MENUBREAK | MFT_MENUBARBREAK);
            // The first item can't start a new column, so a break flag on it leaves no empty
            // column. An item taller than the screen still gets a place.
            if (!places.empty() && (breaks || y + size.cy > room))
                endColumn();
            // The right edge is a placeholder until endColumn sets it.
            places.push_back({x, y, x, y + size.cy});
            columnWidth = std::max<int>(columnWidth, size.cx + checkWidth());
            y += size.cy;
        }
        // The last column needs its right edges too, and x then stands at the right end of all
        // columns.
        endColumn();
        return {x + frameWidth, bottom + frameWidth};
    }

    SIZE measureByOwner(const MenuItem& item, int line) const {
        // The line height is filled in beforehand and the width is 0, so these stand if the owner
        // leaves them as they are.
        MEASUREITEMSTRUCT measure{ODT_MENU, 0, item.id, 0, UINT(line), item.data};
        if (IsWindow(owner))
            SendMessageW(owner, WM_MEASUREITEM, 0, reinterpret_cast<LPARAM>(&measure));
        return {LONG(measure.itemWidth), LONG(measure.itemHeight)};
    }

    // At the point as the flags say, turned to its other side where the screen ends, and beside `exclude`.
    POINT placeRoot(POINT point, SIZE size, const RECT* exclude) const {
        // Only a popup that isn't aligned to the right or centre flips horizontally: opened at x
        // 950 with width 100 where the area ends at 1000, it starts at 850. The vertical direction
        // works alike.
        const RECT& area = machine().workArea;
        POINT corner = point;
        if (flags & TPM_RIGHTALIGN)
            corner.x -= size.cx;
        else if (flags & TPM_CENTERALIGN)
            corner.x -= size.cx / 2;
        else if (corner.x + size.cx > area.right)
            corner.x -= size.cx;
        if (flags & TPM_BOTTOMALIGN)
            corner.y -= size.cy;
        else if (flags & TPM_VCENTERALIGN)
            corner.y -= size.cy / 2;
        else if (corner.y + size.cy > area.bottom)
            corner.y -= size.cy;
        corner = onScreen(corner, size);

        const RECT place{corner.x, corner.y, corner.x + size.cx, corner.y + size.cy};
        RECT common;
        // `exclude` matters only if the popup would cover part of it. With TPM_VERTICAL the popup
        // goes below, or above if there is no room: beside a strip from 100 to 120 a popup 50 high
        // starts at 120, or at 50 where the area ends at 150. Without that flag it goes right or
        // left.
        if (exclude && IntersectRect(&common, &place, exclude)) {
            if (flags & TPM_VERTICAL)
                corner.y =
                    exclude->bottom + size.cy <= area.bottom ? exclude->bottom : exclude->top - size.cy;
            else
                corner.x = exclude->right + size.cx <= area.right ? exclude->right : exclude->left - size.cx;
        }
        return onScreen(corner, size);
    }

    // ---- selection

    size_t levelOf(HWND window) const {
        return size_t(std::find_if(popups.begin(), popups.end(),
                                   [window](const Popup& popup) { return popup.window == window; }) -
                      popups.begin());
    }

    // Null for a level, menu or position that doesn't exist, so callers may pass a selection of
    // -1. The pointer leads into the menu's own list and holds only until that list changes.
    const MenuItem* itemAt(size_t level, int position) const {
        const auto menu = level < popups.size() ? findMenuRecord(popups[level].menu) : nullptr;
        return menu && position >= 0 && size_t(position) < menu->items.size() ? &menu->items[size_t(position)]
                                                                              : nullptr;
    }

    static void highlight(const Popup& popup, int position, bool on) {
        const auto menu = findMenuRecord(popup.menu);
        if (!menu || position < 0 || size_t(position) >= std::min(menu->items.size(), popup.places.size()))
            return;
        // Changes the menu's record, so GetMenuState reports the highlight too. Drawing goes by
        // `popup.selected` instead.
        UINT& state = menu->items[size_t(position)].state;
        state = on ? state | MFS_HILITE : state & ~MFS_HILITE;
        InvalidateRect(popup.window, &popup.places[size_t(position)], FALSE);
    }

    void select(size_t level, int position) {
        Popup& popup = popups[level];
        // Mouse moves within one item end here, so the owner isn't told the same selection
        // repeatedly.
        if (popup.selected == position)
            return;
        highlight(popup, popup.selected, false);
        highlight(popup, position, true);
        popup.selected = position;
        // Passes a copy, because the reference into `popups` might not survive what the owner does
        // with the message.
        tellSelection(Popup(popup));
    }

    // Returns true if the submenu is open afterwards, whether it was before or not. False means
    // that the selected item has none, is disabled, or that opening failed.
    bool openSubmenu(size_t level, bool selectFirst) {
        const MenuItem* item = itemAt(level, popups[level].selected);
        if (!item || !item->submenu || !item->enabled())
            return false;
        // A submenu that is already open stays as it is; a different one is closed with all below
        // it first.
        if (level + 1 == popups.size() || popups[level + 1].menu != item->submenu) {
            closeFrom(level + 1);
            RECT beside = popups[level].places[size_t(popups[level].selected)];
            MapWindowPoints(popups[level].window, nullptr, reinterpret_cast<POINT*>(&beside), 2);
            const RECT& area = machine().workArea;
            const auto place = [&](SIZE size) {
                // To the right of the item if it fits, else to the left. An item at 200 puts the
                // popup at 197, and the 3 of the frame bring its first item back to 200.
                const bool fits = beside.right + size.cx <= area.right;
                return onScreen({fits ? beside.right : beside.left - size.cx, beside.top - frameWidth}, size);
            };
            if (!open(item->submenu, UINT(popups[level].selected), place))
                return false;
        }
        // From -1 a step forward lands on the first item that isn't a separator.
        if (selectFirst && popups[level + 1].selected < 0)
            step(level + 1, -1, 1);
        return true;
    }

    void choose(size_t level) {
        const MenuItem* item = itemAt(level, popups[level].selected);
        // Separators and disabled items leave the menu open and the choice unmade.
        if (!item || item->separator() || !item->enabled())
            return;
        if (item->submenu) {
            // By keyboard the first item of the submenu is selected at once; with the mouse the
            // pointer decides.
            openSubmenu(level, !byMouse);
            return;
        }
        // An id of 0 can't be told from no choice in the result of run.
        chosen = item->id;
        end();
    }

    // The next item that isn't a separator, round in a circle.
    void step(size_t level, int from, int direction) {
        const int count = int(popups[level].places.size());
        // With nothing selected, going up should reach the last item. Of 5 items, 0 - 1 + 5 gives
        // 4, whereas -1 would give 3.
        if (from < 0 && direction < 0)
            from = 0;
        // At most one full round, so a menu of nothing but separators keeps its selection.
        // Disabled items are stopped at.
        for (int i = 0; i < count; ++i) {
            from = (from + direction + count) % count;
            const MenuItem* item = itemAt(level, from);
            if (item && !item->separator()) {
                select(level, from);
                return;
            }
        }
    }

    // ---- mouse

    void mouse(UINT message, POINT point) {
        byMouse = true;
        // Stays true once set, even if the pointer returns to where it started.
        moved = moved || point.x != start.x || point.y != start.y;
        size_t level = popups.size();
        int position = -1;
        // Starts with the innermost popup, because a submenu may lie over its parent.
        while (level-- > 0) {
            RECT window;
            GetWindowRect(popups[level].window, &window);
            if (PtInRect(&window, point)) {
                position = positionAt(popups[level], point);
                break;
            }
        }
        // When no popup contains the point, the loop leaves `level` wrapped round to the largest
        // size_t, which fails this test.
        const bool inside = level < popups.size();
        const bool down = message == WM_LBUTTONDOWN || message == WM_RBUTTONDOWN || message == WM_MBUTTONDOWN;
        if (!inside) {
            if (down)
                end();
            else if (popups.back().selected >= 0)
                select(popups.size() - 1, -1);
            return;
        }
        // Comes before the buttons are dealt with, because choose and openHovered act on the
        // selection made here.
        hover(level, position);
        const bool counts = message == WM_LBUTTONUP || (message == WM_RBUTTONUP && flags & TPM_RIGHTBUTTON);
        if (down)
            moved = true;
        if (position >= 0 && down)
            openHovered(true);
        else if (position >= 0 && counts && moved) // else it ends the click that opened the menu
            choose(level);
    }

    // The point is a copy, so the caller's stays in screen coordinates. -1 means the frame or a
    // gap between items.
    static int positionAt(const Popup& popup, POINT point) {
        ScreenToClient(popup.window, &point);
        const auto found = std::find_if(popup.places.begin(), popup.places.end(),
                                        [point](const RECT& place) { return PtInRect(&place, point); });
        return found == popup.places.end() ? -1 : int(found - popup.places.begin());
    }

    void hover(size_t level, int position) {
        const MenuItem* item = itemAt(level, position);
        // A separator counts as no item.
        if (item && item->separator())
            position = -1;
        const HMENU submenu = item ? item->submenu : nullptr; // as it is before the owner is told
        // Moving on within the same item must not restart the timer, or a pointer that keeps
        // moving would put off the submenu for as long as it moves.
        const bool same = hovered == level && popups[level].selected == position;
        for (size_t outer = 0; outer < level; ++outer) // the way to this popup stays marked
            select(outer, positionOf(popups[outer].menu, popups[outer + 1].menu));
        select(level, position);
        hovered = level;
        const bool deeper = level + 1 < popups.size();
        // Asks whether the popups below this one are the wrong ones: a submenu is wanted and isn't
        // the one open, or none is wanted and one is open. If they are right, a pending timer is
        // dropped, so returning to the parent item keeps its submenu open.
        const bool changes = submenu ? !deeper || popups[level + 1].menu != submenu : deeper;
        if (changes && !same)
            SetTimer(popups[0].window, hoverTimer, machine().menuShowDelay, nullptr);
        else if (!changes)
            KillTimer(popups[0].window, hoverTimer);
    }

    // -1 if the owner has taken the submenu out meanwhile; select then just clears the mark.
    static int positionOf(HMENU menu, HMENU submenu) {
        const int count = GetMenuItemCount(menu);
        for (int i = 0; i < count; ++i)
            if (GetSubMenu(menu, i) == submenu)
                return i;
        return -1;
    }

    // Opens the submenu that the pointer hovers over, and closes those that it has left.
    void openHovered(bool atOnce) {
        if (atOnce)
            KillTimer(popups[0].window, hoverTimer);
        // The popup may have closed since the timer was set. With no item selected, as over a
        // separator, open submenus are left alone.
        if (hovered >= popups.size() || openSubmenu(hovered, false) || popups[hovered].selected < 0)
            return;
        closeFrom(hovered + 1);
    }

    // ---- keyboard

    // All keys belong to the menu, wherever the focus is.
    bool translate(MSG& message) {
        if (!isKeyMessage(message.message))
            return false;
        if (message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN) {
            // From here on the selection counts as made by keyboard, for WM_MENUSELECT and for
            // choose.
            byMouse = false;
            if (!key(message.wParam))
                TranslateMessage(&message);
        } else if (message.message == WM_CHAR || message.message == WM_SYSCHAR) {
            character(lower(char16_t(message.wParam)));
        }
        return true;
    }

    bool key(WPARAM code) {
        // The innermost popup with a selection; one that the mouse opened may have none yet.
        size_t level = popups.size() - 1;
        if (level > 0 && popups[level].selected < 0)
            --level;
        switch (code) {
        case VK_DOWN:
            // With a selection of -1 this gives the first item, and the same call with direction
            // -1 gives the last.
            step(level, popups[level].selected, 1);
            return true;
        case VK_UP:
            step(level, popups[level].selected, -1);
            return true;
        case VK_HOME:
            step(level, -1, 1);
            return true;
        case VK_END:
            // One step back from position 0 goes round to the last item.
            step(level, 0, -1);
            return true;
        case VK_RIGHT:
            openSubmenu(level, true);
            return true;
        case VK_LEFT:
            // Goes back one level but leaves the root open, unlike Escape.
            if (popups.size() > 1)
                closeFrom(popups.size() - 1);
            return true;
        case VK_RETURN:
            choose(level);
            return true;
        case VK_ESCAPE:
            if (popups.size() > 1)
                closeFrom(popups.size() - 1);
            else
                end();
            return true;
        case VK_MENU:
        case VK_F10:
            end();
            return true;
        default:
            return false;
        }
    }

    // One item with this letter is chosen; among several the selection goes round. First letters count only
    // where no item has the letter underlined.
    void character(char16_t wanted) {
        // Letters go to the innermost popup even if it has no selection yet, unlike the keys
        // above.
        const size_t level = popups.size() - 1;
        const auto menu = findMenuRecord(popups[level].menu);
        const int count = menu ? int(menu->items.size()) : 0;
        const auto underlines = [&](const MenuItem& item) { return mnemonicIn(mainText(item)) == wanted; };
        const bool underlined = menu && std::ranges::any_of(menu->items, underlines);
        int found = -1, matches = 0;
        for (int i = 1; i <= count; ++i) {
            // Begins after the selection and ends with it: with the third of 4 items selected the
            // order is 3, 0, 1, 2. Pressing a letter again thus moves on to its next match.
            // Without a selection it begins at 0.
            const int position = (popups[level].selected + i + count) % count;
            const MenuItem& item = menu->items[size_t(position)];
            if (item.separator() || item.type & MFT_OWNERDRAW || mnemonicOf(item) != wanted ||
                (underlined && !underlines(item)))
                continue;
            found = found < 0 ? position : found;
            // Counting goes on after the first match, because only a single one is chosen at once.
            ++matches;
        }
        if (matches == 0)
            return;
        select(level, found);
        if (matches == 1)
            choose(level);
    }

    void loop() {
        // Kept as a handle, so the end condition can notice that the root window was destroyed
        // from elsewhere.
        const HWND root = popups[0].window;
        ModalLoop open;
        open.kind = ModalLoop::Kind::Menu;
        open.window = root;
        open.translate = [this](MSG& message) { return !ended && translate(message); };
        open.ended = [this, root] { return ended || !IsWindow(root); };
        // With the capture, mouse messages arrive at the root even when the pointer is outside the
        // popups, which is how a press elsewhere closes the menu.
        SetCapture(root);
        runLoop(open);
    }

    // ---- look

    void draw(const Popup& popup, HDC context) const {
        const auto menu = findMenuRecord(popup.menu);
        RECT area;
        GetClientRect(popup.window, &area);
        const SavedContext saved(context);
        fill(context, area, GetSysColor(COLOR_MENU));
        frame(context, area, GetSysColor(COLOR_3DSHADOW));
        SelectObject(context, menuFont());
        SetBkMode(context, TRANSPARENT);
        const auto items =
            menu ? menu->items : std::vector<MenuItem>(); // the owner may draw, and change them
        // The menu may have more or fewer items by now than when its places were computed.
        for (size_t i = 0; i < items.size() && i < popup.places.size(); ++i)
            drawItem(popup, items[i], popup.places[i], int(i) == popup.selected, context);
    }

    void drawItem(const Popup& popup, const MenuItem& item, RECT place, bool selected, HDC context) const {
        if (item.type & MFT_OWNERDRAW) {
            drawByOwner(popup, item, place, selected, context);
            return;
        }
        if (item.separator()) {
            const int y = (place.top + place.bottom) / 2;
            // A line one pixel high in the middle of the place, beginning near the text and
            // leaving the check column free.
            fill(context, {place.left + checkWidth() - 2, y, place.right - 2, y + 1},
                 GetSysColor(COLOR_3DLIGHT));
            return;
        }
        const bool marked = selected && item.enabled();
        // A disabled item can be selected too, but it gets a light bar and keeps its grey text.
        if (selected)
            fill(context, place, GetSysColor(item.enabled() ? COLOR_HIGHLIGHT : COLOR_3DLIGHT));
        SetTextColor(context, GetSysColor(marked           ? COLOR_HIGHLIGHTTEXT
                                          : item.enabled() ? COLOR_MENUTEXT
                                                           : COLOR_GRAYTEXT));
        if (item.state & MFS_CHECKED) {
            RECT mark{place.left, place.top, place.left + checkWidth() - 3, place.bottom};
            DrawFrameControl(context, &mark, DFC_MENU,
                             item.type & MFT_RADIOCHECK ? DFCS_MENUBULLET : DFCS_MENUCHECK);
        }
        if (item.submenu) {
            RECT arrow{place.right - arrowWidth(), place.top, place.right, place.bottom};
            DrawFrameControl(context, &arrow, DFC_MENU, DFCS_MENUARROW);
        }
        const BoldText bold(context, item.state & MFS_DEFAULT);
        // The place is narrowed only after the mark and the arrow have used its full width. Text
        // and keys then share what is left, one from each side.
        place.left += checkWidth();
        place.right -= arrowWidth();
        drawText(context, mainText(item), place, DT_SINGLELINE | DT_VCENTER | DT_LEFT);
        // DT_NOPREFIX, since an ampersand here belongs to the keys and marks no mnemonic.
        drawText(context, keysText(item), place, DT_SINGLELINE | DT_VCENTER | DT_RIGHT | DT_NOPREFIX);
    }

    void drawByOwner(const Popup& popup, const MenuItem& item, const RECT& place, bool selected,
                     HDC context) const {
        const UINT state = (selected ? ODS_SELECTED : 0) | (item.enabled() ? 0 : ODS_GRAYED | ODS_DISABLED) |
                           (item.state & MFS_CHECKED ? ODS_CHECKED : 0) |
                           (item.state & MFS_DEFAULT ? ODS_DEFAULT : 0);
        DRAWITEMSTRUCT draw{ODT_MENU,       0,     item.id,
                            ODA_DRAWENTIRE, state, reinterpret_cast<HWND>(popup.menu),
                            context,        place, item.data};
        // Saved before the owner gets the context, as it may change the font and colours that the
        // next items rely on.
        const SavedContext saved(context);
        if (IsWindow(owner))
            SendMessageW(owner, WM_DRAWITEM, 0, reinterpret_cast<LPARAM>(&draw));
    }

    // Parent for the popups' windows and receiver of the messages.
    const HWND owner;
    const UINT flags;
    POINT start{0, 0}; // of the pointer
    std::vector<Popup> popups;
    UINT chosen = 0;
    bool ended = false;
    bool closing = false;
    bool byMouse = false;
    bool moved = false;
    // The level that the pointer was last over; the timer acts on it when it fires.
    size_t hovered = 0;
};

thread_local Tracker* Tracker::current = nullptr;

} // namespace

LRESULT menuProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    // Without a running menu on this thread there is no state to act on, so the window gets
    // default handling.
    return Tracker::current ? Tracker::current->handle(window, message, wParam, lParam)
                            : DefWindowProcW(window, message, wParam, lParam);
}

} // namespace platform

using namespace platform;

BOOL TrackPopupMenuEx(HMENU menu, UINT flags, int x, int y, HWND owner, const TPMPARAMS* parameters) {
    // A second menu can't be opened from a handler while the first is running.
    if (Tracker::current || !IsMenu(menu) || !IsWindow(owner))
        return FALSE;
    const UINT chosen =
        Tracker(owner, flags).run(menu, {x, y}, parameters ? &parameters->rcExclude : nullptr);
    // Here 0 means that nothing was chosen, and FALSE above looks the same to the caller.
    if (flags & TPM_RETURNCMD)
        return BOOL(chosen);
    if (chosen)
        PostMessageW(owner, WM_COMMAND, MAKEWPARAM(chosen, 0), 0);
    return TRUE;
}

BOOL TrackPopupMenu(HMENU menu, UINT flags, int x, int y, int, HWND owner, const RECT*) {
    return TrackPopupMenuEx(menu, flags, x, y, owner, nullptr);
}

BOOL EndMenu() {
    if (Tracker::current)
        Tracker::current->end();
    // The tracker stays current until run has finished, so this is still true right after `end()`.
    return Tracker::current != nullptr;
}

BOOL GetMenuItemRect(HWND, HMENU menu, UINT position, RECT* rectangle) {
    if (!Tracker::current || !rectangle)
        return FALSE;
    *rectangle = Tracker::current->placeOf(menu, position);
    return !IsRectEmpty(rectangle);
}
