// The calls to the documents when pages are dropped or pasted, shared by all views of pages. The view decides
// whether and where; its rows or tiles are updated by the documents' events.
#pragma once

#include "frame/control/TraceScope.h"
#include "platform/mfc/Ole.h"
#include "toolkit/host/HostDocument.h"

// S_OK for a drag that began in this process, S_FALSE for one of another.
HRESULT ValidateProcessID(COleDataObject* data);

// While its workflow runs, a document neither gives pages to a drag nor takes any.
bool CanDropPages(IHDocument* source, IHDocument* target);

// The selected pages of `source` go in front of the page at `nDropIndex`, which may be the page count. False
// after a failure, for the index -1, and when they can't be dropped now.
bool DropPages(IHDocument& source, IHDocument& target, int nDropIndex, bool bCopy);

// The pages that a view of this process has copied or cut, as far as they still exist.
struct CClipboardPages {
    CClipboardPages(); // reads the clipboard

    HRESULT result = E_FAIL;    // fails without pages
    CComPtr<IHDocument> source; // may be set even if all its pages are gone
    bool bCut = false;
    CDWordArray indexes;
};
bool CanPastePages(); // cut ones stay where they are while the workflow there runs

// In front of the page at `nPageIndexTo`, at the start for -1. The pasted pages become the selection. After a
// failure those pasted so far stay.
HRESULT PastePages(const CClipboardPages& pages, IHDocument& target, int nPageIndexTo, CLogName log);
