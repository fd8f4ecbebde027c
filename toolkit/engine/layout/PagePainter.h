// Paints the open page: paper, elements, text and selection.
#pragma once

#include "toolkit/engine/layout/Scale.h"

namespace engine {

class Session;

void paintPage(Session& session, HDC context, const Scale& scale, const RECT& clip); // pixels of that scale

} // namespace engine
