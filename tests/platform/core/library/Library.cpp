// A shared object for the tests of loading: counts how often it was really loaded, started and stopped.
#include "platform/core/Modules.h"

namespace {
struct Fresh {
    int starts = 0;
    HMODULE self = platform::moduleAt(this); // asked for before the load is complete
} fresh;
} // namespace

extern "C" BOOL DllMain(HINSTANCE module, DWORD reason, void*) {
    // Whoever loads it leaves a record under this name, where it is told what happens.
    const HMODULE record = GetModuleHandleW(u"listener.dll");
    const auto listen = reinterpret_cast<BOOL (*)(HINSTANCE, DWORD)>(GetProcAddress(record, "listen"));
    if (reason == DLL_PROCESS_ATTACH && (++fresh.starts != 1 || fresh.self != module))
        return FALSE;
    return !listen || listen(module, reason);
}

extern "C" int answer() { return 42; }
