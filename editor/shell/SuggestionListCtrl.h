// The numbered spelling suggestions of the proofreading dialog.
#pragma once

#include "platform/mfc/Controls.h"

// Draws at the rectangle's upper left corner, and moves its right edge to where the text ends.
void DrawTextAndAdvance(CDC* pDC, RECT* pRect, LPCWSTR pszText);

class CSuggestionListCtrl : public CListCtrl {
public:
    // The list keeps the pointer: the text must stay until RemoveAllSuggestions. The new item, or -1.
    int AddSuggestion(LPCWSTR pszText);
    LPCWSTR GetSuggestion(int nItem) const;
    LPCWSTR GetCurrSuggestion() const; // null without a selection
    void RemoveAllSuggestions() { DeleteAllItems(); }

protected:
    afx_msg void OnCustomDraw(NMHDR* pHeader, LRESULT* pResult);
    DECLARE_MESSAGE_MAP()
};
