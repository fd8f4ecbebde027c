#include "frame/pickers/HLEColorComboBox.h"

#include "frame/control/ResourceIds.h"
#include "frame/text/HLEColors.h"
#include "platform/mfc/Dialog.h"
#include "platform/user/System.h"

BEGIN_MESSAGE_MAP(CHLEColorComboBox, CComboBox)
ON_CONTROL_REFLECT(CBN_SELENDOK, &CHLEColorComboBox::OnSelEndOk)
ON_MESSAGE(OCM__BASE + WM_DRAWITEM, &CHLEColorComboBox::OnHostReflection)
ON_MESSAGE(OCM__BASE + WM_MEASUREITEM, &CHLEColorComboBox::OnHostReflection)
ON_MESSAGE(OCM__BASE + WM_COMPAREITEM, &CHLEColorComboBox::OnHostReflection)
ON_MESSAGE(OCM__BASE + WM_COMMAND, &CHLEColorComboBox::OnHostReflection)
ON_MESSAGE(CB_SETCURSEL, &CHLEColorComboBox::OnSetCurSel)
END_MESSAGE_MAP()

void CHLEColorComboBox::Fill(BOOL bAutoText, BOOL bAddAutomatic) {
    ResetContent();
    m_nSettledItem = -1;
    if (bAddAutomatic)
        AddItem(IDS_COLOR_AUTOMATIC, bAutoText ? HLE_AUTO_TEXT : HLE_AUTO_BACKGROUND);
    for (const HLENamedColor& named : g_HLENamedColors)
        AddItem(named.nameId, named.color);
    m_nMoreColorsItem = GetCount();
    CString more;
    more.LoadString(IDS_COLOR_MORE);
    AddItem(more + u"...", GetSysColor(COLOR_WINDOWTEXT));
}

int CHLEColorComboBox::SetColor(COLORREF color) {
    for (int item = 0; item < GetCount(); ++item)
        if (COLORREF(GetItemData(item)) == color)
            return SetCurSel(item);
    SetItemData(m_nMoreColorsItem, color);
    return SetCurSel(m_nMoreColorsItem);
}

LRESULT CHLEColorComboBox::OnHostReflection(WPARAM wParam, LPARAM lParam) {
    LRESULT result = 0;
    OnChildNotify(GetCurrentMessage()->message - OCM__BASE, wParam, lParam, &result);
    return result;
}

// ---- choosing ----

LRESULT CHLEColorComboBox::OnSetCurSel(WPARAM, LPARAM) {
    const LRESULT result = Default();
    m_nSettledItem = GetCurSel();
    return result;
}

BOOL CHLEColorComboBox::OnSelEndOk() {
    const int item = GetCurSel();
    if (item >= 0 && item == m_nMoreColorsItem) {
        const HWND window = m_hWnd;
        CColorDialog dialog(COLORREF(GetItemData(item)), CC_FULLOPEN | CC_ANYCOLOR, GetParent());
        const bool chosen = dialog.DoModal() == IDOK;
        if (FromHandlePermanent(window) != this) // gone while the dialog was open
            return TRUE;
        if (!chosen) {
            SetCurSel(m_nSettledItem);
            return TRUE;
        }
        SetItemData(item, dialog.GetColor());
        Invalidate();
    }
    m_nSettledItem = item;
    return FALSE;
}

// ---- drawing ----

COLORREF CHLEColorComboBox::GetDrawColor(COLORREF color) const { return GetDrawnColor(color); }

CRect CHLEColorComboBox::GetSwatch(const CRect& square) const {
    return CRect(square.left, square.top, square.left + 25, square.bottom);
}

void CHLEColorComboBox::DrawSwatch(CDC& dc, CRect swatch, DWORD value) {
    CBrush brush(GetDrawColor(value));
    CBrush* const former = dc.SelectObject(&brush);
    dc.Rectangle(swatch);
    dc.SelectObject(former);
}

// In the list the last entry is named after the dialog that it opens; in the field it is a colour like any
// other.
CString CHLEColorComboBox::GetItemName(int item, bool inField) const {
    const CString name = CHLESwatchComboBox::GetItemName(item, inField);
    return inField && item == m_nMoreColorsItem ? name.Left(name.GetLength() - 3) : name;
}
