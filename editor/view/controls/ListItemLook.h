// The usual look of an owner-drawn list item: paints its background and focus, and leaves the device context
// ready for its text until the end of the scope.
#pragma once

#include "platform/mfc/Graphics.h"
#include "platform/user/System.h"

class CListItemLook {
public:
    CListItemLook(const DRAWITEMSTRUCT& item, bool bEnabled)
        : dc(*CDC::FromHandle(item.hDC)), m_nSaved(dc.SaveDC()) {
        const bool bSelected = item.itemState & ODS_SELECTED;
        dc.FillSolidRect(&item.rcItem, ::GetSysColor(!bEnabled   ? COLOR_BTNFACE
                                                     : bSelected ? COLOR_HIGHLIGHT
                                                                 : COLOR_WINDOW));
        if (item.itemState & ODS_FOCUS)
            dc.DrawFocusRect(&item.rcItem);
        dc.SetTextColor(::GetSysColor(!bEnabled   ? COLOR_GRAYTEXT
                                      : bSelected ? COLOR_HIGHLIGHTTEXT
                                                  : COLOR_WINDOWTEXT));
        dc.SetBkMode(TRANSPARENT);
    }
    ~CListItemLook() { dc.RestoreDC(m_nSaved); }
    CListItemLook(const CListItemLook&) = delete;
    CListItemLook& operator=(const CListItemLook&) = delete;

    CDC& dc;

private:
    const int m_nSaved;
};
