// Listens to the target's keys. While Ctrl and Tab are both held there, the magnified cell shows, the arrows
// move it and Enter inserts its character; each further Tab goes between the map and the recent strip.
#pragma once

#include "editor/proofing/charmap/SubClass.h"

class CCharMapBar::CEditor : public CSubClass {
public:
    explicit CEditor(CCharMapBar& bar) : m_bar(bar) {}

    bool IsChordHeld() const { return IsAttached() && m_bCtrlDown && m_bTabDown; }

private:
    LRESULT WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) override;
    LRESULT OnDestroy(WPARAM wParam, LPARAM lParam) override;
    void OnSubclassed() override { m_bCtrlDown = m_bTabDown = FALSE; }

    bool OnKeyDown(UINT nChar); // true when the key is not for the target
    void OnKeyUp(UINT nChar);
    void OpenPopup();
    bool MovePopup(UINT nChar);

    CCharMapBar& m_bar;
    BOOL m_bCtrlDown = FALSE, m_bTabDown = FALSE;
    BOOL m_bMapPopup = FALSE; // else on the recent strip
};
