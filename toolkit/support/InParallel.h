// Work on another thread where one can be started.
#pragma once

#include <future>
#include <system_error>

namespace toolkit {

// Without a thread, whoever asks for the result does the work.
template <class Work>
auto inParallel(Work work) {
    try {
        return std::async(std::launch::async, work);
    } catch (const std::system_error&) {
        return std::async(std::launch::deferred, work);
    }
}

} // namespace toolkit
