// Hearing whatever a control says to its host, by any of its ways.
#pragma once

#include "platform/com/TypeTable.h"

#include <functional>
#include <string>

// Calls `heard` with the name of each event, for the rest of the control's life.
void listenTo(IDispatch* control, std::function<void(const std::string& event)> heard);
