/*
 * Supplies the vertical side of what the base class leaves open: the measures of the axis, the hit
 * test and the painting. One handle rectangle serves for both hitting and drawing, so a border is
 * held where it shows. A press goes from OnClick through HitTest to TrackBorder, which moves the
 * border with those below it and ignores marks that are not row borders. Drawing needs a layout
 * first, as it reads both ends of m_marks.
 */
#include "editor/view/rulers/HLERulerLeft.h"

#include "editor/view/FrameResourceIds.h"
#include "frame/control/Platform.h"
#include "platform/user/System.h"

using ground::onThisScreen;

CHLERulerLeft::CHLERulerLeft()
    : CHLERulerBar({.bHorizontal = false,
                    .nThickness = onThisScreen(23),
                    .nInsetStart = onThisScreen(3),
                    .nInsetEnd = onThisScreen(3),
                    .nBorderKind = ROW_BORDER,
                    .nFrameKind = FRAME_TOP,
                    .nMarginKind = TOP_MARGIN,
                    .nMinCell = 10,
                    .nFirstTipID = IDS_LEFTRULER_MARKS}) {}

CRect CHLERulerLeft::GetHandleRect(const CItem& mark) const {
    // The border lies in the middle row: 5 pixels around 100 cover 98 to 102.
    const int nHeight = onThisScreen(5);
    return CRect(CPoint(GetBandStart(), TwipsToClient(mark.nPosition) - nHeight / 2),
                 CSize(GetBandWidth(), nHeight));
}

CHLERulerBar::CItem* CHLERulerLeft::HitTest(CPoint point) {
    return HitBorder(point, [this](const CItem& mark) { return GetHandleRect(mark); });
}

INT_PTR CHLERulerLeft::OnToolHitTest(CPoint point, TOOLINFO* pInfo) const {
    return DescribeTool(const_cast<CHLERulerLeft*>(this)->HitTest(point), pInfo);
}

void CHLERulerLeft::OnClick(UINT, CPoint point) {
    if (const CItem* pMark = HitTest(point))
        TrackMark(*pMark);
}

void CHLERulerLeft::Draw(CDC& dc) {
    dc.IntersectClipRect(GetContentRect());
    DrawBands(dc, 0);
    DrawScale(dc, m_marks.front().nPosition, m_marks.back().nPosition);
    for (const CItem& mark : m_marks)
        if (mark.bVisible)
            dc.FillSolidRect(GetHandleRect(mark), ::GetSysColor(COLOR_BTNSHADOW));
}
