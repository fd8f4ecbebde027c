// A host disables commands separately for menus and for tool bars. Before a command is carried out its state
// is asked for once more, without a menu; for a choice from a menu the menu's list has to answer that too, or
// an item that looks enabled would do nothing. This class knows which list is meant.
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
