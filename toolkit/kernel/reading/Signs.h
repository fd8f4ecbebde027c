// Signs that the recognition library takes for others in every face: it looks neither at where a stroke
// stands nor at how long it is, and it knows no fractions. Only signs that are often mistaken are looked at.
#pragma once

#include "toolkit/kernel/reading/Findings.h"
#include "toolkit/kernel/reading/Ink.h"

#include <functional>

namespace reading {

// By their shapes. For a line whose letters are bounded, in pixels of `ink`.
void correctSigns(Line& line, const Pixels& ink, double fontSize);

// By what the page says elsewhere: dashes in its typeface, the other apostrophes, and the dictionary where
// only an accent or an "I" is in doubt. For measured lines.
void settleSigns(std::vector<Element>& elements,
                 const std::function<bool(const std::u16string& word)>& isKnown);

} // namespace reading
