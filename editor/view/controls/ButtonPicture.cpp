/*
 * Keeps a bitmap in its own size beside the size it takes on this screen, and leaves the enlarging
 * to each drawing.
 */
#include "editor/view/controls/ButtonPicture.h"

#include "frame/control/Platform.h"
#include "frame/text/GrownCopy.h"

void CButtonPicture::Load(UINT nBitmapID) {
    // Kept even if loading fails, so a later change of system colours tries this id again.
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
    CopyGrown(dc, corner, source, {0, 0, description.bmWidth, description.bmHeight});
    // A bitmap that is still selected could not be deleted by the next Load.
    source.SelectObject(pFormer);
}
