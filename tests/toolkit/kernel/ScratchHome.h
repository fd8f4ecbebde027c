// An empty folder that is the kernel's home folder for the length of a test.
#pragma once

#include "platform/core/Files.h"
#include "platform/core/Machine.h"
#include "tests/ScratchFolder.h"

#include <filesystem>

class ScratchHome : public ScratchFolder {
public:
    ScratchHome() {
        std::filesystem::create_directory(path() + "/dictionaries");
        platform::changeMachine([&](platform::Machine& machine) { machine.moduleFolder = file(u""); });
    }
    ~ScratchHome() {
        // Runs before the base class is destroyed, so the machine no longer names the scratch
        // folder by then. Homes that overlap must end in the reverse order, since each puts back
        // what it found.
        platform::changeMachine([&](platform::Machine& machine) { machine.moduleFolder = former; });
    }

    // Returns the file's path.
    std::u16string write(const std::u16string& name, std::string_view contents) const {
        platform::replaceFile(file(name), std::as_bytes(std::span(contents)));
        return file(name);
    }
    std::string read(const std::u16string& name) const {
        const auto bytes = platform::readFile(file(name)).value();
        return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
    }

private:
    // Set before the constructor's body runs, and so still the folder from before the change.
    const std::u16string former = platform::machine().moduleFolder;
};
