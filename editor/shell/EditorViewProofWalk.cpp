// The search for the next flagged word: on the page on view, then to the end of the document and from its
// beginning. Each page on which nothing is left becomes proofed.
#include "editor/shell/EditorView.h"

#include "editor/shell/EditorViewIds.h"
#include "editor/view/HLEZoneManager.h"
#include "frame/control/DlgWait.h"
#include "frame/control/ResourceIds.h"
#include "platform/mfc/App.h"

#include <climits>

constexpr LogChannel traceChannel = LogChannel::Editor;

BOOL CEditorView::IsProofFindNextEnabled() {
    if (!m_document.IsPageOpened() || IsOverlayTracking())
        return FALSE;
    return m_pDocFile || (GetWFPage(GetActivePageNum()).HasState(HM::PS_PROOFING) &&
                          !m_wfHelper.IsStepActive(STEP_PROOFING));
}

void CEditorView::OnNextSuspect() {
    LLERange found{0, 0};
    ProofFindNext(m_nProofStopMask, &found);
}

BOOL CEditorView::ProofFindNext(UINT nKinds, LLERange* pFound) {
    TRACE_SCOPE("EditorView.ProofFindNext", "nKinds = 0x%x", nKinds);
    if (!IsProofFindNextEnabled())
        return trace.LogReturn(FALSE);
    const CLifeGuard guard(this);
    const int nStart = GetViewingPageIndex();
    if (::GetFocus() != m_hWnd)
        SetFocus();

    // The selected word has been seen, and so has a correction. One at which the caret merely stands has not.
    LLEObject begin, end;
    if (m_pSelection->GetType() == LLE_SELECTION_TEXT && m_pSelection->GetRangeInOrder(begin, end))
        IgnoreSuspectWord(m_document.GetRangeFromObjects(begin, end), FALSE);
    else if (const LLERange typed = GetProofing()->GetCorrection(); typed.start >= 0)
        IgnoreSuspectWord(typed, FALSE);
    WalkResult result = SearchOpenPage(nKinds, pFound);
    if (result == WalkResult::Nothing && m_bWorkflowRunning)
        result = WalkResult::Stopped;

    if (result == WalkResult::Nothing && !IsZoneValidationMode()) {
        const CWaitCursor wait;
        const int nCount = GetPageCount();
        for (int nStep = 1; nStep < nCount && result == WalkResult::Nothing; ++nStep)
            result = SearchPage((nStart + nStep) % nCount, nKinds, pFound);
    }
    if (result != WalkResult::Nothing)
        return trace.LogReturn(result == WalkResult::Found);

    if (GetViewingPageIndex() != nStart)
        SwitchToPage(nStart);
    if (IsProofReadDoneDialogEnabled())
        ShowEditorMessage(IDS_PROOFING_DONE, MB_ICONINFORMATION);
    if (m_hWnd && ::GetFocus() != m_hWnd)
        SetFocus();
    return trace.LogReturn(FALSE);
}

// Words of other kinds are ignored on the way.
CEditorView::WalkResult CEditorView::SearchOpenPage(UINT nKinds, LLERange* pFound) {
    const _LS_OBJID page = GetOpenedPageID();
    const auto isStillOpen = [&] { return m_hWnd && IsPageReady() && GetOpenedPageID() == page; };
    PumpAllButInput();
    if (!isStillOpen())
        return WalkResult::Stopped;

    const bool bInZone = IsZoneValidationMode();
    const LLERange limits = bInZone ? GetZoneManager()->GetActiveZoneRange() : LLERange{0, INT_MAX};
    LLEProofing& proofing = *GetProofing();
    LLEString strWord;
    LLERange range;
    for (BOOL bMore = proofing.FindFirstSuspectWord(0, strWord, range); bMore;
         bMore = proofing.FindNextSuspectWord(0, strWord, range)) {
        if (range.start < limits.start || range.end > limits.end)
            continue;
        LLELetterArray letters;
        DWORD nWordKinds = 0;
        proofing.GetSuspectWordInfo(range, 0, range, letters, nWordKinds);
        if (LLEObject begin, end;
            (nWordKinds & nKinds) && m_document.GetObjectsFromRange(range, begin, end)) {
            ShowMarkersForProof();
            SetSelection(begin, end, TRUE);
            *pFound = range;
            return WalkResult::Found;
        }
        IgnoreSuspectWord(range, FALSE);
        if (!isStillOpen())
            return WalkResult::Stopped;
    }
    if (!bInZone)
        CSmrtPage(m_pIPage).SetProofed(TRUE);
    return m_hWnd ? WalkResult::Nothing : WalkResult::Stopped;
}

CEditorView::WalkResult CEditorView::SearchPage(int nPage, UINT nKinds, LLERange* pFound) {
    if (!m_pDocFile) {
        CSmrtPage page = GetWFPage(nPage);
        if (!page.GetPage()) // detached meanwhile, or pages have gone
            return WalkResult::Stopped;
        if (!page.HasState(HM::PS_TEXT) && m_wfHelper.IsPagePending(nPage) &&
            m_wfHelper.IsStepActive(STEP_PROOFING)) {
            ShowModal([&] { return CDlgWait(IDS_WAIT_PAGE, this).DoModal(); });
            return WalkResult::Stopped;
        }
        if (page.IsProofed() || !page.HasState(HM::PS_PROOFING))
            return WalkResult::Nothing;
        if (!MayHoldFlaggedWords(page, nKinds)) {
            page.SetProofed(TRUE);
            return WalkResult::Nothing;
        }
    }
    SwitchToPage(nPage);
    // A page that didn't open has not been proofread, and neither has the document.
    return GetOpenedPageIndex() == nPage ? SearchOpenPage(nKinds, pFound) : WalkResult::Stopped;
}

// Opening a page takes a while, so words that only a dictionary can tell are looked for in its stored text.
bool CEditorView::MayHoldFlaggedWords(const CSmrtPage& page, UINT nKinds) {
    HM::IP<HM::IStatistics> statistics;
    LONG counts[HM::STAT_SIZE] = {};
    if (FAILED(page.GetPage()->GetStatistics(statistics.Out())) || FAILED(statistics->GetData(counts)))
        return true;
    return counts[HM::STAT_SUSPECTWORDS] || counts[HM::STAT_REJECTED] || page.HasState(HM::PS_MUSTPROOF) ||
           (!page.HasState(HM::PS_CHECKED) && HasNewerTraining(page)) ||
           (HasProperty(LLE_PROPERTY_NONDICTIONARY) &&
            GetProofing()->HasSuspectWord(m_document.GetPageID(page.GetIndex()), nKinds));
}
