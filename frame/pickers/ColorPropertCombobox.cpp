#include "frame/pickers/ColorPropertCombobox.h"

#include "frame/control/Platform.h"
#include "frame/pickers/ColorListCtrl.h"
#include "frame/text/HLEColors.h"
#include "platform/user/System.h"

COLORREF CColorPropertCombobox::GetAutoColor() const {
    return GetItemData(0) ? HLE_AUTO_TEXT : HLE_AUTO_BACKGROUND;
}

COLORREF CColorPropertCombobox::GetDrawColor(COLORREF color) const {
    const bool automatic = color == HLE_AUTO_TEXT || color == HLE_AUTO_BACKGROUND;
    return automatic && m_bUseAutoColor ? m_clrAuto : CHLEColorComboBox::GetDrawColor(color);
}

COLORREF CColorPropertCombobox::GetGround(bool selected) const {
    return GetSysColor(selected ? COLOR_HIGHLIGHT : IsWindowEnabled() ? COLOR_WINDOW : COLOR_BTNFACE);
}

void CColorPropertCombobox::DrawItem(LPDRAWITEMSTRUCT item) {
    if (m_bNoColor)
        CDC::FromHandle(item->hDC)->FillSolidRect(&item->rcItem, GetGround(item->itemState & ODS_SELECTED));
    else
        CHLEColorComboBox::DrawItem(item);
}

BOOL CColorPropertCombobox::OnSelEndOk() {
    if (CHLEColorComboBox::OnSelEndOk())
        return TRUE;
    if (!m_pColorList || GetCurSel() < 0)
        return FALSE;
    const COLORREF color = COLORREF(GetComboSelItemData(*this));
    m_pColorList->SetItemColor(this, color, color == GetAutoColor());
    return TRUE;
}

void CColorPropertCombobox::ShowWithAutomatic(COLORREF color, COLORREF automatic) {
    Fill(TRUE, TRUE);
    SetItemHeight(-1, UINT(ground::onThisScreen(16)));
    m_bUseAutoColor = TRUE;
    m_clrAuto = automatic;
    SetCurSel(0);
    if (color != automatic)
        SetColor(color);
}
