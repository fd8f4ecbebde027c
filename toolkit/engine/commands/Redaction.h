// Redaction takes text out of a page for good: out of its letters and out of its picture.
#pragma once

#include "toolkit/engine/tree/PageEditor.h"
#include "toolkit/store/Document.h"

namespace engine {

std::vector<LLERange> markedForRedaction(const PageTree& tree);

// `picture`, which may be null, is exchanged for one that is black where the letters stood. False when that
// cannot be made; nothing is changed then.
bool redact(PageEditor& editor, const std::vector<LLERange>& ranges,
            std::shared_ptr<store::Picture>& picture);

// After redacting, nothing in the document leads to the scans any more: neither the files that they came from
// nor the shapes of their letters, which are in the embedded training data.
void forgetOrigins(store::Document& document);

} // namespace engine
