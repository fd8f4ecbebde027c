#include "toolkit/kernel/reading/words/JoinedNumbers.h"

#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/ink/Median.h"
#include "toolkit/kernel/reading/words/PrintedSigns.h"

#include <algorithm>

namespace reading {
namespace {

bool isFigure(const Letter& letter) { return platform::isDigit(letter.unit); }
bool isPoint(const Letter& letter) { return isOneOf(letter.unit, u",."); }

bool mayBeJoined(const Word& word) {
    constexpr std::u16string_view signs = u",.:=+x×*÷h€";
    return word.letters.size() > 2 && std::ranges::count_if(word.letters, isFigure) > 1 &&
           std::ranges::all_of(word.letters, [&](const Letter& letter) {
               return isFigure(letter) || isOneOf(letter.unit, signs);
           });
}

// Figures are equally wide in nearly all faces, so that their distance shows each blank.
class Distances {
public:
    Distances(const Word& word, const std::vector<RECT>& signs)
        : letters(word.letters), signs(signs),
          height(heightOf(*std::ranges::max_element(signs, {}, heightOf))) {
        std::vector<int> usual;
        for (size_t i = 1; i < signs.size(); ++i) {
            own.push_back(centreOf(signs[i]).x - centreOf(signs[i - 1]).x);
            if (isFigure(letters[i - 1]) && isFigure(letters[i]))
                usual.push_back(own.back());
        }
        pitch = usual.empty() ? 4 * height / 5 : median(std::move(usual));
    }

    // Whether there is one before the letter.
    bool isBlank(size_t index) const {
        if (index == 0 || isPoint(letters[index - 1]) || isPoint(letters[index]))
            return false;
        if (letters[index - 1].unit == u':' || letters[index].unit == u':')
            return standsApart(letters[index].unit == u':' ? index : index - 1);
        return isWide(index) &&
               (!isFigure(letters[index - 1]) || !isFigure(letters[index]) || isThousand(index));
    }

private:
    // The ink of a 1 may stand beside the middle of its place, so that the gap must tell, too.
    bool hasRoom(size_t index) const {
        return 100 * (signs[index].left - signs[index - 1].right) > 36 * height;
    }
    bool isWide(size_t index) const { return hasRoom(index) && 4 * own[index - 1] > 5 * pitch; }

    // As a colon does in sums, and in no time of day, where it takes the place of a figure at most. In
    // typewriter faces a blank does so, too.
    bool standsApart(size_t colon) const {
        const bool isTyped = 100 * pitch > 88 * height;
        return colon > 0 && colon + 1 < letters.size() && hasRoom(colon) && hasRoom(colon + 1) &&
               100 * (own[colon - 1] + own[colon]) > (isTyped ? 150 : 107) * 2 * pitch;
    }

    // Whether three figures stand together there, and no point before them, as in a date.
    bool isThousand(size_t first) const {
        size_t end = first + 1;
        while (end < letters.size() && isFigure(letters[end]) && !isWide(end))
            ++end;
        return end - first == 3 && !std::ranges::any_of(std::span(letters).first(first), isPoint);
    }

    const std::vector<Letter>& letters;
    const std::vector<RECT>& signs;
    const int height;
    std::vector<int> own;
    int pitch;
};

// The index of the first figure behind a word: "Bus60". A code such as "AB12" has fewer letters.
size_t numberIn(const Word& word) {
    constexpr ptrdiff_t fewestLetters = 3;
    const auto number = std::ranges::find_if(word.letters, isFigure);
    const auto isLetter = [](const Letter& letter) { return platform::isLetter(letter.unit); };
    return number - word.letters.begin() >= fewestLetters &&
                   std::all_of(word.letters.begin(), number, isLetter) &&
                   std::all_of(number, word.letters.end(), isFigure)
               ? size_t(number - word.letters.begin()) % word.letters.size() // 0 without figures
               : 0;
}

// The index of the first letter behind an amount or a time: "2kg", "1/2l", "2-3kg", "3c.àc.", "9:30am"; 0 in
// other words.
size_t unitIn(const Word& word) {
    const auto unit = std::ranges::find_if(word.letters, [](const Letter& letter) {
        return !isFigure(letter) && !isOneOf(letter.unit, u",.:/-–—");
    });
    const auto maySpell = [](const Letter& letter) {
        return platform::isLetter(letter.unit) || letter.unit == u'.';
    };
    return unit != word.letters.begin() && unit != word.letters.end() && isFigure(unit[-1]) &&
                   std::all_of(unit, word.letters.end(), maySpell)
               ? size_t(unit - word.letters.begin())
               : 0;
}

// The gaps of an amount and its unit. In a code such as "3AB", and in "2kg" where it is printed so, none is
// as wide as a blank.
class UnitGaps {
public:
    UnitGaps(const Word& word, const std::vector<RECT>& signs)
        : letters(word.letters), signs(signs),
          tallest(heightOf(*std::ranges::max_element(signs, {}, heightOf))) {
        narrowest = signs.size() > 2 ? tallest : 0; // in typewritten or spaced letters all are wide
        for (size_t i = 1; i < signs.size(); ++i)
            narrowest = std::min(narrowest, gapBefore(i));
    }

    // Whether there is one before the letter.
    bool isBlank(size_t index) const {
        const bool isBehindOne = letters[index - 1].unit == u'1';    // which has room beside it
        if (isBehindOne && platform::isCapital(letters[index].unit)) // as in a postcode: "1RY"
            return false;
        const int least = isBehindOne || letters[index].unit == u'1' ? 40 : 30;
        return 100 * gapBefore(index) > least * tallest && gapBefore(index) > 2 * narrowest;
    }

private:
    int gapBefore(size_t index) const { return signs[index].left - signs[index - 1].right; }

    const std::vector<Letter>& letters;
    const std::vector<RECT>& signs;
    const int tallest;
    int narrowest;
};

// Takes the "kg" off "2kg". `signs` are the whole word's.
Word cutOff(Word& word, size_t first, std::span<const RECT> signs) {
    Word end = word;
    end.letters.erase(end.letters.begin(), end.letters.begin() + ptrdiff_t(first));
    end.box = united(signs.subspan(first));
    word.letters.resize(first);
    word.box = united(signs.first(first));
    return end;
}

std::vector<Word> partsOfAmount(const Word& whole, const Pixels& ink) {
    const size_t unit = std::max(unitIn(whole), numberIn(whole));
    const std::vector<RECT> signs = unit > 0 ? signsIn(whole.box, ink) : std::vector<RECT>();
    if (signs.size() <= unit)
        return {whole};
    const UnitGaps gaps(whole, signs);
    if (!gaps.isBlank(unit))
        return {whole};
    std::vector<Word> parts{whole};
    std::span<const RECT> own = signs; // of the first part
    const bool areLettersClear = signs.size() == whole.letters.size();
    for (size_t i = areLettersClear ? signs.size() : unit + 1; i-- > unit;)
        if (gaps.isBlank(i)) {
            parts.insert(parts.begin() + 1, cutOff(parts[0], i, own));
            own = own.first(i);
        }
    return parts;
}

std::vector<Word> partsOfNumber(const Word& whole, const Pixels& ink) {
    const std::vector<RECT> signs = signsIn(whole.box, ink);
    if (signs.size() != whole.letters.size())
        return {whole};
    const Distances distances(whole, signs);
    return partedAt([&](size_t sign) { return distances.isBlank(sign); }, whole, signs);
}

} // namespace

std::vector<Word> partedAt(const std::function<bool(size_t sign)>& isBlankBefore, const Word& word,
                           const std::vector<RECT>& signs) {
    std::vector<Word> parts;
    for (size_t i = 0; i < signs.size(); ++i) {
        if (i == 0 || isBlankBefore(i))
            parts.push_back({{}, word.confidence, signs[i]});
        parts.back().letters.push_back({word.letters[i].unit, word.letters[i].confidence, signs[i]});
        parts.back().box = united(parts.back().box, signs[i]);
    }
    return parts.size() > 1 ? parts : std::vector{word};
}

void partJoinedNumbers(Line& line, const Pixels& ink) {
    std::vector<Word> words;
    for (const Word& word : line.words)
        std::ranges::move(mayBeJoined(word) ? partsOfNumber(word, ink) : partsOfAmount(word, ink),
                          std::back_inserter(words));
    line.words = std::move(words);
}

} // namespace reading
