// Anti-aliased lines with an arrow head: all that is needed of the newer drawing library, under its names.
#pragma once

#include "platform/core/Types.h"

#include <memory>

namespace Gdiplus {

using ARGB = uint32_t;
using REAL = float;

enum Status { Ok = 0, GenericError = 1, InvalidParameter = 2, GdiplusNotInitialized = 18 };

struct GdiplusStartupInput {
    UINT GdiplusVersion = 1;
    void* DebugEventCallback = nullptr;
    BOOL SuppressBackgroundThread = FALSE;
    BOOL SuppressExternalCodecs = FALSE;
};
struct GdiplusStartupOutput;
// Every start has an end of its own; drawing works while any is open.
Status GdiplusStartup(ULONG_PTR* token, const GdiplusStartupInput* input, GdiplusStartupOutput* output);
void GdiplusShutdown(ULONG_PTR token);

class Color {
public:
    Color() = default;
    Color(BYTE red, BYTE green, BYTE blue) : Color(255, red, green, blue) {}
    Color(BYTE alpha, BYTE red, BYTE green, BYTE blue)
        : value(ARGB(alpha) << 24 | ARGB(red) << 16 | ARGB(green) << 8 | blue) {}
    ARGB GetValue() const { return value; }

private:
    ARGB value = 0xFF000000;
};

// Sizes are in units of the pen's width.
class AdjustableArrowCap {
public:
    AdjustableArrowCap(REAL height, REAL width, BOOL isFilled = TRUE)
        : height(height), width(width), filled(isFilled != FALSE) {}
    const REAL height;
    const REAL width;
    const bool filled;
};

class Pen {
public:
    explicit Pen(const Color& colour, REAL width = 1) : colour(colour), width(width) {}
    Status SetCustomEndCap(const AdjustableArrowCap* cap) {
        endCap = cap ? std::make_shared<AdjustableArrowCap>(*cap) : nullptr;
        return Ok;
    }

private:
    friend class Graphics;
    Color colour;
    REAL width;
    std::shared_ptr<AdjustableArrowCap> endCap;
};

enum SmoothingMode { SmoothingModeDefault = 0, SmoothingModeNone = 3, SmoothingModeAntiAlias = 4 };

class Graphics {
public:
    explicit Graphics(HDC context) : context(context) {}
    Status SetSmoothingMode(SmoothingMode mode);
    Status DrawLine(const Pen* pen, INT x1, INT y1, INT x2, INT y2);

private:
    HDC context;
    SmoothingMode smoothing = SmoothingModeDefault;
};

} // namespace Gdiplus
