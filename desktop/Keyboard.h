// Characters come from the desktop's text input, shortcuts from the keys. A press waits for the text that
// follows it and takes that along, so a key that a window uses as a command writes nothing.
#pragma once

#include "platform/user/Queue.h"

#include <SDL.h>

#include <optional>

namespace desktop {

class Keyboard {
public:
    void TakeKey(const SDL_KeyboardEvent& event);
    void TakeText(const char* text);
    void Flush(); // no text follows

private:
    std::optional<platform::InputEvent> press;
    bool shortcut = false; // Ctrl is down
};

bool IsPasteKey(const SDL_Keysym& key);

} // namespace desktop
