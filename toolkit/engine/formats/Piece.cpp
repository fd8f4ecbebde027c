/*
 * Cuts a part out of a page and makes a small page of its own from it. pieceOfRange walks the
 * nodes of the tree in their order and hands paragraphs, rows of tables and pictures to a
 * PieceBuilder, which gathers neighbouring paragraphs into text boxes and puts everything under
 * one body. Check boxes are turned into signs on the way and wait in CheckBoxSigns for the text
 * beside them. The page itself is not changed: what can stay as it is gets shared, and the rest is
 * copied first. The other functions build on the same parts for cells or a single node.
 */
#include "toolkit/engine/formats/Piece.h"

#include "toolkit/engine/LLEUtils.h"
#include "toolkit/engine/tree/Nodes.h"
#include "toolkit/store/Picture.h"

#include <algorithm>
#include <unordered_map>
#include <utility>

using namespace store;

namespace engine {

namespace {

ParagraphRef partWithin(const ParagraphPlace& place, LLERange range) {
    // Positions of the range become positions in the paragraph, kept within it. For a paragraph of
    // 5 letters that starts at 10, the range 12 to 40 gives 2 to 5.
    const int first = std::clamp(range.start - place.start, 0, place.length());
    const int end = std::clamp(range.end - place.start, first, place.length());
    // An untouched paragraph is shared, not copied. An empty one also leaves here, so there is at
    // least one letter below.
    if (end - first == place.length())
        return place.shared();
    const auto part = std::make_shared<Paragraph>(*place.paragraph);
    // Must be read before the letters are replaced. When the range begins behind the last letter,
    // the part is empty and keeps that letter's format.
    part->emptyFormat = part->letters[size_t(std::min(first, place.length() - 1))].format;
    part->letters.assign(place.paragraph->letters.begin() + first, place.paragraph->letters.begin() + end);
    return part;
}

// A table of its own from those cells; `paragraphsOf` gives the contents of each.
NodeRef tableOf(const TextNode& table, const CellBlock& block, auto paragraphsOf) {
    const auto part = std::make_shared<TextNode>();
    part->kind = LayoutKind::Table;
    part->shape = Grid(table).rectOf(block);
    for (const NodeRef& cell : table.children) {
        if (!block.contains(*cell))
            continue;
        const auto copy = std::make_shared<TextNode>(*cell);
        // Rows and columns count from the corner of the block: with the block's top at 2, a cell
        // in row 3 lands in row 1.
        copy->cell.row -= block.top;
        copy->cell.column -= block.left;
        copy->paragraphs = paragraphsOf(*cell);
        part->children.push_back(copy);
    }
    return part;
}

// A table of a form has a text field in each cell.
struct FormTable {
    // Brings a form's table into the shape of an ordinary one, so that rowsOf can treat both
    // alike. The paragraphs of all text fields in a cell are joined in their order.
    explicit FormTable(const TextNode& field) {
        table.kind = LayoutKind::Table;
        table.shape = field.shape;
        for (const NodeRef& own : field.children) {
            const auto cell = std::make_shared<TextNode>();
            cell->shape = own->shape;
            cell->cell = own->cell;
            cell->border = own->border;
            for (const NodeRef& text : own->children) {
                cell->paragraphs.insert(cell->paragraphs.end(), text->paragraphs.begin(),
                                        text->paragraphs.end());
                cellOf[text.get()] = cell.get();
            }
            table.children.push_back(cell);
        }
    }

    TextNode table;
    // From each text field to the cell made for it. The cells belong to `table`, so the pointers
    // hold only as long as this object.
    std::unordered_map<const TextNode*, const TextNode*> cellOf;
};

// The rows that hold the touched paragraphs. Cells outside the range arrive empty.
NodeRef rowsOf(const TextNode& table, std::span<const ParagraphPlace> touched, LLERange range,
               const std::unordered_map<const TextNode*, const TextNode*>& cellOf = {}) {
    // In an ordinary table the paragraph's box is the cell itself. In a form it is a text field,
    // and the map leads to its cell.
    const auto cellWith = [&](const ParagraphPlace& place) {
        const auto found = cellOf.find(place.box);
        return found == cellOf.end() ? place.box : found->second;
    };
    std::unordered_map<const TextNode*, std::vector<ParagraphRef>> contents;
    // Takes the full width of the table from the first touched row on. `touched` must not be
    // empty.
    CellBlock rows{0, cellWith(touched.front())->cell.row, Grid(table).columns(), 0};
    for (const ParagraphPlace& place : touched) {
        contents[cellWith(place)].push_back(partWithin(place, range));
        // A cell can span several rows, so the last paragraph's cell need not be the one that
        // reaches lowest.
        rows.bottom = std::max(rows.bottom, CellBlock::of(*cellWith(place)).bottom);
    }
    // The contents are found by the address of the original cell, which is what tableOf passes. A
    // cell without an entry gets one empty paragraph.
    return tableOf(table, blockAround(table, rows, rows), [&](const TextNode& cell) {
        const auto found = contents.find(&cell);
        return found != contents.end() ? found->second
                                       : std::vector<ParagraphRef>{std::make_shared<Paragraph>()};
    });
}

std::shared_ptr<Picture> cutOut(const Picture& picture, const LLEShape& shape) {
    const RECT wanted = picture.inPixels(shape.bound), whole{0, 0, picture.width(), picture.height()};
    RECT area;
    // A shape that lies wholly outside the picture gives no picture at all.
    if (!IntersectRect(&area, &wanted, &whole))
        return nullptr;
    std::vector<RECT> inside;
    for (const RECT& rect : std::span(shape.GetRectArray(), size_t(shape.GetRectCount()))) {
        inside.push_back(picture.inPixels(rect));
        // The part that is cut out begins at 0, 0, so the rectangles must move with it: with
        // area.left at 100, a left edge at 130 becomes 30.
        OffsetRect(&inside.back(), -area.left, -area.top);
    }
    const Pixels pixels = picture.pixels().part(area).onlyWithin(inside);
    return pixels ? Picture::from(pixels, picture.xDpi, picture.yDpi) : nullptr;
}

void addPicture(PieceBuilder& piece, const TextNode& node, const Picture* picture) {
    const auto copy = std::make_shared<TextNode>(node);
    copy->kind = LayoutKind::Picture; // also of what was not recognised
    copy->source.Clear();             // only a part of the page's picture has one
    // A node with pixels of its own keeps them and has no source. Otherwise they are cut from the
    // page's picture, and the source says where.
    if (!copy->pixels && picture) {
        copy->source = node.placeOnPicture();
        copy->pixels = cutOut(*picture, copy->source);
    }
    if (copy->pixels)
        piece.add(copy);
}

// A check box stands in front of its label, as a sign in the same line. One without a label is a paragraph.
class CheckBoxSigns {
public:
    void add(PieceBuilder& piece, const TextNode& box) {
        // A box that still waits has found no label, and would be lost when the new one takes its
        // place.
        write(piece);
        place = box.shape.bound;
        sign = box.inputLine.value ? LLE_TICKEDBOX : LLE_BOX;
    }
    void write(PieceBuilder& piece) {
        if (sign)
            piece.add(withSign(std::make_shared<Paragraph>(), false));
    }
    // The next text after the box.
    ParagraphRef before(PieceBuilder& piece, const ParagraphRef& paragraph, const RECT& label) {
        // The label must stand at the height of the box's middle. A box from 100 to 120 has it at
        // 110: text from 105 to 130 takes the sign, while text from 130 on leaves it a paragraph
        // of its own.
        const LONG middle = (place.top + place.bottom) / 2;
        if (sign && (middle < label.top || middle > label.bottom))
            write(piece);
        return sign ? withSign(paragraph, true) : paragraph;
    }

private:
    ParagraphRef withSign(const ParagraphRef& paragraph, bool hasLabel) {
        // A copy, as the paragraph may be shared with the page.
        const auto line = std::make_shared<Paragraph>(*paragraph);
        const int format = firstFormat(*line);
        if (hasLabel)
            line->letters.insert(line->letters.begin(), LLELetter{.unit = u' ', .format = format});
        // Inserted after the blank, so that it ends up before it. Taking the sign out here keeps
        // the next paragraph from getting it as well.
        line->letters.insert(line->letters.begin(),
                             LLELetter{.place = place, .unit = std::exchange(sign, u'\0'), .format = format});
        return line;
    }

    RECT place{};
    char16_t sign = 0; // that waits for its label
};

} // namespace

void PieceBuilder::add(ParagraphRef paragraph) { paragraphs.push_back(std::move(paragraph)); }

void PieceBuilder::add(NodeRef tableOrPicture) {
    // The paragraphs gathered so far come before this block, so their box must be closed first.
    endTextBox();
    blocks.push_back(std::move(tableOrPicture));
}

void PieceBuilder::endTextBox() {
    // Without this, two tables in a row would get an empty text box between them.
    if (paragraphs.empty())
        return;
    const auto box = std::make_shared<TextNode>();
    box->paragraphs = std::exchange(paragraphs, {});
    blocks.push_back(box);
}

// Leaves the builder empty. The body has no children when nothing was added, which callers have to
// expect.
PageText PieceBuilder::finish() {
    endTextBox();
    const auto body = std::make_shared<TextNode>();
    body->kind = LayoutKind::Body;
    body->children = std::exchange(blocks, {});
    return {.body = body};
}

PageText pieceOfRange(const PageTree& tree, LLERange range, const Picture* picture) {
    range = tree.clamped(range);
    // On a page without text both lengths are 0, so its pictures are taken as well.
    const bool wholePage = range.length() == tree.length();
    const int first = tree.paragraphIndexAt(range.start), last = tree.paragraphIndexAt(range.end);
    // A picture has no position of its own: it belongs to a range that runs across it.
    std::vector<const NodePlace*> pictures;
    // A picture whose firstParagraph is 4 belongs to a range from paragraph 3 to 4, but not to one
    // that lies within paragraph 4.
    for (const NodePlace& place : tree.nodes())
        if (place.node->kind == LayoutKind::Picture &&
            (wholePage || (place.firstParagraph > first && place.firstParagraph <= last)))
            pictures.push_back(&place);
    return pieceOfRange(tree, range, picture, pictures);
}

PageText pieceOfRange(const PageTree& tree, LLERange range, const Picture* picture,
                      const std::vector<const NodePlace*>& elements) {
    const int first = tree.paragraphIndexAt(range.start), last = tree.paragraphIndexAt(range.end);
    const auto isTable = [](const NodePlace* place) { return place->node->kind == LayoutKind::Table; };
    // Text from a single cell is copied as plain paragraphs, without a table around it.
    const bool inOneBox = !tree.paragraphs().empty() &&
                          tree.paragraphAt(range.start).box == tree.paragraphAt(range.end).box &&
                          std::ranges::none_of(elements, isTable); // which may have a single cell

    PieceBuilder piece;
    CheckBoxSigns boxes;
    // A check box behind all text has the number of paragraphs as its firstParagraph. With 5
    // paragraphs and `last` at 4 the limit must be 5, or that box would be missed.
    const int lastBox = last + 1 == int(tree.paragraphs().size()) ? last + 1 : last;
    int writtenBefore = 0; // the paragraphs of a form's table lie in nodes of their own
    for (const NodePlace& place : tree.nodes()) {
        const TextNode& node = *place.node;
        if (node.field == FormKind::CheckBox && place.firstParagraph >= first &&
            place.firstParagraph <= lastBox)
            boxes.add(piece, node);
        if (std::ranges::count(elements, &place) && node.kind == LayoutKind::RuleLine)
            piece.add(std::make_shared<TextNode>(node));
        else if (std::ranges::count(elements, &place) && node.kind != LayoutKind::Table)
            addPicture(piece, node, picture);

        // The node's paragraphs that lie in the range, with `end` behind the last one.
        const int from = std::max({place.firstParagraph, first, writtenBefore}),
                  end = std::min(place.endParagraph, last + 1);
        if (from >= end)
            continue;
        const auto touched = std::span(tree.paragraphs()).subspan(size_t(from), size_t(end - from));
        if (node.kind == LayoutKind::Table && !inOneBox) {
            piece.add(rowsOf(node, touched, range));
        } else if (node.field == FormKind::Table && !inOneBox) {
            // A waiting box stood before the table and must not become the sign of text behind it.
            boxes.write(piece);
            const FormTable form(node);
            piece.add(rowsOf(form.table, touched, range, form.cellOf));
            // The text fields come later in the walk, and their paragraphs would otherwise be
            // written a second time.
            writtenBefore = end;
        } else if (!node.paragraphs.empty() && (inOneBox || !touched.front().table)) {
            for (const ParagraphPlace& paragraph : touched)
                piece.add(boxes.before(piece, partWithin(paragraph, range), node.shape.bound));
        }
    }
    // A box at the very end has no text behind it to wait for.
    boxes.write(piece);
    return piece.finish();
}

PageText pieceOfCells(const TextNode& table, const CellBlock& cells) {
    PieceBuilder piece;
    piece.add(tableOf(table, cells, [](const TextNode& cell) { return cell.paragraphs; }));
    return piece.finish();
}

PageText pieceOfNode(const NodeRef& node, const Picture* picture) {
    // The node serves as the body of a page of its own. The range covers all of that page, so its
    // pictures are included.
    const PageText alone{.body = node};
    const PageTree tree(alone);
    return pieceOfRange(tree, {0, tree.length()}, picture);
}

std::u16string listLabelOf(const ParagraphPlace& place) {
    _LS_BULLETS list = place.paragraph->format.bullets;
    if (list.kind == LLE_LIST_BULLET)
        return {list.character ? char16_t(list.character) : u'•'};
    // The label is made from the start number, so the paragraph's own number takes its place: the
    // third one of a list that starts at 1 is labelled as 3.
    list.start = place.number;
    return list.IsNumbered() ? LLEUtils::GetNumberingString(list).text() : u"";
}

} // namespace engine
