// Tables that map small numbers to objects. A handle fits 32-bit fields and messages, may be looked up at any
// time, and never leads to foreign memory: a number that isn't in the table is not found.
#pragma once

#include "platform/core/Types.h"

#include <memory>
#include <mutex>
#include <shared_mutex>
#include <unordered_map>
#include <vector>

namespace platform {

// Where each kind of handle starts. Below 0x10000 lie resource ids and colour numbers; page numbers packed in
// pairs stay below the windows.
struct HandleRange {
    uint32_t first;
    uint32_t last;
};
inline constexpr HandleRange instanceHandles{0x10000000, 0x1FFFFFFF};
inline constexpr HandleRange menuHandles{0x20000000, 0x26FFFFFF};
inline constexpr HandleRange sheetPageHandles{0x27000000, 0x27FFFFFF};
inline constexpr HandleRange acceleratorHandles{0x28000000, 0x2FFFFFFF};
inline constexpr HandleRange drawingHandles{0x30000000, 0x3DFFFFFF};
inline constexpr HandleRange imageListHandles{0x3E000000, 0x3EFFFFFF};
inline constexpr HandleRange iconHandles{0x3F000000, 0x3FFFFFFF}; // also cursors
inline constexpr HandleRange contextHandles{0x40000000, 0x4FFFFFFF};
inline constexpr HandleRange memoryHandles{0x50000000, 0x5FFFFFFF};
inline constexpr HandleRange procedureHandles{0x60000000, 0x67FFFFFF}; // window procedures bound to an object
inline constexpr HandleRange kernelHandles{0x68000000, 0x6BFFFFFF};    // threads, events, mutexes
inline constexpr HandleRange registryHandles{0x6C000000, 0x6FFFFFFF};
inline constexpr HandleRange tokenHandles{0x70000000, 0x77FFFFFF}; // objects in records with 32-bit fields
inline constexpr HandleRange printerHandles{0x78000000, 0x78FFFFFF};
inline constexpr HandleRange windowHandles{0x7F000000, 0x7FFFFFFF};

template <class Handle>
uint32_t handleNumber(Handle handle) {
    const auto value = reinterpret_cast<uintptr_t>(handle);
    return value > UINT32_MAX ? 0 : uint32_t(value);
}
template <class Handle>
Handle handleFrom(uint32_t number) {
    return reinterpret_cast<Handle>(uintptr_t(number));
}

// `find` keeps the object alive for its caller, so another thread may remove it meanwhile.
template <class T>
class HandleTable {
public:
    explicit HandleTable(HandleRange range) : range(range), next(range.first) {}

    uint32_t add(std::shared_ptr<T> object) {
        std::unique_lock guard(lock);
        if (objects.size() > range.last - range.first)
            return 0;
        while (objects.count(next))
            advance();
        const uint32_t number = next;
        objects.emplace(number, std::move(object));
        advance();
        return number;
    }

    std::shared_ptr<T> find(uint32_t number) const {
        std::shared_lock guard(lock);
        const auto found = objects.find(number);
        return found == objects.end() ? nullptr : found->second;
    }
    template <class U>
    std::shared_ptr<T> find(U* handle) const {
        return find(handleNumber(handle));
    }

    // Returns the object, so that it is destroyed outside the lock.
    std::shared_ptr<T> remove(uint32_t number) {
        std::unique_lock guard(lock);
        const auto found = objects.find(number);
        if (found == objects.end())
            return nullptr;
        auto object = std::move(found->second);
        objects.erase(found);
        return object;
    }
    template <class U>
    std::shared_ptr<T> remove(U* handle) {
        return remove(handleNumber(handle));
    }

    std::vector<std::shared_ptr<T>> all() const {
        std::shared_lock guard(lock);
        std::vector<std::shared_ptr<T>> result;
        for (const auto& entry : objects)
            result.push_back(entry.second);
        return result;
    }

private:
    // The whole range is used before a number is reused, so a stale handle stays invalid for a long time.
    void advance() { next = next == range.last ? range.first : next + 1; }

    const HandleRange range;
    uint32_t next;
    std::unordered_map<uint32_t, std::shared_ptr<T>> objects;
    mutable std::shared_mutex lock;
};

} // namespace platform
