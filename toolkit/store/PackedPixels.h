// The compressed pixels of one page: the bytes of its file, or a PNG of our own.
#pragma once

#include "toolkit/store/FileBytes.h"
#include "toolkit/store/PictureHeaders.h"

#include <atomic>

namespace store {

struct PackedPixels {
    using File = std::shared_ptr<const FileBytes>;

    PackedPixels(File file, const PictureHeader& header, bool sharesFile)
        : file(std::move(file)), header(header), sharesFile(sharesFile) {}
    ~PackedPixels();
    // Lossless; null on failure.
    static std::shared_ptr<const PackedPixels> pack(const Pixels& pixels, SIZE dpi = {0, 0});

    // In the header's depth and size. Formats that can do so cheaply divide the size by up to `reduction`.
    Pixels unpack(int reduction = 1) const;

    const File file;
    const PictureHeader header;
    const bool sharesFile; // with other pages
    mutable std::atomic<bool> damaged = false;
};

} // namespace store
