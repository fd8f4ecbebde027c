// Pictures cut from the black-and-white image of a kernel page, for the training dialogs.
#pragma once

#include "platform/mfc/Graphics.h"
#include "toolkit/kernel/PageImages.h"

// In pixels; empty when the page has no such image.
CRect GetPageBounds(HPAGE hPage);

// Replaces `bitmap` with a colour bitmap of the area, ink black on white, scaled to `pSize` when there is
// one. On failure `bitmap` stays as it is.
BOOL CopyPageArea(HPAGE hPage, const CRect& rcArea, const SIZE* pSize, CBitmap& bitmap);

// A memory device context that has the bitmap selected for as long as it lives.
class CBitmapDC : public CDC {
public:
    explicit CBitmapDC(CBitmap& bitmap);
    ~CBitmapDC() override;

    // Combines a colour with the pixels by a raster operation.
    void Paint(const CRect& rect, COLORREF color, DWORD dwOperation);

private:
    CBitmap* m_pFormer;
};

CSize GetBitmapSize(const CBitmap& bitmap);
