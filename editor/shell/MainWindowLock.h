// Keeps the person away from the application's main window, if there is one, to the end of the scope.
#pragma once

#include "platform/mfc/App.h"
#include "platform/mfc/Wnd.h"

class CMainWindowLock {
public:
    CMainWindowLock()
        : m_hWnd(AfxGetMainWnd() ? AfxGetMainWnd()->m_hWnd : nullptr),
          m_bWasEnabled(::IsWindowEnabled(m_hWnd)) {
        if (m_bWasEnabled)
            ::EnableWindow(m_hWnd, FALSE);
    }
    ~CMainWindowLock() {
        if (m_bWasEnabled)
            ::EnableWindow(m_hWnd, TRUE);
    }
    CMainWindowLock(const CMainWindowLock&) = delete;
    CMainWindowLock& operator=(const CMainWindowLock&) = delete;

    const HWND m_hWnd;

private:
    const BOOL m_bWasEnabled;
};
