// "2 l" is read as "21", or as "2 I": the library takes the l of a litre for a figure and overlooks the
// blank. What it can't be, its shape and its distance from the amount tell in every face but a typewriter's.
#pragma once

#include "toolkit/kernel/reading/ink/Ink.h"
#include "toolkit/kernel/reading/words/Findings.h"

namespace reading {

// For a line whose letters are bounded, in pixels of `ink`.
void findLitres(Line& line, const Pixels& ink);

} // namespace reading
