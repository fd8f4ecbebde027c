// Keeps the person away from the application's main window, or without one from another, to the end of the
// scope.
#pragma once

#include "platform/mfc/App.h"
#include "platform/mfc/Wnd.h"

class CMainWindowLock {
public:
    explicit CMainWindowLock(HWND hOther = nullptr)
        : m_hWnd(AfxGetMainWnd() ? AfxGetMainWnd()->m_hWnd : hOther),
          m_bWasEnabled(::IsWindowEnabled(m_hWnd)) {
        if (m_bWasEnabled)
            ::EnableWindow(m_hWnd, FALSE);
    }
    ~CMainWindowLock() {
        if (!m_bWasEnabled)
            return;
        ::EnableWindow(m_hWnd, TRUE);
        if (!::GetActiveWindow()) // a dialog that was closed meanwhile had nobody to give the keys to
            ::SetActiveWindow(m_hWnd);
    }
    CMainWindowLock(const CMainWindowLock&) = delete;
    CMainWindowLock& operator=(const CMainWindowLock&) = delete;

    const HWND m_hWnd;

private:
    const BOOL m_bWasEnabled;
};
