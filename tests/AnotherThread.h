// Work that a test does on another thread, while its own one waits and serves calls.
#pragma once

#include "platform/core/Thread.h"

#include <gtest/gtest.h>

#include <functional>

inline void onAnotherThread(std::function<void()> work) {
    const HANDLE thread = CreateThread(
        nullptr, 0,
        [](void* work) -> DWORD {
            (*static_cast<std::function<void()>*>(work))();
            return 0;
        },
        &work, 0, nullptr);
    EXPECT_EQ(WaitForSingleObject(thread, INFINITE), WAIT_OBJECT_0);
    CloseHandle(thread);
}
