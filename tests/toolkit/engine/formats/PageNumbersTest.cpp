/*
 * Checks page numbers in two stages. First a single running line is searched for the page's number
 * and for the number of pages; then the numbers found on successive pages are weighed against each
 * other to decide which of them really count. The two tests share no state, and each runs through
 * a table of cases.
 */
#include "toolkit/engine/formats/PageNumbers.h"

#include <gtest/gtest.h>

namespace {

TEST(PageNumbers, AreToldFromOtherNumbersInARunningLine) {
    // A number needs a sign that it counts pages: "Yearly Report 2019\t31" gives 31 because a tab
    // sets it apart, while "Invoice 3071" gives none. A total is dropped without losing the
    // number, as in "Page 3 of 3rd draft".
    const struct {
        std::u16string_view line;
        int number, pages = 0; // 0: none
    } cases[] = {{u"7", 7},
                 {u"- 12 -", 12},
                 {u"Page 3 of 12", 3, 12},
                 {u"Contract 17\tPage: 3 of 12 - Draft", 3, 12},
                 {u"Seite 3 von 12 Seiten", 3, 12},
                 {u"Sida 3 (12)", 3, 12},
                 {u"Seite 4", 4},
                 {u"Report of 2019, p. 28", 28},
                 {u"3/12", 3, 12},
                 {u"- 3 of 12 -", 3, 12},
                 {u"3 (12)", 3, 12},
                 {u"Rapport\t3 sur 12", 3, 12},
                 {u"Page 3\tof 12 May", 3},
                 {u"Page 3 of 3rd draft", 3},
                 {u"Page 3 / 20260509123456", 3},
                 {u"Yearly Report 2019\t31", 31},
                 {u"31\tThe Ferry before 1914", 31},
                 {u"Invoice 3071", 0},
                 {u"12 May", 0},
                 {u"12 of May", 0},
                 {u"12/05/2024", 0},
                 {u"000123", 0},
                 {u"Skerry Bay", 0},
                 {u"", 0}};
    for (const auto& row : cases) {
        std::vector<LLELetter> letters;
        for (const char16_t unit : row.line)
            letters.push_back({.unit = unit});
        const std::string line(row.line.begin(), row.line.end());
        EXPECT_EQ(engine::valueOf(engine::pageNumberIn(letters)), row.number) << line;
        EXPECT_EQ(engine::valueOf(engine::numberOfPagesIn(letters)), row.pages) << line;
    }
}

TEST(PageNumbers, CountOnAsFarAsTheyArePrintedSo) {
    // Each inner list holds the candidates of one page. In {3, 1}, {3, 2}, {3, 3} the second ones
    // count on and the 3 that stays is passed over; in 1, 2, 8, 4 the 8 doesn't fit its
    // neighbours, but 4 is still right two pages after 2.
    const struct {
        const char* name;
        std::vector<std::vector<int>> printed;
        std::string counted; // the number of each page, - for none; = before one from which pages count anew
    } cases[] = {{"from 1", {{1}, {2}, {3}}, "1 2 3 "},
                 {"a part of a book", {{27}, {28}}, "=27 28 "},
                 {"a cover without a number", {{}, {2}, {3}}, "- 2 3 "},
                 {"a cover that doesn't count", {{}, {1}, {2}}, "- =1 2 "},
                 {"a chapter that begins without one", {{}, {28}, {29}}, "=- 28 29 "},
                 {"two letters", {{1}, {2}, {1}, {2}}, "1 2 =1 2 "},
                 {"single sheets", {{1}, {1}, {1}}, "- - - "},
                 {"one page", {{1}}, "1 "},
                 {"one page of a book", {{7}}, "- "},
                 {"a misread number", {{1}, {2}, {8}, {4}}, "1 2 - 4 "},
                 {"a number that stays beside one that counts", {{3, 1}, {3, 2}, {3, 3}}, "1 2 3 "}};
    for (const auto& row : cases) {
        std::string counted;
        for (const engine::CountedPage& page : engine::countPages(row.printed))
            counted += (page.start ? "=" : "") + (page.printed ? std::to_string(*page.printed) : "-") + " ";
        EXPECT_EQ(counted, row.counted) << row.name;
    }
}

} // namespace
