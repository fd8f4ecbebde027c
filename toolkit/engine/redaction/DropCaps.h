// What tells a drop cap on a page that was read, for redaction. Today's reading puts it before its word, as
// tall as it stands there. In texts that were read earlier it is a word or a paragraph of its own, with
// anything behind it.
#pragma once

#include "toolkit/engine/tree/Words.h"

namespace engine {

// Whether the word that begins with these letters goes on from that capital. Only texts that were read
// earlier need to ask.
bool isDropCapOf(const LLELetter& capital, Letters letters);

// Whether several lines stand beside a letter, so that it shares no bar with the rest of its word: in all
// texts. Places are turned so that the text runs horizontally; `others` are those of the page's letters.
bool isDropCapAmong(const RECT& letter, std::span<const RECT> others);

} // namespace engine
