// Reading may lose the accent of a capital, which reaches above the line, or take it for another: "Evora" for
// "Évora". Its shape tells which one is printed.
#pragma once

#include "toolkit/kernel/reading/cutouts/OpticalReader.h"

namespace reading {

// Which capitals with accents texts in the reader's language may have. English ones have none.
std::u16string accentedCapitals(const OpticalReader& reader);

// For a line as it was read, with its boxes in pixels of `ink`.
void correctAccents(Line& line, const std::u16string& accented, const Pixels& ink);

} // namespace reading
