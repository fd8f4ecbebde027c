// What the rest of the engine asks of the layout.
#pragma once

#include "toolkit/engine/LLERecords.h"

#include <optional>
#include <vector>

namespace engine {

class PageTree;
class Session;

// A node of the open page as it is shown now, in document pixels; none when it is not shown.
std::optional<LLEShape> shownShape(Session& session, const store::TextNode& node);
RECT shownBounds(Session& session, const store::TextNode& node); // in twips
// In twips. Rows grow with their text, and in the text formats a table lies elsewhere than on the page. Empty
// when it is not shown.
std::vector<int> shownRowEdges(Session& session, const store::TextNode& table);
// Where a paragraph of a page in the making begins in the page-faithful format, if its box lies at its shape.
int topOnPage(Session& session, const PageTree& tree, int paragraph);
// The line of the page, and the letter of that line, at which a letter object stands.
LLEContext::Caret caretPlace(Session& session, const LLEObject& letter);

} // namespace engine
