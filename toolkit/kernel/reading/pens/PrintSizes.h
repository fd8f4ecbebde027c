// The sizes of a page's print beside each other, told by words whose letters have their places.
#pragma once

#include "toolkit/kernel/UnreadLetters.h"

#include <map>

namespace reading {

class PrintSizes {
public:
    explicit PrintSizes(const std::vector<ReadWord>& words);

    std::vector<ReadWord> wordsOfUsualSize(const std::vector<ReadWord>& words) const;

    std::vector<double> all; // the commonest first

private:
    double sizeOf(const ReadWord& word) const;
    void findSizes(const std::vector<ReadWord>& words);

    std::map<char16_t, int> usual; // heights
};

} // namespace reading
