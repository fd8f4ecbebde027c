// What a control shows in place of its view.
#pragma once

#include "platform/atl/Control.h"
#include "platform/gdi/Draw.h"
#include "platform/gdi/Font.h"
#include "platform/user/System.h"

// Without a window, on a form that is being designed or printed: its name, in the middle.
inline void DrawPlaceholder(const ATL_DRAWINFO& di, const CString& name) {
    const RECT& place = *di.prcBounds;
    const UINT former = SetTextAlign(di.hdcDraw, TA_CENTER | TA_BASELINE);
    TextOut(di.hdcDraw, place.left + (place.right - place.left) / 2,
            place.top + (place.bottom - place.top) / 2, name, name.GetLength());
    SetTextAlign(di.hdcDraw, former);
}

// For WM_PAINT of a window that has no view yet.
inline void PaintEmptyWindow(HWND window, int systemColor) {
    PAINTSTRUCT paint;
    if (const HDC context = BeginPaint(window, &paint))
        FillRect(context, &paint.rcPaint, GetSysColorBrush(systemColor));
    EndPaint(window, &paint);
}
