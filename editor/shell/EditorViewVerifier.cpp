// The view's commands and messages that concern the verifier; verifier/VerifierDriver does the work.
#include "editor/shell/EditorView.h"

#include "editor/shell/verifier/VerifierExcerpt.h"

BOOL CEditorView::IsCharsInSameLine(const RECT* pOne, const RECT* pOther) {
    return DoMostlyOverlap(*pOne, *pOther);
}

void CEditorView::OnUpdateToolsVerifier(CCmdUI* pCmdUI) {
    pCmdUI->Enable(m_verifier.CanToggle());
    pCmdUI->SetCheck(m_verifier.IsOn());
}

void CEditorView::OnUpdatePopupVerifierCommands(CCmdUI* pCmdUI) {
    const auto [bEnabled, checked] = m_verifier.QueryUpdatePopupVerifierCommands(pCmdUI->m_nID);
    pCmdUI->Enable(bEnabled);
    if (checked)
        pCmdUI->SetCheck(*checked);
}

LRESULT CEditorView::OnIdleUpdateCmdUI(WPARAM wParam, LPARAM lParam) {
    const LRESULT result = CHLEView::OnIdleUpdateCmdUI(wParam, lParam);
    if (m_bEditToAnnounce) // one that changes no number, such as a format
        OnStatisticsChanged();
    if (m_hWnd) {
        const CSingleLock lock(&m_lock, TRUE);
        m_verifier.OnIdle();
    }
    return result;
}

void CEditorView::OnEscapePressed() {
    m_verifier.OnEscapePressed();
    CHLEView::OnEscapePressed();
}

void CEditorView::OnKillFocus(CWnd* pNewWnd) {
    CHLEView::OnKillFocus(pNewWnd);
    m_verifier.OnKillFocus(pNewWnd);
}

void CEditorView::OnSize(UINT nType, int cx, int cy) {
    m_verifier.OnViewMoved();
    CHLEView::OnSize(nType, cx, cy);
    PostUpdateCmdUI(); // the rulers follow the page at the idle update
}

void CEditorView::OnMove(int, int) {
    m_verifier.OnViewMoved();
    Default();
}
