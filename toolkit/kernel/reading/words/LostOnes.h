// The library takes two ones for one, and a 1 beside another figure for a part of it: "1:24" for "11:24", "2"
// for "12". In many faces they touch.
#pragma once

#include "toolkit/kernel/reading/ink/Ink.h"
#include "toolkit/kernel/reading/words/Findings.h"

namespace reading {

// For a word whose letters are bounded, in pixels of `ink`.
void addLostOnes(Word& word, const Pixels& ink);

} // namespace reading
