/*
 * Shows a picture that follows the mouse during a page drag, using the drag image of the common
 * controls. The first ShowAt loads and scales the bitmap and starts the drag image, later calls
 * only move it, and Hide ends it. The image list pointer is the only state and tells which of
 * these applies.
 */
#include "controls/docmanager/pagelist/DropMarker.h"

#include "controls/docmanager/pagelist/ResourceIds.h"
#include "frame/control/Platform.h"
#include "frame/text/GrownCopy.h"
#include "platform/mfc/App.h"
#include "platform/mfc/Wnd.h"

namespace {

// Scaled by the same function as the bitmap, so that the tip stays at the same spot of the
// picture.
constexpr SIZE hotSpot{12, 24}; // on a screen of 96 dpi
constexpr COLORREF transparent = RGB(255, 255, 255);

// What is dragged isn't enlarged by the system, so the picture has to be there in its final size.
bool LoadMarker(CBitmap& marker, CSize& size) {
    CBitmap bitmap;
    BITMAP info{};
    if (!bitmap.LoadBitmap(IDB_DMC_DROPMARKER) || !bitmap.GetBitmap(&info))
        return false;
    size = ground::onThisScreen(SIZE{info.bmWidth, info.bmHeight});
    CClientDC screen(nullptr);
    CDC source, target;
    if (!source.CreateCompatibleDC(&screen) || !target.CreateCompatibleDC(&screen) ||
        !marker.CreateCompatibleBitmap(&screen, size.cx, size.cy))
        return false;
    // The former bitmaps go back in before the device contexts are destroyed, because a bitmap
    // that is still selected can't be used elsewhere.
    CBitmap* const formerSource = source.SelectObject(&bitmap);
    CBitmap* const formerTarget = target.SelectObject(&marker);
    CopyGrown(target, {0, 0}, source, {0, 0, info.bmWidth, info.bmHeight}, SRCCOPY, false);
    source.SelectObject(formerSource);
    target.SelectObject(formerTarget);
    return true;
}

} // namespace

void CDropMarker::ShowAt(CPoint onScreen) {
    if (m_pDragImageList) {
        CImageList::DragMove(onScreen);
        return;
    }
    // Makes LoadBitmap look in this module's resources instead of the host's.
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    CBitmap marker;
    CSize size;
    // On failure the pointer stays null, so the next ShowAt tries again.
    if (!LoadMarker(marker, size))
        return;
    m_pDragImageList = std::make_unique<CImageList>();
    m_pDragImageList->Create(size.cx, size.cy, ILC_COLOR24 | ILC_MASK, 2, 0);
    // The list copies the picture, so the local bitmap may go; white pixels become the mask.
    m_pDragImageList->Add(&marker, transparent);
    m_pDragImageList->BeginDrag(0, CPoint(ground::onThisScreen(hotSpot)));
    // Relative to the desktop window, positions are screen coordinates; DragMove relies on that
    // too.
    CImageList::DragEnter(CWnd::GetDesktopWindow(), onScreen);
}

void CDropMarker::Hide() {
    if (!m_pDragImageList)
        return;
    // Names the same window as DragEnter, and the drag ends before its image list is deleted.
    CImageList::DragLeave(CWnd::GetDesktopWindow());
    CImageList::EndDrag();
    m_pDragImageList.reset();
}
