#include "frame/text/HLELineDesc.h"

#include "frame/text/HLEColors.h"
#include "frame/text/HLEGlobals.h"

#include <algorithm>

int HLELineWidthToPixels(const CHLELineDesc* line, BOOL horizontal) {
    const CHLEGlobalData& globals = HLEGlobals();
    const int dpi = horizontal ? globals.m_nDpiY : globals.m_nDpiX;
    const int width = MulDiv(line->width, dpi, 1440);
    return std::max(width, line->style == CHLELineDesc::Double ? 3 : 1);
}

COLORREF CHLELineDesc::GetColor() const { return HLEGetDrawColor(colour); }

void CHLELineDesc::FillLine(BOOL horizontal, CDC* dc, int x, int y, int length) const {
    const int thickness = HLELineWidthToPixels(this, horizontal);
    // A piece of the line: where it begins along the line and across it.
    const auto fill = [&](int along, int across, int pieceLength, int pieceWidth) {
        if (horizontal)
            dc->FillSolidRect(x + along, y + across, pieceLength, pieceWidth, GetColor());
        else
            dc->FillSolidRect(x + across, y + along, pieceWidth, pieceLength, GetColor());
    };
    const auto dashes = [&](int dash, int gap) {
        for (int start = 0; start < length; start += dash + gap)
            fill(start, 0, std::min(dash, length - start), thickness);
    };
    switch (style) {
    case Single:
        fill(0, 0, length, thickness);
        break;
    case Double:
        fill(0, 0, length, thickness / 3);
        fill(0, thickness - thickness / 3, length, thickness / 3);
        break;
    case Dashed:
        dashes(4 * thickness, 2 * thickness);
        break;
    case Dotted:
        dashes(thickness, thickness);
        break;
    }
}

void HLEDrawLineCentered(const CHLELineDesc* line, BOOL horizontal, CDC* dc, int left, int top, int right,
                         int bottom) {
    const int width = HLELineWidthToPixels(line, horizontal);
    if (horizontal)
        line->FillLine(TRUE, dc, left, (bottom - width - top) / 2 + top, right - left);
    else
        line->FillLine(FALSE, dc, (right - width - left) / 2 + left, top, bottom - top);
}
