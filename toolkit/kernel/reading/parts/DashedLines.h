// Lines to write on that are printed as a row of strokes: underscores that don't touch, and dashed lines. The
// recognition library takes out solid lines, but makes words of such a row, or tears the text beside it.
#pragma once

#include "toolkit/kernel/reading/ink/Cutout.h"

namespace reading {

// As if they were solid.
Cutout withSolidLines(const Cutout& cutout);

} // namespace reading
