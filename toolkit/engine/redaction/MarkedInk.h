// Text that is marked for redaction may be deleted or typed over before that comes. Its ink is still on the
// picture, and the page keeps in mind where. So it does for other text that was deleted: that ink stays
// there.
#pragma once

#include "toolkit/engine/tree/PageEditor.h"
#include "toolkit/store/Document.h"

namespace engine {

// For the letters that the page's text had before and has no more. Those of a passage that is being typed,
// before and now, don't count: with every key they share the places of what they replace anew. That was
// written down when the first of them came.
void keepDeletedInk(PageEditor& changed, const PageTree& before, const store::Page& page,
                    LLERange typedBefore = {0, 0}, LLERange typed = {0, 0});

// Marks a letter that stands on such ink.
void markInk(LLELetter& letter, const std::vector<RECT>& markedInk);

} // namespace engine
