// Calling the sinks of a connection point.
#pragma once

#include "platform/atl/Connection.h"

// `call(sink)` for each sink that answers the interface, in the order of their cookies. A sink may register
// others, leave or let go of the object meanwhile: the caller holds the object, and whoever has left isn't
// called any more.
template <class Interface, class Call>
void ForEachSink(const CComDynamicUnkArray& sinks, Call&& call) {
    const int count = sinks.GetSize();
    for (int i = 0; i < count; ++i)
        if (const CComQIPtr<Interface> sink(sinks.GetAt(i)); sink)
            call(*sink);
}
