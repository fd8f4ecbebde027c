// The fields of forms: making them, arranging them, and laying out their lines, elements and cells.
#include "toolkit/engine/commands/Commands.h"

#include "toolkit/engine/tree/Nodes.h"

#include <algorithm>

using namespace store;

namespace engine {

namespace {

// Carries out the commands that create form fields, align, stack and erase them, set their tab
// order and divide them into parts. The commands read their arguments from the call and make their
// changes inside call.edit, where a failed require refuses the command. Those aimed at one field
// go through changeField, which checks its kind first. Fill-text lines and comb elements are
// computed as rectangles and handed to setChildren, while a table matches its cells to a grid.
// Arguments are consumed in sequence, so the order of the reads is part of each command's format.
constexpr int fillLineHeight = 360;
constexpr int mostChildren = 1000;

const TextNode& field(const Change& change, _LS_OBJID id) {
    const TextNode& node = change.node(id);
    require(node.kind == LayoutKind::Form);
    return node;
}

// Runs a command on the field that its first argument names, which must be of one of these kinds if any is
// given.
void changeField(Call& call, std::initializer_list<FormKind> kinds,
                 const std::function<void(TextNode&, Change&)>& changeNode) {
    // The id has to be taken before the edit starts, because changeNode may go on to read the
    // arguments that follow it.
    const _LS_OBJID id = call.id();
    call.edit([&](Change& change) {
        const FormKind kind = field(change, id).field;
        require(kinds.size() == 0 || std::ranges::count(kinds, kind));
        change.changeNode(id, [&](TextNode& node) { changeNode(node, change); });
    });
}

LLEBorderAttr firstBorderOf(FormKind kind) {
    switch (kind) {
    case FormKind::Line:
        return frameOf(thinLine, LLE_SCOPE_LINE);
    case FormKind::FillTextLine:
        // Of the four lines only the last is drawn, so a text line is no closed box like a comb
        // element.
        return {.scope = LLE_SCOPE_FRAME, .lines = {{}, {}, {}, thinLine}};
    case FormKind::Rectangle:
    case FormKind::CheckBox:
    case FormKind::CircleText:
    case FormKind::Data:
    case FormKind::Cell:
    case FormKind::CombElement:
        return frameOf(thinLine);
    default:
        return {};
    }
}

std::shared_ptr<TextNode> makeField(Change& change, FormKind kind, const RECT& place) {
    auto node = newNode(change.newId(), LayoutKind::Form, place, kind);
    node->border = firstBorderOf(kind);
    // A cell comes with a text field of the same rectangle inside it. The recursion ends there, as
    // a text field gets no child.
    if (kind == FormKind::Cell)
        node->children = {makeField(change, FormKind::Text, place)};
    return node;
}

// Children that are there keep their ids and attributes; new ones look like the last.
void setChildren(TextNode& node, Change& change, FormKind kind, const std::vector<RECT>& places) {
    // This only ever shortens the list, dropping children from its end. Missing ones are added in
    // the loop, so no empty slots arise.
    node.children.resize(std::min(node.children.size(), places.size()));
    for (size_t i = 0; i < places.size(); ++i) {
        requireOnPage(places[i]);
        // Dividing too little room among too many children gives empty rectangles, and the whole
        // command is refused then.
        require(!IsRectEmpty(&places[i]));
        if (i == node.children.size()) {
            const auto child = makeField(change, kind, places[i]);
            // The first child has no sibling to copy from and keeps the border of its kind. Asking
            // for back() on the empty list would be undefined.
            child->border = i > 0 ? node.children.back()->border : child->border;
            node.children.push_back(child);
        } else if (!EqualRect(&places[i], &node.children[i]->shape.bound)) {
            node.children[i] = changed(*node.children[i], [&](TextNode& copy) { reshape(copy, places[i]); });
        }
    }
    // The field takes its bounds from its children, so it may shrink or grow: three lines of
    // height 400 from top 1000 make it end at 2200.
    setShape(node, boundOf(node.children));
}

void layOutLines(TextNode& node, Change& change, int count, int height) {
    RECT bound = node.shape.bound;
    // A given height decides the size of the whole field; with LLE_SHARE_ROOM the field keeps its
    // height and the lines divide it.
    if (height != LLE_SHARE_ROOM)
        bound.bottom = bound.top + count * height;
    const Grid grid(bound, count, 1);
    std::vector<RECT> places;
    for (int line = 0; line < count; ++line)
        places.push_back(grid.rectOf({0, line, 1, line + 1}));
    setChildren(node, change, FormKind::FillTextLine, places);
}

void layOutComb(TextNode& node, Change& change, int count, int width, int gap) {
    RECT bound = node.shape.bound;
    // The room that the elements leave is spread over the gaps between them: four elements of 220
    // in a comb of 1000 leave 120, which makes three gaps of 40. Elements that need more than the
    // comb has get no gap and widen it. A single element has no gaps, and count - 1 would divide
    // by zero.
    if (gap == LLE_SHARE_ROOM)
        gap = width == LLE_SHARE_ROOM || count == 1
                  ? 0
                  : std::max((bound.right - bound.left - count * width) / (count - 1), 0);
    // Each column of the grid is an element and the gap behind it.
    bound.right = width == LLE_SHARE_ROOM ? bound.right + gap : bound.left + count * (width + gap);
    // In that example the grid is 1040 wide with columns of 260, so the last element ends at 1000
    // once its gap is cut off.
    const Grid grid(bound, 1, count);
    std::vector<RECT> places;
    for (int element = 0; element < count; ++element) {
        places.push_back(grid.rectOf({element, 0, element + 1, 1}));
        // A gap as wide as its column or wider leaves an empty rectangle, which setChildren
        // refuses.
        places.back().right -= gap;
    }
    setChildren(node, change, FormKind::CombElement, places);
}

// Cells that still fit into the grid keep their fields.
void layOutTable(TextNode& table, Change& change, const Grid& grid) {
    const CellBlock whole{0, 0, grid.columns(), grid.rows()};
    std::erase_if(table.children, [&](const NodeRef& cell) { return !whole.contains(*cell); });
    // The loop looks cells up in this copy, so the cells it adds to the table have no influence on
    // which positions count as free.
    const TextNode kept = table;
    for (int row = 0; row < grid.rows(); ++row)
        for (int column = 0; column < grid.columns(); ++column)
            if (!cellAt(kept, row, column)) {
                const auto cell =
                    makeField(change, FormKind::Cell, grid.rectOf({column, row, column + 1, row + 1}));
                cell->cell = {row, column};
                table.children.push_back(cell);
            }
    // Cells that were kept have not been touched by the loop, so the grid is applied to the table
    // as a whole at the end.
    applyGrid(table, grid);
}

RECT placeOfNewField(Call& call, FormKind kind) {
    if (kind != FormKind::Line) {
        const RECT place = call.record<RECT>();
        require(!IsRectEmpty(&place));
        return place;
    }
    // Each declarator is evaluated before the next, which fixes the order in which the four
    // arguments are read.
    const int x1 = call.number(), y1 = call.number(), x2 = call.number(), y2 = call.number();
    // A level or upright line has an empty rectangle, so IsRectEmpty can't be the test here; only
    // two equal points are refused.
    require(x1 != x2 || y1 != y2);
    return {std::min(x1, x2), std::min(y1, y2), std::max(x1, x2), std::max(y1, y2)};
}

// How far `bound` has to move to line up with `focus`.
POINT offsetToAlign(const RECT& bound, const RECT& focus, int edge) {
    const RECT apart{focus.left - bound.left, focus.top - bound.top, focus.right - bound.right,
                     focus.bottom - bound.bottom};
    // The entries are picked by position and must follow the order of the LLE_FIELDS_ constants.
    // Centring takes the mean of both edge distances: from 0..100 to 100..300 they are 100 and
    // 200, so the field moves by 150 and both centres lie at 200.
    const POINT offsets[] = {{apart.left, 0},
                             {0, apart.top},
                             {apart.right, 0},
                             {0, apart.bottom},
                             {(apart.left + apart.right) / 2, 0},
                             {0, (apart.top + apart.bottom) / 2}};
    return offsets[edge];
}

// A field may stick out of its form, as some are recognised, but no command takes it further out.
void requireInForm(const Change& change, _LS_OBJID id, const RECT& former) {
    const TextNode& node = change.node(id);
    // The nearest enclosing form counts, however many tables or cells lie between. A field without
    // one passes, as does one that hasn't moved.
    const TextNode* form = change.tree().placeOf(node).parent;
    while (form && form->field != FormKind::Form)
        form = change.tree().placeOf(*form).parent;
    const RECT now = node.shape.bound;
    if (!form || EqualRect(&now, &former))
        return;
    const RECT& limits = form->shape.bound;
    // Each side may reach as far as the form or as far as it did before, whichever is further out.
    // With a form ending at 1000, a field that ended at 1050 may end at 1050 again but not at
    // 1060.
    require(now.left >= std::min(limits.left, former.left) && now.top >= std::min(limits.top, former.top) &&
            now.right <= std::max(limits.right, former.right) &&
            now.bottom <= std::max(limits.bottom, former.bottom));
}

// Cells, comb elements and lines lie where their field puts them.
bool isFixedInParent(const TextNode& node) { return node.field > FormKind::Data; }

} // namespace

void newField(Call& call) {
    // The command codes from LLC_NEWFIELD on run parallel to the kinds from Text on, so the two
    // orders must be changed together.
    const FormKind kind = FormKind(call.code - LLC_NEWFIELD + int(FormKind::Text));
    changeField(call, {FormKind::Form, FormKind::Cell}, [&](TextNode& container, Change& change) {
        const RECT place = placeOfNewField(call, kind);
        requireOnPage(place);
        const auto node = makeField(change, kind, place);
        // The height gives the number of lines, which then share it: 1500 / 360 makes 4 lines of
        // 375. A low field still gets one.
        if (kind == FormKind::FillText)
            layOutLines(*node, change, std::max((place.bottom - place.top) / fillLineHeight, 1),
                        LLE_SHARE_ROOM);
        if (kind == FormKind::Comb)
            layOutComb(*node, change, call.number(1, mostChildren), LLE_SHARE_ROOM, 0);
        if (kind == FormKind::Table) {
            // Rows are read first because they limit the columns: together they can't make more
            // than mostCells cells.
            const int rows = call.number(1, mostChildren), columns = call.number(1, mostCells / rows);
            layOutTable(*node, change, Grid(place, rows, columns));
        }
        container.children.push_back(node);
    });
}

void alignFields(Call& call) {
    const int edge = call.number(LLE_FIELDS_LEFT, LLE_FIELDS_MIDDLEDOWN);
    const auto ids = call.array<_LS_OBJID>();
    // The focus is given as an index into the list. For an empty list the upper limit is -1, so no
    // index fits.
    const _LS_OBJID focusId = ids[size_t(call.number(0, int(ids.size()) - 1))];
    call.edit([&](Change& change) {
        // Taken as a copy before anything moves. The focus is in the list itself, but its distance
        // to its own bounds is zero, so it stays.
        const RECT focus = field(change, focusId).shape.bound;
        for (const _LS_OBJID id : ids)
            if (const RECT former = field(change, id).shape.bound; !isFixedInParent(field(change, id))) {
                // `former` is a copy too, since requireInForm compares it with the bounds after
                // the move.
                const POINT offset = offsetToAlign(former, focus, edge);
                change.changeNode(id, [&](TextNode& node) { moveBy(node, offset.x, offset.y); });
                requireInForm(change, id, former);
            }
    });
}

// Later siblings are drawn over earlier ones.
void orderFields(Call& call) {
    const bool toFront = call.number(LLE_ORDER_FRONT, LLE_ORDER_BACK) == LLE_ORDER_FRONT;
    const auto ids = call.ids();
    call.edit([&](Change& change) {
        for (const _LS_OBJID id : ids) {
            const TextNode& node = field(change, id);
            if (!isFixedInParent(node))
                change.changeNode(change.tree().placeOf(node).parent->id, [&](TextNode& parent) {
                    std::stable_partition(parent.children.begin(), parent.children.end(),
                                          [&](const NodeRef& child) {
                                              // What satisfies this goes first. To the front, the
                                              // others do, which leaves the chosen ones last: A
                                              // and C of A B C D give B D A C. The order within
                                              // both groups stays, so a further pass for another
                                              // chosen sibling changes nothing.
                                              return (std::ranges::count(ids, child->id) > 0) != toFront;
                                          });
                });
        }
    });
}

void setTabOrder(Call& call) {
    const auto ids = call.ids();
    call.edit([&](Change& change) {
        std::vector<LONG> order;
        for (const _LS_OBJID id : ids)
            order.push_back(field(change, id).id.second);
        if (order != change.tree().text().tabOrder)
            change.changePage([&](PageText& page) { page.tabOrder = order; });
    });
}

void eraseFields(Call& call) {
    const auto ids = call.ids();
    call.edit([&](Change& change) {
        // All ids are checked while every node is still there; in the loop below, a child may
        // already have gone with its parent.
        for (const _LS_OBJID id : ids)
            field(change, id);
        for (const _LS_OBJID id : ids) // a cell goes only with its table, a child may be gone with its parent
            if (const NodePlace* place = change.tree().find(id);
                place && place->node->field != FormKind::Cell)
                change.removeNode(id);
    });
}

void setFormData(Call& call) {
    // The empty list of kinds lets a field of any kind take form data.
    changeField(call, {}, [&](TextNode& node, Change&) { node.formData = call.record<LLEFormData>(); });
}

void setInputLine(Call& call) {
    changeField(call, {FormKind::CombElement, FormKind::FillTextLine},
                [&](TextNode& node, Change&) { node.inputLine = call.record<LLEInputLineAttr>(); });
}

void setTextLines(Call& call) {
    changeField(call, {FormKind::FillText}, [&](TextNode& node, Change& change) {
        const int count = call.number(1, mostChildren), height = call.number(LLE_SHARE_ROOM, farthest);
        layOutLines(node, change, count, height);
    });
}

void setCombCells(Call& call) {
    changeField(call, {FormKind::Comb}, [&](TextNode& node, Change& change) {
        // If both width and gap are LLE_SHARE_ROOM, the elements divide the present width of the
        // comb without gaps.
        const int count = call.number(1, mostChildren), width = call.number(LLE_SHARE_ROOM, farthest),
                  gap = call.number(LLE_SHARE_ROOM, farthest);
        layOutComb(node, change, count, width, gap);
    });
}

void setFieldTable(Call& call) {
    changeField(call, {FormKind::Table}, [&](TextNode& node, Change& change) {
        // The top left corner stays where it is, and the grid is built from there with the given
        // record.
        layOutTable(node, change, gridFrom(node.shape.GetTopLeft(), call.record<LLETableAttr>()));
    });
}

} // namespace engine
