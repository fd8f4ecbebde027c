/*
 * Puts objects of the bar in front of a window's own procedure. One static procedure serves all
 * subclassed windows and looks up the newest object in a map, and PassOn then walks the chain down
 * to the procedure that was there before. Objects leave the chain from the newest end.
 */
#include "editor/proofing/charmap/SubClass.h"

#include "platform/user/Procedure.h"

#include <utility>

std::map<HWND, CCharMapBar::CSubClass*> CCharMapBar::CSubClass::s_mapSubClass;

void CCharMapBar::CSubClass::SubClassWindow(HWND hWnd) {
    if (!hWnd)
        return;
    m_pfnOldProc = WNDPROC(::SetWindowLongPtr(hWnd, GWLP_WNDPROC, LONG_PTR(&SubClassWndProc)));
    if (!m_pfnOldProc)
        return;
    // The first object finds a null entry here and so becomes the end of the chain.
    m_pPrev = std::exchange(s_mapSubClass[hWnd], this);
    m_hWnd = hWnd;
    OnSubclassed();
}

void CCharMapBar::CSubClass::UnSubClassWindow() {
    if (!m_hWnd)
        return;
    // A newer object points to this one through m_pPrev, so it has to go first.
    while (s_mapSubClass.at(m_hWnd) != this)
        s_mapSubClass.at(m_hWnd)->UnSubClassWindow();
    ::SetWindowLongPtr(m_hWnd, GWLP_WNDPROC, LONG_PTR(m_pfnOldProc));
    if (m_pPrev)
        s_mapSubClass[m_hWnd] = m_pPrev;
    else
        s_mapSubClass.erase(m_hWnd);
    m_hWnd = nullptr;
    m_pfnOldProc = nullptr;
    m_pPrev = nullptr;
}

LRESULT CCharMapBar::CSubClass::PassOn(UINT nMessage, WPARAM wParam, LPARAM lParam) const {
    if (m_pPrev)
        return m_pPrev->WindowProc(nMessage, wParam, lParam);
    return m_hWnd ? ::CallWindowProc(m_pfnOldProc, m_hWnd, nMessage, wParam, lParam) : 0;
}

LRESULT CCharMapBar::CSubClass::OnDestroy(WPARAM wParam, LPARAM lParam) {
    // UnSubClassWindow clears both members, so they are copied first. With an older object left,
    // the old procedure is SubClassWndProc again, which detaches that one next.
    const HWND hWnd = m_hWnd;
    const WNDPROC pfnOldProc = m_pfnOldProc;
    UnSubClassWindow();
    return ::CallWindowProc(pfnOldProc, hWnd, WM_DESTROY, wParam, lParam);
}

LRESULT CCharMapBar::CSubClass::SubClassWndProc(HWND hWnd, UINT nMessage, WPARAM wParam, LPARAM lParam) {
    const auto found = s_mapSubClass.find(hWnd);
    if (found == s_mapSubClass.end())
        return 0;
    CSubClass& newest = *found->second;
    return nMessage == WM_DESTROY ? newest.OnDestroy(wParam, lParam)
                                  : newest.WindowProc(nMessage, wParam, lParam);
}
