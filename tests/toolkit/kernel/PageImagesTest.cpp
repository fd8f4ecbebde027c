/*
 * Asks for areas of small pages through their tokens and checks how they are clipped, scaled and
 * padded. area() turns the size and the first row into text, or gives an empty text if the call
 * fails. The options set on the way stay in force for later calls, so the order of the checks
 * matters.
 */
#include "toolkit/kernel/PageImages.h"

#include <gtest/gtest.h>

#include <string>

namespace {

// A white page of 20 x 8 pixels with one dark column.
std::shared_ptr<store::Picture> pageWithLine(int column) {
    const auto surface = platform::Surface::create(20, 8, platform::PixelFormat::Rgb32);
    for (int y = 0; y < 8; ++y)
        for (int x = 0; x < 20; ++x)
            surface->setPixel(x, y, x == column ? RGB(0, 0, 0) : RGB(255, 255, 255));
    return std::make_shared<store::Picture>(*surface, 200, 100);
}

// The first row as digits; its length tells the padding.
std::string area(HPAGE page, int image, const RECT& part, const SIZE* size = nullptr) {
    // The buffer is handed over only when the call succeeds, and is then given back with krnFree.
    IMGINFO info{};
    BYTE* buffer = nullptr;
    if (krnGetImgArea(0, page, image, part, size, &info, buffer) != 0)
        return "";
    std::string text = std::to_string(info.width) + "x" + std::to_string(info.height) + ":";
    for (int i = 0; i < info.rowBytes; ++i)
        text += " " + std::to_string(buffer[i]);
    EXPECT_EQ(krnFree(buffer), 0);
    return text;
}

TEST(PageImages, AreasAreClippedScaledAndPadded) {
    const auto picture = pageWithLine(3);
    const HPAGE page = picture->token();
    IMGINFO info{};
    EXPECT_EQ(krnGetImgInfo(0, page, 3, &info), 0);
    EXPECT_EQ(info.xDpi, 200);
    EXPECT_EQ(info.bitsPerPixel, 1);
    EXPECT_NE(krnGetImgInfo(0, page, 4, &info), 0);

    // Column 3 is the fourth bit from the left, which is 16. The 20 pixels need three bytes, and a
    // fourth fills up the row.
    EXPECT_EQ(area(page, 3, {0, 0, 20, 8}), "20x8: 16 0 0 0");
    EXPECT_EQ(area(page, 3, {-5, 2, 8, 99}), "8x6: 16 0 0 0");
    EXPECT_EQ(area(page, 3, {20, 0, 30, 8}), "");
    // Image 2 has one byte for each pixel, so the dark column is the 0 in the middle and the last
    // 0 is padding.
    EXPECT_EQ(area(page, 2, {2, 0, 5, 8}), "3x8: 255 0 255 0");
    // From here on rows are filled up to two bytes instead of four.
    KernelSetAreaOptions(0, 0, 2, 0);
    EXPECT_EQ(area(page, 3, {0, 0, 8, 8}), "8x8: 16 0");
    KernelSetAreaMode(0, AREA_ONE_BIT);
    EXPECT_EQ(area(page, 2, {0, 0, 8, 8}), "8x8: 16 0");
    EXPECT_EQ(area(page, 2, {0, 0, 4, 8}), "4x8: 255 255 255 0"); // that was for one area

    const SIZE small{5, 2};
    EXPECT_EQ(area(page, 3, {0, 0, 20, 8}, &small), "5x2: 0 0"); // a fine line gets lost
    // The dark column falls into the first of five pixels, whose bit is 128.
    KernelSetAreaMode(0, AREA_KEEPS_INK);
    EXPECT_EQ(area(page, 3, {0, 0, 20, 8}, &small), "5x2: 128 0");
    // Back to rows of four bytes for the tests that follow.
    KernelSetAreaOptions(0, 0, 4, 1);
}

TEST(PageImages, ATokenEndsWithItsPicture) {
    auto picture = pageWithLine(0);
    const HPAGE page = picture->token();
    picture = nullptr;
    IMGINFO info{};
    EXPECT_NE(krnGetImgInfo(0, page, 2, &info), 0);
    EXPECT_EQ(area(page, 2, {0, 0, 1, 1}), "");
}

} // namespace
