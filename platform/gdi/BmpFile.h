// Uncompressed BMP files, for LoadImage and the resource compiler.
#pragma once

#include "platform/core/Templates.h"
#include "platform/core/Types.h"

#include <span>
#include <stdexcept>

inline constexpr UINT LR_LOADFROMFILE = 0x10; // of LoadImage: the name is the path of a BMP file

namespace platform {

struct BmpFault : std::runtime_error {
    using runtime_error::runtime_error;
};

// 8-bit palettes become 24-bit pixels: surfaces know 1, 4, 24 and 32 bits. Throws BmpFault.
ImageTemplate readBmp(std::span<const std::byte> file);

} // namespace platform
