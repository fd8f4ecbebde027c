#include "toolkit/host/PictureLoader.h"

#include <algorithm>
#include <thread>

store::LoadedPictures PictureLoader::next() {
    const size_t most = std::clamp(std::thread::hardware_concurrency(), 1u, 8u);
    while (begun < files.size() && ahead.size() < most)
        ahead.push_back(std::async(std::launch::async, load, files[begun++], shown));
    store::LoadedPictures loaded = ahead.front().get();
    ahead.pop_front();
    return loaded;
}

store::LoadedPictures PictureLoader::load(const std::u16string& file, bool shown) {
    store::LoadedPictures loaded = store::loadPictures(file);
    if (!shown)
        return loaded;
    // One after the other, or a stack of large colour scans would fill the memory.
    constexpr int64_t large = 40'000'000;
    static std::mutex largeOnes;
    for (const auto& picture : loaded.pictures) {
        std::unique_lock guard(largeOnes, std::defer_lock);
        if (int64_t(picture->width()) * picture->height() > large)
            guard.lock();
        picture->thumbnail(store::smallestThumbnail);
    }
    return loaded;
}
