#include "editor/proofing/charmap/EditorKeys.h"

#include "editor/proofing/charmap/Cell.h"
#include "editor/proofing/charmap/MapView.h"
#include "editor/proofing/charmap/RecentView.h"
#include "frame/control/TraceScope.h"

#include <algorithm>

constexpr LogChannel traceChannel = LogChannel::Editor;

// The target gets its message last, because handling it may destroy the bar.
LRESULT CCharMapBar::CEditor::WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) {
    switch (nMessage) {
    case WM_KILLFOCUS: // the keys will be released elsewhere
        m_bCtrlDown = m_bTabDown = FALSE;
        ::ShowWindow(m_bar.m_wndCell->m_hWnd, SW_HIDE);
        break;
    case WM_GETDLGCODE:
        if (IsChordHeld() || (m_bCtrlDown && wParam == VK_TAB))
            return PassOn(nMessage, wParam, lParam) | DLGC_WANTALLKEYS;
        break;
    case WM_KEYDOWN:
        if (OnKeyDown(UINT(wParam)))
            return 0;
        break;
    case WM_KEYUP: {
        const bool bForPopup = wParam == VK_TAB && IsChordHeld() && m_bar.m_wndCell->IsWindowVisible();
        OnKeyUp(UINT(wParam));
        if (bForPopup) // the editor would type a tab, or select an element in place of the text
            return 0;
        break;
    }
    case WM_CHAR: // translated from the Tab and Enter that the chord has consumed
        if (IsChordHeld() && (wParam == u'\t' || wParam == u'\n' || wParam == u'\r'))
            return 0;
        break;
    }
    return PassOn(nMessage, wParam, lParam);
}

LRESULT CCharMapBar::CEditor::OnDestroy(WPARAM wParam, LPARAM lParam) {
    m_bar.m_pEditor = nullptr;
    return CSubClass::OnDestroy(wParam, lParam);
}

bool CCharMapBar::CEditor::OnKeyDown(UINT nChar) {
    TRACE_MESSAGE(Detail, "CharMapBar::CCell.OnKeyDown.");
    const bool bWasHeld = IsChordHeld();
    m_bTabDown |= nChar == VK_TAB;
    m_bCtrlDown |= nChar == VK_CONTROL;
    if (!IsChordHeld())
        return false;
    if (bWasHeld)
        return MovePopup(nChar);
    OpenPopup();
    return true;
}

// Releasing both keys flips the view once more, so that the next chord opens where this one ended.
void CCharMapBar::CEditor::OnKeyUp(UINT nChar) {
    TRACE_MESSAGE(Detail, "CharMapBar::CCell.OnKeyUp.");
    const bool bWasHeld = IsChordHeld(), bAnyWasDown = m_bTabDown || m_bCtrlDown;
    m_bTabDown &= nChar != VK_TAB;
    m_bCtrlDown &= nChar != VK_CONTROL;
    if (bWasHeld && !IsChordHeld())
        m_bar.m_wndCell->Hide();
    if (bAnyWasDown && !m_bTabDown && !m_bCtrlDown)
        m_bMapPopup = !m_bMapPopup;
}

void CCharMapBar::CEditor::OpenPopup() {
    m_bMapPopup = !m_bMapPopup;
    m_bar.m_wndCell->Hide();
    const bool bMap = m_bar.m_wndMap->IsWindowVisible(), bRecent = m_bar.m_wndRecent->CanPopup();
    if (bMap != bRecent)
        m_bMapPopup = bMap;
    if (bMap && m_bMapPopup)
        m_bar.m_wndMap->Popup();
    else if (bRecent)
        m_bar.m_wndRecent->Popup();
}

bool CCharMapBar::CEditor::MovePopup(UINT nChar) {
    static constexpr struct {
        UINT nKey;
        void (CMapView::*onMap)();
        void (CRecentView::*onRecent)();
    } moves[] = {{VK_LEFT, &CMapView::PopupLeft, &CRecentView::PopupLeft},
                 {VK_UP, &CMapView::PopupUp, &CRecentView::PopupLeft},
                 {VK_RIGHT, &CMapView::PopupRight, &CRecentView::PopupRight},
                 {VK_DOWN, &CMapView::PopupDown, &CRecentView::PopupRight},
                 {VK_HOME, &CMapView::PopupHome, nullptr},
                 {VK_END, &CMapView::PopupEnd, nullptr}};
    const auto* pMove = std::ranges::find_if(moves, [=](const auto& move) { return move.nKey == nChar; });
    if (pMove == std::end(moves) && nChar != VK_RETURN)
        return nChar == VK_TAB;
    if (!m_bar.m_wndCell->IsWindowVisible())
        return true;

    if (nChar == VK_RETURN) {
        const HWND hBar = m_bar.m_hWnd;
        m_bar.m_wndCell->InsertCharacter();
        if (::IsWindow(hBar) && !m_bMapPopup)
            m_bar.m_wndRecent->Popup();
        return true;
    }
    if (m_bMapPopup)
        (*m_bar.m_wndMap.*pMove->onMap)();
    else if (pMove->onRecent)
        (*m_bar.m_wndRecent.*pMove->onRecent)();
    m_bar.UpdateControls();
    return true;
}
