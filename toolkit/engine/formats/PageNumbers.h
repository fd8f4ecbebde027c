// The numbers that are printed on a document's pages. Where they count on, a word processor counts them.
#pragma once

#include "toolkit/store/LLEText.h"

#include <optional>
#include <span>
#include <vector>

namespace engine {

// The digits of a header or footer that say the page's number: "- 3 -", "Page 3 of 12", "3/12". Empty when it
// has none: "Invoice 3071" names something else.
std::span<const LLELetter> pageNumberIn(std::span<const LLELetter> line);
// Those that say behind it how many pages there are.
std::span<const LLELetter> numberOfPagesIn(std::span<const LLELetter> line);
int valueOf(std::span<const LLELetter> digits);

struct CountedPage {
    std::optional<int> printed; // the number on it, if those of other pages count on with it
    std::optional<int> start;   // from which the pages count anew
    std::optional<int> last;    // the number of the document's last page, if all count from 1
};

// `printed`: for each page the numbers that it may have.
std::vector<CountedPage> countPages(const std::vector<std::vector<int>>& printed);

} // namespace engine
