/*
 * Moves the control's settings between its IIvc interface and the dialogs of its property pages. A
 * page reads the values when its dialog opens, marks itself dirty when the user changes something,
 * and writes the values back in Apply. On the general and colour pages, tables pair dialog items
 * with getters and setters, so the same rows drive reading and writing. The tool bar, menu and
 * tool tip pages have no dialog code here: they hand the interface methods to their base classes.
 */
#include "controls/imageviewer/IvcProps.h"

#include "frame/control/TraceScope.h"
#include "frame/text/HLEColors.h"
#include "platform/mfc/App.h"
#include "platform/user/System.h"

constexpr LogChannel traceChannel = LogChannel::ImageViewer;

// ---- general ----------------------------------------------------------------------------------------------

namespace {

// Joins a check box to the pair of interface methods behind it. A new switch needs a row here and
// an id within the range that the page's message map watches, or else changing it would not mark
// the page dirty.
struct CSwitch {
    int nID;
    HRESULT (IIvc::*get)(VARIANT_BOOL*);
    HRESULT (IIvc::*put)(VARIANT_BOOL);
};
constexpr CSwitch switches[] = {
    // in the order in which they are applied
    {IDC_IVC_ZONES, &IIvc::get_ZonesVisible, &IIvc::put_ZonesVisible},
    {IDC_IVC_RECOMMENDED, &IIvc::get_RecommendedZoneVisible, &IIvc::put_RecommendedZoneVisible},
    {IDC_IVC_CREATING, &IIvc::get_EnableZoneCreating, &IIvc::put_EnableZoneCreating},
    {IDC_IVC_CHANGE, &IIvc::get_EnableZoneChange, &IIvc::put_EnableZoneChange},
    {IDC_IVC_BORDER, &IIvc::get_BorderVisible, &IIvc::put_BorderVisible},
    {IDC_IVC_ARROWS, &IIvc::get_ArrowsVisible, &IIvc::put_ArrowsVisible},
    {IDC_IVC_CUSTOMDRAWING, &IIvc::get_EnableCustomDrawing, &IIvc::put_EnableCustomDrawing},
    {IDC_IVC_PRINTDIALOG, &IIvc::get_EnablePrintDialog, &IIvc::put_EnablePrintDialog},
    {IDC_IVC_OVERVIEW, &IIvc::get_OverviewVisible, &IIvc::put_OverviewVisible},
    {IDC_IVC_PROGRESS, &IIvc::get_ProgressIndicationVisible, &IIvc::put_ProgressIndicationVisible},
};

// Joins a radio button to the one zoom factor it stands for. The percentages share a single button
// and take their factor from the list beside it.
struct CFit {
    int nID;
    IVCSPECZOOMFACTORS factor;
};
constexpr CFit fits[] = {
    {IDC_IVC_FIT_HORZ, IVC_FIT_HORZ},
    {IDC_IVC_FIT_VERT, IVC_FIT_VERT},
    {IDC_IVC_FIT_WINDOW, IVC_FIT_IN_WINDOW},
};
// The position in this table is also the position in the combo box, which is filled from it in
// this order. The combo box must therefore not sort: sorted as text, "100" would come first and be
// taken for 25 percent.
constexpr struct {
    LPCWSTR text;
    IVCSPECZOOMFACTORS factor;
} percents[] = {{u"25", IVC_FIT_25}, {u"50", IVC_FIT_50}, {u"75", IVC_FIT_75}, {u"100", IVC_FIT_100}};

} // namespace

CIvcPropsGeneral::CIvcPropsGeneral()
    : CCustomPage({IDD_IVC_GENERAL, IDS_IVC_PAGE_GENERAL, IDS_IVC_HELP_FILE, IDS_IVC_PAGE_ABOUT,
                   PROPPAGESTATUS_CLEAN}) {}

LRESULT CIvcPropsGeneral::OnInitDialog(UINT, WPARAM, LPARAM, BOOL&) {
    TRACE_MESSAGE(Detail, "IvcPropsGeneral.OnInitDialog.");
    for (const auto& percent : percents)
        SendDlgItemMessage(IDC_IVC_PERCENT, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(percent.text));
    // Selects 25 percent to begin with, so that the list has a value even when the zoom turns out
    // to be one of the fits.
    SendDlgItemMessage(IDC_IVC_PERCENT, CB_SETCURSEL, 0);
    const CComPtr<IIvc> control = GetControl();
    if (!control)
        return TRUE;
    // Holds if the getter fails without writing a value, so that ShowZoom has a factor it knows.
    IVCSPECZOOMFACTORS zoom = IVC_FIT_IN_WINDOW;
    control->get_Zoom(&zoom);
    ShowZoom(zoom);
    for (const CSwitch& each : switches) {
        // Set anew for each switch. A getter that fails and writes nothing leaves its box
        // unchecked and doesn't pass on the value of the switch before.
        VARIANT_BOOL value = VARIANT_FALSE;
        (control->*each.get)(&value);
        CheckDlgButton(each.nID, value == VARIANT_TRUE ? BST_CHECKED : BST_UNCHECKED);
    }
    return TRUE;
}

// Looks the factor up in both tables. For IVC_FIT_75 no fit matches, and entry 2 of the
// percentages checks the zoom button and is selected in the list. CB_SETCURSEL sends no
// CBN_SELCHANGE, so showing a value doesn't run OnPercent and mark the page dirty.
void CIvcPropsGeneral::ShowZoom(IVCSPECZOOMFACTORS factor) {
    for (const CFit& fit : fits)
        if (fit.factor == factor)
            CheckDlgButton(fit.nID, BST_CHECKED);
    for (WPARAM entry = 0; entry < std::size(percents); ++entry)
        if (percents[entry].factor == factor) {
            CheckDlgButton(IDC_IVC_ZOOM, BST_CHECKED);
            SendDlgItemMessage(IDC_IVC_PERCENT, CB_SETCURSEL, entry);
        }
}

// The reverse of ShowZoom. The fits are tried first; a percentage counts just when its button is
// checked. With no button checked the answer is fit in window.
IVCSPECZOOMFACTORS CIvcPropsGeneral::GetZoom() const {
    for (const CFit& fit : fits)
        if (IsDlgButtonChecked(fit.nID) == BST_CHECKED)
            return fit.factor;
    // CB_GETCURSEL returns -1 when nothing is selected, so the index is tested before it is used
    // on percents.
    const LRESULT entry = ::SendDlgItemMessage(m_hWnd, IDC_IVC_PERCENT, CB_GETCURSEL, 0, 0);
    return IsDlgButtonChecked(IDC_IVC_ZOOM) == BST_CHECKED && entry >= 0 ? percents[entry].factor
                                                                         : IVC_FIT_IN_WINDOW;
}

LRESULT CIvcPropsGeneral::OnChange(WORD, WORD, HWND, BOOL&) {
    SetDirty(TRUE);
    return 0;
}

// Whoever chooses a percentage wants it to hold.
LRESULT CIvcPropsGeneral::OnPercent(WORD nCode, WORD nID, HWND hControl, BOOL& bHandled) {
    // Checks the zoom button and clears the others between the two outer ids. The buttons of the
    // fits must keep their ids within this range, or two choices could be checked at once and
    // GetZoom would prefer the fit.
    CheckRadioButton(IDC_IVC_FIT_VERT, IDC_IVC_ZOOM, IDC_IVC_ZOOM);
    return OnChange(nCode, nID, hControl, bHandled);
}

HRESULT CIvcPropsGeneral::Apply() {
    TRACE_SCOPE("IvcPropsGeneral.Apply");
    const CComPtr<IIvc> control = GetControl();
    // Without a control nothing is written and SetApplied is not reached, so the page doesn't
    // count its changes as applied.
    if (!control) {
        TRACE_MESSAGE(Error, "IvcPropsGeneral.Apply: IIvc parameter is NULL!");
        return trace.LogReturn(S_OK);
    }
    control->put_Zoom(GetZoom());
    // Writes the switches whether or not the user touched them. A box counts as on just when it is
    // fully checked.
    for (const CSwitch& each : switches)
        (control->*each.put)(IsDlgButtonChecked(each.nID) == BST_CHECKED ? VARIANT_TRUE : VARIANT_FALSE);
    SetApplied();
    return trace.LogReturn(S_OK);
}

// ---- colours ----------------------------------------------------------------------------------------------

namespace {

// Has no dialog id, unlike CSwitch: the position in the table makes the link. Row 3, the table
// zones, belongs to m_aPickers[3] and to the dialog item IDC_IVC_COLOR_FIRST + 3.
struct CColor {
    HRESULT (IIvc::*get)(OLE_COLOR*);
    HRESULT (IIvc::*put)(OLE_COLOR);
};
constexpr CColor colors[] = {
    // in the order of the pickers
    {&IIvc::get_BackColor, &IIvc::put_BackColor},
    {&IIvc::get_TextZoneColor, &IIvc::put_TextZoneColor},
    {&IIvc::get_ImageZoneColor, &IIvc::put_ImageZoneColor},
    {&IIvc::get_TableZoneColor, &IIvc::put_TableZoneColor},
    {&IIvc::get_FormZoneColor, &IIvc::put_FormZoneColor},
    {&IIvc::get_AutoZoneColor, &IIvc::put_AutoZoneColor},
    {&IIvc::get_IgnoreZoneColor, &IIvc::put_IgnoreZoneColor},
    {&IIvc::get_VerticalTextZoneColor, &IIvc::put_VerticalTextZoneColor},
    {&IIvc::get_LeftVerticalTextZoneColor, &IIvc::put_LeftVerticalTextZoneColor},
    {&IIvc::get_RightVerticalTextZoneColor, &IIvc::put_RightVerticalTextZoneColor},
};
// Catches a picker without a row or a row without a picker. It can't see a wrong order, so a new
// colour must go to the same place in the table as its id has in the dialog.
static_assert(std::size(colors) == IDC_IVC_COLOR_LAST - IDC_IVC_COLOR_FIRST + 1);

} // namespace

CIvcPropsColor::CIvcPropsColor()
    : CCustomPage(
          {IDD_IVC_COLOR, IDS_IVC_PAGE_COLOR, IDS_IVC_HELP_FILE, IDS_IVC_PAGE_ABOUT, PROPPAGESTATUS_CLEAN}) {}

LRESULT CIvcPropsColor::OnInitDialog(UINT, WPARAM, LPARAM, BOOL&) {
    TRACE_MESSAGE(Detail, "IvcPropsColor.OnInitDialog.");
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    for (size_t i = 0; i < m_aPickers.size(); ++i) {
        CHLEColorComboBox& picker = m_aPickers[i];
        // The combo box was made by the dialog. Subclassing routes its messages through the picker
        // object without giving the object the window, which is why OnDestroy lets go of it again.
        picker.SubclassWindow(GetDlgItem(IDC_IVC_COLOR_FIRST + int(i)));
        // With the extended interface the down arrow opens the closed list and doesn't change the
        // selection.
        picker.SendMessage(CB_SETEXTENDEDUI, TRUE);
        picker.Fill(FALSE, FALSE);
    }
    // Comes after the loop, when the pickers have their windows and their lists are filled.
    Refresh();
    return TRUE;
}

// The pickers are members of the page and can outlive the dialog's windows, so they are detached
// while those still exist. The test skips pickers that were never attached.
LRESULT CIvcPropsColor::OnDestroy(UINT, WPARAM, LPARAM, BOOL&) {
    for (CHLEColorComboBox& picker : m_aPickers)
        if (picker.m_hWnd)
            picker.UnsubclassWindow();
    return 0;
}

// Runs when the dialog opens and again after Apply. Without a control the loop doesn't start, and
// a getter that fails leaves its picker as it was.
void CIvcPropsColor::Refresh() {
    TRACE_MESSAGE(Detail, "IvcPropsColor.Refresh.");
    const CComPtr<IIvc> control = GetControl();
    for (size_t i = 0; control && i < m_aPickers.size(); ++i) {
        const auto get = colors[i].get; // g++'s sanitizer misreads an index inside such a call
        OLE_COLOR color = 0;
        if (SUCCEEDED((control->*get)(&color)))
            m_aPickers[i].SetColor(color);
    }
}

// The picker needs the notification too.
LRESULT CIvcPropsColor::OnChange(WORD, WORD, HWND, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "IvcPropsColor.OnChange.");
    SetDirty(TRUE);
    // Lets the message map go on after this handler, so the notification reaches
    // CMfcMsgReflection, the last entry of the map.
    bHandled = FALSE;
    return 0;
}

HRESULT CIvcPropsColor::Apply() {
    TRACE_SCOPE("IvcPropsColor.Apply");
    const CComPtr<IIvc> control = GetControl();
    if (!control) {
        TRACE_MESSAGE(Error, "IvcPropsColor.Apply: IIvc parameter is NULL!");
        return trace.LogReturn(S_OK);
    }
    for (size_t i = 0; i < m_aPickers.size(); ++i) {
        const auto put = colors[i].put;
        // A picker without a window or without a selection is passed over, and the control keeps
        // that colour. The selected item's data is the colour, and it goes through
        // ResolveAutoColor before it is put.
        if (m_aPickers[i].m_hWnd && m_aPickers[i].GetCurSel() >= 0)
            (control->*put)(ResolveAutoColor(COLORREF(GetComboSelItemData(m_aPickers[i]))));
    }
    // Reads the colours back, so the pickers show what the control really holds, even where a
    // setter refused a value.
    Refresh();
    SetApplied();
    return trace.LogReturn(S_OK);
}

// ---- tool bar and menu ------------------------------------------------------------------------------------

CIvcPropsCommand::CIvcPropsCommand(UINT nDialog, UINT nTitle, const CProperties& properties)
    : CCommandPage({nDialog, nTitle, 0, 0, PROPPAGESTATUS_CLEAN}, properties) {}

CIvcPropsToolbar::CIvcPropsToolbar()
    : CIvcPropsCommand(IDD_IVC_TOOLBAR, IDS_PAGE_TOOLBAR,
                       {&IIvc::get_ToolbarButtons,
                        &IIvc::put_ToolbarButtons,
                        &IIvc::get_ToolbarVisible,
                        &IIvc::put_ToolbarVisible,
                        {"IvcPropsToolbar", traceChannel}}) {}

CIvcPropsMenu::CIvcPropsMenu()
    : CIvcPropsCommand(IDD_IVC_MENU, IDS_PAGE_MENU,
                       {&IIvc::get_MenuItems,
                        &IIvc::put_MenuItems,
                        &IIvc::get_MenuVisible,
                        &IIvc::put_MenuVisible,
                        {"IvcPropsMenu", traceChannel}}) {}

// Unknown commands are no groups, and the test for null must come before nID is read. An index of
// 0 also means no group; group indexes count from 1.
BOOL CIvcPropsCommand::IsGroup(LONG command) {
    const CImageCommand* found = FindImageCommand(command);
    return found && GetImageGroupIndex(found->nID) > 0;
}

// ---- tool tips --------------------------------------------------------------------------------------------

CIvcPropsTooltips::CIvcPropsTooltips()
    : CPropsTooltips({IDD_IVC_TOOLTIPS, IDS_PAGE_TOOLTIPS, IDS_IVC_HELP_FILE, IDS_IVC_PAGE_ABOUT,
                      PROPPAGESTATUS_CLEAN}) {}

// By COM's rules the array handed out here belongs to the caller, who has to destroy it.
HRESULT CIvcPropsTooltips::GetTooltips(IIvc* control, SAFEARRAY** tooltips) {
    TRACE_MESSAGE(Detail, "IvcPropsTooltips.GetTooltips.");
    return control->get_Tooltips(tooltips);
}
// The array remains the caller's: the control gets it for the duration of the call.
HRESULT CIvcPropsTooltips::PutTooltips(IIvc* control, SAFEARRAY* tooltips) {
    TRACE_MESSAGE(Detail, "IvcPropsTooltips.PutTooltips.");
    return control->put_Tooltips(tooltips);
}
