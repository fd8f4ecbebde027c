// Painting: device contexts of windows and of the screen, invalid regions, scrolling of pixels, and pictures
// of what the user sees.
#pragma once

#include "platform/core/Types.h"

#include <memory>

struct tagPAINTSTRUCT {
    HDC hdc;
    BOOL fErase; // the background is still to be erased
    RECT rcPaint;
    BOOL fRestore;
    BOOL fIncUpdate;
    BYTE rgbReserved[32];
};
using PAINTSTRUCT = tagPAINTSTRUCT;
using LPPAINTSTRUCT = PAINTSTRUCT*;

HDC BeginPaint(HWND window, PAINTSTRUCT* paint); // clipped to the invalid region, which is valid from now on
BOOL EndPaint(HWND window, const PAINTSTRUCT* paint);
HDC GetDC(HWND window);       // of the client area; null: the screen, across all windows
HDC GetWindowDC(HWND window); // with the frame
int ReleaseDC(HWND window, HDC context);

BOOL InvalidateRect(HWND window, const RECT* rectangle, BOOL erase); // null: all
BOOL ValidateRect(HWND window, const RECT* rectangle);
BOOL UpdateWindow(HWND window); // WM_PAINT now, where anything is invalid

inline constexpr UINT RDW_INVALIDATE = 0x0001, RDW_ERASE = 0x0004, RDW_VALIDATE = 0x0008,
                      RDW_NOERASE = 0x0020, RDW_NOCHILDREN = 0x0040, RDW_ALLCHILDREN = 0x0080,
                      RDW_UPDATENOW = 0x0100, RDW_ERASENOW = 0x0200, RDW_FRAME = 0x0400, RDW_NOFRAME = 0x0800;
BOOL RedrawWindow(HWND window, const RECT* rectangle, HRGN region, UINT flags);

// Moves the pixels, and the children unless `rectangle` is given; what comes into view is invalid.
BOOL ScrollWindow(HWND window, int dx, int dy, const RECT* rectangle, const RECT* clip);

namespace platform {

class Surface;

// 32-bit copies. What is invalid shows its previous pixels, as on a real screen.
std::shared_ptr<Surface> screenPicture();
std::shared_ptr<Surface> windowPicture(HWND window); // with its frame, as if nothing covered it

} // namespace platform
