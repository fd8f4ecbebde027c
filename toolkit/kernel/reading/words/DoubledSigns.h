// Among figures and capitals, as in a code, the library sometimes gives both of the signs that it can't tell
// apart: "ZA49" for "Z49", "A8&" for "A8".
#pragma once

#include "toolkit/kernel/reading/ink/Ink.h"
#include "toolkit/kernel/reading/words/Findings.h"

namespace reading {

// Takes out the one that isn't printed. For a word as it was read, with its box in pixels of `ink`.
void eraseDoubledSign(Word& word, const Pixels& ink);

} // namespace reading
