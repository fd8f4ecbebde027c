// Lets a test count the calls of an operation, make it fail, or do something inside it as a host's own object
// may: the operation begins with a line like TOOLKIT_CALL("HM::IPage::GetNote"), which records the call in a
// journal and returns the failure that was injected for that name. While none of this is in use it costs one
// test. Add the line where a test needs it.
#pragma once

#include "platform/core/Types.h"

#include <atomic>
#include <functional>
#include <string>
#include <vector>

namespace toolkit {

// Starts recording calls, and returns those recorded since the last call.
std::vector<std::string> takeJournal();
// The next `times` calls of that operation fail with `result` before doing anything; S_OK ends it.
void failCall(const std::string& name, HRESULT result, int times = INT32_MAX);
void duringCall(const std::string& name, std::function<void()> action); // runs once, inside the next call
void forgetCalls();                                                     // no journal, no failures, no actions

extern std::atomic<bool> callsAreWatched;
HRESULT noteCall(const char* name); // S_OK, or the failure set for it

} // namespace toolkit

#define TOOLKIT_CALL(name)                                                                                   \
    if (toolkit::callsAreWatched)                                                                            \
        if (const HRESULT failure = toolkit::noteCall(name); FAILED(failure))                                \
    return failure
