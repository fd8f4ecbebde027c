// What picture files say about their pages, read without unpacking. Nothing in a file is trusted: offsets
// and sizes are checked against its length before the image library sees it.
#pragma once

#include "toolkit/store/PictureFile.h"

#include <span>
#include <vector>

namespace store {

struct PictureHeader {
    enum class Format { Png, TransparentPng, Jpeg, Bmp, Tiff };
    Format format = Format::Png;
    SIZE size{0, 0};
    int depth = 8; // after unpacking: 1, 8 or 32
    SIZE dpi{300, 300};
    bool statesDpi = false; // else that is a guess
    bool compressed = true;
    int quarters = 0;     // turns to the right that make a photograph upright
    size_t directory = 0; // where a TIFF describes this page

    bool operator==(const PictureHeader& other) const {
        return format == other.format && size.cx == other.size.cx && size.cy == other.size.cy &&
               depth == other.depth && compressed == other.compressed;
    }
};

inline constexpr int leastDpi = 20, greatestDpi = 9600;

bool isTooLarge(int64_t width, int64_t height);
bool hasPictureSignature(std::span<const std::byte> start);
// A header for each page. Throws LoadFailure.
std::vector<PictureHeader> readPictureHeaders(std::span<const std::byte> file);
// A PNG without the packed texts about it: a small file may hold gigabytes of them. Empty when it has none.
std::vector<std::byte> withoutPackedTexts(std::span<const std::byte> png);
// A TIFF with nothing but the page that `directory` describes, as compressed as it was. Empty when its format
// doesn't allow that.
std::vector<std::byte> singleTiffPage(std::span<const std::byte> file, size_t directory);

} // namespace store
