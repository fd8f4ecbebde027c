// A word where it stands on one state of a page. It holds as long as that state does.
#pragma once

#include "toolkit/engine/proofing/Spelling.h"
#include "toolkit/engine/tree/PageTree.h"

#include <optional>

namespace engine {

class WordList;

inline Letters lettersOf(Letters paragraph, LLERange word) {
    return paragraph.subspan(size_t(word.start), size_t(word.length()));
}
RECT placeOf(Letters word);                            // the bounds of its ink
RECT levelPlaceOf(const PageTree& tree, int position); // of a letter, as if its line ran horizontally

struct PageWord {
    LLERange range;
    Letters letters; // never empty

    std::u16string spelling() const { return spellingOf(letters); }
    // What equal words have in common: the spelling without punctuation, unless it is all punctuation.
    std::u16string key() const;
    int language() const { return LLEFormatOf(letters[letters.size() / 2].format).character.language; }
    bool has(DWORD flags) const; // any of its letters
    bool isUnknown(const WordList& words, int language) const;
};

// The word that begins at or holds the position, else the one that ends there.
std::optional<PageWord> wordAt(const PageTree& tree, int position, WordKind kind = WordKind::Recognised);
std::vector<PageWord> wordsOf(const ParagraphPlace& place);
std::vector<PageWord> wordsOf(const PageTree& tree);

} // namespace engine
