// BMP files: read uncompressed ones, for LoadImage and the resource compiler, and make one of a CF_DIB block.
#pragma once

#include "platform/core/Templates.h"
#include "platform/core/Types.h"

#include <span>
#include <stdexcept>
#include <vector>

inline constexpr UINT LR_LOADFROMFILE = 0x10; // of LoadImage: the name is the path of a BMP file

namespace platform {

struct BmpFault : std::runtime_error {
    using runtime_error::runtime_error;
};

// 8-bit palettes become 24-bit pixels: surfaces know 1, 4, 24 and 32 bits. Throws BmpFault.
ImageTemplate readBmp(std::span<const std::byte> file);

// The file with that device-independent bitmap; empty when the block is too short for one.
std::vector<std::byte> bmpFileOf(std::span<const uint8_t> bitmap);

} // namespace platform
