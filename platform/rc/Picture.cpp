// Reading of pictures.
#include "platform/rc/Picture.h"

#include "platform/gdi/BmpFile.h"
#include "platform/gdi/Surface.h"

namespace rc {
namespace {

using platform::ImageTemplate;

ImageTemplate fromSurface(const platform::Surface& surface) {
    ImageTemplate image;
    // The casts of width and height lose nothing, because readPicture refuses sizes above
    // INT16_MAX.
    image.width = uint16_t(surface.width);
    image.height = uint16_t(surface.height);
    image.bits = uint8_t(surface.format);
    image.colours.assign(surface.colours.begin(), surface.colours.end());
    // Each row gives image.stride() bytes, so the template's width and depth are set before this
    // loop.
    for (int y = 0; y < surface.height; ++y)
        image.pixels.insert(image.pixels.end(), surface.row(y), surface.row(y) + image.stride());
    image.hasAlpha = image.bits == 32;
    return image;
}

ImageTemplate fromBmp(std::span<const std::byte> file, const Place& place) {
    try {
        // A fault of the BMP reader becomes a Fault at the place in the script that asked for the
        // picture.
        return platform::readBmp(file);
    } catch (const platform::BmpFault& fault) {
        throw Fault(place, std::string("the BMP file ") + fault.what());
    }
}

} // namespace

ImageTemplate readPicture(Files& files, const std::string& path, const Place& place) {
    const std::string content = files.load(path, place);
    const std::span<const std::byte> bytes(reinterpret_cast<const std::byte*>(content.data()),
                                           content.size());
    // The first two bytes choose the reader. A PNG begins with the byte 0x89 and cannot be taken
    // for a BMP. bytes only views content, which must live until the reader returns.
    if (content.starts_with("BM"))
        return fromBmp(bytes, place);
    const auto surface =
        platform::loadPng(reinterpret_cast<const uint8_t*>(content.data()), content.size(), true);
    if (!surface)
        throw Fault(place, "'" + path + "' is neither a sound PNG nor a BMP file");
    if (surface->width > INT16_MAX || surface->height > INT16_MAX)
        throw Fault(place, "'" + path + "' is too large");
    return fromSurface(*surface);
}

} // namespace rc
