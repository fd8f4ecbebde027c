#include "toolkit/host/ReadAhead.h"

#include "platform/core/Thread.h"

#include <algorithm>
#include <chrono>
#include <fstream>
#include <system_error>
#include <thread>

using namespace std::chrono_literals;

namespace {

constexpr size_t bytesOfReader = 400 << 20;    // a large colour scan with all that is made of it
constexpr int64_t pixelsOfReader = 40'000'000; // it has at most; plans have more

// What could be had without swapping; the kernel's own estimate.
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

} // namespace

// ---- one page ----

PageReading::~PageReading() { stop(); }

void PageReading::begin() {
    try {
        result = std::async(std::launch::async, [this] {
            return read([this](int now) {
                percent = now;
                return !stopped;
            });
        });
    } catch (const std::system_error&) { // no room for a thread: it is read when its turn comes
    }
}

ReadingResult PageReading::read(const Progress& progress) {
    const DWORD start = GetTickCount();
    const ReadingResult found = KernelReadPage(job, progress);
    milliseconds = GetTickCount() - start;
    return found;
}

ReadingResult PageReading::finish(const Progress& progress) {
    if (!result.valid())
        return read(progress);
    for (bool goesOn = progress(0); result.wait_for(50ms) != std::future_status::ready;
         goesOn = progress(std::min<int>(percent, 99)))
        if (!goesOn) {
            stop();
            return {nullptr, ReadFailure::Stopped};
        }
    const ReadingResult found = result.get();
    return !found.text || progress(100) ? found : ReadingResult{nullptr, ReadFailure::Stopped};
}

// ---- the next pages ----

size_t ReadAhead::roomInMemory() { return availableMemory() / bytesOfReader; }

size_t ReadAhead::mostReaders() {
    return std::clamp<size_t>(roomInMemory(), 1, std::max(1u, std::thread::hardware_concurrency()));
}

size_t ReadAhead::shareOf(int64_t width, int64_t height) {
    return 1 + size_t(width * height / pixelsOfReader);
}

bool ReadAhead::hasRoomFor(const store::Page& next, const store::Page& current) const {
    const auto share = [](const std::shared_ptr<store::Picture>& picture) {
        return picture ? shareOf(picture->width(), picture->height()) : 1;
    };
    size_t taken = share(next.picture) + share(current.picture);
    for (const auto& reading : readings)
        taken += share(reading->origin.picture);
    return readings.size() + 1 < most && taken <= room;
}

bool ReadAhead::has(const store::PageRef& page) const {
    return std::ranges::any_of(readings, [&](const auto& reading) { return reading->origin.page == page; });
}

void ReadAhead::add(std::shared_ptr<PageReading> reading) {
    reading->begin();
    readings.push_back(std::move(reading));
}

std::shared_ptr<PageReading> ReadAhead::take(const PageReading::Origin& origin) {
    const auto found = std::ranges::find(
        readings, origin, [](const auto& reading) -> const auto& { return reading->origin; });
    if (found == readings.end()) {
        forget(origin.page);
        return nullptr;
    }
    const auto reading = *found;
    readings.erase(found);
    return reading;
}

void ReadAhead::forget(const store::PageRef& page) {
    const auto found = std::ranges::find(
        readings, page, [](const auto& reading) -> const auto& { return reading->origin.page; });
    if (found == readings.end())
        return;
    (*found)->stop();
    outdated.push_back(std::move(*found));
    readings.erase(found);
}

void ReadAhead::stop() {
    for (const auto& reading : readings)
        reading->stop();
}
