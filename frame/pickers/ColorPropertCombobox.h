// The colour picker of property pages: it shows what "automatic" looks like for the property at hand, and
// reports choices to the colour list that it edits for.
#pragma once

#include "frame/pickers/HLEColorComboBox.h"

class CColorListCtrl;

class CColorPropertCombobox : public CHLEColorComboBox {
public:
    CColorListCtrl* m_pColorList = nullptr; // null: used on its own
    BOOL m_bUseAutoColor = FALSE;           // automatic is drawn as `m_clrAuto`, not in the system's colour
    COLORREF m_clrAuto = RGB(255, 255, 255);
    BOOL m_bNoColor = FALSE; // there is nothing to pick: draws nothing

    // For a picker on its own: fills it and selects `color`, or the automatic entry where that looks the
    // same.
    void ShowWithAutomatic(COLORREF color, COLORREF automatic);
    COLORREF GetAutoColor() const; // the value of the automatic entry
    COLORREF GetDrawColor(COLORREF color) const override;
    void DrawItem(LPDRAWITEMSTRUCT item) override;

protected:
    BOOL OnSelEndOk() override;
    COLORREF GetGround(bool selected) const override;
};
