// Helpers of the text engine that the library's pickers, dialogs and verifier share.
#pragma once

#include "toolkit/engine/LLERecords.h"

struct LLEUtils {
    static void FillRect(HDC context, const RECT& rectangle, COLORREF ground, const _LS_PATTERN& pattern);

    // Exact inverses. To the original, LLE_DIRECTION_DOWNWARDS turns (x, y) into (-y, x) and _UPWARDS into
    // (y, -x); other directions change nothing. Sizes swap, rectangles are ordered.
    static void ORIGINALtoHORIZONTAL(int direction, RECT& rectangle);
    static void ORIGINALtoHORIZONTAL(int direction, POINT& point);
    static void ORIGINALtoHORIZONTAL(int direction, SIZE& size);
    static void HORIZONTALtoORIGINAL(int direction, RECT& rectangle);
    static void HORIZONTALtoORIGINAL(int direction, POINT& point);
    static void HORIZONTALtoORIGINAL(int direction, SIZE& size);

    // The start number between the two texts. Letters repeat: 27 is AA.
    static LLEString GetNumberingString(const _LS_BULLETS& list);
    static WCHAR GetBulletChar(const _LS_BULLETS& list, LLEString& face); // an installed face that has it
};
