// Turns measured lines into paragraphs with their formats. Sizes and weights are judged against the whole
// page.
#pragma once

#include "toolkit/kernel/reading/text/Surroundings.h"
#include "toolkit/kernel/reading/words/Findings.h"

#include <map>
#include <optional>
#include <span>

namespace reading {

class Typography {
public:
    Typography(const std::vector<Element>& page, int paperWidth);

    // At least one. `spaceAfter` is the distance to what follows the element, `ofColumn` the alignment of a
    // cell's single line, where its column shows it.
    std::vector<store::Paragraph> paragraphsOf(const Element& element, int spaceAfter,
                                               std::optional<int> ofColumn = {}) const;
    const RECT& printed() const { return printedArea; } // the bounds of all elements

private:
    std::vector<double> widthsOf(std::span<const Line> lines, Typeface typeface) const;
    int scaleOf(std::span<const Line> page, Typeface typeface) const;
    int scaleIn(std::span<const Line> paragraph, Typeface typeface) const;
    std::vector<bool> boldWords(const Line& line, int size) const;
    std::vector<LLELetter> lettersOf(std::span<const Line> lines) const;

    const Surroundings surroundings;
    int usualSize = 0;                      // twips
    Typeface usualTypeface{};               // of most words
    double usualWeight = 0;                 // a stroke's share of the size
    std::optional<double> usualTypewritten; // the same in typewritten lines
    bool justified = false;                 // most of the page's text
    std::map<Typeface, int> scales;         // of the letters' widths, in 1/10 %
    RECT printedArea{};
};

} // namespace reading
