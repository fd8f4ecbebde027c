#include "editor/view/controls/ButtonPicture.h"

#include "frame/control/Platform.h"

void CButtonPicture::Load(UINT nBitmapID) {
    m_nBitmapID = nBitmapID;
    CBitmap loaded;
    if (!loaded.LoadMappedBitmap(nBitmapID))
        return;
    m_bitmap.DeleteObject();
    m_bitmap.Attach(loaded.Detach());
    BITMAP description{};
    m_bitmap.GetBitmap(&description);
    m_size = ground::onThisScreen(SIZE{description.bmWidth, description.bmHeight});
}

void CButtonPicture::Draw(CDC& dc, CPoint corner) {
    CDC source;
    if (!GetHandle() || !source.CreateCompatibleDC(&dc))
        return;
    BITMAP description{};
    m_bitmap.GetBitmap(&description);
    CBitmap* pFormer = source.SelectObject(&m_bitmap);
    const int nFormerMode = dc.SetStretchBltMode(HALFTONE);
    dc.StretchBlt(corner.x, corner.y, m_size.cx, m_size.cy, &source, 0, 0, description.bmWidth,
                  description.bmHeight, SRCCOPY);
    dc.SetStretchBltMode(nFormerMode);
    source.SelectObject(pFormer);
}
