// Spanning a rectangle with the mouse, for a rubber band or a new field.
#pragma once

#include "platform/mfc/Graphics.h"

#include <functional>
#include <optional>

class CHLEView;

// All in document coordinates.
struct CRectangleDrag {
    CPoint start;
    std::optional<CRect> limits = {};
    CSize cell = {}; // the rectangle is shown as the whole cells that fit; 0: not divided in that direction
    std::function<void(CPoint)> onMove = {};

    // Until the button is released. Nothing after Escape, a lost capture, or when the page has closed.
    std::optional<CRect> Run(CHLEView& view) const;
};
