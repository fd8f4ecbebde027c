/*
 * Runs numbered pieces of work on several threads and checks that each is done once, that progress
 * rises to 100 and that a refusal from the progress callback ends the work early.
 */
#include "toolkit/support/AllCores.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>
#include <vector>

namespace {

TEST(AllCores, TakeEachPieceOfWorkOnce) {
    for (const size_t threads : {0u, 1u, 3u}) {
        std::vector<std::atomic<int>> times(20);
        // A plain int, so the test relies on progress calls not overlapping.
        int last = 0;
        const bool done = toolkit::onAllCores(
            times.size(), threads,
            [&](size_t index, const auto& goesOn) {
                ++times[index];
                EXPECT_TRUE(goesOn(50));
            },
            [&](int percent) {
                EXPECT_GE(percent, last);
                last = percent;
                return true;
            });
        EXPECT_TRUE(done);
        EXPECT_EQ(last, 100);
        for (const auto& count : times)
            EXPECT_EQ(count, 1);
    }
}

TEST(AllCores, StopWhenTheyAreTold) {
    std::atomic<int> begun = 0;
    const auto workUntilStopped = [&](size_t, const auto& goesOn) {
        ++begun;
        while (goesOn(0))
            std::this_thread::yield();
    };
    EXPECT_FALSE(toolkit::onAllCores(9, 2, workUntilStopped, [](int) { return false; }));
    // No piece ends before the stop, so each of the two threads can have begun one at most.
    EXPECT_LE(begun, 2);
}

} // namespace
