#include "controls/thumbnails/TvcProps.h"

#include "frame/control/TraceScope.h"
#include "platform/core/Machine.h"
#include "platform/mfc/App.h"
#include "platform/user/System.h"

constexpr LogChannel traceChannel = LogChannel::Thumbnails;

namespace {

struct Switch {
    int id;
    HRESULT (ITvc::*get)(VARIANT_BOOL*);
    HRESULT (ITvc::*put)(VARIANT_BOOL);
};
constexpr Switch switches[] = {
    {IDC_TVCPROPS_BORDER, &ITvc::get_BorderVisible, &ITvc::put_BorderVisible},
    {IDC_TVCPROPS_ALPHABLEND, &ITvc::get_EnableAlphaBlend, &ITvc::put_EnableAlphaBlend},
    {IDC_TVCPROPS_TOOLTIPS, &ITvc::get_EnableToolTips, &ITvc::put_EnableToolTips},
    {IDC_TVCPROPS_MULTICOLUMN, &ITvc::get_EnableMulticolumn, &ITvc::put_EnableMulticolumn},
    {IDC_TVCPROPS_DRAG, &ITvc::get_EnablePageDrag, &ITvc::put_EnablePageDrag},
    {IDC_TVCPROPS_DROPSAME, &ITvc::get_EnablePageDropFromSameDocument,
     &ITvc::put_EnablePageDropFromSameDocument},
    {IDC_TVCPROPS_DROPOTHER, &ITvc::get_EnablePageDropFromOtherDocument,
     &ITvc::put_EnablePageDropFromOtherDocument},
};

struct Unit {
    UINT nameId;
    eUnitType unit;
};
constexpr Unit units[] = {
    {IDS_TVCPROPS_POINTS, UT_POINTS},
    {IDS_TVCPROPS_INCHES, UT_INCHES},
    {IDS_TVCPROPS_CENTIMETERS, UT_CENTIMETERS},
};

} // namespace

CTvcProps::CTvcProps()
    : CCustomPage({.dialog = IDD_TVCPROPS,
                   .title = IDS_TVCPROPS_TITLE,
                   .helpFile = IDS_TVCPROPS_HELPFILE,
                   .about = IDS_TVCPROPS_DOCSTRING}),
      m_clrBackground(GetSysColor(COLOR_APPWORKSPACE)) {
    static_assert(std::size(switches) == switchCount);
    m_switches.fill(true);
}

// ---- showing ----------------------------------------------------------------------------------------------

LRESULT CTvcProps::OnInitDialog(UINT, WPARAM, LPARAM, BOOL&) {
    const CComPtr<ITvc> control = GetControl();
    if (!control)
        return 0;
    TRACE_MESSAGE(Detail, "TvcProps.OnInitDialog.");
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    for (int i = 0; i < switchCount; ++i) {
        const auto get = switches[i].get; // g++'s sanitizer misreads an index inside such a call
        VARIANT_BOOL value = VARIANT_FALSE;
        if (FAILED((control->*get)(&value)))
            return 0;
        m_switches[i] = value == VARIANT_TRUE;
        CheckDlgButton(switches[i].id, m_switches[i] ? BST_CHECKED : BST_UNCHECKED);
    }
    m_comboUnit.SubclassWindow(GetDlgItem(IDC_TVCPROPS_UNIT));
    m_comboColor.SubclassWindow(GetDlgItem(IDC_TVCPROPS_COLOR));

    if (FAILED(control->get_BackgroundColor(&m_clrBackground)))
        return 0;
    ShowColor();
    eUnitType unit;
    if (FAILED(control->get_MeasurementUnits(&unit)))
        return 0;
    m_nUnit = unit;
    ShowUnit();
    return 0;
}

// The automatic entry stands for the system's application background colour.
void CTvcProps::ShowColor() {
    m_comboColor.ShowWithAutomatic(m_clrBackground, GetSysColor(COLOR_APPWORKSPACE));
}

void CTvcProps::ShowUnit() {
    for (const Unit& row : units) {
        CString name;
        name.LoadString(row.nameId);
        m_comboUnit.SetItemData(m_comboUnit.AddString(name), DWORD_PTR(row.unit));
    }
    if (SelectComboItemByData(m_comboUnit, m_nUnit) < 0)
        m_comboUnit.SetCurSel(int(std::size(units)) - 1);
}

LRESULT CTvcProps::OnDestroy(UINT, WPARAM, LPARAM, BOOL&) {
    TRACE_MESSAGE(Detail, "TvcProps.OnDestroy.");
    for (CWnd* combo : {static_cast<CWnd*>(&m_comboUnit), static_cast<CWnd*>(&m_comboColor)})
        if (combo->m_hWnd)
            combo->UnsubclassWindow();
    return 0;
}

// ---- changing ---------------------------------------------------------------------------------------------

LRESULT CTvcProps::OnChange(WORD, WORD, HWND, BOOL&) {
    TRACE_MESSAGE(Detail, "TvcProps.OnChange.");
    for (int i = 0; i < switchCount; ++i)
        m_switches[i] = IsDlgButtonChecked(switches[i].id) == BST_CHECKED;
    SetDirty(TRUE);
    return 0;
}

LRESULT CTvcProps::OnCbnSelchangeComboColor(WORD, WORD, HWND, BOOL&) {
    TRACE_MESSAGE(Detail, "TvcProps.OnCbnSelchangeComboColor.");
    const COLORREF chosen = COLORREF(GetComboSelItemData(m_comboColor));
    m_clrBackground = chosen == m_comboColor.GetAutoColor() ? GetSysColor(COLOR_APPWORKSPACE) : chosen;
    SetDirty(TRUE);
    return 0;
}

LRESULT CTvcProps::OnCbnSelchangeComboUnittype(WORD, WORD, HWND, BOOL&) {
    TRACE_MESSAGE(Detail, "TvcProps.OnCbnSelchangeComboUnittype.");
    m_nUnit = GetComboSelItemData(m_comboUnit);
    SetDirty(TRUE);
    return 0;
}

HRESULT CTvcProps::Apply() {
    TRACE_SCOPE("TvcProps.Apply");
    const CComPtr<ITvc> control = GetControl();
    if (!control) {
        TRACE_MESSAGE(Error, "TvcProps.Apply: ITvc parameter is NULL!");
        return trace.LogReturn(S_FALSE);
    }
    for (int i = 0; i < switchCount; ++i) {
        const auto put = switches[i].put;
        (control->*put)(m_switches[i] ? VARIANT_TRUE : VARIANT_FALSE);
    }
    control->put_MeasurementUnits(eUnitType(m_nUnit));
    control->put_BackgroundColor(m_clrBackground);
    m_bDirty = FALSE; // the frame knows
    return trace.LogReturn(S_OK);
}
