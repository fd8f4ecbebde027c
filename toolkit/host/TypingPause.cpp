/*
 * Calls `act` directly or, while somebody types, asks again through a pump until they have paused.
 */
#include "toolkit/host/TypingPause.h"

#include "platform/user/Typing.h"
#include "toolkit/host/RunPump.h"

#include <memory>
#include <optional>

void whenTypingPauses(DWORD since, std::function<void()> act) {
    if (!platform::isSomebodyTyping(since))
        return act();
    // Shared with the function that it runs, so that it outlives this call.
    const auto pump = std::make_shared<std::optional<RunPump>>();
    pump->emplace([=] {
        if (platform::isSomebodyTyping(since))
            return (*pump)->requestLater();
        pump->reset();
        act();
    });
    (*pump)->requestLater();
}
