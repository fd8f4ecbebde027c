/*
 * Runs numbered pieces of work on several threads and works out how many threads the free memory
 * allows. Workers draw indexes from one shared counter, so a slow piece holds up only its own
 * thread. While there are workers, the calling thread only waits, passes on the summed percents
 * and raises the stop flag, which they see between pieces and through `goesOn`.
 */
#include "toolkit/support/AllCores.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <fstream>
#include <future>
#include <string>
#include <system_error>
#include <thread>
#include <vector>

using namespace std::chrono_literals;

namespace toolkit {

bool onAllCores(size_t count, size_t threads,
                const std::function<void(size_t, const std::function<bool(int)>&)>& work,
                const std::function<bool(int)>& progress) {
    std::atomic<size_t> next = 0, done = 0; // `done` in percents, summed up
    std::atomic<bool> stopped = false;
    const auto takeWork = [&] {
        for (size_t index; !stopped && (index = next++) < count;) {
            size_t own = 0;
            const auto goesOn = [&](int percent) {
                // A report below the former one counts as no advance, so the sum cannot fall:
                // after 30, a report of 20 adds 0, and one of 50 adds 20.
                const size_t now = std::clamp(size_t(std::max(percent, 0)), own, size_t(100));
                done += now - std::exchange(own, now);
                return !stopped;
            };
            work(index, goesOn);
            goesOn(100);
        }
    };
    std::vector<std::future<void>> workers;
    try {
        while (workers.size() < std::min(count, threads))
            workers.push_back(std::async(std::launch::async, takeWork));
    } catch (const std::system_error&) { // no room for more threads
    }
    // Without a single thread the work runs here, and `progress` is first asked at the end.
    if (workers.empty())
        takeWork();
    for (const std::future<void>& worker : workers)
        while (worker.wait_for(50ms) != std::future_status::ready)
            if (!stopped && !progress(int(done / count)))
                stopped = true;
    for (std::future<void>& worker : workers)
        worker.get();
    return !stopped && progress(100);
}

size_t availableMemory() {
    std::ifstream facts("/proc/meminfo");
    for (std::string name, unit; facts >> name;) {
        size_t kilobytes = 0;
        if (name == "MemAvailable:" && facts >> kilobytes)
            return kilobytes << 10;
        std::getline(facts, unit);
    }
    return 0;
}

size_t threadsFor(size_t bytesOfEach) {
    // `bytesOfEach` divides, so it must not be 0. An unknown amount of memory, given as 0, still
    // allows one thread.
    return std::clamp<size_t>(availableMemory() / bytesOfEach, 1,
                              std::max(1u, std::thread::hardware_concurrency()));
}

} // namespace toolkit
