#include "toolkit/kernel/reading/TouchedPrint.h"

#include "toolkit/kernel/reading/Letters.h"
#include "toolkit/kernel/reading/Measure.h"

#include <algorithm>
#include <bit>

namespace reading {
namespace {

constexpr int rowBits = 64; // the widest letter

uint64_t firstBits(int count) { return ~uint64_t(0) << (rowBits - count); }

// Ink whose rows can be compared 64 pixels at once, the leftmost in the highest bit.
class InkRows {
public:
    explicit InkRows(const Pixels& ink) : size{ink.width(), ink.height()}, perRow(size.cx / rowBits + 2) {
        const size_t bytes = size_t(size.cx + 7) / 8;
        std::vector<uint8_t> rows(bytes * size_t(size.cy));
        ink.toRows(rows.data(), bytes);
        words.resize(size_t(perRow) * size_t(size.cy));
        for (size_t i = 0; i < rows.size(); ++i)
            words[i / bytes * size_t(perRow) + i % bytes / 8] |= uint64_t(rows[i])
                                                                 << (56 - i % bytes % 8 * 8);
    }

    uint64_t from(int x, int y) const {
        if (y < 0 || y >= size.cy || x < 0 || x >= size.cx)
            return 0;
        const uint64_t* const word = &words[size_t(y) * size_t(perRow) + size_t(x / rowBits)];
        const int shift = x % rowBits;
        return shift ? word[0] << shift | word[1] >> (rowBits - shift) : word[0];
    }
    template <class Visit>
    void eachPixel(const Visit& visit) const {
        for (size_t i = 0; i < words.size(); ++i)
            for (uint64_t rest = words[i]; rest; rest &= rest - 1)
                visit(POINT{LONG(i % size_t(perRow)) * rowBits + rowBits - 1 - std::countr_zero(rest),
                            LONG(i / size_t(perRow))});
    }

private:
    SIZE size;
    int perRow;
    std::vector<uint64_t> words;
};

int countOf(const std::vector<uint64_t>& rows) {
    int count = 0;
    for (const uint64_t row : rows)
        count += std::popcount(row);
    return count;
}

// With a pixel more on all sides.
std::vector<uint64_t> thickened(const std::vector<uint64_t>& rows) {
    std::vector<uint64_t> result;
    for (size_t y = 0; y < rows.size(); ++y) {
        const uint64_t near = rows[y] | (y > 0 ? rows[y - 1] : 0) | (y + 1 < rows.size() ? rows[y + 1] : 0);
        result.push_back(near | near << 1 | near >> 1);
    }
    return result;
}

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

// What a letter looks like, with the paper along its strokes. The strokes of a pen are thicker.
struct Shape {
    Shape(const InkRows& page, const RECT& letter, int baseline, int margin)
        : size{widthOf(letter) + 2 * margin, heightOf(letter) + 2 * margin},
          below(letter.bottom + margin - baseline) {
        std::vector<uint64_t> all;
        for (int y = 0; y < size.cy; ++y) {
            all.push_back(page.from(letter.left - margin, letter.top - margin + y) & firstBits(size.cx));
            const bool isIn = y >= margin && y < size.cy - margin;
            ink.push_back(isIn ? all.back() & firstBits(size.cx - margin) & ~firstBits(margin) : 0);
        }
        const std::vector<uint64_t> soft = thickened(all);
        paper = ink;
        for (int i = 0; i <= margin; ++i)
            paper = thickened(paper);
        for (size_t y = 0; y < paper.size(); ++y)
            paper[y] &= ~soft[y] & firstBits(size.cx);
        inked = countOf(ink);
        blank = countOf(paper);
        top = ink[size_t(margin)];
        foot = ink[ink.size() - 1 - size_t(margin)];
        const uint64_t middle = ink[ink.size() / 2];
        anchor = {std::countl_zero(middle), LONG(ink.size() / 2)};
    }
    bool isDistinct() const { // no bar or blot
        return 100 * inked < 55 * size.cx * size.cy && blank > 0 && anchor.x < rowBits;
    }
    bool isSame(const Shape& other) const {
        if (std::abs(size.cx - other.size.cx) > 1 || std::abs(size.cy - other.size.cy) > 1)
            return false;
        int differing = 0;
        for (size_t y = 0; y < std::min(ink.size(), other.ink.size()); ++y)
            differing += std::popcount(ink[y] ^ other.ink[y]);
        return 4 * differing < inked;
    }

    SIZE size;
    int below, inked, blank, count = 1;
    std::vector<uint64_t> ink, paper;
    uint64_t top, foot; // rows of its ink
    POINT anchor;       // has ink
};

struct Match {
    RECT place;
    int baseline;
    double likeness; // from 0 to 1: all of the letter's ink is there, and the paper around it
    bool goesOn;     // above or below, as the strokes of a drawing do
};

double partOf(double value, double from, double to) {
    return std::clamp((value - from) / (to - from), 0.0, 1.0);
}

Match matchAt(const InkRows& page, POINT corner, const Shape& shape) {
    int lost = 0, covered = 0;
    for (int y = 0; y < shape.size.cy; ++y) {
        const uint64_t row = page.from(corner.x, corner.y + y);
        lost += std::popcount(shape.ink[size_t(y)] & ~row);
        covered += std::popcount(shape.paper[size_t(y)] & row);
        if (10 * lost > shape.inked || 5 * covered > 2 * shape.blank)
            return {};
    }
    return {{corner.x, corner.y, corner.x + shape.size.cx, corner.y + shape.size.cy},
            int(corner.y) + int(shape.size.cy) - shape.below,
            partOf(1 - double(lost) / shape.inked, 0.88, 0.96) *
                partOf(1 - double(covered) / shape.blank, 0.6, 0.95),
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

void add(std::vector<Shape>& shapes, Shape shape) {
    const auto same = std::ranges::find_if(shapes, [&](const Shape& each) { return each.isSame(shape); });
    if (same != shapes.end())
        ++same->count;
    else if (shape.isDistinct())
        shapes.push_back(std::move(shape));
}

// The commonest ones. What stands on the page only once may be dirt.
std::vector<Shape> shapesOf(const InkRows& page, const std::vector<std::vector<RECT>>& words, int height) {
    constexpr size_t mostShapes = 60, fewestLetters = 3;
    const int margin = std::max(2, height / 8), widest = std::min(rowBits - 2 * margin, 2 * height);
    std::vector<Shape> shapes;
    for (const std::vector<RECT>& letters : words) {
        std::vector<int> bottoms;
        for (const RECT& letter : letters)
            bottoms.push_back(letter.bottom);
        const int baseline = median(std::move(bottoms));
        for (const RECT& letter : letters) // strokes of a pen look like an "l"
            if (letters.size() >= fewestLetters && 2 * widthOf(letter) >= height && widthOf(letter) <= widest)
                add(shapes, Shape(page, letter, baseline, margin));
    }
    std::erase_if(shapes, [](const Shape& shape) { return shape.count < 2; });
    std::ranges::sort(shapes, std::greater(), &Shape::count);
    if (shapes.size() > mostShapes)
        shapes.erase(shapes.begin() + mostShapes, shapes.end());
    return shapes;
}

// The best match at each place.
std::vector<Match> matchesOn(const InkRows& page, const InkRows& unread, const std::vector<Shape>& shapes) {
    std::vector<Match> all, best;
    unread.eachPixel([&](POINT pixel) {
        Match found{};
        for (const Shape& shape : shapes)
            if (const Match match =
                    matchAt(page, {pixel.x - shape.anchor.x, pixel.y - shape.anchor.y}, shape);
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
    const std::vector<Shape> shapes = shapesOf(page, lettersIn(read, pieces), height);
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
