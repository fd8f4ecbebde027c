// Reading and writing files that are too large to be held in memory a second time.
#pragma once

#include <cstddef>
#include <span>
#include <string>

namespace platform {

// Writes the parts one after the other into a file beside `path` and renames it: the file has either its
// former contents or all of the new ones. After a failure GetLastError gives the reason.
bool replaceFileWithParts(const std::u16string& path, std::span<const std::span<const std::byte>> parts);

} // namespace platform
