// Attaching to a document's root, and the events that keep the open page in step with that document. Each is
// sent to the window and handled while the framework waits.
#include "editor/shell/EditorView.h"

#include "editor/shell/StepParameters.h"
#include "frame/control/EventParameters.h"
#include "frame/pages/DocumentPages.h"
#include "frame/text/HLEMeasure.h"
#include "toolkit/diagnostics/Settings.h"

#include <algorithm>

// Keeps the editor attached to a document root and opens, closes or reopens its page as that
// document changes. SetHollowmere first undoes the old attachment, then registers for events and
// takes over a document that the root already holds. After that the handlers work on shared state:
// m_pQvIDocument and m_pIPage say what is on view, m_pSaveState holds the place to return to.
// Saving and exporting come as pairs, where the beginning closes the page through SuspendPage and
// the end opens it again. At the bottom the direction turns, and the view fires its own events.
constexpr LogChannel traceChannel = LogChannel::Editor;

// The rows arrive as the messages from WM_FIRSTEVENT on, in this order.
const __event_info_class<CEditorView> CEditorView::m_eventTable[] = {
    {HM::ESN_DOCMAN, HM::EN_NEWDOC, &CEditorView::OnWFNewDocument},
    {HM::ESN_DOCMAN, HM::EN_ENDLOAD, &CEditorView::OnWFLoadDocument},
    {HM::ESN_DOCMAN, HM::EN_BEGINCLOSEDOC, &CEditorView::OnWFCloseDocument},
    {HM::ESN_DOCMAN, HM::EN_BEGINSAVE, &CEditorView::OnWFSaveDocumentBegin},
    {HM::ESN_DOCMAN, HM::EN_ENDSAVE, &CEditorView::OnWFSaveDocumentEnd},
    {HM::ESN_ACTEXPORTIMG, HM::EN_EXPORTDOC_BEGIN, &CEditorView::OnWFExportDocumentBegin},
    {HM::ESN_ACTEXPORTIMG, HM::EN_EXPORTDOC_END, &CEditorView::OnWFExportDocumentEnd},
    {HM::ESN_DOCMAN, HM::EN_ACTPCHANGED, &CEditorView::OnWFActPageChanged},
    {HM::ESN_DOCMAN, HM::EN_PSCHANGED, &CEditorView::OnWFPageStateChanged},
    {HM::ESN_DOCMAN, HM::EN_PIMAGECHANGED, &CEditorView::OnWFPageImageChanged},
    {HM::ESN_DOCMAN, HM::EN_CLEARPAGE, &CEditorView::OnWFClearPage},
    {HM::ESN_DOCMAN, HM::EN_BEGINREMOVEPAGE, &CEditorView::OnWFRemovePage},
    {HM::ESN_DOCMAN, HM::EN_BEGINREMOVEPAGES, &CEditorView::OnWFRemovePage},
    {HM::ESN_ACT_IMGPREPROC, HM::EN_IMGPREPROC, &CEditorView::OnWFImgPreProc},
    {HM::ESN_WFPROC, HM::EN_WFPROCBEGIN, &CEditorView::OnWFBegin},
    {HM::ESN_WFPROC, HM::EN_WFPROCEND, &CEditorView::OnWFEnd},
    {HM::ESN_WFACTHOST, HM::EN_WFA_INITDONE, &CEditorView::OnWFAInitDone},
    {HM::ESN_WFACTHOST, HM::EN_WFA_UTENTER, &CEditorView::OnWFAUserTaskEnter},
    {HM::ESN_WFACTHOST, HM::EN_WFA_UTLEAVE, &CEditorView::OnWFAUserTaskLeave},
    {HM::ESN_WFACTHOST, HM::EN_ACTSTATEXCHG, &CEditorView::OnWFAStateChange},
    {HM::ESN_ACT_PROOF, HM::EN_PROOF_QUERYEDITOR, &CEditorView::OnProofQueryEditor},
    {HM::ESN_ACT_RECIMG, HM::EN_RECIMG_QUERYEDITOR, &CEditorView::OnRecogQueryEditor},
    {HM::ESN_ACT_TEXTMARK, HM::EN_TM_QUERYEDITOR, &CEditorView::OnTextMarkQueryEditor},
    {HM::ESN_ACT_TEXTMARK, HM::EN_TEXTMARK, &CEditorView::OnWFTextMark},
    {HM::ESN_DOCMAN, HM::EN_PSTATISTICSCHANGED, &CEditorView::OnWFPageStatisticsChanged},
    {},
};

namespace {

// The handle travels as a LONG, which suffices because Windows keeps window handles within 32
// significant bits. When the event lacks the parameter, nothing is written and the sender gets no
// answer.
void AnswerWithWindow(const CFrameworkEvent& event, const char* parameter, HWND hWnd) {
    if (const auto value = EventValue(event, parameter))
        value->SetAsLong(LONG(reinterpret_cast<INT_PTR>(hWnd)));
}

// An event that names no pages may concern any.
bool MayRemove(const CFrameworkEvent& event, const HM::IP<HM::IPage>& page) {
    // A page given by itself decides alone. The vector is read only when there is none.
    if (const auto removed = EventObject<HM::IPage>(event, HM::EPN_PAGE))
        return removed.get() == page.get();
    const auto removed = ItemsOf(EventObject<HM::IDSC_Vector>(event, HM::EPN_PAGEVECTOR));
    return removed.empty() || std::ranges::any_of(removed, [&](const auto& item) {
               return ObjectOf<HM::IPage>(item).get() == page.get();
           });
}

// One coordinate of -1 is enough to mean "nowhere": (-1, 200) is no position, while (0, 0) is one.
bool IsPosition(CPoint point) { return point.x != -1 && point.y != -1; }

} // namespace

// ---- attaching ----

void CEditorView::SetHollowmere(HM::IP<HM::IHollowmere> pIHollowmere) {
    TRACE_SCOPE("EditorView.SetHollowmere", "HM::IHollowmere = 0x%x", pIHollowmere.get());
    const CLifeGuard guard(this);
    // Proofing, workflow mode and the open page are ended while the old root and document are
    // still attached. The pointers are released only afterwards.
    EndProofing();
    LeaveWorkflowMode(); // the end of the run won't be heard any more
    if (m_document.IsOpened())
        DoClose(CLOSE_MARKSOFF | CLOSE_VERIFIER | CLOSE_WORDLISTS);
    // The event that would end a running save or export won't arrive from the old root, so what
    // its beginning left behind is dropped here.
    m_pSaveState.reset();
    m_bExporting = m_bRedactRequested = FALSE;
    m_pIPage.Release();
    m_pQvIDocument.Release();
    UnRegisterEvents();

    // Asked only now, since the window may have gone during the closing above. Without a window,
    // or with a root that fails the query, the view ends up detached and takes the else branch
    // below.
    if (!m_hWnd || FAILED(pIHollowmere.query()))
        pIHollowmere.Release();
    m_pHollowmere = pIHollowmere;
    m_wfHelper.Initialize(m_pHollowmere);
    if (m_pHollowmere) {
        RegisterEvents();
        // The root may have loaded its document before this view was listening, so the document is
        // fetched here instead of waiting for an event.
        if (SUCCEEDED(TakeDocumentOfRoot()) && m_pQvIDocument)
            OpenAttachedDocument();
    } else {
        m_document.SetSID(0);
    }
    if (m_hWnd)
        Invalidate();
}

void CEditorView::RegisterEvents() {
    RegisterEventHandler("EHN_EditorView_%p", "EditorView.RegisterEvents");
    ActivateEventSource(HM::ESN_TEC, "ESN_TEC_%d", {HM::EN_TEC_DRAWRECT, HM::EN_TEC_DRAWPOS},
                        "EditorView.RegisterEvents");
}

void CEditorView::UnRegisterEvents() {
    ReleaseEventHandler("EditorView.UnRegisterEvents");
    m_pEventSource.Release();
}

void CEditorView::OpenAttachedDocument() {
    m_document.SetSID(m_wfHelper.GetProperty(HM::PROP_SETTINGSID).value_or(0));
    // Asked twice, before and after the page is opened, because the state of the step may change
    // in between. The settings have to be in place before the page opens, and proofing can start
    // only on a page that is open.
    const auto isProofreading = [this] {
        return m_wfHelper.IsBusy() && m_wfHelper.GetStepState(STEP_PROOFING) == HM::ACT_USERSTURN;
    };
    if (isProofreading()) // this editor has missed the beginning of the task
        OnReplaceProofingSettings(0, 0);
    if (GetActivePageNum() != -1) {
        OpenActivePage();
        PostUpdateCmdUI();
    }
    // Posted, so that the active page is looked at once more after the attaching has returned to
    // the message loop.
    if (CountPages(m_pQvIDocument) > 0)
        PostMessage(WM_LATEUPDATECONTENT);
    if (isProofreading())
        StartProofing(FALSE, this);
}

LRESULT CEditorView::OnLateUpdateContent(WPARAM, LPARAM) {
    // The message has waited in the queue, and the document may have been closed or detached since
    // it was posted.
    if (m_pQvIDocument)
        OpenActivePage();
    PostUpdateCmdUI();
    return 0;
}

// ---- the document ----

void CEditorView::OnWFNewDocument(const Event& event) {
    TRACE_SCOPE("EditorView.OnWFNewDocument");
    TakeDocument(event);
    PostUpdateCmdUI();
}

void CEditorView::OnWFLoadDocument(const Event& event) {
    TRACE_SCOPE("EditorView.OnWFLoadDocument");
    TakeDocument(event);
    PostUpdateCmdUI();
    Invalidate();
}

void CEditorView::OnWFCloseDocument(const Event&) {
    TRACE_SCOPE("EditorView.OnWFCloseDocument");
    // The page is closed before the two pointers go, so that closing can still reach the page and
    // its document.
    DoClose(CLOSE_MARKSOFF | CLOSE_VERIFIER | CLOSE_WORDLISTS);
    m_pIPage.Release();
    m_pQvIDocument.Release();
    PostUpdateCmdUI();
}

// ---- saving and exporting ----

void CEditorView::SuspendPage(UINT nCloseFlags) {
    // A file that the editor has opened by itself is no concern of the workflow's saving and stays
    // open, as does a view that has nothing open.
    if (!m_document.IsOpened() || m_pDocFile)
        return;
    // A state that is already held is kept. A second beginning before the end thus can't replace
    // the place that was remembered first.
    if (!m_pSaveState)
        m_pSaveState = std::make_unique<CSaveStateHelper>(this);
    DoClose(nCloseFlags);
}

void CEditorView::OnWFSaveDocumentBegin(const Event&) {
    TRACE_SCOPE("EditorView.OnWFSaveDocumentBegin");
    SuspendPage(CLOSE_ASKTRAINING | CLOSE_VERIFIER | CLOSE_KEEP);
    PostUpdateCmdUI();
}

void CEditorView::OnWFSaveDocumentEnd(const Event&) {
    TRACE_SCOPE("EditorView.OnWFSaveDocumentEnd");
    const CSIDSwitch settings(0);
    // The page must be open again before the state is dropped, the same order that the scoped
    // helper gives in ReopenForNewImage.
    DoOpen(GetActivePageNum());
    m_pSaveState.reset();
    PostUpdateCmdUI();
}

void CEditorView::OnWFExportDocumentBegin(const Event&) {
    TRACE_SCOPE("EditorView.OnWFExportDocumentBegin");
    m_bExporting = TRUE;
    SuspendPage(CLOSE_ASKTRAINING | CLOSE_VERIFIER);
    // Comes after SuspendPage, when the view has let go of its own page.
    FinishUnprocessedPages(-1, nullptr, nullptr);
    PostUpdateCmdUI();
}

void CEditorView::OnWFExportDocumentEnd(const Event&) {
    TRACE_SCOPE("EditorView.OnWFExportDocumentEnd");
    // An end without a beginning opens nothing. The flag is cleared before the page opens, so code
    // that runs during the opening no longer sees an export.
    if (std::exchange(m_bExporting, FALSE))
        DoOpen(GetActivePageNum());
    m_pSaveState.reset();
    PostUpdateCmdUI();
}

// ---- pages ----

void CEditorView::OnWFActPageChanged(const Event& event) {
    TRACE_SCOPE("EditorView.OnWFActPageChanged");
    const CSIDSwitch settings(0);
    TakeDocument(event);
    // A page that is already on view is left alone: with page 3 open, a new index of 3 changes
    // nothing. A file of the editor's own always gives way to the active page.
    if (m_pDocFile || EventLong(event, HM::EPN_NEWINDEX, -1) != GetOpenedPageIndex())
        FollowActivePage();
    PostUpdateCmdUI();
}

void CEditorView::OnWFPageStateChanged(const Event& event) {
    TRACE_SCOPE("EditorView.OnWFPageStateChanged");
    if (m_pQvIDocument) {
        const LONG nPage = EventLong(event, HM::EPN_INDEX, -1);
        const bool bHasText = EventLong(event, HM::EPN_NEWSTATE, 0) & HM::PS_TEXT;
        const bool bHadText = EventLong(event, HM::EPN_OLDSTATE, 0) & HM::PS_TEXT;
        // Only the coming or going of text on the page in view matters. A change from PS_TEXT to
        // PS_TEXT with a further bit leaves both flags true and ends here. Without a current page
        // the active one is compared, so that a page gaining its first text gets opened.
        if (bHasText == bHadText || nPage != (m_pIPage ? CSmrtPage(m_pIPage).GetIndex() : GetActivePageNum()))
            return;
        // When text has come, the page is closed with CLOSE_KEEP and opened again below. When text
        // has gone, it is closed without flags and stays closed.
        if (m_document.IsOpened())
            DoClose(bHasText ? UINT(CLOSE_KEEP) : 0);
        if (bHasText)
            DoOpen(nPage);
    }
    PostUpdateCmdUI();
}

void CEditorView::OnWFPageImageChanged(const Event& event) {
    TRACE_SCOPE("EditorView.OnWFPageImageChanged");
    ReopenForNewImage(EventLong(event, HM::EPN_INDEX, -1));
}

// The last word of whoever has written a page.
void CEditorView::OnWFPageStatisticsChanged(const Event& event) {
    if (IsOpenPage(GetWFPage(EventLong(event, HM::EPN_INDEX, -1))))
        FollowStore();
}

void CEditorView::OnWFImgPreProc(const Event& event) {
    TRACE_SCOPE("EditorView.OnWFImgPreProc");
    // This event carries the page itself, not its number, so the index is derived from it.
    if (const auto page = EventObject<HM::IPage>(event, HM::EPN_PROCESSEDPAGE))
        ReopenForNewImage(CSmrtPage(page).GetIndex());
}

void CEditorView::ReopenForNewImage(LONG nPage) {
    // Nothing is reopened while m_bOwnImageChange is set, nor for a page other than the active
    // one.
    if (!m_bOwnImageChange && ShowsWFDocument() && nPage == GetActivePageNum()) {
        const CSaveStateHelper state(this); // somebody may be typing there
        if (m_document.IsOpened())
            DoClose(CLOSE_VERIFIER | CLOSE_KEEP);
        // Stands outside the condition above, so a page that wasn't open is opened as well.
        // `state` lives until the end of this block and so outlasts the opening.
        DoOpen(nPage);
    }
    PostUpdateCmdUI();
}

void CEditorView::OnWFClearPage(const Event& event) {
    TRACE_SCOPE("EditorView.OnWFClearPage");
    // Clearing some other page leaves the view and its commands as they are.
    if (!IsOpenPage(GetWFPage(EventLong(event, HM::EPN_INDEX, -1))))
        return;
    DoClose(CLOSE_ASKTRAINING | CLOSE_VERIFIER);
    EndMarksForProof();
    PostUpdateCmdUI();
}

// No event announces an active page that stays, so it must stay open while others go.
void CEditorView::OnWFRemovePage(const Event& event) {
    TRACE_SCOPE("EditorView.OnWFRemovePage");
    if (m_pIPage && MayRemove(event, m_pIPage)) {
        // If the page is still there when the message is handled, OnLateUpdateContent opens the
        // active page again. If the document has gone too, it does nothing but refresh the
        // commands.
        PostMessage(WM_LATEUPDATECONTENT); // in case the removal fails
        DoClose(CLOSE_ASKTRAINING | CLOSE_VERIFIER);
        EndMarksForProof();
    }
    PostUpdateCmdUI();
}

// ---- workflow steps that look for an editor ----

void CEditorView::OnWFAInitDone(const Event&) { TRACE_SCOPE("EditorView.OnWFAInitDone"); }
// This answer and the next two differ only in the parameter that receives the window.
void CEditorView::OnProofQueryEditor(const Event& event) {
    AnswerWithWindow(event, HM::EPN_PROOF_EDITORHWND, m_hWnd);
}
void CEditorView::OnRecogQueryEditor(const Event& event) {
    AnswerWithWindow(event, HM::EPN_RECIMG_EDITORHWND, m_hWnd);
}
void CEditorView::OnTextMarkQueryEditor(const Event& event) {
    AnswerWithWindow(event, HM::EPN_TM_EDITORHWND, m_hWnd);
}

// ---- the view's own events, by which the image viewer follows a drag ----

void CEditorView::FireEditorEvent(const char* name,
                                  std::initializer_list<std::pair<const char*, LONG>> parameters) {
    const auto source = m_pEventSource; // a listener may attach another document
    Event event;
    // Without an event source, as when the view is detached, the event is silently dropped.
    if (!source || FAILED(source->CreateEvent(name, event.Out())))
        return;
    // A parameter that can't be created is left out, and the event is fired with the others.
    for (const auto& [parameter, number] : parameters)
        if (HM::IP<HM::IDSVar> value; SUCCEEDED(event->CreateEventParam(parameter, value.Out())))
            value->SetAsLong(number);
    source->FireEvent(event.get(), 0);
}

// `last` is in twips and `next` in pixels. The caller passes the returned point back as `last`
// next time, so that the same mark is drawn again and vanishes. Starting from (-1, -1), the first
// position fires one event, each further one fires two, and a final (-1, -1) only erases.
CPoint CEditorView::FollowPositionInImgView(const CPoint& last, const CPoint& next) {
    if (IsPosition(last)) // a mark that is drawn again vanishes
        FireEditorEvent(HM::EN_TEC_DRAWPOS, {{HM::EPN_TEC_X, last.x}, {HM::EPN_TEC_Y, last.y}});
    if (!IsPosition(next))
        return {-1, -1};
    CPoint twips = next;
    // A twip is 1/1440 inch, so at 96 dpi and without zoom 10 pixels become 150 twips.
    ScalePixelsToTwips(&twips, m_dpi.cx, m_dpi.cy, GetZoomFactor(), 1);
    FireEditorEvent(HM::EN_TEC_DRAWPOS, {{HM::EPN_TEC_X, twips.x}, {HM::EPN_TEC_Y, twips.y}});
    return twips;
}

void CEditorView::SetSeletedobjInImgView(CRect rect) {
    // An empty rectangle isn't scaled, but it is still sent, with its coordinates as they came.
    if (!rect.IsRectEmpty())
        ScalePixelRectToTwips(rect, m_dpi.cx, m_dpi.cy, GetZoomFactor());
    FireEditorEvent(HM::EN_TEC_DRAWRECT, {{HM::EPN_TEC_X, rect.left},
                                          {HM::EPN_TEC_Y, rect.top},
                                          {HM::EPN_TEC_CX, rect.Width()},
                                          {HM::EPN_TEC_CY, rect.Height()}});
}
