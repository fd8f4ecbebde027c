// Loads picture files in their order, the next ones ahead on other threads.
#pragma once

#include "toolkit/store/PictureFile.h"

#include <deque>
#include <future>
#include <string>
#include <vector>

class PictureLoader {
public:
    // The workers make thumbnails of that size, too, since they have the file at hand; 0: none.
    PictureLoader(std::vector<std::u16string> files, int thumbnailSide)
        : files(std::move(files)), thumbnailSide(thumbnailSide) {}

    size_t count() const { return files.size(); }
    const std::u16string& operator[](size_t index) const { return files[index]; }
    store::LoadedPictures next(); // waits for it

private:
    static store::LoadedPictures load(const std::u16string& file, int thumbnailSide);

    const std::vector<std::u16string> files;
    const int thumbnailSide;
    size_t begun = 0;
    std::deque<std::future<store::LoadedPictures>> ahead; // ending them waits for their threads
};
