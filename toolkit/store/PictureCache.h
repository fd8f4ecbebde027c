// The cache of unpacked and scaled pixels. Beyond its limit it drops the least recently used entries; pixels
// that are still held elsewhere stay valid. Thread-safe.
#pragma once

#include <array>
#include <cstddef>
#include <list>
#include <map>
#include <memory>
#include <mutex>

namespace store {

class PictureCache {
public:
    struct Key {
        const void* owner;         // the compressed pixels
        int variant;               // turned, black and white, halved …
        std::array<int, 6> view{}; // of a scaled view: its size and where the picture lies in it
        auto operator<=>(const Key&) const = default;
    };
    using Value = std::shared_ptr<const void>;

    explicit PictureCache(size_t limit) : limit(limit) {}

    Value find(const Key& key);
    void put(const Key& key, Value value, size_t bytes);
    void forget(const void* owner);
    size_t bytes() const; // within the limit

    // Work on one picture that needs its pixels several times. As long as this lives, whatever the calling
    // thread puts in stays there for that thread alone, beside the limit: it pushes nothing out, nor is it
    // pushed out.
    class Work {
    public:
        Work();
        ~Work();
        Work(const Work&) = delete;
        Work& operator=(const Work&) = delete;

    private:
        friend class PictureCache;
        std::map<Key, Value> values;
        Work* const outer;
    };

private:
    struct Entry {
        Key key;
        Value value;
        size_t bytes;
    };
    void drop(std::list<Entry>::iterator entry);

    const size_t limit;
    mutable std::mutex lock;
    std::list<Entry> entries; // the one used last comes first
    std::map<Key, std::list<Entry>::iterator> index;
    size_t total = 0;
};

PictureCache& pictureCache();

} // namespace store
