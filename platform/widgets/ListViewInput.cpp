// What the user's mouse and keyboard do to a list view.
#include "platform/user/Input.h"
#include "platform/user/Message.h"
#include "platform/user/TabOrder.h"
#include "platform/user/Timer.h"
#include "platform/widgets/ListViewWindow.h"
#include "platform/widgets/Press.h"
#include "platform/widgets/RowKeys.h"

#include <algorithm>

namespace platform {

// Turns mouse and keyboard into selection changes, ticked boxes, scrolling and notifications.
// press() finds what lies under the point, changes the selection, waits in followPress() for the
// end of the press and then reports a click or a drag. key() tells the parent first and returns
// false for keys it leaves to its caller. Selections are changed on a copy that goes through
// select(). The parent can run code of its own in a notification, so IsWindow() and rows.has() are
// asked again afterwards.
LRESULT ListView::tellClick(UINT code, POINT point, WPARAM keys) {
    const Hit at = hit(point);
    NMITEMACTIVATE record{};
    record.iItem = at.row;
    record.iSubItem = std::max(at.column, 0);
    record.ptAction = point;
    record.lParam = rows.has(at.row) ? rows[at.row].data : 0;
    record.uKeyFlags = (keys & MK_SHIFT ? 4 : 0) | (keys & MK_CONTROL ? 2 : 0);
    return notify(code, record);
}

// The whole press is followed here: selection and check box change at once, a click is reported when the
// button comes up.
void ListView::press(UINT message, WPARAM keys, POINT point) {
    const bool left = message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK;
    const bool twice = message == WM_LBUTTONDBLCLK || message == WM_RBUTTONDBLCLK;
    // A second press must stop the timer started by the first, or a double click would open the
    // label editor as well.
    KillTimer(window, editTimer);
    cellTip.withdraw();
    labelEditor.close(true);
    // Read before SetFocus(): a click that only brings the focus to the list must not start
    // editing.
    const bool hadFocus = focused();
    SetFocus(window);
    const Hit at = hit(point);
    const bool shift = keys & MK_SHIFT, control = keys & MK_CONTROL;
    const bool wasSelected = at.row >= 0 && rows.selection().rows.contains(at.row);
    const bool wasFocused = at.row >= 0 && rows.selection().focus == at.row;

    Selection wanted = rows.selection();
    if (at.row >= 0 && at.where == LVHT_ONITEMSTATEICON && left) { // LVHT_ABOVE has the same value
        toggleBox(at.row);
    } else if (at.row < 0) {
        if (!shift && !control)
            wanted.rows.clear();
        select(wanted);
    } else if (!wasSelected || (left && shift)) {
        // A plain press on a selected row changes nothing yet, so several rows can be dragged
        // together, and a right press keeps them for the menu.
        wanted.click(at.row, shift, control, several());
        select(wanted);
    }

    const PressEnd end = followPress(window, point, left ? WM_LBUTTONUP : WM_RBUTTONUP);
    // The messages handled while waiting may have destroyed the window, and members can't be used
    // then.
    if (!IsWindow(window))
        return;
    if (end == PressEnd::Dragged && at.row >= 0 && at.where != LVHT_ONITEMSTATEICON) {
        NMLISTVIEW record = about(at.row);
        // The point where the press began, not where the drag was noticed.
        record.ptAction = point;
        notify(left ? LVN_BEGINDRAG : LVN_BEGINRDRAG, record);
        return;
    }
    if (end == PressEnd::Lost)
        return;
    // A press on a selected row could have been the start of a drag. Only now it selects that row alone or,
    // with Ctrl, deselects it.
    if (wasSelected && left && !shift && at.where != LVHT_ONITEMSTATEICON && rows.has(at.row)) {
        wanted = rows.selection();
        wanted.click(at.row, false, control, several());
        select(wanted);
    }
    // A slow second click on the focused, selected row edits its label. The wait of one
    // double-click time lets a double click come first.
    if (left && has(LVS_EDITLABELS) && hadFocus && wasSelected && wasFocused && !twice && !shift &&
        !control && at.where == LVHT_ONITEMLABEL && at.column == 0)
        SetTimer(window, editTimer, machine().doubleClickTime, nullptr);
    const UINT code = left ? (twice ? NM_DBLCLK : NM_CLICK) : (twice ? NM_RDBLCLK : NM_RCLICK);
    const bool done = tellClick(code, point, keys) != 0;
    if (left && twice && at.row >= 0 && IsWindow(window))
        tellClick(LVN_ITEMACTIVATE, point, keys);
    if (!left && !done && IsWindow(window))
        askForMenu(point);
}

void ListView::offerTip(POINT point) {
    if (!report() || !(exStyle & (LVS_EX_INFOTIP | LVS_EX_LABELTIP)))
        return;
    const Hit at = hit(point);
    if (at.row >= 0 && at.column >= 0 && at.where != LVHT_ONITEMICON && isCutOff(at.row, at.column))
        cellTip.offer(cellPlace(at.row, at.column), textOf(at.row, at.column), point);
    else
        cellTip.withdraw();
}

bool ListView::key(UINT key) {
    cellTip.withdraw();
    NMLVKEYDOWN record{};
    record.wVKey = WORD(key);
    notify(LVN_KEYDOWN, record);
    // True, so that the caller doesn't go on with a window that is gone.
    if (!IsWindow(window))
        return true;

    const int at = rows.selection().focus;
    switch (key) {
    case VK_LEFT:
    case VK_RIGHT:
        if (!report())
            break;
        if (across.moveBy(key == VK_LEFT ? -rowHeight : rowHeight)) {
            // Moves the header along to the new scroll position.
            layout();
            redraw();
        }
        return true;
    case VK_SPACE:
        // While the user is typing to find a row, a space is left to that.
        if (!rows.has(at) || typeAhead.typing())
            return false;
        if (hasBoxes()) {
            toggleBox(at);
        } else {
            Selection wanted = rows.selection();
            wanted.click(at, false, isDown(VK_CONTROL), several());
            select(wanted);
        }
        return true;
    case VK_RETURN:
        notify(NM_RETURN);
        if (IsWindow(window) && rows.has(at)) {
            NMITEMACTIVATE activated{};
            activated.iItem = at;
            activated.lParam = rows[at].data;
            notify(LVN_ITEMACTIVATE, activated);
        }
        return true;
    }
    const auto to = tileByKey(key, at, rows.count(), down.page(), perLine);
    if (!to)
        return false;
    Selection wanted = rows.selection();
    wanted.move(*to, isDown(VK_SHIFT), isDown(VK_CONTROL), several());
    select(wanted);
    return true;
}

// ---- label editing --------------------------------------------------------------------------------------

HWND ListView::editLabel(int row) {
    labelEditor.close(true);
    if (!rows.has(row))
        return nullptr;
    SetFocus(window);
    // Must come before labelOf(), whose place depends on the scroll position.
    reveal(row);
    // Takes the row by value, because the closing handler keeps it after editLabel() has returned.
    const auto tell = [this, row](UINT code, LPWSTR text) {
        NMLVDISPINFOW record{};
        record.item.mask = LVIF_TEXT;
        record.item.iItem = row;
        record.item.lParam = rows[row].data;
        record.item.pszText = text;
        return notify(code, record);
    };
    const auto allowed = [&] { return !tell(LVN_BEGINLABELEDITW, nullptr); };
    return labelEditor.open(window, font(), labelOf(row), textOf(row, 0), allowed,
                            [this, row, tell](std::optional<std::u16string> text) {
                                redraw();
                                // No text means that the edit was cancelled. A new text is kept
                                // only if the parent answers with nonzero and the row is still
                                // there after that.
                                if (rows.has(row) && tell(LVN_ENDLABELEDITW, text ? text->data() : nullptr) &&
                                    text && rows.has(row))
                                    rows[row].cell(0).text = *text;
                            });
}

} // namespace platform
