// Bitmaps and icons as objects, and the descriptions of pixel memory that programs hand over.
#pragma once

#include "platform/gdi/Context.h"

struct RGBQUAD {
    BYTE rgbBlue;
    BYTE rgbGreen;
    BYTE rgbRed;
    BYTE rgbReserved;
};
struct BITMAPINFOHEADER {
    DWORD biSize;
    LONG biWidth;
    LONG biHeight; // negative: the first row is the top one
    WORD biPlanes;
    WORD biBitCount;
    DWORD biCompression;
    DWORD biSizeImage;
    LONG biXPelsPerMeter;
    LONG biYPelsPerMeter;
    DWORD biClrUsed;
    DWORD biClrImportant;
};
struct BITMAPINFO {
    BITMAPINFOHEADER bmiHeader;
    RGBQUAD bmiColors[1]; // as many as the depth or biClrUsed says
};
struct BITMAP {
    LONG bmType;
    LONG bmWidth;
    LONG bmHeight;
    LONG bmWidthBytes;
    WORD bmPlanes;
    WORD bmBitsPixel;
    LPVOID bmBits; // only of CreateDIBSection
};
struct DIBSECTION {
    BITMAP dsBm;
    BITMAPINFOHEADER dsBmih;
    DWORD dsBitfields[3];
    HANDLE dshSection;
    DWORD dsOffset;
};
struct COLORMAP {
    COLORREF from;
    COLORREF to;
};
static_assert(sizeof(BITMAPINFOHEADER) == 40 && sizeof(RGBQUAD) == 4);

namespace platform {

struct ImageTemplate; // platform/core/Templates.h

struct Bitmap : DrawingObject {
    std::shared_ptr<Surface> surface;
    bool section = false; // its memory was handed out

    DWORD type() const override { return OBJ_BITMAP; }
    int describe(int size, void* description) const override;
};
HBITMAP addBitmap(std::shared_ptr<Surface> surface);
// Null for any other handle.
std::shared_ptr<Surface> surfaceOf(HBITMAP bitmap);

// Pictures as resources hold them; the depth is kept.
std::shared_ptr<Surface> surfaceFrom(const ImageTemplate& picture);

// Pixel memory as programs describe it: 1, 4, 8, 24 or 32 bits, rows padded to 4 bytes, bottom row first
// unless the height is negative. The surface may lie on that memory and must not outlive it. Null when the
// description is invalid.
std::shared_ptr<Surface> surfaceFrom(const BITMAPINFO& description, const void* bits);
std::shared_ptr<Surface> surfaceFrom(const BITMAPINFOHEADER& header, const RGBQUAD* colours,
                                     const void* bits);
const RGBQUAD* coloursOf(const BITMAPINFO& description);

struct Icon {
    std::shared_ptr<Surface> picture; // 32 bit; the fourth byte is a pixel's opacity
    std::shared_ptr<Surface> larger;  // optional: the same, drawn for finer screens
    POINT hotSpot{0, 0};
    int resourceId = 0; // of those loaded from a resource
    bool cursor = false;
    bool shared = false; // of the system or a module: DestroyIcon ignores it
};
HICON addIcon(std::shared_ptr<Icon> icon);
std::shared_ptr<Icon> findIcon(HICON handle);
std::shared_ptr<Icon> iconFrom(const ImageTemplate& picture);

} // namespace platform

inline constexpr DWORD BI_RGB = 0;
inline constexpr UINT DIB_RGB_COLORS = 0;
inline constexpr UINT IMAGE_BITMAP = 0, IMAGE_ICON = 1, IMAGE_CURSOR = 2;
inline constexpr UINT LR_DEFAULTCOLOR = 0, LR_MONOCHROME = 1, LR_DEFAULTSIZE = 0x40,
                      LR_LOADMAP3DCOLORS = 0x1000, LR_CREATEDIBSECTION = 0x2000, LR_SHARED = 0x8000;

// Rows of `bits` are padded to 2 bytes, the top one first. A size of 0 gives no bitmap.
HBITMAP CreateBitmap(int width, int height, UINT planes, UINT bitsPerPixel, const void* bits);
HBITMAP CreateCompatibleBitmap(HDC context, int width, int height);
// `bits` gets the pixel memory, which the caller may write at any time.
HBITMAP CreateDIBSection(HDC context, const BITMAPINFO* description, UINT usage, void** bits, HANDLE section,
                         DWORD offset);

// From a resource, at its own size. LR_LOADMAP3DCOLORS brings the three greys of a button to the system's
// colours.
HANDLE LoadImageW(HINSTANCE module, LPCWSTR name, UINT type, int width, int height, UINT flags);
inline HANDLE LoadImage(HINSTANCE module, LPCWSTR name, UINT type, int width, int height, UINT flags) {
    return LoadImageW(module, name, type, width, height, flags);
}
// Without a table: black, dark grey, grey and white become the colours of a button's text, shadow, face and
// light.
HBITMAP CreateMappedBitmap(HINSTANCE module, INT_PTR id, UINT flags, const COLORMAP* map, int count);

BOOL DestroyIcon(HICON icon);
inline constexpr UINT DI_NORMAL = 3;
// Width or height 0: the picture's own.
BOOL DrawIconEx(HDC context, int x, int y, HICON icon, int width, int height, UINT step, HBRUSH background,
                UINT flags);
