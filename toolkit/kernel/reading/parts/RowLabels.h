// The dates and headwords at the left of a curriculum vitae, a programme or a data sheet, each beside a text
// that may go on below. Page analysis makes a column of them and another of the texts. So they are taken out
// before it and put before their texts, like list marks.
#pragma once

#include "toolkit/kernel/reading/parts/ListMarks.h"

namespace reading {

std::vector<ListMark> findRowLabels(const Cutout& sheet);

} // namespace reading
