// Light print on dark grounds, as a redaction's second look finds it.
#include "toolkit/kernel/UnreadLetters.h"

#include "platform/core/Rectangles.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/PageDraft.h"

#include <gtest/gtest.h>

#include <functional>

namespace {

using namespace store;
using platform::heightOf, platform::widthOf;

constexpr int dpi = 200;
constexpr RECT panel{1000, 800, 7000, 4400}; // twips

RECT inPixels(const RECT& place) {
    return {place.left * dpi / 1440, place.top * dpi / 1440, place.right * dpi / 1440,
            place.bottom * dpi / 1440};
}

// The draft's print in white on a dark panel with faint stripes.
std::shared_ptr<Picture> onDarkPanel(const PageDraft& draft, std::initializer_list<RECT> whiteLines = {},
                                     std::initializer_list<RECT> blackBars = {}) {
    std::shared_ptr<Picture> drawn;
    KernelComposePage(*draft.finish(), dpi, drawn);
    const Pixels page = drawn->pixels().inDepth(8);
    std::vector<uint8_t> rows(size_t(page.width()) * size_t(page.height()));
    page.toRows(rows.data(), size_t(page.width()));
    const auto fill = [&](const RECT& place, const std::function<int(int before, int x)>& shade) {
        const RECT area = inPixels(place);
        for (int y = area.top; y < area.bottom; ++y)
            for (int x = area.left; x < area.right; ++x) {
                uint8_t& pixel = rows[size_t(y) * size_t(page.width()) + size_t(x)];
                pixel = uint8_t(shade(pixel, x));
            }
    };
    fill(panel, [](int ink, int x) { return std::max(255 - ink, x % 12 < 6 ? 50 : 90); });
    for (const RECT& line : whiteLines)
        fill(line, [](int, int) { return 255; });
    for (const RECT& bar : blackBars)
        fill(bar, [](int, int) { return 0; });
    return Picture::from(
        Pixels::fromRows(rows.data(), {page.width(), page.height()}, 8, size_t(page.width())), dpi, dpi);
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
