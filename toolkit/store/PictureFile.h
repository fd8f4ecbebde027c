// Picture files: PNG, JPEG, BMP, and TIFF with any number of pages.
#pragma once

#include "toolkit/store/Picture.h"

#include <string>

namespace store {

enum class LoadFailure {
    NoFailure,
    Missing,
    Unreadable,
    Empty,
    UnknownFormat,
    Unsupported,
    Cut,
    Damaged,
    TooLarge,
    NoMemory
};

struct LoadedPictures {
    std::vector<std::shared_ptr<Picture>> pictures; // in the file's order; none after a failure
    LoadFailure failure = LoadFailure::NoFailure;
};

// Checks the file's structure and sizes and keeps its bytes, so the pictures outlive it; compressed pixels
// are not unpacked yet. The resolution is the file's, else 300 dpi, unless it makes a photograph larger than
// any paper. For any thread.
LoadedPictures loadPictures(const std::u16string& path);
LoadedPictures loadPictures(std::vector<std::byte> file);
// For want of time: compressing the pixels of a large bitmap can take half a minute. They stay as they are.
LoadedPictures loadUncompressed(const std::u16string& path);
std::shared_ptr<Picture> loadPicture(const std::u16string& path); // the first one, or null
// Views scale both directions alike, so a coarse fax would look flat: it gets the rows that it lacks.
bool hasSquareDots(int xDpi, int yDpi);
std::shared_ptr<Picture> withSquareDots(std::shared_ptr<Picture> picture);

// For a message that names the file: "The file is incomplete."
const char16_t* reasonOf(LoadFailure failure);

} // namespace store
