/*
 * Creates, fills and frees the tile drawer's off-screen surfaces, each of which owns a memory DC
 * and the bitmap meant to be selected into it.
 */
#include "controls/thumbnails/TileDrawerSurfaces.h"

#include "frame/control/TraceScope.h"

#include <algorithm>

constexpr LogChannel traceChannel = LogChannel::Thumbnails;

CTileDrawer::CTileDC::CTileDC(CDC* pDC, int cx, int cy) {
    TRACE_SCOPE("CTileDC.CTileDC", "pDC = 0x%x, cx = %i, cy = %i", pDC, cx, cy);
    CreateCompatibleDC(pDC);
    // The bitmap has to match pDC and not the new memory DC, which starts out with a monochrome
    // one.
    if (m_pBitmap->CreateCompatibleBitmap(pDC, cx, cy))
        SelectObject(m_pBitmap.get());
}

CTileDrawer::CTileDC::~CTileDC() {
    DeleteDC(); // releases the bitmap
    TRACE_MESSAGE(Info, "CTileDC.~CTileDC Return ", 0);
}

CTileDrawer::CWrapDC::CWrapDC(HDC hdc, int cx, int cy, COLORREF clr, BOOL bFixedColor)
    : m_hDC(::CreateCompatibleDC(hdc)), m_clrFill(clr) {
    TRACE_SCOPE("CWrapDC.CWrapDC", "hdc = 0x%x, cx = %i, cy = %i, clr = 0x%x, bFixedColor = %i", hdc, cx, cy,
                clr, bFixedColor);
    UpdateDIBSection(cx, cy, bFixedColor);
}

// The DC goes first, since a bitmap can't be deleted while it is selected into one.
CTileDrawer::CWrapDC::~CWrapDC() {
    ::DeleteDC(m_hDC);
    ::DeleteObject(m_hDIB);
    TRACE_MESSAGE(Info, "CWrapDC.~CWrapDC Return ", 0);
}

void CTileDrawer::CWrapDC::UpdateDIBSection(int cx, int cy, BOOL bFixedColor) {
    TRACE_MESSAGE(Detail, "TileDrawer::CWrapDC.UpdateDIBSection.");
    constexpr COLORREF clrProgress = RGB(255, 255, 68);
    BITMAPINFO info{};
    info.bmiHeader.biSize = sizeof(BITMAPINFOHEADER);
    info.bmiHeader.biWidth = cx;
    info.bmiHeader.biHeight = cy;
    info.bmiHeader.biPlanes = 1;
    info.bmiHeader.biBitCount = 32;
    info.bmiHeader.biCompression = BI_RGB;
    void* pBits = nullptr;
    m_hDIB = ::CreateDIBSection(m_hDC, &info, DIB_RGB_COLORS, &pBits, nullptr, 0);
    if (!m_hDIB)
        return;
    ::SelectObject(m_hDC, m_hDIB);
    const COLORREF clr = bFixedColor ? clrProgress : m_clrFill;
    // A 32-bit DIB pixel holds blue in its lowest byte, whereas a COLORREF holds red there, so the
    // channels are reordered: RGB(255, 255, 68) becomes 0x00FFFF44.
    const uint32_t nPixel = uint32_t(GetRValue(clr)) << 16 | uint32_t(GetGValue(clr)) << 8 | GetBValue(clr);
    std::fill_n(static_cast<uint32_t*>(pBits), size_t(cx) * size_t(cy), nPixel);
}
