#include "toolkit/kernel/reading/words/Measure.h"
#include "toolkit/kernel/reading/ink/Median.h"

#include "toolkit/kernel/reading/words/DoubledSigns.h"
#include "toolkit/kernel/reading/words/Litres.h"
#include "toolkit/kernel/reading/words/LoneLetters.h"
#include "toolkit/kernel/reading/words/LostOnes.h"
#include "toolkit/kernel/reading/words/Signs.h"
#include "toolkit/kernel/reading/words/UprightStrokes.h"
#include "toolkit/kernel/reading/words/WordShapes.h"

#include <cassert>
#include <cmath>
#include <limits>
#include <numeric>

namespace reading {
namespace {

double usualWidthOf(const std::vector<Letter>& letters) { // in parts of the font's size
    return std::accumulate(letters.begin(), letters.end(), 0.0, [](double width, const Letter& letter) {
        return width + usualWidth(letter.unit);
    });
}

std::vector<int> inkOfColumns(const Pixels& ink, const RECT& box) {
    std::vector<int> columns(size_t(widthOf(box)));
    for (int y = box.top; y < box.bottom; ++y)
        for (int x = box.left; x < box.right; ++x)
            columns[size_t(x - box.left)] += ink.isInk(x, y);
    return columns;
}

// The column at which each letter begins, and the end. The library's own boxes are often off by a whole
// letter; these cuts cross the least ink and keep the letters near their usual widths.
std::vector<int> cutsBetween(const std::vector<Letter>& letters, const std::vector<int>& columns,
                             int height) {
    constexpr double never = std::numeric_limits<double>::infinity(), touchingCost = 0.6, strokeCost = 4,
                     blankCost = 2;
    const int width = int(columns.size());
    std::vector<int> inkBefore(columns.size() + 1);
    std::partial_sum(columns.begin(), columns.end(), inkBefore.begin() + 1);
    const double units = usualWidthOf(letters);

    std::vector<double> cost(columns.size() + 1, never); // of the letters so far, by their end
    cost[0] = 0;
    std::vector<std::vector<int>> starts;
    for (const Letter& letter : letters) {
        const double usual = usualWidth(letter.unit) * width / units;
        std::vector<double> next(cost.size(), never);
        std::vector<int>& start = starts.emplace_back(cost.size(), 0);
        for (int end = 0; end <= width; ++end) {
            const int crossed =
                end > 0 && end < width ? std::min(columns[size_t(end - 1)], columns[size_t(end)]) : 0;
            const double cutCost = crossed ? touchingCost + strokeCost * crossed / height : 0;
            for (int from = std::max(0, end - int(3 * usual) - 2); from <= end; ++from) {
                if (cost[size_t(from)] == never)
                    continue;
                const double off = (end - from - usual) * units / width;
                const bool blank = inkBefore[size_t(end)] == inkBefore[size_t(from)];
                const double total = cost[size_t(from)] + off * off + cutCost + (blank ? blankCost : 0);
                if (total < next[size_t(end)]) {
                    next[size_t(end)] = total;
                    start[size_t(end)] = from;
                }
            }
        }
        cost = std::move(next);
    }
    std::vector<int> cuts(letters.size() + 1, width);
    for (size_t i = letters.size(); i-- > 0;)
        cuts[i] = starts[i][size_t(cuts[i + 1])];
    return cuts;
}

// The box itself where it has no ink.
RECT inkWithin(const Pixels& ink, const RECT& box) {
    RECT found{box.right, box.bottom, box.left, box.top};
    for (int y = box.top; y < box.bottom; ++y)
        for (int x = box.left; x < box.right; ++x)
            if (ink.isInk(x, y))
                found = {std::min(found.left, x), std::min(found.top, y), std::max(found.right, x + 1),
                         std::max(found.bottom, y + 1)};
    return found.left < found.right ? found : box;
}

// An "I" may stand wholly beside its box, in the blank before or behind it.
void reachInk(const Line& line, RECT& box, const Pixels& ink) {
    const auto hasInk = [&](const RECT& area) { return widthOf(area) > 0 && ink.countInk(area) > 0; };
    if (hasInk(box))
        return;
    const int beside = heightOf(box) / 4;
    RECT around{box.left - beside, box.top, box.right + beside, box.bottom};
    for (const Word& word : line.words)
        if (&word.box != &box && word.box.right <= box.left)
            around.left = std::max(around.left, word.box.right);
        else if (&word.box != &box && word.box.left >= box.right)
            around.right = std::min(around.right, word.box.left);
    if (hasInk(around))
        box = around;
}

// The columns of a line's ink, for finding where letters end.
class InkColumns {
public:
    InkColumns(const Pixels& ink, const RECT& rows) : ink(ink), rows(common(rows, ink.bounds())) {}

    // From a border between two columns on, to the left or right: where the stroke ends that lies across it.
    // The border itself where there is none, or one that is wider than a letter, such as an underline.
    int endFrom(int border, int step) const {
        int end = border;
        while (hasInk(end - 1) && hasInk(end) && std::abs(end - border) <= heightOf(rows))
            end += step;
        return std::abs(end - border) <= heightOf(rows) ? end : border;
    }
    int blankFrom(int border, int step) const {
        int width = 0;
        while (width < heightOf(rows) && !hasInk(step < 0 ? border - 1 - width : border + width))
            ++width;
        return width;
    }

private:
    bool hasInk(int x) const {
        for (int y = rows.top; y < rows.bottom && x >= 0 && x < ink.bounds().right; ++y)
            if (ink.isInk(x, y))
                return true;
        return false;
    }

    const Pixels& ink;
    const RECT rows;
};

// The library may cut a word's first or last letter, and give the rest to the word beside it or to none.
void mendCutLetters(std::vector<Word>& words, const Pixels& ink) {
    constexpr int lowestMended = 10; // pixels; lower letters touch each other
    for (size_t i = 0; i < words.size(); ++i) {
        RECT& box = words[i].box;
        if (heightOf(box) < lowestMended)
            continue;
        RECT* const next = i + 1 < words.size() ? &words[i + 1].box : nullptr;
        const InkColumns columns(ink, box);
        if (const int first = columns.endFrom(box.left, -1); i == 0 || words[i - 1].box.right <= first)
            box.left = first;
        const int first = columns.endFrom(box.right, -1), end = columns.endFrom(box.right, 1);
        if (!next || next->left >= end)
            box.right = end;
        else if (next->left >= box.right && first > box.left && end < next->right)
            box.right = next->left =
                2 * columns.blankFrom(first, -1) < columns.blankFrom(end, 1) ? end : first;
    }
}

// A word's box can miss an edge of its ink or reach into the next word or line. The line may be as high as a
// logo or a frame beside the word.
void boundWords(Line& line, const Pixels& ink) {
    for (size_t i = 0; i + 1 < line.words.size(); ++i)
        if (RECT& box = line.words[i].box; line.words[i + 1].box.left > box.left)
            box.right = std::min(box.right, line.words[i + 1].box.left);
    mendCutLetters(line.words, ink);
    for (size_t i = 0; i < line.words.size(); ++i) {
        RECT& box = line.words[i].box;
        reachInk(line, box, ink);
        const int missed = heightOf(box) / 4;
        const int top = std::max(line.box.top, box.top - missed);
        box = inkWithin(ink, {box.left, top, std::max(box.right, box.left + 1),
                              std::max(std::min(line.box.bottom, box.bottom + missed), top + 1)});
    }
}

// The library may place a short word without its first or last letters. It is all that stands between its
// neighbours, if that is as wide as such a word is in this line.
void takeInLostLetters(Line& line, const Pixels& ink) {
    constexpr size_t fewestWords = 4, mostLetters = 5;
    if (line.words.size() < fewestWords)
        return;
    std::vector<double> scales;
    for (const Word& word : line.words)
        scales.push_back(widthOf(word.box) / usualWidthOf(word.letters));
    const double scale = median(scales);
    for (size_t i = 0; i < line.words.size(); ++i) {
        const std::vector<Letter>& letters = line.words[i].letters;
        RECT& box = line.words[i].box;
        const double usual = scale * usualWidthOf(letters);
        if (letters.size() > mostLetters || 5 * widthOf(box) > 4 * usual)
            continue;
        const RECT between{i > 0 ? line.words[i - 1].box.right : line.box.left - 1, box.top,
                           i + 1 < line.words.size() ? line.words[i + 1].box.left : line.box.right + 1,
                           box.bottom};
        RECT whole{};
        for (const RECT& piece : blobsIn(ink, between))
            if (piece.left > between.left && piece.right < between.right) // else it is a neighbour's
                whole = united(whole, piece);
        if (widthOf(whole) > widthOf(box) && 4 * widthOf(whole) < 5 * usual)
            box = whole;
    }
}

void boundLetters(Word& word, const Pixels& ink) {
    const RECT& box = word.box;
    const bool backwards =
        word.letters.front().unit >= 0x590 && word.letters.front().unit < 0x900; // Hebrew, Arabic
    if (backwards)
        std::ranges::reverse(word.letters);
    const std::vector<int> cuts = cutsBetween(word.letters, inkOfColumns(ink, box), heightOf(box));
    for (size_t i = 0; i < word.letters.size(); ++i)
        word.letters[i].box = inkWithin(
            ink, {box.left + cuts[i], box.top, box.left + std::max(cuts[i + 1], cuts[i] + 1), box.bottom});
    if (backwards)
        std::ranges::reverse(word.letters);
}

// Twice the area of the ink over the length of its outline. Shades count, for strokes are only a few pixels
// wide.
double strokeOf(const Pixels& grey, const RECT& word) {
    const RECT box = grown(word, 1);
    const auto darkness = [&](int x, int y) { return 255 - GetRValue(grey.colourAt(x, y)); };
    double area = 0, outline = 0;
    int paper = 255; // may be shaded
    for (int y = box.top; y < box.bottom; ++y)
        for (int x = box.left; x < box.right; ++x) {
            const int here = darkness(x, y);
            area += here;
            paper = std::min(paper, here);
            outline += std::hypot(darkness(x + 1, y) - here, darkness(x, y + 1) - here);
        }
    return outline > 0 ? 2 * (area - double(paper * areaOf(box))) / outline : 0;
}

// From the height of the letters. The share of tall ones in the font's size is much the same in all usual
// faces.
double findSize(Line& line) {
    constexpr double capitalShare = 0.69, digitShare = 0.7, ascenderShare = 0.73, smallShare = 0.48,
                     clearlyHigher = 1.15;
    int height = 0;
    for (const Word& word : line.words)
        height = std::max(height, heightOf(word.box));
    std::vector<double> tall, small; // the sizes that they suggest
    std::vector<int> lowDigits;      // in a face with old-style figures, these are as low as small letters
    for (const Word& word : line.words)
        for (const Letter& letter : word.letters)
            if (const int own = heightOf(letter.box); 4 * own < height || letter.isRaised)
                continue; // a dot of a leader, misread, or the figure of a note
            else if (isOneOf(letter.unit, u"ABCDEFGHIKLMNOPRSTUVWXYZАБВГЕЖЗИКЛМНОПРСТУХЧШЫЬЭЮЯ"))
                tall.push_back(own / capitalShare);
            else if (isOneOf(letter.unit, u"012"))
                lowDigits.push_back(own);
            else if (isOneOf(letter.unit, u"3456789"))
                tall.push_back(own / digitShare);
            else if (isOneOf(letter.unit, u"bdhkl"))
                tall.push_back(own / ascenderShare);
            else if (isOneOf(letter.unit, u"acemnorsuvwxzавгежзиклмнопстхчшъыьэюя"))
                small.push_back(own / smallShare);
    // A slanted tall letter may reach over a small one beside it, which then seems higher, never lower.
    std::ranges::sort(small);
    const double usualSmall = small.empty() ? 0 : small[(small.size() - 1) / 2];
    for (const int own : lowDigits)
        if (own > clearlyHigher * smallShare * usualSmall)
            tall.push_back(own / digitShare);
    line.tallLetters = int(tall.size());
    line.smallHeight = int(usualSmall * smallShare);
    return !tall.empty() ? median(tall) : !small.empty() ? usualSmall : height;
}

} // namespace

std::u16string textOf(std::span<const Letter> letters) {
    std::u16string text;
    for (const Letter& letter : letters)
        text += letter.unit;
    return text;
}

RECT Line::place() const {
    assert(isMeasured);
    RECT bounds{};
    for (const Word& word : words)
        for (const Letter& letter : word.letters)
            bounds = united(bounds, letter.box);
    return bounds;
}

void measureSizeAgain(Line& line) {
    assert(line.isMeasured);
    line.size = int(std::lround(findSize(line)));
}

void measure(std::vector<Line>& lines, const Cutout& cutout) {
    const auto exactTwips = [&](double pixels) { return cutout.inTwips(100 * pixels) / 100.0; };
    for (Line& line : lines) {
        assert(!line.isMeasured);
        line.isMeasured = true;
        boundWords(line, cutout.ink);
        takeInLostLetters(line, cutout.ink);
        for (Word& word : line.words) {
            eraseDoubledSign(word, cutout.ink);
            boundLetters(word, cutout.ink);
            addLostOnes(word, cutout.ink);
        }
        findLitres(line, cutout.ink);
        correctLoneLetters(line, cutout.ink);
        findBareStrokes(line, cutout.ink);
        const double size = findSize(line);
        partArticles(line.words, size);
        correctDots(line, cutout.ink, size);
        for (Word& word : line.words)
            word.face = faceOf(word, cutout.ink);
        correctSigns(line, cutout.ink, size);
        correctStrokes(line, cutout.ink, size);
        line.size = cutout.inTwips(size);
        line.smallHeight = cutout.inTwips(line.smallHeight);
        line.baseline = cutout.inTwips({line.box.left, line.baseline, line.box.right, line.baseline}).top;
        line.box = {};
        for (Word& word : line.words) {
            word.stroke = exactTwips(strokeOf(cutout.grey, word.box));
            word.face.pitch = exactTwips(word.face.pitch);
            word.box = cutout.inTwips(word.box);
            line.box = united(line.box, word.box);
            for (Letter& letter : word.letters)
                letter.box = cutout.onPage(letter.box);
        }
    }
}

} // namespace reading
