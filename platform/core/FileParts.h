// Files that are too large to be held in memory a second time: reading them in parts, and replacing them
// safely. After a failure GetLastError gives the reason.
#pragma once

#include "platform/core/Files.h"

namespace platform {

void keepSystemError(); // converts errno to a value of GetLastError

class FileReader {
public:
    // Regular files only: opening a pipe would block. The open file stays whole when another takes its place.
    explicit FileReader(const std::u16string& path);
    ~FileReader();
    FileReader(const FileReader&) = delete;
    FileReader& operator=(const FileReader&) = delete;
    explicit operator bool() const { return descriptor >= 0; }

    const FileStamp& stamp() const { return facts; }
    bool read(uint64_t offset, std::span<std::byte> target) const; // from any thread

private:
    friend class FileReplacement;
    int descriptor;
    FileStamp facts;
};

// The file has either its former contents or all of the new ones, whatever happens meanwhile. It keeps its
// group and access rights. What is written has no name before it is complete, so a process that is killed
// leaves nothing behind; where the file system can't do that, the next replacement removes it.
class FileReplacement {
public:
    // With `expected`, fails with ERROR_FILE_INVALID when another file stands there by now.
    explicit FileReplacement(const std::u16string& path, std::optional<FileStamp> expected = {});
    ~FileReplacement();
    FileReplacement(const FileReplacement&) = delete;
    FileReplacement& operator=(const FileReplacement&) = delete;
    explicit operator bool() const { return descriptor >= 0; }

    bool write(std::span<const std::byte> bytes); // behind what has been written
    bool writeAt(uint64_t offset, std::span<const std::byte> bytes);
    bool copy(const FileReader& source, uint64_t offset, uint64_t size);
    // Puts it in place. The stamp is false after a failure.
    FileStamp finish();

private:
    bool mayReplace();
    void createNamed();
    bool keepRights();
    bool giveName();

    const std::optional<FileStamp> expected;
    std::string target, fresh; // `fresh`: its name until it is in place; empty while it has none
    struct Former {
        bool exists = false;
        uint32_t mode = 0, owner = 0, group = 0; // the system's own types stay out of headers
    } former;
    int descriptor = -1;
};

} // namespace platform
