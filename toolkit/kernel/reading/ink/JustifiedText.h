// Text that is set to one width. In a narrow column its blanks may be as wide as the gaps of a list, or as
// the white between columns.
#pragma once

#include "toolkit/kernel/reading/ink/Ink.h"

#include <vector>

namespace reading {

using WordsOfLine = std::vector<RECT>; // from the left

// Whether the blanks of the line are as wide as each other, unlike the gaps between the entries of a list.
bool hasEvenBlanks(const WordsOfLine& line, int height);

constexpr size_t fewestJustified = 3; // lines that tell

// Whether most lines that reach from edge to edge have even blanks, which don't stand below each other as the
// gaps of a list do. `height` is that of small letters.
bool areJustified(const std::vector<WordsOfLine>& lines, int height);

} // namespace reading
