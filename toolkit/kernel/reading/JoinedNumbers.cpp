#include "toolkit/kernel/reading/JoinedNumbers.h"

#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/Measure.h"
#include "toolkit/kernel/reading/PrintedSigns.h"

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

// As wide as a blank, unlike the gap in a code such as "3AB" or in "2kg" where it is printed so.
void partUnitFromAmount(std::vector<Word>& words, size_t index, size_t unit, const Pixels& ink) {
    const std::vector<RECT> signs = signsIn(common(words[index].box, ink.bounds()), ink);
    if (signs.size() <= unit)
        return;
    const int tallest = heightOf(*std::ranges::max_element(signs, {}, heightOf));
    const auto gapBefore = [&](size_t i) { return signs[i].left - signs[i - 1].right; };
    LONG narrowest = signs.size() > 2 ? tallest : 0; // in typewritten or spaced letters all are wide
    for (size_t i = 1; i < signs.size(); ++i)
        narrowest = std::min(narrowest, gapBefore(i));
    const auto isBlank = [&](size_t i) {
        const std::vector<Letter>& letters = words[index].letters;
        const bool isBehindOne = letters[i - 1].unit == u'1';    // which has room beside it
        if (isBehindOne && platform::isCapital(letters[i].unit)) // as in a postcode: "1RY"
            return false;
        const int least = isBehindOne || letters[i].unit == u'1' ? 40 : 30;
        return 100 * gapBefore(i) > least * tallest && gapBefore(i) > 2 * narrowest;
    };
    if (!isBlank(unit))
        return;
    const auto boxOf = [&](size_t first, size_t end) {
        RECT box = signs[first];
        for (size_t i = first + 1; i < end; ++i)
            box = united(box, signs[i]);
        return box;
    };
    const bool areLettersClear = signs.size() == words[index].letters.size();
    size_t end = signs.size();
    for (size_t i = areLettersClear ? end : unit + 1; i-- > unit;)
        if (isBlank(i)) {
            Word &word = words[index], behind = word;
            behind.letters.erase(behind.letters.begin(), behind.letters.begin() + ptrdiff_t(i));
            behind.box = boxOf(i, std::exchange(end, i));
            word.letters.resize(i);
            word.box = boxOf(0, i);
            words.insert(words.begin() + ptrdiff_t(index) + 1, std::move(behind));
        }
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
    return parts;
}

void partJoinedNumbers(Line& line, const Pixels& ink) {
    for (size_t w = line.words.size(); w-- > 0;) {
        if (!mayBeJoined(line.words[w])) {
            if (const size_t unit = std::max(unitIn(line.words[w]), numberIn(line.words[w])))
                partUnitFromAmount(line.words, w, unit, ink);
            continue;
        }
        const Word whole = line.words[w];
        const std::vector<RECT> signs = signsIn(whole.box, ink);
        if (signs.size() != whole.letters.size())
            continue;
        const Distances distances(whole, signs);
        const std::vector<Word> parts =
            partedAt([&](size_t sign) { return distances.isBlank(sign); }, whole, signs);
        if (parts.size() == 1)
            continue;
        line.words.erase(line.words.begin() + ptrdiff_t(w));
        line.words.insert(line.words.begin() + ptrdiff_t(w), parts.begin(), parts.end());
    }
}

} // namespace reading
