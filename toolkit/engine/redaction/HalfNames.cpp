// Names of which a signature has hidden one word from the reader: "Samuel" and a scrawl.
#include "platform/core/Unicode.h"
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/engine/proofing/PageWord.h"
#include "toolkit/engine/proofing/WordList.h"

#include <algorithm>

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

class HalfNames {
public:
    HalfNames(const PageText& text, const std::vector<RECT>& strokes)
        : tree(text), words(wordsOf(tree)), strokes(strokes) {}

    bool has(const std::u16string& name) const {
        const std::vector<std::u16string> parts = partsOf(name);
        for (size_t i = 1; i < parts.size(); ++i)
            if (isHalf(parts[i - 1], parts[i], true) || isHalf(parts[i], parts[i - 1], false))
                return true;
        return false;
    }

private:
    static std::vector<std::u16string> partsOf(const std::u16string& name) {
        std::vector<std::u16string> parts(1);
        for (const char16_t unit : LLEFoldForRedaction(name))
            if (isSpace(unit))
                parts.emplace_back();
            else
                parts.back() += unit;
        return parts;
    }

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
            return isPenned(beside) && !isPenned(place) && !hasOtherWord(beside, other);
        });
    }

    // The pen may also have written what was read.
    bool isPenned(const RECT& place) const {
        return std::ranges::any_of(strokes, [&](const RECT& pen) { return platform::overlap(pen, place); });
    }

    // One that makes sense there, or the name's own.
    bool hasOtherWord(const RECT& place, const std::u16string& own) const {
        return std::ranges::any_of(words, [&](const PageWord& word) {
            RECT both;
            const RECT other = placeOf(word.letters);
            return IntersectRect(&both, &other, &place) && 2 * heightOf(both) > heightOf(place) &&
                   2 * widthOf(both) > std::min(widthOf(other), widthOf(place)) &&
                   (isSame(word, own) || dictionaries.isListed(word.key(), word.language()));
        });
    }

    const PageTree tree;
    const std::vector<PageWord> words;
    const std::vector<RECT>& strokes;
    const WordList dictionaries{{}};
};

} // namespace
} // namespace engine

bool LLEHasHalfOfAName(const std::vector<std::u16string>& names, const PageText& text,
                       const std::vector<RECT>& strokes) {
    if (names.empty() || strokes.empty())
        return false;
    const engine::HalfNames halves(text, strokes);
    return std::ranges::any_of(names, [&](const std::u16string& name) { return halves.has(name); });
}
