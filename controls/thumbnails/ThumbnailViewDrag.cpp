// Pages leave the view: by drag, or by copying and cutting. Neither touches them: whoever receives them tells
// the document what to do.
#include "controls/thumbnails/ThumbnailView.h"

#include "controls/thumbnails/ResourceIds.h"
#include "controls/thumbnails/TileDrawer.h"
#include "frame/control/ScopedValue.h"
#include "platform/mfc/App.h"
#include "platform/user/Resource.h"

namespace {

constexpr LogChannel traceChannel = LogChannel::Thumbnails;

// What the pages are to be packed with.
struct PagePackage {
    IUnknown* image = nullptr;           // of a drag
    DROPEFFECT effect = DROPEFFECT_COPY; // of clipboard contents
    int eRunPages = RUN_SELECTED;
};

struct ReleaseSource {
    void operator()(CPagesDataSource* source) const { source->InternalRelease(); }
};
using PagesDataSourcePtr = std::unique_ptr<CPagesDataSource, ReleaseSource>;

enum CursorKind {
    cursorArrow,
    cursorMovePage,
    cursorMovePages,
    cursorCopyPage,
    cursorCopyPages,
    cursorNoDrop
};

} // namespace

HRESULT CThumbnailView::DoPagesDragDrop(int eRunPages) {
    TRACE_SCOPE("ThumbnailView.DoPagesDragDrop", "eRunPages = %i", eRunPages);
    if (!m_pFireEvents)
        return trace.LogReturn(E_FAIL);
    const bool bPageMove = GetKeyState(VK_CONTROL) >= 0;
    if (!m_bEnablePageDrag || !m_pFireEvents->QueryDragEnabled(bPageMove) || !m_hWnd)
        return trace.LogReturn(S_FALSE);
    if (!m_pPageOnLBDown)
        return trace.LogReturn(E_FAIL);

    HM::IP<HM::IImage> image;
    m_pPageOnLBDown->GetImage(HM::IMG_THUMBNAIL, image.Out());
    m_pTileDrawer->GenerateDDOverlay(image);
    PagePackage package{.image = image.get(), .eRunPages = eRunPages};
    CPagesDataSource* pDataSource = nullptr;
    const HRESULT hr = CreatePagesDataSource(&pDataSource, GetRunPagesClipFormat(), &package);
    if (FAILED(hr)) {
        TRACE_MESSAGE(Error, "ThumbnailView.DoPagesDragDrop: failed! HRESULT = ", hr);
        return trace.LogReturn(hr);
    }
    const PagesDataSourcePtr dataSource(pDataSource);

    CPagesDropSource dropSource;
    dropSource.m_pNotifier = this;
    m_nDropPageNumber = -1;
    const CScopedValue dragging(m_bDragStarted, TRUE);
    m_bDragSeveralPages = Selection().GetRunPageCount(eRunPages) > 1;
    const DROPEFFECT effect = dataSource->DoDragDrop(DROPEFFECT_COPY | DROPEFFECT_MOVE, nullptr, &dropSource);
    m_bLButtonDown = FALSE;
    return trace.LogReturn(effect == DROPEFFECT_NONE ? S_FALSE : S_OK);
}

HRESULT CThumbnailView::CreatePagesDataSource(CPagesDataSource** ppDataSource, CLIPFORMAT cfDataSource,
                                              void* lpDragData) {
    TRACE_SCOPE("ThumbnailView.CreatePagesDataSource",
                "pDataSource = 0x%x, cfDataSource = %i, lpDragData = 0x%x", ppDataSource, int(cfDataSource),
                lpDragData);
    const PagePackage& package = *static_cast<const PagePackage*>(lpDragData);
    PagesDataSourcePtr dataSource(new CPagesDataSource);
    HRESULT hr = m_pIHDocument ? S_OK : E_FAIL;
    if (m_pIHDocument && cfDataSource == GetRunPagesClipFormat()) {
        dataSource->SetSourceRunPages(m_pIHDocument, package.eRunPages);
        if (package.image)
            dataSource->SetImageOverlay(package.image);
        dataSource->SetProcessID(GetCurrentProcessId());
        dataSource->CacheRunPages();
    } else if (m_pIHDocument && cfDataSource == GetIndexedPagesClipFormat()) {
        dataSource->SetSourceIndexedPages(m_pIHDocument, GetSelection());
        dataSource->SetDropEffect(package.effect);
        dataSource->CacheIndexedPages();
    } else {
        hr = E_FAIL;
    }
    if (FAILED(hr))
        TRACE_MESSAGE(Error, "ThumbnailView.CreatePagesDataSource: failed! HRESULT = ", hr);
    else
        *ppDataSource = dataSource.release();
    return trace.LogReturn(hr);
}

// Cut pages stay until they are pasted.
HRESULT CThumbnailView::DoCopyOrCut(int eRunPages, BOOL bCopy) {
    TRACE_SCOPE("ThumbnailView.DoCopyOrCut", "eRunPages = %i, bCopy = %i", eRunPages, bCopy);
    if (!m_pQvIDocument) {
        TRACE_MESSAGE(Error, "ThumbnailView.DoCopyOrCut: HM::IDocument object is empty!");
        return trace.LogReturn(E_FAIL);
    }
    if (m_bPasting || GetSelection().IsEmpty()) // what lies on the clipboard is worth more than nothing
        return trace.LogReturn(E_FAIL);
    if (COleDataSource::GetClipboardOwner())
        COleDataSource::FlushClipboard();
    PagePackage package{.effect = bCopy ? DROPEFFECT_COPY : DROPEFFECT_MOVE, .eRunPages = eRunPages};
    CPagesDataSource* pDataSource = nullptr;
    const HRESULT hr = CreatePagesDataSource(&pDataSource, GetIndexedPagesClipFormat(), &package);
    if (SUCCEEDED(hr)) {
        pDataSource->SetClipboard(); // takes the data source over
        SetFocus();
    } else {
        TRACE_MESSAGE(Error, "ThumbnailView.DoCopyOrCut: failed! HRESULT = ", hr);
    }
    return trace.LogReturn(hr);
}

void CThumbnailView::ChangeCursor(DROPEFFECT dropEffect) {
    TRACE_MESSAGE(Detail, "ThumbnailView.ChangeCursor.");
    if (m_bDragFromSelf && m_bShowDropMarker)
        ChangeCursor(cursorNoDrop);
    else if (dropEffect & DROPEFFECT_COPY)
        ChangeCursor(m_bDragSeveralPages ? cursorCopyPages : cursorCopyPage);
    else if (dropEffect & DROPEFFECT_MOVE)
        ChangeCursor(m_bDragSeveralPages ? cursorMovePages : cursorMovePage);
    else
        ChangeCursor(cursorNoDrop);
}

void CThumbnailView::ChangeCursor(int nCursorKind) {
    const auto own = [](UINT id) {
        AFX_MANAGE_STATE(AfxGetStaticModuleState());
        const LPCWSTR name = MAKEINTRESOURCE(id);
        return LoadCursorW(AfxFindResourceHandle(name, RT_GROUP_CURSOR), name);
    };
    switch (nCursorKind) {
    case cursorMovePage:
        SetCursor(own(IDC_TVC_MOVEPAGE));
        break;
    case cursorMovePages:
        SetCursor(own(IDC_TVC_MOVEPAGES));
        break;
    case cursorCopyPage:
        SetCursor(own(IDC_TVC_COPYPAGE));
        break;
    case cursorCopyPages:
        SetCursor(own(IDC_TVC_COPYPAGES));
        break;
    case cursorNoDrop:
        SetCursor(LoadCursorW(nullptr, IDC_NO));
        break;
    default:
        SetCursor(LoadCursorW(nullptr, IDC_ARROW));
    }
}
