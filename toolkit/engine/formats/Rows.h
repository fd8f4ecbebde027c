// The lines of scanned text boxes, and rows made of them: where text only flows, what stands side by side
// becomes one line, with tabs.
#pragma once

#include "toolkit/store/PageText.h"

#include <vector>

namespace engine {

bool isText(const store::TextNode& node); // that isn't turned
bool isBeside(const RECT& one, const RECT& other);
int sizeOf(const store::Paragraph& paragraph);

// Some of a box's paragraphs, where they stand on the page.
store::NodeRef boxOf(const store::TextNode& whole, const std::vector<store::ParagraphRef>& paragraphs,
                     const RECT& place);
// Each line of the paragraph, in a box that fits it.
std::vector<store::NodeRef> linesApart(const store::TextNode& box, const store::Paragraph& paragraph);

// Lines in any order become rows from top to bottom. `column` is the room between the margins.
std::vector<store::NodeRef> rowsOf(std::vector<store::NodeRef> lines, const RECT& column);

} // namespace engine
