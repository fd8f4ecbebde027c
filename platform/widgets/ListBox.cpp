// List boxes, and the lists that drop down from combo boxes: those follow the mouse as long as they are open.
#include "platform/widgets/ListBox.h"

#include "platform/user/Drawing.h"
#include "platform/user/Input.h"
#include "platform/user/ScrollBar.h"
#include "platform/user/System.h"
#include "platform/user/TabOrder.h"
#include "platform/widgets/Classes.h"
#include "platform/widgets/Control.h"
#include "platform/widgets/ListHost.h"
#include "platform/widgets/ListItems.h"
#include "platform/widgets/RowKeys.h"
#include "platform/widgets/Scroller.h"
#include "platform/widgets/Selection.h"
#include "platform/widgets/TypeAhead.h"

#include <algorithm>
#include <utility>

namespace platform {

namespace {

// Implements list boxes and the drop-down lists of combo boxes in one class; `host`, taken from
// the creation parameter, tells them apart. handle deals with creation, focus and input and passes
// other messages to ask, which answers the LB_ requests on the same items, selection and scroller.
// Keys and mouse work on a new Selection and hand it to select, which stores it, scrolls to the
// focus row and repaints. insert, remove and LB_SETITEMHEIGHT call layout, so that the scroll
// range follows the rows. A list box notifies its parent through tell, while a drop-down list
// reports to its host.
class ListBox : public Control {
public:
    using Control::Control;
    LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    bool several() const { return style() & (LBS_MULTIPLESEL | LBS_EXTENDEDSEL); }
    bool ownerDrawn() const { return style() & (LBS_OWNERDRAWFIXED | LBS_OWNERDRAWVARIABLE); }
    bool hasTexts() const { return !ownerDrawn() || has(LBS_HASSTRINGS); }
    // Where several rows can be selected, the one with the focus counts as current, whether it is
    // selected or not.
    int current() const { return several() ? selection.focus : selection.rows.next(-1); }

    // The window and id used in notifications: a drop-down list uses those of its combo box.
    HWND face() const { return host ? host->combo() : window; }
    // Sent and not posted, because the record lives on the caller's stack and the owner's answer
    // is read from it or from the result: measure gets itemHeight back this way.
    LRESULT tellOwner(UINT message, LPARAM record) const {
        return SendMessageW(GetParent(face()), message, WPARAM(GetDlgCtrlID(face())), record);
    }
    UINT controlType() const { return host ? ODT_COMBOBOX : ODT_LISTBOX; }
    void tell(UINT code) const {
        if (!host && has(LBS_NOTIFY))
            command(code);
    }

    void layout() override;
    // A row that doesn't exist has the common height too. layout counts on this when it goes on
    // above row 0, and so does LB_GETITEMHEIGHT with a row out of range.
    int heightOf(int row) const {
        return has(LBS_OWNERDRAWVARIABLE) && items.has(row) ? items[row].height : rowHeight;
    }
    RECT placeOf(int row) const;
    int rowAt(int y) const; // -1 outside
    int nearestRow(int y) const;
    void fitWholeRows(WINDOWPOS& place) const;

    void paint(HDC context) override;
    void paintRow(HDC context, int row, const RECT& place);
    int measure(int row) const;

    int insert(LPARAM given, int row, bool sorted);
    bool remove(int row);
    int find(LPARAM given, int after, ListItems::Match match) const;
    void select(const Selection& now);
    void setCurrent(int row);
    void reveal(int row);

    bool key(UINT key);
    void press(POINT place, bool twice);
    void drag(POINT place);
    LRESULT popupMouse(UINT message, POINT place);
    LRESULT ask(UINT message, WPARAM wParam, LPARAM lParam);

    // Null for an ordinary list box. It isn't owned, and has to live as long as the window uses
    // it.
    ListHost* host = nullptr;
    ListItems items;
    Selection selection;
    Scroller down{window, SB_VERT}; // in rows
    TypeAhead typeAhead;
    int rowHeight = 13;
    bool hasBar = false; // whether it may have a bar; the style says whether it has one now
    bool dragging = false;
    bool barHasMouse = false; // while a combo's list is scrolled by it
};

// ---- rows and places ------------------------------------------------------------------------------------

void ListBox::layout() {
    const int room = height(client());
    int page = 0; // as many as fit at the end
    // Counts back from the last row until the room is used up, going on below row 0 with the
    // common height, so that a short list gets the page it has room for. With a room of 40 and
    // rows of 13, the sums 13, 26 and 39 fit and 52 doesn't: the page is 3.
    for (int used = 0, row = items.count() - 1;; --row) {
        // At least 1 for each row, since heights of 0 would keep the loop from ending.
        used += std::max(1, heightOf(row));
        if (used > room)
            break;
        ++page;
    }
    down.resize(items.count(), std::max(page, 1), hasBar, has(LBS_DISABLENOSCROLL));
}

RECT ListBox::placeOf(int row) const {
    RECT place = client();
    // At most one of the two loops runs: the first for rows below the top one, the second for rows
    // scrolled out above it. With position 5 and rows of 13, row 3 starts 26 above the client
    // area.
    for (int i = down.position(); i < row; ++i)
        place.top += heightOf(i);
    for (int i = row; i < down.position(); ++i)
        place.top -= heightOf(i);
    place.bottom = place.top + heightOf(row);
    return place;
}

int ListBox::rowAt(int y) const {
    // `bottom` is the lower edge of the row being looked at. With position 4, rows of 13 and y =
    // 30, the edges are 13, 26 and 39, so the result is row 6.
    int bottom = 0;
    for (int row = down.position(); y >= 0 && row < items.count(); ++row)
        if (y < (bottom += heightOf(row)))
            return row;
    return -1;
}

int ListBox::nearestRow(int y) const {
    // Outside the area the result is a row just out of view, so that a drag there scrolls when
    // select reveals it: with position 10 and a page of 5, row 9 above and at most row 15 below.
    // With no entries and y of 0 or more, it is -1.
    if (y < 0)
        return std::max(0, down.position() - 1);
    const int row = rowAt(y);
    const int last = std::min(items.count() - 1, down.position() + down.page());
    return row < 0 ? last : std::min(row, last);
}

void ListBox::fitWholeRows(WINDOWPOS& place) const {
    if (place.flags & SWP_NOSIZE || style() & (LBS_NOINTEGRALHEIGHT | LBS_OWNERDRAWVARIABLE))
        return;
    // The border is measured without scroll bars, since what counts is the height left for rows.
    // With borders of 2 together, cy = 100 and rows of 13, the room is 98 and the remainder 7, so
    // cy becomes 93. A window with room for one row or less keeps its height.
    RECT border{0, 0, 0, 0};
    AdjustWindowRectEx(&border, style() & ~(WS_VSCROLL | WS_HSCROLL), FALSE,
                       DWORD(GetWindowLongW(window, GWL_EXSTYLE)));
    const int room = place.cy - height(border);
    if (room > rowHeight)
        place.cy -= room % rowHeight;
}

void ListBox::reveal(int row) {
    if (row >= 0 && down.reveal(row, row))
        redraw();
}

// ---- painting -------------------------------------------------------------------------------------------

void ListBox::paint(HDC context) {
    const RECT area = client();
    RECT rest = area;
    // The parent may set the text colour in the context here and choose the brush; paintRow reads
    // that colour back for rows that aren't selected.
    const HBRUSH ground = parentColours(context, WM_CTLCOLORLISTBOX);
    for (int row = down.position(); row < items.count() && rest.top < area.bottom; ++row) {
        const RECT place{area.left, rest.top, area.right, rest.top + heightOf(row)};
        FillRect(context, &place, ground);
        paintRow(context, row, place);
        rest.top = place.bottom;
    }
    FillRect(context, &rest, ground);
}

void ListBox::paintRow(HDC context, int row, const RECT& place) {
    // Colours set for this row, here or by the owner, mustn't carry over to the next one.
    const SavedContext saved(context);
    // While no row has the focus (-1), the first one shows it, which is also the row that Space
    // acts on.
    const bool selected = selection.rows.contains(row),
               atFocus = focused() && row == std::max(selection.focus, 0);
    // A drop-down list shows its selection in the focused colours even when the focus is in
    // another window.
    const bool active = host || focused();
    if (ownerDrawn()) {
        DRAWITEMSTRUCT item{};
        item.CtlType = controlType();
        item.CtlID = UINT(GetDlgCtrlID(face()));
        item.itemID = UINT(row);
        item.itemAction = ODA_DRAWENTIRE;
        item.itemState =
            (selected ? ODS_SELECTED : 0) | (atFocus ? ODS_FOCUS : 0) | (enabled() ? 0 : ODS_DISABLED);
        item.hwndItem = face();
        item.hDC = context;
        item.rcItem = place;
        item.itemData = UINT_PTR(items[row].data);
        // The owner finds the highlight colours already in the context. The background is left to
        // it, apart from the ordinary one that paint has filled in.
        if (selected) {
            SetTextColor(context, GetSysColor(COLOR_HIGHLIGHTTEXT));
            SetBkColor(context, GetSysColor(COLOR_HIGHLIGHT));
        }
        tellOwner(WM_DRAWITEM, reinterpret_cast<LPARAM>(&item));
        return;
    }
    const ItemColours plain{GetTextColor(context), CLR_INVALID};
    const ItemColours colours = itemColours(!selected ? Highlight::Off
                                            : active  ? Highlight::Focused
                                                      : Highlight::Unfocused,
                                            enabled(), plain);
    // Without a colour of its own the row keeps the background from paint, which may be the
    // parent's brush.
    if (colours.ground != CLR_INVALID)
        fill(context, place, colours.ground);
    SetTextColor(context, colours.text);
    drawText(context, items[row].text, inflated(place, -4, 0),
             DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS | DT_EXPANDTABS);
    if (atFocus)
        DrawFocusRect(context, &place);
}

int ListBox::measure(int row) const {
    // The height of a line of text is the answer for ordinary lists and the proposal for
    // owner-drawn ones: an owner that leaves itemHeight alone gets it.
    const int usual = lineHeight(Measure(window, font())) + 2;
    if (!ownerDrawn())
        return usual;
    MEASUREITEMSTRUCT item{};
    item.CtlType = controlType();
    item.CtlID = UINT(GetDlgCtrlID(face()));
    item.itemID = UINT(row);
    item.itemWidth = UINT(width(client()));
    item.itemHeight = UINT(usual);
    // Row -1 asks for the height common to all rows, before there are any entries; there is no
    // data to pass then.
    item.itemData = items.has(row) ? UINT_PTR(items[row].data) : 0;
    tellOwner(WM_MEASUREITEM, reinterpret_cast<LPARAM>(&item));
    // An answer of 0 becomes 1 and one of 300 becomes 255, the same limits that LB_SETITEMHEIGHT
    // sets.
    return std::clamp(int(item.itemHeight), 1, 255);
}

// ---- entries and selection ------------------------------------------------------------------------------

int ListBox::insert(LPARAM given, int row, bool sorted) {
    ListItem item;
    if (hasTexts())
        item.text = given ? reinterpret_cast<LPCWSTR>(given) : u"";
    else
        item.data = given;
    // Stays empty for lists with texts, which makes insertSorted collate these. Without texts the
    // owner has to compare, and it gets -1 for both rows: the entries are known by their data
    // alone.
    ListItems::Order order;
    if (!hasTexts())
        order = [this](const ListItem& one, const ListItem& other) {
            COMPAREITEMSTRUCT both{
                controlType(), UINT(GetDlgCtrlID(face())), face(), UINT(-1), UINT_PTR(one.data),
                UINT(-1),      UINT_PTR(other.data),       0};
            return int(tellOwner(WM_COMPAREITEM, reinterpret_cast<LPARAM>(&both)));
        };
    row = sorted ? items.insertSorted(std::move(item), order) : items.insert(std::move(item), row);
    // The selection holds row numbers of its own and has to follow before measure calls the owner
    // or anything is painted.
    selection.insertRow(row);
    // After the insertion, because measure takes the data from the entry, and before layout, which
    // needs the height.
    if (has(LBS_OWNERDRAWVARIABLE))
        items[row].height = measure(row);
    layout();
    redraw();
    return row;
}

bool ListBox::remove(int row) {
    if (!items.has(row))
        return false;
    // A copy, because WM_DELETEITEM is sent when the entry has already left the list and still has
    // to carry its data.
    const ListItem gone = items[row];
    items.remove(row);
    selection.deleteRow(row);
    // When the last row goes, the focus moves to the new last one, or to -1 in an empty list.
    selection.focus = std::min(selection.focus, items.count() - 1);
    layout();
    redraw();
    // Lists with texts tell the owner as well if the entry has data, so that it can free what the
    // data refers to.
    if (ownerDrawn() || gone.data) {
        DELETEITEMSTRUCT item{controlType(), UINT(GetDlgCtrlID(face())), UINT(row), face(),
                              UINT_PTR(gone.data)};
        tellOwner(WM_DELETEITEM, reinterpret_cast<LPARAM>(&item));
    }
    return true;
}

int ListBox::find(LPARAM given, int after, ListItems::Match match) const {
    if (hasTexts())
        return given ? items.find(reinterpret_cast<LPCWSTR>(given), after, match) : -1;
    // Here `given` is the data itself and has to be equal, whatever `match` says. The search
    // begins behind `after` and comes to that row last: with 5 entries and after = 3 the order is
    // 4, 0, 1, 2, 3.
    for (int i = 0; i < items.count(); ++i)
        if (const int row = (std::max(after, -1) + 1 + i) % items.count(); items[row].data == given)
            return row;
    return -1;
}

void ListBox::select(const Selection& now) {
    // An equal selection causes no scrolling or painting. The parent isn't told in this method;
    // that is left to the callers, so that changes made by LB_SETCURSEL stay silent.
    if (now == selection)
        return;
    selection = now;
    reveal(selection.focus);
    redraw();
}

void ListBox::setCurrent(int row) {
    // Starts out empty, so a row that doesn't exist, such as -1, clears the selection and the
    // focus.
    Selection now;
    if (items.has(row))
        now.click(row, false, false);
    select(now);
}

// ---- keyboard and mouse ---------------------------------------------------------------------------------

bool ListBox::key(UINT key) {
    Selection now = selection;
    // Space acts like a click with Ctrl on the focus row. While a name is being typed it belongs
    // to the name, so the key is refused here and its character reaches typeAhead through WM_CHAR.
    if (key == VK_SPACE) {
        if (!several() || !items.count() || typeAhead.typing())
            return false;
        now.click(std::max(selection.focus, 0), false, true);
    } else {
        // The rows form one column, so Left and Right do the same as Up and Down.
        const UINT upOrDown = key == VK_LEFT ? VK_UP : key == VK_RIGHT ? VK_DOWN : key;
        const auto to = rowByKey(upOrDown, selection.focus, items.count(), down.page());
        if (!to)
            return false;
        if (has(LBS_EXTENDEDSEL))
            now.move(*to, isDown(VK_SHIFT), isDown(VK_CONTROL));
        else
            now.move(*to, false, several(), several());
    }
    // Compares the rows alone: moving just the focus is stored and painted but isn't reported as a
    // change of selection.
    const bool changed = now.rows != selection.rows;
    select(now);
    if (changed)
        tell(LBN_SELCHANGE);
    return true;
}

void ListBox::press(POINT place, bool twice) {
    SetFocus(window);
    const int row = rowAt(place.y);
    if (row < 0)
        return;
    // The first click has already selected the row.
    if (twice)
        return tell(LBN_DBLCLK);
    // With the capture, moves and the release arrive from outside the window too. LBN_SELCHANGE
    // waits for that release, so a drag over many rows is reported once.
    dragging = true;
    SetCapture(window);
    Selection now = selection;
    if (has(LBS_EXTENDEDSEL))
        now.click(row, isDown(VK_SHIFT), isDown(VK_CONTROL));
    else
        now.click(row, false, several(), several());
    select(now);
}

void ListBox::drag(POINT place) {
    const int row = nearestRow(place.y);
    if (row < 0 || row == selection.focus)
        return;
    Selection now = selection;
    // In an extended selection, dragging acts like a click with Shift. With LBS_MULTIPLESEL
    // neither case applies, and select finds nothing changed.
    if (!several())
        now.click(row, false, false);
    else if (has(LBS_EXTENDEDSEL))
        now.click(row, true, isDown(VK_CONTROL));
    select(now);
}

// The list of a combo box has the mouse as long as it is open.
LRESULT ListBox::popupMouse(UINT message, POINT place) {
    const RECT area = client();
    const bool inside = PtInRect(&area, place);
    switch (message) {
    // The selection follows the mouse without a button while it is inside; once the button is down
    // it also follows outside, to the nearest row. The host isn't told until the release.
    case WM_MOUSEMOVE:
        if (inside || dragging)
            setCurrent(nearestRow(place.y));
        if (dragging)
            repeatOutside(place);
        return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        if (inside) {
            dragging = true;
            setCurrent(nearestRow(place.y));
            return 0;
        }
        // The press was outside the client area but may still be on the border or the scroll bar,
        // which belong to the window and mustn't close the list. Both checks after this need
        // screen coordinates.
        ClientToScreen(window, &place);
        RECT whole;
        GetWindowRect(window, &whole);
        if (!PtInRect(&whole, place))
            return host->dismissed(), 0;
        if (has(WS_VSCROLL)) {
            // The bar takes over the mouse while it is tracked. The flag keeps handle from sending
            // those messages to popupMouse or taking the lost capture for the end of the list.
            // Afterwards the capture is taken back, unless the list was closed in the meantime.
            barHasMouse = true;
            trackScrollBar(window, SB_VERT, place);
            barHasMouse = false;
            if (IsWindowVisible(window))
                SetCapture(window);
        }
        return 0;
    case WM_LBUTTONUP:
        dragging = false;
        repeatOutside({0, 0});
        // Goes by the row that is really under the mouse, not the nearest one: a release below the
        // last entry chooses nothing and leaves the list open.
        if (inside && rowAt(place.y) >= 0)
            host->chosen(rowAt(place.y));
        return 0;
    }
    return 0;
}

// ---- messages -------------------------------------------------------------------------------------------

LRESULT ListBox::handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const POINT place{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    if (host && !barHasMouse && IsWindowVisible(window)) {
        if (message >= WM_MOUSEMOVE && message <= WM_LBUTTONDBLCLK)
            return popupMouse(message, place);
        // Another window has taken the capture. A plain release has lParam 0, and taking the
        // capture again names this window; neither closes the list.
        if (message == WM_CAPTURECHANGED && lParam && reinterpret_cast<HWND>(lParam) != window) {
            Control::handle(message, wParam, lParam);
            return host->dismissed(), 0;
        }
    }
    switch (message) {
    case WM_CREATE: {
        const auto* description = reinterpret_cast<const CREATESTRUCTW*>(lParam);
        // The caller must pass null or a pointer that was a ListHost* when it became void*: the
        // cast back can't adjust a pointer to a derived class.
        host = static_cast<ListHost*>(description->lpCreateParams);
        hasBar = has(WS_VSCROLL);
        // Rows of differing height are measured one by one in insert, so 13 is just a starting
        // value there; in the other cases one question with row -1 settles the height of all.
        rowHeight = has(LBS_OWNERDRAWVARIABLE) && !host ? 13 : measure(-1);
        resizeTo(description->cx, description->cy);
        return 0;
    }
    case WM_SETFONT:
        // Uses the font from wParam, because Control::handle gets the message after this.
        // Owner-drawn lists keep the height their owner gave.
        if (!ownerDrawn())
            rowHeight = lineHeight(Measure(window, reinterpret_cast<HFONT>(wParam))) + 2;
        break;
    case WM_WINDOWPOSCHANGING:
        fitWholeRows(*reinterpret_cast<WINDOWPOS*>(lParam));
        break;
    // A click in a drop-down list mustn't activate it, which would take the activation from the
    // window with the combo box.
    case WM_MOUSEACTIVATE:
        if (host)
            return MA_NOACTIVATE;
        break;
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_DESTROY:
        // Empties the list while its window still exists, so that the owner gets WM_DELETEITEM for
        // the entries that call for it.
        SendMessageW(window, LB_RESETCONTENT, 0, 0);
        break;

    case WM_SETFOCUS:
    case WM_KILLFOCUS:
        Control::handle(message, wParam, lParam);
        tell(message == WM_SETFOCUS ? LBN_SETFOCUS : LBN_KILLFOCUS);
        return 0;
    case WM_KEYDOWN:
        if (key(UINT(wParam)))
            return 0;
        break;
    case WM_CHAR: {
        const auto matches = [&](int row, std::u16string_view start) {
            return beginsWith(items[row].text, start);
        };
        const int row = typeAhead.find(char16_t(wParam), selection.focus, items.count(), matches);
        // Typing on within a name that is already selected finds the same row again, which isn't
        // reported.
        if (row >= 0 && row != current()) {
            setCurrent(row);
            tell(LBN_SELCHANGE);
        }
        return 0;
    }

    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        return press(place, message == WM_LBUTTONDBLCLK), 0;
    case WM_MOUSEMOVE:
        if (dragging) {
            drag(place);
            repeatOutside(place);
        }
        return 0;
    case WM_LBUTTONUP:
        // Cleared before ReleaseCapture, which sends WM_CAPTURECHANGED back to this window. A
        // release without a press in this list reports nothing.
        if (std::exchange(dragging, false)) {
            ReleaseCapture();
            tell(LBN_SELCHANGE);
        }
        return 0;
    case WM_CAPTURECHANGED:
        dragging = false;
        break;
    case WM_MOUSEWHEEL:
        // With nothing to scroll, a list box passes the wheel on, but a drop-down list keeps it.
        if (down.last() == 0 && !host)
            break;
        if (down.wheel(wParam))
            redraw();
        return 0;
    case WM_VSCROLL:
        if (down.scroll(wParam))
            redraw();
        return 0;
    }
    return ask(message, wParam, lParam);
}

LRESULT ListBox::ask(UINT message, WPARAM wParam, LPARAM lParam) {
    const int row = int(wParam);
    switch (message) {
    case LB_ADDSTRING:
        return insert(lParam, -1, has(LBS_SORT));
    case LB_INSERTSTRING:
        // The given row counts even in a sorted list. Row -1 appends, as does a row equal to the
        // count; anything beyond is an error.
        return row > items.count() ? LB_ERR : insert(lParam, row, false);
    case LB_DELETESTRING:
        return remove(row) ? items.count() : LB_ERR;
    case LB_RESETCONTENT:
        // Goes from the end, so no remaining row changes its number; in an empty list remove(-1)
        // returns false and ends the loop.
        while (remove(items.count() - 1)) {
        }
        return LB_OKAY;
    case LB_GETCOUNT:
        return items.count();

    case LB_GETTEXT:
    case LB_GETTEXTLEN:
        if (!items.has(row))
            return LB_ERR;
        // Without texts the entry's data takes their place: the buffer receives one LPARAM, and
        // the length is its size in bytes.
        if (!hasTexts()) {
            if (message == LB_GETTEXT)
                *reinterpret_cast<LPARAM*>(lParam) = items[row].data;
            return sizeof(LPARAM);
        }
        // The closing null is copied but not counted, so the buffer needs room for one character
        // more than LB_GETTEXTLEN returns.
        if (message == LB_GETTEXT)
            std::copy_n(items[row].text.c_str(), items[row].text.size() + 1,
                        reinterpret_cast<LPWSTR>(lParam));
        return LRESULT(items[row].text.size());
    case LB_GETITEMDATA:
        return items.has(row) ? items[row].data : LB_ERR;
    case LB_SETITEMDATA:
        if (!items.has(row))
            return LB_ERR;
        items[row].data = lParam;
        redraw();
        return LB_OKAY;
    case LB_FINDSTRING:
        return find(lParam, row, ListItems::Match::Beginning);
    case LB_FINDSTRINGEXACT:
        return find(lParam, row, ListItems::Match::Whole);
    case LB_SELECTSTRING: {
        const int found = find(lParam, row, ListItems::Match::Beginning);
        if (found >= 0)
            setCurrent(found);
        return found;
    }

    case LB_GETCURSEL:
        return current();
    case LB_SETCURSEL:
        if (several() || (row >= 0 && !items.has(row)))
            return LB_ERR;
        setCurrent(row);
        // Row -1 clears the selection as asked and still answers LB_ERR.
        return row < 0 ? LB_ERR : row;
    case LB_GETSEL:
        return items.has(row) ? LRESULT(selection.rows.contains(row)) : LB_ERR;
    case LB_SETSEL: {
        // The row is in lParam here, and wParam says whether to select it; a negative row means
        // all of them. The focus moves only when a single row is selected.
        const int which = int(lParam);
        if (!several() || !items.count() || (which >= 0 && !items.has(which)))
            return LB_ERR;
        const RowRange range = which < 0 ? RowRange{0, items.count() - 1} : RowRange{which, which};
        wParam ? selection.rows.add(range) : selection.rows.remove(range);
        if (which >= 0 && wParam)
            selection.focus = which, reveal(which);
        redraw();
        return LB_OKAY;
    }
    case LB_GETTOPINDEX:
        return down.position();
    case LB_SETTOPINDEX:
        if (down.moveTo(row))
            redraw();
        return LB_OKAY;
    case LB_GETITEMRECT:
        if (!items.has(row))
            return LB_ERR;
        *reinterpret_cast<RECT*>(lParam) = placeOf(row);
        return LB_OKAY;
    case LB_ITEMFROMPOINT: {
        const POINT place{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
        const RECT area = client();
        // The low word is the nearest row, the high word 1 when the point is outside the client
        // area.
        return MAKELRESULT(std::max(nearestRow(place.y), 0), !PtInRect(&area, place));
    }
    case LB_GETITEMHEIGHT:
        return heightOf(row);
    case LB_SETITEMHEIGHT:
        if (lParam < 1 || lParam > 255)
            return LB_ERR;
        // Sets one row's height where rows differ, otherwise the height of all.
        if (has(LBS_OWNERDRAWVARIABLE) && items.has(row))
            items[row].height = int(lParam);
        else
            rowHeight = int(lParam);
        layout();
        redraw();
        return LB_OKAY;
    }
    return Control::handle(message, wParam, lParam);
}

} // namespace

LRESULT listBoxProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return controlProcedure<ListBox>(window, message, wParam, lParam);
}

} // namespace platform
