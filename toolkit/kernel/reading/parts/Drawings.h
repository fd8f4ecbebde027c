// Charts and drawings. Page analysis finds their lines, areas and labels one by one and makes stray letters
// of them.
#pragma once

#include "toolkit/kernel/reading/ink/Cutout.h"
#include "toolkit/kernel/reading/ink/RuleLines.h"
#include "toolkit/kernel/reading/words/Findings.h"

namespace reading {

// Each drawing becomes one picture, with the labels in it and the numbers beside it. A mere frame round a
// zone doesn't: the picture would hide what is read there.
void makeDrawingsPictures(std::vector<Element>& elements, const Cutout& level, const RuleLines& lines,
                          const std::vector<RECT>& zones);

} // namespace reading
