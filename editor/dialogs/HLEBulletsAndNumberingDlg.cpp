/*
 * Offers remembered list formats as slot buttons and writes the checked one into the sheet's
 * m_pfCurrent on OK. The common page fills the buttons from a slot table, checks the one that fits
 * the paragraph and handles clicks, customising and resetting; the bullets and numbering pages
 * supply the hooks that differ. The caller has to fill the sheet's paragraph formats and numbering
 * values before it opens, because the pages read them while they are set up. Buttons hold copies,
 * but the tables are held by reference, so a slot stored there outlasts the page.
 */
#include "editor/dialogs/HLEBulletsAndNumberingDlg.h"

#include "editor/dialogs/HLECustomizeListDlg.h"
#include "editor/dialogs/ResourceIds.h"
#include "frame/text/HLEGlobals.h"
#include "platform/dialogs/MessageBox.h"
#include "toolkit/engine/LLEUtils.h"
#include "toolkit/support/PixelUtils.h"

namespace {

constexpr DWORD slot0 = IDC_BULNUM_SLOT_FIRST;
// clang-format off
constexpr DWORD bulletsTopics[] = {
    slot0, 9371, slot0 + 1, 9372, slot0 + 2, 9372, slot0 + 3, 9372, slot0 + 4, 9372, slot0 + 5, 9372,
    slot0 + 6, 9372, slot0 + 7, 9372, IDC_BULNUM_CUSTOMIZE, 9373, IDC_BULNUM_RESET, 9374,
    IDOK, 9375, IDCANCEL, 9376, 0, 0};
constexpr DWORD numberingTopics[] = {
    slot0, 9381, slot0 + 1, 9382, slot0 + 2, 9382, slot0 + 3, 9382, slot0 + 4, 9382, slot0 + 5, 9382,
    slot0 + 6, 9382, slot0 + 7, 9382, IDC_BULNUM_RESTART, 9384, IDC_BULNUM_CONTINUE, 9385,
    IDC_BULNUM_CUSTOMIZE, 9383, IDC_BULNUM_RESET, 9386, IDOK, 9387, IDCANCEL, 9388, 0, 0};
// clang-format on

// Without a list when that is mixed.
CHLEBulletSlot SlotOf(const LLEParaFormat& format) {
    CHLEBulletSlot slot;
    ParaFormatToBullets(format, slot);
    return slot;
}

// Start numbers are not compared, so a list from 1 and one from 5 have the same marks if their
// kind and texts agree. The texts go through CString to compare their contents up to the
// terminator instead of the array addresses.
bool HasSameMarks(const _LS_BULLETS& one, const _LS_BULLETS& other) {
    if (one.kind != other.kind)
        return false;
    return one.IsNumbered() ? CString(one.before) == other.before && CString(one.after) == other.after
                            : one.character == other.character;
}

// A built-in slot fits a paragraph however far that is indented.
bool Fits(const CHLEBulletSlot& slot, const CHLEBulletSlot& paragraph) {
    // Only the difference between left and position counts for a built-in slot. One with position
    // 0 and left 360 fits a paragraph with position 720 and left 1080 if the distances agree; an
    // explicit slot with position 0 would not.
    return HasSameMarks(slot, paragraph) && slot.distance == paragraph.distance &&
           slot.left - slot.position == paragraph.left - paragraph.position &&
           (!slot.isExplicit || slot.position == paragraph.position);
}

CString GetSlotName(const CHLEBulletSlot& slot) {
    if (slot.kind == LLE_LIST_NONE)
        return HLELoadString(IDS_BULNUM_NONE);
    return slot.IsNumbered() ? HLELoadString(IDS_BULNUM_NUMBERED) + LLEUtils::GetNumberingString(slot)
                             : HLEGetBulletName(slot.character);
}

template <class Dialog>
bool RunCustomizeDialog(CHLEView* pView, CWnd* pParent, CHLEBulletSlot& slot) {
    // Dialog needs a constructor from view and parent, SetBullets and GetBullets. The slot goes in
    // before DoModal, as the dialog fills its controls from it, and is overwritten only after OK.
    Dialog dialog(pView, pParent);
    dialog.SetBullets(slot);
    if (dialog.DoModal() != IDOK)
        return false;
    slot = dialog.GetBullets();
    return true;
}

} // namespace

// ---- the sheet ----

BEGIN_MESSAGE_MAP(CHLEBulletsAndNumberingDlg, CHLEPropertySheet)
ON_BN_CLICKED(IDC_BULNUM_RESET, &CHLEBulletsAndNumberingDlg::OnResetSlot)
END_MESSAGE_MAP()

CHLEBulletsAndNumberingDlg::CHLEBulletsAndNumberingDlg(UINT nCaptionID, CHLEView* pView, UINT nFirstPage)
    : CHLEPropertySheet(nCaptionID, pView, nFirstPage) {}

BOOL CHLEBulletsAndNumberingDlg::OnInitDialog() {
    const BOOL bResult = CHLEPropertySheet::OnInitDialog();
    CRect tabs, place;
    GetDlgItem(AFX_IDC_TAB_CONTROL)->GetWindowRect(tabs);
    GetDlgItem(IDCANCEL)->GetWindowRect(place);
    // The Reset button takes its row and height from Cancel and its left edge from the tabs.
    place.MoveToX(tabs.left);
    ScreenToClient(place);

    const CString strText = HLELoadString(IDS_BULNUM_RESET);
    CClientDC dc(this);
    const CSaveClipRgn saved(&dc);
    dc.SelectObject(GetFont());
    // At least as wide as Cancel, or wider for a long text: with Cancel 75 wide and a text of 90
    // the button gets 100.
    place.right = std::max(place.right, place.left + dc.GetTextExtent(strText).cx + 10);
    m_buttonReset.Create(strText, WS_CHILD | WS_VISIBLE | WS_TABSTOP | BS_PUSHBUTTON, place, this,
                         IDC_BULNUM_RESET);
    m_buttonReset.SetFont(GetFont());
    // The page may have been activated before this button existed, so the enabled state is set
    // once more. The cast is unchecked: every page of this sheet has to derive from
    // CHLEBulNumPage.
    static_cast<CHLEBulNumPage*>(GetActivePage())->UpdateControls();
    return bResult;
}

void CHLEBulletsAndNumberingDlg::OnResetSlot() {
    // The sheet can be destroyed while the question is open, so m_hWnd is tested after the answer.
    if (HLEMessageBoxID(IDS_BULNUM_ASK_RESET, MB_YESNO | MB_ICONQUESTION, UINT(-1)) == IDYES && m_hWnd)
        static_cast<CHLEBulNumPage*>(GetActivePage())->ResetSlot();
}

// ---- both pages ----

BEGIN_MESSAGE_MAP(CHLEBulNumPage, CHLEPropertyPage)
ON_CONTROL_RANGE(BN_CLICKED, IDC_BULNUM_SLOT_FIRST, IDC_BULNUM_SLOT_LAST, &CHLEBulNumPage::OnSlotClicked)
ON_BN_CLICKED(IDC_BULNUM_CUSTOMIZE, &CHLEBulNumPage::OnCustomize)
END_MESSAGE_MAP()

CHLEBulNumPage::CHLEBulNumPage(UINT nTemplate, const HLEHelpTopics& help, HLESlotTable& slots,
                               const HLESlotTable& defaults, int& nLastSlot)
    : CHLEPropertyPage(nTemplate, help), m_slots(slots), m_defaults(defaults), m_nLastSlot(nLastSlot) {}

void CHLEBulNumPage::DoDataExchange(CDataExchange* pDX) {
    for (int n = 0; n < HLE_SLOT_COUNT; ++n)
        DDX_Control(pDX, IDC_BULNUM_SLOT_FIRST + n, m_buttons[n]);
}

BOOL CHLEBulNumPage::OnInitDialog() {
    CHLEPropertyPage::OnInitDialog();
    const CHLEBulletSlot paragraph = SlotOf(GetSheet().m_pfCurrent);
    // Button 0 stands for "None" and has no entry of its own in use from the table.
    SetSlot(0, {});
    for (int n = 1; n < HLE_SLOT_COUNT; ++n) {
        SetSlot(n, PrepareSlot(m_slots[size_t(n)]));
        // The first slot that fits wins, but the loop goes on because the remaining buttons still
        // have to be filled.
        if (m_nChecked == 0 && Fits(m_slots[size_t(n)], paragraph))
            m_nChecked = n;
    }
    // The paragraph has a list of this page's sort that no slot matches. A list of the other sort
    // leaves button 0 checked, which OnOK takes into account.
    if (m_nChecked == 0 && IsOwnKind(paragraph.kind))
        m_nChecked = AdoptSlot(paragraph);
    // With no button checked, the first one gets the tab stop so that the keyboard can still reach
    // the group.
    if (m_nChecked >= 0)
        m_buttons[m_nChecked].SetCheck(BST_CHECKED);
    else
        m_buttons[0].ModifyStyle(0, WS_TABSTOP);
    return TRUE;
}

BOOL CHLEBulNumPage::OnSetActive() {
    // Reset belongs to the sheet and serves both pages, so it has to follow the page that is now
    // active.
    UpdateControls();
    return TRUE;
}

void CHLEBulNumPage::SetSlot(int nSlot, const CHLEBulletSlot& slot) {
    // This changes the button's copy and its text, not the slot table.
    m_buttons[nSlot].SetSlot(slot);
    m_buttons[nSlot].SetWindowText(GetSlotName(slot));
}

void CHLEBulNumPage::ChangeCheckedSlot(const CHLEBulletSlot& slot) {
    // Callers make sure that m_nChecked is above 0, since it is used as an index without a test.
    m_bChosen = true;
    SetSlot(m_nChecked, slot);
    UpdateControls();
}

void CHLEBulNumPage::UpdateControls() {
    HLEEnableItems(*this, {IDC_BULNUM_CUSTOMIZE}, m_nChecked > 0);
    // With nothing checked, GetCheckedSlot falls back to button 0.
    HLEEnableItems(GetSheet(), {IDC_BULNUM_RESET}, GetCheckedSlot().isExplicit);
}

void CHLEBulNumPage::OnSlotClicked(UINT nID) {
    m_nChecked = int(nID - IDC_BULNUM_SLOT_FIRST);
    m_bChosen = true;
    UpdateControls();
}

// The remembered slot changes at once, and Cancel can't take that back.
void CHLEBulNumPage::StoreSlot(const CHLEBulletSlot& stored, const CHLEBulletSlot& shown) {
    // The two slots can differ: after a reset of a numbering the table gets the built-in slot as
    // it is, while the button shows it with a worked-out start number.
    m_slots[size_t(m_nChecked)] = stored;
    GetSheet().SetDlgItemText(IDCANCEL, HLELoadString(IDS_BULNUM_CLOSE));
    ChangeCheckedSlot(shown);
}

void CHLEBulNumPage::ResetSlot() {
    if (m_nChecked > 0)
        StoreSlot(m_defaults[size_t(m_nChecked)], PrepareReset(m_defaults[size_t(m_nChecked)]));
}

void CHLEBulNumPage::OnCustomize() {
    CHLEBulletSlot slot = GetCheckedSlot();
    // A slot that isn't explicit fits any indentation, so the dialog starts from that of the
    // paragraph: position 720 and distance 360 give left 1080.
    if (!slot.isExplicit) {
        slot.position = SlotOf(GetSheet().m_pfCurrent).position;
        slot.left = slot.position + slot.distance;
    }
    // The order matters: no dialog opens for "None", and m_hWnd is tested last because the page
    // can vanish while the dialog runs.
    if (m_nChecked <= 0 || !Customize(slot) || !m_hWnd)
        return;
    StoreSlot(slot, slot);
    // Customising also closes the sheet. StoreSlot has set m_bChosen, so OnOK applies the new
    // slot.
    GetSheet().PressButton(PSBTN_OK);
}

// OK on an untouched page changes nothing, unless the page shows "None" for a list of the other sort.
void CHLEBulNumPage::OnOK() {
    // Only the active page may write the result, or the other page could overwrite it.
    if (GetSheet().GetActivePage() != this || m_nChecked < 0)
        return;
    LLEParaFormat& format = GetSheet().m_pfCurrent;
    const int nKind = SlotOf(format).kind;
    // The mask tells a selection known to have no list from a mixed one. Choosing "None" for a
    // mixed selection therefore still removes its lists.
    const bool bHasNoList = (format.mask & LLE_PARA_BULLETS) && nKind == LLE_LIST_NONE;
    const bool bHasOtherSort = nKind != LLE_LIST_NONE && !IsOwnKind(nKind);
    if (m_nChecked > 0)
        m_nLastSlot = m_nChecked;
    if ((m_bChosen || bHasOtherSort) && !(m_nChecked == 0 && bHasNoList))
        BulletsToParaFormat(format, GetSlotToApply());
}

// ---- bullets ----

CHLEBulletsPage::CHLEBulletsPage()
    : CHLEBulNumPage(IDD_HLE_BULLETS, {9370, bulletsTopics}, BulletSlotTable, DefaultBulletSlots,
                     LastBulletSlot) {}

int CHLEBulletsPage::AdoptSlot(CHLEBulletSlot slot) {
    // Explicit, so that Reset is enabled for it. The slot takes the place of what button 1 showed.
    slot.isExplicit = TRUE;
    SetSlot(1, slot);
    return 1;
}

bool CHLEBulletsPage::Customize(CHLEBulletSlot& slot) {
    return RunCustomizeDialog<CHLECustomizeBulletedDlg>(GetSheet().GetView(), this, slot);
}

// So the bullet that was taken from the paragraph stays remembered.
BOOL CHLEBulletsPage::OnKillActive() {
    // Slot 0 is left out, as it is "None" and not remembered.
    for (size_t n = 1; n < HLE_SLOT_COUNT; ++n)
        m_slots[n] = m_buttons[n].GetSlot();
    return TRUE;
}

// ---- numbering; the buttons show real start numbers, where a paragraph has 0 for "continue" ----

BEGIN_MESSAGE_MAP(CHLENumberingPage, CHLEBulNumPage)
ON_CONTROL_RANGE(BN_CLICKED, IDC_BULNUM_RESTART, IDC_BULNUM_CONTINUE, &CHLENumberingPage::OnStartClicked)
END_MESSAGE_MAP()

CHLENumberingPage::CHLENumberingPage()
    : CHLEBulNumPage(IDD_HLE_NUMBERING, {9380, numberingTopics}, NumberingSlotTable, DefaultNumberingSlots,
                     LastNumberingSlot) {}

int CHLENumberingPage::GetOwnStart() const {
    const CHLEBulletSlot paragraph = SlotOf(GetSheet().m_pfCurrent);
    return paragraph.IsNumbered() ? paragraph.start : 0;
}

bool CHLENumberingPage::IsContinuing(const CHLEBulletSlot& slot) const {
    // A start of 1 never counts as continuing, even when m_nLastNumber is 0. After a list that
    // ended with 4, a start of 5 does.
    return slot.start > 1 && slot.start == GetSheet().m_nLastNumber + 1;
}

CHLEBulletSlot CHLENumberingPage::PrepareSlot(const CHLEBulletSlot& stored) const {
    const CHLEBulletsAndNumberingDlg& sheet = GetSheet();
    // Numbering can go on if the sheet allows it and the paragraph is numbered already or the slot
    // has the marks of m_pfNumbering2.
    const bool bContinues = sheet.m_bCanContinue && (SlotOf(sheet.m_pfCurrent).IsNumbered() ||
                                                     HasSameMarks(stored, SlotOf(sheet.m_pfNumbering2)));
    CHLEBulletSlot slot = stored;
    // The paragraph's own start comes first, then the next number, then 1. With no own start and a
    // last number of 4, a continuing slot shows 5 and the others 1.
    slot.start = GetOwnStart() > 0 ? GetOwnStart() : bContinues ? sheet.m_nLastNumber + 1 : 1;
    return slot;
}

int CHLENumberingPage::AdoptSlot(CHLEBulletSlot slot) {
    slot.isExplicit = TRUE;
    // Takes the first button with the same kind of number. Only the button changes, so the adopted
    // numbering isn't remembered in the table.
    for (int n = 1; n < HLE_SLOT_COUNT; ++n)
        if (m_buttons[n].GetSlot().kind == slot.kind) {
            SetSlot(n, PrepareSlot(slot));
            return n;
        }
    return -1;
}

bool CHLENumberingPage::Customize(CHLEBulletSlot& slot) {
    return RunCustomizeDialog<CHLECustomizeNumberedDlg>(GetSheet().GetView(), this, slot);
}

CHLEBulletSlot CHLENumberingPage::PrepareReset(const CHLEBulletSlot& builtIn) const {
    CHLEBulletSlot slot = builtIn;
    // With no own start and m_nLastNumber at 0 this gives 1.
    slot.start = GetOwnStart() > 0 ? GetOwnStart() : GetSheet().m_nLastNumber + 1;
    return slot;
}

CHLEBulletSlot CHLENumberingPage::GetSlotToApply() const {
    CHLEBulletSlot slot = GetCheckedSlot();
    // Turns the shown number back into the paragraph's form: 5 after a last number of 4 becomes 0,
    // while any other start is written as it stands.
    if (IsContinuing(slot))
        slot.start = 0;
    return slot;
}

void CHLENumberingPage::UpdateControls() {
    CHLEBulNumPage::UpdateControls();
    const CHLEBulletsAndNumberingDlg& sheet = GetSheet();
    const CHLEBulletSlot preceding = SlotOf(sheet.m_pfNumbering2);
    // Restart or continue is a choice only with a slot checked and a number to go on from. A
    // paragraph without numbers also needs marks equal to the preceding list's, if that list is
    // numbered.
    const bool bChoice = m_nChecked > 0 && sheet.m_nLastNumber > 0 &&
                         (SlotOf(sheet.m_pfCurrent).IsNumbered() || !preceding.IsNumbered() ||
                          HasSameMarks(GetCheckedSlot(), preceding));
    HLEEnableItems(*this, {IDC_BULNUM_RESTART, IDC_BULNUM_CONTINUE}, bChoice);
    CheckRadioButton(IDC_BULNUM_RESTART, IDC_BULNUM_CONTINUE,
                     bChoice && IsContinuing(GetCheckedSlot()) ? IDC_BULNUM_CONTINUE : IDC_BULNUM_RESTART);
}

void CHLENumberingPage::OnStartClicked(UINT nID) {
    CHLEBulletSlot slot = GetCheckedSlot();
    slot.start = nID == IDC_BULNUM_CONTINUE ? GetSheet().m_nLastNumber + 1 : 1;
    // With nothing checked, the slot above came from button 0 and m_nChecked may be -1, so it must
    // not be stored.
    if (m_nChecked > 0)
        ChangeCheckedSlot(slot);
}

BOOL CHLENumberingPage::OnKillActive() {
    // Customised slots keep their start in the table, but PrepareSlot replaces it on the button
    // anyway.
    for (CHLEBulletSlot& slot : m_slots)
        if (!slot.isExplicit)
            slot.start = 0;
    return TRUE;
}
