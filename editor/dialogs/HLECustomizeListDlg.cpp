/*
 * Edits one list slot in a dialog: its positions together with either a bullet character or a
 * number kind, start and surrounding text. SetBullets has to be called before the dialog runs. The
 * derived dialog fills its own controls in OnInitDialog and then calls ShowPositions, which sets
 * m_bOpen; until then change messages don't reach the preview. Later input is gathered by
 * MakeSlot, which asks the derived ReadFormat for its part. The same MakeSlot serves the preview
 * and OK, but only OK writes the result to m_slot, after checks that report bad input.
 */
#include "editor/dialogs/HLECustomizeListDlg.h"

#include "editor/dialogs/ResourceIds.h"
#include "editor/dialogs/UnitChecks.h"
#include "frame/control/Platform.h"
#include "frame/pickers/SwatchComboBox.h"
#include "frame/text/HLEGlobals.h"
#include "frame/text/HLEMeasure.h"
#include "platform/dialogs/MessageBox.h"
#include "platform/user/System.h"
#include "toolkit/engine/LLEUtils.h"
#include "toolkit/support/PixelUtils.h"

namespace {

constexpr DWORD bullet0 = IDC_BULLET_POSITIONS, number0 = IDC_NUMBER_POSITIONS;
// clang-format off
constexpr DWORD bulletTopics[] = {
    IDC_BULLET_LIST, 9401, bullet0, 9402, bullet0 + 1, 9402, bullet0 + 2, 9403, bullet0 + 3, 9403,
    bullet0 + 4, 9404, bullet0 + 5, 9404, IDC_BULLET_PREVIEW, 9405, IDOK, 9406, IDCANCEL, 9407, 0, 0};
constexpr DWORD numberTopics[] = {
    IDC_NUMBER_FORMAT, 9411, IDC_NUMBER_KIND, 9412, IDC_NUMBER_START, 9413, IDC_NUMBER_START_SPIN, 9413,
    number0, 9414, number0 + 1, 9414, number0 + 2, 9415, number0 + 3, 9415, number0 + 4, 9416, number0 + 5, 9416,
    IDC_NUMBER_PREVIEW, 9417, IDOK, 9418, IDCANCEL, 9419, 0, 0};
// clang-format on

constexpr int longestAffix = std::size(_LS_BULLETS().before) - 1;

// Positions may be negative, so the range is the same on both sides of 0.
int ClampLength(int nTwips) { return std::clamp(nTwips, -HLE_MAX_LENGTH, HLE_MAX_LENGTH); }

// Says so when the number is out of range, and returns the nearest one that is not.
int ClampStartNumber(int nNumber, int nKind) {
    const int nClamped = std::clamp(nNumber, 1, HLEGetMaxStartNumber(nKind));
    if (nClamped != nNumber) {
        CString strMessage;
        AfxFormatString2(strMessage, IDS_MSG_START_NUMBER, u"1",
                         HLEFormatListNumber(LLE_LIST_DECIMAL, HLEGetMaxStartNumber(nKind)));
        HLEMessageBox(strMessage, MB_ICONEXCLAMATION, 0);
    }
    return nClamped;
}

void StoreAffix(WCHAR (&target)[longestAffix + 1], const CString& strText) {
    // The copy adds no terminator. Filling with zeros first and copying at most longestAffix
    // characters keeps the last element 0. A longer text is cut here without a message, which is
    // why CheckAffixes runs before OK.
    std::ranges::fill(target, 0);
    strText.view().copy(target, longestAffix);
}

} // namespace

// ---- positions and preview ----

CHLECustomizeListDlg::CHLECustomizeListDlg(UINT nTemplate, const HLEHelpTopics& help, CHLEView* pView,
                                           CWnd* pParent, int nPositionsID, int nPreviewID)
    : CHLEDialog(nTemplate, help, pView, pParent), m_nPositionsID(nPositionsID), m_nPreviewID(nPreviewID) {}

void CHLECustomizeListDlg::SetBullets(const CHLEBulletSlot& slot) {
    m_slot = slot;
    m_slot.position = ClampLength(slot.position);
    // The end of the distance is clamped, not the distance itself. With a position 100 below the
    // maximum and a distance of 300, the distance becomes 100. It needs the position that was
    // clamped above.
    m_slot.distance = ClampLength(m_slot.position + slot.distance) - m_slot.position;
    m_slot.left = ClampLength(slot.left);
}

void CHLECustomizeListDlg::DoDataExchange(CDataExchange* pDX) {
    // Edits and spins alternate from m_nPositionsID on: field 2 has its edit at offset 4 and its
    // spin at 5. OnCommand divides by 2 to get back to the field.
    for (int i = 0; i < FieldCount; ++i) {
        DDX_Control(pDX, m_nPositionsID + 2 * i, m_edits[i]);
        DDX_Control(pDX, m_nPositionsID + 2 * i + 1, m_spins[i]);
    }
    DDX_Control(pDX, m_nPreviewID, m_preview);
}

void CHLECustomizeListDlg::ShowPositions() {
    for (CHLEUnitEdit& edit : m_edits)
        HLESetEditUnit(edit, m_link.GetUnit());
    m_edits[Number].SetValue(m_slot.position);
    // The field shows where the text starts, while the slot holds the distance from the number;
    // MakeSlot subtracts again.
    m_edits[Text].SetValue(m_slot.position + m_slot.distance);
    m_edits[Indent].SetValue(m_slot.left);
    // Set after the values, so that the change messages they raise are not taken for input. The
    // preview needs it set, so it comes last.
    m_bOpen = true;
    UpdatePreview();
}

bool CHLECustomizeListDlg::ReadPositions(int (&positions)[FieldCount]) {
    for (int i = 0; i < FieldCount; ++i)
        if (HLEReadUnitEdit(m_edits[i], positions[i]) == HLE_READ_INVALID ||
            positions[i] != ClampLength(positions[i]))
            return false;
    return true;
}

CHLEBulletSlot CHLECustomizeListDlg::MakeSlot(const int (&positions)[FieldCount]) {
    // Starting from m_slot keeps whatever neither the positions nor ReadFormat supply.
    CHLEBulletSlot slot = m_slot;
    ReadFormat(slot);
    slot.position = positions[Number];
    // Text before the number counts as no distance: number 500 and text 300 give 0, not -200.
    slot.distance = std::max(positions[Text] - positions[Number], 0);
    slot.left = positions[Indent];
    // Marks the slot as customised, so the page enables Reset for it and matches its exact
    // position.
    slot.isExplicit = TRUE;
    return slot;
}

void CHLECustomizeListDlg::UpdatePreview() {
    // While a field holds something unreadable, the preview keeps its last valid picture.
    if (int positions[FieldCount]; m_bOpen && ReadPositions(positions))
        m_preview.SetSlot(MakeSlot(positions));
}

void CHLECustomizeListDlg::KeepTextBehindNumber() {
    // Moving the number past the text takes the text along: number 720 and text 360 make the text
    // 720. The change this raises comes from the Text field, so it doesn't lead back here.
    if (int positions[FieldCount]; ReadPositions(positions) && positions[Text] < positions[Number])
        m_edits[Text].SetValue(positions[Number]);
}

BOOL CHLECustomizeListDlg::OnCommand(WPARAM wParam, LPARAM lParam) {
    const int nOffset = LOWORD(wParam) - m_nPositionsID;
    // Only changes in the position fields are handled here; the rest goes on to the base, which
    // serves the message maps of the derived dialogs.
    if (!m_bOpen || HIWORD(wParam) != EN_CHANGE || nOffset < 0 || nOffset >= 2 * FieldCount)
        return CHLEDialog::OnCommand(wParam, lParam);
    if (nOffset / 2 == Number)
        KeepTextBehindNumber();
    UpdatePreview();
    return TRUE;
}

BOOL CHLECustomizeListDlg::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* pResult) {
    const auto* pHeader = reinterpret_cast<const NMHDR*>(lParam);
    // The spin IDs depend on the derived dialog, so a spin is recognised by its window.
    for (int i = 0; i < FieldCount; ++i)
        if (pHeader->code == UDN_DELTAPOS && pHeader->hwndFrom == m_spins[i].m_hWnd) {
            // One click moves by half the spin step of the field's unit.
            HLESpinUnitEdit(m_edits[i], pHeader, -HLE_MAX_LENGTH, HLE_MAX_LENGTH,
                            HLEUnitTable[m_edits[i].m_nUnit].spinStep / 2);
            // Also needed for the Text spin: OnCommand corrects only after a change of the number,
            // so a text spun below it is lifted back here.
            KeepTextBehindNumber();
            *pResult = TRUE;
            return TRUE;
        }
    return CHLEDialog::OnNotify(wParam, lParam, pResult);
}

void CHLECustomizeListDlg::OnOK() {
    int positions[FieldCount];
    for (int i = 0; i < FieldCount; ++i)
        if (!HLEValidateUnitEdit(m_edits[i], i == Text ? positions[Number] : -HLE_MAX_LENGTH, HLE_MAX_LENGTH,
                                 positions[i]))
            return;
    m_slot = MakeSlot(positions);
    EndDialog(IDOK);
}

// ---- the list of bullets ----

BEGIN_MESSAGE_MAP(CHLEBulletListCtrl, CListCtrl)
ON_NOTIFY_REFLECT(NM_CUSTOMDRAW, &CHLEBulletListCtrl::OnCustomDraw)
END_MESSAGE_MAP()

void CHLEBulletListCtrl::PreSubclassWindow() {
    const int nTile = ground::onThisScreen(30);
    SetIconSpacing(nTile, nTile);
}

void CHLEBulletListCtrl::AddBullet(int nIndex, WCHAR character) {
    // The item data holds the character that is drawn and returned; the name is just the item's
    // text and isn't painted.
    SetItemData(InsertItem(nIndex, HLEGetBulletName(character)), character);
}

WCHAR CHLEBulletListCtrl::GetSelectedBullet() const {
    const int nItem = GetNextItem(-1, LVNI_SELECTED);
    // 0 means that nothing is selected, and callers test for it.
    return nItem < 0 ? 0 : WCHAR(GetItemData(nItem));
}

void CHLEBulletListCtrl::OnCustomDraw(NMHDR* pHeader, LRESULT* pResult) {
    const auto& draw = *reinterpret_cast<const NMCUSTOMDRAW*>(pHeader);
    *pResult = draw.dwDrawStage == CDDS_PREPAINT ? CDRF_NOTIFYITEMDRAW : CDRF_SKIPDEFAULT;
    // The first stage asked for a message per item. Each item is then drawn here, and
    // CDRF_SKIPDEFAULT keeps the control from drawing it as well.
    if (draw.dwDrawStage == CDDS_ITEMPREPAINT)
        DrawBullet(*CDC::FromHandle(draw.hdc), int(draw.dwItemSpec));
}

void CHLEBulletListCtrl::DrawBullet(CDC& dc, int nItem) const {
    LLEString strFace;
    // This also sets strFace, so it has to come before the font is made.
    const CString strBullet(
        LLEUtils::GetBulletChar({.character = int(GetItemData(nItem)), .kind = LLE_LIST_BULLET}, strFace));
    CFont font;
    // The size is in tenths of a point, so 100 is 10 points.
    font.CreatePointFont(100, strFace);
    CRect tile;
    GetItemRect(nItem, tile, LVIR_BOUNDS);
    const UINT nState = GetItemState(nItem, LVIS_SELECTED | LVIS_FOCUSED);
    // Disabled comes before selected, so a disabled list shows no highlight.
    const auto [nGround, nText] = !IsWindowEnabled()       ? std::pair(COLOR_BTNFACE, COLOR_GRAYTEXT)
                                  : nState & LVIS_SELECTED ? std::pair(COLOR_HIGHLIGHT, COLOR_HIGHLIGHTTEXT)
                                                           : std::pair(COLOR_WINDOW, COLOR_WINDOWTEXT);
    const CSaveClipRgn saved(&dc);
    dc.FillSolidRect(tile, GetSysColor(nGround));
    dc.SelectObject(&font);
    dc.SetTextColor(GetSysColor(nText));
    dc.DrawText(strBullet, tile, DT_SINGLELINE | DT_CENTER | DT_VCENTER | DT_NOPREFIX);
    if ((nState & LVIS_FOCUSED) && ::GetFocus() == m_hWnd)
        dc.DrawFocusRect(tile);
}

// ---- customising a bullet ----

BEGIN_MESSAGE_MAP(CHLECustomizeBulletedDlg, CHLECustomizeListDlg)
ON_NOTIFY(LVN_ITEMCHANGED, IDC_BULLET_LIST, &CHLECustomizeBulletedDlg::OnBulletSelected)
ON_NOTIFY(NM_DBLCLK, IDC_BULLET_LIST, &CHLECustomizeBulletedDlg::OnBulletDoubleClicked)
END_MESSAGE_MAP()

CHLECustomizeBulletedDlg::CHLECustomizeBulletedDlg(CHLEView* pView, CWnd* pParent)
    : CHLECustomizeListDlg(IDD_HLE_CUSTOM_BULLET, {9400, bulletTopics}, pView, pParent, IDC_BULLET_POSITIONS,
                           IDC_BULLET_PREVIEW) {}

void CHLECustomizeBulletedDlg::SetBullets(const CHLEBulletSlot& slot) {
    CHLECustomizeListDlg::SetBullets(slot);
    // After the base call, which overwrites m_slot. The slot may arrive with another kind.
    m_slot.kind = LLE_LIST_BULLET;
}

void CHLECustomizeBulletedDlg::DoDataExchange(CDataExchange* pDX) {
    CHLECustomizeListDlg::DoDataExchange(pDX);
    DDX_Control(pDX, IDC_BULLET_LIST, m_list);
}

BOOL CHLECustomizeBulletedDlg::OnInitDialog() {
    CHLECustomizeListDlg::OnInitDialog();
    int nOwn = -1;
    for (const HLENamedBullet& bullet : g_HLEBullets) {
        if (bullet.character == m_slot.character)
            nOwn = m_list.GetItemCount();
        m_list.AddBullet(m_list.GetItemCount(), bullet.character);
    }
    // A character outside the table is put in front, so that the slot's own bullet can be shown
    // and selected.
    if (nOwn < 0)
        m_list.AddBullet(nOwn = 0, WCHAR(m_slot.character));
    m_list.SetItemState(nOwn, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    m_list.EnsureVisible(nOwn, FALSE);
    // Comes last because its preview reads the selection made above.
    ShowPositions();
    return TRUE;
}

void CHLECustomizeBulletedDlg::ReadFormat(CHLEBulletSlot& slot) {
    // With no selection the slot keeps the character it came with.
    if (const WCHAR bullet = m_list.GetSelectedBullet())
        slot.character = bullet;
}

// Selecting the item in OnInitDialog can raise this too; m_bOpen is not set by then, so nothing is
// drawn too early.
void CHLECustomizeBulletedDlg::OnBulletSelected(NMHDR*, LRESULT*) { UpdatePreview(); }

void CHLECustomizeBulletedDlg::OnBulletDoubleClicked(NMHDR*, LRESULT*) {
    // A double click on empty ground leaves nothing selected and must not close the dialog.
    if (m_list.GetSelectedBullet())
        OnOK();
}

// ---- customising a numbering ----

BEGIN_MESSAGE_MAP(CHLECustomizeNumberedDlg, CHLECustomizeListDlg)
ON_CBN_SELCHANGE(IDC_NUMBER_KIND, &CHLECustomizeNumberedDlg::OnKindChosen)
ON_EN_CHANGE(IDC_NUMBER_START, &CHLECustomizeNumberedDlg::OnStartChanged)
ON_NOTIFY(UDN_DELTAPOS, IDC_NUMBER_START_SPIN, &CHLECustomizeNumberedDlg::OnStartSpin)
ON_EN_CHANGE(IDC_NUMBER_FORMAT, &CHLECustomizeNumberedDlg::UpdatePreview)
END_MESSAGE_MAP()

CHLECustomizeNumberedDlg::CHLECustomizeNumberedDlg(CHLEView* pView, CWnd* pParent)
    : CHLECustomizeListDlg(IDD_HLE_CUSTOM_NUMBER, {9410, numberTopics}, pView, pParent, IDC_NUMBER_POSITIONS,
                           IDC_NUMBER_PREVIEW) {}

void CHLECustomizeNumberedDlg::SetBullets(const CHLEBulletSlot& slot) {
    CHLECustomizeListDlg::SetBullets(slot);
    // A bullet or an empty slot becomes a decimal numbering. The kind has to be settled before the
    // next step, because the highest start number depends on it.
    if (!slot.IsNumbered())
        m_slot.kind = LLE_LIST_DECIMAL;
    m_slot.start = ClampStartNumber(slot.start, m_slot.kind);
}

void CHLECustomizeNumberedDlg::DoDataExchange(CDataExchange* pDX) {
    CHLECustomizeListDlg::DoDataExchange(pDX);
    DDX_Control(pDX, IDC_NUMBER_FORMAT, m_editFormat);
    DDX_Control(pDX, IDC_NUMBER_KIND, m_comboKind);
    DDX_Control(pDX, IDC_NUMBER_START, m_editStart);
}

BOOL CHLECustomizeNumberedDlg::OnInitDialog() {
    CHLECustomizeListDlg::OnInitDialog();
    static constexpr std::pair<LPCWSTR, int> kinds[] = {{u"1, 2, 3, ...", LLE_LIST_DECIMAL},
                                                        {u"I, II, III, ...", LLE_LIST_CAPITALROMAN},
                                                        {u"i, ii, iii, ...", LLE_LIST_SMALLROMAN},
                                                        {u"A, B, C, ...", LLE_LIST_CAPITALLETTERS},
                                                        {u"a, b, c, ...", LLE_LIST_SMALLLETTERS}};
    // The kind travels as item data, so the position of an entry in the box doesn't matter.
    for (const auto& [pszText, nKind] : kinds)
        m_comboKind.SetItemData(m_comboKind.AddString(pszText), DWORD_PTR(nKind));
    SelectComboItemByData(m_comboKind, m_slot.kind);
    // From here on m_editStart.m_nKind is the kind in force; the checks, the spin and ReadFormat
    // go by it, not by the combo box.
    m_editStart.m_nKind = m_slot.kind;
    m_editStart.SetNumber(m_slot.start);
    // A rich edit sends EN_CHANGE only when its event mask asks for it, and the preview depends on
    // that message.
    m_editFormat.SetEventMask(ENM_CHANGE | ENM_UPDATE | ENM_PROTECTED);
    m_editFormat.SetParts(m_slot.before, HLEFormatListNumber(m_slot.kind, m_slot.start), m_slot.after);
    ShowPositions();
    GotoDlgCtrl(GetDlgItem(IDOK));
    // FALSE tells the dialog manager to keep the focus that was set on OK.
    return FALSE;
}

int CHLECustomizeNumberedDlg::GetValidStart() {
    int nNumber = 0;
    const bool bRead = m_editStart.GetNumber(nNumber) == HLE_READ_OK;
    // Valid numbers begin at 1, so 0 is free to mean unreadable or out of range.
    return bRead && nNumber >= 1 && nNumber <= HLEGetMaxStartNumber(m_editStart.m_nKind) ? nNumber : 0;
}

void CHLECustomizeNumberedDlg::ReadFormat(CHLEBulletSlot& slot) {
    CString strBefore, strNumber, strAfter;
    m_editFormat.GetParts(strBefore, strNumber, strAfter);
    StoreAffix(slot.before, strBefore);
    StoreAffix(slot.after, strAfter);
    slot.kind = m_editStart.m_nKind;
    // An invalid start is previewed as 1. It can't be stored that way, as OnOK refuses it first.
    slot.start = std::max(GetValidStart(), 1);
}

void CHLECustomizeNumberedDlg::OnKindChosen() {
    const int nKind = GetComboSelItemData(m_comboKind);
    int nNumber = 0;
    // The number is read while the edit still has the old kind, then limited to what the new kind
    // allows. An unreadable one becomes 1.
    nNumber = m_editStart.GetNumber(nNumber) == HLE_READ_OK ? ClampStartNumber(nNumber, nKind) : 1;
    m_editStart.m_nKind = nKind;
    m_editStart.SetNumber(nNumber);
}

void CHLECustomizeNumberedDlg::OnStartChanged() {
    // While the field is empty or out of range, the format keeps the last valid number.
    if (!m_bOpen || !GetValidStart())
        return;
    CString strBefore, strNumber, strAfter;
    m_editFormat.GetParts(strBefore, strNumber, strAfter);
    // Replaces the number alone; the text typed before and after it is put back as it was.
    m_editFormat.SetParts(strBefore, HLEFormatListNumber(m_editStart.m_nKind, GetValidStart()), strAfter);
    UpdatePreview();
}

void CHLECustomizeNumberedDlg::OnStartSpin(NMHDR* pHeader, LRESULT* pResult) {
    const int nMax = HLEGetMaxStartNumber(m_editStart.m_nKind);
    int nNumber = 0;
    m_editStart.GetNumber(nNumber);
    // The number is brought down to the maximum before the step. With a maximum of 100, a typed
    // 150 goes down to 99 instead of stopping at 100.
    m_editStart.SetNumber(std::clamp(std::min(nNumber, nMax) + (HLEIsSpinUp(pHeader) ? 1 : -1), 1, nMax));
    *pResult = TRUE;
}

// A text that is too long is cut and shown selected, for the person to accept.
BOOL CHLECustomizeNumberedDlg::CheckAffixes() {
    CString strBefore, strNumber, strAfter;
    m_editFormat.GetParts(strBefore, strNumber, strAfter);
    const bool bBeforeTooLong = strBefore.GetLength() > longestAffix;
    if (!bBeforeTooLong && strAfter.GetLength() <= longestAffix)
        return TRUE;
    // A reference, so the cut reaches SetParts. One text is cut per call; if both are too long,
    // the second is met at the next OK.
    CString& strLong = bBeforeTooLong ? strBefore : strAfter;
    strLong = strLong.Left(longestAffix);
    m_editFormat.SetParts(strBefore, strNumber, strAfter);
    m_editFormat.SetFocus();
    // The text after the number starts behind the other two parts: "(" and "iii" put it at 1 + 3 =
    // 4.
    const int nFirst = bBeforeTooLong ? 0 : strBefore.GetLength() + strNumber.GetLength();
    m_editFormat.SetSel(nFirst, nFirst + longestAffix);
    return FALSE;
}

void CHLECustomizeNumberedDlg::OnOK() {
    // The start number is checked first, then the texts, and last the positions in the base, which
    // stores the slot and closes the dialog.
    if (!GetValidStart())
        HLERefuseField(m_editStart, IDS_MSG_START_NUMBER, 1, HLEGetMaxStartNumber(m_editStart.m_nKind));
    else if (CheckAffixes())
        CHLECustomizeListDlg::OnOK();
}
