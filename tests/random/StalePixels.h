// Finds what a window forgot to repaint.
#pragma once

#include "platform/robot/Seen.h"
#include "platform/user/Paint.h"

#include <cstring>

// The number of pixels that change when the window and all in it are painted anew.
inline int stalePixels(HWND window) {
    const auto before = platform::Seen(window).picture();
    RedrawWindow(window, nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN | RDW_UPDATENOW);
    const auto after = platform::Seen(window).picture();
    if (!before || !after || std::memcmp(before->memory(), after->memory(), after->size()) == 0)
        return 0;
    int count = 0;
    for (int y = 0; y < after->height; ++y)
        for (int x = 0; x < after->width; ++x)
            count += before->pixel(x, y) != after->pixel(x, y);
    return count;
}
