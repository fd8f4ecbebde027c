// Charts and drawings. Page analysis finds their lines, areas and labels one by one and makes stray letters
// of them.
#pragma once

#include "toolkit/kernel/reading/ink/Cutout.h"
#include "toolkit/kernel/reading/ink/RuleLines.h"
#include "toolkit/kernel/reading/words/Findings.h"

namespace reading {

// Each drawing becomes one picture, with the labels in it and the numbers beside it.
void makeDrawingsPictures(std::vector<Element>& elements, const Cutout& level, const RuleLines& lines);

} // namespace reading
