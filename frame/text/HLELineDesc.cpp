/*
 * Turns a border line's width in twips into pixels and draws the line, either straight from filled
 * rectangles or as an arc with pens. HLELineWidthToPixels sets the thickness for both ways and
 * returns at least 1, without which the dash loop would not advance. A style that a drawing method
 * does not know draws nothing.
 */
#include "frame/text/HLELineDesc.h"

#include "frame/text/HLEColors.h"
#include "frame/text/HLEGlobals.h"

#include <algorithm>

int HLELineWidthToPixels(const CHLELineDesc* line, BOOL horizontal) {
    const CHLEGlobalData& globals = HLEGlobals();
    // The thickness of a horizontal line is measured downwards, hence the vertical resolution.
    const int dpi = horizontal ? globals.m_nDpiY : globals.m_nDpiX;
    const int width = MulDiv(line->width, dpi, 1440);
    // A double line needs a pixel each for its two strokes and the gap: 30 twips at 96 dpi make 2,
    // raised to 3.
    return std::max(width, line->style == CHLELineDesc::Double ? 3 : 1);
}

COLORREF CHLELineDesc::GetColor() const { return ResolveAutoColor(colour); }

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
        // The last dash is cut at the end of the line: with thickness 2 and length 16, dashes of 8
        // begin at 0 and 12, and the second is 4 long.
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

void CHLELineDesc::DrawPenLine(CDC* dc, CRect rect, POINT start, POINT end) const {
    const int thickness = HLELineWidthToPixels(this, FALSE);
    const auto arc = [&](UINT penStyle, int penWidth, int inset) {
        const LOGBRUSH brush{BS_SOLID, GetColor(), 0};
        CPen pen;
        // CreatePen draws patterns only at width 1; wider ones need a geometric pen.
        if (penStyle != PS_SOLID && penWidth >= 2)
            pen.CreatePen(int(PS_GEOMETRIC | penStyle), penWidth, &brush);
        else
            pen.CreatePen(int(penStyle), penWidth, GetColor());
        CPen* former = dc->SelectObject(&pen);
        // The pen runs centred on the edge, so half its width keeps it inside. The rectangle stays
        // deflated for the next call: with thickness 6 a double line has strokes at 1 and then at
        // 1 + 4 = 5.
        rect.DeflateRect(inset, inset);
        dc->Arc(rect, start, end);
        dc->SelectObject(former);
    };
    if (style == Double) {
        const int third = thickness / 3;
        arc(PS_SOLID, third, third / 2);
        arc(PS_SOLID, third, thickness - third);
    } else if (style == Dashed || style == Dotted) {
        arc(style == Dashed ? PS_DASH : PS_DOT, thickness, thickness / 2);
    } else if (style >= 1 && style <= Single) {
        arc(PS_SOLID, thickness, thickness / 2);
    }
}

void HLEDrawLineCentered(const CHLELineDesc* line, BOOL horizontal, CDC* dc, int left, int top, int right,
                         int bottom) {
    // An odd remainder goes below or to the right: 3 pixels between 10 and 20 begin at 13, with 3
    // free before and 4 after.
    const int width = HLELineWidthToPixels(line, horizontal);
    if (horizontal)
        line->FillLine(TRUE, dc, left, (bottom - width - top) / 2 + top, right - left);
    else
        line->FillLine(FALSE, dc, (right - width - left) / 2 + left, top, bottom - top);
}
