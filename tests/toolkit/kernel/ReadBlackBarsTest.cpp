// Pages from which words were redacted: loaded again, or printed and scanned.
#include "tests/toolkit/kernel/Scans.h"
#include "toolkit/kernel/FindZones.h"
#include "toolkit/kernel/reading/ink/BlackBars.h"
#include "toolkit/kernel/reading/ink/Shades.h"

#include <random>

namespace {

using namespace store;
using namespace scans;

// The lines of a text, which may go on in the next one.
void addPlacesOf(const std::u16string& text, const NodeRef& node, std::vector<RECT>& places) {
    for (const NodeRef& child : node->children)
        addPlacesOf(text, child, places);
    for (const ParagraphRef& paragraph : node->paragraphs) {
        const auto& letters = paragraph->letters;
        auto letter = std::search(letters.begin(), letters.end(), text.begin(), text.end(),
                                  [](const LLELetter& each, char16_t unit) { return each.unit == unit; });
        for (size_t i = 0; i < text.size() && letter != letters.end(); ++i, ++letter) {
            if (i == 0 || letter->place.left < places.back().left)
                places.push_back(letter->place);
            UnionRect(&places.back(), &places.back(), &letter->place);
        }
    }
}

std::shared_ptr<Picture> redacted(const PageDraft& draft, const std::vector<std::u16string>& texts,
                                  int margin = 0) {
    TextRef drawn;
    const auto scan = scanOf(draft, &drawn);
    std::vector<RECT> bars;
    for (const std::u16string& text : texts)
        addPlacesOf(text, drawn->body, bars);
    for (RECT& bar : bars)
        bar = platform::grown(bar, margin);
    return scan->blackened(bars);
}

std::shared_ptr<Picture> asItIs(const Picture& page) { return page.blackWhite(); }

// As a scanner sees the printed page.
std::shared_ptr<Picture> scannedAgain(const Picture& page) {
    const Pixels soft = reading::smoothed(page.pixels().inDepth(8).rotated(0.012));
    std::minstd_rand grain;
    return painted(*Picture::from(soft, dpi, dpi),
                   [&](int, int, int grey) { return 30 + grey * 4 / 5 + int(grain() % 12); });
}

std::shared_ptr<Picture> inColour(const Picture& page) {
    return shaded(page.pixels(), [](int grey, double, double) {
        return RGB(grey, std::max(0, grey - 8), std::max(0, grey - 30));
    });
}

TEST(ReadBlackBars, SpoilNoWordBesideThem) {
    PageDraft draft({7400, 2800});
    draft.text({300, 300, 7100, 1300}, u"familiar Margaret Castellane Lindqvist\nbetween Lindqvist",
               {.points = 13});
    draft.text({300, 1500, 7100, 2500}, u"copied Lindqvist\nCastellane Howard Lindqvist", {.points = 13});
    const auto page = redacted(draft, {u"Margaret Castellane Lindqvist", u"Howard Lindqvist", u"Lindqvist"});
    for (const auto& seen : {asItIs, scannedAgain, inColour})
        for (const bool missesNothing : {false, true}) {
            ReadingJob job = jobFor(seen(*page));
            job.expected.textOnPictures = missesNothing;
            EXPECT_EQ(wordsOf(read(job)), "familiar|between|copied|Castellane") << missesNothing;
        }
}

// Those of two lines touch each other. The last one goes on in the next line.
TEST(ReadBlackBars, PartNeitherLinesNorParagraphs) {
    const std::vector<std::u16string> texts{u"more delicate", u"edges, and some of the pages",
                                            u"nobody has read for many"};
    PageDraft draft({9000, 3000});
    draft.text({600, 600, 8400, 2400}, prose, arial);
    std::u16string rest = prose;
    for (const std::u16string& text : texts)
        rest.erase(rest.find(text), text.size() + 1);
    const auto page = redacted(draft, texts, 20);
    for (const auto& seen : {asItIs, scannedAgain}) {
        const auto picture = seen(*page);
        EXPECT_EQ(wordsOf(read(jobFor(picture))), platform::toUtf8(rest));
        const auto zones = KernelFindZones(*picture);
        ASSERT_EQ(zones.size(), 1u);
        EXPECT_EQ(zones[0].type, HM::ZT_TEXT);
    }
}

TEST(BlackBars, AreNoOtherBlackThings) {
    PageDraft draft({9000, 7000});
    draft.text({600, 600, 8400, 2000}, u"HILLTOP", {60, true, false, u"Arial"});
    draft.text({600, 2600, 8400, 4000}, prose, arial);
    draft.text({600, 5100, 8400, 5500}, u"Opening hours", {14, true, false, u"Arial"});
    const auto scan = scanOf(draft);
    const RECT rule{600, 2200, 8400, 2310}, panel{500, 5000, 8500, 5600}, bullet{300, 2660, 440, 2800},
        margin{0, 0, 9000, 250}, bar{2000, 4300, 3500, 4550};
    const auto isAt = [&](const RECT& area, int x, int y) {
        const RECT place = scan->inPixels(area);
        return x >= place.left && x < place.right && y >= place.top && y < place.bottom;
    };
    for (const bool hasBar : {false, true}) {
        const auto page = painted(*scan, [&](int x, int y, int grey) {
            const bool isBlack =
                isAt(rule, x, y) || isAt(bullet, x, y) || isAt(margin, x, y) || (hasBar && isAt(bar, x, y));
            return isBlack ? 0 : isAt(panel, x, y) ? 255 - grey : grey;
        });
        const Pixels bars = reading::barsBesidePrint(reading::Cutout(*page));
        EXPECT_EQ(reading::blobsOf(bars).size(), size_t(hasBar));
    }
}

// Nor are their dashes, the foot of a "2" and the strokes of "M" and "W", on a page of small print.
TEST(BlackBars, AreNoStrokesOfLargeTitles) {
    for (const char16_t* const title : {u"22 July \u2013 27 July", u"WILLIAM & MARY", u"-18 \u00B0C, Room 2"})
        for (const char16_t* const font : {u"Arial", u"Times New Roman"}) {
            PageDraft draft({9000, 7000});
            draft.text({400, 400, 8800, 2800}, title, {54, true, false, font});
            draft.text({600, 3200, 8400, 6600}, prose, {9, false, false, u"Times New Roman"});
            const Pixels bars = reading::barsBesidePrint(reading::Cutout(*scanOf(draft)));
            EXPECT_EQ(bars.countInk(bars.bounds()), 0) << platform::toUtf8(title);
        }
}

} // namespace
