// Print that lies sideways or upside down beside other print, like one of several papers on a scanner's
// glass.
#pragma once

#include "toolkit/store/Picture.h"

#include <functional>
#include <string>
#include <vector>

struct TurnedPrint {
    RECT place;   // of its lines, in twips of the page
    int quarters; // by which the page must be turned to the right until they can be read
};
// Looks among the pieces of ink of which nothing was surely read; `all` are those of the page, since a line
// may have letters that were. Where a page can hardly be read, only the largest texts are looked at. For any
// thread; throws std::bad_alloc. Ends early when `goesOn` says no.
std::vector<TurnedPrint> KernelFindTurnedPrint(const store::Picture& picture, const std::vector<RECT>& unsure,
                                               const std::vector<RECT>& all,
                                               const std::vector<std::string>& languages,
                                               const std::function<bool()>& goesOn);
