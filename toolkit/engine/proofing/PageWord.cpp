/*
 * Finds the words of a page and answers questions about their spelling and place. The search
 * itself runs within one paragraph and counts from its start; the results are shifted to positions
 * on the page. The letters are views into the paragraph, not copies.
 */
#include "toolkit/engine/proofing/PageWord.h"

#include "toolkit/engine/LLEUtils.h"
#include "toolkit/engine/proofing/WordList.h"

#include <algorithm>

namespace engine {

namespace {

// In a paragraph that starts at 120, the word at 5 to 9 gets the page range 125 to 129, while its
// letters are still taken from 5 to 9.
PageWord placed(const ParagraphPlace& place, LLERange word) {
    return {{place.start + word.start, place.start + word.end}, lettersOf(place.paragraph->letters, word)};
}

} // namespace

RECT placeOf(Letters word) {
    RECT place{};
    // UnionRect passes over empty rectangles, so letters without a place don't stretch the bounds
    // to the origin.
    for (const LLELetter& letter : word)
        UnionRect(&place, &place, &letter.place);
    return place;
}

RECT levelPlaceOf(const PageTree& tree, int position) {
    RECT place = tree.letterAt(position).place;
    LLEUtils::ORIGINALtoHORIZONTAL(tree.paragraphAt(position).box->direction, place);
    return place;
}

std::u16string PageWord::key() const {
    const WordParts parts(spelling());
    return parts.core.empty() ? parts.before : parts.core;
}

bool PageWord::has(DWORD flags) const {
    return std::ranges::any_of(letters, [&](const LLELetter& letter) { return letter.flags & flags; });
}

// A word with an unreadable or redacted letter can't be looked up.
bool PageWord::isUnknown(const WordList& words, int language) const {
    const std::u16string text = spelling();
    // False means only that nothing speaks against the word, not that a dictionary has it.
    if (has(LETTER_REDACTED) || text.find(LLE_REJECTED) != text.npos || words.accepts(text, language))
        return false;
    // The hyphen at the end of a line may be the word's own, as in "well-known".
    const auto hyphen = std::ranges::find_if(letters, isSoftHyphen);
    // "wellknown" was refused above, so the halves before and after the first soft hyphen are
    // tried as "well-known".
    return hyphen == letters.end() ||
           !words.accepts(spellingOf({letters.begin(), hyphen}) + u'-' + spellingOf({hyphen, letters.end()}),
                          language);
}

std::optional<PageWord> wordAt(const PageTree& tree, int position, WordKind kind) {
    // The position after the last letter is allowed, since a word may end there.
    if (position < 0 || position > tree.length() || tree.paragraphs().empty())
        return std::nullopt;
    const ParagraphPlace& place = tree.paragraphAt(position);
    const LLERange word = wordAt(place.paragraph->letters, position - place.start, kind);
    return word.start < 0 ? std::nullopt : std::optional(placed(place, word));
}

std::vector<PageWord> wordsOf(const ParagraphPlace& place) {
    std::vector<PageWord> words;
    for (const LLERange word : wordsOf(place.paragraph->letters, WordKind::Recognised))
        words.push_back(placed(place, word));
    return words;
}

std::vector<PageWord> wordsOf(const PageTree& tree) {
    std::vector<PageWord> words;
    for (const ParagraphPlace& place : tree.paragraphs())
        std::ranges::copy(wordsOf(place), std::back_inserter(words));
    return words;
}

} // namespace engine
