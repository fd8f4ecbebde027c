/*
 * Writes pictures to bytes and reads them back, at once or when their pixels are needed. The bytes
 * are five small fields followed by a picture file. factsOf checks both parts and is the gate for
 * both ways of reading: fromBytes unpacks and repacks where it must, while pictureFrom accepts
 * only what needs no such work and checks the bytes again when they arrive.
 */
#include "toolkit/store/StoredPicture.h"

#include "platform/core/Text.h"
#include "toolkit/store/PackedPixels.h"
#include "toolkit/store/PictureFile.h"
#include "toolkit/support/OrNothing.h"

#include <algorithm>
#include <array>

namespace store {
namespace {

using Bytes = std::vector<std::byte>;

// 16 bits each and little-endian.
enum Field { Mark, XDpi, YDpi, Quarters, UpsideDown, Fields };
constexpr int mark = 0x504C;
// Five fields of two bytes make 10; `Fields` comes last in the enum to count them, so a new field
// must go before it.
constexpr size_t start = 2 * Fields; // of the picture file

} // namespace

bool PictureFacts::isSound() const {
    return std::min(xDpi, yDpi) >= leastDpi && std::max(xDpi, yDpi) <= greatestDpi && quarters >= 0 &&
           quarters <= 3 && header.size.cx > 0 && header.size.cy > 0 &&
           !isTooLarge(header.size.cx, header.size.cy) &&
           (header.depth == 1 || header.depth == 8 || header.depth == 32);
}

std::optional<PictureFacts> factsOf(std::span<const std::byte> bytes) {
    const auto field = [&](size_t number) {
        return int(bytes[2 * number]) | int(bytes[2 * number + 1]) << 8;
    };
    // The size is tested first, because `field` reads without a check of its own.
    if (bytes.size() < start || field(Mark) != mark)
        return {};
    try {
        const std::vector<PictureHeader> pages = readPictureHeaders(bytes.subspan(start));
        const PictureFacts facts{field(XDpi), field(YDpi), field(Quarters), field(UpsideDown) != 0, pages[0]};
        return pages.size() == 1 && facts.isSound() ? std::optional(facts) : std::nullopt;
    } catch (LoadFailure) {
        return {};
    }
}

std::shared_ptr<Picture> pictureFrom(const PictureFacts& facts, std::function<Bytes()> read) {
    // Uncompressed pixels would have to be packed and unequal resolutions evened out, both of
    // which need the pixels now.
    if (!facts.isSound() || !facts.header.compressed || !hasSquareDots(facts.xDpi, facts.yDpi))
        return nullptr;
    const auto open = [facts, read = std::move(read)]() -> PackedPixels::File {
        const auto bytes = std::make_shared<Bytes>(read());
        // The bytes are read long after the facts were taken and may differ by then; the picture
        // already relies on the old facts.
        if (factsOf(*bytes) != facts)
            return nullptr;
        // The pointer shares ownership with the vector, so the bytes live as long as the file does
        // and needn't be copied.
        return std::make_shared<const FileBytes>(std::shared_ptr<std::byte[]>(bytes, bytes->data()), start,
                                                 bytes->size() - start);
    };
    return std::make_shared<Picture>(
        Picture::Source{std::make_shared<PackedPixels>(open, facts.header), facts.quarters, facts.upsideDown},
        facts.xDpi, facts.yDpi);
}

PackedPixels::File Picture::ownFile() const {
    // With either change pending, the packed file no longer shows what the picture shows.
    return source.blackWhite || source.blackening ? nullptr : source.packed->ownFile();
}

Bytes Picture::toBytes() const {
    return toolkit::orNothing([&] {
        Source stored = source;
        PackedPixels::File file = ownFile();
        if (!file) {
            // The new source replaces the old one whole, so the fields below are written from it
            // and not from the former turns.
            stored = {PackedPixels::pack(pixels(), {xDpi, yDpi}, !hasGuessedDpi())};
            file = stored.packed ? stored.packed->file() : nullptr;
        }
        Bytes bytes;
        if (!file)
            return bytes;
        bytes.reserve(start + file->size());
        // In the order of `Field`, low byte first: 300 dpi is 0x012C and becomes 2C 01.
        for (const int field : {mark, xDpi, yDpi, stored.quarters, int(stored.upsideDown)})
            bytes.insert(bytes.end(), {std::byte(field), std::byte(field >> 8)});
        bytes.insert(bytes.end(), file->begin(), file->end());
        return bytes;
    });
}

bool Picture::mentions(std::u16string_view text) const {
    const PackedPixels::File file = ownFile();
    if (!file || text.empty())
        return false;
    // The text is sought byte for byte as UTF-8 and as UTF-16 in both byte orders: "A" is 41, 41
    // 00 or 00 41.
    const std::string narrow = platform::toUtf8(text);
    std::string wide, swapped;
    for (const char16_t unit : text) {
        const char low = char(unit), high = char(unit >> 8);
        wide += {low, high};
        swapped += {high, low};
    }
    const std::string_view bytes(reinterpret_cast<const char*>(file->data()), file->size());
    return std::ranges::any_of(std::array{narrow, wide, swapped},
                               [&](const std::string& part) { return bytes.find(part) != bytes.npos; });
}

std::shared_ptr<Picture> Picture::fromBytes(std::span<const std::byte> bytes) {
    return toolkit::orNothing([&]() -> std::shared_ptr<Picture> {
        const auto facts = factsOf(bytes);
        if (!facts)
            return nullptr;
        auto packed = std::make_shared<const PackedPixels>(FileBytes::copyOf(bytes.subspan(start)),
                                                           facts->header, false);
        // An uncompressed file is packed here, so the picture doesn't keep it in that form.
        if (!facts->header.compressed)
            packed = PackedPixels::pack(packed->unpack(), facts->header.dpi, facts->header.statesDpi);
        return packed ? withSquareDots(std::make_shared<Picture>(
                            Source{packed, facts->quarters, facts->upsideDown}, facts->xDpi, facts->yDpi))
                      : nullptr;
    });
}

} // namespace store
