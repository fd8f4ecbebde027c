// A sheet that was photographed askew. Its lines slant more than those of a careless scan, and seen from one
// side they run together.
#pragma once

#include "toolkit/kernel/ReadPage.h"
#include "toolkit/kernel/reading/ink/Cutout.h"

namespace reading {

// The picture as if the camera had hung straight above the sheet. No picture where the lines are about level,
// or where there are none. `page` shows the whole of it.
Straightened straightened(const store::Picture& picture, const Cutout& page);

} // namespace reading
