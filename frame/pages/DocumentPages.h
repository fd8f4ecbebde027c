// Walking through the pages of a framework document, and finding that document behind the host's.
#pragma once

#include "platform/core/Text.h"
#include "toolkit/framework/Document.h"
#include "toolkit/framework/Root.h"

#include <vector>

// Empty without a document.
HM::IP<HM::IPages> PagesOf(const HM::IP<HM::IDocument>& document);
HM::IP<HM::IUndoManager> UndoOf(const HM::IP<HM::IDocument>& document);

int CountPages(const HM::IP<HM::IDocument>& document); // 0 also without a document

HRESULT GetPageNote(HM::IPage& page, CString& text); // empty for a page without one

// Calls `visit(page, index)` in document order, until it returns false. It may change pages, but not their
// order.
template <class Visit>
void ForEachPage(const HM::IP<HM::IDocument>& document, Visit visit) {
    HM::IP<HM::IPages> pages;
    if (!document || FAILED(document->GetPages(pages.Out())))
        return;
    LONG count = 0;
    pages->Count(&count);
    HM::IP<HM::IPage> page;
    for (LONG index = 0; index < count; ++index)
        if (SUCCEEDED(pages->GetItem(index, page.Out())) && !visit(page, int(index)))
            return;
}

std::vector<int> GetSelectedPages(const HM::IP<HM::IDocument>& document); // their indexes, ascending

// `hostDocument` is what a control was attached to, or what a page transfer names as its source.
HRESULT GetFrameworkDocument(IUnknown* hostDocument, HM::IP<HM::IDocument>& document);
HRESULT GetDocumentOfRoot(const HM::IP<HM::IHollowmere>& root, HM::IP<HM::IDocument>& document);
