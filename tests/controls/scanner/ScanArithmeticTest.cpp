// Paper formats and the three units of the scan area.
#include "controls/scanner/PaperFormats.h"
#include "controls/scanner/ScanGeometry.h"

#include <gtest/gtest.h>

// Sizes are in 1/1200 inch, so 10200 x 13200 is 8.5 x 11 inches. Two formats share that size, and
// the unit decides between them: 36 for centimeters, 43 for inches. The flag is true for upright
// paper. An empty size or one far too large gives no choice at all, which is not the same as
// custom.
TEST(PaperFormats, ASizeIsAFormatOrTheMaximumOrCustom) {
    const SIZE maximum{10200, 14000};
    const struct {
        SIZE paper;
        eUnitType unit;
        std::optional<CPaperChoice> choice;
    } rows[] = {
        {{9921, 14031}, UT_CENTIMETERS, {{4, true}}},
        {{14031, 9921}, UT_CENTIMETERS, {{4, false}}},
        {{10200, 13200}, UT_CENTIMETERS, {{36, true}}},
        {{10200, 13200}, UT_INCHES, {{43, true}}},
        {{13200, 20400}, UT_CENTIMETERS, {{37, true}}},
        {{20400, 13200}, UT_INCHES, {{46, false}}},
        {maximum, UT_INCHES, {{PAPER_MAXIMUM}}},
        {{5000, 5000}, UT_INCHES, {{PAPER_CUSTOM}}},
        {{0, 0}, UT_INCHES, {}},
        {{70000, 70000}, UT_INCHES, {}},
    };
    for (const auto& row : rows)
        EXPECT_EQ(IdentifyPaper(row.paper, maximum, row.unit), row.choice)
            << row.paper.cx << " x " << row.paper.cy;
    // 9921 / 1200 * 2.54 = 20.99945, so nothing is rounded to two places here.
    EXPECT_NEAR(ConvertMeasurementToUnit(9921, UT_CENTIMETERS), 20.99945, 1e-9);
}

TEST(ScanGeometry, ThePaperAndItsAreaFitThePreview) {
    const CSize paper(10200, 13200);
    const CRect source = FitPaper({300, 200}, paper), area(1200, 1200, 3600, 4800);
    EXPECT_EQ(source, CRect(80, 10, 220, 190));
    EXPECT_EQ(FitPaper({200, 300}, {13200, 10200}), CRect(10, 80, 190, 220));
    // Left is 80 + 1200 * 140 / 10200 = 96.5, cut to 96; bottom is 10 + 4800 * 180 / 13200 = 75.5,
    // cut to 75.
    EXPECT_EQ(AreaToPreview(area, paper, source), CRect(96, 26, 129, 75));
    // Margins are whole percents, rounded to the nearest: 1200 of 10200 is 11.8, hence 12.
    EXPECT_EQ(MarginsOf(area, paper), (std::array{12, 9, 65, 64}));
    EXPECT_FALSE(FitPaper({300, 200}, {1, INT32_MAX}).IsRectEmpty());
}

TEST(ScanGeometry, ADragChangesOnlyWhatWasDragged) {
    const CSize paper(10200, 13200);
    const CRect source = FitPaper({300, 200}, paper), area(1200, 1200, 3600, 4800);
    const CRect shown = AreaToPreview(area, paper, source);
    // Edges that did not move keep their exact units. Going back from pixel 96 would give about
    // 1166 and not 1200.
    EXPECT_EQ(AreaFromPreview({shown.left, shown.top, source.right, shown.bottom}, area, paper, source),
              CRect(1200, 1200, 10200, 4800));
    for (int dx = source.left - shown.left; shown.right + dx <= source.right; ++dx) {
        const CRect moved = AreaFromPreview(shown + CSize(dx, 0), area, paper, source);
        EXPECT_EQ(moved.Size(), area.Size());
        EXPECT_EQ(moved.top, area.top);
        EXPECT_TRUE(moved.left >= 0 && moved.right <= paper.cx) << dx;
    }
}

TEST(ScanGeometry, AHairlineCannotBeDraggedOffThePaper) {
    const CSize paper(10200, 13200);
    const CRect source = FitPaper({300, 200}, paper), hairline(0, 0, 1, 13200);
    // The hairline is 1 unit wide while a preview pixel covers about 73, and the dragged rectangle
    // lies wholly left of the paper. The area must still keep its width of 1.
    const CRect dragged(source.left - 2, source.top, source.left, source.bottom);
    EXPECT_EQ(AreaFromPreview(dragged, hairline, paper, source), hairline);
}

TEST(ScanGeometry, TypedMarginsReadBackAndLeaveAnArea) {
    const CSize paper(9921, 14031);
    // Covers every pair up to a sum of 100, where the margins meet and an area must still remain.
    for (int left = 0; left <= 100; ++left) {
        for (int right = 0; left + right <= 100; ++right) {
            const CRect area = WithMargin(WithMargin(CRect(CPoint(), paper), paper, EDGE_LEFT, left), paper,
                                          EDGE_RIGHT, right);
            ASSERT_EQ(MarginsOf(area, paper), (std::array{left, 0, right, 0}));
            ASSERT_TRUE(area.left >= 0 && area.left < area.right && area.right <= paper.cx);
        }
    }
}
