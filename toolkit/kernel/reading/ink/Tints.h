// Dark print on tinted ground, such as every second row of a table. A threshold for the whole page may take
// the ground for ink, so that the print on it is lost.
#pragma once

#include "toolkit/kernel/reading/ink/Ink.h"

namespace reading {

// `ink` is what a threshold has made of the grey pixels. Where it took ground with print for ink, all such
// ground of that shade becomes white.
struct WithoutTints {
    WithoutTints(const Pixels& page, const Pixels& ink, int dpi);

    Pixels grey;
    std::vector<RECT> places; // what has changed
};

} // namespace reading
