#include "toolkit/support/OptionalLibrary.h"

#include "platform/core/Files.h"

FARPROC toolkit::entryOf(LPCWSTR library, const char* function) {
    const auto ground = platform::findModule(platform::moduleAt(reinterpret_cast<void*>(&entryOf)));
    const std::u16string folder = platform::splitPath(ground->path).folder;
    const HMODULE module = LoadLibrary(platform::joinPath(folder, library).c_str());
    return module ? GetProcAddress(module, function) : nullptr;
}
