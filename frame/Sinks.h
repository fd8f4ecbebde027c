// Calling the sinks of a connection point.
#pragma once

#include "platform/atl/Connection.h"

// `call(sink)` for each sink that answers the interface, in the order of their cookies. A sink may register
// others, leave or let go of the object meanwhile; the caller holds the object.
template <class Interface, class Call>
void ForEachSink(const CComDynamicUnkArray& sinks, Call&& call) {
    for (const auto& slot : sinks.copy())
        if (const CComQIPtr<Interface> sink(slot); sink)
            call(*sink);
}
