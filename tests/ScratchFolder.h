// A folder for the files of one test, removed with everything in it when the test ends.
#pragma once

#include "platform/core/Text.h"

#include <cstdlib>
#include <filesystem>
#include <string>

class ScratchFolder {
public:
    ScratchFolder() {
        if (!mkdtemp(folder.data()))
            std::abort();
    }
    ~ScratchFolder() { std::filesystem::remove_all(folder); }
    ScratchFolder(const ScratchFolder&) = delete;
    ScratchFolder& operator=(const ScratchFolder&) = delete;

    const std::string& path() const { return folder; }
    std::u16string file(std::u16string_view name) const {
        return (platform::fromUtf8(folder) + u'/').append(name);
    }
    int fileCount() const { return int(std::distance(std::filesystem::directory_iterator(folder), {})); }

private:
    std::string folder = std::filesystem::temp_directory_path() / "lumeric-XXXXXX";
};
