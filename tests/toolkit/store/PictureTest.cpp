/*
 * Draws small artificial pictures and checks that whatever is derived from them, such as scaled
 * views, thumbnails, turns and blackened copies, agrees with the pixels it came from. Many tests
 * take a picture from marked() and look at single pixels whose colour follows from its layout of
 * 64 by 32; two others hand grey pages straight to Pixels. The cache tests at the end use small
 * caches of their own, except for the last, which measures the cache that pictures share and so
 * compares with the size it had at the start.
 */
#include "toolkit/store/Picture.h"
#include "toolkit/store/PictureCache.h"

#include <gtest/gtest.h>

#include <random>
#include <thread>

namespace {

using platform::PixelFormat;
using platform::Surface;
using store::Picture;
using store::Pixels;

constexpr COLORREF black = RGB(0, 0, 0), white = RGB(255, 255, 255);

// White, with a mark in its top left quarter. A pixel is 10 twips.
std::shared_ptr<Picture> marked(PixelFormat format, COLORREF mark, SIZE size = {64, 32}) {
    const auto surface = Surface::create(size.cx, size.cy, format);
    for (int y = 0; y < size.cy; ++y)
        for (int x = 0; x < size.cx; ++x)
            surface->setPixel(x, y, x < size.cx / 2 && y < size.cy / 2 ? mark : white);
    // An inch is 1440 twips, so 144 dots an inch give the 10 twips a pixel by which the rectangles
    // further down are converted.
    return std::make_shared<Picture>(*surface, 144, 144);
}

// The depth depends on the colours too: the grey mark on a 32 bit surface is kept in 8 bits, the
// coloured one on a 24 bit surface in 32.
const struct {
    PixelFormat format;
    COLORREF mark;
    int depth;
} depths[] = {{PixelFormat::Mono, black, 1},
              {PixelFormat::Rgb32, RGB(60, 60, 60), 8},
              {PixelFormat::Rgb24, RGB(200, 10, 30), 32}};

TEST(Picture, KeepsItsDepthAndIsDrawnAtAnySize) {
    for (const auto& [format, mark, depth] : depths) {
        const auto picture = marked(format, mark);
        EXPECT_EQ(picture->pixels().depth(), depth);
        for (const int side : {8, 20, 64, 300}) {
            SCOPED_TRACE(testing::Message() << depth << " bits at " << side);
            // The source is 128 by 64 pixels and starts 64 to the left of the picture. Thus side /
            // 4 falls on x = -32, outside it, side * 5 / 8 on 16, in the mark, and side * 7 / 8 on
            // 48, in the white half.
            const auto view = picture->rendered({side, side}, {0, 0, side, side}, {-64, 0, 64, 64});
            EXPECT_EQ(view->pixel(side / 4, side / 8), white); // beside the picture
            EXPECT_EQ(view->pixel(side * 5 / 8, side / 8), mark);
            EXPECT_EQ(view->pixel(side * 7 / 8, side / 8), white);
        }
        // At 20 wide a thumbnail pixel stands for 3.2 picture pixels, so (2, 2) lies well inside
        // the mark, and the height is 32 * 20 / 64 = 10.
        EXPECT_EQ(picture->thumbnail(20)->pixels().colourAt(2, 2), mark);
        EXPECT_EQ(picture->thumbnail(20)->height(), 10);
        EXPECT_EQ(picture->blackWhite()->pixels().countInk({0, 0, 64, 32}), 32 * 16);
    }
}

TEST(Picture, TheGrainOfADarkPanelIsNoPrintInAShadow) {
    const auto page = Surface::create(800, 800, PixelFormat::Rgb32);
    std::minstd_rand grain;
    for (int y = 0; y < 800; ++y)
        for (int x = 0; x < 800; ++x) {
            // The left half is noise from 40 to 119; the right half has 8 black rows in every 32.
            // The default seed gives the same grain in each run.
            const int light = x < 400 ? 40 + int(grain() % 80) : y / 8 % 4 ? 255 : 0;
            page->setPixel(x, y, RGB(light, light, light));
        }
    const Pixels pixels(*page), even = pixels.evenlyLit();
    // The samples lie on the diagonal of the dark half, which has to come out unchanged although
    // lit paper with black bars lies beside it.
    for (int at = 20; at < 400; at += 20)
        EXPECT_EQ(even.colourAt(at, at), pixels.colourAt(at, at));
}

TEST(Picture, PrintInAShadowIsEvenlyLit) {
    const auto page = Surface::create(800, 800, PixelFormat::Rgb32);
    for (int y = 0; y < 800; ++y)
        for (int x = 0; x < 800; ++x) {
            // Print has a fifth of its paper's brightness: 20 on 100 in the shadow, 50 on 250 in
            // the light. Shaded paper is thus only twice as bright as lit print.
            const int paper = x < 400 ? 100 : 250, light = x % 16 < 4 && y % 40 < 20 ? paper / 5 : paper;
            page->setPixel(x, y, RGB(light, light, light));
        }
    const Pixels even = Pixels(*page).evenlyLit();
    // Both columns leave 2 when divided by 16, so they run through strokes. Row 210 is print (210
    // % 40 = 10) and row 230 is the paper between (30).
    for (const int x : {194, 610}) {
        EXPECT_LT(GetRValue(even.colourAt(x, 210)), 80);
        EXPECT_GT(GetRValue(even.colourAt(x, 230)), 240);
    }
}

TEST(Picture, AViewOfTheWholeIsScaledOnce) {
    const auto picture = marked(PixelFormat::Mono, black);
    const auto view = picture->renderedWhole({20, 20}, {0, 5, 20, 15});
    // This compares pointers, so the second request has to return the very same view.
    EXPECT_EQ(picture->renderedWhole({20, 20}, {0, 5, 20, 15}), view);
    // Another target rectangle must not get the kept view: here row 1 shows the mark, while in the
    // first view the picture starts at row 5 and row 1 is white.
    EXPECT_EQ(picture->renderedWhole({20, 20}, {0, 0, 20, 10})->pixel(1, 1), black);
    EXPECT_EQ(view->pixel(1, 1), white);
}

TEST(Picture, TurnsAddUpAndSurviveStoring) {
    const auto picture = marked(PixelFormat::Mono, black);
    for (int turns = 0; turns < 64; ++turns) {
        // The bits of turns run through all 4 * 4 * 2 * 2 combinations: 27, for example, is three
        // quarters with a flip, then two quarters without.
        const int first = turns & 3, second = turns >> 2 & 3;
        const bool firstFlip = turns & 16, secondFlip = turns & 32;
        const store::Pixels expected = picture->pixels().turned(first, firstFlip).turned(second, secondFlip);
        const auto stored =
            Picture::fromBytes(picture->turned(first, firstFlip)->turned(second, secondFlip)->toBytes());
        ASSERT_EQ(stored->width(), expected.width());
        // The mark fills one corner, so three corners suffice: if none of them has ink, it is in
        // the fourth.
        for (const POINT corner : {POINT{0, 0}, {expected.width() - 1, 0}, {0, expected.height() - 1}})
            EXPECT_EQ(stored->pixels().isInk(corner.x, corner.y), expected.isInk(corner.x, corner.y))
                << turns;
    }
    EXPECT_FALSE(Picture::fromBytes({}));
}

TEST(Picture, BlackeningLeavesNoTraceAndTheOriginalAlone) {
    for (const auto& [format, mark, depth] : depths) {
        const auto picture = marked(format, mark);
        // Derived pictures are asked for first, so that any kept from before the blackening would
        // show up as stale below.
        picture->thumbnail(32), picture->blackWhite()->pixels();
        // In pixels this is 40 to 60 across and 20 to 30 down, wholly in the white part.
        const RECT place{400, 200, 600, 300};
        const auto redacted = Picture::fromBytes(picture->blackened({&place, 1})->toBytes());
        EXPECT_EQ(redacted->depth(), depth);
        // The black reaches at least one pixel beyond the place, to (39, 19), but not as far as
        // column 37.
        EXPECT_EQ(redacted->pixels().colourAt(39, 19), black);
        EXPECT_EQ(redacted->pixels().colourAt(37, 19), white);
        EXPECT_EQ(redacted->thumbnail(32)->pixels().colourAt(25, 12), black);
        EXPECT_TRUE(redacted->blackWhite()->pixels().isInk(50, 25));
        EXPECT_EQ(picture->pixels().colourAt(50, 25), white);
    }
}

TEST(Picture, BlackeningPlaceAfterPlaceChangesTheNewPictureAlone) {
    for (const auto& [format, mark, depth] : depths) {
        const auto picture = marked(format, mark);
        // In pixels the second place is 2 to 10 across and 25 to 30 down, apart from the first.
        const RECT first{400, 200, 600, 300}, second{20, 250, 100, 300};
        const auto once = picture->blackened({&first, 1});
        const auto view = [](const Picture& shown) {
            return shown.rendered({16, 8}, {0, 0, 16, 8}, {0, 0, 64, 32});
        };
        // Fills whatever the first copy keeps before the next one is made from it.
        view(*once), once->thumbnail(32);
        // Holding the pixels in one of the three rounds covers blackening both with and without
        // another holder. In the other rounds held is empty and has to answer white as well.
        const store::Pixels held = depth == 8 ? once->pixels() : store::Pixels();
        const auto twice = once->blackened({&second, 1});
        // One point in each place; the thumbnail is half as large and the view a quarter, hence
        // the divisions by 2 and 4.
        for (const POINT point : {POINT{50, 25}, POINT{5, 28}}) {
            EXPECT_EQ(twice->pixels().colourAt(point.x, point.y), black);
            EXPECT_EQ(twice->thumbnail(32)->pixels().colourAt(point.x / 2, point.y / 2), black);
            EXPECT_EQ(view(*twice)->pixel(point.x / 4, point.y / 4), black);
        }
        EXPECT_EQ(held.colourAt(5, 28), white);
        EXPECT_EQ(once->pixels().colourAt(5, 28), white);
        EXPECT_EQ(once->thumbnail(32)->pixels().colourAt(2, 14), white);
    }
}

TEST(Picture, BlackeningFollowsTurns) {
    // The mark is white too, so any ink found later comes from blackening.
    const auto picture = marked(PixelFormat::Mono, white);
    for (int turns = 0; turns < 64; ++turns) {
        const int first = turns & 3, second = turns >> 2 & 3;
        const bool firstFlip = turns & 16, secondFlip = turns & 32;
        const RECT place{100, 50, 130, 90}, other{200, 200, 220, 210}; // twips
        const auto turned =
            picture->turned(first, firstFlip)->blackened({&place, 1})->turned(second, secondFlip);
        // The expected result turns real pixels at each step and starts a new picture from them.
        // The places count in the picture as it stands after the turns before them.
        const auto expected = Picture::from(picture->pixels().turned(first, firstFlip), 144, 144)
                                  ->blackened({&place, 1})
                                  ->pixels()
                                  .turned(second, secondFlip);
        const auto twice = turned->blackened({&other, 1});
        const auto expectedTwice = Picture::from(expected, 144, 144)->blackened({&other, 1});
        for (int y = 0; y < expected.height(); ++y)
            for (int x = 0; x < expected.width(); ++x) {
                ASSERT_EQ(turned->pixels().isInk(x, y), expected.isInk(x, y)) << turns;
                ASSERT_EQ(twice->pixels().isInk(x, y), expectedTwice->pixels().isInk(x, y)) << turns;
            }
    }
}

TEST(Picture, ThreadsShareOne) {
    const auto picture = marked(PixelFormat::Rgb32, RGB(200, 10, 30));
    // Declared after the picture, so the threads are joined before it is released.
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&, i] {
            for (int side = 4; side < 40; ++side)
                EXPECT_TRUE(picture->turned(i, false)->blackWhite()->pixels() && picture->thumbnail(side));
        });
}

TEST(PictureCache, DropsWhatWasUsedLongestAgo) {
    store::PictureCache cache(100);
    // Only the addresses serve as keys; the equal values do not matter.
    const int page = 0, other = 0;
    const auto value = std::make_shared<int>();
    cache.put({&page, 1}, value, 40);
    cache.put({&page, 2}, value, 40);
    // Finding an entry counts as use, so entry 2 is now the oldest and goes when the third put
    // would make 120 of 100.
    cache.find({&page, 1});
    cache.put({&other, 1}, value, 40);
    EXPECT_FALSE(cache.find({&page, 2}));
    cache.forget(&other);
    EXPECT_EQ(cache.bytes(), 40u);
    cache.put({&other, 2}, value, 500); // too large, yet needed
    EXPECT_TRUE(cache.find({&other, 2}) && cache.find({&page, 1}));
    // An entry above the limit stays until the next large one arrives.
    cache.put({&other, 3}, value, 500);
    EXPECT_FALSE(cache.find({&other, 2}));
}

TEST(PictureCache, KeepsWhatAThreadWorksWithBesideTheLimit) {
    store::PictureCache cache(100);
    const auto value = std::make_shared<int>(1);
    const char pages[2]{};
    cache.put({&pages[0], 0}, value, 90);
    {
        // While this object lives, what its thread finds or puts stays available to that thread,
        // even if the shared part drops it.
        const store::PictureCache::Work work;
        EXPECT_TRUE(cache.find({&pages[0], 0}));
        cache.put({&pages[1], 0}, value, 90);
        std::thread([&] {
            // What was put during another thread's work is not visible here.
            EXPECT_FALSE(cache.find({&pages[1], 0}));
            cache.put({nullptr, 0}, value, 90); // pushes out the first one
        }).join();
        EXPECT_TRUE(cache.find({&pages[0], 0}) && cache.find({&pages[1], 0}));
        // Forgetting also reaches what the current work holds.
        cache.forget(&pages[1]);
        EXPECT_FALSE(cache.find({&pages[1], 0}));
    }
    // Once the work has ended, the entry pushed out by the other thread is gone here too.
    EXPECT_FALSE(cache.find({&pages[0], 0}));
}

TEST(PictureCache, ForgetsAPictureThatEnded) {
    const size_t before = store::pictureCache().bytes();
    auto picture = marked(PixelFormat::Mono, black);
    picture->pixels();
    EXPECT_GT(store::pictureCache().bytes(), before);
    // Releases the last reference, upon which the picture's entries have to leave the shared
    // cache.
    picture = nullptr;
    EXPECT_EQ(store::pictureCache().bytes(), before);
}

} // namespace
