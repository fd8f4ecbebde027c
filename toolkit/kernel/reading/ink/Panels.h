// The dark bars and panels on which light letters may stand. `grey` has 8 bits, `ink` 1; lengths are pixels.
#pragma once

#include "toolkit/kernel/reading/ink/Ink.h"

namespace reading {

struct Panel {
    RECT place, inner; // with and without its edges, which may be soft and slant a little
};
Panel withSoftEdges(const RECT& place, const RECT& inner, int dpi);
std::vector<Panel> panelsOn(const Pixels& ink, int dpi);
// A mask of the letters that stand within the panel's bounds but not on it, as where it slants. They may
// touch it. Empty where there are none.
Pixels printBeside(const Panel& panel, const Pixels& ink, int dpi);
Pixels levelEdgesOfPanels(const Pixels& ink, int dpi);
// Grey: light print on a dark ground becomes black on white. Empty for a dark photograph.
Pixels withDarkPrint(const Pixels& panel);

} // namespace reading
