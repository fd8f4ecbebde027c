// Looking at the ink of a page: where its blocks are, and the lines of a table.
#pragma once

#include "toolkit/store/Picture.h"
#include "toolkit/store/Zones.h"

// Blocks of text, pictures and tables in reading order, in twips.
std::vector<store::ZoneData> KernelFindZones(store::Picture& picture);

// Adds the drawn lines within `place` (twips) to a grid that has none.
void KernelFindTableLines(store::Picture& picture, const RECT& place, store::TableGrid& grid);
