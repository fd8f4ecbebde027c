/*
 * Finds the scanned lines of a paragraph and moves their places from the picture to where the box
 * stands now. scannedLineAt reads one line and shifts it with the box; linesAt repeats that over
 * the paragraph and drops lines without ink or outside the box. scannedLinesOf then takes off the
 * gap that gapAbove finds in a box that was cut.
 */
#include "toolkit/engine/tree/ScannedLines.h"

#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/support/Median.h"

using namespace store;

namespace engine {

namespace {

// Without text that was copied there from elsewhere on the page.
std::vector<ScannedLine> linesAt(const TextNode& box, const Paragraph& paragraph) {
    const RECT &shown = box.shape.bound, &scanned = box.placeOnPicture().bound;
    // The scanned size at the shown corner, because the lines to be compared with it are moved
    // already.
    const RECT whole = moved(scanned, {shown.left - scanned.left, shown.top - scanned.top});
    std::vector<ScannedLine> lines;
    for (size_t first = 0; first < paragraph.letters.size();) {
        const ScannedLine line = scannedLineAt(box, paragraph, first);
        if (line.hasInk && meet(line.place, whole))
            lines.push_back(line);
        first = line.end;
    }
    return lines;
}

// The lower part of a box that was cut in two remembers the place of the whole box, but begins with its text.
int gapAbove(const TextNode& box) {
    const RECT &shown = box.shape.bound, &scanned = box.placeOnPicture().bound;
    // A box scanned at top 1000 and shown at 3000 moves a line from 3100 to 5100; the gap of 2100
    // then brings it to 3000, the top of the box.
    if (shown.top != scanned.top && heightOf(shown) != heightOf(scanned))
        for (const ParagraphRef& paragraph : box.paragraphs)
            if (const auto lines = linesAt(box, *paragraph); !lines.empty())
                return lines.front().place.top - shown.top;
    return 0;
}

} // namespace

ScannedLine scannedLineAt(const TextNode& box, const Paragraph& paragraph, size_t first) {
    std::vector<LONG> feet;
    ScannedLine line{first, first};
    for (bool ends = false; !ends && line.end < paragraph.letters.size(); ++line.end) {
        const LLELetter& letter = paragraph.letters[line.end];
        ends = letter.flags & LETTER_LINEEND;
        // Such letters count for the line's range but not for its place.
        if (letter.unit <= u' ' || !letter.hasPlace())
            continue;
        line.place = feet.empty() ? letter.place : spanning(line.place, letter.place);
        feet.push_back(letter.place.bottom);
    }
    line.hasInk = !feet.empty();
    if (!line.hasInk)
        return line;
    const RECT &shown = box.shape.bound, &scanned = box.placeOnPicture().bound; // differ once it was moved
    const POINT by{shown.left - scanned.left, shown.top - scanned.top};
    line.place = moved(line.place, by);
    // Feet at 100, 100 and 130 give 100, to which the shift is added.
    line.baseline = int(toolkit::median(std::move(feet)) + by.y); // few letters reach below
    return line;
}

std::vector<ScannedLine> scannedLinesOf(const TextNode& box, const Paragraph& paragraph) {
    std::vector<ScannedLine> lines = linesAt(box, paragraph);
    if (const int gap = gapAbove(box))
        for (ScannedLine& line : lines) {
            OffsetRect(&line.place, 0, -gap);
            line.baseline -= gap;
        }
    return lines;
}

} // namespace engine
