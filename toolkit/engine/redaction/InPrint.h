// Words that differ as letters but not on paper: in faces without serifs a capital I, a small l and a bar are
// the same stroke, and recognition takes either for the other: "lvor", "Mcllroy", "PHlLIP", "AIbert".
#pragma once

#include "toolkit/engine/LLERecords.h"

#include <string_view>

namespace engine {

bool isStroke(char16_t unit); // also a small i, which is one as a capital

// Whether the word that was read may be the wanted one, as it is given or in other usual capitals. Of
// `findFlags` LLE_FIND_MATCHCASE counts. A small i is never an l.
bool isSameInPrint(std::u16string_view read, std::u16string_view wanted, DWORD findFlags);

// Whether it has enough other letters to be told from any word: "AI" isn't always "Al".
bool isDistinctInPrint(std::u16string_view wanted);

} // namespace engine
