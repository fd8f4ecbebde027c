// The words that a redacted page keeps. Ink at their places, such as that of a pen, hides no name.
#pragma once

#include "toolkit/engine/redaction/PrintedWords.h"

namespace engine {

class WordsThatStay {
public:
    explicit WordsThatStay(std::vector<RECT> places);

    bool cover(const RECT& place) const;
    // Where a pen has spoilt a word that stands alone, it may hide more, unless it has only ringed it.
    bool explain(const RECT& place, const std::vector<PrintedWord>& words,
                 const std::vector<RECT>& pieces) const;

private:
    int widthWithin(const RECT& place) const;
    bool isRinged(const RECT& place, const std::vector<RECT>& pieces) const;

    std::vector<RECT> fromLeft;
};

} // namespace engine
