// Texts that stand side by side, told from the rows of a list by the white strips between them.
#pragma once

#include "toolkit/kernel/reading/Cutout.h"

namespace reading {

struct Part {
    RECT place;
    bool isList; // its lines run across, whatever the gaps in them
};

// Parts of the sheet that are best read one by one, in reading order; the whole sheet when nothing parts it.
std::vector<Part> partsOf(const Cutout& sheet);

} // namespace reading
