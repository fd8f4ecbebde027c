// Paints the open page: paper, elements, text and selection.
#pragma once

#include "platform/core/Types.h"

namespace engine {

class Session;

void paintPage(Session& session, HDC context, const RECT& clip); // document pixels

} // namespace engine
