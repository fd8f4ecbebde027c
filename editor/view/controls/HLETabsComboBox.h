// The tab stops of a paragraph, listed by their positions in the user's unit.
#pragma once

#include "editor/view/controls/HLEUnitEdit.h"
#include "toolkit/store/LLEFormats.h"

#include <list>

class CHLETabsComboBox : public CComboBox {
public:
    int GetPosition(int& nTwips) const; // of the typed text; as CHLEUnitEdit::GetValue
    void ResetContent();

    void FillTabs(const std::vector<LLETab>& tabs);
    void SetTab(int nPosition, int nType, int nLeader); // changes or adds it, and selects it
    BOOL ClearTab(int nPosition);                       // selects the next one
    BOOL GetSelectedTab(LLETab& tab) const;
    std::vector<LLETab> GetTabs() const; // in the order of the list

    int m_nUnit = HLEDefaultUnit();

private:
    int AddTab(const LLETab& tab);
    int FindTab(int nPosition) const;
    LLETab& TabAt(int nIndex) const { return *static_cast<LLETab*>(GetItemDataPtr(nIndex)); }

    std::list<LLETab> m_tabs; // what the items' data point to
};
