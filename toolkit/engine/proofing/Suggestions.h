// Replacements for a doubtful word. A spelling checker expects typing errors; recognition errs differently,
// so the candidates are ranked by how alike they look on paper, and by how often the text nearby uses them.
#pragma once

#include "toolkit/engine/LLEProofing.h"
#include "toolkit/engine/proofing/PageWord.h"
#include "toolkit/engine/proofing/WordList.h"

#include <map>

namespace engine {

using WordCounts = std::map<std::u16string, int>; // words without their punctuation

// The words within about a page's length of the position, so that the cost is the same on any page.
WordCounts wordsAround(const PageTree& tree, int position);

// At most ten, the likeliest first, each with the word's punctuation. A word that the dictionaries know is
// probably right: it gets only very likely replacements, and usually none. `accepted` holds words that are in
// no dictionary, but right all the same.
std::vector<std::u16string> suggestionsFor(std::u16string_view word, int language, const WordList& words,
                                           const LLESortedStringArray& accepted, const WordCounts& nearby);

} // namespace engine
