// Points, sizes and rectangles with arithmetic, and wrappers of drawing handles: contexts, pens, brushes,
// fonts, bitmaps, regions, image lists and menus.
#pragma once

#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Context.h"
#include "platform/gdi/Copy.h"
#include "platform/gdi/Draw.h"
#include "platform/gdi/Font.h"
#include "platform/gdi/ImageList.h"
#include "platform/gdi/Printer.h"
#include "platform/mfc/Object.h"
#include "platform/user/Menu.h"
#include "platform/user/OwnerDraw.h"
#include "platform/user/Paint.h"

#include <concepts>

// CFont and CBitmap name this type in their parameters before it is defined.
class CDC;
class CWnd;

// ---- geometry ---------------------------------------------------------------------------------------------

class CSize : public tagSIZE {
public:
    // The base has no constructor, so a plain SIZE starts undefined where this one starts at zero.
    CSize() : tagSIZE{0, 0} {}
    CSize(int width, int height) : tagSIZE{width, height} {}
    // Implicit, so that the results of system calls and the arithmetic below mix freely.
    CSize(SIZE size) : tagSIZE(size) {}
    // Explicit, so that a position isn't taken for an extent by accident.
    explicit CSize(POINT point) : tagSIZE{point.x, point.y} {}

    void SetSize(int width, int height) { *this = CSize(width, height); }
    bool operator==(const CSize& other) const { return cx == other.cx && cy == other.cy; }
    // Taking the plain SIZE lets both SIZE and CSize stand on the right.
    CSize operator+(SIZE other) const { return {cx + other.cx, cy + other.cy}; }
    CSize operator-(SIZE other) const { return {cx - other.cx, cy - other.cy}; }
};

class CPoint : public tagPOINT {
public:
    CPoint() : tagPOINT{0, 0} {}
    CPoint(int x, int y) : tagPOINT{x, y} {}
    // Implicit, so that a POINT from a message or structure can be used directly.
    CPoint(POINT point) : tagPOINT(point) {}
    explicit CPoint(SIZE size) : tagPOINT{size.cx, size.cy} {}
    // As messages carry it: x in the low, y in the high 16 bits, both signed.
    explicit CPoint(LPARAM packed) : tagPOINT{GET_X_LPARAM(packed), GET_Y_LPARAM(packed)} {}

    void SetPoint(int newX, int newY) { *this = CPoint(newX, newY); }
    bool operator==(const CPoint& other) const { return x == other.x && y == other.y; }
    // Moving a point by a size gives a point again.
    CPoint operator+(SIZE by) const { return {x + by.cx, y + by.cy}; }
    CPoint operator-(SIZE by) const { return {x - by.cx, y - by.cy}; }
    CPoint operator+(POINT by) const { return {x + by.x, y + by.y}; }
    // The distance between two points is a size: (10, 8) minus (4, 3) is 6 wide and 5 high.
    CSize operator-(POINT other) const { return {x - other.x, y - other.y}; }
    CPoint operator-() const { return {-x, -y}; }
    CPoint& operator+=(SIZE by) { return *this = *this + by; }
    CPoint& operator-=(SIZE by) { return *this = *this - by; }
    CPoint& operator+=(POINT by) { return *this = *this + by; }
    // Built by hand because subtracting a POINT with the operator gives a CSize, which converts to
    // a point only explicitly.
    CPoint& operator-=(POINT by) { return *this = CPoint(x - by.x, y - by.y); }
};

// Adds no fields to RECT, so its address can be given to the system's functions. Right and bottom
// lie just outside the area.
class CRect : public tagRECT {
public:
    CRect() : tagRECT{0, 0, 0, 0} {}
    CRect(int l, int t, int r, int b) : tagRECT{l, t, r, b} {}
    CRect(const RECT& rectangle) : tagRECT(rectangle) {}
    // Reads through the pointer, so it must not be null.
    CRect(LPCRECT rectangle) : tagRECT(*rectangle) {}
    // The corner is the top left one: (10, 20) with a size of 30 by 40 ends at (40, 60).
    CRect(POINT corner, SIZE size) : CRect(corner.x, corner.y, corner.x + size.cx, corner.y + size.cy) {}
    CRect(POINT topLeft, POINT bottomRight) : CRect(topLeft.x, topLeft.y, bottomRight.x, bottomRight.y) {}

    // Lets a rectangle be passed without & where a function wants a pointer to fill or read.
    operator LPRECT() { return this; }
    operator LPCRECT() const { return this; }

    // Negative while left lies beyond right; NormalizeRect puts that in order.
    int Width() const { return right - left; }
    int Height() const { return bottom - top; }
    CSize Size() const { return {Width(), Height()}; }
    CPoint TopLeft() const { return {left, top}; }
    CPoint BottomRight() const { return {right, bottom}; }
    // Integer division drops the half: from 0 to 5 the middle is 2.
    CPoint CenterPoint() const { return {(left + right) / 2, (top + bottom) / 2}; }
    // True as soon as the width or height is zero or negative, wherever the rectangle lies.
    BOOL IsRectEmpty() const { return ::IsRectEmpty(this); }
    // Stricter than IsRectEmpty, as the four coordinates must be 0: (5, 5, 5, 9) is empty but not
    // null.
    BOOL IsRectNull() const { return *this == CRect(); }
    // Points on the left and top edges count as inside, those on the right and bottom edges don't.
    BOOL PtInRect(POINT point) const { return ::PtInRect(this, point); }
    BOOL EqualRect(LPCRECT other) const { return ::EqualRect(this, other); }

    void SetRect(int l, int t, int r, int b) { *this = CRect(l, t, r, b); }
    void SetRectEmpty() { *this = CRect(); }
    // Positive values push each side outwards: (10, 10, 20, 20) by 1, 2, 3, 4 becomes (9, 8, 23,
    // 24). The sums are computed before SetRect assigns, so no side sees a changed one.
    void InflateRect(int l, int t, int r, int b) { SetRect(left - l, top - t, right + r, bottom + b); }
    // Applies to both sides, so the width grows by twice x.
    void InflateRect(int x, int y) { InflateRect(x, y, x, y); }
    void InflateRect(SIZE by) { InflateRect(by.cx, by.cy); }
    void DeflateRect(int l, int t, int r, int b) { InflateRect(-l, -t, -r, -b); }
    void DeflateRect(int x, int y) { InflateRect(-x, -y); }
    // The fields of `by` are margins for the four sides here, not an area.
    void DeflateRect(LPCRECT by) { DeflateRect(by->left, by->top, by->right, by->bottom); }
    void OffsetRect(int dx, int dy) { SetRect(left + dx, top + dy, right + dx, bottom + dy); }
    void OffsetRect(POINT by) { OffsetRect(by.x, by.y); }
    void OffsetRect(SIZE by) { OffsetRect(by.cx, by.cy); }
    // Shifts both vertical edges by the same distance, which keeps the width.
    void MoveToX(int x) { OffsetRect(x - left, 0); }
    void MoveToY(int y) { OffsetRect(0, y - top); }
    void MoveToXY(int x, int y) { OffsetRect(x - left, y - top); }
    void MoveToXY(POINT to) { MoveToXY(to.x, to.y); }
    void NormalizeRect();
    // Without an overlap the rectangle becomes (0, 0, 0, 0) and the result is FALSE.
    BOOL IntersectRect(LPCRECT one, LPCRECT other) { return ::IntersectRect(this, one, other); }
    // An empty rectangle adds nothing, so the union with one is the other rectangle.
    BOOL UnionRect(LPCRECT one, LPCRECT other) { return ::UnionRect(this, one, other); }

    bool operator==(const CRect& other) const { return ::EqualRect(this, &other) != 0; }
    // The comma operator performs the shift and then yields the rectangle for chaining.
    CRect& operator+=(POINT by) { return OffsetRect(by), *this; }
    CRect& operator+=(SIZE by) { return OffsetRect(by), *this; }
    CRect& operator-=(POINT by) { return OffsetRect(-by.x, -by.y), *this; }
    CRect& operator-=(SIZE by) { return OffsetRect(-by.cx, -by.cy), *this; }
    // The intersection is complete in a temporary before it is assigned, so `other` may be this
    // same rectangle.
    CRect& operator&=(const RECT& other) { return *this = *this & other; }
    CRect& operator|=(const RECT& other) { return *this = *this | other; }
    // Works on a copy, which leaves the operands as they were.
    CRect operator+(POINT by) const { return CRect(*this) += by; }
    CRect operator+(SIZE by) const { return CRect(*this) += by; }
    CRect operator-(POINT by) const { return CRect(*this) -= by; }
    CRect operator-(SIZE by) const { return CRect(*this) -= by; }
    CRect operator&(const RECT& other) const {
        // The return value of the call isn't needed: a missing overlap shows as an empty result.
        CRect result;
        result.IntersectRect(this, &other);
        return result;
    }
    CRect operator|(const RECT& other) const {
        CRect result;
        result.UnionRect(this, &other);
        return result;
    }
};

// ---- drawing objects --------------------------------------------------------------------------------------

// Each owns its handle and deletes it, unless it was detached. `FromHandle` of each class returns a
// non-owning wrapper that lives at least as long as the handle.
class CGdiObject : public CObject {
    DECLARE_DYNAMIC(CGdiObject)
public:
    CGdiObject() = default;
    // A copy would hold the same handle, and both destructors would delete it.
    CGdiObject(const CGdiObject&) = delete;
    CGdiObject& operator=(const CGdiObject&) = delete;
    ~CGdiObject() override { DeleteObject(); }

    // Null when nothing is attached; the destructor then does nothing.
    HGDIOBJ m_hObject = nullptr;
    HGDIOBJ GetSafeHandle() const { return m_hObject; }

    BOOL Attach(HGDIOBJ object) {
        // Only replaces the field. An object still held must be deleted or detached beforehand, or
        // nobody owns it any more.
        m_hObject = object;
        return object != nullptr;
    }
    // Hands the ownership to the caller, so the destructor won't delete the object.
    HGDIOBJ Detach() { return std::exchange(m_hObject, nullptr); }
    // Detach clears the field before the deletion, so a second call returns FALSE and touches
    // nothing. An object should be selected out of its contexts first.
    BOOL DeleteObject() { return m_hObject && ::DeleteObject(Detach()); }
    // Returns the number of bytes written, 0 on failure.
    int GetObject(int size, void* description) const { return ::GetObjectW(m_hObject, size, description); }
    // Stock objects belong to the system, and deleting one has no effect, so the destructor needs
    // no special case.
    BOOL CreateStockObject(int index) { return Attach(::GetStockObject(index)); }
    BOOL UnrealizeObject() { return ::UnrealizeObject(m_hObject); }
};

class CPen : public CGdiObject {
    DECLARE_DYNAMIC(CPen)
public:
    CPen() = default;
    // A constructor can't report failure; m_hObject is null afterwards if the pen wasn't made.
    CPen(int style, int width, COLORREF colour) { CreatePen(style, width, colour); }
    static CPen* FromHandle(HPEN pen);

    BOOL CreatePen(int style, int width, COLORREF colour) {
        return Attach(::CreatePen(style, width, colour));
    }
    // A template, so that a literal 0 as the third argument can only be a colour. With an ordinary
    // pointer parameter it could be a null pointer just as well, and the call would be ambiguous.
    template <std::same_as<LOGBRUSH> Brush>
    BOOL CreatePen(int style, int width, const Brush* brush) {
        // The last two arguments hold the lengths of custom dashes. None are passed, which rules
        // out PS_USERSTYLE.
        return Attach(::ExtCreatePen(DWORD(style), DWORD(width), brush, 0, nullptr));
    }
};

// Needed for the parameter of CreatePatternBrush, as the class follows further down.
class CBitmap;

class CBrush : public CGdiObject {
    DECLARE_DYNAMIC(CBrush)
public:
    CBrush() = default;
    // Explicit, as a COLORREF is a plain number and any integer would otherwise turn into a brush.
    explicit CBrush(COLORREF colour) { CreateSolidBrush(colour); }
    static CBrush* FromHandle(HBRUSH brush);
    // Null without a brush, so an empty object can be passed where a null brush is allowed.
    operator HBRUSH() const { return static_cast<HBRUSH>(m_hObject); }

    BOOL CreateSolidBrush(COLORREF colour) { return Attach(::CreateSolidBrush(colour)); }
    BOOL CreatePatternBrush(CBitmap* pattern);
};

class CFont : public CGdiObject {
    DECLARE_DYNAMIC(CFont)
public:
    static CFont* FromHandle(HFONT font);

    // The system picks the nearest font it has, so success doesn't mean that the named face was
    // found.
    BOOL CreateFontIndirect(const LOGFONT* description) { return Attach(::CreateFontIndirectW(description)); }
    BOOL CreateFont(int height, int width, int escapement, int orientation, int weight, BYTE italic,
                    BYTE underline, BYTE strikeOut, BYTE charSet, BYTE outPrecision, BYTE clipPrecision,
                    BYTE quality, BYTE pitchAndFamily, LPCWSTR face) {
        return Attach(::CreateFontW(height, width, escapement, orientation, weight, italic, underline,
                                    strikeOut, charSet, outPrecision, clipPrecision, quality, pitchAndFamily,
                                    face));
    }
    // In tenths of a point, on the screen or on `context`.
    BOOL CreatePointFont(int size, LPCWSTR face, CDC* context = nullptr);
    // Tells what was asked for when the font was created, not which face the system chose. 0 means
    // failure.
    int GetLogFont(LOGFONT* description) const { return GetObject(sizeof(LOGFONT), description); }
};

class CBitmap : public CGdiObject {
    DECLARE_DYNAMIC(CBitmap)
public:
    static CBitmap* FromHandle(HBITMAP bitmap);
    operator HBITMAP() const { return static_cast<HBITMAP>(m_hObject); }

    // From the current language, or what it lacks from the library.
    BOOL LoadBitmap(UINT id);
    // The map replaces colours while loading. Without one, the standard button greys are turned
    // into the current system colours.
    BOOL LoadMappedBitmap(UINT id, UINT flags = 0, const COLORMAP* map = nullptr, int count = 0);
    BOOL CreateBitmap(int width, int height, UINT planes, UINT bitsPerPixel, const void* bits) {
        // Each row of `bits` must be padded to a multiple of 16 bits: 10 pixels at 1 bit take 2
        // bytes.
        return Attach(::CreateBitmap(width, height, planes, bitsPerPixel, bits));
    }
    BOOL CreateCompatibleBitmap(CDC* like, int width, int height);
    // Gives the dimensions and format; for a bitmap made here by CreateBitmap the pointer to the
    // bits remains null.
    int GetBitmap(BITMAP* description) const { return GetObject(sizeof(BITMAP), description); }
};

class CRgn : public CGdiObject {
    DECLARE_DYNAMIC(CRgn)
public:
    operator HRGN() const { return static_cast<HRGN>(m_hObject); }

    BOOL CreateRectRgn(int left, int top, int right, int bottom) {
        // Right and bottom are excluded, as with rectangles.
        return Attach(::CreateRectRgn(left, top, right, bottom));
    }
    BOOL CreateRectRgnIndirect(LPCRECT rectangle) { return Attach(::CreateRectRgnIndirect(rectangle)); }
    BOOL CreateEllipticRgn(int left, int top, int right, int bottom) {
        return Attach(::CreateEllipticRgn(left, top, right, bottom));
    }
    int CombineRgn(const CRgn* one, const CRgn* other, int mode) {
        // The result is written into the region already held here, so one must have been created
        // before. `one` must not be null; `other` may be null for RGN_COPY, which ignores it.
        return ::CombineRgn(*this, *one, other ? HRGN(*other) : nullptr, mode);
    }
    // Copies the shape, not the handle, so both objects go on owning a region each.
    int CopyRgn(const CRgn* source) { return CombineRgn(source, nullptr, RGN_COPY); }
    // Returns the kind of region, or ERROR, which is 0.
    int OffsetRgn(int dx, int dy) { return ::OffsetRgn(*this, dx, dy); }
};

// ---- contexts ---------------------------------------------------------------------------------------------

// Draws on the output handle and queries the attribute handle; usually they are the same. Either may be null:
// calls to a null handle have no effect.
class CDC : public CObject {
    DECLARE_DYNAMIC(CDC)
public:
    CDC() = default;
    // Copying would leave two owners of one context.
    CDC(const CDC&) = delete;
    CDC& operator=(const CDC&) = delete;
    // Suits contexts that were created. One that was borrowed from a window must be detached
    // before this runs, as the classes below do.
    ~CDC() override { DeleteDC(); }
    static CDC* FromHandle(HDC context);

    HDC m_hDC = nullptr;
    // Answers questions about fonts, colours and mapping. It is never deleted by this class, so a
    // handle of its own remains the business of whoever set it.
    HDC m_hAttribDC = nullptr;
    BOOL m_bPrinting = FALSE;
    // Gives the output handle, so system functions called with the object draw rather than
    // measure.
    operator HDC() const { return m_hDC; }
    HDC GetSafeHdc() const { return m_hDC; }
    BOOL IsPrinting() const { return m_bPrinting; }
    CWnd* GetWindow() const;

    BOOL Attach(HDC context);
    HDC Detach();
    // A null `like` gives a context compatible with the screen. The new one holds a 1 by 1
    // monochrome bitmap, so a larger one has to be selected before drawing.
    BOOL CreateCompatibleDC(CDC* like) { return Attach(::CreateCompatibleDC(like ? like->m_hDC : nullptr)); }
    // Deletes the output handle only. Detach also clears the attribute handle, so no later query
    // uses a dead context that both fields shared.
    BOOL DeleteDC() { return m_hDC && ::DeleteDC(Detach()); }

    // The output functions that a derived context may override.
    virtual BOOL PtVisible(int x, int y) const { return ::PtVisible(m_hDC, x, y); }
    // True if some part of the rectangle lies within the clipping area.
    virtual BOOL RectVisible(LPCRECT rectangle) const { return ::RectVisible(m_hDC, rectangle); }
    virtual BOOL TextOut(int x, int y, LPCWSTR text, int count) {
        return ::TextOutW(m_hDC, x, y, text, count);
    }
    virtual BOOL ExtTextOut(int x, int y, UINT options, LPCRECT rectangle, LPCWSTR text, UINT count,
                            int* advances) {
        // `advances` holds the distance from each character to the next; null takes them from the
        // font.
        return ::ExtTextOutW(m_hDC, x, y, options, rectangle, text, count, advances);
    }
    virtual CSize TabbedTextOut(int x, int y, LPCWSTR text, int count, int tabCount, int* tabs, int origin);
    virtual int DrawText(LPCWSTR text, int count, LPRECT rectangle, UINT format) {
        // With DT_CALCRECT nothing is drawn and `rectangle` is changed to fit the text, hence the
        // writable pointer.
        return ::DrawTextW(m_hDC, text, count, rectangle, format);
    }
    virtual int DrawTextEx(LPWSTR text, int count, LPRECT rectangle, UINT format,
                           DRAWTEXTPARAMS* parameters) {
        // The text is writable because DT_MODIFYSTRING lets the call put the shortened form with
        // its ellipsis there.
        return ::DrawTextExW(m_hDC, text, count, rectangle, format, parameters);
    }
    virtual BOOL GrayString(CBrush* brush, GRAYSTRINGPROC output, LPARAM data, int count, int x, int y,
                            int width, int height) {
        // A null brush stands for the one that window text is drawn with.
        return ::GrayStringW(m_hDC, brush ? HBRUSH(*brush) : nullptr, output, data, count, x, y, width,
                             height);
    }
    virtual int Escape(int function, int size, LPCSTR input, void* output) {
        return ::Escape(m_hDC, function, size, input, output);
    }

    // The CString forms go through the virtual functions, so an override receives their text as
    // well.
    BOOL TextOut(int x, int y, const CString& text) { return TextOut(x, y, text, text.GetLength()); }
    BOOL ExtTextOut(int x, int y, UINT options, LPCRECT rectangle, const CString& text, int* advances) {
        return ExtTextOut(x, y, options, rectangle, text, UINT(text.GetLength()), advances);
    }
    int DrawText(const CString& text, LPRECT rectangle, UINT format) {
        // The length is passed along, so a null character inside the string doesn't end the text.
        return DrawText(text, text.GetLength(), rectangle, format);
    }

    int SaveDC() {
        // Saves both handles, which keeps their stacks equally deep for RestoreDC. The number
        // returned is that of the attribute handle if there is one.
        return onBoth([](HDC dc) { return ::SaveDC(dc); });
    }
    BOOL RestoreDC(int saved);

    // Returns the former pen, which the caller keeps in order to select it again before the new
    // one is deleted. The overloads for the other kinds work alike.
    CPen* SelectObject(CPen* pen) { return CPen::FromHandle(select<HPEN>(pen)); }
    CBrush* SelectObject(CBrush* brush) { return CBrush::FromHandle(select<HBRUSH>(brush)); }
    CFont* SelectObject(CFont* font) { return CFont::FromHandle(select<HFONT>(font)); }
    CBitmap* SelectObject(CBitmap* bitmap) { return CBitmap::FromHandle(select<HBITMAP>(bitmap)); }
    CGdiObject* SelectStockObject(int index);

    // The setters reach both handles, so that what is measured on one agrees with what is drawn on
    // the other. They return the former value.
    COLORREF SetTextColor(COLORREF colour) {
        return onBoth([&](HDC dc) { return ::SetTextColor(dc, colour); });
    }
    COLORREF SetBkColor(COLORREF colour) {
        return onBoth([&](HDC dc) { return ::SetBkColor(dc, colour); });
    }
    int SetBkMode(int mode) {
        return onBoth([&](HDC dc) { return ::SetBkMode(dc, mode); });
    }
    int SetROP2(int operation) {
        return onBoth([&](HDC dc) { return ::SetROP2(dc, operation); });
    }
    UINT SetTextAlign(UINT alignment) {
        return onBoth([&](HDC dc) { return ::SetTextAlign(dc, alignment); });
    }
    int SetStretchBltMode(int mode) {
        return onBoth([&](HDC dc) { return ::SetStretchBltMode(dc, mode); });
    }
    int SetTextCharacterExtra(int extra) {
        // Extra spacing changes the width of text, so GetTextExtent is right only if the attribute
        // handle learns of it too.
        return onBoth([&](HDC dc) { return ::SetTextCharacterExtra(dc, extra); });
    }
    int SetMapMode(int mode) {
        return onBoth([&](HDC dc) { return ::SetMapMode(dc, mode); });
    }
    // Queries read the attribute handle, to which the setters above have written the same value.
    COLORREF GetTextColor() const { return ::GetTextColor(m_hAttribDC); }
    COLORREF GetBkColor() const { return ::GetBkColor(m_hAttribDC); }
    int GetDeviceCaps(int index) const { return ::GetDeviceCaps(m_hAttribDC, index); }

    CPoint SetViewportOrg(int x, int y) { return origin(&::SetViewportOrgEx, x, y); }
    CPoint SetViewportOrg(POINT point) { return SetViewportOrg(point.x, point.y); }
    // Relative to the present origin, so it matters that onBoth treats a shared handle once: a
    // shift by 5 done twice would be 10.
    CPoint OffsetViewportOrg(int dx, int dy) { return origin(&::OffsetViewportOrgEx, dx, dy); }
    CPoint SetWindowOrg(int x, int y) { return origin(&::SetWindowOrgEx, x, y); }
    // Patterns start at this point, so neighbouring areas must share it for their patterns to
    // join.
    CPoint SetBrushOrg(int x, int y) { return origin(&::SetBrushOrgEx, x, y); }
    CPoint GetViewportOrg() const { return ask(&::GetViewportOrgEx); }
    void DPtoLP(LPPOINT points, int count = 1) const { ::DPtoLP(m_hAttribDC, points, count); }
    // Treats the rectangle as two points, top left and bottom right, which works because the four
    // fields of RECT lie in the order of two POINTs.
    void DPtoLP(LPRECT rectangle) const { ::DPtoLP(m_hAttribDC, reinterpret_cast<POINT*>(rectangle), 2); }

    // Asks the output handle, unlike the other queries, because clipping concerns what is drawn.
    int GetClipBox(LPRECT box) const { return ::GetClipBox(m_hDC, box); }
    int SelectClipRgn(CRgn* region) {
        // A null region lifts the clipping. The context copies the shape, so the caller still owns
        // its region and may delete it.
        return onBoth([&](HDC dc) { return ::SelectClipRgn(dc, region ? HRGN(*region) : nullptr); });
    }
    int IntersectClipRect(int l, int t, int r, int b) {
        // Can only make the clipping area smaller; SaveDC and RestoreDC bring the larger one back.
        return onBoth([&](HDC dc) { return ::IntersectClipRect(dc, l, t, r, b); });
    }
    int IntersectClipRect(LPCRECT r) { return IntersectClipRect(r->left, r->top, r->right, r->bottom); }
    int ExcludeClipRect(int l, int t, int r, int b) {
        return onBoth([&](HDC dc) { return ::ExcludeClipRect(dc, l, t, r, b); });
    }
    int ExcludeClipRect(LPCRECT r) { return ExcludeClipRect(r->left, r->top, r->right, r->bottom); }

    void FillSolidRect(LPCRECT rectangle, COLORREF colour);
    void FillSolidRect(int x, int y, int width, int height, COLORREF colour) {
        // Turns the extent into edges: x 10 and width 5 fill the columns 10 to 14.
        FillSolidRect(CRect(x, y, x + width, y + height), colour);
    }
    // One pixel wide: top and left edges in the first colour, right and bottom ones in the second.
    void Draw3dRect(LPCRECT rectangle, COLORREF topLeft, COLORREF bottomRight);
    void Draw3dRect(int x, int y, int width, int height, COLORREF topLeft, COLORREF bottomRight) {
        Draw3dRect(CRect(x, y, x + width, y + height), topLeft, bottomRight);
    }

    // The brush must not be null, as it is dereferenced. The right column and bottom row stay
    // unpainted.
    int FillRect(LPCRECT rectangle, CBrush* brush) { return ::FillRect(m_hDC, rectangle, *brush); }
    BOOL FillRgn(CRgn* region, CBrush* brush) { return ::FillRgn(m_hDC, *region, *brush); }
    BOOL PatBlt(int x, int y, int width, int height, DWORD operation) {
        // Uses the brush that is selected, so that has to be chosen beforehand.
        return ::PatBlt(m_hDC, x, y, width, height, operation);
    }
    // Outlines with the selected pen and fills with the selected brush.
    BOOL Rectangle(int l, int t, int r, int b) { return ::Rectangle(m_hDC, l, t, r, b); }
    BOOL Rectangle(LPCRECT r) { return Rectangle(r->left, r->top, r->right, r->bottom); }
    BOOL Arc(int l, int t, int r, int b, int startX, int startY, int endX, int endY) {
        // The two points only give directions from the centre; the curve runs between where those
        // rays meet the ellipse.
        return ::Arc(m_hDC, l, t, r, b, startX, startY, endX, endY);
    }
    BOOL Arc(LPCRECT r, POINT start, POINT end) {
        return Arc(r->left, r->top, r->right, r->bottom, start.x, start.y, end.x, end.y);
    }
    // The last point is joined to the first, so it needn't be repeated.
    BOOL Polygon(const POINT* points, int count) { return ::Polygon(m_hDC, points, count); }
    // MoveToEx has the same signature as the functions that set origins, so the same helper
    // serves. The former position is returned.
    CPoint MoveTo(int x, int y) { return origin(&::MoveToEx, x, y); }
    BOOL LineTo(int x, int y);
    // Drawn by inverting, so a second call with the same rectangle removes it.
    void DrawFocusRect(LPCRECT rectangle) { ::DrawFocusRect(m_hDC, rectangle); }
    BOOL DrawEdge(LPRECT rectangle, UINT edge, UINT flags) {
        // With BF_ADJUST the rectangle shrinks to the area inside the edge, so it has to be
        // writable.
        return ::DrawEdge(m_hDC, rectangle, edge, flags);
    }
    BOOL DrawFrameControl(LPRECT rectangle, UINT kind, UINT state) {
        return ::DrawFrameControl(m_hDC, rectangle, kind, state);
    }

    BOOL BitBlt(int x, int y, int width, int height, CDC* source, int sourceX, int sourceY, DWORD operation) {
        // A null source is for operations that read none, such as BLACKNESS.
        return ::BitBlt(m_hDC, x, y, width, height, source ? source->m_hDC : nullptr, sourceX, sourceY,
                        operation);
    }
    BOOL StretchBlt(int x, int y, int width, int height, CDC* source, int sourceX, int sourceY,
                    int sourceWidth, int sourceHeight, DWORD operation) {
        // Negative extents mirror the picture. How lost rows and columns are combined depends on
        // SetStretchBltMode.
        return ::StretchBlt(m_hDC, x, y, width, height, source ? source->m_hDC : nullptr, sourceX, sourceY,
                            sourceWidth, sourceHeight, operation);
    }
    BOOL PlgBlt(const POINT* corners, CDC* source, int sourceX, int sourceY, int width, int height,
                const CBitmap& mask, int maskX, int maskY) {
        // `corners` needs three points: top left, top right and bottom left. The fourth follows
        // from them. An empty `mask` converts to null, and the whole source is copied.
        return ::PlgBlt(m_hDC, corners, source ? source->m_hDC : nullptr, sourceX, sourceY, width, height,
                        mask, maskX, maskY);
    }

    // Measures with the font of the attribute handle, so the font must be selected first.
    CSize GetTextExtent(LPCWSTR text, int count) const { return extent(m_hAttribDC, text, count); }
    CSize GetTextExtent(const CString& text) const { return GetTextExtent(text, text.GetLength()); }
    BOOL GetTextMetrics(TEXTMETRIC* metrics) const { return ::GetTextMetricsW(m_hAttribDC, metrics); }
    UINT GetOutlineTextMetrics(UINT size, OUTLINETEXTMETRIC* metrics) const {
        // With a size of 0 and null metrics it returns how many bytes are needed, since the names
        // at the end vary in length.
        return ::GetOutlineTextMetricsW(m_hAttribDC, size, metrics);
    }

    // Starts a print job. Each page then lies between StartPage and EndPage, and the job ends with
    // EndDoc or AbortDoc; a result of 0 or less means failure.
    int StartDoc(DOCINFO* document) { return ::StartDocW(m_hDC, document); }
    int StartPage() { return ::StartPage(m_hDC); }
    int EndPage() { return ::EndPage(m_hDC); }
    int EndDoc() { return ::EndDoc(m_hDC); }
    int AbortDoc() { return ::AbortDoc(m_hDC); }
    // Has to be set before StartDoc for the system to call it during the job.
    int SetAbortProc(ABORTPROC procedure) { return ::SetAbortProc(m_hDC, procedure); }

private:
    // The result for the attribute handle is returned.
    template <class Call>
    auto onBoth(Call call) -> decltype(call(HDC())) {
        // Zero of whatever type the call returns, which is the answer when both handles are null.
        decltype(call(HDC())) answer{};
        // A shared handle is skipped here and served below. Calling it twice would save two
        // levels, or make SelectObject return the new object instead of the former one.
        if (m_hDC && m_hDC != m_hAttribDC)
            answer = call(m_hDC);
        if (m_hAttribDC)
            answer = call(m_hAttribDC);
        return answer;
    }
    template <class Handle>
    Handle select(CGdiObject* object) {
        // The cast is sound because an object selected into a context displaces one of the same
        // kind.
        return static_cast<Handle>(
            onBoth([&](HDC dc) { return ::SelectObject(dc, object ? object->m_hObject : nullptr); }));
    }
    CPoint origin(BOOL (*set)(HDC, int, int, POINT*), int x, int y) {
        // Stays (0, 0) if both handles are null. With two handles the second call overwrites it,
        // so the attribute handle's former value is returned.
        CPoint former;
        onBoth([&](HDC dc) { return set(dc, x, y, &former); });
        return former;
    }
    CPoint ask(BOOL (*get)(HDC, POINT*)) const {
        // Zero unless the call fills it in, so a null handle answers (0, 0).
        CPoint point;
        get(m_hAttribDC, &point);
        return point;
    }
    static CSize extent(HDC context, LPCWSTR text, int count) {
        // Starts as 0 by 0, which is what the caller gets if measuring fails.
        CSize size;
        ::GetTextExtentPoint32W(context, text, count, &size);
        return size;
    }
};

class CPaintDC : public CDC {
    DECLARE_DYNAMIC(CPaintDC)
public:
    // For use while WM_PAINT is handled: BeginPaint also marks the invalid area as drawn. The
    // window must not be null.
    explicit CPaintDC(CWnd* window);
    ~CPaintDC() override;
    // Filled by BeginPaint; rcPaint is the part that needs drawing. EndPaint needs the same
    // structure, so it has to last as long as the context.
    PAINTSTRUCT m_ps{};

private:
    // The handle is kept instead of the CWnd, so the destructor doesn't depend on that object.
    HWND m_hWnd;
};
class CClientDC : public CDC {
    DECLARE_DYNAMIC(CClientDC)
public:
    explicit CClientDC(CWnd* window); // null: the screen
    ~CClientDC() override;

private:
    // ReleaseDC needs the same window that GetDC was given.
    HWND m_hWnd;
};
class CWindowDC : public CDC {
    DECLARE_DYNAMIC(CWindowDC)
public:
    // Covers the whole window with its caption and borders, with (0, 0) at its outer corner. Null
    // means the screen.
    explicit CWindowDC(CWnd* window);
    ~CWindowDC() override;

private:
    HWND m_hWnd;
};

// ---- image lists ------------------------------------------------------------------------------------------

class CImageList : public CObject {
    DECLARE_DYNAMIC(CImageList)
public:
    CImageList() = default;
    // The list is destroyed with its object, so two objects must not share one.
    CImageList(const CImageList&) = delete;
    CImageList& operator=(const CImageList&) = delete;
    ~CImageList() override { DeleteImageList(); }
    static CImageList* FromHandle(HIMAGELIST images);

    HIMAGELIST m_hImageList = nullptr;
    operator HIMAGELIST() const { return m_hImageList; }
    BOOL Attach(HIMAGELIST images) {
        // A list held before isn't destroyed; delete or detach it first.
        m_hImageList = images;
        return images != nullptr;
    }
    HIMAGELIST Detach() { return std::exchange(m_hImageList, nullptr); }
    // The field is null before the list is destroyed, so the destructor does nothing after an
    // explicit call.
    BOOL DeleteImageList() { return m_hImageList && ::ImageList_Destroy(Detach()); }

    BOOL Create(int width, int height, UINT flags, int initial, int grow) {
        // `initial` reserves room and `grow` is how many places are added when that runs out.
        return Attach(::ImageList_Create(width, height, flags, initial, grow));
    }
    BOOL Create(UINT bitmapId, int width, int grow, COLORREF transparent);

    int Add(CBitmap* picture, COLORREF transparent) {
        // Returns the index of the first new picture, or -1. A bitmap several times as wide as the
        // list's pictures adds several at once.
        return ::ImageList_AddMasked(m_hImageList, *picture, transparent);
    }
    int Add(HICON icon) { return ::ImageList_AddIcon(m_hImageList, icon); }
    BOOL Draw(CDC* context, int index, POINT point, UINT style) {
        // Context and point are the target; `style` is made of ILD_ flags.
        return ::ImageList_Draw(m_hImageList, index, *context, point.x, point.y, style);
    }
    BOOL DrawEx(CDC* context, int index, POINT point, SIZE size, COLORREF background, COLORREF foreground,
                UINT style) {
        // A width or height of 0 draws the picture in its full extent.
        return ::ImageList_DrawEx(m_hImageList, index, *context, point.x, point.y, size.cx, size.cy,
                                  background, foreground, style);
    }

    BOOL BeginDrag(int index, POINT hotSpot) {
        // Starts a drag: BeginDrag, DragEnter, any number of DragMove, DragLeave, then EndDrag.
        // The hot spot is the pointer's place within the picture.
        return ::ImageList_BeginDrag(m_hImageList, index, hotSpot.x, hotSpot.y);
    }
    // Static like the rest of the drag functions, as there is one dragged picture at a time and it
    // belongs to no list object.
    static void EndDrag() { ::ImageList_EndDrag(); }
    // The point counts from the corner of the whole window, not of its client area.
    static BOOL DragEnter(CWnd* window, POINT point);
    static BOOL DragLeave(CWnd* window);
    static BOOL DragMove(POINT point) { return ::ImageList_DragMove(point.x, point.y); }
    // Hide the picture with FALSE before drawing beneath it and show it again afterwards, or its
    // saved background will be out of date.
    static BOOL DragShowNolock(BOOL show) { return ::ImageList_DragShowNolock(show); }
};

// ---- menus ------------------------------------------------------------------------------------------------

class CMenu : public CObject {
    DECLARE_DYNAMIC(CMenu)
public:
    CMenu() = default;
    // Two owners would destroy the menu twice, and the table has room for one object per handle.
    CMenu(const CMenu&) = delete;
    CMenu& operator=(const CMenu&) = delete;
    // Names the class because an override in a derived class can't be reached any more at this
    // point.
    ~CMenu() override { CMenu::DestroyMenu(); }
    static CMenu* FromHandle(HMENU menu);
    // The attached objects, which measure and draw their owner-drawn items. Null for others.
    static CMenu* FromHandlePermanent(HMENU menu);
    static CMenu* FromItem(const MEASUREITEMSTRUCT& item);
    // Empty by default; a menu with owner-drawn items overrides this and DrawItem.
    virtual void MeasureItem(LPMEASUREITEMSTRUCT) {}
    virtual void DrawItem(LPDRAWITEMSTRUCT) {}

    HMENU m_hMenu = nullptr;
    operator HMENU() const { return m_hMenu; }
    BOOL Attach(HMENU menu);
    HMENU Detach();
    // The new menu enters the table at once, so FromHandle finds this object.
    BOOL CreatePopupMenu() { return Attach(::CreatePopupMenu()); }
    BOOL LoadMenu(UINT id);
    // Detach runs first, so the table no longer holds the handle when the menu dies. Submenus are
    // destroyed along with it.
    virtual BOOL DestroyMenu() { return m_hMenu && ::DestroyMenu(Detach()); }

    // With MF_POPUP `id` carries the handle of a submenu, which from then on is destroyed with
    // this menu. Detach a CMenu that still owns it.
    BOOL AppendMenu(UINT flags, UINT_PTR id = 0, LPCWSTR text = nullptr) {
        return ::AppendMenuW(m_hMenu, flags, id, text);
    }
    // The new item goes before `item`, which is a command id or, with MF_BYPOSITION, an index from
    // 0.
    BOOL InsertMenu(UINT item, UINT flags, UINT_PTR id = 0, LPCWSTR text = nullptr) {
        return ::InsertMenuW(m_hMenu, item, flags, id, text);
    }
    // Takes a submenu out but leaves it alive, whereas DeleteMenu destroys it too.
    BOOL RemoveMenu(UINT item, UINT flags) { return ::RemoveMenu(m_hMenu, item, flags); }
    BOOL DeleteMenu(UINT item, UINT flags) { return ::DeleteMenu(m_hMenu, item, flags); }
    UINT CheckMenuItem(UINT item, UINT flags) { return ::CheckMenuItem(m_hMenu, item, flags); }
    // Returns the former state; an unknown item gives -1, which is 0xFFFFFFFF as UINT.
    UINT EnableMenuItem(UINT item, UINT flags) { return UINT(::EnableMenuItem(m_hMenu, item, flags)); }
    UINT GetMenuItemCount() const { return UINT(::GetMenuItemCount(m_hMenu)); }
    // An item that opens a submenu has no command id and gives 0xFFFFFFFF.
    UINT GetMenuItemID(int position) const { return ::GetMenuItemID(m_hMenu, position); }
    // For an item with a submenu the low byte holds the flags and the high byte the number of its
    // items.
    UINT GetMenuState(UINT item, UINT flags) const { return ::GetMenuState(m_hMenu, item, flags); }
    int GetMenuString(UINT item, LPWSTR text, int size, UINT flags) const {
        // `size` includes the terminator, the returned length doesn't.
        return ::GetMenuStringW(m_hMenu, item, text, size, flags);
    }
    int GetMenuString(UINT item, CString& text, UINT flags) const;
    BOOL SetMenuItemInfo(UINT item, MENUITEMINFO* info, BOOL byPosition = FALSE) {
        // The caller fills in cbSize and fMask first; only the fields named by the mask are
        // changed.
        return ::SetMenuItemInfoW(m_hMenu, item, byPosition, info);
    }
    // Returns the attached object if the submenu has one, else a wrapper that doesn't own it, so
    // the result must not be deleted.
    CMenu* GetSubMenu(int position) const { return FromHandle(::GetSubMenu(m_hMenu, position)); }

    BOOL TrackPopupMenu(UINT flags, int x, int y, CWnd* owner, LPCRECT unused = nullptr);
};
