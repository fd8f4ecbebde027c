// Logging out with the program open: the session sends a signal, or just closes the display.
#pragma once

#include <SDL.h>

#include <functional>
#include <thread>

namespace desktop {

// While it exists, `act` runs before the program ends for such a reason: on this thread, unless another one
// finds out that the display has gone. Without one, the program ends at once.
class SessionEnd {
public:
    explicit SessionEnd(std::function<void()> act);
    ~SessionEnd();
    SessionEnd(const SessionEnd&) = delete;
    SessionEnd& operator=(const SessionEnd&) = delete;

    static void Take(const SDL_UserEvent& event); // of any kind, from SDL's queue
    [[noreturn]] static void EndWithoutDisplay();

private:
    void wait();

    const std::function<void()> act;
    std::thread listener; // a signal's handler may do nothing but wake it
};

} // namespace desktop
