// Tables as text and text as tables: a row is a paragraph, with a tab between two cells.
#pragma once

#include "toolkit/engine/tree/PageEditor.h"

namespace engine {

// The paragraphs of one cell are joined by blanks.
std::vector<store::ParagraphRef> rowsAsParagraphs(const store::TextNode& table);
// Equal cells with thin borders that fill `bound`; short rows get empty ones.
std::vector<store::NodeRef> paragraphsAsCells(const std::vector<store::ParagraphRef>& paragraphs,
                                              const RECT& bound, PageEditor& editor);

} // namespace engine
