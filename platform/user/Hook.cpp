#include "platform/user/Hook.h"

#include "platform/core/Handle.h"
#include "platform/core/Lasting.h"
#include "platform/user/Message.h"
#include "platform/user/QueueTaking.h"

namespace platform {

namespace {

struct Hook {
    HHOOK handle = nullptr;
    HOOKPROC procedure = nullptr;
    DWORD thread = 0; // 0: all
    bool set = true;
};
using Hooks = std::vector<std::shared_ptr<Hook>>;

// Newest first; changed under a Change.
Hooks& hooks() {
    static Hooks& all = lasting<Hooks>();
    return all;
}

// The hooks that see the message now being taken, and which of them runs.
struct Round {
    Hooks hooks;
    size_t next = 0;
};
thread_local Round* round = nullptr;

LRESULT callNext(int code, WPARAM wParam, LPARAM lParam) {
    while (round && round->next < round->hooks.size()) {
        const auto hook = round->hooks[round->next++];
        if (hook->set)
            return hook->procedure(code, wParam, lParam);
    }
    return 0;
}

} // namespace

void callHooks(MSG& message, bool removed) {
    Round now;
    {
        Change change;
        for (const auto& hook : hooks())
            if (!hook->thread || hook->thread == currentThread().id)
                now.hooks.push_back(hook);
    }
    if (now.hooks.empty())
        return;
    Round* const outer = std::exchange(round, &now);
    callNext(HC_ACTION, removed ? PM_REMOVE : PM_NOREMOVE, reinterpret_cast<LPARAM>(&message));
    round = outer;
}

} // namespace platform

using namespace platform;

HHOOK SetWindowsHookExW(int kind, HOOKPROC procedure, HINSTANCE, DWORD thread) {
    if (kind != WH_GETMESSAGE || !procedure) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return nullptr;
    }
    static uint32_t last = 0x10000;
    Change change;
    const auto hook = std::make_shared<Hook>(Hook{handleFrom<HHOOK>(++last), procedure, thread});
    hooks().insert(hooks().begin(), hook);
    return hook->handle;
}

BOOL UnhookWindowsHookEx(HHOOK handle) {
    Change change;
    for (auto each = hooks().begin(); each != hooks().end(); ++each) {
        if ((*each)->handle != handle)
            continue;
        (*each)->set = false;
        hooks().erase(each);
        return TRUE;
    }
    SetLastError(ERROR_INVALID_HANDLE);
    return FALSE;
}

LRESULT CallNextHookEx(HHOOK, int code, WPARAM wParam, LPARAM lParam) {
    return callNext(code, wParam, lParam);
}
