#include "toolkit/kernel/reading/words/UprightStrokes.h"

#include "platform/core/Lasting.h"
#include "platform/core/Text.h"
#include "platform/core/Unicode.h"
#include "toolkit/kernel/Dictionaries.h"
#include "toolkit/kernel/Kernel.h"
#include "toolkit/kernel/reading/words/Confidence.h"
#include "toolkit/kernel/reading/words/Signs.h"
#include "toolkit/kernel/reading/words/WordShapes.h"

#include <algorithm>
#include <map>

namespace reading {
namespace {

bool isSmallLetter(char16_t unit) { return platform::isLetter(unit) && !platform::isCapital(unit); }

// English print leaves so little room in "I am" that it is read as "Iam" or "lam".
bool saysIAm(const Word& word, const char* language) {
    constexpr std::string_view languagesWithLam[] = {"afr", "dan", "nld", "nor", "swe"};
    const auto isOne = [&](size_t index, std::u16string_view units) {
        return isOneOf(word.letters[index].unit, units);
    };
    return word.letters.size() == 3 && isOne(0, u"Il|") && isOne(1, u"a") && isOne(2, u"m") && language &&
           !std::ranges::count(languagesWithLam, language);
}

// "Il" is a word, and a 1 that is surely read has a flag that the ink may have lost.
bool isReadForStrokes(const Word& word, std::span<const RECT> pieces, const Pixels& ink) {
    const auto isStroke = [&](const RECT& piece) {
        return heightOf(piece) > 4 * widthOf(piece) && 3 * ink.countInk(piece) > 2 * areaOf(piece) &&
               5 * heightOf(piece) > 4 * heightOf(word.box);
    };
    const auto isReadAsStroke = [&](const Letter& letter) {
        return isOneOf(letter.unit, u"Iil|!/'’‘") || (letter.unit == u'1' && word.confidence >= hardlyRead);
    };
    return std::ranges::all_of(pieces, isStroke) &&
           (pieces.size() != word.letters.size() || !std::ranges::all_of(word.letters, isReadAsStroke));
}

// A bar reaches below the line, a letter stands on it.
char16_t letterForBar(const Line& line, const Word& word, size_t index, const Pixels& ink, double fontSize) {
    const int baseline = baselineAt(line, word.letters[index].box);
    const RECT box = ownInk(line, word.letters[index].box, ink, fontSize);
    const auto neighbour = [&](size_t at) { return at < word.letters.size() ? word.letters[at].unit : u' '; };
    if (box.bottom - baseline > 0.1 * fontSize || heightOf(box) > 0.85 * fontSize ||
        heightOf(box) < 0.6 * fontSize || platform::isDigit(neighbour(index - 1)) ||
        platform::isDigit(neighbour(index + 1)))
        return u'|';
    return isSmallLetter(neighbour(index - 1)) ? u'l' : u'I';
}

// Read as a T, whose foot is narrower than its head, or whose head hangs down at both ends. An underline
// reaches farther.
bool isCapitalIWithSerifs(const Line& line, const Letter& letter, const Pixels& ink, double fontSize) {
    constexpr int lowestJudged = 14; // pixels; in fewer all strokes are as wide
    const RECT box = ownInk(line, letter.box, ink, fontSize);
    RECT wide = box;
    InflateRect(&wide, widthOf(box) / 3, 0);
    wide = common(wide, ink.bounds());
    const int edge = heightOf(box) / 5;
    const auto widest = [&](const RECT& area, int from, int to) {
        int longest = 0;
        for (int y = from; y < to; ++y)
            longest = std::max(longest, Strokes(ink, area, y).longest);
        return longest;
    };
    for (int y = box.top; y < box.top + 2 * edge; ++y)
        if (Strokes(ink, box, y).count > 2)
            return false;
    const int head = widest(box, box.top, box.top + edge), foot = widest(box, box.bottom - edge, box.bottom),
              stem = widest(box, box.top + 2 * edge, box.bottom - 2 * edge);
    return heightOf(box) >= lowestJudged && 20 * foot >= 17 * head && 3 * stem < 2 * foot &&
           widest(wide, box.bottom - edge, box.bottom) == foot;
}

// Read as a brace, whose stem stands in its middle. That of a 1 without serifs is all there is at its right.
bool isOneWithFlag(const Line& line, const Letter& letter, const Pixels& ink, double fontSize) {
    RECT stem = ownInk(line, letter.box, ink, fontSize);
    stem.left = stem.right - std::max<LONG>(1, widthOf(stem) / 4);
    stem.top += heightOf(stem) / 2;
    return 5 * ink.countInk(stem) > 4 * areaOf(stem);
}

std::u16string withAlikeStrokes(std::u16string text) {
    std::ranges::replace_if(
        text, [](char16_t unit) { return isOneOf(unit, u"I|"); }, u'l');
    return text;
}

// The one that looks like the text; empty without one.
std::u16string listedSpelling(const std::u16string& text) {
    static auto& spellings = platform::lasting<std::map<std::u16string, std::u16string>>([] {
        std::map<std::u16string, std::u16string> byLook;
        const auto listed = KernelReadWordFile(KernelHomeFolder() + u"Spellings.words");
        for (const std::u16string& spelling : listed.value_or(KernelWords()))
            byLook.emplace(withAlikeStrokes(spelling), spelling);
        return byLook;
    }());
    const auto found = spellings.find(withAlikeStrokes(text));
    return found == spellings.end() ? std::u16string() : found->second;
}

// No word of theirs begins with a small l before a consonant, but for "lhe", "ljus" and "llamar".
bool hasNoSuchWords(const std::string& language) {
    static constexpr std::string_view languages[] = {"eng", "deu", "fra", "nld", "dan", "swe", "nor", "isl",
                                                     "fao", "fin", "est", "spa", "por", "cat", "glg", "ita",
                                                     "eus", "ron", "hun", "tur", "gle", "afr", "epo"};
    return std::ranges::count(languages, language) > 0;
}

bool isVowel(char16_t small) {
    const std::u16string plain = platform::decomposed({&small, 1}, true);
    return !plain.empty() && isOneOf(plain[0], u"aeiouyæøœı");
}

// "McIlroy" has another beginning inside.
size_t lengthOfPrefix(std::u16string_view word) {
    for (const std::u16string_view prefix : {u"Mc", u"Mac"})
        if (word.starts_with(prefix))
            return prefix.size();
    return 0;
}

// What the words of a page tell.
class WholePage {
public:
    WholePage(std::vector<Element>& elements, const std::vector<std::string>& languages,
              const KnownWord& isKnown)
        : isKnown(isKnown), tellsBeginnings(std::ranges::all_of(languages, hasNoSuchWords)),
          mayBeItalian(std::ranges::count(languages, "ita") > 0) {
        forLines(elements, [&](Line& line) {
            for (Word& word : line.words)
                if (hasCapital(word))
                    capitalised.insert(platform::lower(textOf(bareWord(word))));
        });
    }

    // The first rule that applies.
    void settle(Line& line, size_t index) const {
        Word& word = line.words[index];
        settleOnes(word.letters);
        if (lacksLitre(word))
            addLitre(word.letters);
        std::span<Letter> letters = bareWord(word);
        if (word.letters[0].unit == u'/') // "/l" is a unit
            letters = {word.letters.data(), letters.data() + letters.size()};
        const std::u16string text = textOf(letters), spelling = listedSpelling(text);
        if (isNumeral(line, index, text))
            for (Letter& letter : letters)
                letter.unit = letter.unit == u'l' ? u'I' : letter.unit;
        else if (!spelling.empty() && (!isFirstName(spelling) || standsBesideSurname(line, index, text)))
            spell(letters, spelling);
        else if (isKnownWithCapital(text) || (mayBeItalian && text == u"lo" && beginsSentence(line, index)))
            letters[0].unit = u'I';
        else if (tellsBeginnings && !isCode(word, letters))
            restoreBeginnings(letters);
    }

private:
    static bool hasCapital(const Word& word) { return platform::isCapital(word.letters.front().unit); }

    static void spell(std::span<Letter> letters, std::u16string_view text) {
        for (size_t i = 0; i < letters.size(); ++i)
            letters[i].unit = text[i];
    }

    // Among old-style figures, a 1 is a small capital I.
    static void settleOnes(std::vector<Letter>& letters) {
        const auto isFigure = [](const Letter& letter) { return platform::isDigit(letter.unit); };
        if (!std::ranges::all_of(letters, [&](const Letter& letter) {
                return isFigure(letter) || isOneOf(letter.unit, u"I.,:");
            }))
            return;
        for (size_t i = 0; i < letters.size(); ++i)
            if (letters[i].unit == u'I' &&
                ((i > 0 && isFigure(letters[i - 1])) || (i + 1 < letters.size() && isFigure(letters[i + 1]))))
                letters[i].unit = u'1';
    }

    // In some faces the l of "mg/l" touches the stroke before it.
    static bool lacksLitre(const Word& word) {
        return word.letters.size() > 1 && word.letters.back().unit == u'/' &&
               !listedSpelling(word.text() + u'l').empty();
    }

    static void addLitre(std::vector<Letter>& letters) {
        Letter litre = letters.back();
        litre.unit = u'l';
        letters.back().box.right = litre.box.left = (litre.box.left + litre.box.right) / 2;
        letters.push_back(litre);
    }

    // "Part Ill": the numeral and the word look alike, so that only the word before it tells.
    static bool isNumeral(const Line& line, size_t index, const std::u16string& text) {
        if (index == 0 || text.find_first_not_of(u"IVXl") != text.npos)
            return false;
        std::u16string counted = platform::lower(line.words[index - 1].text());
        counted[0] = platform::upper(counted[0]);
        return !listedSpelling(counted + u" I").empty();
    }

    static bool isFirstName(const std::u16string& spelling) {
        return spelling[0] == u'I' && std::ranges::all_of(spelling, platform::isLetter);
    }

    // Before a surname, or behind one and a comma, "lain" is no word.
    bool standsBesideSurname(const Line& line, size_t index, const std::u16string& text) const {
        const std::vector<Word>& words = line.words;
        const bool isBefore = platform::isLetter(words[index].letters.back().unit) &&
                              index + 1 < words.size() && hasCapital(words[index + 1]);
        const bool isBehind =
            index > 0 && hasCapital(words[index - 1]) && words[index - 1].letters.back().unit == u',';
        return tellsBeginnings && (isBefore || isBehind) && (text == u"lain" || !isKnown(text));
    }

    bool isKnownWithCapital(const std::u16string& text) const {
        return text.size() > 1 && text[0] == u'l' && !isKnown(text) && isKnown(u'I' + text.substr(1));
    }

    // There, an Italian "lo" is an "Io". The point of a short word may be an abbreviation's.
    static bool beginsSentence(const Line& line, size_t index) {
        constexpr size_t longestAbbreviation = 4;
        if (index == 0)
            return line.startsParagraph;
        const std::u16string before = line.words[index - 1].text();
        return isOneOf(before.back(), u"!?") ||
               (before.back() == u'.' && before.size() > longestAbbreviation);
    }

    // Anything may follow an l in codes, addresses, and the names of files and users.
    static bool isCode(const Word& word, std::span<const Letter> letters) {
        const Letter *const next = letters.data() + letters.size(), *const end = word.letters.data() +
                                                                                 word.letters.size();
        if (next != end && platform::isDigit(next->unit) && !next->isRaised)
            return true;
        return !std::ranges::all_of(letters, [](const Letter& letter) {
            return platform::isLetter(letter.unit) || isOneOf(letter.unit, u"'’-");
        });
    }

    // Dictionaries lack most names ("lvor"), but hardly any word begins with "lv".
    void restoreBeginnings(std::span<Letter> letters) const {
        const auto isLetter = [](const Letter& letter) { return platform::isLetter(letter.unit); };
        for (auto part = letters.begin(); part < letters.end();) {
            const auto end = std::find_if_not(part, letters.end(), isLetter);
            const std::u16string text = textOf({part, end});
            const size_t first = lengthOfPrefix(text);
            if (text.starts_with(u"Mci") || beginsWithCapital(text.substr(first)))
                part[ptrdiff_t(first)].unit = u'I';
            else if (beginsLikeNumeral(text))
                part[1].unit = u'l';
            part = end == letters.end() ? end : end + 1;
        }
    }

    // "IIkley", but not "IInd" or "IIème".
    static bool beginsLikeNumeral(const std::u16string& word) {
        constexpr std::u16string_view ordinals[] = {u"nde", u"de", u"ste", u"me"};
        if (word.size() < 4 || !word.starts_with(u"II") || isVowel(word[2]))
            return false;
        const std::u16string rest = word.substr(2);
        return std::ranges::all_of(rest, isSmallLetter) && std::ranges::any_of(rest, isVowel) &&
               !std::ranges::count(ordinals, rest);
    }

    bool beginsWithCapital(const std::u16string& word) const {
        if (word.size() < 3 || word[0] != u'l' || isOneOf(word[1], u"hj") || isVowel(word[1]) ||
            (word[1] == u'l' && isVowel(word[2])))
            return false;
        const std::u16string rest = word.substr(1);
        return std::ranges::none_of(rest, platform::isCapital) && std::ranges::any_of(rest, isVowel) &&
               !isKnown(word) && !isSurname(rest);
    }

    // "Laura Brooks, lbrooks": a user's initial stands before it.
    bool isSurname(const std::u16string& small) const {
        constexpr size_t shortest = 4;
        return small.size() >= shortest && capitalised.contains(small);
    }

    const KnownWord& isKnown;
    const bool tellsBeginnings, mayBeItalian;
    std::set<std::u16string> capitalised; // in small letters
};

} // namespace

void partIAm(std::vector<Word>& words, const char* language) {
    if (saysIAm(words.back(), language)) {
        partFirstLetter(words, words.size() - 1);
        words[words.size() - 2].letters[0].unit = u'I';
    }
}

void findBareStrokes(Line& line, const Pixels& ink) {
    constexpr size_t mostStrokes = 3;
    constexpr float doubtful = 50; // a person should look at it
    for (Word& word : line.words) {
        if (word.letters.size() > mostStrokes || word.confidence >= sureEntry) // its box may miss letters
            continue;
        std::vector<RECT> pieces = blobsIn(ink, word.box);
        if (pieces.empty() || pieces.size() > mostStrokes || !isReadForStrokes(word, pieces, ink))
            continue;
        std::ranges::sort(pieces, {}, &RECT::left);
        const float confidence = std::max(word.confidence, doubtful);
        word.letters.clear();
        for (const RECT& piece : pieces)
            word.letters.push_back({u'I', confidence, piece});
    }
}

void correctStrokes(Line& line, const Pixels& ink, double fontSize) {
    for (Word& word : line.words)
        for (size_t i = 0; i < word.letters.size(); ++i) {
            char16_t& unit = word.letters[i].unit;
            if (unit == u'|')
                unit = letterForBar(line, word, i, ink, fontSize);
            else if (unit == u'T' && isCapitalIWithSerifs(line, word.letters[i], ink, fontSize))
                unit = u'I';
            else if (unit == u'{' && isOneWithFlag(line, word.letters[i], ink, fontSize))
                unit = u'1';
        }
}

void settleStrokes(std::vector<Element>& elements, const std::vector<std::string>& languages,
                   const KnownWord& isKnown) {
    const WholePage page(elements, languages, isKnown);
    forLines(elements, [&](Line& line) {
        for (size_t i = 0; i < line.words.size(); ++i)
            page.settle(line, i);
    });
}

} // namespace reading
