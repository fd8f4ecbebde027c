/*
 * Shows the column settings on a property page and writes them back to the control on Apply. The
 * handlers here pass window messages on to the shared CDmcPropsBasic code and call SetDirty when
 * it reports a real change. Edits stay in the page's own copy of the columns until Apply.
 * OnInitDialog has to attach the list and the width field and read the columns before the other
 * steps can work.
 */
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

LRESULT CDmcColumnsProps::OnInitDialog(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_MESSAGE(Detail, "DmcColumnsProps.OnInitDialog.");
    const CComPtr<IDmc> control = GetControl();
    m_bRead = control != nullptr;
    if (!m_bRead)
        return FALSE;
    // Both controls are attached before InitBasic, because its selection of the first row already
    // fills the width field through a notification.
    m_pList->SubclassWindow(GetDlgItem(IDC_DMCCOLUMNS_LIST));
    m_pEdit->SubclassWindow(GetDlgItem(IDC_DMCCOLUMNS_WIDTH));
    InitBasic(*control, GetDlgItem(IDC_DMCCOLUMNS_UP), GetDlgItem(IDC_DMCCOLUMNS_DOWN));
    return TRUE;
}

LRESULT CDmcColumnsProps::OnDestroy(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "DmcColumnsProps.OnDestroy.");
    // The list has no window if OnInitDialog found no control. Otherwise the typed width is taken
    // over while the field is still attached.
    if (m_pList->m_hWnd) {
        UpdateWidth();
        m_pList->UnsubclassWindow();
        m_pEdit->UnsubclassWindow();
    }
    return 0;
}

LRESULT CDmcColumnsProps::OnChange(int idCtrl, NMHDR* pNMHDR, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "DmcColumnsProps.OnChange.");
    ListCtrlOnChange();
    return 0;
}

LRESULT CDmcColumnsProps::OnItemChanged(int idCtrl, NMHDR* pNMHDR, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "DmcColumnsProps.OnItemChanged.");
    // Moving the selection alone leaves the page as it was; a changed check mark or a width taken
    // over on the way makes it dirty.
    if (ListCtrlOnItemChanged(*reinterpret_cast<const NMLISTVIEW*>(pNMHDR)))
        SetDirty(TRUE);
    return 0;
}

LRESULT CDmcColumnsProps::OnCommandUp(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "DmcColumnsProps.OnCommandUp.");
    if (ButtonUpClicked())
        SetDirty(TRUE);
    return 0;
}

LRESULT CDmcColumnsProps::OnCommandDn(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "DmcColumnsProps.OnCommandDn.");
    if (ButtonDnClicked())
        SetDirty(TRUE);
    return 0;
}

LRESULT CDmcColumnsProps::Edit_OnSetFocus(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "DmcColumnsProps.Edit_OnSetFocus.");
    EditWidthSetFocus();
    return 0;
}

LRESULT CDmcColumnsProps::Edit_OnCommand(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "DmcColumnsProps.Edit_OnCommand.");
    EditWidthUpdate();
    // Selecting a row also sets the field's text and so arrives here, but then the focus is
    // elsewhere and nothing counts as edited.
    if (GetFocus() == m_pEdit->m_hWnd) // Enter applies the page without leaving the field
        SetDirty(TRUE);
    return 0;
}

LRESULT CDmcColumnsProps::Edit_OnKillFocus(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "DmcColumnsProps.Edit_OnKillFocus.");
    if (UpdateWidth())
        SetDirty(TRUE);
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
    // WriteColumns has cleared the remembered column. With the focus still in the field no new
    // focus message comes, so the column must be set again or further typing would belong to none.
    if (m_pEdit->m_hWnd && GetFocus() == m_pEdit->m_hWnd) // the user may go on typing
        EditWidthSetFocus();
    SetApplied();
    return trace.LogReturn(S_OK);
}
