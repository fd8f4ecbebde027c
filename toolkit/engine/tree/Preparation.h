// Recognition and files leave out what only an editor needs. This adds it.
#pragma once

#include "toolkit/engine/tree/PageEditor.h"

namespace engine {

// The text with a size, margins, a body, an id for each node and a paragraph in each box. `ids` then
// continues behind the highest number. `blank` serves where the text, which may be null, says nothing.
PageTree prepared(const store::TextRef& text, const LLEPageAttr& blank, NodeIds& ids);

// Gives a body without any paragraph an empty text box, so that there is always a place for the caret.
void keepPlaceForCaret(PageEditor& editor);

// Gives each numbered list without an id its own, so that its items stay together when they are moved.
void identifyLists(PageEditor& editor);

} // namespace engine
