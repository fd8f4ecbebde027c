// Names of which a pen hides a part: "Samuel" and a scrawl is half of one.
#include "platform/core/Unicode.h"
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/engine/proofing/PageWord.h"
#include "toolkit/engine/proofing/WordList.h"
#include "toolkit/engine/redaction/NameWords.h"

#include <algorithm>

using namespace store;

namespace engine {
namespace {

// A pair of name parts is only tried when the shorter one has this many letters, and fewer
// doubtful letters than this tell nothing.
constexpr size_t leastLetters = 3;

struct SeenWord : PageWord {
    std::u16string folded = LLEFoldForRedaction(key()); // once, since long lists ask often
};

// Also the parts of "Samuel/Brand".
std::vector<SeenWord> wordsAndParts(const PageTree& tree) {
    std::vector<SeenWord> words;
    for (const PageWord& word : wordsOf(tree))
        words.push_back({word});
    // The same word may get in twice, which does no harm: the lookups only ask whether some word
    // fits. The ranges count from the paragraph's start, so place.start is added.
    for (const ParagraphPlace& place : tree.paragraphs())
        for (const LLERange range : wordsOf(place.paragraph->letters, WordKind::User))
            words.push_back({{{place.start + range.start, place.start + range.end},
                              lettersOf(place.paragraph->letters, range)}});
    return words;
}

class HalfNames {
public:
    // The strokes are kept by reference and must outlive this object. Names are folded here
    // because they are compared with folded words.
    HalfNames(const PageText& text, const std::vector<std::u16string>& names,
              const std::vector<RECT>& strokes)
        : tree(text), words(wordsAndParts(tree)), strokes(strokes) {
        for (const std::u16string& name : names)
            listed.push_back(LLEFoldForRedaction(name));
    }

    // Only neighbouring parts make a pair: in "Anna Lee Brand", Anna with Lee and Lee with Brand.
    // Either part of a pair may be the one still seen. After the pairs, each part is tried alone,
    // as a word cut in two.
    bool has(const std::u16string& name) const {
        const std::vector<std::u16string> parts = partsOf(name);
        for (size_t i = 1; i < parts.size(); ++i) {
            const std::u16string &first = parts[i - 1], &next = parts[i];
            if (std::min(first.size(), next.size()) >= leastLetters &&
                (areJoined(first, next) || isHalf({first, next, true}) || isHalf({next, first, false})))
                return true;
        }
        return std::ranges::any_of(parts, [&](const std::u16string& part) { return isHalfHidden(part); });
    }

private:
    struct Half {
        std::u16string seen, other;
        bool isBehind; // the other
        bool isEndOfWord = false;

        // The hidden width is estimated from the average letter: "Samuel" at 120 twips with 5
        // letters missing gives 120 * 5 / 6 = 100. As the divisor, the seen part must not be
        // empty.
        RECT placeOfOther(const RECT& place) const { // beside what is seen there
            const int width = widthOf(place) * int(other.size()) / int(seen.size());
            return {isBehind ? place.right : place.left - width, place.top,
                    isBehind ? place.right + width : place.left, place.bottom};
        }
    };

    // "meister" of "Hoffmeister".
    bool isHalfHidden(const std::u16string& part) const {
        // Together these rule out parts of fewer than six letters. Of "hoffmeister", the split at
        // 4 leaves the end "meister", which is long enough to be looked for.
        constexpr size_t fewestSeen = 4, fewestHidden = 2;
        for (size_t at = fewestHidden; at + fewestHidden <= part.size(); ++at) {
            const std::u16string begin = part.substr(0, at), end = part.substr(at);
            if ((begin.size() >= fewestSeen && isHalf({begin, end, true})) ||
                (end.size() >= fewestSeen && isHalf({end, begin, false, true})))
                return true;
        }
        return false;
    }

    bool isHalf(const Half& half) const {
        if (!platform::isLetter(half.other.front()))
            return false;
        return std::ranges::any_of(words, [&](const SeenWord& word) {
            // A beginning must be read with a capital and the end of a word without one, so
            // "Meister" by itself is no end of "Hoffmeister".
            if (word.folded != half.seen || platform::isCapital(word.key().front()) == half.isEndOfWord)
                return false;
            const RECT place = placeOf(word.letters), beside = half.placeOfOther(place);
            // A misread word beside it is enough. A stroke alone is not: the seen word must also
            // be listed or mostly free of pen, and no other word may account for the place.
            return hasMisread(beside, half.other) ||
                   (isPenned(beside) && (isListed(half.seen) || !isWritten(place)) &&
                    !hasOtherWord(beside, half));
        });
    }

    // A pen between two words makes them one, in which the other may be misread ("SamvellBrand") or no word
    // at all.
    bool areJoined(const std::u16string& one, const std::u16string& next) const {
        return std::ranges::any_of(words, [&](const SeenWord& word) {
            const std::u16string& read = word.folded;
            // Folding may change the length, and then an index into the folded word no longer
            // points to the same letter, so such words are not judged here. More than half must be
            // doubtful: 3 of 5, but not 2.
            const auto isUnsure = [&](size_t first, size_t count) {
                return read.size() == word.letters.size() && count >= leastLetters &&
                       2 * countDoubtful(word.letters.subspan(first, count)) > ptrdiff_t(count);
            };
            // With "brand" at the end of "samvellbrand", the rest is "samvell", which is compared
            // with "samuel". A rest that equals the name's part was read well and is not spoilt.
            const auto isSpoilt = [&](size_t first, size_t count, const std::u16string& own) {
                const std::u16string rest = read.substr(first, count);
                return rest != own && (areAlike(rest, own) || isUnsure(first, count));
            };
            if (countDoubtful(word.letters) == 0)
                return false;
            return (read.ends_with(next) && isSpoilt(0, read.size() - next.size(), one)) ||
                   (read.starts_with(one) && isSpoilt(one.size(), read.size() - one.size(), next));
        });
    }

    // One that must go by itself is black now, whoever wrote it, and the other is still there.
    bool isListed(const std::u16string& folded) const {
        return std::ranges::find(listed, folded) != listed.end();
    }

    // Also where reading has taken a stroke for a part of a letter.
    bool isPenned(const RECT& place) const {
        const auto touches = [&](const RECT& pen) { return platform::overlap(pen, place); };
        return std::ranges::any_of(strokes, touches) || std::ranges::any_of(words, [&](const SeenWord& word) {
                   return std::ranges::any_of(word.letters, [&](const LLELetter& letter) {
                       return heightOf(letter.place) > 2 * heightOf(place) && touches(letter.place);
                   });
               });
    }

    // Whether a pen, rather than touching what was read, may have written it.
    bool isWritten(const RECT& place) const {
        // Takes about twenty samples, each one twip wide. The step is at least 1, or a narrow word
        // would loop forever. Of 20 columns, 11 must be touched.
        int columns = 0, penned = 0;
        for (int x = place.left; x < place.right; x += std::max(1, widthOf(place) / 20), ++columns)
            penned += isPenned({x, place.top, x + 1, place.bottom});
        return 2 * penned > columns;
    }

    // The narrower width counts, so that a short word in a wide place is still found: 25 shared
    // twips are enough for a word of 40 in a place of 100.
    static bool standsAt(const SeenWord& word, const RECT& place) {
        RECT both;
        const RECT other = placeOf(word.letters);
        return IntersectRect(&both, &other, &place) && 2 * heightOf(both) > heightOf(place) &&
               2 * widthOf(both) > std::min(widthOf(other), widthOf(place));
    }

    // "Samuel Br@nd".
    bool hasMisread(const RECT& place, const std::u16string& own) const {
        return std::ranges::any_of(words, [&](const SeenWord& word) {
            return standsAt(word, place) &&
                   (countDoubtful(word.letters) > 0 || isPenned(placeOf(word.letters))) &&
                   word.folded != own && areAlike(word.folded, own);
        });
    }

    // The name's own, or the next one that makes sense. After a gap it may be the end of the name: "Nora
    // life" of "Nora Radcliffe".
    bool hasOtherWord(const RECT& place, const Half& half) const {
        return std::ranges::any_of(words, [&](const SeenWord& word) {
            const RECT own = placeOf(word.letters);
            // Measured from the edge of the seen word. At a height of 200 a dictionary word counts
            // up to a gap of 299, while the name's own other half counts at any gap.
            const int gap = half.isBehind ? own.left - place.left : place.right - own.right;
            return standsAt(word, place) && (word.folded == half.other ||
                                             (2 * gap < 3 * heightOf(place) && isSurelyRead(word.letters) &&
                                              dictionaries.isListed(word.key(), word.language())));
        });
    }

    // Must stay declared before the words, which are initialised from it.
    const PageTree tree;
    const std::vector<SeenWord> words;
    const std::vector<RECT>& strokes;
    std::vector<std::u16string> listed; // folded
    const WordList dictionaries{{}};
};

} // namespace
} // namespace engine

using namespace engine;

// The page's words are gathered once for all names, and the same names serve as the list of those
// that go by themselves.
bool LLEHasHalfOfAName(const std::vector<std::u16string>& names, const PageText& text,
                       const std::vector<RECT>& strokes) {
    if (names.empty() || strokes.empty())
        return false;
    const HalfNames halves(text, names, strokes);
    return std::ranges::any_of(names, [&](const std::u16string& name) { return halves.has(name); });
}
