// Small helpers for showing parts of black-and-white page images. Rows run from the top down; in 1-bit rows
// the highest bit is the left pixel.
#pragma once

#include "platform/mfc/Graphics.h"

// `rect` mapped from the frame `from` onto the frame `to`, axis by axis. Empty when `from` is.
CRect MapRect(const RECT& from, const RECT& to, const RECT& rect);
// The bytes of one row, rounded up to a multiple of `alignment`.
int CalcRowBytes(int width, int bitsPerPixel, int alignment);

// Reduces a part of a 1-bit image to a 4-bit image in `target`: each pixel is the share of set bits under it,
// 0 to 15. Returns 0, or -1 when the part is not inside the image or a size does not fit.
int scale_tofit_to4bit(int left, int top, int width, int height, const BYTE* bits, int imageWidth,
                       int imageHeight, int rowBytes, void* allocator, BYTE* target, int targetWidth,
                       int targetHeight, int* targetRowBytes, void* context);

// Draws 1- or 4-bit rows, aligned to 4 bytes, that belong to the caller and outlive this object.
class CBinaryDIB {
public:
    enum Flavour { WhiteToBlack = 0, BlackToWhite = 1 }; // from the value 0 to the highest

    CBinaryDIB(const RECT& extent, const BYTE* bits, int bitsPerPixel, int flavour);
    BOOL Draw(CDC* context, const RECT& source, const RECT& destination) const; // stretches

private:
    CRect extent;
    const BYTE* bits;
    struct {
        BITMAPINFOHEADER header;
        RGBQUAD colours[16];
    } description{};
};

// Tints the rectangle with the selected brush like a marker pen: paper takes the colour, ink stays dark.
void DrawCopyRect(CDC* context, const RECT& rect);

// Restores the context's clip region, and whatever else was changed meanwhile, when it ends.
class CSaveClipRgn {
public:
    explicit CSaveClipRgn(CDC* context) : context(context->GetSafeHdc()), level(SaveDC(this->context)) {}
    ~CSaveClipRgn() { RestoreDC(context, level); }
    CSaveClipRgn(const CSaveClipRgn&) = delete;
    CSaveClipRgn& operator=(const CSaveClipRgn&) = delete;

private:
    const HDC context;
    const int level;
};

// A font of `points` / `divisor` points, for `context` or, without one, for the screen.
BOOL UtilCreateFont(CFont& font, CDC* context, LPCWSTR face, int points, int divisor);

// 1 to 3 are the systems without Unicode text output, on which this library does not run.
inline constexpr int OS_VERSION_UNICODE = 4;
inline int GetOSVersion() { return OS_VERSION_UNICODE; }
