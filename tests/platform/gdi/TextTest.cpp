/*
 * Checks how text is measured, placed, drawn and listed, and how long fonts are kept. Most tests
 * draw on or measure with a small Canvas and compare widths from extent, or the box that inkOf
 * finds around the drawn pixels, with values worked out from the font's metrics. The later tests
 * go below the GDI calls, to ScalableFace and Typeface, and look at the limits of their caches.
 * The last one lets a child process end to see that the clean-up at exit leaves other users of
 * fontconfig alone.
 */
#include "platform/gdi/Font.h"

#include "platform/core/Text.h"
#include "platform/gdi/Glyphs.h"
#include "platform/gdi/ScalableFace.h"
#include "tests/platform/gdi/Canvas.h"

#include <fontconfig/fontconfig.h>
#include <gtest/gtest.h>

#include <fstream>
#include <set>

using namespace platform;

namespace {

// Measures with whatever font and extra spacing the context has at that moment. The length is
// passed on, so the view needn't end in a zero.
SIZE extent(HDC context, std::u16string_view text) {
    SIZE size;
    GetTextExtentPoint32(context, text.data(), int(text.size()), &size);
    return size;
}

// The smallest rectangle around everything that isn't white.
RECT inkOf(const Canvas& canvas) {
    // Starts inside out so that the first pixel found sets all four sides. Right and bottom are
    // exclusive: a lone pixel at (3, 4) gives {3, 4, 4, 5}. A blank canvas returns this starting
    // value, with right less than left.
    RECT ink{INT32_MAX, INT32_MAX, 0, 0};
    for (int y = 0; y < canvas.surface->height; ++y)
        for (int x = 0; x < canvas.surface->width; ++x)
            if (canvas.surface->pixel(x, y) != RGB(255, 255, 255))
                ink = {std::min(ink.left, x), std::min(ink.top, y), std::max(ink.right, x + 1),
                       std::max(ink.bottom, y + 1)};
    return ink;
}

} // namespace

TEST(Text, WidthsAddUpWhateverTheNeighbours) {
    Canvas canvas(10, 10);
    for (const char16_t* face : {u"Arial", u"Times New Roman", u"Courier New"}) {
        const Selected font(canvas.context,
                            CreateFont(-13, 0, 0, 0, FW_NORMAL, 0, 0, 0, DEFAULT_CHARSET, 0, 0, 0, 0, face));
        // Holds what tempts a text engine to depart from plain sums: pairs that are usually kerned
        // (AV, Te), letters of other scripts, a possible ligature (fi) and a character of two code
        // units. Its 21 units fit well into the 64 edges.
        const std::u16string text = u"AVATAR, Te. \u0416\u03A9 fi \U0001F600x";
        int edges[64], fit = 0, sum = 0;
        SIZE size;
        GetTextExtentExPoint(canvas.context, text.data(), int(text.size()), 40, &fit, edges, &size);
        // The size is that of the whole text, not only of the part that fits into 40 pixels.
        EXPECT_EQ(size.cx, extent(canvas.context, text).cx);
        // Only the letters within the 40 pixels are compared one by one; the later ones count in
        // the total above.
        for (int i = 0; i < fit; ++i) {
            sum += extent(canvas.context, text.substr(size_t(i), 1)).cx;
            EXPECT_EQ(edges[i], sum);
        }
        EXPECT_LE(sum, 40);
        // Together with the check before, this shows that fit is the largest count possible: one
        // more letter would pass 40.
        EXPECT_GT(sum + extent(canvas.context, text.substr(size_t(fit), 1)).cx, 40);
    }
}

TEST(Text, DialogFont) {
    Canvas canvas(200, 40);
    LOGFONT font;
    GetObject(GetStockObject(DEFAULT_GUI_FONT), sizeof font, &font);
    // A negative height is that of the letters without the internal leading; the whole cell is the
    // 13 checked below.
    EXPECT_EQ(font.lfHeight, -11);
    SelectObject(canvas.context, GetStockObject(DEFAULT_GUI_FONT));
    TEXTMETRIC metrics;
    GetTextMetrics(canvas.context, &metrics);
    EXPECT_EQ(metrics.tmHeight, 13) << "8 dialog units";
    // The ring of the first letter reaches far up and the g goes below the baseline, so both ends
    // of the cell are tried.
    TextOut(canvas.context, 5, 5, u"\u00C5g|", 3);
    const RECT ink = inkOf(canvas), cell{5, 5, 5 + extent(canvas.context, u"\u00C5g|").cx, 5 + 13};
    RECT both;
    // The union equals the cell only if no ink lies outside it.
    UnionRect(&both, &ink, &cell);
    EXPECT_TRUE(EqualRect(&both, &cell)) << "letters stay in their cell";
}

TEST(Text, AlignmentAndPosition) {
    Canvas canvas(100, 40);
    const int width = extent(canvas.context, u"HHHH").cx;
    // All three cases put the text at (50, 20), and the table tells where its left edge and the
    // upper limit of its ink must then be. For TA_BOTTOM the cell of 13 ends at 20, so it starts
    // at 7.
    const struct {
        UINT alignment;
        int left, top;
    } cases[] = {{TA_LEFT | TA_TOP, 50, 20},
                 {TA_RIGHT | TA_BOTTOM, 50 - width, 7},
                 {TA_CENTER | TA_BASELINE, 50 - width / 2, 10}};
    for (const auto& row : cases) {
        PatBlt(canvas.context, 0, 0, 100, 40, WHITENESS);
        SetTextAlign(canvas.context, row.alignment);
        TextOut(canvas.context, 50, 20, u"HHHH", 4);
        const RECT ink = inkOf(canvas);
        EXPECT_NEAR(ink.left, row.left, 1) << row.alignment;
        EXPECT_GE(ink.top, row.top);
        EXPECT_LT(ink.top, row.top + 4);
    }
    SetTextAlign(canvas.context, TA_UPDATECP);
    MoveToEx(canvas.context, 3, 3, nullptr);
    // With TA_UPDATECP the 90, 90 is ignored: the text starts at the current position, 3, and
    // moves it on by its width.
    TextOut(canvas.context, 90, 90, u"HHHH", 4);
    POINT position;
    GetCurrentPositionEx(canvas.context, &position);
    EXPECT_EQ(position.x, 3 + width);
}

TEST(Text, OpaqueTextFillsAndTextIsUntouchedByTheMix) {
    for (PixelFormat format : allFormats) {
        Canvas canvas(40, 20, format), plain(40, 20, format);
        // Only one of the two canvases gets the XOR mode. Equal bytes then prove that the mode has
        // no effect on text, neither on the letters nor on their background.
        SetROP2(canvas.context, R2_XORPEN);
        for (Canvas* one : {&canvas, &plain}) {
            PatBlt(one->context, 0, 0, 40, 20, BLACKNESS);
            TextOut(one->context, 2, 2, u"Text", 4);
        }
        EXPECT_EQ(canvas.bytes(), plain.bytes());
        // A new context draws text opaquely on white, so the corner of the cell at (2, 2) turns
        // white while the pixel to its left stays black.
        EXPECT_EQ(canvas.surface->pixel(2, 2), RGB(255, 255, 255));
        EXPECT_EQ(canvas.surface->pixel(1, 2), RGB(0, 0, 0));
        const RECT area{0, 0, 5, 5};
        SetBkColor(canvas.context, RGB(255, 255, 255));
        ExtTextOut(canvas.context, 0, 0, ETO_OPAQUE, &area, nullptr, 0, nullptr);
        // This pixel lies left of the text's cell, so only the rectangle of ExtTextOut can have
        // made it white.
        EXPECT_EQ(canvas.surface->pixel(0, 4), RGB(255, 255, 255)) << "without any text";
    }
}

TEST(Text, InARectangle) {
    Canvas canvas(200, 100);
    // Gives the width in pixels and the height in lines of 13. DT_CALCRECT draws nothing, so the
    // canvas is still white for the check of the ink at the end.
    const auto measured = [&](std::u16string_view text, int width, UINT format) {
        RECT area{10, 10, 10 + width, 10};
        DrawText(canvas.context, text.data(), int(text.size()), &area, format | DT_CALCRECT);
        return SIZE{area.right - 10, (area.bottom - 10) / 13};
    };
    const int word = extent(canvas.context, u"word").cx, two = extent(canvas.context, u"word word").cx;
    EXPECT_EQ(measured(u"word word word", two, DT_WORDBREAK).cy, 2);
    EXPECT_EQ(measured(u"word word word", two, DT_WORDBREAK).cx, two);
    EXPECT_EQ(measured(u"word word", 3, DT_WORDBREAK).cy, 2) << "a long word stays whole";
    // The rectangle grows from 3 to the width of the word instead of breaking it.
    EXPECT_EQ(measured(u"word word", 3, DT_WORDBREAK).cx, word);
    // "\r\n" is one break, and the empty line between the two "\n" counts too, which makes four.
    EXPECT_EQ(measured(u"word\r\nword\n\nword", 0, 0).cy, 4);
    EXPECT_EQ(measured(u"word\nword", 0, DT_SINGLELINE).cy, 1);
    EXPECT_EQ(measured(u"word\r\nword", 0, DT_SINGLELINE).cx, two) << "a break keeps the words apart";
    // A single & marks the next letter and takes no room, and && stands for one visible &. With
    // DT_NOPREFIX it is an ordinary character.
    EXPECT_EQ(measured(u"w&ord", 0, 0).cx, word);
    EXPECT_EQ(measured(u"w&ord", 0, DT_NOPREFIX).cx, extent(canvas.context, u"w&ord").cx);
    EXPECT_EQ(measured(u"w&&ord", 0, 0).cx, extent(canvas.context, u"w&ord").cx);
    EXPECT_LE(measured(u"word word word", two, DT_END_ELLIPSIS).cx, two);
    // Even a text without letters is one line high.
    EXPECT_EQ(measured(u"", 0, 0).cy, 1);

    RECT area{100, 50, 160, 90};
    // Text aligned to the right runs over on the left, where it has to be cut at 100. Centred, the
    // line of 13 in a height of 40 begins at 50 + 27 / 2 = 63.
    DrawText(canvas.context, u"word word word word", -1, &area, DT_SINGLELINE | DT_VCENTER | DT_RIGHT);
    const RECT ink = inkOf(canvas);
    EXPECT_GE(ink.left, 100) << "clipped";
    EXPECT_LE(ink.right, 160);
    EXPECT_GE(ink.top, 63);
    EXPECT_LE(ink.bottom, 77);
}

TEST(Text, TurnedTextIsTheHorizontalPictureTurned) {
    const auto draw = [](Canvas& canvas, int escapement, int x, int y) {
        // The font is underlined, so the line has to turn with the letters. Escapement counts
        // tenths of a degree, anticlockwise.
        const Selected font(canvas.context, CreateFont(-13, 0, escapement, 0, FW_NORMAL, 0, TRUE, 0,
                                                       DEFAULT_CHARSET, 0, 0, 0, 0, u"Arial"));
        TextOut(canvas.context, x, y, u"Fg4", 3);
    };
    Canvas flat(40, 20);
    draw(flat, 0, 0, 0);
    // The corners are those of PlgBlt: where the upper left, upper right and lower left of the
    // flat picture go. The first is also where the text has to start. For 900 that is (0, 40), the
    // bottom of the canvas, and the text runs up to (0, 0).
    const struct {
        int escapement;
        POINT corners[3];
    } cases[] = {{900, {{0, 40}, {0, 0}, {20, 40}}}, {2700, {{20, 0}, {20, 40}, {0, 0}}}};
    for (const auto& [escapement, corners] : cases) {
        Canvas turned(20, 40), copied(20, 40);
        draw(turned, escapement, corners[0].x, corners[0].y);
        ASSERT_TRUE(PlgBlt(copied.context, corners, flat.context, 0, 0, 40, 20, nullptr, 0, 0));
        EXPECT_EQ(turned.rows(), copied.rows()) << escapement;
        // Two blank or two unturned pictures would also be equal. Ink more than 18 high shows that
        // the text really runs along the canvas.
        EXPECT_GT(inkOf(turned).bottom - inkOf(turned).top, 18);
    }
}

TEST(Text, ExtraSpacingAndWidthStretchIt) {
    Canvas canvas(10, 10);
    LOGFONT description{.lfHeight = -40};
    const Selected font(canvas.context, CreateFontIndirect(&description));
    const int plain = extent(canvas.context, u"name").cx;
    SetTextCharacterExtra(canvas.context, 3);
    // The extra is added after each of the four letters, the last one included: 4 * 3 = 12.
    EXPECT_EQ(extent(canvas.context, u"name").cx, plain + 12);
    // Left at 3, it would add 12 to the last measurement, which allows a difference of only 4.
    SetTextCharacterExtra(canvas.context, 0);

    OUTLINETEXTMETRIC metrics;
    ASSERT_TRUE(GetOutlineTextMetrics(canvas.context, sizeof metrics, &metrics));
    // Both positions are measured upwards from the baseline, so the underscore's is negative.
    EXPECT_GT(metrics.otmsStrikeoutPosition, 0);
    EXPECT_LT(metrics.otmsUnderscorePosition, 0);
    description.lfWidth = 2 * metrics.otmTextMetrics.tmAveCharWidth;
    const Selected wide(canvas.context, CreateFontIndirect(&description));
    EXPECT_NEAR(extent(canvas.context, u"name").cx, 2 * plain, 4);
}

TEST(Text, FontsAreListedByCharacterSetAndRasterFacesBySize) {
    Canvas canvas(1, 1);
    using Names = std::vector<std::u16string>;
    const auto list = [&](LOGFONT filter) {
        Names names;
        // The callback must be a plain function pointer, so the lambda captures nothing and gets
        // the list through its last argument. Returning 0 would stop the listing after the first
        // font.
        const auto add = [](const LOGFONT* font, const TEXTMETRIC*, DWORD, LPARAM data) {
            reinterpret_cast<Names*>(data)->push_back(
                reinterpret_cast<const ENUMLOGFONTEX*>(font)->elfScript);
            return 1;
        };
        EnumFontFamiliesEx(canvas.context, &filter, add, reinterpret_cast<LPARAM>(&names), 0);
        return names;
    };
    // The name is found whatever its case, and DEFAULT_CHARSET gives one entry per character set
    // of the face.
    EXPECT_EQ(list({.lfCharSet = DEFAULT_CHARSET, .lfFaceName = u"arial"}), (Names{u"Western", u"Cyrillic"}));
    EXPECT_EQ(list({.lfCharSet = ANSI_CHARSET, .lfFaceName = u"Arial"}), Names{u"Western"});
    // A character set left out is 0, which is ANSI_CHARSET and not DEFAULT_CHARSET. The six
    // entries are therefore sizes of the raster face, not scripts.
    EXPECT_EQ(list({.lfFaceName = u"MS Sans Serif"}).size(), 6u);
    EXPECT_EQ(list({}).size(), 5u);
}

TEST(Text, AScalableFaceMeasuresAsDesignedAndKnowsWhatIsMissing) {
    ScalableFace& face = ScalableFace::find(u"Times New Roman", 0, false, false);
    // Measures are fractions of the font's size, free of rounding to pixels: at size 30 the n
    // advances by 15.
    EXPECT_FLOAT_EQ(face.advance('n'), 0.5f);
    EXPECT_NEAR(face.ink('p').below, 0.22f, 0.01f);
    // A letter missing from the face can still be drawn if canDraw says so, which is why the two
    // questions are separate.
    EXPECT_FALSE(face.has(U'\u2713'));
    EXPECT_TRUE(face.canDraw(U'\u2713'));
    EXPECT_FALSE(face.canDraw(U'\U0010FF00'));

    Canvas canvas(200, 50);
    const PlacedLetter letters[] = {{'H', 10.5f}, {'H', 150}};
    face.draw(canvas.context, {}, 40, {30, 30}, letters, RGB(0, 0, 0));
    const RECT ink = inkOf(canvas);
    EXPECT_NEAR(ink.left, 11, 1);
    EXPECT_NEAR(ink.right, 171, 1);
    // An H stands on the baseline, so its ink ends exactly at the 40 given to draw.
    EXPECT_EQ(ink.bottom, 40);
    EXPECT_NEAR(float(ink.bottom - ink.top), 30 * face.ink('H').above, 1);
}

TEST(Text, AForgedTextCantFillTheMemoryWithFonts) {
    std::set<const ScalableFace*> faces;
    for (int i = 0; i < 1100; ++i)
        faces.insert(&ScalableFace::find(fromUtf8("Font " + std::to_string(i)), 0, false, false));
    // At least 99 of the 1100 names have to share a face that another name already got.
    EXPECT_LE(faces.size(), 1001u);

    const auto residentPages = [] {
        int64_t all = 0, resident = 0;
        // The second number in statm is the count of resident pages, taken below as 4096 bytes
        // each. The limit is thus about 122,000 pages more than before.
        std::ifstream("/proc/self/statm") >> all >> resident;
        return resident;
    };
    const int64_t before = residentPages();
    Canvas canvas(10, 10);
    const PlacedLetter letter[] = {{'M', 0}};
    for (int i = 0; i < 60; ++i) // each takes five megabytes
        ScalableFace::find(fromUtf8("Font " + std::to_string(i)), 0, false, false)
            .draw(canvas.context, {}, 10, {3000, 3000}, letter, RGB(0, 0, 0));
    EXPECT_LT((residentPages() - before) * 4096, 500'000'000);
}

TEST(Text, OnlyFontsInUseAreKeptForEver) {
    LOGFONTW font{.lfHeight = -20};
    const std::shared_ptr<Typeface> used = Typeface::find(font);
    font.lfHeight = -21;
    // The weak pointer doesn't keep the font alive, and the shared one returned by find is gone
    // after this line. From here on only the cache can hold it.
    const std::weak_ptr<Typeface> unused = Typeface::find(font);
    EXPECT_FALSE(unused.expired());
    // Asks for 270 other heights, enough to push out a font that nobody holds.
    for (font.lfHeight = 30; font.lfHeight < 300; ++font.lfHeight)
        Typeface::find(font);
    EXPECT_TRUE(unused.expired());
    font.lfHeight = -20;
    // The font still held must be found again as the same object, not opened a second time.
    EXPECT_EQ(Typeface::find(font), used);
}

// Those that draw a window's frame, for one, have fonts open until the very end.
TEST(Text, OtherLibrariesKeepTheirFontsWhenTheProgramEnds) {
    const auto drawAndExit = [] {
        // Text is measured first so that this side has used its fonts before the program ends.
        extent(Canvas(9, 9).context, u"text");
        FcResult result;
        // The set is never released, as with a library that holds its fonts to the end.
        static const FcFontSet* const theirs =
            FcFontSort(nullptr, FcPatternCreate(), FcFalse, nullptr, &result);
        // std::exit runs the exit handlers and the destructors of static objects, where the
        // clean-up takes place. A crash there would end the child with something other than 0.
        std::exit(theirs->nfont ? 0 : 1);
    };
    // The lambda runs in a child process, so its exit doesn't end the other tests.
    EXPECT_EXIT(drawAndExit(), testing::ExitedWithCode(0), "");
}
