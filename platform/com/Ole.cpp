#include "platform/com/Ole.h"

#include "platform/core/Machine.h"

using namespace platform;

HRESULT OleTranslateColor(OLE_COLOR colour, HPALETTE, COLORREF* result) {
    COLORREF translated = colour;
    if ((colour & 0xFF000000) == 0x80000000) { // a system colour
        const auto& colours = machine().colours;
        if ((colour & 0xFFFFFF) >= colours.size())
            return E_INVALIDARG;
        translated = colours[colour & 0xFFFFFF];
    } else if (colour > 0x02FFFFFF) // 1 and 2 in the high byte ask for a palette, which no surface has
        return E_INVALIDARG;
    if (result)
        *result = translated & 0xFFFFFF;
    return S_OK;
}
