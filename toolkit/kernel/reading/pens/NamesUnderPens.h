// A given name that a pen has run through, so that perhaps no single letter of it is clear. All its letters
// are looked for together, at the distances of print.
#pragma once

#include "toolkit/kernel/UnreadLetters.h"
#include "toolkit/kernel/reading/pens/Pens.h"

namespace reading {

// Whether one of the names still stands there. The words, from which the letters' shapes are learned, have
// places in pixels. Long lists take seconds, so it asks whether to go on.
bool hasNameUnderPen(const Cutout& unredacted, const Pens& pens, const std::vector<ReadWord>& words,
                     const std::vector<std::u16string>& names, const std::function<bool()>& goesOn);

} // namespace reading
