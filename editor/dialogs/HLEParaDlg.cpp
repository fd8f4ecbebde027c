/*
 * Turns a paragraph format, of which only some values may be known, into dialog controls and back.
 * A bit in the mask tells whether a value is known: without it a control starts blank or
 * unselected, and a control left so adds no bit to the result. While the dialog is open, the
 * handlers keep two pairs in step: the kind and amount of the first line, and the rule and amount
 * of the line spacing. OK builds the result anew from m_pfTabs and closes the dialog only when the
 * fields have passed their checks.
 */
#include "editor/dialogs/HLEParaDlg.h"

#include "editor/dialogs/BulletSlots.h"
#include "editor/dialogs/HLETabsDlg.h"
#include "editor/dialogs/ResourceIds.h"
#include "frame/pickers/SwatchComboBox.h"
#include "frame/text/HLEMeasure.h"

namespace {

// clang-format off
constexpr DWORD controlTopics[] = {
    IDC_PARA_ALIGNMENT, 9121, IDC_PARA_LEFT, 9122, IDC_PARA_LEFT_SPIN, 9122,
    IDC_PARA_RIGHT, 9123, IDC_PARA_RIGHT_SPIN, 9123,
    IDC_PARA_FIRST_KIND, 9124, IDC_PARA_FIRST, 9124, IDC_PARA_FIRST_SPIN, 9124,
    IDC_PARA_BEFORE, 9125, IDC_PARA_BEFORE_SPIN, 9125, IDC_PARA_AFTER, 9126, IDC_PARA_AFTER_SPIN, 9126,
    IDC_PARA_LINE_RULE, 9127, IDC_PARA_LINE, 9127, IDC_PARA_LINE_SPIN, 9127,
    IDC_PARA_BULLETED, 9128, IDC_PARA_TABS, 9129, IDOK, 9130, IDCANCEL, 9131, 0, 0};
// clang-format on

constexpr int shortestLine = 720, bulletIndent = 360; // twips
constexpr int onePoint = 20;
// So 300 means 3 lines and 13200 means 132 lines.
constexpr int usualMultiple = 300, maxMultiple = 13200; // hundredths of a line

// Counts on the order of the rule constants: those from LLE_SPACING_ATLEAST on take an amount. The
// fixed rules must stay below it, as does -1, which m_nRule holds while no rule is known.
bool TakesAmount(int nRule) { return nRule >= LLE_SPACING_ATLEAST; }

} // namespace

BEGIN_MESSAGE_MAP(CHLEParaDlg, CHLEDialog)
ON_CBN_SELCHANGE(IDC_PARA_FIRST_KIND, &CHLEParaDlg::OnFirstKindChosen)
ON_EN_CHANGE(IDC_PARA_FIRST, &CHLEParaDlg::OnFirstTyped)
ON_CBN_SELCHANGE(IDC_PARA_LINE_RULE, &CHLEParaDlg::OnRuleChosen)
ON_EN_CHANGE(IDC_PARA_LINE, &CHLEParaDlg::OnLineTyped)
ON_NOTIFY_RANGE(UDN_DELTAPOS, IDC_PARA_LEFT_SPIN, IDC_PARA_LINE_SPIN, &CHLEParaDlg::OnSpin)
ON_BN_CLICKED(IDC_PARA_BULLETED, &CHLEParaDlg::OnBulletedClicked)
ON_BN_CLICKED(IDC_PARA_TABS, &CHLEParaDlg::OnTabs)
END_MESSAGE_MAP()

CHLEParaDlg::CHLEParaDlg(CHLEView* pView, CWnd* pParent, BOOL bHideBullets)
    : CHLEDialog(IDD_HLE_PARAGRAPH, {9120, controlTopics}, pView, pParent), m_nUnit(m_link.GetUnit()),
      m_bHideBullets(bHideBullets) {}

// ---- opening ----

void CHLEParaDlg::DoDataExchange(CDataExchange* pDX) {
    DDX_Control(pDX, IDC_PARA_ALIGNMENT, m_comboAlignment);
    DDX_Control(pDX, IDC_PARA_FIRST_KIND, m_comboFirst);
    DDX_Control(pDX, IDC_PARA_LINE_RULE, m_comboRule);
    DDX_Control(pDX, IDC_PARA_BULLETED, m_checkBulleted);
    const std::pair<int, CHLEUnitEdit&> edits[] = {
        {IDC_PARA_LEFT, m_editLeft},     {IDC_PARA_RIGHT, m_editRight}, {IDC_PARA_FIRST, m_editFirst},
        {IDC_PARA_BEFORE, m_editBefore}, {IDC_PARA_AFTER, m_editAfter}, {IDC_PARA_LINE, m_editLine}};
    CHLEUnitSpinCtrl* pSpin = m_spins;
    // Each spin control's id must be its field's id plus one; OnSpin finds the field again by that
    // rule. m_spins has one element for each entry here, so a further field needs a larger array.
    for (const auto& [nID, edit] : edits) {
        DDX_Control(pDX, nID, edit);
        DDX_Control(pDX, nID + 1, *pSpin++);
    }
}

BOOL CHLEParaDlg::OnInitDialog() {
    CHLEDialog::OnInitDialog();
    // source refers to m_pfTabs, which the assignment returns. m_pfSource itself stays as it was
    // given, for the comparisons on OK.
    const LLEParaFormat& source = m_pfTabs = m_pfSource;
    const auto showLength = [&](CHLEUnitEdit& edit, int nUnit, DWORD dwBit, int nTwips) {
        HLESetEditUnit(edit, nUnit);
        if (source.mask & dwBit)
            edit.SetValue(nTwips);
    };

    HLEFillChoices(m_comboAlignment, {{IDS_PARA_LEFT, LLE_ALIGN_LEFT},
                                      {IDS_PARA_CENTERED, LLE_ALIGN_CENTRE},
                                      {IDS_PARA_RIGHT, LLE_ALIGN_RIGHT},
                                      {IDS_PARA_JUSTIFIED, LLE_ALIGN_JUSTIFIED}});
    if (source.mask & LLE_PARA_ALIGNMENT)
        SelectComboItemByData(m_comboAlignment, source.alignment);

    // The left field shows where the leftmost line starts.
    const bool bFirstKnown = source.mask & LLE_PARA_FIRSTLINE;
    // With left 720 and firstLine -360 the field shows 360, and ReadIndents adds the hanging 360
    // to get 720 again. While the first line is unknown, the plain left indent is shown.
    showLength(m_editLeft, m_nUnit, LLE_PARA_LEFT,
               source.left + (bFirstKnown ? std::min(source.firstLine, 0) : 0));
    showLength(m_editRight, m_nUnit, LLE_PARA_RIGHT, source.right);
    // The items must stand in the order of FirstLineKind, because the other methods use the
    // selected index itself as the kind.
    HLEFillChoices(m_comboFirst, {{IDS_PARA_FIRST_NONE, NoIndent},
                                  {IDS_PARA_FIRST_INDENT, FirstLine},
                                  {IDS_PARA_FIRST_HANGING, Hanging}});
    HLESetEditUnit(m_editFirst, m_nUnit);
    if (bFirstKnown)
        ShowFirstLine(source.firstLine);

    showLength(m_editBefore, HLE_POINTS, LLE_PARA_BEFORE, source.before);
    showLength(m_editAfter, HLE_POINTS, LLE_PARA_AFTER, source.after);
    HLEFillChoices(m_comboRule, {{IDS_PARA_SINGLE, LLE_SPACING_SINGLE},
                                 {IDS_PARA_ONEANDAHALF, LLE_SPACING_ONEANDAHALF},
                                 {IDS_PARA_DOUBLE, LLE_SPACING_DOUBLE},
                                 {IDS_PARA_ATLEAST, LLE_SPACING_ATLEAST},
                                 {IDS_PARA_EXACTLY, LLE_SPACING_EXACTLY},
                                 {IDS_PARA_MULTIPLE, LLE_SPACING_MULTIPLE}});
    // A zero then shows as an empty field, which is how it looks under the rules without an
    // amount.
    m_editLine.m_bShowZero = FALSE;
    UseRule(source.mask & LLE_PARA_LINESPACING ? source.lineSpacing.rule : -1);
    if (TakesAmount(m_nRule))
        m_editLine.SetValue(m_nRule == LLE_SPACING_MULTIPLE ? source.lineSpacing.multiple
                                                            : source.lineSpacing.amount);

    const bool bListKnown = source.mask & LLE_PARA_BULLETS;
    // A BS_3STATE button does not change its state by itself, so the first click still finds it
    // indeterminate and OnBulletedClicked decides what follows. A numbering shows as a clear box.
    m_checkBulleted.SetButtonStyle(bListKnown ? BS_AUTOCHECKBOX : BS_3STATE);
    m_checkBulleted.SetCheck(bListKnown ? int(source.bullets.kind == LLE_LIST_BULLET)
                                        : int(BST_INDETERMINATE));
    HLEShowItems(*this, {IDC_PARA_BULLETED, IDC_PARA_LIST_LABEL}, !m_bHideBullets);
    return TRUE;
}

// ---- editing ----

void CHLEParaDlg::ShowFirstLine(int nTwips) {
    // The sign becomes the kind and the field gets only the size: -360 gives Hanging and 360.
    m_comboFirst.SetCurSel(nTwips > 0 ? FirstLine : nTwips < 0 ? Hanging : NoIndent);
    m_editFirst.m_bShowZero = nTwips != 0;
    m_editFirst.SetValue(std::abs(nTwips));
}

void CHLEParaDlg::OnFirstKindChosen() {
    if (m_comboFirst.GetCurSel() == NoIndent)
        return ShowFirstLine(0);
    m_editFirst.m_bShowZero = TRUE;
    // A default is filled in only when the field is blank, so a change between first line and
    // hanging keeps the amount.
    if (HLEIsBlank(m_editFirst))
        m_editFirst.SetValue(HLEUnitTable[m_nUnit].middleTick);
}

void CHLEParaDlg::OnFirstTyped() {
    if (m_editFirst.m_bSettingText)
        return;
    // A cleared field means no indent. The selected index is -1 while the kind is unknown, so the
    // test with <= NoIndent makes a typed amount choose FirstLine in that case too, but leaves
    // Hanging as it is.
    m_editFirst.m_bShowZero = !HLEIsBlank(m_editFirst);
    if (!m_editFirst.m_bShowZero)
        m_comboFirst.SetCurSel(NoIndent);
    else if (m_comboFirst.GetCurSel() <= NoIndent)
        m_comboFirst.SetCurSel(FirstLine);
}

void CHLEParaDlg::UseRule(int nRule) {
    m_nRule = nRule;
    SelectComboItemByData(m_comboRule, nRule);
    // The same field holds hundredths of a line for a multiple and twips for a length, so unit and
    // decimals must change with the rule and before a new value is set.
    m_editLine.m_nUnit = nRule == LLE_SPACING_MULTIPLE ? HLE_LINES : HLE_POINTS;
    m_editLine.m_nDecimals = nRule == LLE_SPACING_MULTIPLE ? 1 : 2;
}

void CHLEParaDlg::OnRuleChosen() {
    const int nRule = GetComboSelItemData(m_comboRule);
    if (nRule == m_nRule)
        return;
    // Must be asked before UseRule replaces the old rule. A length survives a change between at
    // least and exactly, but a multiple is no length: 300, meaning 3 lines, would turn into 15
    // points.
    const bool bHasLength = m_nRule != LLE_SPACING_MULTIPLE && !HLEIsBlank(m_editLine);
    UseRule(nRule);
    // The zero empties the field. If the old amount stayed, the next change to it would make
    // OnLineTyped switch to the exact rule.
    if (!TakesAmount(nRule))
        m_editLine.SetValue(0);
    else if (nRule == LLE_SPACING_MULTIPLE)
        m_editLine.SetValue(usualMultiple);
    else if (!bHasLength)
        m_editLine.SetValue(onePoint);
}

// An amount, typed or spun, needs a rule that takes one.
void CHLEParaDlg::OnLineTyped() {
    if (!TakesAmount(m_nRule) && !HLEIsBlank(m_editLine))
        UseRule(LLE_SPACING_EXACTLY);
}

void CHLEParaDlg::OnSpin(UINT nID, NMHDR* pHeader, LRESULT* pResult) {
    auto& edit = *static_cast<CHLEUnitEdit*>(GetDlgItem(int(nID) - 1));
    // Left and right indents may go below zero, and a line height stops at one point. That last
    // case also serves the rules without an amount, where spinning leads to the exact rule.
    int nLower = 0, nUpper = HLE_MAX_LENGTH;
    if (nID == IDC_PARA_LEFT_SPIN || nID == IDC_PARA_RIGHT_SPIN)
        nLower = -HLE_MAX_LENGTH;
    else if (nID == IDC_PARA_LINE_SPIN && m_nRule == LLE_SPACING_MULTIPLE)
        nUpper = maxMultiple;
    else if (nID == IDC_PARA_LINE_SPIN)
        nLower = onePoint;
    const int nTwips = HLESpinUnitEdit(edit, pHeader, nLower, nUpper);
    // With no kind chosen, the spun amount has to choose one: above zero it becomes a first line
    // indent, at zero it stays none. The nonzero result below keeps the up-down control from
    // moving its own position.
    if (nID == IDC_PARA_FIRST_SPIN && m_comboFirst.GetCurSel() <= NoIndent)
        ShowFirstLine(nTwips);
    *pResult = TRUE;
}

void CHLEParaDlg::OnBulletedClicked() {
    if (m_checkBulleted.GetCheck() == BST_INDETERMINATE) {
        m_checkBulleted.SetButtonStyle(BS_AUTOCHECKBOX);
        m_checkBulleted.SetCheck(BST_CHECKED);
    }
    // Replaces whatever the two indent fields held. A ticked box shows left 0 and hanging 360,
    // which ReadIndents turns into left 360 and firstLine -360; a cleared one sets both to zero.
    m_editLeft.SetValue(0);
    ShowFirstLine(m_checkBulleted.GetCheck() ? -bulletIndent : 0);
}

void CHLEParaDlg::OnTabs() {
    CHLETabsDlg dialog(GetView(), this);
    // Passes m_pfTabs and not m_pfSource, so that opening the tabs a second time shows what was
    // accepted the first time.
    dialog.m_pfSource = m_pfTabs;
    dialog.m_nUnit = m_nUnit;
    if (dialog.DoModal() == IDOK)
        m_pfTabs = dialog.m_pfResult;
}

// ---- OK ----

void CHLEParaDlg::OnOK() {
    // Only the tab bit is kept; the other values get their bits again below, if their controls
    // hold something. Starting afresh also drops bits left by an earlier OK that was refused
    // halfway.
    m_pfResult = m_pfTabs;
    m_pfResult.mask &= LLE_PARA_TABS;
    if (m_comboAlignment.GetCurSel() >= 0) {
        m_pfResult.mask |= LLE_PARA_ALIGNMENT;
        m_pfResult.alignment = GetComboSelItemData(m_comboAlignment);
    }
    if (!ReadIndents() || !ReadLength(m_editBefore, 0, LLE_PARA_BEFORE, m_pfResult.before) ||
        !ReadLength(m_editAfter, 0, LLE_PARA_AFTER, m_pfResult.after) || !ReadLineSpacing())
        return;
    ReadBullets();
    EndDialog(IDOK);
}

// An empty field leaves its value alone.
BOOL CHLEParaDlg::ReadLength(CHLEUnitEdit& edit, int nLower, DWORD dwBit, int& nValue) {
    if (HLEIsBlank(edit))
        return TRUE;
    m_pfResult.mask |= dwBit;
    return HLEValidateUnitEdit(edit, nLower, HLE_MAX_LENGTH, nValue);
}

BOOL CHLEParaDlg::ReadIndents() {
    LLEParaFormat& result = m_pfResult;
    if (!ReadLength(m_editLeft, -HLE_MAX_LENGTH, LLE_PARA_LEFT, result.left) ||
        !ReadLength(m_editRight, -HLE_MAX_LENGTH, LLE_PARA_RIGHT, result.right))
        return FALSE;
    if (m_comboFirst.GetCurSel() >= 0) {
        if (!HLEValidateUnitEdit(m_editFirst, 0, HLE_MAX_LENGTH, result.firstLine))
            return FALSE;
        result.mask |= LLE_PARA_FIRSTLINE;
        if (m_comboFirst.GetCurSel() == Hanging) {
            // Undoes the shift made for display. With a blank left field there is nothing to
            // shift, and its bit stays clear.
            result.left += result.mask & LLE_PARA_LEFT ? result.firstLine : 0;
            result.firstLine = -result.firstLine;
        }
    }
    // The box of a page number is narrower than a line should be, whatever its indents.
    constexpr DWORD dwIndents = LLE_PARA_LEFT | LLE_PARA_RIGHT | LLE_PARA_FIRSTLINE;
    // An indent counts as changed when the result sets it and the source either did not know it or
    // had another value. Without such a change the width is not checked.
    if (!(result.mask & dwIndents & (~m_pfSource.mask | result.Differences(m_pfSource))))
        return TRUE;
    const int nRightmostStart = m_nColumnLeft + result.left + std::max(result.firstLine, 0);
    if (nRightmostStart + shortestLine > m_nColumnRight - result.right)
        return HLERefuseField(m_editLeft, IDS_MSG_INDENTS_TOO_BIG);
    return TRUE;
}

// The spacing is left alone unless it differs from the source in a value that its rule uses.
BOOL CHLEParaDlg::ReadLineSpacing() {
    if (m_nRule < 0 || (TakesAmount(m_nRule) && HLEIsBlank(m_editLine)))
        return TRUE;
    const bool bMultiple = m_nRule == LLE_SPACING_MULTIPLE;
    int nAmount = 0;
    // An exact height needs at least one point, while at least and multiple may be zero.
    if (TakesAmount(m_nRule) &&
        !HLEValidateUnitEdit(m_editLine, m_nRule == LLE_SPACING_EXACTLY ? onePoint : 0,
                             bMultiple ? maxMultiple : HLE_MAX_LENGTH, nAmount))
        return FALSE;
    const LLELineSpacing& source = m_pfSource.lineSpacing;
    // For a rule without an amount, the rule alone is compared.
    const bool bSame = (m_pfSource.mask & LLE_PARA_LINESPACING) && source.rule == m_nRule &&
                       (!TakesAmount(m_nRule) || nAmount == (bMultiple ? source.multiple : source.amount));
    m_pfResult.mask |= LLE_PARA_LINESPACING;
    if (!bSame)
        m_pfResult.lineSpacing =
            TakesAmount(m_nRule) ? LLELineSpacing{m_nRule, nAmount, nAmount} : LLELineSpacing{m_nRule};
    return TRUE;
}

// The box knows only bullets: a numbering stays while it is clear.
void CHLEParaDlg::ReadBullets() {
    if (m_checkBulleted.GetCheck() == BST_INDETERMINATE)
        return;
    const bool bWanted = m_checkBulleted.GetCheck() == BST_CHECKED;
    // With a numbered source and a clear box both sides are false, so nothing is written. Ticking
    // the box does replace the numbering by bullets.
    if ((m_pfSource.mask & LLE_PARA_BULLETS) && bWanted == (m_pfSource.bullets.kind == LLE_LIST_BULLET))
        return;
    m_pfResult.mask |= LLE_PARA_BULLETS;
    // When the box was cleared, the slot goes into the result just as it was constructed.
    CHLEBulletSlot slot;
    if (bWanted)
        GetLastBulletsFormat(slot);
    m_pfResult.bullets = slot;
}
