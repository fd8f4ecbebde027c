// Looking at the ink of a page: where its blocks are, and the lines of a table.
#pragma once

#include "toolkit/store/Picture.h"
#include "toolkit/store/Zones.h"

#include <functional>

// Blocks of text, pictures and tables in reading order, in twips. For any thread. None when `goesOn`, which
// is asked several times, returns false.
std::vector<store::ZoneData> KernelFindZones(
    store::Picture& picture, const std::function<bool()>& goesOn = [] { return true; });

// Adds the lines of the table or list within `place` (twips) to a grid without lines between rows, or between
// columns. Those that it has stay as they are.
void KernelFindTableLines(store::Picture& picture, const RECT& place, store::TableGrid& grid);
