/*
 * Reads and writes files that hold many named streams. A header of three numbers gives the
 * signature, the size of the directory and its checksum; the directory follows with a name, size
 * and checksum for each stream, and then come the streams in the same order. The reader checks the
 * directory when it opens the file, but a stream only when it is read. The writer collects sources
 * of streams and touches no file until `save`. At the end, functions for paths treat a stream
 * inside such a file and a plain file alike.
 */
#include "toolkit/support/CompoundFile.h"

#include "platform/core/Bytes.h"
#include "toolkit/support/InParallel.h"

#include <filesystem>
#include <future>
#include <limits>

namespace toolkit {
namespace {

constexpr uint64_t signature =
    0x0A1A'0146'4D43'4C89; // "\x89LCMF", version 1, two bytes that text tools alter
constexpr uint64_t headerSize = 3 * sizeof(uint64_t);

std::optional<uint64_t> sizeOfFile(const std::u16string& file) {
    std::error_code failure;
    const uint64_t size = std::filesystem::file_size(platform::nativePath(file), failure);
    return failure ? std::nullopt : std::optional(size);
}

} // namespace

// Looks at the first eight bytes only, so a file with a damaged directory still counts as one.
bool isCompoundFile(const std::u16string& file) {
    Bytes start(sizeof signature);
    const platform::FileReader input(file);
    return input && input.read(0, start) && platform::ByteReader(start).number<uint64_t>() == signature;
}

CompoundReader::CompoundReader(const std::u16string& file)
    : input(std::make_shared<const platform::FileReader>(file)), facts(input->stamp()) {
    if (!*input)
        return;
    sound = readDirectory();
    if (!sound) {
        // Rows read before the fault are dropped too, so that lookups find nothing in an unsound
        // file.
        entries.clear();
        SetLastError(ERROR_INVALID_DATA);
    }
}

// A file that was cut short keeps its first streams.
bool CompoundReader::readDirectory() {
    const auto header = readAt(0, headerSize);
    if (!header)
        return false;
    platform::ByteReader fields(*header);
    if (fields.number<uint64_t>() != signature)
        return false;
    const auto directory = readAt(headerSize, fields.number<uint64_t>());
    if (!directory)
        return false;
    facts.checksum = platform::checksum(*directory); // which holds those of all streams
    if (facts.checksum != fields.number<uint64_t>())
        return false;

    // Offsets are not stored but summed up: with a directory of 100 bytes the first stream lies at
    // 124, and if it has 50 bytes, the second lies at 174. Whether a stream lies within the file
    // is left to `readAt`, which is how a shortened file stays usable.
    uint64_t offset = headerSize + directory->size();
    for (platform::ByteReader rows(*directory); rows.left() > 0;) {
        std::u16string name = rows.text();
        // The braces make the two numbers be read from left to right, size before checksum, as
        // `save` writes them.
        const Entry entry{offset, rows.number<uint64_t>(), rows.number<uint64_t>()};
        // The size is compared with what is left below the largest signed 64-bit number, so that
        // the sum of offsets cannot overflow. A name that occurs twice makes the whole directory
        // invalid.
        if (!rows.good || entry.size > uint64_t(std::numeric_limits<int64_t>::max()) - offset ||
            !entries.emplace(std::move(name), entry).second)
            return false;
        offset += entry.size;
    }
    return true;
}

std::optional<Bytes> CompoundReader::readAt(uint64_t offset, uint64_t size) const {
    const uint64_t fileSize = input->stamp().size;
    // Subtracting after the first test avoids `offset + size`, which could wrap around for a huge
    // size and seem to fit. The test also comes before memory is taken for a size read from the
    // file.
    if (offset > fileSize || size > fileSize - offset)
        return std::nullopt;
    Bytes bytes(size);
    return input->read(offset, bytes) ? std::optional(std::move(bytes)) : std::nullopt;
}

std::vector<std::u16string> CompoundReader::names(std::u16string_view prefix) const {
    std::vector<std::u16string> found;
    // The entries are sorted, so names with the same prefix stand together and the loop may end at
    // the first other one. An empty prefix gives all names.
    for (auto at = entries.lower_bound(prefix); at != entries.end() && at->first.starts_with(prefix); ++at)
        found.push_back(at->first);
    return found;
}

std::optional<uint64_t> CompoundReader::sizeOf(const std::u16string& name) const {
    const auto found = entries.find(name);
    return found == entries.end() ? std::nullopt : std::optional(found->second.size);
}

// Gives nothing for an unknown name, a stream that reaches beyond the end of the file, or contents
// that do not match their checksum.
std::optional<Bytes> CompoundReader::read(const std::u16string& name) const {
    const auto found = entries.find(name);
    if (found == entries.end())
        return std::nullopt;
    auto bytes = readAt(found->second.offset, found->second.size);
    if (bytes && platform::checksum(*bytes) != found->second.checksum)
        return std::nullopt;
    return bytes;
}

void CompoundWriter::put(const std::u16string& name, Bytes contents) {
    put(name, std::make_shared<const Bytes>(std::move(contents)));
}

void CompoundWriter::put(const std::u16string& name, std::shared_ptr<const Bytes> contents) {
    streams[name] = {[contents = std::move(contents)] { return contents; }, nullptr};
}

void CompoundWriter::put(const std::u16string& name, std::function<Bytes()> make) {
    // `make` runs during `save`, when its stream's turn comes, and its result is released once
    // written; large contents need not all be in memory together. Each further `save` runs it
    // again.
    streams[name] = {[make = std::move(make)] { return std::make_shared<const Bytes>(make()); }, nullptr};
}

void CompoundWriter::put(const std::u16string& name, std::shared_ptr<const CompoundReader> source,
                         const std::u16string& stream) {
    // Throws std::out_of_range when the source has no such stream. The place must be fetched
    // before `source` is moved away; the stored pointer then keeps the reader alive until `save`
    // copies from it.
    const CompoundReader::Entry place = source->entries.at(stream);
    streams[name] = {nullptr, std::move(source), place};
}

// Loads and checks each stream. After a failure, the streams copied before it stay in the writer.
bool CompoundWriter::copy(const CompoundReader& source, std::u16string_view prefix) {
    for (const auto& name : source.names(prefix)) {
        auto contents = source.read(name);
        if (!contents)
            return false;
        put(name, std::move(*contents));
    }
    return true;
}

void CompoundWriter::remove(std::u16string_view prefix) {
    std::erase_if(streams, [&](const auto& stream) { return stream.first.starts_with(prefix); });
}

// The directory stands before the streams, and its size depends on their names alone. So room is left for it.
platform::FileStamp CompoundWriter::save(const std::u16string& file,
                                         std::optional<platform::FileStamp> expected) const {
    if (expected) // it may only have been touched, or copied back
        if (const CompoundReader present(file); present.stamp().hasSameContents(*expected))
            expected = present.stamp();
    platform::FileReplacement output(file, expected);
    if (!output)
        return {};
    platform::ByteWriter names;
    for (const auto& [name, stream] : streams)
        names.text(name);
    // Each row adds two numbers of 8 bytes to its name. Three streams whose names take 60 bytes
    // need 24 + 60 + 48 = 132 bytes. The streams start right behind, where the reader expects
    // them.
    const Bytes room(headerSize + names.bytes.size() + streams.size() * 2 * sizeof(uint64_t));
    if (!output.write(room))
        return {};

    platform::ByteWriter directory;
    const auto list = [&](const std::u16string& name, uint64_t size, uint64_t sum) {
        directory.text(name);
        directory.number(size);
        directory.number(sum);
    };
    for (const auto& [name, stream] : streams) {
        if (const auto& place = stream.place; stream.source) {
            // Goes from file to file without building the contents here. The old checksum goes
            // along, so damage in the source still shows when the copy is read.
            if (!output.copy(*stream.source->input, place.offset, place.size))
                return {};
            list(name, place.size, place.checksum);
            continue;
        }
        const auto contents = stream.contents();
        // For a picture this takes as long as writing it.
        constexpr size_t large = 1 << 16;
        const auto sumUp = [&] { return platform::checksum(*contents); };
        // Below 65536 bytes no thread is used: the deferred sum is computed by `sum.get()`, after
        // the writing. Larger contents are summed up while they are written.
        std::future<uint64_t> sum =
            contents->size() < large ? std::async(std::launch::deferred, sumUp) : inParallel(sumUp);
        if (!output.write(*contents))
            return {};
        list(name, contents->size(), sum.get());
    }
    // Header and directory can be filled in only now, when the sizes and checksums of all streams
    // are known. They go into the room left at the start.
    platform::ByteWriter start;
    start.number(signature);
    start.number(uint64_t(directory.bytes.size()));
    const uint64_t checksum = platform::checksum(directory.bytes);
    start.number(checksum);
    start.raw(directory.bytes);
    platform::FileStamp stamp = output.writeAt(0, start.bytes) ? output.finish() : platform::FileStamp();
    // The same number that a reader of this file puts into its own stamp.
    stamp.checksum = checksum;
    return stamp;
}

// Splits at the first separator; later ones belong to the stream's name. Without a separator, or
// with nothing after it, `stream` is empty and the path means the file itself.
StreamPath::StreamPath(std::u16string_view path) : file(path.substr(0, path.find(streamSeparator))) {
    if (file.size() < path.size())
        stream = path.substr(file.size() + 1);
}

std::optional<uint64_t> streamSize(const std::u16string& path) {
    const StreamPath where(path);
    return where.stream.empty() ? sizeOfFile(where.file) : CompoundReader(where.file).sizeOf(where.stream);
}

std::optional<Bytes> readStream(const std::u16string& path) {
    const StreamPath where(path);
    if (!where.stream.empty())
        return CompoundReader(where.file).read(where.stream);
    return sizeOfFile(where.file) ? platform::readFile(where.file) : std::nullopt;
}

bool writeStream(const std::u16string& path, std::span<const std::byte> contents) {
    const StreamPath where(path);
    if (where.stream.empty())
        return platform::replaceFile(where.file, contents);
    CompoundWriter writer;
    // A missing or empty file starts a new container. Any other must be a sound one whose streams
    // can all be read; otherwise nothing is written and the file stays as it was.
    if (sizeOfFile(where.file).value_or(0) > 0) {
        CompoundReader former(where.file);
        if (!former || !writer.copy(former))
            return false;
    }
    // Comes after the copying, so that the new contents replace a former stream of that name.
    writer.put(where.stream, Bytes(contents.begin(), contents.end()));
    return bool(writer.save(where.file));
}

} // namespace toolkit
