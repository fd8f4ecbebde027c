// Page analysis cuts text with wide line spacing in mid-sentence, and may put the end before the beginning.
// The parts are joined again.
#pragma once

#include "toolkit/kernel/reading/words/Findings.h"

#include <span>

namespace reading {

// Joins a text to the one beside it in the order when its first line goes on with the paragraph, one line
// below. `obstacles` are places that no text may cover.
void joinCutText(std::vector<Element>& elements, std::span<const RECT> obstacles);

} // namespace reading
