/*
 * Answers questions about a finished page layout: what kind of thing a shown node is, how far its
 * painting reaches, and which paragraph lies at a height. It also converts between the tree's
 * objects and places in paragraphs, with shownLetterOf for the one way and objectOf for the other.
 * Paragraph rectangles are first moved by the paragraph's top and then placed on the page by the
 * frame of its block.
 */
#include "toolkit/engine/layout/PageLayout.h"

#include "toolkit/engine/layout/Rectangles.h"

#include <algorithm>

using namespace store;

namespace engine {

bool ShownNode::isPicture() const {
    return node->kind == LayoutKind::Picture || node->kind == LayoutKind::Unrecognised;
}

bool ShownNode::isLine() const { return node->kind == LayoutKind::RuleLine || node->field == FormKind::Line; }

bool ShownNode::isField() const {
    switch (node->field) {
    case FormKind::NoField:
        return node->kind == LayoutKind::RuleLine;
    case FormKind::Form:
    case FormKind::Cell:
    case FormKind::CombElement:
    case FormKind::FillTextLine:
        return false;
    default:
        return true;
    }
}

bool ShownNode::isIrregular() const { return keepsShape && node->shape.IsIrregular(); }

LLEShape ShownNode::shape() const {
    if (!isIrregular())
        return ordered(rect);
    // The stored shape is moved as a whole until its bounds start at the corner of `rect`; its
    // size is not adapted.
    LLEShape own = node->shape;
    own.Offset(rect.left - own.bound.left, rect.top - own.bound.top);
    return own;
}

RECT ShownNode::reach() const {
    int widest = 0;
    for (const LLELineDesc& line : node->border.lines)
        widest = std::max(widest, line.width);
    // The widest line and the shadow are added on all four sides, so the result may be larger than
    // what is painted, but not smaller.
    return grown(ordered(rect), widest + std::max(node->border.shadowDistance, 0));
}

const ShownNode* PageLayout::find(const TextNode* node) const {
    const auto found = std::ranges::find(nodes, node, &ShownNode::node);
    return found == nodes.end() ? nullptr : &*found;
}

RECT PageLayout::onPage(int index, const RECT& inParagraph) const {
    return blockOf(index).frame.place(moved(inParagraph, {0, paragraph(index).top}));
}

RECT PageLayout::reachOf(int index) const {
    const ShownParagraph& shown = paragraph(index);
    const RECT room{0, 0, blockOf(index).width, shown.height};
    if (!shown.layout)
        return onPage(index, room);
    return onPage(
        index, grown(spanning(room, {shown.layout->left, 0, shown.layout->right, 0}), shown.layout->spill));
}

int PageLayout::paragraphAt(const TextBlock& block, int y) const {
    // The search starts at the second paragraph, so a y above the block still gives the first.
    // With tops 0, 300 and 700, y = 300 gives the second and y = 900 the third.
    const auto behind =
        std::ranges::upper_bound(paragraphs.begin() + block.firstParagraph + 1,
                                 paragraphs.begin() + block.endParagraph, y, {}, &ShownParagraph::top);
    return int(behind - paragraphs.begin()) - 1;
}

std::optional<ShownLetter> shownLetterOf(const PageTree& tree, const LLEObject& object) {
    const int position = tree.positionOf(object);
    if (position < 0 || tree.paragraphs().empty())
        return {};
    const int paragraph = tree.paragraphIndexAt(position);
    const int offset = position - tree.paragraphs()[size_t(paragraph)].start;
    // After a paragraph's end is the start of the next one, not a place on the line of that end.
    const bool after = object.kind == LLE_OBJECT_LETTER && object.side != LLE_BEFORE && offset > 0;
    // For a paragraph that starts at 10, the place after letter 13 has position 14 and offset 4,
    // and becomes letter 3 with `after` set. At offset 0 there is no letter before it in the
    // paragraph, so the place stays the start.
    return ShownLetter{paragraph, offset - after, after};
}

LLEObject objectOf(const PageTree& tree, int paragraph, ParagraphLayout::Place place) {
    const int letter = tree.paragraphs()[size_t(paragraph)].start + place.letter;
    return place.after ? LLEObject{LLE_OBJECT_LETTER, letter, LLE_AFTER} : tree.objectAt(letter);
}

} // namespace engine
