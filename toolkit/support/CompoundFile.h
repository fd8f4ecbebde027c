// A file that holds many named streams. A stream's name is its path through the storages, joined by '|':
// "Document|Page1|Image". A storage exists as long as it holds a stream.
//
// On disk: signature, size and checksum of the directory; the directory (name, size and checksum of each
// stream); the streams in that order. Reading one stream reads the directory and that stream only, and a
// damaged stream doesn't concern the others.
#pragma once

#include "platform/core/FileParts.h"

#include <cstddef>
#include <cstdint>
#include <functional>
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

// For any thread.
bool isCompoundFile(const std::u16string& file); // as its first bytes say

class CompoundReader {
public:
    // Keeps the file open, so that replacing it meanwhile does no harm.
    explicit CompoundReader(const std::u16string& file);
    // False when the file is missing, may not be read, is of another kind or has a damaged directory.
    // GetLastError gives the reason: ERROR_INVALID_DATA for the last two.
    explicit operator bool() const { return sound; }

    const platform::FileStamp& stamp() const { return facts; } // with a checksum
    // Full names of the streams that begin with `prefix`, sorted.
    std::vector<std::u16string> names(std::u16string_view prefix = {}) const;
    std::optional<uint64_t> sizeOf(const std::u16string& name) const;
    std::optional<Bytes> read(const std::u16string& name) const; // nothing when it is missing or damaged

private:
    friend class CompoundWriter;
    struct Entry {
        uint64_t offset, size, checksum;
    };
    bool readDirectory();
    std::optional<Bytes> readAt(uint64_t offset, uint64_t size) const;

    std::shared_ptr<const platform::FileReader> input;
    platform::FileStamp facts;
    std::map<std::u16string, Entry, std::less<>> entries;
    bool sound = false;
};

class CompoundWriter {
public:
    // Each replaces a stream of that name. Shared bytes are not copied.
    void put(const std::u16string& name, Bytes contents);
    void put(const std::u16string& name, std::shared_ptr<const Bytes> contents);
    // Made when the file is written, so that they are not all in memory at once.
    void put(const std::u16string& name, std::function<Bytes()> make);
    // A stream of another file. It doesn't pass through the memory either, and isn't checked.
    void put(const std::u16string& name, std::shared_ptr<const CompoundReader> source,
             const std::u16string& stream);
    // Takes over the streams that begin with `prefix`; false when one of them is damaged.
    bool copy(const CompoundReader& source, std::u16string_view prefix = {});
    void remove(std::u16string_view prefix); // the streams that begin so
    // Replaces the file as platform::FileReplacement does. The stamp has a checksum; it is false after a
    // failure.
    platform::FileStamp save(const std::u16string& file,
                             std::optional<platform::FileStamp> expected = {}) const;

private:
    struct Stream {
        std::function<std::shared_ptr<const Bytes>()> contents;
        std::shared_ptr<const CompoundReader> source; // if it is copied
        CompoundReader::Entry place{};
    };
    std::map<std::u16string, Stream> streams;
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
