#include "toolkit/kernel/reading/cutouts/Figures.h"

#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/cutouts/Entries.h"
#include "toolkit/kernel/reading/cutouts/Sideways.h"
#include "toolkit/kernel/reading/words/BetterReading.h"
#include "toolkit/kernel/reading/words/Confidence.h"
#include "toolkit/kernel/reading/words/JoinedNumbers.h"
#include "toolkit/kernel/reading/words/PrintedSigns.h"

#include <algorithm>

namespace reading {
namespace {

constexpr char16_t sectionSign = u'§';

bool isNumber(const std::u16string& text) {
    return !platform::digitsOf(text).empty() && text.find_first_not_of(u"0123456789.,:-/%$£€") == text.npos;
}

bool hasCents(const std::u16string& text) {
    return text.size() > 3 && isOneOf(text[text.size() - 3], u".,") &&
           platform::digitsOf(text.substr(text.size() - 2)).size() == 2;
}

// What a raised figure behind a number is read as. Read again, it would make the number ten times as large.
bool hasRaisedSign(const std::u16string& text) {
    return !text.empty() && isOneOf(text.back(), u"*°®'\"!?’”") && isNumber(text.substr(0, text.size() - 1));
}

constexpr size_t longest = 12;

bool mayBeMisread(const std::u16string& text, float confidence, bool standsAlone) {
    constexpr float sureLetters = 60;
    if (text.size() > longest || text.find_first_of(u"()ºª") != text.npos || hasRaisedSign(text))
        return false;
    return isNumber(text) ? confidence < sureEntry
                          : confidence < sureLetters && (standsAlone || platform::digitsOf(text).size() > 1);
}

// "1.,618.29" is no number.
bool hasSignsWithinSigns(const std::u16string& text) {
    const auto isPoint = [](char16_t unit) { return isOneOf(unit, u".,"); };
    const auto first = std::ranges::adjacent_find(
        text, [&](char16_t unit, char16_t next) { return isPoint(unit) && isPoint(next); });
    return std::any_of(first, text.end(), platform::isDigit);
}

// Each reading of a number may lose a sign or take a point for a comma, so that where both agree on the
// figures, the second one counts only if it has seen more.
bool isBetter(const std::u16string& second, float confidence, const std::u16string& first, float former) {
    constexpr float sureInPlaceOfText = 90, sureInPlaceOfLetters = 80, sureOfSigns = 60;
    if (!isNumber(second) || (isNumber(first) && hasMoreMoney(second, first) && confidence < certainEntry))
        return false;
    if (platform::digitsOf(first).empty()) // of letters, no figure is ever sure
        return confidence >= sureInPlaceOfLetters;
    if (!isNumber(first)) // "S51" is no "$51", but "TL3T" may be "77.37"
        return confidence >= sureInPlaceOfText &&
               (platform::digitsOf(first).size() < platform::digitsOf(second).size() ||
                std::ranges::none_of(first, platform::isLetter));
    if (platform::digitsOf(first) != platform::digitsOf(second))
        return confidence >= std::max(sureFigures, former) &&
               (second.size() >= first.size() || former < hardlyRead);
    return confidence >= sureOfSigns &&
           (second.size() > first.size() || hasSignsWithinSigns(first) ||
            (second.size() == first.size() &&
             std::ranges::count(first, u':') > std::ranges::count(second, u':')));
}

bool hasInk(LONG x, const RECT& row, const Pixels& ink) {
    return ink.countInk({x, row.top, x + 1, row.bottom}) > 0;
}

// A letter on the edge of a word's box belongs to the word that has more of it.
LONG borderAt(LONG edge, const RECT& row, const Pixels& ink) {
    const int height = heightOf(row);
    LONG left = edge, right = edge;
    while (edge - left < height && hasInk(left - 1, row, ink))
        --left;
    while (right - edge < height && hasInk(right, row, ink))
        ++right;
    return edge - left < right - edge ? left : right;
}

class SecondReading {
public:
    SecondReading(const Cutout& cutout, OpticalReader& reader) : cutout(cutout), reader(reader) {}

    // It stays or comes in doubt, since two readings differ.
    void correctNumber(Line& line, size_t index) const {
        Word& word = line.words[index];
        const std::u16string first = word.text();
        const RECT place = wholeWord(line, index, index, cutout.ink);
        const bool isDoubtful = mayBeMisread(first, word.confidence, standsAlone(line, index));
        if (!isDoubtful && !lacksSigns(first, place))
            return;
        Word number = at(line, index, index);
        const std::u16string second = number.text();
        const bool hasSigns = hasPrintedSigns(number, word, place),
                   isMended = isDoubtful
                                  ? hasSigns || isBetter(second, number.confidence, first, word.confidence)
                                  : hasSigns && isBetweenFigures(second, first);
        if (second == first || !isMended || fitsLess(second, first, place, cutout.ink) ||
            !isConfirmed(line, index, number))
            return;
        word.letters = std::move(number.letters);
        word.box = number.box;
        word.confidence = std::min(word.confidence, sureEntry - 1);
    }

    // Typewriters leave so much room behind a comma that the library finds two words in "1,276.12".
    void joinAmount(Line& line, size_t index) const {
        if (index + 1 >= line.words.size())
            return;
        Word &start = line.words[index], &rest = line.words[index + 1];
        if (start.letters.size() + rest.letters.size() > longest ||
            (!isOneOf(start.letters.back().unit, u".,") && !isOneOf(rest.letters.front().unit, u".,")))
            return;
        const std::u16string digits = platform::digitsOf(start.text()) + platform::digitsOf(rest.text());
        if (!isNumber(start.text()) || !isNumber(rest.text()) || !isPointWithin(start.box, rest.box))
            return;
        Word whole = at(line, index, index + 1);
        if (!hasCents(whole.text()) || platform::digitsOf(whole.text()) != digits)
            return;
        start.letters = std::move(whole.letters);
        start.box = whole.box;
        start.confidence = std::min(start.confidence, rest.confidence);
        line.words.erase(line.words.begin() + ptrdiff_t(index) + 1);
    }

    // "8 7", "87", "8$7" or "s7" for "§ 7", "88 7" for "§§ 7". The data of many languages don't know the
    // sign.
    void correctSection(Line& line, size_t index) const {
        const std::u16string text = line.words[index].text();
        const bool isBeforeNumber =
            index + 1 < line.words.size() && platform::isDigit(line.words[index + 1].letters[0].unit);
        if (isBeforeNumber && text.size() <= 2 && text.find_first_not_of(likeSection) == text.npos) {
            if (isSection(at(line, index, index + 1), text.size()))
                for (Letter& sign : line.words[index].letters)
                    sign.unit = sectionSign;
        } else if (text.size() > 1 && text.size() < 5 && isOneOf(text[0], likeSection)) {
            const size_t number = text[1] == u'$' ? 2 : 1;
            if (text.find_first_not_of(u"0123456789ıIl", number) != text.npos)
                return;
            if (const Word both = at(line, index, index); isSection(both, 1))
                divideSection(line, index, number, both);
        }
    }

private:
    // "1417" for "14:17", however sure. What stands outside may be dirt, unless both readings have it.
    static bool isBetweenFigures(const std::u16string& second, const std::u16string& first) {
        return (platform::isDigit(second.front()) || second.front() == first.front()) &&
               (platform::isDigit(second.back()) || second.back() == first.back());
    }
    bool lacksSigns(const std::u16string& text, const RECT& place) const {
        return text.size() > 1 && text.size() <= longest && isNumber(text) &&
               signsIn(place, cutout.ink).size() > text.size();
    }

    // "-33,21" for "33,21", where the dash is printed. But dots that touch the figures are rather overlooked.
    bool hasPrintedSigns(const Word& number, const Word& word, const RECT& place) const {
        std::u16string second = number.text(), first = word.text();
        RECT figures = place;
        if (first.ends_with(u'%') && second.ends_with(u'%')) { // whose rings may stand apart
            if (second.size() <= first.size())
                return false;
            first.pop_back();
            second.pop_back();
            figures.right = borderAt(word.letters.back().box.left, place, cutout.ink);
        }
        return isPlainNumber(first) && isPlainNumber(second) &&
               platform::digitsOf(first) == platform::digitsOf(second) &&
               (second.size() >= first.size() || number.confidence > word.confidence) &&
               (fitsLess(first, second, figures, cutout.ink) ||
                fitsExactly(second, first, figures, cutout.ink));
    }

    // Other figures need a third reading that says the same. Where the second one is sure, it is enough that
    // the third doesn't agree with the first.
    bool isConfirmed(const Line& line, size_t index, const Word& number) const {
        const std::u16string first = platform::digitsOf(line.words[index].text()),
                             second = platform::digitsOf(number.text());
        if (first.empty() || first == second)
            return true;
        const std::u16string third = platform::digitsOf(at(line, index, index, cutout.grey).text());
        return third == second || (third != first && number.confidence >= sureEntry);
    }

    static constexpr std::u16string_view likeSection = u"§58SsgB$&";

    // Also in the row of a list.
    static bool standsAlone(const Line& line, size_t index) {
        const std::vector<Word>& words = line.words;
        const int widest = 3 * heightOf(words[index].box) / 2; // of a blank
        return (index == 0 || words[index].box.left - words[index - 1].box.right > widest) &&
               (index + 1 == words.size() || words[index + 1].box.left - words[index].box.right > widest);
    }

    // Few signs look like it, so that the library is sure of it even where the number behind it is blurred.
    static bool isSection(const Word& word, size_t signs) {
        constexpr float sure = 95;
        const std::span<const Letter> letters = word.letters;
        return letters.size() > signs && platform::isDigit(letters[signs].unit) &&
               std::ranges::any_of(letters.first(signs), [](const Letter& letter) {
                   return letter.unit == sectionSign && letter.confidence >= sure;
               });
    }

    // A point or comma with a blank behind it stands closer to the figure before it.
    bool isPointWithin(const RECT& start, const RECT& rest) const {
        const RECT place = common(united(start, rest), cutout.ink.bounds());
        const int height = heightOf(place);
        std::vector<RECT> signs = blobsOf(cutout.ink.part(place));
        std::ranges::sort(signs, {}, &RECT::left);
        const auto distanceToPoint = [&](const RECT& sign) {
            const bool isPoint = 2 * heightOf(sign) < height && 2 * sign.top > height;
            return isPoint ? std::abs(place.left + sign.right - start.right) : widthOf(place);
        };
        const auto point = std::ranges::min_element(signs, {}, distanceToPoint);
        if (signs.size() < 3 || point == signs.begin() || point + 1 == signs.end() ||
            2 * distanceToPoint(*point) > height)
            return false;
        const int before = centreOf(point[0]).x - centreOf(point[-1]).x,
                  behind = centreOf(point[1]).x - centreOf(point[0]).x;
        return 3 * behind < 4 * before;
    }

    // Between figures there is less room than behind the sign.
    void divideSection(Line& line, size_t index, size_t number, const Word& both) const {
        Word& word = line.words[index];
        const RECT place = common(wholeWord(line, index, index, cutout.ink), cutout.ink.bounds());
        const auto nextWith = [&](LONG x, bool ink) {
            while (x < place.right &&
                   (cutout.ink.countInk({x, word.box.top, x + 1, word.box.bottom}) > 0) != ink)
                ++x;
            return x;
        };
        const LONG end = nextWith(nextWith(place.left, true), false), next = nextWith(end, true);
        if (4 * (next - end) < heightOf(word.box))
            return;
        Word sign{{{sectionSign, word.letters[0].confidence, word.box}}, word.confidence, word.box};
        sign.box.right = sign.letters[0].box.right = end;
        word.box.left = next;
        word.letters.erase(word.letters.begin(), word.letters.begin() + ptrdiff_t(number));
        if (!isNumber(word.text()))
            word.letters.assign(both.letters.begin() + 1, both.letters.end());
        line.words.insert(line.words.begin() + ptrdiff_t(index), std::move(sign));
    }

    Word at(const Line& line, size_t first, size_t last) const { return at(line, first, last, cutout.ink); }
    Word at(const Line& line, size_t first, size_t last, const Pixels& pixels) const {
        return reader.readFigures(pixels, cutout.dpi, wholeWord(line, first, last, cutout.ink));
    }

    const Cutout& cutout;
    OpticalReader& reader;
};

// The library may have found two words at a place without parting it.
RECT withoutNextWord(const RECT& box, std::span<const Word> words, LONG next, const Pixels& ink) {
    if (next <= box.left || next >= box.right)
        return box;
    size_t letters = 0;
    for (const Word& word : words)
        letters += word.letters.size();
    const RECT own{box.left, box.top, next, box.bottom};
    return signsIn(own, ink).size() >= letters ? own : box;
}

} // namespace

RECT wholeWord(const Line& line, size_t first, size_t last, const Pixels& ink) {
    const std::vector<Word>& words = line.words;
    const RECT box = united(words[first].box, words[last].box);
    const LONG start = first > 0 ? borderAt(words[first - 1].box.right, box, ink) : 0,
               end = last + 1 < words.size() ? borderAt(words[last + 1].box.left, box, ink) : ink.width();
    const int height = heightOf(box), blank = std::max(2, 35 * height / 100);
    RECT whole = withoutNextWord(box, std::span(words).subspan(first, last + 1 - first), end, ink);
    for (LONG x = box.left - 1; x >= start && whole.left - x <= blank; --x)
        whole.left = hasInk(x, box, ink) ? x : whole.left;
    for (LONG x = whole.right; x < end && x - whole.right < blank; ++x)
        whole.right = hasInk(x, box, ink) ? x + 1 : whole.right;
    return {whole.left, whole.top - height / 6, whole.right, whole.bottom + height / 6};
}

void readFiguresAgain(std::vector<OpticalReader::Block>& blocks, const Cutout& cutout,
                      OpticalReader& reader) {
    const SecondReading second(cutout, reader);
    for (OpticalReader::Block& block : blocks)
        for (Line& line : block.lines) {
            if (standsOnEnd(line)) // any letter on its side may look like a figure
                continue;
            readEntriesAgain(line, cutout, reader);
            for (size_t i = line.words.size(); i-- > 0;) { // a word may become two
                second.correctSection(line, i);
                second.correctNumber(line, i);
                second.joinAmount(line, i);
            }
            partJoinedNumbers(line, cutout.ink); // now that their signs are known
        }
}

} // namespace reading
