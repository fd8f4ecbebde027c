#include "toolkit/kernel/reading/words/BetterReading.h"

#include "platform/core/Text.h"
#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/words/Confidence.h"
#include "toolkit/kernel/reading/words/LoneLetters.h"
#include "toolkit/kernel/reading/words/PrintedSigns.h"

#include <algorithm>

namespace reading {
namespace {

bool isSign(char16_t unit) { return !platform::isLetter(unit) && !platform::isDigit(unit); }

// Points, accents and blanks are rather lost than made up.
bool hasSeenLess(const Entry& entry, const Entry& other) {
    std::u16string text = platform::decomposed(bareTextOf(entry), false),
                   more = platform::decomposed(bareTextOf(other), false);
    const bool isShorter = text.size() < more.size();
    std::erase_if(text, isSign);
    std::erase_if(more, isSign);
    return isShorter && text == more;
}

// "e.K." for "e. K.", "De:" for the French "De :"
bool joinsWords(const Entry& entry, const Entry& former) {
    return entry.size() < former.size() && withoutBlanks(textOf(entry)) == withoutBlanks(textOf(former));
}

bool isStroke(char16_t unit) { return isOneOf(unit, u"Il1|![]"); }

// Which of them a stroke is, its shape and its word tell better (UprightStrokes.h). But the flag of a 1 that
// stands alone is best seen there.
bool differInStrokesOnly(std::u16string text, std::u16string former, bool isCertain) {
    if (isCertain && text == u"1" && std::ranges::none_of(former, platform::isLetter))
        return text == former;
    const bool areWords = platform::digitsOf(text + former).empty(); // "Jan" for "Ian", "likley" for "Ilkley"
    const auto isLikeStroke = [&](char16_t unit) {
        return isStroke(unit) || (areWords && isOneOf(unit, u"iJ"));
    };
    std::ranges::replace_if(text, isLikeStroke, u'l');
    std::ranges::replace_if(former, isLikeStroke, u'l');
    return text == former;
}

// "025" and "$70" for the codes "O25" and "S70"
bool isCodeAsNumber(const std::u16string& text, std::u16string former) {
    std::ranges::replace(former, u'O', u'0');
    std::ranges::replace(former, u'S', u'$');
    return text == former;
}

// Which old-style figures are taken for: "°.9" for "0.9".
bool hasMoreOddSigns(const std::u16string& text, const std::u16string& former) {
    return std::ranges::any_of(std::u16string_view(u"°ı"), [&](char16_t sign) {
        return std::ranges::count(text, sign) > std::ranges::count(former, sign);
    });
}

// The data that read it again may know none: "n.2" for "n.º".
bool hasFewerOrdinals(const std::u16string& text, const std::u16string& former) {
    const auto isOrdinal = [](char16_t unit) { return isOneOf(unit, u"ºª"); };
    return std::ranges::count_if(text, isOrdinal) < std::ranges::count_if(former, isOrdinal);
}

// Whether an x is small, only its row tells.
bool differInLoneLettersOnly(const Entry& entry, const Entry& former) {
    return std::ranges::equal(entry, former, [](const Word& word, const Word& other) {
        const std::u16string text = word.text(), before = other.text();
        return text == before || (text.size() == 1 && platform::lower(text) == platform::lower(before));
    });
}

// Alone, a J that reaches below its line passes for a j: "jill" for "Jill".
bool differInSmallJOnly(const std::u16string& text, const std::u16string& former) {
    return std::ranges::equal(text, former, [](char16_t unit, char16_t before) {
        return unit == before || (unit == u'j' && before == u'J');
    });
}

bool holdsAllSureWords(const Entry& entry, const Entry& former) {
    return std::ranges::all_of(former, [&](const Word& word) {
        const std::u16string text = word.text();
        return word.confidence < sureEntry || !hasLetters(text) ||
               std::ranges::any_of(entry, [&](const Word& other) { return other.text() == text; });
    });
}

// "mg/" for "mg/l"
bool lacksEndOfUnit(const std::u16string& text, const std::u16string& former) {
    return text.ends_with(u'/') && !former.ends_with(u'/');
}

// "9.93" for "5.53": only the library's word speaks for either.
bool isAsLikelyANumber(const std::u16string& text, const std::u16string& former, const RECT& place,
                       const Pixels& ink) {
    return isPlainNumber(text) && isPlainNumber(former) &&
           platform::digitsOf(text) != platform::digitsOf(former) && !fitsLess(former, text, place, ink);
}

// A stroke alone, or a number that becomes a word or money.
bool mustBeCertain(const std::u16string& text, const std::u16string& former) {
    const bool wasNumber =
        !platform::digitsOf(former).empty() && std::ranges::none_of(former, platform::isLetter);
    return std::ranges::all_of(text, isStroke) ||
           (wasNumber && (std::ranges::any_of(text, platform::isLetter) || hasMoreMoney(text, former)));
}

} // namespace

std::u16string textOf(const Entry& entry) {
    std::u16string text;
    for (const Word& word : entry)
        text += (text.empty() ? u"" : u" ") + word.text();
    return text;
}

// At the ends of the entry and of its words.
std::u16string bareTextOf(const Entry& entry) {
    constexpr const char16_t* dirt = u".,:;°=~_'\"‘’“”";
    const auto isDirt = [](const Word& word) {
        return word.text().find_first_not_of(dirt) == std::u16string::npos;
    };
    const auto end = std::find_if_not(entry.rbegin(), entry.rend(), isDirt).base();
    std::u16string bare;
    for (auto word = std::find_if_not(entry.begin(), end, isDirt); word != end; ++word) {
        const std::u16string text = word->text();
        const size_t first = isDirt(*word) ? 0 : text.find_first_not_of(dirt),
                     last = isDirt(*word) ? text.size() : text.find_last_not_of(dirt);
        bare += (bare.empty() ? u"" : u" ") + text.substr(first, last + 1 - first);
    }
    return bare;
}

bool hasLetters(const std::u16string& text) { return !std::ranges::all_of(text, isSign); }

float confidenceOf(const Entry& entry) {
    return entry.empty() ? 0 : std::ranges::min_element(entry, {}, &Word::confidence)->confidence;
}

bool hasMoreMoney(const std::u16string& second, const std::u16string& first) {
    const auto isMoney = [](char16_t unit) { return isOneOf(unit, u"$£€"); };
    return std::ranges::count_if(second, isMoney) > std::ranges::count_if(first, isMoney);
}

bool isWorseEntry(const Entry& second, const Entry& first, const RECT& place, const Pixels& ink) {
    const std::u16string text = textOf(second), former = textOf(first);
    const float confidence = confidenceOf(second);
    const bool isSure = confidence >= sureEntry, isCertain = confidence >= certainEntry;
    return differInStrokesOnly(text, former, isCertain) || differInLoneLettersOnly(second, first) ||
           (hasSeenLess(second, first) && !(isSure && fitsExactly(text, former, place, ink))) ||
           joinsWords(second, first) || lacksEndOfUnit(text, former) || isCodeAsNumber(text, former) ||
           differInSmallJOnly(text, former) || hasMoreOddSigns(text, former) ||
           hasFewerOrdinals(text, former) || !holdsAllSureWords(second, first) ||
           fitsLess(text, former, place, ink);
}

bool isBetterEntry(const Entry& second, bool isConfirmed, const Entry& first, const RECT& place,
                   const Pixels& ink) {
    constexpr float clearlyMore = 8, muchMore = 18;
    const std::u16string text = textOf(second), former = textOf(first);
    const float confidence = confidenceOf(second), doubt = confidenceOf(first);
    if (isWorseEntry(second, first, place, ink))
        return false;
    if (confidence >= certainEntry || mustBeCertain(text, former))
        return confidence >= certainEntry;
    const bool isAsLikely = isAsLikelyANumber(text, former, place, ink);
    if (isConfirmed && !isAsLikely)
        return confidence >= doubt || fitsExactly(text, former, place, ink) || hasSeenLess(first, second) ||
               isInTwoCases(second[0]);
    const bool isReadable = isConfirmed || confidence >= hardlyRead || fitsExactly(text, former, place, ink);
    return confidence > doubt + (isReadable ? clearlyMore : muchMore) &&
           (isConfirmed || confidence >= sureEntry || doubt < hardlyRead || !isAsLikely);
}

} // namespace reading
