/*
 * Checks and collects what a person enters about a form field, before any of it reaches the
 * document. The pages fill their controls from the sheet's m_data and write back to it in
 * OnKillActive, where FALSE keeps the page open. The sheet also keeps the values it began with in
 * m_initial. A changed count or size of lines and cells moves the field's edges too, so LeavesForm
 * weighs the entries of several pages together. The page for a single comb element stands apart:
 * it keeps its result in its own m_line.
 */
#include "editor/layout/HLEFormPropertiesDlg.h"

#include "editor/dialogs/ResourceIds.h"
#include "editor/dialogs/UnitChecks.h"
#include "editor/layout/ResourceIds.h"
#include "editor/view/controls/EditorFonts.h"
#include "frame/control/Platform.h"

namespace {

// clang-format off
constexpr DWORD SIZEPOS_TOPICS[] = {IDC_FORM_LEFT, 9431, IDC_FORM_TOP, 9432, IDC_FORM_WIDTH, 9433, IDC_FORM_HEIGHT, 9434,
                                    IDOK, 9435, IDCANCEL, 9436, 0, 0};
// As in the other lists here, a control ID is followed by its help topic, and a pair of zeros ends
// the list.
constexpr DWORD FILLTEXT_TOPICS[] = {IDC_FILLTEXT_DATA, 9441, IDC_FILLTEXT_LINES, 9442, IDC_FILLTEXT_HEIGHT, 9443,
                                     IDOK, 9444, IDCANCEL, 9445, 0, 0};
constexpr DWORD COMB_TOPICS[] = {IDC_COMB_DATA, 9451, IDC_COMB_ELEMENTS, 9452, IDC_COMB_WIDTH, 9453, IDC_COMB_GAP, 9454,
                                 IDOK, 9455, IDCANCEL, 9456, 0, 0};
constexpr DWORD ELEMENT_TOPICS[] = {IDC_ELEMENT_PRINTED, 9461, IDC_ELEMENT_TEXT, 9462, IDOK, 9463, IDCANCEL, 9464, 0, 0};
constexpr DWORD CHECKBOX_TOPICS[] = {IDC_FORM_DATA, 9471, IDOK, 9472, IDCANCEL, 9473, 0, 0};
constexpr DWORD CIRCLETEXT_TOPICS[] = {IDC_FORM_DATA, 9481, IDOK, 9482, IDCANCEL, 9483, 0, 0};
constexpr DWORD COLUMNS_TOPICS[] = {IDC_COLUMNS_COUNT, 9491, IDC_COLUMNS_WIDTH, 9492, IDOK, 9493, IDCANCEL, 9494, 0, 0};
constexpr DWORD ROWS_TOPICS[] = {IDC_ROWS_COUNT, 9501, IDC_ROWS_HEIGHT, 9502, IDOK, 9503, IDCANCEL, 9504, 0, 0};
constexpr DWORD DATA_TOPICS[] = {IDC_FORM_DATA, 9511, IDOK, 9512, IDCANCEL, 9513, 0, 0};
// clang-format on

int SpinOf(int nFieldID) { return nFieldID + 1; }

} // namespace

bool CHLEFormPropertiesDlg::LeavesForm(bool bAtRight) const {
    // Without limits, or with lines and cells unchanged, there is no growth to judge.
    // CHLEFormSizePosPage compares the plain rectangle itself.
    if (m_rectLimits.IsRectNull() || (m_data.across == m_initial.across && m_data.down == m_initial.down))
        return false;
    // If a comb grows from 1800 to 1960, grown.cx is 160. With a right edge entered as 5000 it
    // would reach 5160, which is too far when 5100 is allowed.
    const CSize grown = m_getSize(m_data) - m_initial.rect.Size();
    // Includes the place the field had at first, so a field that already reached beyond its form
    // is not refused for that.
    const CRect allowed = m_rectLimits | m_initial.rect;
    return bAtRight ? m_data.rect.right + grown.cx > allowed.right
                    : m_data.rect.bottom + grown.cy > allowed.bottom;
}

// ---- what the pages share ----

void CHLEFormPage::AddLength(int nID, std::optional<int> nTwips, int nLower) {
    // The order of these calls fixes the index by which OnKillActive finds the field again.
    // Without a value the field stays blank.
    CLengthField& field = m_lengths.emplace_back();
    field.nLower = nLower;
    field.edit.SubclassDlgItem(UINT(nID), this);
    HLESetEditUnit(field.edit, GetSheet().m_link.GetUnit());
    if (nTwips)
        field.edit.SetValue(*nTwips);
}

// A blank field is valid and means that there is no common value. An entry that fails the check
// leaves nTwips as it was.
BOOL CHLEFormPage::ReadLength(CLengthField& field, std::optional<int>& nTwips) {
    int nValue = 0;
    if (HLEIsBlank(field.edit))
        nTwips.reset();
    else if (HLEValidateUnitEdit(field.edit, field.nLower, HLE_MAX_LENGTH, nValue))
        nTwips = nValue;
    else
        return FALSE;
    return TRUE;
}

void CHLEFormPage::AddText(int nID, const CString& strText) {
    m_editText.ReplaceDlgItem(UINT(nID), this);
    // The font is a member because SetFont does not copy it; it must last as long as the control
    // uses it.
    CreateDialogUnicodeFont(m_font, GetFont());
    m_editText.SetFont(&m_font);
    m_editText.SetWindowText(strText);
}

BOOL CHLEFormPage::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* pResult) {
    const auto* pHeader = reinterpret_cast<const NMHDR*>(lParam);
    for (CLengthField& field : m_lengths)
        if (pHeader->code == UDN_DELTAPOS && int(pHeader->idFrom) == SpinOf(field.edit.GetDlgCtrlID())) {
            // The spin button has the ID after that of its edit field. A result of TRUE keeps the
            // button from changing its own position, since the value is kept in the edit field.
            HLESpinUnitEdit(field.edit, pHeader, field.nLower, HLE_MAX_LENGTH);
            *pResult = TRUE;
            return TRUE;
        }
    return CHLEPropertyPage::OnNotify(wParam, lParam, pResult);
}

// ---- size and position ----

CHLEFormSizePosPage::CHLEFormSizePosPage() : CHLEFormPage(IDD_FORM_SIZEPOS, {9430, SIZEPOS_TOPICS}) {}

BOOL CHLEFormSizePosPage::OnInitDialog() {
    CHLEFormPage::OnInitDialog();
    const CRect rect = GetSheet().m_data.rect;
    // The order left, top, width, height must match the order of values and former in
    // OnKillActive.
    AddLength(IDC_FORM_LEFT, rect.left);
    AddLength(IDC_FORM_TOP, rect.top);
    AddLength(IDC_FORM_WIDTH, rect.Width());
    AddLength(IDC_FORM_HEIGHT, rect.Height());
    HLEEnableItems(*this, {IDC_FORM_WIDTH, SpinOf(IDC_FORM_WIDTH), IDC_FORM_HEIGHT, SpinOf(IDC_FORM_HEIGHT)},
                   !m_bSizeLocked);
    return TRUE;
}

BOOL CHLEFormSizePosPage::OnKillActive() {
    // All four fields must be valid before anything is written to the sheet.
    int values[4] = {};
    for (size_t i = 0; i < std::size(values); ++i)
        if (!HLEValidateUnitEdit(m_lengths[i].edit, 0, HLE_MAX_LENGTH, values[i]))
            return FALSE;
    CHLEFormPropertiesDlg& sheet = GetSheet();
    const CRect rect(CPoint(values[0], values[1]), CSize(values[2], values[3])),
        initial = sheet.m_initial.rect, limits = sheet.m_rectLimits, accepted = sheet.m_data.rect;

    // Stored before the check, because LeavesForm reads the rectangle from m_data. The accepted
    // one is put back if the new one is refused.
    sheet.m_data.rect = rect;
    const bool bLeavesAtRight = sheet.LeavesForm(true), bLeavesBelow = sheet.LeavesForm(false);
    // A field that has not been changed and does not grow passes, even if it already lay outside
    // its form.
    if (!limits.IsRectNull() && (rect != initial || bLeavesAtRight || bLeavesBelow)) {
        // Each entry answers for the value with the same index: left, top, width, height.
        const bool wrong[] = {
            rect.left < limits.left || rect.left >= limits.right,
            rect.top < limits.top || rect.top >= limits.bottom,
            rect.right > limits.right || bLeavesAtRight || (rect.Width() == 0 && !m_bMayBeFlat),
            rect.bottom > limits.bottom || bLeavesBelow || (rect.Height() == 0 && !m_bMayBeFlat)};
        const int former[] = {initial.left, initial.top, initial.Width(), initial.Height()};
        for (size_t i = 0; i < std::size(wrong); ++i)
            if (wrong[i]) {
                sheet.m_data.rect = accepted;
                // If the right edge is too far out but the width is as before, the left position
                // is to blame: index 2 becomes 0. In the same way a height becomes the top, 3 to
                // 1.
                const size_t nField =
                    i >= 2 && values[i] == former[i] ? i - 2 : i; // moved too far, not grown
                m_lengths[nField].edit.SetValue(former[nField]);
                return HLERefuseField(m_lengths[nField].edit, i >= 2 && values[i] == 0
                                                                  ? IDS_MSG_NOT_A_NUMBER
                                                                  : IDS_FIELD_OUTSIDE_FORM);
            }
    }
    return CHLEFormPage::OnKillActive();
}

// ---- lines, elements, columns and rows ----

// clang-format off
const CHLEFormSeriesPage::Layout
    CHLEFormSeriesPage::FILL_TEXT{IDD_FORM_FILLTEXT, {9440, FILLTEXT_TOPICS}, &HLEFieldProperties::down,
                                  IDC_FILLTEXT_DATA, IDC_FILLTEXT_LINES, IDC_FILLTEXT_HEIGHT, 0, 100, 20},
    CHLEFormSeriesPage::COMB{IDD_FORM_COMB, {9450, COMB_TOPICS}, &HLEFieldProperties::across,
                             IDC_COMB_DATA, IDC_COMB_ELEMENTS, IDC_COMB_WIDTH, IDC_COMB_GAP, 50, 20},
    CHLEFormSeriesPage::TABLE_COLUMNS{IDD_FORM_COLUMNS, {9490, COLUMNS_TOPICS}, &HLEFieldProperties::across,
                                      0, IDC_COLUMNS_COUNT, IDC_COLUMNS_WIDTH, 0, 100, 20},
    CHLEFormSeriesPage::TABLE_ROWS{IDD_FORM_ROWS, {9500, ROWS_TOPICS}, &HLEFieldProperties::down,
                                   0, IDC_ROWS_COUNT, IDC_ROWS_HEIGHT, 0, 100, 0};
// clang-format on

BOOL CHLEFormSeriesPage::OnInitDialog() {
    CHLEFormPage::OnInitDialog();
    // The layout's member pointer selects the columns or the rows, so one class serves all four
    // pages.
    const HLEFieldProperties::Series& series = GetSheet().m_data.*m_layout.pSeries;
    if (m_layout.nDataID)
        AddText(m_layout.nDataID, GetSheet().m_data.strData);
    // UDM_SETRANGE takes the upper limit in the low word and the lower limit in the high word.
    SendDlgItemMessage(SpinOf(m_layout.nCountID), UDM_SETRANGE, 0, MAKELPARAM(m_layout.nLargestCount, 1));
    SetDlgItemInt(m_layout.nCountID, UINT(series.nCount));
    AddLength(m_layout.nSizeID, series.nSize, m_layout.nSmallestSize);
    if (m_layout.nGapID)
        AddLength(m_layout.nGapID, series.nGap);
    return TRUE;
}

BOOL CHLEFormSeriesPage::OnKillActive() {
    // An entry that is not a number is read as 0 and so fails the range check below.
    HLEFieldProperties::Series series{int(GetDlgItemInt(m_layout.nCountID))};
    if (series.nCount < 1 || series.nCount > m_layout.nLargestCount)
        return HLERefuseField(*GetDlgItem(m_layout.nCountID), IDS_MSG_OUT_OF_RANGE, 1,
                              m_layout.nLargestCount);
    // The size was added first and the gap second. With a single element there is no gap, so its
    // field is not read and the gap stays without a value.
    if (!ReadLength(m_lengths[0], series.nSize) ||
        (m_layout.nGapID && series.nCount > 1 && !ReadLength(m_lengths[1], series.nGap)))
        return FALSE;
    // The new series is stored first, because LeavesForm judges what is in m_data. RefuseSeries
    // puts the former one back.
    const auto former = std::exchange(GetSheet().m_data.*m_layout.pSeries, series);
    if (series != former && GetSheet().LeavesForm(m_layout.pSeries == &HLEFieldProperties::across))
        return RefuseSeries(series, former);
    if (m_layout.nDataID)
        GetSheet().m_data.strData = m_editText.GetText();
    return CHLEFormPage::OnKillActive();
}

// Puts the first value back that has changed.
BOOL CHLEFormSeriesPage::RefuseSeries(const HLEFieldProperties::Series& refused,
                                      const HLEFieldProperties::Series& former) {
    GetSheet().m_data.*m_layout.pSeries = former;
    if (refused.nCount != former.nCount) {
        SetDlgItemInt(m_layout.nCountID, UINT(former.nCount));
        return HLERefuseField(*GetDlgItem(m_layout.nCountID), IDS_FIELD_OUTSIDE_FORM);
    }
    // If neither the count nor the size has changed, it must be the gap, since this is called only
    // for a series that differs.
    const bool bSize = refused.nSize != former.nSize;
    CHLEUnitEdit& edit = m_lengths[bSize ? 0 : 1].edit;
    // A value that was blank before becomes blank again.
    if (const std::optional<int> nTwips = bSize ? former.nSize : former.nGap)
        edit.SetValue(*nTwips);
    else
        edit.SetWindowText(u"");
    return HLERefuseField(edit, IDS_FIELD_OUTSIDE_FORM);
}

// ---- the name ----

CHLEFormDataPage::CHLEFormDataPage() : CHLEFormPage(IDD_FORM_DATA, {9510, DATA_TOPICS}) {}

BOOL CHLEFormDataPage::OnInitDialog() {
    CHLEFormPage::OnInitDialog();
    AddText(IDC_FORM_DATA, GetSheet().m_data.strData);
    return TRUE;
}

BOOL CHLEFormDataPage::OnKillActive() {
    GetSheet().m_data.strData = m_editText.GetText();
    return CHLEFormPage::OnKillActive();
}

CHLEFormCheckBoxPage::CHLEFormCheckBoxPage(std::vector<CString> otherGroups)
    : CHLEFormGroupDataPage({9470, CHECKBOX_TOPICS}, std::move(otherGroups)) {}

CHLEFormCircleTextPage::CHLEFormCircleTextPage(std::vector<CString> otherGroups)
    : CHLEFormGroupDataPage({9480, CIRCLETEXT_TOPICS}, std::move(otherGroups)) {}

CHLEFormGroupDataPage::CHLEFormGroupDataPage(const HLEHelpTopics& help, std::vector<CString> otherGroups)
    : CHLEFormPage(IDD_FORM_DATA, help), m_otherGroups(std::move(otherGroups)) {}

BOOL CHLEFormGroupDataPage::OnInitDialog() {
    CHLEFormPage::OnInitDialog();
    ReplaceDialogItem(IDC_FORM_DATA, this, [&](DWORD, DWORD, CRect rect) {
        // The height given to a drop-down combo box includes its open list, so the space of the
        // old control alone would leave no room for entries.
        rect.bottom += ground::onThisScreen(100); // for the list
        return m_comboGroup.Create(WS_CHILD | WS_VISIBLE | WS_TABSTOP | WS_VSCROLL | CBS_DROPDOWN | CBS_SORT |
                                       CBS_AUTOHSCROLL,
                                   rect, this, IDC_FORM_DATA);
    });
    m_comboGroup.SetFont(GetFont());
    for (const CString& strGroup : m_otherGroups)
        m_comboGroup.AddString(strGroup);
    // The field's own name is set as text, because ListOtherGroups leaves it out of the list. A
    // new name can be typed as well.
    m_comboGroup.SetWindowText(GetSheet().m_data.strData);
    return TRUE;
}

BOOL CHLEFormGroupDataPage::OnKillActive() {
    GetSheet().m_data.strData = HLEGetText(m_comboGroup);
    return CHLEFormPage::OnKillActive();
}

// ---- one element of a comb ----

BEGIN_MESSAGE_MAP(CHLEFormCombElPage, CHLEFormPage)
ON_BN_CLICKED(IDC_ELEMENT_PRINTED, &CHLEFormCombElPage::OnPrintedClicked)
END_MESSAGE_MAP()

CHLEFormCombElPage::CHLEFormCombElPage(const LLEInputLineAttr& line, WCHAR defaultCharacter)
    : CHLEFormPage(IDD_FORM_COMBELEMENT, {9460, ELEMENT_TOPICS}), m_line(line),
      m_strDefault(&defaultCharacter, 1) {}

BOOL CHLEFormCombElPage::OnInitDialog() {
    CHLEFormPage::OnInitDialog();
    AddText(IDC_ELEMENT_TEXT, m_line.text);
    m_editText.LimitText(1);
    CheckDlgButton(IDC_ELEMENT_PRINTED, m_line.value != 0);
    // Brings the text field into line with the check box, which sends no click when it is set by
    // code.
    OnPrintedClicked();
    return TRUE;
}

void CHLEFormCombElPage::OnPrintedClicked() {
    const bool bPrinted = IsDlgButtonChecked(IDC_ELEMENT_PRINTED);
    // Without the check mark the text is only locked, not erased, so it is there again when the
    // box is checked once more.
    m_editText.EnableWindow(bPrinted);
    if (bPrinted && m_editText.GetText().IsEmpty())
        m_editText.SetWindowText(m_strDefault);
}

BOOL CHLEFormCombElPage::OnKillActive() {
    // Called again because the text may have been erased since the last click; a printed element
    // then gets the default character instead of an empty text.
    OnPrintedClicked();
    m_line = {int(IsDlgButtonChecked(IDC_ELEMENT_PRINTED)), m_editText.GetText()};
    return CHLEFormPage::OnKillActive();
}
