/*
 * Counts starts and stops of the kernel, unloading the spelling dictionaries at the last stop, and
 * reports the home and temporary folders.
 */
#include "toolkit/kernel/Kernel.h"

#include "platform/core/Files.h"
#include "platform/core/Machine.h"
#include "platform/core/Text.h"
#include "toolkit/kernel/Results.h"
#include "toolkit/kernel/Speller.h"

namespace {

int starts = 0;

int copyPath(const std::u16string& folder, WCHAR* path, int size) {
    // `size` includes the terminating zero: a folder of 10 units needs at least 11. A path that
    // doesn't fit fails instead of being cut short.
    if (!path || std::ssize(folder) >= size)
        return KERNEL_FAILED;
    lstrcpynW(path, folder.c_str(), size);
    return 0;
}

} // namespace

int krnInitPart(int reserved1, int reserved2) {
    ++starts;
    return 0;
}

int KernelQuitPart() {
    // The first test keeps the count from going below 0, which would make a later start and stop
    // miss the unloading.
    if (starts > 0 && --starts == 0)
        Speller::unloadAll();
    return 0;
}

std::u16string KernelHomeFolder() {
    const platform::Machine& machine = platform::machine();
    // Without a module folder, the folder of the host program serves.
    const std::u16string folder =
        machine.moduleFolder.empty() ? platform::splitPath(machine.hostFile).folder : machine.moduleFolder;
    return folder.ends_with(u'/') ? folder : folder + u'/';
}

int krnGetHomePathW(WCHAR* path, int size) { return copyPath(KernelHomeFolder(), path, size); }

int krnGetTmpPathW(WCHAR* path, int size) {
    return copyPath(platform::machine().temporaryFolder, path, size);
}
