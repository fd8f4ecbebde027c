// Printing and speaking. Both open other pages in the engine without making them the document's active page,
// and then return to the page that was on view.
#include "editor/shell/EditorView.h"

#include "editor/shell/TextPrintJob.h"
#include "frame/pages/DocumentPages.h"

#include <algorithm>

// Prints and speaks text from several pages, which means leaving the page on view for a while.
// PrintText hands the work to a CTextPrintJob, while SpeakText walks through the pages itself and
// collects their text before a word is spoken. Both hold a life guard and end with
// ReturnToActivePage, which catches up if the document has moved on.
constexpr LogChannel traceChannel = LogChannel::Editor;

// The document's active page may have changed while messages were dispatched.
void CEditorView::ReturnToActivePage() {
    if (ShowsWFDocument() && GetOpenedPageIndex() != GetActivePageNum())
        FollowActivePage();
}

// ---- printing ----

BOOL CEditorView::IsPrintingEnabled() {
    return CHLEView::IsPrintingEnabled() && !IsPrinting() && !m_wfHelper.IsBusy();
}

void CEditorView::OnFilePrintRange() {
    // The first page is in the low word of the message's parameter and the last in the high word.
    const LPARAM pages = GetCurrentMessage()->lParam;
    PrintText(TRUE, LOWORD(pages), HIWORD(pages));
}

void CEditorView::PrintText(BOOL bForceRange, UINT nFromPage, UINT nToPage) {
    TRACE_SCOPE("EditorView.PrintText", "bForceRange = %i, nFromPage = %u, nToPage = %u", bForceRange,
                nFromPage, nToPage);
    if (!IsPrintingEnabled())
        return;
    const CLifeGuard guard(this);
    const auto numberOf = [&](UINT nIndex) { return std::min(nIndex, UINT(GetPageCount())) + 1; };
    const CTextPrintJob::CRange range{numberOf(nFromPage), numberOf(nToPage)};
    CTextPrintJob(*this, GetApplicationName()).Run(bForceRange ? std::optional(range) : std::nullopt);
    ReturnToActivePage();
}

BOOL CEditorView::OnPreparePrinting(CPrintInfo* pInfo) {
    if (ShowsWFDocument() && !GetSelectedPages(m_pQvIDocument).empty()) // "Selection" means these
        pInfo->m_pPD->m_pd.Flags &= ~PD_NOSELECTION;
    // A range of a single page is refused when that page has no text. The dialog counts from 1 and
    // HasText from 0, so a range from 3 to 3 asks for page 2.
    return CHLEView::OnPreparePrinting(pInfo) &&
           (pInfo->GetFromPage() != pInfo->GetToPage() || HasText(int(pInfo->GetFromPage()) - 1));
}

void CEditorView::OnPrepareDC(CDC* pDC, CPrintInfo* pInfo) {
    CHLEView::OnPrepareDC(pDC, pInfo);
    if (pInfo && pDC->IsPrinting() && !HasText(int(pInfo->m_nCurPage) - 1))
        pInfo->m_bContinuePrinting = FALSE;
}

// ---- speaking ----

BOOL CEditorView::IsTextToSpeechChangingEnabled() {
    return CHLEView::IsTextToSpeechChangingEnabled() && !m_wfHelper.IsBusy();
}

void CEditorView::SpeakText(int nFromPage, int nToPage) {
    TRACE_SCOPE("EditorView.SpeakText", "nFromPage = %i, nToPage = %i", nFromPage, nToPage);
    // The check for pages also protects the clamping below, which needs an upper bound of at least
    // 0.
    if (!IsSpeechMode() || GetPageCount() == 0)
        return;
    const CLifeGuard guard(this);
    const CSaveStateHelper state(this);
    // Brings up a page and tells whether it is really there. Closing a page may leave the document
    // closed as well, so it is opened again when needed.
    const auto show = [&](int nPage) {
        if (m_hWnd && GetOpenedPageIndex() != nPage) {
            ClosePage(FALSE);
            if (m_document.IsOpened() || Open(m_pQvIDocument))
                OpenPage(GetPage(nPage), nPage);
        }
        return m_hWnd && GetOpenedPageIndex() == nPage;
    };

    const int nFirst = std::clamp(nFromPage, 0, GetPageCount() - 1),
              nLast = std::clamp(nToPage, 0, GetPageCount() - 1);
    // Pages may be read backwards. In a document of 5 pages, 7 to 2 becomes 4 to 2 with a step of
    // -1, and the loop reads 4, 3 and 2.
    const int nStep = nLast < nFirst ? -1 : 1;
    if (nFirst != GetOpenedPageIndex() || nLast != nFirst)
        FinishUnprocessedPages(-1, nullptr, nullptr);
    std::vector<LLEString> texts; // closing a page stops the speech, so it starts when all pages are read
    for (int nPage = nFirst; nPage != nLast + nStep; nPage += nStep)
        if (HasText(nPage) && show(nPage))
            texts.push_back(GetPageText());
    // Goes back to the page that was open at the start, unless there was none.
    if (state.GetPageIndex() != -1)
        show(state.GetPageIndex());
    ReturnToActivePage();

    CString strAll;
    for (const LLEString& strText : texts)
        strAll += strAll.IsEmpty() ? CString(strText) : u"\n" + strText;
    // The window may have gone while pages were opened, and pages without text leave nothing to
    // say.
    if (m_hWnd && !strAll.IsEmpty())
        SpeakText(strAll, strAll.GetLength());
}
