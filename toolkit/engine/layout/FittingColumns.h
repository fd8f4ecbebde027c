// The columns of a table that was made from text: nobody has said yet how wide they are.
#pragma once

#include "toolkit/store/PageText.h"

namespace engine {

// For cells with one paragraph each. The columns share the table's width evenly, as far as every line, or at
// least every word, still fits into its cell. An indent that leaves no room for the words is dropped.
void fitColumns(store::TextNode& table);

} // namespace engine
