#include "frame/pages/DocumentPages.h"

#include "frame/pages/SmrtPage.h"
#include "toolkit/host/HostDocument.h"

HM::IP<HM::IPages> PagesOf(const HM::IP<HM::IDocument>& document) {
    HM::IP<HM::IPages> pages;
    if (document)
        document->GetPages(pages.Out());
    return pages;
}

HM::IP<HM::IUndoManager> UndoOf(const HM::IP<HM::IDocument>& document) {
    HM::IP<HM::IUndoManager> manager;
    if (document)
        document->GetUndoManager(manager.Out());
    return manager;
}

int CountPages(const HM::IP<HM::IDocument>& document) {
    HM::IP<HM::IPages> pages;
    LONG count = 0;
    if (document && SUCCEEDED(document->GetPages(pages.Out())))
        pages->Count(&count);
    return int(count);
}

HRESULT GetPageNote(HM::IPage& page, CString& text) {
    HM::IP<HM::IDSVar> note;
    const WCHAR* characters = nullptr;
    HRESULT result = page.GetNote(note.Out());
    if (SUCCEEDED(result))
        result = note->GetWide(&characters);
    text = characters;
    return result;
}

std::vector<int> GetSelectedPages(const HM::IP<HM::IDocument>& document) {
    std::vector<int> indexes;
    ForEachPage(document, [&](const HM::IP<HM::IPage>& page, int index) {
        if (CSmrtPage(page).IsSelected())
            indexes.push_back(index);
        return true;
    });
    return indexes;
}

HRESULT GetFrameworkDocument(IUnknown* hostDocument, HM::IP<HM::IDocument>& document) {
    if (!hostDocument)
        return E_INVALIDARG;
    const CComQIPtr<IHDocument> host(hostDocument);
    if (!host)
        return E_NOINTERFACE;
    HM::IP<HM::IHollowmere> root;
    HRESULT result = host->GetHMPtr(root.Reset());
    if (SUCCEEDED(result))
        result = root.query();
    return FAILED(result) ? result : GetDocumentOfRoot(root, document);
}

HRESULT GetDocumentOfRoot(const HM::IP<HM::IHollowmere>& root, HM::IP<HM::IDocument>& document) {
    HM::IP<HM::IPropertyStore> properties;
    HRESULT result = root ? root->GetPropertyStore(properties.Out()) : E_FAIL;
    if (SUCCEEDED(result))
        result = properties->GetObject(HM::PROP_DOCUMENT, document.Reset());
    return SUCCEEDED(result) ? document.query() : result;
}
