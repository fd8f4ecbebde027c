#include "editor/view/controls/HLEUnicodeComboBox.h"

#include "editor/view/controls/EditorFonts.h"
#include "editor/view/controls/WindowClass.h"
#include "frame/control/Platform.h"

namespace {
constexpr LPCTSTR CLASS_NAME = _T("HLEUnicodeComboBox");
enum { EDIT_ID = 1, BUTTON_ID, LIST_ID };
constexpr int EMPTY_LIST_HEIGHT = 10;
} // namespace

IMPLEMENT_DYNAMIC(CHLEUnicodeComboBox, CWnd)

BEGIN_MESSAGE_MAP(CHLEUnicodeComboBox, CWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_SETFOCUS()
ON_WM_ENABLE()
ON_BN_CLICKED(BUTTON_ID, &CHLEUnicodeComboBox::OnButton)
ON_NOTIFY(EN_MSGFILTER, EDIT_ID, &CHLEUnicodeComboBox::OnEditKey)
END_MESSAGE_MAP()

BOOL CHLEUnicodeComboBox::Create(DWORD dwExStyle, DWORD dwStyle, const RECT& rect, CWnd* pParent, UINT nID) {
    return RegisterEditorClass(CLASS_NAME, CS_DBLCLKS) &&
           CreateEx(dwExStyle | WS_EX_CLIENTEDGE, CLASS_NAME, nullptr, dwStyle | WS_CHILD, rect, pParent,
                    nID);
}

BOOL CHLEUnicodeComboBox::ReplaceDlgItem(UINT nID, CWnd* pDialog) {
    return ReplaceDialogItem(nID, pDialog, [&](DWORD dwExStyle, DWORD dwStyle, const CRect& rect) {
        return Create(dwExStyle, dwStyle & ~(WS_BORDER | WS_VSCROLL), rect, pDialog, nID);
    });
}

int CHLEUnicodeComboBox::OnCreate(LPCREATESTRUCT pCreate) {
    constexpr DWORD listStyle =
        WS_CHILD | WS_VISIBLE | WS_VSCROLL | LBS_OWNERDRAWFIXED | LBS_NOINTEGRALHEIGHT;
    if (CWnd::OnCreate(pCreate) == -1 || !m_edit.Create(WS_CHILD | ES_AUTOHSCROLL, CRect(), this, EDIT_ID) ||
        !m_button.Create(nullptr, WS_CHILD | BS_OWNERDRAW, CRect(), this, BUTTON_ID) ||
        !m_list.CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_POPUP | WS_BORDER, CRect(), this, 0) ||
        !GetListBox().Create(listStyle, CRect(), &m_list, LIST_ID))
        return -1;
    CreateDialogUnicodeFont(m_font, GetParent()->GetFont());
    SetFont(&m_font);
    m_edit.SetFont(&m_font);
    GetListBox().SetFont(&m_font);
    m_edit.SetEventMask(ENM_KEYEVENTS);
    RecalcLayout();
    return 0;
}

void CHLEUnicodeComboBox::OnDestroy() {
    m_list.DestroyWindow();
    CWnd::OnDestroy();
}

void CHLEUnicodeComboBox::OnSize(UINT nType, int cx, int cy) {
    CWnd::OnSize(nType, cx, cy);
    RecalcLayout();
}

void CHLEUnicodeComboBox::RecalcLayout() {
    if (!m_button.m_hWnd)
        return;
    CRect rect;
    GetClientRect(rect);
    if (m_bButtonMode) {
        rect.right -= rect.Height();
        m_button.MoveWindow(rect.right, 0, rect.Height(), rect.Height());
    }
    m_button.ShowWindow(m_bButtonMode ? SW_SHOWNA : SW_HIDE);
    m_edit.MoveWindow(rect);
    m_edit.ShowWindow(SW_SHOWNA);
}

void CHLEUnicodeComboBox::OnSetFocus(CWnd*) { m_edit.SetFocus(); }

void CHLEUnicodeComboBox::OnEnable(BOOL bEnable) {
    m_edit.EnableWindow(bEnable);
    m_button.EnableWindow(bEnable);
}

void CHLEUnicodeComboBox::SetEditMode(BOOL bButton) {
    if (std::exchange(m_bButtonMode, bButton) == bButton)
        return;
    if (!bButton && m_list.IsWindowVisible())
        ShowDropDown(FALSE);
    RecalcLayout();
}

void CHLEUnicodeComboBox::ShowDropDown(BOOL bShow) {
    if (!bShow) {
        m_list.ShowWindow(SW_HIDE);
        m_edit.SetFocus();
        return;
    }
    if (!m_bButtonMode)
        return;
    const int nCount = GetListBox().GetCount();
    const int nInside = std::min(ground::onThisScreen(m_nMaxDropHeight),
                                 nCount > 0 ? nCount * GetListBox().GetItemHeight(0) : EMPTY_LIST_HEIGHT);
    const int nHeight = nInside + 2 * ::GetSystemMetrics(SM_CYBORDER);
    CRect combo, workArea;
    GetWindowRect(combo);
    ::SystemParametersInfo(SPI_GETWORKAREA, 0, &workArea, 0);
    const bool bBelow = combo.bottom + nInside <= workArea.bottom;
    m_list.MoveWindow(combo.left, bBelow ? combo.bottom : combo.top - nHeight, combo.Width(), nHeight);
    m_edit.SetSel(0, -1);
    m_list.ShowWindow(SW_SHOW);
}

void CHLEUnicodeComboBox::CommitSelection() {
    if (const int nIndex = GetListBox().GetCurSel(); nIndex >= 0) {
        m_edit.SetText(GetListBox().GetText(nIndex));
        m_edit.SetSel(0, -1);
    }
    ShowDropDown(FALSE);
}

void CHLEUnicodeComboBox::OnButton() { ShowDropDown(TRUE); }

void CHLEUnicodeComboBox::OnEditKey(NMHDR* pHeader, LRESULT* pResult) {
    const MSGFILTER& key = *reinterpret_cast<MSGFILTER*>(pHeader);
    const bool bTab = key.wParam == VK_TAB && (key.msg == WM_KEYDOWN || key.msg == WM_CHAR);
    const bool bOpen = key.msg == WM_KEYDOWN && key.wParam == VK_DOWN && ::GetKeyState(VK_CONTROL) < 0;
    *pResult = bTab || bOpen;
    if (bOpen)
        ShowDropDown(TRUE);
    else if (bTab && key.msg == WM_KEYDOWN)
        GetParent()->SendMessage(WM_NEXTDLGCTL, ::GetKeyState(VK_SHIFT) < 0, FALSE);
}

void CHLEUnicodeComboBox::CComboButton::DrawItem(LPDRAWITEMSTRUCT pItem) {
    const UINT nState = (pItem->itemState & ODS_SELECTED ? DFCS_PUSHED | DFCS_FLAT : 0) |
                        (pItem->itemState & ODS_DISABLED ? DFCS_INACTIVE : 0);
    CDC::FromHandle(pItem->hDC)->DrawFrameControl(&pItem->rcItem, DFC_SCROLL, DFCS_SCROLLCOMBOBOX | nState);
}

LRESULT CHLEUnicodeComboBox::CComboList::WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) {
    const LRESULT result = CWnd::WindowProc(nMessage, wParam, lParam);
    if (!m_listBox.m_hWnd)
        return result;
    if (nMessage == WM_SIZE) {
        m_listBox.MoveWindow(0, 0, LOWORD(lParam), HIWORD(lParam));
    } else if (nMessage == WM_SETFOCUS) {
        m_listBox.SetFocus();
        m_listBox.SetCurSel(0);
    } else if (nMessage == WM_ACTIVATE && LOWORD(wParam) == WA_INACTIVE && IsWindowVisible()) {
        m_combo.ShowDropDown(FALSE);
    }
    return result;
}

bool CHLEUnicodeComboBox::CComboListBox::SelectItemAt(CPoint point) {
    BOOL bOutside = FALSE;
    const int nIndex = int(ItemFromPoint(point, bOutside));
    if (!bOutside && nIndex != GetCurSel())
        SetCurSel(nIndex);
    return !bOutside;
}

LRESULT CHLEUnicodeComboBox::CComboListBox::WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) {
    switch (nMessage) {
    case WM_GETDLGCODE:
        return DLGC_WANTALLKEYS;
    case WM_KEYDOWN:
        if (wParam == VK_RETURN || wParam == VK_ESCAPE) // their characters do the work
            return 0;
        break;
    case WM_CHAR:
    case WM_SYSCHAR:
        if (wParam == VK_RETURN)
            return m_combo.CommitSelection(), 0;
        m_combo.ShowDropDown(FALSE);
        return wParam == VK_ESCAPE ? 0 : m_combo.m_edit.SendMessage(nMessage, wParam, lParam);
    case WM_MOUSEMOVE:
        SelectItemAt(CPoint(lParam));
        break;
    }
    const LRESULT result = CHLEUnicodeListBox::WindowProc(nMessage, wParam, lParam);
    if (nMessage == WM_LBUTTONUP && SelectItemAt(CPoint(lParam)))
        m_combo.CommitSelection();
    return result;
}
