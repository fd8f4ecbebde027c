// Colours as the text editor and all colour pickers know them: a COLORREF, or one of two values for
// "automatic".
#pragma once

#include "platform/core/Text.h"

inline constexpr COLORREF HLE_AUTO_TEXT = 0x80000000;       // drawn as the system draws text
inline constexpr COLORREF HLE_AUTO_BACKGROUND = 0xFF000002; // drawn in the system's window colour

struct HLENamedColor {
    COLORREF color;
    UINT nameId;
};
inline constexpr int HLE_NAMED_COLOR_COUNT = 56;
extern const HLENamedColor g_HLENamedColors[HLE_NAMED_COLOR_COUNT];

CString HLEGetColorName(COLORREF color);
COLORREF ResolveAutoColor(COLORREF color); // leaves all others as they are
COLORREF GetDrawnColor(COLORREF color);    // resolves system colours too, which hosts may put
