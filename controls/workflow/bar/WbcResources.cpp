// The host owns workflow files, templates and dictionaries. The bar asks for their paths, keeps those that
// its boxes list, and is told of changes.
#include "controls/workflow/bar/Wbc.h"

#include "controls/workflow/bar/FrameworkObjects.h"
#include "platform/com/Arrays.h"

#include <algorithm>

constexpr LogChannel traceChannel = LogChannel::WorkflowBar;

namespace {

// The kinds that have entries in a box.
struct ListedKind {
    RESOURCE_TYPE resource;
    ItemType type;
    UINT box;
};
// Kinds without a row, such as user dictionaries, are ignored by AddResource and ResourceDeleted.
// Template files and embedded templates share a box but differ in item type, which keeps their
// lookups apart.
constexpr ListedKind listedKinds[] = {
    {RES_TYPE_WORKFLOW, ItemType::WorkflowFile, IDC_WORKFLOWBOX},
    {RES_TYPE_ZONETEMPLATE, ItemType::TemplateFile, IDC_PROCESSBOX},
    {RES_TYPE_EMBEDDEDZONETEMPLATE, ItemType::EmbeddedTemplate, IDC_PROCESSBOX},
};

const ListedKind* FindListedKind(RESOURCE_TYPE resource) {
    const auto found = std::ranges::find(listedKinds, resource, &ListedKind::resource);
    return found == std::end(listedKinds) ? nullptr : found;
}

// The kinds that steps in the assistant ask for; those with a folder can also be written there.
constexpr struct {
    RESOURCE_TYPE resource;
    // The first names the object in the event that identifies the kind, the second the list within
    // that object that receives the files.
    const char *parameters, *list;
    // Null in kinds without a folder. OnResourceNeeded, OnResourceAdded and OnUpdateDir test
    // folder before they use the other two.
    const char *folder = nullptr, *folderSetting = nullptr, *writtenFile = nullptr;
} stepKinds[] = {
    {RES_TYPE_PREPROCESSTEMPLATE, HM::EPN_PREPROCESS_PARAMS, HM::SP_PREPROCESSTEMPLATES,
     HM::SP_PREPROCESSFOLDER, BarSettings::preprocessTemplateFolder, HM::SP_PREPROCESSTEMPLATE},
    {RES_TYPE_ZONETEMPLATE, HM::EPN_ZONETEMP_PARAMS, HM::AP_ZONETEMPLATES, HM::AP_ZONETEMPLATEFOLDER,
     BarSettings::zoneTemplateFolder, HM::AP_ZONETEMPLATE},
    {RES_TYPE_USERDICTIONARY, HM::EPN_RCI_PARAMS, HM::SP_USERDICTIONARIES},
    {RES_TYPE_TRAININGDATA, HM::EPN_PRO_PARAMS, HM::SP_TRAININGFILES},
};

// Those of a string or an array of strings that aren't empty.
std::vector<CString> GetNames(const VARIANT& resource) {
    std::vector<CString> names;
    if (resource.vt == VT_BSTR)
        names.emplace_back(resource.bstrVal);
    // SafeArrayGetElement reads one index for each dimension, so an array of more dimensions would
    // read past the single index used here.
    if (resource.vt == (VT_ARRAY | VT_BSTR) && resource.parray && SafeArrayGetDim(resource.parray) == 1) {
        LONG index = 0;
        // An array may begin at an index other than 0.
        SafeArrayGetLBound(resource.parray, 1, &index);
        for (CComBSTR name; SUCCEEDED(SafeArrayGetElement(resource.parray, &index, &name)); ++index)
            names.emplace_back(name.m_str);
    }
    std::erase_if(names, std::mem_fn(&CString::IsEmpty));
    return names;
}

std::vector<WBCLINK> ReadLinks(HM::IHollowmere* pRoot, LONG direction) {
    HM::IP<HM::ILinkRegistry> registry;
    HM::IP<HM::IDSC_Vector> found;
    if (SUCCEEDED(CreateOnRoot(pRoot, HM::CLSID_Links, registry)))
        registry->GetLinks(HM::LINKCATEGORY_WORKFLOW, direction, found.Out());
    std::vector<WBCLINK> links;
    for (const auto& value : GetValues(found)) {
        WBCLINK link{};
        // A link joins the list only with both its id and the step created from that id, so
        // readers of the list find the two filled in.
        const auto entry = ObjectOf<HM::ILink>(value);
        if (entry && SUCCEEDED(entry->GetId(&link.id)) &&
            SUCCEEDED(CreateOnRoot(pRoot, HM::CLSID_Links, link.step, link.id)))
            links.push_back(link);
    }
    return links;
}

} // namespace

// ---- caches ----

std::vector<CString> CWbc::AskForResources(RESOURCE_TYPE type) {
    CComVariant answer;
    Fire_GetResources(type, answer);
    // Only an array counts as an answer here. A single string is dropped, although the host's
    // notifications accept one through GetNames.
    return answer.vt == VT_BSTR ? std::vector<CString>() : GetNames(answer);
}

std::vector<WBCRESFILE>& CWbc::GetCache(RESOURCE_TYPE type) {
    // Every kind but workflows lands in the template cache. Callers must therefore keep embedded
    // templates away, as AddResource and ResourceDeleted do, because those have no cache.
    return type == RES_TYPE_WORKFLOW ? m_lstWorkflows : m_lstTemplates;
}

// The file's element in the cache, which it joins unless its name can't be read.
std::optional<WBCRESFILE> CWbc::CacheFile(RESOURCE_TYPE type, const CString& path) {
    std::vector<WBCRESFILE>& cache = GetCache(type);
    if (const auto known = std::ranges::find(cache, path, &WBCRESFILE::path); known != cache.end())
        return *known;
    // A workflow's name is read from within its file, so a file that won't open is left out. A
    // template's name comes from its path alone.
    const CString name = type == RES_TYPE_WORKFLOW ? GetWorkflowName(path) : GetTemplateName(path);
    return name.IsEmpty() ? std::nullopt : std::optional(cache.emplace_back(WBCRESFILE{path, name}));
}

void CWbc::EnsureResourceCache() {
    TRACE_MESSAGE(Detail, "Wbc.EnsureResourceCache.");
    // Fills only empty caches, so a list that the host has answered isn't asked for again until
    // ResourceInvalidated clears it. An empty answer leads to a new question on the next call.
    // Workflows wait for the engine root, which GetWorkflowName needs to open the files.
    for (const RESOURCE_TYPE type : {RES_TYPE_WORKFLOW, RES_TYPE_ZONETEMPLATE})
        if (GetCache(type).empty() && (type != RES_TYPE_WORKFLOW || m_spEngineRoot))
            for (const CString& path : AskForResources(type))
                CacheFile(type, path);
}

void CWbc::EnsureLinkCache() {
    TRACE_MESSAGE(Detail, "Wbc.EnsureLinkCache.");
    // Both lists are replaced on each call, unlike the file caches, which are kept.
    m_lstInputLinks = ReadLinks(m_spEngineRoot.get(), HM::LINK_IN);
    m_lstOutputLinks = ReadLinks(m_spEngineRoot.get(), HM::LINK_OUT);
}

CString CWbc::GetWorkflowName(const CString& path) const {
    TRACE_MESSAGE(Detail, "Wbc.GetWorkflowName.");
    HM::IP<HM::IWFManager> manager;
    HM::IP<HM::IHMParams> parameters;
    HM::IP<HM::IWFFile> file;
    // An empty result stands for a file that can't be opened; CacheFile and ChangeWorkflow both
    // test for it.
    if (FAILED(CreateOnRoot(m_spEngineRoot.get(), HM::CLSID_WorkflowMgr, manager)) ||
        FAILED(manager->Open(path, 0, parameters.Out(), file.Out())))
        return {};
    const WCHAR* text = nullptr;
    parameters->GetString(HM::WFP_NAME, &text);
    // Copied before the file is closed, so the result doesn't depend on the pointer from
    // GetString.
    const CString name = text;
    file->Close();
    return name;
}

CString CWbc::GetTemplateName(const CString& path) {
    TRACE_MESSAGE(Detail, "Wbc.GetTemplateName.");
    return ground::splitPath(path.view()).name;
}

// ---- steps in the assistant ----

void CWbc::OnResourceNeeded(const CFrameworkEvent& event) {
    TRACE_MESSAGE(Detail, "Wbc.OnResourceNeeded.");
    for (const auto& kind : stepKinds) {
        // The first kind whose parameters are in the event is the one served; later rows aren't
        // looked at.
        const auto parameters = EventObject<HM::IHMParams>(event, kind.parameters);
        if (!parameters)
            continue;
        HM::IP<HM::IDSC_Vector> files;
        parameters->GetList(kind.list, files.Out());
        // A step that already has files keeps them, and its folder isn't touched either.
        if (!GetValues(files).empty())
            return;
        const std::vector<CString> paths = AskForResources(kind.resource);
        if (!paths.empty() && SUCCEEDED(MakeTextVector(m_spEngineRoot.get(), paths, files)))
            parameters->PutObject(kind.list, files.get());
        // The folder is passed on even when the host named no files, so that the step still knows
        // where to write.
        if (const auto folder =
                kind.folder ? BarSettings::ReadText(BarSettings::defaults, kind.folderSetting) : std::nullopt)
            parameters->PutString(kind.folder, *folder);
        return;
    }
}

void CWbc::OnResourceAdded(const CFrameworkEvent& event) {
    TRACE_MESSAGE(Detail, "Wbc.OnResourceAdded.");
    // Reports the first written file found in the event and then stops. The test of folder keeps
    // kinds without a writtenFile from being looked up with a null name.
    for (const auto& kind : stepKinds)
        if (const CString path = kind.folder ? GetText(EventValue(event, kind.writtenFile)) : CString();
            !path.IsEmpty())
            return Fire_ResourceCreated(kind.resource, CComVariant(path));
}

void CWbc::OnUpdateDir(const CFrameworkEvent& event) {
    // Stores the folder under the setting that OnResourceNeeded reads, so the next step of that
    // kind is given the folder used last.
    for (const auto& kind : stepKinds)
        if (const CString folder = kind.folder ? GetText(EventValue(event, kind.folder)) : CString();
            !folder.IsEmpty())
            return BarSettings::WriteText(BarSettings::defaults, kind.folderSetting, folder);
}

// ---- the host's notifications ----

HRESULT CWbc::TakeNotification(const std::function<void()>& react) {
    // The boxes and caches have no lock, so a call from another thread is turned away before it
    // touches them.
    if (!IsOwnThread())
        return E_ACCESSDENIED;
    // The reference keeps the control alive while react runs, since react may fire events in which
    // the host releases the bar. Without a window the notification is dropped and still succeeds.
    if (const CComPtr<IUnknown> hold(GetUnknown()); m_hWnd)
        react();
    return S_OK;
}

HRESULT CWbc::ResourceAdded(RESOURCE_TYPE Type, VARIANT Resource) {
    TRACE_SCOPE("Wbc.ResourceAdded", "eType = %i, vResource = %i", LONG(Type), Resource.vt);
    return trace.LogReturn(TakeNotification([&] {
        for (const CString& name : GetNames(Resource))
            AddResource(Type, name);
    }));
}

void CWbc::AddResource(RESOURCE_TYPE type, const CString& name) {
    const ListedKind* const kind = FindListedKind(type);
    if (!kind)
        return;
    const bool embedded = kind->type == ItemType::EmbeddedTemplate;
    // Files are cached in either mode, before the mode is tested, so they are known when the boxes
    // are filled later.
    const std::optional<WBCRESFILE> file = embedded ? std::nullopt : CacheFile(type, name);
    if (m_eMode != WBC_MODE_123 || (!embedded && !file))
        return;
    // GetExactDesc gives 0 for an item that isn't listed. A workflow that is listed already is
    // treated as changed. That can't go round in circles, because ChangeWorkflow comes back here
    // only for a path outside the cache, and CacheFile has just put this one in.
    if (!GetExactDesc(kind->type, name))
        embedded ? AddEmbeddedTemplate(name) : AddFile(kind->type, kind->box, *file);
    else if (type == RES_TYPE_WORKFLOW)
        ChangeWorkflow(name);
}

HRESULT CWbc::ResourceChanged(RESOURCE_TYPE Type, VARIANT Resource) {
    TRACE_SCOPE("Wbc.ResourceChanged", "eType = %i, vResource = %i", LONG(Type), Resource.vt);
    return trace.LogReturn(TakeNotification([&] {
        // A changed scanner needs no names, so Resource is ignored. Changed templates need
        // nothing, as their labels come from the path.
        if (Type == RES_TYPE_SCANNER)
            ChangeScanner();
        else if (Type == RES_TYPE_WORKFLOW)
            for (const CString& path : GetNames(Resource))
                ChangeWorkflow(path);
    }));
}

void CWbc::ChangeWorkflow(const CString& path) {
    const auto cached = std::ranges::find(m_lstWorkflows, path, &WBCRESFILE::path);
    if (cached == m_lstWorkflows.end())
        return AddResource(RES_TYPE_WORKFLOW, path);
    const CString name = GetWorkflowName(path);
    if (!name.IsEmpty())
        cached->name = name;
    const int position = GetExactDesc(ItemType::WorkflowFile, path);
    if (!position)
        return;
    m_lstDesc[size_t(position)].label.text = name;
    m_boxWorkflow.GetCombo().Invalidate();
    // Only the chosen entry has more to update, and only while a start is possible; for others the
    // new label is enough.
    if (position != m_boxWorkflow.GetSelected() || !IsEnabled(WBC_CMD_START))
        return;
    // A run that was stopped goes on with the changed file; choosing it would make the next one begin anew.
    const CHandlerState handler(m_spWFHandler);
    if (handler.state != RUN_STOPPED || !handler.HoldsFile(path))
        SelectPosition(position, IDC_WORKFLOWBOX, asUser);
    else if (ShowUnloadedFile(path))
        ShowView();
}

void CWbc::ChangeScanner() {
    CItemBox& box = GetBox(IDC_SOURCEBOX);
    for (const int position : box.GetPositions())
        if (IsScan(GetDescAt(position).type))
            box.Remove(position);
    const CComPtr<IScanSource> scanner = InitScanner();
    // The new entries go in at the row where scan entries begin, so the box keeps its order.
    AddScanItems(scanner, firstScanRow);
    // If another source is shown, the user's choice doesn't depend on the scanner and stays as it
    // is.
    if (!IsScan(GetShown(IDC_SOURCEBUTTON).type))
        return;
    LONG colorMode = 0;
    if (scanner)
        scanner->GetColorMode(&colorMode);
    const auto kind = std::ranges::find(GetScanKinds(), colorMode, &ScanKind::colorMode);
    // Prefers the entry for the scanner's own color mode, and falls back to the first scan entry
    // when the mode is unknown or not listed. Neither counts as a choice by the user.
    if (kind == GetScanKinds().end() || !SelectItem({kind->type}, IDC_SOURCEBOX, !asUser))
        SelectPosition(box.GetPositions().at(firstScanRow), IDC_SOURCEBOX, !asUser);
    // Saves what is shown in the end, since the entry saved before may have gone with the old
    // scanner.
    BarSettings::SetSetting(GetSettingsId(), BarSettings::sourceChoice, GetShown(IDC_SOURCEBUTTON));
}

// The entry that is chosen stays in its box.
HRESULT CWbc::ResourceDeleted(RESOURCE_TYPE Type, VARIANT Resource) {
    TRACE_SCOPE("Wbc.ResourceDeleted", "eType = %i, vResource = %i", LONG(Type), Resource.vt);
    return trace.LogReturn(TakeNotification([&] {
        const ListedKind* const kind = FindListedKind(Type);
        if (!kind)
            return;
        for (const CString& name : GetNames(Resource)) {
            // Embedded templates count as known because they aren't cached. For files, erase_if
            // returns how many elements it removed, so a path that wasn't cached gives 0 and its
            // box isn't searched.
            const bool known =
                kind->type == ItemType::EmbeddedTemplate ||
                std::erase_if(GetCache(Type), [&](const WBCRESFILE& file) { return file.path == name; });
            const int position = known && m_spDocument ? GetExactDesc(kind->type, name) : 0;
            if (position && position != GetBox(kind->box).GetSelected())
                RemoveItem(kind->box, position);
        }
    }));
}

HRESULT CWbc::ResourceInvalidated(RESOURCE_TYPE Type) {
    TRACE_SCOPE("Wbc.ResourceInvalidated", "eType = %i", LONG(Type));
    return trace.LogReturn(TakeNotification([&] {
        if (Type != RES_TYPE_WORKFLOW && Type != RES_TYPE_ZONETEMPLATE)
            return;
        // The cache must be emptied first, as EnsureResourceCache skips one that has elements.
        // Attaching the same document again comes last, when the new files are in place.
        GetCache(Type).clear();
        EnsureResourceCache();
        Attach(m_spDocument);
    }));
}
