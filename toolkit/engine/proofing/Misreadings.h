// What one correction teaches about the other words of the page.
#pragma once

#include "toolkit/engine/proofing/PageWord.h"

#include <functional>

namespace store {
class Picture;
}

namespace engine {

// The letters of a word that was misread like the corrected one; nothing for one that stays as it is.
using Lesson = std::function<std::optional<std::vector<LLELetter>>(const PageWord& word)>;

// Both are empty when there is nothing to learn. `meant` is the corrected word without punctuation.

// Every unknown word is changed that becomes a known one.
Lesson lessonOfSpelling(const PageWord& corrected, std::u16string_view meant, const WordList& words);
// The scan decides, since most words that no dictionary has are names: letters are replaced only where they
// were in doubt, were read as the same wrong text and look like it. The word stays in doubt, so that the
// proofreader gets to see it.
Lesson lessonOfInk(const PageWord& corrected, std::u16string_view meant, const store::Picture& picture,
                   const WordList& words);

} // namespace engine
