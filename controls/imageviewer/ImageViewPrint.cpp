// Printing.
#include "controls/imageviewer/ImageView.h"

// Drawing is in view pixels.
void CImageView::OnPrepareDC(CDC* pDC, CPrintInfo*) {
    if (!pDC->IsPrinting())
        pDC->SetViewportOrg(CPoint(GetViewOrigin()));
}
