#include "toolkit/support/PixelUtils.h"

#include "platform/gdi/Copy.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr DWORD destinationAndPattern = 0x00A000C9;
constexpr int darkest = 15;

// The source pixels under target pixel `index`: at least one.
struct Stretch {
    Stretch(int index, int sourceStart, int sourceLength, int targetLength)
        : first(sourceStart + int(int64_t(index) * sourceLength / targetLength)),
          end(std::max(first + 1, sourceStart + int(int64_t(index + 1) * sourceLength / targetLength))) {}
    const int first, end;
};

int shareOfSetBits(const BYTE* bits, int rowBytes, const Stretch& columns, const Stretch& rows) {
    int64_t set = 0;
    for (int y = rows.first; y < rows.end; ++y)
        for (int x = columns.first; x < columns.end; ++x)
            set += bits[size_t(y) * size_t(rowBytes) + size_t(x / 8)] >> (7 - x % 8) & 1;
    const int64_t all = int64_t(columns.end - columns.first) * (rows.end - rows.first);
    return int((set * darkest + all / 2) / all);
}

} // namespace

CRect MapRect(const RECT& from, const RECT& to, const RECT& rect) {
    if (IsRectEmpty(&from))
        return CRect(0, 0, 0, 0);
    const auto x = [&](int at) {
        return to.left + MulDiv(at - from.left, to.right - to.left, from.right - from.left);
    };
    const auto y = [&](int at) {
        return to.top + MulDiv(at - from.top, to.bottom - to.top, from.bottom - from.top);
    };
    return CRect(x(rect.left), y(rect.top), x(rect.right), y(rect.bottom));
}

int CalcRowBytes(int width, int bitsPerPixel, int alignment) {
    const int64_t bytes = (int64_t(width) * bitsPerPixel + 7) / 8;
    return int((bytes + alignment - 1) / alignment * alignment);
}

int scale_tofit_to4bit(int left, int top, int width, int height, const BYTE* bits, int imageWidth,
                       int imageHeight, int rowBytes, void*, BYTE* target, int targetWidth, int targetHeight,
                       int* targetRowBytes, void*) {
    const bool partInside = left >= 0 && top >= 0 && width > 0 && height > 0 && width <= imageWidth - left &&
                            height <= imageHeight - top;
    if (!bits || !target || !targetRowBytes || !partInside || targetWidth <= 0 || targetHeight <= 0 ||
        rowBytes < CalcRowBytes(imageWidth, 1, 1) || *targetRowBytes < CalcRowBytes(targetWidth, 4, 1))
        return -1;
    for (int y = 0; y < targetHeight; ++y) {
        BYTE* row = target + size_t(y) * size_t(*targetRowBytes);
        std::memset(row, 0, size_t(*targetRowBytes));
        const Stretch rows(y, top, height, targetHeight);
        for (int x = 0; x < targetWidth; ++x) {
            const int grey = shareOfSetBits(bits, rowBytes, Stretch(x, left, width, targetWidth), rows);
            row[x / 2] |= BYTE(x % 2 ? grey : grey << 4);
        }
    }
    return 0;
}

CBinaryDIB::CBinaryDIB(const RECT& extent, const BYTE* bits, int bitsPerPixel, int flavour)
    : extent(extent), bits(bits) {
    BITMAPINFOHEADER& header = description.header;
    header.biSize = sizeof header;
    header.biWidth = this->extent.Width();
    header.biHeight = -this->extent.Height();
    header.biPlanes = 1;
    header.biBitCount = bitsPerPixel == 1 ? 1 : 4;
    const int highest = (1 << header.biBitCount) - 1;
    for (int value = 0; value <= highest; ++value) {
        const auto light = BYTE(255 * (flavour == WhiteToBlack ? highest - value : value) / highest);
        description.colours[value] = {light, light, light, 0};
    }
}

BOOL CBinaryDIB::Draw(CDC* context, const RECT& source, const RECT& destination) const {
    const CRect from(source), to(destination);
    return StretchDIBits(context->GetSafeHdc(), to.left, to.top, to.Width(), to.Height(),
                         from.left - extent.left, from.top - extent.top, from.Width(), from.Height(), bits,
                         reinterpret_cast<const BITMAPINFO*>(&description), DIB_RGB_COLORS, SRCCOPY) > 0;
}

void DrawCopyRect(CDC* context, const RECT& rect) {
    context->PatBlt(rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top,
                    destinationAndPattern);
}

BOOL UtilCreateFont(CFont& font, CDC* context, LPCWSTR face, int points, int divisor) {
    return divisor > 0 && font.CreatePointFont(MulDiv(points, 10, divisor), face, context);
}
