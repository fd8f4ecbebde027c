// Which pages are selected and which one has the focus. The selection is a flag of each page, so all views of
// a document show the same one; here it is passed as an ascending list of indexes.
#include "controls/thumbnails/ThumbnailView.h"

#include "controls/thumbnails/TileLayoutMan.h"
#include "frame/pages/DocumentPages.h"

#include <algorithm>

namespace {

// Works out which pages have to be selected or unselected, and moves the focus and the anchor. A
// wanted selection goes through ChangeSelection, which compares it with GetSelection and passes
// the differences to SetPageSelectionStatus. The lists hold indexes from 0, while focus and anchor
// are page numbers from 1. The focused page is kept as a number and as a handle, so that
// FollowFocusedPage can find it again after pages have moved.
constexpr LogChannel traceChannel = LogChannel::Thumbnails;

// Equal neighbours break the rule too, so a list must not hold an index twice.
#define CHECK_ASCENDING(list)                                                                                \
    for (INT_PTR i = 0; i + 1 < list.GetSize(); ++i)                                                         \
    TRACE_CHECK(list[i] < list[i + 1])

} // namespace

CDWordArray CThumbnailView::GetSelection() const {
    TRACE_CHECK(!m_pQvIDocument.empty());
    CDWordArray list;
    Selection().GetPageIndexesBySelectionStatus(TRUE, list);
    return list;
}

// The tiles are updated by the document's events.
void CThumbnailView::SetPageSelectionStatus(const CDWordArray& list, BOOL bSelect) {
    TRACE_MESSAGE(Detail, "ThumbnailView.SetPageSelectionStatus.");
    TRACE_CHECK(!m_pQvIDocument.empty());
    const HM::IP<HM::IDocument> document = m_pQvIDocument; // an event handler may detach it
    for (const DWORD nIndex : list) {
        const int nPageNumber = int(nIndex) + 1;
        TRACE_CHECK_AS("(nPageNumber >= 1) && (nPageNumber <= nPageCount)",
                       (nPageNumber >= 1) && (nPageNumber <= CountPages(document)));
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
    CHECK_ASCENDING(dwSelecteds);
    CHECK_ASCENDING(dwNewSelecteds);
    const auto difference = [](const CDWordArray& from, const CDWordArray& without, CDWordArray& result) {
        // The iterator only moves forward, so each list is walked once; this is why both must
        // ascend. From {1, 2, 5} to {2, 5, 7}, index 1 is removed and 7 added, while 2 and 5 are
        // in neither result.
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
    CHECK_ASCENDING(dwRemoveSelection);
    CHECK_ASCENDING(dwAddSelection);
}

// Pages that stay selected get no call at all.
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
    // Either order of the two pages will do, and the range is cut to the document: pages 5 and 2
    // give the indexes 1 to 4. Without a second page only nPage is taken.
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
    m_pFocusedPage = CSmrtPage(m_pQvIDocument, nNewFocusedPageNumber - 1).GetPage();
    if (nFormer != nNewFocusedPageNumber)
        for (const int nPage : {nNewFocusedPageNumber, nFormer})
            if (nPage > 0 && m_pTLM->IsValidTile(nPage - 1))
                RedrawPage(nPage - 1);
    // Without a focused page SetCaret would give the focus to page 1, so it is not called after
    // the focus has been cleared.
    if (m_nFocusedPageNumber > 0)
        SetCaret();
}

void CThumbnailView::StartFocusAt(int nPage) {
    SetFocusToPage(nPage);
    m_nAnchorPageNumber = nPage;
}

// The focus stays with its page. If that has gone, the page in its place gets the focus.
void CThumbnailView::FollowFocusedPage() {
    // If page 2 is deleted while page 5 has the focus, the same page is found as number 4, and
    // focus and anchor follow it. If page 5 itself goes, the number stays and only the handle is
    // renewed.
    if (const int nPage = GetPageNumber_imp(m_pFocusedPage); nPage > 0 && nPage != m_nFocusedPageNumber) {
        m_nFocusedPageNumber = m_nAnchorPageNumber = nPage;
        SetCaret();
    } else {
        m_pFocusedPage = CSmrtPage(m_pQvIDocument, m_nFocusedPageNumber - 1).GetPage();
    }
}

void CThumbnailView::HandleKeyboardSelChange(int nNewPageIndex, BOOL bCtrl, BOOL bShift) {
    TRACE_MESSAGE(Detail, "ThumbnailView.HandleKeyboardSelChange: <nNewPageIndex = ", nNewPageIndex,
                  "> <bCtrl = ", bCtrl, "> <bShift = ", bShift, ">");
    TRACE_CHECK(!m_pQvIDocument.empty());
    const int nNewPage = nNewPageIndex + 1;
    SetFocusToPage(nNewPage);
    // The anchor stays where it is, so that several moves with Shift start from one page: with
    // anchor 3, page 6 selects 3 to 6, and page 2 after that selects 2 and 3. With Ctrl only the
    // focus moves.
    if (!bCtrl)
        ChangeSelection(PageRange(nNewPage, bShift ? m_nAnchorPageNumber : nNewPage));
}
