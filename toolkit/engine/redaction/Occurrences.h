// Where a text stands on a page for somebody who reads it, for marking and redacting. Recognition changes
// what stands between letters: it divides words at the ends of lines, columns and boxes, mistakes
// apostrophes, hyphens and blanks for each other, and tears lines into boxes. A search in the letters alone
// would miss such a place.
#pragma once

#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/tree/PageTree.h"

#include <string_view>

namespace engine {

// For comparing letters. Of `findFlags` LLE_FIND_MATCHCASE and LLE_FIND_TOREDACT count.
std::u16string comparable(std::u16string_view text, DWORD findFlags);
// Equal for comparable letters and figures that recognition takes for each other in numbers.
char16_t asFigure(char16_t unit, DWORD findFlags);

LLEOccurrences occurrencesOf(const PageTree& tree, std::u16string_view text, DWORD findFlags);

} // namespace engine
