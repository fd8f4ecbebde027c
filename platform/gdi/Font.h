// Fonts and text. Advances are whole pixels without kerning, so the widths of texts add up whatever the
// neighbours.
#pragma once

#include "platform/gdi/Context.h"

inline constexpr int LF_FACESIZE = 32;

struct LOGFONTW {
    LONG lfHeight;     // negative: of the letters; positive: of the line
    LONG lfWidth;      // the average of the letters; 0: as designed
    LONG lfEscapement; // tenths of a degree; 900 runs upwards, 2700 downwards, any other is horizontal
    LONG lfOrientation;
    LONG lfWeight;
    BYTE lfItalic;
    BYTE lfUnderline;
    BYTE lfStrikeOut;
    BYTE lfCharSet;
    BYTE lfOutPrecision;
    BYTE lfClipPrecision;
    BYTE lfQuality;
    BYTE lfPitchAndFamily;
    WCHAR lfFaceName[LF_FACESIZE];
};
using LOGFONT = LOGFONTW;

struct TEXTMETRICW {
    LONG tmHeight;
    LONG tmAscent;
    LONG tmDescent;
    LONG tmInternalLeading;
    LONG tmExternalLeading;
    LONG tmAveCharWidth;
    LONG tmMaxCharWidth;
    LONG tmWeight;
    LONG tmOverhang;
    LONG tmDigitizedAspectX;
    LONG tmDigitizedAspectY;
    WCHAR tmFirstChar;
    WCHAR tmLastChar;
    WCHAR tmDefaultChar;
    WCHAR tmBreakChar;
    BYTE tmItalic;
    BYTE tmUnderlined;
    BYTE tmStruckOut;
    BYTE tmPitchAndFamily;
    BYTE tmCharSet;
};
using TEXTMETRIC = TEXTMETRICW;

// Positions are measured upwards from the base line to the top of the stroke.
struct OUTLINETEXTMETRICW {
    UINT otmSize;
    TEXTMETRICW otmTextMetrics;
    UINT otmsStrikeoutSize;
    int otmsStrikeoutPosition;
    int otmsUnderscoreSize;
    int otmsUnderscorePosition;
};
using OUTLINETEXTMETRIC = OUTLINETEXTMETRICW;

inline constexpr int LF_FULLFACESIZE = 64;
struct ENUMLOGFONTEXW {
    LOGFONTW elfLogFont;
    WCHAR elfFullName[LF_FULLFACESIZE];
    WCHAR elfStyle[LF_FACESIZE];
    WCHAR elfScript[LF_FACESIZE];
};
using ENUMLOGFONTEX = ENUMLOGFONTEXW;

inline constexpr int FW_DONTCARE = 0, FW_NORMAL = 400, FW_SEMIBOLD = 600, FW_BOLD = 700;
inline constexpr BYTE ANSI_CHARSET = 0, DEFAULT_CHARSET = 1, SYMBOL_CHARSET = 2;
inline constexpr BYTE OUT_DEFAULT_PRECIS = 0, CLIP_DEFAULT_PRECIS = 0, DEFAULT_QUALITY = 0;
inline constexpr BYTE OUT_STROKE_PRECIS = 3, CLIP_STROKE_PRECIS = 2, DRAFT_QUALITY = 1;
inline constexpr BYTE DEFAULT_PITCH = 0, FIXED_PITCH = 1, VARIABLE_PITCH = 2;
inline constexpr BYTE FF_DONTCARE = 0x00, FF_ROMAN = 0x10, FF_SWISS = 0x20, FF_MODERN = 0x30;

namespace platform {

class Typeface; // the letters of one font at one size: Glyphs.h

struct Font : DrawingObject {
    LOGFONTW description{};

    DWORD type() const override { return OBJ_FONT; }
    int describe(int size, void* target) const override;
    Typeface& typeface(); // made at first use

private:
    std::shared_ptr<Typeface> letters;
};

} // namespace platform

HFONT CreateFontIndirectW(const LOGFONTW* description);
inline HFONT CreateFontIndirect(const LOGFONTW* description) { return CreateFontIndirectW(description); }
HFONT CreateFontW(int height, int width, int escapement, int orientation, int weight, DWORD italic,
                  DWORD underline, DWORD strikeOut, DWORD charSet, DWORD outPrecision, DWORD clipPrecision,
                  DWORD quality, DWORD pitchAndFamily, LPCWSTR faceName);
inline HFONT CreateFont(int height, int width, int escapement, int orientation, int weight, DWORD italic,
                        DWORD underline, DWORD strikeOut, DWORD charSet, DWORD outPrecision,
                        DWORD clipPrecision, DWORD quality, DWORD pitchAndFamily, LPCWSTR faceName) {
    return CreateFontW(height, width, escapement, orientation, weight, italic, underline, strikeOut, charSet,
                       outPrecision, clipPrecision, quality, pitchAndFamily, faceName);
}

inline constexpr UINT TA_NOUPDATECP = 0, TA_UPDATECP = 1, TA_LEFT = 0, TA_RIGHT = 2, TA_CENTER = 6,
                      TA_TOP = 0, TA_BOTTOM = 8, TA_BASELINE = 24;
UINT SetTextAlign(HDC context, UINT alignment);
// Pixels added to the advance of every character, in drawing and in measuring. Returns the previous value.
int SetTextCharacterExtra(HDC context, int extra);

inline constexpr UINT ETO_OPAQUE = 2, ETO_CLIPPED = 4;
BOOL TextOutW(HDC context, int x, int y, LPCWSTR text, int length);
inline BOOL TextOut(HDC context, int x, int y, LPCWSTR text, int length) {
    return TextOutW(context, x, y, text, length);
}
// `advances`, where given, holds the width of each character.
BOOL ExtTextOutW(HDC context, int x, int y, UINT options, const RECT* rectangle, LPCWSTR text, UINT length,
                 const INT* advances);
inline BOOL ExtTextOut(HDC context, int x, int y, UINT options, const RECT* rectangle, LPCWSTR text,
                       UINT length, const INT* advances) {
    return ExtTextOutW(context, x, y, options, rectangle, text, length, advances);
}
// Returns height and width of what it drew in the high and low word.
LONG TabbedTextOutW(HDC context, int x, int y, LPCWSTR text, int length, int tabCount, const INT* tabs,
                    int origin);
// Text in the system's grey, for what is disabled; `text` is the text itself when `output` is null.
using GRAYSTRINGPROC = BOOL (*)(HDC, LPARAM, int);
BOOL GrayStringW(HDC context, HBRUSH brush, GRAYSTRINGPROC output, LPARAM text, int length, int x, int y,
                 int width, int height);

inline constexpr UINT DT_LEFT = 0, DT_TOP = 0, DT_CENTER = 1, DT_RIGHT = 2, DT_VCENTER = 4, DT_BOTTOM = 8,
                      DT_WORDBREAK = 0x10, DT_SINGLELINE = 0x20, DT_EXPANDTABS = 0x40, DT_NOCLIP = 0x100,
                      DT_CALCRECT = 0x400, DT_NOPREFIX = 0x800, DT_EDITCONTROL = 0x2000,
                      DT_END_ELLIPSIS = 0x8000, DT_HIDEPREFIX = 0x100000;
struct DRAWTEXTPARAMS {
    UINT cbSize;
    int iTabLength;
    int iLeftMargin;
    int iRightMargin;
    UINT uiLengthDrawn;
};
// Both return the height of the text. Length -1: up to the terminating null. `&` underlines the next
// character unless DT_NOPREFIX is given.
int DrawTextW(HDC context, LPCWSTR text, int length, RECT* rectangle, UINT format);
inline int DrawText(HDC context, LPCWSTR text, int length, RECT* rectangle, UINT format) {
    return DrawTextW(context, text, length, rectangle, format);
}
int DrawTextExW(HDC context, LPWSTR text, int length, RECT* rectangle, UINT format,
                DRAWTEXTPARAMS* parameters);

BOOL GetTextExtentPoint32W(HDC context, LPCWSTR text, int length, SIZE* size);
inline BOOL GetTextExtentPoint32(HDC context, LPCWSTR text, int length, SIZE* size) {
    return GetTextExtentPoint32W(context, text, length, size);
}
// How many characters fit into `width` (where `fit` is given), and the right edge of each in `edges`.
BOOL GetTextExtentExPointW(HDC context, LPCWSTR text, int length, int width, INT* fit, INT* edges,
                           SIZE* size);
inline BOOL GetTextExtentExPoint(HDC context, LPCWSTR text, int length, int width, INT* fit, INT* edges,
                                 SIZE* size) {
    return GetTextExtentExPointW(context, text, length, width, fit, edges, size);
}
BOOL GetTextMetricsW(HDC context, TEXTMETRICW* metrics);
inline BOOL GetTextMetrics(HDC context, TEXTMETRICW* metrics) { return GetTextMetricsW(context, metrics); }
// Returns the size of the record, or 0; without a record it only returns that.
UINT GetOutlineTextMetricsW(HDC context, UINT size, OUTLINETEXTMETRICW* metrics);
inline UINT GetOutlineTextMetrics(HDC context, UINT size, OUTLINETEXTMETRICW* metrics) {
    return GetOutlineTextMetricsW(context, size, metrics);
}

inline constexpr DWORD RASTER_FONTTYPE = 1, DEVICE_FONTTYPE = 2, TRUETYPE_FONTTYPE = 4;
// `font` is the first member of an ENUMLOGFONTEXW. Returning 0 ends the enumeration.
using FONTENUMPROCW = int (*)(const LOGFONTW* font, const TEXTMETRICW* metrics, DWORD type, LPARAM data);
using FONTENUMPROC = FONTENUMPROCW;
// Lists the fonts of the machine record that have the filter's character set (DEFAULT_CHARSET: any) and face
// name (empty: any). A raster face that is asked for by name is listed once for each of its sizes. Returns
// the callback's last result.
int EnumFontFamiliesExW(HDC context, const LOGFONTW* filter, FONTENUMPROCW callback, LPARAM data,
                        DWORD flags);
inline int EnumFontFamiliesEx(HDC context, const LOGFONTW* filter, FONTENUMPROCW callback, LPARAM data,
                              DWORD flags) {
    return EnumFontFamiliesExW(context, filter, callback, data, flags);
}
