/*
 * Reads pages on threads of their own before their turn. The caller asks hasRoomFor(), hands a
 * PageReading to add(), and later gets it back from take() to wait in finish(). A reading is used
 * only if its origin still equals the present one; otherwise it is stopped and set aside.
 */
#include "toolkit/host/ReadAhead.h"

#include "platform/core/Thread.h"
#include "toolkit/support/ProgramEnd.h"

#include <algorithm>
#include <chrono>
#include <system_error>

using namespace std::chrono_literals;

namespace {

constexpr size_t bytesOfReader = 400 << 20;   // a large colour scan with all that is made of it
constexpr size_t pixelsOfReader = 40'000'000; // it has at most; plans have more

} // namespace

// ---- one page ----

PageReading::~PageReading() { stop(); }

void PageReading::begin() {
    try {
        auto made = std::make_unique<toolkit::BeforeEnd>();
        // The thread uses this object. `result` is its last member and so is destroyed first,
        // which waits for the thread while the others still exist.
        result = std::async(std::launch::async, [this, made = std::move(made)]() mutable {
            const auto beforeEnd = std::move(made); // goes with the work, not with its result
            return read([&](int now) {
                percent = now;
                return !stopped && !beforeEnd->isOver();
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
    // Asks every 50 ms whether to go on. 100 is kept back until the result is there.
    for (bool goesOn = progress(0); result.wait_for(50ms) != std::future_status::ready;
         goesOn = progress(std::min<int>(percent, 99)))
        if (!goesOn) {
            stop();
            return {nullptr, ReadFailure::Stopped};
        }
    // This empties the future, so another finish() would read the page again.
    const ReadingResult found = result.get();
    return !found.text || progress(100) ? found : ReadingResult{nullptr, ReadFailure::Stopped};
}

// ---- the next pages ----

size_t ReadAhead::bytesFor(size_t width, size_t height) {
    // Whole steps of 40 million pixels: 2480 x 3508 takes 400 MB, 10,000 x 10,000 takes 1 + 2
    // shares, or 1200 MB.
    return bytesOfReader * (1 + width * height / pixelsOfReader);
}

size_t ReadAhead::bytesFor(const std::shared_ptr<store::Picture>& picture) {
    return picture ? bytesFor(size_t(picture->width()), size_t(picture->height())) : bytesOfReader;
}

size_t ReadAhead::mostReaders(const std::vector<std::shared_ptr<store::Picture>>& pictures) {
    // Starts at the usual size, which is the answer for an empty list.
    size_t most = bytesOfReader;
    for (const auto& picture : pictures)
        most = std::max(most, bytesFor(picture));
    return toolkit::threadsFor(most);
}

bool ReadAhead::hasRoomFor(const store::Page& next, const store::Page& current) const {
    size_t taken = bytesFor(next.picture) + bytesFor(current.picture);
    for (const auto& reading : readings)
        taken += bytesFor(reading->origin.picture);
    // The 1 is the current page: if 4 may be read at once, a third reading ahead is still allowed,
    // but no fourth.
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
    // Also when the page was begun with an older picture, zones or settings; that reading is given
    // up, and the caller has to read the page anew.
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
    // Moved rather than destroyed, because the end of a future from std::async waits for its
    // thread and would hold up the caller.
    outdated.push_back(std::move(*found));
    readings.erase(found);
}

void ReadAhead::stop() {
    // Sets the flags only, so all readings wind down together before clear() waits for them.
    for (const auto& reading : readings)
        reading->stop();
}
