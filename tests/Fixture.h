// Files that lie beside the tests. The build links their folder to where the test programs are.
#pragma once

#include <filesystem>
#include <string>

// `name` counts from tests/: "toolkit/engine/letter.rtf".
inline std::string fixturePath(const std::string& name) {
    std::filesystem::path folder = std::filesystem::canonical("/proc/self/exe").parent_path();
    if (folder.filename() == "inside")
        folder = folder.parent_path();
    return folder / "fixtures" / name;
}
