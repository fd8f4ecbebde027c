// What a scanner delivers in one go: the side of a sheet, or one of its colours.
#pragma once

#include "toolkit/host/ScannerLibrary.h"

#include <sane/sane.h>

struct SaneFrame {
    SANE_Parameters format{};
    std::vector<uint8_t> rows; // however many `format` has foretold

    bool isOneColour() const;
    // False for a kind that drivers should not deliver.
    bool addTo(ScannedSide& side) const;
};
