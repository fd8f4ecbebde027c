// Pictures within document files. Their bytes begin with this page's resolution and turns; a picture file
// with a single page follows.
#pragma once

#include "platform/core/Files.h"
#include "toolkit/store/PictureHeaders.h"

#include <functional>
#include <optional>
#include <string>

namespace store {

// What is known of a stored picture without its pixels.
struct PictureFacts {
    int xDpi = 0, yDpi = 0, quarters = 0;
    bool upsideDown = false;
    PictureHeader header;

    bool isSound() const;
    bool operator==(const PictureFacts&) const = default;
};
// Nothing when the bytes are damaged.
std::optional<PictureFacts> factsOf(std::span<const std::byte> storedPicture);

// A picture that `read` fetches when its pixels are first needed. Null for facts that are not sound, or when
// the pixels are needed at once.
std::shared_ptr<Picture> pictureFrom(const PictureFacts& facts, std::function<std::vector<std::byte>()> read);

// Where a document file holds a picture, so that saving copies it from there.
struct StoredCopy {
    std::u16string file, stream;
    platform::FileStamp stamp; // of the file
    PictureFacts facts;
};

} // namespace store
