// What the functions of the ground and its neighbours share lasts to the very end of the process.
#pragma once

#include <utility>

namespace platform {

// Makes an object that is never destroyed, for a static reference inside a function:
//
//     static auto& table = lasting<HandleTable<Context>>(contextHandles);
//
// When a program ends, the static objects that were made last go first. Those of a host, or of a library that
// it loaded early, are older than what is made here at its first use, and use it until they go themselves; so
// do threads that are still at work.
template <class T, class... Arguments>
T& lasting(Arguments... arguments) {
    return *new T(std::move(arguments)...);
}

} // namespace platform
