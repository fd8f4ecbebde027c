// Lines to write or sign on. Text that flows has them as tabs that are filled with a line.
#pragma once

#include "toolkit/store/PageText.h"

#include <vector>

namespace engine {

// Gives the elements of a page back without their rule lines: those behind a text are part of it, and each
// row of others above a text is a text box of its own.
std::vector<store::NodeRef> withWritingLines(const std::vector<store::NodeRef>& elements);

} // namespace engine
