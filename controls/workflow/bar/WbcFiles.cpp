// Making, changing and importing workflow files, and opening and saving the document. The bar lists a new
// file only when the host, told of it, adds it.
#include "controls/workflow/bar/Wbc.h"

#include "controls/workflow/bar/FrameworkObjects.h"
#include "platform/dialogs/CommonDialog.h"
#include "platform/dialogs/MessageBox.h"
#include "toolkit/framework/Dialogs.h"
#include "toolkit/store/EmbeddedKinds.h"

#include <algorithm>

constexpr LogChannel traceChannel = LogChannel::WorkflowBar;

namespace {

constexpr LONG importTopic = 0x726;

// A root for one run of the assistant. It inherits the engine's properties except for its workflow.
class CAssistantRoot {
public:
    CAssistantRoot() = default;
    CAssistantRoot(const CAssistantRoot&) = delete;
    CAssistantRoot& operator=(const CAssistantRoot&) = delete;
    ~CAssistantRoot() {
        if (m_spRoot)
            m_spRoot->Terminate();
    }

    // Each step runs only if the one before succeeded. If a later one fails, the root stays in
    // m_spRoot, and the destructor still terminates it.
    HRESULT Create(HM::IHollowmere* pEngineRoot) {
        HRESULT result = CreateOnRoot(pEngineRoot, HM::CLSID_Hollowmere, m_spRoot);
        if (SUCCEEDED(result))
            result = m_spRoot->Initialize(0);
        HM::IP<HM::IPropertyStore> properties;
        if (SUCCEEDED(result))
            result = m_spRoot->GetPropertyStore(properties.Out());
        if (SUCCEEDED(result))
            result = properties->SetParent(GetProperties(pEngineRoot).get());
        return FAILED(result) ? result : properties->Hide(HM::PROP_WORKFLOW);
    }
    HM::IHollowmere* Get() const { return m_spRoot.get(); }

private:
    HM::IP<HM::IHollowmere> m_spRoot;
};

// The results map names to paths. The loop ends at the first index that the map refuses, and
// entries that lack a path or a name are left out. Without results the list is empty.
std::vector<WBCRESFILE> GetWrittenFiles(HM::IWFManager& manager) {
    HM::IP<HM::IDSC_Map> results;
    manager.GetResults(results.Out());
    std::vector<WBCRESFILE> files;
    const WCHAR* name = nullptr;
    HM::IP<HM::IDSVar> path;
    for (LONG i = 0; results && SUCCEEDED(results->GetEntry(i, &name, path.Out())); ++i)
        if (const WBCRESFILE file{GetText(path), name}; !file.path.IsEmpty() && !file.name.IsEmpty())
            files.push_back(file);
    return files;
}

} // namespace

// An exact match goes before one that differs in case, so two paths that differ only in case can
// both be found. The pointer leads into m_lstWorkflows; don't keep it across an event, during
// which the host may change the list.
const WBCRESFILE* CWbc::FindWorkflow(const CString& path) const {
    auto found = std::ranges::find(m_lstWorkflows, path, &WBCRESFILE::path);
    if (found == m_lstWorkflows.end())
        found = std::ranges::find_if(
            m_lstWorkflows, [&](const WBCRESFILE& file) { return file.path.CompareNoCase(path) == 0; });
    return found == m_lstWorkflows.end() ? nullptr : &*found;
}

CString CWbc::GetWorkflowFolder() const {
    return BarSettings::ReadText(GetSettingsId(), BarSettings::workflowFolder).value_or(CString());
}

// ---- the assistant ----

// S_FALSE when the host or the user cancels.
HRESULT CWbc::RunAssistant(const std::function<HRESULT(HM::IWFManager&)>& edit,
                           std::vector<WBCRESFILE>* pWritten) {
    // Held locally because the host may detach while the assistant is open, which would drop the
    // member.
    const HM::IP<HM::IHollowmere> engineRoot = m_spEngineRoot;
    std::vector<CString> paths;
    for (const WBCRESFILE& file : m_lstWorkflows)
        paths.push_back(file.path);

    // The order of these declarations counts: they are destroyed in reverse, so the manager is
    // released before the root is terminated.
    CAssistantRoot root;
    CEventSubscription<CWbc> events(m_eventTable, traceChannel); // its steps ask for the host's files
    HM::IP<HM::IWFManager> manager;
    HM::IP<HM::IDSC_Vector> known;
    HRESULT result = root.Create(engineRoot.get());
    if (SUCCEEDED(result))
        result = RegisterEvents(events, root.Get());
    if (SUCCEEDED(result))
        result = MakeTextVector(engineRoot.get(), paths, known);
    if (SUCCEEDED(result))
        result = CreateOnRoot(engineRoot.get(), HM::CLSID_WorkflowMgr, manager);
    if (SUCCEEDED(result))
        result = manager->Initialize(root.Get(), GetWorkflowFolder(), known.get(), 0);
    // RunModal returns false when the assistant may not open, and edit hasn't supplied a result
    // then. Otherwise the result is that of edit, failures included.
    if (SUCCEEDED(result) && !RunModal(Refusal::AnyValue, [&] { result = edit(*manager.get()); }))
        result = S_FALSE;
    // Read before Close and whatever the result was, since files may have been written before a
    // failure or a cancel.
    if (manager && pWritten)
        *pWritten = GetWrittenFiles(*manager.get());
    if (manager)
        manager->Close();
    // The events must be disconnected while the root still lives; its destructor runs on return.
    UnRegisterEvents(events);
    return result;
}

HRESULT CWbc::CreateWorkflow() {
    TRACE_SCOPE("Wbc.CreateWorkflow");
    if (!IsOwnThread())
        return trace.LogReturn(E_ACCESSDENIED);
    const CComPtr<IUnknown> hold(GetUnknown());
    CreateWorkflow(false);
    return trace.LogReturn(S_OK);
}

void CWbc::CreateWorkflow(bool bSelect) {
    TRACE_MESSAGE(Detail, "Wbc.CreateWorkflow.");
    std::vector<WBCRESFILE> written;
    RunAssistant([](HM::IWFManager& manager) { return manager.CreateWorkflow(nullptr, {}, 0); }, &written);
    CString lastCreated;
    for (const WBCRESFILE& file : written) {
        // A new path is reported as created and a known path with another name as changed. A known
        // file with the same name isn't reported. The name is read before the event is sent, after
        // which the pointer may no longer hold.
        if (const WBCRESFILE* const known = FindWorkflow(file.path); !known)
            Fire_ResourceCreated(RES_TYPE_WORKFLOW, CComVariant(lastCreated = file.path));
        else if (known->name != file.name)
            Fire_ResourceChanged(RES_TYPE_WORKFLOW, CComVariant(file.path));
    }
    // With several new files the last one is selected. The event above has given the host its
    // chance to list the file, which the selection needs.
    if (bSelect && !lastCreated.IsEmpty() && IsEnabled(WBC_CMD_START))
        SelectItem({ItemType::WorkflowFile, lastCreated}, IDC_WORKFLOWBOX, asUser);
}

HRESULT CWbc::EditWorkflow(BSTR FileName, LONG Flags, LONG StartPage) {
    TRACE_SCOPE("Wbc.EditWorkflow", "strFileName = %ws, lFlags = %i, lStartPage = %i", FileName, Flags,
                StartPage);
    if (!IsOwnThread())
        return trace.LogReturn(E_ACCESSDENIED);
    if (!FileName || !*FileName) {
        TRACE_MESSAGE(Error, "Wbc.EditWorkflow: FileName parameter is invalid!");
        return trace.LogReturn(E_INVALIDARG);
    }
    const CComPtr<IUnknown> hold(GetUnknown());
    return trace.LogReturn(ModifyWorkflow(FileName, Flags, StartPage));
}

// An empty path shows the built-in workflow.
HRESULT CWbc::ModifyWorkflow(CString path, LONG lMode, LONG lStepIndex) {
    TRACE_SCOPE("Wbc.ModifyWorkflow", "strFileName = %ws, lMode = %i, lStepIndex = %i", path.GetString(),
                lMode, lStepIndex);
    const HRESULT result = RunAssistant(
        [&](HM::IWFManager& manager) { return manager.ModifyWorkflow(path, 0, 0, lMode, lStepIndex); });
    if (FAILED(result))
        TRACE_MESSAGE(Error, "Wbc.ModifyWorkflow: failed! HRESULT = ", result);
    // S_FALSE, a cancelled edit, goes back to the caller without an event. The built-in workflow
    // has no path that could be reported.
    if (result != S_OK || path.IsEmpty())
        return trace.LogReturn(result);
    // A file outside the list is reported as created, so that the host can add it.
    if (FindWorkflow(path))
        Fire_ResourceChanged(RES_TYPE_WORKFLOW, CComVariant(path));
    else
        Fire_ResourceCreated(RES_TYPE_WORKFLOW, CComVariant(path));
    return trace.LogReturn(result);
}

void CWbc::ImportWorkflow(bool bSelect) {
    TRACE_MESSAGE(Detail, "Wbc.ImportWorkflow.");
    HM::IP<HM::_IImportDlg> dialog;
    if (FAILED(CreateOnRoot(m_spEngineRoot.get(), HM::CLSID_QVSteps, dialog)) ||
        FAILED(dialog->Initialize(m_spEngineRoot, TRUE, nullptr, nullptr, OFN_HIDEREADONLY,
                                  LoadBarString(IDS_WBC_IMPORT_TITLE), m_hWnd)))
        return;
    dialog->SetFolder(GetWorkflowFolder());
    dialog->SetFilter(LoadBarString(IDS_WBC_IMPORT_FILTER));
    dialog->SetOption(importTopic);
    // Stays IDCANCEL when RunModal doesn't open the dialog, so a refusal ends like a cancel.
    LONG answer = IDCANCEL;
    RunModal(Refusal::OnlyTrue, [&] { answer = dialog->DoModal(); });
    HM::IP<HM::IDSVar> chosen;
    if (answer == IDCANCEL || FAILED(dialog->GetResult(chosen.Out())))
        return;

    const CString path = GetText(chosen);
    // A file that is listed already isn't reported again but can still be selected below. For
    // another file, an empty workflow name means that it holds no workflow.
    if (!FindWorkflow(path)) {
        if (GetWorkflowName(path).IsEmpty())
            ShowMessage(Refusal::OnlyTrue, LoadBarString(IDS_WBC_NOT_A_WORKFLOW),
                        LoadBarString(IDS_WBC_ERROR), MB_OK);
        else
            Fire_ResourceCreated(RES_TYPE_WORKFLOW, CComVariant(path));
    }
    if (bSelect && IsEnabled(WBC_CMD_START))
        SelectItem({ItemType::WorkflowFile, path}, IDC_WORKFLOWBOX, asUser);
}

// ---- the document's file; every failure is E_ACCESSDENIED ----

HRESULT CWbc::Load(BSTR FileName) {
    TRACE_SCOPE("Wbc.Load", "strFileName = %ws", FileName);
    const CComPtr<IUnknown> hold(GetUnknown());
    // The steps depend on their order: the opening workflow is composed, gets its input and is
    // then run, and the first failure ends the chain. Without a file name no input is set.
    const bool started =
        IsOwnThread() && SUCCEEDED(Compose(STEP_OPEN)) &&
        (!FileName || !*FileName ||
         SUCCEEDED(CallHandler(&IWFHandler::SetInput, CComVariant(), CComVariant(FileName)))) &&
        SUCCEEDED(Run(MODE_REPLACEDOCUMENT));
    return trace.LogReturn(started ? S_OK : E_ACCESSDENIED);
}

HRESULT CWbc::Save(BSTR FileName) {
    TRACE_SCOPE("Wbc.Save", "strFileName = %ws", FileName);
    const CComPtr<IUnknown> hold(GetUnknown());
    if (!IsOwnThread())
        return trace.LogReturn(E_ACCESSDENIED);
    // Taken before the embedding, which calls the host. If the bar is attached to something else
    // meanwhile, the test below keeps the save from running there.
    const auto isReplaced = WatchAttachment();
    if (FAILED(EmbedStoppedWorkflow())) // the pages matter more
        TRACE_MESSAGE(Error, "Wbc.Save: the workflow could not be embedded!");
    const bool started =
        !isReplaced() && SUCCEEDED(Compose(STEP_SAVE)) &&
        (!FileName || !*FileName || SUCCEEDED(CallHandler(&IWFHandler::SetOutput, FileName, nullptr))) &&
        SUCCEEDED(Run());
    return trace.LogReturn(started ? S_OK : E_ACCESSDENIED);
}

// The run that saves takes the place of a workflow that was stopped midway, so the document keeps that one.
HRESULT CWbc::EmbedStoppedWorkflow() {
    // In other states there is nothing to keep, which counts as success.
    if (CHandlerState(m_spWFHandler).state != RUN_STOPPED)
        return S_OK;
    CComPtr<HM::IWFFile> workflow;
    CComBSTR name;
    WCHAR folder[MAX_PATH], file[MAX_PATH];
    // GetTempPathW returns 0 on failure and the needed size when the buffer is too small, so a
    // length of MAX_PATH or more means that the folder wasn't filled in. GetTempFileNameW comes
    // last in the condition: it creates the file, and the earlier failures thus leave nothing to
    // delete.
    const DWORD length = GetTempPathW(MAX_PATH, folder);
    if (FAILED(CallHandler(&IWFHandler::GetWorkflowFile, &workflow)) || FAILED(workflow->GetName(&name)) ||
        length == 0 || length >= MAX_PATH || !GetTempFileNameW(folder, u"XWF", 0, file))
        return E_FAIL;
    HRESULT result = CallHandler(&IWFHandler::WriteWorkflow, CComBSTR(file));
    if (SUCCEEDED(result))
        result =
            CallHost(m_spDocument, &IHDocument::AddEmbedded, HM::EMBEDDED_WORKFLOW, CComBSTR(file), name);
    // Removed after success and failure alike, so the host must have finished with the file when
    // AddEmbedded returns.
    DeleteFileW(file);
    return result;
}
