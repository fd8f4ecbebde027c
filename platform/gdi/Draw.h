// Lines, areas, pens and brushes, and the frames and buttons that all controls share.
#pragma once

#include "platform/gdi/Context.h"

namespace platform {

struct Pen : DrawingObject {
    UINT style = 0; // PS_x
    int width = 1;  // 0 means 1
    COLORREF colour = 0;
    bool geometric = false; // keeps its dashes at any width; other pens wider than a pixel are solid

    DWORD type() const override { return OBJ_PEN; }
};

struct Brush : DrawingObject {
    UINT style = 0; // BS_x
    COLORREF colour = 0;
    int systemColour = -1;            // COLOR_x, which then replaces `colour` and may change
    std::shared_ptr<Surface> pattern; // repeated in both directions from the context's brush origin

    DWORD type() const override { return OBJ_BRUSH; }
};

// Also understands COLOR_x + 1 in place of a handle.
std::shared_ptr<Brush> findBrush(HBRUSH handle);
// The system's own brush of COLOR_x: never deleted, follows changes of the colour.
HBRUSH systemBrush(int colour);
COLORREF systemColour(int index); // COLOR_x; black for any other

} // namespace platform

inline constexpr UINT PS_SOLID = 0, PS_DASH = 1, PS_DOT = 2, PS_DASHDOT = 3, PS_DASHDOTDOT = 4, PS_NULL = 5,
                      PS_INSIDEFRAME = 6;
inline constexpr UINT BS_SOLID = 0, BS_NULL = 1, BS_HOLLOW = 1, BS_PATTERN = 3;

inline constexpr UINT PS_STYLE_MASK = 0xF, PS_COSMETIC = 0, PS_GEOMETRIC = 0x10000;

struct LOGBRUSH {
    UINT lbStyle;
    COLORREF lbColor;
    ULONG_PTR lbHatch;
};

HPEN CreatePen(int style, int width, COLORREF colour);
// Solid brushes and the predefined dash patterns only. Ends and joins are round.
HPEN ExtCreatePen(DWORD style, DWORD width, const LOGBRUSH* brush, DWORD dashCount, const DWORD* dashes);
HBRUSH CreateSolidBrush(COLORREF colour);
// Of a bitmap without colours of its own, 0 bits paint in the text colour and 1 bits in the background
// colour.
HBRUSH CreatePatternBrush(HBITMAP pattern);

// Raster operations: the byte at bits 16 to 23 is the truth table over pattern, source and destination.
inline constexpr DWORD SRCCOPY = 0x00CC0020, SRCPAINT = 0x00EE0086, SRCAND = 0x008800C6,
                       SRCINVERT = 0x00660046, SRCERASE = 0x00440328, NOTSRCCOPY = 0x00330008,
                       NOTSRCERASE = 0x001100A6, MERGECOPY = 0x00C000CA, MERGEPAINT = 0x00BB0226,
                       PATCOPY = 0x00F00021, PATPAINT = 0x00FB0A09, PATINVERT = 0x005A0049,
                       DSTINVERT = 0x00550009, BLACKNESS = 0x00000042, WHITENESS = 0x00FF0062;

int FillRect(HDC context, const RECT* rectangle, HBRUSH brush);
int FrameRect(HDC context, const RECT* rectangle, HBRUSH brush); // one pixel wide
BOOL PatBlt(HDC context, int x, int y, int width, int height, DWORD operation);
BOOL Rectangle(HDC context, int left, int top, int right, int bottom);
// Counterclockwise along the ellipse in the rectangle, between the rays from its centre through the two
// points; all the way round when both are the same ray.
BOOL Arc(HDC context, int left, int top, int right, int bottom, int startX, int startY, int endX, int endY);
inline constexpr int ALTERNATE = 1, WINDING = 2;
int SetPolyFillMode(HDC context, int mode);
BOOL Polygon(HDC context, const POINT* points, int count);
BOOL Polyline(HDC context, const POINT* points, int count);
BOOL MoveToEx(HDC context, int x, int y, POINT* former);
BOOL GetCurrentPositionEx(HDC context, POINT* position);
BOOL LineTo(HDC context, int x, int y);                 // without its last point
BOOL DrawFocusRect(HDC context, const RECT* rectangle); // a second call erases it

inline constexpr UINT BDR_RAISEDOUTER = 1, BDR_SUNKENOUTER = 2, BDR_RAISEDINNER = 4, BDR_SUNKENINNER = 8,
                      BDR_OUTER = 3, BDR_INNER = 12, EDGE_RAISED = 5, EDGE_SUNKEN = 10, EDGE_ETCHED = 6,
                      EDGE_BUMP = 9;
inline constexpr UINT BF_LEFT = 1, BF_TOP = 2, BF_RIGHT = 4, BF_BOTTOM = 8, BF_RECT = 15, BF_MIDDLE = 0x0800,
                      BF_SOFT = 0x1000, BF_ADJUST = 0x2000, BF_FLAT = 0x4000, BF_MONO = 0x8000;
BOOL DrawEdge(HDC context, RECT* rectangle, UINT edge, UINT flags);

inline constexpr UINT DFC_CAPTION = 1, DFC_MENU = 2, DFC_SCROLL = 3, DFC_BUTTON = 4;
inline constexpr UINT DFCS_CAPTIONCLOSE = 0, DFCS_CAPTIONMIN = 1, DFCS_CAPTIONMAX = 2,
                      DFCS_CAPTIONRESTORE = 3, DFCS_CAPTIONHELP = 4;
inline constexpr UINT DFCS_MENUARROW = 0, DFCS_MENUCHECK = 1, DFCS_MENUBULLET = 2, DFCS_MENUARROWRIGHT = 4;
inline constexpr UINT DFCS_SCROLLUP = 0, DFCS_SCROLLDOWN = 1, DFCS_SCROLLLEFT = 2, DFCS_SCROLLRIGHT = 3,
                      DFCS_SCROLLCOMBOBOX = 5, DFCS_SCROLLSIZEGRIP = 8;
inline constexpr UINT DFCS_BUTTONCHECK = 0, DFCS_BUTTONRADIO = 4, DFCS_BUTTON3STATE = 8, DFCS_BUTTONPUSH = 16;
inline constexpr UINT DFCS_INACTIVE = 0x100, DFCS_PUSHED = 0x200, DFCS_CHECKED = 0x400,
                      DFCS_TRANSPARENT = 0x800, DFCS_HOT = 0x1000, DFCS_ADJUSTRECT = 0x2000,
                      DFCS_FLAT = 0x4000, DFCS_MONO = 0x8000;
// The faces of buttons, boxes, arrows and marks. Arrows and marks of DFC_MENU are drawn in the context's text
// colour on what is there; a push button with DFCS_FLAT shows its face only while it is hot, pushed or
// checked.
BOOL DrawFrameControl(HDC context, RECT* rectangle, UINT kind, UINT state);
namespace platform {
inline constexpr UINT defaultButton = 0x10000; // more `state`: the push button that Enter presses
COLORREF mixed(COLORREF one, COLORREF other, int percentOfOther);
} // namespace platform
