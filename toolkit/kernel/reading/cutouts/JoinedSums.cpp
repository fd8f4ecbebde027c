#include "toolkit/kernel/reading/cutouts/JoinedSums.h"

#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/cutouts/Figures.h"
#include "toolkit/kernel/reading/ink/Median.h"
#include "toolkit/kernel/reading/words/JoinedNumbers.h"
#include "toolkit/kernel/reading/words/PrintedSigns.h"

#include <algorithm>
#include <limits>

namespace reading {
namespace {

using Block = OpticalReader::Block;

bool isFigure(const Letter& letter) { return platform::isDigit(letter.unit); }
bool isOperator(const Letter& letter) { return isOneOf(letter.unit, u"-–—+="); }
bool isPoint(const Letter& letter) { return isOneOf(letter.unit, u",.:"); }

// Or a part of one, such as "=5" or "x-3".
bool mayBeSum(const Word& word) {
    return std::ranges::any_of(word.letters, isFigure) && std::ranges::any_of(word.letters, isOperator);
}

// The box of a word may leave out its first letter, or reach into the next word.
std::vector<RECT> signsOf(const Line& line, size_t index, const Pixels& ink) {
    const std::vector<Word>& words = line.words;
    const RECT& box = words[index].box;
    const LONG start = index > 0 ? words[index - 1].box.right : std::min(line.box.left, box.left),
               end =
                   index + 1 < words.size() ? words[index + 1].box.left : std::max(line.box.right, box.right);
    for (const RECT& place : {box, wholeWord(line, index, index, ink), RECT{start, box.top, end, box.bottom}})
        if (std::vector<RECT> signs = signsIn(place, ink); signs.size() == words[index].letters.size())
            return signs;
    return {};
}

// Between words, in per cent of their height; 0 where there are too few to tell.
int usualBlankIn(const std::vector<Block>& blocks) {
    constexpr int widest = 160; // else the gap of a list
    constexpr size_t fewest = 3;
    std::vector<int> blanks;
    for (const Block& block : blocks)
        for (const Line& line : block.lines)
            for (size_t i = 1; i < line.words.size(); ++i) {
                const RECT &before = line.words[i - 1].box, &behind = line.words[i].box;
                const int height = std::max({heightOf(before), heightOf(behind), 1});
                if (const int blank = 100 * (behind.left - before.right) / height; blank < widest)
                    blanks.push_back(blank);
            }
    return blanks.size() < fewest ? 0 : median(std::move(blanks));
}

// In a typewriter face "9-17" has gaps as wide as a small blank elsewhere, but blanks are twice as wide
// there.
int narrowestBlank(int usual) {
    constexpr int narrowest = 31, sure = 45;
    return usual > 0 ? std::max(narrowest, usual / 2) : sure;
}

class Sum {
public:
    Sum(const Word& word, const std::vector<RECT>& signs, int narrowestBlank)
        : letters(word.letters), signs(signs),
          narrowest(narrowestBlank * heightOf(*std::ranges::max_element(signs, {}, heightOf)) / 100) {
        for (size_t i = 1; i < signs.size(); ++i) // in spaced letters all gaps are wide
            if (!isBesideOperator(i) && !hasOwnRoom(letters[i - 1]) && !hasOwnRoom(letters[i]))
                spacing = std::min(spacing, gapBefore(i));
    }

    // Whether there is one before the letter. An operator has one on each side, or none.
    bool isBlank(size_t index) const {
        if (!isBesideOperator(index) || !hasRoom(index))
            return false;
        const size_t sign = isOperator(letters[index - 1]) ? index - 1 : index;
        return (sign == 0 || isOperator(letters[sign - 1]) || hasRoom(sign)) &&
               (sign + 1 == letters.size() || isOperator(letters[sign + 1]) || hasRoom(sign + 1));
    }

private:
    static bool hasOwnRoom(const Letter& letter) { return isPoint(letter) || letter.unit == u'1'; }
    int gapBefore(size_t index) const { return signs[index].left - signs[index - 1].right; }
    bool isBesideOperator(size_t index) const {
        return isOperator(letters[index - 1]) || isOperator(letters[index]);
    }
    bool hasRoom(size_t index) const {
        return !isPoint(letters[index - 1]) && !isPoint(letters[index]) && gapBefore(index) > narrowest &&
               (spacing == unknown || 2 * gapBefore(index) > 3 * spacing);
    }

    static constexpr int unknown = std::numeric_limits<int>::max();
    const std::vector<Letter>& letters;
    const std::vector<RECT>& signs;
    const int narrowest;
    int spacing = unknown;
};

std::vector<Word> partsOf(const Line& line, size_t index, const Pixels& ink, int narrowestBlank) {
    const Word& word = line.words[index];
    const std::vector<RECT> signs = mayBeSum(word) ? signsOf(line, index, ink) : std::vector<RECT>();
    if (signs.empty())
        return {word};
    const Sum sum(word, signs, narrowestBlank);
    return partedAt([&](size_t sign) { return sum.isBlank(sign); }, word, signs);
}

} // namespace

void partJoinedSums(std::vector<Block>& blocks, const Pixels& ink) {
    const int narrowest = narrowestBlank(usualBlankIn(blocks));
    for (Block& block : blocks)
        for (Line& line : block.lines) {
            std::vector<Word> words;
            for (size_t i = 0; i < line.words.size(); ++i)
                std::ranges::move(partsOf(line, i, ink, narrowest), std::back_inserter(words));
            line.words = std::move(words);
        }
}

} // namespace reading
