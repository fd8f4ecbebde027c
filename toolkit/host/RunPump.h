// Calls a function from the message queue of the thread that made it, whenever that is asked for.
#pragma once

#include "platform/core/Types.h"

#include <functional>

class RunPump {
public:
    explicit RunPump(std::function<void()> callback); // the callback may destroy the pump
    ~RunPump();
    RunPump(const RunPump&) = delete;
    RunPump& operator=(const RunPump&) = delete;

    // Requests that are made before the call make one call.
    void request();
    void requestLater(); // in a moment
    std::function<void()> requestFromAnyThread() const;

private:
    static LRESULT procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

    const std::function<void()> callback;
    HWND window = nullptr;
    bool requested = false;
    DWORD busyTime = 0; // in the callback, since the last pause
};
