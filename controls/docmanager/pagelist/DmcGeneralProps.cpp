/*
 * Edits the control's on/off properties and its two colours on a property page. Opening the page
 * copies the properties into m_switches and m_colors, the handlers change these copies and mark
 * the page dirty, and Apply writes them all back. The rows of both tables tie a dialog control to
 * a property id, so the loops need no code for single properties.
 */
#include "controls/docmanager/pagelist/DmcGeneralProps.h"

#include "frame/control/PropertyTable.h"

constexpr LogChannel traceChannel = LogChannel::DocumentManager;

CDmcGeneralProps::CDmcGeneralProps()
    : CCustomPage({.dialog = IDD_DMCGENERAL,
                   .title = IDS_DMCGENERAL_TITLE,
                   .helpFile = IDS_DMCPROPS_HELPFILE,
                   .about = IDS_DMCPROPS_DOCSTRING,
                   .statusOnceApplied = PROPPAGESTATUS_CLEAN}) {}

LRESULT CDmcGeneralProps::OnInitDialog(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_MESSAGE(Detail, "DmcGeneralProps.OnInitDialog.");
    for (CSwitch& row : m_switches) {
        CComVariant value;
        // Leaves before the colour boxes are attached, which is why OnDestroy tests their windows.
        if (FAILED(GetProperty(row.id, value)))
            return 0;
        row.bOn = value.boolVal == VARIANT_TRUE;
        CheckDlgButton(row.nControl, row.bOn ? BST_CHECKED : BST_UNCHECKED);
    }
    for (CColor& color : m_colors)
        ShowColor(color);
    return 0;
}

void CDmcGeneralProps::ShowColor(CColor& color) {
    CColorPropertCombobox& combo = color.combo;
    const COLORREF automatic = GetSysColor(color.nSystemColor);
    CComVariant value;
    // Keeps the value untranslated. For 0x80000005, a reference to COLOR_WINDOW, the box shows the
    // present window colour, yet Apply writes the reference back if the user chooses nothing.
    color.value = SUCCEEDED(GetProperty(color.id, value)) ? value.ulVal : automatic;
    // Preset so that a value OleTranslateColor rejects is shown as the automatic colour.
    COLORREF shown = automatic;
    OleTranslateColor(color.value, nullptr, &shown);
    combo.SubclassWindow(GetDlgItem(color.nControl));
    combo.ShowWithAutomatic(shown, automatic);
    combo.SetExtendedUI();
}

LRESULT CDmcGeneralProps::OnDestroy(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "DmcGeneralProps.OnDestroy.");
    for (CColor& color : m_colors)
        if (color.combo.m_hWnd)
            color.combo.UnsubclassWindow();
    return 0;
}

LRESULT CDmcGeneralProps::OnChange(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "DmcGeneralProps.OnChange.");
    // Reads all the boxes again, whichever was clicked, so the copies match the dialog as a whole.
    for (CSwitch& row : m_switches)
        row.bOn = IsDlgButtonChecked(row.nControl) == BST_CHECKED;
    SetDirty(TRUE);
    return 0;
}

LRESULT CDmcGeneralProps::OnChangeColor(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "DmcGeneralProps.OnChangeColor.");
    // The control id gives the index: the back colour is entry 0, and the text colour must have
    // the next id to be entry 1.
    CColor& color = m_colors[wID - IDC_DMCGENERAL_BACKCOLOR];
    const COLORREF chosen = COLORREF(GetComboSelItemData(color.combo));
    color.value = chosen == color.combo.GetAutoColor() ? GetSysColor(color.nSystemColor) : chosen;
    SetDirty(TRUE);
    return 0;
}

HRESULT CDmcGeneralProps::Apply() {
    TRACE_SCOPE("DmcGeneralProps.Apply");
    if (!GetControl()) {
        TRACE_MESSAGE(Error, "DmcGeneralProps.Apply: failed!");
        return trace.LogReturn(E_FAIL);
    }
    if (!m_bDirty)
        return trace.LogReturn(S_OK);
    for (const CSwitch& row : m_switches)
        PutProperty(row.id, CComVariant(ToVariantBool(row.bOn), VT_BOOL));
    for (const CColor& color : m_colors)
        PutProperty(color.id, CComVariant(ULONG(color.value)));
    SetApplied();
    return trace.LogReturn(S_OK);
}
