/*
 * Reads words again with the English data where they may hold a sign that the reader's own data
 * lack. The caller gets the lacking signs once from unknownSigns and passes them in with each
 * line. Cheap tests on text, confidence and ink choose the words, as each second reading costs
 * time. A word that may be an address is replaced as a whole or left alone; for other signs as
 * little as possible is taken over, since English data may misread the rest of the word.
 */
#include "toolkit/kernel/reading/cutouts/UnknownSigns.h"

#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/cutouts/Figures.h"
#include "toolkit/kernel/reading/cutouts/Sideways.h"
#include "toolkit/kernel/reading/words/Confidence.h"
#include "toolkit/kernel/reading/words/PrintedSigns.h"

#include <algorithm>

namespace reading {
namespace {

constexpr char16_t atSign = u'@', degree = u'°', ordinal = u'º', section = u'§';

// "14.2," for "14.º,", "(n.*" for "(n.º", "*C" for "°C"
bool mayHoldRing(const std::u16string& text) {
    // Two signs are needed at least, as text[1] is looked at below. "3.14" is passed over because
    // a digit follows the one behind the point; "3.5" is read again.
    constexpr size_t longest = 6;
    const auto isPlain = [&](size_t i) { return platform::isLetter(text[i]) || platform::isDigit(text[i]); };
    if (text.size() < 2 || text.size() > longest)
        return false;
    if (text[1] == u'C')
        return !isPlain(0);
    const size_t ring = text.find(u'.') + 1; // 0 without a point
    return ring > 1 && ring < text.size() &&
           (platform::isDigit(text[ring - 2]) || isOneOf(text[ring - 2], u"nN")) &&
           !platform::isLetter(text[ring]) && (ring + 1 == text.size() || !isPlain(ring + 1));
}

// "8" or a doubtful sign for "&", or a sign that is read as two: "26" or "Yo" for "%", "1426" for "14%"
bool mayHoldSign(const Line& line, size_t index, const Pixels& ink) {
    constexpr size_t longestNumber = 12, longestSign = 4;
    const Word& word = line.words[index];
    const std::u16string text = word.text();
    const bool isNumber = !platform::digitsOf(text).empty(),
               isSureWord = word.confidence >= sureEntry && std::ranges::all_of(text, platform::isLetter);
    // The cheap tests come first, and the signs in the ink are counted only if they don't decide.
    // "1426" printed as "14%" has four letters but three signs in the ink.
    return text.size() <= (isNumber ? longestNumber : longestSign) && !isSureWord &&
           (text == u"8" || word.confidence < (text.size() == 1 ? sureEntry : hardlyRead) ||
            signsIn(wholeWord(line, index, index, ink), ink).size() != text.size());
}

// "annaQmail.example" for "anna@mail.example"
bool mayBeAddress(const Word& word) {
    constexpr size_t shortest = 6;
    const std::u16string text = word.text();
    // The length is checked first, so that the text between the first and the last letter can be
    // taken. A point at the very end doesn't count, or the last word of a sentence would pass.
    return text.size() >= shortest && word.confidence < certainEntry &&
           text.substr(1, text.size() - 2).find(u'.') != text.npos &&
           std::ranges::any_of(text, platform::isLetter);
}

bool isAddress(const std::u16string& text) {
    const size_t sign = text.find(atSign);
    return text.starts_with(u"www.") || text.starts_with(u"http") ||
           (sign != text.npos && sign > 0 && text.find(u'.', sign) != text.npos);
}

// Keeps references only, so the cutout and the reader must outlive it.
class EnglishReading {
public:
    EnglishReading(const Cutout& cutout, OpticalReader& reader) : cutout(cutout), reader(reader) {}

    void correctSign(Line& line, size_t index, const std::u16string& unknown) const {
        constexpr float sure = 98; // few signs look like one of these
        Word& word = line.words[index];
        Word again = at(line, index, index);
        const auto sign = std::ranges::find_if(again.letters, [&](const Letter& letter) {
            const bool isWithin = &letter != &again.letters.front(); // where a blurred 5 looks like a "§"
            return isOneOf(letter.unit, unknown) && letter.confidence >= sure &&
                   !(letter.unit == section && isWithin);
        });
        // An "º" that was read already stays, as the English reading might turn it into a degree
        // sign.
        if (sign == again.letters.end() || word.text().find(ordinal) != std::u16string::npos)
            return;
        if (sign->unit == degree && sign != again.letters.begin() && isOneOf(sign[-1].unit, u".nN"))
            sign->unit = ordinal; // "1.º", "nº"
        const bool isBehindNumber = std::all_of(again.letters.begin(), sign, [](const Letter& letter) {
            return platform::isDigit(letter.unit) || isOneOf(letter.unit, u".,-");
        });
        // With equally many letters only the sign is taken over, and the others keep their first
        // reading: "8" becomes "&". Otherwise the letters can't be matched, and the whole word is
        // replaced only if nothing but a number stands before the sign, as in "14%" for "1426", or
        // if the sign is an "º".
        if (again.letters.size() == word.letters.size())
            word.letters[size_t(sign - again.letters.begin())] = *sign;
        else if (isBehindNumber || sign->unit == ordinal)
            word = std::move(again);
    }

    void correctAddress(Line& line, size_t index) const {
        Word address = at(line, index, index);
        // An address that begins with "@" has lost its name to the word before, so both are read
        // as one.
        const bool isCut = index > 0 && address.text().starts_with(atSign);
        if (isCut)
            address = at(line, index - 1, index);
        if (address.confidence < hardlyRead || !isAddress(address.text()))
            return;
        line.words[index] = std::move(address);
        // The joined word was stored at `index`, so the one before it goes. Words behind it move
        // down by one.
        if (isCut)
            line.words.erase(line.words.begin() + ptrdiff_t(index) - 1);
    }

private:
    Word at(const Line& line, size_t first, size_t last) const {
        return reader.readEnglish(cutout.ink, cutout.dpi, wholeWord(line, first, last, cutout.ink));
    }

    const Cutout& cutout;
    OpticalReader& reader;
};

} // namespace

std::u16string unknownSigns(const OpticalReader& reader) {
    std::u16string unknown;
    for (const char16_t sign : std::u16string_view(u"&%€"))
        if (!reader.knows(sign))
            unknown += sign;
    if (!reader.knows(degree) && !reader.knows(ordinal)) // else one is read as the other
        unknown += degree;
    // Without a Latin "a" the letters around the sign would be misread, even if the sign itself is
    // known.
    if (!reader.knows(atSign) || !reader.knows(u'a'))
        unknown += atSign;
    // Alone it isn't worth a second reading: Signs and Figures find most.
    if (!unknown.empty() && !reader.knows(section))
        unknown += section;
    return unknown;
}

void readUnknownSigns(Line& line, const std::u16string& unknown, const Cutout& cutout,
                      OpticalReader& reader) {
    if (unknown.empty() || standsOnEnd(line))
        return;
    const EnglishReading english(cutout, reader);
    // From the last to the first, as joining removes the word before. The joined word then stands
    // at i - 1 and comes up once more, and no index runs past the end.
    for (size_t i = line.words.size(); i-- > 0;) { // two words may become one
        const Word& word = line.words[i];
        if (isOneOf(atSign, unknown) && mayBeAddress(word))
            english.correctAddress(line, i);
        else if ((isOneOf(degree, unknown) && mayHoldRing(word.text())) || mayHoldSign(line, i, cutout.ink))
            english.correctSign(line, i, unknown);
    }
}

} // namespace reading
