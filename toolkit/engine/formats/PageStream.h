// The engine's own byte form of a text: a whole page in a document file, or a piece on the clipboard. It
// loses nothing. The reader is declared in Readers.h.
#pragma once

#include "toolkit/store/PageText.h"

#include <cstddef>
#include <vector>

namespace engine {

// Empty when a picture in the text cannot be written.
std::vector<std::byte> writePageStream(const store::PageText& text);

} // namespace engine
