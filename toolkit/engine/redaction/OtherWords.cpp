// Words that are surely no part of a name that must go: "Monday", even if a ring around it has spoilt a
// letter. Nor is what stands between such words and is too short for any of the names.
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/engine/proofing/PageWord.h"
#include "toolkit/engine/proofing/WordList.h"
#include "toolkit/engine/redaction/NameWords.h"

#include <algorithm>

using namespace store;

namespace engine {
namespace {

struct Names {
    explicit Names(const std::vector<std::u16string>& names) {
        for (const std::u16string& name : names) {
            whole.emplace_back();
            for (std::u16string& part : partsOf(name)) {
                whole.back() += part;
                parts.push_back(std::move(part));
            }
            shortest = std::min(shortest, name.size());
        }
    }

    std::vector<std::u16string> parts, whole; // the latter as one word, which a pen may have made of it
    size_t shortest = std::u16string::npos;
};

struct Print {
    size_t letters, width; // of words together
};

// For so many letters of that print, even if they are slim.
bool hasRoom(size_t width, size_t letters, const Print& print) {
    return 3 * width * print.letters >= 2 * letters * print.width;
}

// Empty unless they stand on one line.
RECT gapBetween(const RECT& word, const RECT& next) {
    if (next.left <= word.right || !isOnLineOf(next, word))
        return {};
    return {word.right, std::min(word.top, next.top), next.left, std::max(word.bottom, next.bottom)};
}

struct OtherWord {
    RECT place;
    size_t letters;
};

// Those in dictionaries, on the lines of these letters.
std::vector<OtherWord> otherWordsBeside(const std::vector<RECT>& letters, const Names& names,
                                        std::initializer_list<const PageText*> readings) {
    const WordList dictionaries({});
    int language = LANGUAGE_NONE;
    const auto isOther = [&](const PageWord& word) {
        const bool isShort = word.letters.size() == 2 && countDoubtful(word.letters) == 0; // "to"
        const std::u16string read = LLEFoldForRedaction(word.key());
        const auto hasPiece = [&](const std::u16string& part) { return isPieceOf(part, read); };
        return (isShort || isSurelyRead(word.letters)) && dictionaries.isListed(word.key(), language) &&
               std::ranges::none_of(names.parts, hasPiece);
    };
    std::vector<OtherWord> words;
    for (const PageText* text : readings) {
        const PageTree tree(*text);
        for (const PageWord& word : wordsOf(tree)) {
            if (word.language() != LANGUAGE_NONE) // else it is that of the page
                language = word.language();
            const RECT place = placeOf(word.letters);
            const auto isBeside = [&](const RECT& letter) { return isOnLineOf(letter, place); };
            if (std::ranges::any_of(letters, isBeside) && isOther(word))
                words.push_back({place, word.letters.size()});
        }
    }
    return words;
}

// Between words, where a pen has left something.
class Gaps {
public:
    Gaps(const Picture& picture, std::vector<OtherWord> words)
        : picture(picture), ink(picture.blackWhite()->pixels()), words(std::move(words)) {}

    // Only running text tells. Beside a name that stands alone, the strokes of a pen may look like a word.
    bool haveRoomAt(const RECT& letter, size_t letters) const {
        constexpr size_t fewestWords = 5; // of both readings
        std::vector<RECT> line;
        Print print{};
        for (const OtherWord& word : words)
            if (isOnLineOf(letter, word.place)) {
                line.push_back(picture.inPixels(word.place));
                print.letters += word.letters;
                print.width += size_t(widthOf(line.back()));
            }
        const RECT place = picture.inPixels(letter);
        const End left = endOfInk(place, line, -1), right = endOfInk(place, line, 1);
        return line.size() < fewestWords || (!left.isWord && !right.isWord) ||
               hasRoom(size_t(right.x - left.x), letters, print);
    }

private:
    struct End {
        int x;
        bool isWord;
    };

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
    const Pixels ink;
    const std::vector<OtherWord> words;
};

} // namespace
} // namespace engine

using namespace engine;

std::vector<RECT> LLEFindOtherWords(const std::vector<std::u16string>& names, const PageText& text) {
    const Names hidden(names);
    const PageTree tree(text);
    std::vector<RECT> places, gaps;
    for (const PageWord& word : wordsOf(tree)) {
        const std::u16string read = LLEFoldForRedaction(word.key());
        const auto isLike = [&](const std::u16string& part) { return areAlike(read, part); };
        if (!isSurelyRead(word.letters) || std::ranges::any_of(hidden.parts, isLike) ||
            std::ranges::any_of(hidden.whole, isLike))
            continue;
        const RECT place = placeOf(word.letters),
                   gap = places.empty() ? RECT{} : gapBetween(places.back(), place);
        const Print print{word.letters.size(), size_t(widthOf(place))};
        if (!IsRectEmpty(&gap) && !hasRoom(size_t(widthOf(gap)), hidden.shortest, print))
            gaps.push_back(gap);
        places.push_back(place);
    }
    places.insert(places.end(), gaps.begin(), gaps.end());
    return places;
}

void LLEDropOtherLetters(const std::vector<std::u16string>& names, const PageText& text,
                         std::vector<RECT>& letters) {
    const Names hidden(names);
    const PageTree tree(text);
    const auto isOther = [&](const PageWord& word) {
        const std::u16string read = LLEFoldForRedaction(word.key());
        const auto isLike = [&](const std::u16string& part) {
            return areAlike(read, part) || part.find(read) != part.npos;
        };
        return std::ssize(word.letters) >= 3 * countDoubtful(word.letters) &&
               std::ranges::none_of(hidden.parts, isLike) && std::ranges::none_of(hidden.whole, isLike);
    };
    for (const PageWord& word : wordsOf(tree))
        if (isOther(word))
            for (const LLELetter& own : word.letters)
                std::erase_if(letters, [&](const RECT& letter) {
                    const int64_t shared = platform::areaOf(platform::common(letter, own.place));
                    return 2 * shared > std::max(platform::areaOf(letter), platform::areaOf(own.place));
                });
}

void LLEDropLettersWithoutRoom(const std::vector<std::u16string>& names,
                               std::initializer_list<const PageText*> readings, const Picture& picture,
                               std::vector<RECT>& letters) {
    if (names.empty() || letters.empty())
        return;
    const Names hidden(names);
    const Gaps gaps(picture, otherWordsBeside(letters, hidden, readings));
    std::erase_if(letters, [&](const RECT& letter) { return !gaps.haveRoomAt(letter, hidden.shortest); });
}
