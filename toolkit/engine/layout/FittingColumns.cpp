/*
 * Divides the width of a table among its columns by what their text needs. Each cell is measured
 * for its longest word and for its whole text on one line, and a column takes the largest needs of
 * its cells. A bisection then turns needs into widths, from which the grid gets its edges and the
 * cells their new shapes.
 */
#include "toolkit/engine/layout/FittingColumns.h"

#include "toolkit/engine/layout/ParagraphLayout.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/engine/tree/Nodes.h"
#include "toolkit/engine/tree/Tables.h"

#include <algorithm>
#include <cmath>
#include <numeric>

using namespace store;

namespace engine {

namespace {

constexpr int narrowest = 360; // an empty column can still be written in

// What a cell needs for its text without indents, in twips.
struct Need {
    int word = narrowest; // the longest
    int line = narrowest; // all on one
};

Need needOf(const Paragraph& paragraph) {
    // Measured on a copy without indents and in a width so large that lines do not wrap, so the
    // positions of the letters give the bare widths.
    const auto flush = std::make_shared<Paragraph>(paragraph);
    flush->format.alignment = LLE_ALIGN_LEFT;
    flush->format.left = flush->format.right = flush->format.firstLine = 0;
    const ParagraphLayout layout(flush, {.width = farthest});
    float longest = 0;
    for (const LLERange word : wordsOf(paragraph.letters, WordKind::Recognised))
        longest = std::max(longest,
                           layout.cells[size_t(word.end) - 1].right - layout.cells[size_t(word.start)].left);
    const float beside = layout.cells[size_t(layout.dropCap.letters)].left; // a label or drop cap
    const int word = std::max(int(std::ceil(beside + longest)) + 2 * cellPadding.cx, narrowest);
    // The line need is at least the word need: shareOut clamps between the two, and std::clamp
    // requires the lower bound not to exceed the upper.
    return {word, std::max(layout.right + 2 * cellPadding.cx, word)};
}

int64_t sumOf(const std::vector<int>& widths) {
    return std::accumulate(widths.begin(), widths.end(), int64_t(0));
}

// All get the same, but none less than its `least` or more than its `most`.
std::vector<int> shareOut(int room, const std::vector<int>& least, const std::vector<int>& most) {
    const auto widthsAt = [&](int share) {
        std::vector<int> widths;
        for (size_t i = 0; i < least.size(); ++i)
            widths.push_back(std::clamp(share, least[i], most[i]));
        return widths;
    };
    // Bisects for the largest share that still fits, as the sum only grows with the share. With a
    // room of 1000, least widths of 100 and 600 and no tighter upper limit than the room, the
    // share is 400 and the widths are 400 and 600.
    int share = 0;
    for (int tooMuch = room + 1; tooMuch - share > 1;) {
        const int middle = std::midpoint(share, tooMuch);
        (sumOf(widthsAt(middle)) <= room ? share : tooMuch) = middle;
    }
    return widthsAt(share);
}

std::vector<int> widthsFor(const std::vector<Need>& columns, int room) {
    std::vector<int> words, lines;
    for (const Need& column : columns) {
        words.push_back(column.word);
        lines.push_back(column.line);
    }
    // If not even the words fit, narrow columns keep their need and wide ones are cut: words of
    // 360 and 900 in a room of 1000 give 360 and 640.
    return sumOf(lines) <= room   ? shareOut(room, lines, std::vector(columns.size(), room))
           : sumOf(words) <= room ? shareOut(room, words, lines)
                                  : shareOut(room, std::vector(columns.size(), 0), words);
}

void dropIndentsWithoutRoom(TextNode& cell, int needed) {
    const LLEParaFormat& format = cell.paragraphs.front()->format;
    // A hanging first line, which is negative, takes no extra room.
    const int indents = format.left + std::max(format.firstLine, 0) + format.right;
    if (indents <= 0 || indents + needed <= widthOf(cell.shape.bound))
        return;
    const auto flush = std::make_shared<Paragraph>(*cell.paragraphs.front());
    flush->format.left = flush->format.right = flush->format.firstLine = 0;
    cell.paragraphs = {flush};
}

} // namespace

void fitColumns(TextNode& table) {
    Grid grid(table);
    std::vector<Need> columns(size_t(grid.columns())), cells;
    for (const NodeRef& cell : table.children) {
        const Need& own = cells.emplace_back(needOf(*cell->paragraphs.front()));
        Need& column = columns[size_t(cell->cell.column)];
        column = {std::max(column.word, own.word), std::max(column.line, own.line)};
    }
    const RECT& bound = table.shape.bound;
    grid.columnEdges = edgesFrom(bound.left, widthsFor(columns, widthOf(bound)));
    // Three equal columns in 2000 get 666 each; the last one takes the remaining 2 as well.
    grid.columnEdges.back() = bound.right; // what the division left over
    for (size_t i = 0; i < cells.size(); ++i)
        table.children[i] = changed(*table.children[i], [&](TextNode& cell) {
            // The new shape must be set first, since the indents are checked against its width.
            cell.shape = grid.rectOf(CellBlock::of(cell));
            dropIndentsWithoutRoom(cell, cells[i].word);
        });
}

} // namespace engine
