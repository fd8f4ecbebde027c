/*
 * Turns the row bytes into a monochrome bitmap and that into a GDI brush, which outlives the
 * bitmap because it keeps a copy.
 */
#include "frame/text/PatternBrush.h"

#include <vector>

void CreatePatternBrush(CBrush& brush, int width, std::initializer_list<BYTE> rows) {
    std::vector<BYTE> bits; // bitmaps have rows of two bytes
    for (const BYTE row : rows) {
        bits.push_back(row);
        bits.push_back(0);
    }
    CBitmap pattern;
    if (!pattern.CreateBitmap(width, int(rows.size()), 1, 1, bits.data()) ||
        !brush.CreatePatternBrush(&pattern))
        AfxThrowResourceException();
}
