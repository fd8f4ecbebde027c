// Loads picture files in their order, the next ones ahead on other threads.
#pragma once

#include "toolkit/store/PictureFile.h"

#include <deque>
#include <future>
#include <string>
#include <vector>

class PictureLoader {
public:
    // With `shown`, the workers make the thumbnails too: painting them would unpack each whole scan.
    PictureLoader(std::vector<std::u16string> files, bool shown) : files(std::move(files)), shown(shown) {}

    size_t count() const { return files.size(); }
    const std::u16string& operator[](size_t index) const { return files[index]; }
    store::LoadedPictures next(); // waits for it

private:
    static store::LoadedPictures load(const std::u16string& file, bool shown);

    const std::vector<std::u16string> files;
    const bool shown;
    size_t begun = 0;
    std::deque<std::future<store::LoadedPictures>> ahead; // ending them waits for their threads
};
