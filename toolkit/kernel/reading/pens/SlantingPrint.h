// Stamps and notes that slant on a level page. Reading makes other words of them, or none.
#pragma once

#include "toolkit/kernel/reading/ink/Cutout.h"

namespace reading {

struct SlantingPrint {
    std::vector<RECT> letters;
    Pixels ink;   // a mask of these, with dots and accents
    double angle; // to the right, in radians, that makes it level

    Cutout levelOn(const Cutout& sheet) const; // without anything else
};

// What slants no more than print on a badly laid paper is read as it is. `sheet` shows the whole picture.
// `blackBars` are those on it, where they are known.
std::vector<SlantingPrint> findSlantingPrint(const store::Picture& picture, const Cutout& sheet,
                                             const Pixels& blackBars = {});

} // namespace reading
