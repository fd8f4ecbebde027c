#include "controls/scanner/SpcProps.h"

#include "controls/scanner/ScannerLists.h"
#include "controls/scanner/ScannerTrace.h"
#include "frame/control/Platform.h"
#include "frame/control/PropertyTable.h"

CSpcProps::CSpcProps()
    : CCustomPage({.dialog = IDD_SPCPROPS,
                   .title = IDS_SPCPROPS_TITLE,
                   .helpFile = IDS_SPCPROPS_HELPFILE,
                   .about = IDS_SPCPROPS_DOCSTRING}) {}

LRESULT CSpcProps::OnInitDialog(UINT nMessage, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    const CComPtr<ISpc> control = GetControl();
    if (!control)
        return TRUE;
    TRACE_MESSAGE(Detail, "SpcProps.OnInitDialog.");
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    m_treeVisible.SubclassWindow(GetDlgItem(IDC_SPCPROPS_ITEMS));
    InsertGroup(*control, IDS_SPC_GENERAL, SPC_CTRL_GEN);
    InsertGroup(*control, IDS_SPC_ADVANCED, SPC_CTRL_ADV);

    VARIANT_BOOL bTabbed = VARIANT_FALSE;
    control->get_MultiPageInterface(&bTabbed);
    CheckDlgButton(IDC_SPCPROPS_TABBED, bTabbed == VARIANT_TRUE ? BST_CHECKED : BST_UNCHECKED);

    eUnitType eUnit = UT_POINTS;
    control->get_MeasurementUnits(&eUnit);
    m_cbUnits.SubclassWindow(GetDlgItem(IDC_SPCPROPS_UNIT));
    FillUnitList(m_cbUnits, eUnit);
    return TRUE;
}

void CSpcProps::InsertGroup(ISpc& control, UINT nTextID, IESPCCtrls items) {
    const HTREEITEM hGroup = m_treeVisible.InsertItem(LoadText(nTextID));
    for (const CSpcSwitch& show : g_SpcSwitches) {
        if (!(show.item & items))
            continue;
        const HTREEITEM hItem = m_treeVisible.InsertItem(LoadText(show.nLabelID), hGroup);
        CComVariant value;
        const HRESULT result = ground::getProperty(&control, show.id, &value);
        m_treeVisible.SetItemData(hItem, DWORD_PTR(show.id));
        m_treeVisible.SetCheck(hItem, SUCCEEDED(result) && value.boolVal != VARIANT_FALSE);
        m_vecItems.push_back(hItem);
    }
    RecheckParent(hGroup);
    m_treeVisible.Expand(hGroup, TVE_EXPAND);
}

LRESULT CSpcProps::OnDestroy(UINT nMessage, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "SpcProps.OnDestroy.");
    m_vecItems.clear();
    for (CWnd* pControl : std::initializer_list<CWnd*>{&m_treeVisible, &m_cbUnits})
        if (pControl->m_hWnd)
            pControl->UnsubclassWindow();
    return 1;
}

LRESULT CSpcProps::OnMeasurementChange(WORD nCode, WORD nID, HWND hControl, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "SpcProps.OnMeasurementChange.");
    SetDirty(TRUE);
    return 0;
}

LRESULT CSpcProps::OnTabbedModeClick(WORD nCode, WORD nID, HWND hControl, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "SpcProps.OnTabbedModeClick.");
    SetDirty(TRUE);
    return 1;
}

LRESULT CSpcProps::OnVisibleModeClick(int nID, NMHDR* pHeader, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "SpcProps.OnVisibleModeClick.");
    bHandled = FALSE;
    if (!m_treeVisible.m_hWnd)
        return 1;
    CPoint point;
    GetCursorPos(&point);
    m_treeVisible.ScreenToClient(&point);
    UINT nWhere = 0;
    if (const HTREEITEM hItem = m_treeVisible.HitTest(point, &nWhere);
        hItem && nWhere & TVHT_ONITEMSTATEICON) {
        m_treeVisible.SelectItem(hItem);
        PrepareToggle(hItem);
    }
    return 1;
}

LRESULT CSpcProps::OnVisibleModeKey(int nID, NMHDR* pHeader, BOOL& bHandled) {
    bHandled = FALSE;
    if (reinterpret_cast<NMTVKEYDOWN*>(pHeader)->wVKey == VK_SPACE && m_treeVisible.GetSelectedItem())
        PrepareToggle(m_treeVisible.GetSelectedItem());
    return 0;
}

// The tree toggles the item itself after the notification; its group or its children follow here.
void CSpcProps::PrepareToggle(HTREEITEM hItem) {
    for (HTREEITEM hChild = m_treeVisible.GetChildItem(hItem); hChild;
         hChild = m_treeVisible.GetNextSiblingItem(hChild))
        m_treeVisible.SetCheck(hChild, !m_treeVisible.GetCheck(hItem));
    RecheckParent(m_treeVisible.GetParentItem(hItem), hItem);
    SetDirty(TRUE);
}

void CSpcProps::RecheckParent(HTREEITEM hGroup, HTREEITEM hToggled) {
    if (!hGroup)
        return;
    TRACE_MESSAGE(Detail, "SpcProps.RecheckParent.");
    bool bAll = true;
    for (HTREEITEM hChild = m_treeVisible.GetChildItem(hGroup); hChild;
         hChild = m_treeVisible.GetNextSiblingItem(hChild))
        bAll &= bool(m_treeVisible.GetCheck(hChild)) != (hChild == hToggled);
    m_treeVisible.SetCheck(hGroup, bAll);
}

HRESULT CSpcProps::Apply() {
    TRACE_SCOPE("SpcProps.Apply");
    const CComPtr<ISpc> control = GetControl();
    if (!control) {
        TRACE_MESSAGE(Error, "SpcProps.Apply: ISpc parameter is NULL!");
        return trace.LogReturn(S_FALSE);
    }
    if (m_cbUnits.m_hWnd) { // the page has been shown
        control->put_MultiPageInterface(
            ToVariantBool(IsDlgButtonChecked(IDC_SPCPROPS_TABBED) == BST_CHECKED));
        for (const HTREEITEM hItem : std::vector(m_vecItems))
            ground::putProperty(control, DISPID(m_treeVisible.GetItemData(hItem)),
                                CComVariant(bool(m_treeVisible.GetCheck(hItem))));
        control->put_MeasurementUnits(eUnitType(SelectedData(m_cbUnits)));
    }
    m_bDirty = FALSE;
    return trace.LogReturn(S_OK);
}
