#include "desktop/SessionEnd.h"

#include <X11/Xlib.h>

#include <atomic>
#include <cerrno>
#include <csignal>
#include <cstdlib>
#include <utility>

#include <fcntl.h>
#include <unistd.h>

namespace desktop {
namespace {

struct {
    const int number;
    struct sigaction former;                               // the host's
} signals[] = {{SIGTERM, {}}, {SIGHUP, {}}, {SIGINT, {}}}; // the last one from Ctrl+C in a terminal
constexpr char noSignal = 0;                               // ends the listener

int wakeUp[2] = {-1, -1}; // a pipe from the handler to the listener
std::atomic<const std::function<void()>*> atDisplayEnd = nullptr;
XIOErrorHandler formerHandler = nullptr;

void tellListener(char signal) {
    const int error = errno;
    [[maybe_unused]] const ssize_t written = write(wakeUp[1], &signal, 1);
    errno = error;
}

} // namespace

SessionEnd::SessionEnd(std::function<void()> given) : act(std::move(given)) {
    if (!act || pipe2(wakeUp, O_CLOEXEC) != 0)
        return;
    atDisplayEnd = &act;
    formerHandler = XSetIOErrorHandler([](Display*) -> int { EndWithoutDisplay(); });
    listener = std::thread([this] { wait(); });
    struct sigaction action {};
    action.sa_handler = [](int received) { tellListener(char(received)); };
    action.sa_flags = SA_RESTART;
    for (auto& [number, former] : signals)
        if (sigaction(number, nullptr, &former) == 0 && former.sa_handler != SIG_IGN) // as nohup wants it
            sigaction(number, &action, nullptr);
}

SessionEnd::~SessionEnd() {
    if (!listener.joinable())
        return;
    for (const auto& [number, former] : signals)
        sigaction(number, &former, nullptr);
    tellListener(noSignal);
    listener.join();
    XSetIOErrorHandler(formerHandler);
    atDisplayEnd = nullptr;
    for (const int end : wakeUp)
        close(end);
}

void SessionEnd::wait() {
    char signal = noSignal;
    while (read(wakeUp[0], &signal, 1) == 1 && signal != noSignal) {
        SDL_Event event{};
        event.user = {.type = SDL_USEREVENT, .code = signal, .data1 = this};
        SDL_PushEvent(&event);
    }
}

void SessionEnd::Take(const SDL_UserEvent& event) {
    const auto* const end = static_cast<const SessionEnd*>(event.data1);
    if (!end)
        return;
    end->act();
    std::signal(event.code, SIG_DFL);
    raise(event.code);
}

// Any thread may be the first to miss X, and would end the program by returning. What the program holds is
// still in use below, so nothing is cleared away.
void SessionEnd::EndWithoutDisplay() {
    static std::atomic<bool> isEnding = false;
    while (isEnding.exchange(true))
        pause();
    if (const auto* const act = atDisplayEnd.load())
        (*act)();
    std::_Exit(EXIT_FAILURE);
}

} // namespace desktop
