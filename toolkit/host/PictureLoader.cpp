/*
 * Keeps a queue of loads under way, refilled by each next(), which hands out the oldest.
 */
#include "toolkit/host/PictureLoader.h"

#include "toolkit/support/InParallel.h"

#include <algorithm>
#include <thread>

store::LoadedPictures PictureLoader::next() {
    // The core count may be unknown, which is 0 and becomes 1; 16 cores become 8.
    const size_t most = std::clamp(std::thread::hardware_concurrency(), 1u, 8u);
    while (begun < files.size() && ahead.size() < most)
        ahead.push_back(
            toolkit::inParallel([file = files[begun++], side = thumbnailSide] { return load(file, side); }));
    // Callers may ask count() times at most, as the queue is empty after that.
    store::LoadedPictures loaded = ahead.front().get();
    ahead.pop_front();
    return loaded;
}

store::LoadedPictures PictureLoader::load(const std::u16string& file, int thumbnailSide) {
    store::LoadedPictures loaded = store::loadPictures(file);
    if (thumbnailSide > 0)
        for (const auto& picture : loaded.pictures)
            picture->thumbnail(thumbnailSide);
    return loaded;
}
