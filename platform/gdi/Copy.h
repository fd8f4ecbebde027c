// Copies of pixels between contexts and from memory: plain, combined, stretched, blended.
#pragma once

#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Context.h"
#include "platform/gdi/Draw.h"

struct BLENDFUNCTION {
    BYTE BlendOp;
    BYTE BlendFlags;
    BYTE SourceConstantAlpha;
    BYTE AlphaFormat;
};
inline constexpr BYTE AC_SRC_OVER = 0;

inline constexpr int BLACKONWHITE = 1, WHITEONBLACK = 2, COLORONCOLOR = 3, HALFTONE = 4;
int SetStretchBltMode(HDC context, int mode); // HALFTONE averages, the others take the nearest pixel

// What lies outside the source stays untouched. Where the source has no colours of its own, 0 becomes the
// target's text colour and 1 its background colour.
BOOL BitBlt(HDC target, int x, int y, int width, int height, HDC source, int sourceX, int sourceY,
            DWORD operation);
// A negative width or height on one side mirrors.
BOOL StretchBlt(HDC target, int x, int y, int width, int height, HDC source, int sourceX, int sourceY,
                int sourceWidth, int sourceHeight, DWORD operation);
// The source's upper left, upper right and lower left corners go to the three points. Only upright
// rectangles are supported as targets (turns by 90 degrees, mirror images), and no mask.
BOOL PlgBlt(HDC target, const POINT* corners, HDC source, int sourceX, int sourceY, int width, int height,
            HBITMAP mask, int maskX, int maskY);
// The source point is counted as the bits lie in memory: from the bottom unless the height is negative. Both
// return the number of rows copied.
int StretchDIBits(HDC target, int x, int y, int width, int height, int sourceX, int sourceY, int sourceWidth,
                  int sourceHeight, const void* bits, const BITMAPINFO* description, UINT usage,
                  DWORD operation);
int SetDIBitsToDevice(HDC target, int x, int y, DWORD width, DWORD height, int sourceX, int sourceY,
                      UINT firstRow, UINT rows, const void* bits, const BITMAPINFO* description, UINT usage);
// Constant alpha only: (source * alpha + target * (255 - alpha) + 127) / 255. Also the entry point
// "AlphaBlend" of "msimg32.dll".
BOOL AlphaBlend(HDC target, int x, int y, int width, int height, HDC source, int sourceX, int sourceY,
                int sourceWidth, int sourceHeight, BLENDFUNCTION blend);
