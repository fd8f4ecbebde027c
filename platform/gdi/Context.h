// Device contexts: where drawing goes, through which clip and origin, and with which objects. All drawing
// functions (Draw.h, Copy.h, Font.h) take one.
#pragma once

#include "platform/core/Types.h"
#include "platform/gdi/Region.h"

#include <functional>
#include <memory>
#include <optional>
#include <vector>

namespace platform {

// What a drawing handle stands for. Contexts keep what is selected into them alive.
struct DrawingObject {
    virtual ~DrawingObject() = default;
    virtual DWORD type() const = 0; // OBJ_PEN and so on
    // Implements GetObject: fills `description` when `size` suffices and returns the bytes written; null asks
    // for the size.
    virtual int describe(int size, void* description) const { return 0; }
    HGDIOBJ handle = nullptr;
    bool stock = false; // of the system: DeleteObject ignores it
};
HGDIOBJ addObject(std::shared_ptr<DrawingObject> object);
std::shared_ptr<DrawingObject> findObject(HGDIOBJ handle);
template <class T>
std::shared_ptr<T> findObjectOf(HGDIOBJ handle) {
    return std::dynamic_pointer_cast<T>(findObject(handle));
}

struct Pen;    // Draw.h
struct Brush;  // Draw.h
struct Font;   // Font.h
struct Bitmap; // Bitmap.h
class Surface;

// One surface that a context draws into. The context's device point p lies at p + offset on the surface; only
// `visible` (in device points) may be touched. A context of the screen has one for every window it crosses.
struct Target {
    std::shared_ptr<Surface> surface;
    POINT offset{0, 0};
    Region visible;
};

struct DrawState {
    POINT windowOrigin{0, 0};
    POINT viewportOrigin{0, 0};
    std::optional<Region> clip; // in device points
    std::shared_ptr<Pen> pen;
    std::shared_ptr<Brush> brush;
    std::shared_ptr<Font> font;
    std::shared_ptr<Bitmap> bitmap; // of a memory context
    POINT brushOrigin{0, 0};
    COLORREF textColour = RGB(0, 0, 0);
    COLORREF backgroundColour = RGB(255, 255, 255);
    int backgroundMode = 2; // OPAQUE
    int rop2 = 13;          // R2_COPYPEN
    UINT textAlign = 0;
    int characterExtra = 0;
    int fillMode = 1;    // ALTERNATE
    int stretchMode = 1; // BLACKONWHITE
    POINT position{0, 0};
};

// A new one starts with the stock objects, and draws nowhere until it has a target.
struct Context {
    Context();
    virtual ~Context() = default;
    HDC handle = nullptr;
    std::vector<Target> targets;
    RECT device{0, 0, 0, 0}; // the drawable rectangle in device points
    DrawState state;
    std::vector<DrawState> saved;
    HWND window = nullptr;       // of a window's context
    bool memory = false;         // draws on the bitmap that is selected into it
    int capabilities[128] = {};  // GetDeviceCaps by index, where it isn't a screen's
    std::function<void()> ended; // called when the context is released

    POINT toDevice(POINT logical) const;
    POINT toLogical(POINT device) const;
    RECT toDevice(const RECT& logical) const;
    // What drawing may touch of one target: its visible part within the clip region.
    Region paintable(const Target& target) const;
};

std::shared_ptr<Context> findContext(HDC handle);
// The window system creates its contexts here and releases them with `removeContext`.
HDC addContext(std::shared_ptr<Context> context);
void removeContext(HDC handle);

} // namespace platform

inline constexpr int DRIVERVERSION = 0, TECHNOLOGY = 2, HORZSIZE = 4, VERTSIZE = 6, HORZRES = 8, VERTRES = 10,
                     BITSPIXEL = 12, PLANES = 14, NUMCOLORS = 24, RASTERCAPS = 38, LOGPIXELSX = 88,
                     LOGPIXELSY = 90, PHYSICALWIDTH = 110, PHYSICALHEIGHT = 111, PHYSICALOFFSETX = 112,
                     PHYSICALOFFSETY = 113;

inline constexpr int DT_RASDISPLAY = 1, DT_RASPRINTER = 2; // TECHNOLOGY
inline constexpr int RC_BITBLT = 1, RC_DI_BITMAP = 0x80, RC_DIBTODEV = 0x200, RC_STRETCHBLT = 0x800,
                     RC_STRETCHDIB = 0x2000; // RASTERCAPS

inline constexpr int TRANSPARENT = 1, OPAQUE = 2;
inline constexpr int ERROR_REGION = 0, NULLREGION = 1, SIMPLEREGION = 2, COMPLEXREGION = 3;
inline constexpr int RGN_AND = 1, RGN_OR = 2, RGN_XOR = 3, RGN_DIFF = 4, RGN_COPY = 5;
inline constexpr COLORREF CLR_INVALID = 0xFFFFFFFF;
inline constexpr int MM_TEXT = 1;
inline constexpr int R2_BLACK = 1, R2_NOTMERGEPEN = 2, R2_MASKNOTPEN = 3, R2_NOTCOPYPEN = 4,
                     R2_MASKPENNOT = 5, R2_NOT = 6, R2_XORPEN = 7, R2_NOTMASKPEN = 8, R2_MASKPEN = 9,
                     R2_NOTXORPEN = 10, R2_NOP = 11, R2_MERGENOTPEN = 12, R2_COPYPEN = 13,
                     R2_MERGEPENNOT = 14, R2_MERGEPEN = 15, R2_WHITE = 16;
inline constexpr DWORD OBJ_PEN = 1, OBJ_BRUSH = 2, OBJ_DC = 3, OBJ_FONT = 6, OBJ_BITMAP = 7, OBJ_REGION = 8,
                       OBJ_MEMDC = 10;
inline constexpr int WHITE_BRUSH = 0, LTGRAY_BRUSH = 1, GRAY_BRUSH = 2, DKGRAY_BRUSH = 3, BLACK_BRUSH = 4,
                     NULL_BRUSH = 5, HOLLOW_BRUSH = 5, WHITE_PEN = 6, BLACK_PEN = 7, NULL_PEN = 8,
                     OEM_FIXED_FONT = 10, ANSI_FIXED_FONT = 11, ANSI_VAR_FONT = 12, SYSTEM_FONT = 13,
                     DEVICE_DEFAULT_FONT = 14, SYSTEM_FIXED_FONT = 16, DEFAULT_GUI_FONT = 17;

HDC CreateCompatibleDC(HDC like);
BOOL DeleteDC(HDC context);
int SaveDC(HDC context);
BOOL RestoreDC(HDC context, int saved);
int GetDeviceCaps(HDC context, int index);
HWND WindowFromDC(HDC context);

HGDIOBJ SelectObject(HDC context, HGDIOBJ object);
HGDIOBJ GetCurrentObject(HDC context, UINT type);
HGDIOBJ GetStockObject(int index);
BOOL DeleteObject(HGDIOBJ object); // FALSE while selected somewhere, and for stock objects
int GetObjectW(HGDIOBJ object, int size, void* description);
inline int GetObject(HGDIOBJ object, int size, void* description) {
    return GetObjectW(object, size, description);
}
DWORD GetObjectType(HGDIOBJ object);
BOOL UnrealizeObject(HGDIOBJ object); // brushes take their origin from the context at each call anyway

COLORREF SetTextColor(HDC context, COLORREF colour);
COLORREF GetTextColor(HDC context);
COLORREF SetBkColor(HDC context, COLORREF colour);
COLORREF GetBkColor(HDC context);
int SetBkMode(HDC context, int mode);
int SetROP2(HDC context, int operation);

int SetMapMode(HDC context, int mode); // only MM_TEXT, 1
BOOL SetViewportOrgEx(HDC context, int x, int y, POINT* former);
BOOL GetViewportOrgEx(HDC context, POINT* origin);
BOOL OffsetViewportOrgEx(HDC context, int dx, int dy, POINT* former);
BOOL SetWindowOrgEx(HDC context, int x, int y, POINT* former);
BOOL SetBrushOrgEx(HDC context, int x, int y, POINT* former);
BOOL LPtoDP(HDC context, POINT* points, int count);
BOOL DPtoLP(HDC context, POINT* points, int count);

int GetClipBox(HDC context, RECT* box); // in logical points
int SelectClipRgn(HDC context, HRGN region);
int ExtSelectClipRgn(HDC context, HRGN region, int mode);
int IntersectClipRect(HDC context, int left, int top, int right, int bottom);
int ExcludeClipRect(HDC context, int left, int top, int right, int bottom);
BOOL RectVisible(HDC context, const RECT* rectangle);
BOOL PtVisible(HDC context, int x, int y);

HRGN CreateRectRgn(int left, int top, int right, int bottom);
HRGN CreateRectRgnIndirect(const RECT* rectangle);
HRGN CreateEllipticRgn(int left, int top, int right, int bottom);
int CombineRgn(HRGN result, HRGN one, HRGN other, int mode);
int OffsetRgn(HRGN region, int dx, int dy);
int GetRgnBox(HRGN region, RECT* box);
BOOL PtInRegion(HRGN region, int x, int y);
BOOL FillRgn(HDC context, HRGN region, HBRUSH brush);
namespace platform {
Region* findRegion(HRGN region); // null for any other handle
}
