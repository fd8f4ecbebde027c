/*
 * Stretches a part of a bitmap to the size ground::onThisScreen gives for it; the stretch mode
 * applies to this copy and is then put back.
 */
#include "frame/text/GrownCopy.h"

#include "frame/control/Platform.h"

void CopyGrown(CDC& target, CPoint corner, CDC& source, const CRect& part, DWORD dwOperation, bool bSmooth) {
    const CSize size(ground::onThisScreen(part.Size()));
    const int nFormerMode = target.SetStretchBltMode(bSmooth ? HALFTONE : COLORONCOLOR);
    target.StretchBlt(corner.x, corner.y, size.cx, size.cy, &source, part.left, part.top, part.Width(),
                      part.Height(), dwOperation);
    target.SetStretchBltMode(nFormerMode);
}
