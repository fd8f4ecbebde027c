/*
 * Makes, compares, moves and measures the nodes of a page. A new shape goes in through `setShape`,
 * which also updates the node's `source`. `reshape` adds the children, each mapped from the old
 * bound to the new one and put in as a changed copy, and `moveBy` is a `reshape` to a shifted
 * bound. The rest tells kinds of nodes apart and finds how far a text box may grow among its
 * siblings.
 */
#include "toolkit/engine/tree/Nodes.h"

#include <algorithm>
#include <span>

using namespace store;

namespace engine {

namespace {

std::span<const RECT> rectsOf(const LLEShape& shape) {
    return {shape.GetRectArray(), size_t(shape.GetRectCount())};
}

// The rectangles must agree in order too: the same area divided in another way counts as a
// different shape.
bool isSame(const LLEShape& one, const LLEShape& other) {
    return std::ranges::equal(rectsOf(one), rectsOf(other),
                              [](const RECT& a, const RECT& b) { return EqualRect(&a, &b); });
}

// 150 in 100 to 200 becomes 25 in 0 to 50. Where the old range has no extent, as across a line,
// there is nothing to scale by, so the value keeps its distance from the start.
int mapped(int value, int from, int fromEnd, int to, int toEnd) {
    return to + (fromEnd == from ? value - from : MulDiv(value - from, toEnd - to, fromEnd - from));
}

// Lies in `to` as it lay in `from`.
LLEShape mapped(const LLEShape& shape, const RECT& from, const RECT& to) {
    const auto x = [&](int value) { return mapped(value, from.left, from.right, to.left, to.right); };
    const auto y = [&](int value) { return mapped(value, from.top, from.bottom, to.top, to.bottom); };
    const auto rect = [&](const RECT& r) { return RECT{x(r.left), y(r.top), x(r.right), y(r.bottom)}; };
    if (!shape.IsIrregular())
        return rect(shape.bound); // lines have no area and would not survive a union
    LLEShape result;
    for (const RECT& part : rectsOf(shape))
        result.Union(rect(part));
    return result;
}

} // namespace

// Without letters there is nothing to carry a format, so the paragraph keeps one itself, and
// `firstFormat` and `lastFormat` fall back on it.
ParagraphRef emptyParagraph(int letterFormat) {
    return std::make_shared<Paragraph>(Paragraph{.emptyFormat = letterFormat});
}

int firstFormat(const Paragraph& paragraph) {
    return paragraph.letters.empty() ? paragraph.emptyFormat : paragraph.letters.front().format;
}
int lastFormat(const Paragraph& paragraph) {
    return paragraph.letters.empty() ? paragraph.emptyFormat : paragraph.letters.back().format;
}

std::shared_ptr<TextNode> newNode(_LS_OBJID id, LayoutKind kind, const LLEShape& shape, FormKind field) {
    auto node = std::make_shared<TextNode>();
    node->id = id;
    node->kind = kind;
    node->shape = shape;
    node->field = field;
    // Needs kind and field to be set already. A node made to hold text starts with one empty
    // paragraph, never with none.
    if (holdsText(*node))
        node->paragraphs = {emptyParagraph()};
    return node;
}

bool holdsText(const TextNode& node) {
    return node.children.empty() && (node.kind == LayoutKind::TextBox || node.field == FormKind::Text);
}

bool isLine(const TextNode& node) {
    return node.kind == LayoutKind::RuleLine || node.field == FormKind::Line;
}

bool isGroup(const TextNode& node) {
    return node.kind == LayoutKind::Frame || node.kind == LayoutKind::Columns ||
           node.kind == LayoutKind::Group;
}

bool isElementWithoutText(const TextNode& node) {
    return node.kind == LayoutKind::Picture || node.kind == LayoutKind::Unrecognised ||
           node.kind == LayoutKind::RuleLine;
}

bool isSame(const TextNode& one, const TextNode& other) {
    const auto values = [](const TextNode& n) {
        return std::tie(n.id, n.kind, n.zone, n.cell, n.children, n.paragraphs, n.direction, n.border,
                        n.pixels, n.field, n.formData, n.inputLine);
    };
    return values(one) == values(other) && isSame(one.shape, other.shape) && isSame(one.source, other.source);
}

void setShape(TextNode& node, const LLEShape& shape) {
    if (isSame(node.shape, shape))
        return;
    // Must come before the new shape is set, so that the place on the picture is asked for while
    // the node still has its old one.
    node.source = LLEShape(node.placeOnPicture());
    node.shape = shape;
}

void reshape(TextNode& node, const LLEShape& shape) {
    // A copy, since `setShape` overwrites the bound that the children have to be mapped from.
    const RECT from = node.shape.bound;
    setShape(node, shape);
    if (EqualRect(&from, &shape.bound))
        return;
    for (NodeRef& child : node.children)
        child =
            changed(*child, [&](TextNode& copy) { reshape(copy, mapped(copy.shape, from, shape.bound)); });
}

void moveBy(TextNode& node, int dx, int dy) {
    RECT to = node.shape.bound;
    OffsetRect(&to, dx, dy);
    reshape(node, mapped(node.shape, node.shape.bound, to));
}

RECT boundOf(const std::vector<NodeRef>& nodes) {
    // Starts from the first node, as an empty rectangle would draw in the page's origin.
    // `UnionRect` wouldn't do for the rest: it ignores rectangles without area, such as those of
    // lines.
    RECT all = nodes.empty() ? RECT{} : nodes.front()->shape.bound;
    for (const NodeRef& node : nodes) {
        const RECT& bound = node->shape.bound;
        all = {std::min(all.left, bound.left), std::min(all.top, bound.top), std::max(all.right, bound.right),
               std::max(all.bottom, bound.bottom)};
    }
    return all;
}

RECT withinMargins(const PageText& page) {
    return {page.margins.left, page.margins.top, page.size.cx - page.margins.right,
            page.size.cy - page.margins.bottom};
}

bool fitsItsLines(const TextNode& box) {
    const auto hasOneLine = [](const ParagraphRef& paragraph) {
        const std::span letters(paragraph->letters);
        // A line end at the last letter does no harm, one before it means a second line. The test
        // for no letters must come first, or `size() - 1` would wrap around.
        return letters.empty() ||
               std::ranges::none_of(letters.first(letters.size() - 1),
                                    [](const LLELetter& letter) { return letter.flags & LETTER_LINEEND; });
    };
    return box.kind == LayoutKind::TextBox && box.border == LLEBorderAttr() &&
           box.direction == LLE_DIRECTION_HORIZONTAL && !box.shape.IsIrregular() &&
           std::ranges::all_of(box.paragraphs, hasOneLine);
}

RECT roomToGrow(const TextNode& box, const std::vector<NodeRef>& siblings, const RECT& withinMargins) {
    constexpr int touching = 90, gap = 200;
    const RECT& own = box.shape.bound;
    // The limits never lie inside the box, even if it reaches beyond the margins. The clamps below
    // rely on that, and so does the result, which is never narrower than the box.
    int left = std::min(own.left, withinMargins.left), right = std::max(own.right, withinMargins.right);
    bool startsWithOthers = false; // as the lines of an address at the right margin do
    for (const NodeRef& sibling : siblings) {
        const RECT& other = sibling->shape.bound;
        // Stands before the test for height because siblings above and below count here, while
        // only those beside the box limit its room.
        startsWithOthers |= sibling->id != box.id && std::abs(other.left - own.left) <= touching;
        if (other.top >= own.bottom || other.bottom <= own.top)
            continue;
        if (other.left >= own.right - touching)
            right = std::clamp(int(other.left) - gap, int(own.right), right);
        else if (other.right <= own.left + touching)
            left = std::clamp(int(other.right) + gap, left, int(own.left));
    }
    const int alignment = box.paragraphs.empty() ? LLE_ALIGN_LEFT : box.paragraphs.front()->format.alignment;
    const int start = startsWithOthers ? int(own.left) : left;
    // A box that fills at least half of the way from `start` to its right edge is taken for a
    // column and doesn't grow to the left. With a start of 1000, one from 3000 to 10000 is such a
    // column, one from 8000 to 10000 isn't. If others start at the same left edge, `start` is the
    // box's own, and this always holds.
    const bool isColumn = 2 * (own.right - own.left) >= own.right - start;
    const bool growsToLeft = own.right + gap > withinMargins.right && !isColumn;
    if (alignment == LLE_ALIGN_RIGHT)
        return {start, own.top, own.right, own.bottom};
    if (alignment != LLE_ALIGN_CENTRE)
        return {growsToLeft ? start : int(own.left), own.top, right, own.bottom};
    // The narrower side decides for both, so that the centre of the text stays where it is.
    const int both = std::min(own.left - left, right - own.right);
    return {own.left - both, own.top, own.right + both, own.bottom};
}

// Has as many lines as `borderOf` gives for a line or a frame.
LLEBorderAttr frameOf(const LLELineDesc& line, int scope) {
    return {.scope = scope, .lines = std::vector(size_t(scope == LLE_SCOPE_LINE ? 1 : LLE_SIDE_COUNT), line)};
}

} // namespace engine
