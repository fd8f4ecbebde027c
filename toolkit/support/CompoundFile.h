// A file that holds many named streams. A stream's name is its path through the storages, joined by '|':
// "Document|Page1|Image". A storage exists as long as it holds a stream.
//
// On disk: signature, size and checksum of the directory; the directory (name, size and checksum of each
// stream); the streams in that order. Reading one stream reads the directory and that stream only.
#pragma once

#include <cstddef>
#include <cstdint>
#include <fstream>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace toolkit {

using Bytes = std::vector<std::byte>;

inline constexpr char16_t streamSeparator = u'|';

class CompoundReader {
public:
    // Keeps the file open, so that replacing it meanwhile does no harm.
    explicit CompoundReader(const std::u16string& file);
    // False when the file is missing, of another kind, cut short or has a damaged directory.
    explicit operator bool() const { return sound; }

    // Full names of the streams that begin with `prefix`, sorted.
    std::vector<std::u16string> names(std::u16string_view prefix = {}) const;
    std::optional<uint64_t> sizeOf(const std::u16string& name) const;
    std::optional<Bytes> read(const std::u16string& name); // nothing when it is missing or damaged

private:
    struct Entry {
        uint64_t offset, size, checksum;
    };
    bool readDirectory();
    std::optional<Bytes> readAt(uint64_t offset, uint64_t size);

    std::ifstream input;
    uint64_t fileSize = 0;
    std::map<std::u16string, Entry, std::less<>> entries;
    bool sound = false;
};

class CompoundWriter {
public:
    // Each replaces a stream of that name. Shared bytes are not copied.
    void put(const std::u16string& name, Bytes contents);
    void put(const std::u16string& name, std::shared_ptr<const Bytes> contents);
    // Takes over the streams that begin with `prefix`; false when one of them is damaged.
    bool copy(CompoundReader& source, std::u16string_view prefix = {});
    // Writes beside the old file and renames. After a failure the old file is whole and GetLastError gives
    // the reason.
    bool save(const std::u16string& file) const;

private:
    std::map<std::u16string, std::shared_ptr<const Bytes>> streams;
};

// "file|storage|stream" taken apart. A plain file has an empty stream name.
struct StreamPath {
    explicit StreamPath(std::u16string_view path);
    std::u16string file, stream;
};

// These take the path of a plain file or of a stream. Writing a stream keeps the file's other streams; it
// fails for a file that has contents and is no compound file.
std::optional<uint64_t> streamSize(const std::u16string& path);
std::optional<Bytes> readStream(const std::u16string& path);
bool writeStream(const std::u16string& path, std::span<const std::byte> contents);

} // namespace toolkit
