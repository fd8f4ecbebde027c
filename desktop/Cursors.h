// The platform's cursors on the desktop.
#pragma once

#include "platform/gdi/Surface.h"

#include <SDL.h>

#include <map>
#include <memory>

namespace desktop {

using SharedPixels = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;
SharedPixels SharePixels(platform::Surface& picture, uint32_t format); // on the same memory, 32 bits a pixel

class Cursors {
public:
    void Show(HCURSOR wanted); // null hides the pointer

private:
    std::map<HCURSOR, SDL_Cursor*> made; // SDL frees them at its end
    HCURSOR shown = nullptr;
};

} // namespace desktop
