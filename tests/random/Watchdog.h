// Aborts a process that hangs, whereupon the sanitizer says where. It goes by processor time: on a busy
// machine, sound work may take any time by the clock.
#pragma once

#include <csignal>
#include <cstdlib>
#include <ctime>

#include <sys/time.h>

// From now on the process may compute for two minutes, and may not stand still for one.
inline void restartWatchdog() {
    std::signal(SIGPROF, [](int) { std::abort(); });
    const itimerval computing{.it_value = {.tv_sec = 120}};
    setitimer(ITIMER_PROF, &computing, nullptr);

    static volatile std::clock_t usedBefore;
    usedBefore = std::clock();
    std::signal(SIGALRM, [](int) {
        const std::clock_t used = std::clock();
        if (used - usedBefore < CLOCKS_PER_SEC / 1000)
            std::abort();
        usedBefore = used;
    });
    const itimerval standing{.it_interval = {.tv_sec = 60}, .it_value = {.tv_sec = 60}};
    setitimer(ITIMER_REAL, &standing, nullptr);
}
