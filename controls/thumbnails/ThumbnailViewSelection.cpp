// Which pages are selected and which one has the focus. The selection is a flag of each page, so all views of
// a document show the same one; here it travels as an ascending list of indexes.
#include "controls/thumbnails/ThumbnailView.h"

#include "controls/thumbnails/TileLayoutMan.h"
#include "frame/DocumentPages.h"

#include <algorithm>

namespace {

constexpr LogChannel traceChannel = LogChannel::Thumbnails;

[[maybe_unused]] bool IsAscending(const CDWordArray& list) {
    return std::adjacent_find(list.begin(), list.end(), std::greater_equal<>()) == list.end();
}

} // namespace

void CThumbnailView::GetPageIndexesBySelectionStatus(BOOL bSelected, CDWordArray& list) const {
    TRACE_MESSAGE(Detail, "ThumbnailView.GetPageIndexesBySelectionStatus.");
    list.RemoveAll();
    ForEachPage(m_pQvIDocument, [&](const HM::IP<HM::IPage>& page, int index) {
        if (!CSmrtPage(page).IsSelected() == !bSelected)
            list.Add(DWORD(index));
        return true;
    });
}

CDWordArray CThumbnailView::GetSelection() const {
    CDWordArray list;
    GetPageIndexesBySelectionStatus(TRUE, list);
    return list;
}

int CThumbnailView::GetRunPageCount(const HM::IP<HM::IDocument>& document, int nRunKind) {
    int nCount = 0;
    if (document && nRunKind == RUN_ALL)
        nCount = CountPages(document);
    else if (document && nRunKind == RUN_ONE)
        nCount = 1;
    else
        ForEachPage(document, [&](const HM::IP<HM::IPage>& page, int) {
            nCount += CSmrtPage(page).IsSelected() ? 1 : 0;
            return true;
        });
    TRACE_MESSAGE(Detail, "ThumbnailView.GetRunPageCount: <nCount = ", nCount, ">");
    return nCount;
}

// The tiles follow from the document's events.
void CThumbnailView::SetPageSelectionStatus(const CDWordArray& list, BOOL bSelect) {
    TRACE_MESSAGE(Detail, "ThumbnailView.SetPageSelectionStatus.");
    const HM::IP<HM::IDocument> document = m_pQvIDocument; // events may take it away
    for (const DWORD nIndex : list) {
        const HM::IP<HM::IPage> page = CSmrtPage(document, LONG(nIndex)).GetPage();
        TRACE_CHECK(page);
        if (!page)
            return;
        if (bSelect)
            page->Select();
        else
            page->Unselect();
    }
}

void CThumbnailView::MergeSelections(const CDWordArray& dwSelecteds, const CDWordArray& dwNewSelecteds,
                                     CDWordArray& dwRemoveSelection, CDWordArray& dwAddSelection) {
    TRACE_MESSAGE(Detail, "ThumbnailView.MergeSelections.");
    TRACE_CHECK(IsAscending(dwSelecteds));
    TRACE_CHECK(IsAscending(dwNewSelecteds));
    const auto difference = [](const CDWordArray& from, const CDWordArray& without, CDWordArray& result) {
        auto other = without.begin();
        for (const DWORD nIndex : from) {
            while (other != without.end() && *other < nIndex)
                ++other;
            if (other == without.end() || *other != nIndex)
                result.Add(nIndex);
        }
    };
    difference(dwSelecteds, dwNewSelecteds, dwRemoveSelection);
    difference(dwNewSelecteds, dwSelecteds, dwAddSelection);
}

void CThumbnailView::ChangeSelection(const CDWordArray& to) {
    CDWordArray remove, add;
    MergeSelections(GetSelection(), to, remove, add);
    SetPageSelectionStatus(remove, FALSE);
    SetPageSelectionStatus(add, TRUE);
}

CDWordArray CThumbnailView::PageRange(int nPage, int nOtherPage) const {
    CDWordArray range;
    if (nOtherPage <= 0)
        nOtherPage = nPage;
    const int nLast = std::min(std::max(nPage, nOtherPage), CountPages(m_pQvIDocument));
    for (int n = std::max(std::min(nPage, nOtherPage), 1); n <= nLast; ++n)
        range.Add(DWORD(n - 1));
    return range;
}

void CThumbnailView::SetFocusToPage(int nNewFocusedPageNumber) {
    TRACE_MESSAGE(Detail, "ThumbnailView.SetFocusToPage: <nNewFocusedPageNumber = ", nNewFocusedPageNumber,
                  ">");
    if (nNewFocusedPageNumber > 0)
        ScrollIntoView(nNewFocusedPageNumber);
    const int nFormer = std::exchange(m_nFocusedPageNumber, nNewFocusedPageNumber);
    if (nFormer != nNewFocusedPageNumber)
        for (const int nPage : {nNewFocusedPageNumber, nFormer})
            if (nPage > 0 && m_pTLM->IsValidTile(nPage - 1))
                RedrawPage(nPage - 1);
    if (m_nFocusedPageNumber > 0)
        SetCaret();
}

void CThumbnailView::HandleKeyboardSelChange(int nNewPageIndex, BOOL bCtrl, BOOL bShift) {
    TRACE_MESSAGE(Detail, "ThumbnailView.HandleKeyboardSelChange: <nNewPageIndex = ", nNewPageIndex,
                  "> <bCtrl = ", bCtrl, "> <bShift = ", bShift, ">");
    const int nNewPage = nNewPageIndex + 1;
    const int nAnchor = m_nAnchorPageNumber ? m_nAnchorPageNumber : m_nFocusedPageNumber;
    SetFocusToPage(nNewPage);
    if (!bCtrl)
        ChangeSelection(PageRange(nNewPage, bShift ? nAnchor : nNewPage));
}
