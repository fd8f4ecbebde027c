// Comparing what a picture shows after redaction with the text that is left.
#include "platform/core/Unicode.h"
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/redaction/InkFinder.h"
#include "toolkit/engine/tree/Words.h"

#include <algorithm>
#include <map>
#include <set>

using namespace store;

namespace engine {
namespace {

constexpr size_t leastLetters = 3; // shorter words stand on a page by chance, or are misread

struct Word {
    std::u16string key; // equal for words that are the same to a reader
    LLERange range;
    RECT place{};
};
using WordList = std::vector<Word>; // in reading order

bool isRedacted(const LLELetter& letter) { return letter.flags & LETTER_REDACTED; }

std::u16string keyOf(const PageTree& tree, LLERange range) {
    std::u16string text = tree.string(range);
    std::erase(text, char16_t(LLE_SOFT_HYPHEN));
    return LLEFoldForRedaction(text);
}

WordList wordsOf(const PageTree& tree) {
    WordList words;
    for (const ParagraphPlace& place : tree.paragraphs()) {
        const Letters letters = place.paragraph->letters;
        for (const LLERange range : wordsOf(letters, WordKind::User)) {
            const Letters own = letters.subspan(size_t(range.start), size_t(range.length()));
            if (!isWordLetter(own.front().unit) || std::ranges::any_of(own, isRedacted))
                continue;
            const LLERange onPage{place.start + range.start, place.start + range.end};
            Word word{keyOf(tree, onPage), onPage};
            for (const LLELetter& letter : own)
                UnionRect(&word.place, &word.place, &letter.place);
            words.push_back(std::move(word));
        }
    }
    return words;
}

// What was redacted in one go, within one paragraph.
std::vector<LLERange> redactedPassages(const PageTree& before, const PageTree& after) {
    std::vector<LLERange> passages;
    for (const ParagraphPlace& place : before.paragraphs())
        for (int position = place.start; position < std::min(place.end(), after.length()); ++position) {
            if (!isRedacted(after.letterAt(position)) || isRedacted(before.letterAt(position)))
                continue;
            if (passages.empty() || passages.back().end != position || position == place.start)
                passages.push_back({position, position});
            passages.back().end = position + 1;
        }
    return passages;
}

// A redacted word, and what must stand beside it to be that one. "The" is everywhere, but "the" beside
// "Marlowes" is what was marked.
struct Secret {
    bool alone = false;
    std::set<std::u16string> companions;

    bool isAt(const WordList& words, size_t index) const {
        return alone || (index > 0 && companions.contains(words[index - 1].key)) ||
               (index + 1 < words.size() && companions.contains(words[index + 1].key));
    }
};

std::map<std::u16string, Secret> secretsOf(const PageTree& before, const PageTree& after) {
    std::map<std::u16string, Secret> secrets;
    const WordList words = wordsOf(before);
    for (const LLERange passage : redactedPassages(before, after)) {
        WordList own;
        std::ranges::copy_if(words, std::back_inserter(own), [&](const Word& word) {
            return word.range.start < passage.end && passage.start < word.range.end;
        });
        for (const Word& word : own) {
            if (word.key.size() < leastLetters)
                continue;
            const char16_t first = before.letterAt(word.range.start).unit;
            const bool isSmall = platform::isLetter(first) && !platform::isCapital(first);
            Secret& secret = secrets[word.key];
            secret.alone |= !isSmall || own.size() == 1;
            for (const Word& other : own)
                if (other.key != word.key)
                    secret.companions.insert(other.key);
        }
    }
    return secrets;
}

bool isSamePlace(const RECT& one, const RECT& other) {
    RECT both;
    return IntersectRect(&both, &one, &other) != FALSE;
}

} // namespace
} // namespace engine

using namespace engine;

std::vector<std::u16string> LLERedactedTexts(const PageText& before, const PageText& after) {
    const PageTree tree(before);
    std::set<std::u16string> texts;
    for (const LLERange passage : redactedPassages(tree, PageTree(after)))
        if (passage.length() >= int(leastLetters))
            texts.insert(tree.string(passage));
    return {texts.begin(), texts.end()};
}

LLEMissedText LLEFindMissedText(const PageText& before, const PageText& after, const PageText& shown,
                                const Picture& picture) {
    const PageTree left(after), seen(shown);
    const WordList wordsLeft = wordsOf(left), wordsSeen = wordsOf(seen);
    LLEMissedText missed;
    std::vector<LLERange> ranges;
    for (const auto& each : secretsOf(PageTree(before), left)) {
        const auto isIt = [&](const Word& word) { return word.key == each.first; };
        std::vector<size_t> found, unexpected;
        for (size_t i = 0; i < wordsSeen.size(); ++i) {
            if (!isIt(wordsSeen[i]))
                continue;
            found.push_back(i);
            if (std::ranges::none_of(wordsLeft, [&](const Word& word) {
                    return isIt(word) && isSamePlace(word.place, wordsSeen[i].place);
                }))
                unexpected.push_back(i);
        }
        const size_t expected = size_t(std::ranges::count_if(wordsLeft, isIt));
        if (found.size() <= expected)
            continue;
        // Which one it is, the places tell. Letters that were typed have none; then all of them go.
        if (unexpected.size() == found.size() - expected)
            found = unexpected;
        std::erase_if(found, [&](size_t i) { return !each.second.isAt(wordsSeen, i); });
        if (!found.empty())
            missed.words.push_back(seen.string(wordsSeen[found.front()].range));
        for (const size_t i : found)
            ranges.push_back(wordsSeen[i].range);
    }
    if (!ranges.empty())
        missed.places = inkOf(seen, ranges, picture);
    return missed;
}

LLEMissedText LLEFindMissedTexts(const std::vector<std::u16string>& texts, DWORD findFlags,
                                 const PageText& shown, const Picture& picture) {
    const PageTree seen(shown);
    LLEMissedText missed;
    std::vector<LLERange> ranges;
    for (const std::u16string& text : texts)
        for (const LLERange range : LLEFindOccurrences(shown, text.c_str(), findFlags).ranges) {
            missed.words.push_back(seen.string(range));
            ranges.push_back(range);
        }
    if (!ranges.empty())
        missed.places = inkOf(seen, ranges, picture);
    return missed;
}
