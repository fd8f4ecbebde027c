// Is an upright stroke a capital I, a small l, a 1 or a bar? Many faces draw them alike, and the recognition
// library guesses. All that corrects its guesses stands here, but for the l behind an amount (Litres.h), in
// the order in which it is asked:
//
//   partIAm           as soon as a word is read                 "lam late" is "I am late"
//   findBareStrokes   once the ink of each letter is known      "om" for III
//   correctStrokes    once the size of the print is known, too  "|" is a bar, an l or an I; "T" may be an I
//   settleStrokes     when the whole page is read               "mg/I", "Part Ill", "ltem", "Mr lvor lves"
//
// The last has the last word; of its rules the first that applies. The spellings that it knows stand in
// resources/reading. Doubtful numbers and the marks of lists are read before (Figures, ItemSeries).
#pragma once

#include "toolkit/kernel/reading/ink/Ink.h"
#include "toolkit/kernel/reading/words/Findings.h"

namespace reading {

// Parts the last word where it says "I am", of which the library makes one. `language` is the word's.
void partIAm(std::vector<Word>& words, const char* language);

// Alone, "I" and "III" are read as any letters. For a line whose letters are bounded, in pixels of `ink`.
void findBareStrokes(Line& line, const Pixels& ink);

// For such a line, too.
void correctStrokes(Line& line, const Pixels& ink, double fontSize);

// `languages` are those that the page was read in, as the recognition library names them.
void settleStrokes(std::vector<Element>& elements, const std::vector<std::string>& languages,
                   const KnownWord& isKnown);

} // namespace reading
