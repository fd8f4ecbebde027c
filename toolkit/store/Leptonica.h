// The interface to the image library, for the few sources that call it.
#pragma once

#include "toolkit/store/Pixels.h"

#include <leptonica/allheaders.h>

namespace store {

// Pixels as an argument of one call. Leptonica counts references to its arguments without a lock, so every
// call gets a header of its own on the shared rows. Null for empty pixels, which Leptonica refuses.
class LentPix {
public:
    explicit LentPix(const Pixels& pixels);
    ~LentPix();
    LentPix(const LentPix&) = delete;
    LentPix& operator=(const LentPix&) = delete;

    operator Pix*() const { return header; }
    static bool isOnlyOwner(const Pixels& pixels); // of its rows, which may be written then

private:
    Pix* header = nullptr;
};

// The same as those of Pixels, but they copy nothing when nobody else has these pixels.
Pixels blackened(Pixels pixels, std::span<const RECT> areas);
std::vector<std::byte> toBmp(Pixels pixels, SIZE dpi);

} // namespace store
