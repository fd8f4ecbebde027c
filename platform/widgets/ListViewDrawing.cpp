// Where the parts of a list view are, and how they look.
#include "platform/core/Files.h"
#include "platform/user/System.h"
#include "platform/widgets/CustomDraw.h"
#include "platform/widgets/Header.h"
#include "platform/widgets/ListViewWindow.h"

#include <algorithm>

namespace platform {

namespace {

// Works out where the boxes, icons and labels of a list view lie and paints them there. layout()
// turns font, icon size, tile spacing and window size into shared measures such as rowHeight and
// perLine, so it must run again when one of these changes. cellPlace() and partsOf() derive
// rectangles from the measures and the scroll positions, and hit testing and painting use the same
// rectangles. Painting goes from paint() through paintRow() to paintCell(), with one custom draw
// record in which the parent may change colours on the way.
constexpr int indent = 5, gap = 3;

} // namespace

// A column with the columnOfFiles flag shows an absolute path as its file name only, while
// textOf() still gives the whole path. Measuring and drawing both use this shorter text.
std::u16string ListView::shownText(int row, int column) const {
    const std::u16string text = textOf(row, column);
    LVCOLUMNW format{};
    format.mask = LVCF_FMT;
    getColumn(column, format);
    return format.fmt & columnOfFiles && isAbsolutePath(text) ? fileName(text) : text;
}

// The order matters: cellPlace() needs the new rowHeight, tileWidth and perLine, the header needs
// the scroll position that across.resize() leaves, and rowsArea() at the end reads the height just
// given to the header.
void ListView::layout() {
    const Measure context(window, font());
    const int text = lineHeight(context);
    icon = iconSize(shownImages());
    boxWidth = hasBoxes() ? checkBoxSize() + gap : 0;
    // The tallest of text, icon and box decides: text of 16, an icon of 16 and no boxes give
    // max(20, 18, 0) = 20.
    rowHeight = std::max({text + 4, int(icon.cy) + 2, hasBoxes() ? checkBoxSize() + 2 : 0});
    if (largeIcons()) // the label lies below the icon
        rowHeight = icon.cy + text + 3 * gap;
    if (!report() && spacing.cy > 0)
        rowHeight = spacing.cy;
    const int room = std::max(1, width(client()));
    tileWidth = spacing.cx > 0 ? spacing.cx
                : largeIcons() ? std::max<int>(onThisScreen(76), icon.cx + 2 * indent)
                               : room;
    // A tile wider than the window still counts as one per line, so that the divisions by perLine
    // hold. Room of 400 and tiles of 80 give 5.
    perLine = report() ? 1 : std::max(1, room / tileWidth);

    int wide = 0;
    for (int column = 0; column < columnCount(); ++column)
        wide += width(cellPlace(0, column));
    across.resize(wide, width(client()), !has(LVS_NOSCROLL));
    const int headerHeight = report() && !has(LVS_NOCOLUMNHEADER) ? text + 7 : 0;
    // The header is as wide as its columns and moves along with them.
    SetWindowPos(header, nullptr, -across.position(), 0, std::max(wide, width(client())) + across.position(),
                 headerHeight,
                 SWP_NOZORDER | SWP_NOACTIVATE | (headerHeight ? SWP_SHOWWINDOW : SWP_HIDEWINDOW));
    // Scrolls in lines, rounded up: 10 rows at 4 per line need (10 + 3) / 4 = 3. A page has at
    // least one line even if the window is lower than a row.
    down.resize((rows.count() + perLine - 1) / perLine, std::max(1, height(rowsArea()) / rowHeight),
                !has(LVS_NOSCROLL));
}

RECT ListView::rowsArea() const {
    RECT area = client(), heading{};
    if (header && report() && !has(LVS_NOCOLUMNHEADER)) {
        GetClientRect(header, &heading);
        area.top = std::min(area.bottom, heading.bottom);
    }
    return area;
}

// Takes rows that don't exist too: layout(), paint() and widthFor() ask for row 0 just to learn
// where a column lies.
RECT ListView::cellPlace(int row, int column) const {
    RECT place = rowsArea();
    place.top += (row / perLine - down.position()) * rowHeight;
    place.bottom = place.top + rowHeight;
    if (report()) {
        RECT heading{};
        ofHeader(HDM_GETITEMRECT, WPARAM(column), reinterpret_cast<LPARAM>(&heading));
        place.left = heading.left - across.position();
        place.right = heading.right - across.position();
    } else {
        place.left += row % perLine * tileWidth;
        place.right = place.left + tileWidth;
    }
    return place;
}

ListView::Parts ListView::partsOf(int row) const {
    Parts parts;
    const RECT cell = cellPlace(row, 0);
    parts.bounds = cell;
    if (const int columns = columnCount(); report() && columns > 0)
        for (int column = 0; column < columns; ++column) {
            const RECT other = cellPlace(row, column);
            // The smallest left and largest right hold whatever order the columns stand in.
            parts.bounds.left = std::min(parts.bounds.left, other.left);
            parts.bounds.right = std::max(parts.bounds.right, other.right);
        }
    parts.box = parts.icon = parts.label = cell;
    if (largeIcons()) {
        parts.box = {};
        parts.icon.bottom = parts.label.top = cell.top + icon.cy + 2 * gap;
        parts.icon = centred(parts.icon, icon);
        return parts;
    }
    // From left to right: row indent, box, icon, label. With cell.left 0, a row indent of 1, icons
    // of 16 and boxWidth 16, the box starts at 16 + 5 = 21, the icon at 37 and the label at 53.
    parts.box.left =
        cell.left + (rows.has(row) ? rows[row].indent * int(icon.cx) : 0) + (boxWidth ? indent : 0);
    parts.box.right = parts.icon.left = parts.box.left + boxWidth;
    if (icon.cx)
        parts.icon.left += boxWidth ? 0 : 2;
    parts.icon.right = parts.label.left = parts.icon.left + icon.cx;
    parts.label.right = std::max(parts.label.left, cell.right);
    return parts;
}

RECT ListView::labelOf(int row) const {
    RECT label = partsOf(row).label;
    if (largeIcons())
        return label;
    const int text = textWidth(Measure(window, font()), shownText(row, 0)) + 2 * indent;
    // The text plus indent on both sides, but no further than the column: text of 40 gives 50.
    label.right = std::min(label.right, LONG(label.left + text));
    return label;
}

// The reverse of cellPlace(). With perLine 4, position 1 and rowHeight 57, a point 60 below the
// top and in the third tile gives 4 + 1 * 4 + 2 = 10.
int ListView::rowAt(POINT point) const {
    const RECT area = rowsArea();
    const int tile = report() ? 0 : (point.x - area.left) / tileWidth;
    const int row = topRow() + (point.y - area.top) / rowHeight * perLine + tile;
    // Division rounds towards zero, so a point just above the area would count as in the first
    // line; hence the check of y. The strip right of the last tile belongs to no row.
    return point.y >= area.top && tile < perLine && rows.has(row) ? row : -1;
}

bool ListView::isCutOff(int row, int column) const {
    const RECT room = column == 0 ? partsOf(row).label : cellPlace(row, column);
    const std::u16string shown = shownText(row, column);
    const SIZE text = textSize(Measure(window, font()), shown, DT_SINGLELINE | DT_NOPREFIX, 0);
    return text.cx + 2 * indent > room.right - room.left || shown != textOf(row, column);
}

ListView::Hit ListView::hit(POINT point) const {
    Hit found;
    const RECT all = client();
    if (!PtInRect(&all, point)) {
        found.where = (point.x < all.left     ? LVHT_TOLEFT
                       : point.x >= all.right ? LVHT_TORIGHT
                                              : 0) |
                      (point.y < all.top       ? LVHT_ABOVE
                       : point.y >= all.bottom ? LVHT_BELOW
                                               : 0);
        return found;
    }
    const int row = rowAt(point);
    if (row < 0)
        return found;
    const Parts parts = partsOf(row);
    const int columns = std::max(columnCount(), 1);
    // The column is kept even if no part of the row is hit below, so a result can have a column
    // but row -1.
    for (int column = 0; column < columns; ++column)
        if (const RECT cell = cellPlace(row, column); point.x >= cell.left && point.x < cell.right)
            found.column = column;
    // The wide label covers box and icon too, so these must be tested first. In report view
    // without full row select, only the first column can hit a row.
    const RECT label = exStyle & LVS_EX_FULLROWSELECT || !report() ? parts.bounds : parts.label;
    if (PtInRect(&parts.box, point))
        found.where = LVHT_ONITEMSTATEICON;
    else if (PtInRect(&parts.icon, point))
        found.where = LVHT_ONITEMICON;
    else if (PtInRect(&label, point))
        found.where = LVHT_ONITEMLABEL;
    else
        return found;
    found.row = row;
    return found;
}

void ListView::redrawRow(int row) const {
    RECT place = cellPlace(row, 0);
    const RECT all = client();
    place.left = all.left;
    place.right = all.right;
    redraw(&place);
}

void ListView::reveal(int row) {
    if (rows.has(row) && down.reveal(row / perLine, row / perLine))
        redraw();
}

int ListView::widthFor(int column, bool withHeading) const {
    const Measure context(window, font());
    int widest = 0;
    for (int row = 0; row < rows.count(); ++row) {
        // The first column also needs room for indent, box and icon: 53 before the label and text
        // of 40 give 53 + 40 + 10 + 2 = 105.
        const int before = column == 0 ? partsOf(row).label.left - cellPlace(row, 0).left : 0;
        widest = std::max(widest, before + textWidth(context, shownText(row, column)) + 2 * indent + 2);
    }
    if (withHeading) {
        WCHAR title[260] = {};
        HDITEMW heading{};
        heading.mask = HDI_TEXT;
        heading.pszText = title;
        heading.cchTextMax = 260;
        ofHeader(HDM_GETITEMW, WPARAM(column), reinterpret_cast<LPARAM>(&heading));
        widest = std::max(widest, textWidth(context, title) + 14);
        if (column == columnCount() - 1) { // the last one takes what is left
            const RECT cell = cellPlace(0, column);
            widest = std::max(widest, int(client().right - cell.left));
        }
    }
    return widest;
}

// ---- painting -------------------------------------------------------------------------------------------

void ListView::paint(HDC context) {
    const RECT area = rowsArea();
    const ItemColours usual = windowColours();
    const COLORREF ground = !enabled()                                            ? GetSysColor(COLOR_3DFACE)
                            : background == CLR_DEFAULT || background == CLR_NONE ? usual.ground
                                                                                  : background;
    fill(context, area, ground);
    IntersectClipRect(context, area.left, area.top, area.right, area.bottom);

    NMLVCUSTOMDRAW stage{};
    stage.nmcd.hdc = context;
    stage.nmcd.rc = area;
    stage.clrText = textColour == CLR_DEFAULT ? usual.text : textColour;
    stage.clrTextBk = textBackground == CLR_DEFAULT || textBackground == CLR_NONE ? ground : textBackground;
    const auto ask = [&](DWORD which) {
        stage.nmcd.dwDrawStage = which;
        return notify(NM_CUSTOMDRAW, stage);
    };
    customDraw(true, 0, ask, [&](bool parentWants) {
        // What the parent changes for one row must not colour the next, so each row starts from
        // this copy.
        const NMLVCUSTOMDRAW plain = stage;
        for (int row = topRow(); row < rows.count(); ++row) {
            if (cellPlace(row, 0).top >= area.bottom)
                break;
            stage = plain;
            paintRow(context, row, parentWants, stage);
        }
        stage = plain;
    });
    if (exStyle & LVS_EX_GRIDLINES) {
        const COLORREF line = mixed(ground, GetSysColor(COLOR_3DSHADOW), 30);
        for (int y = area.top + rowHeight - 1; y < area.bottom; y += rowHeight)
            fill(context, {area.left, y, area.right, y + 1}, line);
        for (int column = 0; column < columnCount(); ++column) {
            const int x = cellPlace(0, column).right - 1;
            fill(context, {x, area.top, x + 1, area.bottom}, line);
        }
    }
}

void ListView::paintRow(HDC context, int row, bool parentWants, NMLVCUSTOMDRAW& stage) {
    const SavedContext saved(context);
    const UINT state = rows.state(row);
    const Parts parts = partsOf(row);
    // The row also counts as active while a label is being edited or the row is a drop target,
    // even if the list itself lacks the focus.
    const Highlight highlight =
        describe({.place = parts.bounds,
                  .id = DWORD_PTR(row),
                  .data = rows[row].data,
                  .marked = (state & (LVIS_SELECTED | LVIS_DROPHILITED)) != 0,
                  .active = focused() || labelEditor.field() || state & LVIS_DROPHILITED,
                  .staysMarked = has(LVS_SHOWSELALWAYS),
                  .focused = state & LVIS_FOCUSED && focused(),
                  .enabled = enabled()},
                 stage);
    const auto ask = [&](DWORD which) {
        stage.nmcd.dwDrawStage = which;
        return notify(NM_CUSTOMDRAW, stage);
    };
    const bool wholeRow = exStyle & LVS_EX_FULLROWSELECT;
    customDraw(parentWants, CDDS_ITEM, ask, [&](bool wantsCells) {
        // The parent was asked just before and may have removed the row.
        if (!rows.has(row))
            return;
        const NMLVCUSTOMDRAW ofRow = stage;
        if (wholeRow)
            fill(context, parts.bounds, stage.clrTextBk);
        const int columns = std::max(columnCount(), 1);
        for (int column = 0; column < columns; ++column) {
            stage = ofRow;
            stage.iSubItem = column;
            stage.nmcd.rc = cellPlace(row, column);
            const RECT place = stage.nmcd.rc;
            // Without full row select only the first column is highlighted. CLR_NONE keeps
            // paintCell() from filling the ground.
            if (column > 0 && !wholeRow && highlight != Highlight::Off)
                stage.clrText = windowColours().text, stage.clrTextBk = CLR_NONE;
            customDraw(wantsCells, CDDS_ITEM | CDDS_SUBITEM, ask, [&](bool) {
                if (rows.has(row))
                    paintCell(context, row, column, place, {stage.clrText, stage.clrTextBk}, highlight);
            });
        }
        // Cells may have changed the record, so the focus is judged by the row's values. The ring
        // comes last, or the cells would paint over it.
        stage = ofRow;
        stage.iSubItem = 0;
        if (stage.nmcd.uItemState & CDIS_FOCUS) {
            const RECT ring = wholeRow ? parts.bounds : labelOf(row);
            DrawFocusRect(context, &ring);
        }
    });
}

void ListView::paintCell(HDC context, int row, int column, const RECT& place, ItemColours colours,
                         Highlight highlight) {
    const SavedContext saved(context);
    // IntersectClipRect() can only narrow the clip, so it has to be undone before the next cell.
    IntersectClipRect(context, place.left, place.top, place.right, place.bottom);
    RECT text = place;
    if (column == 0) {
        const Parts parts = partsOf(row);
        text = parts.label;
        // Bits 12 to 15 hold the state image: 0 draws no box, 2 a checked one, so marks of 0x2000
        // give a check.
        const UINT box = rows[row].marks >> 12 & 0xF;
        if (boxWidth && box)
            drawCheckBox(context, parts.box, box == 2, enabled(), highlight == Highlight::Focused);
    }
    const bool withImage = icon.cx && (column == 0 || exStyle & LVS_EX_SUBITEMIMAGES);
    if (const int image = withImage ? imageOf(row, column) : -1; image >= 0 && rows.has(row)) {
        const RECT box = column == 0 ? partsOf(row).icon : inflated(place, -2, 0);
        const int left = box.left;
        const bool pale = column == 0 && rows[row].marks & LVIS_CUT;
        const UINT style =
            ILD_TRANSPARENT | ILD_DPISCALE | (pale || highlight == Highlight::Focused ? ILD_BLEND50 : 0);
        ImageList_Draw(shownImages(), image, context, left, centred(box, icon).top, style);
        if (column > 0)
            text.left = left + icon.cx;
    }
    const bool wholeRow = exStyle & LVS_EX_FULLROWSELECT;
    if (!wholeRow && colours.ground != CLR_NONE)
        fill(context, column == 0 ? labelOf(row) : text, colours.ground);
    SetTextColor(context, colours.text);
    LVCOLUMNW format{};
    format.mask = LVCF_FMT;
    getColumn(column, format);
    const int side = largeIcons() ? LVCFMT_CENTER : column == 0 ? LVCFMT_LEFT : format.fmt & 3;
    // Must match the 2 * indent that labelOf(), isCutOff() and widthFor() add to the text width,
    // or text that fits gets an ellipsis.
    text = inflated(text, -indent, 0);
    drawText(context, shownText(row, column), text,
             DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS |
                 (side == LVCFMT_RIGHT    ? DT_RIGHT
                  : side == LVCFMT_CENTER ? DT_CENTER
                                          : DT_LEFT));
}

} // namespace platform
