// States of a page share all paragraphs that an edit leaves alone, so two of them are compared by pointers.
#pragma once

#include "toolkit/engine/tree/PageTree.h"

namespace engine {

// Both without what they share at the beginning and at the end: after an edit little is left, however long
// the page is.
using Paragraphs = std::span<const ParagraphPlace>;
std::pair<Paragraphs, Paragraphs> unsharedParagraphs(const PageTree& one, const PageTree& other);

} // namespace engine
