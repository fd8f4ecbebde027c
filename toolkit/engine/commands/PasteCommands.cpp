// Putting a piece of a page, read from the clipboard's bytes, in place of the selection.
#include "toolkit/engine/commands/Commands.h"

#include "toolkit/engine/formats/Readers.h"
#include "toolkit/engine/tree/Nodes.h"
#include "toolkit/engine/tree/Rows.h"

#include <algorithm>

using namespace store;

namespace engine {

namespace {

constexpr int lineHeight = 240;

class Paster {
public:
    Paster(Change& change, int position, bool fromSamePage)
        : change(change), position(position), fromSamePage(fromSamePage) {}

    void paste(const PageText& piece) {
        for (const NodeRef* part : piece.parts())
            if (*part)
                add(*adopted(**part));
        insertPending();
        change.placeCaret(position);
    }

private:
    // With new ids, and without what tied it to the picture of another page.
    NodeRef adopted(const TextNode& node) {
        return changed(node, [&](TextNode& copy) {
            copy.id = change.newId();
            copy.zone = 0;
            if (holdsText(copy) && copy.paragraphs.empty())
                copy.paragraphs = {emptyParagraph()};
            for (NodeRef& child : copy.children)
                child = adopted(*child);
            for (ParagraphRef& paragraph : copy.paragraphs) {
                auto own = std::make_shared<Paragraph>(*paragraph);
                for (LLELetter& letter : own->letters)
                    letter.place = fromSamePage ? letter.place : RECT{};
                paragraph = own;
            }
        });
    }

    void add(const TextNode& node) {
        const ParagraphPlace& place = change.tree().paragraphAt(position);
        const bool takesElements = !place.table && place.box->kind == LayoutKind::TextBox;
        const bool isElement = node.kind == LayoutKind::Table || node.kind == LayoutKind::Picture;
        if (isElement && takesElements) {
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

    void insertPending() { position = change.insert(position, std::exchange(pending, {})); }

    // Tables and pictures are no letters: the text box is cut in two, and the element stands between.
    void insertElement(const TextNode& element) {
        const bool atParagraphStart = change.tree().paragraphAt(position).start == position;
        if (!atParagraphStart) {
            const LLELetter paragraphEnd{.unit = u'\n',
                                         .format = change.tree().letterAt(position - 1).format};
            position = change.replace({position, position}, {&paragraphEnd, 1});
        }
        const ParagraphPlace place = change.tree().paragraphAt(position);
        const TextNode box = *place.box;
        const RECT bound = box.shape.bound;
        const int cut = place.inBox == 0 ? bound.top : cutOf(bound, change.tree().rangeOf(*place.box));
        const int height = element.shape.bound.bottom - element.shape.bound.top;

        std::vector<NodeRef> nodes;
        if (place.inBox > 0)
            nodes.push_back(changed(box, [&](TextNode& upper) {
                upper.paragraphs.resize(size_t(place.inBox));
                setShape(upper, RECT{bound.left, bound.top, bound.right, cut});
            }));
        nodes.push_back(changed(element, [&](TextNode& copy) {
            moveBy(copy, bound.left - copy.shape.bound.left, cut - copy.shape.bound.top);
        }));
        nodes.push_back(changed(box, [&](TextNode& lower) {
            lower.id = place.inBox > 0 ? change.newId() : box.id;
            lower.paragraphs.erase(lower.paragraphs.begin(), lower.paragraphs.begin() + place.inBox);
            setShape(lower, RECT{bound.left, cut + height, bound.right,
                                 std::max(bound.bottom, cut + lineHeight) + height});
        }));
        change.changeNode(change.tree().placeOf(*place.box).parent->id, [&](TextNode& parent) {
            const auto behind =
                parent.children.erase(std::ranges::find(parent.children, box.id, &TextNode::id));
            parent.children.insert(behind, nodes.begin(), nodes.end());
        });
        position = change.tree().rangeOf(*nodes.back()).start;
    }

    // About where the position is drawn in a box that holds this text.
    int cutOf(const RECT& bound, LLERange text) const {
        constexpr int letterWidth = 100;
        const int perLine = std::max((bound.right - bound.left) / letterWidth, 1);
        int lines = 0;
        for (const ParagraphPlace& place : change.tree().paragraphsIn({text.start, position - 1}))
            lines += place.length() / perLine + 1;
        return bound.top + std::min(lines, farthest / lineHeight) * lineHeight;
    }

    Change& change;
    int position;
    const bool fromSamePage;
    std::vector<ParagraphRef> pending;
};

void paste(Call& call, const TextRef& piece) {
    require(piece != nullptr);
    call.edit([&](Change& change) {
        const int position = eraseSelected(change, call.session.selection());
        Paster(change, position, piece->origin == call.session.page()->id).paste(*piece);
    });
}

} // namespace

void pastePageStream(Call& call) { paste(call, readPageStream(call.array<BYTE>())); }
void pasteRichText(Call& call) { paste(call, readRichText(call.array<BYTE>())); }

} // namespace engine
