// What words under and beside a pen have to do with the names that must go: "Samuel" and a scrawl is half of
// one, and "Monday" is none, even if a ring around it has spoilt a letter. Nor is what is too short for any.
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

// Also where a pen has hidden the other letters: "Sam" of "Samuel".
bool isPieceOf(const std::u16string& name, const std::u16string& read) {
    for (size_t i = 0; i + read.size() <= name.size(); ++i)
        if (areAlike(name.substr(i, read.size()), read))
            return true;
    return areAlike(name, read);
}

// Of words that are surely no part of a name, where a pen has left something between them.
class Gaps {
public:
    Gaps(const std::vector<std::u16string>& names, const Picture& picture, const std::vector<RECT>& letters)
        : picture(picture), letters(letters), ink(picture.blackWhite()->pixels()) {
        for (const std::u16string& name : names) {
            std::ranges::move(partsOf(name), std::back_inserter(parts));
            shortest = std::min(shortest, name.size());
        }
    }

    void addWordsOf(const PageText& text) {
        const PageTree tree(text);
        for (const PageWord& word : wordsOf(tree)) {
            if (word.language() != LANGUAGE_NONE) // else it is that of the page
                language = word.language();
            const RECT place = placeOf(word.letters);
            const auto isLevel = [&](const RECT& letter) { return isOnLine(letter, place); };
            if (std::ranges::any_of(letters, isLevel) && isSurelyOther(word))
                words.push_back({place, word.letters.size()});
        }
    }
    // Only running text tells. Beside a name that stands alone, the strokes of a pen may look like a word.
    bool haveRoomAt(const RECT& letter) const {
        constexpr size_t fewestWords = 5; // of both readings
        std::vector<RECT> line;
        size_t width = 0, count = 0;
        for (const auto& [place, size] : words)
            if (isOnLine(letter, place)) {
                line.push_back(picture.inPixels(place));
                width += size_t(widthOf(line.back()));
                count += size;
            }
        const RECT place = picture.inPixels(letter);
        const End left = endOfInk(place, line, -1), right = endOfInk(place, line, 1);
        return line.size() < fewestWords || (!left.isWord && !right.isWord) ||
               3 * size_t(right.x - left.x) * count >= 2 * shortest * width;
    }

private:
    struct End {
        int x;
        bool isWord;
    };

    static bool isOnLine(const RECT& letter, const RECT& word) {
        const int middle = (letter.top + letter.bottom) / 2;
        return word.top <= middle && middle < word.bottom;
    }

    bool isSurelyOther(const PageWord& word) const {
        const bool isShort = word.letters.size() == 2 && countDoubtful(word.letters) == 0; // "to"
        const std::u16string read = LLEFoldForRedaction(word.key());
        return (isShort || isSurelyRead(word.letters)) && dictionaries.isListed(word.key(), language) &&
               std::ranges::none_of(parts, [&](const std::u16string& part) { return isPieceOf(part, read); });
    }

    // To the left or the right: up to the next word or to blank paper.
    End endOfInk(const RECT& letter, const std::vector<RECT>& line, int step) const {
        int x = (letter.left + letter.right) / 2, end = x;
        const auto isInWord = [&](const RECT& word) { return word.left <= x && x < word.right; };
        for (; std::abs(x - end) <= heightOf(letter); x += step) {
            if (std::ranges::any_of(line, isInWord))
                return {x, true};
            if (ink.countInk({x, letter.top, x + 1, letter.bottom}) > 0)
                end = x;
        }
        return {end, false};
    }

    const Picture& picture;
    const std::vector<RECT>& letters;
    const Pixels ink;
    const WordList dictionaries{{}};
    std::vector<std::u16string> parts;
    size_t shortest = std::u16string::npos;
    int language = LANGUAGE_NONE;
    std::vector<std::pair<RECT, size_t>> words; // with their numbers of letters
};

class HalfNames {
public:
    HalfNames(const PageText& text, const std::vector<RECT>& strokes)
        : tree(text), words(wordsAndParts(tree)), strokes(strokes) {}

    bool has(const std::u16string& name) const {
        const std::vector<std::u16string> parts = partsOf(name);
        for (size_t i = 1; i < parts.size(); ++i)
            if (areJoined(parts[i - 1], parts[i]) || isHalf(parts[i - 1], parts[i], true) ||
                isHalf(parts[i], parts[i - 1], false))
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

    // A pen between two words makes them one, in which the other may be misread: "SamvellBrand".
    bool areJoined(const std::u16string& one, const std::u16string& next) const {
        if (one.size() < leastLetters || next.size() < leastLetters)
            return false;
        return std::ranges::any_of(words, [&](const PageWord& word) {
            const std::u16string read = LLEFoldForRedaction(word.key());
            const auto isMisread = [](const std::u16string& rest, const std::u16string& own) {
                return rest != own && areAlike(rest, own);
            };
            return countDoubtful(word.letters) > 0 &&
                   ((read.ends_with(next) && isMisread(read.substr(0, read.size() - next.size()), one)) ||
                    (read.starts_with(one) && isMisread(read.substr(one.size()), next)));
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

bool LLEHasNameUnderPen(const std::vector<std::u16string>& names, const PageText& text,
                        const Picture& picture) {
    const PageTree tree(text);
    std::vector<ReadWord> read;
    for (const PageWord& word : wordsOf(tree)) {
        if (!isSurelyRead(word.letters) || word.has(LETTER_REDACTED))
            continue;
        read.emplace_back();
        for (const LLELetter& letter : word.letters)
            if (letter.hasPlace()) {
                read.back().signs += letter.unit;
                read.back().places.push_back(letter.place);
            }
    }
    return !names.empty() && KernelHasNameUnderPen(picture, std::move(read), names);
}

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

void LLEDropLettersWithoutRoom(const std::vector<std::u16string>& names,
                               std::initializer_list<const PageText*> readings, const Picture& picture,
                               std::vector<RECT>& letters) {
    if (names.empty() || letters.empty())
        return;
    Gaps gaps(names, picture, letters);
    for (const PageText* text : readings)
        gaps.addWordsOf(*text);
    std::vector<RECT> kept;
    std::ranges::copy_if(letters, std::back_inserter(kept),
                         [&](const RECT& letter) { return gaps.haveRoomAt(letter); });
    letters = std::move(kept);
}
