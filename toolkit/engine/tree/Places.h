// Text that is typed or pasted over other text takes over its places on the picture, and keeps them wherever
// it goes. So redaction finds the ink of a name that was corrected. It takes over their marks, too: a name
// that is marked for redaction stays so.
//
// A new word that equals or corrects a former one is that word. All others share what else was in their
// place, in turn. Within each word the letters do the same; one that was added belongs to those beside it.
//
// A mark goes to one word, or what is written on behind a marked word would be marked, too. Only a name is
// secret as a whole, however many words it now has: it goes on with each word that has a capital letter or a
// figure, and with small words such as "de la" between them, until the sentence or the line ends.
#pragma once

#include "toolkit/store/LLEText.h"

#include <span>

namespace engine {

// For letters that have no place of their own. A letter that stands for several lines gets none: one
// rectangle would cover others.
void takeOverPlaces(std::span<LLELetter> letters, std::span<const LLELetter> replaced);

// What is typed within marked text is marked, too: the marks that all of these letters have.
DWORD marksAround(const LLELetter& before, std::span<const LLELetter> replaced, const LLELetter& after);

// Letters that are added to a word marked for redaction are as secret as the rest of it.
void markWithWord(std::span<LLELetter> letters, const LLELetter& before, const LLELetter& after);

} // namespace engine
