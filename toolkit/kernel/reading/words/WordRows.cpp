/*
 * Tells a table from scattered words by place alone. placesOfWords gathers the boxes of readable
 * words, slopeOf tells how far their rows tilt, and standInRows levels the boxes, joins them into
 * rows of entries and looks for entries that overlap sideways from row to row.
 */
#include "toolkit/kernel/reading/words/WordRows.h"

#include "toolkit/kernel/reading/words/Confidence.h"

#include <algorithm>

namespace reading {
namespace {

using Row = std::vector<RECT>; // entries from left to right, with wide gaps between them

std::vector<Row> rowsOf(std::vector<RECT> words, double slope) {
    // At a slope of 0.02, a word centred at x = 5000 is lifted by 100, which brings a tilted row
    // to one height.
    for (RECT& word : words)
        OffsetRect(&word, 0, -int(slope * centreOf(word).x));
    std::ranges::sort(words, {}, &RECT::left);
    std::vector<Row> rows;
    for (const RECT& word : words) {
        const auto row = std::ranges::find_if(rows, [&](const Row& row) {
            return 2 * std::abs(centreOf(row.back()).y - centreOf(word).y) < heightOf(word);
        });
        // The gap is measured by the word's height: at 200, one of 150 joins the word to the entry
        // before it, one of 200 begins a new entry.
        if (row == rows.end())
            rows.push_back({word});
        else if (word.left - row->back().right < heightOf(word))
            row->back() = united(row->back(), word);
        else
            row->push_back(word);
    }
    return rows;
}

} // namespace

double slopeOf(const Cutout& level) {
    constexpr int dot = 4; // pixels
    const auto [left, top, right, bottom] = level.frame;
    const LONG y = (top + bottom) / 2;
    const POINT first = centreOf(level.onPage({left, y, left + dot, y + dot})),
                last = centreOf(level.onPage({right - dot, y, right, y + dot}));
    // Without a step to the right there is no slope to divide out, so the rows count as level.
    return last.x > first.x ? double(last.y - first.y) / (last.x - first.x) : 0;
}

std::vector<RECT> placesOfWords(const Element& text) {
    std::vector<RECT> places;
    for (const Line& line : text.lines)
        for (const Word& word : line.words)
            if (word.confidence >= readableWord) {
                RECT& place = places.emplace_back();
                for (const Letter& letter : word.letters)
                    place = united(place, letter.box);
            }
    return places;
}

bool standInRows(std::vector<RECT> words, double slope, size_t fewestColumns) {
    constexpr int fewestRows = 3;
    std::vector<Row> rows = rowsOf(std::move(words), slope);
    // Short rows go first, so that they cannot help to make a column below. An entry's own row
    // counts, so two others must overlap it.
    std::erase_if(rows, [&](const Row& row) { return row.size() < fewestColumns; });
    const auto isInColumn = [&](const RECT& entry) {
        return std::ranges::count_if(rows, [&](const Row& row) {
                   return std::ranges::any_of(row, [&](const RECT& other) {
                       return other.left < entry.right && entry.left < other.right;
                   });
               }) >= fewestRows;
    };
    return std::ranges::any_of(rows, [&](const Row& row) {
        return size_t(std::ranges::count_if(row, isInColumn)) >= fewestColumns;
    });
}

} // namespace reading
