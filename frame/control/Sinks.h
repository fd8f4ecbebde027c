// Calling the sinks of a connection point.
#pragma once

#include "platform/atl/Connection.h"

// Calls `call(sink)` for each sink that implements the interface, in the order of their cookies. A sink may
// add or remove sinks, or release the object: the caller must hold a reference, and removed sinks are not
// called any more.
template <class Interface, class Call>
void ForEachSink(const CComDynamicUnkArray& sinks, Call&& call) {
    const int count = sinks.GetSize();
    for (int i = 0; i < count; ++i)
        if (const CComQIPtr<Interface> sink(sinks.GetAt(i)); sink)
            call(*sink);
}
