/*
 * Builds the bytes of a tiny cursor in memory, loads them through a temporary file and looks at
 * the icon that comes out. The same picture is tried bare and wrapped as the single frame of an
 * animation, and both must give the same pixels and hot spot. Damaged variants of these bytes must
 * give no cursor at all.
 */
#include "platform/user/CursorFile.h"

#include "platform/core/Bytes.h"
#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Surface.h"

#include <gtest/gtest.h>

namespace {

using platform::ByteWriter;

// 2 x 2 pixels: red and blue above green and a transparent one, with its hot spot at (1, 0).
std::vector<std::byte> CursorOf24Bits() {
    // The seven words and the first two numbers make up 22 bytes, which is the offset given for
    // the picture. Its header says height 4 for 2 rows, since the mask counts too. Rows run from
    // the bottom up in blue, green, red order and are padded to 4 bytes; 0x40 in the mask makes
    // the second pixel of the lower row transparent.
    ByteWriter file;
    for (const int word : {0, 2, 1, 0x0202, 0, 1, 0})
        file.number(uint16_t(word));
    for (const int number : {40 + 16 + 8, 22, 40, 2, 4, 1 | 24 << 16, 0, 0, 0, 0, 0, 0})
        file.number(uint32_t(number));
    const uint8_t rows[] = {0,         255, 0, 0, 0,      0, 0, 0, /**/ 0, 0, 255, 255, 0, 0, 0, 0,
                            /**/ 0x40, 0,   0, 0, /**/ 0, 0, 0, 0};
    file.raw(std::as_bytes(std::span(rows)));
    return file.bytes;
}

std::vector<std::byte> AnimationOf(const std::vector<std::byte>& picture) {
    const auto name = [](ByteWriter& file, const char* text) { file.raw(std::as_bytes(std::span(text, 4))); };
    ByteWriter file;
    name(file, "RIFF");
    file.number(uint32_t(0));
    name(file, "ACON");
    name(file, "anih");
    file.number(uint32_t(3)); // odd, so a byte follows that doesn't count
    file.number(uint32_t(0));
    name(file, "LIST");
    // 12 is "fram", "icon" and the length of the picture, 4 bytes each: 98 for the picture of 86
    // bytes.
    file.number(uint32_t(12 + picture.size()));
    name(file, "fram");
    name(file, "icon");
    file.number(uint32_t(picture.size()));
    file.raw(picture);
    return file.bytes;
}

// LoadCursorFromFile wants a path, so the bytes take a detour through a file. It is deleted before
// the return, so the cursor must not need it any more. The caller destroys the cursor.
HCURSOR Load(std::span<const std::byte> contents) {
    char16_t folder[MAX_PATH], path[MAX_PATH];
    GetTempPath(MAX_PATH, folder);
    GetTempFileNameW(folder, u"cur", 0, path);
    platform::replaceFile(path, contents);
    const HCURSOR cursor = LoadCursorFromFile(path);
    DeleteFile(path);
    return cursor;
}

TEST(CursorFile, StillAndAnimated) {
    for (const auto& file : {CursorOf24Bits(), AnimationOf(CursorOf24Bits())}) {
        const HCURSOR cursor = Load(file);
        const auto icon = platform::findIcon(cursor);
        ASSERT_TRUE(icon);
        EXPECT_TRUE(icon->cursor && icon->hotSpot.x == 1 && icon->hotSpot.y == 0);
        const platform::Surface& picture = *icon->picture;
        EXPECT_EQ(picture.pixel(0, 0), RGB(255, 0, 0));
        EXPECT_EQ(picture.pixel(1, 0), RGB(0, 0, 255));
        EXPECT_EQ(picture.pixel(0, 1), RGB(0, 255, 0));
        // Four bytes a pixel with alpha last: byte 3 belongs to the first pixel, byte 7 to the
        // second.
        EXPECT_EQ(picture.row(0)[3], 255);
        EXPECT_EQ(picture.row(1)[7], 0);
        DestroyIcon(cursor);
    }
}

TEST(CursorFile, DamagedFilesGiveNone) {
    const auto whole = AnimationOf(CursorOf24Bits());
    // Cuts at each length from nothing to one byte short, so even a missing padding byte of the
    // mask has to be noticed.
    for (size_t length = 0; length < whole.size(); ++length)
        EXPECT_FALSE(Load(std::span(whole).first(length))) << length;
    auto withoutColourTable = CursorOf24Bits();
    constexpr size_t depthAt = 6 + 16 + 14; // file header, directory entry, picture header up to there
    // With 8 bits a pixel the header implies 256 colours of 4 bytes, but only 24 bytes follow it.
    withoutColourTable[depthAt] = std::byte(8);
    EXPECT_FALSE(Load(withoutColourTable));
    EXPECT_FALSE(LoadCursorFromFile(u"/nowhere/pchange.ani"));
}

} // namespace
