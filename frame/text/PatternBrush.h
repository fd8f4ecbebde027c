// Brushes that repeat a small pattern.
#pragma once

#include "platform/mfc/Graphics.h"

#include <initializer_list>

// A byte per row, the leftmost pixel in its highest bit. Set bits paint in the context's background colour,
// clear ones in its text colour. Throws CResourceException.
void CreatePatternBrush(CBrush& brush, int width, std::initializer_list<BYTE> rows);
