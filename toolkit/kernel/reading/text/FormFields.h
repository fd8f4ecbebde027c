// Makes a form of what was read in its area, so that the form editor can work on it: labels become text
// fields, empty boxes check boxes, and a line behind a label a field to fill in.
#pragma once

#include "toolkit/store/PageText.h"

namespace reading {

// The new nodes have no ids yet.
store::NodeRef formOf(const std::vector<store::NodeRef>& elements, const RECT& area, LONG zone);

} // namespace reading
