// The compressed pixels of one page: the bytes of its file, or a PNG of our own.
#pragma once

#include "toolkit/store/FileBytes.h"
#include "toolkit/store/PictureHeaders.h"

#include <atomic>
#include <functional>
#include <mutex>

namespace store {

struct PackedPixels {
    using File = std::shared_ptr<const FileBytes>;

    PackedPixels(File file, const PictureHeader& header, bool sharesFile)
        : header(header), sharesFile(sharesFile), bytes(std::move(file)) {}
    // `read` fetches the bytes when they are first needed; null when they are damaged.
    PackedPixels(std::function<File()> read, const PictureHeader& header)
        : header(header), sharesFile(false), read(std::move(read)) {}
    ~PackedPixels();
    // Lossless; null on failure. A resolution that is a guess isn't written.
    static std::shared_ptr<const PackedPixels> pack(const Pixels& pixels, SIZE dpi, bool statesDpi = true);
    // For files of other programs: a photograph as JPEG, which takes a tenth, everything else as above.
    static std::shared_ptr<const PackedPixels> packForOthers(const Pixels& pixels, SIZE dpi);

    // In the header's depth and size. Formats that can do so cheaply divide the size by up to `reduction`.
    Pixels unpack(int reduction = 1) const;

    bool statesDpi() const; // fetches the bytes where only they tell
    File file() const;      // null when it is damaged
    File ownFile() const; // with nothing of other pages; null when only packing the pixels anew can give one

    const PictureHeader header;
    const bool sharesFile; // with other pages
    mutable std::atomic<bool> damaged = false;

private:
    mutable std::mutex lock; // of the members below
    mutable File bytes;
    mutable std::function<File()> read;
};

} // namespace store
