#include "frame/customise/MenuChoice.h"

void CMenuChoice::Watch(UINT nMessage, WPARAM wParam, LPARAM lParam) {
    static const UINT MSG_MENUCLOSED = ::RegisterWindowMessageW(u"CMenuChoice::MSG_MENUCLOSED");
    constexpr UINT CLOSED = 0xFFFF;

    // The chosen command is posted only after the menu has closed, so this message is posted twice to arrive
    // after it.
    if (nMessage == WM_MENUSELECT && HIWORD(wParam) == CLOSED)
        m_frame.PostMessage(MSG_MENUCLOSED, 1);
    else if (nMessage == WM_MENUSELECT)
        m_nHighlighted = HIWORD(wParam) & MF_POPUP ? 0 : LOWORD(wParam);
    else if (nMessage == MSG_MENUCLOSED && wParam)
        m_frame.PostMessage(MSG_MENUCLOSED, 0);
    else if (nMessage == MSG_MENUCLOSED)
        m_nHighlighted = 0;
    else if (nMessage == WM_COMMAND)
        m_bChosen = !lParam && wParam && wParam == m_nHighlighted;
}
