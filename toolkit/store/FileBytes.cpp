/*
 * Gives picture files their memory, either as a heap array of their own or as a stretch of a
 * shared 16 MiB block. copyOf uses the heap, while roomFor cuts middling sizes one after another
 * from the last block, under one lock. Each FileBytes owns a reference to its array, but roomFor
 * remembers the block only weakly.
 */
#include "toolkit/store/FileBytes.h"

#include "platform/core/Lasting.h"

#include <sys/mman.h>

#include <algorithm>
#include <mutex>
#include <new>
#include <utility>

namespace store {
namespace {

constexpr size_t blockSize = 16 << 20, smallestShared = 32 << 10, largestShared = blockSize / 8;

std::shared_ptr<FileBytes> onHeap(size_t size) {
    return std::make_shared<FileBytes>(std::shared_ptr<std::byte[]>(new std::byte[size]), 0, size);
}

std::shared_ptr<std::byte[]> newBlock() {
    void* const start = mmap(nullptr, blockSize, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (start == MAP_FAILED)
        throw std::bad_alloc();
    madvise(start, blockSize, MADV_HUGEPAGE); // a system without them gives small pages
    return {static_cast<std::byte*>(start), [](std::byte* block) { munmap(block, blockSize); }};
}

} // namespace

std::shared_ptr<FileBytes> FileBytes::copyOf(std::span<const std::byte> bytes) {
    const auto copy = onHeap(bytes.size());
    std::copy_n(bytes.data(), bytes.size(), copy->data()); // iterators would go byte by byte
    return copy;
}

std::shared_ptr<FileBytes> FileBytes::roomFor(size_t size) {
    if (size < smallestShared || size > largestShared)
        return onHeap(size);
    static std::mutex lock;
    static auto& lastBlock = platform::lasting<std::weak_ptr<std::byte[]>>();
    static size_t used = 0;
    const std::lock_guard guard(lock);
    auto block = lastBlock.lock();
    // With 16,000,000 bytes used, a file of 1,000,000 would pass the end at 16,777,216, so it
    // begins a new block.
    if (!block || used + size > blockSize) {
        lastBlock = block = newBlock();
        used = 0;
    }
    return std::make_shared<FileBytes>(std::move(block), std::exchange(used, used + size), size);
}

} // namespace store
