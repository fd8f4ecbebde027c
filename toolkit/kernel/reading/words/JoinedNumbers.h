// The library overlooks blanks beside figures: "1 104,14" becomes "1104,14", "92 : 53 = 990" "92:53 =990",
// in the narrow column of a recipe "2 kg" "2kg", and in the head of a timetable "Bus 60" "Bus60".
#pragma once

#include "toolkit/kernel/reading/ink/Ink.h"
#include "toolkit/kernel/reading/words/Findings.h"

#include <functional>

namespace reading {

// The parts of a word of which each letter has its sign's ink; the word as it is where no blank stands in it.
std::vector<Word> partedAt(const std::function<bool(size_t sign)>& isBlankBefore, const Word& word,
                           const std::vector<RECT>& signs);

// For a line as it was read, with its boxes in pixels of `ink`.
void partJoinedNumbers(Line& line, const Pixels& ink);

} // namespace reading
