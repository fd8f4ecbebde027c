// Work on a thread of its own, for a run that doesn't wait. The work must own all that it touches.
#pragma once

#include "platform/core/Types.h"
#include "toolkit/support/ProgramEnd.h"

#include <atomic>
#include <functional>
#include <optional>
#include <vector>

class BackgroundJob {
public:
    using Progress = std::function<bool(int percent)>; // returns false when the work should give up
    using Work = std::function<void(const Progress& progress)>;

    // `wake` is called on the job's thread after each new percentage and at the end. Work that is cancelled
    // from the start still runs, since it may have to be carried through.
    BackgroundJob(Work work, std::function<void()> wake, bool cancelled = false);
    ~BackgroundJob(); // asks the work to give up and waits for it
    BackgroundJob(const BackgroundJob&) = delete;
    BackgroundJob& operator=(const BackgroundJob&) = delete;

    bool isDone() const { return done; }
    HRESULT failure() const { return result; } // once it is done: what the work has thrown, or S_OK
    void waitAtMost(DWORD milliseconds) const;
    void cancel() { cancelled = true; }
    std::vector<int> takePercents(); // those reported since the last call

private:
    static DWORD run(void* job);

    const Work work;
    const std::function<void()> wake;
    std::vector<int> percents; // touched under a platform::Change
    std::atomic<bool> done = false, cancelled = false;
    std::optional<toolkit::BeforeEnd> beforeEnd{std::in_place}; // until the work is done
    HRESULT result = S_OK;
    HANDLE thread = nullptr;
};
