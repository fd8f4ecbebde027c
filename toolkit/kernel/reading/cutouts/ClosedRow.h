// A part of a row as it would stand in a sentence: with ordinary blanks in place of its wide gaps. In these
// the library makes up signs, and beside them it sees no blanks: "200g _~-s sugar" for "200 g | sugar".
#pragma once

#include "toolkit/kernel/reading/cutouts/OpticalReader.h"

namespace reading {

class ClosedRow {
public:
    ClosedRow(const RECT& place, const Cutout& cutout, int widestBlank);

    // From the cutout's ink or grey. The words lie where they stand in the cutout.
    std::vector<Word> read(const Pixels& pixels, OpticalReader& reader) const;

private:
    std::vector<Word> readClosed(const Pixels& pixels, OpticalReader& reader) const;
    RECT putBack(RECT box) const;

    const Cutout& cutout;
    const RECT place;
    const int blank;
    std::vector<RECT> pieces; // between the gaps
};

} // namespace reading
