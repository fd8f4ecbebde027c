// Visible and invalid regions, and moving pixels along with windows. Regions here are in screen points,
// except `Window::invalid`, which moves with its window. For this folder only.
#pragma once

#include "platform/user/WindowRecord.h"

namespace platform {

bool isDrawn(const Window& window); // visible, and redrawing is not switched off

enum class Area { Client, Whole };
// What drawing may touch, empty when nothing is drawn. `lessChildren` takes the children's places out.
Region drawnRegion(const Window& window, Area area, bool lessChildren);

// A context for the window, limited to `within` where that is given. Ended by removeContext.
HDC openContext(Window& window, Area area, const Region* within = nullptr);

struct Invalidate {
    bool erase = true;
    bool frame = false;
    enum { AsStylesSay, All, None } children = AsStylesSay;
};
void invalidate(Window& window, const Region& area, Invalidate how = {});
void validate(Window& window, const Region& area, bool children);
// Invalidates what another window covered until now.
void uncover(Window& parent, const Region& area);

// Sends the messages that paint frame and background, parents first, to the windows that still need them.
void eraseNow(const std::shared_ptr<Window>& window);
// The same and WM_PAINT.
void paintNow(const std::shared_ptr<Window>& window);
void paintFrameNow(Window& window);

// The next window of this thread that has to be painted, parents first and lower siblings before those above
// them.
std::shared_ptr<Window> nextToPaint(HWND filter);

Surface& desktopSurface(); // what lies behind all windows, as large as the screen is now
// A top-level window gets a surface of its size; what it showed stays.
void fitSurface(Window& window);
// Fills `target` (screen points) with the pixels that lie `dx`, `dy` before it, within one surface.
void movePixels(Window& window, const Region& target, int dx, int dy);

} // namespace platform
