// Pages that hold everything the layout knows, and the few words in which tests write their own.
#pragma once

#include "toolkit/store/PageText.h"

#include <functional>
#include <string>

namespace samples {

store::Paragraph paragraph(std::u16string_view text, const LLEParaFormat& format = {},
                           const LLECharFormat& letters = {.size = 1100});
store::TextNode box(const RECT& place, const std::vector<store::Paragraph>& paragraphs);
// As it was read, in a box that fits its ink; `foot` is where its base line begins.
store::TextNode readLine(std::u16string_view text, POINT foot, int size, const LLEParaFormat& format = {});
store::TextRef page(const std::vector<store::TextNode>& elements); // 9000 by 9000 twips, margins of 600
store::TextRef longPage(int letters);                              // in paragraphs of 500

store::TextRef letter();     // formats of letters and paragraphs, lists, tabs, marks
store::TextRef twoColumns(); // drop caps, a picture, an irregular box, vertical text, borders
store::TextRef table();      // merged, shaded and turned cells
store::TextRef form();       // a field of every kind
store::TextRef card();       // lines closer than their fonts ask for, redacted, marked and covered

} // namespace samples
