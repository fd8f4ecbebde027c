/*
 * Divides a row at its wide gaps, reads the pieces set close together, and returns the words at
 * their places in the cutout. The constructor finds the pieces in the ink; `readClosed` lays them
 * out and `putBack` undoes the shift, so both must count with the same `blank`.
 */
#include "toolkit/kernel/reading/cutouts/ClosedRow.h"

#include "toolkit/kernel/reading/words/JoinedNumbers.h"

#include <algorithm>

namespace reading {

ClosedRow::ClosedRow(const RECT& place, const Cutout& cutout, int widestBlank)
    : cutout(cutout), place(place), blank(9 * heightOf(place) / 20) {
    std::vector<RECT> signs = blobsIn(cutout.ink, common(place, cutout.ink.bounds()));
    std::ranges::sort(signs, {}, &RECT::left);
    for (const RECT& sign : signs) {
        if (pieces.empty() || sign.left - pieces.back().right > widestBlank)
            pieces.push_back({sign.left, place.top, sign.right, place.bottom});
        // Sorted by their left edges, a wide sign may still end behind the next one, so the edge
        // must not move back.
        pieces.back().right = std::max(pieces.back().right, sign.right);
    }
}

std::vector<Word> ClosedRow::read(const Pixels& pixels, OpticalReader& reader) const {
    Line line{.words = pieces.size() > 1 ? readClosed(pixels, reader)
                                         : reader.readLine(pixels, cutout.dpi, place)};
    partJoinedNumbers(line, cutout.ink);
    return std::move(line.words);
}

std::vector<Word> ClosedRow::readClosed(const Pixels& pixels, OpticalReader& reader) const {
    Pixels row = pixels.part(place).onlyWithin({});
    LONG end = 0;
    for (const RECT& piece : pieces) {
        row = row.with(pixels.part(piece), {end, 0});
        end += widthOf(piece) + blank;
    }
    std::vector<Word> words = reader.readLine(row, cutout.dpi, {0, 0, end - blank, row.height()});
    for (Word& word : words) {
        word.box = {};
        for (Letter& letter : word.letters) {
            letter.box = putBack(letter.box);
            word.box = united(word.box, letter.box);
        }
    }
    return words;
}

// The middle of a letter decides, with the border halfway through the blank. For widths of 50 and
// 80 and a blank of 18, a middle at 58 stays in the first piece; one at 60 falls to the second,
// which starts at 68.
RECT ClosedRow::putBack(RECT box) const {
    const int middle = centreOf(box).x;
    LONG start = 0;
    auto piece = pieces.begin();
    for (; piece + 1 != pieces.end() && middle > start + widthOf(*piece) + blank / 2; ++piece)
        start += widthOf(*piece) + blank;
    OffsetRect(&box, piece->left - start, place.top);
    return box;
}

} // namespace reading
