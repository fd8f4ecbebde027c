// Charts and drawings. Page analysis finds their lines, areas and labels one by one and makes stray letters
// of them.
#pragma once

#include "toolkit/kernel/reading/Cutout.h"
#include "toolkit/kernel/reading/Findings.h"
#include "toolkit/kernel/reading/RuleLines.h"

namespace reading {

// Each drawing becomes one picture, with the labels in it and the numbers beside it.
void makeDrawingsPictures(std::vector<Element>& elements, const Cutout& level, const RuleLines& lines);

} // namespace reading
