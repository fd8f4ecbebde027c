#include "toolkit/kernel/reading/CapitalI.h"

#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/Signs.h"

#include <algorithm>
#include <span>

namespace reading {
namespace {

using IsKnown = std::function<bool(const std::u16string& word)>;

// No word of theirs begins with a small l before a consonant, but for "lhe", "ljus" and "llamar".
bool hasNoSuchWords(const std::string& language) {
    static constexpr std::string_view languages[] = {"eng", "deu", "fra", "nld", "dan", "swe", "nor", "isl",
                                                     "fao", "fin", "est", "spa", "por", "cat", "glg", "ita",
                                                     "eus", "ron", "hun", "tur", "gle", "afr", "epo"};
    return std::ranges::count(languages, language) > 0;
}

bool isAbbreviation(std::u16string_view word) {
    static constexpr std::u16string_view abbreviations[] = {u"lfde", u"ltda", u"ldap"};
    return std::ranges::count(abbreviations, word) > 0;
}

bool isVowel(char16_t small) {
    const std::u16string plain = platform::decomposed({&small, 1}, true);
    return !plain.empty() && isOneOf(plain[0], u"aeiouyæøœı");
}

bool isCapitalI(std::u16string_view word, const IsKnown& isKnown) {
    if (word.size() < 3 || word[0] != u'l' || isOneOf(word[1], u"hj") || isVowel(word[1]) ||
        (word[1] == u'l' && isVowel(word[2])))
        return false;
    const std::u16string_view rest = word.substr(1);
    return std::ranges::none_of(rest, platform::isCapital) && std::ranges::any_of(rest, isVowel) &&
           !isAbbreviation(word) && !isKnown(std::u16string(word));
}

// "McIlroy" has another beginning inside.
size_t lengthOfPrefix(std::u16string_view word) {
    for (const std::u16string_view prefix : {u"Mc", u"Mac"})
        if (word.starts_with(prefix))
            return prefix.size();
    return 0;
}

// The letters between signs.
void restoreIn(std::span<Letter> letters, const IsKnown& isKnown) {
    std::u16string text;
    for (const Letter& letter : letters)
        text += letter.unit;
    const size_t first = lengthOfPrefix(text);
    const std::u16string_view name = std::u16string_view(text).substr(first);
    const bool isSmallInName = text.starts_with(u"Mci");
    if (isSmallInName || isCapitalI(name, isKnown))
        letters[first].unit = u'I';
}

// In addresses, codes and the names of files and users anything may follow an l.
void restoreIn(Word& word, const IsKnown& isKnown) {
    const auto isLetter = [](const Letter& letter) { return platform::isLetter(letter.unit); };
    const auto isDigit = [](const Letter& letter) {
        return platform::isDigit(letter.unit) && !letter.isRaised;
    };
    if (std::ranges::any_of(word.letters, isDigit))
        return;
    const std::span<Letter> letters = bareWord(word);
    if (!std::ranges::all_of(
            letters, [&](const Letter& letter) { return isLetter(letter) || isOneOf(letter.unit, u"'’-"); }))
        return;
    for (auto part = letters.begin(); part < letters.end();) {
        const auto end = std::find_if_not(part, letters.end(), isLetter);
        restoreIn(std::span(part, end), isKnown);
        part = end == letters.end() ? end : end + 1;
    }
}

// First names with a vowel there, as they are misread.
bool isMisreadName(std::u16string_view word) {
    static constexpr std::u16string_view names[] = {u"lain",  u"lan",  u"llaria", u"lleana",  u"lliana",
                                                    u"llona", u"llya", u"lona",   u"lolanthe"};
    return std::ranges::count(names, word) > 0;
}

// Before a surname, or behind one and a comma, "lain" is no word.
void restoreNames(Line& line, const IsKnown& isKnown) {
    const auto hasCapital = [](const Word& word) { return platform::isCapital(word.letters.front().unit); };
    for (size_t i = 0; i < line.words.size(); ++i) {
        const std::u16string text = line.words[i].text(),
                             name = text.substr(0, text.find_last_not_of(u".,;:)") + 1);
        const bool isBeforeSurname =
            text == name && i + 1 < line.words.size() && hasCapital(line.words[i + 1]);
        const bool isBehindSurname =
            i > 0 && hasCapital(line.words[i - 1]) && line.words[i - 1].letters.back().unit == u',';
        if (isMisreadName(name) && (isBeforeSurname || isBehindSurname) &&
            (name == u"lain" || !isKnown(name)))
            line.words[i].letters.front().unit = u'I';
    }
}

void restoreIn(std::vector<Element>& elements, const IsKnown& isKnown) {
    for (Element& element : elements) {
        for (Line& line : element.lines) {
            for (Word& word : line.words)
                restoreIn(word, isKnown);
            restoreNames(line, isKnown);
        }
        restoreIn(element.cells, isKnown);
    }
}

} // namespace

void restoreCapitalI(std::vector<Element>& elements, const std::vector<std::string>& languages,
                     const IsKnown& isKnown) {
    if (std::ranges::all_of(languages, hasNoSuchWords))
        restoreIn(elements, isKnown);
}

} // namespace reading
