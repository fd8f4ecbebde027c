#include "toolkit/kernel/reading/words/JoinedWords.h"

#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/ink/Median.h"
#include "toolkit/kernel/reading/words/PrintedSigns.h"

#include <algorithm>

namespace reading {
namespace {

using IsKnown = std::function<bool(const std::u16string& word)>;

// Without the gaps of a list, which say nothing.
int usualBlankOf(const Line& line) {
    const int height = heightOf(line.box);
    std::vector<int> blanks;
    for (size_t i = 1; i < line.words.size(); ++i)
        if (const int gap = line.words[i].box.left - line.words[i - 1].box.right; gap <= height)
            blanks.push_back(gap);
    return blanks.empty() ? height / 3 : median(std::move(blanks));
}

bool isWord(std::span<const Letter> letters, const IsKnown& isKnown) {
    const std::u16string text = textOf(letters);
    const size_t first = text.find_first_not_of(u"(\"'“‘„«¿¡"),
                 end = text.find_last_not_of(u".,;:!?)\"'”’“»") + 1;
    return first < end && std::ranges::none_of(text, platform::isDigit) &&
           isKnown(text.substr(first, end - first));
}

Word wordOf(std::span<const Letter> letters, float confidence) {
    Word word{{letters.begin(), letters.end()}, confidence, letters[0].box};
    for (const Letter& letter : letters)
        word.box = united(word.box, letter.box);
    return word;
}

class Blanks {
public:
    Blanks(const Line& line, const Pixels& ink) : line(line), ink(ink), usual(usualBlankOf(line)) {}

    // The library sometimes leaves a letter that stands by itself outside the box of its word, and gives it a
    // part of its neighbour's.
    std::vector<Letter> lettersInPlace(size_t index, const std::vector<RECT>& signs) const {
        const RECT& box = line.words[index].box;
        const LONG start = index > 0 ? line.words[index - 1].box.right : line.box.left - usual,
                   end = index + 1 < line.words.size() ? line.words[index + 1].box.left
                                                       : line.box.right + usual;
        std::vector<Letter> letters = line.words[index].letters;
        if (signs.size() == letters.size()) {
            for (size_t i = 0; i < signs.size(); ++i)
                letters[i].box = signs[i];
            return letters;
        }
        putInPlace(letters.front(), letters[1], {start, box.top, box.left, box.bottom});
        putInPlace(letters.back(), letters[letters.size() - 2], {box.right, box.top, end, box.bottom});
        return letters;
    }

    // The letters behind blanks that are as wide as the others of the line and much wider than any other gap.
    // Only where each letter has its own ink, between letters, and in a line with some blanks to judge by.
    std::vector<size_t> lettersBehindBlanks(size_t index, const std::vector<RECT>& signs) const {
        constexpr int narrowestSure = 8; // pixels
        constexpr size_t fewestWords = 4;
        const std::vector<Letter>& letters = line.words[index].letters;
        if (usual < narrowestSure || line.words.size() < fewestWords || signs.size() != letters.size())
            return {};
        std::vector<size_t> found;
        int narrowest = usual, next = 0;
        for (size_t i = 1; i < signs.size(); ++i) {
            const int gap = signs[i].left - signs[i - 1].right;
            if (10 * gap < 8 * usual) {
                next = std::max(next, gap);
            } else if (platform::isLetter(letters[i - 1].unit) && platform::isLetter(letters[i].unit)) {
                narrowest = std::min(narrowest, gap);
                found.push_back(i);
            }
        }
        return 2 * next <= narrowest ? found : std::vector<size_t>();
    }

    // No gap between letters is as wide, so that "ион" is no word there, but "и он".
    bool isWhole(std::span<const Letter> letters, size_t second) const {
        return 10 * (letters[second].box.left - letters[second - 1].box.right) >= 9 * usual;
    }

    // The index of the letter behind the only blank; 0 without one.
    size_t letterBehindBlank(std::span<const Letter> letters) const {
        int widest = 0, next = 0;
        size_t found = 0;
        for (size_t i = 1; i < letters.size(); ++i) {
            const int gap = letters[i].box.left - letters[i - 1].box.right;
            next = std::max(next, std::min(gap, widest));
            if (gap > widest) {
                widest = gap;
                found = i;
            }
        }
        if (found == 0 || !isBlank(widest) || 4 * widest < 7 * next)
            return 0;
        // The boxes of letters are exact to a pixel, or wrong.
        const RECT &before = letters[found - 1].box, &behind = letters[found].box;
        const RECT gap{before.right + 1, std::min(before.top, behind.top), behind.left - 1,
                       std::max(before.bottom, behind.bottom)};
        return ink.countInk(gap) == 0 ? found : 0;
    }

private:
    bool isBlank(int width) const {
        constexpr int narrowestJudged = 5; // pixels; in fewer a gap between letters may be as wide
        return usual >= narrowestJudged && 3 * width >= 2 * usual;
    }

    void putInPlace(Letter& letter, const Letter& neighbour, const RECT& outside) const {
        const RECT area = common(outside, ink.bounds());
        if (letter.box.left < neighbour.box.left || letter.box.right > neighbour.box.right ||
            IsRectEmpty(&area))
            return;
        RECT place{};
        for (const RECT& blob : blobsIn(ink, area))
            if (blob.left > area.left && blob.right < area.right) // else the edge of a word
                place = united(place, blob);
        if (!IsRectEmpty(&place) && isBlank(place.left - outside.left) &&
            isBlank(outside.right - place.right)) // else it belongs to the word beside it
            letter.box = place;
    }

    const Line& line;
    const Pixels& ink;
    const int usual;
};

// At the letters behind its blanks.
void partWord(std::vector<Word>& words, size_t index, std::span<const Letter> letters,
              std::span<const size_t> starts) {
    const float confidence = words[index].confidence;
    std::vector<Word> parts;
    for (size_t i = 0; i <= starts.size(); ++i) {
        const size_t first = i > 0 ? starts[i - 1] : 0, end = i < starts.size() ? starts[i] : letters.size();
        parts.push_back(wordOf(letters.subspan(first, end - first), confidence));
    }
    words.erase(words.begin() + ptrdiff_t(index));
    words.insert(words.begin() + ptrdiff_t(index), parts.begin(), parts.end());
}

} // namespace

void partJoinedWords(Line& line, const Pixels& ink, const IsKnown& isKnown) {
    const Blanks blanks(line, ink);
    for (size_t i = 0; i < line.words.size(); ++i) {
        if (line.words[i].letters.size() < 2)
            continue;
        const std::vector<RECT> signs = signsIn(line.words[i].box, ink);
        const std::vector<Letter> letters = blanks.lettersInPlace(i, signs);
        const size_t second = letters.size() > 2 ? blanks.letterBehindBlank(letters) : 0;
        const std::span first = std::span(letters).first(second), rest = std::span(letters).subspan(second);
        const bool isKnownWord = isWord(letters, isKnown);
        std::vector<size_t> starts;
        if (second > 0 && isWord(first, isKnown) && isWord(rest, isKnown) &&
            (!isKnownWord || blanks.isWhole(letters, second)))
            starts = {second};
        else if (!isKnownWord) // names, and languages without a dictionary
            starts = blanks.lettersBehindBlanks(i, signs);
        if (!starts.empty())
            partWord(line.words, i, letters, starts);
    }
}

} // namespace reading
