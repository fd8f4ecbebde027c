// Putting a piece of a page, read from the clipboard's bytes, in place of the selection.
#include "toolkit/engine/commands/Commands.h"

#include "toolkit/engine/commands/CellPaster.h"
#include "toolkit/engine/formats/Readers.h"
#include "toolkit/engine/layout/Geometry.h"
#include "toolkit/engine/layout/Overflow.h"
#include "toolkit/engine/tree/Nodes.h"
#include "toolkit/engine/tree/Rows.h"
#include "toolkit/engine/tree/StyleTransfer.h"

#include <algorithm>
#include <map>

using namespace store;

namespace engine {

namespace {

// An inserted element keeps elementGap between itself and the text above and below it. The text
// box below it becomes at least lineHeight tall, even if nothing was left under the cut.
constexpr int lineHeight = 240, elementGap = 80;

// Serves for one paste. Paragraphs gather in `pending` while `position` stays put; they go into
// the tree together once an element has to stand between them or the piece ends. `session` and
// `change` are held by reference, so both must outlive the object.
class Paster {
public:
    Paster(Session& session, Change& change, const TextRef& piece, bool fromSamePage)
        : session(session), change(change), copied(piece), fromSamePage(fromSamePage) {}

    // Selected cells are tried first. Otherwise the selection is erased, the parts of the piece go
    // in one after the other at `position`, and the caret ends up behind them.
    void paste() {
        const PageText& piece = copied.text();
        const Selection& selection = session.selection();
        // When pasteIntoCells declines, the body is adopted a second time further down and gets
        // fresh ids again. Its lists keep the ids chosen here, because `lists` remembers them.
        if (selection.table(change.tree()) && piece.body &&
            pasteIntoCells(change, selection, *adopted(*piece.body)))
            return;
        // Read before eraseSelected, which takes these letters out of the tree.
        const std::vector<LLELetter> replaced = selection.letters(change.tree());
        const int start = position = eraseSelected(change, selection, true);
        // With nothing selected, the paste may continue a passage that is already being retyped
        // around the caret, and retypedAt finds it. Otherwise the passage begins empty at `start`,
        // with the erased letters as what it replaces.
        Retyping passage = replaced.empty() ? retypedAt(change, session, {start, start})
                                            : Retyping{{start, start}, replaced};
        for (const NodeRef* part : piece.parts())
            if (*part)
                add(*adopted(**part));
        insertPending();
        change.placeCaret(position);
        // The passage grows by what was pasted: if `start` is 10 and `position` ends at 25, its
        // end moves on by 15.
        passage.range.end += position - start;
        change.takeOverPlaces(passage.range, passage.replaced);
    }

private:
    // With new ids, and without what tied it to the picture of another page.
    NodeRef adopted(const TextNode& node) {
        // Nodes are shared between trees, so the copy is changed and the given node stays as it
        // is. Children are adopted in the same way, which gives the whole subtree new ids.
        return changed(node, [&](TextNode& copy) {
            copy.id = change.newId();
            copy.zone = 0;
            // The code below counts on at least one paragraph in a text box: an empty box is
            // recognised by its single paragraph without letters.
            if (holdsText(copy) && copy.paragraphs.empty())
                copy.paragraphs = {emptyParagraph()};
            for (NodeRef& child : copy.children)
                child = adopted(*child);
            for (ParagraphRef& paragraph : copy.paragraphs) {
                // Paragraphs are shared as well. Writing through the old reference would also
                // change the piece in `copied`, with which adoptedList still compares.
                auto own = std::make_shared<Paragraph>(*paragraph);
                // In a numbered list a negative `character` is the id of the list, and it must be
                // translated. Other values are kept.
                if (_LS_BULLETS& list = own->format.bullets; list.IsNumbered() && list.character < 0)
                    list.character = adoptedList(list.character);
                // A letter's place refers to the picture of its page. On another page it would
                // point at unrelated ink, so it is emptied there.
                for (LLELetter& letter : own->letters)
                    letter.place = fromSamePage ? letter.place : RECT{};
                paragraph = own;
            }
        });
    }

    // Cut items stay in their list. One from another page, or of which all items are still there, is a new
    // one.
    int adoptedList(int id) {
        // The id first maps to itself. Whether it is exchanged is decided once, at the first item
        // met, so that all items of one list get the same answer even though the tree changes
        // while they are pasted.
        const auto [list, isNew] = lists.try_emplace(id, id);
        // Example: a list has the items "a" and "b". If both were copied and are still there, the
        // two texts match and the paste starts a new list. If "b" was cut, they differ and it
        // returns to its old list. The new id is negated, because list ids are negative.
        if (isNew && (!fromSamePage || itemsOf(copied, id) == itemsOf(change.tree(), id)))
            list->second = -change.newId().second;
        return list->second;
    }

    // The texts of the numbered paragraphs that belong to `list`, in the order of the tree.
    // Comparing the texts suffices to tell whether the copied items are still there.
    static std::vector<std::u16string> itemsOf(const PageTree& tree, int list) {
        std::vector<std::u16string> items;
        for (const ParagraphPlace& place : tree.paragraphs())
            if (place.number && place.paragraph->format.bullets.character == list)
                items.push_back(tree.string({place.start, place.end()}));
        return items;
    }

    // Decides by the place of the caret how a node goes in. Tables, pictures and rule lines stay
    // elements in a text box outside tables; elsewhere a table is turned into paragraphs. What
    // remains gives its own paragraphs and then, by recursion, those of its children.
    void add(const TextNode& node) {
        const ParagraphPlace& place = change.tree().paragraphAt(position);
        const bool takesElements = !place.table && place.box->kind == LayoutKind::TextBox;
        const bool isElement = node.kind == LayoutKind::Table || node.kind == LayoutKind::Picture ||
                               node.kind == LayoutKind::RuleLine;
        if (isElement && takesElements) {
            // The element takes the place of an empty line above it. The text behind goes on below, in its
            // own paragraph.
            if (!pending.empty() && pending.back()->letters.empty())
                pending.pop_back();
            // This needs `place`, which refers into the tree, so it has to come before
            // insertPending changes that tree.
            if (!pending.empty() && position < place.end())
                pending.push_back(emptyParagraph());
            // What was gathered so far belongs above the element, and insertElement cuts the box
            // at the `position` that results from this.
            insertPending();
            insertElement(node);
        } else if (node.kind == LayoutKind::Table) {
            std::ranges::move(rowsAsParagraphs(node), std::back_inserter(pending));
        } else {
            pending.insert(pending.end(), node.paragraphs.begin(), node.paragraphs.end());
            for (const NodeRef& child : node.children)
                add(*child);
        }
    }

    // Puts the gathered paragraphs in at `position` and empties `pending`, so that it can be
    // called again at once. A single paragraph that joins existing text leaves the box as wide as
    // it is; several paragraphs, or the first text of an empty box, widen it to the column.
    void insertPending() {
        const TextNode& box = *change.tree().paragraphAt(position).box;
        const bool isEmpty = box.paragraphs.size() == 1 && box.paragraphs.front()->letters.empty();
        if (pending.size() > 1 || (!pending.empty() && isEmpty))
            change.widenToColumn(box.id);
        position = change.insert(position, std::exchange(pending, {}));
    }

    // Tables and pictures are no letters: the text box is cut in two, and the element stands between.
    void insertElement(const TextNode& given) {
        // The box can be cut only between paragraphs, so a caret within or at the end of one
        // splits it first.
        const bool splitsParagraph = change.tree().paragraphAt(position).start != position;
        if (splitsParagraph)
            splitParagraph();
        // Looked up after the split, which has changed both the tree and `position`.
        const int index = change.tree().paragraphIndexAt(position);
        const ParagraphPlace place = change.tree().paragraphs()[size_t(index)];
        // The empty rest of a paragraph that was cut at its end is only needed where no other text follows.
        const bool dropsRest = splitsParagraph && place.length() == 0 && !place.endsBox();
        // Copied by value: makeRoom and changeNode replace nodes in the tree, while the old box
        // and its bounds are still needed after them.
        const TextNode box = *place.box;
        const RECT bound = box.shape.bound;
        // `cut` is where the upper part ends. If the caret is in the first paragraph there is no
        // upper part, and the element begins at the very top of the box, without a gap.
        const int cut = place.inBox == 0 ? bound.top : topOnPage(session, change.tree(), index),
                  top = place.inBox == 0 ? cut : cut + elementGap;
        const RECT room = roomFor(*place.box);
        // The element is shrunk first, since its place depends on its final width. It starts at
        // the left edge of the box, but moves left if it would pass the right end of the room:
        // with the box at 1000, the room ending at 9000 and a width of 8500, it starts at 500.
        const NodeRef element = changed(given, [&](TextNode& copy) {
            fitInto(copy, room.right - room.left);
            const RECT& own = copy.shape.bound;
            const int left = std::min(int(bound.left), room.right - (own.right - own.left));
            moveBy(copy, left - own.left, top - own.top);
        });
        const RECT& taken = element->shape.bound;
        // The lower part is as tall as what lay below the cut. Example: the box reaches from 1000
        // to 3000, the cut is at 2000 and the element takes 2080 to 2580. Then `next` is 2660 and
        // `bottom` is 3660.
        const int next = taken.bottom + elementGap, bottom = next + std::max(bound.bottom - cut, lineHeight);
        const RECT grown{std::min(bound.left, taken.left), bound.top, std::max(bound.right, taken.right),
                         bottom};
        // Done while the box is still whole, because makeRoom finds it by its id and measures how
        // far it grows beyond its old bottom.
        makeRoom(box.id, grown, taken);

        std::vector<NodeRef> nodes;
        if (place.inBox > 0)
            nodes.push_back(changed(box, [&](TextNode& upper) {
                upper.paragraphs.resize(size_t(place.inBox));
                setShape(upper, RECT{bound.left, bound.top, bound.right, cut});
            }));
        nodes.push_back(element);
        nodes.push_back(changed(box, [&](TextNode& lower) {
            // Exactly one part keeps the id of the box, the upper one if there is one. Two nodes
            // with the same id could not be told apart in the tree.
            lower.id = place.inBox > 0 ? change.newId() : box.id;
            // `dropsRest` counts as 0 or 1 and takes the empty remainder of the split paragraph
            // along.
            lower.paragraphs.erase(lower.paragraphs.begin(),
                                   lower.paragraphs.begin() + place.inBox + dropsRest);
            const bool isEmpty = lower.paragraphs.size() == 1 && lower.paragraphs[0]->letters.empty();
            setShape(lower, RECT{isEmpty ? grown.left : bound.left, next, bound.right, bottom});
        }));
        // The parts take the place of the box among its siblings in the order upper part, element,
        // lower part, so that the order of the text is kept.
        change.changeNode(change.tree().placeOf(change.node(box.id)).parent->id, [&](TextNode& parent) {
            const auto behind =
                parent.children.erase(std::ranges::find(parent.children, box.id, &TextNode::id));
            parent.children.insert(behind, nodes.begin(), nodes.end());
        });
        // Whatever else is pasted goes on below the element, at the start of the lower part.
        position = change.tree().rangeOf(*nodes.back()).start;
    }

    // In one flow nobody sees the box, and an element has the room of the whole column.
    RECT roomFor(const TextNode& box) const {
        RECT column = withinMargins(change.tree().text());
        if (!change.inOneFlow)
            return roomToGrow(box, change.tree().placeOf(box).parent->children, column);
        // A box that already reaches beyond the margins keeps its width as room.
        UnionRect(&column, &column, &box.shape.bound);
        return column;
    }

    // What is left empty is no item of the list.
    void splitParagraph() {
        // There is a letter before `position`, since this is called only when the caret is not at
        // the start of its paragraph. The new paragraph end takes over that letter's format.
        const LLELetter paragraphEnd{.unit = u'\n', .format = change.tree().letterAt(position - 1).format};
        position = change.replace({position, position}, {&paragraphEnd, 1});
        if (change.tree().paragraphAt(position).length() == 0)
            change.changeParagraphs({position, position}, [](Paragraph& rest, const ParagraphPlace&) {
                rest.format.CopyEx({.mask = LLE_PARA_BULLETS | LLE_PARA_FIRSTLINE | LLE_PARA_KEEPEDGE});
            });
    }

    // Makes an element narrower, but not wider. A picture keeps its proportions: 4000 by 3000 in a
    // width of 2000 becomes 2000 by 1500, and at least 1 high. Other elements keep their height.
    // Without a positive width nothing is changed.
    static void fitInto(TextNode& element, int width) {
        const RECT& bound = element.shape.bound;
        const int own = bound.right - bound.left, height = bound.bottom - bound.top;
        if (own <= width || width <= 0)
            return;
        const bool isPicture = element.kind == LayoutKind::Picture;
        reshape(element, RECT{bound.left, bound.top, bound.left + width,
                              bound.top + (isPicture ? std::max(MulDiv(height, width, own), 1) : height)});
    }

    // The text box grows to these bounds; what it or the element would cover goes down, and so on through the
    // groups around it.
    void makeRoom(_LS_OBJID id, const RECT& grown, const RECT& element) {
        // Without a parent there are no siblings to move, and the climb through the groups ends.
        const TextNode* parent = change.tree().placeOf(change.node(id)).parent;
        if (!parent)
            return;
        // A trial copy with the new sides but the old bottom. Its content reaches to grown.bottom,
        // so the difference is the overflow that the siblings have to clear.
        TextNode box = change.node(id);
        box.shape = RECT{grown.left, grown.top, grown.right, box.shape.bound.bottom};
        box.source.Clear();
        std::vector<Occupant> siblings;
        for (const NodeRef& child : parent->children)
            siblings.push_back(child->id == id ? Occupant{&box, grown.bottom}
                                               : Occupant{child.get(), child->shape.bound.bottom});
        std::vector<int> shifts = shiftsToClearOverflow(siblings);
        // What begins beside the text box is not below it, and still lies where the element will.
        std::vector<int> covered(shifts.size());
        // A sibling that still meets the element after the first shifts has to go below it. If the
        // element ends at 2580 and the shifted sibling begins at 2300, `covered` is 360. Its
        // contentBottom grows by as much, so that the second calculation pushes on what lies
        // beneath it.
        for (size_t i = 0; i < shifts.size(); ++i) {
            RECT place = parent->children[i]->shape.bound, both;
            OffsetRect(&place, 0, shifts[i]);
            if (siblings[i].node != &box && siblings[i].node->kind != LayoutKind::Form &&
                IntersectRect(&both, &place, &element))
                siblings[i].contentBottom += covered[i] = element.bottom + elementGap - place.top;
        }
        shifts = shiftsToClearOverflow(siblings);
        std::ranges::transform(shifts, covered, shifts.begin(), std::plus());
        // Copied now, because `parent` points into the tree that the next call changes.
        const _LS_OBJID parentId = parent->id;
        change.changeNode(parentId, [&](TextNode& copy) {
            for (size_t i = 0; i < shifts.size(); ++i)
                if (shifts[i] > 0)
                    copy.children[i] =
                        changed(*copy.children[i], [&](TextNode& child) { moveBy(child, 0, shifts[i]); });
        });
        if (!isGroup(change.node(parentId)))
            return;
        // The children have been moved, but the box itself still has its old bounds in the tree.
        // Hence the union with `grown`.
        RECT all = boundOf(change.node(parentId).children);
        UnionRect(&all, &all, &grown);
        makeRoom(parentId, all, element);
        // Comes after the call for the next level, which measures the group's overflow from its
        // old bottom. Set earlier, the growth would come out as zero and nothing around the group
        // would give way.
        change.changeNode(parentId, [&](TextNode& group) { setShape(group, all); });
    }

    Session& session;
    Change& change;
    // Where the next text or element goes in; each insertion moves it on.
    int position = 0;
    // The piece as it was read, before any ids were exchanged. adoptedList looks up the original
    // items in it.
    const PageTree copied;
    const bool fromSamePage;
    std::map<int, int> lists; // their ids here by those they had
    std::vector<ParagraphRef> pending;
};

// From another document, its styles come along. The document's own may have been edited since it was copied.
TextRef inStylesOf(const Session& session, const TextRef& piece, Change& change) {
    // Only the first part of the origin is compared, so another page of this document counts as
    // its own too. The piece passes unchanged if it brings no styles, or if it is the document's
    // own and its style names still match.
    const bool isOwn = piece->origin.first == session.page()->id.first;
    if (!piece->styles || (isOwn && namesStylesOf(*piece->styles, *session.styles())))
        return piece;
    StyleTransfer styles(piece->styles, session.styles());
    const TextRef adopted = styles.adopted(piece);
    // The change gets a sheet only if the transfer ended with another one than the session's, and
    // so leaves the styles alone when nothing was added.
    if (styles.sheet() != session.styles())
        change.styles = styles.sheet();
    return adopted;
}

// Parts of this page's picture go on showing that picture: pixels of their own would keep what is redacted
// there.
TextRef withoutCopiedPixels(const TextRef& piece) {
    // The piece is shared, so a copy is altered. Pixels are dropped only where the node also has
    // source rectangles to show instead; a picture without them keeps its own.
    const auto shown = std::make_shared<PageText>(*piece);
    for (NodeRef* part : shown->parts())
        if (*part)
            *part = changed(**part, [](TextNode& body) {
                for (NodeRef& node : body.children)
                    if (node->pixels && node->source.GetRectCount())
                        node = changed(*node, [](TextNode& picture) { picture.pixels.reset(); });
            });
    return shown;
}

void paste(Call& call, const TextRef& piece) {
    require(piece != nullptr);
    const Page& page = *call.session.page();
    const bool fromSamePage = piece->origin == page.id;
    // The page may have been turned or moved since the piece was copied. Its coordinates are
    // carried from the pose it had then to the present one, so that the letter places kept by
    // adopted() still fit.
    const TextRef placed =
        fromSamePage ? page.poses.since(piece->pose).of(withoutCopiedPixels(piece)) : piece;
    call.edit([&](Change& change) {
        Paster(call.session, change, inStylesOf(call.session, placed, change), fromSamePage).paste();
    });
}

} // namespace

void pastePageStream(Call& call) { paste(call, readPageStream(call.array<BYTE>())); }
void pasteRichText(Call& call) { paste(call, readRichText(call.array<BYTE>())); }

} // namespace engine
