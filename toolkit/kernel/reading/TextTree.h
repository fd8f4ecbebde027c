// The text of a page, from what was found on it or from what it was drawn from.
#pragma once

#include "toolkit/kernel/ReadPage.h"
#include "toolkit/kernel/reading/Findings.h"

namespace reading {

inline constexpr int widestSpace = 360; // twips between two elements, as a paragraph's spacing

store::TextRef textOf(const std::vector<Element>& elements, const ReadingJob& job);

// For a picture that has `drawnFrom`: the part of that text which the job asks for.
store::TextRef knownText(const ReadingJob& job);

} // namespace reading
