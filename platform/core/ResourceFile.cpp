// Reading, checking and building compiled resource files.
#include "platform/core/ResourceFile.h"

#include "platform/core/Bytes.h"
#include "platform/core/Templates.h"

#include <algorithm>
#include <fstream>
#include <tuple>

namespace platform {
namespace {

// Turns resources into one block of bytes and back: a header, a table of rows sorted by type and
// id, the data, and a checksum over all before it. Loading reads the whole file into memory and
// parses it once, checking each row and its content, so a lookup is just a binary search in the
// table. The rows point into the bytes the object owns and are good only as long as it lives.
// Building and parsing must agree on order, sizes and alignment.
constexpr uint32_t mark = 0x5352'4D4C; // "LMRS"
constexpr uint32_t version = 1;
constexpr size_t headerSize = 12;
constexpr size_t rowSize = 16;
constexpr size_t checksumSize = 8;
constexpr size_t largest = size_t(1) << 30;

// Rounds up to a multiple of four: 5 becomes 8, 8 stays 8.
constexpr size_t aligned(size_t size) { return (size + 3) & ~size_t(3); }

// Tries to read the content as its type demands, so a broken template is found at loading. Types
// without a case here pass unchecked.
bool soundContent(const ResourceFile::Entry& entry) {
    switch (entry.type) {
    case ResourceType::Dialog:
        return readTemplate<DialogTemplate>(entry.data).has_value();
    case ResourceType::Menu:
        return readTemplate<MenuTemplate>(entry.data).has_value();
    case ResourceType::Accelerator:
        return readTemplate<AcceleratorTemplate>(entry.data).has_value();
    case ResourceType::ToolBar:
        return readTemplate<ToolBarTemplate>(entry.data).has_value();
    case ResourceType::Bitmap:
    case ResourceType::Cursor:
    case ResourceType::Icon:
        return readTemplate<ImageTemplate>(entry.data).has_value();
    case ResourceType::String:
        return entry.data.size() % sizeof(char16_t) == 0;
    default:
        return true;
    }
}

// The one sort key for build, parse and find; the binary search fails if they differ.
auto order(const ResourceFile::Entry& entry) { return std::tuple(uint32_t(entry.type), entry.id); }

} // namespace

bool ResourceFile::recognise(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::byte start[4] = {};
    return file.read(reinterpret_cast<char*>(start), sizeof start) &&
           ByteReader(start).number<uint32_t>() == mark;
}

std::shared_ptr<const ResourceFile> ResourceFile::load(const std::string& path, std::string* fault) {
    // Opened at its end, so that tellg gives the size.
    std::ifstream file(path, std::ios::binary | std::ios::ate);
    const auto size = file ? std::streamoff(file.tellg()) : std::streamoff(-1);
    if (size < 0 || size_t(size) > largest) {
        if (fault)
            *fault = path + (size < 0 ? ": cannot be opened" : ": too large for a resource file");
        return nullptr;
    }
    std::vector<std::byte> bytes(static_cast<size_t>(size));
    file.seekg(0);
    if (size > 0 && !file.read(reinterpret_cast<char*>(bytes.data()), size)) {
        if (fault)
            *fault = path + ": cannot be read";
        return nullptr;
    }
    auto result = read(std::move(bytes), fault);
    if (!result && fault)
        *fault = path + ": " + *fault;
    return result;
}

// The bytes move into the object before parsing, because the rows will point into them. A failed
// parse discards the object.
std::shared_ptr<const ResourceFile> ResourceFile::read(std::vector<std::byte> bytes, std::string* fault) {
    std::shared_ptr<ResourceFile> file(new ResourceFile);
    file->bytes = std::move(bytes);
    const std::string found = file->parse();
    if (found.empty())
        return file;
    if (fault)
        *fault = found;
    return nullptr;
}

// Returns the error, or nothing.
std::string ResourceFile::parse() {
    const std::span<const std::byte> all(bytes);
    if (all.size() < headerSize + checksumSize)
        return "not a resource file";
    const auto content = all.first(all.size() - checksumSize);
    ByteReader reader(content);
    if (reader.number<uint32_t>() != mark)
        return "not a resource file";
    if (reader.number<uint32_t>() != version)
        return "made by another version of the resource compiler";
    if (ByteReader(all.last(checksumSize)).number<uint64_t>() != checksum(content))
        return "damaged: wrong checksum";

    // The checksum only detects accidents. A forged file still can't make us read beyond its own bytes.
    const size_t count = reader.number<uint32_t>();
    // Dividing avoids an overflow, and testing before the reserve keeps a wrong count from
    // demanding huge memory. With 48 bytes left, 3 rows are the most.
    if (count > reader.left() / rowSize)
        return "damaged: more rows than the file can hold";
    const size_t dataStart = headerSize + count * rowSize;
    rows.reserve(count);
    for (size_t i = 0; i < count; ++i) {
        const auto type = reader.number<uint32_t>();
        const auto id = reader.number<uint32_t>();
        const size_t offset = reader.number<uint32_t>();
        const size_t size = reader.number<uint32_t>();
        // Offsets count from the start of the file. The offset is compared first, so the
        // subtraction can't wrap: with 100 bytes of content and offset 96, size 4 passes and 5
        // doesn't.
        if (type > UINT16_MAX || offset < dataStart || offset % 4 || offset > content.size() ||
            size > content.size() - offset)
            return "damaged: a row points outside the data";
        const Entry entry{ResourceType(type), id, content.subspan(offset, size)};
        // Equal keys are refused too, so each type and id occurs once.
        if (!rows.empty() && order(rows.back()) >= order(entry))
            return "damaged: rows out of order";
        if (!soundContent(entry))
            return "damaged: resource " + std::to_string(id) + " of type " + std::to_string(type);
        rows.push_back(entry);
    }
    return {};
}

// An empty span means not found, but a resource without data looks the same.
std::span<const std::byte> ResourceFile::find(ResourceType type, uint32_t id) const {
    const auto wanted = std::tuple(uint32_t(type), id);
    const auto found =
        std::lower_bound(rows.begin(), rows.end(), wanted,
                         [](const Entry& entry, const auto& key) { return order(entry) < key; });
    if (found == rows.end() || order(*found) != wanted)
        return {};
    return found->data;
}

// Type and id must be unique among the entries, or parse refuses the result. Offsets are computed
// before any data is written: two entries of 5 and 8 bytes start at 12 + 2 * 16 = 44 and 44 + 8 =
// 52.
std::vector<std::byte> ResourceFile::build(std::vector<Entry> entries) {
    std::sort(entries.begin(), entries.end(),
              [](const Entry& one, const Entry& other) { return order(one) < order(other); });

    ByteWriter file;
    file.number(mark);
    file.number(version);
    file.number(uint32_t(entries.size()));
    size_t offset = headerSize + entries.size() * rowSize;
    for (const Entry& entry : entries) {
        file.number(uint32_t(entry.type));
        file.number(entry.id);
        file.number(uint32_t(offset));
        file.number(uint32_t(entry.data.size()));
        offset += aligned(entry.data.size());
    }
    for (const Entry& entry : entries) {
        file.raw(entry.data);
        // Pads with zeros to where the next row's offset points; header and rows are multiples of
        // four already.
        file.bytes.resize(aligned(file.bytes.size()));
    }
    file.number(checksum(file.bytes));
    return std::move(file.bytes);
}

} // namespace platform
