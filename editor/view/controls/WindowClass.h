// The named window classes of the editor.
#pragma once

#include "platform/mfc/App.h"
#include "platform/mfc/Wnd.h"

// With the arrow cursor. Registering a name again does nothing.
inline BOOL RegisterEditorClass(LPCTSTR pszName, UINT nStyle, HBRUSH hBackground = nullptr) {
    WNDCLASS description{};
    description.style = nStyle;
    description.lpfnWndProc = ::DefWindowProcW;
    description.hInstance = AfxGetInstanceHandle();
    description.hCursor = ::LoadCursorW(nullptr, IDC_ARROW);
    description.hbrBackground = hBackground;
    description.lpszClassName = pszName;
    return AfxRegisterClass(&description);
}
