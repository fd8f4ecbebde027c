#include "toolkit/kernel/reading/cutouts/UnknownSigns.h"

#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/cutouts/Figures.h"
#include "toolkit/kernel/reading/cutouts/Sideways.h"
#include "toolkit/kernel/reading/words/Confidence.h"

#include <algorithm>

namespace reading {
namespace {

constexpr char16_t atSign = u'@', degree = u'°', ordinal = u'º';

// "26" for "%", "€:" for "&", "1426" for "14%", "(n.*" for "(n.º"
bool mayHoldSign(const std::u16string& text, float confidence) {
    constexpr size_t longestFigures = 5, longestNumber = 12, longestSign = 4;
    if (!platform::digitsOf(text).empty())
        return text.size() <= (platform::isDigit(text.back()) ? longestFigures : longestNumber);
    return text.size() <= longestSign &&
           (confidence < sureEntry || !std::ranges::all_of(text, platform::isLetter));
}

// "annaQmail.example" for "anna@mail.example"
bool mayBeAddress(const std::u16string& text, float confidence) {
    constexpr size_t shortest = 6;
    return text.size() >= shortest && confidence < certainEntry &&
           text.substr(1, text.size() - 2).find(u'.') != text.npos;
}

bool isAddress(const std::u16string& text) {
    const size_t sign = text.find(atSign);
    return text.starts_with(u"www.") || text.starts_with(u"http") ||
           (sign != text.npos && sign > 0 && text.find(u'.', sign) != text.npos);
}

class EnglishReading {
public:
    EnglishReading(const Cutout& cutout, OpticalReader& reader) : cutout(cutout), reader(reader) {}

    void correctSign(Line& line, size_t index, const std::u16string& unknown) const {
        constexpr float sure = 98; // few signs look like one of these
        Word &word = line.words[index], again = at(line, index, index);
        const auto sign = std::ranges::find_if(again.letters, [&](const Letter& letter) {
            return isOneOf(letter.unit, unknown) && letter.confidence >= sure;
        });
        if (sign == again.letters.end() || word.text().find(ordinal) != std::u16string::npos)
            return;
        if (sign->unit == degree && sign != again.letters.begin() && isOneOf(sign[-1].unit, u".nN"))
            sign->unit = ordinal; // "1.º", "nº"
        const bool isBehindNumber = std::all_of(again.letters.begin(), sign, [](const Letter& letter) {
            return platform::isDigit(letter.unit) || isOneOf(letter.unit, u".,-");
        });
        if (again.letters.size() == word.letters.size())
            word.letters[size_t(sign - again.letters.begin())] = *sign;
        else if (isBehindNumber || sign->unit == ordinal)
            word = std::move(again);
    }

    void correctAddress(Line& line, size_t index) const {
        Word address = at(line, index, index);
        const bool isCut = index > 0 && address.text().starts_with(atSign);
        if (isCut)
            address = at(line, index - 1, index);
        if (address.confidence < hardlyRead || !isAddress(address.text()))
            return;
        line.words[index] = std::move(address);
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
    for (const char16_t sign : std::u16string_view(u"&%§€°"))
        if (!reader.knows(sign))
            unknown += sign;
    if (!reader.knows(atSign) || !reader.knows(u'a'))
        unknown += atSign;
    return unknown;
}

void readUnknownSigns(Line& line, const std::u16string& unknown, const Cutout& cutout,
                      OpticalReader& reader) {
    if (unknown.empty() || standsOnEnd(line))
        return;
    const EnglishReading english(cutout, reader);
    for (size_t i = line.words.size(); i-- > 0;) { // two words may become one
        const std::u16string text = line.words[i].text();
        if (mayHoldSign(text, line.words[i].confidence))
            english.correctSign(line, i, unknown);
        else if (isOneOf(atSign, unknown) && mayBeAddress(text, line.words[i].confidence))
            english.correctAddress(line, i);
    }
}

} // namespace reading
