// What another program does with the picture that the editor has handed to it.
#pragma once

#include "platform/core/Files.h"
#include "toolkit/kernel/ImageFiles.h"

#include <algorithm>
#include <chrono>
#include <filesystem>

#include <gtest/gtest.h>

enum class Retouching { Black, White, Inverted };

// Saves `width` pixels of it; the editor takes back only what has kept its size.
inline void retouch(const std::u16string& file, Retouching how, int width = INT_MAX) {
    HPAGE picture = nullptr;
    ASSERT_EQ(krnOpenPageFile(0, platform::nativePath(file).c_str(), picture), 0);
    IMGINFO info{};
    BYTE* pixels = nullptr;
    ASSERT_EQ(krnGetImgArea(0, picture, II_PAGE, {0, 0, INT_MAX, INT_MAX}, nullptr, &info, pixels), 0);
    const std::span all(pixels, size_t(info.rowBytes) * size_t(info.height));
    const BYTE black = info.bitsPerPixel == 1 ? 0xFF : 0;
    for (BYTE& each : all)
        each = how == Retouching::Black ? black : how == Retouching::White ? BYTE(~black) : BYTE(~each);
    krnPutImgArea(0, &info, pixels, picture, 0, 0, 0);
    krnFree(pixels);
    EXPECT_EQ(krnSaveImgAreaF(0, file.c_str(), FF_BMP, picture, II_PAGE,
                              {0, 0, std::min(width, int(info.width)), info.height}, 0),
              0);
    krnFreePage(picture);
    static int versions = 0; // the clock of files is slower than a test
    const std::filesystem::path path = platform::nativePath(file);
    std::filesystem::last_write_time(path, std::filesystem::last_write_time(path) +
                                               std::chrono::seconds(++versions));
}
