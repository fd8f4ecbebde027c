// The formats for dragging pages and for the clipboard. They name a document and pages of it, and carry no
// content. Both records mean something only inside the process that wrote them, and every reader checks that
// first.
//
// Run pages, for drags: document, drag image, run kind, process id; four 32-bit numbers.
// Indexed pages, for the clipboard: document, drop effect, count, the indexes, a zero; 32 bits each.
#pragma once

#include "frame/control/Platform.h"
#include "platform/com/DataObject.h"
#include "platform/mfc/Ole.h"
#include "toolkit/framework/Document.h"

class CDropSourceNotifier;

// Which pages of the document a drag carries.
enum eRunPages { RUN_ALL = 0, RUN_SELECTED = 1, RUN_ONE = 2 };

void RegisterClipboardFormats();
CLIPFORMAT GetRunPagesClipFormat();
CLIPFORMAT GetIndexedPagesClipFormat();

class CPagesDataSource : public COleDataSource {
public:
    CPagesDataSource() { RegisterClipboardFormats(); }

    void SetSourceRunPages(IUnknown* document, int runKind);
    void SetImageOverlay(IUnknown* image) { m_image = ground::ObjectToken(image); }
    void SetProcessID(DWORD id) { m_dwProcessID = id; }
    void CacheRunPages();
    // Keeps references to the pages: the record is rendered with their current indexes, without those that
    // have left the document. An empty list keeps the previous pages.
    void SetSourceIndexedPages(IUnknown* document, const CDWordArray& indexes);
    void SetDropEffect(DROPEFFECT effect) { m_dropEffect = effect; }
    void CacheIndexedPages();

    // The returned documents live as long as the data source does; the caller gets no reference.
    static HRESULT GetSourceRunPages(COleDataObject* data, IUnknown** document, int* runKind);
    static HRESULT GetProcessID(COleDataObject* data, DWORD* id);
    static HRESULT GetImageOverlay(COleDataObject* data, HM::IP<HM::IImage>& image);
    static HRESULT GetSourceIndexedPages(COleDataObject* data, IUnknown** document, DROPEFFECT* effect,
                                         CDWordArray& indexes);

    BOOL OnRenderGlobalData(FORMATETC* format, HGLOBAL* data) override;

private:
    HGLOBAL CreateCFRunPages() const;
    HGLOBAL CreateCFIndexedPages() const;

    DROPEFFECT m_dropEffect = DROPEFFECT_NONE;
    ground::ObjectToken m_document; // both hold a reference; records carry the token
    ground::ObjectToken m_image;
    int m_nRunKind = RUN_ALL;
    std::vector<HM::IP<HM::IPage>> m_arrPages;
    DWORD m_dwProcessID = 0;
};

struct CReleaseDataSource {
    void operator()(CPagesDataSource* source) const { source->InternalRelease(); }
};
using CPagesDataSourcePtr = std::unique_ptr<CPagesDataSource, CReleaseDataSource>; // holds one reference

// Lets the view that started a drag choose the cursor.
class CPagesDropSource : public COleDropSource {
public:
    CDropSourceNotifier* m_pNotifier = nullptr;

    SCODE GiveFeedback(DROPEFFECT effect) override;
};
