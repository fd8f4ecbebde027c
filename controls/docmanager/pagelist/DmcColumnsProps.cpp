#include "controls/docmanager/pagelist/DmcColumnsProps.h"

#include "frame/control/TraceScope.h"
#include "platform/mfc/App.h"

constexpr LogChannel traceChannel = LogChannel::DocumentManager;

CDmcColumnsProps::CDmcColumnsProps()
    : CCustomPage({.dialog = IDD_DMCCOLUMNS,
                   .title = IDS_DMCCOLUMNS_TITLE,
                   .helpFile = IDS_DMCPROPS_HELPFILE,
                   .about = IDS_DMCPROPS_DOCSTRING,
                   .statusOnceApplied = PROPPAGESTATUS_CLEAN}) {}

LRESULT CDmcColumnsProps::OnInitDialog(UINT, WPARAM, LPARAM, BOOL&) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_MESSAGE(Detail, "DmcColumnsProps.OnInitDialog.");
    const CComPtr<IDmc> control = GetControl();
    m_bRead = control != nullptr;
    if (!m_bRead)
        return FALSE;
    m_list.SubclassWindow(GetDlgItem(IDC_DMCCOLUMNS_LIST));
    m_edit.SubclassWindow(GetDlgItem(IDC_DMCCOLUMNS_WIDTH));
    InitBasic(*control, GetDlgItem(IDC_DMCCOLUMNS_UP), GetDlgItem(IDC_DMCCOLUMNS_DOWN));
    return TRUE;
}

LRESULT CDmcColumnsProps::OnDestroy(UINT, WPARAM, LPARAM, BOOL&) {
    TRACE_MESSAGE(Detail, "DmcColumnsProps.OnDestroy.");
    if (m_list.m_hWnd) {
        UpdateWidth();
        m_list.UnsubclassWindow();
        m_edit.UnsubclassWindow();
    }
    return 0;
}

LRESULT CDmcColumnsProps::OnListNotify(int, NMHDR* pNMHDR, BOOL&) {
    if (pNMHDR->code == NM_CLICK)
        ListCtrlOnChange();
    else if (pNMHDR->code == LVN_ITEMCHANGED &&
             ListCtrlOnItemChanged(*reinterpret_cast<const NMLISTVIEW*>(pNMHDR)))
        SetDirty(TRUE);
    return 0;
}

LRESULT CDmcColumnsProps::OnCommandMove(WORD, WORD wID, HWND, BOOL&) {
    if (wID == IDC_DMCCOLUMNS_UP ? ButtonUpClicked() : ButtonDnClicked())
        SetDirty(TRUE);
    return 0;
}

LRESULT CDmcColumnsProps::Edit_OnCommand(WORD wNotifyCode, WORD, HWND, BOOL&) {
    switch (wNotifyCode) {
    case EN_SETFOCUS:
        EditWidthSetFocus();
        break;
    case EN_UPDATE:
        EditWidthUpdate();
        if (GetFocus() == m_edit.m_hWnd) // Enter applies the page without leaving the field
            SetDirty(TRUE);
        break;
    case EN_KILLFOCUS:
        if (UpdateWidth())
            SetDirty(TRUE);
    }
    return 0;
}

HRESULT CDmcColumnsProps::Apply() {
    TRACE_SCOPE("DmcColumnsProps.Apply");
    const CComPtr<IDmc> control = GetControl();
    if (!control || !m_bRead) {
        TRACE_MESSAGE(Error, "DmcColumnsProps.Apply: IDmc is NULL!");
        return trace.LogReturn(E_FAIL);
    }
    if (!WriteColumns(*control)) {
        TRACE_MESSAGE(Error, "DmcColumnsProps.Apply: HDmc is NULL!");
        return trace.LogReturn(E_FAIL);
    }
    if (m_edit.m_hWnd && GetFocus() == m_edit.m_hWnd) // the user may go on typing
        EditWidthSetFocus();
    SetApplied();
    return trace.LogReturn(S_OK);
}
