// The words of names that must go, compared with words that were read: a pen or the reader may have spoilt a
// few letters.
#pragma once

#include "toolkit/engine/tree/Words.h"

#include <string>
#include <vector>

namespace engine {

std::vector<std::u16string> partsOf(const std::u16string& name); // folded for redaction

// How many letters must be changed, added or left out to make one of the other.
size_t distanceBetween(std::u16string_view one, std::u16string_view other);
// Whether less than half of the letters differ.
bool areAlike(const std::u16string& one, const std::u16string& other);

// Also where a pen has hidden the other letters: "Sam" of "Samuel".
bool isPieceOf(const std::u16string& name, const std::u16string& read);

bool isDoubtful(const LLELetter& letter);
ptrdiff_t countDoubtful(Letters word);
bool isSurelyRead(Letters word); // but for a third of its letters

} // namespace engine
