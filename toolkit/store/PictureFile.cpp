/*
 * Turns a picture file, from disk or from memory, into one Picture for each page, or into a
 * LoadFailure and no pictures. The bytes are read, the headers parsed, and each page is wrapped or
 * compressed; load() turns the pages upright and catches what the steps before it throw. Then
 * asPages() corrects resolutions that cannot be believed and scales pages whose dots are not
 * square.
 */
#include "toolkit/store/PictureFile.h"

#include "platform/core/Files.h"
#include "platform/core/Translation.h"
#include "toolkit/store/PackedPixels.h"
#include "toolkit/store/PaperSize.h"
#include "toolkit/support/OrNothing.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

using platform::tr;

namespace store {
namespace {

using Bytes = std::vector<std::byte>;

// 2 GiB; a file of exactly this size is still accepted.
constexpr uintmax_t largestFile = 2u << 30;

// Throws LoadFailure. A file of another kind is refused before it is read, however large it is.
PackedPixels::File readPictureFile(const std::u16string& path) {
    const std::filesystem::path name = platform::nativePath(path);
    std::error_code error;
    const uintmax_t size = std::filesystem::file_size(name, error);
    if (error)
        throw error == std::errc::no_such_file_or_directory ? LoadFailure::Missing : LoadFailure::Unreadable;
    std::ifstream input(name, std::ios::binary);
    // Starts at the beginning each time, since the second call reads the signature again as part
    // of the whole file. Fewer bytes than asked for count as unreadable.
    const auto firstBytes = [&](size_t count) {
        const auto bytes = FileBytes::roomFor(count);
        if (!input.seekg(0).read(reinterpret_cast<char*>(bytes->data()), std::streamsize(count)))
            throw LoadFailure::Unreadable;
        return bytes;
    };
    // Without a known signature, just these bytes, at most 8, go on to readPictureHeaders.
    if (const auto signature = firstBytes(std::min<size_t>(size, 8)); !hasPictureSignature(*signature))
        return signature;
    if (size > largestFile)
        throw LoadFailure::TooLarge;
    return firstBytes(size);
}

// Throws LoadFailure.
std::vector<std::shared_ptr<const PackedPixels>> pagesOf(const PackedPixels::File& file, bool packsPlain) {
    const std::vector<PictureHeader> headers = readPictureHeaders(*file);
    std::vector<std::shared_ptr<const PackedPixels>> pages;
    for (const PictureHeader& header : headers) {
        const auto page = std::make_shared<const PackedPixels>(file, header, headers.size() > 1);
        // Pages that the file holds uncompressed are packed here unless the caller declines. When
        // that gives null, the damaged flag of the page tells a broken file from a lack of memory.
        // One such page fails the whole file.
        pages.push_back(header.compressed || !packsPlain
                            ? page
                            : PackedPixels::pack(page->unpack(), header.dpi, header.statesDpi));
        if (!pages.back())
            throw page->damaged ? LoadFailure::Damaged : LoadFailure::NoMemory;
    }
    return pages;
}

template <class Read>
LoadedPictures load(const Read& read, bool packsPlain = true) {
    // read() has to run inside the try, because it reports its failures by throwing.
    try {
        LoadedPictures loaded;
        for (const auto& page : pagesOf(read(), packsPlain))
            loaded.pictures.push_back(Picture({page}, page->header.dpi.cx, page->header.dpi.cy)
                                          .turned(page->header.quarters, false));
        return loaded;
    } catch (LoadFailure failure) {
        return {{}, failure};
    } catch (const std::bad_alloc&) {
        return {{}, LoadFailure::NoMemory};
    }
}

std::shared_ptr<Picture> withBelievableSize(const std::shared_ptr<Picture>& picture) {
    const SIZE dpi = believableDpi(*picture);
    return dpi.cx == picture->xDpi && dpi.cy == picture->yDpi ? picture
                                                              : picture->withResolution(dpi.cx, dpi.cy);
}

LoadedPictures asPages(LoadedPictures loaded) {
    // The resolution is settled first, because withSquareDots scales by it. After a failure the
    // list is empty and the reason passes through unchanged.
    for (auto& picture : loaded.pictures)
        picture = withSquareDots(withBelievableSize(picture));
    return loaded;
}

} // namespace

// 204 by 196 dpi is within a tenth and counts as square. 204 by 98 does not. 300 by 75 is more
// than three times apart, which is taken for a wrong statement, so such a picture is not
// stretched.
bool hasSquareDots(int xDpi, int yDpi) {
    constexpr double noticeable = 1.1, plausible = 3;
    const auto [least, greatest] = std::minmax(xDpi, yDpi);
    return greatest < noticeable * least || greatest > plausible * least;
}

// Scales up to the finer resolution: 1728 by 1100 pixels at 204 by 98 dpi become 1728 by 2290 at
// 204. inDepth() brings the scaled pixels back to the picture's depth. If the result would be too
// large or cannot be made, the picture stays as it was.
std::shared_ptr<Picture> withSquareDots(std::shared_ptr<Picture> picture) {
    const int dpi = std::max(picture->xDpi, picture->yDpi);
    const SIZE size{MulDiv(picture->width(), dpi, picture->xDpi),
                    MulDiv(picture->height(), dpi, picture->yDpi)};
    if (hasSquareDots(picture->xDpi, picture->yDpi) || isTooLarge(size.cx, size.cy))
        return picture;
    const auto square = Picture::from(picture->pixels().scaled(size).inDepth(picture->depth()), dpi, dpi);
    return square ? square : picture;
}

LoadedPictures loadPictures(const std::u16string& path) {
    return asPages(load([&] { return readPictureFile(path); }));
}

LoadedPictures loadPictures(Bytes file) {
    return asPages(load([&] { return FileBytes::copyOf(file); }));
}

LoadedPictures loadUncompressed(const std::u16string& path) {
    return asPages(load([&] { return readPictureFile(path); }, false));
}

// Gives the first page only; null stands for any failure, without its reason.
std::shared_ptr<Picture> loadPicture(const std::u16string& path) {
    const LoadedPictures loaded = loadPictures(path);
    return loaded.pictures.empty() ? nullptr : loaded.pictures.front();
}

const char16_t* reasonOf(LoadFailure failure) {
    // There is no default, so that compilers can warn when a new LoadFailure has no text here.
    switch (failure) {
    case LoadFailure::NoFailure:
        break;
    case LoadFailure::Missing:
        return tr(u"The file does not exist.");
    case LoadFailure::Unreadable:
        return tr(u"The file cannot be read.");
    case LoadFailure::Empty:
        return tr(u"The file is empty.");
    case LoadFailure::UnknownFormat:
        return tr(u"The file is not a PNG, JPEG, BMP or TIFF picture.");
    case LoadFailure::Unsupported:
        return tr(u"The file uses a variant of its format that is not supported.");
    case LoadFailure::Cut:
        return tr(u"The file is incomplete.");
    case LoadFailure::Damaged:
        return tr(u"The file is damaged.");
    case LoadFailure::TooLarge:
        return tr(u"The picture is too large.");
    case LoadFailure::NoMemory:
        return tr(u"There is not enough memory.");
    }
    return u"";
}

} // namespace store
