// What a page shows and its text lacks.
#pragma once

#include "toolkit/store/Picture.h"

#include <vector>

// The ink that looks like letters and that none of these words covers. All places are in twips of the page.
// For any thread; throws std::bad_alloc.
std::vector<RECT> KernelFindUnreadLetters(const store::Picture& picture, const std::vector<RECT>& words);
