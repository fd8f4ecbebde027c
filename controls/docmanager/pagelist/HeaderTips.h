// Tips on the header of a list: the full title of each column that is too narrow for it.
#pragma once

#include "platform/mfc/Controls.h"

class CHeaderTips {
public:
    void CreateToolTip(HWND hHeader);
    void UpdateToolTip(const CListCtrl& list); // after the columns have changed
    void DestroyToolTip();

private:
    void ClearTools();

    HWND m_hHeader = nullptr;
    HWND m_hHeaderTip = nullptr;
};
