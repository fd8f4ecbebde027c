// The commands that belong to proofreading and training. They are called only when they are enabled, and
// their pointers are not null.
#pragma once

#include "toolkit/engine/LLECommands.h"

namespace engine {

class Session;

bool addWord(Session& session, const char16_t* word, LLEAddWordCallback callback,
             void* context);                              // LLC_ADDWORD
bool wordAdded(Session& session, const char16_t* word);   // LLC_WORDADDED
bool correctWord(Session& session, const char16_t* text); // LLC_CORRECT
bool correctPage(Session& session);                       // LLC_CORRECTPAGE

} // namespace engine
