/*
 * Finds the columns of a tabbed list from the boxes of what stands behind its tabs, and notes at
 * each tab the columns that it skips. The boxes are grouped where they overlap across, close
 * groups are joined, and groups with a single entry are dropped. Then each line is compared with
 * the result. The tabs must have been found before, since the words' tab marks are the input. The
 * left edges of skipped columns go into the words themselves, and a line that begins under a later
 * column gets a tab at its start.
 */
#include "toolkit/kernel/reading/text/EmptyColumns.h"

#include "toolkit/kernel/reading/ink/Ink.h"
#include "toolkit/kernel/reading/text/Paragraphs.h"

#include <algorithm>

namespace reading {
namespace {

struct Entry {
    RECT box;
    size_t line;
};

struct Column {
    int left, right;
    size_t firstLine;
    int entries;
};

std::vector<Entry> entriesOf(const std::vector<Line>& lines) {
    std::vector<Entry> entries;
    for (size_t i = 0; i < lines.size(); ++i)
        for (const RECT& box : entriesBehindTabs(lines[i]))
            entries.push_back({box, i});
    return entries;
}

// Narrow entries come first, so that they form the columns before a wide one could bridge them.
// With columns at 100–200 and 300–400, an entry at 180–250 widens the first to 100–250, while one
// at 150–350 meets both and is left out.
std::vector<Column> columnsOf(const std::vector<Line>& lines) {
    std::vector<Entry> entries = entriesOf(lines);
    std::ranges::sort(entries, {}, [](const Entry& entry) { return widthOf(entry.box); });
    std::vector<Column> columns;
    for (const auto& [box, line] : entries) {
        std::vector<Column*> covered;
        for (Column& column : columns)
            if (column.left < box.right && box.left < column.right)
                covered.push_back(&column);
        if (covered.empty())
            columns.push_back({box.left, box.right, line, 1});
        else if (covered.size() == 1) // a longer one runs through several columns
            *covered[0] = {std::min<int>(covered[0]->left, box.left),
                           std::max<int>(covered[0]->right, box.right), std::min(covered[0]->firstLine, line),
                           covered[0]->entries + 1};
    }
    return columns;
}

// True columns never come as close as the pieces of one that leans a little.
std::vector<Column> joinedPieces(std::vector<Column> pieces, int leastGap) {
    // In this order a piece needs comparing only with the last column.
    std::ranges::sort(pieces, {}, &Column::left);
    std::vector<Column> columns;
    for (const Column& piece : pieces)
        if (columns.empty() || piece.left - columns.back().right >= leastGap)
            columns.push_back(piece);
        else
            columns.back() = {columns.back().left, std::max(columns.back().right, piece.right),
                              std::min(columns.back().firstLine, piece.firstLine),
                              columns.back().entries + piece.entries};
    // Counted after joining, so two pieces with one entry each still make a column.
    std::erase_if(columns, [](const Column& column) { return column.entries < 2; });
    return columns;
}

// The first column's entries stand behind no tab, and a title or sentence begins anywhere or runs through
// several columns.
const Column* columnAtStart(const Line& line, const std::vector<Column>& columns) {
    RECT entry{};
    for (const Word& word : line.words)
        if (word.afterTab)
            break;
        else
            entry = united(entry, word.box);
    const auto covers = [&](const Column& column) {
        return column.left < entry.right && entry.left < column.right;
    };
    const auto column = std::ranges::find_if(columns, covers);
    if (column == columns.end() || std::ranges::count_if(columns, covers) > 1)
        return nullptr;
    // The nearer edge decides, for columns set flush left or right. At a type size of 240 it may
    // be off by up to 120.
    const int offset = std::min(std::abs(column->left - entry.left), std::abs(column->right - entry.right));
    return 2 * offset <= line.size ? &*column : nullptr;
}

} // namespace

std::vector<RECT> entriesBehindTabs(const Line& line) {
    std::vector<RECT> entries;
    for (const Word& word : line.words)
        if (word.afterTab)
            entries.push_back(word.box);
        else if (!entries.empty())
            entries.back() = united(entries.back(), word.box);
    return entries;
}

void findEmptyColumns(std::vector<Line>& lines) {
    const std::vector<Column> columns = joinedPieces(columnsOf(lines), sizeOf(lines));
    LONG leftEdge = INT32_MAX;
    for (const Line& line : lines)
        leftEdge = std::min(leftEdge, line.box.left);
    for (size_t i = 0; i < lines.size(); ++i) {
        std::vector<Word>& words = lines[i].words;
        const auto addEmptyColumns = [&](Word& word, LONG from) {
            for (const Column& column : columns)
                if (column.left >= from && column.right <= word.box.left &&
                    column.firstLine <= i + 1) // an address above the list has no columns
                    word.emptyColumns.push_back(column.left);
        };
        for (size_t k = 1; k < words.size(); ++k)
            if (words[k].afterTab && !words[k].afterLeader)
                addEmptyColumns(words[k], words[k - 1].box.right);
        // Here the column must have begun in an earlier line, and the line must be indented by
        // more than its type size.
        if (const Column* const column = columnAtStart(lines[i], columns);
            column && column->firstLine < i && lines[i].box.left > leftEdge + lines[i].size) {
            addEmptyColumns(words[0], leftEdge);
            words[0].afterTab = true;
            lines[i].box.left = leftEdge; // the tabs count from there
        }
    }
}

} // namespace reading
