/*
 * Maps a page's status to an index and builds the image list which that index refers to. The enum
 * and the bitmap table must keep the same order.
 */
#include "frame/pages/StatusImages.h"

#include "frame/pages/ResourceIds.h"
#include "frame/pages/SmrtPage.h"

#include <vector>

StatusImage GetStatusImage(int nStatus, bool bProofed, bool bActive) {
    const auto image = [&] {
        switch (nStatus) {
        case CSmrtPage::STATUS_RECOGNISED:
            return bProofed ? IMAGE_RECOGNIZEDPROOFED : IMAGE_RECOGNIZED;
        case CSmrtPage::STATUS_MODIFIED:
            return bProofed ? IMAGE_MODIFIEDPROOFED : IMAGE_MODIFIED;
        case CSmrtPage::STATUS_PENDING:
            return IMAGE_PENDING;
        case CSmrtPage::STATUS_SAVED:
            return IMAGE_SAVED;
        }
        // STATUS_UNRECOGNISED and any unknown status end up here.
        return IMAGE_UNRECOGNIZED;
    };
    // The second set starts at IMAGE_ACTIVE, which is 8, and repeats the order of the first:
    // pending is 5, or 13 for the active page, the place of IDB_PAGE_VIEWED_PENDING in the table.
    return StatusImage(image() + (bActive ? int(IMAGE_ACTIVE) : 0));
}

void CreateStatusImages(CImageList& images, UINT nBookmarkID) {
    constexpr COLORREF clrTransparent = RGB(255, 255, 255);
    // In the order of StatusImage.
    const UINT bitmaps[] = {
        IDB_PAGE_UNRECOGNIZED,
        IDB_PAGE_RECOGNIZED,
        IDB_PAGE_RECOGNIZEDPROOFED,
        IDB_PAGE_MODIFIED,
        IDB_PAGE_MODIFIEDPROOFED,
        IDB_PAGE_PENDING,
        IDB_PAGE_SAVED,
        nBookmarkID,
        IDB_PAGE_VIEWED_UNRECOGNIZED,
        IDB_PAGE_VIEWED_RECOGNIZED,
        IDB_PAGE_VIEWED_RECOGNIZEDPROOFED,
        IDB_PAGE_VIEWED_MODIFIED,
        IDB_PAGE_VIEWED_MODIFIEDPROOFED,
        IDB_PAGE_VIEWED_PENDING,
        IDB_PAGE_VIEWED_SAVED,
    };
    images.Create(STATUSIMAGE_WIDTH, STATUSIMAGE_HEIGHT, ILC_COLOR24 | ILC_MASK, 0, 3);
    for (const UINT nID : bitmaps) {
        CBitmap bitmap;
        if (!bitmap.LoadBitmap(nID)) {
            const std::vector<DWORD> white(STATUSIMAGE_WIDTH * STATUSIMAGE_HEIGHT, 0xFFFFFFFF);
            bitmap.CreateBitmap(STATUSIMAGE_WIDTH, STATUSIMAGE_HEIGHT, 1, 32, white.data());
        }
        images.Add(&bitmap, clrTransparent);
    }
}
