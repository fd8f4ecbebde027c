// The two kinds of off-screen surfaces of the tile drawer, both as large as a tile.
#pragma once

#include "controls/thumbnails/TileDrawer.h"

// A surface to draw on.
class CTileDrawer::CTileDC : public CDC {
public:
    CTileDC(CDC* pDC, int cx, int cy);
    ~CTileDC() override;

private:
    const std::unique_ptr<CBitmap> m_pBitmap = std::make_unique<CBitmap>();
};

// A surface of one colour, to tint others by blending.
class CTileDrawer::CWrapDC {
public:
    // Null stands for the screen. With a fixed colour it is the yellow of the progress band, and `clr` is
    // ignored.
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
