#include "editor/view/controls/HLETabsComboBox.h"

#include "frame/text/HLEMeasure.h"

int CHLETabsComboBox::GetPosition(int& nTwips) const { return HLEReadMeasure(*this, m_nUnit, nTwips); }

void CHLETabsComboBox::ResetContent() {
    CComboBox::ResetContent();
    m_tabs.clear();
}

void CHLETabsComboBox::FillTabs(const std::vector<LLETab>& tabs) {
    ResetContent();
    for (const LLETab& tab : tabs)
        AddTab(tab);
}

// By position, which the order of the texts is not.
int CHLETabsComboBox::AddTab(const LLETab& tab) {
    int nIndex = 0;
    while (nIndex < GetCount() && TabAt(nIndex).position < tab.position)
        ++nIndex;
    nIndex = InsertString(nIndex, HLEFormatMeasure(tab.position, m_nUnit, 2));
    SetItemDataPtr(nIndex, &m_tabs.emplace_back(tab));
    return nIndex;
}

int CHLETabsComboBox::FindTab(int nPosition) const {
    for (int nIndex = 0; nIndex < GetCount(); ++nIndex)
        if (TabAt(nIndex).position == nPosition)
            return nIndex;
    return -1;
}

void CHLETabsComboBox::SetTab(int nPosition, int nType, int nLeader) {
    const LLETab tab{nPosition, nType, nLeader};
    int nIndex = FindTab(nPosition);
    if (nIndex < 0)
        nIndex = AddTab(tab);
    else
        TabAt(nIndex) = tab;
    SetCurSel(nIndex);
}

BOOL CHLETabsComboBox::ClearTab(int nPosition) {
    const int nIndex = FindTab(nPosition);
    if (nIndex < 0)
        return FALSE;
    const LLETab* pTab = &TabAt(nIndex);
    DeleteString(UINT(nIndex));
    m_tabs.remove_if([&](const LLETab& tab) { return &tab == pTab; });
    SetCurSel(std::min(nIndex, GetCount() - 1));
    return TRUE;
}

BOOL CHLETabsComboBox::GetSelectedTab(LLETab& tab) const {
    const int nIndex = GetCurSel();
    if (nIndex >= 0)
        tab = TabAt(nIndex);
    return nIndex >= 0;
}

std::vector<LLETab> CHLETabsComboBox::GetTabs() const {
    std::vector<LLETab> tabs;
    for (int nIndex = 0; nIndex < GetCount(); ++nIndex)
        tabs.push_back(TabAt(nIndex));
    return tabs;
}
