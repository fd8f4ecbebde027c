/*
 * Turns the bytes of a cursor file into a cursor handle. LoadCursorFromFileW reads the file,
 * firstPicture narrows an animation down to a cursor file inside it, readCursor takes the hot spot
 * and the place of the image from the header there, and readPicture decodes that image into a
 * 32-bit surface with opacity. The steps pass views into the bytes of the file, so these must
 * outlive the calls. Failure travels as an empty view or a null pointer and ends as a null handle.
 */
#include "platform/user/CursorFile.h"

#include "platform/core/Bytes.h"
#include "platform/core/Files.h"
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Surface.h"

namespace platform {
namespace {

using Bytes = std::span<const std::byte>;

constexpr uint32_t tag(const char (&name)[5]) {
    return uint32_t(name[0]) | uint32_t(name[1]) << 8 | uint32_t(name[2]) << 16 | uint32_t(name[3]) << 24;
}

// An animation is a list of chunks, some of which are whole cursor files. Empty when it has none.
Bytes firstPicture(Bytes file) {
    ByteReader reader(file);
    if (reader.number<uint32_t>() != tag("RIFF"))
        return file;
    reader.raw(8); // length and kind
    while (reader.good) {
        const auto name = reader.number<uint32_t>(), size = reader.number<uint32_t>();
        if (name == tag("icon"))
            return reader.raw(size);
        // Chunks are padded to an even length, so one of 5 bytes takes up 6.
        reader.raw(name == tag("LIST") ? 4 : size + size_t(size & 1)); // a list's chunks follow its kind
    }
    return {};
}

// Colours from the bottom row up, then one bit for each pixel that stays transparent.
std::shared_ptr<Surface> readPicture(Bytes image) {
    BITMAPINFOHEADER header{};
    if (image.size() < sizeof header)
        return nullptr;
    std::memcpy(&header, image.data(), sizeof header);
    header.biHeight /= 2; // the file counts both parts
    const int width = header.biWidth, height = header.biHeight, depth = header.biBitCount;
    if (header.biSize != sizeof header || width <= 0 || width > 256 || height <= 0 || height > 256 ||
        depth > 32)
        return nullptr;
    // Rows are filled up to whole 32-bit units: 48 pixels of 1 bit need (48 + 31) / 32 = 2 of
    // them, 8 bytes.
    const auto rowBytes = [&](int bits) { return size_t(width * bits + 31) / 32 * 4; };

    ByteReader reader(image.subspan(sizeof header));
    std::vector<RGBQUAD> colours(256);
    // Without a count in the header the depth gives it: 4 bits mean 16 colours. A table of more
    // than 256 is still read past in full, as the pixels follow it.
    const size_t given = depth > 8 ? 0 : header.biClrUsed ? header.biClrUsed : size_t(1) << depth;
    const Bytes table = reader.raw(given * sizeof(RGBQUAD));
    std::copy_n(table.begin(), std::min(table.size(), colours.size() * sizeof(RGBQUAD)),
                reinterpret_cast<std::byte*>(colours.data()));
    const Bytes pixels = reader.raw(rowBytes(depth) * size_t(height));
    if (!reader.good)
        return nullptr;
    const std::vector<std::byte> aligned(pixels.begin(), pixels.end());
    const auto surface = surfaceFrom(header, colours.data(), aligned.data());
    const auto picture = surface ? converted(*surface, PixelFormat::Rgb32) : nullptr;
    if (!picture || depth == 32) // that depth has an opacity of its own
        return picture;

    const Bytes mask = reader.raw(rowBytes(1) * size_t(height));
    if (!reader.good)
        return nullptr;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            // The leftmost pixel is the high bit: x = 10 is in byte 1 of its row, under 0x80 >> 2
            // = 0x20.
            const auto eight = uint8_t(mask[rowBytes(1) * size_t(height - 1 - y) + size_t(x / 8)]);
            picture->row(y)[x * 4 + 3] = eight & 0x80 >> x % 8 ? 0 : 0xFF;
        }
    return picture;
}

std::shared_ptr<Icon> readCursor(Bytes file) {
    ByteReader reader(file);
    const auto reserved = reader.number<WORD>(), kind = reader.number<WORD>(), count = reader.number<WORD>();
    reader.raw(4); // sizes again
    auto icon = std::make_shared<Icon>();
    icon->cursor = true;
    icon->hotSpot.x = reader.number<WORD>();
    icon->hotSpot.y = reader.number<WORD>();
    const auto size = reader.number<DWORD>(), place = reader.number<DWORD>();
    // The place must be checked before subspan, which may not start past the end; a size that is
    // too great is cut off at the end of the file.
    if (!reader.good || reserved != 0 || kind != 2 || count == 0 || place > file.size())
        return nullptr;
    icon->picture = readPicture(file.subspan(place, std::min<size_t>(size, file.size() - place)));
    return icon->picture ? icon : nullptr;
}

} // namespace
} // namespace platform

HCURSOR LoadCursorFromFileW(LPCWSTR path) {
    const auto file = path ? platform::readFile(path) : std::nullopt;
    const auto cursor = file ? platform::readCursor(platform::firstPicture(*file)) : nullptr;
    return cursor ? platform::addIcon(cursor) : nullptr;
}
