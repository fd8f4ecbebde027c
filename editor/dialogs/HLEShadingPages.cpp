// The shading page and the shadow page of the borders and shading sheet.
#include "editor/dialogs/HLEBordersAndShadingDlg.h"

#include "editor/dialogs/ResourceIds.h"
#include "editor/dialogs/UnitChecks.h"

namespace {

// clang-format off
constexpr DWORD shadingTopics[] = {
    IDC_SHADING_GRID, 9191, IDC_SHADING_NAME, 9192, IDC_SHADING_MORE, 9193, IDC_SHADING_PATTERN, 9194,
    IDC_SHADING_COLOR, 9195, IDC_BORDER_PREVIEW, 9196, IDC_BORDER_SCOPE_LABEL, 9197, IDC_BORDER_SCOPE, 9197,
    IDOK, 9198, IDCANCEL, 9199, 0, 0};
constexpr DWORD shadowTopics[] = {
    IDC_SHADOW_CORNER, 9211, IDC_SHADOW_DISTANCE, 9212, IDC_BORDER_PREVIEW, 9213, IDOK, 9214, IDCANCEL, 9215, 0, 0};
// clang-format on

bool IsDrawn(const _LS_PATTERN& pattern) { return pattern.number > LLE_PATTERN_NONE; }

} // namespace

// ---- shading; each choice goes into the record at once, and nothing else does ----

IMPLEMENT_DYNCREATE(CHLEShadingPage, CPropertyPage)

BEGIN_MESSAGE_MAP(CHLEShadingPage, CHLEBorderSheetPage)
ON_CONTROL(CHLEColorGrid::SelectionChanged, IDC_SHADING_GRID, &CHLEShadingPage::OnFillChosen)
ON_BN_CLICKED(IDC_SHADING_MORE, &CHLEShadingPage::OnMoreColors)
ON_CBN_SELENDOK(IDC_SHADING_PATTERN, &CHLEShadingPage::OnPatternChosen)
ON_CBN_SELENDOK(IDC_SHADING_COLOR, &CHLEShadingPage::OnPatternChosen)
END_MESSAGE_MAP()

CHLEShadingPage::CHLEShadingPage(DWORD dwOptions)
    : CHLEBorderSheetPage(IDD_HLE_SHADING, {9190, shadingTopics}, dwOptions) {}

void CHLEShadingPage::DoDataExchange(CDataExchange* pDX) {
    DDX_Control(pDX, IDC_SHADING_GRID, m_grid);
    DDX_Control(pDX, IDC_SHADING_PATTERN, m_comboPattern);
    DDX_Control(pDX, IDC_SHADING_COLOR, m_comboColor);
}

// Fills the controls from the shared border record. m_bOpen is set only after that, so a selection
// notice from the grid during setup cannot mark the fill as changed in OnFillChosen.
BOOL CHLEShadingPage::OnInitDialog() {
    CHLEBorderSheetPage::OnInitDialog();
    const LLEBorderAttr& border = GetBorder();
    m_grid.SelectColor(border.fill);
    m_comboColor.Fill(TRUE, TRUE);
    HLEUsePlainHeight(m_comboColor);
    // The stored colour means something only with a drawn pattern; otherwise the box starts at the
    // automatic text colour.
    m_comboColor.SetColor(IsDrawn(border.pattern) ? border.pattern.colour : HLE_AUTO_TEXT);
    m_comboPattern.Fill();
    HLEUsePlainHeight(m_comboPattern);
    // Numbers below LLE_PATTERN_NONE are not drawn either, so they are shown as that item.
    SelectComboItemByData(m_comboPattern, std::max(border.pattern.number, LLE_PATTERN_NONE));
    InitOptions({IDC_SHADING_PATTERN_LABEL, IDC_SHADING_PATTERN, IDC_SHADING_COLOR_LABEL, IDC_SHADING_COLOR});
    m_bOpen = true;
    UpdateShading();
    return TRUE;
}

// Brings the name, the preview and the pattern list in line with the record. Handlers must
// therefore store their choice first and call this afterwards.
void CHLEShadingPage::UpdateShading() {
    const LLEBorderAttr& border = GetBorder();
    SetDlgItemText(IDC_SHADING_NAME, HLEGetColorName(border.fill));
    GetPreview().SetFillColor(border.fill);
    GetPreview().SetPattern(border.pattern);
    // The pattern list gets the present fill and pattern colour, so it has to be repainted
    // whenever either changes.
    m_comboPattern.m_clrBack = ResolveAutoColor(border.fill);
    m_comboPattern.m_clrPattern = COLORREF(GetComboSelItemData(m_comboColor));
    m_comboPattern.Invalidate(FALSE);
    HLEEnableItems(*this, {IDC_SHADING_COLOR_LABEL, IDC_SHADING_COLOR},
                   HasOptions() && IsDrawn(border.pattern));
}

void CHLEShadingPage::OnFillChosen() {
    if (!m_bOpen)
        return;
    GetBorder().fill = m_grid.m_clrSelected;
    GetBorder().changed |= LLE_BORDER_FILL;
    UpdateShading();
}

void CHLEShadingPage::OnMoreColors() {
    // The colour dialog needs a real RGB value to start from, so an automatic colour is resolved
    // first. The window is tested after the run because the page may have been destroyed while the
    // dialog was open.
    CColorDialog dialog(ResolveAutoColor(m_grid.m_clrSelected), CC_RGBINIT, this);
    if (dialog.DoModal() != IDOK || !m_hWnd)
        return;
    m_grid.SelectColor(dialog.GetColor());
    OnFillChosen(); // the grid is silent when neither colour has a cell
}

void CHLEShadingPage::OnPatternChosen() {
    // Serves both boxes. Number and colour are stored together, so a new choice in one also writes
    // what the other shows.
    GetBorder().pattern = {GetComboSelItemData(m_comboPattern), COLORREF(GetComboSelItemData(m_comboColor))};
    GetBorder().changed |= LLE_BORDER_PATTERN;
    UpdateShading();
}

// Marks the present fill as changed even if nobody touched it, since the scope it belongs to is
// now another.
void CHLEShadingPage::OnScopeChanged() { GetBorder().changed |= LLE_BORDER_FILL; }

// Fill and pattern are already in the record by now, so only the base class's part is left to
// store, and leaving the page is not refused.
BOOL CHLEShadingPage::OnKillActive() {
    StoreScopeAndLines();
    return TRUE;
}

// ---- shadow ----

IMPLEMENT_DYNCREATE(CHLEShadowPage, CPropertyPage)

BEGIN_MESSAGE_MAP(CHLEShadowPage, CHLEBorderSheetPage)
ON_CBN_SELENDOK(IDC_SHADOW_CORNER, &CHLEShadowPage::OnCornerChosen)
ON_NOTIFY(UDN_DELTAPOS, IDC_SHADOW_DISTANCE_SPIN, &CHLEShadowPage::OnDistanceSpin)
END_MESSAGE_MAP()

CHLEShadowPage::CHLEShadowPage()
    : CHLEBorderSheetPage(IDD_HLE_SHADOW, {9210, shadowTopics}, HLE_OPTIONS_HIDDEN) {}

void CHLEShadowPage::DoDataExchange(CDataExchange* pDX) {
    DDX_Control(pDX, IDC_SHADOW_CORNER, m_comboCorner);
    m_distance.Attach(pDX, IDC_SHADOW_DISTANCE, IDC_SHADOW_DISTANCE_SPIN);
}

BOOL CHLEShadowPage::OnInitDialog() {
    CHLEBorderSheetPage::OnInitDialog();
    const LLEBorderAttr& border = GetBorder();
    m_comboCorner.Fill();
    HLEUsePlainHeight(m_comboCorner);
    m_comboCorner.SetCurSel(0);
    SelectComboItemByData(m_comboCorner, border.shadowCorner);
    // The first item stands for no shadow, so the distance is switched on only for a later one.
    m_distance.Init(GetUnit(), m_comboCorner.GetCurSel() > 0, border.shadowDistance);
    return TRUE;
}

// Only the distance field and the preview follow at once. Unlike the shading page, this one writes
// to the record in OnKillActive.
void CHLEShadowPage::OnCornerChosen() {
    const int nCorner = GetComboSelItemData(m_comboCorner);
    m_distance.Switch(nCorner != CHLECornerComboBox::None);
    GetPreview().SetShadow(nCorner);
}

void CHLEShadowPage::OnDistanceSpin(NMHDR* pHeader, LRESULT* pResult) {
    HLESpinUnitEdit(m_distance.m_edit, pHeader, 0, HLE_MAX_LENGTH);
    *pResult = TRUE;
}

BOOL CHLEShadowPage::OnKillActive() {
    LLEBorderAttr& border = GetBorder();
    const int nCorner = GetComboSelItemData(m_comboCorner);
    int nDistance = 0;
    // The distance is read only when a corner is chosen. Returning FALSE keeps the page active, so
    // a bad distance can be corrected before anything is stored.
    if (nCorner && !HLEValidateUnitEdit(m_distance.m_edit, 0, HLE_MAX_LENGTH, nDistance))
        return FALSE;
    // Without a shadow the distance does not count: if there was none before and there is none
    // now, a stored distance of 80 stays and no bit is set. Taking a shadow away stores distance
    // 0.
    if (nCorner != border.shadowCorner || (nCorner && nDistance != border.shadowDistance)) {
        border.shadowCorner = nCorner;
        border.shadowDistance = nDistance;
        border.changed |= LLE_BORDER_SHADOW;
    }
    return TRUE;
}
