/*
 * Decides from the measured slant, pitch and serifs of a paragraph's words which font each one
 * gets. Words with clear signs of italics or typewriting pass these on to their neighbours through
 * spread. The others vote on one common face, and the typewritten ones share one size. The fonts
 * come in the order of the words, line after line, so callers can match them by index.
 */
#include "toolkit/kernel/reading/Fonts.h"

#include "toolkit/kernel/reading/Measure.h"

#include <cmath>

namespace reading {
namespace {

using Words = std::vector<const Word*>;

constexpr double typewriterPitch = 0.6; // of the font size

// From the sure words, a quality spreads over those beside them that allow it.
template <class IsSure, class Allows>
std::vector<bool> spread(const Words& words, IsSure isSure, Allows allows) {
    std::vector<bool> has(words.size());
    for (size_t sure = 0; sure < words.size(); ++sure) {
        if (!isSure(*words[sure]))
            continue;
        has[sure] = true;
        // Each neighbour is compared with the sure word, not with the one before it, so the pitch
        // cannot drift along a row. The first word that refuses ends the spread.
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
        return word.face.slant > 0.06 && std::ranges::count_if(word.letters, hasStem) >= 2;
    };
    return spread(words, isSure, [](const Word& word, const Word&) { return word.face.slant > 0.01; });
}

// Dots and digits stand evenly in any face.
std::vector<bool> typewrittenWords(const Words& words, int size) {
    const auto isSure = [&](const Word& word) {
        const auto isSmall = [](const Letter& letter) { return letter.unit >= u'a' && letter.unit <= u'z'; };
        // At a size of 240 the pitch must be above 112.8; a true typewriter face would have 144.
        return word.face.spacing == Face::Fixed && word.face.pitch > 0.47 * size &&
               std::ranges::count_if(word.letters, isSmall) >= 3;
    };
    const auto allows = [](const Word& word, const Word& sure) {
        const double pitch = sure.face.pitch;
        // A word without a measured pitch passes unless it has one of these letters. Otherwise,
        // beside a sure pitch of 144, 139 is close enough and 138 is not.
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
    // These point into the lines, which must stay unchanged while the list is in use.
    Words words;
    for (const Line& line : lines)
        for (const Word& word : line.words)
            words.push_back(&word);
    return words;
}

} // namespace

std::vector<Font> fontsOf(std::span<const Line> lines) {
    const Words words = wordsOf(lines);
    // There must be at least one line, since the first gives the size for all.
    const std::vector<bool> italic = italicWords(words), typewritten = typewrittenWords(words, lines[0].size);
    int serifs = 0, bareStems = 0;
    std::vector<double> pitches;
    for (size_t i = 0; i < words.size(); ++i) {
        const Face& face = words[i]->face;
        if (typewritten[i] && face.pitch > 0) {
            pitches.push_back(face.pitch);
        } else if (!italic[i]) { // italics have no serifs at their feet
            serifs += face.serifs;
            bareStems += face.bareStems;
        }
    }
    // Nine bare stems against two serifs make it sans-serif, eight do not. A single bare stem is
    // too little even without serifs.
    const char16_t* const usual = bareStems >= 2 && bareStems > 4 * serifs ? u"Arial" : nullptr;
    // A pitch of 144 gives 240 twips. Without typewritten words the list is empty, which median
    // must accept; the size is then not used.
    const int typewriterSize = int(median(pitches) / typewriterPitch);
    std::vector<Font> fonts;
    for (size_t i = 0; i < words.size(); ++i)
        fonts.push_back(typewritten[i] ? Font{u"Courier New", italic[i], typewriterSize}
                                       : Font{usual, italic[i]});
    return fonts;
}

bool isTypewritten(const Line& line) {
    const std::vector<bool> typewritten = typewrittenWords(wordsOf({&line, 1}), line.size);
    // Three words of five are enough, two of four are not, and an empty line is not typewritten.
    return 2 * std::ranges::count(typewritten, true) > std::ssize(typewritten);
}

} // namespace reading
