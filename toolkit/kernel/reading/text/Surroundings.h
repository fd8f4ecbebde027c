// What the page tells about a text of a few short lines, which shows neither how wide nor how densely it is
// set: whether its lines could have gone on, and whether they stand apart.
#pragma once

#include "toolkit/kernel/reading/text/Paragraphs.h"
#include "toolkit/kernel/reading/words/Findings.h"

namespace reading {

class Surroundings {
public:
    Surroundings(const std::vector<Element>& page, int paperWidth);

    // Nothing for running text, which shows it by itself, and for the cells of tables.
    Setting settingOf(const Element& text, bool isCentred) const;

private:
    struct Block {
        RECT place;
        bool runsOn; // from one line to the next, so that it shows how wide its column is
        bool hasLongLine, isPicture;
    };

    int roomBehind(const RECT& text, int size, bool mayBeQuotation) const;

    std::vector<Block> blocks;
    std::vector<RECT> tables;
    int rightMargin = 0;   // where it begins
    double usualPitch = 0; // as a share of the type size
};

} // namespace reading
