#include "controls/docmanager/pagelist/DropMarker.h"

#include "controls/docmanager/pagelist/ResourceIds.h"
#include "platform/mfc/App.h"
#include "platform/mfc/Wnd.h"

constexpr POINT hotSpot{12, 24};

void CDropMarker::ShowAt(CPoint onScreen) {
    if (m_pDragImageList) {
        CImageList::DragMove(onScreen);
        return;
    }
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    CBitmap bitmap;
    BITMAP info{};
    if (!bitmap.LoadBitmap(IDB_DMC_DROPMARKER) || !bitmap.GetBitmap(&info))
        return;
    m_pDragImageList = std::make_unique<CImageList>();
    m_pDragImageList->Create(info.bmWidth, info.bmHeight, ILC_COLOR24 | ILC_MASK, 2, 0);
    m_pDragImageList->Add(&bitmap, RGB(255, 255, 255));
    m_pDragImageList->BeginDrag(0, hotSpot);
    CImageList::DragEnter(CWnd::GetDesktopWindow(), onScreen);
}

void CDropMarker::Hide() {
    if (!m_pDragImageList)
        return;
    CImageList::DragLeave(CWnd::GetDesktopWindow());
    CImageList::EndDrag();
    m_pDragImageList.reset();
}
