// Every operation of a neighbour begins with TOOLKIT_CALL("IPage::GetNote"). That line writes the call into a
// journal and returns the failure that somebody has set for the name; as long as nobody asks, it costs one
// test.
#pragma once

#include "platform/core/Types.h"

#include <atomic>
#include <string>
#include <vector>

namespace toolkit {

// Calls are written down from now on; answers those written since the last call.
std::vector<std::string> takeJournal();
// The next `times` calls of that operation fail with `result` before doing anything; S_OK ends it.
void failCall(const std::string& name, HRESULT result, int times = INT32_MAX);
void forgetCalls(); // no journal, no failures

extern std::atomic<bool> callsAreWatched;
HRESULT noteCall(const char* name); // S_OK, or the failure set for it

} // namespace toolkit

#define TOOLKIT_CALL(name)                                                                                   \
    if (toolkit::callsAreWatched)                                                                            \
        if (const HRESULT failure = toolkit::noteCall(name); FAILED(failure))                                \
    return failure
