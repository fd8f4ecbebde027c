/*
 * Runs the dialog in which tab stops are edited. The combo box holds the working list, and m_tab
 * holds the alignment and leader that the radio buttons stand for. Selecting a stop copies its
 * settings to the buttons; Set, Clear and OK go the other way through GetTypedTab, which joins the
 * position in the combo box with m_tab. Each change of the list ends in OnListChanged, which marks
 * it and refreshes the controls. The caller fills m_pfSource before the run and reads m_pfResult
 * after OK.
 */
#include "editor/dialogs/HLETabsDlg.h"

#include "editor/dialogs/ResourceIds.h"
#include "editor/dialogs/UnitChecks.h"
#include "frame/text/HLEMeasure.h"

#include <algorithm>

namespace {

// clang-format off
constexpr DWORD controlTopics[] = {
    IDC_TABS_POSITION, 9141, IDC_TABS_LEFT, 9142, IDC_TABS_CENTER, 9143, IDC_TABS_RIGHT, 9144,
    IDC_TABS_DECIMAL, 9145, IDC_TABS_NO_LEADER, 9146, IDC_TABS_DOTS, 9146, IDC_TABS_DASHES, 9146,
    IDC_TABS_LINE, 9146, IDC_TABS_SET, 9147, IDC_TABS_CLEAR, 9148, IDC_TABS_CLEAR_ALL, 9149,
    IDOK, 9150, IDCANCEL, 9151, 0, 0};
// clang-format on

constexpr int alignments[] = {LLE_TAB_LEFT, LLE_TAB_CENTRE, LLE_TAB_RIGHT, LLE_TAB_DECIMAL}; // as the buttons

} // namespace

BEGIN_MESSAGE_MAP(CHLETabsDlg, CHLEDialog)
ON_CBN_SELCHANGE(IDC_TABS_POSITION, &CHLETabsDlg::OnPositionSelected)
ON_CBN_EDITCHANGE(IDC_TABS_POSITION, &CHLETabsDlg::OnPositionTyped)
ON_CONTROL_RANGE(BN_CLICKED, IDC_TABS_LEFT, IDC_TABS_LINE, &CHLETabsDlg::OnRadioClicked)
ON_BN_CLICKED(IDC_TABS_SET, &CHLETabsDlg::OnSet)
ON_BN_CLICKED(IDC_TABS_CLEAR, &CHLETabsDlg::OnClear)
ON_BN_CLICKED(IDC_TABS_CLEAR_ALL, &CHLETabsDlg::OnClearAll)
END_MESSAGE_MAP()

CHLETabsDlg::CHLETabsDlg(CHLEView* pView, CWnd* pParent)
    : CHLEDialog(IDD_HLE_TABS, {9140, controlTopics}, pView, pParent), m_nUnit(m_link.GetUnit()) {}

void CHLETabsDlg::DoDataExchange(CDataExchange* pDX) { DDX_Control(pDX, IDC_TABS_POSITION, m_comboTabs); }

// The base call comes first because DoDataExchange attaches the combo box in it. The unit is
// copied here and not in the constructor, so a caller can still change m_nUnit before the run.
BOOL CHLETabsDlg::OnInitDialog() {
    CHLEDialog::OnInitDialog();
    m_comboTabs.m_nUnit = m_nUnit;
    if (m_pfSource.mask & LLE_PARA_TABS)
        m_comboTabs.FillTabs(m_pfSource.tabs);
    m_comboTabs.SetCurSel(0);
    OnPositionSelected();
    return TRUE;
}

// ---- showing a stop ----

// A value without a button of its own is shown on the nearest one, and stays until a button is clicked.
void CHLETabsDlg::SetAlignment(int nAlignment) {
    m_tab.type = nAlignment;
    // For a value that is not in the table the index is 4, and 4 % 4 = 0 checks the left button.
    const auto button = std::ranges::find(alignments, nAlignment) - alignments;
    CheckRadioButton(IDC_TABS_LEFT, IDC_TABS_DECIMAL, IDC_TABS_LEFT + int(button % std::ssize(alignments)));
}

void CHLETabsDlg::SetLeader(int nLeader) {
    m_tab.leader = nLeader;
    // Leaders are numbered like their buttons: leader 2 checks 28256 + 2, IDC_TABS_DASHES. Only
    // the button is clamped; m_tab keeps the value as it came.
    CheckRadioButton(IDC_TABS_NO_LEADER, IDC_TABS_LINE,
                     IDC_TABS_NO_LEADER + std::clamp<int>(nLeader, 0, LLE_LEADER_LINE));
}

void CHLETabsDlg::OnRadioClicked(UINT nID) {
    if (nID < IDC_TABS_NO_LEADER)
        m_tab.type = alignments[nID - IDC_TABS_LEFT];
    else
        m_tab.leader = int(nID - IDC_TABS_NO_LEADER);
}

// Also called directly after the code has changed the selection, since SetCurSel sends no
// CBN_SELCHANGE.
void CHLETabsDlg::OnPositionSelected() {
    LLETab tab;
    m_comboTabs.GetSelectedTab(tab);
    SetAlignment(tab.type);
    SetLeader(tab.leader);
    UpdateButtons();
}

void CHLETabsDlg::OnPositionTyped() {
    SetLeader(LLE_LEADER_NONE);
    UpdateButtons();
}

void CHLETabsDlg::UpdateButtons() {
    // During CBN_SELCHANGE the field still shows its old text, so a selected stop counts without a
    // look at the text.
    const bool bPosition = m_comboTabs.GetCurSel() >= 0 || !HLEIsBlank(m_comboTabs);
    const bool bStops = m_comboTabs.GetCount() > 0;
    HLEEnableItems(*this, {IDC_TABS_SET}, bPosition);
    HLEEnableItems(*this, {IDC_TABS_CLEAR}, bPosition && bStops);
    // With an empty list, Clear All still has a use while nothing has changed and the source says
    // nothing about tabs: it marks the list as changed, and OK then delivers an explicitly empty
    // one.
    HLEEnableItems(*this, {IDC_TABS_CLEAR_ALL},
                   bStops || !(m_bListChanged || (m_pfSource.mask & LLE_PARA_TABS)));
}

// ---- changing the list ----

BOOL CHLETabsDlg::GetTypedTab(LLETab& tab) {
    // The text of a listed stop is rounded: it stands for that stop, not for what it says.
    if (m_comboTabs.GetCurSel() < 0)
        if (const int nListed = m_comboTabs.FindStringExact(-1, HLEGetText(m_comboTabs)); nListed >= 0)
            m_comboTabs.SetCurSel(nListed);
    // A listed stop gives its own position; only text that matches none is parsed and checked
    // against the limits.
    if (!m_comboTabs.GetSelectedTab(tab)) {
        if (m_comboTabs.GetPosition(tab.position) != 0)
            return HLERefuseField(m_comboTabs, IDS_MSG_TAB_POSITION);
        if (tab.position < -HLE_MAX_LENGTH || tab.position > HLE_MAX_LENGTH)
            return HLERefuseField(m_comboTabs, IDS_MSG_OUT_OF_RANGE,
                                  HLEFormatMeasure(-HLE_MAX_LENGTH, m_nUnit, 2),
                                  HLEFormatMeasure(HLE_MAX_LENGTH, m_nUnit, 2));
    }
    // The buttons win over what the list holds for this stop, so Set can change an existing one.
    tab.type = m_tab.type;
    tab.leader = m_tab.leader;
    return TRUE;
}

BOOL CHLETabsDlg::SetTypedTab() {
    LLETab tab;
    if (!GetTypedTab(tab))
        return FALSE;
    m_comboTabs.SetTab(tab.position, tab.type, tab.leader);
    OnListChanged();
    return TRUE;
}

void CHLETabsDlg::OnSet() { SetTypedTab(); }

void CHLETabsDlg::OnClear() {
    if (LLETab tab; GetTypedTab(tab)) {
        m_comboTabs.ClearTab(tab.position);
        if (m_comboTabs.GetCount() == 0) // or OK would set the text that is left in the field
            m_comboTabs.ResetContent();
        OnListChanged();
    }
}

void CHLETabsDlg::OnClearAll() {
    m_comboTabs.ResetContent();
    OnListChanged();
}

// The flag is set before the refresh, because UpdateButtons reads it. The focus moves to the combo
// box first, as the refresh may disable the button that was just clicked.
void CHLETabsDlg::OnListChanged() {
    m_bListChanged = true;
    GotoDlgCtrl(&m_comboTabs);
    OnPositionSelected();
}

void CHLETabsDlg::OnOK() {
    if (!HLEIsBlank(m_comboTabs))
        SetTypedTab(); // or says what is wrong with it, and the other stops count
    m_pfResult = m_pfSource;
    // An unchanged list leaves the mask alone, so a source that says nothing about tabs does not
    // come back with an empty list.
    if (m_bListChanged) {
        m_pfResult.mask |= LLE_PARA_TABS;
        m_pfResult.tabs = m_comboTabs.GetTabs();
    }
    EndDialog(IDOK);
}
