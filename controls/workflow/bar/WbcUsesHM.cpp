// The framework's events. Each arrives as a message of the bar's window, so all are handled on its thread.
#include "controls/workflow/bar/Wbc.h"

#include "controls/workflow/bar/FrameworkObjects.h"
#include "platform/user/Menu.h"

constexpr LogChannel traceChannel = LogChannel::WorkflowBar;

namespace {

// The handler field stays null because these events travel as window messages; the message number
// is what OnFrameworkEvent later looks up. A row that names no delivery is sent, so its event is
// handled before the call that raised it goes on.
constexpr __event_info_class<CWbc> Row(const char* source, const char* event, UINT message,
                                       EventDelivery delivery = EventDelivery::Sent) {
    return {source, event, nullptr, delivery, message};
}

// Without a menu to show, the click counts as choosing its one item.
bool ChoosesToEdit(HWND hOwner, POINT onScreen) {
    // TPM_RETURNCMD makes TrackPopupMenu return the chosen id instead of posting a command, and 0
    // when the user dismisses the menu, which gives false. The tests before it stop the chain with
    // true: an empty text or a failed AppendMenu, as happens with a null menu, means that no menu
    // opens.
    const CString text = LoadBarString(IDS_WBC_EDITSTEP);
    const HMENU hMenu = CreatePopupMenu();
    const bool chosen = text.IsEmpty() || !AppendMenu(hMenu, MF_STRING, ID_WBC_EDITSTEP, text) ||
                        TrackPopupMenu(hMenu, TPM_RETURNCMD | TPM_NONOTIFY, onScreen.x, onScreen.y, 0, hOwner,
                                       nullptr) == ID_WBC_EDITSTEP;
    DestroyMenu(hMenu);
    return chosen;
}

} // namespace

// Several events may share one message when the bar reacts to them alike, as the page events do
// with WM_WBC_UPDATEBUTTONS. EN_WFCHG is the one posted row, so it is handled after its sender has
// gone on. OnFrameworkEvent fetches that message's event in a different way, so a change of
// delivery here needs a change there too.
const __event_info_class<CWbc> CWbc::m_eventTable[] = {
    Row(HM::ESN_DOCMAN, HM::EN_DOCUMENTCDCHANGE, WM_WBC_DOCUMENTCDCHANGE),
    Row(HM::ESN_DOCMAN, HM::EN_ENDLOAD, WM_WBC_ENDLOAD),
    Row(HM::ESN_DOCMAN, HM::EN_REMOVEPAGES, WM_WBC_UPDATEBUTTONS),
    Row(HM::ESN_DOCMAN, HM::EN_REMOVEPAGE, WM_WBC_UPDATEBUTTONS),
    Row(HM::ESN_DOCMAN, HM::EN_NEWPAGE, WM_WBC_UPDATEBUTTONS),
    Row(HM::ESN_DOCMAN, HM::EN_MOVEPAGE, WM_WBC_UPDATEBUTTONS),
    Row(HM::ESN_DOCMAN, HM::EN_MOVEPAGES, WM_WBC_UPDATEBUTTONS),
    Row(HM::ESN_WFMGR, HM::EN_WFCHG, WM_WBC_WFCHANGED, EventDelivery::Posted),
    Row(HM::ESN_WFPROC, HM::EN_WFPROCEND, WM_WBC_WFEND),
    Row(HM::ESN_WFPROC, HM::EN_WFPROCBEGIN, WM_WBC_WFBEGIN),
    Row(HM::ESN_WFSTEPHOST, HM::EN_WFS_OPE, WM_WBC_WFSTEPEND),
    Row(HM::ESN_WFVIEW, HM::EN_WFVSCLICK, WM_WBC_STATIONCLICK),
    Row(HM::ESN_STEP_PREPROCESS, HM::EN_GETDEFAULTPARAMS, WM_WBC_RESOURCENEEDED),
    Row(HM::ESN_STEP_PREPROCESS, HM::EN_PREPROCESS_FILENAME, WM_WBC_RESOURCEADDED),
    Row(HM::ESN_STEP_PREPROCESS, HM::EN_PREPROCESS_INITDIR, WM_WBC_UPDATEDIR),
    Row(HM::ESN_STEP_ZONETEMP, HM::EN_GETDEFAULTPARAMS, WM_WBC_RESOURCENEEDED),
    Row(HM::ESN_STEP_ZONETEMP, HM::EN_ZONETEMP_FILENAME, WM_WBC_RESOURCEADDED),
    Row(HM::ESN_STEP_ZONETEMP, HM::EN_ZONETEMP_INITDIR, WM_WBC_UPDATEDIR),
    Row(HM::ESN_STEP_RCI, HM::EN_GETDEFAULTPARAMS, WM_WBC_RESOURCENEEDED),
    Row(HM::ESN_STEP_PRO, HM::EN_GETDEFAULTPARAMS, WM_WBC_RESOURCENEEDED),
    {},
};

HRESULT CWbc::RegisterEvents(CEventSubscription<CWbc>& events, HM::IHollowmere* pRoot) {
    // The window must exist before this is called, since the events are delivered to it; without a
    // window or a root the answer is E_FAIL and nothing is registered.
    TRACE_SCOPE("Wbc.RegisterEvents", "IUnknown = 0x%x", pRoot);
    return trace.LogReturn(
        pRoot && m_hWnd ? events.Register(pRoot, this, m_hWnd, "EHN_Wbc", "Wbc.RegisterEvents") : E_FAIL);
}

void CWbc::UnRegisterEvents(CEventSubscription<CWbc>& events) { events.Release("Wbc.UnRegisterEvents"); }

LRESULT CWbc::OnFrameworkEvent(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    // Document and NoDocument ask whether m_spRoot is set. Engine asks for m_spEngineRoot alone
    // and runs with or without a document.
    enum class Needs { Document, NoDocument, Engine };
    static constexpr struct {
        UINT message;
        Needs needs;
        void (CWbc::*work)(const CFrameworkEvent& event);
    } workers[] = {
        {WM_WBC_DOCUMENTCDCHANGE, Needs::Document, &CWbc::OnDocumentCDChange},
        {WM_WBC_ENDLOAD, Needs::Document, &CWbc::OnEndDocLoad},
        {WM_WBC_WFCHANGED, Needs::NoDocument, &CWbc::OnWFChanged},
        {WM_WBC_WFEND, Needs::Document, &CWbc::OnWFEnd},
        {WM_WBC_WFBEGIN, Needs::Document, &CWbc::OnWFBegin},
        {WM_WBC_WFSTEPEND, Needs::Document, &CWbc::OnWFStepEnd},
        {WM_WBC_STATIONCLICK, Needs::Document, &CWbc::OnStationClick},
        {WM_WBC_RESOURCENEEDED, Needs::Engine, &CWbc::OnResourceNeeded},
        {WM_WBC_RESOURCEADDED, Needs::Engine, &CWbc::OnResourceAdded},
        {WM_WBC_UPDATEDIR, Needs::Engine, &CWbc::OnUpdateDir},
        {WM_WBC_UPDATEBUTTONS, Needs::Document, &CWbc::OnUpdateButtons},
    };
    // The event is taken before the state is looked at, so a posted one is claimed even if no
    // worker then runs. With a document attached, for example, WM_WBC_WFCHANGED finds its row, but
    // NoDocument differs from Document and OnWFChanged is not called.
    const CFrameworkEvent event =
        uMsg == WM_WBC_WFCHANGED ? EventBridge::TakeHeldEvent(wParam) : EventBridge::EventBeingSent(wParam);
    const Needs documentState = m_spRoot ? Needs::Document : Needs::NoDocument;
    for (const auto& [message, needs, work] : workers)
        if (message == uMsg && event &&
            (needs == Needs::Engine ? bool(m_spEngineRoot) : needs == documentState))
            (this->*work)(event);
    return 0;
}

// ---- the document ----

// The language is not among these changes: the bar reads it when it is attached.
void CWbc::OnDocumentCDChange(const CFrameworkEvent& event) {
    // An event without a change type reads as -1 and leaves the process box alone.
    if (EventLong(event, HM::EPN_CHANGETYPE, -1) == HM::CD_PROCESSING)
        LoadProcess();
}

// The file has brought its own templates and choices.
void CWbc::OnEndDocLoad(const CFrameworkEvent& event) {
    if (m_eMode == WBC_MODE_123) {
        // The entries of the former file go before the new ones are added, or the box would list
        // both. LoadControls comes last, so that it finds the new entries in place.
        for (const int position : GetBox(IDC_PROCESSBOX).GetPositions())
            if (GetDescAt(position).type == ItemType::EmbeddedTemplate)
                RemoveItem(IDC_PROCESSBOX, position);
        AddEmbeddedTemplates();
        LoadControls();
    }
    EnableControls();
}

void CWbc::OnUpdateButtons(const CFrameworkEvent& event) { EnableControls(); }

// ---- runs ----

void CWbc::OnWFChanged(const CFrameworkEvent& event) {
    // Reached only while no document is attached. If the description or its options can't be had,
    // flags stays 0 and the workflow is not shown; a workflow must be both newly opened and marked
    // with WFOPTION_SHOW.
    const auto description = EventObject<HM::IWFDescription>(event, HM::EPN_CHANGEDWFDESC);
    HM::IP<HM::IHMParams> options;
    LONG flags = 0;
    if (description && SUCCEEDED(description->GetOptions(options.Out())))
        options->GetLong(HM::WFP_OPTIONS, &flags);
    if (EventLong(event, HM::EPN_WFCHANGETYPE, -1) == HM::WFCHANGE_OPENED && (flags & HM::WFOPTION_SHOW))
        AttachWorkflow();
}

void CWbc::OnWFBegin(const CFrameworkEvent& event) {
    OnUpdateWFResult(false); // the last run's results go
    AttachWorkflow();
}

void CWbc::OnWFStepEnd(const CFrameworkEvent& event) { OnUpdateWFResult(true); }

// The host is asked to close only after everybody has heard of the end.
void CWbc::OnWFEnd(const CFrameworkEvent& event) {
    OnUpdateWFResult(true);
    // The flags are read before ClearCloseRequests, and the widest request wins: with both
    // m_bQueryCloseApp and m_bQueryCloseDoc set, one command is posted, ID_WBC_QUERYCLOSEAPP.
    const WORD closeCommand = m_bQueryCloseMachine ? ID_WBC_QUERYCLOSEMACHINE
                              : m_bQueryCloseApp   ? ID_WBC_QUERYCLOSEAPP
                              : m_bQueryCloseDoc   ? ID_WBC_QUERYCLOSEDOC
                                                   : 0;
    ClearCloseRequests();
    AttachWorkflow();
    if (m_hWnd && closeCommand)
        PostMessage(WM_COMMAND, closeCommand);
}

// A rebuild reaches the dialog even while it is hidden, so old rows are gone when it is next
// shown. An update in place is skipped for a hidden dialog, which saves reading the results after
// each step.
LRESULT CWbc::OnUpdateWFResult(bool inPlace) {
    if (m_dlgResult.IsWindow() && (!inPlace || m_dlgResult.IsWindowVisible()))
        m_dlgResult.OnUpdateResult(m_spRoot.get(), inPlace);
    return 0;
}

// Opens the settings of that step alone, unless a run is under way.
void CWbc::OnStationClick(const CFrameworkEvent& event) {
    const LONG state = CHandlerState(m_spWFHandler).state;
    // A missing click type reads as 0, which is none of the three accepted messages, so such an
    // event ends at the test below.
    const UINT click = UINT(EventLong(event, HM::EPN_CLICKTYPE, 0));
    if ((state != RUN_IDLE && state != RUN_FILE && state != RUN_STOPPED && state != RUN_CANCELLED) ||
        (click != WM_LBUTTONUP && click != WM_LBUTTONDBLCLK && click != WM_RBUTTONUP))
        return;
    const CString path = GetSelectedDesc(m_boxWorkflow).key;
    // The user can't leave the step that was clicked. Its settings may be changed only if the bar
    // shows a workflow file.
    const LONG mode = HM::EDIT_DENY_STEPCHANGE | HM::EDIT_DENY_NEXTBACK |
                      (GetFace() == ItemType::WorkflowFile ? 0 : HM::EDIT_DENY_SETTINGCHANGE);
    const POINT point{EventLong(event, HM::EPN_POSITIONX, 0), EventLong(event, HM::EPN_POSITIONY, 0)};
    // A left click goes straight on, as the first test is then true and no menu opens; a right
    // click has to be confirmed at the event's position, taken as screen coordinates. Stations
    // count from 1 and steps from 0, so station 3 opens step 2.
    if (click != WM_RBUTTONUP || ChoosesToEdit(m_hWnd, point))
        ModifyWorkflow(path, mode, EventLong(event, HM::EPN_STATIONIDX, 0) - 1);
}
