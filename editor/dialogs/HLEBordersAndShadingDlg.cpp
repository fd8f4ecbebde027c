// The sheet, and what its pages share. The pages are in HLEBordersPage.cpp and HLEShadingPages.cpp.
#include "editor/dialogs/HLEBordersAndShadingDlg.h"

#include "editor/dialogs/ResourceIds.h"
#include "editor/dialogs/UnitChecks.h"

namespace {

using Preview = CHLEGridLineCtrl;

// The preview's sides in the order of the record's lines. The inner ones are there only where they exist.
std::vector<int> GetSidesInRecordOrder(const Preview& preview) {
    // LoadPreview and StoreScopeAndLines both rely on this order; if only one of them used
    // another, lines would change sides. Removing the absent sides keeps the order of the rest, so
    // there are four sides without inner ones and up to six with them.
    std::vector<int> sides{
        Preview::Left,         Preview::Top, Preview::Right, Preview::Bottom, Preview::InnerHorizontal,
        Preview::InnerVertical};
    std::erase_if(sides, [&](int nSide) { return !preview.HasSide(nSide); });
    return sides;
}

} // namespace

CHLEBordersAndShadingDlg::CHLEBordersAndShadingDlg(UINT nCaptionID, CHLEView* pView, UINT nFirstPage)
    : CHLEPropertySheet(nCaptionID, pView, nFirstPage) {}

// ---- preview and scope ----

BEGIN_MESSAGE_MAP(CHLEBorderSheetPage, CHLEPropertyPage)
ON_CBN_SELENDOK(IDC_BORDER_SCOPE, &CHLEBorderSheetPage::OnScopeChosen)
END_MESSAGE_MAP()

CHLEBorderSheetPage::CHLEBorderSheetPage(UINT nTemplate, const HLEHelpTopics& help, DWORD dwOptions)
    : CHLEPropertyPage(nTemplate, help), m_dwOptions(dwOptions) {}

BOOL CHLEBorderSheetPage::OnInitDialog() {
    CHLEPropertyPage::OnInitDialog();
    // The first page that has a shared control gives it to the sheet; later ones drop theirs.
    const auto adopt = [this](CWnd& shared, int nID) {
        if (!shared.m_hWnd)
            return shared.SubclassDlgItem(UINT(nID), this) != FALSE;
        ::DestroyWindow(::GetDlgItem(m_hWnd, nID));
        return false;
    };
    // The preview is loaded only by the page that adopts it. Pages that are initialised later must
    // not overwrite what the user has changed in it by then.
    CHLEBordersAndShadingDlg& sheet = GetSheet();
    if (adopt(sheet.m_preview, IDC_BORDER_PREVIEW))
        LoadPreview();
    // Remembered now, because the page's own control is destroyed below if the sheet has one
    // already, and the shared one moves away with the active page.
    m_bShowsScope = GetDlgItem(IDC_BORDER_SCOPE) != nullptr;
    if (m_bShowsScope) {
        adopt(sheet.m_labelScope, IDC_BORDER_SCOPE_LABEL);
        if (adopt(sheet.m_comboScope, IDC_BORDER_SCOPE))
            FillScopes();
    }
    return TRUE;
}

BOOL CHLEBorderSheetPage::OnSetActive() {
    const auto take = [this](CWnd& shared) {
        shared.SetParent(this);
        shared.SetWindowPos(&wndBottom, 0, 0, 0, 0,
                            SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE); // last in tab order
    };
    CHLEBordersAndShadingDlg& sheet = GetSheet();
    take(sheet.m_preview);
    if (m_bShowsScope) {
        // Each control goes to the bottom in turn, so the label ends up directly before the combo
        // box, where its access key would look for the next control.
        take(sheet.m_labelScope);
        take(sheet.m_comboScope);
    }
    return TRUE;
}

void CHLEBorderSheetPage::LoadPreview() {
    const LLEBorderAttr& border = GetBorder();
    Preview& preview = GetPreview();
    preview.SetScope(border.scope);
    // Advances only with sides that exist, so the n-th present side gets the n-th line of the
    // record.
    int nLine = 0;
    if (border.scope >= LLE_SCOPE_FRAME)
        for (const int nSide : GetSidesInRecordOrder(preview))
            preview.SetLine(nSide, border.Line(nLine++));
    // Should the whole table be chosen, its inner lines begin like those around the cells.
    for (const auto& [nInner, nOuter] :
         {std::pair(Preview::InnerVertical, Preview::Left), {Preview::InnerHorizontal, Preview::Top}})
        if (!preview.HasSide(nInner))
            preview.SetLine(nInner, preview.GetLine(nOuter));
    preview.SetFillColor(border.fill);
    preview.SetPattern(border.pattern);
    preview.SetShadow(border.shadowCorner);
    preview.SetRoundCorners(border.roundedCorners);
    preview.UpdateRegion();
}

// A frame offers only itself. Cells can be widened to the whole table, but a table cannot be
// narrowed to cells. A record below the frame scope gets no choice at all, and the combo box is
// disabled.
void CHLEBorderSheetPage::FillScopes() {
    CComboBox& combo = GetSheet().m_comboScope;
    const int nScope = GetBorder().scope;
    if (nScope == LLE_SCOPE_FRAME)
        HLEFillChoices(combo, {{IDS_SCOPE_FRAME, nScope}});
    if (nScope > LLE_SCOPE_FRAME && nScope < LLE_SCOPE_TABLE)
        HLEFillChoices(combo, {{IDS_SCOPE_CELLS, nScope}});
    if (nScope > LLE_SCOPE_FRAME)
        HLEFillChoices(combo, {{IDS_SCOPE_TABLE, LLE_SCOPE_TABLE}});
    // In an empty combo box this selects nothing, which StoreScopeAndLines takes as the sign to
    // leave the record alone.
    combo.SetCurSel(0);
    HLEEnableItems(*this, {IDC_BORDER_SCOPE_LABEL, IDC_BORDER_SCOPE}, combo.GetCount() > 0);
}

void CHLEBorderSheetPage::OnScopeChosen() {
    // The preview comes first, so that the page's OnScopeChanged already finds the new scope
    // there. The record changes only in StoreScopeAndLines.
    GetPreview().SetScope(GetComboSelItemData(GetSheet().m_comboScope));
    OnScopeChanged();
}

// A record without sides, such as that of a line, keeps its scope and lines.
void CHLEBorderSheetPage::StoreScopeAndLines() {
    const CComboBox& combo = GetSheet().m_comboScope;
    if (combo.GetCurSel() < 0)
        return;
    LLEBorderAttr& border = GetBorder();
    border.scope = GetComboSelItemData(combo);
    // Rebuilt from nothing, as the number of sides may have changed with the scope.
    border.lines.clear();
    for (const int nSide : GetSidesInRecordOrder(GetPreview()))
        border.lines.push_back(GetPreview().GetLine(nSide));
}

// HLE_OPTIONS_DISABLED contains the bit of HLE_OPTIONS_SHOWN, so its controls are visible;
// HasOptions compares the whole value, so they are not enabled.
void CHLEBorderSheetPage::InitOptions(std::initializer_list<int> ids) {
    HLEShowItems(*this, ids, m_dwOptions & HLE_OPTIONS_SHOWN);
    HLEEnableItems(*this, ids, HasOptions());
}

// ---- a length that can be switched off ----

void CHLEOptionalLength::Attach(CDataExchange* pDX, int nEditID, int nSpinID) {
    DDX_Control(pDX, nEditID, m_edit);
    DDX_Control(pDX, nSpinID, m_spin);
}

// When the length is off, nTwips is dropped, and the first switching on offers the usual length
// instead.
void CHLEOptionalLength::Init(int nUnit, bool bOn, int nTwips) {
    HLESetEditUnit(m_edit, nUnit);
    m_nRemembered = bOn ? nTwips : 0;
    Show(bOn);
}

void CHLEOptionalLength::Switch(bool bOn) {
    constexpr int usual = 144;
    // A disabled field shows no length, and reading it would lose the remembered one. So 200 twips
    // typed before switching off are back after switching on.
    if (m_edit.IsWindowEnabled()) {
        HLEReadUnitEdit(m_edit, m_nRemembered);
        // An impossible length counts as none; if the length is to be on, it becomes 144 twips, a
        // tenth of an inch, just like a zero.
        if (m_nRemembered < 0 || m_nRemembered > HLE_MAX_LENGTH)
            m_nRemembered = 0;
    }
    if (bOn && m_nRemembered == 0)
        m_nRemembered = usual;
    Show(bOn);
}

void CHLEOptionalLength::Show(bool bOn) {
    // Set before the value, so that the zero written when switching off leaves the field empty.
    m_edit.m_bShowZero = bOn;
    m_edit.SetValue(bOn ? m_nRemembered : 0);
    m_edit.EnableWindow(bOn);
    m_spin.EnableWindow(bOn);
}
