// The ruler beside the view: the page's height, and the borders of table rows, which can be dragged.
#pragma once

#include "editor/view/rulers/HLERulerBar.h"

class CHLERulerLeft : public CHLERulerBar {
public:
    enum Kind { ROW_BORDER, FRAME_TOP, FRAME_BOTTOM, TOP_MARGIN, BOTTOM_MARGIN };

    CHLERulerLeft();
    // For a press on a border in the text: drags this one alone, until the button is released.
    void TrackRowBorder(int nIndex) { TrackBorder(size_t(nIndex), false); }

    CItem* HitTest(CPoint point) override;
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* pInfo) const override;

private:
    void TrackMark(const CItem& mark) { TrackBorder(size_t(&mark - m_marks.data()), true); }
    CRect GetHandleRect(const CItem& mark) const;
    void OnClick(UINT nFlags, CPoint point) override;
    void Draw(CDC& dc) override;
};
