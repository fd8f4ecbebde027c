// What a choice in a box does, and how the choices come back.
#include "controls/workflow/bar/Wbc.h"

#include "controls/workflow/bar/PageList.h"

constexpr LogChannel traceChannel = LogChannel::WorkflowBar;

namespace {

// The button in whose place a single step is shown; 0 for none.
UINT GetButtonOfStep(LONG activity) {
    // FollowBuiltInRun takes 0 as the sign to give the view its usual place, so a kind of step
    // without a case here still gets shown.
    switch (activity) {
    case HM::WF_LOAD:
    case HM::WF_SCAN:
    case HM::WF_LINKIN:
        return IDC_SOURCEBUTTON;
    case HM::WF_RECOGNISE:
        return IDC_PROCESSBUTTON;
    case HM::WF_EXPORT:
    case HM::WF_LINKOUT:
        return IDC_TARGETBUTTON;
    }
    return 0;
}

} // namespace

// ---- selecting ----

bool CWbc::SelectItem(const Choice& choice, UINT boxId, bool bAsUser) {
    TRACE_MESSAGE(Detail, "Wbc.SelectItem: <type = ", choice.type, "> <strID = ", choice.key,
                  "> <bAsUser = ", int(bAsUser), ">");
    // GetDesc turns the type and key into a position in the box. LoadProcess and
    // RestoreWorkflowFile use the same lookup as a test, where 0 means that the item isn't listed.
    return SelectPosition(GetDesc(choice.type, choice.key), boxId, bAsUser);
}

// Moves the box first and then the button, so a position that the box refuses leaves the button as
// it was. With bAsUser the choice also takes effect through OnSelChange; without it only the
// display changes. True says that the box took the position, not that the choice succeeded: a
// workflow file may fail to open afterwards.
bool CWbc::SelectPosition(int position, UINT boxId, bool bAsUser) {
    if (!GetBox(boxId).Select(position))
        return false;
    if (bAsUser)
        OnSelChange(boxId);
    else
        ChangeSel(boxId, position);
    return true;
}

// Box and button ids differ by boxIdOffset. The former position is returned because ChooseWorkflow
// needs it to go back after a command.
int CWbc::ChangeSel(UINT boxId, int position) {
    TRACE_MESSAGE(Detail, "Wbc.ChangeSel: <wID = ", boxId, ">");
    CBarButton& button = GetButton(boxId - boxIdOffset);
    const int former = button.GetItem();
    button.SetItem(position);
    return former;
}

// Serves a change made in the box as well as SelectPosition, so it reads the position back from
// the box. An id outside the four boxes' range, or a box with nothing selected, ends here without
// effect.
LRESULT CWbc::OnSelChange(UINT boxId) {
    TRACE_MESSAGE(Detail, "Wbc.OnSelChange: <wID = ", boxId, ">");
    const int position = boxId >= IDC_WORKFLOWBOX && boxId <= IDC_TARGETBOX ? GetBox(boxId).GetSelected() : 0;
    if (!position)
        return 0;
    // The button takes the new position before GetShown is asked, by the button's id, what was
    // chosen.
    const int former = ChangeSel(boxId, position);
    const Choice choice = GetShown(boxId - boxIdOffset);
    if (boxId == IDC_WORKFLOWBOX)
        ChooseWorkflow(choice, former);
    else if (boxId == IDC_SOURCEBOX)
        ChooseSource(choice);
    else if (boxId == IDC_PROCESSBOX)
        ChooseProcess(choice);
    else if (m_eMode == WBC_MODE_123)
        BarSettings::SetSetting(GetSettingsId(), BarSettings::targetChoice, choice);
    return 0;
}

// A case that succeeds returns by itself. A break means failure and leads to the last line, which
// falls back to the three steps.
void CWbc::ChooseWorkflow(const Choice& choice, int formerPosition) {
    ClearCloseRequests();
    switch (choice.type) {
    case ItemType::WorkflowFile:
        // The file is stored as the start choice only after it has opened, so a failure here
        // doesn't store a path that can't be used.
        if (!OpenWorkflowFile(choice.key))
            break;
        BarSettings::SetSetting(GetSettingsId(), BarSettings::startChoice, choice);
        return ShowView();
    case ItemType::CreateWorkflow:
    case ItemType::ImportWorkflow: // commands, which leave the choice as it was
        // Goes back without bAsUser, since the former workflow is still in place and must not be
        // opened again. The command may then select its new file itself.
        if (!SelectPosition(formerPosition, IDC_WORKFLOWBOX, !asUser))
            break;
        return choice.type == ItemType::CreateWorkflow ? CreateWorkflow(true) : ImportWorkflow(true);
    case ItemType::ThreeSteps:
        // A file left in the handler would take the place of this choice when the document is attached again.
        if (CHandlerState(m_spWFHandler).kind == HM::WFKIND_FILE)
            Compose(STEP_LOAD_RECOGNIZE_EXPORT);
        BarSettings::SetSetting(GetSettingsId(), BarSettings::startChoice, choice);
        [[fallthrough]];
    default:
        ShowButtons();
        return AnnounceSize();
    }
    // This comes back to this method with ThreeSteps, a case that doesn't break, so the fallback
    // can't repeat itself. It also overwrites the stored start choice.
    SelectItem({ItemType::ThreeSteps}, IDC_WORKFLOWBOX, asUser);
}

// The handler is preferred, and the engine opens the file only when there is no handler. With
// neither the result is E_FAIL. Success also needs the view to accept the new root, which is
// fetched after the loading.
bool CWbc::OpenWorkflowFile(const CString& path) {
    const CComPtr<IWFHandler> handler =
        m_spWFHandler; // it may show a message, during which the host detaches
    const CComPtr<IEngine> engine = m_spEngine;
    const HRESULT result = handler  ? handler->Load(CComBSTR(path), 0)
                           : engine ? engine->OpenWorkflow(CComBSTR(path))
                                    : E_FAIL;
    return SUCCEEDED(result) && SUCCEEDED(UpdateView(GetViewRoot()));
}

// A source that matches no scan kind is just stored. For a match the host hears of the change even
// if there is no scanner to set the colour mode on.
void CWbc::ChooseSource(const Choice& choice) {
    for (const ScanKind& kind : GetScanKinds()) {
        if (kind.type != choice.type)
            continue;
        if (const CComPtr<IScanSource> scanner = InitScanner())
            scanner->SetColorMode(kind.colorMode);
        Fire_ResourceChanged(RES_TYPE_SCANNER, CComVariant(u""));
    }
    BarSettings::SetSetting(GetSettingsId(), BarSettings::sourceChoice, choice);
}

// The kind is stored even without a document; the rest needs one. LoadProcess later reads the
// template back from the host and turns to the stored kind when the host names none.
void CWbc::ChooseProcess(const Choice& choice) {
    const bool embedded = choice.type == ItemType::EmbeddedTemplate;
    if (choice.type == ItemType::Custom)
        BarSettings::SetCustomLayout(GetSettingsId());
    BarSettings::SetProcessKind(GetSettingsId(), choice.type);
    if (!m_spDocument)
        return;
    if (m_eMode == WBC_MODE_123) {
        // An embedded template changes the default kind but not the default template, so the key
        // written by an earlier choice stays there.
        BarSettings::SetProcessKind(BarSettings::defaults, choice.type);
        if (!embedded)
            BarSettings::WriteText(BarSettings::defaults, BarSettings::zoneTemplate, choice.key);
    }
    CallHost(m_spDocument, &IHDocument::SetZoneTemplate, CComBSTR(choice.key),
             embedded ? VARIANT_TRUE : VARIANT_FALSE);
}

// ---- restoring ----

void CWbc::LoadControls() {
    TRACE_MESSAGE(Detail, "Wbc.LoadControls.");
    AttachWorkflow();
    // Restored as if the user had chosen it, so that ChooseSource also sets the scanner's colour
    // mode again.
    SelectItem(BarSettings::GetSetting(GetSettingsId(), BarSettings::sourceChoice), IDC_SOURCEBOX, asUser);
    LoadProcess();
    if (m_eMode == WBC_MODE_123)
        SelectItem(BarSettings::GetSetting(GetSettingsId(), BarSettings::targetChoice), IDC_TARGETBOX,
                   asUser);
}

void CWbc::LoadProcess() {
    TRACE_MESSAGE(Detail, "Wbc.LoadProcess.");
    CComBSTR name;
    VARIANT_BOOL embedded = VARIANT_FALSE;
    CallHost(m_spDocument, &IHDocument::GetZoneTemplate, &name, &embedded);
    // The host's template goes before the stored kind. An empty name gives the stored kind, a name
    // with the embedded flag gives EmbeddedTemplate, and a name without it gives TemplateFile. A
    // call that fills in nothing counts as an empty name.
    const ItemType type = !name.Length() ? BarSettings::GetProcessKind(GetSettingsId())
                          : embedded     ? ItemType::EmbeddedTemplate
                                         : ItemType::TemplateFile;
    // A template that the host doesn't list is applied all the same, so the box must show it.
    if (type == ItemType::TemplateFile && !GetDesc(type, name))
        AddFile(type, IDC_PROCESSBOX, {name.m_str, GetTemplateName(name.m_str)});
    // Selected without bAsUser, or ChooseProcess would send the host the template that it has just
    // reported.
    SelectItem({type, name.m_str}, IDC_PROCESSBOX, !asUser);
}

void CWbc::AttachWorkflow() {
    TRACE_MESSAGE(Detail, "Wbc.AttachWorkflow.");
    if (!m_spView) // no files are listed now; falling back from one would lose the stored choice
        return;
    // The handler's own work goes first: a file that isn't idle, in WBC_MODE_123, or a running
    // built-in workflow. Otherwise the stored file is tried, then the built-in workflow. A
    // built-in run that has stopped therefore leads to RestoreWorkflowFile.
    const CHandlerState handler(m_spWFHandler);
    const bool threeSteps = m_eMode == WBC_MODE_123;
    if (handler.kind == HM::WFKIND_FILE && handler.state != RUN_IDLE && threeSteps) {
        FollowWorkflowFile(handler);
    } else if (handler.kind == HM::WFKIND_BUILTIN && handler.state == RUN_RUNNING) {
        FollowBuiltInRun(handler);
    } else if (!RestoreWorkflowFile(handler)) {
        SelectItem({GetBuiltInWorkflow()}, IDC_WORKFLOWBOX, asUser);
    }
    // Both calls read the item that the workflow button shows, so they come after the selection.
    EnableControls();
    UpdateStatusText();
}

// Opening and saving are built-in runs too, and the user's choice must outlast them. After such a run the
// handler keeps its workflow, whose results can still be looked at; the engine reads the file for the view,
// and Start hands it to the handler.
bool CWbc::RestoreWorkflowFile(const CHandlerState& handler) {
    // A stored file that is no longer listed gives false, and AttachWorkflow then selects the
    // built-in workflow.
    const Choice stored = BarSettings::GetSetting(GetSettingsId(), BarSettings::startChoice);
    if (stored.type != ItemType::WorkflowFile || !GetDesc(stored.type, stored.key))
        return false;
    // Nothing in the handler needs to be kept here, so the file is opened in the usual way. If
    // that fails, ChooseWorkflow has already gone to the three steps, and the result is still
    // true.
    if (handler.kind != HM::WFKIND_BUILTIN || m_bEngineBorrowed)
        return SelectItem(stored, IDC_WORKFLOWBOX, asUser);
    if (!ShowUnloadedFile(stored.key))
        return false;
    // With bAsUser this would load the file into the handler and displace the workflow that it
    // keeps. The view is ready by now, so a failure above has changed no selection.
    SelectItem(stored, IDC_WORKFLOWBOX, !asUser);
    ShowView();
    return true;
}

// The view shows the file's steps while the handler holds others.
bool CWbc::ShowUnloadedFile(const CString& path) {
    // The view gets the engine's root, because here the engine has opened the file and not the
    // handler.
    return SUCCEEDED(CallHost(m_spEngine, &IEngine::OpenWorkflow, CComBSTR(path))) &&
           SUCCEEDED(UpdateView(m_spEngineRoot.get()));
}

// Each run has a description of its own, so the view is renewed even when the file stays the same.
void CWbc::FollowWorkflowFile(const CHandlerState& handler) {
    if (handler.path.IsEmpty())
        return;
    // A run may use a file that the host hasn't listed. It must be added first, or the selection
    // would find no position for it.
    if (!GetDesc(ItemType::WorkflowFile, handler.path))
        AddFile(ItemType::WorkflowFile, IDC_WORKFLOWBOX, {handler.path, handler.name});
    // The handler holds this file already; choosing it as the user would load it again in the
    // middle of its run.
    SelectItem({ItemType::WorkflowFile, handler.path}, IDC_WORKFLOWBOX, !asUser);
    // Only the button gets the running face. The box goes on showing the file.
    if (handler.state == RUN_RUNNING)
        m_btnWorkflow.SetItem(GetTemplate(ItemType::RunningFile));
    UpdateView(GetViewRoot());
    ShowView();
}

void CWbc::FollowBuiltInRun(const CHandlerState& handler) {
    SelectItem({GetBuiltInWorkflow()}, IDC_WORKFLOWBOX, !asUser);
    m_btnWorkflow.SetItem(GetTemplate(ItemType::RunningBuiltIn));
    UpdateView(GetViewRoot());
    const auto steps = handler.GetSteps();
    // A run of one scan step, for example, gives IDC_SOURCEBUTTON, and the view then sits in that
    // button's place. Other runs, or one without steps, give 0 and show the view as usual.
    const UINT button = handler.subKind == HM::WFSUBKIND_SINGLESTEP && !steps.empty()
                            ? GetButtonOfStep(steps[0].activity)
                            : 0;
    if (!button || !m_host.HasStep(button))
        return ShowView();
    ShowButtons();
    SetViewSize();
    m_host.SetChild(m_wndView, button);
    AnnounceSize(); // the last document may have shown more steps
}

// ---- automation ----

HRESULT CWbc::SelectWorkflow(BSTR FileName) {
    TRACE_SCOPE("Wbc.SelectWorkflow", "strFileName = %ws", FileName);
    if (!IsOwnThread())
        return trace.LogReturn(E_ACCESSDENIED);
    if (!FileName || !*FileName) {
        TRACE_MESSAGE(Error, "Wbc.SelectWorkflow: FileName parameter is invalid!");
        return trace.LogReturn(E_INVALIDARG);
    }
    // While another face is shown, such as that of a run, the workflow can't be changed from
    // outside.
    if (GetFace() != ItemType::ThreeSteps && GetFace() != ItemType::WorkflowFile)
        return trace.LogReturn(E_ACCESSDENIED);
    // The selection calls out to the host, which may release the bar meanwhile; this reference
    // keeps the object alive until the return.
    const CComPtr<IUnknown> hold(GetUnknown());
    const bool listed = SelectItem({ItemType::WorkflowFile, FileName}, IDC_WORKFLOWBOX, asUser);
    // SelectItem returns true even when the file fails to open and the three steps take its place,
    // so the face is checked too.
    return trace.LogReturn(listed && GetFace() == ItemType::WorkflowFile ? S_OK : E_FAIL);
}

HRESULT CWbc::put_SelectedInput(VARIANT Input) {
    TRACE_SCOPE("Wbc.put_SelectedInput", "vInput = %i", Input.vt);
    if (!IsOwnThread())
        return trace.LogReturn(E_ACCESSDENIED);
    // The type is tested first because punkVal means something only for VT_UNKNOWN. The types are
    // compared exactly, so VT_DISPATCH and values by reference are refused.
    const bool isData = Input.vt == VT_UNKNOWN && CComQIPtr<IDataObject>(Input.punkVal);
    if (Input.vt != VT_EMPTY && Input.vt != VT_BSTR && !isData)
        return trace.LogReturn(E_INVALIDARG);
    // VT_EMPTY passes the test as well and clears an earlier input.
    return trace.LogReturn(m_varSelectedInput.Copy(&Input));
}

HRESULT CWbc::put_SelectedPagesOnOutput(BSTR Pages) {
    TRACE_SCOPE("Wbc.put_SelectPagesOnOutput", "strPages = %ws", Pages);
    if (!IsOwnThread())
        return trace.LogReturn(E_ACCESSDENIED);
    // The cleaned list is what gets stored; the caller receives S_OK whatever the text was.
    m_strSelectedPages = PageList::Clean(Pages);
    return trace.LogReturn(S_OK);
}
