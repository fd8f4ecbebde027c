// What the shapes of a word's letters tell beyond their reading. Boxes are pixels of `ink`, and those of the
// letters lie on their ink.
#pragma once

#include "toolkit/kernel/reading/ink/Ink.h"
#include "toolkit/kernel/reading/words/Findings.h"

namespace reading {

// As a share of an ordinary small letter's, in a proportional face.
double usualWidth(char16_t unit);

// Bullets, and the smaller dots that part the entries of a letterhead, are not among the library's
// characters, so it reads them as others.
void correctDots(Line& line, const Pixels& ink, double fontSize);

// Makes it a word of its own.
void partFirstLetter(std::vector<Word>& words, size_t index);

// "A warm coat" is read as "Awarm coat" where little of the blank is left beside the A.
void partArticles(std::vector<Word>& words, double fontSize);

Face faceOf(const Word& word, const Pixels& ink);

} // namespace reading
