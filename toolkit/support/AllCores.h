// Spreading work over threads.
#pragma once

#include <cstddef>
#include <functional>

namespace toolkit {

// Calls `work` for each index below `count`, at most `threads` at a time, and returns when all have ended.
// `progress` is called on this thread about twenty times a second with percents that never fall; when it
// returns false, the work that has begun is told so by its own `goesOn`, and nothing else begins. Returns
// false then.
bool onAllCores(size_t count, size_t threads,
                const std::function<void(size_t index, const std::function<bool(int percent)>& goesOn)>& work,
                const std::function<bool(int percent)>& progress);

// What could be had without swapping, in bytes; the system's own estimate.
size_t availableMemory();

// How many threads may work at once when each takes that much memory: as many as there are cores, but no more
// than have room now. At least one.
size_t threadsFor(size_t bytesOfEach);

} // namespace toolkit
