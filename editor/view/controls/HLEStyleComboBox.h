// The paragraph and character styles in the format bar.
#pragma once

#include "editor/view/controls/HLELocalComboBox.h"
#include "editor/view/controls/StyleItems.h"

// Posted to the combo's parent for every item drawn: wParam is the control id, lParam has the item's index
// (signed) in its low word and its ODS_ state in the high word.
inline constexpr UINT WM_HLE_STYLEITEMDRAWN = WM_USER + 0x120;

class CHLEStyleComboBox : public CStyleItems<CHLELocalComboBox> {
public:
    // FALSE when a style of that kind and name is there already.
    BOOL AddParaStyle(const LLEParaStyle& style) { return AddStyle(CStyleDesc(style)) >= 0; }
    BOOL AddCharStyle(const LLECharStyle& style) { return AddStyle(CStyleDesc(style)) >= 0; }
    void ClearSelection() { SetCurSel(-1); }
    CRect GetItemScreenRect(int nIndex) const; // in the dropped list

    void DrawItem(LPDRAWITEMSTRUCT pItem) override;
};
