// The virtual scanner that SANE has for tests: the only one that they find, and only while it is plugged in.
#pragma once

#include "toolkit/host/ChosenScanner.h"
#include "toolkit/support/OptionalLibrary.h"

#include <filesystem>
#include <fstream>

#include <dlfcn.h>
#include <unistd.h>

// SANE asks for the place of its settings once in a process.
inline std::filesystem::path virtualScannerFolder() {
    return std::filesystem::temp_directory_path() / ("scanners-" + std::to_string(getpid()));
}

class VirtualScanner {
public:
    // `settings` are lines of its test.conf, and hold once SANE has started anew.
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
        return toolkit::entryOf(u"liblumeric-scanner.so", "GetScannerLibrary") != nullptr;
    }

    // What its driver holds would look like a leak once that is unloaded.
    static void keepLoaded(ChosenScanner& scanner) {
        scanner.thread().run([](ScannerLibrary& library) {
            library.find();
            dlopen("libsane-test.so.1", RTLD_LAZY | RTLD_NOLOAD | RTLD_NODELETE);
        });
    }

private:
    // A driver that stays loaded keeps those of the test before.
    static constexpr const char* usualSettings =
        "number_of_devices 1\nresolution_max 1200\ngeometry_max 200\n"
        "read-limit false\n";
};
