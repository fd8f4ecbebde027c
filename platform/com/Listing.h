// The enumerator that an Enum… function returns: a snapshot of the items. `write` copies one item out and
// adds a reference to it.
#pragma once

#include "platform/com/Unknown.h"

#include <vector>

namespace platform {

template <class Interface, class Item, class Target, void (*write)(const Item&, Target&)>
class Listing final : public Object<Interface> {
public:
    explicit Listing(std::vector<Item> items) : items(std::move(items)) {}

    HRESULT Next(ULONG count, Target* targets, ULONG* done) override {
        if (!targets || (!done && count != 1))
            return E_POINTER;
        ULONG taken = 0;
        for (; taken < count && next < items.size(); taken++)
            write(items[next++], targets[taken]);
        if (done)
            *done = taken;
        return taken == count ? S_OK : S_FALSE;
    }

private:
    const std::vector<Item> items;
    size_t next = 0;
};

} // namespace platform
