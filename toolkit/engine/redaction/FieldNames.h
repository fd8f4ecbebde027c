// Recognition names a form's field after the label that stands before it. The name is saved and exported too,
// so it loses the words that are redacted in the label.
#pragma once

#include "toolkit/engine/tree/PageEditor.h"

namespace engine {

// After redacting letters; `before` is the page with the former ones.
void redactFieldNames(PageEditor& editor, const store::PageText& before);

} // namespace engine
