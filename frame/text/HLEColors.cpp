/*
 * Translates between colour values, their names and the colours that are drawn. A table of fixed
 * colours supplies the names, and what is not in it is named by its three components. The two
 * automatic values are handled before any table search or translation, since they are no real
 * colours. GetDrawnColor builds on ResolveAutoColor, so both ask for the system colours at each
 * call and follow a change of them.
 */
#include "frame/text/HLEColors.h"

#include "frame/control/ResourceIds.h"
#include "platform/com/Ole.h"
#include "platform/user/System.h"

#include <algorithm>

// In the order of lists and grids, eight to a row. Names of greys tell how much black is in them.
const HLENamedColor g_HLENamedColors[HLE_NAMED_COLOR_COUNT] = {
    {RGB(255, 255, 255), 28180}, {RGB(243, 243, 243), 28181}, {RGB(230, 230, 230), 28182},
    {RGB(224, 224, 224), 28183}, {RGB(217, 217, 217), 28184}, {RGB(204, 204, 204), 28185},
    {RGB(192, 192, 192), 28186}, {RGB(179, 179, 179), 28187}, {RGB(166, 166, 166), 28188},
    {RGB(153, 153, 153), 28190}, {RGB(140, 140, 140), 28191}, {RGB(128, 128, 128), 28192},
    {RGB(115, 115, 115), 28193}, {RGB(102, 102, 102), 28194}, {RGB(89, 89, 89), 28196},
    {RGB(76, 76, 76), 28197},    {RGB(64, 64, 64), 28198},    {RGB(51, 51, 51), 28199},
    {RGB(38, 38, 38), 28200},    {RGB(25, 25, 25), 28202},    {RGB(12, 12, 12), 28203},
    {RGB(0, 0, 0), 28204},       {RGB(153, 51, 0), 28205},    {RGB(51, 51, 0), 28206},
    {RGB(0, 51, 0), 28207},      {RGB(0, 51, 102), 28208},    {RGB(0, 0, 128), 28209},
    {RGB(51, 51, 153), 28210},   {RGB(128, 0, 0), 28211},     {RGB(255, 102, 0), 28212},
    {RGB(128, 128, 0), 28213},   {RGB(0, 128, 0), 28214},     {RGB(0, 128, 128), 28215},
    {RGB(0, 0, 255), 28216},     {RGB(102, 102, 153), 28217}, {RGB(255, 0, 0), 28218},
    {RGB(255, 153, 0), 28219},   {RGB(153, 204, 0), 28220},   {RGB(51, 153, 102), 28221},
    {RGB(51, 204, 204), 28222},  {RGB(51, 102, 255), 28223},  {RGB(128, 0, 128), 28224},
    {RGB(255, 0, 255), 28225},   {RGB(255, 204, 0), 28226},   {RGB(255, 255, 0), 28227},
    {RGB(0, 255, 0), 28228},     {RGB(0, 255, 255), 28229},   {RGB(0, 204, 255), 28230},
    {RGB(153, 51, 102), 28231},  {RGB(255, 153, 204), 28232}, {RGB(255, 204, 153), 28233},
    {RGB(255, 255, 57), 28234},  {RGB(204, 255, 204), 28235}, {RGB(204, 255, 255), 28236},
    {RGB(153, 204, 255), 28237}, {RGB(204, 153, 255), 28238},
};

CString HLEGetColorName(COLORREF color) {
    CString name;
    if (color == HLE_AUTO_TEXT || color == HLE_AUTO_BACKGROUND) {
        name.LoadString(IDS_COLOR_AUTOMATIC);
        return name;
    }
    // The whole value is compared, so only an exact match has a name: RGB(255, 0, 0) finds its
    // row, while RGB(254, 0, 0) becomes the text "RGB(254,0,0)".
    const auto named = std::ranges::find(g_HLENamedColors, color, &HLENamedColor::color);
    if (named != std::end(g_HLENamedColors))
        name.LoadString(named->nameId);
    else
        name.Format(u"RGB(%d,%d,%d)", GetRValue(color), GetGValue(color), GetBValue(color));
    return name;
}

COLORREF ResolveAutoColor(COLORREF color) {
    return color == HLE_AUTO_TEXT         ? GetSysColor(COLOR_WINDOWTEXT)
           : color == HLE_AUTO_BACKGROUND ? GetSysColor(COLOR_WINDOW)
                                          : color;
}

COLORREF GetDrawnColor(COLORREF color) {
    // The automatic values must go first: OleTranslateColor would take HLE_AUTO_TEXT, 0x80000000,
    // for the system colour with index 0. After that a value such as 0x80000005 becomes the system
    // colour with index 5, and plain RGB values stay as they are.
    COLORREF drawn = ResolveAutoColor(color);
    ::OleTranslateColor(drawn, nullptr, &drawn);
    return drawn;
}
