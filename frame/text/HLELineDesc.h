// A border line of the text editor, and how it is drawn on the screen.
#pragma once

#include "platform/mfc/Graphics.h"

struct CHLELineDesc {
    enum Style { Single = 3, Double = 4, Dashed = 5, Dotted = 6 };

    UINT m_nStyle;
    int m_nWidth; // in twips
    COLORREF m_clrLine;

    COLORREF GetColor() const;
    // From (x, y) to the right or downwards; the point is the line's upper left corner.
    void FillLine(BOOL horizontal, CDC* dc, int x, int y, int length) const;
};

int HLELineWidthToPixels(const CHLELineDesc* line, BOOL horizontal);
void HLEDrawLineCentered(const CHLELineDesc* line, BOOL horizontal, CDC* dc, int left, int top, int right,
                         int bottom);
