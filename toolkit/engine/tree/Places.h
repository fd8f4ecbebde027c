// Text that is typed or pasted over other text takes over its places on the picture, and keeps them wherever
// it goes. So redaction finds the ink of a name that was corrected. It takes over their marks, too: a name
// that is marked for redaction stays so.
//
// Each new word stands for the former one that it equals or corrects, else for its part of what was in its
// place; and so does each letter within them. A letter that was added belongs to those beside it.
//
// Marks go on word by word: a word that none of the former ones has become has the mark of the one whose turn
// it was. After as many words as there were, what follows is new text without a mark, but for further words
// of a name or number: those that begin with a capital letter or a figure right behind a marked one.
#pragma once

#include "toolkit/store/LLEText.h"

#include <span>

namespace engine {

// For letters that have no place of their own. Equal words are matched first, so that a word added or left
// out doesn't shift the rest. A letter that stands for several lines gets none: one rectangle would cover
// others.
void takeOverPlaces(std::span<LLELetter> letters, std::span<const LLELetter> replaced);

// Letters that are added to a word marked for redaction are as secret as the rest of it.
void markWithWord(std::span<LLELetter> letters, const LLELetter& before, const LLELetter& after);

} // namespace engine
