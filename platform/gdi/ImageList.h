// Lists of small pictures of one size, each with a mask, and the picture that follows the pointer during a
// drag.
#pragma once

#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Context.h"

inline constexpr UINT ILC_MASK = 1, ILC_COLOR = 0, ILC_COLOR4 = 4, ILC_COLOR8 = 8, ILC_COLOR16 = 16,
                      ILC_COLOR24 = 24, ILC_COLOR32 = 32;
inline constexpr UINT ILD_NORMAL = 0, ILD_TRANSPARENT = 1, ILD_BLEND25 = 2, ILD_BLEND50 = 4, ILD_SELECTED = 4,
                      ILD_MASK = 0x10, ILD_IMAGE = 0x20, ILD_OVERLAYMASK = 0xF00;
// The picture grows on a fine screen, as texts do. Parts of it are given in pixels of the screen.
inline constexpr UINT ILD_DPISCALE = 0x4000;
inline constexpr DWORD ILS_NORMAL = 0, ILS_SATURATE = 4; // ILS_SATURATE: grey, for what is disabled
inline constexpr COLORREF CLR_NONE = 0xFFFFFFFF, CLR_DEFAULT = 0xFF000000;

struct IMAGELISTDRAWPARAMS {
    DWORD cbSize;
    HIMAGELIST himl;
    int i;
    HDC hdcDst;
    int x;
    int y;
    int cx; // 0: the whole width
    int cy;
    int xBitmap; // where the part begins inside the picture
    int yBitmap;
    COLORREF rgbBk;
    COLORREF rgbFg;
    UINT fStyle;
    DWORD dwRop;
    DWORD fState;
    DWORD Frame;
    COLORREF crEffect;
};

HIMAGELIST ImageList_Create(int width, int height, UINT flags, int initial, int grow);
BOOL ImageList_Destroy(HIMAGELIST images);
HIMAGELIST ImageList_Duplicate(HIMAGELIST images);
int ImageList_GetImageCount(HIMAGELIST images);
BOOL ImageList_GetIconSize(HIMAGELIST images, int* width, int* height);

// A bitmap as wide as several pictures adds them all. Returns the index of the first, or -1.
int ImageList_AddMasked(HIMAGELIST images, HBITMAP picture, COLORREF transparent);
int ImageList_ReplaceIcon(HIMAGELIST images, int index, HICON icon); // index -1 adds it
inline int ImageList_AddIcon(HIMAGELIST images, HICON icon) {
    return ImageList_ReplaceIcon(images, -1, icon);
}

BOOL ImageList_Draw(HIMAGELIST images, int index, HDC context, int x, int y, UINT style);
BOOL ImageList_DrawEx(HIMAGELIST images, int index, HDC context, int x, int y, int width, int height,
                      COLORREF background, COLORREF foreground, UINT style);
BOOL ImageList_DrawIndirect(IMAGELISTDRAWPARAMS* parameters);

// One drag at a time. Points are relative to the window that DragEnter names, or to the screen.
BOOL ImageList_BeginDrag(HIMAGELIST images, int index, int hotX, int hotY);
void ImageList_EndDrag();
BOOL ImageList_DragEnter(HWND window, int x, int y);
BOOL ImageList_DragLeave(HWND window);
BOOL ImageList_DragMove(int x, int y);
BOOL ImageList_DragShowNolock(BOOL show);
HIMAGELIST ImageList_GetDragImage(POINT* position, POINT* hotSpot);

namespace platform {

// The picture is not part of any window: the code that shows the screen draws it last, so moving it repaints
// no window.
struct DragImage {
    HIMAGELIST images = nullptr; // null while nothing is dragged
    int index = 0;
    POINT hotSpot{0, 0};
    HWND window = nullptr;
    POINT position{0, 0};
    bool visible = false;
};
const DragImage& dragImage();

} // namespace platform
