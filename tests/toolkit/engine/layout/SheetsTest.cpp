// What a page looks like on the sheets of a printer.
#include "platform/gdi/Printer.h"
#include "tests/toolkit/engine/layout/SamplePages.h"
#include "tests/toolkit/engine/layout/ShownPage.h"
#include "toolkit/kernel/PageDraft.h"

#include <gtest/gtest.h>

#include <cstring>

using platform::Surface;

namespace {

// Prints a page to surfaces of the size of a sheet and compares the dark pixels with those of the
// same page drawn in one piece. Counting ink finds lost, doubled or scaled text without stored
// pictures.
struct Sheets : testing::Test {
    ~Sheets() override { DeleteDC(printer); }

    // A pixel counts as ink when its red is below 100, so white paper and pale fills do not. The
    // right and bottom edges are not part of the rectangle.
    static int inkIn(const Surface& picture, const RECT& part) {
        int count = 0;
        for (int y = part.top; y < part.bottom; ++y)
            for (int x = part.left; x < part.right; ++x)
                count += GetRValue(picture.pixel(x, y)) < 100;
        return count;
    }
    static int inkIn(const Surface& picture) { return inkIn(picture, {0, 0, picture.width, picture.height}); }

    // As the view calls the engine.
    std::vector<std::shared_ptr<Surface>> print(ShownPage& page, bool asText) {
        // Has to come before the sheets are divided, because the line breaks depend on the device
        // the text is measured for.
        page.document.SetAttribDC(printer, TRUE);
        // Holds the lower end of each sheet, measured from the top of the document.
        CDWordArray ends;
        if (!asText)
            ends.Add(DWORD(sheet.cy));
        else
            EXPECT_TRUE(page.document.CalculatePageLength(nullptr, ends));
        std::vector<std::shared_ptr<Surface>> sheets;
        LONG top = 0;
        // The step moves top to the end just printed and then goes on to the next: with ends of
        // 3000 and 5800 the sheets are 0 to 3000 and 3000 to 5800.
        for (INT_PTR i = 0; i < ends.GetSize(); top = LONG(ends[i++])) {
            EXPECT_LE(LONG(ends[i]) - top, sheet.cy);
            // The view stops at this sheet's end while the clip below takes in the full height, so
            // lines that belong to the next sheet must not appear at the foot.
            page.document.SetViewRect({0, top, sheet.cx, LONG(ends[i])});
            const auto paper = platform::Surface::create(sheet.cx, sheet.cy, platform::PixelFormat::Rgb32);
            // White all over, so that only what the page draws can count as ink.
            std::memset(paper->memory(), 0xFF, paper->size());
            page.draw(paper, {0, top}, {0, top, sheet.cx, top + sheet.cy});
            sheets.push_back(paper);
        }
        return sheets;
    }
    std::shared_ptr<Surface> unprinted(ShownPage& page) {
        // Both helpers set the mode they need first, so they can be called on one page in either
        // order.
        page.document.SetAttribDC(printer, FALSE);
        return page.picture();
    }
    // There are 1440 twips to an inch; at 600 dots an inch 720 twips are 300 pixels. The vertical
    // resolution serves for widths too.
    int pixels(int twips) const { return MulDiv(twips, GetDeviceCaps(printer, LOGPIXELSY), 1440); }

    // Declared before the two sizes, which are read from it while the fixture is being built.
    const HDC printer = CreateDCW(nullptr, u"Printer", nullptr, nullptr);
    const SIZE sheet{GetDeviceCaps(printer, HORZRES), GetDeviceCaps(printer, VERTRES)};
    // How far the printable area lies from the paper's edge. Pixel 0 of a sheet is there, so this
    // is taken off wherever a margin is measured from the paper.
    const POINT corner{GetDeviceCaps(printer, PHYSICALOFFSETX), GetDeviceCaps(printer, PHYSICALOFFSETY)};
};

TEST_F(Sheets, ATextGoesOnFromSheetToSheetWithinThePagesMargins) {
    ShownPage page(samples::longPage(16000), formattedFormat);
    const LLEPageAttr attributes = page.document.GetPageAttr();
    const auto sheets = print(page, true);
    ASSERT_GE(sheets.size(), 3u);
    int ink = 0;
    for (const auto& printed : sheets) {
        ink += inkIn(*printed);
        const LONG above = pixels(attributes.top) - corner.y,
                   below = sheet.cy - (pixels(attributes.bottom) - corner.y);
        EXPECT_EQ(inkIn(*printed, {0, 0, sheet.cx, above}), 0);
        EXPECT_EQ(inkIn(*printed, {0, below, sheet.cx, sheet.cy}), 0);
        // Two pixels are left for strokes that reach a little over the margin.
        EXPECT_EQ(inkIn(*printed, {0, 0, pixels(attributes.left) - corner.x - 2, sheet.cy}), 0);
        EXPECT_GT(inkIn(*printed, {0, above, sheet.cx, above + pixels(500)}), 0) << "begins at the top";
    }
    EXPECT_EQ(ink, inkIn(*unprinted(page))) << "no line is cut, missing or there twice";
}

TEST_F(Sheets, OnNarrowPaperATextIsBrokenAnew) {
    PageDraft draft({16838, 23811}); // A3
    draft.text({1440, 1440, 15000, 4000},
               u"One line that is far too long for a sheet of half the size, up to its last word.");
    ShownPage page(draft.finish(), formattedFormat);
    EXPECT_EQ(inkIn(*print(page, true).at(0), {sheet.cx - pixels(400), 0, sheet.cx, sheet.cy}), 0);
    EXPECT_LT(page.rectOf(u"word.").right, sheet.cx);
}

TEST_F(Sheets, APageIsDrawnSmallerOnlyWhenSomethingWouldBeCutOff) {
    ShownPage fitting(samples::letter(), faithfulFormat);
    const auto printed = print(fitting, false).at(0), drawn = unprinted(fitting);
    // The part of the page that the sheet can show, in the page's own pixels, cut off where the
    // drawn page ends.
    const RECT shared{corner.x, corner.y, corner.x + sheet.cx,
                      std::min<LONG>(corner.y + sheet.cy, drawn->height)};
    EXPECT_EQ(inkIn(*printed), inkIn(*drawn, shared)) << "at its own size";

    struct Case {
        const char* what;
        SIZE page;
        RECT last;
    };
    // In both cases "Last" lies beyond an A4 sheet, which is 16838 twips high. Shrunk to fit, it
    // must turn up in the lowest quarter with "First" still in the top one.
    for (const auto& [what, size, last] :
         {Case{"an A3 scan", {16838, 23811}, {14000, 22000, 16000, 22500}},
          Case{"a text that has grown out of its page", pageA4, {1440, 16700, 4000, 17900}}}) {
        PageDraft draft(size);
        draft.text({1440, 1440, 6000, 2000}, u"First");
        draft.text(last, u"Last");
        ShownPage page(draft.finish(), faithfulFormat);
        const auto all = print(page, false).at(0);
        EXPECT_GT(inkIn(*all, {0, 0, sheet.cx, sheet.cy / 4}), 0) << what;
        EXPECT_GT(inkIn(*all, {0, sheet.cy * 3 / 4, sheet.cx, sheet.cy}), 50) << what;
    }
    PageDraft empty({16838, 23811}); // its lower half has nothing to lose
    empty.text({1440, 1440, 6000, 2000}, u"First");
    ShownPage upper(empty.finish(), faithfulFormat);
    // Any scaling would change the number of dark pixels, so equal ink shows the page was left at
    // its size.
    EXPECT_EQ(inkIn(*print(upper, false).at(0)), inkIn(*unprinted(upper)));
}

} // namespace
