// A combo box is a frame around two other controls: the list and, with some styles, a text field. The list
// drops down, or with CBS_SIMPLE always stands below the field.
#include "platform/widgets/ComboBox.h"

#include "platform/core/Machine.h"
#include "platform/user/Drawing.h"
#include "platform/user/Input.h"
#include "platform/user/System.h"
#include "platform/user/TabOrder.h"
#include "platform/widgets/Classes.h"
#include "platform/widgets/Control.h"
#include "platform/widgets/Edit.h"
#include "platform/widgets/ListBox.h"
#include "platform/widgets/ListHost.h"
#include "platform/widgets/RowKeys.h"

#include <algorithm>
#include <utility>

namespace platform {

namespace {

// Leaves entries to the list and typed text to the edit field, and keeps the two in step. Window
// messages come to handle(), and what it does not finish goes on to ask(), which translates most
// CB_ messages into those of the list or the field. While the list is open its selection is only a
// proposal: `before` holds the valid one until close() accepts or restores it. With a closed list,
// pick() chooses at once. The child windows must exist before sizes, fonts or entries can be dealt
// with, so create() comes first.
constexpr int listId = 1000, editId = 1001, edgeSize = 2, padding = 1;
// 2 * (2 + 1) = 6, so a shown field of 15 makes a closed box of 21.
constexpr int frameHeight = 2 * (edgeSize + padding); // around the field
constexpr int usualPage = 9;                          // rows that Page Up and Down count with

// The list that drops down reports through ListHost. That base is private, so the conversion to it
// is made inside the class, in create().
class ComboBox : public Control, private ListHost {
public:
    using Control::Control;
    LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    HWND combo() const override { return window; }
    // Passing the row marks this as a click, which close() reports as a change even if the row was
    // chosen before.
    void chosen(int row) override { close(true, row); }
    void dismissed() override { close(false, -1); }

    // CBS_SIMPLE (1) and CBS_DROPDOWN (2) are the two bits of CBS_DROPDOWNLIST (3), so the kind
    // must be compared under that mask. A test of single bits would take a drop-down list for a
    // simple box.
    bool editable() const { return (style() & CBS_DROPDOWNLIST) != CBS_DROPDOWNLIST; }
    bool simple() const { return (style() & CBS_DROPDOWNLIST) == CBS_SIMPLE; }
    bool ownerDrawn() const { return style() & (CBS_OWNERDRAWFIXED | CBS_OWNERDRAWVARIABLE); }
    bool hasFocus() const { return focused() || (edit && GetFocus() == edit); }
    LRESULT ofList(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
        return SendMessageW(list, message, wParam, lParam);
    }
    // In an open list keys move the selection before anything is accepted, so the answer then
    // comes from `before`.
    int current() const { return open ? before : int(ofList(LB_GETCURSEL)); }
    std::u16string entry(int row) const;

    void create();
    void layout() override;
    int shownFieldHeight() const;
    RECT closedArea() const;
    RECT buttonArea() const;
    RECT fieldArea() const;
    void paint(HDC context) override;
    void paintEntry(HDC context, const RECT& area);

    void drop();
    void close(bool accept, int clicked);
    void leave();
    void pick(int row);
    void show(int row);
    void findTyped();
    void followTyping();
    void followSimpleList();
    bool key(UINT key);
    LRESULT wantedKey(LPARAM message) const;
    static LRESULT editMessage(void* combo, HWND, UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT ask(UINT message, WPARAM wParam, LPARAM lParam);

    HWND list = nullptr;
    HWND edit = nullptr;
    // Puts editMessage() in front of the edit field's own procedure, which next() calls.
    ProcedureLayer editLayer;
    // Without the frame. shownFieldHeight() may use more than this.
    int fieldHeight = 15;
    int listHeight = 0; // as the last size asked for it
    // A lower limit: at 0 the list is as wide as the box.
    int listWidth = 0;
    int before = -1; // the selection when the list opened; none after typing
    int marked = -1; // where keys have moved it since then
    bool open = false;
    // Set while the box itself writes into the field, so that the EN_CHANGE this causes is not
    // taken for typing.
    bool settingText = false;
    bool extendedKeys = false; // Down opens the list, where it would choose the next entry
};

// ---- parts ----------------------------------------------------------------------------------------------

void ComboBox::create() {
    // LBS_NOTIFY makes the list send LBN_SELCHANGE, on which followSimpleList() depends.
    DWORD kind = WS_BORDER | WS_VSCROLL | WS_CLIPSIBLINGS | LBS_NOTIFY;
    // The same wishes have different bits in the two controls, so they are translated one by one.
    static constexpr std::pair<DWORD, DWORD> same[] = {{CBS_SORT, LBS_SORT},
                                                       {CBS_HASSTRINGS, LBS_HASSTRINGS},
                                                       {CBS_OWNERDRAWFIXED, LBS_OWNERDRAWFIXED},
                                                       {CBS_OWNERDRAWVARIABLE, LBS_OWNERDRAWVARIABLE},
                                                       {CBS_NOINTEGRALHEIGHT, LBS_NOINTEGRALHEIGHT},
                                                       {CBS_DISABLENOSCROLL, LBS_DISABLENOSCROLL}};
    for (const auto& [mine, its] : same)
        kind |= has(mine) ? its : 0;
    // The list of a simple box is a child within its area. The other is a popup, which may reach
    // beyond the parent's edges and, with WS_EX_NOACTIVATE, takes no activation from the program's
    // window. It gets its host as the creation parameter.
    if (simple())
        list = CreateWindowExW(0, WC_LISTBOXW, nullptr, WS_CHILD | WS_VISIBLE | LBS_NOINTEGRALHEIGHT | kind,
                               0, 0, 100, 100, window, reinterpret_cast<HMENU>(listId), nullptr, nullptr);
    else
        list = CreateWindowExW(WS_EX_TOOLWINDOW | WS_EX_TOPMOST | WS_EX_NOACTIVATE, comboListClass, nullptr,
                               WS_POPUP | kind, 0, 0, 100, 100, window, nullptr, nullptr,
                               static_cast<ListHost*>(this));
    if (editable()) {
        // ES_NOHIDESEL keeps the selection visible without the focus, so the box has to clear it
        // when the keyboard leaves. The size stays 0 until layout() runs.
        edit = CreateWindowExW(0, WC_EDITW, nullptr, WS_CHILD | WS_VISIBLE | ES_AUTOHSCROLL | ES_NOHIDESEL, 0,
                               0, 0, 0, window, reinterpret_cast<HMENU>(editId), nullptr, nullptr);
        editLayer.enter(edit, editMessage, this);
    }
    fieldHeight = ownerDrawn() ? int(ofList(LB_GETITEMHEIGHT)) : lineHeight(Measure(window, font())) + 2;
}

// A program that sets a height means a usual screen. On a finer one the text needs more.
int ComboBox::shownFieldHeight() const {
    const int needed = lineHeight(Measure(window, font())) + 2;
    // If the screen doubles sizes and the text needs 28, a height of 15 becomes max(15, min(30,
    // 28)) = 28. If the text needs 40 it becomes 30, no more than the scaled height. Where nothing
    // is scaled, 15 stays 15.
    return std::max(fieldHeight, std::min(onThisScreen(fieldHeight), needed));
}

// All but the list.
RECT ComboBox::closedArea() const {
    RECT area = client();
    // The client area of a simple box also includes its list, so the field's height sets the limit
    // here.
    area.bottom = std::min<LONG>(area.bottom, shownFieldHeight() + frameHeight);
    return area;
}

RECT ComboBox::buttonArea() const {
    RECT area = inflated(closedArea(), -edgeSize, -edgeSize);
    // A simple box gets a button of width 0 at the right edge, so that fieldArea() can end at its
    // left side in either case. In a very narrow box the button stops at the left edge.
    area.left = std::max(area.left, LONG(area.right - (simple() ? 0 : GetSystemMetrics(SM_CXVSCROLL))));
    return area;
}

RECT ComboBox::fieldArea() const {
    RECT area = inflated(closedArea(), -edgeSize - padding, -edgeSize - padding);
    area.right = buttonArea().left;
    return area;
}

void ComboBox::layout() {
    const RECT field = fieldArea();
    if (edit)
        MoveWindow(edit, field.left, field.top, width(field), height(field), TRUE);
    if (const int top = closedArea().bottom - 1; simple()) // the two frames share a line
        MoveWindow(list, 0, top, width(client()), height(client()) - top, TRUE);
}

std::u16string ComboBox::entry(int row) const {
    // Owner-drawn entries without CBS_HASSTRINGS are bare values, and LB_GETTEXT would deliver
    // such a value instead of characters. They count as empty, as does row -1.
    const bool texts = !ownerDrawn() || has(CBS_HASSTRINGS);
    const LRESULT length = row < 0 || !texts ? 0 : ofList(LB_GETTEXTLEN, WPARAM(row));
    if (length <= 0)
        return {};
    std::u16string text(size_t(length), u'\0');
    // The list also writes a terminating null, which falls on the string's own terminator just
    // behind `length` units.
    ofList(LB_GETTEXT, WPARAM(row), reinterpret_cast<LPARAM>(text.data()));
    return text;
}

// ---- painting -------------------------------------------------------------------------------------------

void ComboBox::paint(HDC context) {
    RECT area = closedArea();
    // The parent may also set the text colour in the context, which paintEntry() reads back. A
    // disabled box asks as a static control would.
    const HBRUSH ground = parentColours(context, enabled() ? WM_CTLCOLOREDIT : WM_CTLCOLORSTATIC);
    FillRect(context, &area, ground);
    frame(context, area, GetSysColor(COLOR_3DSHADOW));
    if (simple())
        return;
    RECT button = buttonArea();
    DrawFrameControl(context, &button, DFC_SCROLL,
                     DFCS_SCROLLCOMBOBOX | DFCS_TRANSPARENT | (enabled() ? 0 : DFCS_INACTIVE) |
                         (open    ? DFCS_PUSHED
                          : hot() ? DFCS_HOT
                                  : 0));
    if (!edit)
        paintEntry(context, fieldArea());
}

// The closed field of a list without an edit looks as the entry does in the list.
void ComboBox::paintEntry(HDC context, const RECT& area) {
    const int row = current();
    // While the list is open the highlight belongs there and not in the closed field.
    const bool marked = hasFocus() && !open;
    if (ownerDrawn()) {
        const SavedContext saved(context);
        // The program draws here itself, so the clip keeps it off the frame and the button.
        IntersectClipRect(context, area.left, area.top, area.right, area.bottom);
        // Without a selection the owner is still asked, with row -1 and data 0, and can draw an
        // empty field.
        drawByOwner(context, ODT_COMBOBOX, area,
                    ODS_COMBOBOXEDIT | (marked ? ODS_SELECTED | ODS_FOCUS : 0) |
                        (enabled() ? 0 : ODS_DISABLED),
                    row, row < 0 ? 0 : UINT_PTR(ofList(LB_GETITEMDATA, WPARAM(row))));
        return;
    }
    const ItemColours colours = itemColours(marked ? Highlight::Focused : Highlight::Off, enabled(),
                                            {GetTextColor(context), CLR_INVALID});
    if (marked)
        fill(context, area, colours.ground);
    SetTextColor(context, colours.text);
    drawText(context, entry(row), inflated(area, -3, 0),
             DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    if (marked)
        DrawFocusRect(context, &area);
}

// ---- opening, choosing, closing -------------------------------------------------------------------------

void ComboBox::drop() {
    if (open || simple())
        return;
    // The program's handler may also disable or destroy the box, hence the test after it.
    // Selection, heights and count are read later for the same reason.
    command(CBN_DROPDOWN); // may fill the list
    if (!IsWindow(window) || !enabled())
        return;
    // Taken before findTyped() moves the selection. If typed text matches row 4, `before` stays
    // -1: cancelling goes back to no selection, and accepting row 4 counts as a change.
    before = marked = int(ofList(LB_GETCURSEL));
    if (edit && before < 0)
        findTyped();

    RECT place;
    GetWindowRect(window, &place);
    const int rowHeight = std::max(1, int(ofList(LB_GETITEMHEIGHT))), count = int(ofList(LB_GETCOUNT));
    // At least five rows, even if the program asked for less. With a listHeight of 120, a box of
    // 21 and rows of 16 this is max(99, 82) = 99.
    int room = std::max(listHeight - height(place), 5 * rowHeight + 2);
    if (!has(CBS_NOINTEGRALHEIGHT)) {
        int needed = 0;
        // Stops as soon as the room is used up, so a long list is not measured to its end. With
        // rows of 16 and room for 99, three rows shrink the list to 48 + 2 = 50, while twenty
        // leave it at 99. An empty list gets the height of one row.
        for (int row = 0; row < count && needed < room; ++row)
            needed += int(ofList(LB_GETITEMHEIGHT, WPARAM(row)));
        room = std::min(room, std::max(needed, rowHeight) + 2);
    }
    // Below, or above where there is more place.
    const RECT& work = machine().workArea;
    // In a work area from 0 to 1000, a box from 900 to 921 with a list of 99 would end at 1020.
    // There is more place above, so the list begins at 801. If neither side is high enough, the
    // larger one is taken and the list is cut to fit.
    const bool above = place.bottom + room > work.bottom && place.top - work.top > work.bottom - place.bottom;
    room = std::min<int>(room, above ? place.top - work.top : work.bottom - place.bottom);
    SetWindowPos(list, HWND_TOPMOST, place.left, above ? place.top - room : place.bottom,
                 std::max(listWidth, width(place)), room, SWP_NOACTIVATE);
    open = true;
    // Leaves two rows visible above the selection: row 10 puts row 8 on top, row 1 puts row 0
    // there.
    if (const LRESULT row = ofList(LB_GETCURSEL); row >= 0)
        ofList(LB_SETTOPINDEX, WPARAM(std::max<LRESULT>(row - 2, 0)));
    // Shown without activation, so the keyboard stays with the box. The capture then brings the
    // list mouse messages from outside its own area too.
    ShowWindow(list, SW_SHOWNA);
    SetCapture(list);
    redraw();
}

void ComboBox::close(bool accept, int clicked) {
    if (!open)
        return;
    const int row = clicked >= 0 ? clicked : int(ofList(LB_GETCURSEL));
    // If row 2 was valid and keys have moved to 5, accepting reports a change. Accepting 2 again
    // by a key reports none, but a click on it does.
    const bool changed = accept && row >= 0 && (clicked >= 0 || row != before);
    // A nested close() now also returns at once.
    open = false; // from now on the list's selection is ours
    ofList(LB_SETCURSEL, WPARAM(accept ? row : before));
    ShowWindow(list, SW_HIDE);
    if (GetCapture() == list)
        ReleaseCapture();
    redraw();
    if (accept && row >= 0) // otherwise the text was typed, and stays
        show(row);
    // The notifications come last, so a handler finds the list hidden and the new entry already
    // current.
    command(accept ? CBN_SELENDOK : CBN_SELENDCANCEL);
    command(CBN_CLOSEUP);
    if (changed)
        command(CBN_SELCHANGE);
}

// The keyboard leaves the box. The Tab key chooses the entry that was marked by keys, but none that the
// pointer only passed on its way. A click elsewhere chooses nothing.
void ComboBox::leave() { close(isDown(VK_TAB) && marked != before && marked == ofList(LB_GETCURSEL), -1); }

// By a key while the list is closed.
void ComboBox::pick(int row) {
    // Callers may step past either end: the wheel asks for -1 above the first entry and for the
    // count below the last.
    if (row < 0 || row >= ofList(LB_GETCOUNT) || row == current())
        return;
    ofList(LB_SETCURSEL, WPARAM(row));
    show(row);
    // A selection set by message makes the list send no notification, so the box reports it.
    command(CBN_SELENDOK);
    command(CBN_SELCHANGE);
}

void ComboBox::show(int row) {
    redraw();
    if (!edit)
        return;
    // SetWindowTextW sends EN_CHANGE before it returns. Without the flag followTyping() would
    // remove the selection that has just been made. Row -1 has an empty entry and so clears the
    // field.
    settingText = true;
    SetWindowTextW(edit, entry(row).c_str());
    settingText = false;
    // Without the focus the text is not selected, since ES_NOHIDESEL would leave the mark visible.
    if (GetFocus() == edit)
        SendMessageW(edit, EM_SETSEL, 0, -1);
}

void ComboBox::findTyped() {
    const std::u16string typed = text();
    // Searches from the first row for an entry that begins with the text, and selects it. Without
    // a match the selection stays as it was.
    if (!typed.empty())
        ofList(LB_SELECTSTRING, WPARAM(-1), reinterpret_cast<LPARAM>(typed.c_str()));
}

// What is typed is no entry of the list. An open one shows the first that begins with it.
void ComboBox::followTyping() {
    // With -1 here, any row that is accepted later counts as a change.
    before = -1;
    ofList(LB_SETCURSEL, WPARAM(-1));
    const std::u16string typed = text();
    if (!open || typed.empty())
        return;
    // The match is scrolled to but not selected. If Enter follows directly, close() finds row -1
    // and leaves the typed text alone.
    if (const LRESULT row = ofList(LB_FINDSTRING, WPARAM(-1), reinterpret_cast<LPARAM>(typed.c_str()));
        row >= 0)
        ofList(LB_SETTOPINDEX, WPARAM(row));
}

// A click has chosen an entry. The keyboard stays with the field.
void ComboBox::followSimpleList() {
    // A simple box has an edit field by editable(), so `edit` is set here. Its list never counts
    // as open, as drop() turns it away, so current() below asks the list.
    SetFocus(edit);
    show(current());
    command(CBN_SELENDOK);
    command(CBN_SELCHANGE);
}

// Returns whether the key was used. If not, the caller passes it on, so that the edit field can
// move its caret or take the character.
bool ComboBox::key(UINT key) {
    const int row = int(ofList(LB_GETCURSEL)), count = int(ofList(LB_GETCOUNT));
    const bool alt = isDown(VK_MENU);
    if (key == VK_F4 || (alt && (key == VK_DOWN || key == VK_UP)))
        return open ? close(true, -1) : drop(), true;
    if (extendedKeys && !open && key == VK_DOWN)
        return drop(), true;
    if (open && (key == VK_RETURN || key == VK_ESCAPE))
        return close(key == VK_RETURN, -1), true;
    const auto to = rowByKey(key, row, count, usualPage);
    if (!to || (edit && (key == VK_HOME || key == VK_END))) // those move within the text
        return false;
    // In an open list the key only moves the proposal, and `marked` remembers it for leave(). In a
    // closed one it chooses and notifies at once.
    if (open)
        ofList(LB_SETCURSEL, WPARAM(marked = *to));
    else
        pick(*to);
    return true;
}

// While the list is open, Enter and Escape are for it and not for the dialog.
LRESULT ComboBox::wantedKey(LPARAM message) const {
    // The pointer is null when a dialog asks in general and not about one message.
    const auto* asked = reinterpret_cast<const MSG*>(message);
    const bool wanted = open && asked && asked->message == WM_KEYDOWN &&
                        (asked->wParam == VK_RETURN || asked->wParam == VK_ESCAPE);
    return wanted ? DLGC_WANTMESSAGE : 0;
}

// The edit field passes on the messages that concern the list.
LRESULT ComboBox::editMessage(void* object, HWND, UINT message, WPARAM wParam, LPARAM lParam) {
    auto& combo = *static_cast<ComboBox*>(object);
    switch (message) {
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN:
        if (combo.key(UINT(wParam)))
            return 0;
        break;
    case WM_CHAR:
        // Enter and Escape are 13 and 27 both as keys and as characters. Their work is done at
        // WM_KEYDOWN, so the characters are dropped.
        if (wParam == VK_RETURN || wParam == VK_ESCAPE)
            return 0;
        break;
    case WM_LBUTTONDOWN:
        if (GetFocus() == combo.edit)
            break;
        // WM_SETFOCUS of the box hands the focus back to the field and selects its text. The click
        // is not passed on, as it would set the caret and undo that.
        return SetFocus(combo.window), 0; // the first click selects the whole text
    case WM_MOUSEWHEEL:
        return SendMessageW(combo.window, message, wParam, lParam);
    case WM_GETDLGCODE:
        return combo.editLayer.next(message, wParam, lParam) | combo.wantedKey(lParam);
    }
    return combo.editLayer.next(message, wParam, lParam);
}

// ---- messages -------------------------------------------------------------------------------------------

LRESULT ComboBox::handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_NCCREATE: // bars that a template asks for are the list's
        SetWindowLongW(window, GWL_STYLE, LONG(style() & ~(WS_VSCROLL | WS_HSCROLL)));
        break;
    case WM_CREATE: {
        const auto* description = reinterpret_cast<const CREATESTRUCTW*>(lParam);
        create();
        // Kept here as well, because WM_WINDOWPOSCHANGING does not record a height that equals the
        // closed one.
        listHeight = description->cy;
        resizeTo(description->cx, description->cy);
        return 0;
    }
    case WM_DESTROY:
        // Cleared first, so that a close() during the destruction does nothing.
        open = false;
        DestroyWindow(list);
        break;
    case WM_WINDOWPOSCHANGING: {
        auto& place = *reinterpret_cast<WINDOWPOS*>(lParam);
        if (!(place.flags & SWP_NOSIZE) && !simple()) {
            const int closed = shownFieldHeight() + frameHeight;
            // With a closed height of 21, a request for 120 stores 120 for the list and makes the
            // window 21 high. If the caller then sets the 21 it has read, the stored 120 survives.
            if (place.cy != closed) // callers read this height and set it again
                listHeight = place.cy;
            place.cy = closed;
        }
        break;
    }
    case WM_SETFONT: {
        ofList(message, wParam, lParam);
        if (edit)
            SendMessageW(edit, message, wParam, lParam);
        DefWindowProcW(window, message, wParam, lParam);
        // An owner-drawn field keeps its height, since the font says nothing about what the
        // program draws.
        if (!ownerDrawn())
            ask(CB_SETITEMHEIGHT, WPARAM(-1), lineHeight(Measure(window, font())) + 2);
        redraw();
        return 0;
    }
    case WM_ENABLE:
        if (edit)
            EnableWindow(edit, wParam != 0);
        // A list that drops down needs no disabling, as drop() refuses while the box is disabled.
        if (simple())
            EnableWindow(list, wParam != 0);
        break;
    case WM_SETTEXT:
        if (!edit)
            return CB_ERR;
        settingText = true;
        SetWindowTextW(edit, reinterpret_cast<LPCWSTR>(lParam));
        settingText = false;
        return TRUE;
    case WM_GETTEXTLENGTH:
        return edit ? GetWindowTextLengthW(edit) : LRESULT(entry(current()).size());
    case WM_GETTEXT:
        return edit ? GetWindowTextW(edit, reinterpret_cast<LPWSTR>(lParam), int(wParam))
                    : giveText(entry(current()), wParam, lParam);
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS | DLGC_WANTCHARS | wantedKey(lParam);
    case WM_CTLCOLOREDIT:
    case WM_CTLCOLORLISTBOX:
    case WM_CTLCOLORSTATIC:
        // The field and the list ask the box, their parent, for colours. Passing the question on
        // lets the program colour them like controls of its own.
        return SendMessageW(parent(), message, wParam, lParam);

    case WM_SETFOCUS:
        Control::handle(message, wParam, lParam);
        if (edit) { // which reports the focus
            SetFocus(edit);
            SendMessageW(edit, EM_SETSEL, 0, -1);
            return 0;
        }
        return command(CBN_SETFOCUS), 0;
    case WM_KILLFOCUS:
        Control::handle(message, wParam, lParam);
        // The focus has only moved from the box into its own field, so nobody has left.
        if (edit && reinterpret_cast<HWND>(wParam) == edit)
            return 0;
        leave();
        return command(CBN_KILLFOCUS), 0;
    case WM_COMMAND: // of the edit field, or of a list that is always open
        if (reinterpret_cast<HWND>(lParam) == list && HIWORD(wParam) == LBN_SELCHANGE)
            return followSimpleList(), 0;
        if (!edit || reinterpret_cast<HWND>(lParam) != edit)
            break;
        switch (HIWORD(wParam)) {
        case EN_SETFOCUS:
            redraw();
            return command(CBN_SETFOCUS), 0;
        case EN_KILLFOCUS:
            // Here it goes the other way, from the field to the box, which will hand it back.
            if (GetFocus() == window)
                return 0;
            leave();
            SendMessageW(edit, EM_SETSEL, 0, 0); // the field would go on showing its selection
            return command(CBN_KILLFOCUS), 0;
        case EN_CHANGE:
        case EN_UPDATE:
            if (settingText)
                return 0;
            if (HIWORD(wParam) == EN_CHANGE)
                followTyping();
            return command(HIWORD(wParam) == EN_CHANGE ? CBN_EDITCHANGE : CBN_EDITUPDATE), 0;
        }
        return 0;

    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        SetFocus(window);
        // Handlers of the focus messages may have moved the focus elsewhere; then the list stays
        // closed.
        if (hasFocus())
            drop();
        return 0;
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN:
        if (key(UINT(wParam)))
            return 0;
        break;
    case WM_CHAR: {
        // The list knows how to find what is typed.
        if (wParam < VK_SPACE)
            return 0;
        const int former = int(ofList(LB_GETCURSEL));
        ofList(message, wParam, lParam);
        const int found = int(ofList(LB_GETCURSEL));
        if (open) {
            marked = found;
        } else if (found != former) {
            // The list has already moved its selection, say from 2 to 5. It is put back to 2,
            // because pick() ignores a row that is already current and would notify nobody.
            ofList(LB_SETCURSEL, WPARAM(former));
            pick(found);
        }
        return 0;
    }
    case WM_MOUSEWHEEL:
        if (open)
            return ofList(message, wParam, lParam);
        if (!hasFocus())
            break;
        // The high word is signed: 120 goes to the previous entry, -120 to the next. One message
        // moves by one entry, however large its value.
        pick(current() + (int16_t(HIWORD(wParam)) > 0 ? -1 : 1));
        return 0;
    }
    return ask(message, wParam, lParam);
}

LRESULT ComboBox::ask(UINT message, WPARAM wParam, LPARAM lParam) {
    static constexpr std::pair<UINT, UINT> ofTheList[] = {
        {CB_ADDSTRING, LB_ADDSTRING},     {CB_INSERTSTRING, LB_INSERTSTRING},
        {CB_GETCOUNT, LB_GETCOUNT},       {CB_GETLBTEXT, LB_GETTEXT},
        {CB_GETLBTEXTLEN, LB_GETTEXTLEN}, {CB_FINDSTRING, LB_FINDSTRING},
        {CB_GETITEMDATA, LB_GETITEMDATA}, {CB_FINDSTRINGEXACT, LB_FINDSTRINGEXACT},
        {CB_GETTOPINDEX, LB_GETTOPINDEX}, {CB_SETTOPINDEX, LB_SETTOPINDEX},
    };
    for (const auto& [mine, its] : ofTheList)
        if (message == mine)
            return ofList(its, wParam, lParam);
    static constexpr std::pair<UINT, UINT> ofTheEdit[] = {
        {CB_GETEDITSEL, EM_GETSEL}, {CB_LIMITTEXT, EM_SETLIMITTEXT},
        {WM_CUT, WM_CUT},           {WM_COPY, WM_COPY},
        {WM_PASTE, WM_PASTE},       {WM_CLEAR, WM_CLEAR}};
    // Without a field, CB_LIMITTEXT still reports success and the others give 0.
    for (const auto& [mine, its] : ofTheEdit)
        if (message == mine)
            return edit ? SendMessageW(edit, its, wParam, lParam) : message == CB_LIMITTEXT;

    switch (message) {
    case CB_GETCURSEL:
        return current();
    case CB_SETCURSEL: {
        const LRESULT result = ofList(LB_SETCURSEL, wParam);
        // An open list takes this as its valid selection too, so a later cancel returns to it. The
        // program made the change itself, so no CBN_SELCHANGE follows.
        before = int(ofList(LB_GETCURSEL));
        show(before);
        return result;
    }
    case CB_DELETESTRING: {
        const int former = current();
        const LRESULT left = ofList(LB_DELETESTRING, wParam);
        if (former == int(wParam))
            redraw();
        return left;
    }
    case CB_RESETCONTENT:
        ofList(LB_RESETCONTENT);
        before = -1;
        show(-1);
        return CB_OKAY;
    case CB_SETITEMDATA: {
        const LRESULT result = ofList(LB_SETITEMDATA, wParam, lParam);
        redraw();
        return result;
    }
    case CB_SETEDITSEL:
        // The low word is the start and the high word the end, both signed: an end of 0xFFFF
        // arrives as -1 and means the end of the text.
        return edit ? SendMessageW(edit, EM_SETSEL, WPARAM(GET_X_LPARAM(lParam)), GET_Y_LPARAM(lParam)),
               TRUE : CB_ERR;

    case CB_SHOWDROPDOWN:
        // Closing by message cancels, so a selection moved by keys goes back to `before`.
        wParam ? drop() : close(false, -1);
        return TRUE;
    case CB_GETDROPPEDSTATE:
        return open;
    case CB_GETDROPPEDCONTROLRECT: {
        auto& place = *reinterpret_cast<RECT*>(lParam);
        GetWindowRect(window, &place);
        // listHeight counts from the top of the box, as in drop(), and the result is at least the
        // box itself.
        place.bottom = std::max(place.bottom, LONG(place.top + listHeight));
        return TRUE;
    }
    case CB_GETDROPPEDWIDTH:
        return std::max(listWidth, width(client()));
    case CB_SETDROPPEDWIDTH:
        listWidth = int(wParam);
        return ask(CB_GETDROPPEDWIDTH, 0, 0);
    case CB_GETITEMHEIGHT:
        // Index -1 means the closed field, others a row of the list.
        return int(wParam) < 0 ? fieldHeight : ofList(LB_GETITEMHEIGHT, wParam);
    case CB_SETITEMHEIGHT: {
        if (int(wParam) >= 0)
            return ofList(LB_SETITEMHEIGHT, wParam, lParam);
        if (lParam < 1 || lParam > 255)
            return CB_ERR;
        fieldHeight = int(lParam);
        // A simple box keeps its outer size and only divides it anew. Otherwise the window follows
        // the field, and since it asks for exactly the closed height, listHeight is not
        // overwritten.
        if (simple())
            layout();
        else
            resizeTo(width(client()), shownFieldHeight() + frameHeight);
        return CB_OKAY;
    }
    case CB_SETEXTENDEDUI:
        extendedKeys = wParam != 0;
        return CB_OKAY;
    case CB_GETCOMBOBOXINFO: {
        auto& info = *reinterpret_cast<COMBOBOXINFO*>(lParam);
        info.rcItem = fieldArea();
        info.rcButton = buttonArea();
        info.stateButton = open ? 8 : 0; // pressed
        info.hwndCombo = window;
        info.hwndItem = edit;
        info.hwndList = list;
        return TRUE;
    }
    }
    return Control::handle(message, wParam, lParam);
}

} // namespace

LRESULT comboBoxProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return controlProcedure<ComboBox>(window, message, wParam, lParam);
}

} // namespace platform

BOOL GetComboBoxInfo(HWND combo, COMBOBOXINFO* info) {
    // The handler writes through the pointer, so a null one is answered here with FALSE.
    return info && SendMessageW(combo, CB_GETCOMBOBOXINFO, 0, reinterpret_cast<LPARAM>(info)) != 0;
}
