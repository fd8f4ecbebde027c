/*
 * Tells capitals from small letters where the two cases differ in little but size, by comparing
 * heights. correctLoneLetters takes one line together with its ink, and makes one letter of a word
 * that was read as both cases of the same letter although its ink is a single blob.
 * settleLoneLetters works on finished elements: it pools the lines of a table's cells for a common
 * capital height, but judges each line of other text by itself. Only horizontal text is touched.
 */
#include "toolkit/kernel/reading/LoneLetters.h"

#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/Measure.h"
#include "toolkit/kernel/reading/Signs.h"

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
    // Without a capital to compare with, the median would be 0 and the share below would be
    // divided by it.
    if (heights.empty())
        return;
    const int capital = median(heights);
    for (Line* line : lines)
        for (Word& word : line->words)
            if (hasLoneLetter(word)) {
                Letter& letter = bareWord(word)[0];
                const double share = double(heightOf(letter.box)) / capital;
                const char16_t former = letter.unit;
                // Shares between the two ranges leave the letter as it was read. With capitals 100
                // high, a letter of 95 becomes a capital, one of 70 a small letter, and one of 84
                // stays.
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
            // If the line reaches 50 above its baseline, a letter of 42 is a capital (420 > 400)
            // and one of 40 is small. The word itself counts towards the highest, so alone on its
            // line it becomes a capital.
            const bool isCapital = 10 * (line.baseline - word.box.top) > 8 * highest;
            letter = isCapital ? platform::upper(letter) : platform::lower(letter);
            word.letters[0].box = word.box;
            word.letters.resize(1);
        }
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
