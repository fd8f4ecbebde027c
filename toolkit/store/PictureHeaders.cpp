/*
 * Recognises a picture file by its first bytes and reads size, depth, resolution and rotation from
 * its headers, leaving the pixels packed. The signature table leads to one reader function per
 * format, which fetches its numbers through a bounds-checked view of the bytes and returns one
 * header per page. A failed check throws a LoadFailure, which passes through the reading function
 * to its caller. The two functions that rebuild a smaller PNG or TIFF catch it instead and return
 * an empty result. Both reuse the chunk and directory walks of the readers.
 */
#include "toolkit/store/PictureHeaders.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <string_view>
#include <utility>

namespace store {
namespace {

using namespace std::string_view_literals;
using Format = PictureHeader::Format;
using Headers = std::vector<PictureHeader>;

// A file that states 11811 dots per metre thus has 11811 / 39.37, or 300 after rounding, per inch.
constexpr double inchesPerMetre = 1 / 0.0254, centimetresPerInch = 2.54;

// Throws the enumerator itself, not an exception class, so a handler has to catch LoadFailure by
// type.
void require(bool condition, LoadFailure otherwise = LoadFailure::Damaged) {
    if (!condition)
        throw otherwise;
}

// A view that owns nothing: the bytes must outlive it. The default order suits PNG and JPEG; the
// BMP and TIFF readers set their own.
struct Reader {
    std::string_view bytes;
    bool bigEndian = true;

    std::string_view text(uint64_t at, uint64_t count) const {
        // Subtracting after the first comparison keeps the sum of two huge values from the file
        // from wrapping round and passing as small.
        require(at <= bytes.size() && count <= bytes.size() - at, LoadFailure::Cut);
        return bytes.substr(at, count);
    }
    // Takes a width of at most four bytes. The bytes 01 2C are 300 with bigEndian set and 11265
    // without.
    uint32_t number(uint64_t at, size_t width) const {
        const std::string_view digits = text(at, width);
        uint32_t value = 0;
        for (size_t i = 0; i < width; ++i)
            value = value << 8 | uint8_t(digits[bigEndian ? i : width - 1 - i]);
        return value;
    }
};

// The parameters have 64 bits so that an unsigned 32-bit field above two thousand million stays
// positive and counts as too large. The casts to LONG lose nothing once the limits have been
// checked.
SIZE checkedSize(int64_t width, int64_t height) {
    require(width > 0 && height > 0);
    require(!isTooLarge(width, height), LoadFailure::TooLarge);
    return {LONG(width), LONG(height)};
}

// Both directions must be plausible, or neither is taken and the header keeps the dpi it had. A
// missing or unknown resolution arrives here as 0 and fails the same test.
void setResolution(PictureHeader& header, double x, double y) {
    const auto sound = [](double dpi) { return dpi >= leastDpi && dpi <= greatestDpi; };
    header.statesDpi = sound(x) && sound(y);
    if (header.statesDpi)
        header.dpi = {LONG(std::lround(x)), LONG(std::lround(y))};
}

// The least depth that holds a palette whose entries begin with three channels.
int depthOfPalette(std::string_view palette, size_t entryBytes) {
    // Starts at black and white and only rises: entries 000000 and FFFFFF give 1, a further 808080
    // gives 8, and the first entry with unequal channels settles it at 32. An incomplete entry at
    // the end is ignored.
    int depth = 1;
    for (; palette.size() >= entryBytes; palette.remove_prefix(entryBytes)) {
        if (palette[0] != palette[1] || palette[1] != palette[2])
            return 32;
        if (palette[0] != '\0' && palette[0] != '\xFF')
            depth = 8;
    }
    return depth;
}

// Each chunk: length, name, content, checksum.
template <class Take>
void forChunks(const Reader& png, const Take& take) {
    // The first chunk follows the signature of eight bytes. Asking for eight bytes from the name
    // on also covers the checksum of IEND, so a file that stops earlier fails as cut.
    uint64_t at = 8;
    for (uint64_t next; png.text(at + 4, 8).substr(0, 4) != "IEND"; at = next) {
        // Length, name and checksum take 12 bytes besides the content: a first chunk with 13 bytes
        // leads from 8 to 33. The 64-bit constant keeps a huge length from wrapping, so each step
        // goes forward and the loop ends.
        next = at + png.number(at, 4) + 12ull;
        take(at, png.text(at + 4, 4), png.text(at + 8, png.number(at, 4)));
    }
}

// Reads the fixed fields of IHDR first, then lets the later chunks refine depth, format and
// resolution.
Headers readPng(Reader file) {
    constexpr uint32_t hasColour = 2, hasAlpha = 4;
    constexpr uint64_t bestCompression = 1032;
    require(file.text(12, 4) == "IHDR");
    PictureHeader header;
    header.size = checkedSize(file.number(16, 4), file.number(20, 4));
    const uint32_t bits = file.number(24, 1), kind = file.number(25, 1);
    // Kind 3, a palette, has the colour bit too and so begins at 32 until PLTE shows what its
    // entries need. Samples of 16 bits come out as 8.
    header.depth = kind & hasColour ? 32 : bits == 1 ? 1 : 8;
    header.format = kind & hasAlpha ? Format::TransparentPng : Format::Png;
    uint64_t packedBytes = 0;
    // A pHYs chunk counts only if its ninth byte, the unit, says metres; any other unit gives a
    // mere ratio. The numbers are read from the file at the content's place, which is eight bytes
    // after the chunk's start.
    forChunks(file, [&](uint64_t at, std::string_view name, std::string_view content) {
        if (name == "IDAT")
            packedBytes += content.size();
        else if (name == "PLTE" && kind == 3)
            header.depth = depthOfPalette(content, 3);
        else if (name == "tRNS")
            header.format = Format::TransparentPng;
        else if (name == "pHYs" && content.size() == 9 && content[8] == 1)
            setResolution(header, file.number(at + 8, 4) / inchesPerMetre,
                          file.number(at + 12, 4) / inchesPerMetre);
    });
    // Partial transparency over black and white gives greys, which one bit can't hold.
    if (header.format == Format::TransparentPng)
        header.depth = std::max(header.depth, 8);
    // Deflate shrinks data by 1032 to 1 at best, so a header that promises more pixels than the
    // IDAT bytes could give is refused before memory is taken for them. For 1000 x 1000 pixels in
    // 8-bit RGB a row has 1 + 3000 bytes, the first being the filter's, and the file needs at
    // least 2908 packed bytes.
    const uint64_t channels = (kind == 2 || kind == 6 ? 3 : 1) + (kind & hasAlpha ? 1 : 0);
    const uint64_t rowBytes = 1 + uint64_t(header.size.cx) * bits * channels / 8;
    require(bits > 0 && packedBytes * bestCompression >= rowBytes * uint64_t(header.size.cy));
    return {header};
}

// The fields that describe one page of a TIFF, or a photograph.
class TiffDirectory {
public:
    // Names without a value continue the count, so their order matters: Height is 257, Compression
    // 259, Orientation 274, YResolution 283 and Planes 284.
    enum Tag {
        Width = 256,
        Height,
        Bits,
        Compression,
        Photometric = 262,
        StripStarts = 273,
        Orientation,
        Samples = 277,
        StripSizes = 279,
        XResolution = 282,
        YResolution,
        Planes,
        ResolutionUnit = 296,
        TileWidth = 322
    };

    // A directory is a count of two bytes, entries of 12 bytes and the place of the next
    // directory: three entries at 8 end at 46. Only the places of the entries are kept, and of two
    // entries with the same tag the later one wins.
    TiffDirectory(const Reader& file, uint64_t at) : file(file) {
        const uint64_t end = at + 2 + 12 * file.number(at, 2);
        for (uint64_t entry = at + 2; entry < end; entry += 12)
            entries[file.number(entry, 2)] = entry;
        next = file.number(end, 4);
    }

    // A missing tag counts as 0, which is what makes number() fall back to its preset and
    // fraction() to 0.
    uint32_t count(Tag tag) const { return entries.contains(tag) ? file.number(entries.at(tag) + 4, 4) : 0; }
    // Gives the preset for an index past the count as well. Two numbers of two bytes fit into the
    // entry and are read at its offset 8; with three, these four bytes hold the place of the list
    // instead. Types other than 1 and 3 are read as four bytes.
    uint32_t number(Tag tag, uint32_t preset, uint32_t index = 0) const {
        if (index >= count(tag))
            return preset;
        const uint64_t entry = entries.at(tag);
        const uint32_t type = file.number(entry + 2, 2);
        const size_t width = type == 1 ? 1 : type == 3 ? 2 : 4;
        // Up to four bytes stand in the entry itself.
        return file.number((count(tag) * width <= 4 ? entry + 8 : file.number(entry + 8, 4)) + index * width,
                           width);
    }
    // A fraction has eight bytes and so never fits into its entry. A denominator of 0 is taken as
    // 1 to avoid dividing by it.
    double fraction(Tag tag) const {
        if (!count(tag))
            return 0;
        const uint64_t at = file.number(entries.at(tag) + 8, 4);
        return double(file.number(at, 4)) / std::max(1u, file.number(at + 4, 4));
    }

    // The place of the following directory, or 0 after the last page.
    uint32_t next;
    std::map<uint32_t, uint64_t> entries; // the place of each tag's entry

private:
    // Only a reference: the Reader must live as long as the directory, for numbers are fetched on
    // demand.
    const Reader& file;
};

// A camera stores its pixels as the sensor saw them, and notes how it was held.
int uprightQuarters(std::string_view exif) {
    constexpr uint32_t upsideDown = 3, lyingLeft = 6, lyingRight = 8;
    try {
        // Exif data is a small TIFF of its own, with its own byte order and with places counted
        // from its first byte. That is why it gets a separate Reader instead of offsets into the
        // photograph.
        const Reader fields{exif, exif.starts_with('M')};
        const uint32_t orientation =
            TiffDirectory(fields, fields.number(4, 4)).number(TiffDirectory::Orientation, 1);
        // Orientation 6 needs one quarter to the right and 8 needs three. Mirrored orientations
        // are left as they are.
        return orientation == lyingLeft    ? 1
               : orientation == upsideDown ? 2
               : orientation == lyingRight ? 3
                                           : 0;
    } catch (LoadFailure) {
        return 0; // the picture may be sound all the same
    }
}

// Walks the segments up to the first scan. Each has FF, a marker and a length that includes its
// own two bytes, so the next one is 2 + length further on; a surplus FF before a marker is skipped
// singly.
Headers readJpeg(Reader file) {
    constexpr uint32_t baseline = 0xC0, progressive = 0xC2, startOfScan = 0xDA, application = 0xE0,
                       padding = 0xFF;
    PictureHeader header{Format::Jpeg};
    uint64_t at = 2;
    for (uint32_t marker; (marker = file.number(at + 1, 1)) != startOfScan;) {
        require(file.number(at, 1) == padding);
        // Frames of other kinds, such as lossless ones, are passed over. The size then stays 0,
        // and the check after the loop reports the file as unsupported.
        if (marker >= baseline && marker <= progressive) {
            require(file.number(at + 4, 1) == 8, LoadFailure::Unsupported);
            header.size = checkedSize(file.number(at + 7, 2), file.number(at + 5, 2));
            header.depth = file.number(at + 9, 1) == 1 ? 8 : 32;
        } else if (marker == application && file.text(at + 4, 4) == "JFIF") {
            const uint32_t unit = file.number(at + 11, 1);
            // With unit 2, 118 dots per centimetre become 299.7 and so 300 dpi. Unit 0 states only
            // a ratio; its factor 0 makes setResolution refuse it.
            const double factor = unit == 1 ? 1 : unit == 2 ? centimetresPerInch : 0;
            setResolution(header, file.number(at + 12, 2) * factor, file.number(at + 14, 2) * factor);
        } else if (marker == application + 1 && file.text(at + 4, 4) == "Exif") {
            // Ten bytes are the marker, the length and the name Exif with two zeros. The minimum
            // keeps substr from throwing its own exception when the file ends before that.
            header.quarters =
                uprightQuarters(file.bytes.substr(std::min<size_t>(at + 10, file.bytes.size())));
        }
        at += marker == padding ? 1 : 2 + file.number(at + 2, 2);
    }
    // Must stand before the division by the number of pixels below.
    require(header.size.cx > 0, LoadFailure::Unsupported);
    require(file.bytes.substr(at).rfind("\xFF\xD9") != std::string_view::npos, LoadFailure::Cut);
    // Each scan goes through the whole picture, however short it is. Most files have ten at most.
    const int64_t pixels = int64_t(header.size.cx) * header.size.cy;
    // Limits the total work: 12 million pixels may have 250 scans, the largest permitted picture
    // 20, and a small one 500.
    const int64_t mostScans = std::clamp<int64_t>(3'000'000'000 / pixels, 20, 500);
    // The search for the end marker can't fail here, since the check for a cut file has found one
    // after the same place.
    const std::string_view packed = file.bytes.substr(at, file.bytes.find("\xFF\xD9", at) - at);
    int64_t scans = 0;
    for (size_t scan = 0; (scan = packed.find("\xFF\xDA", scan)) != packed.npos; ++scan)
        require(++scans <= mostScans, LoadFailure::Unsupported);
    // A block of 8 x 8 pixels takes at least one bit.
    require((file.bytes.size() - at) * 8 * 64 >= uint64_t(header.size.cx) * uint64_t(header.size.cy));
    return {header};
}

Headers readBmp(Reader file) {
    file.bigEndian = false;
    // The file header has 14 bytes and is followed by an information header that states its own
    // length. The older short form, with less than 40 bytes, is refused because the fields below
    // wouldn't be where they are read.
    const uint64_t start = file.number(10, 4), paletteStart = 14ull + file.number(14, 4);
    require(paletteStart >= 54, LoadFailure::Unsupported);
    PictureHeader header{Format::Bmp};
    // A negative height means rows from top to bottom. It is widened before abs, as the least
    // 32-bit value has no positive counterpart in 32 bits.
    header.size = checkedSize(int32_t(file.number(18, 4)), std::abs(int64_t(int32_t(file.number(22, 4)))));
    const uint32_t bits = file.number(28, 2), compression = file.number(30, 4);
    constexpr uint32_t plain = 0, inRuns = 1, withMasks = 3;
    const bool knownBits = bits == 1 || bits == 4 || bits == 8 || bits == 24 || bits == 32;
    require(knownBits && (compression == plain || (compression == inRuns && bits == 8) ||
                          (compression == withMasks && bits == 32 && file.number(54, 4) == 0xFF0000)),
            LoadFailure::Unsupported);
    // Otherwise the length of the palette, start - paletteStart, would wrap round.
    require(start >= paletteStart);
    // Rows are padded to four bytes: 10 pixels of 24 bits have 240 bits and take 32 bytes. Runs
    // could shrink this by 127.5 at best; dividing by 132 leaves some room for the padding. The
    // text taken next serves only for its bounds check.
    const uint64_t plainBytes = (uint64_t(header.size.cx) * bits + 31) / 32 * 4 * uint64_t(header.size.cy);
    // A run of two bytes gives at most 255 pixels.
    file.text(start,
              compression == inRuns ? std::max<uint64_t>(file.number(34, 4), plainBytes / 132) : plainBytes);
    header.depth = bits > 8 ? 32 : depthOfPalette(file.text(paletteStart, start - paletteStart), 4);
    header.compressed = false;
    setResolution(header, file.number(38, 4) / inchesPerMetre, file.number(42, 4) / inchesPerMetre);
    return {header};
}

PictureHeader readTiffPage(const Reader& file, const TiffDirectory& page) {
    using enum TiffDirectory::Tag;
    constexpr uint32_t palette = 3, centimetres = 3, firstSideways = 5, lastFax = 4, lzma = 34925,
                       zstd = 50000, webp = 50001, apart = 2; // a plane for each colour
    PictureHeader header{Format::Tiff};
    header.size = checkedSize(page.number(Width, 0), page.number(Height, 0));
    const uint32_t bits = page.number(Bits, 1), samples = page.number(Samples, 1);
    const uint32_t compression = page.number(Compression, 1);
    // Refuses the layouts that the strip arithmetic below doesn't cover, before any strip is
    // looked at.
    require(!page.count(TileWidth) && bits <= 16 && samples <= 4 && compression != webp &&
                (samples == 1 || page.number(Planes, 1) != apart),
            LoadFailure::Unsupported);
    header.depth = samples > 2 || page.number(Photometric, 0) == palette ? 32 : bits == 1 ? 1 : 8;
    header.compressed = compression != 1;

    uint64_t packedBytes = 0;
    // Taking each strip's text makes one that reaches past the end fail as cut. A strip without a
    // stated size adds 0.
    for (uint32_t strip = 0; strip < page.count(StripStarts); ++strip)
        packedBytes +=
            file.text(page.number(StripStarts, 0, strip), page.number(StripSizes, 0, strip)).size();
    // An A4 page at 300 dpi, 2480 x 3508 with one bit, has 1,087,480 plain bytes. It needs at
    // least that many uncompressed, 438 as a fax and 271 with most other codes.
    const uint64_t rows = uint64_t(header.size.cy),
                   plainBytes = uint64_t(header.size.cx) * bits * samples / 8 * rows;
    // What a blank page takes at least. Fax codes need a bit for a row.
    const uint64_t least = !header.compressed                           ? plainBytes
                           : compression <= lastFax                     ? rows / 8
                           : compression == lzma || compression == zstd ? plainBytes / 40'000
                                                                        : plainBytes / 4000;
    require(packedBytes > 0 && packedBytes >= least);

    const double factor = page.number(ResolutionUnit, 2) == centimetres ? centimetresPerInch : 1;
    setResolution(header, page.fraction(XResolution) * factor, page.fraction(YResolution) * factor);
    // Swapped only now, because the sums above need width and rows as they are stored.
    if (page.number(Orientation, 1) >= firstSideways) { // unpacking turns it upright
        std::swap(header.size.cx, header.size.cy);
        std::swap(header.dpi.cx, header.dpi.cy);
    }
    return header;
}

Headers readTiff(Reader file) {
    file.bigEndian = file.bytes[0] == 'M';
    Headers pages;
    std::set<uint32_t> seen; // a damaged chain may run in a circle
    uint64_t described = 0;  // pages that share their entries or strips could take hours
    for (uint32_t at = file.number(4, 4); at != 0;) {
        // Entries and strips are charged against the file's length. Pages that have their own take
        // up at least as many bytes as they are charged, so only sharing can exceed the sum.
        require(seen.insert(at).second && (described += 12 * file.number(at, 2)) <= file.bytes.size());
        const TiffDirectory directory(file, at);
        require((described += directory.count(TiffDirectory::StripStarts)) <= file.bytes.size());
        pages.push_back(readTiffPage(file, directory));
        // Notes where this page's directory stands, for singleTiffPage, and moves on to the next
        // in one step.
        pages.back().directory = std::exchange(at, directory.next);
    }
    require(!pages.empty());
    return pages;
}

// The suffix sv matters for the TIFF signatures: without it the text would end at its zero byte,
// and "MM" alone would match.
constexpr struct Kind {
    std::string_view signature;
    Headers (*read)(Reader);
} kinds[] = {{"\x89PNG\r\n\x1A\n", readPng},
             {"\xFF\xD8\xFF", readJpeg},
             {"BM", readBmp},
             {"II*\0"sv, readTiff},
             {"MM\0*"sv, readTiff}};

std::string_view asText(std::span<const std::byte> bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

// Needs no more than the first eight bytes of a file. A shorter start simply matches fewer
// signatures.
const Kind* kindOf(std::span<const std::byte> start) {
    for (const Kind& kind : kinds)
        if (asText(start).starts_with(kind.signature))
            return &kind;
    return nullptr;
}

} // namespace

bool isTooLarge(int64_t width, int64_t height) {
    constexpr int64_t longestSide = 32767;      // the limit of the scaling and the recognition library
    constexpr int64_t mostPixels = 150'000'000; // A4 at 1200 dpi
    // The sides are compared first, so the product is formed only from values up to 32767 and
    // can't overflow for sizes above 0.
    return std::max(width, height) > longestSide || width * height > mostPixels;
}

bool hasPictureSignature(std::span<const std::byte> start) { return kindOf(start); }

// Copies the stretches between the dropped chunks; `kept` is where the next stretch begins. A text
// chunk at 33 with 100 bytes of content has bytes 0 to 32 copied and moves `kept` to 145. If it
// stays 0, nothing was dropped and the result is empty, as it is for a damaged file.
std::vector<std::byte> withoutPackedTexts(std::span<const std::byte> png) try {
    const std::string_view all = asText(png);
    std::string plain;
    uint64_t kept = 0;
    forChunks({all}, [&](uint64_t at, std::string_view name, std::string_view content) {
        if (name != "zTXt" && name != "iTXt")
            return;
        plain += all.substr(kept, at - kept);
        kept = at + content.size() + 12;
    });
    if (kept > 0)
        plain += all.substr(kept);
    const auto bytes = std::as_bytes(std::span(plain));
    return {bytes.begin(), bytes.end()};
} catch (LoadFailure) {
    return {};
}

// Writes the header, the directory at 8, the strips and then the longer values. The page keeps its
// byte order, so values are copied as they stand and only counts and places are written anew. The
// bytes must not be empty, for the first one tells the order.
std::vector<std::byte> singleTiffPage(std::span<const std::byte> bytes, size_t directory) try {
    constexpr uint32_t oldJpeg = 6, longNumbers = 4, entrySize = 12, start = 8;
    // What describes the pixels. Texts about the page stay behind.
    const std::set<uint32_t> kept = {256, 257, 258, 259, 262, 266, 273, 274, 277, 278, 279, 282, 283,
                                     284, 292, 293, 296, 317, 320, 338, 339, 347, 529, 530, 531, 532};
    constexpr uint32_t typeSizes[] = {0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8};
    const Reader file{asText(bytes), bytes[0] == std::byte('M')};
    TiffDirectory page(file, directory);
    // Must come before valuesStart is computed, which depends on the number of entries that
    // remain.
    std::erase_if(page.entries, [&](const auto& entry) { return !kept.contains(entry.first); });
    if (page.number(TiffDirectory::Compression, 1) == oldJpeg) // refers to other places of the file
        return {};

    std::string entries, values;
    // Writes a number in the file's own byte order: 300 in two bytes is 2C 01 in a little-endian
    // file.
    const auto append = [&](std::string& target, uint32_t number, size_t width) {
        for (size_t i = 0; i < width; ++i)
            target += char(number >> 8 * (file.bigEndian ? width - 1 - i : i));
    };
    // With ten entries the values begin at 8 + 2 + 120 + 4 = 134.
    const uint32_t valuesStart = uint32_t(start + 2 + entrySize * page.entries.size() + 4);
    const uint32_t strips = page.count(TiffDirectory::StripStarts);
    uint64_t stripBytes = 0;
    for (uint32_t strip = 0; strip < strips; ++strip)
        stripBytes += page.number(TiffDirectory::StripSizes, 0, strip);
    require(stripBytes <= bytes.size()); // or the strips would be the same one again and again
    values.reserve(stripBytes + 2 * strips);
    std::string places;
    for (uint32_t strip = 0; strip < strips; ++strip) {
        append(places, uint32_t(valuesStart + values.size()), 4);
        values += file.text(page.number(TiffDirectory::StripStarts, 0, strip),
                            page.number(TiffDirectory::StripSizes, 0, strip));
        // Values in a TIFF begin at even places, so an odd length gets a zero byte.
        values.resize((values.size() + 1) / 2 * 2);
    }
    // The map goes through the tags in ascending order, which TIFF requires of a directory.
    for (const auto& [tag, entry] : page.entries) {
        const bool isPlace = tag == TiffDirectory::StripStarts;
        // The new places are written with four bytes each, even if the old ones had two, so the
        // type has to change with them.
        const uint32_t type = isPlace ? longNumbers : file.number(entry + 2, 2),
                       count = file.number(entry + 4, 4);
        // The type comes from the file and is about to index the table.
        require(type < std::size(typeSizes));
        const uint64_t size = uint64_t(typeSizes[type]) * count;
        const std::string_view value =
            isPlace ? places : file.text(size <= 4 ? entry + 8 : file.number(entry + 8, 4), size);
        append(entries, tag, 2);
        append(entries, type, 2);
        append(entries, count, 4);
        if (size > 4) {
            append(entries, uint32_t(valuesStart + values.size()), 4);
            values += value;
            values.resize((values.size() + 1) / 2 * 2);
        } else {
            entries += value;
            entries.resize((entries.size() + 3) / 4 * 4); // its entry has four bytes for it
        }
    }
    std::string result(file.text(0, 4));
    result.reserve(start + entries.size() + values.size() + 2 * sizeof(uint32_t));
    append(result, start, 4);
    append(result, uint32_t(page.entries.size()), 2);
    result += entries;
    // No next directory: the page is the only one.
    append(result, 0, 4);
    result += values;
    const auto plain = std::as_bytes(std::span(result));
    return {plain.begin(), plain.end()};
} catch (LoadFailure) {
    return {};
}

// The headers hold plain values and no views, so they may outlive the file's bytes.
std::vector<PictureHeader> readPictureHeaders(std::span<const std::byte> file) {
    require(!file.empty(), LoadFailure::Empty);
    const Kind* const kind = kindOf(file);
    require(kind, LoadFailure::UnknownFormat);
    return kind->read({asText(file)});
}

} // namespace store
