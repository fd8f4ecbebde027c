#include "toolkit/kernel/reading/words/LoneLetters.h"

#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/ink/Median.h"
#include "toolkit/kernel/reading/words/Confidence.h"
#include "toolkit/kernel/reading/words/Measure.h"
#include "toolkit/kernel/reading/words/Signs.h"

#include <cmath>

namespace reading {
namespace {

// "C", "(c)", "C4"
bool hasLoneLetter(Word& word) {
    const std::span<Letter> letters = bareWord(word);
    return letters.size() == 1 && isOneOf(platform::lower(letters[0].unit), u"cosvwxz");
}

// A capital is as high as the others, a small letter at most four fifths of that.
void settleCases(std::span<Line* const> lines) {
    std::vector<int> heights;
    for (const Line* line : lines)
        for (const Word& word : line->words)
            for (const Letter& letter : word.letters)
                if (isOneOf(letter.unit, u"ABDEFGHIKLMNPRT") && !letter.isRaised)
                    heights.push_back(heightOf(letter.box));
    if (heights.empty())
        return;
    const int capital = median(heights);
    for (Line* line : lines)
        for (Word& word : line->words)
            if (hasLoneLetter(word)) {
                Letter& letter = bareWord(word)[0];
                const double share = double(heightOf(letter.box)) / capital;
                const char16_t former = letter.unit;
                if (share > 0.88 && share < 1.2)
                    letter.unit = platform::upper(former);
                else if (share > 0.55 && share < 0.8)
                    letter.unit = platform::lower(former);
                if (letter.unit != former)
                    measureSizeAgain(*line);
            }
}

std::span<Line> levelLines(Element& text) {
    return text.direction == LLE_DIRECTION_HORIZONTAL ? std::span(text.lines) : std::span<Line>();
}

// Its strokes, measured between the pixels, too: at 150 dpi the bend of an S is less than one. Results are
// shares of its height.
class Sign {
public:
    Sign(const Pixels& grey, const RECT& box) : grey(grey), box(box) {
        double darkest = 255, palest = 0;
        for (int y = box.top; y < box.bottom; ++y)
            for (int x = box.left; x < box.right; ++x) {
                darkest = std::min(darkest, shadeOf(x, y));
                palest = std::max(palest, shadeOf(x, y));
            }
        middleShade = (darkest + palest) / 2;
    }

    // Where its ink begins on the left, so far down.
    double leftEdgeAt(double share) const {
        const double y = box.top + share * heightOf(box);
        double x = box.left - 1;
        while (x < box.right && !isInk(x, y))
            x += step;
        return (x - box.left) / heightOf(box);
    }
    // How far down the second of three strokes lies, a little right of the centre. 0 if there aren't three,
    // or if the first isn't the top of the sign: dirt or a line may have stretched its box.
    double middleStroke() const {
        constexpr double top = 0.06;
        const double x = box.left + 0.55 * widthOf(box);
        std::vector<double> edges;
        for (double y = box.top - 1; y < box.bottom + 1; y += step)
            if (isInk(x, y) == (edges.size() % 2 == 0))
                edges.push_back((y - box.top) / heightOf(box));
        return edges.size() == 6 && edges[0] < top ? (edges[2] + edges[3]) / 2 : 0;
    }

private:
    static constexpr double step = 0.1;

    double shadeOf(int x, int y) const { return GetRValue(grey.colourAt(x, y)); }
    bool isInk(double x, double y) const {
        const double left = std::floor(x - 0.5), top = std::floor(y - 0.5);
        const auto shadeIn = [&](int row) {
            return std::lerp(shadeOf(int(left), row), shadeOf(int(left) + 1, row), x - 0.5 - left);
        };
        return std::lerp(shadeIn(int(top)), shadeIn(int(top) + 1), y - 0.5 - top) < middleShade;
    }

    const Pixels& grey;
    const RECT box;
    double middleShade;
};

// Above its middle an S bends out to the left and back, where a 5 has a straight stem or, in some faces, a
// hook that bends far more. The middle stroke of an S runs through its centre, that of a 5 above it. Only
// old-style fives come near to that; they are narrow.
bool looksLikeS(const Pixels& grey, const RECT& box) {
    constexpr int lowestJudged = 13; // pixels
    constexpr double narrow = 0.55, leastBend = 0.03, mostBend = 0.085, highestStroke = 0.47;
    if (heightOf(box) < lowestJudged || widthOf(box) < narrow * heightOf(box))
        return false;
    const Sign sign(grey, box);
    const double bend = (sign.leftEdgeAt(0.1) + sign.leftEdgeAt(0.4)) / 2 - sign.leftEdgeAt(0.27);
    return bend > leastBend && bend < mostBend && sign.middleStroke() > highestStroke;
}

} // namespace

bool isInTwoCases(const Word& word) {
    const std::u16string text = word.text();
    return text.size() == 2 && text[0] != text[1] && platform::lower(text[0]) == platform::lower(text[1]);
}

void correctLoneLetters(Line& line, const Pixels& ink) {
    int highest = 0; // above the baseline
    for (const Word& word : line.words)
        highest = std::max(highest, line.baseline - int(word.box.top));
    for (Word& word : line.words)
        if (isInTwoCases(word) && blobsOf(ink.part(word.box)).size() == 1) {
            char16_t& letter = word.letters[0].unit;
            const bool isCapital = 10 * (line.baseline - word.box.top) > 8 * highest;
            letter = isCapital ? platform::upper(letter) : platform::lower(letter);
            word.letters[0].box = word.box;
            word.letters.resize(1);
        }
}

void correctLoneFives(Element& text, const Cutout& page) {
    for (Line& line : levelLines(text))
        for (Word& word : line.words)
            if (word.letters.size() == 1 && word.letters[0].unit == u'5' && word.confidence < certainEntry &&
                looksLikeS(page.grey, page.fromPage(word.letters[0].box)))
                word.letters[0].unit = u'S';
    for (Element& cell : text.cells)
        correctLoneFives(cell, page);
}

void settleLoneLetters(std::vector<Element>& elements) {
    for (Element& element : elements) {
        std::vector<Line*> entries; // of a table: most hold too little to tell
        for (Element& cell : element.cells)
            for (Line& line : levelLines(cell))
                entries.push_back(&line);
        settleCases(entries);
        for (Line& line : levelLines(element))
            settleCases(std::vector{&line});
    }
}

} // namespace reading
