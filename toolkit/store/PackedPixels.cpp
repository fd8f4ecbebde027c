/*
 * Turns pixels into PNG or JPEG bytes, and the bytes of PNG, JPEG, BMP and TIFF files back into
 * pixels. Unpacking fetches the bytes, on first use if need be, lets decode choose a reader by the
 * header's format and brings the result to the header's depth. A failure other than lack of memory
 * sets damaged, and from then on unpack returns empty pixels at once.
 */
#include "toolkit/store/PackedPixels.h"

#include "toolkit/store/Leptonica.h"
#include "toolkit/store/PictureCache.h"

#include <png.h>

#include <algorithm>
#include <bit>
#include <cerrno>
#include <cstring>

namespace store {
namespace {

using Format = PictureHeader::Format;
using Bytes = std::span<const uint8_t>;

// Leptonica loses the whole picture when a single colour is declared transparent.
Pixels unpackOnWhite(Bytes file, int depth) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&image, file.data(), file.size()))
        return {};
    image.format = depth == 32 ? PNG_FORMAT_BGR : PNG_FORMAT_GRAY;
    image.flags |= PNG_IMAGE_FLAG_16BIT_sRGB;
    // This stride has no padding: 5 pixels of BGR take 15 bytes. fromRows is therefore told the
    // row length.
    const size_t rowBytes = PNG_IMAGE_ROW_STRIDE(image);
    const std::unique_ptr<uint8_t[]> rows(new (std::nothrow) uint8_t[rowBytes * image.height]);
    const png_color white{255, 255, 255};
    const bool read = rows && png_image_finish_read(&image, &white, rows.get(), 0, nullptr);
    png_image_free(&image);
    return read ? Pixels::fromRows(rows.get(), {LONG(image.width), LONG(image.height)}, depth == 32 ? 24 : 8,
                                   rowBytes)
                : Pixels();
}

// The rows of a BMP of 8 bits that is stored as runs.
std::vector<uint8_t> expandRuns(Bytes runs, SIZE size) {
    enum Escape { EndOfRow, EndOfPicture, Jump }; // larger ones count the plain pixels that follow
    // Rows are padded to four bytes: a width of 5 gives 8. Pixels that the runs skip stay 0.
    const size_t rowBytes = (size_t(size.cx) + 3) / 4 * 4;
    std::vector<uint8_t> rows(rowBytes * size_t(size.cy));
    size_t x = 0, y = 0, at = 0;
    const auto next = [&] { return at < runs.size() ? runs[at++] : uint8_t(0); };
    // Drops what lies beyond the row. y needs no test here: after each change of y the loop
    // condition is checked before the next pixel.
    const auto put = [&](uint8_t pixel) {
        if (x < rowBytes)
            rows[y * rowBytes + x++] = pixel;
    };
    while (at < runs.size() && y < size_t(size.cy)) {
        const uint8_t count = next(), value = next();
        // The pair 3, 7 writes three pixels of 7. After a count of 0 the second byte is an escape
        // or a number of plain pixels.
        if (count > 0) {
            for (int i = 0; i < count; ++i)
                put(value);
        } else if (value == EndOfRow) {
            x = 0, ++y;
        } else if (value == EndOfPicture) {
            break;
        } else if (value == Jump) {
            x += next(), y += next();
        } else {
            for (int i = 0; i < value; ++i)
                put(next());
            // Plain pixels are filled up to an even number of bytes: after 3 of them one byte is
            // skipped.
            at += value % 2;
        }
    }
    return rows;
}

// The rows of a BMP of 32 bits, in 24 bits.
std::vector<uint8_t> withoutFourthBytes(Bytes pixels, SIZE size) {
    // Source rows of 4 * width bytes need no padding, those of 3 * width do: 5 pixels take 15
    // bytes, padded to 16.
    const size_t width = size_t(size.cx), rowBytes = (3 * width + 3) / 4 * 4;
    std::vector<uint8_t> rows(rowBytes * size_t(size.cy));
    for (size_t y = 0; y < size_t(size.cy); ++y)
        for (size_t x = 0; x < width; ++x)
            std::copy_n(&pixels[4 * (y * width + x)], 3, &rows[y * rowBytes + 3 * x]);
    return rows;
}

// Leptonica knows no runs and only the oldest header; it would take the rest of a newer one for a palette. It
// exchanges red and blue of 32 bits, and refuses the bytes that some programs add behind the pixels.
Pix* unpackBmp(Bytes file, SIZE size) {
    constexpr size_t sizeField = 2, startField = 10, headerField = 14, bitsField = 28, compressionField = 30,
                     imageSizeField = 34, oldestEnd = 54;
    const auto number = [&](size_t at) {
        uint32_t value;
        std::memcpy(&value, &file[at], sizeof value);
        return value;
    };
    const size_t start = number(startField), bits = file[bitsField];
    std::vector<uint8_t> plain(file.begin(), file.begin() + oldestEnd);
    const auto append = [&](const auto& bytes) { plain.insert(plain.end(), bytes.begin(), bytes.end()); };
    // The palette follows the header, whose length is its own first field: 124 bytes put the
    // palette at 14 + 124 = 138.
    if (const size_t palette = headerField + number(headerField); bits <= 8)
        append(file.subspan(palette, start - palette));
    const size_t newStart = plain.size();
    const Bytes pixels = file.subspan(start);
    // The last case takes just the bytes of the rows and so leaves out what follows them: a width
    // of 5 at 24 bits gives (120 + 31) / 32 * 4 = 16 bytes a row.
    if (number(compressionField) == 1)
        append(expandRuns(pixels, size));
    else if (bits == 32)
        append(withoutFourthBytes(pixels, size));
    else
        append(pixels.first((size_t(size.cx) * bits + 31) / 32 * 4 * size_t(size.cy)));

    // The copied header still describes the old layout, so its sizes, offset and compression are
    // set to the new one. An image size of 0 is allowed for uncompressed pixels.
    const std::pair<size_t, size_t> fields[] = {{sizeField, plain.size()},
                                                {startField, newStart},
                                                {headerField, oldestEnd - headerField},
                                                {compressionField, 0},
                                                {imageSizeField, 0}};
    for (const auto& [at, value] : fields)
        std::memcpy(&plain[at], &value, sizeof(uint32_t));
    plain[bitsField] = uint8_t(std::min<size_t>(bits, 24));
    return pixReadMemBmp(plain.data(), plain.size());
}

// Takes over a picture that may have a palette, an odd depth or opacity.
Pixels plainPixels(Pix* read, int depth) {
    // Both calls return a reference of their own, even when there is nothing to remove, so the one
    // passed in is released separately.
    Pix* const plain = !read                  ? nullptr
                       : pixGetSpp(read) == 4 ? pixRemoveAlpha(read)
                                              : pixRemoveColormap(read, REMOVE_CMAP_BASED_ON_SRC);
    pixDestroy(&read);
    return Pixels(plain).inDepth(depth);
}

Pixels decode(Bytes file, const PictureHeader& header, size_t directory, int reduction) {
    // Declared out here because file may point into it until the decoder is done.
    std::vector<std::byte> plain;
    if (header.format == Format::Png || header.format == Format::TransparentPng)
        if (plain = withoutPackedTexts(std::as_bytes(file)); !plain.empty())
            file = {reinterpret_cast<const uint8_t*>(plain.data()), plain.size()};
    switch (header.format) {
    case Format::Png:
        return plainPixels(pixReadMemPng(file.data(), file.size()), header.depth);
    case Format::TransparentPng:
        return unpackOnWhite(file, header.depth);
    case Format::Jpeg:
        return plainPixels(pixReadMemJpeg(file.data(), file.size(), 0, reduction, nullptr, 0), header.depth);
    case Format::Bmp:
        return plainPixels(unpackBmp(file, header.size), header.depth);
    case Format::Tiff:
        return plainPixels(pixReadMemFromMultipageTiff(file.data(), file.size(), &directory), header.depth);
    }
    return {};
}

} // namespace

// The cache knows the entry by this address, which a later object may be given.
PackedPixels::~PackedPixels() { pictureCache().forget(this); }

// `write` is one of Leptonica's functions that write a picture into memory.
template <class Write>
static std::shared_ptr<const PackedPixels> packed(const Pixels& pixels, SIZE dpi, bool statesDpi,
                                                  Format format, Write write) {
    // A header of its own, so the resolution and compression set on it don't reach the shared
    // pixels. For empty pixels it is null, the writer fails and the result is null.
    const LentPix pix(pixels);
    if (statesDpi)
        pixSetResolution(pix, dpi.cx, dpi.cy);
    uint8_t* bytes = nullptr;
    size_t size = 0;
    const bool written = write(&bytes, &size, pix) == 0;
    // Takes the buffer before the result is tested, so that it is freed on failure too.
    const std::unique_ptr<void, void (*)(void*)> owner(bytes, lept_free);
    if (!written)
        return nullptr;
    const auto* const start = reinterpret_cast<const std::byte*>(bytes);
    return std::make_shared<PackedPixels>(
        FileBytes::copyOf({start, size}),
        PictureHeader{format, {pixels.width(), pixels.height()}, pixels.depth(), dpi, statesDpi}, false);
}

std::shared_ptr<const PackedPixels> PackedPixels::pack(const Pixels& pixels, SIZE dpi, bool statesDpi) {
    return packed(pixels, dpi, statesDpi, Format::Png, [](uint8_t** bytes, size_t* size, Pix* pix) {
        pixSetZlibCompression(pix, 1); // several times as fast as the usual level, and hardly larger
        return pixWriteMemPng(bytes, size, pix, 0);
    });
}

std::shared_ptr<const PackedPixels> PackedPixels::packForOthers(const Pixels& pixels, SIZE dpi) {
    constexpr size_t share = 4; // print and drawings shrink to less than a quarter without any loss
    constexpr size_t worthIt = 1 << 16;
    constexpr int quality = 88;
    auto lossless = pack(pixels, dpi);
    // Of 3,000,000 raw bytes, a PNG of 700,000 is kept, while one of 800,000 exceeds the quarter
    // and JPEG is tried.
    if (!lossless || pixels.depth() == 1 || lossless->file()->size() < worthIt ||
        lossless->file()->size() * share < pixels.bytes())
        return lossless;
    const auto photograph =
        packed(pixels, dpi, true, Format::Jpeg, [](uint8_t** bytes, size_t* size, Pix* pix) {
            return pixWriteMemJpeg(bytes, size, pix, quality, 0);
        });
    return photograph ? photograph : lossless;
}

bool PackedPixels::statesDpi() const {
    // True in the header is final, as is either answer for a shared file; otherwise the bytes
    // decide.
    if (header.statesDpi || sharesFile)
        return header.statesDpi;
    const File picture = file();
    return picture && readPictureHeaders(*picture).at(0).statesDpi;
}

PackedPixels::File PackedPixels::file() const {
    // Held during the read, so that simultaneous callers wait and the bytes are fetched once.
    const std::lock_guard guard(lock);
    if (read) {
        bytes = read(); // throws for lack of memory, and is called again next time
        read = nullptr;
        damaged = !bytes;
    }
    return bytes;
}

PackedPixels::File PackedPixels::ownFile() const {
    if (!sharesFile)
        return file();
    const std::vector<std::byte> page = singleTiffPage(*file(), header.directory);
    return page.empty() ? nullptr : FileBytes::copyOf(page);
}

Pixels PackedPixels::unpack(int reduction) const {
    if (damaged)
        return {};
    // The library would look for a page of a large file from its beginning.
    size_t directory = 0;
    File file = ownFile();
    // The page couldn't be cut out, so the shared file is read at the page's directory. A file of
    // its own starts with its page, hence the 0 above.
    if (!file && sharesFile) {
        file = this->file();
        directory = header.directory;
    }
    if (!file)
        return {};
    // Rounds down to 1, 2, 4 or 8: 6 becomes 4, 0 becomes 1, 20 becomes 8.
    reduction =
        header.format == Format::Jpeg ? int(std::bit_floor(unsigned(std::clamp(reduction, 1, 8)))) : 1;
    // Cleared so that ENOMEM below comes from this decoding.
    errno = 0;
    const Pixels pixels =
        decode({reinterpret_cast<const uint8_t*>(file->data()), file->size()}, header, directory, reduction);
    // A reduced picture differs in size from the header, so the comparison is made at full size
    // only.
    if (pixels && (reduction > 1 || (pixels.width() == header.size.cx && pixels.height() == header.size.cy)))
        return pixels;
    // Lack of memory may pass, so a later call may try again.
    damaged = errno != ENOMEM;
    return {};
}

} // namespace store
