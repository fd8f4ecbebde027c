// A folder for the files of one test, removed with everything in it when the test ends.
#pragma once

#include "platform/core/Text.h"

#include <filesystem>
#include <random>
#include <string>

class ScratchFolder {
public:
    // The name varies in its digits only. They are all equally wide, so a message box that shows the path has
    // the same size in every run.
    ScratchFolder() {
        constexpr unsigned eightDigits = 10'000'000;
        do
            folder = std::filesystem::temp_directory_path() /
                     ("lumeric-" + std::to_string(eightDigits + std::random_device()() % (9 * eightDigits)));
        while (!std::filesystem::create_directory(folder));
        std::filesystem::permissions(folder, std::filesystem::perms::owner_all);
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
    std::string folder;
};
