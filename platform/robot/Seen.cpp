// Reading what windows show.
#include "platform/robot/Seen.h"
#include "platform/core/Text.h"
#include "platform/dialogs/Dialog.h"
#include "platform/gdi/Bitmap.h"
#include "platform/robot/Robot.h"
#include "platform/robot/Rows.h"
#include "platform/user/Input.h"
#include "platform/user/Paint.h"
#include "platform/user/ScrollBar.h"
#include "platform/user/Window.h"
#include "platform/user/WindowProperties.h"
#include "platform/user/WindowRecord.h"
#include "platform/widgets/Button.h"
#include "platform/widgets/Header.h"
#include "platform/widgets/ListView.h"
#include "platform/widgets/ToolBar.h"
#include "platform/widgets/ToolTips.h"

#include <cstdlib>
#include <filesystem>

namespace platform {
namespace {

// Every Spot made from client coordinates passes through here, so pointing at a destroyed window
// ends the process here instead of clicking at some stray place.
POINT toScreen(HWND window, POINT point) {
    if (!IsWindow(window))
        Robot::fail("there is no such window to point at");
    ClientToScreen(window, &point);
    return point;
}

// Halves are cut off: left 10 and right 31 give x = 20.
POINT middle(const RECT& rectangle) {
    return {(rectangle.left + rectangle.right) / 2, (rectangle.top + rectangle.bottom) / 2};
}

// All windows below this one, parents before their children.
std::vector<HWND> descendants(HWND window) {
    std::vector<HWND> found;
    // A lambda without captures, as the system expects a plain function pointer; the vector
    // travels through the LPARAM. TRUE keeps the enumeration going.
    const auto add = [](HWND child, LPARAM list) -> BOOL {
        reinterpret_cast<std::vector<HWND>*>(list)->push_back(child);
        return TRUE;
    };
    EnumChildWindows(window, add, reinterpret_cast<LPARAM>(&found));
    return found;
}

// Never returns null: a window without rows ends the process with its class name.
std::unique_ptr<Rows> needRows(HWND window) {
    auto rows = rowsOf(window);
    if (!rows)
        Robot::fail("a window of class " + toUtf8(Seen(window).className()) + " has no rows");
    return rows;
}

// Finds the first row with exactly this text, case included; of duplicates the later ones can't be
// reached by text. The texts passed on the way are collected so that the error can list what was
// there.
int findRow(Rows& rows, std::u16string_view text) {
    std::string others;
    for (int row = 0; row < rows.count(); ++row) {
        const std::u16string here = rows.text(row);
        if (here == text)
            return row;
        others += "\n  \"" + toUtf8(here) + "\"";
    }
    Robot::fail("no row is called \"" + toUtf8(text) + "\"; there are:" + others);
}

// Finds a part without a rectangle by hit testing pixel by pixel along the middle line of the
// label. With the label at 40 the scan starts at 42; a box from 20 to 35 sets `last` to 35,
// `first` goes down to 20, and the miss at 19 ends it. The Spot is then at x = 27.
Spot partOf(HWND window, std::u16string_view text, Rows::Part part) {
    const auto rows = needRows(window);
    const int row = findRow(*rows, text);
    // Must come before asking for the rectangle: scrolling moves the row, and a tree gives no
    // place for a hidden one.
    rows->bringIntoView(row);
    const RECT label = rows->rectangle(row);
    POINT point = middle(label);
    // From the label to the left, until it is found and left again.
    int first = -1, last = -1;
    for (point.x = label.left + 2; point.x >= 0; --point.x)
        if (rows->isAt(point, part)) {
            // `last` keeps the first hit, the right edge, while `first` follows the scan to the
            // left edge.
            last = last < 0 ? point.x : last;
            first = point.x;
        } else if (last >= 0) {
            break;
        }
    if (last < 0)
        Robot::fail("row \"" + toUtf8(text) + "\" has no such part");
    return Spot(window, POINT{(first + last) / 2, point.y});
}

} // namespace

// The middle of the whole window with its frame, in screen coordinates already. The failing
// GetWindowRect also serves as the check that the window exists.
Spot::Spot(HWND window) {
    RECT place{};
    if (!GetWindowRect(window, &place))
        Robot::fail("there is no such window to point at");
    point = middle(place);
}
Spot::Spot(HWND window, POINT inClient) : point(toScreen(window, inClient)) {}
Spot::Spot(HWND window, const RECT& inClient) : point(toScreen(window, middle(inClient))) {}

// Tries the direct children first, as GetDlgItem looks no deeper. Only then come the nested
// windows, such as the controls of a page inside a dialog, and the first with this id wins.
Seen Seen::item(int id) const {
    if (const HWND direct = GetDlgItem(window, id))
        return direct;
    for (const HWND child : descendants(window))
        if (GetDlgCtrlID(child) == id)
            return child;
    Robot::fail("there is no control " + std::to_string(id) + " in \"" + toUtf8(text()) + "\"");
}

// `index` counts from 0 among the children of this class. The order of the conditions matters,
// because `index` may only go down on a match: with 1 the first match lowers it to 0 and the
// second is returned.
Seen Seen::child(std::u16string_view className, int index) const {
    for (const HWND child : descendants(window))
        if (Seen(child).className() == className && index-- == 0)
            return child;
    Robot::fail("there is no " + toUtf8(className) + " in \"" + toUtf8(text()) + "\"");
}

std::u16string Seen::text() const { return windowText(window); }

std::u16string Seen::className() const {
    WCHAR buffer[256] = {};
    GetClassNameW(window, buffer, 256);
    return buffer;
}

bool Seen::exists() const { return IsWindow(window); }
bool Seen::visible() const { return IsWindowVisible(window); }
bool Seen::enabled() const { return IsWindowEnabled(window); }
// The third state of a three-state box, BST_INDETERMINATE, does not count as checked.
bool Seen::checked() const { return SendMessageW(window, BM_GETCHECK, 0, 0) == BST_CHECKED; }
// GetFocus knows the focus of the calling thread only, so a window of another thread is not
// reported as focused.
bool Seen::focused() const { return GetFocus() == window; }

RECT Seen::rectangle() const {
    RECT place{};
    GetWindowRect(window, &place);
    return place;
}

SIZE Seen::size() const {
    RECT client{};
    GetClientRect(window, &client);
    // A client area begins at 0, 0, so its right and bottom are width and height. For a window
    // that is gone both stay 0.
    return {client.right, client.bottom};
}

// `bar` is SB_HORZ or SB_VERT for the bars in a window's frame and SB_CTL when the window is a
// scroll bar itself. In the latter case its visibility tells whether it is shown, otherwise the
// style bit of the window. Where no information can be had, the numbers stay 0.
Seen::Scroll Seen::scroll(int bar) const {
    SCROLLINFO info{.cbSize = sizeof info, .fMask = SIF_ALL};
    GetScrollInfo(window, bar, &info);
    const auto record = findWindow(window);
    const bool shown =
        bar == SB_CTL ? visible() : record && (record->style & (bar == SB_HORZ ? WS_HSCROLL : WS_VSCROLL));
    return {info.nMin, info.nMax, int(info.nPage), info.nPos, shown};
}

// ---- painting ---------------------------------------------------------------------------------------------

RECT Seen::invalid() const {
    // The bounding rectangle of the invalid region, which may cover valid places between separate
    // pieces. A missing window gives an empty one.
    const auto record = findWindow(window);
    return record ? record->invalid.bounds() : RECT{};
}

int Seen::paints() const {
    const auto record = findWindow(window);
    return record ? record->paints : 0;
}

std::shared_ptr<Surface> Seen::picture() const { return windowPicture(window); }

// The picture begins at the corner of the window's frame, not at the client area, so the point
// goes through screen coordinates. With the window at 100, 50 and its client area at 104, 73,
// pixel 0, 0 is read at 4, 23. Without a picture the result is 0xFFFFFFFF, which is no RGB colour.
COLORREF Seen::pixel(int x, int y) const {
    const POINT point = toScreen(window, {x, y});
    const RECT frame = rectangle();
    const auto surface = picture();
    return surface ? surface->pixel(point.x - frame.left, point.y - frame.top) : 0xFFFFFFFF;
}

// ---- rows -------------------------------------------------------------------------------------------------

std::vector<std::u16string> Seen::rows() const {
    const auto list = needRows(window);
    std::vector<std::u16string> texts;
    for (int row = 0; row < list->count(); ++row)
        texts.push_back(list->text(row));
    return texts;
}

std::u16string Seen::cell(int row, int column) const { return needRows(window)->cell(row, column); }

std::vector<int> Seen::selection() const {
    const auto list = needRows(window);
    std::vector<int> selected;
    for (int row = 0; row < list->count(); ++row)
        if (list->selected(row))
            selected.push_back(row);
    return selected;
}

// The lowest selected row when there are several, as `selection` collects them in ascending order;
// -1 for none.
int Seen::selected() const {
    const std::vector<int> all = selection();
    return all.empty() ? -1 : all.front();
}

bool Seen::ticked(std::u16string_view row) const {
    const auto list = needRows(window);
    return list->ticked(findRow(*list, row));
}

// The reader is a temporary that lives until the search is done. The index then goes to the
// overload below, which makes a reader of its own.
Spot Seen::row(std::u16string_view text) const { return row(findRow(*needRows(window), text)); }
Spot Seen::row(int index) const { return cellAt(index, 0); }

Spot Seen::cellAt(int row, int column) const {
    const auto list = needRows(window);
    // The readers don't all check their row, and the one for trees indexes a vector with it, so
    // the range is tested before anything else.
    if (row < 0 || row >= list->count())
        Robot::fail("there is no row " + std::to_string(row));
    // Scrolls first and measures afterwards. The Spot is a fixed point on the screen, so it is out
    // of date once the list scrolls again.
    list->bringIntoView(row);
    return Spot(window, list->cellRectangle(row, column));
}

Spot Seen::box(std::u16string_view row) const { return partOf(window, row, Rows::Part::CheckBox); }
// Only the tree's reader knows expanders; with other lists this ends in the error of `partOf`.
Spot Seen::expander(std::u16string_view row) const { return partOf(window, row, Rows::Part::Expander); }

Spot Seen::divider(int column) const {
    const auto header = reinterpret_cast<HWND>(SendMessageW(window, LVM_GETHEADER, 0, 0));
    RECT place{};
    if (!header || !SendMessageW(header, HDM_GETITEMRECT, WPARAM(column), reinterpret_cast<LPARAM>(&place)))
        Robot::fail("there is no header of column " + std::to_string(column));
    // The last pixel inside the column, where a drag changes its width: a right edge of 120 gives
    // 119. The place is relative to the header, so the Spot is made with that window and not with
    // the list.
    return Spot(header, POINT{place.right - 1, (place.top + place.bottom) / 2});
}

Spot Seen::button(int command) const {
    RECT place{};
    // TB_GETRECT takes the command id, not the position of the button, and answers 0 when the bar
    // has no such button.
    if (!SendMessageW(window, TB_GETRECT, WPARAM(command), reinterpret_cast<LPARAM>(&place)))
        Robot::fail("there is no button " + std::to_string(command));
    return Spot(window, place);
}

// ---- beyond single windows --------------------------------------------------------------------------------

std::vector<Seen> Robot::windows() const {
    std::vector<Seen> found;
    for (const auto& window : desktop().children)
        if (window->style & WS_VISIBLE)
            found.emplace_back(window->handle);
    return found;
}

// Considers visible top-level windows only and needs the exact title; if several share it, the
// first in the order of `windows` is taken.
Seen Robot::window(std::u16string_view title) const {
    for (const Seen& window : windows())
        if (window.text() == title)
            return window;
    fail("there is no window \"" + toUtf8(title) + "\"");
}

Seen Robot::focus() const { return GetFocus(); }
Seen Robot::active() const { return GetActiveWindow(); }
Seen Robot::capture() const { return GetCapture(); }

int Robot::cursor() const {
    const auto shown = findIcon(GetCursor());
    return shown ? shown->resourceId : 0;
}

CaretState Robot::caret() const { return currentQueue().caret; }

// A tool tip window may exist while hidden, but `windows` lists visible ones only, so the text is
// empty when no tip is showing.
std::u16string Robot::tip() const {
    for (const Seen& window : windows())
        if (window.className() == TOOLTIPS_CLASSW)
            return window.text();
    return {};
}

std::vector<MSG> Robot::waiting(HWND window) const {
    // Other threads may post to this queue meanwhile, so it is read under the lock. The messages
    // are copied and stay in the queue.
    Change change;
    std::vector<MSG> found;
    for (const MSG& message : currentQueue().posted)
        if (!window || message.hwnd == window)
            found.push_back(message);
    return found;
}

std::shared_ptr<Surface> Robot::picture() const { return screenPicture(); }

void Robot::save(const Surface& picture, const std::string& name) {
    const char* const folder = std::getenv("LUMERIC_PICTURES");
    // Without the variable nothing is written and that is no error, so calls can stay in tests for
    // good. With it, a picture that can't be written ends the process.
    if (!folder)
        return;
    const std::string path = std::filesystem::path(folder) / (name + ".png");
    if (!savePng(picture, path))
        fail("the picture " + path + " can't be written");
}

} // namespace platform
