// "n.º 3", "la 2.ª planta": of these raised letters Spanish data know neither, which read them as figures or
// signs, and Portuguese data only one. Their shapes tell them.
#pragma once

#include "toolkit/kernel/reading/ink/Ink.h"
#include "toolkit/kernel/reading/words/Findings.h"

namespace reading {

// For a line as it was read, with its boxes in pixels of `ink`.
void findOrdinals(Line& line, const Pixels& ink);

} // namespace reading
