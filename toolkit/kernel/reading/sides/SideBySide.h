// Texts that stand side by side, told from the rows of a list by the white strips between them. Page analysis
// would read across the first, and tear the others apart.
#pragma once

#include "toolkit/kernel/reading/ink/Ink.h"

namespace reading {

struct Part {
    enum class Kind {
        Text,
        List,    // its lines run across, whatever the gaps in them
        Entries, // a list with texts that go on below
        Box,     // text flows around it
    };
    RECT place;
    Kind kind = Kind::Text;
};

// Parts of the sheet that are best read one by one, in reading order; the whole sheet when nothing parts it.
// Columns of running text are left to page analysis. Drawn lines are no ink here.
std::vector<Part> partsOf(const Pixels& ink, int dpi);
// Whether something stands in the same part as the text beside it that begins at `text`.
bool areInOnePart(const std::vector<Part>& parts, const RECT& place, LONG text);

} // namespace reading
