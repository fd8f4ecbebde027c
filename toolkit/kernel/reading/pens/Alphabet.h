// How the letters of a page look in one size, and how far apart they stand in a name. Lengths are pixels.
#pragma once

#include "toolkit/kernel/UnreadLetters.h"
#include "toolkit/kernel/reading/pens/LetterShapes.h"

#include <map>

namespace reading {

class Alphabet {
public:
    Alphabet(const Pixels& ink, const std::vector<ReadWord>& words, int height);

    struct Step {
        std::span<const LetterShape> shapes; // empty where the letter is unknown
        char16_t sign;
        int advance, slack; // from the letter before
    };
    std::vector<Step> stepsOf(const std::u16string& name) const;

    const int height, margin;

private:
    void addLetters(const InkRows& page, const ReadWord& word);

    int gap = 0;
    std::map<char16_t, std::vector<LetterShape>> shapes;
};

} // namespace reading
