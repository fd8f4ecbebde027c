// Takes text that is dragged over the view. The view decides what may be dropped; this object keeps the bar
// that shows where, and scrolls while the pointer rests near an edge.
#pragma once

#include "platform/mfc/Ole.h"

#include <optional>

class CHLEDropTarget : public COleDropTarget {
public:
    void ShowBar(const CRect& bar); // in client coordinates; an empty one takes the bar away

    DROPEFFECT OnDragScroll(CWnd* pWnd, DWORD dwKeys, CPoint point) override;
    void OnDragLeave(CWnd* pWnd) override;

private:
    CRect m_rectBar;
    std::optional<DWORD> m_dwNextScroll; // while the pointer is near an edge
};
