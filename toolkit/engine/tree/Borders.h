// Borders as dialogs see them, one record for an object or a block of cells, and as nodes keep them.
#pragma once

#include "toolkit/engine/tree/Tables.h"

namespace engine {

LLEBorderAttr borderOf(const store::TextNode& node); // with its scope and all its lines
void setBorder(store::TextNode& node, const LLEBorderAttr& border);

LLEBorderAttr borderOfCells(const store::TextNode& table, const CellBlock& block);
// Takes over the groups that `border.changed` names. A line between two cells is set in both.
void setBorderOfCells(store::TextNode& table, CellBlock block, const LLEBorderAttr& border);

} // namespace engine
