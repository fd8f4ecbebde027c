// The bar that shows where text would go: the caret, and the mark under dragged text.
#pragma once

#include "frame/control/Platform.h"
#include "platform/mfc/Graphics.h"
#include "toolkit/engine/LLERecords.h"

// Across the direction of the text, at the edge of the object's rectangle on which the position lies.
inline CRect GetInsertionBar(const LLEObject& object, const CRect& rect, int nDirection) {
    const int nThickness = ground::onThisScreen(2);
    const bool bAfter = object.kind == LLE_OBJECT_LETTER && object.side == LLE_AFTER;
    if (nDirection != LLE_DIRECTION_DOWNWARDS && nDirection != LLE_DIRECTION_UPWARDS)
        return {CPoint(bAfter ? rect.right : rect.left, rect.top), CSize(nThickness, rect.Height())};
    const bool bBelow = bAfter == (nDirection == LLE_DIRECTION_DOWNWARDS);
    return {CPoint(rect.left, bBelow ? rect.bottom : rect.top), CSize(rect.Width(), nThickness)};
}
