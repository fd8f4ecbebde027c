#include "toolkit/engine/LLEUtils.h"

#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Context.h"
#include "platform/gdi/Draw.h"

#include <array>

namespace {

using Cell = std::array<uint8_t, 8>; // a row a byte, the highest bit on the left

// So many of the 64 pixels, spread as evenly as they go.
constexpr Cell dots(int count) {
    Cell cell{};
    for (int y = 0; y < 8; ++y)
        for (int x = 0; x < 8; ++x) {
            int rank = 0;
            for (int bit = 0; bit < 3; ++bit) {
                const int across = x >> bit & 1, down = y >> bit & 1;
                rank = rank << 2 | (across ^ down) << 1 | down;
            }
            if (rank < count)
                cell[size_t(y)] |= uint8_t(0x80 >> x);
        }
    return cell;
}

constexpr Cell cells[LLE_PATTERN_COUNT] = {
    dots(0),
    dots(64),
    dots(3),
    dots(6),
    dots(13),
    dots(16),
    dots(19),
    dots(26),
    dots(32),
    dots(38),
    dots(45),
    dots(51),
    dots(58),
    {0xFF, 0, 0, 0, 0xFF, 0, 0, 0},                   // horizontal lines
    {0x88, 0x88, 0x88, 0x88, 0x88, 0x88, 0x88, 0x88}, // vertical
    {0x88, 0x44, 0x22, 0x11, 0x88, 0x44, 0x22, 0x11}, // falling
    {0x11, 0x22, 0x44, 0x88, 0x11, 0x22, 0x44, 0x88}, // rising
    {0xFF, 0x88, 0x88, 0x88, 0xFF, 0x88, 0x88, 0x88}, // grid
    {0x99, 0x66, 0x66, 0x99, 0x99, 0x66, 0x66, 0x99}, // trellis
    {0xFF, 0xFF, 0, 0, 0xFF, 0xFF, 0, 0},             // thick horizontal
    {0xCC, 0xCC, 0xCC, 0xCC, 0xCC, 0xCC, 0xCC, 0xCC}, // thick vertical
};

} // namespace

void LLEUtils::FillRect(HDC context, const RECT& rectangle, COLORREF ground, const _LS_PATTERN& pattern) {
    const bool known = pattern.number >= 1 && pattern.number <= LLE_PATTERN_COUNT;
    const Cell& cell = cells[known ? pattern.number - 1 : 0];
    // A brush's bitmap has rows of two bytes.
    uint8_t rows[16] = {};
    for (size_t y = 0; y < 8; ++y)
        rows[y * 2] = cell[y];

    const HBITMAP bitmap = CreateBitmap(8, 8, 1, 1, rows);
    const HBRUSH brush = CreatePatternBrush(bitmap);
    const int saved = SaveDC(context);
    SetTextColor(context, ground); // of the 0 bits
    SetBkColor(context, pattern.colour);
    ::FillRect(context, &rectangle, brush);
    RestoreDC(context, saved);
    DeleteObject(brush);
    DeleteObject(bitmap);
}
