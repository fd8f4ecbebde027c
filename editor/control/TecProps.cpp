/*
 * Carries the control's properties to the controls of its property pages and back through ITec.
 * Most of the work is done by tables that pair a dialog control with a getter and a putter. The
 * first three pages share one course: they prepare their controls, fill them from the control,
 * mark themselves dirty on a change by the user, and on Apply put the values and read them back. A
 * flag set while they are being filled keeps that filling from counting as a change. The pages for
 * commands and tool tips only hand their ids and property functions to their base classes.
 */
#include "editor/control/TecProps.h"

#include "editor/control/Tec.h"
#include "frame/control/ResourceIds.h"
#include "frame/control/ScopedValue.h"
#include "frame/text/HLEColors.h"
#include "platform/widgets/TrackBar.h"

#include <span>

constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

// The help file and the about text are the same for all pages. The last argument is the status
// after applying: CLEAN for the first three, VALIDATE for the others.
constexpr CustomPageFacts PageFacts(UINT nDialog, UINT nTitle, DWORD dwStatusOnceApplied) {
    return {nDialog, nTitle, IDS_TEC_HELP_FILE, IDS_TEC_PAGE_ABOUT, dwStatusOnceApplied};
}

// A box in the indeterminate state counts as not checked.
bool IsChecked(CWindow& page, int nID) { return page.IsDlgButtonChecked(nID) == BST_CHECKED; }
void Check(CWindow& page, int nID, bool bChecked) {
    page.CheckDlgButton(nID, bChecked ? BST_CHECKED : BST_UNCHECKED);
}

// A check box and its property.
struct CSwitch {
    int nID;
    // Pointers to interface members, so that one loop can serve every switch.
    HRESULT (ITec::*get)(VARIANT_BOOL*);
    HRESULT (ITec::*put)(VARIANT_BOOL);
};
// Both names are built from one word, so a getter can't be paired with another property's putter:
// ReadOnly gives get_ReadOnly and put_ReadOnly.
#define SWITCH(id, Property)                                                                                 \
    CSwitch { id, &ITec::get_##Property, &ITec::put_##Property }

void ShowSwitches(CWindow& page, ITec& control, std::span<const CSwitch> switches) {
    for (const CSwitch& each : switches) {
        // Stays false, and so shows as not checked, if the getter fails without writing.
        VARIANT_BOOL bOn = VARIANT_FALSE;
        (control.*each.get)(&bOn);
        Check(page, each.nID, bOn == VARIANT_TRUE);
    }
}
void PutSwitches(CWindow& page, ITec& control, std::span<const CSwitch> switches) {
    // Puts every switch in the order of the table, changed or not, and doesn't look at the
    // results.
    for (const CSwitch& each : switches)
        (control.*each.put)(ToVariantBool(IsChecked(page, each.nID)));
}

// Radio buttons whose ids follow one another, for the values from 0.
struct CChoice {
    // The value is the distance from the first id, so the ids must follow the order of the
    // enumeration.
    int nFirstID, nLastID;
    LONG lOtherwise; // when none is checked

    void Show(CWindow& page, LONG lValue) const {
        // Each button is set, not just the right one, so the old choice is cleared; a value
        // outside the range leaves none checked.
        for (int nID = nFirstID; nID <= nLastID; ++nID)
            Check(page, nID, nID - nFirstID == lValue);
    }
    LONG Read(CWindow& page) const {
        for (int nID = nFirstID; nID <= nLastID; ++nID)
            if (IsChecked(page, nID))
                return nID - nFirstID;
        return lOtherwise;
    }
};

} // namespace

// ---- what the first three pages share ----

CTecPage::CTecPage(const char* szName, UINT nDialog, UINT nTitle)
    : CCustomPage(PageFacts(nDialog, nTitle, PROPPAGESTATUS_CLEAN)), m_szName(szName) {}

LRESULT CTecPage::OnInitDialog(UINT, WPARAM, LPARAM, BOOL&) {
    TRACE_MESSAGE(Detail, m_szName, ".OnInitDialog.");
    // Makes this module's state current until the function ends, so MFC looks for resources here
    // and not in the host.
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    PrepareControls();
    // Follows the preparation, as a slider would otherwise cut its value to the range it had
    // before.
    Refresh();
    return TRUE;
}

void CTecPage::Refresh() {
    const CComPtr<ITec> pControl = GetControl();
    if (!pControl)
        return;
    TRACE_MESSAGE(Detail, m_szName, ".Refresh.");
    // Filling the controls sends change messages back to the page. OnChange and OnHScroll see the
    // flag and don't mark it dirty; it is restored on leaving.
    const CScopedValue refreshing(m_bRefreshing, true);
    ShowProperties(*pControl);
}

LRESULT CTecPage::OnChange(WORD, WORD, HWND, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, m_szName, ".OnChange.");
    if (!m_bRefreshing)
        SetDirty(TRUE);
    bHandled = FALSE; // a colour picker wants to hear of it, too
    return 0;
}

// A page that was never shown has no controls to take values from.
HRESULT CTecPage::Apply() {
    const CStringA strScope = CStringA(m_szName) + ".Apply";
    TRACE_SCOPE(strScope);
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    const CComPtr<ITec> pControl = GetControl();
    if (!pControl && IDD == IDD_TEC_GENERAL)
        TRACE_MESSAGE(Error, "TecPropsGeneral.Apply: ITec parameter is NULL!");
    if (pControl && m_hWnd) {
        PutProperties(*pControl);
        // Reads everything back, so the page shows what the control made of the values, for
        // example the old format when the command for a new one was refused.
        Refresh();
        SetApplied();
    }
    return trace.LogReturn(S_OK);
}

// ---- general ----

namespace {

// The radio buttons bear the ids of the editor's view commands, the ones that SetFormat counts on
// from ID_TEC_VIEW_PLAINTEXT.
constexpr CChoice formats{ID_TEC_VIEW_PLAINTEXT, ID_TEC_VIEW_FACSIVIEW, TEC_FMT_FACSIVIEW};
constexpr CChoice units{ID_TEC_MMTUNIT_INCHES, ID_TEC_MMTUNIT_PICAS, TEC_MMT_INCHES};
constexpr LONG usualZoom = 100;

constexpr CSwitch displaySwitches[] = {
    SWITCH(ID_TEC_TOGGLE_NONPRCHARS, NonPrintingCharsVisible),
    SWITCH(ID_TEC_TOGGLE_HEADERFOOTER, HeaderFooterVisible),
    SWITCH(ID_TEC_TOGGLE_READINGORDER, ReadingOrderVisible),
    SWITCH(ID_TEC_TOGGLE_RULERBAR, RulerVisible),
    SWITCH(ID_TEC_TOGGLE_FORMATBAR, FormattingToolbarVisible),
    SWITCH(ID_TEC_TOGGLE_FORMDRAWINGBAR, FormDrawingToolbarVisible),
    SWITCH(ID_TEC_TOGGLE_FORMARRANGEBAR, FormArrangementToolbarVisible),
    SWITCH(ID_TEC_TOGGLE_MARKTEXTBAR, MarkTextToolbarVisible),
    SWITCH(ID_TEC_TOGGLE_CHARMAPBAR, CharacterMapVisible),
    SWITCH(IDC_TEC_BORDER, BorderVisible),
    SWITCH(IDC_TEC_PRINTDIALOG, EnablePrintDialog),
};
// Apart from displaySwitches because PutProperties has to put these before the format.
constexpr CSwitch editingSwitches[] = {
    SWITCH(ID_TEC_TOGGLE_WORDWRAP, EnableWordWrap),
    SWITCH(ID_TEC_FORM_TOGGLE_HILITE, HighlightFillableFields),
    SWITCH(IDC_TEC_READONLY, ReadOnly),
};

} // namespace

// Three digits, so at most 999 can be typed.
void CTecPropsGeneral::PrepareControls() { SendDlgItemMessage(IDC_TEC_ZOOM_PERCENT, EM_LIMITTEXT, 3); }

void CTecPropsGeneral::ShowProperties(ITec& control) {
    TECFORMATS eFormat = TEC_FMT_FACSIVIEW;
    control.get_Format(&eFormat);
    formats.Show(*this, eFormat);

    LONG lZoom = usualZoom;
    control.get_Zoom(&lZoom);
    Check(*this, ID_TEC_ZOOM_PAGEWIDTH, lZoom == TEC_ZOOM_PAGEWIDTH);
    Check(*this, ID_TEC_ZOOM_WHOLEPAGE, lZoom == TEC_ZOOM_WHOLEPAGE);
    // Any zoom above 0 is a percentage: 150 checks this button and fills the box with 150.
    // Otherwise the box offers 100.
    Check(*this, IDC_TEC_ZOOM, lZoom > 0);
    SetDlgItemInt(IDC_TEC_ZOOM_PERCENT, UINT(lZoom > 0 ? lZoom : usualZoom), FALSE);

    ShowSwitches(*this, control, displaySwitches);
    TECMEASUREMENTS eUnit = TEC_MMT_INCHES;
    control.get_Measurement(&eUnit);
    units.Show(*this, eUnit);
    ShowSwitches(*this, control, editingSwitches);
}

// The box for word wrap holds for the present format, so it is read before that changes: leaving plain text,
// which never wraps, brings word wrap back.
void CTecPropsGeneral::PutProperties(ITec& control) {
    PutSwitches(*this, control, editingSwitches);
    control.put_Format(TECFORMATS(formats.Read(*this)));
    // An empty or unreadable box gives 0, just as a typed 0 does, and both end as 100 below. The
    // box counts only when neither fitting button is checked.
    const LONG lPercent = LONG(GetDlgItemInt(IDC_TEC_ZOOM_PERCENT, nullptr, TRUE));
    control.put_Zoom(IsChecked(*this, ID_TEC_ZOOM_PAGEWIDTH)   ? TEC_ZOOM_PAGEWIDTH
                     : IsChecked(*this, ID_TEC_ZOOM_WHOLEPAGE) ? TEC_ZOOM_WHOLEPAGE
                     : lPercent != 0                           ? lPercent
                                                               : usualZoom);
    PutSwitches(*this, control, displaySwitches);
    control.put_Measurement(TECMEASUREMENTS(units.Read(*this)));
}

// ---- proofing ----

namespace {

constexpr CSwitch proofingSwitches[] = {
    SWITCH(IDC_TEC_MARKERS, MarkersVisible),
    SWITCH(ID_TEC_TOGGLE_PROOFBAR, ProofingBarVisible),
    SWITCH(IDC_TEC_NONDICTMARKING, EnableNondictWordMarking),
    SWITCH(IDC_TEC_SKILLGRAFT, EnableSkillgraft),
    SWITCH(IDC_TEC_VERIFIER, EnableVerifier),
    SWITCH(IDC_TEC_ZONEVALIDATION, ZoneValidationMode),
};
constexpr struct {
    // Each box stands for a kind in the ProofStopOn mask, so several can be checked at once.
    int nID;
    LONG lKind;
} stops[] = {
    {IDC_TEC_STOP_SUSPECTWORD, TEC_PROOF_SUSPECTWORD},
    {IDC_TEC_STOP_NONDICTWORD, TEC_PROOF_NONDICTWORD},
    {IDC_TEC_STOP_REJECTCHAR, TEC_PROOF_REJECTCHAR},
    {IDC_TEC_STOP_SUSPECTCHAR, TEC_PROOF_SUSPECTCHAR},
};

} // namespace

void CTecPropsProofing::PrepareControls() {
    // The low word is the least position, the high word the greatest.
    SendDlgItemMessage(IDC_TEC_THRESHOLD, TBM_SETRANGE, FALSE, MAKELPARAM(0, LLE_DOUBT_MOST));
}

LONG CTecPropsProofing::GetThreshold() { return LONG(SendDlgItemMessage(IDC_TEC_THRESHOLD, TBM_GETPOS)); }

void CTecPropsProofing::ShowThreshold(LONG lThreshold) {
    CString strLabel;
    strLabel.Format(u"(%d)", lThreshold);
    SetDlgItemText(IDC_TEC_THRESHOLD_VALUE, strLabel);
}

void CTecPropsProofing::ShowProperties(ITec& control) {
    ShowSwitches(*this, control, proofingSwitches);
    LONG lStopOn = 0, lThreshold = 0;
    control.get_ProofStopOn(&lStopOn);
    for (const auto& stop : stops)
        Check(*this, stop.nID, lStopOn & stop.lKind);
    control.get_SuspectCharConfidenceThreshold(&lThreshold);
    SendDlgItemMessage(IDC_TEC_THRESHOLD, TBM_SETPOS, TRUE, lThreshold);
    // Called directly because setting a slider's position by message sends no WM_HSCROLL.
    ShowThreshold(lThreshold);
}

void CTecPropsProofing::PutProperties(ITec& control) {
    PutSwitches(*this, control, proofingSwitches);
    LONG lStopOn = 0;
    // Builds the mask from nothing, so unchecked kinds drop out. With no box checked it is 0, and
    // ProofFindNext then finds nothing.
    for (const auto& stop : stops)
        lStopOn |= IsChecked(*this, stop.nID) ? stop.lKind : 0;
    control.put_ProofStopOn(lStopOn);
    control.put_SuspectCharConfidenceThreshold(GetThreshold());
}

LRESULT CTecPropsProofing::OnHScroll(UINT, WPARAM, LPARAM, BOOL&) {
    TRACE_MESSAGE(Detail, "TecPropsProofing.OnHScroll.");
    if (!m_bRefreshing) {
        // The label follows the slider at once; the control gets the threshold only on Apply.
        ShowThreshold(GetThreshold());
        SetDirty(TRUE);
    }
    return 0;
}

// ---- colours ----

namespace {

// In the order of the pickers.
constexpr struct {
    HRESULT (ITec::*get)(OLE_COLOR*);
    HRESULT (ITec::*put)(OLE_COLOR);
} colors[] = {
    {&ITec::get_SuspectWordColor, &ITec::put_SuspectWordColor},
    {&ITec::get_NondictWordColor, &ITec::put_NondictWordColor},
    {&ITec::get_RejectCharColor, &ITec::put_RejectCharColor},
    {&ITec::get_SuspectCharColor, &ITec::put_SuspectCharColor},
    {&ITec::get_MissingCharColor, &ITec::put_MissingCharColor},
    {&ITec::get_LearntCharColor, &ITec::put_LearntCharColor},
};
// Checks the number of rows against the pickers' ids, but can't check their order.
static_assert(std::size(colors) == IDC_TEC_COLOR_LAST - IDC_TEC_COLOR_FIRST + 1);

} // namespace

void CTecPropsColor::PrepareControls() {
    int nID = IDC_TEC_COLOR_FIRST;
    for (CHLEColorComboBox& picker : m_aPickers) {
        // Attaches each object to a combo box that the dialog has already made. It has to come
        // before the calls below, which need the window.
        picker.SubclassWindow(GetDlgItem(nID++));
        picker.SendMessage(CB_SETEXTENDEDUI, TRUE);
        picker.Fill(FALSE, FALSE);
    }
}

LRESULT CTecPropsColor::OnDestroy(UINT, WPARAM, LPARAM, BOOL&) {
    TRACE_MESSAGE(Detail, "TecPropsColor.OnDestroy.");
    // Detaches the objects while the windows still exist; a picker that was never attached is
    // passed over.
    for (CHLEColorComboBox& picker : m_aPickers)
        if (picker.m_hWnd)
            picker.UnsubclassWindow();
    return 1;
}

void CTecPropsColor::ShowProperties(ITec& control) {
    for (size_t i = 0; i < m_aPickers.size(); ++i)
        if (OLE_COLOR color = 0; SUCCEEDED((control.*colors[i].get)(&color)))
            m_aPickers[i].SetColor(color);
}

void CTecPropsColor::PutProperties(ITec& control) {
    // A picker with nothing selected is skipped, so its property keeps its colour.
    for (size_t i = 0; i < m_aPickers.size(); ++i)
        if (m_aPickers[i].GetCurSel() >= 0)
            (control.*colors[i].put)(ResolveAutoColor(COLORREF(GetComboSelItemData(m_aPickers[i]))));
}

// ---- tool bar, menu and tool tips ----

CTecPropsCommand::CTecPropsCommand(UINT nDialog, UINT nTitle, const CProperties& properties)
    : CCommandPage(PageFacts(nDialog, nTitle, PROPPAGESTATUS_VALIDATE), properties) {}

BOOL CTecPropsCommand::IsGroup(LONG command) {
    // The main group is left out and the last one counts: an id equal to ID_TEC_GRP_MAIN gives
    // false, one equal to ID_TEC_GRP_LAST true.
    const UINT nID = TecCommandToId(command);
    return nID > ID_TEC_GRP_MAIN && nID <= ID_TEC_GRP_LAST;
}

CTecPropsToolbar::CTecPropsToolbar()
    : CTecPropsCommand(IDD_TEC_TOOLBAR, IDS_PAGE_TOOLBAR,
                       {&ITec::get_CustomToolbarButtons, &ITec::put_CustomToolbarButtons,
                        &ITec::get_CustomToolbarVisible, &ITec::put_CustomToolbarVisible}) {}

CTecPropsMenu::CTecPropsMenu()
    : CTecPropsCommand(IDD_TEC_MENU, IDS_PAGE_MENU,
                       {&ITec::get_CustomMenuItems, &ITec::put_CustomMenuItems, &ITec::get_CustomMenuVisible,
                        &ITec::put_CustomMenuVisible}) {}

CTecPropsTooltips::CTecPropsTooltips()
    : CPropsTooltips(PageFacts(IDD_TEC_TOOLTIPS, IDS_PAGE_TOOLTIPS, PROPPAGESTATUS_VALIDATE)) {}
