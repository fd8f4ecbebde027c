// Redaction takes text out of a page for good: out of its letters and out of its picture.
#pragma once

#include "toolkit/engine/tree/PageEditor.h"

namespace engine {

std::vector<LLERange> markedForRedaction(const PageTree& tree);

// `picture`, which may be null, is exchanged for one that is black where the letters stood. False when that
// cannot be made; nothing is changed then.
bool redact(PageEditor& editor, const std::vector<LLERange>& ranges,
            std::shared_ptr<store::Picture>& picture);

} // namespace engine
