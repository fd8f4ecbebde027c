#include "frame/pickers/ColorListCtrl.h"

#include "frame/control/TraceScope.h"

#include <memory>

constexpr LogChannel traceChannel = LogChannel::WorkflowViewer;

BEGIN_MESSAGE_MAP(CColorListCtrl, CListCtrl)
ON_WM_DESTROY()
ON_NOTIFY_REFLECT(LVN_ITEMCHANGED, &CColorListCtrl::OnLvnItemchanged)
END_MESSAGE_MAP()

BOOL CColorListCtrl::IsCorrectEnviron() {
    TRACE_SCOPE("ColorListCtrl.IsCorrectEnviron");
    if (::IsWindow(m_hwndLabelClr1) && ::IsWindow(m_hwndLabelClr2) && m_pComboClr1 &&
        ::IsWindow(m_pComboClr1->m_hWnd) && m_pComboClr2 && ::IsWindow(m_pComboClr2->m_hWnd) &&
        m_pColorCallback)
        return trace.LogReturn(TRUE);
    TRACE_MESSAGE(Error, "ColorListCtrl.IsCorrectEnviron: incorrect environment!");
    return trace.LogReturn(FALSE);
}

void CColorListCtrl::OnDestroy() {
    TRACE_SCOPE("ColorListCtrl.OnDestroy");
    for (int row = 0; row < GetItemCount(); ++row) {
        const std::unique_ptr<CColorItem> item(GetColorItem(row));
        SetItemData(row, 0); // the rows go later, and may still notify
    }
    CListCtrl::OnDestroy();
}

// ---- rows ----

bool CColorListCtrl::ReadColor(CColorItem::Color& color) {
    return m_pColorCallback->IsAutoColor(color.m_did, &color.m_bAuto) &&
           m_pColorCallback->GetColor(color.m_did, &color.m_clr) &&
           m_pColorCallback->GetAutoColor(color.m_did, &color.m_clrAuto);
}

BOOL CColorListCtrl::AddColorItem(CString sTitle, CString sLabelClr1, CString sLabelClr2, LONG didColor1,
                                  LONG didColor2, DWORD clrStateItem) {
    TRACE_SCOPE(
        "ColorListCtrl.AddColorItem",
        "sTitle = %ws, sLabelClr1 = %ws, sLabelClr2 = %ws, didColor1 = %i, didColor2 = %i, clrStateItem = %i",
        sTitle, sLabelClr1, sLabelClr2, didColor1, didColor2, clrStateItem);
    if (!IsCorrectEnviron())
        return trace.LogReturn(FALSE);
    std::unique_ptr<CColorItem> item(new CColorItem{
        sTitle,
        {{.m_sLabel = sLabelClr1, .m_did = didColor1}, {.m_sLabel = sLabelClr2, .m_did = didColor2}},
        clrStateItem});
    for (CColorItem::Color& color : item->m_colors)
        if (color.m_did != -1 && !ReadColor(color))
            color.m_did = -1;

    LVITEM row{};
    row.mask = LVIF_TEXT | LVIF_PARAM | LVIF_STATE;
    row.iItem = GetItemCount();
    row.pszText = const_cast<LPWSTR>(LPCWSTR(item->m_sTitle));
    row.lParam = reinterpret_cast<LPARAM>(item.get());
    row.stateMask = LVIS_SELECTED | LVIS_FOCUSED;
    row.state = row.iItem == 0 ? row.stateMask : 0;
    if (InsertItem(&row) < 0)
        return trace.LogReturn(FALSE);
    item.release();
    return trace.LogReturn(TRUE);
}

void CColorListCtrl::OnLvnItemchanged(NMHDR* notification, LRESULT* result) {
    TRACE_SCOPE("ColorListCtrl.OnLvnItemchanged");
    *result = IsCorrectEnviron();
    if (!*result)
        return;
    const auto* const item =
        reinterpret_cast<CColorItem*>(reinterpret_cast<NMLISTVIEW*>(notification)->lParam);
    if (!item)
        return;
    for (const int color : {0, 1})
        ShowColor(color, *item);
}

void CColorListCtrl::ShowColor(int color, const CColorItem& item) {
    const CColorItem::Color& shown = item.m_colors[color];
    CColorPropertCombobox& picker = GetPicker(color);
    picker.m_bNoColor = shown.m_did == -1;
    if (!picker.m_bNoColor) {
        ::SetWindowText(GetLabel(color), shown.m_sLabel);
        picker.m_bUseAutoColor = TRUE;
        picker.m_clrAuto = shown.m_clrAuto;
        picker.SetColor(shown.m_bAuto ? picker.GetAutoColor() : shown.m_clr);
    }
    const BOOL enable = item.IsEditable(color) && !picker.m_bNoColor;
    ::EnableWindow(GetLabel(color), enable);
    picker.EnableWindow(enable);
    picker.Invalidate();
}

// ---- choices ----

BOOL CColorListCtrl::SetItemColor(CColorPropertCombobox* pColorComboBox, COLORREF rfColor, BOOL bAuto) {
    TRACE_SCOPE("ColorListCtrl.SetItemColor", "pColorComboBox = 0x%x, rfColor = 0x%x, bAuto = %i",
                pColorComboBox, rfColor, bAuto);
    if (!IsCorrectEnviron())
        return trace.LogReturn(FALSE);
    const int selected = GetNextItem(-1, LVNI_SELECTED);
    if (selected < 0) {
        TRACE_MESSAGE(Error, "ColorListCtrl.SetItemColor: No items were selected!");
        return trace.LogReturn(FALSE);
    }
    const CColorItem* const item = GetColorItem(selected);
    if (!item) {
        TRACE_MESSAGE(Error, "ColorListCtrl.SetItemColor: No item data!");
        return trace.LogReturn(FALSE);
    }
    if (pColorComboBox != m_pComboClr1 && pColorComboBox != m_pComboClr2) {
        TRACE_MESSAGE(Error, "ColorListCtrl.SetItemColor: Incorect pointer to ComboBox!");
        return trace.LogReturn(FALSE);
    }
    const int chosen = pColorComboBox == m_pComboClr1 ? 0 : 1;
    const LONG property = item->m_colors[chosen].m_did;
    for (int row = 0; row < GetItemCount(); ++row) {
        CColorItem* const other = GetColorItem(row);
        if (!other)
            continue;
        for (const int color : {chosen, 1 - chosen}) {
            CColorItem::Color& changed = other->m_colors[color];
            if (changed.m_did != property || !other->IsEditable(color))
                continue;
            changed.m_bAuto = bAuto;
            if (!bAuto)
                changed.m_clr = rfColor;
            break;
        }
    }
    return trace.LogReturn(TRUE);
}

bool CColorListCtrl::SaveColor(const CColorItem::Color& color) {
    BOOL automatic = FALSE;
    if (!m_pColorCallback->IsAutoColor(color.m_did, &automatic)) {
        TRACE_MESSAGE(Error, "ColorListCtrl.SaveColorItems: function IColorCallback::IsAutoColor failed.");
        return false;
    }
    if (!automatic != !color.m_bAuto && !m_pColorCallback->ResetAutoColor(color.m_did, color.m_bAuto)) {
        TRACE_MESSAGE(Error, "ColorListCtrl.SaveColorItems: function IColorCallback::ResetAutoColor failed.");
        return false;
    }
    if (color.m_bAuto)
        return true;
    if (!automatic) {
        COLORREF current = 0;
        if (!m_pColorCallback->GetColor(color.m_did, &current)) {
            TRACE_MESSAGE(Error, "ColorListCtrl.SaveColorItems: function IColorCallback::GetColor failed.");
            return false;
        }
        if (current == color.m_clr)
            return true;
    }
    if (m_pColorCallback->SetColor(color.m_did, color.m_clr))
        return true;
    TRACE_MESSAGE(Error, "ColorListCtrl.SaveColorItems: function IColorCallback::SetColor failed.");
    return false;
}

BOOL CColorListCtrl::SaveColorItems() {
    TRACE_SCOPE("ColorListCtrl.SaveColorItems");
    if (!IsCorrectEnviron())
        return trace.LogReturn(FALSE);
    for (int row = 0; row < GetItemCount(); ++row) {
        const CColorItem* const item = GetColorItem(row);
        for (const int color : {0, 1})
            if (item && item->m_colors[color].m_did != -1 && item->IsEditable(color) &&
                !SaveColor(item->m_colors[color]))
                return trace.LogReturn(FALSE);
    }
    return trace.LogReturn(TRUE);
}

bool CColorListCtrl::ResetColor(CColorItem::Color& color) {
    if (!m_pColorCallback->ResetAutoColor(color.m_did, TRUE)) {
        TRACE_MESSAGE(Error,
                      "ColorListCtrl.SetAllToDefaults: function IColorCallback::ResetAutoColor failed.");
        return false;
    }
    color.m_bAuto = TRUE;
    if (m_pColorCallback->GetAutoColor(color.m_did, &color.m_clr))
        return true;
    TRACE_MESSAGE(Error, "ColorListCtrl.SetAllToDefaults: function IColorCallback::GetAutoColor failed.");
    return false;
}

void CColorListCtrl::SetAllToDefaults() {
    TRACE_SCOPE("ColorListCtrl.SetAllToDefaults");
    if (!IsCorrectEnviron())
        return;
    if (GetItemCount() <= 0) {
        TRACE_MESSAGE(Error, "ColorListCtrl.SetAllToDefaults: GetItemCount() <= 0.");
        return;
    }
    for (int row = 0; row < GetItemCount(); ++row) {
        CColorItem* const item = GetColorItem(row);
        if (!item) {
            TRACE_MESSAGE(Error, "ColorListCtrl.SetAllToDefaults: CColorItem object is NULL!");
            return;
        }
        for (CColorItem::Color& color : item->m_colors)
            if (color.m_did != -1 && !ResetColor(color))
                return;
        if (!GetItemState(row, LVIS_SELECTED))
            continue;
        for (const int color : {0, 1}) {
            CColorPropertCombobox& picker = GetPicker(color);
            picker.m_bUseAutoColor = TRUE;
            picker.m_clrAuto = item->m_colors[color].m_clrAuto;
            picker.SetColor(picker.GetAutoColor());
        }
    }
}
