// The commands on the tool bars and in the menus, and the tool tips, as the host arranges them.
#include "controls/imageviewer/ImageFrame.h"
#include "controls/imageviewer/Ivc.h"

// Keeps the host's arrangement of commands and tips in m_custom and copies it to the frame. A put
// method stores first, then updates the frame if there is one, then notifies listeners. What is
// set without a window therefore waits in m_custom until the Apply methods hand over the whole
// arrangement. The get methods read m_custom alone. The defaults are two tables of groups, one for
// the tool bars and one for the menus.
constexpr LogChannel traceChannel = LogChannel::ImageViewer;

// ---- defaults ---------------------------------------------------------------------------------------------

namespace {

using CDefaultGroup = CCustomCommands::CDefaultGroup;

// Each row pairs the command ID of a group with its items, which are given by the host's numbers.
// A group number among the items, such as IVC_GRP_DRW in the main bar, refers to another row, so a
// group added to a list needs a row of its own in the same table.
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
// The same groups may differ between the tables: the main group has other items here, and only
// here do zoom, content and change have rows. The zoom row repeats the list in GetMenu of
// IvcCommands.cpp, so a new zoom step has to be added in both places.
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

} // namespace

// Tool bars go first and menus second. Both tables have the same element type, so do not count on
// the compiler to notice an exchange.
HRESULT CIvc::MakeDefaultArrays() { return m_custom.MakeArrays(defaultToolbars, defaultMenus); }

// The last two groups are not stored.
std::vector<CRecordSlot> CIvc::GetArrays() {
    TRACE_MESSAGE(Detail, "Ivc.GetArrays.");
    // The tips come first, then the menu groups, then the tool bar groups, each in order of ID.
    // With n stored groups that makes 1 + 2n slots. Another order, or a new ID within the range,
    // would no longer fit what has been stored before.
    std::vector<CRecordSlot> slots{m_custom.GetTooltipSlot()};
    for (const auto place : {CCustomCommands::MENU, CCustomCommands::TOOLBAR})
        for (UINT nGroupID = ID_IVC_GRP_FIRST; nGroupID <= ID_IVC_GRP_TABLE_BORDER; ++nGroupID)
            slots.push_back(m_custom.GetGroupSlot(place, nGroupID));
    return slots;
}

// ---- tool bars and menus ----------------------------------------------------------------------------------

// Rebuilding the bars repaints the view, and the host may destroy the window when it is notified of that.
void CIvc::ApplyToolbars() {
    // The frame is tested before each group and not just once, because m_pFrame can become null in
    // the middle of the loop. The range goes up to the last group, so the groups that are not
    // stored are handed over as well.
    for (UINT nGroupID = ID_IVC_GRP_FIRST; m_pFrame && nGroupID <= ID_IVC_GRP_LAST; ++nGroupID)
        m_pFrame->SetToolGroup(int(nGroupID), m_custom.GetItems(CCustomCommands::TOOLBAR, nGroupID));
}

void CIvc::ApplyMenus() {
    // Covers the same range with the same test before each round, so a frame that goes away ends
    // this loop too.
    for (UINT nGroupID = ID_IVC_GRP_FIRST; m_pFrame && nGroupID <= ID_IVC_GRP_LAST; ++nGroupID)
        m_pFrame->SetMenuGroup(int(nGroupID), m_custom.GetItems(CCustomCommands::MENU, nGroupID));
}

HRESULT CIvc::get_ToolbarButtons(IVCTOOLBARBUTTON Group, SAFEARRAY** Buttons) {
    TRACE_SCOPE("Ivc.get_ToolbarButtons", "Group = %i, Buttons = 0x%x", Group, Buttons);
    return trace.LogReturn(m_custom.GetGroup(CCustomCommands::TOOLBAR, Group, Buttons, trace.m_szName));
}

HRESULT CIvc::get_MenuItems(IVCTOOLBARBUTTON Group, SAFEARRAY** Items) {
    TRACE_SCOPE("Ivc.get_MenuItems", "Group = %i, Items = 0x%x", Group, Items);
    return trace.LogReturn(m_custom.GetGroup(CCustomCommands::MENU, Group, Items, trace.m_szName));
}

HRESULT CIvc::put_ToolbarButtons(IVCTOOLBARBUTTON Group, SAFEARRAY* Buttons) {
    TRACE_SCOPE("Ivc.put_ToolbarButtons", "Group = %i, Buttons = %p", Group, Buttons);
    // m_custom checks and stores the group before the frame is touched; after a failure neither
    // the bars nor the listeners hear of the call.
    const HRESULT result = m_custom.PutGroup(CCustomCommands::TOOLBAR, Group, Buttons, trace.m_szName);
    if (SUCCEEDED(result)) {
        // The frame and GetItems want the command ID, while the host passes its own number. The
        // translation comes after the success of PutGroup, when the number is known to be that of
        // a group.
        const UINT nGroupID = m_commands.GetMenuCommandID(Group);
        if (m_pFrame)
            m_pFrame->SetToolGroup(int(nGroupID), m_custom.GetItems(CCustomCommands::TOOLBAR, nGroupID));
        // Tells those who listen for property changes, with or without a window. It comes last
        // because a listener may call back into the control and should then find the new buttons
        // in place.
        CFirePropNotifyEvent::FireOnChanged(GetUnknown(), DISPID_IVC_TOOLBARBUTTONS);
    }
    return trace.LogReturn(result);
}

HRESULT CIvc::put_MenuItems(IVCTOOLBARBUTTON Group, SAFEARRAY* Items) {
    TRACE_SCOPE("Ivc.put_MenuItems", "IVCTOOLBARBUTTON = %i, Items = %p", Group, Items);
    const HRESULT result = m_custom.PutGroup(CCustomCommands::MENU, Group, Items, trace.m_szName);
    if (SUCCEEDED(result)) {
        const UINT nGroupID = m_commands.GetMenuCommandID(Group);
        // Only the changed group is handed over here; ApplyMenus does it for all of them.
        if (m_pFrame)
            m_pFrame->SetMenuGroup(int(nGroupID), m_custom.GetItems(CCustomCommands::MENU, nGroupID));
        CFirePropNotifyEvent::FireOnChanged(GetUnknown(), DISPID_IVC_MENUITEMS);
    }
    return trace.LogReturn(result);
}

// ---- tool tips --------------------------------------------------------------------------------------------

HRESULT CIvc::get_Tooltips(SAFEARRAY** Tooltips) {
    TRACE_SCOPE("Ivc.get_Tooltips", "Tooltips = 0x%x", Tooltips);
    return trace.LogReturn(m_custom.GetTooltips(Tooltips, trace.m_szName));
}

HRESULT CIvc::put_Tooltips(SAFEARRAY* Tooltips) {
    TRACE_SCOPE("Ivc.put_Tooltips", "Tooltips = %p", Tooltips);
    const HRESULT result = m_custom.PutTooltips(Tooltips, trace.m_szName);
    if (SUCCEEDED(result)) {
        // The tips reach the frame before the listeners are told, so one that reacts at once meets
        // the new texts.
        ApplyTooltips();
        CFirePropNotifyEvent::FireOnChanged(GetUnknown(), DISPID_IVC_TOOLTIPS);
    }
    return trace.LogReturn(result);
}

void CIvc::ApplyTooltips() {
    // Without a frame nothing is lost, as the tips stay in m_custom for a later call.
    if (!m_pFrame)
        return;
    TRACE_MESSAGE(Detail, "Ivc.ApplyTooltips.");
    // Hands over the tips as one set, so there is no loop here and a single test of the frame is
    // enough.
    m_pFrame->SetTooltips(m_custom.GetTips());
}
