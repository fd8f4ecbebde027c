// Logos, signs and other drawn things that are no photographs. Page analysis reports none of them, and
// reading makes letters of those that stand beside text. So what is too solid for a letter is taken out
// before, and what no element has explained afterwards is a picture too. Smaller things than a fifth of an
// inch are left to reading, and nothing at the paper's edge counts.
#pragma once

#include "toolkit/kernel/reading/cutouts/OpticalReader.h"
#include "toolkit/kernel/reading/ink/RuleLines.h"

namespace reading {

// What a pen wrote across or between the lines, larger than the print and unreadable. Its strokes are taken
// out one by one, since its loops may reach into the lines above and below.
struct Signatures {
    std::vector<RECT> places; // pixels
    Pixels strokes;           // a mask; without any it is empty
};
Signatures findSignatures(const Cutout& sheet, const RuleLines& rules, const TextReader& readLines,
                          const KnownWord& isKnown);

// Drops what reading has made of others: a short line of huge letters that say nothing.
void dropScrawls(std::vector<Element>& elements, const KnownWord& isKnown);

// In pixels. What is as large as the page's boxes to tick is one that somebody has filled.
std::vector<RECT> findLogos(const Cutout& sheet, int boxWidth);
// The drawn things on the sheet that lie in no element.
std::vector<RECT> logosLeftOver(const Cutout& sheet, const std::vector<Element>& elements);

} // namespace reading
