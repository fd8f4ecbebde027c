// A host disables commands separately for menus and for tool bars. Before a command is executed its state is
// queried once more, without a menu. If the command was chosen from a menu, the menu's list must decide that
// query too, or an item that looks enabled would do nothing. This class tracks which list applies.
#pragma once

#include "platform/mfc/Wnd.h"

class CMenuChoice {
public:
    explicit CMenuChoice(const CWnd& frame) : m_frame(frame) {}

    void Watch(UINT nMessage, WPARAM wParam, LPARAM lParam); // every message of the frame, before its handler
    bool IsAboutMenu(const CCmdUI& question) { return std::exchange(m_bChosen, false) || question.m_pMenu; }

private:
    const CWnd& m_frame;
    UINT m_nHighlighted = 0;
    bool m_bChosen = false;
};
