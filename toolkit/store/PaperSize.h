// How large the paper is that a picture shows.
#pragma once

#include "toolkit/store/Picture.h"

namespace store {

// A camera marks its pictures with the resolution of a screen, at which a letter would be as large as a
// poster. Then this is the resolution at which the sheet that was photographed has the usual size; else the
// picture's own.
SIZE believableDpi(const Picture& picture);

} // namespace store
