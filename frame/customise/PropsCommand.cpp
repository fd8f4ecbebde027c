#include "frame/customise/PropsCommand.h"

#include "platform/mfc/App.h"

namespace {

constexpr UINT uncheckedState = 1 << 12, checkedState = 2 << 12;

} // namespace

// ---- filling list and tree ----

void CCommandArranger::Fill(CCommandMap commands) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    if (!m_List.SubclassWindow(m_Page.GetDlgItem(IDC_COMMANDS)) ||
        !m_Tree.SubclassWindow(m_Page.GetDlgItem(IDC_ARRANGEMENT)))
        return;
    m_Commands = std::move(commands);
    m_InTree.clear();
    m_ReadGroups.clear();
    m_DueChecks.clear();

    m_List.SetExtendedStyle(LVS_EX_FULLROWSELECT | LVS_EX_INFOTIP);
    for (const int column : {0, 1})
        m_List.InsertColumn(column, u"", LVCFMT_LEFT, 0, column);

    if (!m_Commands.empty()) // without names nothing could be shown, and nothing may get lost
        FillTree(TVI_ROOT, 0);
    for (const auto& [command, text] : m_Commands)
        if (LONG(command) == commandSeparator || !m_InTree.contains(LONG(command)))
            InsertRow(m_List.GetItemCount(), LONG(command));
    CRect client; // measured after filling, when the scroll bar has taken its share
    m_List.GetClientRect(client);
    for (const int column : {0, 1})
        m_List.SetColumnWidth(column, client.Width() / 2 - 1);
    UpdateButtons();
    m_Tree.ShowWindow(SW_SHOW);
    m_Page.PostMessage(WM_REFRESHTREECHECKS);
}

// Depth first. A group that contains itself, or appears twice, is shown only once: otherwise the page would
// recurse for ever, or write it twice.
void CCommandArranger::FillTree(HTREEITEM parent, LONG group) {
    CRecordArray<VISBUTTON> items;
    if (FAILED(ReadGroup(group, &items)) || !items.IsValid())
        return;
    std::vector<HiddenItem>& hidden = m_ReadGroups[group];
    for (size_t i = 0; i < items.GetCount(); ++i) {
        const VISBUTTON& item = items[i];
        const BOOL isGroup = IsGroup(item.ButtonID);
        if (!m_Commands.contains(ULONG(item.ButtonID)) || (isGroup && m_ReadGroups.contains(item.ButtonID))) {
            hidden.push_back({i, item});
            continue;
        }
        const HTREEITEM shown = InsertItem(parent, TVI_LAST, item.ButtonID, 0);
        if (item.ButtonID != commandSeparator) {
            m_InTree.insert(item.ButtonID);
            if (item.Enabled == VARIANT_TRUE)
                m_DueChecks.push_back(shown);
        }
        if (isGroup) {
            FillTree(shown, item.ButtonID);
            m_Tree.Expand(shown, TVE_EXPAND);
        }
    }
}

// A group that the user adds begins empty, but what the page doesn't know of it stays.
void CCommandArranger::BeginGroup(LONG group) {
    CRecordArray<VISBUTTON> items;
    if (m_ReadGroups.contains(group) || FAILED(ReadGroup(group, &items)) || !items.IsValid())
        return;
    std::vector<HiddenItem>& hidden = m_ReadGroups[group];
    for (size_t i = 0; i < items.GetCount(); ++i)
        if (!m_Commands.contains(ULONG(items[i].ButtonID)))
            hidden.push_back({i, items[i]});
}

HTREEITEM CCommandArranger::InsertItem(HTREEITEM parent, HTREEITEM after, LONG command, UINT state) {
    TVINSERTSTRUCT record{parent, after, {}};
    record.item.mask = TVIF_TEXT | TVIF_PARAM | (state ? TVIF_STATE : 0);
    record.item.pszText = const_cast<LPWSTR>(LPCWSTR(m_Commands[ULONG(command)].strName));
    record.item.lParam = command;
    record.item.state = state;
    record.item.stateMask = TVIS_STATEIMAGEMASK;
    return m_Tree.InsertItem(&record);
}

void CCommandArranger::InsertRow(int row, LONG command) {
    const CCommandText& text = m_Commands[ULONG(command)];
    row = m_List.InsertItem(row, text.strName);
    m_List.SetItemData(row, DWORD_PTR(command));
    m_List.SetItemText(row, 1, text.strDescription);
}

// A tree creates its check boxes when it first paints, so they can't be ticked earlier. A page that is not
// visible yet does it at its own first paint.
LRESULT CCommandArranger::OnRefreshTreeChecks(UINT, WPARAM, LPARAM, BOOL&) {
    if (m_Tree.IsWindowVisible()) {
        m_Tree.UpdateWindow();
        TickDueChecks();
    }
    return 0;
}
LRESULT CCommandArranger::OnPaint(UINT, WPARAM, LPARAM, BOOL& handled) {
    if (!m_DueChecks.empty())
        m_Page.PostMessage(WM_REFRESHTREECHECKS);
    handled = FALSE;
    return 0;
}
void CCommandArranger::TickDueChecks() {
    for (const HTREEITEM item : std::exchange(m_DueChecks, {}))
        m_Tree.SetCheck(item);
}

// ---- what the user does ----

LRESULT CCommandArranger::OnTreeClick(int, NMHDR*, BOOL&) {
    TVHITTESTINFO hit{};
    ::GetCursorPos(&hit.pt);
    m_Tree.ScreenToClient(&hit.pt);
    if (m_Tree.HitTest(&hit) && (hit.flags & TVHT_ONITEMSTATEICON))
        SetDirty();
    return 0;
}
LRESULT CCommandArranger::OnTreeKeyDown(int, NMHDR* notification, BOOL&) {
    if (reinterpret_cast<NMTVKEYDOWN*>(notification)->wVKey == VK_SPACE && m_Tree.GetSelectedItem())
        SetDirty(); // the key ticks the item's box
    return 0;
}

LRESULT CCommandArranger::OnTreeSelChanged(int, NMHDR*, BOOL&) {
    const HTREEITEM item = m_Tree.GetSelectedItem();
    const auto command = item ? m_Commands.find(ULONG(CommandOf(item))) : m_Commands.end();
    m_Page.SetDlgItemText(IDC_DESCRIPTION,
                          command == m_Commands.end() ? u"" : command->second.strDescription.GetString());
    UpdateButtons();
    return 0;
}
LRESULT CCommandArranger::OnListItemChanged(int, NMHDR*, BOOL&) {
    UpdateButtons();
    return 0;
}

// A disabled button must not keep the focus. After adding it goes to the list, since an empty selection in
// the tree would become its first item, and the next command would be added there.
void CCommandArranger::UpdateButtons() {
    const bool rows = m_List.GetSelectedCount() > 0;
    const HTREEITEM item = m_Tree.GetSelectedItem();
    const struct {
        int button;
        bool usable;
        CWnd& next; // to get its focus
    } buttons[] = {
        {IDC_ADD_AFTER, rows, m_List},
        {IDC_ADD_TO_GROUP, rows && item && IsGroup(CommandOf(item)), m_List},
        {IDC_REMOVE, item != nullptr, m_Tree},
        {IDC_MOVE_UP, item && m_Tree.GetPrevSiblingItem(item), m_Tree},
        {IDC_MOVE_DOWN, item && m_Tree.GetNextSiblingItem(item), m_Tree},
    };
    for (const auto& each : buttons) {
        CWindow button = m_Page.GetDlgItem(each.button);
        if (!each.usable && button.m_hWnd && ::GetFocus() == button.m_hWnd)
            each.next.SetFocus();
        button.EnableWindow(each.usable);
    }
}

LRESULT CCommandArranger::OnAddAfter(WORD, WORD, HWND, BOOL&) {
    if (const HTREEITEM item = m_Tree.GetSelectedItem())
        AddSelectedRows(ParentOf(item), item);
    else
        AddSelectedRows(TVI_ROOT, TVI_LAST);
    return 0;
}
LRESULT CCommandArranger::OnAddToGroup(WORD, WORD, HWND, BOOL&) {
    if (const HTREEITEM group = m_Tree.GetSelectedItem()) {
        AddSelectedRows(group, TVI_FIRST);
        m_Tree.Expand(group, TVE_EXPAND);
    }
    return 0;
}
void CCommandArranger::AddSelectedRows(HTREEITEM parent, HTREEITEM after) {
    if (m_List.GetSelectedCount() == 0)
        return;
    for (int row = -1; (row = m_List.GetNextItem(row, LVNI_SELECTED)) >= 0;) {
        const LONG command = LONG(m_List.GetItemData(row));
        if (command == commandSeparator) { // separators stay available in the list
            after = InsertItem(parent, after, command, uncheckedState);
            continue;
        }
        if (IsGroup(command))
            BeginGroup(command);
        after = InsertItem(parent, after, command, checkedState);
        m_InTree.insert(command);
        m_List.DeleteItem(row--);
    }
    UpdateButtons();
    SetDirty();
}

LRESULT CCommandArranger::OnRemove(WORD, WORD, HWND, BOOL&) {
    if (const HTREEITEM item = m_Tree.GetSelectedItem()) {
        RemoveItem(item);
        UpdateButtons();
        SetDirty();
    }
    return 0;
}
void CCommandArranger::RemoveItem(HTREEITEM item) {
    while (const HTREEITEM child = m_Tree.GetChildItem(item))
        RemoveItem(child);
    const LONG command = CommandOf(item);
    if (const auto found = m_InTree.find(command); found != m_InTree.end()) {
        m_InTree.erase(found);
        if (!m_InTree.contains(command)) {
            int row = 0;
            while (row < m_List.GetItemCount() && LONG(m_List.GetItemData(row)) < command)
                ++row;
            InsertRow(row, command);
        }
    }
    m_Tree.DeleteItem(item);
}

LRESULT CCommandArranger::OnMoveUp(WORD, WORD, HWND, BOOL&) {
    const HTREEITEM item = m_Tree.GetSelectedItem();
    if (const HTREEITEM previous = item ? m_Tree.GetPrevSiblingItem(item) : nullptr) {
        const HTREEITEM after = m_Tree.GetPrevSiblingItem(previous);
        MoveItem(item, after ? after : TVI_FIRST);
    }
    return 0;
}
LRESULT CCommandArranger::OnMoveDown(WORD, WORD, HWND, BOOL&) {
    const HTREEITEM item = m_Tree.GetSelectedItem();
    if (const HTREEITEM next = item ? m_Tree.GetNextSiblingItem(item) : nullptr)
        MoveItem(item, next);
    return 0;
}
// A tree can't move an item, so it is copied.
void CCommandArranger::MoveItem(HTREEITEM item, HTREEITEM after) {
    const HTREEITEM copy = CopyItem(item, ParentOf(item), after);
    m_Tree.DeleteItem(item);
    m_Tree.SelectItem(copy);
    UpdateButtons();
    SetDirty();
}
HTREEITEM CCommandArranger::CopyItem(HTREEITEM item, HTREEITEM parent, HTREEITEM after) {
    const HTREEITEM copy =
        InsertItem(parent, after, CommandOf(item), m_Tree.GetItemState(item, TVIS_STATEIMAGEMASK));
    CopyChildren(item, copy);
    if (m_Tree.GetItemState(item, TVIS_EXPANDED))
        m_Tree.Expand(copy, TVE_EXPAND);
    return copy;
}
void CCommandArranger::CopyChildren(HTREEITEM from, HTREEITEM to) {
    for (HTREEITEM child = m_Tree.GetChildItem(from); child; child = m_Tree.GetNextSiblingItem(child))
        CopyItem(child, to, TVI_LAST);
}

// ---- back to the control ----

void CCommandArranger::ApplyTree() {
    TickDueChecks(); // a page that was never seen would write all commands as disabled
    ApplyGroup(nullptr, 0);
}

// Inner groups first. A group that couldn't be read is only unknown here, not empty.
void CCommandArranger::ApplyGroup(HTREEITEM parent, LONG group) {
    std::vector<VISBUTTON> items;
    for (HTREEITEM item = parent ? m_Tree.GetChildItem(parent) : m_Tree.GetRootItem(); item;
         item = m_Tree.GetNextSiblingItem(item)) {
        const LONG command = CommandOf(item);
        if (IsGroup(command))
            ApplyGroup(item, command);
        const bool disabled =
            command == commandSeparator || m_Tree.GetItemState(item, TVIS_STATEIMAGEMASK) == uncheckedState;
        items.push_back({command, disabled ? VARIANT_FALSE : VARIANT_TRUE});
    }
    const auto read = m_ReadGroups.find(group);
    if (read == m_ReadGroups.end())
        return;
    for (const HiddenItem& hidden : read->second)
        items.insert(items.begin() + std::min(hidden.index, items.size()), hidden.item);
    const CRecordArray<VISBUTTON> array{ULONG(items.size())};
    if (!array.IsValid())
        return;
    std::copy(items.begin(), items.end(), array.begin());
    WriteGroup(group, array);
}
