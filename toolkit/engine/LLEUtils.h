// Drawing helpers of the text engine that the library's pickers and dialogs share.
#pragma once

#include "platform/core/Types.h"

// Shading: 1 none, 2 solid, 3 to 13 dots of 5, 10, 20, 25, 30, 40, 50, 60, 70, 80 and 90 per cent, 14
// horizontal, 15 vertical, 16 falling, 17 rising lines, 18 grid, 19 trellis, 20 thick horizontal, 21 thick
// vertical lines.
struct _LS_PATTERN {
    int number;
    COLORREF colour;
};
inline constexpr int LLE_PATTERN_COUNT = 21;

struct LLEUtils {
    static void FillRect(HDC context, const RECT& rectangle, COLORREF ground, const _LS_PATTERN& pattern);
};
