// The list of item descriptions, and the entries of the four boxes.
#include "controls/workflow/bar/Wbc.h"

#include "controls/workflow/bar/FrameworkObjects.h"
#include "frame/control/LumericModule.h"
#include "toolkit/store/EmbeddedKinds.h"

#include <algorithm>

constexpr LogChannel traceChannel = LogChannel::WorkflowBar;

namespace {

// The index of the link's picture in the list, or -1.
int AddPicture(SKIN::CAlphaImageList& images, HM::ILinkStep& step,
               decltype(&HM::ILinkStep::GetLargeBitmaps) getBitmaps) {
    HBITMAP hColor = nullptr, hAlpha = nullptr;
    (step.*getBitmaps)(&hColor, &hAlpha);
    const int index = images.Add(hColor, hAlpha);
    DeleteObject(hColor);
    DeleteObject(hAlpha);
    return index;
}

} // namespace

// ---- looking up ----

const WBCITEMDESC& CWbc::GetDescAt(int position) const {
    return m_lstDesc[size_t(position) < m_lstDesc.size() ? size_t(position) : 0];
}

int CWbc::GetTemplate(ItemType type) const {
    const std::span templates(m_lstDesc.data(), templateCount);
    const auto found = std::ranges::find(templates, type, &WBCITEMDESC::type);
    return found == templates.end() ? 0 : int(found - templates.begin());
}

// Case only decides between keys that differ in nothing else, as two files' names may.
int CWbc::GetDesc(ItemType type, LPCWSTR key) const {
    int similar = 0;
    for (int position = templateCount; position < int(m_lstDesc.size()); ++position) {
        const WBCITEMDESC& item = GetDescAt(position);
        if (item.type == type && item.key.Compare(key) == 0)
            return position;
        if (item.type == type && item.key.CompareNoCase(key) == 0 && !similar)
            similar = position;
    }
    return similar;
}

// Two files may differ in the case of their names alone.
int CWbc::GetExactDesc(ItemType type, const CString& key) const {
    const int position = GetDesc(type, key);
    return GetDescAt(position).key == key ? position : 0;
}

const WBCITEMDESC& CWbc::GetDesc(const CBarButton& button) const {
    TRACE_MESSAGE(Detail, "Wbc.GetDesc: <iRet = ", button.GetItem(), ">");
    return GetDescAt(button.GetItem());
}

int CWbc::GetStockItem(LONG command) {
    const WBCSTOCKITEM* const stock = FindStockItem(command);
    if (!stock)
        return 0;
    LONG entryCommand = stock->command;
    for (const int position : GetBox(stock->box).GetPositions())
        if (GetDescAt(position).type == stock->type && entryCommand++ == command)
            return position;
    return 0;
}

CWbc::Choice CWbc::GetShown(UINT buttonId) {
    const WBCITEMDESC& item = GetDesc(GetButton(buttonId));
    return {item.type, item.key};
}

CString CWbc::GetString(ItemText which, int position) const {
    TRACE_MESSAGE(Detail, "Wbc.GetString.");
    const auto properties = GetProperties(GetViewRoot());
    LONG language = 0;
    const bool known = properties && properties->GetLong(HM::PROP_UILANGUAGE, &language) == S_OK;
    return GetDescAt(position).GetText(which, known ? std::optional(language) : std::nullopt);
}

// ---- adding and removing ----

int CWbc::AddDesc(ItemType type) {
    const int position = int(m_lstDesc.size());
    TRACE_MESSAGE(Detail, "Wbc.AddDesc: <type = ", type, "> <iSize = ", position, ">");
    m_lstDesc.push_back(WBCITEMDESC(GetDescAt(GetTemplate(type))));
    return position;
}

// The scan entries come and go with the scanner; their descriptions are used again.
void CWbc::AddStockItem(ItemType type, UINT boxId, int row) {
    TRACE_MESSAGE(Detail, "Wbc.AddStockItem.");
    const int known = GetDesc(type);
    const int position = known ? known : AddDesc(type);
    GetBox(boxId).Insert(position, GetDescAt(position).boxImage, row);
}

void CWbc::AddItem(UINT boxId, ItemType type, const std::function<void(WBCITEMDESC&)>& describe) {
    TRACE_MESSAGE(Detail, "Wbc.AddItem.");
    const int position = AddDesc(type);
    describe(m_lstDesc.back());
    GetBox(boxId).Insert(position, m_lstDesc.back().boxImage);
}

void CWbc::AddFile(ItemType type, UINT boxId, const WBCRESFILE& file) {
    AddItem(boxId, type, [&](WBCITEMDESC& item) {
        item.key = file.path;
        item.label.text = file.name;
    });
}

void CWbc::AddLinks(ItemType type, UINT boxId, const std::vector<WBCLINK>& links) {
    for (const WBCLINK& link : links)
        AddItem(boxId, type, [&](WBCITEMDESC& item) {
            item.key = GuidText(link.id);
            item.step = link.step.get();
            item.barImage = AddPicture(m_alBarWork, *item.step, &HM::ILinkStep::GetLargeBitmaps);
            item.boxImage =
                AddPicture(GetBox(boxId).GetImages(), *item.step, &HM::ILinkStep::GetSmallBitmaps);
        });
}

void CWbc::AddScanItems(IScanSource* pScanner, int row) {
    LONG colorModes = 0;
    if (pScanner)
        pScanner->GetCapabilities(&colorModes);
    const int first = row;
    for (const ScanKind& kind : GetScanKinds())
        if (colorModes & kind.colorMode)
            AddStockItem(kind.type, IDC_SOURCEBOX, row++);
    if (row == first) // no scanner, or one whose modes (halftones, 16 greys) have no entry of their own
        AddStockItem(ItemType::Scan, IDC_SOURCEBOX, row);
}

void CWbc::AddEmbeddedTemplate(const CString& name) {
    AddItem(IDC_PROCESSBOX, ItemType::EmbeddedTemplate,
            [&](WBCITEMDESC& item) { item.key = item.name = name; });
}

void CWbc::AddEmbeddedTemplates() {
    const CComPtr<IHDocument> document = m_spDocument;
    LONG count = 0;
    if (document)
        document->GetEmbeddedCount(HM::EMBEDDED_ZONETEMPLATE, &count);
    for (LONG i = 0; i < count; ++i)
        if (CComBSTR name;
            SUCCEEDED(document->GetEmbeddedName(HM::EMBEDDED_ZONETEMPLATE, i, &name)) && name.Length())
            AddEmbeddedTemplate(name.m_str);
}

// The description keeps its place, since positions must hold until the next refill.
void CWbc::RemoveItem(UINT boxId, int position) {
    GetBox(boxId).Remove(position);
    m_lstDesc[size_t(position)].type = ItemType::None;
}

// ---- filling ----

void CWbc::FillCombos() {
    TRACE_MESSAGE(Detail, "Wbc.FillCombos.");
    for (UINT id = IDC_WORKFLOWBOX; id <= IDC_TARGETBOX; ++id)
        GetBox(id).Reset();
    m_alBarWork = m_alBar;
    m_lstDesc.resize(templateCount);
    FillWorkflowCombo();
    FillSourceCombo();
    FillProcessCombo();
    FillTargetCombo();
}

void CWbc::FillWorkflowCombo() {
    AddStockItem(GetBuiltInWorkflow(), IDC_WORKFLOWBOX);
    if (m_eMode == WBC_MODE_123) {
        AddStockItem(ItemType::CreateWorkflow, IDC_WORKFLOWBOX);
        AddStockItem(ItemType::ImportWorkflow, IDC_WORKFLOWBOX);
        if (m_spView)
            for (const WBCRESFILE& file : m_lstWorkflows)
                AddFile(ItemType::WorkflowFile, IDC_WORKFLOWBOX, file);
    }
    SelectItem({GetBuiltInWorkflow()}, IDC_WORKFLOWBOX, !asUser);
}

void CWbc::FillSourceCombo() {
    AddStockItem(ItemType::LoadFiles, IDC_SOURCEBOX);
    AddStockItem(ItemType::Camera, IDC_SOURCEBOX);
    AddScanItems(InitScanner(), firstScanRow);
    if (m_eMode == WBC_MODE_123)
        AddLinks(ItemType::InputLink, IDC_SOURCEBOX, m_lstInputLinks);
    SelectItem({ItemType::LoadFiles}, IDC_SOURCEBOX, !asUser);
}

void CWbc::FillProcessCombo() {
    for (int type = int(ItemType::Automatic); type <= int(ItemType::Custom); ++type)
        AddStockItem(ItemType(type), IDC_PROCESSBOX);
    AddEmbeddedTemplates();
    for (const WBCRESFILE& file : m_lstTemplates)
        AddFile(ItemType::TemplateFile, IDC_PROCESSBOX, file);
    SelectItem({ItemType::Automatic}, IDC_PROCESSBOX, !asUser);
}

void CWbc::FillTargetCombo() {
    const ItemType fixed = m_eMode == WBC_MODE_123 ? ItemType::Save : ItemType::Convert;
    AddStockItem(fixed, IDC_TARGETBOX);
    if (m_eMode == WBC_MODE_123)
        AddLinks(ItemType::OutputLink, IDC_TARGETBOX, m_lstOutputLinks);
    SelectItem({fixed}, IDC_TARGETBOX, !asUser);
}
