/*
 * Asks the reader a second time for doubtful numbers and section signs, and corrects the lines in
 * place. In each line, from the last word to the first, correctNumber may replace a word and split
 * a section sign from it, then correctSign tries a lone letter before a digit. Both have the
 * reader look at the place that wholeNumber finds, and take its answer only if it is sure enough
 * and has the right form.
 */
#include "toolkit/kernel/reading/Figures.h"

#include "platform/core/Unicode.h"

#include <algorithm>

namespace reading {
namespace {

constexpr char16_t sectionSign = u'§';
constexpr float sure = 85;

std::u16string textOf(const Word& word) {
    std::u16string text;
    for (const Letter& letter : word.letters)
        text += letter.unit;
    return text;
}

size_t countDigits(const std::u16string& text) {
    return size_t(std::ranges::count_if(text, [](char16_t unit) { return platform::isDigit(unit); }));
}

bool isNumber(const std::u16string& text) {
    // "12.50" and "€5" pass, while "-" and an empty text fail for want of a digit.
    return countDigits(text) > 0 && text.find_first_not_of(u"0123456789.,:-/%$£€") == text.npos;
}

bool isSection(const std::u16string& text) {
    return text.starts_with(sectionSign) && isNumber(text.substr(1));
}

// The box of a word may end within a number: this place reaches to the next blanks or words.
RECT wholeNumber(const Line& line, size_t first, size_t last, const Pixels& ink) {
    const std::vector<Word>& words = line.words;
    const RECT box = united(words[first].box, words[last].box);
    const LONG start = first > 0 ? words[first - 1].box.right : 0,
               end = last + 1 < words.size() ? words[last + 1].box.left : ink.width();
    // For a box 40 high, 14 white columns in a row end the search. A column with ink moves the
    // edge and starts the count afresh.
    const int height = heightOf(box), blank = std::max(2, 35 * height / 100);
    const auto hasInk = [&](LONG x) { return ink.countInk({x, box.top, x + 1, box.bottom}) > 0; };
    RECT whole = box;
    for (LONG x = box.left - 1; x >= start && whole.left - x <= blank; --x)
        whole.left = hasInk(x) ? x : whole.left;
    for (LONG x = box.right; x < end && x - whole.right < blank; ++x)
        whole.right = hasInk(x) ? x + 1 : whole.right;
    return {whole.left, whole.top - height / 6, whole.right, whole.bottom + height / 6};
}

class SecondReading {
public:
    SecondReading(const Cutout& cutout, OpticalReader& reader) : cutout(cutout), reader(reader) {}

    // "8 7" for "§ 7".
    void correctSign(Line& line, size_t index) const {
        Word& sign = line.words[index];
        if (sign.letters.size() != 1 || !isOneOf(sign.letters[0].unit, u"58SsB$&") ||
            index + 1 == line.words.size() || !platform::isDigit(line.words[index + 1].letters[0].unit))
            return;
        // The two are read as one piece, but only the sign changes: the next word keeps its
        // letters.
        const Word both = at(line, index, index + 1);
        if (both.confidence >= sure && isSection(textOf(both)))
            sign.letters[0].unit = sectionSign;
    }

    // It stays in doubt, since two readings differ.
    void correctNumber(Line& line, size_t index) const {
        Word& word = line.words[index];
        const std::u16string first = textOf(word);
        if (!mayBeMisread(first, word.confidence, line.words.size() == 1))
            return;
        Word number = at(line, index, index);
        const std::u16string second = textOf(number);
        // "1O5" becomes "105" only from a confidence of 90. Had the first reading been a number
        // too, 85 would do, though never less than the first reading had.
        const float least = isNumber(first) || isSection(second) ? sure : sureInPlaceOfText;
        if (second == first || number.confidence < std::max(least, word.confidence) ||
            (!isNumber(second) && !isSection(second)))
            return;
        word.letters = std::move(number.letters);
        word.box = number.box;
        if (!isSection(second))
            return;
        // Each letter holds one unit, so the first one is the sign. isSection has made sure that a
        // digit is left after it.
        Word sign = word;
        sign.letters.resize(1);
        sign.box = sign.letters[0].box;
        word.letters.erase(word.letters.begin());
        word.box.left = word.letters[0].box.left;
        // This may move the words in memory, so the reference to the word must not be used
        // afterwards.
        line.words.insert(line.words.begin() + ptrdiff_t(index), std::move(sign));
    }

private:
    static constexpr float sureInPlaceOfText = 90;

    Word at(const Line& line, size_t first, size_t last) const {
        return reader.readFigures(cutout, wholeNumber(line, first, last, cutout.ink));
    }

    static bool mayBeMisread(const std::u16string& text, float confidence, bool standsAlone) {
        constexpr float sureNumber = 88, sureText = 60;
        constexpr size_t longest = 12;
        if (text.size() > longest || text.find_first_of(u"()") != text.npos)
            return false;
        // "1O5" at 55 is read again, having two digits; "l5" at 55 is only when it is alone in its
        // line.
        return isNumber(text) ? confidence < sureNumber
                              : confidence < sureText && (standsAlone || countDigits(text) > 1);
    }

    const Cutout& cutout;
    OpticalReader& reader;
};

} // namespace

void readFiguresAgain(std::vector<OpticalReader::Block>& blocks, const Cutout& cutout,
                      OpticalReader& reader) {
    const SecondReading second(cutout, reader);
    for (OpticalReader::Block& block : blocks)
        for (Line& line : block.lines)
            for (size_t i = line.words.size(); i-- > 0;) { // a word may become two
                second.correctNumber(line, i);
                // After a split, i is the place of the new section sign, which correctSign leaves
                // as it is.
                second.correctSign(line, i);
            }
}

} // namespace reading
