// A popup menu whose items may be in any script. The owner calls CreatePopupMenu; ordinary items can be mixed
// in.
#pragma once

#include "platform/mfc/Graphics.h"
#include "toolkit/engine/LLERecords.h"

#include <list>

class CHLEUnicodeMenu : public CMenu {
public:
    ~CHLEUnicodeMenu() override { CHLEUnicodeMenu::DestroyMenu(); }

    // Without a font it is the system's menu font; -1 keeps the size.
    BOOL AddItem(UINT nID, LPCWSTR pszText, const LOGFONT* pFont = nullptr, int nPointSize = -1);

    void MeasureItem(LPMEASUREITEMSTRUCT pItem) override;
    void DrawItem(LPDRAWITEMSTRUCT pItem) override;
    BOOL DestroyMenu() override;

private:
    struct CItem {
        UINT nID;
        CFont font;
        LLEString text;
    };
    CItem* FindItem(ULONG_PTR data); // null for the data of other items

    std::list<CItem> m_items;
};
