// Large pictures can exhaust memory; that is a failure of one operation, not of the program.
#pragma once

#include <new>

namespace toolkit {

// The result of `work`, or an empty one (null, false) when memory ran out.
template <class Work>
auto orNothing(const Work& work) -> decltype(work()) {
    try {
        return work();
    } catch (const std::bad_alloc&) {
        return {};
    }
}

} // namespace toolkit
