/*
 * Finds small raised digits at the end of words already read, such as the mark of a footnote, and
 * sets them as figures flagged as raised. The letters of a word propose how many signs may be such
 * figures; the ink then decides, piece by piece from the right, how many really stand high enough.
 * Signs that were read as something other than digits are read again as figures. Words are changed
 * in place.
 */
#include "toolkit/kernel/reading/cutouts/RaisedFigures.h"

#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/cutouts/Figures.h"
#include "toolkit/kernel/reading/words/Confidence.h"

#include <algorithm>

namespace reading {
namespace {

bool isFigure(const Letter& letter) { return platform::isDigit(letter.unit); }
bool isLikeRaisedFigure(const Letter& letter) {
    return isFigure(letter) || isOneOf(letter.unit, u"'‘’\"“”*°®™?!>%");
}

RECT inkOf(const Pixels& ink, const RECT& area) {
    // Starts upside down, so that an area without ink yields a negative height, which
    // isRaisedFigure turns down.
    RECT found{area.left, area.bottom, area.right, area.top};
    for (LONG y = area.top; y < area.bottom; ++y)
        if (ink.countInk({area.left, y, area.right, y + 1}) > 0)
            found = {area.left, std::min(found.top, y), area.right, y + 1};
    return found;
}

// The ink before `end` up to the next blank column. Empty where there is none.
RECT lastPiece(const Pixels& ink, const RECT& word, LONG end) {
    const auto hasInk = [&](LONG x) { return ink.countInk({x, word.top, x + 1, word.bottom}) > 0; };
    while (end > word.left && !hasInk(end - 1))
        --end;
    LONG start = end;
    while (start > word.left && hasInk(start - 1))
        --start;
    return inkOf(ink, {start, word.top, end, word.bottom});
}

// Apostrophes, degrees and the like are lower, wider or both; exclamation marks stand on the line.
bool isRaisedFigure(const RECT& piece, const RECT& word, const Pixels& ink, int lineHeight) {
    const int height = heightOf(piece);
    if (piece.left == word.left || 100 * height <= 33 * lineHeight || 100 * height >= 58 * lineHeight ||
        5 * widthOf(piece) >= 4 * height)
        return false;
    const LONG foot = inkOf(ink, {word.left, word.top, piece.left, word.bottom}).bottom;
    return 10 * (foot - piece.bottom) > 3 * lineHeight;
}

void readAtEnd(const Line& line, size_t index, const Cutout& cutout, OpticalReader& reader, Word& word) {
    std::vector<Letter>& letters = word.letters;
    const auto isPunctuation = [](const Letter& letter) { return isOneOf(letter.unit, u".,;:"); };
    const auto end = std::find_if_not(letters.rbegin(), letters.rend(), isPunctuation).base();
    const auto first =
        std::find_if_not(std::make_reverse_iterator(end), letters.rend(), isLikeRaisedFigure).base();
    // A word made up of such signs alone is left as it is; so there is a letter before `first`, on
    // which the look at `end - count - 1` below relies.
    if (first == end || first == letters.begin())
        return;
    const RECT place = common(wholeWord(line, index, index, cutout.ink), cutout.ink.bounds());
    LONG behind = place.right;
    // Each punctuation mark is taken for one piece of ink, to be stepped over before the figures
    // are measured.
    for (auto mark = end; mark != letters.end(); ++mark)
        behind = lastPiece(cutout.ink, place, behind).left;
    RECT raised{};
    ptrdiff_t count = 0;
    for (; count < end - first; ++count) {
        const RECT piece = lastPiece(cutout.ink, place, behind);
        if (!isRaisedFigure(piece, place, cutout.ink, heightOf(line.box)))
            break;
        raised = united(raised, piece);
        behind = piece.left;
    }
    if (count == 0)
        return;
    const std::span<Letter> signs{end - count, end};
    std::vector<Letter> figures(signs.begin(), signs.end());
    if (!std::ranges::all_of(signs, isFigure)) {
        const Word number = reader.readFigures(cutout.ink, cutout.dpi, raised);
        // Letters are replaced one for one, so another number of figures is of no use.
        if (number.confidence < sureFigures || number.letters.size() != signs.size() ||
            !std::ranges::all_of(number.letters, isFigure))
            return;
        std::ranges::copy(number.letters, figures.begin());
    }
    // Behind a number it would seem to belong to it wherever the text is without formats.
    if (isFigure(*(end - count - 1))) {
        // The letters stay as they were read; only the confidence drops.
        word.confidence = 0;
        return;
    }
    std::ranges::copy(figures, signs.begin());
    for (Letter& sign : signs)
        sign.isRaised = true;
}

} // namespace

void readRaisedFigures(std::vector<OpticalReader::Block>& blocks, const Cutout& cutout,
                       OpticalReader& reader) {
    for (OpticalReader::Block& block : blocks)
        for (Line& line : block.lines)
            for (size_t i = 0; i < line.words.size(); ++i)
                readAtEnd(line, i, cutout, reader, line.words[i]);
}

} // namespace reading
