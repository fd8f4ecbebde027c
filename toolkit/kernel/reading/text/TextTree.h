// The text of a page, from what was found on it or from what it was drawn from.
#pragma once

#include "toolkit/kernel/ReadPage.h"
#include "toolkit/kernel/reading/words/Findings.h"

namespace reading {

store::TextRef textOf(const std::vector<Element>& elements, const ReadingJob& job);

// For a picture that has `drawnFrom`: the part of that text which the job asks for.
store::TextRef knownText(const ReadingJob& job);

} // namespace reading
