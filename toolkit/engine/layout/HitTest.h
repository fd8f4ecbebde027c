// What lies under a point of the open page.
#pragma once

#include "toolkit/engine/LLERecords.h"

namespace engine {

class Session;

// `pixel` is in document pixels. Unless `exact`, the nearest letter is found where no letter lies.
LLEObjectList objectsAt(Session& session, POINT pixel, bool exact);

} // namespace engine
