// Pages arrive: where a drag would put them, and what the documents are told when pages are dropped or
// pasted. The tiles follow from the documents' events.
#include "controls/thumbnails/ThumbnailView.h"

#include "controls/thumbnails/TileDrawer.h"
#include "controls/thumbnails/TileLayoutMan.h"
#include "frame/pages/DocumentPages.h"
#include "frame/pages/PageMoves.h"

#include <algorithm>

namespace {

constexpr LogChannel traceChannel = LogChannel::Thumbnails;

DROPEFFECT EffectOf(DWORD keys) { return keys & MK_CONTROL ? DROPEFFECT_COPY : DROPEFFECT_MOVE; }

// The page that a document shows is selected when its selection has gone to another one.
void SelectCurrentPage(IHDocument& document) {
    CComPtr<IPages> pages;
    CComPtr<IPage> page;
    if (SUCCEEDED(document.GetPages(&pages)))
        pages->UnselectAll();
    if (SUCCEEDED(document.GetCurrentPage(&page)) && page) // all pages may have gone
        page->put_Selected(VARIANT_TRUE);
}

} // namespace

// ---- a drag above the view --------------------------------------------------------------------------------

HRESULT CThumbnailView::ValidateProcessID(COleDataObject* data) {
    DWORD id = 0;
    if (!data)
        return E_INVALIDARG;
    if (FAILED(CPagesDataSource::GetProcessID(data, &id)))
        return E_FAIL;
    return id == GetCurrentProcessId() ? S_OK : S_FALSE;
}

HRESULT CThumbnailView::GetDocument(IUnknown* pUnknown, HM::IP<HM::IDocument>& pDocument) {
    TRACE_SCOPE("ThumbnailView.GetDocument", "IUnknown = 0x%x, HM::IDocument = 0x%x", pUnknown, &pDocument);
    const HRESULT hr = GetFrameworkDocument(pUnknown, pDocument);
    if (FAILED(hr))
        TRACE_MESSAGE(Error, "ThumbnailView.GetDocument: failed! HRESULT = ", hr);
    return trace.LogReturn(hr);
}

DROPEFFECT CThumbnailView::OnDragEnter(COleDataObject* data, DWORD keys, CPoint) {
    TRACE_SCOPE("ThumbnailView.OnDragEnter", "dwKeyState = %i", keys);
    const auto hold = weak_from_this().lock();
    IUnknown* pSource = nullptr;
    int eRunPages = RUN_ALL;
    if (ValidateProcessID(data) != S_OK ||
        FAILED(CPagesDataSource::GetSourceRunPages(data, &pSource, &eRunPages)))
        return trace.LogReturn(DROPEFFECT_NONE);
    m_bDragFromSelf = m_bDragStarted && eRunPages == RUN_ALL;
    HM::IP<HM::IImage> image;
    if (const HRESULT hr = CPagesDataSource::GetImageOverlay(data, image); FAILED(hr))
        TRACE_MESSAGE(Error, "ThumbnailView.OnDragEnter: failed! HRESULT = ", hr);
    m_pTileDrawer->GenerateDDOverlay(image);
    m_bShowDropMarker = TRUE;
    return trace.LogReturn(EffectOf(keys));
}

DROPEFFECT CThumbnailView::OnDragOver(COleDataObject* data, DWORD keys, CPoint point) {
    TRACE_SCOPE("ThumbnailView.OnDragOver", "dwKeyState = %i", keys);
    const auto hold = weak_from_this().lock();
    IUnknown* pSource = nullptr;
    int eRunPages = RUN_ALL;
    HM::IP<HM::IDocument> source;
    if (ValidateProcessID(data) != S_OK ||
        FAILED(CPagesDataSource::GetSourceRunPages(data, &pSource, &eRunPages)) ||
        FAILED(GetDocument(pSource, source)) || !m_pQvIDocument)
        return trace.LogReturn(DROPEFFECT_NONE);
    MoveDropMarker(point);
    m_bDragFromSelf = m_bDragStarted && eRunPages == RUN_ALL && !(keys & MK_CONTROL);
    const bool bAllowed = IsDropAllowed(source.get() == m_pQvIDocument.get());
    return trace.LogReturn(bAllowed ? EffectOf(keys) : DROPEFFECT_NONE);
}

void CThumbnailView::OnDragLeave() {
    TRACE_SCOPE("ThumbnailView.OnDragLeave");
    const int nViewingPage = GetViewingPageNum_imp();
    if (nViewingPage > 0 && !m_DropTarget.IsScrolling())
        GotoPage(nViewingPage, false);
    EndDragOver();
}

void CThumbnailView::EndDragOver() {
    m_bShowDropMarker = FALSE;
    Invalidate();
    SetCaret();
}

void CThumbnailView::MoveDropMarker(const CPoint& client) {
    const int nFormer = m_nDropPageNumber;
    CalcDropPageNumber(client);
    if (m_nDropPageNumber == nFormer)
        return;
    InvalidatePagesDDMarking(nFormer, true);
    InvalidatePagesDDMarking(m_nDropPageNumber, true);
}

void CThumbnailView::CalcDropPageNumber(const CPoint& client) {
    const int nPageCount = m_pTLM->GetNormalTileCount(), nColCount = m_pTLM->GetColCount();
    CRect window;
    GetClientRect(&window);
    const CPoint pt = ToContent(client);
    m_nDropPageNumber = -1;
    if (!window.PtInRect(client))
        return;
    if (m_pTLM->IsValidTile(pt))
        m_nDropPageNumber = m_pTLM->GetTileIndex(pt) + (m_pTLM->IsCloserToTileHead(pt) ? 0 : 1);
    else if (nColCount > 1 && (m_pTLM->GetFilledRowsRemainderArea().PtInRect(pt) ||
                               m_pTLM->GetPartialRowRemainderArea().PtInRect(pt)))
        m_nDropPageNumber = std::clamp((m_pTLM->GetTileRow(pt) + 1) * nColCount, 0, nPageCount);
    else if (nColCount > 1 && pt.y >= m_pTLM->GetPartialRowRemainderArea().bottom)
        m_nDropPageNumber = nPageCount;
    TRACE_MESSAGE(Detail, "ThumbnailView.CalcDropPageNumber: <nDropPageNumber = ", m_nDropPageNumber, ">");
    TRACE_CHECK((m_nDropPageNumber >= -1) && (m_nDropPageNumber <= m_pTLM->GetNormalTileCount()));
}

DROPEFFECT CThumbnailView::OnDragScroll(DWORD, CPoint) { return DROPEFFECT_SCROLL; }

BOOL CThumbnailView::OnScrollDragDrop(WORD nScrollCode, BOOL bDoScroll) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnScrollDragDrop.");
    const auto scroll = [&](int nBar, UINT nMessage, UINT nCode) {
        int nMin = 0, nMax = 0;
        GetScrollRange(nBar, &nMin, &nMax);
        const int nPos = GetScrollPos(nBar);
        if (nCode > SB_LINEDOWN || nPos == (nCode == SB_LINEUP ? nMin : nMax))
            return false;
        if (bDoScroll)
            SendMessage(nMessage, nCode);
        return true;
    };
    const bool bHorizontal = scroll(SB_HORZ, WM_HSCROLL, LOBYTE(nScrollCode));
    const bool bVertical = scroll(SB_VERT, WM_VSCROLL, HIBYTE(nScrollCode));
    return bHorizontal || bVertical;
}

// ---- dropping ---------------------------------------------------------------------------------------------

BOOL CThumbnailView::OnDrop(COleDataObject* data, DROPEFFECT effect, CPoint point) {
    return OnDropEx(data, effect, effect, point) != DROPEFFECT_NONE;
}

// The source does nothing more, whatever was done here; it only learns of pages moved within their document.
DROPEFFECT CThumbnailView::OnDropEx(COleDataObject* data, DROPEFFECT, DROPEFFECT, CPoint point) {
    TRACE_SCOPE("ThumbnailView.OnDropEx");
    const auto hold = weak_from_this().lock();
    IUnknown* pSource = nullptr;
    int eRunPages = RUN_ALL;
    HRESULT hr = ValidateProcessID(data) == S_OK ? S_OK : E_FAIL;
    if (SUCCEEDED(hr))
        hr = CPagesDataSource::GetSourceRunPages(data, &pSource, &eRunPages);
    if (FAILED(hr))
        TRACE_MESSAGE(Error, "ThumbnailView.OnDropEx: failed! HRESULT = ", hr);

    const CComQIPtr<IHDocument> source(pSource);
    const CComPtr<IHDocument> target = m_pIHDocument;
    const bool bCopy = GetKeyState(VK_CONTROL) < 0, bSameDocument = source == target;
    bool bDropped = false;
    if (source && target && m_pQvIDocument) {
        MoveDropMarker(point);
        HM::IP<HM::IDocument> document;
        GetDocument(source, document);
        bDropped = m_pFireEvents && IsDropAllowed(bSameDocument) &&
                   m_pFireEvents->QueryDropEnabled(pSource, !bCopy, GetRunPageCount(document, eRunPages),
                                                   m_nDropPageNumber) &&
                   m_hWnd && m_pIHDocument == target && DropPages(*source, eRunPages, bCopy, bSameDocument);
        if (!m_hWnd)
            return trace.LogReturn(DROPEFFECT_NONE);
    }
    EndDragOver();
    if (bDropped)
        m_pFireEvents->DropDone();
    return trace.LogReturn(bDropped && bSameDocument && !bCopy ? DROPEFFECT_MOVE : DROPEFFECT_NONE);
}

bool CThumbnailView::DropPages(IHDocument& source, int eRunPages, bool bCopy, bool bSameDocument) {
    const CComPtr<IHDocument> target = m_pIHDocument;
    CComPtr<IPages> pages;
    if (FAILED(source.GetPages(&pages)) || (!bCopy && m_bDragStarted && eRunPages == RUN_ALL))
        return false;
    // Beside a single column there is no place between pages.
    const int nDrop = m_nDropPageNumber >= 0 ? m_nDropPageNumber : m_pTLM->GetNormalTileCount();
    if (bCopy) {
        pages->CopyPages(RUN_SELECTED, target, CComVariant(UINT(nDrop)));
    } else if (!bSameDocument) {
        pages->MovePages(RUN_SELECTED, target, CComVariant(UINT(nDrop)));
        SelectCurrentPage(*target);
        SelectCurrentPage(source);
    } else {
        const CDWordArray selection = GetSelection();
        for (const PageMove& move : MovesForDrop({selection.begin(), selection.end()}, nDrop)) {
            CComPtr<IPage> page;
            pages->get_Item(move.from, &page);
            pages->Move(CComVariant(move.from), CComVariant(move.to));
            if (page)
                page->put_Selected(VARIANT_FALSE);
        }
    }
    if (m_hWnd && GetViewingPageNum_imp() > 0)
        GotoPage(GetViewingPageNum_imp(), false);
    return true;
}

// ---- pasting ----------------------------------------------------------------------------------------------

HRESULT CThumbnailView::DoPaste(int nPageIndexTo) {
    TRACE_SCOPE("ThumbnailView.DoPaste", "nPageIndexTo = %i", nPageIndexTo);
    IUnknown* pSource = nullptr;
    DROPEFFECT effect = DROPEFFECT_NONE;
    CDWordArray indexes;
    COleDataObject data;
    HRESULT hr = COleDataSource::GetClipboardOwner() && data.AttachClipboard() ? S_OK : E_FAIL;
    if (SUCCEEDED(hr))
        hr = CPagesDataSource::GetSourceIndexedPages(&data, &pSource, &effect, indexes);
    const CComQIPtr<IHDocument> source(pSource);
    if (source && m_pIHDocument && m_pQvIDocument) {
        const bool bNothing = indexes.IsEmpty(); // a paste all the same, though one that fails
        if (!bNothing) {
            m_bPasting = true;
            hr = PastePages(*source, indexes, effect == DROPEFFECT_MOVE, nPageIndexTo);
            m_bPasting = false;
        }
        if ((bNothing || SUCCEEDED(hr)) && m_hWnd) {
            data.Release();
            if (effect == DROPEFFECT_MOVE) // cut pages can be pasted once
                COleDataSource::FlushClipboard();
            Fire_PagesPasted();
            Invalidate();
            SetCaret();
        }
    }
    if (FAILED(hr))
        TRACE_MESSAGE(Error, "ThumbnailView.DoPaste: failed! HRESULT = ", hr);
    return trace.LogReturn(hr);
}

// The pasted pages become the selection.
HRESULT CThumbnailView::PastePages(IHDocument& source, const CDWordArray& indexes, bool bMove,
                                   int nPageIndexTo) {
    const CComPtr<IHDocument> target = m_pIHDocument;
    CComPtr<IPages> from, to;
    if (FAILED(source.GetPages(&from)) || FAILED(target->GetPages(&to)))
        return E_FAIL;
    to->UnselectAll();
    for (const PageMove& move :
         MovesForPaste({indexes.begin(), indexes.end()}, nPageIndexTo,
                       bMove ? PastedPages::Moved : PastedPages::Copied, &source == target)) {
        CComPtr<IPage> page, pasted;
        if (FAILED(from->get_Item(move.from, &page)) || !page) {
            TRACE_MESSAGE(Error, "ThumbnailView.DoPaste: function IPages::get_Item failed!");
            return E_FAIL;
        }
        const CComVariant place(UINT(move.to));
        if (bMove)
            page->MovePage(target, place);
        else
            page->CopyPage(target, place);
        if (SUCCEEDED(to->get_Item(move.to, &pasted)) && pasted)
            pasted->put_Selected(VARIANT_TRUE);
    }
    if (m_hWnd && GetViewingPageNum_imp() > 0)
        GotoPage(GetViewingPageNum_imp(), false);
    return S_OK;
}

void CThumbnailView::Fire_PagesPasted() {
    TRACE_MESSAGE(Detail, "ThumbnailView.Fire_PagesPasted.");
    HM::IP<HM::_IEvent> event;
    if (m_pEventSource && SUCCEEDED(m_pEventSource->CreateEvent(HM::EN_TVC_PAGESPASTED, event.Out())))
        m_pEventSource->FireEvent(event.get(), 0);
}
