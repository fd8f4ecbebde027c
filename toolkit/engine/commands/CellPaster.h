// Putting the texts of several cells into those of a table, each into a cell of its own.
#pragma once

#include "toolkit/engine/editing/Session.h"

#include <string_view>

namespace engine {

// From the first selected one on, or from the one with the caret if it is more than one that was copied.
// Missing rows and columns are added. False, and nothing is changed, outside tables and when more than cells
// was copied.
bool pasteIntoCells(Change& change, const Selection& selection, const store::TextNode& copiedBody);
// The same for the text that other programs give for cells: tabs between them, each row ended by a line end.
bool pasteIntoCells(Change& change, const Selection& selection, std::u16string_view text);

// Who reads the text of selected cells, corrects it and puts it back finds each text in its cell again. False
// when the new text has other cells.
bool retypeCells(Change& change, const Selection& selection, std::u16string_view text);

} // namespace engine
