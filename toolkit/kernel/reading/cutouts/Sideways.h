// What was scanned on its side. Ruled tables are found on the turned page, and their grid is turned back to
// lie where it is drawn. Where no text lies on its side nothing is turned.
#pragma once

#include "toolkit/kernel/reading/cutouts/OpticalReader.h"
#include "toolkit/kernel/reading/ink/RuleLines.h"
#include "toolkit/kernel/reading/tables/RuledTables.h"

#include <functional>

namespace reading {

// How surely a text that stands upright can be read.
using Confidence = std::function<float(const Cutout& text)>;

int directionOf(const Cutout& text, const Confidence& confidenceOf);
std::vector<FoundTable> findSidewaysTables(const Cutout& level, const Cutout& withoutLines,
                                           const RuleLines& lines, const Confidence& confidenceOf);

// As if the page were turned until text of that direction is upright. For the reading order.
RECT uprightPlace(const RECT& place, int direction);

// Page analysis reads blocks of vertical text from right to left. Where all text runs upwards, they are lines
// from left to right.
void orderSidewaysText(std::vector<Element>& elements);

// Whether a line that was read upright is a word or more on its side.
bool standsOnEnd(const Line& line);

// Page analysis takes a short text on its side for one that stands on its head, and a few words of it beside
// other such text for letters that stand below each other.
void markSidewaysText(std::vector<OpticalReader::Block>& blocks, const Cutout& sheet);

} // namespace reading
