/*
 * Edits the border lines and rounded corners of a border record on a property page. While the page
 * is open, the preview holds the lines and the chooser holds the style, colour and width that the
 * next click applies. Presets, chooser changes and single side clicks write to the preview and set
 * LLE_BORDER_LINES in the record, and the button states are then read back from the preview.
 * Leaving the page checks the radius first, then stores the corners, and last the scope and lines.
 */
#include "editor/dialogs/HLEBordersAndShadingDlg.h"

#include "editor/dialogs/ResourceIds.h"
#include "editor/dialogs/UnitChecks.h"
#include "frame/control/DialogTexts.h"

#include <algorithm>

namespace {

// clang-format off
constexpr DWORD controlTopics[] = {
    IDC_BORDER_PRESET_FIRST, 9161, IDC_BORDER_PRESET_FIRST + 1, 9162, IDC_BORDER_PRESET_FIRST + 2, 9163,
    IDC_BORDER_PRESET_LAST, 9164, IDC_BORDER_STYLE_LABEL, 9165, IDC_BORDER_STYLE, 9165,
    IDC_BORDER_COLOR_LABEL, 9166, IDC_BORDER_COLOR, 9166, IDC_BORDER_WIDTH_LABEL, 9167, IDC_BORDER_WIDTH, 9167,
    IDC_BORDER_ROUNDED, 9168, IDC_BORDER_RADIUS, 9169, IDC_BORDER_PREVIEW, 9170,
    IDC_BORDER_SIDE_FIRST, 9171, IDC_BORDER_SIDE_FIRST + 1, 9172, IDC_BORDER_SIDE_FIRST + 2, 9173,
    IDC_BORDER_SIDE_FIRST + 3, 9174, IDC_BORDER_SIDE_FIRST + 4, 9175, IDC_BORDER_SIDE_LAST, 9176,
    IDC_BORDER_SCOPE_LABEL, 9177, IDC_BORDER_SCOPE, 9177, IDOK, 9178, IDCANCEL, 9179, 0, 0};
// clang-format on

using Preview = CHLEGridLineCtrl;
// The outline. Inner lines are kept apart because the Box preset clears them and rounding doesn't
// restyle them.
constexpr int outerSides[] = {Preview::Left, Preview::Right, Preview::Top, Preview::Bottom};
constexpr int allCorners =
    LLE_CORNER_TOPLEFT | LLE_CORNER_TOPRIGHT | LLE_CORNER_BOTTOMLEFT | LLE_CORNER_BOTTOMRIGHT;
constexpr int widestLine = 60;

// The colour stays, so a side that was taken away still carries the colour of the line it had or
// was offered.
CHLELineDesc Removed(const CHLELineDesc& line) { return {LLE_LINE_NONE, 0, line.colour}; }

} // namespace

IMPLEMENT_DYNCREATE(CHLEBordersPage, CPropertyPage)

BEGIN_MESSAGE_MAP(CHLEBordersPage, CHLEBorderSheetPage)
ON_CONTROL_RANGE(BN_CLICKED, IDC_BORDER_PRESET_FIRST, IDC_BORDER_PRESET_LAST,
                 &CHLEBordersPage::OnPresetClicked)
ON_CONTROL_RANGE(BN_CLICKED, IDC_BORDER_SIDE_FIRST, IDC_BORDER_SIDE_LAST, &CHLEBordersPage::OnSideClicked)
ON_BN_CLICKED(IDC_BORDER_ROUNDED, &CHLEBordersPage::OnRoundedClicked)
ON_NOTIFY(UDN_DELTAPOS, IDC_BORDER_RADIUS_SPIN, &CHLEBordersPage::OnRadiusSpin)
END_MESSAGE_MAP()

CHLEBordersPage::CHLEBordersPage(DWORD dwOptions)
    : CHLEBorderSheetPage(IDD_HLE_BORDERS, {9160, controlTopics}, dwOptions), m_chooser(HLE_AUTO_TEXT) {}

// ---- opening and leaving ----

void CHLEBordersPage::DoDataExchange(CDataExchange* pDX) {
    m_chooser.Attach(pDX, IDC_BORDER_STYLE, IDC_BORDER_COLOR, IDC_BORDER_WIDTH);
    m_radius.Attach(pDX, IDC_BORDER_RADIUS, IDC_BORDER_RADIUS_SPIN);
    // Button i has the control ID first + i, and OnSideClicked turns an ID back into a side by the
    // same offset.
    for (int i = 0; i < std::ssize(m_sideButtons); ++i)
        DDX_Control(pDX, IDC_BORDER_SIDE_FIRST + i, m_sideButtons[i]);
    for (int i = 0; i < std::ssize(m_presetButtons); ++i)
        DDX_Control(pDX, IDC_BORDER_PRESET_FIRST + i, m_presetButtons[i]);
}

BOOL CHLEBordersPage::OnInitDialog() {
    CHLEBorderSheetPage::OnInitDialog();
    const LLEBorderAttr& border = GetBorder();
    for (UINT i = 0; i < std::size(m_sideButtons); ++i)
        m_sideButtons[i].SetBitmap(IDB_BORDER_SIDE_FIRST + i);
    m_chooser.Fill(widestLine);
    // The chooser starts with the first line of the record that SetLine accepts; later lines are
    // not tried.
    for (const LLELineDesc& line : border.lines)
        if (m_chooser.SetLine(line))
            break;

    // Without options the box starts unticked even if the record has round corners. OnKillActive
    // asks HasOptions too, so those corners are then left as they are.
    const bool bRounded = HasOptions() && border.roundedCorners != 0;
    InitOptions({IDC_BORDER_ROUNDED, IDC_BORDER_RADIUS, IDC_BORDER_RADIUS_SPIN});
    CheckDlgButton(IDC_BORDER_ROUNDED, bRounded);
    m_radius.Init(GetUnit(), bRounded, border.radius);
    GetPreview().m_bRounded = bRounded;
    GetPreview().UpdateRegion();
    // Has to be known before OnSetActive runs, since UpdatePresets checks the buttons by it.
    m_preset = GetPresetOfRecord();
    return TRUE;
}

BOOL CHLEBordersPage::OnSetActive() {
    CHLEBorderSheetPage::OnSetActive();
    UpdateSideButtons();
    UpdatePresets();
    return TRUE;
}

BOOL CHLEBordersPage::OnKillActive() {
    LLEBorderAttr& border = GetBorder();
    if (HasOptions()) {
        const bool bRounded = IsDlgButtonChecked(IDC_BORDER_ROUNDED);
        const int nCorners = bRounded ? GetPreview().GetRoundCorners() : 0;
        int nRadius = 0;
        // A refused radius keeps the page active. Nothing has been stored at this point, so the
        // record is still whole.
        if (bRounded && !HLEValidateUnitEdit(m_radius.m_edit, 0, HLE_MAX_LENGTH, nRadius))
            return FALSE;
        // The radius counts only where corners are round. With corners 0 and radius 100 in the
        // record and the box unticked, nRadius is 0, yet the record stays unchanged.
        if (nCorners != border.roundedCorners || (nCorners && nRadius != border.radius)) {
            border.roundedCorners = nCorners;
            border.radius = nRadius;
            border.changed |= LLE_BORDER_CORNERS;
        }
    }
    StoreScopeAndLines();
    return TRUE;
}

// ---- presets ----

CHLEBordersPage::Preset CHLEBordersPage::GetPresetOfRecord() const {
    const std::vector<LLELineDesc>& lines = GetBorder().lines;
    // all_of is also true for an empty vector, so front() below is reached only with at least one
    // line.
    if (std::ranges::all_of(lines, [](const LLELineDesc& line) { return line.style <= LLE_LINE_NONE; }))
        return None;
    if (std::ranges::count(lines, lines.front()) != std::ssize(lines))
        return Custom;
    // All lines are equal here, so their number decides: exactly LLE_SIDE_COUNT lines make a box,
    // any other number includes inner lines.
    return lines.size() == LLE_SIDE_COUNT ? Box : All;
}

bool CHLEBordersPage::HasInnerSides() {
    return GetPreview().HasSide(Preview::InnerVertical) || GetPreview().HasSide(Preview::InnerHorizontal);
}

// All is offered only where there are inner lines.
void CHLEBordersPage::UpdatePresets() {
    const bool bInner = HasInnerSides();
    const bool bInnerLines =
        GetPreview().IsPresent(Preview::InnerVertical) || GetPreview().IsPresent(Preview::InnerHorizontal);
    // The same lines can be Box or All depending on the scope, so the preset is corrected before
    // the buttons are filled. None and Custom pass unchanged.
    if (m_preset == All && !bInner)
        m_preset = Box;
    else if (m_preset == Box && bInner && bInnerLines)
        m_preset = All;
    // The buttons are filled without a gap. With inner sides they are None, Box, All, Custom;
    // without them None, Box, Custom, and pButton ends on the fourth, which is unchecked and
    // hidden below.
    CHLEImageRadioButton* pButton = m_presetButtons;
    for (const Preset preset : {None, Box, All, Custom}) {
        if (preset == All && !bInner)
            continue;
        pButton->m_nUserValue = preset;
        SetDialogLabel(*pButton, IDS_BORDER_PRESET_FIRST + preset);
        pButton->SetImage(IDB_BORDER_PRESET_FIRST + preset);
        pButton++->SetCheck(preset == m_preset);
    }
    if (!bInner)
        pButton->SetCheck(BST_UNCHECKED);
    HLEShowItems(*this, {IDC_BORDER_PRESET_LAST}, bInner);
}

void CHLEBordersPage::OnPresetClicked(UINT nID) {
    // The position of a button doesn't tell its preset, as the third one is All or Custom, so the
    // value stored by UpdatePresets is used.
    m_preset = Preset(m_presetButtons[nID - IDC_BORDER_PRESET_FIRST].m_nUserValue);
    ApplyPreset();
}

void CHLEBordersPage::ApplyPreset() {
    // Under Custom a chooser change leaves the preview alone and takes effect with the next click
    // on a side.
    if (m_preset == Custom)
        return;
    const CHLELineDesc outer = m_preset == None ? CHLELineDesc() : m_chooser.GetLine();
    for (const int nSide : outerSides)
        GetPreview().SetLine(nSide, outer);
    // Box clears the inner lines only where the scope has inner sides; otherwise those two get the
    // same line as the outline, as under All.
    for (const int nSide : {Preview::InnerVertical, Preview::InnerHorizontal})
        GetPreview().SetLine(nSide, m_preset == Box && HasInnerSides() ? Removed(outer) : outer);
    UpdateSideButtons();
    GetBorder().changed |= LLE_BORDER_LINES;
}

BOOL CHLEBordersPage::OnCommand(WPARAM wParam, LPARAM lParam) {
    if (CHLEBorderSheetPage::OnCommand(wParam, lParam))
        return TRUE;
    // A command that the chooser takes is applied at once through the current preset. Other
    // commands are reported as not handled.
    if (!m_chooser.OnCommand(wParam, lParam))
        return FALSE;
    ApplyPreset();
    return TRUE;
}

void CHLEBordersPage::OnScopeChanged() {
    // A new scope counts as a change of lines even when no line was touched.
    GetBorder().changed |= LLE_BORDER_LINES;
    UpdateSideButtons();
    UpdatePresets();
}

// ---- single sides ----

void CHLEBordersPage::UpdateSideButtons() {
    for (int nSide = 0; nSide < Preview::SideCount; ++nSide) {
        // The check mark follows the preview and overrides what the click itself did to the
        // button.
        m_sideButtons[nSide].SetCheck(GetPreview().IsPresent(nSide));
        HLEShowItems(*this, {IDC_BORDER_SIDE_FIRST + nSide}, GetPreview().HasSide(nSide));
    }
}

void CHLEBordersPage::OnSideClicked(UINT nID) {
    const int nSide = int(nID - IDC_BORDER_SIDE_FIRST);
    const CHLELineDesc& line = m_chooser.GetLine();
    // A click removes a side only if it already shows exactly the chooser's line. With width 10 on
    // the side and 20 in the chooser, the first click sets 20 and the second removes the line.
    const bool bRemove = GetPreview().GetLine(nSide) == line;
    GetPreview().SetLine(nSide, bRemove ? Removed(line) : line);
    if (GetPreview().m_bRounded && !bRemove)
        RestylePresentSides();
    GetBorder().changed |= LLE_BORDER_LINES;
    // A single side makes the preset Custom even if the result happens to look like a box.
    m_preset = Custom;
    UpdatePresets();
    UpdateSideButtons();
}

// ---- rounded corners ----

// A rounded outline is drawn in one style.
void CHLEBordersPage::RestylePresentSides() {
    for (const int nSide : outerSides)
        if (GetPreview().IsPresent(nSide) && GetPreview().GetLine(nSide) != m_chooser.GetLine()) {
            GetPreview().SetLine(nSide, m_chooser.GetLine());
            GetBorder().changed |= LLE_BORDER_LINES;
        }
}

void CHLEBordersPage::OnRoundedClicked() {
    const bool bRounded = IsDlgButtonChecked(IDC_BORDER_ROUNDED);
    m_radius.Switch(bRounded);
    if (bRounded)
        RestylePresentSides();
    GetPreview().m_bRounded = bRounded;
    // Only the preview changes here; the corners reach the record in OnKillActive.
    GetPreview().SetRoundCorners(bRounded ? allCorners : 0);
    GetPreview().UpdateRegion();
}

void CHLEBordersPage::OnRadiusSpin(NMHDR* pHeader, LRESULT* pResult) {
    // The helper changes the edit itself. The nonzero result tells the up-down control to leave
    // its own position alone.
    HLESpinUnitEdit(m_radius.m_edit, pHeader, 0, HLE_MAX_LENGTH);
    *pResult = TRUE;
}
