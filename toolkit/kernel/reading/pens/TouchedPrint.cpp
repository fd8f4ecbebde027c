#include "toolkit/kernel/reading/pens/TouchedPrint.h"

#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/pens/LetterShapes.h"

namespace reading {
namespace {

// Whether all strokes that end in the one row go on in the other.
bool goOn(uint64_t row, uint64_t beyond) {
    while (row != 0) {
        const int left = std::countl_zero(row);
        const uint64_t stroke = firstBits(std::countl_one(row << left)) >> left;
        if ((beyond & stroke) == 0)
            return false;
        row &= ~stroke;
    }
    return true;
}

struct Match {
    RECT place;
    int baseline;
    double likeness; // from 0 to 1: all of the letter's ink is there, and the paper around it
    bool goesOn;     // above or below, as the strokes of a drawing do
};

Match matchAt(const InkRows& page, POINT corner, const LetterShape& shape) {
    const auto flaws = shape.flawsAt(page, corner, {3 * shape.inked / 100, 2 * shape.blank / 5});
    if (!flaws)
        return {};
    return {{corner.x, corner.y, corner.x + shape.size.cx, corner.y + shape.size.cy},
            shape.baselineAt(corner),
            shape.likeness(*flaws, {0.97, 1}, {0.6, 0.95}),
            goOn(shape.top, page.from(corner.x, corner.y)) ||
                goOn(shape.foot, page.from(corner.x, corner.y + shape.size.cy - 1))};
}

// The letters of each word that was read, as far as they stand apart.
std::vector<std::vector<RECT>> lettersIn(const std::vector<RECT>& words, const std::vector<RECT>& pieces) {
    std::vector<std::vector<RECT>> letters;
    for (const RECT& word : words) {
        const RECT around = grown(word, 2);
        letters.emplace_back();
        std::ranges::copy_if(pieces, std::back_inserter(letters.back()), [&](const RECT& piece) {
            return areaOf(common(piece, around)) == areaOf(piece);
        });
    }
    return letters;
}

// The commonest ones. What stands on the page only once may be dirt.
std::vector<LetterShape> shapesOf(const InkRows& page, const std::vector<std::vector<RECT>>& words,
                                  int height) {
    constexpr size_t mostShapes = 60, fewestLetters = 3;
    const int margin = std::max(2, height / 8), widest = std::min(rowBits - 2 * margin, 2 * height);
    std::vector<LetterShape> shapes;
    for (const std::vector<RECT>& letters : words) {
        const int baseline = baselineOf(letters);
        for (const RECT& letter : letters) // strokes of a pen look like an "l"
            if (letters.size() >= fewestLetters && 2 * widthOf(letter) >= height && widthOf(letter) <= widest)
                add(shapes, LetterShape(page, letter, baseline, margin));
    }
    std::erase_if(shapes, [](const LetterShape& shape) { return shape.count < 2; });
    std::ranges::sort(shapes, std::greater(), &LetterShape::count);
    if (shapes.size() > mostShapes)
        shapes.erase(shapes.begin() + mostShapes, shapes.end());
    return shapes;
}

// The best match at each place.
std::vector<Match> matchesOn(const InkRows& page, const InkRows& unread,
                             const std::vector<LetterShape>& shapes) {
    std::vector<Match> all, best;
    unread.eachPixel([&](POINT pixel) {
        Match found{};
        for (const LetterShape& shape : shapes)
            if (const Match match = matchAt(page, shape.cornerAt(pixel), shape);
                match.likeness > found.likeness)
                found = match;
        if (found.likeness > 0)
            all.push_back(found);
    });
    std::ranges::sort(all, std::greater(), &Match::likeness);
    for (const Match& match : all)
        if (std::ranges::none_of(best, [&](const Match& other) {
                return 4 * areaOf(common(match.place, other.place)) >
                       std::min(areaOf(match.place), areaOf(other.place));
            }))
            best.push_back(match);
    return best;
}

struct Row {
    std::vector<Match> letters;
    RECT box;
    int baseline;
    double likeness; // the sum

    // The strokes of a zigzag look like "vvv", but don't end where letters do.
    bool isDrawn() const { return std::ranges::all_of(letters, &Match::goesOn); }
};

// Letters of one line. Between them some may be hidden.
std::vector<Row> rowsOf(std::vector<Match> matches, int height) {
    std::ranges::sort(matches, {}, [](const Match& match) { return match.place.left; });
    std::vector<Row> rows;
    for (const Match& match : matches) {
        const auto row = std::ranges::find_if(rows, [&](const Row& row) {
            return std::abs(row.baseline - match.baseline) <= std::max(2, height / 10) &&
                   match.place.left - row.box.right < 3 * height;
        });
        if (row == rows.end()) {
            rows.push_back({{match}, match.place, match.baseline, match.likeness});
        } else {
            row->letters.push_back(match);
            row->box = united(row->box, match.place);
            row->baseline = match.baseline;
            row->likeness += match.likeness;
        }
    }
    return rows;
}

// The bounds of a whole signature take in print that it only passes.
std::vector<RECT> shortPartsOf(const Pixels& pens, int length) {
    std::vector<RECT> cuts;
    for (int x = length; x < pens.width(); x += length)
        cuts.push_back({x, 0, x + 1, pens.height()});
    for (int y = length; y < pens.height(); y += length)
        cuts.push_back({0, y, pens.width(), y + 1});
    return blobsOf(pens.whitened(cuts));
}

std::vector<RECT> grownBy(std::vector<RECT> places, int length) {
    for (RECT& place : places)
        place = grown(place, length);
    return places;
}

} // namespace

TouchedPrint::TouchedPrint(const Cutout& sheet, const Pens& pens, const std::vector<RECT>& redacted,
                           const std::vector<RECT>& read, const std::vector<RECT>& guessed) {
    constexpr double enough = 1.5, enoughBesideWords = 0.75; // of likeness; loops of a pen have less
    const int height = pens.height;
    if (pens.signatures.empty())
        return;
    const Pixels unread =
        sheet.ink.onlyWithin(grownBy(pens.signatures, 4 * height)).whitened(grownBy(read, height / 8));
    strokes = shortPartsOf(pens.ink, height);
    const InkRows page(sheet.ink);
    const std::vector<RECT> pieces = lettersOn(sheet.ink, 3 * height / 4, 9 * height / 4);
    const std::vector<LetterShape> shapes = shapesOf(page, lettersIn(read, pieces), height);
    for (const Row& row : rowsOf(matchesOn(page, InkRows(unread), shapes), height)) {
        const int blank = 3 * height / 2;
        const RECT line{row.box.left - blank, row.baseline - height, row.box.right + blank, row.baseline};
        const auto isBeside = [&](const std::vector<RECT>& words) {
            return std::ranges::any_of(words,
                                       [&](const RECT& word) { return areaOf(common(word, line)) > 0; });
        };
        const bool isBesideWords = isBeside(redacted) || isBeside(read) || isBeside(guessed);
        if (row.letters.size() > 1 && !row.isDrawn() &&
            row.likeness >= (isBesideWords ? enoughBesideWords : enough) && pens.ink.countInk(line) > 0)
            for (const Match& letter : row.letters)
                letters.push_back(letter.place);
    }
}

} // namespace reading
