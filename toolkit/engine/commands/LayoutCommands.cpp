// The elements of a page: what they are, where they lie, how they are grouped and in which order they are
// read.
#include "toolkit/engine/commands/Commands.h"

#include "platform/core/Rectangles.h"
#include "toolkit/engine/LLENodes.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/layout/FittingColumns.h"
#include "toolkit/engine/redaction/MarkedInk.h"
#include "toolkit/engine/tree/Borders.h"
#include "toolkit/engine/tree/Lists.h"
#include "toolkit/engine/tree/Nodes.h"
#include "toolkit/engine/tree/Rows.h"
#include "toolkit/kernel/ReadPage.h"

#include <algorithm>

using namespace store;

namespace engine {

namespace {

// Refuses parts, cells and form fields.
const NodePlace& element(const Change& change, _LS_OBJID id) {
    const NodePlace& place = change.tree().placeOf(change.node(id));
    // A part has no parent, which is why that is tested before the parent's kind is read. What
    // hangs directly below a table is a cell.
    require(place.parent && place.parent->kind != LayoutKind::Table && place.node->kind != LayoutKind::Form);
    return place;
}

bool isNamed(const std::vector<_LS_OBJID>& ids, const NodeRef& node) {
    return std::ranges::count(ids, node->id) > 0;
}

// The element keeps the zone that it had through its group.
NodeRef takeOut(Change& change, _LS_OBJID id) {
    // The zone in the place counts the group's as well, so it has to be read before the removal
    // cuts the node off from that group. The node is copied only if its own zone differs.
    const LONG zone = element(change, id).zone;
    const NodeRef node = change.removeNode(id);
    return node->zone == zone ? node : changed(*node, [&](TextNode& copy) { copy.zone = zone; });
}

// In reading order. What lies in a group that is named too goes with the group.
std::vector<NodeRef> takeOut(Change& change, const std::vector<_LS_OBJID>& ids) {
    // All ids are checked before the first removal, because a member that goes with its group
    // could not be looked up afterwards.
    for (const _LS_OBJID id : ids)
        element(change, id);
    std::vector<NodeRef> taken;
    // Each removal alters the change's tree, so the loop runs over a copy and asks the current
    // tree whether the node is still there. With group 5 and its member 7 both named, 5 is taken
    // first, 7 is no longer found, and the result holds 5 alone. This relies on nodes() giving a
    // group before its members.
    const PageTree before = change.tree();
    for (const NodePlace& place : before.nodes())
        if (std::ranges::count(ids, place.node->id) && change.tree().find(place.node->id))
            taken.push_back(takeOut(change, place.node->id));
    return taken;
}

// Works upwards from the element's parent until there is no parent or one that is not a group. A
// group only grows here: if it spans 0 to 100 and a member now ends at 130, it spans 0 to 130, and
// it keeps that width when the member moves back.
void growGroupsAround(Change& change, _LS_OBJID id) {
    const TextNode* parent = change.tree().placeOf(change.node(id)).parent;
    if (!parent || !isGroup(*parent))
        return;
    id = parent->id;
    change.changeNode(id, [](TextNode& group) {
        RECT bound = boundOf(group.children);
        UnionRect(&bound, &bound, &group.shape.bound);
        if (!EqualRect(&bound, &group.shape.bound))
            setShape(group, bound);
    });
    growGroupsAround(change, id);
}

// ---- converting ----

std::vector<ParagraphRef> readFromPicture(const Session& session, const TextNode& node) {
    // A node with pixels of its own is read from those, over their whole size starting at 0, 0.
    // Any other node is read from the page's picture, at the place it has there.
    const auto picture = node.pixels ? node.pixels : session.page()->picture;
    require(picture != nullptr);
    const auto zone = std::make_shared<Zone>();
    zone->id = 1;
    zone->data.type = HM::ZT_TEXT;
    zone->data.shape = node.pixels ? RECT{0, 0, picture->sizeInTwips().cx, picture->sizeInTwips().cy}
                                   : node.placeOnPicture();
    const ReadingResult read = KernelReadPage(ReadingJob(picture, {zone}, false, session.sid),
                                              [&](int percent) { return session.reportProgress(percent); });
    // A reading that was stopped is refused like a bad argument. One that ended without text for
    // another reason reports LLE_ERROR_COMMAND.
    require(read.failure != ReadFailure::Stopped);
    if (!read.text)
        session.fail(LLE_ERROR_COMMAND);

    std::vector<ParagraphRef> paragraphs;
    const std::vector<RECT> marked = LLEFindMarkedInk(*session.page());
    const PageTree tree(LLECheckReadText(*read.text, session.sid));
    for (const ParagraphPlace& place : tree.paragraphs()) {
        // The letters are changed below, so this works on a copy of the tree's paragraph.
        auto paragraph = std::make_shared<Paragraph>(*place.paragraph);
        for (LLELetter& letter : paragraph->letters)
            if (node.pixels)
                letter.place = {}; // places count on the page's picture only
            else // marked for redaction before it became a picture, or where its text has gone since
                markInk(letter, marked);
        paragraphs.push_back(paragraph);
    }
    return paragraphs;
}

// Gathers a group's text member by member, in the order of its children and through nested groups,
// leaving out lines. A node that is neither group nor table and has no paragraphs is read from its
// picture.
std::vector<ParagraphRef> textOf(const Session& session, const TextNode& node) {
    std::vector<ParagraphRef> paragraphs;
    if (isGroup(node)) {
        for (const NodeRef& member : node.children)
            if (!isLine(*member))
                std::ranges::copy(textOf(session, *member), std::back_inserter(paragraphs));
    } else {
        paragraphs = node.kind == LayoutKind::Table ? rowsAsParagraphs(node)
                     : node.paragraphs.empty()      ? readFromPicture(session, node)
                                                    : node.paragraphs;
    }
    // Callers can count on at least one paragraph, even for a group that holds nothing but lines.
    if (paragraphs.empty())
        paragraphs = {emptyParagraph()};
    return paragraphs;
}

// A group's place is put together from its members, down through nested groups. UnionRect ignores
// empty rectangles, so the zero start value does not pull the result towards the origin.
RECT placeOnPicture(const TextNode& node) {
    if (!isGroup(node))
        return node.placeOnPicture().bound;
    RECT all{};
    for (const NodeRef& member : node.children) {
        const RECT own = placeOnPicture(*member);
        UnionRect(&all, &all, &own);
    }
    return all;
}

void convert(const Session& session, Change& change, TextNode& node, LayoutKind kind) {
    if (node.kind == kind || isLine(node)) // a line that is selected among others stays
        return;
    // The text must be fetched before anything is cleared, since it comes from the children,
    // paragraphs or pixels that go below. A picture gets no text; if it is converted back later,
    // textOf finds no paragraphs and reads the page's picture again.
    const auto text = kind == LayoutKind::Picture ? std::vector<ParagraphRef>() : textOf(session, node);
    // This has to come before the new kind is set and the children are cleared, as both the test
    // and the place depend on them.
    if (isGroup(node)) // its members may have been moved one by one
        node.source = LLEShape(placeOnPicture(node));
    node.kind = kind;
    node.pixels.reset();
    node.children.clear();
    node.paragraphs.clear();
    if (kind == LayoutKind::TextBox)
        node.paragraphs = text;
    if (kind == LayoutKind::Table) {
        setShape(node, node.shape.bound);
        node.border = {};
        node.children = paragraphsAsCells(text, node.shape.bound, change);
        fitColumns(node);
    }
}

// ---- the outline ----

void moveParagraph(Change& change, const LLEOutlineNode& moved, const LLEOutlineNode& target, bool before) {
    const size_t from = size_t(moved.parent->Find(&moved));
    // The index to insert at: the target's own for before, one more for behind.
    size_t to = size_t(target.parent->Find(&target)) + !before;
    const auto& source = change.node(moved.id).paragraphs;
    // Positions in the outline serve as indices into the paragraphs, so both must have the same
    // number of entries. A box may not give away its only paragraph.
    require(source.size() == size_t(moved.parent->count) && source.size() > 1 &&
            change.node(target.id).paragraphs.size() == size_t(target.parent->count));
    const ParagraphRef paragraph = source[from];
    // Within one box the removal shifts everything behind it forward by one. Moving b behind d in
    // a b c d e gives from 1 and to 4, which becomes 3: after the removal a c d e is left, and
    // inserting at 3 yields a c d b e. If both are then equal, the paragraph is already there.
    to -= moved.id == target.id && from < to;
    if (moved.id == target.id && from == to)
        return;
    change.changeNode(moved.id,
                      [&](TextNode& box) { box.paragraphs.erase(box.paragraphs.begin() + int(from)); });
    change.changeNode(target.id, [&](TextNode& box) {
        const auto& others = box.paragraphs;
        Paragraph item = *paragraph;
        // The neighbours are taken after the removal and before the insertion, so they are the
        // ones the paragraph will stand between. At either end of the box one is null.
        joinLists({&item, 1}, {nullptr, to > 0 ? others[to - 1].get() : nullptr,
                               to < others.size() ? others[to].get() : nullptr});
        box.paragraphs.insert(box.paragraphs.begin() + int(to), std::make_shared<Paragraph>(item));
    });
}

void moveElement(Change& change, _LS_OBJID moved, _LS_OBJID target, bool before) {
    const NodeRef node = takeOut(change, moved);
    // The target is looked up after the removal, so its position needs no correction as in
    // moveParagraph. The element joins the target's parent, which may take it into a group or out
    // of one.
    change.changeNode(element(change, target).parent->id, [&](TextNode& parent) {
        parent.children.insert(std::ranges::find(parent.children, target, &TextNode::id) + !before, node);
    });
    growGroupsAround(change, moved);
}

// LLC_RESHAPE and LLC_ELEMENTBORDER are for elements, their two counterparts for fields.
void requireFitting(const Call& call, const Change& change, _LS_OBJID id) {
    if (call.code == LLC_RESHAPE || call.code == LLC_ELEMENTBORDER)
        element(change, id);
    else
        require(change.node(id).kind == LayoutKind::Form);
}

} // namespace

// Also refuses edges in the wrong order, but allows a width or height of zero, which a level or
// upright line has.
void requireOnPage(const RECT& bound) {
    require(bound.left >= -farthest && bound.left <= bound.right && bound.right <= farthest &&
            bound.top >= -farthest && bound.top <= bound.bottom && bound.bottom <= farthest);
}

void convertElements(Call& call) {
    constexpr LayoutKind kinds[] = {LayoutKind::TextBox, LayoutKind::Picture, LayoutKind::Table};
    // The number itself is the index, so the table must keep the order of the LLE_CONVERT
    // constants.
    const LayoutKind kind = kinds[call.number(LLE_CONVERT_TEXT, LLE_CONVERT_TABLE)];
    const auto ids = call.ids();
    call.edit([&](Change& change) {
        for (const _LS_OBJID id : ids) {
            element(change, id);
            change.changeNode(id, [&](TextNode& node) { convert(call.session, change, node, kind); });
        }
    });
}

void groupElements(Call& call) {
    const auto ids = call.ids();
    call.edit([&](Change& change) {
        const TextNode* parent = element(change, ids.front()).parent;
        for (const _LS_OBJID id : ids)
            require(element(change, id).parent == parent);
        change.changeNode(parent->id, [&](TextNode& container) {
            const auto isMember = [&](const NodeRef& node) { return isNamed(ids, node); };
            const auto group =
                newNode(change.newId(), call.code == LLC_FRAME ? LayoutKind::Frame : LayoutKind::Columns, {});
            // Members keep the container's order, not that of the ids, and the group takes the
            // slot of the first one. From A B C D with D and B named comes A G C, where G holds B
            // and D. G has a new id, so the final erase_if leaves it alone.
            std::ranges::copy_if(container.children, std::back_inserter(group->children), isMember);
            group->shape = boundOf(group->children);
            *std::ranges::find_if(container.children, isMember) = group;
            std::erase_if(container.children, isMember);
        });
    });
}

void ungroupElements(Call& call) {
    const auto ids = call.ids();
    call.edit([&](Change& change) {
        for (const _LS_OBJID id : ids) {
            const NodePlace& place = element(change, id);
            require(isGroup(*place.node));
            std::vector<NodeRef> members = place.node->children;
            // Members without a zone of their own had the group's, and would lose it with the
            // group.
            for (NodeRef& member : members)
                if (!member->zone && place.node->zone)
                    member = changed(*member, [&](TextNode& copy) { copy.zone = place.node->zone; });
            change.changeNode(place.parent->id, [&](TextNode& parent) {
                // The members go where the group was, in their order: A G D with B and C in G
                // becomes A B C D.
                const auto behind =
                    parent.children.erase(std::ranges::find(parent.children, id, &TextNode::id));
                parent.children.insert(behind, members.begin(), members.end());
            });
        }
    });
}

void reorderElements(Call& call) {
    const _LS_OBJID containerId = call.id();
    const auto ids = call.ids();
    call.edit([&](Change& change) {
        for (const _LS_OBJID id : ids)
            require(element(change, id).parent->id == containerId);
        change.changeNode(containerId, [&](TextNode& container) {
            // Only the slots of named elements are refilled, in the order of the ids; the others
            // stay. A B C D with the ids D, A becomes D B C A. The search needs the old list
            // because slots are overwritten on the way.
            const std::vector<NodeRef> old = container.children;
            auto next = ids.begin();
            for (NodeRef& slot : container.children)
                if (isNamed(ids, slot))
                    slot = *std::ranges::find(old, *next++, &TextNode::id);
        });
    });
}

void eraseElements(Call& call) {
    const auto ids = call.ids();
    call.edit([&](Change& change) { takeOut(change, ids); });
}

void moveElementsToPart(Call& call) {
    // The same number serves as LayoutKind and as index into the page's parts, so both have to
    // keep the order of the LLE_PART constants.
    const size_t part = size_t(call.number(LLE_PART_BODY, LLE_PART_FOOTER) - LLE_PART_BODY);
    const LayoutKind kind = LayoutKind(part);
    auto ids = call.ids();
    call.edit([&](Change& change) {
        // Elements that are in this part already stay where they are, and if no others are left
        // the page is not touched.
        std::erase_if(ids, [&](_LS_OBJID id) { return element(change, id).part == kind; });
        if (ids.empty())
            return;
        const std::vector<NodeRef> moved = takeOut(change, ids);
        change.changePage([&](PageText& page) {
            // The page may not have this part yet; then it is created around the moved elements.
            // They are appended in reading order. The body keeps its shape, while other parts are
            // fitted to their children.
            NodeRef& target = *page.parts()[part];
            target = changed(target ? *target : *newNode(change.newId(), kind, boundOf(moved)),
                             [&](TextNode& copy) {
                                 copy.children.insert(copy.children.end(), moved.begin(), moved.end());
                                 if (kind != LayoutKind::Body)
                                     copy.shape = boundOf(copy.children);
                             });
        });
    });
}

// The outline's nodes are moved too, so that they still stand for their paragraphs in the next call.
void moveInOutline(Call& call) {
    LLEOutlineNode* moved = call.pointer<LLEOutlineNode*>();
    LLEOutlineNode* target = call.pointer<LLEOutlineNode*>();
    const bool before = call.number();
    require(moved->parent && target->parent);
    const bool movesParagraph = moved->kind == LLEOutlineNode::Paragraph;
    // An element that is dropped on a paragraph goes beside the box of that paragraph. The check
    // below then also refuses dropping a box on its own paragraphs.
    if (!movesParagraph && target->kind == LLEOutlineNode::Paragraph)
        target = target->parent;
    require(moved != target && movesParagraph == (target->kind == LLEOutlineNode::Paragraph));
    call.edit([&](Change& change) {
        if (movesParagraph)
            moveParagraph(change, *moved, *target, before);
        else
            moveElement(change, moved->id, target->id, before);
    });
    // The outline follows only after the edit, because moveParagraph takes its indices from the
    // outline as it was. After(target) is asked once the node is unlinked, so it cannot return the
    // moved node itself.
    moved->parent->Unlink(moved);
    target->parent->Link(moved, before ? target : target->parent->After(target));
    // A paragraph's outline node carries the id of its box, which may be another one now.
    if (movesParagraph)
        moved->id = target->id;
}

void reshapeNode(Call& call) {
    const _LS_OBJID id = call.id();
    LLEShape shape = call.record<LLEShape>();
    // Checked before the edit, since for a line these values are added to the old edges and huge
    // ones could overflow.
    for (const int edge : {shape.bound.left, shape.bound.top, shape.bound.right, shape.bound.bottom})
        require(edge >= -farthest && edge <= farthest);
    call.edit([&](Change& change) {
        requireFitting(call, change, id);
        change.changeNode(id, [&](TextNode& node) {
            const RECT old = node.shape.bound, offsets = shape.bound;
            if (isLine(node)) {
                // For a line the record holds offsets for each edge: 100, 200, 500, 200 with 0, 0,
                // 50, 0 becomes 100, 200, 550, 200. It may be level or upright, but not shrink to
                // a point.
                shape = RECT{old.left + offsets.left, old.top + offsets.top, old.right + offsets.right,
                             old.bottom + offsets.bottom};
                require(shape.bound.left != shape.bound.right || shape.bound.top != shape.bound.bottom);
            } else {
                // A table is a plain rectangle, so only the bound of the given shape is used.
                if (node.kind == LayoutKind::Table)
                    shape = RECT(shape.bound);
                shape.Normalize();
                shape.Update();
                require(!shape.IsShapeEmpty() && node.field != FormKind::Cell);
            }
            requireOnPage(shape.bound);
            reshape(node, shape);
        });
        // Runs after the node has its new shape, because the groups are measured from their
        // children.
        growGroupsAround(change, id);
    });
}

void setNodeBorder(Call& call) {
    const _LS_OBJID id = call.id();
    const auto& border = call.record<LLEBorderAttr>();
    require(border.IsValid());
    call.edit([&](Change& change) {
        requireFitting(call, change, id);
        change.changeNode(id, [&](TextNode& node) { setBorder(node, border); });
    });
}

} // namespace engine
