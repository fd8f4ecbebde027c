/*
 * Holds the workflow viewer's two property pages, one for layout and switches and one for colours.
 * The general page keeps the layout in m_eMode, which its list and its label box change together,
 * and reads the other boxes only when it is applied. The colour page leaves its rows to the list
 * control and serves as its callback: the list asks for and sets colours by DISPID, and the
 * methods at the end pass that on to the viewer or to its colour helper. On both pages Apply needs
 * a control and skips a page without windows.
 */
#include "controls/workflow/viewer/WfvProps.h"

#include "frame/control/Platform.h"
#include "frame/control/PropertyTable.h"

constexpr LogChannel traceChannel = LogChannel::WorkflowViewer;

namespace {

// The entries of the layout list.
constexpr struct {
    UINT text;
    // The list entry and the label box together choose one of the two. The mixed layout has the
    // same mode in both places, so the box makes no difference there.
    EViewerMode labelled, unlabelled;
} layouts[] = {
    {IDS_WFVGENERAL_MIXED, MD_MIXED, MD_MIXED},
    {IDS_WFVGENERAL_HORIZONTAL, MD_STATION_H, MD_STATION_H_NOLABEL},
    {IDS_WFVGENERAL_VERTICAL, MD_STATION_V, MD_STATION_V_NOLABEL},
};

constexpr struct {
    int id;
    // Pointers to the interface's methods, so that one loop can read all the switches and another
    // can write them.
    HRESULT (IWfvc::*get)(VARIANT_BOOL*);
    HRESULT (IWfvc::*put)(VARIANT_BOOL);
} switches[] = {
    {IDC_WFVGENERAL_BORDER, &IWfvc::get_BorderVisible, &IWfvc::put_BorderVisible},
    {IDC_WFVGENERAL_TABSTOP, &IWfvc::get_TabStop, &IWfvc::put_TabStop},
    {IDC_WFVGENERAL_ELASTIC, &IWfvc::get_ElasticStations, &IWfvc::put_ElasticStations},
};

// Marks a row that has only one colour. It equals DISPID_UNKNOWN, so it can't be the id of a
// property.
constexpr DISPID noColor = -1;
constexpr struct {
    UINT title;
    DISPID first, second;
} colorRows[] = {
    {IDS_WFVCOLOR_BACKGROUND, noColor, DISPID_WFVC_VIEWBKCLR},
    {IDS_WFVCOLOR_GRIDLINES, DISPID_WFVC_GRIDLINECLR, noColor},
    {IDS_WFVCOLOR_ARROWS, DISPID_WFVC_ARROWCLR, noColor},
    {IDS_WFVCOLOR_TOOLTIPS, DISPID_WFVC_TOOLTIPTEXTCLR, DISPID_WFVC_TOOLTIPBKCLR},
    {IDS_WFVCOLOR_STATIONS, DISPID_WFVC_STATIONTEXTCLR, DISPID_WFVC_STATIONPIPECLR},
    {IDS_WFVCOLOR_STATIONPROGRESS, DISPID_WFVC_STATIONPROGRESSCLR, DISPID_WFVC_STATIONPROGRESSTEXTCLR},
    {IDS_WFVCOLOR_OBJECTS, DISPID_WFVC_OBJECTTEXTCLR, noColor},
    {IDS_WFVCOLOR_SELECTEDOBJECT, DISPID_WFVC_SELECTEDOBJECTTEXTCLR, noColor},
    {IDS_WFVCOLOR_OBJECTPROGRESS, DISPID_WFVC_OBJECTPROGRESSTEXTCLR, DISPID_WFVC_OBJECTPROGRESSCLR},
};

constexpr int listRoom = 200, pickerHeight = 14; // on a screen of 96 dpi
constexpr DWORD bothColors = 3;

constexpr CustomPageFacts FactsOf(UINT dialog, UINT title) {
    return {dialog, title, IDS_WFVPROPS_HELPFILE, IDS_WFVPROPS_DOCSTRING, PROPPAGESTATUS_CLEAN};
}

CString Text(UINT id) {
    CString text;
    text.LoadString(id);
    return text;
}

} // namespace

// ---- general ----

CWfvGeneralProps::CWfvGeneralProps() : CCustomPage(FactsOf(IDD_WFVGENERAL, IDS_WFVGENERAL_TITLE)) {}

LRESULT CWfvGeneralProps::OnInitDialog(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "WfvGeneralProps.OnInitDialog.");
    const CComPtr<IWfvc> control = GetControl();
    if (!control)
        return TRUE;
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    CWindow list = GetDlgItem(IDC_WFVGENERAL_LAYOUT);
    for (const auto& layout : layouts)
        list.SendMessage(CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(Text(layout.text).GetString()));
    // Has to come first, since UpdateViewerCtrls sets the list and the boxes from m_eMode.
    control->get_ViewerMode(&m_eMode);
    UpdateViewerCtrls();
    RECT place;
    list.GetWindowRect(&place);
    // The height set for a combo box includes its drop-down list, while the rectangle just read is
    // that of the closed box. At 96 dpi a closed height of 24 becomes 224; the width stays.
    list.SetWindowPos(nullptr, 0, 0, place.right - place.left,
                      place.bottom - place.top + ground::onThisScreen(listRoom), SWP_NOMOVE | SWP_NOZORDER);
    // Runs after UpdateViewerCtrls, which clears the elastic box in the mixed layout. The box thus
    // shows the viewer's own setting even when it is greyed, and applying an untouched page writes
    // that setting back.
    for (const auto& row : switches)
        if (VARIANT_BOOL value = VARIANT_FALSE;
            SUCCEEDED((control->*row.get)(&value)) && value == VARIANT_TRUE)
            CheckDlgButton(row.id, BST_CHECKED);
    return TRUE;
}

// A mode that the list doesn't offer leaves the list as it is.
void CWfvGeneralProps::UpdateViewerCtrls() {
    const bool mixed = m_eMode == MD_MIXED;
    ::EnableWindow(GetDlgItem(IDC_WFVGENERAL_NOLABELS), !mixed);
    ::EnableWindow(GetDlgItem(IDC_WFVGENERAL_ELASTIC), !mixed);
    // Ticked for each mode other than the mixed one and the two with labels, so also for a mode
    // that the list doesn't offer.
    CheckDlgButton(IDC_WFVGENERAL_NOLABELS, !mixed && m_eMode != MD_STATION_H && m_eMode != MD_STATION_V);
    // Choosing the mixed layout therefore also turns ElasticStations off when the page is applied.
    if (mixed)
        CheckDlgButton(IDC_WFVGENERAL_ELASTIC, BST_UNCHECKED);
    for (size_t i = 0; i < std::size(layouts); ++i)
        if (m_eMode == layouts[i].labelled || m_eMode == layouts[i].unlabelled)
            SendDlgItemMessage(IDC_WFVGENERAL_LAYOUT, CB_SETCURSEL, i);
}

LRESULT CWfvGeneralProps::OnChange(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled) {
    // With nothing selected the answer is CB_ERR, -1, which becomes the largest size_t and fails
    // the test, so m_eMode keeps its value. With entry 1 and the label box ticked the mode becomes
    // MD_STATION_H_NOLABEL.
    if (const size_t i = size_t(SendDlgItemMessage(IDC_WFVGENERAL_LAYOUT, CB_GETCURSEL));
        i < std::size(layouts))
        m_eMode = IsDlgButtonChecked(IDC_WFVGENERAL_NOLABELS) ? layouts[i].unlabelled : layouts[i].labelled;
    // The new mode may grey the two boxes or free them again.
    UpdateViewerCtrls();
    SetDirty(TRUE);
    return 0;
}

// These boxes are not copied to a member; Apply reads them from the dialog.
LRESULT CWfvGeneralProps::OnChangeCheck(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled) {
    SetDirty(TRUE);
    return 0;
}

HRESULT CWfvGeneralProps::Apply() {
    TRACE_SCOPE("WfvGeneralProps.Apply");
    const CComPtr<IWfvc> control = GetControl();
    if (!control) {
        TRACE_MESSAGE(Error, "WfvGeneralProps.Apply: IWfvc parameter is NULL!");
        return trace.LogReturn(E_FAIL);
    }
    if (m_hWnd) { // a page that was never opened has nothing to say
        // m_eMode and not the list is written, so a mode that the list doesn't offer goes back to
        // the viewer unchanged.
        control->put_ViewerMode(m_eMode);
        for (const auto& row : switches)
            (control->*row.put)(ToVariantBool(IsDlgButtonChecked(row.id) == BST_CHECKED));
    }
    SetApplied();
    return trace.LogReturn(S_OK);
}

// ---- colours ----

CWfvColorProps::CWfvColorProps() : CCustomPage(FactsOf(IDD_WFVCOLOR, IDS_WFVCOLOR_TITLE)) {}

// Ties the MFC objects to the dialog's windows. Until this has run their m_hWnd is null, which is
// what Apply and OnDestroy go by.
void CWfvColorProps::AttachControls() {
    m_listColors.SubclassWindow(GetDlgItem(IDC_WFVCOLOR_LIST));
    m_cmbColor1.SubclassWindow(GetDlgItem(IDC_WFVCOLOR_FIRST));
    m_cmbColor2.SubclassWindow(GetDlgItem(IDC_WFVCOLOR_SECOND));
}

LRESULT CWfvColorProps::OnInitDialog(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "WfvColorProps.OnInitDialog.");
    if (!GetControl())
        return TRUE;
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    AttachControls();
    for (CColorPropertCombobox* picker : {&m_cmbColor1, &m_cmbColor2}) {
        picker->Fill(TRUE, TRUE);
        // An index of -1 means the closed field of the combo box and not the rows of its drop-down
        // list.
        picker->SetItemHeight(-1, UINT(ground::onThisScreen(pickerHeight)));
        picker->SetExtendedUI();
        picker->m_pColorList = &m_listColors;
    }
    // The list and the pickers point to each other, and the list also points to this page. All of
    // them are members of the page or the page itself, so nothing here is owned or has to be
    // released.
    m_listColors.m_hwndLabelClr1 = GetDlgItem(IDC_WFVCOLOR_FIRSTLABEL);
    m_listColors.m_hwndLabelClr2 = GetDlgItem(IDC_WFVCOLOR_SECONDLABEL);
    m_listColors.m_pComboClr1 = &m_cmbColor1;
    m_listColors.m_pComboClr2 = &m_cmbColor2;
    m_listColors.m_pColorCallback = this;
    m_listColors.InsertColumn(0, u"Items", LVCFMT_LEFT);
    m_listColors.SetExtendedStyle(m_listColors.GetExtendedStyle() | LVS_EX_FULLROWSELECT);
    for (const auto& row : colorRows)
        m_listColors.AddColorItem(Text(row.title), Text(IDS_WFVCOLOR_FIRST), Text(IDS_WFVCOLOR_SECOND),
                                  row.first, row.second, bothColors);
    // Measured after the rows are in, so that a vertical scroll bar, if they need one, is already
    // taken off the width.
    RECT client;
    m_listColors.GetClientRect(&client);
    m_listColors.SetColumnWidth(0, client.right);
    return TRUE;
}

LRESULT CWfvColorProps::OnDestroy(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    if (m_listColors.m_hWnd)
        m_listColors.DestroyWindow(); // while it is still attached, so that it frees its rows
    // The pickers only let go of their windows, which the dialog destroys itself.
    for (CWnd* picker : {&m_cmbColor2, &m_cmbColor1})
        if (picker->m_hWnd)
            picker->UnsubclassWindow();
    return 1;
}

// The notification travels on to the picker, which stores the choice in the selected row.
LRESULT CWfvColorProps::OnChange(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled) {
    SetDirty(TRUE);
    bHandled = FALSE;
    return 1;
}

LRESULT CWfvColorProps::OnResetDefaults(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled) {
    m_listColors.SetAllToDefaults();
    SetDirty(TRUE);
    return 1;
}

HRESULT CWfvColorProps::Apply() {
    TRACE_SCOPE("WfvColorProps.Apply");
    if (!GetControl()) {
        TRACE_MESSAGE(Error, "WfvColorProps.Apply: Wfvc parameter is NULL!");
        return trace.LogReturn(E_FAIL);
    }
    // A page that was never opened has no rows to save, and applying it still succeeds.
    if (m_listColors.m_hWnd)
        m_listColors.SaveColorItems();
    SetApplied();
    return trace.LogReturn(S_OK);
}

BOOL CWfvColorProps::GetColor(LONG id, COLORREF* color) {
    CComVariant value;
    // On failure the caller's colour is left as it was.
    if (!color || FAILED(GetProperty(id, value)))
        return FALSE;
    *color = COLORREF(value.lVal);
    return TRUE;
}

BOOL CWfvColorProps::SetColor(LONG id, COLORREF color) { return SUCCEEDED(PutProperty(id, ULONG(color))); }

BOOL CWfvColorProps::IsAutoColor(LONG id, BOOL* automatic) {
    // The helper is a second interface of the same control. If there is no control or it lacks the
    // interface, the pointer is null and the answer is FALSE, with the caller's value untouched.
    const CComQIPtr<IHWfvcColorHelper> helper(GetControl());
    VARIANT_BOOL answer = VARIANT_FALSE;
    if (!automatic || !helper || FAILED(helper->IsColorAuto(id, &answer)))
        return FALSE;
    *automatic = answer == VARIANT_TRUE;
    return TRUE;
}

// The view hears only of colours that are set, so an automatic one is set first.
BOOL CWfvColorProps::ResetAutoColor(LONG id, BOOL automatic) {
    // Nothing is set when the colour is to stop being automatic, or when its automatic value can't
    // be read; the mark below is still changed. The return value tells of the mark alone.
    if (COLORREF color; automatic && GetAutoColor(id, &color))
        SetColor(id, color);
    const CComQIPtr<IHWfvcColorHelper> helper(GetControl());
    return helper && SUCCEEDED(helper->SetColorAuto(id, ToVariantBool(automatic)));
}

// ResetAutoColor calls this before the colour is marked, so it asks for the automatic value and
// not for the one in use.
BOOL CWfvColorProps::GetAutoColor(LONG id, COLORREF* color) {
    const CComQIPtr<IHWfvcColorHelper> helper(GetControl());
    return color && helper && SUCCEEDED(helper->GetColorAutoValue(id, color));
}
