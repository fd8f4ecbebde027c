// The events that every root knows from the start.
#pragma once

#include <span>

namespace HM {

struct EventName {
    const char* source;
    const char* event;
};
std::span<const EventName> knownEvents();

} // namespace HM
