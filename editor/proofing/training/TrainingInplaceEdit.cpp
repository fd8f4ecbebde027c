/*
 * Shows a one-line edit control in a popup and runs a modal loop until the input is accepted or
 * cancelled. DoEdit builds the windows and copies the text in; PreTranslateMessage and OnActivate
 * end the loop with IDOK or IDCANCEL, and DoEdit then copies the text back on IDOK alone.
 */
#include "editor/proofing/training/TrainingInplaceEdit.h"

#include "editor/view/controls/EditorFonts.h"
#include "frame/control/Platform.h"
#include "platform/user/System.h"

#include <algorithm>

constexpr int POPUP_WIDTH = 150; // on a screen of 96 dpi
constexpr int LEAST_TEXT_LIMIT = 20, FONT_POINTS = 10;

BEGIN_MESSAGE_MAP(CTrainingInplaceEdit, CWnd)
ON_WM_ACTIVATE()
END_MESSAGE_MAP()

BOOL CTrainingInplaceEdit::DoEdit(LLEString* pText, POINT ptScreen, CWnd* pParent) {
    CreateDialogUnicodeFont(m_font, nullptr, FONT_POINTS);
    const CSize size(ground::onThisScreen(POPUP_WIDTH),
                     MeasureFont(&m_font).tmHeight + 2 * GetSystemMetrics(SM_CXBORDER));
    if (!CHLEUnicodeEdit::InitRichEdit() ||
        !CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_POPUP | WS_BORDER, CRect(ptScreen, size), pParent,
                  0))
        return FALSE;
    CRect rcClient;
    GetClientRect(rcClient);
    if (!m_edit.Create(0, WS_CHILD | WS_VISIBLE | ES_AUTOHSCROLL, rcClient, this, 0))
        return FALSE;
    m_edit.SetBackgroundColor(FALSE, GetSysColor(COLOR_INFOBK));
    m_edit.SetFont(&m_font);
    m_edit.SetText(*pText);
    // A text of 5 characters may grow to 20, while one of 30 keeps its 30.
    m_edit.LimitText(std::max(pText->GetLength(), LEAST_TEXT_LIMIT));
    ShowWindow(SW_SHOW);
    m_edit.SetFocus();
    m_edit.SetSel(pText->GetLength(), pText->GetLength());

    // The edit control may have been destroyed during the loop, and then there is no text to
    // fetch.
    const bool bAccepted = RunModalLoop(MLF_SHOWONIDLE) == IDOK && m_edit.m_hWnd;
    if (bAccepted)
        *pText = m_edit.GetText();
    DestroyWindow();
    return bAccepted;
}

BOOL CTrainingInplaceEdit::PreTranslateMessage(MSG* pMsg) {
    // Other messages yield 0, which matches none of the three keys and so goes to the base class.
    const WPARAM nKey = pMsg->message == WM_KEYDOWN ? pMsg->wParam : 0;
    if (nKey != VK_RETURN && nKey != VK_SPACE && nKey != VK_ESCAPE)
        return CWnd::PreTranslateMessage(pMsg);
    EndModalLoop(nKey == VK_ESCAPE ? IDCANCEL : IDOK);
    return TRUE;
}

void CTrainingInplaceEdit::OnActivate(UINT nState, CWnd* pWndOther, BOOL bMinimized) {
    // DestroyWindow also deactivates the popup, but by then the loop is over and must not be ended
    // again.
    if (nState == WA_INACTIVE && ContinueModal())
        EndModalLoop(IDOK);
    else
        CWnd::OnActivate(nState, pWndOther, bMinimized);
}
