/*
 * Finds print that the strokes of a pen run through, by comparing ink with letters read elsewhere
 * on the same page. Shape holds the ink of a letter and the paper along it as rows of 64 bits,
 * InkRows gives the page in the same form, and a few bit operations compare them. TouchedPrint
 * takes shapes that recur, looks for them near signatures and keeps rows of matches that are
 * likely enough. hasNameUnderPen goes the other way: it knows the names, builds them from the
 * page's letters and asks how well each fits near a signature. Both stop at once where there are
 * no signatures.
 */
#include "toolkit/kernel/reading/TouchedPrint.h"

#include "toolkit/kernel/reading/Letters.h"
#include "toolkit/kernel/reading/Measure.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <map>

namespace reading {
namespace {

constexpr int rowBits = 64; // the widest letter

// The `count` highest bits, which are the leftmost pixels. `count` must be from 1 to 64, as
// shifting by all 64 bits is undefined.
uint64_t firstBits(int count) { return ~uint64_t(0) << (rowBits - count); }

// Ink whose rows can be compared 64 pixels at once, the leftmost in the highest bit.
class InkRows {
public:
    // Each row has at least one word more than its ink needs, and that stays zero, so `from` can
    // read the word after the last pixel's. A width of 130 takes 4 words, of which 3 hold ink.
    explicit InkRows(const Pixels& ink) : size{ink.width(), ink.height()}, perRow(size.cx / rowBits + 2) {
        const size_t bytes = size_t(size.cx + 7) / 8;
        std::vector<uint8_t> rows(bytes * size_t(size.cy));
        ink.toRows(rows.data(), bytes);
        words.resize(size_t(perRow) * size_t(size.cy));
        // Packs eight bytes into a word, the first one highest: byte 0 is shifted by 56, byte 7 by
        // 0, and byte 9 goes into the second word, shifted by 48.
        for (size_t i = 0; i < rows.size(); ++i)
            words[i / bytes * size_t(perRow) + i % bytes / 8] |= uint64_t(rows[i])
                                                                 << (56 - i % bytes % 8 * 8);
    }

    // The 64 pixels from x to the right. A start outside the picture gives blank paper, even if
    // some of those pixels would be inside.
    uint64_t from(int x, int y) const {
        if (y < 0 || y >= size.cy || x < 0 || x >= size.cx)
            return 0;
        const uint64_t* const word = &words[size_t(y) * size_t(perRow) + size_t(x / rowBits)];
        const int shift = x % rowBits;
        // From x = 70 the shift is 6: the second word moves up by 6 and the top 6 bits of the
        // third fill the gap. Without a shift the second part would have to move by 64 bits, which
        // is undefined.
        return shift ? word[0] << shift | word[1] >> (rowBits - shift) : word[0];
    }
    template <class Visit>
    void eachPixel(const Visit& visit) const {
        // Clearing the lowest set bit each time visits just the ink, from right to left within a
        // word. Blank words cost one test.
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
        // Beyond the first and last row there is paper. The result has as many rows as the input,
        // so ink grows only as far as the given rows and 64 columns allow.
        const uint64_t near = rows[y] | (y > 0 ? rows[y - 1] : 0) | (y + 1 < rows.size() ? rows[y + 1] : 0);
        result.push_back(near | near << 1 | near >> 1);
    }
    return result;
}

// Whether all strokes that end in the one row go on in the other.
bool goOn(uint64_t row, uint64_t beyond) {
    // Takes the leftmost stroke, then clears it. One pixel of ink anywhere along it in the other
    // row is enough to go on. A row without strokes gives true.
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
    // `size` has the margin on all sides and must not be wider than 64 pixels; callers see to
    // that. `below` is the distance from the baseline to the lower edge, margin included, from
    // which a match gets its baseline back.
    Shape(const InkRows& page, const RECT& letter, int baseline, int margin)
        : size{widthOf(letter) + 2 * margin, heightOf(letter) + 2 * margin},
          below(letter.bottom + margin - baseline) {
        std::vector<uint64_t> all;
        for (int y = 0; y < size.cy; ++y) {
            all.push_back(page.from(letter.left - margin, letter.top - margin + y) & firstBits(size.cx));
            const bool isIn = y >= margin && y < size.cy - margin;
            // `all` keeps the neighbours' ink in the margin, while `ink` is blank there and holds
            // the letter's box alone.
            ink.push_back(isIn ? all.back() & firstBits(size.cx - margin) & ~firstBits(margin) : 0);
        }
        // A pixel around all ink is neither ink nor paper, as edges differ from one print of a
        // letter to the next.
        const std::vector<uint64_t> soft = thickened(all);
        paper = ink;
        // Grown margin + 1 times and then freed of the soft edge, the paper is a band along the
        // strokes. With a margin of 3 it lies 2 to 4 pixels from the ink, where no neighbour is in
        // the way.
        for (int i = 0; i <= margin; ++i)
            paper = thickened(paper);
        for (size_t y = 0; y < paper.size(); ++y)
            paper[y] &= ~soft[y] & firstBits(size.cx);
        inked = countOf(ink);
        blank = countOf(paper);
        top = ink[size_t(margin)];
        foot = ink[ink.size() - 1 - size_t(margin)];
        // The leftmost ink of the middle row is the point by which the shape is laid on the page.
        // If that row is blank, x becomes 64 and isDistinct turns the shape down.
        const uint64_t middle = ink[ink.size() / 2];
        anchor = {std::countl_zero(middle), LONG(ink.size() / 2)};
    }
    // What passes has some ink and some paper, so the likeness can be divided by both.
    bool isDistinct() const { // no bar or blot
        return 100 * inked < 55 * size.cx * size.cy && blank > 0 && anchor.x < rowBits;
    }
    // The sizes may differ by a pixel. Rows are compared from the upper left corner, and less than
    // a quarter of this shape's ink may differ: at most 49 pixels of 200.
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

// An empty one has a likeness of 0, which stands for no match.
struct Match {
    RECT place;
    int baseline;
    double likeness; // from 0 to 1: all of the letter's ink is there, and the paper around it
    bool goesOn;     // above or below, as the strokes of a drawing do
};

// Rises evenly from 0 at `from` to 1 at `to`: 0.92 between 0.88 and 0.96 gives 0.5.
double partOf(double value, double from, double to) {
    return std::clamp((value - from) / (to - from), 0.0, 1.0);
}

// Lays the shape with its upper left corner, margin included, on `corner`. Ink missing from the
// page is lost; ink where the letter has paper covers it.
Match matchAt(const InkRows& page, POINT corner, const Shape& shape) {
    int lost = 0, covered = 0;
    for (int y = 0; y < shape.size.cy; ++y) {
        const uint64_t row = page.from(corner.x, corner.y + y);
        lost += std::popcount(shape.ink[size_t(y)] & ~row);
        covered += std::popcount(shape.paper[size_t(y)] & row);
        // Gives up early, as most places don't fit. Past a tenth of lost ink nothing counts as a
        // match, and past two fifths of covered paper the second factor would be 0 anyway.
        if (10 * lost > shape.inked || 5 * covered > 2 * shape.blank)
            return {};
    }
    // With 6 % of the ink lost and 12 % of the paper covered the factors are 0.75 and 0.8, so the
    // likeness is 0.6. Whether strokes go on is looked up in the outermost rows of the margin, so
    // they must reach through all of it.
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
        // A piece belongs to a word if it lies wholly within its box and 2 pixels around. Letters
        // joined to something outside are left out. Every word gets an entry, if only an empty
        // one.
        const RECT around = grown(word, 2);
        letters.emplace_back();
        std::ranges::copy_if(pieces, std::back_inserter(letters.back()), [&](const RECT& piece) {
            return areaOf(common(piece, around)) == areaOf(piece);
        });
    }
    return letters;
}

// The first print of a letter stands for all later ones that are the same; they just raise its
// count.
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
    // Two margins and the widest letter together fit into 64 bits. A height of 24 gives a margin
    // of 3 and letters up to 48 pixels wide; a height of 40 gives 5 and 54.
    const int margin = std::max(2, height / 8), widest = std::min(rowBits - 2 * margin, 2 * height);
    std::vector<Shape> shapes;
    for (const std::vector<RECT>& letters : words) {
        std::vector<int> bottoms;
        for (const RECT& letter : letters)
            bottoms.push_back(letter.bottom);
        // The median passes over a few letters that reach below the line.
        const int baseline = median(std::move(bottoms));
        for (const RECT& letter : letters) // strokes of a pen look like an "l"
            if (letters.size() >= fewestLetters && 2 * widthOf(letter) >= height && widthOf(letter) <= widest)
                add(shapes, Shape(page, letter, baseline, margin));
    }
    // Only after all words are through, as the second print of a letter may come in the last of
    // them.
    std::erase_if(shapes, [](const Shape& shape) { return shape.count < 2; });
    std::ranges::sort(shapes, std::greater(), &Shape::count);
    if (shapes.size() > mostShapes)
        shapes.erase(shapes.begin() + mostShapes, shapes.end());
    return shapes;
}

// The best match at each place.
std::vector<Match> matchesOn(const InkRows& page, const InkRows& unread, const std::vector<Shape>& shapes) {
    std::vector<Match> all, best;
    // Each inked pixel that is still unread is tried as the anchor of each shape. The comparison
    // itself is made with the whole page, so that ink already read still counts as ink.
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
    // The likeliest come first and keep their place. A later one is dropped if it shares more than
    // a quarter of the smaller of both areas with one already kept.
    std::ranges::sort(all, std::greater(), &Match::likeness);
    for (const Match& match : all)
        if (std::ranges::none_of(best, [&](const Match& other) {
                return 4 * areaOf(common(match.place, other.place)) >
                       std::min(areaOf(match.place), areaOf(other.place));
            }))
            best.push_back(match);
    return best;
}

// Matches that may be letters of one line, from left to right.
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
    // Going from left to right, the right edge of a row is where its print ends so far, which the
    // gap below is measured from.
    std::ranges::sort(matches, {}, [](const Match& match) { return match.place.left; });
    std::vector<Row> rows;
    for (const Match& match : matches) {
        // At a height of 30 a match joins the first row whose baseline is within 3 pixels and
        // whose end is less than 90 pixels away. Otherwise it opens a row of its own.
        const auto row = std::ranges::find_if(rows, [&](const Row& row) {
            return std::abs(row.baseline - match.baseline) <= std::max(2, height / 10) &&
                   match.place.left - row.box.right < 3 * height;
        });
        if (row == rows.end()) {
            rows.push_back({{match}, match.place, match.baseline, match.likeness});
        } else {
            row->letters.push_back(match);
            row->box = united(row->box, match.place);
            // The baseline follows the last letter, so a slanting line may drift farther over its
            // length than one step allows.
            row->baseline = match.baseline;
            row->likeness += match.likeness;
        }
    }
    return rows;
}

// The bounds of a whole signature take in print that it only passes.
std::vector<RECT> shortPartsOf(const Pixels& pens, int length) {
    // White lines one pixel wide, `length` apart both ways, cut the strokes up before the blobs
    // are looked for, so none of them is longer than `length`. That must be above 0, or the loops
    // would not end.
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
    // Without a signature both `strokes` and `letters` stay empty.
    if (pens.signatures.empty())
        return;
    // Where matches are tried: within four heights of a signature, less the words already read and
    // an eighth of a height around them.
    const Pixels unread =
        sheet.ink.onlyWithin(grownBy(pens.signatures, 4 * height)).whitened(grownBy(read, height / 8));
    strokes = shortPartsOf(pens.ink, height);
    const InkRows page(sheet.ink);
    const std::vector<RECT> pieces = lettersOn(sheet.ink, 3 * height / 4, 9 * height / 4);
    const std::vector<Shape> shapes = shapesOf(page, lettersIn(read, pieces), height);
    for (const Row& row : rowsOf(matchesOn(page, InkRows(unread), shapes), height)) {
        // The line is searched one and a half heights beyond both ends of the row, and one height
        // up from its baseline.
        const int blank = 3 * height / 2;
        const RECT line{row.box.left - blank, row.baseline - height, row.box.right + blank, row.baseline};
        const auto isBeside = [&](const std::vector<RECT>& words) {
            return std::ranges::any_of(words,
                                       [&](const RECT& word) { return areaOf(common(word, line)) > 0; });
        };
        const bool isBesideWords = isBeside(redacted) || isBeside(read) || isBeside(guessed);
        // Two letters of 0.5 each make 1, which is enough beside a word but not alone, where 1.5
        // is asked for. The pen must have left ink on the line, too; other print is not touched.
        if (row.letters.size() > 1 && !row.isDrawn() &&
            row.likeness >= (isBesideWords ? enoughBesideWords : enough) && pens.ink.countInk(line) > 0)
            for (const Match& letter : row.letters)
                letters.push_back(letter.place);
    }
}

// ---- names ----

namespace {

RECT scaled(const RECT& place, double scale) {
    const auto times = [&](LONG value) { return LONG(std::lround(value * scale)); };
    return {times(place.left), times(place.top), times(place.right), times(place.bottom)};
}

// At a scale of exactly 1 the ink is used as it is. Otherwise the grey picture is scaled and made
// black and white afterwards, which keeps more of thin strokes than scaling ink would.
Pixels inkOf(const Cutout& sheet, double scale) {
    const SIZE size{LONG(sheet.grey.width() * scale), LONG(sheet.grey.height() * scale)};
    return scale == 1 ? sheet.ink : sheet.grey.scaled(size).blackWhite();
}

// The sizes of a page's print beside each other, the commonest first.
class PrintSizes {
public:
    // A size is relative: the height of a letter divided by the median height of the same sign on
    // the page, so that words of different letters can be compared. `signs` and `places` run in
    // step.
    explicit PrintSizes(const std::vector<ReadWord>& words) {
        std::map<char16_t, std::vector<int>> heights;
        for (const ReadWord& word : words)
            for (size_t i = 0; i < word.signs.size(); ++i)
                heights[word.signs[i]].push_back(heightOf(word.places[i]));
        // At least 1, because heights are divided by it. All signs need their usual height before
        // findSizes can use them.
        for (auto& [sign, all] : heights)
            usual[sign] = std::max(1, median(std::move(all)));
        findSizes(words);
    }

    // The median over the word's letters. Only for words this was built from, as `at` throws for a
    // sign that has no usual height.
    double of(const ReadWord& word) const {
        std::vector<double> sizes;
        for (size_t i = 0; i < word.signs.size(); ++i)
            sizes.push_back(double(heightOf(word.places[i])) / usual.at(word.signs[i]));
        return median(std::move(sizes));
    }
    // Within 5 % of the second one: 1.04 and 1 are the same, 1.06 and 1 are not.
    static bool areSame(double one, double other) { return std::abs(one / other - 1) < 0.05; }

    std::vector<double> all;

private:
    void findSizes(const std::vector<ReadWord>& words) {
        constexpr size_t longWord = 4, mostSizes = 4;
        constexpr double largest = 1.4;               // of a name below a signature
        std::vector<std::pair<size_t, double>> found; // with the number of letters
        for (const ReadWord& word : words) {
            const double size = of(word);
            const auto same =
                std::ranges::find_if(found, [&](const auto& other) { return areSame(size, other.second); });
            // A short word adds its letters to a size already found, but only one of four letters
            // or more may open a new size.
            if (same != found.end())
                same->first += word.signs.size();
            else if (word.signs.size() >= longWord)
                found.emplace_back(word.signs.size(), size);
        }
        std::ranges::stable_sort(found, std::greater(), &std::pair<size_t, double>::first);
        // Keeps up to four sizes between 1/1.4 and 1.4 times the commonest, which comes first
        // itself. `all` is therefore empty only if no size was found.
        for (const auto& [letters, size] : found)
            if (all.size() < mostSizes && size < largest * found[0].second &&
                found[0].second < largest * size)
                all.push_back(size);
    }

    std::map<char16_t, int> usual; // heights
};

struct Step {
    std::span<const Shape> shapes; // empty where the letter is unknown
    char16_t sign;
    // From left edge to left edge; the true distance may be `slack` more or less.
    int advance, slack; // from the letter before
};

// How the letters of one size look.
class Alphabet {
public:
    // Expects words of about one size, as one gap and one height serve them all. Places are scaled
    // to the ink they are looked up in.
    Alphabet(const Pixels& ink, const std::vector<ReadWord>& words, double scale, int height)
        : height(height), margin(std::max(2, height / 8)) {
        const InkRows page(ink);
        std::vector<int> gaps;
        for (const ReadWord& word : words) {
            std::vector<RECT> places;
            for (const RECT& place : word.places)
                places.push_back(scaled(place, scale));
            for (size_t i = 1; i < places.size(); ++i)
                gaps.push_back(places[i].left - places[i - 1].right);
            addLetters(page, word.signs, places);
        }
        gap = median(std::move(gaps));
        for (auto& [sign, all] : shapes) {
            // The commonest shape comes first, since stepsOf takes the width of the letter from
            // it. Unlike in shapesOf, a shape seen once is kept.
            std::ranges::stable_sort(all, std::greater(), &Shape::count);
            all.erase(all.begin() + ptrdiff_t(std::min(all.size(), mostShapes)), all.end());
        }
    }

    std::vector<Step> stepsOf(const std::u16string& name) const {
        std::vector<Step> steps;
        int advance = 0, slack = 0;
        for (const char16_t sign : name) {
            // A blank makes no step of its own, but moves the next letter on and loosens its
            // place: by 12 and 5 pixels at a height of 20.
            if (sign == u' ') {
                advance += 3 * height / 5;
                slack += height / 4;
                continue;
            }
            // A sign may have an entry without shapes, if none of its prints was distinct enough
            // to be added.
            const auto found = shapes.find(sign);
            const bool isKnown = found != shapes.end() && !found->second.empty();
            steps.push_back({isKnown ? std::span<const Shape>(found->second) : std::span<const Shape>(), sign,
                             advance, slack + (isKnown ? 0 : height / 3)});
            // From a letter 12 pixels wide with a gap of 2, at a height of 20, the next one is 14
            // on, give or take 2. An unknown letter is taken to be as wide as the height, with a
            // third of it as extra slack before and after.
            advance = gap + (isKnown ? int(found->second[0].size.cx) - 2 * margin : height);
            slack = std::max(1, height / 8) + (isKnown ? 0 : height / 3);
        }
        return steps;
    }

    const int height, margin;

private:
    static constexpr size_t mostShapes = 3; // of one letter

    void addLetters(const InkRows& page, const std::u16string& signs, const std::vector<RECT>& places) {
        std::vector<int> bottoms;
        for (const RECT& place : places)
            bottoms.push_back(place.bottom);
        const int baseline = median(std::move(bottoms));
        // Places that are empty, or too wide for 64 bits with their margins, are passed over.
        for (size_t i = 0; i < places.size(); ++i)
            if (!IsRectEmpty(&places[i]) && widthOf(places[i]) + 2 * margin <= rowBits)
                add(shapes[signs[i]], Shape(page, places[i], baseline, margin));
    }

    int gap = 0;
    std::map<char16_t, std::vector<Shape>> shapes;
};

// Where a pen has been.
class PennedPlace {
public:
    PennedPlace(const Pixels& unread, const Alphabet& alphabet)
        : ink(unread), size{unread.width(), unread.height()}, alphabet(alphabet) {}

    // From -1, without any of its letters, to 1.
    double likenessOf(const std::vector<Step>& name) {
        double best = absent;
        // Counts steps, so a letter that occurs twice counts twice. It must be above 0, which the
        // least number of letters in stepsOf ensures.
        const ptrdiff_t known =
            std::ranges::count_if(name, [](const Step& step) { return !step.shapes.empty(); });
        for (const Step& step : name)
            find(step);
        // mostOn adds up the best of each letter on the row wherever it stands, so bestOn can't
        // exceed it. The slower search for letters in the right order runs only where that sum is
        // high enough.
        for (int y = 0; y < size.cy; ++y)
            if (mostOn(y, name) > enough * double(known))
                best = std::max(best, double(bestOn(y, name)) / double(known));
        return best;
    }

    static constexpr double enough = 0.48; // other names have less

private:
    static constexpr float absent = -1;

    struct Matches {                  // by the left edge and the baseline
        std::vector<float> all, best; // the best on each row
    };

    // Under a thick pen little paper is left to see, but all the ink of a letter is there.
    float likenessAt(POINT corner, const Shape& shape) const {
        int lost = 0, covered = 0;
        for (int y = 0; y < shape.size.cy; ++y) {
            const uint64_t row = ink.from(corner.x, corner.y + y);
            lost += std::popcount(shape.ink[size_t(y)] & ~row);
            covered += std::popcount(shape.paper[size_t(y)] & row);
            // More than 15 % of lost ink counts as absent, -1, and so weighs against the name,
            // while a poor fit with its ink in place gives 0.
            if (20 * lost > 3 * shape.inked)
                return absent;
        }
        // Paper counts far more leniently than in matchAt: with all ink there and 45 % of the
        // paper covered, the likeness is still 0.5.
        return float(partOf(1 - double(lost) / shape.inked, 0.85, 0.95) *
                     partOf(1 - double(covered) / shape.blank, 0.2, 0.9));
    }

    // Searches for one letter over the whole place and keeps the result by its sign, so repeated
    // letters and further names cost nothing more.
    void find(const Step& letter) {
        if (letter.shapes.empty() || found.contains(letter.sign))
            return;
        const auto width = size_t(size.cx);
        std::vector<float> exact(width * size_t(size.cy), absent);
        ink.eachPixel([&](POINT pixel) {
            for (const Shape& shape : letter.shapes) {
                const POINT corner{pixel.x - shape.anchor.x, pixel.y - shape.anchor.y};
                // Without the margin, as the steps of a name are measured between the letters' own
                // left edges. Results outside the place have no cell and are skipped.
                const int left = corner.x + alphabet.margin,
                          baseline = corner.y + shape.size.cy - shape.below;
                if (left >= 0 && left < size.cx && baseline >= 0 && baseline < size.cy) {
                    float& best = exact[size_t(baseline) * width + size_t(left)];
                    best = std::max(best, likenessAt(corner, shape));
                }
            }
        });
        found[letter.sign] = spread(exact);
    }

    // Lines slant a little.
    Matches spread(const std::vector<float>& exact) const {
        const int slant = std::max(1, alphabet.height / 10);
        const auto width = size_t(size.cx);
        Matches matches{std::vector<float>(exact.size(), absent),
                        std::vector<float>(size_t(size.cy), absent)};
        for (int y = 0; y < size.cy; ++y)
            for (int from = std::max(0, y - slant); from <= std::min(int(size.cy) - 1, y + slant); ++from)
                for (size_t x = 0; x < width; ++x) {
                    float& best = matches.all[size_t(y) * width + x];
                    best = std::max(best, exact[size_t(from) * width + x]);
                    matches.best[size_t(y)] = std::max(matches.best[size_t(y)], best);
                }
        return matches;
    }

    // Needs the matches of all the name's known letters, so find must have run for them.
    double mostOn(int y, const std::vector<Step>& name) const {
        double most = 0;
        for (const Step& step : name)
            if (!step.shapes.empty())
                most += double(found.at(step.sign).best[size_t(y)]);
        return most;
    }

    // The sum of all letters, wherever the name may begin.
    float bestOn(int y, const std::vector<Step>& name) const {
        // After each step, sums[x] is the best total for the name so far with its last letter's
        // left edge at x. All start at 0, so the name may begin anywhere. `nowhere` sinks any sum
        // whose letter before would lie outside the place.
        constexpr float nowhere = -1000;
        std::vector<float> sums(size_t(size.cx), 0);
        for (const Step& step : name) {
            std::vector<float> next(sums.size(), nowhere);
            const float* const own =
                step.shapes.empty() ? nullptr : &found.at(step.sign).all[size_t(y) * sums.size()];
            for (int x = 0; x < size.cx; ++x) {
                float& sum = next[size_t(x)];
                // With an advance of 14 and a slack of 2, the letter at x = 50 follows one at 34
                // to 38.
                const int last = std::min(int(size.cx) - 1, x - step.advance + step.slack);
                for (int from = std::max(0, x - step.advance - step.slack); from <= last; ++from)
                    sum = std::max(sum, sums[size_t(from)]);
                // An unknown letter adds nothing, but still moves the next ones on.
                sum += own ? own[x] : 0;
            }
            sums = std::move(next);
        }
        return std::ranges::max(sums);
    }

    const InkRows ink;
    const SIZE size;
    // Only referred to, so the alphabet must outlive this.
    const Alphabet& alphabet;
    std::map<char16_t, Matches> found;
};

// Needs at least one size in `sizes`, which the caller has checked.
std::vector<ReadWord> wordsOfUsualSize(const std::vector<ReadWord>& words, const PrintSizes& sizes) {
    std::vector<ReadWord> usual;
    std::ranges::copy_if(words, std::back_inserter(usual), [&](const ReadWord& word) {
        return PrintSizes::areSame(sizes.of(word), sizes.all[0]);
    });
    return usual;
}

// Those of which enough letters are known.
std::vector<std::vector<Step>> stepsOf(const std::vector<std::u16string>& names, const Alphabet& alphabet) {
    constexpr ptrdiff_t fewestLetters = 6;
    std::vector<std::vector<Step>> all;
    for (const std::u16string& name : names)
        all.push_back(alphabet.stepsOf(name));
    // Letters of which the page shows no shape don't count, nor do blanks. A shorter name would
    // fit loops of a pen too easily.
    std::erase_if(all, [&](const std::vector<Step>& name) {
        return std::ranges::count_if(name, [](const Step& step) { return !step.shapes.empty(); }) <
               fewestLetters;
    });
    return all;
}

// Whitens each letter that was read, with a margin around it, so that a name in plain sight
// elsewhere is not found as one under the pen.
Pixels unreadInkOf(const Cutout& sheet, const std::vector<ReadWord>& words, double scale, int margin) {
    std::vector<RECT> read;
    for (const ReadWord& word : words)
        for (const RECT& place : word.places)
            read.push_back(grown(scaled(place, scale), margin));
    return inkOf(sheet, scale).whitened(read);
}

} // namespace

bool hasNameUnderPen(const Cutout& unredacted, const Pens& pens, const std::vector<ReadWord>& words,
                     const std::vector<std::u16string>& names) {
    constexpr int mostHeight = 20; // tells letters apart
    const PrintSizes sizes(words);
    if (pens.signatures.empty() || sizes.all.empty())
        return false;
    // Larger print is scaled down to 20 pixels: a height of 50 gives a scale of 0.4. Smaller print
    // stays as it is, at a scale of 1.
    const int height = std::min(pens.height, mostHeight);
    const double scale = double(height) / pens.height;
    const Alphabet alphabet(inkOf(unredacted, scale), wordsOfUsualSize(words, sizes), scale, height);
    const std::vector<std::vector<Step>> wanted = stepsOf(names, alphabet);
    for (const double size : sizes.all) {
        // The page is scaled rather than the letters. For print 1.25 times the commonest size, 0.4
        // becomes 0.32, and its letters come out as high as those of the alphabet.
        const double own = scale * sizes.all[0] / size;
        const Pixels unread = unreadInkOf(unredacted, words, own, height / 4);
        for (const RECT& signature : pens.signatures) {
            RECT around = scaled(signature, own);
            // A name may begin or end well beside the strokes, but hardly above or below them.
            InflateRect(&around, 5 * height, height / 2);
            // Made anew for each signature, since the matches it keeps belong to this piece of
            // ink.
            PennedPlace place(unread.part(around), alphabet);
            if (std::ranges::any_of(wanted, [&](const std::vector<Step>& name) {
                    return place.likenessOf(name) >= PennedPlace::enough;
                }))
                return true;
        }
    }
    return false;
}

} // namespace reading
