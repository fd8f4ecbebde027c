/*
 * Finds and replaces text across the pages of a view. A Walk lives for one call and leads from
 * page to page, while the first match and the number of pages passed stay in CHLESearch between
 * calls, so that repeated FindNext calls notice when they have come round. StepOnPage stays on one
 * page, and ReplaceAll goes round once without using that memory. The view's methods at the end
 * run these searches through Guarded; Restart must clear the memory before a new search.
 */
#include "editor/view/HLESearch.h"

#include "editor/view/HLEView.h"
#include "editor/view/HLEZoneManager.h"
#include "editor/view/ViewResourceIds.h"
#include "platform/mfc/App.h"

namespace {

BOOL SearchPage(CHLEView& view, LLEFindReplace& search) {
    const HLEPAGE page = view.GetPage(search.pageIndex);
    // HasComeRound compares this id with that of the first match's page, so it has to be set
    // before the search.
    search.pageId = view.GetPageID(page);
    view.ReleasePage(page);
    return view.GetLLEDocument().FindReplaceText(search);
}

// The texts end with a place for the result so far.
int ShowMessage(UINT nTextID, const CString& strResult, UINT nType) {
    CString strText;
    AfxFormatString1(strText, nTextID, _T(" ") + strResult);
    return HLEMessageBox(strText, nType, UINT(-1));
}

CString DescribeReplacements(int nCount) {
    CString strCount, strText;
    strCount.Format(_T("%d"), nCount);
    AfxFormatString1(strText, IDS_HLE_FIND_REPLACED, strCount);
    return strText;
}

// One step on all pages, also when the search ends with an exception.
class CReplaceAllStep {
public:
    explicit CReplaceAllStep(LLEDocument& document) : m_document(document) { m_document.BeginReplaceAll(); }
    ~CReplaceAllStep() { m_document.EndReplaceAll(); }

private:
    LLEDocument& m_document;
};

bool Asks(const LLEFindReplace& search, DWORD dwOperation) {
    return (search.flags & LLE_FIND_OPERATIONS) == dwOperation && !search.findText.IsEmpty();
}

} // namespace

// One call's way from page to page. It leads round to the page where it began.
class CHLESearch::Walk {
public:
    Walk(CHLEView& view, const LLEFindReplace& search, bool bOnePage)
        : m_search(search), m_view(view), m_nPages(bOnePage ? 1 : view.GetPageCount()) {
        // A start page out of range, such as -1, becomes the viewed page. If there is none, the
        // index stays negative, GetPageCount gives 0 and neither search loop runs.
        if (bOnePage || search.pageIndex < 0 || search.pageIndex >= m_nPages)
            m_search.pageIndex = view.GetViewingPageIndex();
    }

    LLEFindReplace m_search;
    int GetPageCount() const { return m_search.pageIndex < 0 ? 0 : m_nPages; }

    // A search with a direction stops at that end of the document, unless the person wants more.
    bool MayGoOn(const CString& strResult) const {
        const bool bUp = m_search.flags & LLE_FIND_UP;
        // With 5 pages, a search upwards ends at index 0 and one downwards at 4; a single page is
        // both ends. A search without a direction passes on without a question.
        const bool bAtEnd = m_nPages == 1 || m_search.pageIndex == (bUp ? 0 : m_nPages - 1);
        if (!bAtEnd || !(m_search.flags & (LLE_FIND_UP | LLE_FIND_DOWN)))
            return true;
        // With messages turned off, the search stops here. The page is tested again after the
        // answer, since the view may have changed while the message was open.
        return m_view.m_bFindMessages &&
               ShowMessage(bUp ? IDS_HLE_FIND_ATSTART : IDS_HLE_FIND_ATEND, strResult,
                           MB_YESNO | MB_ICONQUESTION) == IDYES &&
               m_view.IsPageReady();
    }

    // False when the person has cancelled the preparation of the other pages.
    bool GoOn() {
        // The old positions belong to the page just left. With one page they are reset too, so
        // that the second pass covers the text before the starting place.
        m_search.start = m_search.end = -1;
        if (m_nPages == 1)
            return true;
        // Adding m_nPages - 1 steps back without a negative remainder: with 5 pages, index 0 goes
        // to 4 upwards, and 4 goes to 0 downwards.
        m_search.pageIndex =
            (m_search.pageIndex + (m_search.flags & LLE_FIND_UP ? m_nPages - 1 : 1)) % m_nPages;
        // The first step finishes the pages and reports a cancellation; later steps of the same
        // walk find the flag set and skip this.
        return std::exchange(m_bPagesFinished, true) ||
               m_view.FinishAllPages(m_view.CreateFindReplaceProgressMeter());
    }

    void ReportEnd(const CString& strResult) const {
        if (m_view.m_bFindMessages && m_view.m_hWnd)
            ShowMessage(IDS_HLE_FIND_FINISHED, strResult, MB_OK);
    }

private:
    CHLEView& m_view;
    const int m_nPages;
    bool m_bPagesFinished = false;
};

void CHLESearch::Restart() {
    // The range was registered by its address, so it is taken off before its values are cleared.
    m_pView->GetLLEDocument().RemoveRange(&m_firstMatch);
    m_nPagesPassed = 0;
    m_bFoundOnce = FALSE;
    m_firstPage = {0, 0};
    m_firstMatch = {};
}

// In zone validation only what lies within the active zone counts.
BOOL CHLESearch::IsInActiveZone(const LLEFindReplace& match) const {
    const CHLEZoneManager* pZones = m_pView->GetZoneManager();
    const LLERange zone = pZones ? pZones->GetActiveZoneRange() : LLERange();
    return !pZones || (match.start >= zone.start && match.end <= zone.end);
}

BOOL CHLESearch::FindOnPage(LLEFindReplace& search) const {
    // A match outside the active zone is skipped by searching on from it. One that has come round
    // counts as not found, which lets FindNext end its round.
    while (SearchPage(*m_pView, search))
        if (IsInActiveZone(search))
            return !HasComeRound(search);
    return FALSE;
}

// A replacement may hold the text that is searched for, so its place counts as seen.
BOOL CHLESearch::HasComeRound(const LLEFindReplace& match) const {
    // If the first match is 120 to 125, a downward search back on that page still accepts one at
    // 40 but stops at 120. Upwards the ends are compared, so one ending at 300 is accepted and one
    // at 125 is not.
    return m_nPagesPassed > 0 && match.pageId == m_firstPage &&
           (match.flags & LLE_FIND_UP ? match.end <= m_firstMatch.end : match.start >= m_firstMatch.start);
}

void CHLESearch::Remember(const LLEFindReplace& match) {
    m_bFoundOnce = TRUE;
    // Only a match on the starting page is kept as the first. One found on a later page needs no
    // mark, because the page count ends the round.
    if (m_nPagesPassed == 0 && m_firstMatch.start < 0) {
        m_firstPage = match.pageId;
        m_firstMatch = {match.start, match.end};
    }
    if (m_pView->GetOpenedPageID() == m_firstPage)
        m_pView->GetLLEDocument().AddRange(&m_firstMatch); // closing the page has forgotten it
}

CString CHLESearch::GetFindResult() const {
    CString strResult;
    if (!m_bFoundOnce)
        strResult.LoadString(IDS_HLE_FIND_NOTHING);
    return strResult;
}

BOOL CHLESearch::FindNext(LLEFindReplace& search) {
    if (!Asks(search, LLE_FIND))
        return FALSE;
    const CWaitCursor wait;
    // One page is walked where the view must not leave it, and it is then searched twice, like the
    // first page of a longer walk.
    Walk walk(*m_pView, search, m_pView->IsZoneValidationMode() || !m_pView->CanSwitchPage());

    // The first page comes twice, for what stands before the place where the search began.
    while (m_nPagesPassed <= walk.GetPageCount() && walk.GetPageCount() > 0) {
        if (LLEFindReplace& match = walk.m_search; FindOnPage(match)) {
            if (match.pageIndex != m_pView->GetViewingPageIndex())
                m_pView->SwitchToPage(match.pageIndex);
            // The switch may have failed or closed the page. The caller's search is still
            // unchanged here, so it does not move to a match that was not shown.
            if (!m_pView->IsPageReady() || match.pageIndex != m_pView->GetViewingPageIndex())
                return FALSE;
            search = match;
            Remember(match);
            return m_pView->SetSelectionByTextPos(match.start, match.end, TRUE);
        }
        // On the last pass there is no question, as the round ends anyway. A refusal returns
        // without Restart, so the first match is kept.
        if (m_nPagesPassed < walk.GetPageCount() && !walk.MayGoOn(GetFindResult()))
            return FALSE;
        if (++m_nPagesPassed > walk.GetPageCount() || !walk.GoOn())
            break;
    }
    // The text is fetched first, because Restart clears m_bFoundOnce, on which it depends.
    const CString strResult = GetFindResult();
    Restart(); // who asks once more wants to go round again
    walk.ReportEnd(strResult);
    return FALSE;
}

BOOL CHLESearch::StepOnPage(LLEFindReplace& search) {
    LLEDocument& document = m_pView->GetLLEDocument();
    const bool bReplaces = search.flags & LLE_FIND_REPLACE;
    // A replacement changes the text at once, so its range is checked before the engine is called;
    // a found match can be checked afterwards and skipped.
    if ((bReplaces && !IsInActiveZone(search)) || !document.FindReplaceText(search))
        return FALSE;
    while (!bReplaces && !IsInActiveZone(search))
        if (!document.FindReplaceText(search))
            return FALSE;
    Remember(search);
    return TRUE;
}

// The engine replaces on a whole page, so each page is visited once.
BOOL CHLESearch::ReplaceAll(LLEFindReplace& search) {
    if (!Asks(search, LLE_FIND_REPLACEALL) || m_pView->IsZoneValidationMode())
        return FALSE;
    const CWaitCursor wait;
    // The optional lets the step be closed before the final message, while an exception still
    // closes it through the destructor.
    std::optional<CReplaceAllStep> step(m_pView->GetLLEDocument());
    Walk walk(*m_pView, search, false);
    int nTotal = 0;
    bool bDeclined = false;

    for (int nLeft = walk.GetPageCount(); nLeft > 0 && m_pView->m_hWnd; --nLeft) {
        if (SearchPage(*m_pView, walk.m_search) && walk.m_search.replacements > 0) {
            nTotal += walk.m_search.replacements;
            m_pView->OnChangePageModifiedFlag(walk.m_search.pageIndex, TRUE);
            if (walk.m_search.pageIndex == m_pView->GetViewingPageIndex())
                m_pView->RefreshAfterChange();
        }
        // With 3 pages and a start at index 1, the pages are 1, 2 and 0. After the last one there
        // is neither a question nor another GoOn.
        bDeclined = nLeft > 1 && !walk.MayGoOn(DescribeReplacements(nTotal));
        if (nLeft == 1 || bDeclined || !walk.GoOn())
            break;
    }
    step.reset();
    if (!bDeclined)
        walk.ReportEnd(DescribeReplacements(nTotal));
    search = walk.m_search;
    // The engine's count covers one page, so the caller gets the sum instead.
    search.replacements = nTotal;
    return nTotal != 0;
}

// ---- the view's side ----

BOOL CHLEView::InitFindReplace(const LLEFindReplace& search, BOOL bContinue) {
    // Continuing keeps the first match, so the new call still stops where the round began.
    if (!bContinue)
        m_pSearch->Restart();
    return Guarded(HLE_PROCESS_EDIT, [&] { return m_document.InitFindReplace(search); });
}

void CHLEView::ExitFindReplace() { m_document.ExitFindReplace(); }

BOOL CHLEView::FindReplaceText(LLEFindReplace& search) {
    const DWORD dwOperation = search.flags & LLE_FIND_OPERATIONS;
    // Other operations are refused here; FindReplace and ReplaceAll take those that cross pages.
    if ((dwOperation != LLE_FIND_STEP && dwOperation != LLE_FIND_REPLACE) ||
        !Guarded(HLE_PROCESS_EDIT, [&] { return m_pSearch->StepOnPage(search); }))
        return FALSE;
    if (dwOperation == LLE_FIND_REPLACE)
        RefreshAfterChange();
    return TRUE;
}

BOOL CHLEView::FindReplace(LLEFindReplace& search) {
    return Guarded(HLE_PROCESS_EDIT, [&] { return m_pSearch->FindNext(search); });
}

// FALSE can also mean that nothing was replaced, so it does not by itself signal a failure.
BOOL CHLEView::ReplaceAll(LLEFindReplace& search) {
    return Guarded(HLE_PROCESS_EDIT, [&] { return m_pSearch->ReplaceAll(search); });
}
