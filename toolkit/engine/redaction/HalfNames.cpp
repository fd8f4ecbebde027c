// What words under and beside a pen have to do with the names that must go: "Samuel" and a scrawl is half of
// one, and "Monday" is none, even if a ring around it has spoilt a letter.
#include "platform/core/Unicode.h"
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/engine/proofing/PageWord.h"
#include "toolkit/engine/proofing/WordList.h"

#include <algorithm>
#include <numeric>

using namespace store;

namespace engine {
namespace {

constexpr size_t leastLetters = 3;

RECT placeOf(Letters word) {
    RECT place{};
    for (const LLELetter& letter : word)
        UnionRect(&place, &place, &letter.place);
    return place;
}

std::vector<std::u16string> partsOf(const std::u16string& name) {
    std::vector<std::u16string> parts(1);
    for (const char16_t unit : LLEFoldForRedaction(name))
        if (isSpace(unit))
            parts.emplace_back();
        else
            parts.back() += unit;
    return parts;
}

// How many letters must be changed, added or left out to make one of the other.
size_t distanceBetween(const std::u16string& one, const std::u16string& other) {
    std::vector<size_t> distances(other.size() + 1); // from the beginning of `one` to those of `other`
    std::iota(distances.begin(), distances.end(), size_t(0));
    for (const char16_t unit : one) {
        size_t before = distances[0]++;
        for (size_t i = 0; i < other.size(); ++i) {
            const size_t changed = before + (unit == other[i] ? 0 : 1);
            before = distances[i + 1];
            distances[i + 1] = std::min({changed, before + 1, distances[i] + 1});
        }
    }
    return distances.back();
}

bool areAlike(const std::u16string& one, const std::u16string& other) {
    return 2 * distanceBetween(one, other) < std::max(one.size(), other.size());
}

ptrdiff_t countDoubtful(Letters word) {
    constexpr int someDoubt = 25;
    return std::ranges::count_if(word, [](const LLELetter& letter) { return letter.doubt() >= someDoubt; });
}

bool isSurelyRead(Letters word) {
    return std::ssize(word) > 2 && std::ssize(word) >= 3 * countDoubtful(word);
}

// Also the parts of "Samuel/Brand".
std::vector<PageWord> wordsAndParts(const PageTree& tree) {
    std::vector<PageWord> words = wordsOf(tree);
    for (const ParagraphPlace& place : tree.paragraphs())
        for (const LLERange range : wordsOf(place.paragraph->letters, WordKind::User))
            words.push_back({{place.start + range.start, place.start + range.end},
                             lettersOf(place.paragraph->letters, range)});
    return words;
}

// Empty unless they stand on one line.
RECT gapBetween(const RECT& word, const RECT& next) {
    const int middle = (next.top + next.bottom) / 2;
    if (next.left <= word.right || middle < word.top || middle >= word.bottom)
        return {};
    return {word.right, std::min(word.top, next.top), next.left, std::max(word.bottom, next.bottom)};
}

// For so many letters in the print of that word, even if they are slim.
bool isTooNarrow(const RECT& gap, size_t letters, const PageWord& word) {
    const auto room = size_t(widthOf(gap)) * word.letters.size();
    return room > 0 && 3 * room < 2 * letters * size_t(widthOf(placeOf(word.letters)));
}

class HalfNames {
public:
    HalfNames(const PageText& text, const std::vector<RECT>& strokes)
        : tree(text), words(wordsAndParts(tree)), strokes(strokes) {}

    bool has(const std::u16string& name) const {
        const std::vector<std::u16string> parts = partsOf(name);
        for (size_t i = 1; i < parts.size(); ++i)
            if (isHalf(parts[i - 1], parts[i], true) || isHalf(parts[i], parts[i - 1], false))
                return true;
        return false;
    }

private:
    static bool isSame(const PageWord& word, const std::u16string& folded) {
        return LLEFoldForRedaction(word.key()) == folded;
    }

    bool isHalf(const std::u16string& seen, const std::u16string& other, bool isBehind) const {
        if (seen.size() < leastLetters || other.size() < leastLetters || !platform::isLetter(other.front()))
            return false;
        return std::ranges::any_of(words, [&](const PageWord& word) {
            if (!isSame(word, seen) || !platform::isCapital(word.key().front()))
                return false;
            const RECT place = placeOf(word.letters);
            const int width = widthOf(place) * int(other.size()) / int(seen.size());
            const RECT beside{isBehind ? place.right : place.left - width, place.top,
                              isBehind ? place.right + width : place.left, place.bottom};
            return hasMisread(beside, other) ||
                   (isPenned(beside) && !isPenned(place) && !hasOtherWord(beside, other));
        });
    }

    // The pen may also have written what was read.
    bool isPenned(const RECT& place) const {
        return std::ranges::any_of(strokes, [&](const RECT& pen) { return platform::overlap(pen, place); });
    }

    static bool standsAt(const PageWord& word, const RECT& place) {
        RECT both;
        const RECT other = placeOf(word.letters);
        return IntersectRect(&both, &other, &place) && 2 * heightOf(both) > heightOf(place) &&
               2 * widthOf(both) > std::min(widthOf(other), widthOf(place));
    }

    // "Samuel Br@nd".
    bool hasMisread(const RECT& place, const std::u16string& own) const {
        return std::ranges::any_of(words, [&](const PageWord& word) {
            return standsAt(word, place) &&
                   (countDoubtful(word.letters) > 0 || isPenned(placeOf(word.letters))) &&
                   !isSame(word, own) && areAlike(LLEFoldForRedaction(word.key()), own);
        });
    }

    // One that makes sense there, or the name's own.
    bool hasOtherWord(const RECT& place, const std::u16string& own) const {
        return std::ranges::any_of(words, [&](const PageWord& word) {
            return standsAt(word, place) &&
                   (isSame(word, own) ||
                    (isSurelyRead(word.letters) && dictionaries.isListed(word.key(), word.language())));
        });
    }

    const PageTree tree;
    const std::vector<PageWord> words;
    const std::vector<RECT>& strokes;
    const WordList dictionaries{{}};
};

} // namespace
} // namespace engine

using namespace engine;

bool LLEHasHalfOfAName(const std::vector<std::u16string>& names, const PageText& text,
                       const std::vector<RECT>& strokes) {
    if (names.empty() || strokes.empty())
        return false;
    const HalfNames halves(text, strokes);
    return std::ranges::any_of(names, [&](const std::u16string& name) { return halves.has(name); });
}

std::vector<RECT> LLEFindOtherWords(const std::vector<std::u16string>& names, const PageText& text) {
    std::vector<std::u16string> parts;
    size_t shortest = std::u16string::npos;
    for (const std::u16string& name : names) {
        std::ranges::move(partsOf(name), std::back_inserter(parts));
        shortest = std::min(shortest, name.size());
    }
    const PageTree tree(text);
    std::vector<RECT> places, gaps;
    for (const PageWord& word : wordsOf(tree)) {
        const std::u16string read = LLEFoldForRedaction(word.key());
        const auto isLike = [&](const std::u16string& part) { return areAlike(read, part); };
        if (!isSurelyRead(word.letters) || std::ranges::any_of(parts, isLike))
            continue;
        const RECT place = placeOf(word.letters);
        if (!places.empty() && isTooNarrow(gapBetween(places.back(), place), shortest, word))
            gaps.push_back(gapBetween(places.back(), place));
        places.push_back(place);
    }
    places.insert(places.end(), gaps.begin(), gaps.end());
    return places;
}
