// What the hooks do where a derived view leaves them alone.
#include "editor/layout/HLEFormEditor.h"
#include "editor/layout/HLELayoutEditor.h"
#include "editor/view/HLEView.h"
#include "editor/view/LinkTarget.h"
#include "platform/dialogs/Shell.h"

void CHLEView::OnPageClosing() { HLENotify(m_hWnd, HLENotifyPageClosing); }

// OnKeyDown calls this for Escape, after a tool of the form editor has been cancelled. The base
// does not need such a tool: it resets the scroll position and draws again.
void CHLEView::OnEscapePressed() {
    if (!IsPageReady() || !m_bActive)
        return;
    m_document.ResetScrollPos();
    RefreshAfterChange();
}

BOOL CHLEView::OnTrackPopupMenu(CMenu* pMenu, UINT nFlags, int x, int y, CWnd* pOwner, LPCRECT pRect) {
    return pMenu && pMenu->TrackPopupMenu(nFlags, x, y, pOwner, pRect);
}

BOOL CHLEView::OpenHyperlink(LPCWSTR pszTarget) {
    // The shell gets the string that comes back from here, not pszTarget itself. An empty one
    // opens nothing.
    const CString strTarget = GetSafeLinkTarget(pszTarget);
    if (strTarget.IsEmpty())
        return FALSE;
    SHELLEXECUTEINFOW request{};
    request.cbSize = sizeof(request);
    request.hwnd = m_hWnd;
    request.lpVerb = _T("open");
    request.lpFile = strTarget;
    request.nShow = SW_SHOWNORMAL;
    return ::ShellExecuteExW(&request);
}

BOOL CHLEView::IsLayoutCommandEnabled(UINT) {
    // Neither editor's commands are available while the other one is tracking;
    // IsFormCommandEnabled holds the other half of this rule. Without the overlay editors both say
    // no.
    return m_pLayoutEditor && !IsFormTracking() && !IsZoneValidationMode();
}

BOOL CHLEView::IsFormCommandEnabled(UINT nID) {
    return m_pFormEditor && m_pFormEditor->IsCommandEnabled(nID) && !IsLayoutTracking() &&
           !IsZoneValidationMode();
}
