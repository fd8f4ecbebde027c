/*
 * Runs work on a thread that records percentages and the end under platform::Change and calls wake
 * after each. Cancelling just sets a flag, which the work learns of from the answer to its next
 * progress report.
 */
#include "toolkit/host/BackgroundJob.h"

#include "platform/com/Unknown.h"
#include "platform/core/Thread.h"

#include <utility>

BackgroundJob::BackgroundJob(Work work, std::function<void()> wake, bool cancelled)
    : work(std::move(work)), wake(std::move(wake)), cancelled(cancelled) {
    thread = CreateThread(nullptr, 0, run, this, 0, nullptr);
    // Without a thread the work runs here, so the constructor returns with the job already done.
    if (!thread)
        run(this);
}

BackgroundJob::~BackgroundJob() {
    cancel();
    if (!thread)
        return;
    WaitForSingleObject(thread, INFINITE);
    CloseHandle(thread);
}

DWORD BackgroundJob::run(void* object) {
    BackgroundJob& job = *static_cast<BackgroundJob*>(object);
    int latest = -1;
    const auto progress = [&](int percent) {
        // Starting from -1, a first 0 counts as new: reports of 0, 0, 5 wake twice.
        if (std::exchange(latest, percent) != percent) {
            {
                platform::Change change;
                job.percents.push_back(percent);
            }
            job.wake();
        }
        return !job.cancelled && !job.beforeEnd->isOver();
    };
    // Stored before done is set, so whoever sees isDone() can read it.
    job.result = platform::answer([&] { return job.work(progress), S_OK; });
    {
        platform::Change change;
        job.done = true;
    }
    job.wake();
    job.beforeEnd.reset();
    return 0;
}

void BackgroundJob::waitAtMost(DWORD milliseconds) const {
    platform::wait([this] { return isDone(); }, platform::after(milliseconds), platform::Serve::Nothing);
}

std::vector<int> BackgroundJob::takePercents() {
    platform::Change change;
    return std::exchange(percents, {});
}
