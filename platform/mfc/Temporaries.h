// Temporary wrappers for handles that have no object. They don't own the handle, and live at least as long as
// it does: from time to time those with a dead handle are dropped. For this folder only.
#pragma once

#include "platform/core/Handle.h"

#include <memory>
#include <unordered_map>

namespace platform {

template <class T, class Handle, class Alive>
T* temporary(Handle handle, Alive alive) {
    struct Temporary : T {
        ~Temporary() override { this->Detach(); }
    };
    struct All {
        std::unordered_map<uint32_t, std::unique_ptr<Temporary>> objects;
        size_t enough = 64;
    };
    static thread_local All all;

    const uint32_t number = handleNumber(handle);
    if (number == 0)
        return nullptr;
    if (const auto found = all.objects.find(number); found != all.objects.end())
        return found->second.get();
    if (all.objects.size() >= all.enough) {
        std::erase_if(all.objects,
                      [&](const auto& entry) { return !alive(handleFrom<Handle>(entry.first)); });
        all.enough = all.objects.size() * 2 + 64;
    }
    auto object = std::make_unique<Temporary>();
    object->Attach(handle);
    return (all.objects[number] = std::move(object)).get();
}

} // namespace platform
