// How to ask each kind of list for its rows.
#include "platform/robot/Rows.h"
#include "platform/user/Menu.h"
#include "platform/user/MenuRecord.h"
#include "platform/user/Message.h"
#include "platform/user/Window.h"
#include "platform/widgets/ComboBoxEx.h"
#include "platform/widgets/ListBox.h"
#include "platform/widgets/ListHost.h"
#include "platform/widgets/ListView.h"
#include "platform/widgets/Tab.h"
#include "platform/widgets/TreeView.h"

#include <algorithm>
#include <vector>

namespace platform {
namespace {

// Gives the address of a record as the LPARAM of a message. It takes a reference that is not
// const, so a temporary doesn't compile and the record outlives the SendMessageW that fills it.
template <class T>
LPARAM pass(T& record) {
    return reinterpret_cast<LPARAM>(&record);
}

// State image 2 is the ticked box.
bool isTicked(LRESULT state) { return (state & 0xF000) == 0x2000; }

// Keeps nothing but the window and asks the list view anew on each call, so rows added or removed
// in between are seen at once.
class ListViewRows final : public Rows {
public:
    explicit ListViewRows(HWND window) : window(window) {}
    int count() override { return int(SendMessageW(window, LVM_GETITEMCOUNT, 0, 0)); }
    std::u16string text(int row) override { return cell(row, 0); }
    std::u16string cell(int row, int column) override {
        WCHAR buffer[1024] = {};
        LVITEMW item{};
        item.iSubItem = column;
        item.pszText = buffer;
        item.cchTextMax = 1024;
        SendMessageW(window, LVM_GETITEMTEXTW, WPARAM(row), pass(item));
        // A list view may point pszText at a string of its own instead of filling the buffer, so
        // the result is read through the item. In the buffer there is room for 1023 characters and
        // the final zero.
        return item.pszText ? item.pszText : u"";
    }
    RECT rectangle(int row) override {
        // The message reads from `left` which part of the row is wanted and then overwrites the
        // whole record. The label is asked for so that a click in its middle lands on the text and
        // not on the icon or the tick box.
        RECT place{LVIR_LABEL, 0, 0, 0};
        SendMessageW(window, LVM_GETITEMRECT, WPARAM(row), pass(place));
        return place;
    }
    RECT cellRectangle(int row, int column) override {
        // For subitem 0 the bounds are those of the entire row, whose middle may lie in another
        // column. So the first column takes the label instead.
        if (column == 0)
            return rectangle(row);
        // On the way in, `left` holds the wanted part and `top` the column; on the way out the
        // record is the cell's place.
        RECT place{LVIR_BOUNDS, column, 0, 0};
        SendMessageW(window, LVM_GETSUBITEMRECT, WPARAM(row), pass(place));
        return place;
    }
    bool selected(int row) override {
        return SendMessageW(window, LVM_GETITEMSTATE, WPARAM(row), LVIS_SELECTED) != 0;
    }
    // FALSE demands the whole row: one that is only partly visible is scrolled too.
    void bringIntoView(int row) override { SendMessageW(window, LVM_ENSUREVISIBLE, WPARAM(row), FALSE); }
    bool isAt(POINT point, Part part) override {
        LVHITTESTINFO hit{};
        hit.pt = point;
        SendMessageW(window, LVM_HITTEST, 0, pass(hit));
        // A list view has no expanders, so that part is found nowhere. A point that also counts as
        // label is refused, which keeps the scan in `partOf` from taking the text for the box.
        return part == Part::CheckBox && (hit.flags & LVHT_ONITEMSTATEICON) &&
               !(hit.flags & LVHT_ONITEMLABEL);
    }
    bool ticked(int row) override {
        // The mask leaves bits 12 to 15, the number of the state image. Image 2 arrives as 0x2000
        // and is ticked; image 1, 0x1000, and no image, 0, are not.
        return isTicked(SendMessageW(window, LVM_GETITEMSTATE, WPARAM(row), LVIS_STATEIMAGEMASK));
    }

private:
    const HWND window;
};

// Numbers the items of a tree once, in the constructor; a row is an index into that list. Items
// inserted later are missing and the handles of deleted ones go stale, so a reader should be used
// briefly and made again after a change. `items` is indexed without a check: callers keep the row
// within 0 and count() - 1.
class TreeRows final : public Rows {
public:
    explicit TreeRows(HWND window) : window(window) { add(next(TVGN_ROOT, nullptr)); }
    int count() override { return int(items.size()); }
    std::u16string text(int row) override {
        WCHAR buffer[1024] = {};
        TVITEMW item{};
        item.mask = TVIF_TEXT;
        item.hItem = items[size_t(row)];
        item.pszText = buffer;
        item.cchTextMax = 1024;
        SendMessageW(window, TVM_GETITEMW, 0, pass(item));
        return item.pszText ? item.pszText : u"";
    }
    // TRUE asks for the text's place only, not the full line. An item under a collapsed parent has
    // no place and gives an empty rectangle, which is why callers use `bringIntoView` first.
    RECT rectangle(int row) override {
        // The record begins with the item and is overwritten by its place.
        union {
            HTREEITEM item;
            RECT place;
        } record{items[size_t(row)]};
        return SendMessageW(window, TVM_GETITEMRECT, TRUE, pass(record)) ? record.place : RECT{};
    }
    bool selected(int row) override { return next(TVGN_CARET, nullptr) == items[size_t(row)]; }
    void bringIntoView(int row) override {
        // This also expands collapsed parents, so any collected item can be reached, not just
        // those on view.
        SendMessageW(window, TVM_ENSUREVISIBLE, 0, reinterpret_cast<LPARAM>(items[size_t(row)]));
    }
    bool isAt(POINT point, Part part) override {
        TVHITTESTINFO hit{};
        hit.pt = point;
        SendMessageW(window, TVM_HITTEST, 0, pass(hit));
        return hit.flags & (part == Part::CheckBox ? TVHT_ONITEMSTATEICON : TVHT_ONITEMBUTTON);
    }
    bool ticked(int row) override {
        return isTicked(SendMessageW(window, TVM_GETITEMSTATE, reinterpret_cast<WPARAM>(items[size_t(row)]),
                                     TVIS_STATEIMAGEMASK));
    }

private:
    HTREEITEM next(UINT which, HTREEITEM from) {
        return reinterpret_cast<HTREEITEM>(
            SendMessageW(window, TVM_GETNEXTITEM, which, reinterpret_cast<LPARAM>(from)));
    }
    // Walks the siblings in a loop and goes down into the children by recursion, so a parent comes
    // before its children and these before its next sibling. A with the children B and C, followed
    // by D, gives the rows A, B, C, D. Children of collapsed items are included.
    void add(HTREEITEM item) {
        for (; item; item = next(TVGN_NEXT, item)) {
            items.push_back(item);
            add(next(TVGN_CHILD, item));
        }
    }
    const HWND window;
    std::vector<HTREEITEM> items;
};

// List boxes and combo boxes differ in their numbers only. The entries of a combo box can be pointed at in
// its open list, which is a list box.
struct BoxMessages {
    // A 0 means that the box has no such message. `BoxRows` tests `isSelected`, `rectangle` and
    // `top` for that; the other four must be set.
    UINT count, textLength, text, selection, isSelected, rectangle, top;
};
constexpr BoxMessages listBoxMessages{LB_GETCOUNT, LB_GETTEXTLEN,  LB_GETTEXT,    LB_GETCURSEL,
                                      LB_GETSEL,   LB_GETITEMRECT, LB_SETTOPINDEX};
constexpr BoxMessages comboBoxMessages{CB_GETCOUNT, CB_GETLBTEXTLEN, CB_GETLBTEXT, CB_GETCURSEL, 0, 0, 0};

// Keeps a reference to the table of messages, not a copy, so the table must outlive the reader.
// The two constants above do.
class BoxRows final : public Rows {
public:
    BoxRows(HWND window, const BoxMessages& messages) : window(window), messages(messages) {}
    int count() override { return int(SendMessageW(window, messages.count, 0, 0)); }
    std::u16string text(int row) override {
        const LRESULT length = SendMessageW(window, messages.textLength, WPARAM(row), 0);
        // The box answers a row that doesn't exist with a negative number, which must not become a
        // buffer size.
        if (length < 0)
            return {};
        // The length leaves out the final zero that the box writes as well. A text of 5 characters
        // needs 6, and `c_str` below cuts the result back to 5.
        std::u16string buffer(size_t(length) + 1, u'\0');
        SendMessageW(window, messages.text, WPARAM(row), reinterpret_cast<LPARAM>(buffer.data()));
        return buffer.c_str();
    }
    RECT rectangle(int row) override {
        RECT place{};
        if (messages.rectangle)
            SendMessageW(window, messages.rectangle, WPARAM(row), pass(place));
        return place;
    }
    bool selected(int row) override {
        // LB_GETSEL answers for each row, so it also works with multiple selection; an error is
        // negative and counts as not selected. A combo box has one selection at most, and its -1
        // for none equals no valid row.
        return messages.isSelected ? SendMessageW(window, messages.isSelected, WPARAM(row), 0) > 0
                                   : SendMessageW(window, messages.selection, 0, 0) == row;
    }
    void bringIntoView(int row) override {
        RECT client{};
        GetClientRect(window, &client);
        const RECT place = rectangle(row);
        // Scrolls only when the row is not wholly in view, and then makes it the top one as far as
        // the list's end allows. A row that is visible already stays where it is.
        if (messages.top && (place.top < 0 || place.bottom > client.bottom))
            SendMessageW(window, messages.top, WPARAM(row), 0);
    }

private:
    const HWND window;
    const BoxMessages& messages;
};

class TabRows final : public Rows {
public:
    explicit TabRows(HWND window) : window(window) {}
    int count() override { return int(SendMessageW(window, TCM_GETITEMCOUNT, 0, 0)); }
    std::u16string text(int row) override {
        WCHAR buffer[256] = {};
        TCITEMW item{};
        item.mask = TCIF_TEXT;
        item.pszText = buffer;
        item.cchTextMax = 256;
        SendMessageW(window, TCM_GETITEMW, WPARAM(row), pass(item));
        return item.pszText ? item.pszText : u"";
    }
    RECT rectangle(int row) override {
        RECT place{};
        SendMessageW(window, TCM_GETITEMRECT, WPARAM(row), pass(place));
        return place;
    }
    bool selected(int row) override { return SendMessageW(window, TCM_GETCURSEL, 0, 0) == row; }

private:
    const HWND window;
};

// Reads the menu through the popup window that shows it. Rows are positions, so separators count
// as rows too, with an empty text.
class MenuRows final : public Rows {
public:
    explicit MenuRows(HWND window)
        : window(window), menu(reinterpret_cast<HMENU>(SendMessageW(window, MN_GETHMENU, 0, 0))) {}
    // GetMenuItemCount gives -1 for an invalid menu, which becomes a menu without rows.
    int count() override { return std::max(0, GetMenuItemCount(menu)); }
    // As it reads: without the mark of the underlined letter and the key at the right.
    std::u16string text(int row) override {
        WCHAR buffer[256] = {};
        GetMenuStringW(menu, UINT(row), buffer, 256, MF_BYPOSITION);
        std::u16string text = buffer;
        // Without a tab `find` gives npos, and `min` turns that into the end, where erasing does
        // nothing. "&Open\tCtrl+O" becomes "Open".
        text.erase(std::min(text.find(u'\t'), text.size()));
        std::erase(text, u'&');
        return text;
    }
    RECT rectangle(int row) override {
        RECT place{};
        GetMenuItemRect(window, menu, UINT(row), &place);
        // GetMenuItemRect answers in screen coordinates, while `rectangle` promises the client
        // area. The rectangle is converted as its two corner points.
        MapWindowPoints(nullptr, window, reinterpret_cast<POINT*>(&place), 2);
        return place;
    }
    bool selected(int row) override {
        return (GetMenuState(menu, UINT(row), MF_BYPOSITION) & MF_HILITE) != 0;
    }
    bool ticked(int row) override { return (GetMenuState(menu, UINT(row), MF_BYPOSITION) & MF_CHECKED) != 0; }

private:
    const HWND window;
    const HMENU menu;
};

} // namespace

// Compares the class name exactly, so a window class derived from a control under another name is
// not recognised. If the window is gone the name stays empty and the result is null.
std::unique_ptr<Rows> rowsOf(HWND window) {
    WCHAR buffer[64] = {};
    GetClassNameW(window, buffer, 64);
    const std::u16string_view name = buffer;
    if (name == WC_LISTVIEWW)
        return std::make_unique<ListViewRows>(window);
    if (name == WC_TREEVIEWW)
        return std::make_unique<TreeRows>(window);
    // The open list of a combo box has a class of its own but understands the list box messages.
    // `Robot::choose` relies on this to click an entry.
    if (name == WC_LISTBOXW || name == comboListClass)
        return std::make_unique<BoxRows>(window, listBoxMessages);
    if (name == WC_COMBOBOXW || name == WC_COMBOBOXEXW)
        return std::make_unique<BoxRows>(window, comboBoxMessages);
    if (name == WC_TABCONTROLW)
        return std::make_unique<TabRows>(window);
    if (name == menuClass)
        return std::make_unique<MenuRows>(window);
    return nullptr;
}

} // namespace platform
