// The tool bar, context menu and tool tips that the host arranges. The control's arrays are the truth; the
// frame only gets to see them.
#include "editor/control/Tec.h"
#include "editor/shell/EditorFrame.h"
#include "editor/view/CommandIds.h"

// Keeps what the host has arranged in m_custom and copies it to the frame from there. A put is
// stored first, then shown to the frame, and last announced as a changed property; if storing
// fails, neither of the other steps happens. Puts made while there is no frame are only stored,
// and ApplyCustomCommands hands everything over in one go once a frame exists.
constexpr LogChannel traceChannel = LogChannel::Editor;

// ---- to the frame ----

void CTec::ApplyCustomCommands() {
    // Needs a frame, unlike the two methods it calls. Refreshing is off while the tool bar's
    // groups are set one after another, and must be turned on again afterwards.
    m_pFrame->EnableCustomToolbarRefreshing(FALSE);
    // Group ids form one unbroken range with both ends included, so a new group has to get an id
    // inside it to be reached here.
    for (UINT nGroupID = ID_TEC_GRP_FIRST; nGroupID <= ID_TEC_GRP_LAST; ++nGroupID)
        ApplyGroup(CCustomCommands::TOOLBAR, nGroupID);
    m_pFrame->EnableCustomToolbarRefreshing(TRUE);
    for (UINT nGroupID = ID_TEC_GRP_FIRST; nGroupID <= ID_TEC_GRP_LAST; ++nGroupID)
        ApplyGroup(CCustomCommands::MENU, nGroupID);
    ApplyTooltips();
}

// Takes the editor's id of the group, not the host's number; PutGroup converts before it calls.
void CTec::ApplyGroup(CCustomCommands::Place place, UINT nGroupID) {
    if (!m_pFrame)
        return;
    // Read back from the store, so the frame gets what was accepted there, not the host's raw
    // array.
    const CCommandItems items = m_custom.GetItems(place, nGroupID);
    if (place == CCustomCommands::TOOLBAR)
        m_pFrame->SetToolGroup(int(nGroupID), items);
    else
        m_pFrame->SetMenuGroup(int(nGroupID), items);
}

void CTec::ApplyTooltips() {
    if (!m_pFrame)
        return;
    TRACE_MESSAGE(Detail, "Tec.ApplyTooltips.");
    m_pFrame->SetTooltips(m_custom.GetTips());
}

// ---- from the host ----

HRESULT CTec::PutGroup(CCustomCommands::Place place, TECCOMMAND group, SAFEARRAY* pItems, const char* scope) {
    const CEditorCall call(*this);
    if (const HRESULT result = m_custom.PutGroup(place, group, pItems, scope); FAILED(result))
        return result;
    ApplyGroup(place, TecCommandToId(group));
    PostUpdateCmdUI();
    // Comes last, so that a listener who reads the property in answer finds the new items stored
    // and already given to the frame.
    CFirePropNotifyEvent::FireOnChanged(GetUnknown(), place == CCustomCommands::TOOLBAR
                                                          ? DISPID_TEC_CUSTOMTOOLBARBUTTONS
                                                          : DISPID_TEC_CUSTOMMENUITEMS);
    return S_OK;
}

HRESULT CTec::get_CustomToolbarButtons(TECCOMMAND Group, SAFEARRAY** Buttons) {
    TRACE_SCOPE("Tec.get_CustomToolbarButtons", "Group = %i, Buttons = 0x%x", Group, Buttons);
    return trace.LogReturn(m_custom.GetGroup(CCustomCommands::TOOLBAR, Group, Buttons, trace.m_szName));
}

HRESULT CTec::put_CustomToolbarButtons(TECCOMMAND Group, SAFEARRAY* Buttons) {
    TRACE_SCOPE("Tec.put_CustomToolbarButtons", "Group = %i, Buttons = %p", Group, Buttons);
    const UINT nGroupID = TecCommandToId(Group);
    // Both the type of the array's records and the group are checked before anything is stored, so
    // a refused call leaves the earlier buttons in place.
    if (!HoldsRecords(Buttons, TYPEID_VISBUTTON) || nGroupID < ID_TEC_GRP_FIRST ||
        nGroupID > ID_TEC_GRP_LAST) {
        TRACE_MESSAGE(Error, "Tec.put_CustomToolbarButtons: invalid parameter!");
        return trace.LogReturn(E_INVALIDARG);
    }
    return trace.LogReturn(PutGroup(CCustomCommands::TOOLBAR, Group, Buttons, trace.m_szName));
}

HRESULT CTec::get_CustomMenuItems(TECCOMMAND Group, SAFEARRAY** Items) {
    TRACE_SCOPE("Tec.get_CustomMenuItems", "Group = %i, Items = 0x%x", Group, Items);
    return trace.LogReturn(m_custom.GetGroup(CCustomCommands::MENU, Group, Items, trace.m_szName));
}

HRESULT CTec::put_CustomMenuItems(TECCOMMAND Group, SAFEARRAY* Items) {
    TRACE_SCOPE("Tec.put_CustomMenuItems", "Group = %i, Items = %p", Group, Items);
    return trace.LogReturn(PutGroup(CCustomCommands::MENU, Group, Items, trace.m_szName));
}

HRESULT CTec::get_CustomTooltips(SAFEARRAY** Tooltips) {
    TRACE_SCOPE("Tec.get_CustomTooltips", "Tooltips = 0x%x", Tooltips);
    return trace.LogReturn(m_custom.GetTooltips(Tooltips, trace.m_szName));
}

HRESULT CTec::put_CustomTooltips(SAFEARRAY* Tooltips) {
    TRACE_SCOPE("Tec.put_CustomTooltips", "Tooltips = %p", Tooltips);
    const CEditorCall call(*this);
    if (const HRESULT result = m_custom.PutTooltips(Tooltips, trace.m_szName); FAILED(result))
        return trace.LogReturn(result);
    // Tips are not divided into groups, so any change sends the whole set again.
    ApplyTooltips();
    CFirePropNotifyEvent::FireOnChanged(GetUnknown(), DISPID_TEC_CUSTOMTOOLTIPS);
    return trace.LogReturn(S_OK);
}
