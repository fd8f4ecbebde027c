// The virtual scanner that SANE has for tests: the only one that they find, and only while it is plugged in.
#pragma once

#include "platform/core/Files.h"
#include "toolkit/support/OptionalLibrary.h"

#include <filesystem>
#include <fstream>

#include <unistd.h>

// Where the drivers' processes look for their settings.
inline std::filesystem::path virtualScannerFolder() {
    return std::filesystem::temp_directory_path() / ("scanners-" + std::to_string(getpid()));
}

class VirtualScanner {
public:
    // `settings` are lines of its test.conf.
    explicit VirtualScanner(const std::string& settings = "") {
        std::filesystem::create_directory(virtualScannerFolder());
        std::ofstream(virtualScannerFolder() / "dll.conf") << "test\n";
        std::ofstream(virtualScannerFolder() / "test.conf") << usualSettings << settings << "\n";
    }
    ~VirtualScanner() { std::filesystem::remove_all(virtualScannerFolder()); }
    VirtualScanner(const VirtualScanner&) = delete;
    VirtualScanner& operator=(const VirtualScanner&) = delete;

    // Not in a build without SANE.
    static bool isInstalled() {
        return std::filesystem::exists(platform::nativePath(toolkit::besideGround(u"lumeric-scanner")));
    }

private:
    static constexpr const char* usualSettings =
        "number_of_devices 1\nresolution_max 1200\ngeometry_max 200\n";
};
