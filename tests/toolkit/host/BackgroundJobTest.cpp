/*
 * Exits a child process while a background job is at work; a static object that the job uses
 * reports in its destructor whether the work had ended.
 */
#include "toolkit/host/BackgroundJob.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <thread>

namespace {

std::atomic<bool> isAtWork = false;
BackgroundJob* keptByTheHost = nullptr;

struct UsedByWork {
    ~UsedByWork() { std::fputs(isAtWork ? "gone too early" : "no longer used", stderr); }
};

void exitDuringWork() {
    static const UsedByWork used;
    const auto work = [](const BackgroundJob::Progress& goesOn) {
        for (isAtWork = true; goesOn(0);)
            std::this_thread::yield();
        // Leaves time in which an exit that doesn't wait would destroy the static object.
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        isAtWork = false;
    };
    keptByTheHost = new BackgroundJob(work, [] {});
    while (!isAtWork)
        std::this_thread::yield();
    std::exit(0);
}

} // namespace

TEST(BackgroundJobs, EndBeforeTheStaticObjectsThatTheyUse) {
    EXPECT_EXIT(exitDuringWork(), testing::ExitedWithCode(0), "no longer used");
}
