// What a scanner delivers in one go: the side of a sheet, or one of its colours. Its rows go to their place
// as they come.
#pragma once

#include "toolkit/host/ScannerLibrary.h"

#include <sane/sane.h>

class SaneFrame {
public:
    explicit SaneFrame(ScannedSide& side) : side(side) {}

    bool begin(const SANE_Parameters& format); // false for a kind that drivers should not deliver
    bool add(std::span<const uint8_t> bytes);  // false when memory is short
    bool end();                                // false when there was no row

    bool isOneColour() const;
    bool isLast() const { return !isOneColour() || format.last_frame; }
    int percent() const; // 0 where the format doesn't foretell the length

private:
    bool addRow();

    ScannedSide& side;
    SANE_Parameters format{};
    std::vector<uint8_t> row, finished; // as it comes, perhaps in pieces; as the side has it
    LONG rows = 0;
    bool isFirst = true; // of the colours
};
