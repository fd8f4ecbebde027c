// What the page tells about a text of a few short lines, which shows neither how wide nor how densely it is
// set: whether its lines could have gone on, and whether they stand apart.
#pragma once

#include "toolkit/kernel/reading/Findings.h"
#include "toolkit/kernel/reading/Paragraphs.h"

namespace reading {

class Surroundings {
public:
    explicit Surroundings(const std::vector<Element>& page);

    // Nothing for running text, which shows it by itself, and for the cells of tables.
    Setting settingOf(const Element& text) const;

private:
    struct Block {
        RECT place;
        bool isRunningText, isPicture;
    };

    int roomBehind(const RECT& text, int size, bool isLong) const;

    std::vector<Block> blocks;
    std::vector<RECT> tables;
    double usualPitch = 0; // as a share of the type size
};

} // namespace reading
