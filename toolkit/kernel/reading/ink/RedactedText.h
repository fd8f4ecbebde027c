// Whether words were taken out of the text on a page, and where black bars stand for them.
#pragma once

#include "toolkit/kernel/reading/ink/Cutout.h"

namespace reading {

// These bars spoil reading: the library takes them, and the letters beside them, for other letters. Returns a
// mask, without ink where neither words nor cells of a table were blacked out, whatever else is black there.
// What has light print on it is no bar, and the lines of a table go on through them and around them.
Pixels barsInText(const Cutout& sheet);

} // namespace reading
