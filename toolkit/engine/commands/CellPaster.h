// Putting copied cells into the selected ones, each into a cell of its own.
#pragma once

#include "toolkit/engine/editing/Session.h"

#include <string_view>

namespace engine {

// From the first selected one on. False, and nothing is changed, when no cells are selected, when the block
// would reach beyond their table, or when more than cells was copied.
bool pasteIntoCells(Change& change, const Selection& selection, const store::TextNode& copiedBody);
// The same for the text that other programs give for cells: tabs between them, each row ended by a line end.
bool pasteIntoCells(Change& change, const Selection& selection, std::u16string_view text);

} // namespace engine
