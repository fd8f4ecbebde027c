// Opening and closing the framework's pages in the engine, and the editing view's page hooks. Without a
// framework document the hooks work on the document file, if there is one.
#include "editor/shell/EditorView.h"

#include "editor/shell/EditorViewIds.h"
#include "editor/shell/ProgressDlg.h"
#include "frame/control/ScopedValue.h"
#include "frame/pages/DocumentPages.h"
#include "platform/mfc/App.h"

// Keeps the engine's open page in step with the framework's active page; m_pIPage names the
// framework page behind the open one. DoOpen has an unprocessed page processed, clears away what
// was open, opens document and page, and then runs the word checks. SwitchToPage merely changes
// the framework's active page; FollowActivePage does the closing and opening.
// FinishUnprocessedPages goes through the other pages in one batch and then restores what was
// open. Calls into the framework may change the view's state, so m_hWnd, the document or the open
// page are tested again after many of them.
constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

// Stands where ProcessPages takes a page number. Page indexes start at 0, so it can't be mistaken
// for one.
constexpr LONG ALL_PAGES = -1;
constexpr LLERange WHOLE_PAGE{0, 0};

// Goes by the pointer and not by the call's result: a null object, or one that hands out no ID,
// gives {0, 0}.
_LS_OBJID IdOf(const HM::IP<HM::IEngineObject>& object) {
    const _LS_OBJID* pID = nullptr;
    if (object)
        object->GetObjectID(&pID);
    return pID ? *pID : _LS_OBJID{0, 0};
}

// A page without text doesn't count here. DoOpen turns such a page away and doesn't have it
// processed.
bool IsUnprocessed(const CSmrtPage& page) {
    return page.HasState(HM::PS_TEXT) && !page.HasState(HM::PS_LAIDOUT);
}
bool IsUnchecked(const CSmrtPage& page) {
    return page.HasState(HM::PS_PROOFING) && !page.HasState(HM::PS_CHECKED);
}

} // namespace

// ---- questions ----

LONG CEditorView::GetActivePageNum() const {
    // Stays -1 when there is no framework document, so callers get a number that no page has.
    LONG nPage = -1;
    if (m_pQvIDocument)
        m_pQvIDocument->GetActivePageNum(&nPage);
    return nPage;
}

bool CEditorView::HasText(int nPage) {
    // A document file has no page states, so there each index from 0 to the page count less one
    // counts as having text.
    return ShowsWFDocument() ? GetWFPage(nPage).HasState(HM::PS_TEXT) : nPage >= 0 && nPage < GetPageCount();
}

bool CEditorView::IsOpenPage(const CSmrtPage& page) const {
    // Both tests are needed: OpenPage sets m_pIPage before the engine has opened the page, so a
    // matching pointer alone doesn't prove that the page is open.
    return m_pIPage && m_pIPage.get() == page.GetPage().get() && m_document.IsPageOpened();
}

int CEditorView::GetPageCount() {
    return ShowsWFDocument() ? CountPages(m_pQvIDocument) : CHLEView::GetPageCount();
}

int CEditorView::GetViewingPageIndex() {
    return ShowsWFDocument() ? GetActivePageNum() : CHLEView::GetViewingPageIndex();
}

// With a framework document the HLEPAGE is simply the page's index. A page that isn't there ends
// up as {0, 0} through IdOf.
_LS_OBJID CEditorView::GetPageID(HLEPAGE page) {
    if (!ShowsWFDocument())
        return CHLEView::GetPageID(page);
    HM::IP<HM::IEngineObject> enginePage;
    if (const auto wfPage = GetWFPage(LONG(page)).GetPage())
        wfPage->GetEnginePage(enginePage.Out());
    return IdOf(enginePage);
}

// ---- the engine's document and page ----

BOOL CEditorView::Open(HM::IP<HM::IDocument> pIDocument) {
    HM::IP<HM::IEngineObject> engineDocument;
    // Opens the document without a page; OpenPage has to follow. It refuses when a document is
    // already open, so callers close that one first.
    return m_hWnd && !m_document.IsOpened() && pIDocument &&
           SUCCEEDED(pIDocument->GetEngineDocument(engineDocument.Out())) &&
           CHLEView::Open(IdOf(engineDocument));
}

BOOL CEditorView::OpenPage(HM::IP<HM::IPage> pIPage) {
    HM::IP<HM::IEngineObject> enginePage;
    if (!m_document.IsOpened() || m_document.IsPageOpened() || !pIPage ||
        FAILED(pIPage->GetEnginePage(enginePage.Out())))
        return FALSE;
    // Set before the engine opens the page, so that code running during the opening already finds
    // it. A failure releases it again, or m_pIPage would go on naming a page that isn't open.
    m_pIPage = pIPage;
    if (OpenPageAt(IdOf(enginePage), -1))
        return TRUE;
    m_pIPage.Release();
    return FALSE;
}

BOOL CEditorView::OpenPage(HLEPAGE page, int nPage) {
    return ShowsWFDocument() ? OpenPage(GetWFPage(LONG(page)).GetPage()) : CHLEView::OpenPage(page, -1);
}

void CEditorView::ClosePage(BOOL bSave) {
    // Released first, so IsOpenPage already says no while the base class is closing the page.
    m_pIPage.Release();
    CHLEView::ClosePage(bSave);
}

// ---- the page on view ----

// Each step may reach the host, which may show another page meanwhile or detach the view.
BOOL CEditorView::DoOpen(LONG nPage) {
    TRACE_SCOPE("EditorView.DoOpen", "nPage = %i", nPage);
    if (m_document.IsOpened()) {
        TRACE_CHECK(FALSE);
        TRACE_MESSAGE(Error, "EditorView.DoOpen: already opened!");
        return trace.LogReturn(FALSE);
    }
    const CLifeGuard guard(this);
    CSmrtPage page = GetWFPage(nPage);
    // A page that exists but has no text ends the attempt here. A missing page goes on, so that
    // whatever is left of the former document is still closed below.
    if (page.GetPage() && !page.HasState(HM::PS_TEXT)) {
        m_verifier.OnPageClosed();
        return trace.LogReturn(FALSE);
    }
    if (IsUnprocessed(page))
        ProcessPages(nPage);
    // Processing may have led to another DoOpen. If a document is open by now, the answer is
    // whether it shows the page asked for, and nothing is opened twice.
    if (!m_hWnd || m_document.IsOpened())
        return trace.LogReturn(IsOpenPage(page));

    if (m_pSaveState && page.GetPage())
        ResetViewState(FALSE); // a page that was only closed for saving keeps its undo steps
    else
        CloseDocument(FALSE);
    const bool bOpened = page.GetPage() && Open(m_pQvIDocument) && OpenPage(page.GetPage());
    if (bOpened)
        PrepareOpenedPage(page);
    else if (m_hWnd && !m_document.IsPageOpened())
        CloseDocument(FALSE);
    if (m_hWnd)
        Invalidate();
    // Asked anew instead of returning bOpened, since the checks after opening may have ended with
    // another page or none on view.
    return trace.LogReturn(IsOpenPage(page));
}

void CEditorView::PrepareOpenedPage(CSmrtPage& page) {
    UpdateProofingSettings();
    // The order counts: CheckOpenPage works on whatever page the engine has open, so it must not
    // run unless that is still this page and its checks are outstanding.
    bool bRedraw = IsOpenPage(page) && IsUnchecked(page) && CheckOpenPage(page);
    if (!IsOpenPage(page))
        return;
    // Whoever proofed the page has settled its words. Suspects that turn up on it again are
    // ignored, so they don't show as new ones.
    if (page.IsProofed() && GetProofing()->GetSuspectWordCount() > 0) {
        GetProofing()->IgnoreAllSuspectWords();
        bRedraw = true;
    }
    m_verifier.OnPageOpened();
    FinishChecks(page, bRedraw);
}

// Applies new training to the page, which looks its words up too, as does a page that can't be corrected.
// Returns whether marks have changed.
bool CEditorView::CheckOpenPage(CSmrtPage& page) {
    bool bCorrected = false, bMarked = false;
    if (HasNewerTraining(page)) {
        bCorrected = ApplyMendquillToPage();
        StampTraining(page);
    }
    if (!bCorrected && !page.IsProofed())
        bMarked = GetProofing()->MarkNonDictionaryWords(WHOLE_PAGE);
    // This state makes MayHoldFlaggedWords open the page whatever its stored counts say. Once the
    // checks have run, the counts can decide.
    page.SetState(HM::PS_MUSTPROOF, FALSE);
    return bMarked;
}

void CEditorView::FinishChecks(CSmrtPage& page, bool bRedraw) {
    // Drawing needs the page on view, but the checked state is set below in either case, because
    // the checks have run even if the page has been closed since.
    if (bRedraw && IsOpenPage(page)) {
        m_document.Invalidate(TRUE);
        RefreshView();
    }
    page.SetState(HM::PS_CHECKED, TRUE);
    UpdateStatistics();
}

void CEditorView::UpdateStatistics() {
    m_document.UpdatePageStatistics();
    OnStatisticsChanged();
}

void CEditorView::DoClose(UINT nFlags) {
    TRACE_SCOPE("EditorView.DoClose", "nFlags = 0x%x", nFlags);
    if (m_bReleasingDocFile) // a host's doing, while the person chooses where to save the file
        return;
    const CLifeGuard guard(this);
    ReleaseDocumentFile();
    // Settled before the document closes, because the answer decides whether the page may be kept.
    const bool bTrainOthers = (nFlags & CLOSE_ASKTRAINING) && HandleApplyingTraining();
    if (!m_hWnd)
        return;
    // The page is kept only if a document is open, CLOSE_KEEP is given and no training for other
    // pages follows. With CLOSE_KEEP and training accepted, the argument is FALSE.
    CloseDocument(m_document.IsOpened() && (nFlags & CLOSE_KEEP) && !bTrainOthers);
    // Comes after the closing, so FinishUnprocessedPages finds nothing open and has no former page
    // to reopen.
    if (bTrainOthers)
        FinishUnprocessedPages(ALL_PAGES, nullptr, nullptr);
    if (!m_hWnd)
        return;

    if (nFlags & CLOSE_MARKSOFF)
        EndMarksForProof();
    if (nFlags & CLOSE_WORDLISTS) {
        GetProofing()->GetChangeAllList().RemoveAll();
        GetProofing()->GetIgnoreAllList().RemoveAll();
    }
    if (nFlags & CLOSE_VERIFIER)
        m_verifier.OnPageClosed();
}

void CEditorView::FollowActivePage() {
    // Covers both the closing and the opening, so code called from either can tell that the view
    // is following the framework.
    const CScopedValue following(m_bFollowingActivePage, TRUE);
    if (m_document.IsOpened())
        DoClose(CLOSE_ASKTRAINING | CLOSE_MARKSOFF | CLOSE_VERIFIER);
    OpenActivePage();
}

// Another one than before. Only training that changes from now on is offered to other pages.
void CEditorView::OpenActivePage() {
    if (DoOpen(GetActivePageNum()))
        StampTraining(CSmrtPage(m_pIPage));
}

// Only asks the framework; its event opens the page.
void CEditorView::SwitchToPage(int nPage) {
    TRACE_SCOPE("EditorView.SwitchToPage", "nPage = %i", nPage);
    if (m_pDocFile)
        return CHLEView::SwitchToPage(nPage);
    // Holds on to the document that the page number was meant for. Processing may change
    // m_pQvIDocument, and the number must not reach another document.
    const auto document = m_pQvIDocument;
    const CSmrtPage page = GetWFPage(nPage);
    if (nPage == GetActivePageNum() || !page.GetPage())
        return;
    const CWaitCursor wait;
    if (nPage > 0 && IsUnprocessed(page))
        ProcessPages(nPage);
    document->SetActivePageNum(nPage, FALSE);
}

void CEditorView::OnRecheckPage() {
    TRACE_SCOPE("EditorView.OnRecheckPage");
    // The flag records that the marks were switched on for proofreading. If the person had them on
    // already it stays unset, and EndMarksForProof leaves them alone.
    if (!HasProperty(LLE_PROPERTY_NONDICTIONARY)) {
        SetMarkNonDictWords(TRUE);
        m_bMarkNonDictForProof = TRUE;
    }
    ShowMarkersForProof();
    UpdateProofingSettings();
    if (!m_hWnd)
        return;
    CHLEView::OnRecheckPage();
    if (!m_hWnd)
        return;
    // The recheck may flag words on a page already proofed. Without taking that state back,
    // PrepareOpenedPage would ignore them all at the next opening.
    if (CSmrtPage page(m_pIPage); page.IsProofed() && GetProofing()->GetSuspectWordCount() > 0)
        page.SetProofed(FALSE);
    UpdateStatistics();
}

void CEditorView::ShowMarkersForProof() {
    if (HasProperty(LLE_PROPERTY_MARKERS))
        return;
    SetShowMarkers(TRUE);
    m_bMarkersForProof = TRUE;
}

void CEditorView::EndMarksForProof() {
    // The flag is cleared before the call, so a second EndMarksForProof changes nothing.
    if (std::exchange(m_bMarkersForProof, FALSE))
        SetShowMarkers(FALSE);
    if (std::exchange(m_bMarkNonDictForProof, FALSE))
        SetMarkNonDictWords(FALSE);
}

// ---- pages that nobody has looked at yet ----

void CEditorView::ProcessPages(LONG nPage) {
    HM::IP<HM::IPageProcessor> processor;
    if (m_pQvIDocument && SUCCEEDED(m_pQvIDocument->GetPageProcessor(processor.Out())))
        processor->ProcessPages(nPage, {});
}

BOOL CEditorView::FinishUnprocessedPages(int, HLEProgressCallback, void*) {
    TRACE_SCOPE("EditorView.FinishUnprocessedPages");
    if (!ShowsWFDocument())
        return trace.LogReturn(TRUE);
    // Stamps the page on view with the present training, so that it isn't counted below as waiting
    // for it.
    StampTraining(CSmrtPage(m_pIPage));
    bool bProcess = false, bTrain = false;
    // Returning false ends the loop, which happens once both questions are answered yes. With
    // bProcess true and bTrain still false, it goes on looking.
    ForEachPage(m_pQvIDocument, [&](const HM::IP<HM::IPage>& wfPage, int) {
        const CSmrtPage page(wfPage);
        bProcess = bProcess || IsUnprocessed(page);
        bTrain = bTrain || (IsUnchecked(page) && HasNewerTraining(page));
        return !bProcess || !bTrain;
    });
    if (!bProcess && !bTrain)
        return trace.LogReturn(TRUE);

    const CLifeGuard guard(this);
    PumpAllButInput();
    // Messages have been let through, and one of them may have taken the document away.
    if (!ShowsWFDocument())
        return trace.LogReturn(TRUE);
    const CWaitCursor wait;
    const CHLERedrawLock viewLock(this, &m_bRedrawView); // the person shall not see the pages pass
    const CScrollBarLock barLock(this);
    const CSaveStateHelper state(this);
    const auto document = m_pQvIDocument;
    const bool bWasOpen = m_document.IsOpened();
    const CSmrtPage formerPage(m_pIPage);
    const CSmrtPage formerActive = GetWFPage(GetActivePageNum());

    if (bProcess) {
        if (bWasOpen) { // the engine keeps the page, and with it the undo steps
            CloseDocument(TRUE);
            ResetViewState(FALSE);
        }
        ProcessPages(ALL_PAGES);
    }
    if (bTrain)
        TrainUncheckedPages();
    // Another document has come meanwhile. What was remembered belongs to the old one, so nothing
    // is restored.
    if (m_pQvIDocument.get() != document.get())
        return trace.LogReturn(TRUE);

    // Training leaves the last page it opened in the engine, which need not be the one to show.
    if (m_document.IsOpened())
        CloseDocument(FALSE);
    // If the active page is still the same, the former page is opened without DoOpen, so its
    // checks don't run a second time.
    if (formerActive.GetIndex() != GetActivePageNum()) // the person has turned the page meanwhile
        OpenActivePage();
    else if (bWasOpen && Open(document))
        OpenPage(formerPage.GetPage());
    return trace.LogReturn(TRUE);
}

void CEditorView::TrainUncheckedPages() {
    constexpr int firstPercent = 20;
    const auto document = m_pQvIDocument;
    CProgressDlg progress(nullptr); // without a window it does nothing
    if (!m_bWorkflowRunning && progress.Create(FALSE, nullptr)) {
        CString strText;
        strText.LoadString(IDS_APPLYING_TRAINING);
        progress.SetWindowText(HLEGlobals().m_strCaption);
        progress.SetProgressText(strText);
    }
    const int nCount = CountPages(document);
    for (int nPage = 0; nPage < nCount; ++nPage) {
        // Training takes the bar from 20 to 100. On page 2 of 8, 100 * 2 / 8 is 25, and 80 * 25 /
        // 100 adds 20, which gives 40. Integer division rounds down, so 100 is set after the loop.
        if (nPage > 0)
            progress.SetProgress(firstPercent + (100 - firstPercent) * (100 * nPage / nCount) / 100);
        CSmrtPage page(document, nPage);
        if (!IsUnchecked(page))
            continue;
        if (m_pQvIDocument.get() != document.get())
            return;
        // Set whether or not training follows, so that the next FinishUnprocessedPages doesn't
        // count this page as unchecked.
        page.SetState(HM::PS_CHECKED, TRUE);
        if (!HasNewerTraining(page))
            continue;
        // Closes just the page. The document stays open for the rest of the loop, and OpenPage
        // refuses while a page is open.
        if (m_document.IsPageOpened())
            ClosePage(FALSE);
        if ((m_document.IsOpened() || Open(m_pQvIDocument)) && OpenPage(page.GetPage())) {
            ApplyMendquillToPage();
            StampTraining(page);
        }
    }
    progress.SetProgress(100);
}
