// The bytes of a picture file, which its pages keep as long as they live.
#pragma once

#include <cstddef>
#include <memory>
#include <span>

namespace store {

class FileBytes : public std::span<std::byte> {
public:
    static std::shared_ptr<FileBytes> copyOf(std::span<const std::byte> bytes);
    // To be filled by the caller. Opening hundreds of scans would spend most of its time on the first touch
    // of each small memory page, so they share blocks of huge pages. A block goes with the last of its files.
    static std::shared_ptr<FileBytes> roomFor(size_t size);

    FileBytes(std::shared_ptr<std::byte[]> memory, size_t offset, size_t size)
        : span(memory.get() + offset, size), memory(std::move(memory)) {}

private:
    const std::shared_ptr<std::byte[]> memory;
};

} // namespace store
