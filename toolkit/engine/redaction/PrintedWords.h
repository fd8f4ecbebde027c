// The words of a page as its picture shows them, and how much doubt there is about each.
#pragma once

#include "toolkit/engine/proofing/Spelling.h"
#include "toolkit/store/PageText.h"

#include <vector>

namespace engine {

struct PrintedWord {
    RECT place{}; // of its part on one line
    int doubt = 0;
    bool isDoubtful = false; // nobody can look for it
    bool isGuess = false;    // perhaps of what a pen has run through
};

// How much doubt there is about a word. Rare names in clear print are read rightly, with some.
inline constexpr int someDoubt = 12, muchDoubt = 40;

// The letters' own. What a person has typed or confirmed is right.
int averageDoubt(Letters word);

// `pieces` are those of the ink, as far as they are known.
std::vector<PrintedWord> printedWords(const store::PageText& text, const std::vector<RECT>& pieces = {});

} // namespace engine
