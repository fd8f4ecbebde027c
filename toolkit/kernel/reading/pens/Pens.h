// What pens have drawn across a page, and the print that they have run through. Lengths are pixels.
#pragma once

#include "toolkit/kernel/reading/ink/Cutout.h"

namespace reading {

struct Pens {
    explicit Pens(const Cutout& withoutLines);

    int height;                   // of most letters
    std::vector<RECT> signatures; // the bounds of all that hangs together, print too
    Pixels ink;                   // a mask of these; empty without any
};

// Print that is darker than the pen stands alone in the darkest ink, and can be read there.
class DarkerPrint {
public:
    DarkerPrint(const Cutout& withoutLines, const Pens& pens, bool areColoursPale = false);

    std::vector<RECT> letters; // that the pen has touched
    Pixels ink;                // of their lines, with dots and accents; empty without any

private:
    void addLines(const Pixels& dark, const Pens& pens);

    std::vector<RECT> lines;
};

} // namespace reading
