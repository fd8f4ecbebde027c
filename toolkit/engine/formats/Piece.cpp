#include "toolkit/engine/formats/Piece.h"

#include "toolkit/engine/LLEUtils.h"
#include "toolkit/store/Picture.h"

#include <algorithm>
#include <unordered_map>
#include <utility>

using namespace store;

namespace engine {

namespace {

ParagraphRef partWithin(const ParagraphPlace& place, LLERange range) {
    const int first = std::clamp(range.start - place.start, 0, place.length());
    const int end = std::clamp(range.end - place.start, first, place.length());
    if (end - first == place.length())
        return place.shared();
    const auto part = std::make_shared<Paragraph>(*place.paragraph);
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
        copy->cell.row -= block.top;
        copy->cell.column -= block.left;
        copy->paragraphs = paragraphsOf(*cell);
        part->children.push_back(copy);
    }
    return part;
}

// The rows that hold the touched paragraphs. Cells outside the range arrive empty.
NodeRef rowsOf(const TextNode& table, std::span<const ParagraphPlace> touched, LLERange range) {
    std::unordered_map<const TextNode*, std::vector<ParagraphRef>> contents;
    CellBlock rows{0, touched.front().box->cell.row, Grid(table).columns(), 0};
    for (const ParagraphPlace& place : touched) {
        contents[place.box].push_back(partWithin(place, range));
        rows.bottom = std::max(rows.bottom, CellBlock::of(*place.box).bottom);
    }
    return tableOf(table, blockAround(table, rows, rows), [&](const TextNode& cell) {
        const auto found = contents.find(&cell);
        return found != contents.end() ? found->second
                                       : std::vector<ParagraphRef>{std::make_shared<Paragraph>()};
    });
}

std::shared_ptr<Picture> cutOut(const Picture& picture, const LLEShape& shape) {
    const RECT wanted = picture.inPixels(shape.bound), whole{0, 0, picture.width(), picture.height()};
    RECT area;
    if (!IntersectRect(&area, &wanted, &whole))
        return nullptr;
    std::vector<RECT> inside;
    for (const RECT& rect : std::span(shape.GetRectArray(), size_t(shape.GetRectCount()))) {
        inside.push_back(picture.inPixels(rect));
        OffsetRect(&inside.back(), -area.left, -area.top);
    }
    const Pixels pixels = picture.pixels().part(area).onlyWithin(inside);
    return pixels ? Picture::from(pixels, picture.xDpi, picture.yDpi) : nullptr;
}

void addPicture(PieceBuilder& piece, const TextNode& node, const Picture* picture) {
    const auto copy = std::make_shared<TextNode>(node);
    copy->kind = LayoutKind::Picture; // also of what was not recognised
    if (!copy->pixels && picture)
        copy->pixels = cutOut(*picture, node.placeOnPicture());
    if (copy->pixels)
        piece.add(copy);
}

} // namespace

void PieceBuilder::add(ParagraphRef paragraph) { paragraphs.push_back(std::move(paragraph)); }

void PieceBuilder::add(NodeRef tableOrPicture) {
    endTextBox();
    blocks.push_back(std::move(tableOrPicture));
}

void PieceBuilder::endTextBox() {
    if (paragraphs.empty())
        return;
    const auto box = std::make_shared<TextNode>();
    box->paragraphs = std::exchange(paragraphs, {});
    blocks.push_back(box);
}

PageText PieceBuilder::finish() {
    endTextBox();
    const auto body = std::make_shared<TextNode>();
    body->kind = LayoutKind::Body;
    body->children = std::exchange(blocks, {});
    return {.body = body};
}

PageText pieceOfRange(const PageTree& tree, LLERange range, const Picture* picture) {
    range = tree.clamped(range);
    const bool wholePage = range.length() == tree.length();
    const int first = tree.paragraphIndexAt(range.start), last = tree.paragraphIndexAt(range.end);
    // A picture has no position of its own: it belongs to a range that runs across it.
    std::vector<const NodePlace*> pictures;
    for (const NodePlace& place : tree.nodes())
        if (place.node->kind == LayoutKind::Picture &&
            (wholePage || (place.firstParagraph > first && place.firstParagraph <= last)))
            pictures.push_back(&place);
    return pieceOfRange(tree, range, picture, pictures);
}

PageText pieceOfRange(const PageTree& tree, LLERange range, const Picture* picture,
                      const std::vector<const NodePlace*>& elements) {
    const int first = tree.paragraphIndexAt(range.start), last = tree.paragraphIndexAt(range.end);
    const bool inOneBox =
        !tree.paragraphs().empty() && tree.paragraphAt(range.start).box == tree.paragraphAt(range.end).box;

    PieceBuilder piece;
    for (const NodePlace& place : tree.nodes()) {
        const TextNode& node = *place.node;
        if (std::ranges::count(elements, &place) && node.kind == LayoutKind::RuleLine)
            piece.add(std::make_shared<TextNode>(node));
        else if (std::ranges::count(elements, &place) && node.kind != LayoutKind::Table)
            addPicture(piece, node, picture);

        const int from = std::max(place.firstParagraph, first), end = std::min(place.endParagraph, last + 1);
        if (from >= end)
            continue;
        const auto touched = std::span(tree.paragraphs()).subspan(size_t(from), size_t(end - from));
        if (node.kind == LayoutKind::Table && !inOneBox)
            piece.add(rowsOf(node, touched, range));
        else if (!node.paragraphs.empty() && (inOneBox || !touched.front().table))
            for (const ParagraphPlace& paragraph : touched)
                piece.add(partWithin(paragraph, range));
    }
    return piece.finish();
}

PageText pieceOfCells(const TextNode& table, const CellBlock& cells) {
    PieceBuilder piece;
    piece.add(tableOf(table, cells, [](const TextNode& cell) { return cell.paragraphs; }));
    return piece.finish();
}

PageText pieceOfNode(const NodeRef& node, const Picture* picture) {
    const PageText alone{.body = node};
    const PageTree tree(alone);
    return pieceOfRange(tree, {0, tree.length()}, picture);
}

std::u16string listLabelOf(const ParagraphPlace& place) {
    _LS_BULLETS list = place.paragraph->format.bullets;
    if (list.kind == LLE_LIST_BULLET)
        return {list.character ? char16_t(list.character) : u'•'};
    list.start = place.number;
    return list.IsNumbered() ? LLEUtils::GetNumberingString(list).text() : u"";
}

} // namespace engine
