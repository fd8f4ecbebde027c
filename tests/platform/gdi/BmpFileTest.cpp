// Loading a bitmap from a file.
#include "platform/gdi/BmpFile.h"

#include "platform/core/Files.h"
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Context.h"

#include <gtest/gtest.h>

TEST(BmpFile, LoadsWholeFilesOnly) {
    // 14 bytes of file header and 40 of picture header put the pixels at 54. Two pixels of 3 bytes
    // are padded to a row of 8, which makes 62 in all.
    const uint8_t twoPixels[] = {'B', 'M', 62,  0,   0, 0, 0, 0, 0, 0, 54, 0, 0, 0, // file
                                 40,  0,   0,   0,   2, 0, 0, 0, 1, 0, 0,  0, 1, 0, 24, 0, 0, 0, 0, 0, 0,
                                 0,   0,   0,   0,   0, 0, 0, 0, 0, 0, 0,  0, 0, 0, 0,  0, 0, 0, 0, // picture
                                 0,   0,   255, 255, 0, 0, 0, 0};
    WCHAR folder[MAX_PATH], path[MAX_PATH];
    GetTempPathW(MAX_PATH, folder);
    GetTempFileNameW(folder, u"bmp", 0, path);
    // Writes the first size bytes over the same file, then loads it.
    const auto load = [&](size_t size) {
        platform::replaceFile(path, std::as_bytes(std::span(twoPixels, size)));
        return LoadImageW(nullptr, path, IMAGE_BITMAP, 0, 0, LR_LOADFROMFILE | LR_CREATEDIBSECTION);
    };
    // 59 bytes are left: the padding and the last byte of the second pixel are gone.
    EXPECT_EQ(load(sizeof twoPixels - 3), nullptr);
    const HANDLE bitmap = load(sizeof twoPixels);
    BITMAP facts{};
    GetObjectW(bitmap, sizeof facts, &facts);
    EXPECT_EQ(facts.bmWidth, 2);
    EXPECT_EQ(facts.bmBitsPixel, 24);
    DeleteObject(bitmap);
    DeleteFileW(path);
}
