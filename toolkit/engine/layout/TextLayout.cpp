/*
 * Builds a PageLayout from a page tree: rectangles for the nodes, blocks of stacked paragraphs,
 * and for each paragraph its broken lines or an estimated height. The Arranger walks the tree
 * once. In the faithful format it goes through putAtShape, which keeps elements at their places
 * and pushes them down where text overflows; in the two text formats it goes through putInFlow,
 * which stacks them. Both ways meet in putText and putTable. Nodes and blocks are appended in
 * walking order, and later steps find what belongs to an element by its range of indices, so this
 * order must be kept.
 */
#include "toolkit/engine/layout/TextLayout.h"

#include "toolkit/engine/layout/Overflow.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/engine/tree/Nodes.h"
#include "toolkit/engine/tree/ScannedLines.h"
#include "toolkit/engine/tree/Tables.h"

#include <algorithm>

using namespace store;
using platform::TextFrame;

namespace engine {

namespace {

constexpr int flowMargin = 180; // above and below the text of the two text formats
constexpr int elementGap = 160; // between their elements
// The tab step is also the least width that is left to the flow when the margins take up the page.
constexpr int plainTabStep = 720, plainCellGap = 120;
constexpr SIZE placeholderSize{2880, 300}; // of a picture in the plain format
constexpr int borderPadding = 60;
constexpr int cellOverhang = 60; // of the blank above and below its letters, before a row grows
constexpr int boxOverhang = 40; // per cent of its last line, before a text box grows: it fits the ink closely
constexpr int highestHeading = 130; // per cent of a line: a box for two is higher

// The distance between a node's edge and its text.
SIZE paddingOf(const TextNode& node) {
    // Without a fill, a pattern or a line nothing shows where the node ends, and its text may
    // begin right at the edge.
    int padding = node.border.fill != LLE_COLOUR_NONE || node.border.pattern.number != LLE_PATTERN_NONE
                      ? borderPadding
                      : 0;
    // The widest line decides for all four sides: one that is 40 wide gives 60 + 20 = 80.
    for (const LLELineDesc& line : node.border.lines)
        if (line.style != LLE_LINE_NONE)
            padding = std::max(padding, borderPadding + line.width / 2);
    // Round corners add only to padding that is there already: with 80 from above, a radius of 100
    // gives 80 + 25 = 105.
    if (padding && node.border.roundedCorners)
        padding += node.border.radius / 4;
    return {padding, padding};
}

// Takes at most a quarter of the size from each side, so that half of it is left for the text
// however small the box is: of a width of 200, a padding of 60 takes only 50 on each side.
RECT inside(const RECT& rect, SIZE padding) {
    return grown(rect, -std::min(padding.cx, widthOf(rect) / 4), -std::min(padding.cy, heightOf(rect) / 4));
}

// The origin is the corner where the first line begins: top right for text that runs downwards, as
// its lines follow one another to the left, and bottom left for text that runs upwards.
TextFrame frameIn(const RECT& room, int direction) {
    return direction == LLE_DIRECTION_DOWNWARDS ? TextFrame{{room.right, room.top}, TextFrame::downwards}
           : direction == LLE_DIRECTION_UPWARDS ? TextFrame{{room.left, room.bottom}, TextFrame::upwards}
                                                : TextFrame{{room.left, room.top}};
}

// Moves the edge `to`, and all behind it, until it lies at least `size` behind the edge `from`.
void widen(std::vector<int>& edges, int from, int to, int size) {
    // Edges move only outwards; a distance that is large enough stays. With the edges 0, 100, 200,
    // a size of 150 between the first two lacks 50 and gives 0, 150, 250: the last column or row
    // keeps its own 100.
    const int lacking = size - (edges.at(size_t(to)) - edges.at(size_t(from)));
    for (size_t i = size_t(to); lacking > 0 && i < edges.size(); ++i)
        edges[i] += lacking;
}

} // namespace

// One walk through the tree.
class TextLayout::Arranger {
public:
    Arranger(TextLayout& owner, const PageTree& tree, const LayoutSetup& setup, Needed needed,
             PageLayout& result)
        : cache(owner.cache), tree(tree), setup(setup), needed(needed), result(result),
          faithful(setup.format == ViewFormat::Faithful), plain(setup.format == ViewFormat::Plain) {
        // The map points into the list of the tree, which must therefore outlive the walk.
        for (const NodePlace& place : tree.nodes())
            places.emplace(place.node, &place);
    }

    void run() {
        const LLEPageAttr& page = setup.page;
        result.text = tree.root();
        result.page = {0, 0, page.width, page.height};
        result.nodes.reserve(tree.nodes().size());
        // putText writes to the paragraphs by their index in the tree, so all entries must be
        // there before the walk. Those of hidden nodes keep their initial state, without a layout.
        result.paragraphs.resize(tree.paragraphs().size());
        // A part of the page may be missing. In the flow, the right edge is held at least one tab
        // step behind the left one, since widths are later divided and compared on the assumption
        // that there is some room.
        for (const NodeRef* part : tree.text().parts())
            if (*part && faithful)
                putAtShape(**part, {0, 0});
            else if (*part)
                putInFlow(**part, page.left, std::max(page.width - page.right, page.left + plainTabStep));

        // Only the right and the lower edge grow with what is shown.
        const auto include = [&](const RECT& rect) {
            result.content.right = std::max(result.content.right, rect.right);
            result.content.bottom = std::max(result.content.bottom, rect.bottom);
        };
        // The edges of a drawn line may be swapped, so they are put in order before they are
        // compared.
        for (const ShownNode& shown : result.nodes)
            include(ordered(shown.rect));
        for (const TextBlock& block : result.blocks)
            include(block.extent);
        // The faithful format shows at least the whole page, even if it is empty; a flow ends one
        // margin below its last element.
        result.document =
            spanning(result.content, faithful ? result.page : RECT{0, 0, page.width, flowEnd + flowMargin});
    }

private:
    // Throws std::out_of_range for a node that is not in the tree.
    const NodePlace& placeOf(const TextNode& node) const { return *places.at(&node); }
    bool isHidden(const TextNode& node) const { return setup.hiddenZones.contains(placeOf(node).zone); }

    // Returns an index and no reference, because showing further nodes may move the list. The same
    // holds for what rectOf returns: use it before the next node is shown.
    int show(const TextNode& node, const RECT& rect, const TextNode* table = nullptr) {
        result.nodes.push_back({&node, table, placeOf(node).part, rect});
        return int(result.nodes.size()) - 1;
    }
    RECT& rectOf(int shownNode) { return result.nodes[size_t(shownNode)].rect; }

    // ---- text ----

    std::shared_ptr<const ParagraphLayout> layoutOf(const ParagraphPlace& place,
                                                    const ParagraphSetting& setting, bool isNeeded) {
        // One paragraph may have several entries, one for each setting in which it was laid out.
        // The address alone is therefore no match; the setting must be equal too.
        for (auto [entry, end] = cache.equal_range(place.paragraph); entry != end; ++entry)
            if (entry->second->setting == setting)
                return entry->second;
        // Asked only after the search, so that a paragraph far below still gets its exact height
        // if it was laid out before.
        if (!isNeeded)
            return nullptr;
        return cache.emplace(place.paragraph, std::make_shared<ParagraphLayout>(place.shared(), setting))
            ->second;
    }

    // The page's own lines count while the box has the width with which they were read.
    Wrap wrapOf(const TextNode& node) const {
        // In the formatted view the text wraps at the width of the flow. In the faithful one, a
        // box that was read 3000 wide and still is keeps the lines of the page as far as possible;
        // once it is dragged to 3400, its text wraps at the new width.
        if (plain || !setup.wordWrap)
            return Wrap::AtPageLines;
        const bool resized = widthOf(node.placeOnPicture().bound) != widthOf(node.shape.bound);
        return faithful && !resized ? Wrap::AsPageAllows : Wrap::AtWidth;
    }

    // Stacks the node's paragraphs from the top of `room`, and returns the block.
    TextBlock& putText(int shownNode, const RECT& room) {
        // The node must have paragraphs, which all callers check first, as the last one is read
        // below. No node is shown in here, so the reference into the list stays valid.
        const ShownNode& shown = result.nodes[size_t(shownNode)];
        const TextNode& node = *shown.node;
        const int first = placeOf(node).firstParagraph;
        TextBlock block{shownNode, frameIn(room, faithful ? node.direction : LLE_DIRECTION_HORIZONTAL), first,
                        first + int(node.paragraphs.size())};
        // Measured along the lines: for vertical text in a room 600 wide and 3000 high this is
        // 3000.
        block.width = widthOf(block.frame.find(room));
        ParagraphSetting setting{.width = block.width,
                                 .wrap = wrapOf(node),
                                 .showsSoftHyphens = setup.showsSoftHyphens,
                                 .hasMargin = faithful};
        // Set for the plain format alone, so that a change of it leaves the cached layouts of the
        // other formats usable.
        if (plain)
            setting.plainFormat = setup.plainFormat;
        // What stands beside a cell or before vertical text depends on its height.
        const bool mayEstimate = !shown.table && !block.frame.turned();
        // Turned text in an irregular shape gets the plain rectangle of the room instead.
        const bool followsShape = faithful && !block.frame.turned() && node.shape.IsIrregular();

        RECT extent{0, 0, 0, 0};
        for (int index = block.firstParagraph; index < block.endParagraph; ++index) {
            const ParagraphPlace& place = tree.paragraphs()[size_t(index)];
            const int top = room.top + block.height;
            // The number is part of the setting: a paragraph whose number changes gets a new
            // layout, though its letters are the same.
            setting.number = place.number;
            // The room is measured from the top of this paragraph. If a paragraph above grows, the
            // ones below get another room, and no cached layout fits them unless it was made for
            // that very room.
            if (followsShape)
                setting.room = roomOf(node, {room.left, top});
            ShownParagraph& paragraph = result.paragraphs[size_t(index)];
            // The block is named by the index that it gets when it is appended at the end. The
            // height follows below. With `needed.y` at 5000, a paragraph that begins at 4900 is
            // laid out, and one that begins at 5100 is estimated unless `needed.paragraph` reaches
            // it.
            paragraph = {
                int(result.blocks.size()), block.height, 0,
                layoutOf(place, setting, !mayEstimate || top <= needed.y || index <= needed.paragraph)};
            if (const auto& layout = paragraph.layout) {
                paragraph.height = layout->height;
                extent = spanning(extent, {layout->left, 0, layout->right, 0});
                block.spill = std::max(block.spill, layout->spill);
            } else {
                paragraph.height = ParagraphLayout::estimatedHeight(*place.paragraph, setting);
                // Records where exactness ends, as the lowest index and the highest top of all
                // estimates. Whatever lies below may still shift once the estimated paragraphs are
                // laid out.
                result.firstEstimated = std::min(result.firstEstimated, index);
                result.estimatedFrom = std::min(result.estimatedFrom, top);
            }
            block.height += paragraph.height;
        }
        // The space after the last paragraph parts the block from the next one; it is none of its height.
        if (!plain && !shown.table)
            block.height -= node.paragraphs.back()->format.after;
        // Until now the extent was counted along the lines and down from the first one; the frame
        // turns it to its place on the page.
        extent.bottom = block.height;
        block.extent = block.frame.place(extent);
        return result.blocks.emplace_back(block);
    }

    // The origin already lies within the padding, so the padding is added back on the left. For a
    // part from 1000 to 4000, an origin at 1060 and a padding of 60 this gives 0 to 2880.
    static std::vector<ParagraphSetting::Room> roomOf(const TextNode& node, POINT origin) {
        std::vector<ParagraphSetting::Room> room;
        const int padding = paddingOf(node).cx;
        for (const RECT& part : partsOf(node.shape))
            room.push_back(
                {part.top - origin.y, part.left - origin.x + padding, part.right - origin.x - padding});
        return room;
    }

    // Origin and extent must move together. The paragraphs need no change, since their tops are
    // counted from the top of the block.
    static void move(TextBlock& block, POINT by) {
        block.frame.origin = {block.frame.origin.x + by.x, block.frame.origin.y + by.y};
        block.extent = moved(block.extent, by);
    }

    // ---- tables ----

    // Rows grow with their text. In the plain format the columns do so too, from tab stop to tab stop.
    RECT putTable(const TextNode& table, POINT corner) {
        // The table is shown before its cells, with an empty rectangle that is filled in at the
        // end. The steps depend on each other: text is laid out in the columns, then the edges
        // move to make room for it, then the cells get their rectangles, and last the text is
        // aligned in them.
        const int shownTable = show(table, {});
        Grid grid(table);
        // The plain format starts with columns of no width. Its text can be laid out all the same,
        // because there it breaks where the lines of the page do and not at a width.
        grid.columnEdges =
            edgesFrom(corner.x, plain ? std::vector<int>(size_t(grid.columns())) : grid.columnWidths());
        grid.rowEdges =
            edgesFrom(corner.y, plain ? std::vector<int>(size_t(grid.rows())) : grid.rowHeights());
        const SIZE padding = plain ? SIZE{0, 0} : cellPadding;

        const size_t firstBlock = result.blocks.size();
        for (const NodeRef& cell : table.children) {
            const RECT rect = grid.rectOf(CellBlock::of(*cell));
            const int shownCell = show(*cell, rect, &table);
            if (!cell->paragraphs.empty())
                putText(shownCell, inside(rect, padding));
        }
        // Taken only when all cells have their blocks, as each appended block may move the list.
        const std::span blocks = std::span(result.blocks).subspan(firstBlock);
        for (const bool merged : {false, true}) // merged cells get only what the others leave lacking
            for (const TextBlock& block : blocks) {
                const TextNode& cell = *result.nodeOf(block).node;
                const CellBlock span = CellBlock::of(cell);
                // In a cell 400 high a block of 450 still fits; one of 470 does not, and the cell
                // grows to 470 and twice the padding. Turned text makes no row higher.
                const bool fits = block.height <= heightOf(grid.rectOf(span)) + cellOverhang;
                if ((cell.cell.rows > 1) == merged && !block.frame.turned() && (plain || !fits))
                    widen(grid.rowEdges, span.top, span.bottom, block.height + 2 * padding.cy);
                // The width goes to the next tab stop, with at least the gap kept free: a text of
                // 599 gets 720, and one of 600 gets 1440.
                if ((cell.cell.columns > 1) == merged && plain)
                    widen(grid.columnEdges, span.left, span.right,
                          ((widthOf(block.extent) + plainCellGap) / plainTabStep + 1) * plainTabStep);
            }
        // Since the table was shown, only its cells have been added, so all nodes behind it are
        // cells.
        for (size_t i = size_t(shownTable) + 1; i < result.nodes.size(); ++i)
            result.nodes[i].rect = grid.rectOf(CellBlock::of(*result.nodes[i].node));
        for (TextBlock& block : blocks)
            alignInCell(block, inside(result.nodeOf(block).rect, padding));
        // The edges are kept in page coordinates, so whoever moves the table later must move them
        // as well, as moveDown does.
        result.nodes[size_t(shownTable)].rowEdges = grid.rowEdges;
        return rectOf(shownTable) = grid.rectOf({0, 0, grid.columns(), grid.rows()});
    }

    // The room is seen from the frame of the block, so that one calculation serves for upright and
    // for turned text.
    void alignInCell(TextBlock& block, const RECT& room) {
        const int alignment = plain ? LLE_CELL_TOP : result.nodeOf(block).node->cell.alignment;
        const RECT own = block.frame.find(room);
        // Negative when the text is higher than its room. Half of it then moves the text up,
        // whatever the alignment: 40 too much gives 20 above and 20 below. The limit keeps text
        // that is far too high from moving out at the top.
        const int spare = std::max(heightOf(own) - block.height, -cellOverhang - 2 * cellPadding.cy);
        const POINT origin =
            block.frame.place(own.left, own.top + (alignment == LLE_CELL_MIDDLE || spare < 0 ? spare / 2
                                                   : alignment == LLE_CELL_BOTTOM            ? spare
                                                                                             : 0));
        move(block, {origin.x - block.frame.origin.x, origin.y - block.frame.origin.y});
    }

    // ---- the page-faithful format, and form fields in a flow ----

    // Returns where its content ends.
    int putAtShape(const TextNode& node, POINT offset) {
        const RECT rect = moved(node.shape.bound, offset);
        // A hidden node ends where it begins, so that it pushes nothing down.
        if (isHidden(node))
            return rect.top;
        if (node.kind == LayoutKind::Table)
            return putTable(node, {rect.left, rect.top}).bottom;
        const int shown = show(node, rect);
        // Must be set before the children are put, while this node is still the last one.
        result.nodes.back().keepsShape = true;
        // Text has precedence over children, and a node with neither ends at its own edge.
        const int bottom = !node.paragraphs.empty() ? putTextAtShape(shown)
                           : !node.children.empty() ? putChildrenAtShapes(node, offset)
                                                    : rect.bottom;
        // Nodes grow but do not shrink. The fields of a form lie where they were drawn, and an
        // irregular shape has no single lower edge that could be moved.
        const bool mayGrow = node.kind != LayoutKind::Form && !node.shape.IsIrregular();
        if (mayGrow && bottom > rect.bottom)
            rectOf(shown).bottom = bottom;
        return bottom;
    }

    int putTextAtShape(int shownNode) {
        const RECT rect = ordered(rectOf(shownNode));
        const SIZE padding = paddingOf(*result.nodes[size_t(shownNode)].node);
        // First the text is tried in its own box. If a line of the page breaks there, the block is
        // removed and laid out anew in the room beside, where it gets the same index again; the
        // entries of its paragraphs are overwritten. This happens in the faithful format alone,
        // which puts its elements without an offset, so the room may be in page coordinates.
        if (breaksPageLine(putText(shownNode, inside(rect, padding)))) {
            result.blocks.pop_back();
            const RECT room = roomBeside(*result.nodes[size_t(shownNode)].node);
            TextBlock& block = putText(shownNode, room);
            // The text goes no further to the left than it needs to.
            const int spare = std::min(rect.left - room.left, room.right - block.extent.right);
            // With the box at 2000 and a room from 1500 to 6000, a text that ends at 5200 moves by
            // 500, back to the edge of its box. One that ends at 5800 can move by only 200 and
            // begins at 1700.
            if (isLeftAligned(*result.nodes[size_t(shownNode)].node) && spare > 0)
                move(block, {spare, 0});
        }
        TextBlock& block = result.blocks.back();
        if (block.frame.turned())
            return rect.bottom;
        move(block, {0, -liftOf(block)});
        // If the last paragraph is only estimated, its end is not known, and the box keeps its
        // height.
        const auto& last = result.paragraph(block.endParagraph - 1).layout;
        if (!last)
            return rect.bottom;
        const int bottom = block.extent.bottom - last->spaceBelow + padding.cy;
        // If the last line is 240 high, the text may hang out by 96 before the box grows. Within
        // this limit the edge of the box is returned instead of the end of the text, so that the
        // small overhang moves nothing below it.
        const int overhang = (last->lines.back().height - last->spaceBelow) * boxOverhang / 100;
        return bottom > rect.bottom + overhang ? bottom : std::min(bottom, int(rect.bottom));
    }

    // A box begins at the ink of its first line, and a line some way above its letters: so much higher the
    // text must begin to stand where it was read. Beside something taller it begins lower.
    int liftOf(const TextBlock& block) const {
        const TextNode& node = *result.nodeOf(block).node;
        const auto& layout = result.paragraph(block.firstParagraph).layout;
        // Padding tells of a border or a fill, within which the text keeps its regular place.
        if (!layout || node.kind != LayoutKind::TextBox || node.shape.IsIrregular() || paddingOf(node).cy > 0)
            return 0;
        const Line& line = layout->lines.front();
        const auto read = baselineRead(node, *layout);
        return read ? std::clamp(block.frame.origin.y + line.baseLine - *read, -line.height, line.height / 2)
                    : 0;
    }

    // Of the first line of a box; none when another has taken its place.
    std::optional<int> baselineRead(const TextNode& box, const ParagraphLayout& layout) const {
        constexpr int closely = 40;
        const RECT& bound = box.shape.bound;
        const ScannedLine read = scannedLineAt(box, *layout.paragraph, 0);
        // Only a narrow strip at the top counts here: text that was replaced there has lost its
        // first line, even if lines further down are still the old ones.
        RECT head = box.placeOnPicture().bound;
        head.bottom = head.top + closely;
        if (!(read.hasInk && meet(read.place, bound)) && wasReplaced(box, head))
            return baselineOfLost(bound, layout.styleAt(0));

        const std::span line = std::span(layout.paragraph->letters).first(read.end);
        if (std::ranges::any_of(line, isBlackened) && line.back().flags & LETTER_LINEEND) {
            // What is left of a redacted line tells more, unless it is a quotation mark, or a line that stood
            // lower.
            const int expected = baselineOfLost(bound, layout.styleAt(0));
            // The distance in terms of the letter size. At a size of 200, a line that was read 90
            // lower than expected gives 0.45 and is believed; 130 lower gives 0.65, and the
            // expected line is taken.
            const float lower = float(read.baseline - expected) / layout.styleAt(0).size;
            return read.hasInk && lower > -0.4f && lower < 0.6f ? read.baseline : expected;
        }
        // Ink that begins further from the top of the box says nothing about where its first line
        // stands, and the text is then not moved.
        return read.hasInk && std::abs(read.place.top - bound.top) <= closely ? std::optional(read.baseline)
                                                                              : std::nullopt;
    }

    // The letters that were read in a box have lost their ink, but the highest stood at its top.
    static int baselineOfLost(const RECT& box, const LetterStyle& style) {
        // The letter d stands for the highest ones. For a box at 1000, a size of 200 and ink that
        // reaches 0.7 above the line this gives 1000 + 20 + 140 = 1160, unless the box ends
        // earlier.
        constexpr int margin = 20; // of a box around its ink
        return std::min(box.top + margin + int(style.face.ink(U'd').above * style.size),
                        int(box.bottom) - margin);
    }

    // Whether somebody has written or pasted other text in place of all that was read in that part of the
    // picture.
    bool wasReplaced(const TextNode& box, const RECT& part) const {
        const auto wasReadThere = [&](const LLELetter& letter) {
            return letter.hasPlace() && meet(letter.place, part);
        };
        // One letter that was read there is enough to say no. Letters without a place, such as
        // typed ones, do not count, and a box without a zone is not taken for replaced.
        return placeOf(box).zone && std::ranges::none_of(box.paragraphs, [&](const ParagraphRef& paragraph) {
                   return std::ranges::any_of(paragraph->letters, wasReadThere);
               });
    }

    // The first paragraph speaks for the whole box, and justified text counts as left-aligned.
    static bool isLeftAligned(const TextNode& node) {
        const int alignment = node.paragraphs.front()->format.alignment;
        return alignment != LLE_ALIGN_RIGHT && alignment != LLE_ALIGN_CENTRE;
    }

    // What is written behind the line of a heading, or in its place, must not break.
    bool breaksPageLine(const TextBlock& block) const {
        const TextNode& node = *result.nodeOf(block).node;
        // An estimated paragraph has no lines yet and is not taken for broken.
        const auto isBroken = [](const ShownParagraph& shown) {
            return shown.layout && shown.layout->lines.size() > 1;
        };
        const auto wasRead = [](const ParagraphRef& paragraph) {
            return std::ranges::any_of(paragraph->letters, &LLELetter::hasPlace);
        };
        // Text that replaced the old one must have a box for a single line, since its own lines
        // tell nothing about the page. Otherwise at least one letter must come from the page:
        // wholly typed text may wrap.
        return wrapOf(node) == Wrap::AsPageAllows && fitsItsLines(node) &&
               std::any_of(result.paragraphs.begin() + block.firstParagraph,
                           result.paragraphs.begin() + block.endParagraph, isBroken) &&
               (wasReplaced(node, node.placeOnPicture().bound)
                    ? hasRoomForOneLine(node)
                    : std::ranges::any_of(node.paragraphs, wasRead));
    }

    // Letters that were typed over others know how high these were.
    static bool hasRoomForOneLine(const TextNode& box) {
        // Letters 300 high fill a box of up to 390; a higher one is taken to have room for a
        // second line.
        const auto fillsBox = [&](int height) {
            return heightOf(box.shape.bound) * 100 <= height * highestHeading;
        };
        return std::ranges::any_of(box.paragraphs, [&](const ParagraphRef& paragraph) {
            const LetterStyle& style = LetterStyle::of(firstFormat(*paragraph));
            return fillsBox(style.ascent + style.descent) ||
                   std::ranges::any_of(paragraph->letters, fillsBox,
                                       [](const LLELetter& letter) { return heightOf(letter.place); });
        });
    }

    RECT roomBeside(const TextNode& node) const {
        const LLEPageAttr& page = setup.page;
        return roomToGrow(node, placeOf(node).parent->children,
                          {page.left, page.top, page.width - page.right, page.height - page.bottom});
    }

    // Puts all children first and moves them afterwards, because how far one must give way depends
    // on where the text of the others ends.
    int putChildrenAtShapes(const TextNode& parent, POINT offset) {
        struct Start {
            size_t node, block;
        };
        std::vector<Start> starts;
        std::vector<Occupant> children;
        for (const NodeRef& child : parent.children) {
            // Marks the first node and the first block of each child. Everything that is added up
            // to the next mark belongs to it, nested elements too.
            starts.push_back({result.nodes.size(), result.blocks.size()});
            children.push_back({child.get(), putAtShape(*child, offset)});
            if (child->kind == LayoutKind::TextBox)
                for (const TextBlock& block : std::span(result.blocks).subspan(starts.back().block)) {
                    // Text may be wider than its box and then stands above more neighbours. The
                    // offset is taken off again, as the shapes are compared without it.
                    Occupant& shown = children.back();
                    shown.left = std::min(shown.left, block.extent.left - offset.x);
                    shown.right = std::max(shown.right, block.extent.right - offset.x);
                }
        }
        // A last mark closes the range of the last child; the loop below reads one mark beyond
        // each child.
        starts.push_back({result.nodes.size(), result.blocks.size()});
        if (parent.kind == LayoutKind::Form) // its fields lie where they were drawn
            return parent.shape.bound.bottom + offset.y;

        const std::vector<int> shifts = shiftsToClearOverflow(children);
        int bottom = 0;
        for (size_t i = 0; i < children.size(); ++i) {
            // All that was put for the child moves by the same distance, so that its inner
            // arrangement stays as it is.
            for (size_t node = starts[i].node; node < starts[i + 1].node; ++node)
                moveDown(result.nodes[node], shifts[i]);
            for (size_t block = starts[i].block; block < starts[i + 1].block; ++block)
                move(result.blocks[block], {0, shifts[i]});
            bottom = std::max(bottom, children[i].contentBottom + shifts[i]);
        }
        return bottom;
    }

    static void moveDown(ShownNode& shown, int by) {
        shown.rect = moved(shown.rect, {0, by});
        for (int& edge : shown.rowEdges)
            edge += by;
    }

    // ---- the two text formats ----

    int nextTop() const { return flowEnd + gap; }
    // The flow does not go back, even if an element ends higher than the one before. The gap is
    // set anew here, so a caller who wants another one must set it after this call.
    void advanceTo(int bottom) {
        flowEnd = std::max(flowEnd, bottom);
        gap = elementGap;
    }

    void putInFlow(const TextNode& node, int left, int right) {
        if (isHidden(node))
            return;
        // Made only to ask for its kind; it is not added to the result.
        const ShownNode kind{&node, nullptr, LayoutKind::Body, {}};
        const bool isDrawnField = kind.isField() && node.field != FormKind::Text;
        if (node.kind == LayoutKind::Table)
            advanceTo(putTable(node, {left, nextTop()}).bottom);
        else if (kind.isPicture())
            putPictureInFlow(node, left, right);
        else if (isDrawnField && !plain)
            putFieldInFlow(node, left);
        else if (!isDrawnField || node.field == FormKind::Table)
            putContentInFlow(node, left, right);
    }

    void putPictureInFlow(const TextNode& node, int left, int right) {
        SIZE size = plain ? placeholderSize : SIZE{widthOf(node.shape.bound), heightOf(node.shape.bound)};
        // Too wide pictures keep their proportions: 6000 by 3000 in a room of 4500 becomes 4500 by
        // 2250.
        if (size.cx > right - left)
            size = {right - left, MulDiv(size.cy, right - left, size.cx)};
        advanceTo(rectOf(show(node, moved({0, 0, size.cx, size.cy}, {left, nextTop()}))).bottom);
    }

    // A vertical rule line parts columns, and the flow has none.
    void putFieldInFlow(const TextNode& node, int left) {
        const RECT bound = ordered(node.shape.bound);
        if (node.kind == LayoutKind::RuleLine && heightOf(bound) > widthOf(bound))
            return;
        const int top = nextTop();
        const size_t firstBlock = result.blocks.size();
        // The offset brings the corner of the drawn shape to the left edge and the next top. Its
        // text may end lower than the shape, so the flow then advances past both.
        putAtShape(node, {left - bound.left, top - bound.top});
        advanceTo(top + heightOf(bound));
        for (const TextBlock& block : std::span(result.blocks).subspan(firstBlock))
            advanceTo(block.extent.bottom);
    }

    // A text box, or anything that only holds other elements: its border goes around what is in it.
    void putContentInFlow(const TextNode& node, int left, int right) {
        const int padding = plain ? 0 : std::min(paddingOf(node).cx, (right - left) / 4);
        // The node is shown before its content, so that it comes first in the list. Its rectangle
        // follows when the end of the content is known.
        const int top = nextTop(), shown = show(node, {});
        if (padding) {
            // The padding takes the place of the gap: the content begins right behind it.
            flowEnd = top + padding;
            gap = 0;
        }
        if (!node.paragraphs.empty()) {
            // The room has no height: text in a flow is horizontal, and its block needs only the
            // top and the width.
            advanceTo(putText(shown, {left + padding, nextTop(), right - padding, nextTop()}).extent.bottom);
            // putText has left the space after the last paragraph out of the height, so it comes
            // back here: a space of 240 replaces the usual gap of 160, a smaller one does not.
            gap = std::max(gap, plain ? 0 : node.paragraphs.back()->format.after);
        }
        for (const NodeRef& child : node.children)
            putInFlow(*child, left + padding, right - padding);
        if (padding)
            advanceTo(flowEnd + padding);
        // If nothing was put, the flow still ends above `top`. The node then gets an empty
        // rectangle at that end, and the gap is not used up.
        rectOf(shown) = {left, std::min(top, flowEnd), right, flowEnd};
    }

    decltype(TextLayout::cache)& cache;
    const PageTree& tree;
    const LayoutSetup& setup;
    const Needed needed;
    PageLayout& result;
    const bool faithful, plain;
    std::unordered_map<const TextNode*, const NodePlace*> places;
    // The lower edge of what stands in the flow so far; the faithful format does not use it.
    int flowEnd = flowMargin;
    int gap = 0; // before the next element
};

std::shared_ptr<const PageLayout> TextLayout::layOut(const PageTree& tree, const LayoutSetup& setup,
                                                     Needed needed) {
    auto result = std::make_shared<PageLayout>();
    Arranger(*this, tree, setup, needed, *result).run();
    // Some layouts that are no longer shown are kept, for undo and for switching between formats.
    constexpr size_t spareLayouts = 64;
    // With 100 paragraphs this happens above 264 entries. A use count of 1 means that only the
    // cache holds the layout. The new result already holds its own by now, so they stay, as do
    // those of other page layouts that are still in use.
    if (cache.size() > 2 * tree.paragraphs().size() + spareLayouts)
        std::erase_if(cache, [](const auto& entry) { return entry.second.use_count() == 1; });
    return result;
}

} // namespace engine
