#include "frame/customise/PropsTooltips.h"

#include "platform/mfc/App.h"

void CTooltipEditor::FillList(CCommandMap commands) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    if (!m_List.SubclassWindow(m_Page.GetDlgItem(IDC_COMMANDS)))
        return;
    m_Commands = std::move(commands);
    m_List.SetExtendedStyle(LVS_EX_FULLROWSELECT | LVS_EX_INFOTIP);
    for (const int column : {0, 1})
        m_List.InsertColumn(column, u"", LVCFMT_LEFT, 0, column);
    int order[] = {1, 0}; // only the first column can be edited, but people read the name first
    m_List.SetColumnOrderArray(2, order);

    for (size_t i = 0; i < m_Tips.GetCount(); ++i) {
        const auto command = m_Commands.find(ULONG(m_Tips[i].ButtonID));
        if (command == m_Commands.end())
            continue;
        const int row = m_List.InsertItem(m_List.GetItemCount(), m_Tips[i].ToolTip ? m_Tips[i].ToolTip : u"");
        m_List.SetItemData(row, i);
        m_List.SetItemText(row, 1, command->second.strName);
    }
    CRect client; // measured after filling, when the scroll bar has taken its share
    m_List.GetClientRect(client);
    m_List.SetColumnWidth(0, 2 * client.Width() / 3 - 1);
    m_List.SetColumnWidth(1, client.Width() / 3 - 1);
}

bool CTooltipEditor::ReadList() {
    const int rows = m_List.m_hWnd ? m_List.GetItemCount() : 0;
    for (int row = 0; row < rows; ++row) {
        BSTR& tip = m_Tips[m_List.GetItemData(row)].ToolTip;
        SysFreeString(std::exchange(tip, SysAllocString(m_List.GetItemText(row, 0))));
    }
    return rows > 0;
}

LRESULT CTooltipEditor::OnItemChanged(int, NMHDR*, BOOL&) {
    const int row = m_List.GetNextItem(-1, LVNI_SELECTED);
    if (row >= 0)
        m_Page.SetDlgItemText(IDC_DESCRIPTION,
                              m_Commands[ULONG(m_Tips[m_List.GetItemData(row)].ButtonID)].strDescription);
    return 0;
}

LRESULT CTooltipEditor::OnListKeyDown(int, NMHDR* notification, BOOL&) {
    const int row = m_List.GetNextItem(-1, LVNI_SELECTED);
    if (row >= 0 && reinterpret_cast<const NMLVKEYDOWN*>(notification)->wVKey == VK_F2)
        m_List.EditLabel(row);
    return 0;
}

LRESULT CTooltipEditor::OnEndLabelEdit(int, NMHDR*, BOOL&) {
    SetDirty();
    return TRUE; // the list keeps the new text
}
