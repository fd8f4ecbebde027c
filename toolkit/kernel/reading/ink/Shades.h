// How dark and how coloured the pixels of a page are. `grey` has 8 bits.
#pragma once

#include "toolkit/kernel/reading/ink/Ink.h"

namespace reading {

std::vector<float> histogramOf(const Pixels& grey); // how often it has each of the 256 shades
int lightFrom(const std::vector<float>& histogram); // the first shade of the lighter of two groups
bool hasManyShades(const Pixels& grey); // none prevails, unlike in a coloured panel or a chart's bar
bool looksPrinted(const Pixels& grey);  // dark on light with few shades between, unlike a photograph
bool mayBeGrain(const Pixels& ink);     // a photograph of black dots, or else very small print

Pixels darkerThan(const Pixels& grey, int shade); // a mask
inline Pixels blackOf(const Pixels& grey) { return darkerThan(grey, 72); }
Pixels smoothed(const Pixels& pixels, int reach = 1); // without their grain; grey or coloured
Pixels smoothedWithin(std::span<const RECT> areas, const Pixels& pixels, int reach); // sharp elsewhere

bool hasColours(const Pixels& pixels); // more than a speck, and not only of the paper
// Grey; only black and grey ink stays darker than this.
Pixels withPaleColours(const Pixels& pixels, int palest);

} // namespace reading
