// Light print on dark grounds, as a redaction's second look finds it.
#include "toolkit/kernel/UnreadLetters.h"

#include "platform/core/Rectangles.h"
#include "tests/toolkit/kernel/Scans.h"

namespace {

using namespace store;
using namespace scans;
using platform::heightOf, platform::widthOf;

constexpr RECT panel{1000, 800, 7000, 4400}; // twips

// The draft's print in white on a dark panel with faint stripes.
std::shared_ptr<Picture> onDarkPanel(const PageDraft& draft, std::vector<RECT> whiteLines = {},
                                     std::vector<RECT> blackBars = {}) {
    return painted(*scanOf(draft), [&](int x, int y, int grey) {
        const POINT place{x * 1440 / dpi, y * 1440 / dpi};
        const auto isAt = [&](const RECT& area) { return PtInRect(&area, place); };
        return std::ranges::any_of(blackBars, isAt)    ? 0
               : std::ranges::any_of(whiteLines, isAt) ? 255
               : isAt(panel)                           ? std::max(255 - grey, x % 12 < 6 ? 50 : 90)
                                                       : grey;
    });
}

std::vector<RECT> lightLinesOn(const std::shared_ptr<Picture>& picture) {
    return KernelFindUnreadLetters(*picture, {}).lightLines;
}

TEST(LightLines, AreFoundHoweverCloseTheyStand) {
    PageDraft draft({8000, 5200});
    for (int i = 0; i < 8; ++i)
        draft.text({1600, 1300 + 230 * i, 6900, 1600 + 230 * i}, u"231 Priory Avenue, Leamouth", {11});
    EXPECT_EQ(lightLinesOn(onDarkPanel(draft)).size(), 8u);
}

TEST(LightLines, AreFoundWhereALineCrossesOrUnderlinesThem) {
    PageDraft draft({8000, 5200});
    draft.text({1600, 1300, 6900, 1700}, u"14 Tanner Row, Oakhampton", {12});
    const RECT crossing{1000, 1460, 7000, 1485}, underlining{1600, 1535, 6000, 1560};
    for (const RECT& line : {crossing, underlining}) {
        const std::vector<RECT> lines = lightLinesOn(onDarkPanel(draft, {line}));
        ASSERT_EQ(lines.size(), 1u) << line.top;
        EXPECT_GT(widthOf(lines[0]), 2000);
        EXPECT_LT(heightOf(lines[0]), 600);
    }
}

TEST(LightLines, AreNoneBetweenBlackBars) {
    const RECT upper{1600, 1300, 5000, 1600}, lower{1600, 1700, 5000, 2000};
    EXPECT_TRUE(lightLinesOn(onDarkPanel(PageDraft({8000, 5200}), {}, {upper, lower})).empty());
}

} // namespace
