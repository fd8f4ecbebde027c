/*
 * Cuts scanned paragraphs into boxes of one line each, and joins boxes that stand side by side
 * into rows with tabs. linesApart makes the single lines; rowsOf sorts such boxes by baseline,
 * gathers them into rows and has rowOf merge each row. New boxes come from boxOf, which gives them
 * a place on the scan that matches their place on the page.
 */
#include "toolkit/engine/formats/Rows.h"

#include "toolkit/engine/layout/LetterStyle.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/engine/tree/Nodes.h"
#include "toolkit/engine/tree/ScannedLines.h"

#include <algorithm>

using namespace store;

namespace engine {

namespace {

int baselineOf(const TextNode& line) {
    const ScannedLine scanned = scannedLineAt(line, *line.paragraphs.front(), 0);
    return scanned.hasInk ? scanned.baseline : line.shape.bound.bottom;
}

// From lines that stand from left to right.
NodeRef rowOf(const std::vector<NodeRef>& lines, const RECT& column) {
    const TextNode& first = *lines.front();
    const int size = sizeOf(*first.paragraphs.front()), baseline = baselineOf(first);
    const LONG left = first.shape.bound.left;
    constexpr int low = 20; // so that no row stands beside another
    // Within one letter size of the column's edge a row starts exactly there: with size 100 and
    // the column at 1000, a line at 1080 starts at 1000, but one at 1150 stays.
    const RECT place{left - column.left > size ? left : column.left, baseline - low,
                     lines.back()->shape.bound.right, baseline};
    if (lines.size() == 1)
        return boxOf(first, first.paragraphs, place);

    const auto row = std::make_shared<Paragraph>(*first.paragraphs.front());
    row->letters.clear();
    row->format = {};
    for (const NodeRef& each : lines) {
        const Paragraph& line = *each->paragraphs.front();
        const RECT& own = each->shape.bound;
        if (!row->letters.empty()) {
            // The last line is held against the right edge if it ends less than its height from
            // there. Any other gets a tab where it begins: 3000 in a row from 1000 gives 2000.
            const bool endsRow =
                each == lines.back() && line.format.tabs.empty() && column.right - own.right < heightOf(own);
            row->format.tabs.push_back(endsRow ? LLETab{int(column.right - place.left), LLE_TAB_RIGHT}
                                               : LLETab{int(own.left - place.left)});
            // The line before now goes on after a tab, so its last letter no longer ends a line.
            row->letters.back().flags &= ~DWORD(LETTER_LINEEND);
            row->letters.push_back({.unit = u'\t', .format = line.letters.front().format});
        }
        // Measured from the line's left edge until now: 500 in a line that begins 2000 into the
        // row becomes 2500.
        for (LLETab tab : line.format.tabs) {
            tab.position += own.left - place.left;
            row->format.tabs.push_back(tab);
        }
        row->letters.insert(row->letters.end(), line.letters.begin(), line.letters.end());
    }
    return boxOf(first, {row}, place);
}

} // namespace

bool isText(const TextNode& node) {
    return node.kind == LayoutKind::TextBox && node.direction == LLE_DIRECTION_HORIZONTAL &&
           !node.paragraphs.empty();
}

bool isBeside(const RECT& one, const RECT& other) {
    // Negative if one stands wholly above the other. For heights of 30 and 60, sharing 10 isn't
    // enough, but 11 is.
    const int shared = std::min(one.bottom, other.bottom) - std::max(one.top, other.top);
    return 3 * shared > std::min(heightOf(one), heightOf(other));
}

int sizeOf(const Paragraph& paragraph) { return int(LetterStyle::of(firstFormat(paragraph)).size); }

NodeRef boxOf(const TextNode& whole, const std::vector<ParagraphRef>& paragraphs, const RECT& place) {
    const RECT &shown = whole.shape.bound, &scanned = whole.placeOnPicture().bound;
    return changed(whole, [&](TextNode& box) {
        box.paragraphs = paragraphs;
        box.shape = place;
        box.source = moved(place, {scanned.left - shown.left, scanned.top - shown.top});
    });
}

std::vector<NodeRef> linesApart(const TextNode& box, const Paragraph& paragraph) {
    const std::vector<ScannedLine> lines = scannedLinesOf(box, paragraph);
    std::vector<NodeRef> apart;
    for (size_t i = 0; i < lines.size(); ++i) {
        const auto line = std::make_shared<Paragraph>(paragraph);
        const auto letters = paragraph.letters.begin();
        const bool isLast = i + 1 == lines.size();
        // Each line reaches to the start of the next, so no letter is lost: starts at 0, 12 and 30
        // of 45 letters give 0 to 12, 12 to 30 and 30 to 45.
        line->letters.assign(letters + ptrdiff_t(i == 0 ? 0 : lines[i].first),
                             isLast ? paragraph.letters.end() : letters + ptrdiff_t(lines[i + 1].first));
        if (!isLast)
            line->format.after = 0;
        apart.push_back(boxOf(box, {line}, lines[i].place));
    }
    return apart;
}

std::vector<NodeRef> rowsOf(std::vector<NodeRef> lines, const RECT& column) {
    std::ranges::stable_sort(lines, {}, [](const NodeRef& line) { return baselineOf(*line); });
    std::vector<std::vector<NodeRef>> rows;
    for (const NodeRef& line : lines) {
        const auto isInRow = [&](const NodeRef& other) {
            const RECT &own = line->shape.bound, &place = other->shape.bound;
            return baselineOf(*line) - baselineOf(*other) < sizeOf(*line->paragraphs.front()) &&
                   (own.left >= place.right || place.left >= own.right);
        };
        // Sorted by baseline, a line need only be compared with the latest row, but with each line
        // in it. With size 100, a baseline 80 lower may join, and one 100 lower begins a new row.
        if (rows.empty() || !std::ranges::all_of(rows.back(), isInRow))
            rows.emplace_back();
        rows.back().push_back(line);
    }
    std::vector<NodeRef> result;
    for (std::vector<NodeRef>& row : rows) {
        std::ranges::sort(row, {}, [](const NodeRef& line) { return line->shape.bound.left; });
        result.push_back(rowOf(row, column));
    }
    return result;
}

} // namespace engine
