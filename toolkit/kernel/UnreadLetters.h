// What a page shows and its text lacks.
#pragma once

#include "toolkit/store/Picture.h"

#include <vector>

struct UnreadLetters { // places in twips of the page
    std::vector<RECT> all;
    std::vector<RECT> lightLines; // on a dark ground, also where reading takes that for a photograph
    std::vector<RECT> pieces;     // of ink that hang together: a clear letter, or what a pen has joined
    std::vector<RECT> besidePens; // what is left of print that a pen has run through, also where it was read
};

// `all` is the ink that looks like letters and that none of these words covers. For any thread; throws
// std::bad_alloc.
UnreadLetters KernelFindUnreadLetters(const store::Picture& picture, const std::vector<RECT>& words);
