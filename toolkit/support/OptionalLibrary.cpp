#include "toolkit/support/OptionalLibrary.h"

#include "platform/core/Files.h"

std::u16string toolkit::besideGround(LPCWSTR file) {
    const auto ground = platform::findModule(platform::moduleAt(reinterpret_cast<void*>(&besideGround)));
    return platform::joinPath(platform::splitPath(ground->path).folder, file);
}

FARPROC toolkit::entryOf(LPCWSTR library, const char* function) {
    const HMODULE module = LoadLibrary(besideGround(library).c_str());
    return module ? GetProcAddress(module, function) : nullptr;
}
