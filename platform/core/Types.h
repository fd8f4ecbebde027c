// The fixed-width types that every interface is written in, points and rectangles, result codes and the
// last-error value. Widths are part of the contract: what is 32 bits there is 32 bits here.
#pragma once

#include <cstddef>
#include <cstdint>

using BYTE = uint8_t;
using WORD = uint16_t;
using DWORD = uint32_t;
using UINT = uint32_t;
using ULONG = uint32_t;
using LONG = int32_t;
using INT = int32_t;
using SHORT = int16_t;
using USHORT = uint16_t;
using UCHAR = uint8_t;
using LONGLONG = int64_t;
using ULONGLONG = uint64_t;
using BOOL = int32_t;
using BOOLEAN = uint8_t;
using FLOAT = float;
using DOUBLE = double;
using HRESULT = int32_t;
using COLORREF = uint32_t;
using ATOM = uint16_t;
using LANGID = uint16_t;
using LCID = uint32_t;
using CHAR = char;
using WCHAR = char16_t;
using TCHAR = WCHAR;

using INT_PTR = intptr_t;
using UINT_PTR = uintptr_t;
using LONG_PTR = intptr_t;

using ULONG_PTR = uintptr_t;
using DWORD_PTR = uintptr_t;
using SIZE_T = size_t;
using WPARAM = uintptr_t;
using LPARAM = intptr_t;
using LRESULT = intptr_t;

using LPVOID = void*;
using LPCVOID = const void*;
using LPBYTE = BYTE*;
using LPWORD = WORD*;
using LPDWORD = DWORD*;
using LPBOOL = BOOL*;
using LPSTR = char*;
using LPCSTR = const char*;
using LPWSTR = WCHAR*;
using LPCWSTR = const WCHAR*;
using LPTSTR = TCHAR*;
using LPCTSTR = const TCHAR*;

static_assert(sizeof(BOOL) == 4 && sizeof(LONG) == 4 && sizeof(DWORD) == 4 && sizeof(HRESULT) == 4);
static_assert(sizeof(COLORREF) == 4 && sizeof(WCHAR) == 2);
// These two carry pointers as well as numbers, so they follow the width of a pointer instead of
// staying at 32 bits.
static_assert(sizeof(WPARAM) == sizeof(void*) && sizeof(LPARAM) == sizeof(void*));

#define CALLBACK
#define WINAPI
// The prefix is pasted onto the argument before macros in it are expanded, so this works on a
// literal only, not on a macro that stands for one.
#define _T(text) u##text

#ifndef FALSE // GLib, libjpeg and others define both as macros
inline constexpr BOOL FALSE = 0;
#endif
#ifndef TRUE
inline constexpr BOOL TRUE = 1;
#endif
inline constexpr DWORD INFINITE = 0xFFFFFFFF;
inline constexpr DWORD MAX_PATH = 260;

// A handle is a number from a table, typed as a pointer that must never be dereferenced.
using HANDLE = void*;
using HGDIOBJ = void*;
using HGLOBAL = void*;
using HWND = struct HWND__*;
using HDC = struct HDC__*;
using HMENU = struct HMENU__*;
using HACCEL = struct HACCEL__*;
using HHOOK = struct HHOOK__*;
using HKEY = struct HKEY__*;
using HRSRC = struct HRSRC__*;
using HINSTANCE = struct HINSTANCE__*;
using HMODULE = HINSTANCE;
using HIMAGELIST = struct HIMAGELIST__*;
using HCURSOR = struct HICON__*;
using HICON = struct HICON__*;
using HBITMAP = struct HBITMAP__*;
using HBRUSH = struct HBRUSH__*;
using HPEN = struct HPEN__*;
using HFONT = struct HFONT__*;
using HRGN = struct HRGN__*;
using HPALETTE = struct HPALETTE__*;

constexpr WORD LOWORD(uint64_t value) { return WORD(value); }
// Takes bits 16 to 31 and drops those above: HIWORD(0x12345678) is 0x1234.
constexpr WORD HIWORD(uint64_t value) { return WORD(value >> 16); }
constexpr BYTE LOBYTE(uint64_t value) { return BYTE(value); }
constexpr BYTE HIBYTE(uint64_t value) { return BYTE(value >> 8); }
// Both halves are cut to 8 bits first, so a low part that is too large can't spill into the high
// one: MAKEWORD(0x1FF, 1) is 0x01FF.
constexpr WORD MAKEWORD(uint64_t low, uint64_t high) { return WORD((low & 0xFF) | (high & 0xFF) << 8); }
// Negative numbers pass as their low 16 bits: MAKELONG(-1, 2) is 0x0002FFFF.
constexpr DWORD MAKELONG(uint64_t low, uint64_t high) {
    return DWORD((low & 0xFFFF) | (high & 0xFFFF) << 16);
}
// The 32-bit value is widened without a sign, so in 64 bits the upper half is zero.
constexpr LPARAM MAKELPARAM(uint64_t low, uint64_t high) { return LPARAM(MAKELONG(low, high)); }
constexpr WPARAM MAKEWPARAM(uint64_t low, uint64_t high) { return WPARAM(MAKELONG(low, high)); }
constexpr LRESULT MAKELRESULT(uint64_t low, uint64_t high) { return LRESULT(MAKELONG(low, high)); }
// The cast to int16_t brings the sign back: a word of 0xFFFF is -1, not 65535. Points left of or
// above a window need this while the mouse is captured.
constexpr int GET_X_LPARAM(LPARAM value) { return int16_t(LOWORD(uint64_t(value))); }
constexpr int GET_Y_LPARAM(LPARAM value) { return int16_t(HIWORD(uint64_t(value))); }

// Red lies in the lowest byte: RGB(255, 128, 0) is 0x000080FF. Each part is cut to 8 bits, not
// limited, so 256 becomes 0; callers must limit it first.
constexpr COLORREF RGB(int red, int green, int blue) {
    return COLORREF(BYTE(red)) | COLORREF(BYTE(green)) << 8 | COLORREF(BYTE(blue)) << 16;
}
constexpr BYTE GetRValue(COLORREF colour) { return BYTE(colour); }
constexpr BYTE GetGValue(COLORREF colour) { return BYTE(colour >> 8); }
constexpr BYTE GetBValue(COLORREF colour) { return BYTE(colour >> 16); }

// A resource is named by a text, or by a 16-bit number cast to a text pointer.
inline LPCWSTR MAKEINTRESOURCE(int id) { return reinterpret_cast<LPCWSTR>(uintptr_t(WORD(id))); }
// Ask this before reading a name as text, because a number in a pointer's place can't be
// dereferenced. Null counts as a number too.
inline bool IS_INTRESOURCE(LPCWSTR name) { return reinterpret_cast<uintptr_t>(name) < 0x10000; }

// The product is taken in 64 bits and rounded with halves away from zero.
constexpr int MulDiv(int value, int numerator, int denominator) {
    // The error value -1 can also be a true result, so a caller that must tell them apart has to
    // check the denominator and the range itself.
    if (denominator == 0)
        return -1;
    int64_t product = int64_t(value) * numerator;
    int64_t divisor = denominator;
    // The sign moves to the product, so that the rounding has only one sign to look at.
    if (divisor < 0) {
        divisor = -divisor;
        product = -product;
    }
    // Integer division cuts towards zero, so half the divisor is first added away from zero: 5 / 2
    // becomes (5 + 1) / 2 = 3, and -5 / 2 becomes (-5 - 1) / 2 = -3.
    const int64_t half = divisor / 2;
    const int64_t result = product < 0 ? (product - half) / divisor : (product + half) / divisor;
    return result > INT32_MAX || result < INT32_MIN ? -1 : int(result);
}

struct tagPOINT {
    LONG x;
    LONG y;
};
struct tagSIZE {
    LONG cx;
    LONG cy;
};
// The right and bottom edges are exclusive.
struct tagRECT {
    // The order of the edges is relied on wherever a rectangle is written as a list in braces.
    LONG left;
    LONG top;
    LONG right;
    LONG bottom;
};
using POINT = tagPOINT;
using SIZE = tagSIZE;
using RECT = tagRECT;
using POINTL = POINT;
using SIZEL = SIZE;
using LPPOINT = POINT*;
using LPRECT = RECT*;
using LPCRECT = const RECT*;

// Stores the edges as given, without sorting them; swapped edges make an empty rectangle.
BOOL SetRect(RECT* rectangle, int left, int top, int right, int bottom);
BOOL SetRectEmpty(RECT* rectangle);
// TRUE also for a null pointer and for swapped edges.
BOOL IsRectEmpty(const RECT* rectangle);
// Compares the edges alone, so two empty rectangles in different places differ. A null pointer
// equals nothing, not even another null.
BOOL EqualRect(const RECT* one, const RECT* other);
BOOL PtInRect(const RECT* rectangle, POINT point);
BOOL OffsetRect(RECT* rectangle, int dx, int dy);
// Both sides move, so the width grows by twice dx. Negative amounts shrink the rectangle and may
// carry its edges past each other, which leaves it empty.
BOOL InflateRect(RECT* rectangle, int dx, int dy);
// Both return whether the result has an area; without one it is all zero.
BOOL IntersectRect(RECT* result, const RECT* one, const RECT* other);
// The smallest rectangle around both, including any gap between them.
BOOL UnionRect(RECT* result, const RECT* one, const RECT* other);

// Failure is the sign bit alone, so S_FALSE counts as success; compare with S_OK where the
// difference matters.
constexpr bool SUCCEEDED(HRESULT result) { return result >= 0; }
constexpr bool FAILED(HRESULT result) { return result < 0; }

inline constexpr HRESULT S_OK = 0;
inline constexpr HRESULT S_FALSE = 1;
// The literal doesn't fit a signed 32-bit number; the cast turns its top bit into the sign that
// FAILED looks at.
inline constexpr HRESULT E_NOTIMPL = HRESULT(0x80004001);
inline constexpr HRESULT E_NOINTERFACE = HRESULT(0x80004002);
inline constexpr HRESULT E_POINTER = HRESULT(0x80004003);
inline constexpr HRESULT E_ABORT = HRESULT(0x80004004);
inline constexpr HRESULT E_FAIL = HRESULT(0x80004005);
inline constexpr HRESULT E_UNEXPECTED = HRESULT(0x8000FFFF);
inline constexpr HRESULT E_PENDING = HRESULT(0x8000000A);
// From here on the low 16 bits are an error number from the list below, or one of its kind: 0x57
// in E_INVALIDARG is 87, ERROR_INVALID_PARAMETER.
inline constexpr HRESULT E_ACCESSDENIED = HRESULT(0x80070005);
inline constexpr HRESULT E_HANDLE = HRESULT(0x80070006);
inline constexpr HRESULT E_OUTOFMEMORY = HRESULT(0x8007000E);
inline constexpr HRESULT E_INVALIDARG = HRESULT(0x80070057);

inline constexpr DWORD ERROR_SUCCESS = 0;
inline constexpr DWORD ERROR_FILE_NOT_FOUND = 2;
inline constexpr DWORD ERROR_PATH_NOT_FOUND = 3;
inline constexpr DWORD ERROR_ACCESS_DENIED = 5;
inline constexpr DWORD ERROR_INVALID_HANDLE = 6;
inline constexpr DWORD ERROR_NOT_ENOUGH_MEMORY = 8;
inline constexpr DWORD ERROR_INVALID_DATA = 13;
inline constexpr DWORD ERROR_WRITE_FAULT = 29;
inline constexpr DWORD ERROR_INVALID_PARAMETER = 87;
inline constexpr DWORD ERROR_DISK_FULL = 112;
inline constexpr DWORD ERROR_INSUFFICIENT_BUFFER = 122;
inline constexpr DWORD ERROR_MOD_NOT_FOUND = 126;
inline constexpr DWORD ERROR_PROC_NOT_FOUND = 127;
inline constexpr DWORD ERROR_ALREADY_EXISTS = 183;
inline constexpr DWORD ERROR_BAD_EXE_FORMAT = 193;
inline constexpr DWORD ERROR_MORE_DATA = 234;
inline constexpr DWORD ERROR_NOT_OWNER = 288;
inline constexpr DWORD ERROR_NO_MORE_ITEMS = 259;
inline constexpr DWORD ERROR_KEY_DELETED = 1018;
inline constexpr DWORD ERROR_DLL_INIT_FAILED = 1114;
inline constexpr DWORD ERROR_NO_UNICODE_TRANSLATION = 1113;
inline constexpr DWORD ERROR_INVALID_WINDOW_HANDLE = 1400;
inline constexpr DWORD ERROR_TIMEOUT = 1460;
inline constexpr DWORD ERROR_RESOURCE_DATA_NOT_FOUND = 1812;

// Zero must stay a success; any other code becomes negative, so 2 gives 0x80070002. Only the low
// 16 bits survive, and a code that already has the form 0x8007xxxx comes out unchanged.
constexpr HRESULT HRESULT_FROM_WIN32(DWORD error) {
    return error == 0 ? S_OK : HRESULT((error & 0xFFFF) | 0x80070000);
}

// The error code of this thread's last failed call.
DWORD GetLastError();
// The value stays until the same thread sets it again; reading it doesn't clear it.
void SetLastError(DWORD error);
