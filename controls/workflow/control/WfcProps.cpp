/*
 * Shows the step flags as a list of check boxes and writes them back to the control when the page
 * is applied. OnInitDialog takes the control, adds a row for each flag it can read and keeps the
 * flag's DISPID as the row's item data. Apply walks the rows that are in the list, not the table,
 * so a flag that was left out at filling is left alone at applying. Until then a tick changes only
 * the list and marks the page as changed.
 */
#include "controls/workflow/control/WfcProps.h"

#include "frame/control/Platform.h"
#include "frame/control/PropertyTable.h"
#include "frame/control/ScopedValue.h"

constexpr LogChannel traceChannel = LogChannel::Workflow;

namespace {

constexpr int columnWidth = 300; // on a screen of 96 dpi

constexpr struct {
    // The order is that of the list on the screen, not that of the ids. There are 21 of the 25
    // flags here: the HummingBird and IManage ones are unknown to automation, which is the way
    // this page reaches the control.
    DISPID id;
    UINT text;
} rows[] = {
    {DISPID_WFC_SHOWLOADFILES, IDS_WFC_LOADFILES},
    {DISPID_WFC_SHOWSCANIMAGES, IDS_WFC_SCANIMAGES},
    {DISPID_WFC_SHOWLOADFROMSHAREPOINT, IDS_WFC_LOADFROMSHAREPOINT},
    {DISPID_WFC_SHOWLOADFROMFTP, IDS_WFC_LOADFROMFTP},
    {DISPID_WFC_SHOWLOADFROMODMA, IDS_WFC_LOADFROMODMA},
    {DISPID_WFC_SHOWLOADFROMLOTUSNOTES, IDS_WFC_LOADFROMLOTUSNOTES},
    {DISPID_WFC_SHOWOPENKWY, IDS_WFC_OPENKWY},
    {DISPID_WFC_SHOWENHANCEIMAGES, IDS_WFC_ENHANCEIMAGES},
    {DISPID_WFC_SHOWZONEIMAGES, IDS_WFC_ZONEIMAGES},
    {DISPID_WFC_SHOWRECOGNIZE, IDS_WFC_RECOGNIZE},
    {DISPID_WFC_SHOWCORRECTRESULT, IDS_WFC_CORRECTRESULT},
    {DISPID_WFC_SHOWSAVETOSHAREPOINT, IDS_WFC_SAVETOSHAREPOINT},
    {DISPID_WFC_SHOWSENDINMAIL, IDS_WFC_SENDINMAIL},
    {DISPID_WFC_SHOWSAVETOFTP, IDS_WFC_SAVETOFTP},
    {DISPID_WFC_SHOWSAVE, IDS_WFC_SAVE},
    {DISPID_WFC_SHOWSAVETOCLIPBOARD, IDS_WFC_SAVETOCLIPBOARD},
    {DISPID_WFC_SHOWSAVETOODMA, IDS_WFC_SAVETOODMA},
    {DISPID_WFC_SHOWSAVEASKWY, IDS_WFC_SAVEASKWY},
    {DISPID_WFC_SHOWLOADDIGITALCAMERAFILES, IDS_WFC_LOADDIGITALCAMERAFILES},
    {DISPID_WFC_SHOWMARKTEXT, IDS_WFC_MARKTEXT},
    {DISPID_WFC_SHOWEXTRACTFORMDATA, IDS_WFC_EXTRACTFORMDATA},
};

} // namespace

CWfcProps::CWfcProps()
    : CCustomPage({.dialog = IDD_WFCPROPS,
                   .title = IDS_WFCPROPS_TITLE,
                   .helpFile = IDS_WFCPROPS_HELPFILE,
                   .about = IDS_WFCPROPS_DOCSTRING,
                   .statusOnceApplied = PROPPAGESTATUS_CLEAN}) {}

std::optional<bool> CWfcProps::GetBoolProperty(DISPID id) const {
    CComVariant value;
    // A value of another type counts as unreadable; it is not converted.
    if (FAILED(GetProperty(id, value)) || value.vt != VT_BOOL)
        return {};
    // The same exact test as in CWfc::IsStepTypeShown, so a ticked box means that the assistant is
    // told yes.
    return value.boolVal == VARIANT_TRUE;
}

// CComVariant turns a bool into a VT_BOOL that holds VARIANT_TRUE or VARIANT_FALSE, and so meets
// that exact test.
void CWfcProps::PutBoolProperty(DISPID id, bool value) const { PutProperty(id, CComVariant(value)); }

// A flag that can't be read gets no row: applying would switch it off.
LRESULT CWfcProps::OnInitDialog(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "WfcProps.OnInitDialog.");
    // Leaving here keeps m_list without a window, which both OnDestroy and Apply check.
    if (!(m_spControl = GetControl()))
        return 0;
    // Makes this module's MFC state current, so that the strings below load from its own
    // resources.
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    const CScopedValue filling(m_bFilling, true);
    m_list.SubclassWindow(GetDlgItem(IDC_WFCPROPS_STEPS));
    // Has to come before the first SetCheck, since this style is what gives the rows their boxes.
    m_list.SetExtendedStyle(LVS_EX_CHECKBOXES);
    m_list.InsertColumn(0, u"", LVCFMT_LEFT, ground::onThisScreen(columnWidth));
    for (const auto& row : rows) {
        const std::optional<bool> shown = GetBoolProperty(row.id);
        if (!shown)
            continue;
        CString text;
        text.LoadString(row.text);
        // Inserting and ticking a row send LVN_ITEMCHANGED too; m_bFilling makes OnChange ignore
        // those.
        const int item = m_list.InsertItem(m_list.GetItemCount(), text);
        m_list.SetCheck(item, *shown);
        // A skipped flag makes list positions differ from table positions: without the second
        // flag, item 1 is rows[2]. The id kept here lets Apply do without the position.
        m_list.SetItemData(item, DWORD_PTR(row.id));
    }
    return TRUE;
}

// The window belongs to the dialog, so the MFC object only lets go of it and doesn't destroy it.
LRESULT CWfcProps::OnDestroy(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    if (m_list.m_hWnd)
        m_list.UnsubclassWindow();
    return 0;
}

// A box may be ticked with the mouse or with the space bar.
LRESULT CWfcProps::OnChange(int idCtrl, NMHDR* notification, BOOL& bHandled) {
    const auto& change = *reinterpret_cast<const NMLISTVIEW*>(notification);
    // The tick is held as a state image number: 0x1000 for an empty box and 0x2000 for a ticked
    // one, so a change leaves 0x3000 under the mask. Selecting or focusing a row changes only
    // lower bits and doesn't mark the page.
    if (!m_bFilling && ((change.uOldState ^ change.uNewState) & LVIS_STATEIMAGEMASK))
        SetDirty(TRUE);
    return 0;
}

HRESULT CWfcProps::Apply() {
    TRACE_SCOPE("WfcProps.Apply");
    // m_spControl is set in OnInitDialog, so applying before the page has been opened ends here.
    if (!m_spControl) {
        TRACE_MESSAGE(Error, "WfcProps.Apply: IWfc parameter is NULL!");
        return trace.LogReturn(E_FAIL);
    }
    for (int item = 0; m_list.m_hWnd && item < m_list.GetItemCount(); ++item)
        PutBoolProperty(DISPID(m_list.GetItemData(item)), m_list.GetCheck(item));
    SetApplied();
    return trace.LogReturn(S_OK);
}
