#include "toolkit/engine/tree/ScannedLines.h"

#include "toolkit/engine/layout/Rectangles.h"

#include <algorithm>

using namespace store;

namespace engine {

ScannedLine scannedLineAt(const TextNode& box, const Paragraph& paragraph, size_t first) {
    std::vector<LONG> feet;
    ScannedLine line{first, first};
    for (bool ends = false; !ends && line.end < paragraph.letters.size(); ++line.end) {
        const LLELetter& letter = paragraph.letters[line.end];
        ends = letter.flags & LETTER_LINEEND;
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
    std::ranges::nth_element(feet, feet.begin() + ptrdiff_t(feet.size() / 2)); // few letters reach below
    line.place = moved(line.place, by);
    line.baseline = int(feet[feet.size() / 2] + by.y);
    return line;
}

std::vector<ScannedLine> scannedLinesOf(const TextNode& box, const Paragraph& paragraph) {
    std::vector<ScannedLine> lines;
    for (size_t first = 0; first < paragraph.letters.size();) {
        const ScannedLine line = scannedLineAt(box, paragraph, first);
        if (line.hasInk)
            lines.push_back(line);
        first = line.end;
    }
    return lines;
}

} // namespace engine
