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

// What stands behind a tab, up to the next one.
std::vector<Entry> entriesOf(const std::vector<Line>& lines) {
    std::vector<Entry> entries;
    for (size_t i = 0; i < lines.size(); ++i) {
        bool isBehindTab = false;
        for (const Word& word : lines[i].words) {
            isBehindTab |= word.afterTab;
            if (word.afterTab)
                entries.push_back({word.box, i});
            else if (isBehindTab)
                entries.back().box = united(entries.back().box, word.box);
        }
    }
    return entries;
}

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
    std::ranges::sort(pieces, {}, &Column::left);
    std::vector<Column> columns;
    for (const Column& piece : pieces)
        if (columns.empty() || piece.left - columns.back().right >= leastGap)
            columns.push_back(piece);
        else
            columns.back() = {columns.back().left, std::max(columns.back().right, piece.right),
                              std::min(columns.back().firstLine, piece.firstLine),
                              columns.back().entries + piece.entries};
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
    const int offset = std::min(std::abs(column->left - entry.left), std::abs(column->right - entry.right));
    return 2 * offset <= line.size ? &*column : nullptr;
}

} // namespace

bool areRowsOfOneList(const Line& above, const Line& below) {
    const int distance = below.baseline - above.baseline, size = std::max(above.size, below.size);
    const auto isNear = [&](int edge, int other) { return std::abs(edge - other) <= size / 3; };
    if (distance <= 0 || distance > 3 * size || !isNear(above.box.left, below.box.left))
        return false;
    int common = 0, flush = 0;
    const std::vector<Entry> upper = entriesOf({above}), lower = entriesOf({below});
    for (const auto& [box, line] : upper)
        for (const auto& [other, otherLine] : lower) {
            common += box.left < other.right && other.left < box.right;
            flush += isNear(box.left, other.left) || isNear(box.right, other.right);
        }
    return common > 1 || (flush > 0 && std::min(upper.size(), lower.size()) == 1); // such as a total
}

void findEmptyColumns(std::vector<Line>& lines, std::vector<Line> list) {
    const auto place = std::ranges::upper_bound(list, lines[0].baseline, {}, &Line::baseline);
    const size_t rowsAbove = place - list.begin();
    list.insert(place, lines.begin(), lines.end());
    const std::vector<Column> columns = joinedPieces(columnsOf(list), sizeOf(list));
    LONG leftEdge = INT32_MAX;
    for (const Line& line : lines)
        leftEdge = std::min(leftEdge, line.box.left);
    for (size_t i = 0; i < lines.size(); ++i) {
        std::vector<Word>& words = lines[i].words;
        const auto addEmptyColumns = [&](Word& word, LONG from) {
            for (const Column& column : columns)
                if (column.left >= from && column.right <= word.box.left &&
                    column.firstLine <= rowsAbove + i + 1) // an address above the list has no columns
                    word.emptyColumns.push_back(column.left);
        };
        for (size_t k = 1; k < words.size(); ++k)
            if (words[k].afterTab && !words[k].afterLeader)
                addEmptyColumns(words[k], words[k - 1].box.right);
        if (const Column* const column = columnAtStart(lines[i], columns);
            column && column->firstLine < rowsAbove + i && lines[i].box.left > leftEdge + lines[i].size) {
            addEmptyColumns(words[0], leftEdge);
            words[0].afterTab = true;
            lines[i].box.left = leftEdge; // the tabs count from there
        }
    }
}

} // namespace reading
