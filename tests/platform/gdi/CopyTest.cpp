/*
 * Checks the calls that copy pixels between contexts or from plain memory. The usual path is that
 * put writes letters straight into a surface, one call copies, and rows reads the target back as
 * letters. Averages and alpha give colours without a letter, so those tests compare numbers.
 * DibDescription supplies the header and colour table for calls that take pixel memory.
 */
#include "platform/gdi/Copy.h"

#include "tests/platform/gdi/Canvas.h"

#include <gtest/gtest.h>

using namespace platform;

using Rows = std::vector<std::string>;

namespace {

// Fills the canvas from rows of the letters it reads back as.
void put(Canvas& canvas, const Rows& rows) {
    for (size_t y = 0; y < rows.size(); ++y)
        for (size_t x = 0; x < rows[y].size(); ++x) {
            const char letter = rows[y][x];
            // Sets the surface directly, so the starting picture does not depend on the drawing
            // calls under test. Letters not listed become white.
            canvas.surface->setPixel(int(x), int(y),
                                     letter == '#'   ? RGB(0, 0, 0)
                                     : letter == 'r' ? RGB(255, 0, 0)
                                     : letter == 'g' ? RGB(0, 255, 0)
                                     : letter == 'b' ? RGB(0, 0, 255)
                                                     : RGB(255, 255, 255));
        }
}

// Laid out like a BITMAPINFO with 16 colours. The table must follow the header directly and
// nothing may come before it, because get() passes off the whole object as that structure.
struct DibDescription {
    BITMAPINFOHEADER header{};
    RGBQUAD colours[16] = {};
    DibDescription(int width, int height, int bits) {
        header.biSize = sizeof header;
        header.biWidth = width;
        header.biHeight = height;
        header.biPlanes = 1;
        header.biBitCount = WORD(bits);
    }
    const BITMAPINFO* get() const { return reinterpret_cast<const BITMAPINFO*>(this); }
};

} // namespace

// Pattern, source and target meet in all eight combinations of black and white.
TEST(Copy, EveryRasterOperationAtEveryDepth) {
    // Black counts as 0 bits and white as 1. With SRCAND, column 2 has a white source and a black
    // target and turns black, while column 3 has both white and stays white.
    const struct {
        DWORD operation;
        const char* expected;
    } cases[] = {{SRCCOPY, "##..##.."},    {SRCAND, "###.###."},     {SRCINVERT, "#..##..#"},
                 {NOTSRCCOPY, "..##..##"}, {SRCPAINT, "#...#..."},   {SRCERASE, "##.###.#"},
                 {MERGECOPY, "######.."},  {PATCOPY, "####...."},    {PATINVERT, "#.#..#.#"},
                 {DSTINVERT, ".#.#.#.#"},  {0x00A000C9, "#####.#."}, {0x00FA0089, "#.#....."},
                 {BLACKNESS, "########"},  {WHITENESS, "........"}};
    for (PixelFormat format : allFormats)
        for (const auto& row : cases) {
            Canvas source(8, 1), target(8, 1, format);
            put(source, {"##..##.."});
            put(target, {"#.#.#.#."});
            // The left half uses a black pattern and the right half a white one. The second copy
            // starts at column 4, which in the mono format lies in the middle of a byte.
            for (int half = 0; half < 2; ++half) {
                SelectObject(target.context, GetStockObject(half == 0 ? BLACK_BRUSH : WHITE_BRUSH));
                BitBlt(target.context, half * 4, 0, 4, 1, source.context, half * 4, 0, row.operation);
            }
            EXPECT_EQ(target.rows(), Rows{row.expected})
                << std::hex << row.operation << std::dec << ", " << int(format);
        }
}

TEST(Copy, MonoTakesTheColoursOfTheTarget) {
    // The low byte comes first in memory and its high bits are the leftmost pixels: 0x50 gives
    // 0101, 0xA0 gives 1010. A 0 takes the text colour and a 1 the background colour, hence "rbrb"
    // and "brbr".
    const WORD bits[] = {0x0050, 0x00A0}; // rows of 4, padded to 16 bits
    const HBITMAP mono = CreateBitmap(4, 2, 1, 1, bits);
    const HDC source = CreateCompatibleDC(nullptr);
    const HGDIOBJ former = SelectObject(source, mono);
    Canvas target(4, 2);
    SetTextColor(target.context, RGB(255, 0, 0));
    SetBkColor(target.context, RGB(0, 0, 255));
    BitBlt(target.context, 0, 0, 4, 2, source, 0, 0, SRCCOPY);
    EXPECT_EQ(target.rows(), (Rows{"rbrb", "brbr"}));
    // The first two pixels of the first row, r and b, are doubled in both directions.
    StretchBlt(target.context, 0, 0, 4, 2, source, 0, 0, 2, 1, SRCCOPY);
    EXPECT_EQ(target.rows(), (Rows{"rrbb", "rrbb"}));
    SelectObject(source, former);
    DeleteDC(source);
    DeleteObject(mono);
}

TEST(Copy, OverlapsAndMissingSource) {
    for (PixelFormat format : {PixelFormat::Rgb32, PixelFormat::Rgb24, PixelFormat::Indexed4}) {
        Canvas canvas(6, 2, format);
        put(canvas, {"rgb...", "#gr..."});
        // Source and target overlap by one column's shift. Copying from left to right in place
        // would spread the first pixel over the row.
        BitBlt(canvas.context, 1, 0, 5, 2, canvas.context, 0, 0, SRCCOPY);
        EXPECT_EQ(canvas.rows(), (Rows{"rrgb..", "##gr.."}));
        // Two columns lie left of the source: they stay.
        BitBlt(canvas.context, 0, 0, 4, 1, canvas.context, -2, 1, SRCCOPY);
        // Columns 2 and 3 receive the first two pixels of the second row, "##".
        EXPECT_EQ(canvas.rows(), (Rows{"rr##..", "##gr.."}));
    }
}

TEST(Copy, StretchesAndMirrors) {
    Canvas source(4, 2), target(4, 2);
    put(source, {"rgb#", "r.b."});
    StretchBlt(target.context, 0, 0, 4, 2, source.context, 1, 0, 2, 1, SRCCOPY);
    EXPECT_EQ(target.rows(), (Rows{"ggbb", "ggbb"}));
    // Starting at 4 with a negative width fills the columns from right to left, so "rgb#" arrives
    // as "#bgr".
    StretchBlt(target.context, 4, 0, -4, 2, source.context, 0, 0, 4, 2, SRCCOPY);
    EXPECT_EQ(target.rows(), (Rows{"#bgr", ".b.r"}));
    // The source is read upside down here. Doing the same xor twice must leave the target as it
    // was.
    StretchBlt(target.context, 0, 0, 4, 2, source.context, 0, 2, 4, -2, SRCINVERT);
    StretchBlt(target.context, 0, 0, 4, 2, source.context, 0, 2, 4, -2, SRCINVERT);
    EXPECT_EQ(target.rows(), (Rows{"#bgr", ".b.r"}));
}

TEST(Copy, HalftoneAverages) {
    // Each target pixel stands for a block of factor x factor source pixels. Odd blocks have one
    // colour, even ones alternate between a lighter row and a black one.
    for (int factor : {2, 5}) {
        Canvas source(4 * factor, 2 * factor), target(4, 2);
        for (int y = 0; y < 2 * factor; ++y)
            for (int x = 0; x < 4 * factor; ++x)
                source.surface->setPixel(x, y,
                                         (x / factor) % 2 ? RGB(200, 100, 0)
                                         : y % 2          ? RGB(0, 0, 0)
                                                          : RGB(100, 50, 250));
        SetStretchBltMode(target.context, HALFTONE);
        StretchBlt(target.context, 0, 0, 4, 2, source.context, 0, 0, 4 * factor, 2 * factor, SRCCOPY);
        EXPECT_NEAR(GetRValue(target.surface->pixel(1, 1)), 200, 2) << factor;
        // Of two rows one is lighter, of five rows three are: 0, 2 and 4. Red is 100 there, so its
        // average equals the share; blue is 250 and averages 125 or 150.
        const int share = factor == 2 ? 50 : 60; // per cent of lighter rows
        const COLORREF mixed = target.surface->pixel(2, 0);
        EXPECT_NEAR(GetRValue(mixed), share, 2) << factor;
        EXPECT_NEAR(GetBValue(mixed), 250 * share / 100, 3) << factor;
    }
}

TEST(Copy, PixelMemoryLiesBottomUpUnlessItsHeightIsNegative) {
    // Each row is padded to 4 bytes. 0x12 names entries 1 and 2, red and green; 0x34 names 3 and
    // 4, blue and the black that the table starts with. In letters that is "rg" and "b#".
    const uint8_t pixels[] = {0x12, 0, 0, 0, 0x34, 0, 0, 0}; // rows of two 4-bit pixels
    for (int height : {2, -2}) {
        DibDescription description(2, height, 4);
        description.colours[1].rgbRed = description.colours[2].rgbGreen = description.colours[3].rgbBlue =
            255;
        Canvas target(3, 3);
        EXPECT_EQ(StretchDIBits(target.context, 1, 1, 2, 2, 0, 0, 2, 2, pixels, description.get(),
                                DIB_RGB_COLORS, SRCCOPY),
                  2);
        EXPECT_EQ(target.rows(), height > 0 ? (Rows{"...", ".b#", ".rg"}) : (Rows{"...", ".rg", ".b#"}));
        // The second row in memory alone, as a band of the whole.
        Canvas part(2, 2);
        EXPECT_EQ(SetDIBitsToDevice(part.context, 0, 0, 2, 2, 0, 0, 1, 1, pixels + 4, description.get(),
                                    DIB_RGB_COLORS),
                  1);
        EXPECT_EQ(part.rows(), height > 0 ? (Rows{"b#", ".."}) : (Rows{"..", "b#"}));
    }
    // The size in bytes goes far beyond 32 bits, while only 8 bytes exist. The call has to refuse
    // before it reads any.
    DibDescription absurd(0x7FFFFFF, 0x7FFFFFF, 24);
    Canvas target(2, 2);
    EXPECT_EQ(
        StretchDIBits(target.context, 0, 0, 2, 2, 0, 0, 2, 2, pixels, absurd.get(), DIB_RGB_COLORS, SRCCOPY),
        0);
    // Its positive counterpart does not fit into 32 bits, so the sign cannot simply be turned
    // round.
    absurd.header.biHeight = INT32_MIN;
    EXPECT_EQ(SetDIBitsToDevice(target.context, 0, 0, 2, 2, 0, 0, 1, 1, pixels, absurd.get(), DIB_RGB_COLORS),
              0);
}

TEST(Copy, AlphaIsRoundedExactly) {
    Canvas source(256, 1), target(256, 1);
    for (int alpha : {0, 1, 63, 79, 128, 254, 255}) {
        for (int x = 0; x < 256; ++x) {
            source.surface->setPixel(x, 0, RGB(x, 255 - x, 7));
            // RGB keeps the low byte of each product, and mixed cuts its second argument in the
            // same way.
            target.surface->setPixel(x, 0, RGB(x * 7, x * 3, 255));
        }
        // One alpha for the whole source; the last 0 says that its pixels carry none of their own.
        AlphaBlend(target.context, 0, 0, 256, 1, source.context, 0, 0, 256, 1,
                   {AC_SRC_OVER, 0, BYTE(alpha), 0});
        for (int x = 0; x < 256; ++x) {
            const auto mixed = [&](int from, int to) {
                // Half of 255 is added before dividing, to round to the nearest value. With alpha
                // 128, mixing 1 over 7 gives (128 + 889 + 127) / 255 = 4.
                return (from * alpha + BYTE(to) * (255 - alpha) + 127) / 255;
            };
            ASSERT_EQ(target.surface->pixel(x, 0), RGB(mixed(x, x * 7), mixed(255 - x, x * 3), mixed(7, 255)))
                << alpha << " at " << x;
        }
    }
}

TEST(Copy, SectionsShareTheirMemory) {
    DibDescription description(3, 2, 24);
    void* bits = nullptr;
    const HBITMAP bitmap = CreateDIBSection(nullptr, description.get(), DIB_RGB_COLORS, &bits, nullptr, 0);
    const HDC context = CreateCompatibleDC(nullptr);
    const HGDIOBJ former = SelectObject(context, bitmap);
    // Row 1 is the lower of the two and therefore first in memory. Three pixels take 9 bytes,
    // padded to 12, so byte 12 begins the upper row, which stays black.
    PatBlt(context, 0, 1, 1, 1, WHITENESS);
    EXPECT_EQ(static_cast<uint8_t*>(bits)[0], 255) << "the bottom row comes first";
    EXPECT_EQ(static_cast<uint8_t*>(bits)[12], 0);
    DIBSECTION facts;
    EXPECT_EQ(GetObject(bitmap, sizeof facts, &facts), int(sizeof facts));
    EXPECT_EQ(facts.dsBm.bmWidthBytes, 12);
    EXPECT_EQ(facts.dsBm.bmBits, bits);
    // The memory behind bits belongs to the bitmap and must not be read after it is deleted.
    SelectObject(context, former);
    DeleteDC(context);
    DeleteObject(bitmap);
    EXPECT_EQ(CreateBitmap(0, 5, 1, 1, nullptr), nullptr);
}
