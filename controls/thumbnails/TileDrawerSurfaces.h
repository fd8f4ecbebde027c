// The two kinds of off-screen surfaces of the tile drawer, both as large as a tile.
#pragma once

#include "controls/thumbnails/TileDrawer.h"

// To draw on.
class CTileDrawer::CTileDC : public CDC {
public:
    CTileDC(CDC* pDC, int cx, int cy);
    ~CTileDC() override;

private:
    CBitmap m_bitmap;
};

// Of one colour, to tint others by blending.
class CTileDrawer::CWrapDC {
public:
    // Null stands for the screen. A fixed colour is the yellow of progress, whatever `clr` says.
    CWrapDC(HDC hdc, int cx, int cy, COLORREF clr, BOOL bFixedColor);
    ~CWrapDC();
    CWrapDC(const CWrapDC&) = delete;
    CWrapDC& operator=(const CWrapDC&) = delete;
    operator HDC() const { return m_hDC; }

private:
    void UpdateDIBSection(int cx, int cy, BOOL bFixedColor);

    const HDC m_hDC;
    HBITMAP m_hDIB = nullptr;
    const COLORREF m_clrFill;
};
