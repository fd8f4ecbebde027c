#include "controls/auxiliary/DialogControl.h"

#include "platform/gdi/Draw.h"
#include "platform/gdi/Font.h"

void DrawDesignFace(const ATL_DRAWINFO& di, LPCWSTR name) {
    const auto& bounds = *di.prcBounds;
    const int nSaved = SaveDC(di.hdcDraw);
    IntersectClipRect(di.hdcDraw, bounds.left, bounds.top, bounds.right, bounds.bottom);
    Rectangle(di.hdcDraw, bounds.left, bounds.top, bounds.right, bounds.bottom);
    SetTextAlign(di.hdcDraw, TA_CENTER | TA_BASELINE);
    TextOut(di.hdcDraw, (bounds.left + bounds.right) / 2, (bounds.top + bounds.bottom) / 2, name,
            lstrlen(name));
    // Gives the caller its device context back without the clipping and alignment set here.
    RestoreDC(di.hdcDraw, nSaved);
}
