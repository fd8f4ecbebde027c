// Owner-drawn lists that show the widths and the styles of border lines by samples.
#pragma once

#include "frame/text/HLELineDesc.h"
#include "platform/mfc/Controls.h"

// Needs CBS_HASSTRINGS. An item's data is its width in twips.
class CHLELineSizeCombo : public CComboBox {
public:
    int AddWidth(int nTwips);    // the new item, or an error code
    int SelectWidth(int nTwips); // the first item that is not thinner; -1 without one

    void DrawItem(LPDRAWITEMSTRUCT pItem) override;
    void MeasureItem(LPMEASUREITEMSTRUCT pItem) override;

    const CHLELineDesc* m_pLine = nullptr; // the owner's; gives the samples their style and colour
};

// An item's data points to a CHLELineDesc of the owner's.
class CHLELineStyleList : public CListBox {
public:
    void DrawItem(LPDRAWITEMSTRUCT pItem) override;
    void MeasureItem(LPMEASUREITEMSTRUCT pItem) override;
};
