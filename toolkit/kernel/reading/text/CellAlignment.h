// On which side the texts of a table's cells stand. One that nearly fills its cell doesn't show it, but the
// others of its column do.
#pragma once

#include "toolkit/kernel/reading/words/Findings.h"

#include <optional>

namespace reading {

// For each cell; nothing where its column doesn't tell.
std::vector<std::optional<int>> alignmentsOf(const Element& table);

} // namespace reading
