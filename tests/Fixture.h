// Files that lie beside the tests. The build links their folder to where the test programs are.
#pragma once

#include <filesystem>
#include <string>

// Where the build puts its programs.
inline std::filesystem::path programFolder() {
    const std::filesystem::path folder = std::filesystem::canonical("/proc/self/exe").parent_path();
    return folder.filename() == "inside" ? folder.parent_path() : folder;
}

// `name` counts from tests/: "toolkit/engine/letter.rtf".
inline std::string fixturePath(const std::string& name) { return programFolder() / "fixtures" / name; }
