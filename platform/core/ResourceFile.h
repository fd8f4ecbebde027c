// A compiled resource file: what the resource compiler writes and a module takes its texts, menus, dialogs
// and pictures from. It is checked in full before anybody sees it; a damaged file is refused.
//
// Layout, little-endian: mark, version, number of rows, rows sorted by type and id, data, checksum of all
// before it.
#pragma once

#include "platform/core/Modules.h"

#include <cstddef>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace platform {

class ResourceFile {
public:
    struct Entry {
        ResourceType type;
        uint32_t id;
        std::span<const std::byte> data;
    };

    // Null with a reason when the file can't be read or is damaged.
    static std::shared_ptr<const ResourceFile> load(const std::string& path, std::string* fault = nullptr);
    static std::shared_ptr<const ResourceFile> read(std::vector<std::byte> bytes,
                                                    std::string* fault = nullptr);
    // Whether the file at least begins like one; others may be programs or shared objects.
    static bool recognise(const std::string& path);

    // A row without data gives an empty span whose `data()` is not null. The bytes start at a multiple of 4.
    std::span<const std::byte> find(ResourceType type, uint32_t id) const;
    const std::vector<Entry>& entries() const { return rows; } // sorted by type and id

    // For the compiler: the bytes of a file with these entries, in any order. No type and id may come twice.
    static std::vector<std::byte> build(std::vector<Entry> entries);

    ResourceFile(const ResourceFile&) = delete;
    ResourceFile& operator=(const ResourceFile&) = delete;

private:
    ResourceFile() = default;
    std::string parse();

    std::vector<std::byte> bytes;
    std::vector<Entry> rows;
};

} // namespace platform
