/*
 * Edits a page's note in place, in a child field of the list that is created once and then shown
 * and hidden. Show reads the note and remembers the page; Hide writes the text back or drops it.
 * Enter and the loss of the focus save, Escape discards. The field counts as open while m_pPage is
 * set, and that is what keeps nested calls of Hide from saving twice.
 */
#include "controls/docmanager/pagelist/EditNote.h"

#include "frame/control/TraceScope.h"
#include "frame/pages/SmrtPage.h"
#include "toolkit/framework/Values.h"

constexpr LogChannel traceChannel = LogChannel::DocumentManager;

BEGIN_MESSAGE_MAP(CEditNote, CEdit)
ON_WM_KEYDOWN()
ON_WM_KILLFOCUS()
ON_WM_GETDLGCODE()
END_MESSAGE_MAP()

BOOL CEditNote::Create(CListCtrl& list) {
    if (!CEdit::Create(WS_CHILD | WS_BORDER | ES_AUTOHSCROLL, CRect(), &list, 1))
        return FALSE;
    // The field only borrows the font, which remains the list's.
    SendMessage(WM_SETFONT, WPARAM(list.SendMessage(WM_GETFONT)), TRUE);
    return TRUE;
}

BOOL CEditNote::Show(const HM::IP<HM::IDocument>& document, int nItem, const CRect& rect) {
    TRACE_SCOPE("EditNote.Show",
                "nItem = %i, rect.left = %i, rect.top = %i, rect.right = %i, rect.bottom = %i", nItem,
                rect.left, rect.top, rect.right, rect.bottom);
    if (!document) {
        TRACE_MESSAGE(Error, "EditNote.Show: HM::IDocument object is empty!");
        return trace.LogReturn(FALSE);
    }
    const HM::IP<HM::IPage> page = CSmrtPage(document, nItem).GetPage();
    HM::IP<HM::IDSVar> note;
    // A missing page is treated like a failed call. Until the note has been read and converted no
    // member changes, so a failure leaves the field as it was.
    if (const HRESULT hr = page ? page->GetNote(note.Out()) : E_FAIL; FAILED(hr)) {
        TRACE_MESSAGE(Error, "EditNote.Show: HM::IPage::GetNote object is empty! HRESULT = ", hr);
        return trace.LogReturn(FALSE);
    }
    if (const HRESULT hr = note->Convert(HM::DSV_TEXT); FAILED(hr)) {
        TRACE_MESSAGE(Error, "EditNote.Show: HM::IDSVar::Convert object is empty! HRESULT = ", hr);
        return trace.LogReturn(FALSE);
    }
    const WCHAR* pszNote = u"";
    note->GetWide(&pszNote);
    m_nItem = nItem;
    m_pPage = page;
    SetWindowText(pszNote);
    // Read back from the control, as Hide does, so that a change made by the control itself
    // doesn't pass for the user's.
    GetWindowText(m_strShown);
    SetWindowPos(&wndTop, rect.left, rect.top, rect.Width(), rect.Height(), SWP_SHOWWINDOW);
    SetSel(0, -1);
    Invalidate();
    SetFocus();
    return trace.LogReturn(TRUE);
}

BOOL CEditNote::Hide(bool bSave) {
    TRACE_SCOPE("EditNote.Hide", "bSave = %i", int(bSave));
    // Saving and moving the focus can run other code that destroys this object, so the guard is
    // asked before the window is touched again.
    const CLifeGuard guard(this);
    // Closed from here on, so that neither the page's events nor the loss of the focus save once more.
    const HM::IP<HM::IPage> page = std::exchange(m_pPage, {});
    if (!page)
        return trace.LogReturn(TRUE);
    CString strNote;
    GetWindowText(strNote);
    // An untouched note keeps its line breaks, which a single line can't hold.
    if (bSave && strNote != m_strShown) {
        if (const HRESULT hr = page->SetNote(strNote); FAILED(hr)) {
            TRACE_MESSAGE(Error, "EditNote.Hide: function HM::IPage::SetNote failed! HRESULT = ", hr);
            // With the page back in place the field is open again and a later Hide can retry.
            m_pPage = page;
            return trace.LogReturn(FALSE);
        }
    }
    // If the focus has already gone elsewhere it stays there. Otherwise this call leads to
    // OnKillFocus and a nested Hide, which returns at once because m_pPage is empty.
    if (guard.IsAlive() && ::GetFocus() == m_hWnd)
        ::SetFocus(::GetParent(m_hWnd));
    if (guard.IsAlive())
        ShowWindow(SW_HIDE);
    return trace.LogReturn(TRUE);
}

void CEditNote::Close() {
    // A refused note leaves the field open, so the second call closes it without the text.
    if (IsOpen() && !Hide(true))
        Hide(false);
}

void CEditNote::ClearSelectionOrCharacter() {
    int nStart = 0, nEnd = 0;
    GetSel(nStart, nEnd);
    // Without a selection it acts like the Delete key: in "abc" with the caret at 1 it selects 1
    // to 2 and removes the b. At the end of the text the selection stays empty and nothing goes.
    if (nStart == nEnd)
        SetSel(nStart, nStart + 1);
    Clear();
}

bool CEditNote::HandleKey(UINT nChar) {
    switch (nChar) {
    case VK_RETURN:
    case VK_ESCAPE:
        Hide(nChar == VK_RETURN);
        return true;
    case 'C':
    case 'V':
    case 'X':
        // Without Ctrl these letters count as handled too, but typing still works, since
        // characters arrive separately as WM_CHAR.
        if (GetKeyState(VK_CONTROL) < 0)
            SendMessage(nChar == 'C' ? WM_COPY : nChar == 'V' ? WM_PASTE : WM_CUT);
        return true;
    }
    return false;
}

void CEditNote::OnKeyDown(UINT nChar, UINT nRepCnt, UINT nFlags) {
    if (!HandleKey(nChar))
        CEdit::OnKeyDown(nChar, nRepCnt, nFlags);
}

// Escape closes the field even where a host or a dialog would take the key first.
BOOL CEditNote::PreTranslateMessage(MSG* pMsg) {
    const bool bKeyDown = pMsg->message == WM_KEYDOWN || pMsg->message == WM_SYSKEYDOWN;
    // Hide can't fail when it doesn't save, so the key is always consumed here.
    if (bKeyDown && pMsg->hwnd == m_hWnd && pMsg->wParam == WPARAM(VK_ESCAPE) && IsOpen())
        return Hide(false);
    return CEdit::PreTranslateMessage(pMsg);
}

// Makes a dialog leave Enter and the other keys to the field.
UINT CEditNote::OnGetDlgCode() { return CEdit::OnGetDlgCode() | DLGC_WANTALLKEYS; }

void CEditNote::OnKillFocus(CWnd* pNewWnd) {
    CEdit::OnKillFocus(pNewWnd);
    // Comes last because saving may destroy the field.
    Hide(true);
}
