// The white strips between the words of a sheet, along which its texts may be parted.
#pragma once

#include "toolkit/kernel/reading/sides/SheetLines.h"

namespace reading {

// An empty rectangle between words that cannot grow any further, as far down as text stands beside it.
struct Strip {
    RECT place;
    Pieces left, right; // the lines that end and begin there
};

class SheetStrips : public SheetLines {
public:
    using SheetLines::SheetLines;

    std::vector<Strip> stripsIn(const RECT& region) const; // the tallest first
    // For each height of the sheet, whether a line across the region would cut a word there.
    std::vector<bool> cutsIn(const RECT& region) const;
    // From there, upwards or downwards, the middle of the first heights at which no word would be cut; or -1.
    int freeLine(const std::vector<bool>& cuts, int from, int to) const;

private:
    class LineMap;
    int leaning() const { return height / 8; } // of a strip, as on a page that slants a little
    std::vector<RECT> emptyPlaces(const RECT& region) const;
    // A wide gap on both sides ends them. Fewer than two lines beside three tell nothing.
    void addUsedParts(std::vector<Strip>& strips, const RECT& place, const RECT& region,
                      const std::vector<bool>& cuts, const LineMap& map) const;
    // Those of the next column. What stands apart from a line by no more than a wide blank is part of it.
    Pieces linesBeside(const RECT& strip, const RECT& region, bool atLeft, const LineMap& map) const;
};

} // namespace reading
