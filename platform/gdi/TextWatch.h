// Observes the texts that DrawText draws, and whether they fit. A cut-off text cannot be told from the
// pixels, and only the drawing code knows its rectangle.
#pragma once

#include "platform/core/Types.h"

#include <functional>
#include <string_view>

namespace platform {

struct DrawnText {
    HWND window; // null on a bitmap
    std::u16string_view text;
    int missing; // by how many pixels its rectangle must be wider to show all of it; 0: it fits
    int outside; // by how many pixels it reaches beyond the right edge of the window
};

// While it exists, it is told of every text that its thread draws. Only the newest one is told.
class TextWatch {
public:
    explicit TextWatch(std::function<void(const DrawnText&)> report);
    ~TextWatch();
    TextWatch(const TextWatch&) = delete;
    TextWatch& operator=(const TextWatch&) = delete;

    static const TextWatch* current(); // null when nobody watches
    const std::function<void(const DrawnText&)> report;

private:
    const TextWatch* const former;
};

} // namespace platform
