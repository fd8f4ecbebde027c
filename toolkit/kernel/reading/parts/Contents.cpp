/*
 * Finds tables of contents by their dotted leaders. For each leader, `findLines` looks among the
 * letters at the same height for a title before the dots and a number behind them, and keeps the
 * line only if it has both. `findContents` then stacks these lines into tables from top to bottom.
 * Two orders matter: leaders of a left column must come before those to their right, and lines
 * must be sorted by their top before they are stacked.
 */
#include "toolkit/kernel/reading/parts/Contents.h"

#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/words/Leaders.h"

#include <algorithm>

namespace reading {
namespace {

// The letters that stand in line with the dots, from left to right. The dots may lie a little lower.
std::vector<RECT> lettersBeside(const RECT& dots, const std::vector<RECT>& letters) {
    std::vector<RECT> row;
    std::ranges::copy_if(letters, std::back_inserter(row), [&](const RECT& letter) {
        // A letter 30 pixels high may end up to 10 above the top of the dots. The functions below
        // walk this row and need it sorted.
        return letter.top < dots.top && letter.bottom + heightOf(letter) / 3 >= dots.top;
    });
    std::ranges::sort(row, {}, &RECT::left);
    return row;
}

// The number to which the dots lead; empty where text goes on behind them.
RECT numberBehind(const RECT& dots, const std::vector<RECT>& row, int dpi) {
    // An empty rectangle at the end of the dots, so that the first gap is measured from there.
    // Without letters behind the dots it stays empty, and the line is dropped.
    RECT number{dots.right, 0, dots.right, 0};
    for (const RECT& letter : row)
        if (letter.left >= dots.right) {
            const int gap = letter.left - number.right;
            if (!IsRectEmpty(&number) && gap > heightOf(letter))
                break; // the next column
            if (gap > dpi)
                return {};
            number = united(number, letter);
        }
    // At 300 dpi, 150 pixels or more are too wide for a number, and are taken for text that goes
    // on.
    return widthOf(number) < dpi / 2 ? number : RECT{};
}

// The title before the dots, with its own number, which may stand apart.
RECT titleBefore(const RECT& dots, const std::vector<RECT>& row, int columnStart, int dpi) {
    // Walks from the dots to the left. The first wide gap ends the title and starts its number; a
    // second one, or any gap above half an inch, ends the search. With letters 30 pixels high at
    // 300 dpi, a gap of 80 starts the number and one of 160 stops.
    RECT title{dots.left, 0, dots.left, 0}, number{};
    for (auto letter = row.rbegin(); letter != row.rend(); ++letter)
        if (letter->left < dots.left && letter->left >= columnStart) {
            RECT& part = IsRectEmpty(&number) ? title : number;
            const int gap = part.left - letter->right;
            const bool isApart = !IsRectEmpty(&part) && gap > 2 * heightOf(*letter);
            if ((isApart && &part == &number) || gap > dpi / 2)
                break;
            if (isApart)
                number = *letter;
            else
                part = united(part, *letter);
        }
    // A wide piece in front is other text, so the title stays without it.
    return widthOf(number) < dpi / 2 ? united(title, number) : title;
}

// In a form, other dots may begin where the text behind the first ones ends.
bool isFollowedByDots(const RECT& number, const std::vector<Leader>& leaders) {
    return std::ranges::any_of(leaders, [&](const Leader& leader) {
        const int gap = leader.bounds.left - number.right;
        return gap >= 0 && gap < 2 * heightOf(number) && leader.bounds.top < number.bottom + 2 &&
               leader.bounds.bottom > number.top;
    });
}

std::vector<RECT> findLines(const Cutout& cutout) {
    const std::vector<Leader> leaders = leadersOf(cutout); // those of a left column come first
    if (leaders.empty())
        return {};
    const std::vector<RECT> letters =
        lettersOn(cutout.ink, lowestLetter(cutout.dpi), highestPrint(cutout.dpi));
    std::vector<RECT> lines;
    for (const Leader& leader : leaders) {
        const RECT& dots = leader.bounds;
        const std::vector<RECT> row = lettersBeside(dots, letters);
        // The title may not reach into a column to the left. Its lines are already in `lines`, and
        // the rightmost end of those at this height is the limit.
        LONG columnStart = 0;
        for (const RECT& line : lines)
            if (line.top < dots.bottom && dots.top < line.bottom && line.right < dots.left)
                columnStart = std::max(columnStart, line.right);
        const RECT title = titleBefore(dots, row, columnStart, cutout.dpi),
                   number = numberBehind(dots, row, cutout.dpi);
        if (!IsRectEmpty(&title) && !IsRectEmpty(&number) && !isFollowedByDots(number, leaders))
            lines.push_back(united(title, number));
    }
    std::ranges::sort(lines, {}, &RECT::top);
    return lines;
}

} // namespace

std::vector<RECT> findContents(const Cutout& cutout) {
    struct Table {
        RECT bounds;
        int lines;
    };
    std::vector<Table> tables;
    for (const RECT& line : findLines(cutout)) {
        const auto isAbove = [&](const Table& table) {
            const int shared =
                std::min(table.bounds.right, line.right) - std::max(table.bounds.left, line.left);
            return 2 * shared > widthOf(line) && line.top - table.bounds.bottom < 4 * heightOf(line);
        };
        if (const auto above = std::ranges::find_if(tables, isAbove); above == tables.end())
            tables.push_back({line, 1});
        else
            *above = {united(above->bounds, line), above->lines + 1};
    }
    std::vector<RECT> areas;
    // One line with dots and a number is not enough for a table.
    for (const Table& table : tables)
        if (table.lines > 1)
            areas.push_back(table.bounds);
    return areas;
}

} // namespace reading
