#include "editor/view/controls/ButtonPicture.h"

void CButtonPicture::Load(UINT nBitmapID) {
    m_nBitmapID = nBitmapID;
    CBitmap loaded;
    if (!loaded.LoadMappedBitmap(nBitmapID))
        return;
    m_bitmap.DeleteObject();
    m_bitmap.Attach(loaded.Detach());
    BITMAP description{};
    m_bitmap.GetBitmap(&description);
    m_size.SetSize(description.bmWidth, description.bmHeight);
}

void CButtonPicture::Draw(CDC& dc, CPoint corner) {
    CDC source;
    if (!GetHandle() || !source.CreateCompatibleDC(&dc))
        return;
    CBitmap* pFormer = source.SelectObject(&m_bitmap);
    dc.BitBlt(corner.x, corner.y, m_size.cx, m_size.cy, &source, 0, 0, SRCCOPY);
    source.SelectObject(pFormer);
}
