// The library reads a row in one go, wide gaps and all, which spoils the short entries of a list: "a eee)"
// for "15 | E1". Those that it is unsure of are read again, each by itself and, where that doesn't
// settle it, beside the next one without the gap between them.
#pragma once

#include "toolkit/kernel/reading/cutouts/OpticalReader.h"

namespace reading {

void readEntriesAgain(Line& line, const Cutout& cutout, OpticalReader& reader);

} // namespace reading
