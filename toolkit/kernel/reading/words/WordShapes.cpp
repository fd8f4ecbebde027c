/*
 * Judges words by their boxes and ink, not by what was read. correctDots turns raised blots into
 * bullets or middle dots and needs the line's baseline; partArticles cuts off an "A" that ran into
 * the next word. faceOf gathers slant, serifs and pitch into one Face, where too little evidence
 * leaves a value as it was. Limits are shares of the font's size or of the sign itself, so they
 * hold at any resolution, save for a few least sizes in pixels.
 */
#include "toolkit/kernel/reading/words/WordShapes.h"

#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/words/Confidence.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace reading {
namespace {

double inkShareOf(const Pixels& ink, const RECT& box) {
    return double(ink.countInk(box)) / double(std::max<int64_t>(areaOf(box), 1));
}

// A box 20 high may be 15 to 25 wide.
bool isSquare(const RECT& box) { return 4 * std::abs(widthOf(box) - heightOf(box)) <= heightOf(box); }

// Solid, and above the baseline, unlike a full stop.
bool isRaisedDot(const RECT& box, const Pixels& ink, int baseline, double fontSize) {
    // y grows downwards. A full disc fills about 0.79 of its box and passes; a thin ring does not.
    return centreOf(box).y < baseline - 0.15 * fontSize && inkShareOf(ink, box) > 0.66;
}

constexpr double smallestBullet = 0.18; // of the font's size; what is smaller parts two words

// Whether the middle of its upper and its lower edge has ink, unlike that of a small "×".
bool isClosed(const RECT& box, const Pixels& ink) {
    const LONG third = widthOf(box) / 3, left = box.left + third, right = box.right - third;
    return ink.countInk({left, box.top, right, box.top + 1}) > 0 &&
           ink.countInk({left, box.bottom - 1, right, box.bottom}) > 0;
}

// A bold "a" has as much ink, but in strokes.
bool isBullet(const RECT& box, const Pixels& ink, int baseline, double fontSize) {
    return isSquare(box) && heightOf(box) >= smallestBullet * fontSize && heightOf(box) <= 0.55 * fontSize &&
           isRaisedDot(box, ink, baseline, fontSize) && isClosed(box, ink) &&
           hasSolidSquare(ink.part(box), std::max(1, 3 * heightOf(box) / 5));
}

// Of a few pixels.
bool isMiddleDot(const RECT& box, const Pixels& ink, int baseline, double fontSize) {
    // In a dot 3 pixels high a quarter rounds to 0, so one pixel of difference is allowed. The
    // upper limit is where bullets begin, so no sign is both.
    return std::abs(widthOf(box) - heightOf(box)) <= std::max(1, heightOf(box) / 4) &&
           heightOf(box) >= 0.06 * fontSize && heightOf(box) < smallestBullet * fontSize &&
           isRaisedDot(box, ink, baseline, fontSize);
}

// An A has no room of its own at its side: what is there is a blank, when it is clearly the word's widest
// gap.
bool beginsWithArticle(const Word& word, double fontSize) {
    const auto gapAfter = [&](size_t i) { return word.letters[i + 1].box.left - word.letters[i].box.right; };
    // The size is asked first, as the later tests read the second letter. Three letters are the
    // fewest that leave another gap to compare with.
    if (word.letters.size() < 3 || word.letters[0].unit != u'A' ||
        !platform::isLetter(word.letters[1].unit) || platform::isCapital(word.letters[1].unit) ||
        gapAfter(0) < 0.15 * fontSize)
        return false;
    // A gap of 9 after the A passes beside gaps of 4, but not beside one of 5.
    for (size_t i = 1; i + 1 < word.letters.size(); ++i)
        if (gapAfter(0) <= 2 * gapAfter(i))
            return false;
    return true;
}

// How well the ink gathers in lines that lean to the right by `slope`.
double sharpnessAlong(double slope, const Pixels& ink, const RECT& box) {
    // Lower rows are shifted to the right, so that a leaning stem falls into one line. There is
    // room for slopes from 0 to 1 only; others would write outside.
    std::vector<double> lines(size_t(widthOf(box) + heightOf(box)));
    for (int y = box.top; y < box.bottom; ++y) {
        const int shift = int(std::lround(slope * (y - box.top))) - box.left;
        for (int x = box.left; x < box.right; ++x)
            lines[size_t(x + shift)] += ink.isInk(x, y);
    }
    // Squares reward gathering: ten pixels in one line give 100, in two lines of five only 50.
    return std::inner_product(lines.begin(), lines.end(), lines.begin(), 0.0);
}

double slantOf(const Word& word, const Pixels& ink) {
    const double leaning = std::max(sharpnessAlong(0.2, ink, word.box), sharpnessAlong(0.28, ink, word.box));
    // Above 0 the word leans, below 0 it stands upright. The 1.0 keeps a box without ink from
    // dividing by zero; it gives -1.
    return leaning / std::max(sharpnessAlong(0, ink, word.box), 1.0) - 1;
}

// A serif makes the foot of a stem much wider than the stem.
void countSerifs(const Word& word, const Pixels& ink, Face& face) {
    constexpr int lowestJudged = 14; // pixels
    for (const Letter& letter : word.letters) {
        const RECT& box = letter.box;
        if (!isOneOf(letter.unit, u"fhilmnrFHIPTгнптГНПРТ") || heightOf(box) < lowestJudged)
            continue;
        const auto inkOfRow = [&](int up) {
            return double(ink.countInk({box.left, box.bottom - up - 1, box.right, box.bottom - up}));
        };
        // The widest of the three lowest rows is the foot; a quarter of the way up, these letters
        // show little but their stems.
        const double foot = std::max({inkOfRow(0), inkOfRow(1), inkOfRow(2)}),
                     stem = inkOfRow(heightOf(box) / 4);
        // With a stem of 4, a foot above 6 is a serif and one below 5 is bare; 5 and 6 count for
        // neither.
        face.serifs += foot > 1.5 * stem;
        face.bareStems += foot < 1.25 * stem;
    }
}

// The straight line that fits the letters' middles best, given where each should lie.
struct Fit {
    double step, error;

    // Least squares: places 0, 1, 2 with middles at 10, 30, 50 give a step of 20 and no error.
    // `expected` needs one place for each letter, and at least two that differ, or the step
    // divides by zero.
    Fit(const std::vector<double>& expected, const Word& word) {
        const double count = double(expected.size());
        double x = 0, y = 0, xx = 0, xy = 0, yy = 0;
        for (size_t i = 0; i < expected.size(); ++i) {
            const double middle = (word.letters[i].box.left + word.letters[i].box.right) / 2.0;
            x += expected[i], y += middle;
            xx += expected[i] * expected[i], xy += expected[i] * middle, yy += middle * middle;
        }
        step = (xy - x * y / count) / (xx - x * x / count);
        // The root of the mean squared distance from the line, in pixels. Rounding may push a
        // perfect fit just below 0, hence the 0.0.
        error = std::sqrt(std::max(yy - y * y / count - step * (xy - x * y / count), 0.0) / count);
    }
};

void measurePitch(const Word& word, Face& face) {
    constexpr size_t shortestJudged = 3;
    // Two letters fit any line without error and would tell nothing.
    if (word.letters.size() < shortestJudged)
        return;
    std::vector<double> fixed, proportional;
    double end = 0;
    for (const Letter& letter : word.letters) {
        fixed.push_back(double(fixed.size()));
        // "lim" has its middles at 0.25, 0.75 and 1.775 here, but at 0, 1 and 2 in even steps.
        proportional.push_back(end + usualWidth(letter.unit) / 2);
        end += usualWidth(letter.unit);
    }
    const Fit even(fixed, word), uneven(proportional, word);
    face.pitch = even.step;
    // At a pitch of 20, an error above 1.7 means proportional. Fixed needs four letters and a
    // clearly worse fit of the usual widths: "nnnn" fits both ways, so it leaves the spacing open.
    if (even.error > 0.085 * even.step)
        face.spacing = Face::Proportional;
    else if (word.letters.size() > shortestJudged && uneven.error > 2 * even.error + 0.05 * even.step)
        face.spacing = Face::Fixed;
}

} // namespace

double usualWidth(char16_t unit) {
    if (isOneOf(unit, u"iljI.,:;'!|‘’"))
        return 0.5;
    if (isOneOf(unit, u"tfr()[]-/"))
        return 0.7;
    if (isOneOf(unit, u"mwMW%@—"))
        return 1.55;
    return unit >= u'A' && unit <= u'Z' ? 1.3 : 1;
}

void correctDots(Line& line, const Pixels& ink, double fontSize) {
    for (Word& word : line.words) {
        // Compared by address, not by content. A bullet may stand at either end of a line, a
        // middle dot may not.
        const bool isBetweenWords = &word != &line.words.front() && &word != &line.words.back();
        if (isBullet(word.box, ink, line.baseline, fontSize))
            word = {{{bulletSign, certain, word.box}}, certain, word.box};
        else if (isBetweenWords && isMiddleDot(word.box, ink, line.baseline, fontSize))
            word = {{{u'·', certain, word.box}}, certain, word.box};
    }
}

// The word needs two letters or more, since the rest takes its left edge from its new first
// letter. Both parts keep the word's confidence, and the words behind move up by one index.
void partFirstLetter(std::vector<Word>& words, size_t index) {
    Word first = words[index];
    first.letters.resize(1);
    first.box.right = first.letters[0].box.right;
    words[index].letters.erase(words[index].letters.begin());
    words[index].box.left = words[index].letters[0].box.left;
    words.insert(words.begin() + ptrdiff_t(index), std::move(first));
}

void partArticles(std::vector<Word>& words, double fontSize) {
    // After a parting, i stands at the "A" and the next round meets the rest, which begins with a
    // small letter and is not parted again.
    for (size_t i = 0; i < words.size(); ++i)
        if (beginsWithArticle(words[i], fontSize))
            partFirstLetter(words, i);
}

Face faceOf(const Word& word, const Pixels& ink) {
    Face face{.slant = slantOf(word, ink)};
    countSerifs(word, ink, face);
    measurePitch(word, face);
    return face;
}

} // namespace reading
