/*
 * Gives a combo box its own font and its own handling of Tab, Enter, Escape and the arrow keys,
 * and tells owners of Enter and Escape by WM_NOTIFY. The rules for keys are in
 * PreTranslateMessage, which is reached from the message loop, from OnKeyDown and from the edit
 * field that OnCreate subclasses. Static functions measure and compare items for other lists as
 * well.
 */
#include "editor/view/controls/HLELocalComboBox.h"

#include "editor/view/controls/EditorFonts.h"

namespace {

const TEXTMETRIC& GetComboMetrics() {
    static const TEXTMETRIC metrics = MeasureFont(&CHLELocalComboBox::GetComboFont());
    return metrics;
}

void NotifyOwner(const CWnd& sender, UINT nCode) {
    // Lives until SendMessage returns, so the owner must not keep its address.
    NMHDR header{sender.m_hWnd, UINT_PTR(sender.GetDlgCtrlID()), nCode};
    if (const CWnd* pOwner = sender.GetOwner())
        pOwner->SendMessage(WM_NOTIFY, header.idFrom, LPARAM(&header));
}

CString GetItemText(const CWnd& list, UINT nIndex) {
    CString text;
    // Anything but a combo box must be a list box, as the cast to a reference throws otherwise.
    if (const auto* pCombo = dynamic_cast<const CComboBox*>(&list))
        pCombo->GetLBText(int(nIndex), text);
    else
        dynamic_cast<const CListBox&>(list).GetText(int(nIndex), text);
    return text;
}

} // namespace

BEGIN_MESSAGE_MAP(CHLELocalComboBox, CComboBox)
ON_WM_CREATE()
ON_MESSAGE(WM_KEYDOWN, &CHLELocalComboBox::OnKeyDown)
END_MESSAGE_MAP()

CFont& CHLELocalComboBox::GetComboFont() {
    static CScreenFont font(_T("Tahoma"), 8);
    return font;
}

int CHLELocalComboBox::GetFontHeight() { return GetComboMetrics().tmHeight; }
int CHLELocalComboBox::GetAveCharWidth() { return GetComboMetrics().tmAveCharWidth; }

int CHLELocalComboBox::CalcItemHeight(const CWnd& list) {
    CFont* pFont = list.GetFont(); // none yet while the window is being created
    // Three pixels more than the font's height, but at least 15: a height of 13 gives 16, and one
    // of 11 gives 15.
    return std::max(int(MeasureFont(pFont ? pFont : &GetComboFont()).tmHeight) + 3, 15);
}

int CHLELocalComboBox::CompareItemTexts(const CWnd& list, const COMPAREITEMSTRUCT& items) {
    // An index of -1 has no text to fetch and sorts before the items.
    if (int(items.itemID1) == -1)
        return -1;
    if (int(items.itemID2) == -1)
        return 1;
    return GetItemText(list, items.itemID1).Collate(GetItemText(list, items.itemID2));
}

int CHLELocalComboBox::OnCreate(LPCREATESTRUCT pCreate) {
    if (CComboBox::OnCreate(pCreate) == -1)
        return -1;
    COMBOBOXINFO info{sizeof info};
    // A box without an edit field reports null or itself here, and the box is already attached to
    // this object.
    if (GetComboBoxInfo(&info) && info.hwndItem && info.hwndItem != m_hWnd)
        m_editItem.SubclassWindow(info.hwndItem);
    SetFont(&GetComboFont(), FALSE);
    return 0;
}

void CHLELocalComboBox::GetCurrentText(CString& text) const {
    // An entry's text is returned as it is; typed text is trimmed.
    if (const int nIndex = GetCurSel(); nIndex >= 0)
        return GetLBText(nIndex, text);
    GetWindowText(text);
    text.Trim();
}

void CHLELocalComboBox::SetCurrentText(LPCTSTR pszText, BOOL bExact) {
    // Without `bExact` the start of an entry is enough: "Ari" finds "Arial". The whole entry then
    // becomes the wanted text, so the comparison below is with what the box would show.
    const int nIndex = bExact ? FindStringExact(-1, pszText) : FindString(-1, pszText);
    CString shown, wanted(pszText);
    if (nIndex >= 0)
        GetLBText(nIndex, wanted);
    GetWindowText(shown);
    if (nIndex == GetCurSel() && shown == wanted) // this runs at every idle update
        return;
    // An index of -1 clears the edit field, so text that is not in the list has to be set
    // afterwards.
    SetCurSel(nIndex);
    if (nIndex < 0)
        SetWindowText(pszText);
}

BOOL CHLELocalComboBox::LimitText(int nLimit) {
    if (!CComboBox::LimitText(nLimit))
        return FALSE;
    m_nLimitText = nLimit;
    return TRUE;
}

void CHLELocalComboBox::SendNotify(UINT nCode) { NotifyOwner(*this, nCode); }
void CHLELocalComboBox::SendParentNotify(UINT nCode) { NotifyOwner(*GetParent(), nCode); }

BOOL CHLELocalComboBox::PreTranslateMessage(MSG* pMsg) {
    // Messages other than key presses become 0, which matches no case.
    switch (pMsg->message == WM_KEYDOWN ? pMsg->wParam : 0) {
    case VK_TAB:
        if (CWnd* pNext = GetParent()->GetNextDlgTabItem(this, ::GetKeyState(VK_SHIFT) < 0))
            pNext->SetFocus();
        // Tab is used up even when there is no other control to go to.
        return TRUE;
    case VK_RETURN:
        if (GetDroppedState()) // the list takes it as the choice of its marked entry
            break;
        SendNotify(NM_RETURN);
        return TRUE;
    case VK_ESCAPE:
        // The parent is the sender of this one, and its owner the receiver. HLEN_ESCAPE follows if
        // the list is closed; the key itself goes on in both cases.
        SendParentNotify(NM_RETURN);
        if (!GetDroppedState())
            SendNotify(HLEN_ESCAPE);
        break;
    case VK_UP:
    case VK_DOWN:
        // With Alt, Ctrl or an open list the arrows keep their usual effect. Otherwise they open
        // the list instead of changing the choice.
        if (::GetKeyState(VK_MENU) < 0 || ::GetKeyState(VK_CONTROL) < 0 || GetDroppedState())
            break;
        ShowDropDown();
        return TRUE;
    }
    return CWnd::PreTranslateMessage(pMsg);
}

// A host's message loop need not translate keys, so they are also translated when they arrive.
LRESULT CHLELocalComboBox::OnKeyDown(WPARAM, LPARAM) {
    MSG message = *GetCurrentMessage();
    // A key that was used must not reach Default, or the box would act on it a second time.
    return PreTranslateMessage(&message) ? TRUE : Default();
}

LRESULT CHLELocalComboBox::CWndItem::WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) {
    MSG message = *GetCurrentMessage();
    // While text is edited the field has the focus and gets the keys, so they are offered to the
    // box's rules first.
    if (nMessage == WM_KEYDOWN && m_combo.PreTranslateMessage(&message))
        return TRUE;
    return CWnd::WindowProc(nMessage, wParam, lParam);
}
