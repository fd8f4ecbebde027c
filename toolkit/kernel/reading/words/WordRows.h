// Whether words stand in level rows and below each other, like those of a table, or anywhere, like the labels
// of a drawing. Places are twips of the page.
#pragma once

#include "toolkit/kernel/reading/ink/Cutout.h"
#include "toolkit/kernel/reading/words/Findings.h"

namespace reading {

double slopeOf(const Cutout& level); // how far its rows fall on the page for each twip to the right
std::vector<RECT> placesOfWords(const Element& text); // only of those that can be read
bool standInRows(std::vector<RECT> words, double slope, size_t fewestColumns);

} // namespace reading
