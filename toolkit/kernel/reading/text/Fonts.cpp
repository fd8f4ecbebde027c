#include "toolkit/kernel/reading/text/Fonts.h"

#include "toolkit/kernel/reading/ink/Median.h"

#include <cmath>

namespace reading {
namespace {

using Words = std::vector<const Word*>;

// The slant of a word that is surely italic, and of one that surely isn't.
constexpr double leaning = 0.06, upright = 0.01;

constexpr double typewriterPitch = 0.6; // of the font size
constexpr int halfPoint = 10;           // twips

// What is known of the lines around.
struct LinesAround {
    Typeface typeface = Typeface::Serif;
    int pitch = 0, size = 0;
};

bool areAlike(int one, int other, double tolerance) {
    return std::abs(one - other) <= tolerance * std::max(one, other);
}

// The lines of an element and its cells.
void gatherLines(Element& element, std::vector<Line*>& lines) {
    for (Line& line : element.lines)
        lines.push_back(&line);
    for (Element& cell : element.cells)
        gatherLines(cell, lines);
}

LinesAround judged(std::span<Line* const> lines, const LinesAround& around) {
    constexpr int leastPitches = 3;
    constexpr double samePitch = 0.05, sameSize = 0.07, sameShortSize = 0.13;
    int fixed = around.typeface == Typeface::Typewriter ? 2 : -1;
    // They count as a few letters.
    int serifs = around.typeface == Typeface::Serif ? 1 : 0,
        bareStems = around.typeface == Typeface::Sans ? 3 : 0;
    std::vector<int> pitches, sizes;
    for (const Line* line : lines)
        for (const Word& word : line->words) {
            const Face& face = word.face;
            fixed += (face.spacing == Face::Fixed) - (face.spacing == Face::Proportional);
            if (face.spacing == Face::Fixed) {
                pitches.push_back(int(face.pitch));
            } else if (face.slant <= upright) { // italics have no serifs at their feet
                serifs += face.serifs;
                bareStems += face.bareStems;
            }
            sizes.push_back(line->size);
        }
    LinesAround result{.pitch = median(pitches), .size = median(sizes)};
    result.typeface = fixed > 0                ? Typeface::Typewriter
                      : bareStems > 2 * serifs ? Typeface::Sans
                                               : Typeface::Serif;
    if (around.pitch && (pitches.size() < leastPitches || areAlike(result.pitch, around.pitch, samePitch)))
        result.pitch = around.pitch;
    if (areAlike(result.size, around.size, sizes.size() > 2 ? sameSize : sameShortSize))
        result.size = around.size;
    return result;
}

constexpr int enoughTallLetters = 2;

// Of letters like x, in the size of each line's font that is sure.
std::vector<double> smallShares(std::span<Line* const> lines) {
    std::vector<double> shares;
    for (const Line* line : lines)
        if (line->tallLetters >= enoughTallLetters && line->smallHeight > 0)
            shares.push_back(double(line->smallHeight) / std::max(line->size, 1));
    return shares;
}

// Where a line has next to no tall letters, the lines around it tell how high its small ones are in this
// face.
void findUnsureSizes(std::vector<Element>& page, std::span<Line* const> pageLines) {
    const std::vector<double> pageShares = smallShares(pageLines);
    for (Element& element : page) {
        std::vector<Line*> lines;
        gatherLines(element, lines);
        const std::vector<double> own = smallShares(lines);
        for (Line* line : lines) {
            // A title has often another face than the text: its one capital tells more than other elements.
            const std::vector<double>& shares = own.empty() && line->tallLetters == 0 ? pageShares : own;
            if (line->tallLetters < enoughTallLetters && line->smallHeight > 0 && !shares.empty())
                line->size = int(line->smallHeight / median(shares));
        }
    }
}

void settle(Element& element, const LinesAround& page) {
    std::vector<Line*> lines;
    gatherLines(element, lines);
    const LinesAround whole = judged(lines, page);
    for (Line* line : lines) {
        const LinesAround own = judged({&line, 1}, whole);
        line->typeface = own.typeface;
        line->pitch = own.pitch;
        line->size = own.size;
    }
}

// From the sure words, a quality spreads over those beside them that allow it.
template <class IsSure, class Allows>
std::vector<bool> spread(const Words& words, IsSure isSure, Allows allows) {
    std::vector<bool> has(words.size());
    for (size_t sure = 0; sure < words.size(); ++sure) {
        if (!isSure(*words[sure]))
            continue;
        has[sure] = true;
        for (size_t i = sure + 1; i < words.size() && allows(*words[i], *words[sure]); ++i)
            has[i] = true;
        for (size_t i = sure; i > 0 && allows(*words[i - 1], *words[sure]); --i)
            has[i - 1] = true;
    }
    return has;
}

// Slashes and a few letters lean in any face.
std::vector<bool> italicWords(const Words& words) {
    const auto isSure = [](const Word& word) {
        const auto hasStem = [](const Letter& letter) {
            return isOneOf(letter.unit, u"bdfhijklmnpqrtuBDEFHIKLMNPRT");
        };
        return word.face.slant > leaning && std::ranges::count_if(word.letters, hasStem) >= 2;
    };
    return spread(words, isSure, [](const Word& word, const Word&) { return word.face.slant > upright; });
}

// Dots and digits stand evenly in any face, and so may a few letters: "Your".
std::vector<bool> typewrittenWords(const Words& words, int size) {
    const auto isSure = [&](const Word& word) {
        const auto isSmall = [](const Letter& letter) { return letter.unit >= u'a' && letter.unit <= u'z'; };
        return word.face.spacing == Face::Fixed && word.face.pitch > 0.47 * size &&
               std::ranges::count_if(word.letters, isSmall) >= 4;
    };
    const auto allows = [](const Word& word, const Word& sure) {
        const double pitch = sure.face.pitch;
        return word.face.pitch == 0 ? std::ranges::none_of(word.letters,
                                                           [](const Letter& letter) {
                                                               return isOneOf(letter.unit, u"abefinorsty");
                                                           })
                                    : word.face.spacing != Face::Proportional &&
                                          std::abs(word.face.pitch - pitch) < 0.04 * pitch;
    };
    return spread(words, isSure, allows);
}

Words wordsOf(std::span<const Line> lines) {
    Words words;
    for (const Line& line : lines)
        for (const Word& word : line.words)
            words.push_back(&word);
    return words;
}

} // namespace

void settleFonts(std::vector<Element>& page) {
    std::vector<Line*> lines;
    for (Element& element : page)
        gatherLines(element, lines);
    findUnsureSizes(page, lines);
    const LinesAround whole = judged(lines, {});
    for (Element& element : page)
        settle(element, whole);
}

std::vector<Font> fontsOf(std::span<const Line> lines) {
    const Words words = wordsOf(lines);
    // A line of prose may hold a word of code.
    const std::vector<bool> italic = italicWords(words), isCode = typewrittenWords(words, lines[0].size);
    const auto sizeFor = [](double pitch) {
        return int(std::lround(pitch / typewriterPitch / halfPoint)) * halfPoint;
    };
    std::vector<Font> fonts;
    for (const Line& line : lines)
        for (const Word& word : line.words) {
            const size_t i = fonts.size();
            if (line.typeface == Typeface::Typewriter)
                fonts.push_back({u"Courier New", italic[i], sizeFor(line.pitch)});
            else if (isCode[i] && word.face.pitch > 0)
                fonts.push_back({u"Courier New", italic[i], sizeFor(word.face.pitch)});
            else
                fonts.push_back({line.typeface == Typeface::Sans ? u"Arial" : nullptr, italic[i]});
        }
    return fonts;
}

} // namespace reading
