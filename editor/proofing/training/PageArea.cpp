/*
 * Cuts a rectangle from a page's black-and-white image and makes it a bitmap that suits the
 * screen. CopyPageArea has GetArea fetch the bits, wraps them in a temporary bitmap and copies
 * that inverted into the caller's. The caller's bitmap must not be selected in a device context
 * then, as it is deleted and made anew.
 */
#include "editor/proofing/training/PageArea.h"

#include "platform/mfc/Wnd.h"

namespace {

// CreateBitmap expects each row to fill whole 16-bit words.
constexpr int BITMAP_ROW_ALIGNMENT = 2;

// The kernel's area options are shared by all its users, so they are put back.
int GetArea(HPAGE hPage, const CRect& rcArea, const SIZE* pSize, IMGINFO& info, BYTE*& pBits) {
    int nFirst = 0, nAlignment = 0, nLast = 0;
    const bool bSaved = KernelGetAreaOptions(0, &nFirst, &nAlignment, &nLast) == 0;
    KernelSetAreaOptions(0, 0, BITMAP_ROW_ALIGNMENT, 0);
    KernelSetAreaMode(0, pSize ? AREA_KEEPS_INK : AREA_PLAIN);
    const int nResult = krnGetImgArea(0, hPage, II_BLACKWHITE, rcArea, pSize, &info, pBits);
    // Skipped when the options could not be read, or zeros would replace them.
    if (bSaved)
        KernelSetAreaOptions(0, nFirst, nAlignment, nLast);
    return nResult;
}

} // namespace

CRect GetPageBounds(HPAGE hPage) {
    IMGINFO info{};
    krnGetImgInfo(0, hPage, II_BLACKWHITE, &info);
    return {0, 0, info.width, info.height};
}

BOOL CopyPageArea(HPAGE hPage, const CRect& rcArea, const SIZE* pSize, CBitmap& bitmap) {
    IMGINFO info{};
    BYTE* pBits = nullptr;
    if (rcArea.IsRectEmpty() || GetArea(hPage, rcArea, pSize, info, pBits) != 0)
        return FALSE;
    CBitmap area;
    area.CreateBitmap(info.width, info.height, 1, info.bitsPerPixel, pBits);
    // CreateBitmap has copied the bits, so they can go.
    krnFree(pBits);

    CClientDC screen(nullptr);
    bitmap.DeleteObject();
    bitmap.CreateCompatibleBitmap(&screen, info.width, info.height);
    CBitmapDC source(area), target(bitmap);
    // Set bits are ink and would come out white; inverting makes them black.
    return target.BitBlt(0, 0, info.width, info.height, &source, 0, 0, NOTSRCCOPY);
}

CBitmapDC::CBitmapDC(CBitmap& bitmap) {
    CreateCompatibleDC(nullptr);
    m_pFormer = SelectObject(&bitmap);
}

// A bitmap still selected could be neither deleted nor selected elsewhere.
CBitmapDC::~CBitmapDC() { SelectObject(m_pFormer); }

void CBitmapDC::Paint(const CRect& rect, COLORREF color, DWORD dwOperation) {
    CBrush brush(color);
    CBrush* const pFormer = SelectObject(&brush);
    PatBlt(rect.left, rect.top, rect.Width(), rect.Height(), dwOperation);
    // The brush must leave the context before it is destroyed.
    SelectObject(pFormer);
}

CSize GetBitmapSize(const CBitmap& bitmap) {
    BITMAP description{};
    bitmap.GetBitmap(&description);
    return {description.bmWidth, description.bmHeight};
}
