// Lets a dialog or a control hold a character map: a child frame in which the bar is permanently docked.
#pragma once

#include "editor/proofing/charmap/CharMapBar.h"

class CCharmapFrame : public CFrameWnd {
public:
    // `dwBorders` are the CBRS_BORDER_ lines around the bar.
    BOOL Create(CWnd* pParent, const CRect& rect, CCharMapBar& bar, DWORD dwBorders);
    // Gives the bar as many rows as stay below the height of `rect`, at least one, and shrinks to the bar.
    CRect FitRows(const CRect& rect);
    CRect ShrinkToBar(); // both return the frame's new place in its parent

    void PostNcDestroy() override {} // a member of its owner

private:
    int GetBarHeight() const;

    CCharMapBar* m_pBar = nullptr;
};
