// A border line of the text editor, and how it is drawn on the screen.
#pragma once

#include "platform/mfc/Graphics.h"
#include "toolkit/store/LLEFormats.h"

struct CHLELineDesc : LLELineDesc {
    enum Style {
        None = LLE_LINE_NONE,
        Single = LLE_LINE_SINGLE,
        Double = LLE_LINE_DOUBLE,
        Dashed = LLE_LINE_DASHED,
        Dotted = LLE_LINE_DOTTED
    };

    CHLELineDesc(const LLELineDesc& line = {}) : LLELineDesc(line) {}
    CHLELineDesc(int nStyle, int nWidth, COLORREF clrLine) : LLELineDesc{nStyle, nWidth, clrLine} {}

    COLORREF GetColor() const;
    // From (x, y) to the right or downwards; the point is the line's upper left corner.
    void FillLine(BOOL horizontal, CDC* dc, int x, int y, int length) const;
    // An arc of the ellipse in `rect`, counterclockwise; the line lies inside the rectangle.
    void DrawPenLine(CDC* dc, CRect rect, POINT start, POINT end) const;
};

int HLELineWidthToPixels(const CHLELineDesc* line, BOOL horizontal);
void HLEDrawLineCentered(const CHLELineDesc* line, BOOL horizontal, CDC* dc, int left, int top, int right,
                         int bottom);
