/*
 * Checks the arithmetic of the verifier without any window: laying out fragments, placing the
 * popup at its anchor, moving the docked view and cutting the image to a window. The expected
 * numbers follow from the input by scale, margins and clipping.
 */
#include "editor/shell/verifier/VerifierGeometry.h"

#include "toolkit/engine/LLEUtils.h"

#include <gtest/gtest.h>

namespace {

// A word that is broken over two lines.
CVerifierText twoFragments(int direction = LLE_DIRECTION_HORIZONTAL) {
    CVerifierText text{.ptAnchor = {500, 300},
                       .fragments = {{1000, 100, 1400, 160}, {200, 180, 400, 220}},
                       .words = {{1300, 110, 1400, 150}, {200, 185, 260, 215}},
                       .nTextDir = direction,
                       .nTextDir2 = direction};
    // The boxes are written for level text and turned here into the given direction, while the
    // anchor stays as it is.
    for (auto* rects : {&text.fragments, &text.words})
        for (CRect& rect : *rects)
            LLEUtils::HORIZONTALtoORIGINAL(direction, rect);
    return text;
}

TEST(VerifierGeometry, FragmentsStandSideBySideAndTheWordAboveTheAnchor) {
    CVerifierText text = twoFragments();
    CVerifierLayout layout = LayOutDynamicVerifier(text, 50, 14);
    // At 50 per cent the fragments are 200 and 100 wide. Added are a gap of 10, margins of 2 on
    // either side and 16 for the close button; the height is the taller fragment's 30 plus 4.
    EXPECT_EQ(layout.size, CSize(200 + 10 + 100 + 4 + 16, 34));
    EXPECT_EQ(layout.pieces[1].place, CRect(212, 2, 312, 22));
    // The word begins 300 into its fragment, hence 2 + 150. Its mark takes the full height of the
    // piece, not that of the word.
    EXPECT_EQ(layout.pieces[0].words[0], CRect(152, 2, 202, 32));
    // The left edge is 500 - 1 - 152 = 347, which puts the word exactly at the anchor. The frame
    // adds 2 to both sizes, and the bottom stays 2 above the anchor. On a screen of 600 the popup
    // moves left until it fits.
    EXPECT_EQ(PlaceDynamicVerifier(text, layout, {1, 1}, 2000), CRect(347, 262, 679, 298));
    EXPECT_EQ(PlaceDynamicVerifier(text, layout, {1, 1}, 600).right, 600);

    // Now the end of the word in the last piece has to meet the anchor.
    text.bAnchorAtEnd = TRUE;
    layout = LayOutDynamicVerifier(text, 50, 14);
    EXPECT_EQ(PlaceDynamicVerifier(text, layout, {1, 1}, 2000).left + 1 + layout.pieces[1].words[0].right,
              500);
}

TEST(VerifierGeometry, VerticalTextStaysInItsPictureAndClearOfTheCloseButton) {
    for (const int direction : {LLE_DIRECTION_DOWNWARDS, LLE_DIRECTION_UPWARDS}) {
        CVerifierText text = twoFragments(direction);
        const CVerifierLayout layout = LayOutDynamicVerifier(text, 50, 14);
        EXPECT_EQ(layout.size, CSize(34, 330));
        for (const auto& piece : layout.pieces)
            EXPECT_EQ(piece.place & CRect(0, 16, 34, 330), piece.place);
        const CRect word = layout.pieces[0].words[0];
        EXPECT_EQ(PlaceDynamicVerifier(text, layout, {1, 1}, 2000).top + 1 +
                      (direction == LLE_DIRECTION_DOWNWARDS ? word.top : word.bottom),
                  300);

        text.nTextDir2 = LLE_DIRECTION_HORIZONTAL;
        EXPECT_EQ(PlaceDynamicVerifier(text, LayOutDynamicVerifier(text, 50, 14), {1, 1}, 2000),
                  CRect(347, 262, 679, 298))
            << "turned, it stands where horizontal text would";
    }
}

TEST(VerifierGeometry, TheDockedViewMovesOnlyForAWordOutOfSight) {
    // The window of 200 by 50 shows 400 by 100 of the image. A word in sight, or none, leaves the
    // view alone; otherwise it is centred, so the word round (650, 410) gives 450 and 360. It
    // cannot begin before 0, and past the image it is cut off.
    const std::pair<CRect, CRect> cases[] = {{{150, 120, 200, 140}, {100, 100, 500, 200}},
                                             {{600, 400, 700, 420}, {450, 360, 850, 460}},
                                             {{10, 10, 50, 30}, {0, 0, 400, 100}},
                                             {{900, 780, 1000, 800}, {750, 740, 1000, 800}},
                                             {{}, {100, 100, 500, 200}}};
    for (const auto& [word, view] : cases)
        EXPECT_EQ(ChooseVerifierView({.words = {word}}, {100, 100}, {200, 50}, 50, {1000, 800}), view);
}

TEST(VerifierGeometry, AFragmentIsCentredAndThePictureEndsWithTheImage) {
    const CFragmentLayout layout =
        CalcFragmentLayout({0, 0, 1000, 800}, {20, 400, 60, 420}, 2.0, {0, 0, 400, 100});
    // The fragment doubles to 80 by 40 and is centred in 400 by 100.
    EXPECT_EQ(layout.fragment, CRect(160, 30, 240, 70));
    // The image begins 20 pixels before the fragment, so its edge is at 160 - 40 = 120, and 280 /
    // 2 = 140 of its columns fit.
    EXPECT_EQ(layout.destination, CRect(120, 0, 400, 100));
    EXPECT_EQ(layout.source, CRect(0, 385, 140, 435));
    // The last value passes through 6,000,000,000, more than 32 bits hold, and is rounded up from
    // 4,166,666.67.
    EXPECT_EQ(TwipsToImagePixels({7, 7, 7, 20'000'000}, 300, 300), CRect(1, 1, 1, 4'166'667));
}

} // namespace
