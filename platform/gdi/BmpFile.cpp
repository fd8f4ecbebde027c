/*
 * Converts between bitmap files and the forms used in memory. readBmp() checks the header before
 * it relies on any field, then delivers rows with the top one first, and reports faults by
 * throwing BmpFault. bmpFileOf() goes the other way and puts a file header before a bitmap that
 * already has its info header, colours and pixels.
 */
#include "platform/gdi/BmpFile.h"

#include "platform/core/Bytes.h"

#include "platform/gdi/Bitmap.h"

#include <cstdlib>
#include <cstring>

namespace platform {

ImageTemplate readBmp(std::span<const std::byte> file) {
    const auto check = [](bool good, const char* fault) {
        if (!good)
            throw BmpFault(fault);
    };
    ByteReader reader(file);
    reader.raw(10);
    const size_t pixelStart = reader.number<uint32_t>();
    const size_t headerSize = reader.number<uint32_t>();
    const auto width = reader.number<int32_t>();
    const auto height = reader.number<int32_t>();
    reader.raw(2);
    const auto bits = reader.number<uint16_t>();
    const auto compression = reader.number<uint32_t>();
    reader.raw(12);
    size_t colourCount = reader.number<uint32_t>();
    reader.raw(4);
    // One test covers all the reads above, so none of their values may be used before it.
    check(reader.good && headerSize >= 40 && headerSize <= 124, "has no known header");
    check(compression == 0, "is compressed");
    check(bits == 1 || bits == 4 || bits == 8 || bits == 24 || bits == 32, "has an unknown depth");
    // These limits let width and height fit the 16-bit fields below and keep std::abs from
    // overflowing.
    check(width > 0 && width <= INT16_MAX && height != 0 && height >= -INT16_MAX && height <= INT16_MAX,
          "has no sensible size");

    std::vector<uint32_t> colours;
    if (bits <= 8) {
        const size_t most = size_t(1) << bits;
        if (colourCount == 0 || colourCount > most)
            colourCount = most;
        // Skips the rest of a longer header, since the colours come after it. The check above
        // keeps the difference from going below 0.
        reader.raw(headerSize - 40);
        for (size_t i = 0; i < colourCount; ++i) {
            // Blue, green and red lie in this order in the file. Only one read stands inside the
            // RGB call, so the order in which arguments are evaluated does not matter.
            const auto blue = reader.number<uint8_t>(), green = reader.number<uint8_t>();
            colours.push_back(RGB(reader.number<uint8_t>(), green, blue));
            reader.raw(1);
        }
        // Fills up with black, so that every index the depth allows has an entry.
        colours.resize(most);
    }

    ImageTemplate image;
    image.width = uint16_t(width);
    image.height = uint16_t(std::abs(height));
    image.bits = uint8_t(bits == 8 ? 24 : bits);
    // File rows are padded to 4 bytes: 5 pixels of 24 bits give (120 + 31) / 32 * 4 = 16.
    const size_t fileStride = (size_t(width) * bits + 31) / 32 * 4;
    // The start is compared first, because the subtraction would wrap round if it lay beyond the
    // end.
    check(pixelStart <= file.size() && fileStride * image.height <= file.size() - pixelStart, "is cut short");
    for (int y = 0; y < image.height; ++y) {
        // A positive height means the bottom row comes first: of 3 rows, y 0 is file row 2.
        const int fileRow = height > 0 ? height - 1 - y : y;
        const auto row = file.subspan(pixelStart + fileStride * size_t(fileRow), fileStride);
        const size_t start = image.pixels.size();
        if (bits == 8) {
            for (int x = 0; x < width; ++x) {
                const COLORREF colour = colours[size_t(row[size_t(x)])];
                image.pixels.insert(image.pixels.end(),
                                    {GetBValue(colour), GetGValue(colour), GetRValue(colour)});
            }
        } else {
            for (const std::byte byte : row)
                image.pixels.push_back(uint8_t(byte));
        }
        // Cuts or pads the row to the template's stride, which surfaceFrom() relies on when it
        // compares sizes.
        image.pixels.resize(start + image.stride());
    }
    if (bits < 8)
        image.colours = std::move(colours);
    return image;
}

// 14 bytes in front of it say where its pixels begin.
std::vector<std::byte> bmpFileOf(std::span<const uint8_t> bitmap) {
    constexpr DWORD fileHeaderSize = 14, bitFields = 3;
    BITMAPINFOHEADER header;
    if (bitmap.size() < sizeof header)
        return {};
    std::memcpy(&header, bitmap.data(), sizeof header);
    // No count at 8 bits or fewer means a full table, 16 entries for 4 bits.
    DWORD colours =
        header.biClrUsed == 0 && header.biBitCount <= 8 ? 1u << header.biBitCount : header.biClrUsed;
    // Three colour masks follow a plain 40-byte header here. Each has 4 bytes, the size of a table
    // entry, so they can be counted as colours.
    if (header.biCompression == bitFields && header.biSize == sizeof header)
        colours += 3;

    std::vector<std::byte> file{std::byte('B'), std::byte('M')};
    // File size, reserved field and start of the pixels, each written lowest byte first on any
    // machine. With a 40-byte header and 16 colours the pixels start at 14 + 40 + 64 = 118.
    for (const DWORD field : {DWORD(fileHeaderSize + bitmap.size()), DWORD(0),
                              DWORD(fileHeaderSize + header.biSize + colours * sizeof(RGBQUAD))})
        for (int shift = 0; shift < 32; shift += 8)
            file.push_back(std::byte(field >> shift));
    const auto contents = std::as_bytes(bitmap);
    file.insert(file.end(), contents.begin(), contents.end());
    return file;
}

} // namespace platform
