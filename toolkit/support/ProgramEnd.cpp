#include "toolkit/support/ProgramEnd.h"

#include "platform/core/Lasting.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>

#include <unistd.h>

namespace toolkit {

namespace {

struct Work {
    std::mutex lock;
    std::condition_variable ended;
    int count = 0;
    std::atomic<bool> isOver = false;
};
Work& work() {
    static Work& only = platform::lasting<Work>();
    return only;
}

// Objects of the first thread go before all static ones.
struct FirstThread {
    ~FirstThread() {
        constexpr std::chrono::seconds patience{20}; // with work that waits for a device, which may be silent
        std::unique_lock lock(work().lock);
        work().isOver = true;
        work().ended.wait_for(lock, patience, [] { return work().count == 0; });
    }
};

} // namespace

BeforeEnd::BeforeEnd() : isLate(work().isOver) {
    if (gettid() == getpid()) {
        static thread_local const FirstThread thread;
    }
    const std::lock_guard guard(work().lock);
    ++work().count;
}

BeforeEnd::~BeforeEnd() {
    const std::lock_guard guard(work().lock);
    if (--work().count == 0)
        work().ended.notify_all();
}

bool BeforeEnd::isOver() const { return !isLate && work().isOver; }

} // namespace toolkit
