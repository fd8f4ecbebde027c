// The library overlooks blanks beside the wide gaps of a list: "Paperroll 41.38". Where several languages are
// read together, the data of one often read a line of another. They don't know its words, and join some of
// them: "asmall". With a clear blank between two words of the dictionary they are parted. Where no dictionary
// knows them, the blank must be as wide as the others of the line.
#pragma once

#include "toolkit/kernel/reading/ink/Ink.h"
#include "toolkit/kernel/reading/words/Findings.h"

#include <functional>

namespace reading {

// For a line as it was read, with its boxes in pixels of `ink`.
void partJoinedWords(Line& line, const Pixels& ink,
                     const std::function<bool(const std::u16string& word)>& isKnown);

} // namespace reading
