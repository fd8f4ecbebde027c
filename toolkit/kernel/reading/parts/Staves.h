// The staves of sheet music. Their notes would come back as hundreds of doubtful signs, each of which is read
// several times.
#pragma once

#include "toolkit/kernel/reading/ink/Cutout.h"
#include "toolkit/kernel/reading/ink/RuleLines.h"

namespace reading {

struct Staves {
    Staves(const Cutout& sheet, const RuleLines& drawn);

    std::vector<RECT> places; // with the notes above and below, as far as no text stands there
    Pixels ink;               // a mask of them with all that touches them; empty without any
};

} // namespace reading
