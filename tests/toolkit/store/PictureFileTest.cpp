// The files in pictures/ are 40 x 20 pixels, white with a mark in the top left quarter. Those with a
// resolution have 200 x 100 dpi.
#include "toolkit/store/PictureFile.h"
#include "platform/core/Bytes.h"
#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "tests/Fixture.h"
#include "tests/ScratchFolder.h"
#include "toolkit/store/PictureHeaders.h"

#include <gtest/gtest.h>

namespace {

using store::LoadFailure;
using Bytes = std::vector<std::byte>;

// An empty name gives the folder itself, which one of the tests uses as a path that can't be read
// as a file.
std::u16string pathOf(const char* name) {
    return platform::fromUtf8(fixturePath("toolkit/store/pictures/") + name);
}
Bytes bytesOf(const char* name) { return platform::readFile(pathOf(name)).value(); }

// Adds up the differences of the three channels, since JPEG doesn't keep colours exactly: (250, 8,
// 5) is 18 away from pure red and passes.
bool isNear(COLORREF one, COLORREF other) {
    return std::abs(GetRValue(one) - GetRValue(other)) + std::abs(GetGValue(one) - GetGValue(other)) +
               std::abs(GetBValue(one) - GetBValue(other)) <
           30;
}

constexpr COLORREF black = RGB(0, 0, 0), red = RGB(255, 0, 0), dark = RGB(40, 40, 40);
// `page` is an index from 0 within the file, and `depth` is the number of bits for each pixel
// after loading, which can differ from that in the file.
const struct {
    const char* name;
    size_t page;
    int depth;
    COLORREF mark;
    bool hasResolution;
} files[] = {{"bilevel.png", 0, 1, black, true}, {"palette.png", 0, 32, red, false},
             {"alpha.png", 0, 32, black, false}, {"keyed.png", 0, 8, dark, false},
             {"colour.jpg", 0, 32, red, true},   {"colour.bmp", 0, 32, red, true},
             {"bilevel.bmp", 0, 1, black, true}, {"pages.tif", 0, 1, black, true},
             {"pages.tif", 1, 32, red, true},    {"plain.tif", 0, 8, dark, true},
             {"runs.bmp", 0, 8, dark, true},     {"sideways.jpg", 0, 32, red, true},
             {"padded.bmp", 0, 32, red, true}};

TEST(PictureFile, EveryFormatGivesItsPixelsDepthAndResolution) {
    for (const auto& file : files) {
        SCOPED_TRACE(file.name);
        const auto loaded = store::loadPictures(pathOf(file.name));
        ASSERT_GT(loaded.pictures.size(), file.page);
        // As a document file keeps it: one page alone.
        for (const auto& picture :
             {loaded.pictures[file.page], store::Picture::fromBytes(loaded.pictures[file.page]->toBytes())}) {
            // At 200 x 100 dpi the 20 rows become 40, so that both directions have 200. Files
            // without a resolution keep their 20 rows and count as 300 dpi.
            ASSERT_TRUE(picture);
            // Flat pages get the rows that they lack.
            EXPECT_EQ(std::tuple(picture->width(), picture->height(), picture->xDpi, picture->yDpi),
                      file.hasResolution ? std::tuple(40, 40, 200, 200) : std::tuple(40, 20, 300, 300));
            EXPECT_EQ(picture->pixels().depth(), file.depth);
            // One point within the mark and one in the opposite corner, so a picture that is
            // turned or mirrored fails.
            EXPECT_TRUE(isNear(picture->pixels().colourAt(4, 4), file.mark));
            EXPECT_TRUE(isNear(picture->pixels().colourAt(35, 17), RGB(255, 255, 255)));
        }
    }
}

TEST(PictureFile, ABitmapCanStayUncompressedUntilItsDocumentIsOpened) {
    const ScratchFolder folder;
    const auto pixels = store::loadPicture(pathOf("colour.bmp"))->pixels();
    const Bytes file = pixels.toBmp({300, 300});
    ASSERT_TRUE(platform::replaceFile(folder.file(u"sheet.bmp"), file));
    const auto plain = store::loadUncompressed(folder.file(u"sheet.bmp")).pictures.at(0);
    const Bytes stored = plain->toBytes();
    // Still uncompressed: the stored form is larger than the bitmap file itself.
    EXPECT_GT(stored.size(), file.size());
    const auto opened = store::Picture::fromBytes(stored);
    // Reading the stored form back compresses it, so storing it again takes less than the bitmap
    // did.
    EXPECT_LT(opened->toBytes().size(), file.size());
    for (const auto& picture : {plain, opened})
        EXPECT_TRUE(isNear(picture->pixels().colourAt(4, 4), red));
}

TEST(PictureFile, APhotographMarkedAsAScreensIsNoPoster) {
    // Makes a bitmap of the given size whose header claims `marked` dpi, and gives the resolution
    // that loading settles on.
    const auto dpiOf = [](SIZE size, int marked) {
        const auto surface = platform::Surface::create(size.cx, size.cy, platform::PixelFormat::Rgb32);
        const auto file = store::Pixels(*surface).toBmp({marked, marked});
        return store::loadPictures(file).pictures.at(0)->xDpi;
    };
    // At 72 dpi this would be about 23 by 31 inches; at 200 it is 8.25 by 11, a usual sheet.
    EXPECT_EQ(dpiOf({1650, 2200}, 72), 200);
    // About 8.3 by 11.1 inches at the marked 72 dpi, so the mark is believed.
    EXPECT_EQ(dpiOf({600, 800}, 72), 72);
    EXPECT_EQ(dpiOf({1700, 2200}, 96), 200); // a scan that a program has marked so
    // The same number of pixels as the scan above, but wider than high.
    EXPECT_EQ(dpiOf({2200, 1700}, 96), 96);  // a screen
    EXPECT_EQ(dpiOf({400, 4000}, 150), 150); // a plan
}

TEST(PictureFile, FailuresHaveReasons) {
    EXPECT_EQ(store::loadPictures(pathOf("nowhere.png")).failure, LoadFailure::Missing);
    EXPECT_EQ(store::loadPictures(pathOf("")).failure, LoadFailure::Unreadable);
    EXPECT_EQ(store::loadPictures(pathOf("../PictureFileTest.cpp")).failure, LoadFailure::UnknownFormat);
    EXPECT_EQ(store::loadPictures(pathOf("../refused/planes.tif")).failure, LoadFailure::Unsupported);
    EXPECT_EQ(store::loadPictures(Bytes()).failure, LoadFailure::Empty);
    // Two thirds of each file still hold its header, so the format is recognised and the missing
    // end is what gets reported.
    for (const auto& file : files) {
        Bytes cut = bytesOf(file.name);
        cut.resize(cut.size() * 2 / 3);
        EXPECT_EQ(store::loadPictures(cut).failure, LoadFailure::Cut) << file.name;
    }
}

TEST(PictureFile, ClaimedSizesAreCheckedBeforeMemoryIsTaken) {
    const auto claiming = [](int side) {
        Bytes file = bytesOf("alpha.png");
        // A PNG header has its width in bytes 16 to 19 and its height in 20 to 23, highest byte
        // first. Only the second lowest byte of each is replaced, so 23000 gives 89 * 256 + 40 =
        // 22824 for the width.
        file[18] = file[22] = std::byte(side >> 8);
        return store::loadPictures(file).failure;
    };
    EXPECT_EQ(claiming(23000), LoadFailure::TooLarge);
    EXPECT_EQ(claiming(9000), LoadFailure::Damaged); // so few bytes can't hold that
}

// Files of some megabytes would take minutes, or hours.
TEST(PictureFile, WhatWouldNeverEndIsRefused) {
    // The list of strips lies right behind the header of 8 bytes, and each of its 1000 values is
    // 8. It serves both as offsets and as lengths, so all strips are the same 8 bytes. Forty pages
    // share it, which makes 40,000 strips to unpack from a file of 6648 bytes.
    constexpr uint32_t strips = 1000, pages = 40, list = 8;
    platform::ByteWriter tiff;
    tiff.number(0x002A'4949u);
    // The first directory follows the list, at 8 + 4000 = 4008.
    tiff.number(list + 4 * strips);
    for (uint32_t strip = 0; strip < strips; ++strip)
        tiff.number(list);
    for (uint32_t page = 1; page <= pages; ++page) {
        const uint32_t entries[][3] = {
            {256, 1, 100}, {257, 1, 100}, {259, 1, 4}, {273, strips, list}, {279, strips, list}};
        tiff.number(uint16_t(std::size(entries)));
        for (const auto& [tag, count, value] : entries) {
            // Tag and type are two fields of 16 bits, written as one number with the tag in the
            // lower half, which comes first in the file.
            tiff.number(4 << 16 | tag);
            tiff.number(count);
            tiff.number(value);
        }
        // The next directory starts right behind this field of 4 bytes; 0 ends the chain.
        tiff.number(page < pages ? uint32_t(tiff.bytes.size() + 4) : 0);
    }
    EXPECT_EQ(store::loadPictures(tiff.bytes).failure, LoadFailure::Damaged);

    const auto withScans = [](int scans, bool isLarge) {
        Bytes jpeg = bytesOf("colour.jpg");
        const Bytes start{std::byte(0xFF), std::byte(0xDA)}, frame{std::byte(0xFF), std::byte(0xC0)};
        // Five bytes behind the start of the frame marker is the upper byte of the height, and two
        // further that of the width.
        const auto size = std::search(jpeg.begin(), jpeg.end(), frame.begin(), frame.end()) + 5;
        // Must come before the insertions, which make the iterator invalid.
        size[0] = size[2] = std::byte(isLarge ? 12100 >> 8 : 0);
        // The file already has one scan, so one fewer is added. They go in front of the two bytes
        // of the end marker.
        for (int i = 1; i < scans; ++i)
            jpeg.insert(jpeg.end() - 2, start.begin(), start.end());
        return store::loadPictures(jpeg).failure;
    };
    // The number of scans allowed depends on the size of the picture: 500 pass for a small one,
    // while a large one is refused for its scans from 21 on.
    EXPECT_EQ(withScans(500, false), LoadFailure::NoFailure);
    EXPECT_EQ(withScans(501, false), LoadFailure::Unsupported);
    EXPECT_EQ(withScans(20, true), LoadFailure::Damaged); // so few bytes can't hold that
    EXPECT_EQ(withScans(21, true), LoadFailure::Unsupported);
}

// Hundreds of them would take minutes and gigabytes.
TEST(PictureFile, PackedTextsAboutAPictureArePassedOver) {
    // A PNG starts with a signature of 8 bytes and a header chunk of 25. Each chunk has 12 bytes
    // around its data: length, name and checksum.
    constexpr size_t behindHeader = 33, lengthAndNameAndSum = 12;
    const Bytes plain = bytesOf("alpha.png");
    // An empty result means that there was nothing to take out, not that the picture is empty.
    EXPECT_TRUE(store::withoutPackedTexts(plain).empty());
    Bytes file = plain;
    for (const std::string_view name : {"zTXt", "iTXt"}) {
        Bytes text(lengthAndNameAndSum + 200);
        // The length is stored highest byte first, so 200 goes into the fourth byte.
        text[3] = std::byte(200);
        std::ranges::copy(std::as_bytes(std::span(name)), text.begin() + 4);
        file.insert(file.begin() + behindHeader, text.begin(), text.end());
        // The closing chunk has no data and is 12 bytes long, so this lands right before it,
        // behind the pixels.
        file.insert(file.end() - lengthAndNameAndSum, text.begin(), text.end());
    }
    EXPECT_EQ(store::withoutPackedTexts(file), plain);
    EXPECT_TRUE(store::loadPictures(file).pictures.at(0)->pixels());
}

TEST(PictureFile, ABlankPageMayBePackedVeryWell) {
    // A small file for many pixels isn't a reason to refuse it by itself.
    const auto loaded = store::loadPictures(pathOf("blank.tif"));
    ASSERT_EQ(loaded.failure, LoadFailure::NoFailure);
    EXPECT_TRUE(loaded.pictures.at(0)->pixels());
}

TEST(PictureFile, DamageThatShowsLaterFailsTheOperation) {
    Bytes file = bytesOf("palette.png");
    file[file.size() - 20] ^= std::byte(0xFF); // within the compressed pixels
    // Loading still succeeds, because the damage is found only when the pixels are unpacked.
    const auto picture = store::loadPictures(file).pictures.at(0);
    EXPECT_FALSE(picture->thumbnail(10));
    EXPECT_FALSE(picture->rendered({10, 10}, {0, 0, 10, 10}, {0, 0, 40, 20}));
    // Turning gives a picture even so; the failure comes through when its pixels are asked for.
    EXPECT_FALSE(picture->turned(1, false)->blackWhite()->pixels());
    EXPECT_FALSE(picture->blackened({}));
    EXPECT_TRUE(picture->isDamaged());
}

TEST(PictureFile, NoChangedByteEndsTheProgram) {
    for (const auto& file : files) {
        const Bytes sound = bytesOf(file.name);
        // The first 80 bytes and the last 250 are changed one by one, those between in steps of
        // 13, which keeps the number of loads down.
        for (size_t at = 0; at < sound.size(); at += at < 80 || sound.size() - at < 250 ? 1 : 13) {
            Bytes changed = sound;
            changed[at] ^= std::byte(0x41);
            const auto loaded = store::loadPictures(changed);
            // A load gives either pictures or a reason, never both and never neither.
            EXPECT_EQ(loaded.pictures.empty(), loaded.failure != LoadFailure::NoFailure);
            // Drawing forces the pixels to be unpacked, where a changed byte may first matter. The
            // result may be empty, so it isn't checked.
            for (const auto& picture : loaded.pictures)
                picture->rendered({8, 8}, {0, 0, 8, 8}, {0, 0, 8, 8});
        }
    }
}

} // namespace
