// Hearing whatever a control says to its host, by any of its ways.
#pragma once

#include "platform/com/TypeTable.h"

#include <functional>
#include <string>

// How the host answers an event that asks for its consent or offers a text.
enum class Reply { Silence, Consent, Refusal };

// Calls `heard` with the name of each event, for the rest of the control's life.
void listenTo(IDispatch* control, std::function<Reply(const std::string& event)> heard);
