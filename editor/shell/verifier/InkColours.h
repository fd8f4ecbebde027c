// Colouring a picture of black ink on white paper.
#pragma once

#include "platform/mfc/Graphics.h"

// Takes the former brush back before the local one is destroyed.
inline void CombineWithColour(CDC& dc, const CRect& rect, COLORREF colour, DWORD dwOperation) {
    CBrush brush(colour);
    CBrush* pFormer = dc.SelectObject(&brush);
    dc.PatBlt(rect.left, rect.top, rect.Width(), rect.Height(), dwOperation);
    dc.SelectObject(pFormer);
}

// An OR: black is all zeros and takes the colour, white is all ones and stays.
inline void TintInk(CDC& dc, const CRect& rect, COLORREF colour) {
    constexpr DWORD DESTINATION_OR_PATTERN = 0x00FA0089;
    CombineWithColour(dc, rect, colour, DESTINATION_OR_PATTERN);
}

// An AND: white takes the colour and black stays.
inline void TintPaper(CDC& dc, const CRect& rect, COLORREF colour) {
    constexpr DWORD DESTINATION_AND_PATTERN = 0x00A000C9;
    CombineWithColour(dc, rect, colour, DESTINATION_AND_PATTERN);
}
