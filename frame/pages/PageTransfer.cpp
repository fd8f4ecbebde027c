/*
 * Carries pages to another document, or to another place in their own, for drops and pastes.
 * DropPages works on the source's selection and leaves it to a single call where it can;
 * PastePages works on the indexes that CClipboardPages has read beforehand. Where pages go one at
 * a time, PageMoves supplies the indexes that hold at each turn, so the moves must run in the
 * order given, and the first failure ends them.
 */
#include "frame/pages/PageTransfer.h"

#include "frame/pages/DocumentBinding.h"
#include "frame/pages/DocumentPages.h"
#include "frame/pages/PageMoves.h"
#include "frame/pages/PagesDataSource.h"
#include "platform/core/Machine.h"

namespace {

// A document whose selected pages have moved to another one selects its current page.
void SelectCurrentPage(IHDocument& document) {
    CComPtr<IPages> pages;
    CComPtr<IPage> page;
    if (SUCCEEDED(document.GetPages(&pages)))
        pages->UnselectAll();
    if (SUCCEEDED(document.GetCurrentPage(&page)) && page) // all pages may have gone
        page->put_Selected(VARIANT_TRUE);
}

std::vector<int> GetSelectedPages(IHDocument& document) {
    HM::IP<HM::IDocument> framework;
    GetFrameworkDocument(&document, framework);
    return GetSelectedPages(framework);
}

} // namespace

// ---- dropping ---------------------------------------------------------------------------------------------

HRESULT ValidateProcessID(COleDataObject* data) {
    DWORD id = 0;
    if (!data)
        return E_INVALIDARG;
    if (FAILED(CPagesDataSource::GetProcessID(data, &id)))
        return E_FAIL;
    // S_FALSE passes SUCCEEDED too, so a caller has to compare with S_OK.
    return id == GetCurrentProcessId() ? S_OK : S_FALSE;
}

bool CanDropPages(IHDocument* source, IHDocument* target) {
    return !IsWorkflowRunning(source) && !IsWorkflowRunning(target);
}

bool DropPages(IHDocument& source, IHDocument& target, int nDropIndex, bool bCopy) {
    const CComPtr<IHDocument> holdSource(&source), holdTarget(&target); // a listener may detach the views
    CComPtr<IPages> pages;
    if (nDropIndex < 0 || !CanDropPages(&source, &target) || FAILED(source.GetPages(&pages)))
        return false;
    const CComVariant place{UINT(nDropIndex)};
    if (bCopy)
        return SUCCEEDED(pages->CopyPages(RUN_SELECTED, &target, place));
    if (&source != &target) {
        if (FAILED(pages->MovePages(RUN_SELECTED, &target, place)))
            return false;
        SelectCurrentPage(target);
        SelectCurrentPage(source);
        return true;
    }
    // The list is complete before the first move, so unselecting pages below doesn't disturb it.
    // Its indexes allow for the shifts: once page 1 has gone in front of page 5, the former page 3
    // is at 2.
    for (const PageMove& move : MovesForDrop(GetSelectedPages(source), nDropIndex)) {
        CComPtr<IPage> page;
        // Fetched before the move, since afterwards another page may have this index.
        pages->get_Item(move.from, &page);
        if (FAILED(pages->Move(CComVariant(move.from), CComVariant(move.to))))
            return false;
        if (page)
            page->put_Selected(VARIANT_FALSE);
    }
    return true;
}

// ---- pasting ----------------------------------------------------------------------------------------------

CClipboardPages::CClipboardPages() {
    COleDataObject data;
    // The indexed record has no process id, so this takes the place of ValidateProcessID: the
    // owner is null unless a data source of this process is on the clipboard.
    if (!COleDataSource::GetClipboardOwner() || !data.AttachClipboard())
        return;
    IUnknown* document = nullptr;
    DROPEFFECT effect = DROPEFFECT_NONE;
    result = CPagesDataSource::GetSourceIndexedPages(&data, &document, &effect, indexes);
    // The pointer is only borrowed from the data source. The query takes a reference, which keeps
    // the document after the clipboard has changed.
    source = CComQIPtr<IHDocument>(document);
    bCut = effect == DROPEFFECT_MOVE;
    // Copied pages may be used while the workflow runs, but cut ones would be taken away from it.
    if (SUCCEEDED(result) && bCut && IsWorkflowRunning(source))
        result = E_ACCESSDENIED;
}

bool CanPastePages() {
    // The first test spares rendering and reading the record when the format isn't there.
    return IsClipboardFormatAvailable(GetIndexedPagesClipFormat()) && SUCCEEDED(CClipboardPages().result);
}

HRESULT PastePages(const CClipboardPages& pages, IHDocument& target, int nPageIndexTo, CLogName log) {
    const LogChannel traceChannel = log.channel;
    const CComPtr<IHDocument> holdTarget(&target); // a listener may detach the view
    CComPtr<IPages> from, to;
    if (FAILED(pages.result))
        return pages.result;
    if (!pages.source || FAILED(pages.source->GetPages(&from)) || FAILED(target.GetPages(&to)))
        return E_FAIL;
    if (const HRESULT result = to->UnselectAll(); FAILED(result))
        return result;
    // How a paste shifts the remaining pages depends on the case. After page 1 was copied to the
    // start of its own document, the former page 3 is at 4; after page 1 was moved to another
    // document, at 2; after a copy to another document, still at 3.
    for (const PageMove& move :
         MovesForPaste({pages.indexes.begin(), pages.indexes.end()}, nPageIndexTo,
                       pages.bCut ? PastedPages::Moved : PastedPages::Copied, pages.source == &target)) {
        CComPtr<IPage> page, pasted;
        if (FAILED(from->get_Item(move.from, &page)) || !page) {
            TRACE_MESSAGE(Error, log.name, ".DoPaste: function IPages::get_Item failed!");
            return E_FAIL;
        }
        const CComVariant place{UINT(move.to)};
        const HRESULT result = pages.bCut ? page->MovePage(&target, place) : page->CopyPage(&target, place);
        if (FAILED(result)) {
            TRACE_MESSAGE(Error, log.name, ".DoPaste: function IPage::", pages.bCut ? "MovePage" : "CopyPage",
                          " failed!");
            return result;
        }
        // Here `to` is where the page has ended, so it finds the pasted page again. If that fails,
        // the page stays unselected and the paste goes on.
        if (SUCCEEDED(to->get_Item(move.to, &pasted)) && pasted)
            pasted->put_Selected(VARIANT_TRUE);
    }
    return S_OK;
}
