// Finding tables of contents: lines whose dots lead to a number. Page analysis takes the dots for pictures
// and the numbers for a column of their own, so these tables are taken out before it.
#pragma once

#include "toolkit/kernel/reading/ink/Cutout.h"

namespace reading {

// Two that stand side by side are two areas.
std::vector<RECT> findContents(const Cutout& cutout);

} // namespace reading
