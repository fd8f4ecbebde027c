// Drawing bitmaps that are there in one size only.
#pragma once

#include "platform/mfc/Graphics.h"

// Copies a part of a bitmap, as much enlarged as texts are on a fine screen. Without `bSmooth` no colours are
// mixed, as masks and transparent colours need it.
void CopyGrown(CDC& target, CPoint corner, CDC& source, const CRect& part, DWORD dwOperation = SRCCOPY,
               bool bSmooth = true);
