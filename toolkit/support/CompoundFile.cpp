#include "toolkit/support/CompoundFile.h"

#include "platform/core/Bytes.h"
#include "platform/core/FileParts.h"
#include "platform/core/Files.h"

#include <filesystem>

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

CompoundReader::CompoundReader(const std::u16string& file) {
    if (!sizeOfFile(file)) // not a regular file: opening a pipe would block
        return;
    input.open(platform::nativePath(file), std::ios::binary | std::ios::ate);
    if (!input)
        return;
    fileSize = uint64_t(input.tellg());
    sound = readDirectory();
    if (!sound)
        entries.clear();
}

bool CompoundReader::readDirectory() {
    const auto header = readAt(0, headerSize);
    if (!header)
        return false;
    platform::ByteReader fields(*header);
    if (fields.number<uint64_t>() != signature)
        return false;
    const auto directory = readAt(headerSize, fields.number<uint64_t>());
    if (!directory || platform::checksum(*directory) != fields.number<uint64_t>())
        return false;

    uint64_t offset = headerSize + directory->size();
    for (platform::ByteReader rows(*directory); rows.left() > 0;) {
        std::u16string name = rows.text();
        const Entry entry{offset, rows.number<uint64_t>(), rows.number<uint64_t>()};
        if (!rows.good || entry.size > fileSize - offset || !entries.emplace(std::move(name), entry).second)
            return false;
        offset += entry.size;
    }
    return offset == fileSize;
}

std::optional<Bytes> CompoundReader::readAt(uint64_t offset, uint64_t size) {
    if (offset > fileSize || size > fileSize - offset)
        return std::nullopt;
    Bytes bytes(size);
    input.clear();
    input.seekg(std::streamoff(offset));
    if (!input.read(reinterpret_cast<char*>(bytes.data()), std::streamsize(size)))
        return std::nullopt;
    return bytes;
}

std::vector<std::u16string> CompoundReader::names(std::u16string_view prefix) const {
    std::vector<std::u16string> found;
    for (auto at = entries.lower_bound(prefix); at != entries.end() && at->first.starts_with(prefix); ++at)
        found.push_back(at->first);
    return found;
}

std::optional<uint64_t> CompoundReader::sizeOf(const std::u16string& name) const {
    const auto found = entries.find(name);
    return found == entries.end() ? std::nullopt : std::optional(found->second.size);
}

std::optional<Bytes> CompoundReader::read(const std::u16string& name) {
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
    streams[name] = std::move(contents);
}

bool CompoundWriter::copy(CompoundReader& source, std::u16string_view prefix) {
    for (const auto& name : source.names(prefix)) {
        auto contents = source.read(name);
        if (!contents)
            return false;
        put(name, std::move(*contents));
    }
    return true;
}

bool CompoundWriter::save(const std::u16string& file) const {
    platform::ByteWriter directory;
    for (const auto& [name, contents] : streams) {
        directory.text(name);
        directory.number(uint64_t(contents->size()));
        directory.number(platform::checksum(*contents));
    }
    platform::ByteWriter header;
    header.number(signature);
    header.number(uint64_t(directory.bytes.size()));
    header.number(platform::checksum(directory.bytes));

    std::vector<std::span<const std::byte>> parts{header.bytes, directory.bytes};
    for (const auto& [name, contents] : streams)
        parts.push_back(*contents);
    return platform::replaceFileWithParts(file, parts);
}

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
    if (sizeOfFile(where.file).value_or(0) > 0) {
        CompoundReader former(where.file);
        if (!former || !writer.copy(former))
            return false;
    }
    writer.put(where.stream, Bytes(contents.begin(), contents.end()));
    return writer.save(where.file);
}

} // namespace toolkit
