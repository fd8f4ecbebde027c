// Text that goes on below a picture beside which it began. Its box gets a step, so that it lies beside the
// picture as on the page, and its lines are judged as if they all had the box's whole width. Text without a
// picture in its box stays as it is.
#pragma once

#include "toolkit/kernel/reading/words/Findings.h"

namespace reading {

// Pictures may come from reading or be zones that somebody drew; the boxes of drawn text zones stay.
void leaveRoomForPictures(std::vector<Element>& elements);

// The lines with their bounds widened by what the step takes from them.
std::vector<Line> linesWithoutStep(const Element& text);

} // namespace reading
