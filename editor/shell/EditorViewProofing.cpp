// The editor's side of a workflow run: the run's settings replace the user's, and a proofreading step has the
// dialog opened for each page and hears how it ended.
#include "editor/shell/EditorView.h"

#include "editor/proofing/dialog/DlgProof.h"
#include "editor/shell/EditorViewIds.h"
#include "frame/control/EventParameters.h"
#include "frame/pages/DocumentPages.h"
#include "platform/mfc/App.h"

// Turns workflow events into changes of settings and into the life of the proofreading dialog.
// HandleWFAProofing sorts a task's events into four phases, which swap the settings, open the
// dialog, finish a page or end the task, mostly through OnProofStart. In the other direction,
// OnProofDone reports the dialog's outcome to the running activity, whose events then come back
// here. m_bProcessRunning keeps the run's settings in force between tasks, and m_pProofDlg holds
// the one dialog.
constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

// wParam of WM_PROOFSTART. lParam is the step's proofing mode for the first, else the task's result.
enum : WPARAM { PROOF_BEGIN = 1, PROOF_LEAVEPAGE = 2, PROOF_END = 3 };

template <class Step>
HM::IP<Step> StepOf(const HM::IP<HM::IWFActivity>& activity) {
    HM::IP<Step> step;
    // The step is fetched first, and query then decides whether it is of the wanted kind. An
    // activity of another kind gives an empty pointer, just as a missing one does.
    if (!activity || FAILED(activity->GetStep(step.Reset())) || FAILED(step.query()))
        return {};
    return step;
}

// Nothing if the activity is no proofreading.
std::optional<LONG> ProofingParameter(const HM::IP<HM::IWFActivity>& activity, const char* pszName) {
    const auto step = StepOf<HM::IWFUIA_Proof>(activity);
    HM::IP<HM::IHMParams> parameters;
    LONG nValue = -1;
    // A missing step, missing parameters and an unset value all give nullopt, so callers can't
    // mistake any of them for a real value.
    if (!step || FAILED(step->GetParams(parameters.Out())) || FAILED(parameters->GetLong(pszName, &nValue)))
        return std::nullopt;
    return nValue;
}

template <class Test>
bool AnyPage(const HM::IP<HM::IDocument>& document, Test test) {
    bool bFound = false;
    // The loop ends at the first page that passes, because the callback then returns false. A
    // document without pages gives false.
    ForEachPage(document,
                [&](const HM::IP<HM::IPage>& page, int) { return !(bFound = test(CSmrtPage(page))); });
    return bFound;
}

} // namespace

// ---- the run and its settings ----

void CEditorView::OnWFBegin(const Event&) {
    TRACE_SCOPE("EditorView.OnWFBegin");
    m_bProcessRunning = m_bWorkflowRunning = TRUE;
    // SendMessage returns when the settings have been replaced, so the commands are updated with
    // the run's settings in place.
    SendMessage(WM_REPLACEPROOFINGSETTINGS);
    PostUpdateCmdUI();
}

void CEditorView::OnWFEnd(const Event&) {
    TRACE_SCOPE("EditorView.OnWFEnd");
    // Must be cleared before the message: OnRestoreProofingSettings does nothing while it is set,
    // and the user's settings would not come back.
    m_bProcessRunning = FALSE;
    SendMessage(WM_RESTOREPROOFINGSETTINGS);
    PostUpdateCmdUI();
}

LRESULT CEditorView::OnReplaceProofingSettings(WPARAM, LPARAM) {
    // A run asks for this at its start and again when its proofreading task is entered. Saving a
    // second time would store the run's settings as if they were the user's.
    if (m_proofingSettings.IsSaved())
        return 0;
    m_bWorkflowRunning = TRUE;
    const auto proofing = StepOf<HM::IWFUIA_Proof>(m_wfHelper.GetStep(STEP_PROOFING));
    const auto recognition = StepOf<HM::IWFA_RecImg>(m_wfHelper.GetStep(STEP_RECOGNITION));
    if (proofing || recognition)
        m_proofingSettings.Save();
    if (recognition)
        m_proofingSettings.Set(recognition);
    // Applied after the recognition step, so that the proofreading step has the last word.
    if (proofing)
        m_proofingSettings.Set(proofing);
    return 0;
}

// Within a run, the settings stay from one task to the next.
LRESULT CEditorView::OnRestoreProofingSettings(WPARAM, LPARAM) {
    if (m_bProcessRunning)
        return 0;
    LeaveWorkflowMode();
    if (m_hWnd)
        UpdateProofingSettings();
    return 0;
}

void CEditorView::LeaveWorkflowMode() {
    m_bProcessRunning = m_bWorkflowRunning = FALSE;
    if (m_proofingSettings.IsSaved())
        m_proofingSettings.Restore();
}

// ---- the proofreading task ----

void CEditorView::OnWFAUserTaskEnter(const Event& event) {
    TRACE_SCOPE("EditorView.OnWFAUserTaskEnter");
    HandleWFAProofing(event, TaskPhase::Enter);
    PostUpdateCmdUI();
}

void CEditorView::OnWFAUserTaskLeave(const Event& event) {
    TRACE_SCOPE("EditorView.OnWFAUserTaskLeave");
    HandleWFAProofing(event, TaskPhase::Leave);
    PostUpdateCmdUI();
}

void CEditorView::OnWFAStateChange(const Event& event) {
    TRACE_SCOPE("EditorView.OnWFAStateChange");
    const LONG nNewState = EventLong(event, HM::EPN_NEWSTATE, -1);
    const bool bUsersTurn = nNewState == HM::ACT_USERSTURN;
    // Only a change into or out of the user's turn concerns the dialog. If both states are the
    // user's turn, or neither is, the task is neither activated nor deactivated.
    if (bUsersTurn != (EventLong(event, HM::EPN_OLDSTATE, -1) == HM::ACT_USERSTURN))
        HandleWFAProofing(event, bUsersTurn ? TaskPhase::Activate : TaskPhase::Deactivate);
    else if (std::exchange(m_bRedactRequested, FALSE) && nNewState == HM::ACT_DONE &&
             PagesOf(m_pQvIDocument) && !HasPagesToRedact())
        ShowResult(IDS_NOTHING_TO_REDACT, MB_ICONINFORMATION, u"", m_wfHelper.GetOleWindow());
    PostUpdateCmdUI();
}

void CEditorView::HandleWFAProofing(const Event& event, TaskPhase phase) {
    const auto activity = GetRunningActivity(event);
    const auto nMode = ProofingParameter(activity, HM::AP_PROOFMODE);
    const auto nPage = ProofingParameter(activity, HM::AP_CURRENTPAGE);
    // Events of other kinds of task end here, since their activity yields neither value.
    if (!nMode || !nPage)
        return;
    const LONG nResult = EventLong(event, HM::EPN_UTRES, 0);

    switch (phase) {
    case TaskPhase::Enter:
        OnReplaceProofingSettings(0, 0);
        // The page may have been opened before the task's settings applied, so its checks run
        // again under them. A page without PS_PROOFING skips the checks but is still marked as
        // checked.
        if (CSmrtPage page = GetWFPage(*nPage);
            IsOpenPage(page) && m_wfHelper.QueryState() != HM::WFSTATE_RUNNING)
            FinishChecks(page, page.HasState(HM::PS_PROOFING) && CheckOpenPage(page));
        break;
    case TaskPhase::Activate:
        // The task's page has to become the active one first, because the dialog works on the page
        // on view. If that fails, no dialog opens.
        if (const auto document = m_pQvIDocument;
            document && SUCCEEDED(document->SetActivePageNum(*nPage, TRUE)))
            OnProofStart(PROOF_BEGIN, *nMode);
        break;
    case TaskPhase::Deactivate:
        OnProofStart(PROOF_LEAVEPAGE, nResult);
        break;
    case TaskPhase::Leave:
        OnProofStart(PROOF_END, nResult);
        // Comes after the dialog has ended. Inside a run this changes nothing, as
        // m_bProcessRunning is still set; outside one, the user's settings return now.
        OnRestoreProofingSettings(0, 0);
        break;
    }
}

LRESULT CEditorView::OnProofStart(WPARAM nCommand, LPARAM argument) {
    // A task that begins in any other mode passes through all the branches without effect.
    if (nCommand == PROOF_BEGIN && argument == HM::PROOFMODE_OPENDIALOG && m_pQvIDocument) {
        StartProofing(FALSE, this);
    } else if (nCommand == PROOF_LEAVEPAGE && m_document.IsPageOpened() &&
               (argument == HM::UTRES_PAGEDONE || argument == HM::UTRES_DOCUMENTDONE)) {
        const CWaitCursor wait;
        // When just the page is done and it is already proofed, its words have been accepted
        // before. The end of the whole document accepts them regardless.
        if (argument == HM::UTRES_DOCUMENTDONE || !CSmrtPage(m_pIPage).IsProofed())
            OnWordsAccepted();
        GetProofing()->IgnoreAllSuspectWords();
        Invalidate(FALSE);
        UpdateWindow();
    } else if (nCommand == PROOF_END) {
        // The dialog is hidden first, so it isn't still up when the closing message appears.
        EndProofing();
        AnnounceProofingDone(LONG(argument));
    }
    return 0;
}

void CEditorView::AnnounceProofingDone(LONG nTaskResult) {
    const auto isUnproofed = [](const CSmrtPage& page) { return !page.IsProofed(); };
    // A finished document is announced without looking at its pages. After any other result each
    // page must be proofed: with two of three done, nothing is said.
    if (nTaskResult != HM::UTRES_DOCUMENTDONE &&
        (!PagesOf(m_pQvIDocument) || AnyPage(m_pQvIDocument, isUnproofed)))
        return;
    const HWND hOwner = m_wfHelper.GetOleWindow() ? m_wfHelper.GetOleWindow() : m_wfHelper.GetAppWindow();
    // The handle is tested before the message is sent, as the window may be gone. A nonzero answer
    // or a disabled owner, such as one with a modal dialog up, suppresses the announcement.
    if (::IsWindow(hOwner) && !::SendMessageW(hOwner, QUORVAL_CHECK_PARENTWND_ENABLED, 0, 0) &&
        ::IsWindowEnabled(hOwner) && IsProofReadDoneDialogEnabled())
        ShowEditorMessage(IDS_PROOFING_DONE, MB_ICONINFORMATION, u"", hOwner);
}

// ---- the dialog ----

BOOL CEditorView::StartProofing(BOOL bModal, CWnd* pParent) {
    TRACE_SCOPE("EditorView.StartProofing", "bModal = %i", bModal);
    // An existing dialog is sent back to its first word and not created again; bModal and pParent
    // have no effect then.
    if (m_pProofDlg) {
        InitProofing();
        return trace.LogReturn(TRUE);
    }
    const CLifeGuard guard(this);
    // Stored before it is shown, so calls that arrive during Show already find the dialog. If it
    // can't be shown, it is removed, and the next call can try again.
    m_pProofDlg = std::make_unique<CProofDlg>(m_pQvIDocument, this, pParent);
    const BOOL bShown = m_pProofDlg->Show(bModal);
    if (!bShown)
        m_pProofDlg.reset();
    return trace.LogReturn(bShown);
}

void CEditorView::ReloadProofDlgTexts() {
    if (m_pProofDlg)
        m_pProofDlg->ReloadTexts();
}

void CEditorView::InitProofing() {
    // The dialog object can exist without its window, which is why both are tested. Posting lets
    // the caller finish before the search begins.
    if (m_pProofDlg && m_pProofDlg->m_hWnd)
        m_pProofDlg->PostMessage(MSG_FINDFIRST);
}

void CEditorView::EndProofing() {
    // Moving it out empties the member before Hide runs, so a call made meanwhile finds no dialog.
    // The object is destroyed when this block ends.
    if (const auto pDialog = std::move(m_pProofDlg))
        pDialog->Hide();
}

// The host may have turned to another page, and the person resumed there. The end of that page must not pass
// for the end of the one that the task is about. Returns whether the dialog goes on with that one.
bool CEditorView::ReturnToTaskPage(const HM::IP<HM::IWFActivity>& activity) {
    // An unknown page becomes -1.
    const LONG nPage = ProofingParameter(activity, HM::AP_CURRENTPAGE).value_or(-1);
    if (nPage == GetActivePageNum() || !HasText(nPage))
        return false;
    const CLifeGuard guard(this);
    SwitchToPage(nPage);
    // With a framework document, SwitchToPage merely asks for the page, so whether it has really
    // opened is checked before the dialog is restarted.
    if (GetOpenedPageIndex() != nPage)
        return false;
    InitProofing();
    return true;
}

void CEditorView::OnProofDone(int nResult) {
    TRACE_SCOPE("EditorView.OnProofDone", "nResult = %i", nResult);
    if (!m_wfHelper.IsStepActive(STEP_PROOFING)) {
        TRACE_MESSAGE(Error, "EditorView.OnProofDone: assert proofreading is running!");
        return;
    }
    const auto activity = m_wfHelper.GetStep(STEP_PROOFING);
    // If the task is about page 4 and the person finished page 6, the view goes back to page 4 and
    // nothing is reported yet. Results for the whole document and cancelling skip this.
    if (!activity || (nResult == PROOFDONE_PAGE && ReturnToTaskPage(activity)))
        return;
    if (nResult == PROOFDONE_PAGE)
        activity->Report(HM::UTRES_PAGEDONE);
    else if (nResult == PROOFDONE_DOCUMENT)
        activity->Report(HM::UTRES_DOCUMENTDONE);
    else if (nResult == PROOFDONE_CANCELLED && m_wfHelper.QueryState() == HM::WFSTATE_RUNNING)
        activity->Report(HM::UTRES_CANCELLED);
    else if (nResult == PROOFDONE_CANCELLED)
        PostMessage(WM_PROOFSTART, PROOF_END); // the dialog that reports it is still at work
}

// ---- the command ----

BOOL CEditorView::IsProofreadTextEnabled() {
    // In a busy workflow the command serves to bring the dialog back: it must be the user's turn
    // in the proofreading step, with no dialog visible. Otherwise it depends on whether the active
    // page can be proofread.
    if (m_wfHelper.IsBusy())
        return m_document.IsPageOpened() && m_wfHelper.GetStepState(STEP_PROOFING) == HM::ACT_USERSTURN &&
               !(m_pProofDlg && ::IsWindowVisible(m_pProofDlg->m_hWnd));
    return GetWFPage(GetActivePageNum()).HasState(HM::PS_PROOFING) && !IsOverlayTracking() &&
           !IsZoneValidationMode();
}

void CEditorView::ProofreadText() {
    TRACE_SCOPE("EditorView.ProofreadText");
    if (!IsProofreadTextEnabled())
        return;
    // Pages without PS_PROOFING are left out, as they would otherwise start a workflow that has
    // nothing to proofread.
    const auto isToBeProofed = [](const CSmrtPage& page) {
        return page.HasState(HM::PS_PROOFING) && !page.IsProofed();
    };
    // Here the task is already waiting for the user, as IsProofreadTextEnabled has established, so
    // the dialog can open without starting another workflow.
    if (m_wfHelper.IsBusy())
        StartProofing(FALSE, this);
    else if (AnyPage(m_pQvIDocument, isToBeProofed))
        PostMessage(MSG_EXECPROOFING); // the control starts a workflow, which comes back as events
    else if (IsProofReadDoneDialogEnabled())
        ShowEditorMessage(IDS_PROOFING_DONE, MB_ICONINFORMATION, u"", m_wfHelper.GetOleWindow());
}
