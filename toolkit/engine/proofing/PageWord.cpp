#include "toolkit/engine/proofing/PageWord.h"

#include <algorithm>

namespace engine {

namespace {

PageWord placed(const ParagraphPlace& place, LLERange word) {
    return {{place.start + word.start, place.start + word.end}, lettersOf(place.paragraph->letters, word)};
}

} // namespace

std::u16string PageWord::key() const {
    const WordParts parts(spelling());
    return parts.core.empty() ? parts.before : parts.core;
}

bool PageWord::has(DWORD flags) const {
    return std::ranges::any_of(letters, [&](const LLELetter& letter) { return letter.flags & flags; });
}

std::optional<PageWord> wordAt(const PageTree& tree, int position, WordKind kind) {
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
