/*
 * Takes pictures through the page and image file functions: cut out, saved, loaded, pasted back,
 * and opened from a file or a stream. Pages are handles, while the pixels belong to shared
 * pictures. Pasting into a page therefore makes an edited picture to be collected separately, and
 * the first one keeps its pixels.
 */
#include "toolkit/kernel/ImageFiles.h"
#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "toolkit/store/KernelPages.h"
#include "toolkit/support/CompoundFile.h"

#include <gtest/gtest.h>

#include <unistd.h>

#include <filesystem>

namespace {

using platform::PixelFormat;

constexpr COLORREF white = RGB(255, 255, 255);

class ImageFiles : public testing::Test {
protected:
    ~ImageFiles() override { DeleteFileW(file.c_str()); }

    // The two resolutions differ, so exchanging them would show.
    static CImage plain(PixelFormat format, COLORREF colour) {
        const auto surface = platform::Surface::create(30, 20, format);
        for (int y = 0; y < 20; ++y)
            for (int x = 0; x < 30; ++x)
                surface->setPixel(x, y, colour);
        return std::make_shared<store::Picture>(*surface, 200, 190);
    }

    // The process id keeps test processes that run at the same time from sharing a file.
    const std::u16string file =
        (std::filesystem::temp_directory_path() / ("image" + std::to_string(getpid()))).u16string();
};

TEST_F(ImageFiles, ARegionGoesOutAndComesBackInItsFormat) {
    const std::pair<PixelFormat, COLORREF> kinds[] = {{PixelFormat::Mono, RGB(0, 0, 0)},
                                                      {PixelFormat::Rgb32, RGB(70, 70, 70)},
                                                      {PixelFormat::Rgb32, RGB(200, 10, 30)}};
    for (const auto& [format, colour] : kinds) {
        const CImage picture = plain(format, colour);
        const HPAGE page = picture->token();
        IMGINFO info{}, loadedInfo{};
        ASSERT_EQ(krnGetImgInfo(0, page, II_PAGE, &info), 0);
        // Two rectangles, 5 by 5 above and 11 by 5 below, with common bounds of 11 by 10. The
        // upper right part of the bounds lies outside the region.
        const RECT letterL[] = {{5, 5, 10, 10}, {5, 10, 16, 15}};
        CImage region;
        ASSERT_EQ(ImgTransformRegion(CPage(page).GetImage(II_PAGE), letterL, 2, nullptr, info.format,
                                     REGION_WHITE_OUTSIDE, region),
                  0);
        // Saving takes a page, so the bare image is attached to one.
        CPage carrier;
        carrier.Attach(region, II_PAGE);
        ASSERT_EQ(krnSaveImgF(0, file.c_str(), FF_BMP, carrier, II_PAGE, 0), 0);

        HIMGFILE opened = nullptr;
        HPAGE loaded = nullptr;
        ASSERT_EQ(krnOpenImgFile(file.c_str(), opened, IMGFILE_READ, FF_ANY), 0);
        // Images are counted from 0, so 1 is already past the end of a file with one image.
        EXPECT_NE(krnLoadImg(0, opened, loaded, 1), 0);
        ASSERT_EQ(krnLoadImg(0, opened, loaded, 0), 0);
        // The loaded page does not need the file any more and is read after this.
        EXPECT_EQ(krnCloseImgFile(opened), 0);
        BYTE* rows = nullptr;
        // The area asked for is larger than the image and is cut down to it, which the next check
        // sees as 11 by 10.
        ASSERT_EQ(krnGetImgArea(0, loaded, II_PAGE, {0, 0, 99, 99}, nullptr, &loadedInfo, rows), 0);
        EXPECT_EQ(std::tuple(loadedInfo.format, loadedInfo.width, loadedInfo.height, loadedInfo.yDpi),
                  std::tuple(info.format, 11, 10, 190));
        // Column 0 and row 0 of the region go back to 5, 5, where they were cut out.
        EXPECT_EQ(krnPutImgArea(0, &loadedInfo, rows, page, 5, 5, 0), 0);
        // The rows were allocated by krnGetImgArea and are the caller's to free.
        krnFree(rows);
        EXPECT_EQ(krnFreePage(loaded), 0);
        // A page is freed once. The token of a picture that is held elsewhere cannot be freed this
        // way at all.
        EXPECT_NE(krnFreePage(loaded), 0);
        EXPECT_NE(krnFreePage(page), 0);

        const CImage edited = store::takeEditedPicture(page);
        ASSERT_TRUE(edited);
        // Column 12 at row 7 is right of the upper rectangle, so it came back white; at row 12 it
        // is within the lower one and keeps its colour.
        EXPECT_EQ(edited->pixels().colourAt(12, 7), white);
        EXPECT_EQ(edited->pixels().colourAt(12, 12), colour);
        EXPECT_EQ(picture->pixels().colourAt(12, 7), colour); // copies of the page keep theirs
        EXPECT_EQ(store::Picture::find(page), picture);
    }
}

TEST_F(ImageFiles, APageIsOpenedFromAFileOrAStream) {
    const CImage picture = plain(PixelFormat::Mono, white);
    const std::u16string stream = file + u"|Page|Image";
    HPAGE page = nullptr;
    // Fails as long as nothing has been written there.
    EXPECT_NE(krnOpenPageFile(0, platform::toUtf8(stream).c_str(), page), 0);
    ASSERT_TRUE(toolkit::writeStream(stream, picture->toBytes()));
    ASSERT_EQ(krnOpenPageFile(0, platform::toUtf8(stream).c_str(), page), 0);
    // Column 40 is past the width of 30, so nothing is left to save. The next area, 20 to 50, is
    // cut to 20 to 30 and succeeds.
    EXPECT_NE(krnSaveImgAreaF(0, file.c_str(), FF_BMP, page, II_PAGE, {40, 0, 50, 5}, 0), 0);
    EXPECT_EQ(krnSaveImgAreaF(0, file.c_str(), FF_BMP, page, II_PAGE, {20, 0, 50, 5}, 0), 0);
    krnFreePage(page);
    // The same path now holds the saved bitmap in place of the compound file, hence the name
    // without a stream and the width of 10.
    ASSERT_EQ(krnOpenPageFile(0, platform::toUtf8(file).c_str(), page), 0);
    EXPECT_EQ(store::Picture::find(page)->width(), 10);
    krnFreePage(page);
}

} // namespace
