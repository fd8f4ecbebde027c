// The commands on the tool bars and in the menus, and the tool tips, as the host arranges them.
#include "controls/imageviewer/ImageFrame.h"
#include "controls/imageviewer/Ivc.h"

constexpr LogChannel traceChannel = LogChannel::ImageViewer;

// ---- how it begins ----------------------------------------------------------------------------------------

namespace {

struct CDefaultGroup {
    UINT nID;
    std::vector<LONG> buttons;
};
const CDefaultGroup defaultToolbars[] = {
    {ID_IVC_GRP_MAIN,
     {IVC_CMD_SPB,
      IVC_CMD_SIB,
      IVC_SEPARATOR,
      IVC_CMD_SELECT,
      IVC_CMD_REORDER,
      IVC_SEPARATOR,
      IVC_CMD_ZONE_DRW_PROCESS,
      IVC_CMD_ZONE_DRW_IGNORE,
      IVC_GRP_DRW,
      IVC_GRP_TABLE,
      IVC_SEPARATOR,
      IVC_CMD_PREPROCESS,
      IVC_GRP_ROTATE,
      IVC_CMD_ZOOMIN,
      IVC_CMD_ZOOMOUT,
      IVC_SEPARATOR,
      IVC_CMD_PROCESS_CMDS,
      IVC_CMD_COLLECT_CMDS,
      IVC_SEPARATOR,
      IVC_CMD_TOGGLE_OVERVIEW}},
    {ID_IVC_GRP_DRW,
     {IVC_CMD_ZONE_DRW_TEXT, IVC_CMD_ZONE_DRW_TABLE, IVC_CMD_ZONE_DRW_GRAPHICS, IVC_CMD_ZONE_DRW_FORM,
      IVC_CMD_ZONE_DRW_VERTICALTEXT, IVC_CMD_ZONE_DRW_LEFTVERTICALTEXT, IVC_CMD_ZONE_DRW_RIGHTVERTICALTEXT}},
    {ID_IVC_GRP_ROTATE, {IVC_CMD_ROTATE_LEFT, IVC_CMD_ROTATE_RIGHT, IVC_CMD_ROTATE_DOWN}},
    {ID_IVC_GRP_TABLE,
     {IVC_CMD_TABLE_INS_ROW, IVC_CMD_TABLE_INS_COL, IVC_CMD_TABLE_MOVELINE, IVC_CMD_TABLE_DEL,
      IVC_CMD_TABLE_SET}},
};
const CDefaultGroup defaultMenus[] = {
    {ID_IVC_GRP_MAIN,
     {IVC_GRP_ZOOM, IVC_GRP_ROTATE, IVC_SEPARATOR, IVC_CMD_ZONE_SELECT_ALL, IVC_CMD_ZONE_REMOVE,
      IVC_SEPARATOR, IVC_GRP_CONTENT, IVC_GRP_CHG, IVC_SEPARATOR, IVC_GRP_TABLE_BORDER, IVC_GRP_TABLE_GRID}},
    {ID_IVC_GRP_ZOOM,
     {IVC_CMD_ZOOM_25, IVC_CMD_ZOOM_50, IVC_CMD_ZOOM_75, IVC_CMD_ZOOM_100, IVC_CMD_FIT_HORZ, IVC_CMD_FIT_VERT,
      IVC_CMD_FIT_WINDOW}},
    {ID_IVC_GRP_CONTENT, {IVC_CMD_ZONE_FILTER_APHANUM, IVC_CMD_ZONE_FILTER_NUM}},
    {ID_IVC_GRP_ROTATE, {IVC_CMD_ROTATE_LEFT, IVC_CMD_ROTATE_RIGHT, IVC_CMD_ROTATE_DOWN}},
    {ID_IVC_GRP_CHG,
     {IVC_CMD_ZONE_CHG_PROCESS, IVC_CMD_ZONE_CHG_IGNORE, IVC_SEPARATOR, IVC_CMD_ZONE_CHG_TEXT,
      IVC_CMD_ZONE_CHG_TABLE, IVC_CMD_ZONE_CHG_GRAPHICS, IVC_CMD_ZONE_CHG_FORM, IVC_CMD_ZONE_CHG_VERTICALTEXT,
      IVC_CMD_ZONE_CHG_LEFTVERTICALTEXT, IVC_CMD_ZONE_CHG_RIGHTVERTICALTEXT}},
    {ID_IVC_GRP_TABLE_GRID, {IVC_CMD_TABLE_GRID_NONE, IVC_CMD_TABLE_GRID_SINGLE, IVC_CMD_TABLE_GRID_DOUBLE}},
    {ID_IVC_GRP_TABLE_BORDER,
     {IVC_CMD_TABLE_BORDER_NONE, IVC_CMD_TABLE_BORDER_SINGLE, IVC_CMD_TABLE_BORDER_DOUBLE}},
};

// Groups that aren't listed are empty.
HRESULT MakeArray(CRecordArray<VISBUTTON>& array, UINT nGroupID, std::span<const CDefaultGroup> defaults) {
    const auto group = std::ranges::find(defaults, nGroupID, &CDefaultGroup::nID);
    const std::vector<LONG> buttons = group == defaults.end() ? std::vector<LONG>() : group->buttons;
    const HRESULT result = CreateSafeVector(ULONG(buttons.size()), VT_RECORD, &TYPEID_VISBUTTON, &array);
    if (FAILED(result) || !array)
        return FAILED(result) ? result : E_OUTOFMEMORY;
    std::ranges::transform(buttons, array.begin(), [](LONG button) {
        return VISBUTTON{button, button == IVC_SEPARATOR ? VARIANT_FALSE : VARIANT_TRUE};
    });
    return S_OK;
}

} // namespace

HRESULT CIvc::MakeDefaultArrays() {
    HRESULT result = S_OK;
    for (UINT k = 0; k < IMAGE_GROUP_COUNT && SUCCEEDED(result); ++k) {
        result = MakeArray(m_aToolbars[k], ID_IVC_GRP_FIRST + k, defaultToolbars);
        if (SUCCEEDED(result))
            result = MakeArray(m_aMenus[k], ID_IVC_GRP_FIRST + k, defaultMenus);
    }
    return FAILED(result) ? result : CreateSafeVector(0, VT_RECORD, &TYPEID_VISTOOLTIP, &m_aTooltips);
}

// The last two groups are always as the host sets them.
std::vector<CRecordSlot> CIvc::GetArrays() {
    TRACE_MESSAGE(Detail, "Ivc.GetArrays.");
    constexpr size_t stored = ID_IVC_GRP_TABLE_BORDER - ID_IVC_GRP_FIRST + 1;
    std::vector<CRecordSlot> slots{m_aTooltips.GetSlot()};
    for (CButtonArrays* arrays : {&m_aMenus, &m_aToolbars})
        for (size_t k = 0; k < stored; ++k)
            slots.push_back((*arrays)[k].GetSlot());
    return slots;
}

// ---- tool bars and menus ----------------------------------------------------------------------------------

static int FindGroup(LONG number) { // -1: no group
    const CImageCommand* command = FindImageCommand(number);
    return command ? GetImageGroupIndex(command->nID) : -1;
}

HRESULT CIvc::GetButtons(const CButtonArrays& arrays, LONG group, SAFEARRAY** buttons, const char* scope,
                         const char* what) const {
    if (!buttons) {
        TRACE_MESSAGE(Error, scope, ": ", what, " parameter is invalid!");
        return E_POINTER;
    }
    const int index = FindGroup(group);
    if (index < 0) {
        TRACE_MESSAGE(Error, scope, ": Group parameter is invalid!");
        return E_INVALIDARG;
    }
    const HRESULT result = SafeArrayCopy(arrays[size_t(index)], buttons);
    if (FAILED(result))
        TRACE_MESSAGE(Error, scope, ": function SafeArrayCopy failed! HRESULT = ", result);
    return result;
}

// Whatever the records say is kept, and given back as it is.
HRESULT CIvc::PutButtons(CButtonArrays& arrays, LONG group, SAFEARRAY* buttons, const char* scope,
                         const char* what) {
    if (!HoldsRecords(buttons, TYPEID_VISBUTTON)) {
        TRACE_MESSAGE(Error, scope, ": ", what, " parameter is invalid!");
        return E_INVALIDARG;
    }
    const int index = FindGroup(group);
    if (index < 0) {
        TRACE_MESSAGE(Error, scope, ": Group parameter is invalid!");
        return E_INVALIDARG;
    }
    CRecordArray<VISBUTTON> copy;
    const HRESULT result = SafeArrayCopy(buttons, &copy);
    if (FAILED(result)) {
        TRACE_MESSAGE(Error, scope, ": function SafeArrayCopy failed! HRESULT = ", result);
        return result;
    }
    arrays[size_t(index)].Swap(copy);
    return S_OK;
}

CCommandItems CIvc::TranslateButtons(const CRecordArray<VISBUTTON>& buttons) {
    CCommandItems items;
    for (const VISBUTTON& button : buttons)
        if (const CImageCommand* command = FindImageCommand(button.ButtonID))
            items.push_back({command->nID, button.Enabled == VARIANT_TRUE});
    return items;
}

void CIvc::ApplyToolbars() {
    for (int k = 0; k < IMAGE_GROUP_COUNT; ++k)
        m_pFrame->SetToolGroup(ID_IVC_GRP_FIRST + k, TranslateButtons(m_aToolbars[size_t(k)]));
}
void CIvc::ApplyMenus() {
    for (int k = 0; k < IMAGE_GROUP_COUNT; ++k)
        m_pFrame->SetMenuGroup(ID_IVC_GRP_FIRST + k, TranslateButtons(m_aMenus[size_t(k)]));
}

HRESULT CIvc::get_ToolbarButtons(IVCTOOLBARBUTTON Group, SAFEARRAY** Buttons) {
    TRACE_SCOPE("Ivc.get_ToolbarButtons", "Group = %i, Buttons = 0x%x", Group, Buttons);
    return trace.LogReturn(GetButtons(m_aToolbars, Group, Buttons, "Ivc.get_ToolbarButtons", "Buttons"));
}
HRESULT CIvc::get_MenuItems(IVCTOOLBARBUTTON Group, SAFEARRAY** Items) {
    TRACE_SCOPE("Ivc.get_MenuItems", "Group = %i, Items = 0x%x", Group, Items);
    return trace.LogReturn(GetButtons(m_aMenus, Group, Items, "Ivc.get_MenuItems", "Items"));
}

HRESULT CIvc::put_ToolbarButtons(IVCTOOLBARBUTTON Group, SAFEARRAY* Buttons) {
    TRACE_SCOPE("Ivc.put_ToolbarButtons", "Group = %i, Buttons = %p", Group, Buttons);
    const HRESULT result = PutButtons(m_aToolbars, Group, Buttons, "Ivc.put_ToolbarButtons", "Buttons");
    if (SUCCEEDED(result)) {
        const int index = FindGroup(Group);
        if (m_pFrame)
            m_pFrame->SetToolGroup(ID_IVC_GRP_FIRST + index, TranslateButtons(m_aToolbars[size_t(index)]));
        CFirePropNotifyEvent::FireOnChanged(GetUnknown(), DISPID_IVC_TOOLBARBUTTONS);
    }
    return trace.LogReturn(result);
}
HRESULT CIvc::put_MenuItems(IVCTOOLBARBUTTON Group, SAFEARRAY* Items) {
    TRACE_SCOPE("Ivc.put_MenuItems", "IVCTOOLBARBUTTON = %i, Items = %p", Group, Items);
    const HRESULT result = PutButtons(m_aMenus, Group, Items, "Ivc.put_MenuItems", "Items");
    if (SUCCEEDED(result)) {
        const int index = FindGroup(Group);
        if (m_pFrame)
            m_pFrame->SetMenuGroup(ID_IVC_GRP_FIRST + index, TranslateButtons(m_aMenus[size_t(index)]));
        CFirePropNotifyEvent::FireOnChanged(GetUnknown(), DISPID_IVC_MENUITEMS);
    }
    return trace.LogReturn(result);
}

// ---- tool tips --------------------------------------------------------------------------------------------

// Without the marks that only menus need.
static CString GetDefaultTooltip(UINT nID) {
    CString texts, tip;
    texts.LoadString(nID);
    if (!AfxExtractSubString(tip, texts, 1))
        tip = texts;
    if (const int dots = tip.Find(u"..."); dots >= 0)
        tip = tip.Left(dots);
    tip.Remove(u'&');
    return tip;
}

// Nothing of its own: no text, the usual one, or the usual one with the marks of menus.
static bool IsDefaultTooltip(const VISTOOLTIP& tip) {
    const CString text(tip.ToolTip);
    const CImageCommand* command = FindImageCommand(tip.ButtonID);
    if (text.IsEmpty() || !command)
        return text.IsEmpty();
    CString texts;
    texts.LoadString(command->nID);
    const int end = texts.Find(u'\n');
    return text == GetDefaultTooltip(command->nID) || (end >= 0 && text == texts.Mid(end + 1));
}

// One for every command.
HRESULT CIvc::get_Tooltips(SAFEARRAY** Tooltips) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_SCOPE("Ivc.get_Tooltips", "Tooltips = 0x%x", Tooltips);
    if (!Tooltips) {
        TRACE_MESSAGE(Error, "Ivc.get_Tooltips: invalid parameter!");
        return trace.LogReturn(E_POINTER);
    }
    const auto commands = GetImageCommands();
    CRecordArray<VISTOOLTIP> tips;
    const HRESULT result = CreateSafeVector(ULONG(commands.size()), VT_RECORD, &TYPEID_VISTOOLTIP, &tips);
    if (FAILED(result)) {
        TRACE_MESSAGE(Error, "Ivc.get_Tooltips: function CreateSafeVector failed! HRESULT = ", result);
        return trace.LogReturn(result);
    }
    for (size_t i = 0; i < tips.GetCount(); ++i) {
        const CImageCommand& command = commands[i];
        const auto* own = std::find_if(m_aTooltips.begin(), m_aTooltips.end(), [&](const VISTOOLTIP& tip) {
            return tip.ButtonID == command.nButton;
        });
        const CString text =
            own != m_aTooltips.end() && own->ToolTip ? CString(own->ToolTip) : GetDefaultTooltip(command.nID);
        tips[i] = {command.nButton, text.AllocSysString()};
    }
    *Tooltips = tips.Detach();
    return trace.LogReturn(S_OK);
}

HRESULT CIvc::put_Tooltips(SAFEARRAY* Tooltips) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_SCOPE("Ivc.put_Tooltips", "Tooltips = %p", Tooltips);
    if (!HoldsRecords(Tooltips, TYPEID_VISTOOLTIP)) {
        TRACE_MESSAGE(Error, "Ivc.put_Tooltips: Tooltips parameter is invalid!");
        return trace.LogReturn(E_INVALIDARG);
    }
    CRecordArray<VISTOOLTIP> copy, kept;
    HRESULT result = SafeArrayCopy(Tooltips, &copy);
    if (FAILED(result)) {
        TRACE_MESSAGE(Error, "Ivc.put_Tooltips: function SafeArrayCopy failed! HRESULT = ", result);
        return trace.LogReturn(result);
    }
    const auto usual = std::stable_partition(copy.begin(), copy.end(),
                                             [](const VISTOOLTIP& tip) { return !IsDefaultTooltip(tip); });
    result = CreateSafeVector(ULONG(usual - copy.begin()), VT_RECORD, &TYPEID_VISTOOLTIP, &kept);
    if (FAILED(result)) {
        TRACE_MESSAGE(Error, "Ivc.put_Tooltips: function CreateSafeVector failed! HRESULT = ", result);
        return trace.LogReturn(result);
    }
    std::swap_ranges(kept.begin(), kept.end(), copy.begin()); // with the texts
    m_aTooltips.Swap(kept);
    ApplyTooltips();
    CFirePropNotifyEvent::FireOnChanged(GetUnknown(), DISPID_IVC_TOOLTIPS);
    return trace.LogReturn(S_OK);
}

void CIvc::ApplyTooltips() {
    if (!m_pFrame)
        return;
    TRACE_MESSAGE(Detail, "Ivc.ApplyTooltips.");
    CCommandTips tips;
    for (const VISTOOLTIP& tip : m_aTooltips)
        if (const CImageCommand* command = FindImageCommand(tip.ButtonID))
            tips.push_back({command->nID, tip.ToolTip});
    m_pFrame->SetTooltips(tips);
}
