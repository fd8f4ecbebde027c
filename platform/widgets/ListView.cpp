// The messages of the list view.
#include "platform/core/Text.h"
#include "platform/user/Input.h"
#include "platform/user/TabOrder.h"
#include "platform/user/Timer.h"
#include "platform/widgets/Classes.h"
#include "platform/widgets/Header.h"
#include "platform/widgets/ListViewWindow.h"

#include <algorithm>
#include <utility>

namespace platform {

namespace {

// Window messages arrive in handle(), which deals with input, focus, scrolling and lifetime itself
// and offers the LVM_ range to askRows, askColumns and askPlaces in turn. Texts, images and states
// live in `rows`, while headings, widths and column order live in the header child, so inserting
// or deleting a column has to change both. A change of state is first worked out by `rows` as a
// list of changes, which setStates or setStateOfAll then applies and reports. A notification runs
// code of the parent, which may remove rows, so an index has to be checked again before it is used
// afterwards.
constexpr UINT unticked = INDEXTOSTATEIMAGEMASK(1), ticked = INDEXTOSTATEIMAGEMASK(2);

} // namespace

// ---- rows -----------------------------------------------------------------------------------------------

LVITEMW ListView::askOwner(LVITEMW request) const {
    // The index isn't checked here, so the row must exist. The row's own lParam goes along, so
    // that the parent can tell which of its objects is meant.
    request.lParam = rows[request.iItem].data;
    NMLVDISPINFOW record{.item = request};
    // The parent answers by writing into the record, so the item is returned as it stands after
    // the call.
    notify(LVN_GETDISPINFOW, record);
    return record.item;
}

std::u16string ListView::textOf(int row, int column) const {
    if (!rows.has(row)) // the owner may remove rows while it is asked
        return {};
    if (const ListCell& cell = rows.cell(row, column); !cell.asked && !ownerData())
        return cell.text;
    // The parent may fill this buffer or point pszText at a string of its own. The answer is
    // therefore read through the returned pointer, and copied into the result before the buffer
    // goes.
    WCHAR text[260] = {};
    const LVITEMW answer = askOwner({.mask = LVIF_TEXT,
                                     .iItem = row,
                                     .iSubItem = column,
                                     .pszText = text,
                                     .cchTextMax = int(std::size(text))});
    return answer.pszText ? answer.pszText : u"";
}

int ListView::imageOf(int row, int column) const {
    // Unlike textOf this doesn't check the row, and with owner data askOwner indexes `rows`
    // directly; callers have to pass an existing row.
    if (const ListCell& cell = rows.cell(row, column); !cell.imageAsked && !ownerData())
        return cell.image;
    // iImage starts as -1, the value of a cell without an image, so a parent that leaves the field
    // alone gives no image.
    return askOwner({.mask = LVIF_IMAGE, .iItem = row, .iSubItem = column, .iImage = -1}).iImage;
}

void ListView::setCell(ListCell& cell, const LVITEMW& item) const {
    if (item.mask & LVIF_TEXT) {
        // LPSTR_TEXTCALLBACKW is a marker and not the address of a string, so it must be
        // recognised before pszText is read. A null pointer gives an empty text.
        cell.asked = item.pszText == LPSTR_TEXTCALLBACKW;
        cell.text = item.pszText && !cell.asked ? item.pszText : u"";
    }
    if (item.mask & LVIF_IMAGE) {
        cell.imageAsked = item.iImage == I_IMAGECALLBACK;
        // For a callback this stores the marker I_IMAGECALLBACK as well, but imageOf looks at
        // imageAsked first and doesn't hand it out.
        cell.image = item.iImage;
    }
}

int ListView::insert(const LVITEMW& item) {
    ListRow data;
    setCell(data.cell(0), item);
    if (item.mask & LVIF_PARAM)
        data.data = item.lParam;
    if (item.mask & LVIF_INDENT)
        data.indent = item.iIndent;
    // Each row of a list with boxes starts with state image 1, the empty box; 0 would mean no box
    // at all.
    data.marks = hasBoxes() ? unticked : 0;
    int place = item.iItem;
    // With a sorting style the requested index is ignored. The new row goes before the first one
    // that sorts after it: "b" among "a", "c" passes "a", stops at "c" and gets place 1. Equal
    // texts don't stop the search, so the newer row comes after the older. If both styles are set,
    // ascending wins.
    if (const DWORD sorting = style() & (LVS_SORTASCENDING | LVS_SORTDESCENDING)) {
        const int sign = sorting & LVS_SORTASCENDING ? 1 : -1;
        for (place = 0; place < rows.count(); ++place)
            if (sign * lstrcmpiW(rows.cell(place, 0).text.c_str(), data.cell(0).text.c_str()) > 0)
                break;
    }
    // The index used from here on is the one that `rows` returns, since a place beyond the end
    // means appending.
    const int row = rows.insert(place, std::move(data));
    layout();
    redraw();
    NMLISTVIEW record = about(row);
    if (!ownerData())
        notify(LVN_INSERTITEM, record);
    // States come after LVN_INSERTITEM, so the parent knows the row before it hears of its
    // selection. Its handler may already have removed the row, hence the second check.
    if (item.mask & LVIF_STATE && rows.has(row)) {
        // A zero stateMask counts as the bits of `state` themselves: state LVIS_SELECTED with mask
        // 0 selects the row.
        const UINT mask = item.stateMask ? item.stateMask : item.state;
        setStates(rows.changesFor(row, mask, item.state, several()));
    }
    return row;
}

bool ListView::set(const LVITEMW& item) {
    if (!rows.has(item.iItem))
        return false;
    // This reference is good only until setStates below, whose notifications may let the parent
    // insert or remove rows. Nothing may use `row` after that call.
    ListRow& row = rows[item.iItem];
    if (item.mask & (LVIF_TEXT | LVIF_IMAGE))
        setCell(row.cell(std::max(item.iSubItem, 0)), item);
    if (item.mask & LVIF_PARAM)
        row.data = item.lParam;
    if (item.mask & LVIF_INDENT)
        row.indent = item.iIndent;
    redrawRow(item.iItem);
    if (item.mask & LVIF_STATE)
        setStates(rows.changesFor(item.iItem, item.stateMask, item.state, several()));
    return true;
}

// The stored values are copied first, because imageOf and textOf may call the parent and `row`
// must not be used after that. If the row vanishes while the image is asked for, textOf still
// copes and gives an empty text.
bool ListView::get(LVITEMW& item) const {
    if (!rows.has(item.iItem))
        return false;
    const ListRow& row = rows[item.iItem];
    if (item.mask & LVIF_PARAM)
        item.lParam = row.data;
    if (item.mask & LVIF_INDENT)
        item.iIndent = row.indent;
    if (item.mask & LVIF_STATE)
        item.state = rows.state(item.iItem) & item.stateMask;
    if (item.mask & LVIF_IMAGE)
        item.iImage = imageOf(item.iItem, item.iSubItem);
    // lstrcpynW counts the terminator: with cchTextMax 4, "report" arrives as "rep".
    if (item.mask & LVIF_TEXT && item.pszText && item.cchTextMax > 0)
        lstrcpynW(item.pszText, textOf(item.iItem, item.iSubItem).c_str(), item.cchTextMax);
    return true;
}

NMLISTVIEW ListView::about(int row) const {
    NMLISTVIEW record{};
    record.iItem = row;
    // Notifications that concern no single row pass -1 and get lParam 0.
    record.lParam = rows.has(row) ? rows[row].data : 0;
    return record;
}

bool ListView::remove(int row) {
    if (!rows.has(row))
        return false;
    labelEditor.close(false);
    // The record is filled while the row is still there, since the parent usually needs lParam to
    // release what belongs to the row.
    NMLISTVIEW record = about(row);
    if (!ownerData())
        notify(LVN_DELETEITEM, record);
    // The handler of LVN_DELETEITEM may itself have shortened the list; without this check a row
    // that no longer exists would be removed.
    if (!rows.has(row))
        return false;
    rows.remove(row);
    layout();
    redraw();
    return true;
}

bool ListView::removeAll() {
    labelEditor.close(false);
    // A nonzero answer to LVN_DELETEALLITEMS means that the parent wants no LVN_DELETEITEM for the
    // single rows.
    NMLISTVIEW all = about(-1);
    if (!ownerData() &&
        !notify(LVN_DELETEALLITEMS, all)) // otherwise the parent doesn't want a notification for each
        for (int row = 0; row < rows.count(); ++row) {
            // The rows stay in place until all have been reported, so the parent can still ask
            // about them and the indexes don't shift during the loop.
            NMLISTVIEW record = about(row);
            notify(LVN_DELETEITEM, record);
        }
    rows.clear();
    layout();
    redraw();
    return true;
}

// ---- states ---------------------------------------------------------------------------------------------

// With owner data, neighbouring rows whose selection changes alike are reported in one notification.
void ListView::setStates(const std::vector<ListRows::Change>& changes) {
    // Two changes belong to one run only if nothing but LVIS_SELECTED changes, the rows are
    // neighbours, and the states before and after are equal. A change that also moves the focus
    // therefore stands alone.
    const auto endsRun = [](const ListRows::Change& one, const ListRows::Change& next) {
        return (one.before ^ one.after) != LVIS_SELECTED || next.row != one.row + 1 ||
               next.before != one.before || next.after != one.after;
    };
    for (auto first = changes.begin(); first != changes.end();) {
        // adjacent_find gives the last change of the run, or end() if the run reaches the end,
        // which min turns into the last element. Selecting rows 3, 4, 5 and 8 gives the run 3 to 5
        // and then 8 by itself. Without owner data each change is a run of one.
        const auto last = ownerData()
                              ? std::min(std::adjacent_find(first, changes.end(), endsRun), changes.end() - 1)
                              : first;
        // Rows ascend within a run, so if the last one exists, the others do too. The remaining
        // changes are dropped, as their indexes were worked out for the former rows.
        if (!rows.has(last->row))
            return; // a handler has taken rows away
        if (last == first)
            setState(*first);
        else
            setSelectionOfRun({first, last + 1});
        first = last + 1;
    }
}

void ListView::setState(const ListRows::Change& change) {
    NMLISTVIEW record = about(change.row);
    record.uNewState = change.after;
    record.uOldState = change.before;
    record.uChanged = LVIF_STATE;
    // A nonzero answer to LVN_ITEMCHANGING refuses the change, and then neither the row nor the
    // screen is touched.
    if (notify(LVN_ITEMCHANGING, record) || !rows.has(change.row))
        return;
    // The change is applied before LVN_ITEMCHANGED, so that a handler asking for the state or the
    // selection gets the new one.
    rows.apply(change);
    redrawRow(change.row);
    notify(LVN_ITEMCHANGED, record);
}

void ListView::setSelectionOfRun(std::span<const ListRows::Change> run) {
    // Here the parent isn't asked beforehand and can't refuse. The whole run is applied first, so
    // one notification describes a finished state.
    for (const ListRows::Change& change : run)
        rows.apply(change);
    redraw();
    // The states of the first change stand for the whole run, which holds because setStates only
    // joins changes with equal states. Both row numbers are inclusive.
    NMLVODSTATECHANGE record{{}, run.front().row, run.back().row, run.front().after, run.front().before};
    notify(LVN_ODSTATECHANGED, record);
}

// With owner data, the selection of all rows is reported as that of row -1.
void ListView::setStateOfAll(UINT mask, UINT state) {
    const std::vector<ListRows::Change> changes = rows.changesFor(-1, mask, state, several());
    if (!ownerData() || !(mask & LVIS_SELECTED) || changes.empty())
        return setStates(changes);
    // One notification replaces a walk over all rows. Only the bits in the mask are reported:
    // selecting everything gives new LVIS_SELECTED and old 0, deselecting gives the reverse.
    for (const ListRows::Change& change : changes)
        rows.apply(change);
    redraw();
    NMLISTVIEW record{
        .iItem = -1, .uNewState = state & mask, .uOldState = ~state & mask, .uChanged = LVIF_STATE};
    notify(LVN_ITEMCHANGED, record);
}

void ListView::select(const Selection& wanted) {
    // The changes are worked out against the present selection before anything moves. The anchor
    // is no state of a row and isn't among them, so it is set by itself. setStates comes last
    // because the parent's handlers run in it.
    const std::vector<ListRows::Change> changes = rows.changesTo(wanted);
    rows.setAnchor(wanted.anchor);
    reveal(wanted.focus);
    setStates(changes);
}

void ListView::toggleBox(int row) {
    const UINT now = rows.state(row) & LVIS_STATEIMAGEMASK;
    // Whatever isn't ticked becomes ticked, also a row without a box image. Going through
    // setStates lets the parent refuse the tick.
    setStates(rows.changesFor(row, LVIS_STATEIMAGEMASK, now == ticked ? unticked : ticked, several()));
}

// ---- columns --------------------------------------------------------------------------------------------

int ListView::columnCount() const { return report() ? int(ofHeader(HDM_GETITEMCOUNT)) : 0; }

namespace {

HDITEMW headingFrom(const LVCOLUMNW& column) {
    HDITEMW heading{};
    // The list's mask bits and the header's have different numbers, so they are translated one by
    // one. The width is missing here on purpose: inserting needs a default for it, and changing it
    // may need measuring.
    static constexpr std::pair<UINT, UINT> same[] = {
        {LVCF_FMT, HDI_FORMAT}, {LVCF_TEXT, HDI_TEXT}, {LVCF_IMAGE, HDI_IMAGE}, {LVCF_ORDER, HDI_ORDER}};
    for (const auto& [mine, its] : same)
        heading.mask |= column.mask & mine ? its : 0;
    // Only the alignment (the two lowest bits) and columnOfFiles reach the header; other format
    // bits are dropped.
    heading.fmt = column.fmt & (3 | columnOfFiles);
    heading.pszText = column.pszText;
    heading.iImage = column.iImage;
    heading.iOrder = column.iOrder;
    return heading;
}

} // namespace

int ListView::insertColumn(int index, const LVCOLUMNW& column) {
    // An index outside the range is moved to the nearest end: with three columns, 99 becomes 3 and
    // -1 becomes 0.
    index = std::clamp(index, 0, int(ofHeader(HDM_GETITEMCOUNT)));
    HDITEMW heading = headingFrom(column);
    heading.mask |= HDI_WIDTH;
    heading.cxy = column.mask & LVCF_WIDTH ? column.cx : 10;
    ofHeader(HDM_INSERTITEMW, WPARAM(index), reinterpret_cast<LPARAM>(&heading));
    // Cells are found by column index, so those from `index` on must move up, or they would show
    // under the wrong heading. A row with two cells gets a new one for index 1 but not for 2,
    // since missing cells at the end count as empty.
    for (int row = 0; row < rows.count(); ++row)
        if (auto& cells = rows[row].cells; index < int(cells.size()))
            cells.insert(cells.begin() + index, ListCell());
    layout();
    redraw();
    return index;
}

bool ListView::setColumn(int index, const LVCOLUMNW& column) {
    const HDITEMW heading = headingFrom(column);
    if (!ofHeader(HDM_SETITEMW, WPARAM(index), reinterpret_cast<LPARAM>(&heading)))
        return false;
    // The width takes its own way because cx may be one of the negative LVSCW_ values, which
    // setColumnWidth turns into pixels.
    if (column.mask & LVCF_WIDTH)
        setColumnWidth(index, column.cx);
    redraw();
    return true;
}

bool ListView::getColumn(int index, LVCOLUMNW& column) const {
    // The caller's mask and text buffer are taken over, so the header writes the text straight
    // into that buffer. The width is asked for in any case; LVM_GETCOLUMNWIDTH relies on this with
    // an empty mask.
    HDITEMW heading = headingFrom(column);
    heading.mask |= HDI_WIDTH;
    heading.cchTextMax = column.cchTextMax;
    if (!ofHeader(HDM_GETITEMW, WPARAM(index), reinterpret_cast<LPARAM>(&heading)))
        return false;
    column.fmt = heading.fmt;
    column.cx = heading.cxy;
    column.iImage = heading.iImage;
    column.iOrder = heading.iOrder;
    column.iSubItem = index;
    return true;
}

void ListView::setColumnWidth(int index, int width) {
    HDITEMW heading{};
    heading.mask = HDI_WIDTH;
    // Each negative width is measured; only LVSCW_AUTOSIZE_USEHEADER takes the heading into
    // account, and the rest are treated like LVSCW_AUTOSIZE.
    heading.cxy = width < 0 ? widthFor(index, width == LVSCW_AUTOSIZE_USEHEADER) : width;
    ofHeader(HDM_SETITEMW, WPARAM(index), reinterpret_cast<LPARAM>(&heading));
}

// All notifications of the header are passed on to the parent, with the header as their sender.
LRESULT ListView::headerTold(NMHDR& told) {
    // The layout follows the new widths before the parent hears of them, so it finds the rows at
    // their new places.
    if (told.code == HDN_ITEMCHANGEDW) {
        layout();
        redraw();
    }
    const LRESULT answer = SendMessageW(parent(), WM_NOTIFY, told.idFrom, reinterpret_cast<LPARAM>(&told));
    // The parent may destroy the list while handling the notification; after that no member may be
    // touched.
    if (!IsWindow(window))
        return answer;
    // This view of the record holds only for notifications that carry an NMHEADERW, so it is read
    // only in the two cases below.
    const auto& record = reinterpret_cast<const NMHEADERW&>(told);
    if (told.code == HDN_ITEMCLICKW) {
        // The list adds its own notification to the header's: iItem is -1 and the clicked column
        // is in iSubItem.
        NMLISTVIEW click = about(-1);
        click.iSubItem = record.iItem;
        notify(LVN_COLUMNCLICK, click);
    }
    if (told.code == HDN_DIVIDERDBLCLICKW)
        setColumnWidth(record.iItem, LVSCW_AUTOSIZE);
    return answer;
}

// ---- messages -------------------------------------------------------------------------------------------

LRESULT ListView::handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    switch (message) {
    case WM_CREATE:
        // The header is created without a size and without WS_VISIBLE; its place is the business
        // of layout().
        header = CreateWindowExW(0, WC_HEADERW, nullptr, WS_CHILD | (has(LVS_NOSORTHEADER) ? 0 : HDS_BUTTONS),
                                 0, 0, 0, 0, window, nullptr, nullptr, nullptr);
        layout();
        return 0;
    case WM_DESTROY:
        labelEditor.close(false);
        cellTip.destroy();
        // Destroying the list reports its rows as deleted, which gives the parent the chance to
        // release their data.
        removeAll();
        for (const int kind : {LVSIL_NORMAL, LVSIL_SMALL, LVSIL_STATE})
            if (!has(LVS_SHAREIMAGELISTS))
                ImageList_Destroy(std::exchange(images[kind], nullptr));
        break;
    case WM_SETFONT:
        ofHeader(message, wParam, lParam);
        break;
    case WM_GETDLGCODE:
        // In a dialog the arrows and characters are claimed for the list; Tab and Enter aren't, so
        // they keep their meaning there.
        return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_NOTIFY:
        if (auto& told = *reinterpret_cast<NMHDR*>(lParam); told.hwndFrom == header)
            return headerTold(told);
        break;

    case WM_SETFOCUS:
    case WM_KILLFOCUS:
        Control::handle(message, wParam, lParam);
        return notify(message == WM_SETFOCUS ? NM_SETFOCUS : NM_KILLFOCUS), 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
    case WM_RBUTTONDOWN:
    case WM_RBUTTONDBLCLK:
        return press(message, wParam, point), 0;
    case WM_MOUSEMOVE: // rows look the same under the mouse
        offerTip(point);
        return DefWindowProcW(window, message, wParam, lParam);
    case WM_KEYDOWN:
        if (key(UINT(wParam)))
            return 0;
        break;
    case WM_CHAR: {
        // Comparing through textOf lets typing also find rows whose text the parent supplies, at
        // the price of asking it for each row compared.
        const auto matches = [&](int row, std::u16string_view start) {
            return beginsWith(textOf(row, 0), start);
        };
        const int row = typeAhead.find(char16_t(wParam), rows.selection().focus, rows.count(), matches);
        if (row >= 0) {
            Selection wanted = rows.selection();
            wanted.click(row, false, false);
            select(wanted);
        }
        return 0;
    }
    case WM_TIMER:
        if (wParam == editTimer) {
            // A timer set for a window repeats until it is killed, and the label is to be opened
            // only once.
            KillTimer(window, editTimer);
            editLabel(rows.selection().focus);
            return 0;
        }
        break;
    case WM_MOUSEWHEEL:
        // With nothing to scroll the wheel isn't used up here but goes on to Control::handle.
        if (down.last() == 0)
            break;
        [[fallthrough]];
    case WM_VSCROLL:
        // The tip and the edit field belong to a place on the screen, so they go before the rows
        // move beneath them.
        cellTip.withdraw();
        labelEditor.close(true);
        if (message == WM_VSCROLL ? down.scroll(wParam) : down.wheel(wParam))
            redraw();
        return 0;
    case WM_HSCROLL:
        cellTip.withdraw();
        labelEditor.close(true);
        // Scrolling sideways needs a new layout too, unlike scrolling down, which only redraws.
        if (across.scroll(wParam, rowHeight)) {
            layout();
            redraw();
        }
        return 0;
    }
    if (message >= LVM_FIRST && message < LVM_FIRST + 0x100) {
        // The first answer other than unknownMessage counts, so a real answer must not have that
        // value, and a message should be handled in only one of the three.
        for (const auto ask : {&ListView::askRows, &ListView::askColumns, &ListView::askPlaces})
            if (const LRESULT answer = (this->*ask)(message, wParam, lParam); answer != unknownMessage)
                return answer;
    }
    return Control::handle(message, wParam, lParam);
}

LRESULT ListView::askRows(UINT message, WPARAM wParam, LPARAM lParam) {
    const int row = int(wParam);
    switch (message) {
    case LVM_GETITEMCOUNT:
        return rows.count();
    case LVM_INSERTITEMW:
        return insert(*reinterpret_cast<const LVITEMW*>(lParam));
    case LVM_SETITEMW:
        return set(*reinterpret_cast<const LVITEMW*>(lParam));
    case LVM_GETITEMW:
        return get(*reinterpret_cast<LVITEMW*>(lParam));
    case LVM_DELETEITEM:
        return remove(row);
    case LVM_DELETEALLITEMS:
        return removeAll();
    case LVM_SETITEMTEXTW: {
        // A copy is changed because the sender's record is const. The row comes from wParam, and
        // the forced mask keeps the other fields from being applied.
        LVITEMW item = *reinterpret_cast<const LVITEMW*>(lParam);
        item.iItem = row;
        item.mask = LVIF_TEXT;
        return set(item);
    }
    case LVM_GETITEMTEXTW: {
        auto& item = *reinterpret_cast<LVITEMW*>(lParam);
        if (!rows.has(row) || !item.pszText || item.cchTextMax < 1)
            return 0;
        lstrcpynW(item.pszText, textOf(row, item.iSubItem).c_str(), item.cchTextMax);
        return lstrlenW(item.pszText);
    }
    case LVM_SETITEMSTATE: {
        const auto& item = *reinterpret_cast<const LVITEMW*>(lParam);
        // Row -1 stands for all rows and has to be caught before the check for existing rows,
        // which would reject it.
        if (row == -1)
            return setStateOfAll(item.stateMask, item.state), TRUE;
        if (!rows.has(row))
            return FALSE;
        setStates(rows.changesFor(row, item.stateMask, item.state, several()));
        return TRUE;
    }
    case LVM_GETITEMSTATE:
        return rows.has(row) ? LRESULT(rows.state(row) & UINT(lParam)) : 0;
    case LVM_GETNEXTITEM:
        return rows.next(row, UINT(lParam));
    case LVM_GETSELECTEDCOUNT:
        return rows.selection().rows.count();
    case LVM_SETSELECTIONMARK: {
        const int former = rows.selection().anchor;
        // An index that is no row clears the anchor to -1. The former one is read first, as it is
        // the answer.
        rows.setAnchor(rows.has(int(lParam)) ? int(lParam) : -1);
        return former;
    }
    case LVM_EDITLABELW:
        return reinterpret_cast<LRESULT>(editLabel(row));
    case LVM_GETEDITCONTROL:
        return reinterpret_cast<LRESULT>(labelEditor.field());
    }
    return unknownMessage;
}

LRESULT ListView::askColumns(UINT message, WPARAM wParam, LPARAM lParam) {
    const int index = int(wParam);
    switch (message) {
    case LVM_GETHEADER:
        return reinterpret_cast<LRESULT>(header);
    case LVM_INSERTCOLUMNW:
        return insertColumn(index, *reinterpret_cast<const LVCOLUMNW*>(lParam));
    case LVM_SETCOLUMNW:
        return setColumn(index, *reinterpret_cast<const LVCOLUMNW*>(lParam));
    case LVM_GETCOLUMNW:
        return getColumn(index, *reinterpret_cast<LVCOLUMNW*>(lParam));
    case LVM_DELETECOLUMN:
        // The header decides whether the column exists; if it refuses, the rows stay as they are
        // and the index never reaches erase().
        if (!ofHeader(HDM_DELETEITEM, wParam))
            return FALSE;
        for (int row = 0; row < rows.count(); ++row)
            if (auto& cells = rows[row].cells; index < int(cells.size()))
                cells.erase(cells.begin() + index);
        layout();
        redraw();
        return TRUE;
    case LVM_GETCOLUMNWIDTH: {
        LVCOLUMNW column{};
        return !report() ? tileWidth : getColumn(index, column) ? column.cx : 0;
    }
    case LVM_SETICONSPACING:
        spacing = {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
        layout();
        return redraw(), TRUE;
    case LVM_SETCOLUMNWIDTH:
        // Outside the report view the width is that of the tiles, so the message becomes one about
        // spacing which keeps the present height.
        if (!report())
            return askColumns(LVM_SETICONSPACING, 0, MAKELPARAM(GET_X_LPARAM(lParam), spacing.cy));
        if (index < 0 || index >= columnCount())
            return FALSE;
        // GET_X_LPARAM reads the low word with its sign, so 0xFFFF arrives as -1, which is
        // LVSCW_AUTOSIZE.
        setColumnWidth(index, GET_X_LPARAM(lParam));
        return TRUE;
    case LVM_SETCOLUMNORDERARRAY: {
        // Only the order on the screen changes. Cells keep their column index, so the rows need no
        // rearranging.
        const LRESULT result = ofHeader(HDM_SETORDERARRAY, wParam, lParam);
        redraw();
        return result;
    }
    }
    return unknownMessage;
}

LRESULT ListView::askPlaces(UINT message, WPARAM wParam, LPARAM lParam) {
    const int row = int(wParam);
    const auto part = [&](int which) {
        const Parts parts = partsOf(row);
        switch (which) {
        case LVIR_ICON:
            return parts.icon;
        case LVIR_LABEL:
            return parts.label;
        }
        return parts.bounds;
    };
    const auto exchangeColour = [&](COLORREF& colour) {
        colour = COLORREF(lParam);
        redraw();
        return TRUE;
    };
    switch (message) {
    case LVM_GETITEMRECT: {
        auto& place = *reinterpret_cast<RECT*>(lParam); // comes with the part in `left`
        // The rectangle is both question and answer: `left` is read for the part before the result
        // overwrites it.
        return rows.has(row) && (place = part(place.left), true);
    }
    case LVM_GETSUBITEMRECT: {
        auto& place = *reinterpret_cast<RECT*>(lParam); // comes with the column in `top`
        const int column = place.top;
        // Outside the report view columnCount() is 0, yet column 0 must remain valid, hence at
        // least 1.
        if (!rows.has(row) || column < 0 || column >= std::max(columnCount(), 1))
            return FALSE;
        place = column == 0 && place.left != LVIR_BOUNDS ? part(place.left) : cellPlace(row, column);
        return TRUE;
    }
    case LVM_HITTEST:
    case LVM_SUBITEMHITTEST: {
        auto& info = *reinterpret_cast<LVHITTESTINFO*>(lParam);
        Hit found = hit(info.pt);
        if (message == LVM_SUBITEMHITTEST && found.row < 0 && found.column >= 0) {
            // Any cell counts, also one beside the first column's text.
            found.row = rowAt(info.pt);
            found.where = LVHT_ONITEMLABEL;
        }
        info.flags = found.where;
        info.iSubItem = message == LVM_SUBITEMHITTEST ? found.column : 0;
        return info.iItem = found.row;
    }
    case LVM_ENSUREVISIBLE:
        if (!rows.has(row))
            return FALSE;
        return reveal(row), TRUE;
    case LVM_REDRAWITEMS:
        // Both ends are included: wParam is the first row and lParam the last.
        for (int one = row; one <= int(lParam); ++one)
            redrawRow(one);
        return TRUE;
    case LVM_UPDATE:
        layout();
        return redrawRow(row), TRUE;
    case LVM_GETTOPINDEX:
        return topRow();
    case LVM_GETCOUNTPERPAGE:
        // The division comes first so that only whole lines count: a height of 110 with rows of 20
        // and three per line gives 5 * 3 = 15, not 16.
        return height(rowsArea()) / rowHeight * perLine;
    case LVM_GETSTRINGWIDTHW:
        return textWidth(Measure(window, font()), reinterpret_cast<LPCWSTR>(lParam));

    case LVM_SETBKCOLOR:
        return exchangeColour(background);
    case LVM_SETTEXTCOLOR:
        return exchangeColour(textColour);
    case LVM_SETTEXTBKCOLOR:
        return exchangeColour(textBackground);

    case LVM_SETIMAGELIST: {
        if (wParam >= 3)
            return 0;
        // The former list isn't destroyed but handed back, so from here on it is the sender's to
        // dispose of.
        const HIMAGELIST former = std::exchange(images[wParam], reinterpret_cast<HIMAGELIST>(lParam));
        layout();
        redraw();
        return reinterpret_cast<LRESULT>(former);
    }
    case LVM_GETEXTENDEDLISTVIEWSTYLE:
        return exStyle;
    case LVM_SETEXTENDEDLISTVIEWSTYLE: {
        // A zero wParam means that all bits are replaced. Otherwise bits outside the mask survive:
        // 0x21 with mask 4 and value 4 becomes 0x25.
        const DWORD mask = wParam ? DWORD(wParam) : ~0u, former = exStyle;
        exStyle = (exStyle & ~mask) | (DWORD(lParam) & mask);
        // When boxes are switched on, rows without a state image get the empty box, while those
        // that have one keep it. The marks are set directly, so the parent gets no notifications
        // for this.
        if (hasBoxes() && !(former & LVS_EX_CHECKBOXES))
            for (int one = 0; one < rows.count(); ++one)
                if (!(rows[one].marks & LVIS_STATEIMAGEMASK))
                    rows[one].marks |= unticked;
        layout();
        redraw();
        return former;
    }
    }
    return unknownMessage;
}

LRESULT listViewProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return controlProcedure<ListView>(window, message, wParam, lParam);
}

} // namespace platform
