/*
 * Stores zone and enhancement templates as small archives, each opened by a signature of its kind.
 * One transferTemplate overload per kind serves both the reader and the writer, so the order of
 * the fields cannot differ between them. ZoneTemplate::zonesFor then fits the stored zones to the
 * size of another picture.
 */
#include "toolkit/framework/workflow/Templates.h"

#include "platform/core/Files.h"
#include "toolkit/engine/formats/StoredZones.h"
#include "toolkit/support/CompoundFile.h"

namespace HM {
namespace {

using engine::Stored;

constexpr uint32_t zonesSignature = 0x31'4E'4F'5A;    // "ZON1"
constexpr uint32_t cleaningSignature = 0x31'50'50'49; // "IPP1"
// 4 MiB, or 4194304 bytes; a file of exactly this size is still read.
constexpr uint64_t largestFile = 4 << 20;

template <class Archive>
void transferTemplate(Archive& archive, Stored<Archive, store::Zones> zones,
                      Stored<Archive, bool> background) {
    engine::transferMark(archive, zonesSignature);
    archive(background);
    engine::transferZones(archive, zones);
}

template <class Archive>
void transferTemplate(Archive& archive, Stored<Archive, Cleaning> cleaning) {
    engine::transferMark(archive, cleaningSignature);
    archive(cleaning.straighten, cleaning.whitenPaper, cleaning.removeSpecks);
}

// The try block spans the whole function, so damage found at any depth of the transfer becomes
// false. The contents may be partly filled by then, and callers must drop them.
bool readTemplate(const std::u16string& path, auto&... contents) try {
    const auto size = toolkit::streamSize(path);
    // The size is tested first, so that an oversized file is never loaded into memory.
    const auto bytes = size && *size <= largestFile ? toolkit::readStream(path) : std::nullopt;
    if (!bytes)
        return false;
    engine::ArchiveReader archive(*bytes);
    transferTemplate(archive, contents...);
    return true;
} catch (const engine::Damaged&) {
    return false;
}

bool writeTemplate(const std::u16string& path, const auto&... contents) {
    engine::ArchiveWriter archive;
    transferTemplate(archive, contents...);
    return platform::replaceFile(path, archive.take());
}

} // namespace

std::vector<store::ZoneData> ZoneTemplate::zonesFor(const store::Picture& picture) const {
    const SIZE page = picture.sizeInTwips();
    std::vector<store::ZoneData> fitting;
    for (store::ZoneData zone : zones) {
        // Kept from before the cut, because the grid needs to know how far the corner moved.
        const RECT whole = zone.shape.bound;
        LLEShape beyond = zone.shape;
        beyond.Subtract(RECT{0, 0, page.cx, page.cy});
        // Taking away what lies beyond the page leaves the overlap. On a page 12000 wide, a zone
        // from 1000 to 13000 loses the strip from 12000 and keeps a width of 11000.
        zone.shape.Subtract(beyond);
        if (zone.shape.IsShapeEmpty())
            continue;
        // The grid gets the new size and the shift of its corner: a table that began at -200 and
        // now begins at 0 passes 200 as its left offset.
        if (const RECT& part = zone.shape.bound; zone.type == ZT_TABLE)
            zone.grid.resize(part.right - part.left, part.bottom - part.top, part.left - whole.left,
                             part.top - whole.top);
        fitting.push_back(std::move(zone));
    }
    return fitting;
}

std::optional<ZoneTemplate> readZoneTemplate(const std::u16string& path) {
    store::Zones stored;
    ZoneTemplate result;
    if (!readTemplate(path, stored, result.background))
        return std::nullopt;
    for (const store::ZoneRef& zone : stored.order)
        result.zones.push_back(zone->data);
    return result;
}

bool writeZoneTemplate(const std::u16string& path, const store::Page& page) {
    return writeTemplate(path, *page.zones, bool(page.state & PS_BACKGROUND));
}

std::optional<Cleaning> readEnhancementTemplate(const std::u16string& path) {
    Cleaning cleaning;
    return readTemplate(path, cleaning) ? std::optional(cleaning) : std::nullopt;
}

bool writeEnhancementTemplate(const std::u16string& path, const Cleaning& cleaning) {
    return writeTemplate(path, cleaning);
}

} // namespace HM
