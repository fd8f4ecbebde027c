// Lines of light letters in dark areas of any shape and shade, photographs too.
#pragma once

#include "toolkit/kernel/reading/ink/Cutout.h"

namespace reading {

struct LightLines {
    // `blackBars` are those on the sheet, where they are known.
    explicit LightLines(const Cutout& sheet, const Pixels& blackBars = {});

    std::vector<RECT> places; // with dots and accents
    Pixels ink;               // of the letters; empty without lines
};

} // namespace reading
