/*
 * Keeps the rows of a sheet in an anonymous memory file that another process can map by its
 * descriptor. The first write creates the file and seals it against shrinking, and `firstBytes`
 * maps it only when it finds that seal and enough bytes. Reading and writing share one loop that
 * goes on after partial transfers.
 */
#include "toolkit/host/SheetMemory.h"

#include <cerrno>

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>

// Does it in as many steps as the system likes.
template <class Byte, class Step>
static bool transfer(std::span<Byte> bytes, size_t place, Step step) {
    // An interrupted call counts as zero bytes done and is repeated; a count of zero, as at the
    // end of the file, gives up.
    while (!bytes.empty()) {
        const ssize_t count = step(bytes.data(), bytes.size(), off_t(place));
        if (count == 0 || (count < 0 && errno != EINTR))
            return false;
        const size_t done = size_t(count > 0 ? count : 0);
        place += done;
        bytes = bytes.subspan(done);
    }
    return true;
}

bool SheetMemory::write(size_t place, std::span<const uint8_t> bytes) {
    if (!file) {
        file = toolkit::Descriptor(memfd_create("sheet", MFD_CLOEXEC | MFD_ALLOW_SEALING));
        // The file can still grow, which writing behind its end needs.
        fcntl(*file, F_ADD_SEALS, F_SEAL_SHRINK);
    }
    return transfer(bytes, place, [&](auto... part) { return pwrite(*file, part...); });
}

bool SheetMemory::read(size_t place, std::span<uint8_t> bytes) const {
    return transfer(bytes, place, [&](auto... part) { return pread(*file, part...); });
}

// Memory that became smaller meanwhile would end the process that looks at it.
std::shared_ptr<const uint8_t> SheetMemory::firstBytes(size_t size) const {
    const int seals = fcntl(*file, F_GET_SEALS);
    struct stat facts;
    if (seals < 0 || !(seals & F_SEAL_SHRINK) || fstat(*file, &facts) != 0 || size_t(facts.st_size) < size)
        return nullptr;
    void* const first = mmap(nullptr, size, PROT_READ, MAP_SHARED, *file, 0);
    if (first == MAP_FAILED)
        return nullptr;
    // The mapping outlives the descriptor; the last owner of the pointer unmaps it.
    return {static_cast<const uint8_t*>(first), [=](const uint8_t*) { munmap(first, size); }};
}
