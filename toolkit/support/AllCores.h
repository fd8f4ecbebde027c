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

} // namespace toolkit
