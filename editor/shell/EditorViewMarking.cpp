// Marking and redacting given texts for a workflow step, and the command that redacts the whole document.
#include "editor/shell/EditorView.h"

#include "editor/proofing/TrackedRanges.h"
#include "editor/shell/EditorViewIds.h"
#include "editor/shell/StepParameters.h"
#include "frame/control/EventParameters.h"
#include "frame/pages/DocumentPages.h"
#include "platform/mfc/App.h"

// Finds given texts on the open page and marks or redacts each place. ForEachOccurrence does the
// searching and selecting, and MarkText and RedactTexts hand it the command to run on each
// selection. A workflow request enters through OnWFTextMark, which brings up the page and lets
// MarkPage go through the step's lists. MarkPage then checks that the secret texts can't be read
// any more, and that becomes the answer to the step. Messages are pumped on the way, so page and
// window are checked again and again.
constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

// Of the caller's flags only case and whole word are taken over. Each search starts from a fresh
// structure, so no position of an earlier search is carried along.
LLEFindReplace SearchOnPage(const LLEFindReplace& how, _LS_OBJID page, int nPage, int nKind) {
    LLEFindReplace search;
    search.flags = LLE_FIND | LLE_FIND_TOMARK | (nKind == LLE_MARK_REDACTION ? LLE_FIND_TOREDACT : 0) |
                   (how.flags & (LLE_FIND_MATCHCASE | LLE_FIND_WHOLEWORD));
    search.pageId = page;
    search.pageIndex = nPage;
    return search;
}

// A name may be listed whole and in parts. Such places are one.
void AddPlace(std::vector<LLERange>& places, LLERange added) {
    // The places in the list never overlap, so one pass is enough even though `added` grows on the
    // way. With [0,5) and [8,12) listed, adding [4,9) first gives [0,9) and then [0,12), and both
    // old places are erased. Places that only touch, as [0,5) and [5,8), stay apart.
    std::erase_if(places, [&](LLERange place) {
        const bool bOverlaps = place.start < added.end && added.start < place.end;
        if (bOverlaps)
            added = {std::min(place.start, added.start), std::max(place.end, added.end)};
        return bOverlaps;
    });
    places.push_back(added);
}

// MarkPage works in this order. Redaction comes last, because text that has been redacted could no
// longer be found for highlighting or striking out.
constexpr std::pair<const char*, int> MARK_OF_LIST[] = {{HM::AP_HIGHLIGHTLIST, LLE_MARK_HIGHLIGHT},
                                                        {HM::AP_STRIKEOUTLIST, LLE_MARK_STRIKEOUT},
                                                        {HM::AP_REDACTLIST, LLE_MARK_REDACTION}};

} // namespace

// ---- on the open page ----

// Selects one occurrence after the other. All are looked up before the first is treated: a part that is
// redacted would hide the text that holds it. Returns whether `treat` succeeded at least once.
template <class Treat>
BOOL CEditorView::ForEachOccurrence(const LLEFindReplace& how, const std::vector<CString>& texts, int nKind,
                                    Treat treat) {
    const CLifeGuard guard(this);
    const int nPage = GetOpenedPageIndex();
    const _LS_OBJID page = m_document.GetPageID(nPage);
    if (IsZoneValidationMode() || !IsPageReady())
        return FALSE;
    std::vector<LLERange> found;
    for (const CString& strText : texts) {
        LLEFindReplace search = SearchOnPage(how, page, nPage, nKind);
        search.findText = strText;
        // A text whose search can't be started is skipped, and the others are still looked for.
        if (InitFindReplace(search, FALSE))
            while (m_document.FindReplaceText(search))
                AddPlace(found, {search.start, search.end});
    }
    ExitFindReplace();

    const CTrackedRanges places(m_document, found); // messages are dispatched in between
    BOOL bDone = FALSE;
    for (size_t i = 0; i < found.size(); ++i) {
        PumpWaitingMessages();
        // The pumped messages may have destroyed the window or opened another page, where these
        // ranges would mean other text. What was done before still counts in the result.
        if (!m_hWnd || m_document.GetPageID(GetOpenedPageIndex()) != page)
            break;
        // A place that can't be selected is passed over, and TRUE says only that some place was
        // treated. MarkPage therefore checks the secret texts afterwards.
        if (m_pSelection->SetRange(m_pSelection->GetLLEObject(places[i].start),
                                   m_pSelection->GetLLEObject(places[i].end)))
            bDone |= treat();
    }
    return bDone;
}

BOOL CEditorView::MarkText(const LLEFindReplace& what, int nKind) {
    return nKind != LLE_MARK_NONE && ForEachOccurrence(what, {what.findText}, nKind, [&] {
               // Lifts the read-only state that MarkPage has set, but just for this one command.
               // Messages are pumped before it, while the page is still locked.
               const CReadOnlyStateHelper writable(this, FALSE);
               return DoCommand(LLC_MARK, nKind);
           });
}

BOOL CEditorView::Redact(int nWhat) {
    const CReadOnlyStateHelper writable(this, FALSE);
    CUndoGroup step(this, LLC_REDACT);
    // The undo step is ended only when the command has succeeded, and both must succeed for TRUE.
    return DoCommand(LLC_REDACT, nWhat) && step.End();
}

BOOL CEditorView::RedactText(const LLEFindReplace& what) { return RedactTexts(what, {what.findText}); }

BOOL CEditorView::RedactTexts(const LLEFindReplace& how, const std::vector<CString>& texts) {
    return ForEachOccurrence(how, texts, LLE_MARK_REDACTION, [&] { return Redact(LLE_REDACT_LISTED); });
}

BOOL CEditorView::RedactPage() {
    const CLifeGuard guard(this);
    PumpWaitingMessages();
    return m_hWnd && Redact(LLE_REDACT_MARKED);
}

void CEditorView::OnBookmarkPage(int nPage) { GetWFPage(nPage).SetState(HM::PS_BOOKMARKED, TRUE); }

// ---- the workflow's request ----

void CEditorView::OnWFTextMark(const Event& event) {
    TRACE_SCOPE("EditorView.OnWFTextMark");
    // A reference of its own, since the member may change while pages are switched and messages
    // are pumped.
    const auto document = m_pQvIDocument;
    const auto parameters = EventObject<HM::IHMParams>(event, HM::EPN_TM_PARAMS);
    if (!document || !parameters)
        return;
    const LONG nPage = EventLong(event, HM::EPN_TM_PAGE, 0);
    const LONG nAction = EventLong(event, HM::EPN_TM_ACTION, HM::TEXTMARK_REDRAW);
    // Taken before the page is switched. Redrawing and reloading therefore apply only to a page
    // that was already active, and only marking brings up another.
    const bool bActive = nPage == GetActivePageNum();
    if (nAction == HM::TEXTMARK_MARK && !bActive && FAILED(document->SetActivePageNum(nPage, TRUE)))
        return;
    // Relies on the numeric order of the actions: those from TEXTMARK_MARK to TEXTMARK_RELOAD
    // count.
    if (nAction >= HM::TEXTMARK_MARK && nAction <= HM::TEXTMARK_RELOAD &&
        StepFlag(*parameters.get(), HM::AP_REDACTDOCUMENT))
        m_bRedactRequested = TRUE;

    if (nAction == HM::TEXTMARK_MARK) {
        const bool bHidden = MarkPage(*parameters.get(), nPage);
        // Without a result parameter the person is told instead. Page numbers count from 0 here,
        // so page 0 is reported as 1.
        if (const auto result = EventValue(event, HM::EPN_TM_RESULT)) // the step reports a failure itself
            result->SetAsLong(bHidden ? S_OK : E_FAIL);
        else if (!bHidden)
            ShowEditorMessage(IDS_REDACTION_FAILED, MB_ICONERROR, CString(std::to_string(nPage + 1).c_str()));
    } else if (nAction == HM::TEXTMARK_REDRAW && bActive) {
        m_document.Invalidate(TRUE);
    } else if (nAction == HM::TEXTMARK_RELOAD && bActive && m_pIPage) {
        const CSaveStateHelper state(this);
        ClosePage(FALSE);
        OpenPage(GetWFPage(nPage).GetPage());
    }
    if (m_hWnd)
        RefreshAfterChange();
    PostUpdateCmdUI();
}

// Returns false when a text that was to be redacted, now or by a later step, has been missed.
bool CEditorView::MarkPage(HM::IHMParams& parameters, LONG nPage) {
    const CWaitCursor wait;
    const CReadOnlyStateHelper readOnly(this, TRUE); // messages are pumped, and nobody shall type meanwhile
    const CSmrtPage page = GetWFPage(nPage);
    // A page without text holds nothing that could be missed, which counts as success.
    if (!page.HasState(HM::PS_TEXT))
        return true;
    // Redacts what is already marked on the page. The step's lists aren't read in this case.
    if (StepFlag(parameters, HM::AP_REDACTDOCUMENT))
        return IsOpenPage(page) && RedactPage();

    LLEFindReplace what;
    what.flags = (StepFlag(parameters, HM::AP_MATCHCASE) ? LLE_FIND_MATCHCASE : 0) |
                 (StepFlag(parameters, HM::AP_WHOLEWORD) ? LLE_FIND_WHOLEWORD : 0);
    bool bFound = false, bHidden = true;
    for (const auto& [list, nKind] : MARK_OF_LIST) {
        const bool bSecret = nKind == LLE_MARK_REDACTION;
        const bool bAtOnce = bSecret && StepFlag(parameters, HM::AP_REDACTTEXT);
        const std::vector<CString> texts = StepTexts(parameters, list);
        // All texts go in together, so that a text and a longer one containing it are found before
        // either is redacted.
        if (bAtOnce)
            bFound |= IsOpenPage(page) && RedactTexts(what, texts);
        for (const CString& strText : texts) {
            what.findText = strText;
            if (!bAtOnce)
                bFound |= IsOpenPage(page) && MarkText(what, nKind);
            // Once false, bHidden stays false, but the remaining texts are still marked. If the
            // page is no longer open, the text counts as missed. Text redacted at once must be
            // gone as letters, while text for a later step needs only its redaction mark.
            if (bSecret)
                bHidden = bHidden && IsOpenPage(page) &&
                          !m_document.IsReadable(what, bAtOnce ? LETTER_REDACTED : LETTER_REDACTIONMARK);
        }
    }
    m_pSelection->SetRangeEnd();
    if (bFound && IsOpenPage(page) && StepFlag(parameters, HM::AP_BOOKMARKPAGE)) // else asked once more
        OnBookmarkPage(nPage);
    return bHidden;
}

// ---- the command ----

bool CEditorView::HasPagesToRedact() const {
    const auto pages = PagesOf(m_pQvIDocument);
    HM::IP<HM::IPageSet> marked;
    LONG nCount = 0;
    // Without a document, or when the query fails, there is nothing to redact.
    return pages && SUCCEEDED(pages->GetPagesByState(HM::PS_REDACTIONS, marked.Out())) &&
           SUCCEEDED(marked->Count(&nCount)) && nCount > 0;
}

BOOL CEditorView::IsRedactTextEnabled() {
    return !m_wfHelper.IsBusy() && !IsOverlayTracking() && !IsZoneValidationMode() && HasPagesToRedact();
}

void CEditorView::RedactText() {
    TRACE_SCOPE("EditorView.RedactText");
    if (IsRedactTextEnabled())
        PostMessage(MSG_EXECREDACTING);
}
