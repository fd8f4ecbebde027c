/*
 * Keeps shared values in a list ordered by last use, with a map from key to list entry, and drops
 * from the end when they exceed the limit. While a thread has a Work, its puts go into that Work
 * instead, and its finds search its Works from the innermost outwards before the shared list.
 */
#include "toolkit/store/PictureCache.h"

#include "platform/core/Lasting.h"

#include <algorithm>
#include <climits>
#include <utility>

namespace store {

static thread_local PictureCache::Work* workOfThread = nullptr;

PictureCache::Work::Work() : outer(std::exchange(workOfThread, this)) {}
PictureCache::Work::~Work() { workOfThread = outer; }

PictureCache::Value PictureCache::find(const Key& key) {
    for (const Work* work = workOfThread; work; work = work->outer)
        if (const auto own = work->values.find(key); own != work->values.end())
            return own->second;
    const std::lock_guard guard(lock);
    const auto found = index.find(key);
    if (found == index.end())
        return nullptr;
    // Held by the Work from now on, so it stays available to this thread even if the shared entry
    // is dropped.
    if (workOfThread)
        workOfThread->values.emplace(key, found->second->value);
    entries.splice(entries.begin(), entries, found->second);
    return found->second->value;
}

void PictureCache::put(const Key& key, Value value, size_t bytes) {
    if (workOfThread) {
        workOfThread->values.emplace(key, std::move(value));
        return;
    }
    const std::lock_guard guard(lock);
    if (index.contains(key))
        return; // another thread was faster
    entries.push_front({key, std::move(value), bytes});
    index[key] = entries.begin();
    total += bytes;
    // The largest entry may exceed the limit by itself. Then it counts as half the limit, or it would push
    // out all else and be unpacked again for every paint.
    const auto excess = [&] {
        // With a limit of 128 MB and a largest entry of 200, the excess is 136, which leaves the
        // other entries 64 together.
        size_t largest = 0;
        for (const Entry& entry : entries)
            largest = std::max(largest, entry.bytes);
        return largest > limit ? largest - limit / 2 : 0;
    };
    // The excess is worked out anew each round, as the largest entry may itself have been dropped.
    while (total > limit && total - excess() > limit)
        drop(std::prev(entries.end()));
}

void PictureCache::forget(const void* owner) {
    for (Work* work = workOfThread; work; work = work->outer)
        std::erase_if(work->values, [&](const auto& entry) { return entry.first.owner == owner; });
    const std::lock_guard guard(lock);
    // INT_MIN sorts before the owner's variants. The iterator moves on before drop() erases its
    // element.
    for (auto next = index.lower_bound({owner, INT_MIN}); next != index.end() && next->first.owner == owner;)
        drop((next++)->second);
}

size_t PictureCache::bytes() const {
    const std::lock_guard guard(lock);
    return total;
}

// The caller must hold the lock.
void PictureCache::drop(std::list<Entry>::iterator entry) {
    total -= entry->bytes;
    index.erase(entry->key);
    entries.erase(entry);
}

PictureCache& pictureCache() {
    static PictureCache& cache = platform::lasting<PictureCache>(128 << 20);
    return cache;
}

} // namespace store
