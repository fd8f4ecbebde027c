// The window around TreeItems: rows, painting, selection, mouse and keyboard.
#include "platform/widgets/TreeView.h"

#include "platform/core/Text.h"
#include "platform/gdi/ImageList.h"
#include "platform/user/Drawing.h"
#include "platform/user/Input.h"
#include "platform/user/System.h"
#include "platform/user/TabOrder.h"
#include "platform/user/Timer.h"
#include "platform/widgets/Classes.h"
#include "platform/widgets/Control.h"
#include "platform/widgets/CustomDraw.h"
#include "platform/widgets/LabelEditor.h"
#include "platform/widgets/Press.h"
#include "platform/widgets/RowKeys.h"
#include "platform/widgets/Scroller.h"
#include "platform/widgets/TreeItems.h"
#include "platform/widgets/TypeAhead.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace platform {

namespace {

// Values of the state image bits in an item's state. Zero there means that the item has no check
// box.
constexpr UINT unticked = 1 << 12, ticked = 2 << 12;
constexpr int padding = 3;
constexpr UINT_PTR editTimer = 0xED17;

// Joins the tree in `items` to the flat list `shown`, which has a row for each visible item.
// Messages enter at handle(), go on to ask() and end in Control::handle(). Whatever alters items,
// texts or images calls changed(), which rebuilds the rows and repaints; painting, hit testing and
// keys then work on row numbers. Notifications run the parent's code, which may send messages back
// and alter the tree at once, so selection and drop target are kept as handles, and pointers are
// looked up again after a notification.
class TreeView : public Control {
public:
    using Control::Control;
    LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    struct Hit {
        TreeItem* item = nullptr;
        UINT where = TVHT_NOWHERE;
    };
    // Rectangles in client coordinates, already scrolled. From left to right: button, box, icon,
    // label.
    struct Parts {
        RECT row, button, box, icon, label;
    };

    // Items; a handler may remove any of them, so they are found again by handle after each notification.
    HTREEITEM insert(const TVINSERTSTRUCTW& what);
    bool set(const TVITEMW& item);
    void fill(TreeItem& item, const TVITEMW& from);
    bool get(TVITEMW& item);
    bool remove(HTREEITEM handle, bool tellSelection = true);
    void tellRemoval(TreeItem& branch);
    std::u16string textOf(const TreeItem& item) const;
    UINT stateOf(const TreeItem& item) const;
    TVITEMW about(HTREEITEM handle);
    LRESULT tell(UINT code, UINT action, HTREEITEM former, HTREEITEM now);
    TreeItem* neighbour(HTREEITEM handle, UINT which);
    bool select(HTREEITEM handle, UINT how);
    bool expand(HTREEITEM handle, UINT how);
    void toggleBox(HTREEITEM handle);

    // Places.
    void layout() override;
    int rowOf(const TreeItem& item) const;
    int boxStart(const TreeItem& item) const;
    int labelStart(const TreeItem& item) const;
    Parts partsOf(int row) const;
    Hit hit(POINT point) const;
    void reveal(HTREEITEM handle);
    void changed();

    void paint(HDC context) override;
    void paintItem(HDC context, int row, bool parentWants, NMTVCUSTOMDRAW& stage);
    void paintParts(HDC context, const TreeItem& item, const Parts& parts, const NMTVCUSTOMDRAW& stage,
                    bool marked, bool filled);
    void paintLines(HDC context, const TreeItem& item, const Parts& parts);

    void press(UINT message, POINT point);
    bool key(UINT key);
    HWND editLabel(HTREEITEM handle);
    LRESULT ask(UINT message, WPARAM wParam, LPARAM lParam);

    TreeItems items;
    // Raw pointers into `items`. After a removal they dangle until layout() rebuilds the list, so
    // nothing may read a row in between.
    std::vector<TreeItem*> shown; // a row each
    HTREEITEM selected = nullptr;
    HTREEITEM dropTarget = nullptr;
    HIMAGELIST images = nullptr;
    SIZE icon{0, 0};
    Scroller down{window, SB_VERT};
    Scroller across{window, SB_HORZ};
    int rowHeight = 16;
    int indent = 19;
    TypeAhead typeAhead;
    LabelEditor labelEditor;
};

// ---- items ----------------------------------------------------------------------------------------------

std::u16string TreeView::textOf(const TreeItem& item) const {
    if (!item.asked)
        return item.text;
    WCHAR text[260] = {};
    NMTVDISPINFOW record{};
    record.item.mask = TVIF_TEXT;
    record.item.hItem = item.handle;
    record.item.lParam = item.data;
    record.item.pszText = text;
    record.item.cchTextMax = 260;
    notify(TVN_GETDISPINFOW, record);
    return record.item.pszText ? record.item.pszText : u"";
}

// Selection and drop highlight belong to the window, one handle each, so they are mixed in here
// and not stored with items. Two items can't both be selected.
UINT TreeView::stateOf(const TreeItem& item) const {
    return item.state | (item.handle == selected ? TVIS_SELECTED : 0) |
           (item.handle == dropTarget ? TVIS_DROPHILITED : 0);
}

// Takes over just the fields named in the mask and leaves the others alone. It neither lays out
// nor repaints; the callers do so through changed().
void TreeView::fill(TreeItem& item, const TVITEMW& from) {
    if (from.mask & TVIF_TEXT) {
        item.asked = from.pszText == LPSTR_TEXTCALLBACKW;
        item.text = from.pszText && !item.asked ? from.pszText : u"";
        // The cached width belongs to the old text; layout() measures again when it finds -1.
        item.textWidth = -1;
    }
    if (from.mask & TVIF_IMAGE)
        item.image = from.iImage;
    if (from.mask & TVIF_SELECTEDIMAGE)
        item.selectedImage = from.iSelectedImage;
    if (from.mask & TVIF_PARAM)
        item.data = from.lParam;
    if (from.mask & TVIF_CHILDREN)
        item.looksParental = from.cChildren != 0;
    if (from.mask & TVIF_STATE) {
        constexpr UINT ours = TVIS_SELECTED | TVIS_DROPHILITED;
        // Only bits in stateMask change. With a state of 0x1020, a mask of 0xF000 and a new state
        // of 0x2000, the result is 0x2020: the box changes and the expanded bit 0x20 stays.
        // Selection bits are dropped, as stateOf() supplies them.
        item.state = (item.state & ~from.stateMask) | (from.state & from.stateMask & ~ours);
    }
}

HTREEITEM TreeView::insert(const TVINSERTSTRUCTW& what) {
    TreeItem* parent = items.find(what.hParent);
    if (!parent)
        return nullptr;
    // The text is needed before fill() runs, because TVI_SORT compares it to find the place.
    // Callback text isn't known yet and sorts as empty.
    const bool plain =
        what.item.mask & TVIF_TEXT && what.item.pszText && what.item.pszText != LPSTR_TEXTCALLBACKW;
    TreeItem& item = items.insert(*parent, what.hInsertAfter ? what.hInsertAfter : TVI_LAST,
                                  plain ? what.item.pszText : u"");
    // Set before fill(), so that a state given in the record can replace the empty check box.
    item.state = has(TVS_CHECKBOXES) ? unticked : 0;
    fill(item, what.item);
    changed();
    return item.handle;
}

bool TreeView::set(const TVITEMW& from) {
    TreeItem* item = items.find(from.hItem);
    // A null handle finds the root, which has no handle of its own and can't be changed from
    // outside.
    if (!item || !item->handle)
        return false;
    fill(*item, from);
    changed();
    return true;
}

bool TreeView::get(TVITEMW& to) {
    const TreeItem* item = items.find(to.hItem);
    if (!item || !item->handle)
        return false;
    if (to.mask & TVIF_TEXT && to.pszText && to.cchTextMax > 0)
        lstrcpynW(to.pszText, textOf(*item).c_str(), to.cchTextMax);
    if (to.mask & TVIF_IMAGE)
        to.iImage = item->image;
    if (to.mask & TVIF_SELECTEDIMAGE)
        to.iSelectedImage = item->selectedImage;
    if (to.mask & TVIF_PARAM)
        to.lParam = item->data;
    if (to.mask & TVIF_CHILDREN)
        to.cChildren = item->hasChildren();
    to.state = stateOf(*item); // all of it, whatever the mask asks for
    return true;
}

// Describes an item for a notification. If the handle is null or its item is gone, the record
// carries just the handle, so this can be called after a handler has deleted the item.
TVITEMW TreeView::about(HTREEITEM handle) {
    TVITEMW record{};
    const TreeItem* item = handle ? items.find(handle) : nullptr;
    record.mask = TVIF_HANDLE | TVIF_PARAM | TVIF_STATE;
    record.hItem = handle;
    if (item) {
        record.lParam = item->data;
        record.state = stateOf(*item);
        record.iImage = item->image;
        record.iSelectedImage = item->selectedImage;
        record.cChildren = item->hasChildren();
    }
    return record;
}

// The cursor's place in client coordinates goes along with every code, not just with drags. A null
// `former` or `now` gives an otherwise empty record on that side.
LRESULT TreeView::tell(UINT code, UINT action, HTREEITEM former, HTREEITEM now) {
    NMTREEVIEWW record{};
    record.action = action;
    record.itemOld = about(former);
    record.itemNew = about(now);
    GetCursorPos(&record.ptDrag);
    ScreenToClient(window, &record.ptDrag);
    return notify(code, record);
}

// Children come before their parent: for A with children B and C the order is B, C, A. Handles are
// collected first, since a handler may change the tree while it is being told. The root has no
// handle and is left out.
void TreeView::tellRemoval(TreeItem& branch) {
    std::vector<HTREEITEM> all;
    const auto add = [&](const auto& self, const TreeItem& item) -> void {
        for (const auto& child : item.children)
            self(self, *child);
        if (item.handle)
            all.push_back(item.handle);
    };
    add(add, branch);
    for (const HTREEITEM handle : all)
        tell(TVN_DELETEITEMW, 0, handle, nullptr);
}

// Null or TVI_ROOT empties the whole tree. The result is false only for a handle that leads to no
// item.
bool TreeView::remove(HTREEITEM handle, bool tellSelection) {
    TreeItem* item = items.find(handle);
    if (!item)
        return false;
    labelEditor.close(false);
    // Told while the items still exist, so that the record can carry their lParam for the parent
    // to release.
    tellRemoval(*item);
    item = items.find(handle);
    if (!item)
        return true; // a handler has deleted it already
    const HTREEITEM former = selected;
    const TreeItem* chosen = selected ? items.find(selected) : nullptr;
    HTREEITEM heir = selected;
    // If the selection is inside the branch, an heir is chosen while the siblings can still be
    // reached: the next one, else the previous one, else the parent. With A, B, C and B removed, C
    // is selected. At the top level the parent is the root, whose null handle means no selection.
    if (chosen && TreeItems::isWithin(chosen, *item)) {
        const TreeItem* next = TreeItems::next(*item);
        next = next ? next : TreeItems::previous(*item);
        next = next ? next : item->parent;
        heir = next ? next->handle : nullptr;
    }
    items.remove(*item);
    // Must be set before changed() and the notification, so that neither meets the removed
    // selection.
    selected = heir;
    changed();
    if (former != selected && tellSelection)
        tell(TVN_SELCHANGEDW, TVC_UNKNOWN, former, selected);
    return true;
}

TreeItem* TreeView::neighbour(HTREEITEM handle, UINT which) {
    TreeItem* item = items.find(handle);
    const auto child = [](TreeItem& of) { return of.children.empty() ? nullptr : of.children.front().get(); };
    const auto row = [&](int at) { return at >= 0 && at < int(shown.size()) ? shown[size_t(at)] : nullptr; };
    // These relations don't depend on the given handle, so they are answered before it is checked.
    // The ones below need an item; for null that is the root, so TVGN_CHILD of null gives the
    // first top-level item.
    switch (which) {
    case TVGN_ROOT:
        return child(items.root());
    case TVGN_CARET:
        return selected ? items.find(selected) : nullptr;
    case TVGN_DROPHILITE:
        return dropTarget ? items.find(dropTarget) : nullptr;
    case TVGN_FIRSTVISIBLE:
        return row(down.position());
    }
    if (!item)
        return nullptr;
    switch (which) {
    case TVGN_NEXT:
        return TreeItems::next(*item);
    case TVGN_PREVIOUS:
        return TreeItems::previous(*item);
    case TVGN_PARENT:
        // For a top-level item this is the root, whose null handle reaches the caller as "no
        // parent".
        return item->parent;
    case TVGN_CHILD:
        return child(*item);
    }
    return nullptr;
}

// Null clears the selection. The result is false if the item doesn't exist, if the parent refuses
// by a nonzero answer to TVN_SELCHANGINGW, or if its handler deletes the item.
bool TreeView::select(HTREEITEM handle, UINT how) {
    if (handle && !items.find(handle))
        return false;
    // Selecting the same item again only scrolls it into view; the parent isn't told.
    if (handle == selected) {
        reveal(handle);
        return true;
    }
    const HTREEITEM former = selected;
    if (tell(TVN_SELCHANGINGW, how, former, handle) || (handle && !items.find(handle)))
        return false;
    selected = handle;
    reveal(handle);
    redraw();
    tell(TVN_SELCHANGEDW, how, former, handle);
    return true;
}

// An item that merely looks parental may be opened too: the parent can add its children while
// handling TVN_ITEMEXPANDINGW, and changed() then gives them rows.
bool TreeView::expand(HTREEITEM handle, UINT how) {
    TreeItem* item = items.find(handle);
    if (!item || !item->handle || !item->hasChildren())
        return false;
    // Only the low two bits count: 3 toggles, 2 opens, and the rest closes. Further flags in `how`
    // are ignored.
    const bool open = (how & 3) == TVE_TOGGLE ? !item->expanded() : (how & 3) == TVE_EXPAND;
    // Already as wanted: success, with no notification.
    if (open == item->expanded())
        return true;
    // A nonzero answer refuses the change. The item is looked up again, because the handler may
    // have deleted it.
    if (tell(TVN_ITEMEXPANDINGW, open ? TVE_EXPAND : TVE_COLLAPSE, nullptr, handle) ||
        !(item = items.find(handle)))
        return false;
    item->state = open ? item->state | TVIS_EXPANDED | TVIS_EXPANDEDONCE : item->state & ~TVIS_EXPANDED;
    changed();
    const TreeItem* chosen = selected ? items.find(selected) : nullptr;
    if (!open && chosen && chosen != item && TreeItems::isWithin(chosen, *item))
        select(handle, TVC_UNKNOWN); // the selection must stay visible
    tell(TVN_ITEMEXPANDEDW, open ? TVE_EXPAND : TVE_COLLAPSE, nullptr, handle);
    return true;
}

void TreeView::toggleBox(HTREEITEM handle) {
    TreeItem* item = items.find(handle);
    if (!item || !(item->state & TVIS_STATEIMAGEMASK))
        return;
    // Flips both bits at once: 0x1000 ^ 0x3000 is 0x2000, and the same step leads back. Items
    // without a box were turned away above.
    item->state ^= unticked ^ ticked;
    redraw();
}

// ---- places ---------------------------------------------------------------------------------------------

void TreeView::changed() {
    layout();
    redraw();
}

void TreeView::layout() {
    // Comes first, as the widths and both scroll ranges below are taken from these rows.
    shown = items.visible();
    icon = iconSize(images);
    const Measure context(window, font());
    // Rows are as high as the taller of text and icon needs: a line of 15 with icons of 16 gives
    // max(19, 18) = 19, icons of 32 give 34.
    rowHeight = std::max(lineHeight(context) + 4, int(icon.cy) + 2);
    int widest = 0;
    for (TreeItem* item : shown) {
        // Widths are measured once and kept, so a layout after a small change doesn't measure
        // every text again.
        if (item->textWidth < 0)
            item->textWidth = textWidth(context, item->text);
        widest = std::max(widest, labelStart(*item) + item->textWidth + 2 * padding);
    }
    across.resize(widest, width(client()), !has(TVS_NOHSCROLL));
    // Only whole rows make up a page: a height of 100 with rows of 19 gives 5. At least 1 is used,
    // so that paging still moves in a very low window.
    down.resize(int(shown.size()), std::max(1, height(client()) / rowHeight));
}

// From the left end of the tree, before it is scrolled.
int TreeView::boxStart(const TreeItem& item) const {
    const bool stepsIn = has(TVS_LINESATROOT) && (has(TVS_HASBUTTONS) || has(TVS_HASLINES));
    return 2 + (item.level() + stepsIn) * indent;
}

// Box and icon take room only where there are any, so labels of one level may start at different
// places. partsOf() relies on the same sums.
int TreeView::labelStart(const TreeItem& item) const {
    return boxStart(item) + (item.state & TVIS_STATEIMAGEMASK ? checkBoxSize() + 4 : 0) +
           (icon.cx ? icon.cx + 2 : 0);
}

// -1 means that the item is hidden below a closed one, or is the root.
int TreeView::rowOf(const TreeItem& item) const {
    const auto found = std::ranges::find(shown, &item);
    return found == shown.end() ? -1 : int(found - shown.begin());
}

// The row must exist. For an item with callback text this notifies the parent, since the label's
// width depends on the text.
TreeView::Parts TreeView::partsOf(int row) const {
    const TreeItem& item = *shown[size_t(row)];
    Parts parts;
    parts.row = client();
    parts.row.top = (row - down.position()) * rowHeight;
    parts.row.bottom = parts.row.top + rowHeight;
    // All parts start as the whole row and get the same top and bottom; the lines below set just
    // the left and right edges.
    parts.button = parts.box = parts.icon = parts.label = parts.row;
    parts.box.left = parts.button.right = boxStart(item) - across.position();
    parts.button.left = parts.button.right - indent;
    parts.icon.right = parts.label.left = labelStart(item) - across.position();
    // Without a check box this equals box.left, so the box is empty and hit() can't report it.
    parts.box.right = parts.icon.left = parts.label.left - (icon.cx ? icon.cx + 2 : 0);
    parts.label.right = parts.label.left + textWidth(Measure(window, font()), textOf(item)) + 2 * padding;
    return parts;
}

TreeView::Hit TreeView::hit(POINT point) const {
    const RECT area = client();
    // With 3 rows scrolled away and rows of 19, y = 40 gives row 3 + 2 = 5.
    const int row = down.position() + point.y / rowHeight;
    if (!PtInRect(&area, point) || row >= int(shown.size()))
        return {};
    TreeItem* const item = shown[size_t(row)];
    const Parts parts = partsOf(row);
    // The edges are tested from left to right, so each test may take for granted that the point
    // lies right of the parts before.
    if (point.x < parts.button.left)
        return {item, TVHT_ONITEMINDENT};
    if (point.x < parts.box.left)
        return {item, has(TVS_HASBUTTONS) && item->hasChildren() ? TVHT_ONITEMBUTTON : TVHT_ONITEMINDENT};
    if (point.x < parts.box.right)
        return {item, TVHT_ONITEMSTATEICON};
    if (point.x < parts.icon.right)
        return {item, TVHT_ONITEMICON};
    return {item, point.x < parts.label.right ? TVHT_ONITEMLABEL : TVHT_ONITEMRIGHT};
}

void TreeView::reveal(HTREEITEM handle) {
    TreeItem* const item = handle ? items.find(handle) : nullptr;
    if (!item)
        return;
    // No row means that some ancestor is closed. All of them are opened directly, without the
    // expanding notifications, so the parent can't refuse here. The root is left out of the loop
    // by its null handle.
    if (rowOf(*item) < 0) {
        for (TreeItem* above = item->parent; above && above->handle; above = above->parent)
            above->state |= TVIS_EXPANDED | TVIS_EXPANDEDONCE;
        changed();
    }
    const int row = rowOf(*item);
    if (row >= 0 && down.reveal(row, row))
        redraw();
}

// ---- painting -------------------------------------------------------------------------------------------

void TreeView::paint(HDC context) {
    const RECT area = client();
    const ItemColours usual = windowColours();
    NMTVCUSTOMDRAW stage{};
    stage.nmcd.hdc = context;
    stage.nmcd.rc = area;
    stage.clrText = usual.text;
    stage.clrTextBk = !enabled() ? GetSysColor(COLOR_3DFACE) : usual.ground;
    platform::fill(context, area, stage.clrTextBk);
    const auto ask = [&](DWORD which) {
        stage.nmcd.dwDrawStage = which;
        return notify(NM_CUSTOMDRAW, stage);
    };
    customDraw(true, 0, ask, [&](bool parentWants) {
        // Handlers may write colours into the record. Each row starts again from this copy, so
        // that one row's colours don't run into the next.
        const NMTVCUSTOMDRAW plain = stage;
        for (int row = down.position(); row < int(shown.size()); ++row) {
            // Rows are painted as long as their top is inside the window, so a partly visible last
            // row is included: with a height of 100 and rows of 19 that makes six, though a page
            // is five.
            if ((row - down.position()) * rowHeight >= area.bottom)
                break;
            stage = plain;
            paintItem(context, row, parentWants, stage);
        }
        stage = plain;
    });
}

void TreeView::paintItem(HDC context, int row, bool parentWants, NMTVCUSTOMDRAW& stage) {
    const SavedContext saved(context);
    const TreeItem& item = *shown[size_t(row)];
    // Copied, as the reference to the item may dangle once a handler has run; the check before
    // paintParts() compares handles for this reason.
    const HTREEITEM handle = item.handle;
    const UINT state = stateOf(item);
    const bool marked = state & (TVIS_SELECTED | TVIS_DROPHILITED);
    const Parts parts = partsOf(row);
    // Marking counts as active while the label editor is open, although the focus is then not in
    // this window, and for a drop target at any time.
    describe({.place = parts.row,
              .id = reinterpret_cast<DWORD_PTR>(handle),
              .data = item.data,
              .marked = marked,
              .active = focused() || labelEditor.field() || state & TVIS_DROPHILITED,
              .staysMarked = has(TVS_SHOWSELALWAYS),
              .focused = handle == selected && focused(),
              .enabled = enabled()},
             stage);
    stage.iLevel = item.level();
    // Kept to notice whether the parent picks another background; such a row is filled even if it
    // isn't marked.
    const COLORREF ground = stage.clrTextBk;
    const auto ask = [&](DWORD which) {
        stage.nmcd.dwDrawStage = which;
        return notify(NM_CUSTOMDRAW, stage);
    };
    customDraw(parentWants, CDDS_ITEM, ask, [&](bool) {
        if (row >= int(shown.size()) || shown[size_t(row)]->handle != handle)
            return; // a handler has changed the tree
        paintParts(context, item, parts, stage, marked, marked || stage.clrTextBk != ground);
    });
}

void TreeView::paintParts(HDC context, const TreeItem& item, const Parts& parts, const NMTVCUSTOMDRAW& stage,
                          bool marked, bool filled) {
    // The part that selection and focus rectangle cover: the whole row, or just the label.
    const RECT marking = has(TVS_FULLROWSELECT) ? parts.row : inflated(parts.label, 0, -1);
    if (filled)
        platform::fill(context, marking, stage.clrTextBk);
    if (has(TVS_HASLINES))
        paintLines(context, item, parts);
    // Without lines or buttons at the root, a top-level button column would start at 2 - 19 = -17,
    // left of the tree's edge, so no button is drawn there. The scroll position is on both sides
    // of the comparison and doesn't matter.
    if (has(TVS_HASBUTTONS) && item.hasChildren() && parts.button.left >= -across.position()) {
        const int side = std::min(onThisScreen(11), indent);
        RECT arrow = centred(parts.button, {side, side});
        // Clears the lines behind the arrow, which is drawn transparent. The marking's colour is
        // used where the marking reaches under the button.
        platform::fill(context, arrow,
                       marking.left <= arrow.left && marked ? stage.clrTextBk : windowColours().ground);
        DrawFrameControl(context, &arrow, DFC_SCROLL,
                         DFCS_TRANSPARENT | (item.expanded() ? DFCS_SCROLLDOWN : DFCS_SCROLLRIGHT));
    }
    if (const UINT box = item.state & TVIS_STATEIMAGEMASK)
        drawCheckBox(context, parts.box, box == ticked, enabled(), marked && has(TVS_FULLROWSELECT));
    if (images)
        ImageList_Draw(images, item.handle == selected ? item.selectedImage : item.image, context,
                       parts.icon.left, parts.row.top + (rowHeight - icon.cy) / 2,
                       ILD_TRANSPARENT | ILD_DPISCALE | (item.state & TVIS_CUT ? ILD_BLEND50 : 0));
    const BoldText bold(context, item.state & TVIS_BOLD);
    SetTextColor(context, stage.clrText);
    // The text is set in by the padding that partsOf() added to the label's width on both sides.
    drawText(context, textOf(item), inflated(parts.label, -padding, 0),
             DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_NOCLIP);
    if (stage.nmcd.uItemState & CDIS_FOCUS)
        DrawFocusRect(context, &marking);
}

void TreeView::paintLines(HDC context, const TreeItem& item, const Parts& parts) {
    const COLORREF colour = mixed(windowColours().ground, GetSysColor(COLOR_3DSHADOW), 50);
    const int middle = (parts.row.top + parts.row.bottom) / 2;
    // The middle of the button column; the item's vertical line runs here.
    int x = (parts.button.left + parts.button.right) / 2;
    if (!has(TVS_LINESATROOT) && item.level() == 0)
        return;
    const bool first = item.level() == 0 && !TreeItems::previous(item);
    platform::fill(context, {x, middle, parts.button.right - 2, middle + 1}, colour);
    // Runs from the row above down to the middle, and on to the bottom only if another sibling
    // follows. The very first item has nothing above it and starts at the middle.
    platform::fill(context,
                   {x, first ? middle : int(parts.row.top), x + 1,
                    TreeItems::next(item) ? int(parts.row.bottom) : middle + 1},
                   colour);
    // Each ancestor with a later sibling has a line passing through this row, one indent further
    // left per level. For the last of its siblings the column stays empty.
    for (const TreeItem* above = item.parent; above && above->handle; above = above->parent) {
        x -= indent;
        if (TreeItems::next(*above) && (above->level() > 0 || has(TVS_LINESATROOT)))
            platform::fill(context, {x, parts.row.top, x + 1, parts.row.bottom}, colour);
    }
}

// ---- keyboard and mouse ---------------------------------------------------------------------------------

void TreeView::press(UINT message, POINT point) {
    const bool left = message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK;
    KillTimer(window, editTimer);
    labelEditor.close(true);
    // Must be read before SetFocus(), as a click that merely brings the focus here shouldn't start
    // label editing. In the same way `wasSelected` is read before select().
    const bool hadFocus = focused();
    SetFocus(window);
    const Hit at = hit(point);
    const HTREEITEM handle = at.item ? at.item->handle : nullptr;
    const bool onBox = at.where == TVHT_ONITEMSTATEICON;
    // A quick second press on a check box counts as another plain click, so each press toggles it.
    const bool twice = (message == WM_LBUTTONDBLCLK || message == WM_RBUTTONDBLCLK) && !onBox;
    if (at.where == TVHT_ONITEMBUTTON && left) {
        expand(handle, TVE_TOGGLE);
        return;
    }
    // With full row selection, the space beside the label belongs to the item too.
    const bool onItem = at.where & TVHT_ONITEM || (has(TVS_FULLROWSELECT) && at.item);
    const bool wasSelected = handle && handle == selected;
    if (left && onItem && !onBox)
        select(handle, TVC_BYMOUSE);

    const PressEnd end = followPress(window, point, left ? WM_LBUTTONUP : WM_RBUTTONUP);
    // The handlers called so far may have destroyed the window, and this object with it; members
    // mustn't be touched before this check.
    if (!IsWindow(window) || end == PressEnd::Lost)
        return;
    if (end == PressEnd::Dragged) {
        // The handle is looked up again, because the item may have gone since the press began.
        if (onItem && !onBox && !has(TVS_DISABLEDRAGDROP) && items.find(handle) && left)
            tell(TVN_BEGINDRAGW, 0, nullptr, handle);
        return;
    }
    // A nonzero answer stops the default action below, except for the check box.
    const LRESULT done = notify(left ? (twice ? NM_DBLCLK : NM_CLICK) : (twice ? NM_RDBLCLK : NM_RCLICK));
    if (!IsWindow(window))
        return;
    if (left && onBox)
        toggleBox(handle); // whatever the parent returned
    else if (left && twice && onItem && !done)
        expand(handle, TVE_TOGGLE);
    else if (left && has(TVS_EDITLABELS) && hadFocus && wasSelected && at.where == TVHT_ONITEMLABEL && !done)
        SetTimer(window, editTimer, machine().doubleClickTime, nullptr);
    else if (!left && !done)
        askForMenu(point);
}

// True means that the key is used up; otherwise it goes on to Control::handle(). The parent hears
// of every key first, even in an empty tree.
bool TreeView::key(UINT key) {
    NMTVKEYDOWN record{};
    record.wVKey = WORD(key);
    notify(TVN_KEYDOWN, record);
    if (!IsWindow(window) || shown.empty())
        return true;
    TreeItem* const item = selected ? items.find(selected) : nullptr;
    switch (key) {
    case VK_LEFT:
        // Left first closes an open branch, and only the next press goes to the parent. At the top
        // level the parent is the root without a handle, and nothing happens.
        if (item && item->expanded() && !item->children.empty())
            expand(selected, TVE_COLLAPSE);
        else if (item && item->parent->handle)
            select(item->parent->handle, TVC_BYKEYBOARD);
        return true;
    case VK_RIGHT:
        // The opposite of Left: open first, then step to the first child.
        if (item && item->hasChildren() && !item->expanded())
            expand(selected, TVE_EXPAND);
        else if (item && !item->children.empty())
            select(item->children.front()->handle, TVC_BYKEYBOARD);
        return true;
    case VK_ADD:
    case VK_SUBTRACT:
        return expand(selected, key == VK_ADD ? TVE_EXPAND : TVE_COLLAPSE), true;
    case VK_SPACE:
        // During type-ahead a space is part of the searched text, so it doesn't toggle the box.
        if (!item || !has(TVS_CHECKBOXES) || typeAhead.typing())
            return false;
        return toggleBox(selected), true;
    case VK_RETURN:
        return notify(NM_RETURN), true;
    }
    // The remaining keys move by rows, counted from the selection, or from -1 if there is none.
    const auto to = rowByKey(key, item ? rowOf(*item) : -1, int(shown.size()), down.page());
    if (to)
        select(shown[size_t(*to)]->handle, TVC_BYKEYBOARD);
    return to.has_value();
}

HWND TreeView::editLabel(HTREEITEM handle) {
    labelEditor.close(true);
    // The item needs a row before partsOf() can place the editor over its label, so closed
    // ancestors are opened first.
    reveal(handle);
    const TreeItem* item = items.find(handle);
    if (!item || !item->handle)
        return nullptr;
    SetFocus(window);
    const auto tell = [this, handle](UINT code, LPWSTR text) {
        NMTVDISPINFOW record{};
        record.item = about(handle);
        record.item.mask |= TVIF_TEXT;
        record.item.pszText = text;
        return notify(code, record);
    };
    // A nonzero answer to TVN_BEGINLABELEDITW forbids the editing.
    const auto allowed = [&] { return !tell(TVN_BEGINLABELEDITW, nullptr); };
    return labelEditor.open(window, font(), partsOf(rowOf(*item)).label, textOf(*item), allowed,
                            [this, handle, tell](std::optional<std::u16string> text) {
                                redraw();
                                // The parent is told of a cancelled edit as well, with a null
                                // text. A new text is kept only if the parent answers nonzero. The
                                // item is sought before and after, since it may be deleted during
                                // editing or by the handler itself.
                                if (!items.find(handle) ||
                                    !tell(TVN_ENDLABELEDITW, text ? text->data() : nullptr) || !text)
                                    return;
                                if (TreeItem* named = items.find(handle)) {
                                    named->text = *text;
                                    named->textWidth = -1;
                                    changed();
                                }
                            });
}

// ---- messages -------------------------------------------------------------------------------------------

LRESULT TreeView::handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_DESTROY:
        // TVI_ROOT stands for everything, so the parent gets TVN_DELETEITEMW for each item and can
        // release its data. Changes of selection aren't reported any more.
        remove(TVI_ROOT, false);
        break;
    case WM_SETFONT:
        // Only the cached widths are dropped here; the font itself is handled further down, in
        // Control::handle().
        items.forgetWidths();
        break;
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
        Control::handle(message, wParam, lParam);
        // On getting the focus without a selection, the first row is selected, so that the
        // keyboard has a place to start from.
        if (message == WM_SETFOCUS && !selected && !shown.empty())
            select(shown.front()->handle, TVC_UNKNOWN);
        return notify(message == WM_SETFOCUS ? NM_SETFOCUS : NM_KILLFOCUS), 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
    case WM_RBUTTONDOWN:
    case WM_RBUTTONDBLCLK:
        return press(message, {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)}), 0;
    case WM_MOUSEMOVE:
        return DefWindowProcW(window, message, wParam, lParam);
    case WM_KEYDOWN:
        if (key(UINT(wParam)))
            return 0;
        break;
    case WM_CHAR: {
        const TreeItem* item = selected ? items.find(selected) : nullptr;
        const auto matches = [&](int row, std::u16string_view start) {
            return beginsWith(shown[size_t(row)]->text, start);
        };
        // Only rows that are shown are searched, so typing never opens a closed branch.
        const int row =
            typeAhead.find(char16_t(wParam), item ? rowOf(*item) : -1, int(shown.size()), matches);
        if (row >= 0)
            select(shown[size_t(row)]->handle, TVC_BYKEYBOARD);
        return 0;
    }
    case WM_TIMER:
        if (wParam == editTimer) {
            // Windows timers repeat until they are killed, and editing should start once.
            KillTimer(window, editTimer);
            editLabel(selected);
            return 0;
        }
        break;
    case WM_MOUSEWHEEL:
        // If there is nothing to scroll, the wheel is left to Control::handle().
        if (down.last() == 0)
            break;
        [[fallthrough]];
    case WM_VSCROLL:
    case WM_HSCROLL:
        // The editor lies over one row's label, which is about to move.
        labelEditor.close(true);
        if (message == WM_HSCROLL   ? across.scroll(wParam, indent)
            : message == WM_VSCROLL ? down.scroll(wParam)
                                    : down.wheel(wParam))
            redraw();
        return 0;
    }
    return ask(message, wParam, lParam);
}

// Gets the tree view's own messages and whatever handle() left over. lParam is read as an item
// only in the cases where it is one; in others it points to a record.
LRESULT TreeView::ask(UINT message, WPARAM wParam, LPARAM lParam) {
    const HTREEITEM handle = reinterpret_cast<HTREEITEM>(lParam);
    switch (message) {
    case TVM_INSERTITEMW:
        return reinterpret_cast<LRESULT>(insert(*reinterpret_cast<const TVINSERTSTRUCTW*>(lParam)));
    case TVM_DELETEITEM:
        return remove(handle);
    case TVM_SETITEMW:
        return set(*reinterpret_cast<const TVITEMW*>(lParam));
    case TVM_GETITEMW:
        return get(*reinterpret_cast<TVITEMW*>(lParam));
    case TVM_GETITEMSTATE: {
        const TreeItem* item = items.find(reinterpret_cast<HTREEITEM>(wParam));
        return item ? LRESULT(stateOf(*item) & UINT(lParam)) : 0;
    }
    case TVM_GETCOUNT:
        return items.count();
    case TVM_GETNEXTITEM: {
        const TreeItem* item = neighbour(handle, UINT(wParam));
        return item ? reinterpret_cast<LRESULT>(item->handle) : 0;
    }
    case TVM_SELECTITEM:
        if (wParam == TVGN_CARET)
            return select(handle, TVC_UNKNOWN);
        if (wParam == TVGN_DROPHILITE)
            dropTarget = handle;
        if (const TreeItem* item = items.find(handle); wParam == TVGN_FIRSTVISIBLE && item)
            down.moveTo(rowOf(*item));
        redraw();
        return TRUE;
    case TVM_EXPAND:
        return expand(handle, UINT(wParam));
    case TVM_ENSUREVISIBLE:
        return reveal(handle), TRUE;
    case TVM_GETITEMRECT: {
        // The record begins with the item and is overwritten by its place.
        HTREEITEM asked;
        std::memcpy(&asked, reinterpret_cast<const void*>(lParam), sizeof asked);
        const TreeItem* item = items.find(asked);
        const int row = item ? rowOf(*item) : -1;
        // A hidden item has no place; the caller's record stays as it was.
        if (row < 0)
            return FALSE;
        const Parts parts = partsOf(row);
        *reinterpret_cast<RECT*>(lParam) = wParam ? parts.label : parts.row;
        return TRUE;
    }
    case TVM_HITTEST: {
        auto& info = *reinterpret_cast<TVHITTESTINFO*>(lParam);
        const Hit found = hit(info.pt);
        info.flags = found.where;
        info.hItem = found.item ? found.item->handle : nullptr;
        return reinterpret_cast<LRESULT>(info.hItem);
    }
    case TVM_GETIMAGELIST:
        return reinterpret_cast<LRESULT>(images);
    case TVM_SETIMAGELIST: {
        if (wParam != 0) // check boxes are drawn, not taken from a list
            return 0;
        // The former list goes back to the caller; neither list is destroyed here. Row height and
        // label positions depend on the icon size, so a new layout must follow.
        const HIMAGELIST former = std::exchange(images, reinterpret_cast<HIMAGELIST>(lParam));
        changed();
        return reinterpret_cast<LRESULT>(former);
    }
    }
    return Control::handle(message, wParam, lParam);
}

} // namespace

LRESULT treeViewProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return controlProcedure<TreeView>(window, message, wParam, lParam);
}

} // namespace platform
