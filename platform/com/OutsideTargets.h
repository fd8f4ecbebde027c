// What a drag meets beyond this program's windows. A real desktop sets it.
#pragma once

#include "platform/com/DragDrop.h"

#include <functional>

namespace platform {

// Finds what stands for the other program's window at a point of the screen; null where this program's own
// can be seen. Called on the drag's thread, like the targets that it returns.
using OutsideTargets = std::function<CComPtr<IDropTarget>(POINT point)>;
void setOutsideTargets(OutsideTargets find);

} // namespace platform
