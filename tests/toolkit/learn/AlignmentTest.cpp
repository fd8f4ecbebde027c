/*
 * LearnAlignLetters compares two texts and writes into the cells of both how long each differing
 * stretch is. The tests build cells from strings, let the constructor of Aligned run the
 * comparison, and check the counts, first against known values and then by rebuilding one text
 * from the other.
 */
#include "toolkit/learn/Alignment.h"

#include <gtest/gtest.h>

#include <string>

namespace {

// The count starts at 9, which no expected result contains, so a cell that the comparison leaves
// untouched shows up. A cell with letter 0 ends the list.
std::vector<LearnAlignCell> cellsOf(const std::string& text) {
    std::vector<LearnAlignCell> cells;
    for (const char letter : text)
        cells.push_back({WORD(letter), 9});
    cells.push_back({0, 0});
    return cells;
}

struct Aligned {
    Aligned(const std::string& one, const std::string& other) : a(cellsOf(one)), b(cellsOf(other)) {
        LearnAlignLetters(a.data(), int(one.size()), b.data(), int(other.size()));
    }
    std::vector<LearnAlignCell> a, b;
};

// One digit a cell, up to the closing cell.
std::string countsOf(const std::vector<LearnAlignCell>& cells) {
    std::string counts;
    for (size_t i = 0; cells[i].let; ++i)
        counts += char('0' + cells[i].n);
    return counts;
}

// The first cell of a stretch holds its length and the rest hold 0: "rn" against "m" gives 2, 0 on
// one side and 1 on the other. A pure insertion has its count on one side alone, like the h of
// "chart".
TEST(Alignment, NeighbouringDifferencesAreOneStretch) {
    const std::string cases[][4] = {
        {"rnodern", "modern", "2000000", "100000"},
        {"same", "same", "0000", "0000"},
        {"cat", "chart", "000", "01010"},
        {"tbe end", "the", "0104000", "010"},
        {"", "ab", "", "20"},
    };
    for (const auto& [one, other, oneCounts, otherCounts] : cases) {
        const Aligned aligned(one, other);
        EXPECT_EQ(countsOf(aligned.a), oneCounts);
        EXPECT_EQ(countsOf(aligned.b), otherCounts);
    }
}

// The way the proofreading dialog walks the cells, over all short texts.
TEST(Alignment, TheStretchesTurnOneTextIntoTheOther) {
    std::vector<std::string> texts{""};
    // The list grows while it is walked, until the first text of four letters comes up: 1 + 3 + 9
    // + 27 + 81 = 121 texts.
    for (size_t i = 0; texts[i].size() < 4; ++i)
        for (const char letter : {'a', 'b', 'c'})
            texts.push_back(texts[i] + letter);
    for (const std::string& one : texts)
        for (const std::string& other : texts) {
            const auto [a, b] = Aligned(one, other);
            std::string made;
            for (size_t i = 0, k = 0; a[i].let || b[k].let;) {
                // Two zeros mean a common letter, copied from the first text. Otherwise the second
                // text's stretch is taken and the first one's skipped; either may be 0 long.
                const bool isCommon = a[i].n == 0 && b[k].n == 0;
                made += isCommon ? one.substr(i, 1) : other.substr(k, b[k].n);
                i += isCommon ? 1 : a[i].n;
                k += isCommon ? 1 : b[k].n;
            }
            ASSERT_EQ(made, other) << one;
        }
}

} // namespace
