// Pictures of all kinds on a page, and the text beside them.
#include "toolkit/kernel/ReadPage.h"

#include "platform/core/Rectangles.h"
#include "platform/core/Text.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/FindZones.h"
#include "toolkit/kernel/PageDraft.h"
#include "toolkit/kernel/UnreadLetters.h"
#include "toolkit/kernel/reading/cutouts/CutoutReader.h"
#include "toolkit/kernel/reading/ink/Photographs.h"
#include "toolkit/kernel/reading/ink/RuleLines.h"
#include "toolkit/kernel/reading/ink/Shades.h"
#include "toolkit/kernel/reading/parts/Logos.h"
#include "toolkit/kernel/reading/parts/Pictures.h"
#include "toolkit/kernel/reading/tables/RuledTables.h"
#include "toolkit/kernel/reading/words/Confidence.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <optional>
#include <random>

namespace {

using namespace store;
using platform::areaOf, platform::common, platform::heightOf, platform::widthOf;

// Places are given in twips, 1440 to the inch, so a pixel of these scans is 7.2 twips wide.
constexpr int dpi = 200;

using Shade = std::function<std::optional<int>(double x, double y)>; // of a unit square; none: paper

// The greys stay between 110 - 70 - 40 = 0 and 110 + 70 + 40 = 220. They fit a byte, never reach
// the white of paper, and there is a value for every point, so that callers may dereference the
// result.
Shade photograph() {
    return [](double x, double y) {
        return int(110 + 70 * std::sin(9 * x + 4 * y) + 40 * std::cos(23 * y * x));
    };
}
// The disc touches the middle of each side of its place, and the corners stay paper. In a place
// that isn't square it becomes an oval.
Shade disc() {
    return [](double x, double y) {
        return std::hypot(x - 0.5, y - 0.5) < 0.5 ? std::optional(0) : std::nullopt;
    };
}
// One line that a pen draws up and down.
Shade signature() {
    // The middle of the line swings between 0.1 and 0.9 of the height. Thickness is measured
    // upright, so a steep stroke would look thin; the part with the cosine adds up to 0.075 where
    // the line is steep and keeps it in one piece.
    return [](double x, double y) {
        const double line = 0.5 + 0.4 * std::sin(31 * x) * std::cos(5 * x);
        return std::abs(y - line) < 0.04 + 0.25 * std::abs(std::cos(31 * x)) * 0.3 ? std::optional(20)
                                                                                   : std::nullopt;
    };
}

// The draft as a scan, with that drawn into the place.
std::shared_ptr<Picture> scanOf(const PageDraft& draft, const RECT& place, const Shade& shade) {
    // The draft is composed at the resolution of the scan, turned into rows of one grey byte per
    // pixel, and painted over before it becomes a picture again. The rows have no padding, so the
    // width is also the distance from row to row.
    std::shared_ptr<Picture> drawn;
    KernelComposePage(*draft.finish(), dpi, drawn);
    const Pixels page = drawn->pixels().inDepth(8);
    std::vector<uint8_t> rows(size_t(page.width()) * size_t(page.height()));
    page.toRows(rows.data(), size_t(page.width()));
    // The division cuts off fractions: the photograph at 800, 1500, 3800, 3900 covers the pixels
    // from 111, 208 up to 527, 541. The place has to lie on the page, as nothing clips it.
    const RECT area{place.left * dpi / 1440, place.top * dpi / 1440, place.right * dpi / 1440,
                    place.bottom * dpi / 1440};
    // An empty place gives no turns of the loop, which is how tests get a scan of the draft alone,
    // whatever shade they pass. The condition asks whether there is a value, so black, which is 0,
    // is painted too. A painted point replaces what was printed there.
    for (int y = area.top; y < area.bottom; ++y)
        for (int x = area.left; x < area.right; ++x)
            if (const auto grey = shade(double(x - area.left) / (area.right - area.left),
                                        double(y - area.top) / (area.bottom - area.top)))
                rows[size_t(y) * size_t(page.width()) + size_t(x)] = uint8_t(*grey);
    return Picture::from(
        Pixels::fromRows(rows.data(), {page.width(), page.height()}, 8, size_t(page.width())), dpi, dpi);
}

// The greys that the draft prints there, for a unit square.
std::function<int(double x, double y)> printOf(const PageDraft& draft, const RECT& place) {
    // A shade covers the print under it, so a test that wants letters on a picture has to mix them
    // in from here. The function keeps the pixels of the composed page, and may be called after
    // the draft is gone.
    std::shared_ptr<Picture> printed;
    KernelComposePage(*draft.finish(), dpi, printed);
    return [letters = printed->pixels().inDepth(8), place](double x, double y) {
        // The way back from the unit square to twips, and then to the nearest pixel. On grey
        // pixels the red part is the grey.
        const double left = place.left + x * (place.right - place.left),
                     top = place.top + y * (place.bottom - place.top);
        return int(GetRValue(letters.colourAt(int(left * dpi / 1440 + 0.5), int(top * dpi / 1440 + 0.5))));
    };
}

NodeRef read(std::shared_ptr<Picture> scan) {
    const ReadingResult result =
        KernelReadPage(ReadingJob(std::move(scan), {}, true, 0), [](int) { return true; });
    // Without a text the callers get an empty node, so that their expectations fail instead of a
    // null access.
    return result.text ? result.text->body : std::make_shared<TextNode>();
}

// Looks at the direct children of the body and keeps their order.
std::vector<NodeRef> partsOf(const NodeRef& body, LayoutKind kind) {
    std::vector<NodeRef> parts;
    std::ranges::copy_if(body->children, std::back_inserter(parts),
                         [&](const NodeRef& node) { return node->kind == kind; });
    return parts;
}

// Takes the text boxes alone; words in tables or pictures don't appear.
std::string wordsOf(const NodeRef& body) { // paragraphs, parted by '|'
    std::u16string text;
    for (const NodeRef& box : partsOf(body, LayoutKind::TextBox))
        for (const ParagraphRef& paragraph : box->paragraphs) {
            // The bar depends on whether there is text so far, so empty paragraphs at the start
            // leave none, while a later one shows as two bars in a row.
            text += text.empty() ? u"" : u"|";
            for (const LLELetter& letter : paragraph->letters)
                text += letter.unit;
        }
    return platform::toUtf8(text);
}

// How much of the place the picture covers, and it of the picture, at least.
double likeness(const RECT& picture, const RECT& place) {
    // Dividing by the larger area punishes a picture that is too large as well as one that is too
    // small. For a place of 3000 x 2400, a picture 100 wider gives 3000 / 3100 = 0.97, and one 200
    // wider 0.94, which fails a limit of 0.95.
    return double(areaOf(common(picture, place))) / double(std::max(areaOf(picture), areaOf(place)));
}

// Lines of prose around a photograph at the left.
constexpr RECT photo{800, 1500, 3800, 3900};
PageDraft proseAroundPhoto() {
    PageDraft draft({10000, 7000});
    // The top is a copy, so each call counts from its own start. Lines follow every 300 twips.
    const auto lines = [&](int left, int top, std::initializer_list<const char16_t*> texts) {
        for (const char16_t* text : texts) {
            draft.text({left, top, 9900, top + 280}, text, {12});
            top += 300;
        }
    };
    lines(800, 700,
          {u"The harbour office keeps a book in which every boat is entered on the day of its arrival",
           u"together with the name of its captain, the number of its people and the goods that it"});
    // Nine narrow lines with tops from 1300 to 3700 pass the photograph, 250 twips from its right
    // edge. The sentence runs on from the full lines above and into those below, without a sign of
    // a new paragraph.
    lines(4050, 1300,
          {u"brings. The first pages were written when the quay had just",
           u"been finished and the light on the northern pier burned for the",
           u"first time. Whoever wants to know which captains brought",
           u"timber, salt or herring only has to turn the leaves of this old",
           u"book. In winter the entries grow short, for the ice kept most",
           u"ships away, and some weeks have no line at all. The volume",
           u"ends in summer with a note that the new register is kept in",
           u"the town hall, where visitors may see it on any Tuesday if",
           u"they ring the bell beside the green door and wait until some"});
    lines(800, 4000,
          {u"kind person comes to open. A copy was made for the museum by two pupils of the school,",
           u"who needed three years and eleven pencils for it and were very proud when it was done."});
    return draft;
}

TEST(ReadPictures, TextFlowsAroundAPhotographAsOneParagraph) {
    const NodeRef body = read(scanOf(proseAroundPhoto(), photo, photograph()));
    const auto pictures = partsOf(body, LayoutKind::Picture), texts = partsOf(body, LayoutKind::TextBox);
    ASSERT_EQ(pictures.size(), 1u);
    EXPECT_GT(likeness(pictures[0]->shape.bound, photo), 0.95);
    ASSERT_EQ(texts.size(), 1u) << wordsOf(body);
    EXPECT_EQ(texts[0]->paragraphs.size(), 1u) << wordsOf(body);
    // The text must keep clear of the photograph by the shape of its box and not by an indent of
    // the paragraph.
    EXPECT_EQ(texts[0]->paragraphs[0]->format.left, 0);
    // The photograph is made smaller by 100 twips on each side, so a slight overlap at its edges
    // is allowed.
    EXPECT_FALSE(texts[0]->shape.IsIntersect(platform::grown(photo, -100)));
}

TEST(ReadPictures, ZonesAreFoundAroundAPhotographToo) {
    const auto scan = scanOf(proseAroundPhoto(), photo, photograph());
    // Twice the pixels at twice the resolution cover the same place in twips, so the same
    // expectations hold for both scans.
    const auto fine = store::Picture::from(scan->pixels().scaled({2 * scan->width(), 2 * scan->height()}),
                                           2 * scan->xDpi, 2 * scan->yDpi); // is looked at in fewer pixels
    for (const auto& page : {scan, fine}) {
        const auto zones = KernelFindZones(*page);
        const auto picture = std::ranges::find(zones, HM::ZT_PICTURE, &ZoneData::type);
        ASSERT_NE(picture, zones.end());
        EXPECT_GT(likeness(picture->shape.bound, photo), 0.95);
        // The picture has to stay a plain rectangle; it is the text that flows around.
        EXPECT_FALSE(picture->shape.IsIrregular());
    }
}

// It has no more shades than a tinted panel.
TEST(ReadPictures, APalePhotographOfWoodIsFoundAndATintedPanelIsNone) {
    // The fixed seed gives the same grain in every run.
    std::mt19937 random(1);
    // Greys from 193 to 221. The grain below has 200 to 215 and the slope 195 to 219, so neither
    // the brightness nor the number of shades can tell them apart, but the pattern can.
    const auto wood = [](double x, double y) {
        return int(207 + 14 * std::sin(50 * y + 7 * std::sin(5 * x)) * std::cos(11 * x));
    };
    // A black rim takes 0.006 of the width and height at each side, which is about two pixels
    // here. It must not hide the wood within.
    const auto framed = [&](double x, double y) {
        return std::max(std::abs(x - 0.5), std::abs(y - 0.5)) > 0.494 ? 0 : wood(x, y);
    };
    const auto grain = [&](double, double) { return int(200 + random() % 16); };
    const auto slope = [](double x, double y) { return int(195 + 14 * x + 10 * y); };
    PageDraft draft({10000, 7000});
    draft.text({1000, 2000, 3700, 2400}, u"Nr. 7", {12});
    // The darker of the two greys lets the letters show on the wood. With print on it, the same
    // ground counts as a panel and no longer as a photograph.
    const auto printed = [&, print = printOf(draft, photo)](double x, double y) {
        return std::min(wood(x, y), print(x, y));
    };
    struct {
        const char* name;
        Shade shade;
        bool isFound;
    } const cases[]{{"wood", wood, true},
                    {"framed", framed, true},
                    {"grain", grain, false},
                    {"slope", slope, false},
                    {"print", printed, false}};
    for (const auto& each : cases) {
        // The search for photographs runs by itself here, without the reading of the page.
        const auto found =
            reading::findPhotographs(reading::Cutout(*scanOf(proseAroundPhoto(), photo, each.shade)));
        EXPECT_EQ(found.size(), each.isFound ? 1u : 0u) << each.name;
    }
}

// Its lines lie so close together that they fill an area.
TEST(ReadPictures, SmallPrintOnAScanThatStatesAFalseResolutionIsNoPhotograph) {
    PageDraft draft({10000, 12000});
    for (int top = 1000; top < 10000; top += 200)
        draft.text(
            {800, top, 9900, top + 200},
            u"The harbour office keeps a book in which every boat is entered on the day of its arrival", {8});
    // The place is empty, so the disc isn't drawn and the page holds nothing but print.
    const Pixels page = scanOf(draft, {}, disc())->pixels();
    // The pixels were made at 200 dpi but are said to have 1200, so the letters of 8 points seem
    // to have 8 / 6 = 1.3. Any measure taken from the resolution is wrong by that factor.
    EXPECT_TRUE(reading::findPhotographs(reading::Cutout(*Picture::from(page, 6 * dpi, 6 * dpi))).empty());
}

TEST(ReadPictures, WhatLiesInAWhiteRingOnAPhotographIsNoneByItself) {
    // The ring of 250 is nearly white and parts the photograph into a middle and a surrounding
    // piece.
    const auto cup = [](double x, double y) {
        const double distance = std::hypot(x - 0.5, y - 0.5);
        return distance > 0.28 && distance < 0.36 ? 250 : *photograph()(x, y);
    };
    const reading::Cutout sheet(*scanOf(proseAroundPhoto(), photo, cup));
    // The first search still sees the two pieces; the full one has to drop the inner, since it
    // lies within the other.
    EXPECT_EQ(reading::photographsOn(sheet.grey, dpi).size(), 2u);
    EXPECT_EQ(reading::findPhotographs(sheet).size(), 1u);
}

TEST(ReadPictures, ALogoBesideANameIsNoLetterOfIt) {
    // A black disc about as high as the two lines beside it, and so easily taken for a round
    // letter or a bullet in front of the name.
    constexpr RECT logo{800, 500, 1500, 1200};
    PageDraft draft({10000, 4000});
    draft.text({1750, 500, 9000, 900}, u"Lindqvist Ropes", {18, true, false, u"Arial"});
    draft.text({1750, 940, 9000, 1200}, u"Quay Street 14, Northfield", {9, false, false, u"Arial"});
    draft.text({800, 2000, 9000, 2300}, u"Dear Mrs Whitby, your boat has been repaired.", {12});
    const NodeRef body = read(scanOf(draft, logo, disc()));
    ASSERT_EQ(partsOf(body, LayoutKind::Picture).size(), 1u);
    EXPECT_GT(likeness(partsOf(body, LayoutKind::Picture)[0]->shape.bound, logo), 0.85);
    const std::string words = wordsOf(body);
    // Nothing may stand before the name, which a disc read as a letter would do.
    EXPECT_TRUE(words.starts_with("Lindqvist Ropes|Quay Street 14, Northfield")) << words;
}

TEST(ReadPictures, TheSolidLettersOfABoldTitleAreNoLogos) {
    PageDraft draft({12000, 3000});
    // At 30 points in bold, the letters are solid pieces of ink of the size of small logos. None
    // may become a picture or be missing from the words.
    draft.text({800, 500, 11900, 1500}, u"Art of Small Harbours", {30, true, false, u"Times New Roman"});
    const NodeRef body = read(scanOf(draft, {}, disc()));
    EXPECT_TRUE(partsOf(body, LayoutKind::Picture).empty());
    EXPECT_EQ(wordsOf(body), "Art of Small Harbours");
}

// It stays a picture otherwise.
TEST(ReadPictures, ASearchThatMustMissNothingFindsALightNameInALogo) {
    PageDraft draft({11900, 5000});
    draft.text({1500, 1000, 5000, 1600}, u"Castellane", {.points = 18});
    draft.text({1000, 2500, 10900, 4500}, u"We have looked at the papers again and can say what comes next.",
               {.points = 12});
    const RECT place{1000, 600, 4400, 1800};
    // The print is turned round: paper of 255 becomes 255 - 255 = 0, raised to 60 for the ground,
    // and black letters become 255. Outside the oval the page stays as it is.
    const auto oval = [print = printOf(draft, place)](double x, double y) {
        return std::hypot(x - 0.5, y - 0.5) < 0.5 ? std::optional(std::max(60, 255 - print(x, y)))
                                                  : std::nullopt;
    };
    // Both runs read the same scan, so the difference in the result comes from textOnPictures
    // alone.
    for (const bool missesNothing : {false, true}) {
        ReadingJob job(scanOf(draft, place, oval), {}, true, 0);
        job.expected.textOnPictures = missesNothing;
        const ReadingResult result = KernelReadPage(job, [](int) { return true; });
        ASSERT_TRUE(result.text);
        EXPECT_EQ(wordsOf(result.text->body).find("Castellane") != std::string::npos, missesNothing);
    }
}

// The ground is so dark beside the name that only black tells it from the letters.
TEST(ReadPictures, SuchASearchFindsABlackNameOnAMiddlingPhotographToo) {
    PageDraft draft({11900, 7000});
    draft.text({1600, 1300, 6000, 2000}, u"Sandiford", {24, true, false, u"Arial"});
    draft.text({1000, 5000, 10900, 6500}, u"We have looked at the papers again and can say what comes next.",
               {.points = 12});
    const RECT place{1000, 800, 7000, 4400};
    // The ground varies between 130 - 55 = 75 and 130 + 55 = 185, and the darker grey wins, so the
    // letters stay black. A limit that suits the light parts would take the dark parts for ink.
    const auto shade = [print = printOf(draft, place)](double x, double y) {
        return std::min(print(x, y), int(130 + 40 * std::sin(7 * x + 5 * y) + 15 * std::cos(19 * y)));
    };
    ReadingJob job(scanOf(draft, place, shade), {}, true, 0);
    job.expected.textOnPictures = true;
    const ReadingResult result = KernelReadPage(job, [](int) { return true; });
    ASSERT_TRUE(result.text);
    EXPECT_NE(wordsOf(result.text->body).find("Sandiford"), std::string::npos) << wordsOf(result.text->body);
}

// It must be found letter by letter, dots too, and nothing else may pass for it.
TEST(ReadPictures, SuchASearchFindsALightLineOnADarkPhotograph) {
    PageDraft draft({11900, 7000});
    draft.text({1600, 1300, 6900, 1700}, u"i.castellane@post.example", {.points = 12});
    draft.text({1000, 5000, 10900, 6500}, u"We have looked at the papers again and can say what comes next.",
               {.points = 12});
    const RECT place{1000, 800, 7000, 4400};
    // The ground lies between 5 and 115. Below, the lighter grey wins over it, which leaves white
    // letters on the photograph.
    const auto dark = [](double x, double y) {
        return int(60 + 40 * std::sin(7 * x + 5 * y) + 15 * std::cos(19 * y));
    };
    const auto scan = scanOf(draft, place, [&, print = printOf(draft, place)](double x, double y) {
        return std::max(255 - print(x, y), dark(x, y));
    });
    ReadingJob job(scan, {}, true, 0);
    job.expected.textOnPictures = true;
    const ReadingResult result = KernelReadPage(job, [](int) { return true; });
    ASSERT_TRUE(result.text);
    const std::string words = wordsOf(result.text->body);
    // One missing dot or one letter too many in the address fails this.
    EXPECT_NE(words.find("i.castellane@post.example"), std::string::npos) << words;

    // The search for unread letters is asked directly too, with no lines given as read. It must
    // report one light line, whose centre lies in the box of the address, in twips.
    const std::vector<RECT> lines = KernelFindUnreadLetters(*scan, {}).lightLines;
    ASSERT_EQ(lines.size(), 1u);
    const POINT middle = platform::centreOf(lines[0]);
    EXPECT_TRUE(middle.x > 1600 && middle.x < 6900 && middle.y > 1300 && middle.y < 1700);
    // The same ground without letters, to show that the light patches of the photograph don't make
    // a line.
    EXPECT_TRUE(KernelFindUnreadLetters(*scanOf(draft, place, dark), {}).lightLines.empty());
}

TEST(ReadPictures, ASignatureStaysOneAndLargePrintStaysText) {
    // The signature has a gap of its own between two lines of text. At 30 points the heading above
    // is large print, which must not be taken for a drawing in its turn.
    constexpr RECT place{900, 1900, 3900, 2700};
    PageDraft draft({10000, 5000});
    draft.text({800, 500, 9000, 1200}, u"LINDQVIST", {30, true, false, u"Arial"});
    draft.text({800, 1400, 9000, 1700}, u"We shall repair your boat next week. Yours sincerely,", {12});
    draft.text({800, 3000, 9000, 3300}, u"Anna Pell, Head of the Yard", {12});
    const NodeRef body = read(scanOf(draft, place, signature()));
    EXPECT_EQ(partsOf(body, LayoutKind::Picture).size(), 1u);
    // The comparison is exact, so letters read out of the strokes would fail it as much as a
    // missing line.
    EXPECT_EQ(wordsOf(body),
              "LINDQVIST|We shall repair your boat next week. Yours sincerely,|Anna Pell, Head of the Yard");
}

TEST(ReadPictures, TouchingLettersOfATitleAreNoSignature) {
    // The place is 15 twips high and covers the pixel rows 131 to 133. The rows have y of 0, 1/3
    // and 2/3, so one row alone is inked. That thin line, from pixel 416 to 597, joins
    // neighbouring letters into one wide piece, as a signature would be.
    const Shade touch = [](double, double y) { return y > 0.5 ? std::optional(20) : std::nullopt; };
    PageDraft draft({10000, 4000});
    draft.text({800, 400, 9000, 1300}, u"School report", {34, false, false, u"Times New Roman"});
    draft.text({800, 1800, 9000, 2100}, u"Emma has a fine hand for drawing and repairs boats.", {12});
    const NodeRef body = read(scanOf(draft, {3000, 950, 4300, 965}, touch));
    EXPECT_EQ(wordsOf(body), "School report|Emma has a fine hand for drawing and repairs boats.");
}

TEST(ReadPictures, TheLoopsOfASignatureLeaveTheLinesThatTheyTouch) {
    PageDraft draft({10000, 4000});
    draft.text({800, 500, 9000, 800}, u"We shall repair your boat next week. Yours sincerely,", {12});
    draft.text({800, 1500, 9000, 1800}, u"Anna Pell, Head of the Yard", {12});
    // The place reaches from 480 to 1780 and so into both lines of text. The strokes cross the
    // first line from 4000 on, so it is checked by its beginning, and the last line by its whole
    // wording.
    const NodeRef body = read(scanOf(draft, {4000, 480, 7000, 1780}, signature()));
    EXPECT_EQ(partsOf(body, LayoutKind::Picture).size(), 1u);
    const std::string words = wordsOf(body);
    EXPECT_TRUE(words.starts_with("We shall repair your")) << words;
    EXPECT_TRUE(words.ends_with("|Anna Pell, Head of the Yard")) << words;
}

TEST(ReadPictures, ANameStaysThoughMostOfItsLettersAreTouchedByThePen) {
    PageDraft draft({10000, 4000});
    draft.text({800, 500, 9000, 800}, u"We shall repair your boat next week. Yours sincerely,", {12});
    draft.text({800, 1500, 9000, 1800}, u"Hal Mixton", {12});
    // The upper 0.8 of the place holds a signature, ending at about 1474, just above the name.
    // Below it a thin upright stroke and a level one at 0.97, which is about 1607 on the page, run
    // through the letters.
    const Shade withFlourish = [](double x, double y) {
        return y < 0.8                                                 ? signature()(x, y / 0.8)
               : std::abs(x - 0.1) < 0.01 || std::abs(y - 0.97) < 0.01 ? std::optional(20)
                                                                       : std::nullopt;
    };
    EXPECT_EQ(wordsOf(read(scanOf(draft, {1050, 850, 1900, 1630}, withFlourish))),
              "We shall repair your boat next week. Yours sincerely,|Hal Mixton");
}

// A row on tinted ground is one piece, as a signature is.
TEST(ReadPictures, AMeshIsNoSignature) {
    PageDraft draft({10000, 4000});
    draft.text({800, 500, 9000, 800}, u"We shall repair your boat next week. Yours sincerely,", {12});
    // Two sets of slanting lines cross and hang together as one piece. The added 9 keeps the
    // second sum from falling below 0, where fmod would give negative values that always count as
    // ink. Between the lines the mesh is white and not empty.
    const Shade mesh = [](double x, double y) {
        return std::fmod(60 * x + 9 * y, 1) < 0.4 || std::fmod(9 + 60 * x - 9 * y, 1) < 0.4 ? 0 : 255;
    };
    // The signature in the same place is the counterpart: without it, a search that finds nothing
    // at all would pass.
    for (const bool isMesh : {true, false}) {
        const reading::Cutout sheet(*scanOf(draft, {900, 1500, 3900, 2800}, isMesh ? mesh : signature()));
        // The functions passed in read no lines and answer false, so the ink alone decides here.
        const reading::Signatures found = reading::findSignatures(
            sheet, reading::RuleLines(sheet.grey, sheet.ink, sheet.dpi),
            [](const auto&, auto) { return std::vector<reading::Line>(); },
            [](const auto&) { return false; });
        EXPECT_EQ(found.places.empty(), isMesh);
    }
}

// Reading all of a photograph that was saved as black dots takes minutes, in vain.
TEST(ReadPictures, AFewLinesTellGrainFromSmallPrint) {
    // The sentence is repeated 200 times to fill the box with print. Size and resolution vary, as
    // they decide how many pixels a letter has.
    const auto printed = [](SIZE size, int points, int resolution) {
        std::u16string prose;
        for (int i = 0; i < 200; ++i)
            prose +=
                u"The harbour office keeps a book in which every boat is entered on the day of its arrival. ";
        PageDraft draft(size);
        draft.text({300, 300, size.cx - 300, size.cy - 300}, prose, {points});
        std::shared_ptr<Picture> print;
        KernelComposePage(*draft.finish(), resolution, print);
        return print;
    };
    const auto grain = [] {
        constexpr int side = 520;
        // The generator starts from its default seed, so the dots are the same in each run. About
        // half of them are black, without any order.
        std::minstd_rand random;
        std::vector<uint8_t> rows(side * side);
        for (uint8_t& pixel : rows)
            pixel = random() % 2 ? 0 : 255;
        return Picture::from(Pixels::fromRows(rows.data(), {side, side}, 8, side), 96, 96);
    };
    // Two steps are tested. The quick look at the ink may suspect small print as well: 8 points at
    // 96 dpi are less than 11 pixels. Then the confidence of the reader has to tell it from grain.
    // Ordinary print must not be suspected at all.
    const struct {
        const char* name;
        std::shared_ptr<Picture> picture;
        bool mayBeGrain, isText;
    } cases[] = {{"ordinary print", printed({6000, 4000}, 11, 200), false, true},
                 {"small print of few pixels", printed(pageA4, 8, 96), true, true},
                 {"grain", grain(), true, false}};
    for (const auto& each : cases) {
        const reading::Cutout page(*each.picture);
        EXPECT_EQ(reading::mayBeGrain(page.ink), each.mayBeGrain) << each.name;
        reading::CutoutReader reader(page, {"eng"}, [](int) { return true; });
        EXPECT_EQ(reader.uprightConfidence()(page) >= reading::sureText, each.isText) << each.name;
    }
}

// Each place that looks penned is read. Of an ornamented page that would take minutes.
TEST(ReadPictures, WhatFillsAPageIsNoHandwriting) {
    PageDraft draft({12000, 16000});
    draft.text({800, 300, 11000, 600}, u"We shall repair your boat next week. Yours sincerely,", {12});
    // The place grows with the number of columns, so a signature has the same size in both cases,
    // about 1020 x 608 twips.
    for (const int columns : {1, 6}) {
        const Shade rows = [&](double x, double y) {
            // Splits the place into cells, twelve down, and draws one signature into the upper
            // left part of each. The division by 0.6 and 0.5 stretches that part to a whole unit
            // square.
            const double across = std::fmod(x * columns, 1), down = std::fmod(y * 12, 1);
            return across < 0.6 && down < 0.5 ? signature()(across / 0.6, down / 0.5) : std::nullopt;
        };
        const reading::Cutout sheet(*scanOf(draft, {800, 900, 800 + 1700 * columns, 15500}, rows));
        // Counts how often the search asks for a place to be read, as that is what costs the time.
        size_t read = 0;
        const reading::Signatures found = reading::findSignatures(
            sheet, reading::RuleLines(sheet.grey, sheet.ink, sheet.dpi),
            [&](const auto&, auto) { return ++read, std::vector<reading::Line>(); },
            [](const auto&) { return false; });
        // One column has 12 signatures, which are all kept. Six columns have 72, and then none may
        // be kept.
        EXPECT_EQ(found.places.size(), columns == 1 ? 12u : 0u);
        // With 72 this means that not one was read: the search has to give up before reading and
        // not after it.
        EXPECT_EQ(read, found.places.size());
    }
}

// Page analysis takes a text on shaded paper for a picture.
TEST(ReadPictures, WhatHoldsHardlyMoreThanLettersIsNoPicture) {
    PageDraft draft({10000, 4000});
    draft.text({800, 500, 9000, 800}, u"We shall repair your boat next week. Yours sincerely,", {12});
    for (const bool isDrawn : {true, false}) {
        // The large drawing takes 7000 x 2400 twips and the small one 1500 x 600, which is hardly
        // more than the line of text has.
        const RECT place{2000, 1400, isDrawn ? 9000 : 3500, isDrawn ? 3800 : 2000};
        const reading::Cutout sheet(*scanOf(draft, place, signature()));
        // The block claims the whole sheet as a picture, so tidyPictures has to judge by the ink
        // within and not by the size of the block.
        std::vector<reading::OpticalReader::Block> blocks{
            {reading::OpticalReader::Block::Kind::Picture, sheet.frame}};
        reading::tidyPictures(blocks, sheet);
        EXPECT_EQ(blocks.size(), isDrawn ? 1u : 0u);
    }
}

// Page analysis takes it, with all that it surrounds, for a picture, which would lie on the text.
TEST(ReadPictures, TheDarkBorderOfAScanIsNoPictureInAPartOfThePageEither) {
    using Block = reading::OpticalReader::Block;
    constexpr RECT page{0, 0, 10000, 4000}, middle{2000, 1000, 8000, 3000};
    // Dark at the left, at the top and at the right, where the edge is slanted: it begins at 0.97
    // of the width at the top and at 0.95 at the bottom. The lower side stays open.
    const auto border = [](double x, double y) {
        return x < 0.03 || x + y / 50 > 0.97 || y < 0.05 ? std::optional(8) : std::nullopt;
    };
    // Neither the shade nor the text decides alone. The photograph stays with one line and goes
    // with four, whereas the drawing in the middle part keeps its place with four.
    const struct {
        const char* name;
        Shade shade;
        RECT part;
        int lines; // of the twenty that have room
        bool isPicture;
    } cases[] = {{"a border", border, page, 1, false},
                 {"a border round an empty part", border, page, 0, false},
                 {"a photograph with a title", photograph(), page, 1, true},
                 {"a drawing with a title", signature(), page, 1, true},
                 {"a dark page with a text", photograph(), page, 4, false},
                 {"a drawing with labels", signature(), middle, 4, true}};
    for (const auto& each : cases) {
        const reading::Cutout sheet(*scanOf(PageDraft({page.right, page.bottom}), page, each.shade));
        // The part is given in twips and has to be turned into pixels of the sheet before it can
        // be cut out. For the drawing with labels it is the middle of the page, otherwise the
        // whole.
        const reading::Cutout part = sheet.within(sheet.fromPage(each.part));
        const auto& [left, top, right, bottom] = part.frame;
        const int height = (bottom - top) / 20;
        Block text{Block::Kind::Text, part.frame};
        // A line is a twentieth of the height, with a gap as high after it. Four lines thus fill
        // the bands 0, 2, 4 and 6 of twenty.
        for (int i = 0; i < each.lines; ++i)
            text.lines.emplace_back().box = {left, top + 2 * i * height, right, top + (2 * i + 1) * height};
        std::vector<Block> blocks{{Block::Kind::Picture, part.frame}, text};
        reading::tidyPictures(blocks, part);
        // The text block stays in any case, even without lines, so 2 means that the picture was
        // kept and 1 that it was dropped.
        EXPECT_EQ(blocks.size(), each.isPicture ? 2u : 1u) << each.name;
    }
}

TEST(ReadPictures, APartKnowsWhereItsPageLies) {
    const reading::Cutout sheet(*scanOf(PageDraft({10000, 4000}), {}, disc()));
    const reading::Cutout part = sheet.within(RECT{300, 100, 900, 400});
    // Gives the edges of the page as seen from the upper left corner of the cutout, so the results
    // don't depend on where a frame has its origin.
    const auto place = [&](const reading::Cutout& cutout) {
        const RECT page = cutout.pageInPixels();
        return std::vector<LONG>{page.left - cutout.frame.left, page.top - cutout.frame.top,
                                 page.right - cutout.frame.left, page.bottom - cutout.frame.top};
    };
    const LONG width = widthOf(sheet.frame), height = heightOf(sheet.frame);
    EXPECT_EQ(place(sheet), (std::vector<LONG>{0, 0, width, height}));
    EXPECT_EQ(place(part), (std::vector<LONG>{-300, -100, width - 300, height - 100}));
    // The part is 600 x 300 pixels. A quarter turn clockwise takes a point x, y of it to 300 - y,
    // x. The page reaches from -100 to height - 100 downwards, which becomes 400 - height to 400
    // across, and its range across becomes the one downwards.
    EXPECT_EQ(place(part.turned(1)), (std::vector<LONG>{400 - height, -300, 400, width - 300}));
}

TEST(ReadPictures, LettersThatThePenTouchesAreTheNamesAndNotTheSignatures) {
    PageDraft draft({10000, 4000}), name({10000, 4000});
    draft.text({800, 500, 9000, 800}, u"We shall repair your boat next week. Yours sincerely,", {12});
    // The second draft has the name alone, at the same place on a page of the same size, so its
    // letters can be measured without the pen.
    for (PageDraft* each : {&draft, &name})
        each->text({800, 1500, 9000, 1800}, u"Hal Mixton", {12});
    const reading::Cutout sheet(*scanOf(draft, {700, 700, 1500, 1760}, signature()));
    const reading::Signatures found = reading::findSignatures(
        sheet, reading::RuleLines(sheet.grey, sheet.ink, sheet.dpi),
        [](const auto&, auto) { return std::vector<reading::Line>(); }, [](const auto&) { return false; });
    ASSERT_EQ(found.places.size(), 1u);
    // The boxes of the untouched letters are laid over the strokes that were found. Any ink there
    // would mean that a letter was given to the signature and would be lost to the name.
    for (const RECT& letter : reading::blobsOf(scanOf(name, {}, disc())->blackWhite()->pixels()))
        EXPECT_EQ(found.strokes.countInk(letter), 0) << letter.left;
}

TEST(ReadPictures, AnUnreadNameIsFoundUnderAPenByTheLettersOfOtherWords) {
    PageDraft draft({10000, 4000});
    draft.text({800, 500, 9000, 800}, u"We shall repair the boat on Monday, and mend the sail.", {12});
    draft.text({800, 900, 9000, 1200}, u"Then we paint her name on it. Yours sincerely,", {12});
    draft.text({800, 2200, 9000, 2500}, u"Hal Manton", {12});
    // These cover the two upper lines, which count as read. They supply the letters for
    // comparison: M, a, n, t and o of "Manton" all occur in them.
    const std::vector<RECT> lines{{700, 450, 9000, 850}, {700, 850, 9000, 1250}};
    const auto found = [&](const RECT& pen, std::vector<RECT> read) {
        return KernelFindUnreadLetters(*scanOf(draft, pen, signature()), read).touched.size();
    };
    // The first pen runs through the name at 2200 to 2500, the second ends 100 above it.
    const RECT through{1050, 1700, 3900, 2600}, above{1050, 1250, 3900, 2100};
    EXPECT_GT(found(through, lines), 2u);
    EXPECT_EQ(found(above, lines), 0u);
    // With the name among the lines that were read, nothing is left to report, though the pen
    // still crosses it.
    EXPECT_EQ(found(through, {lines[0], lines[1], {700, 2100, 3000, 2600}}), 0u);
}

// The turns of a zigzag look like a "v", but for its ends, and hatching that is darker in the middle like a
// line of letters.
TEST(ReadPictures, DrawingsHoldNoUnreadLetters) {
    PageDraft draft({10000, 4000});
    // A sentence full of "v" gives the search many samples of the very letter that the zigzag
    // resembles.
    draft.text({800, 500, 9000, 800}, u"We have never given seven vivid views of every valley.", {12});
    const Shade zigzag = [](double x, double y) { // of ten strokes
        // The place runs from 0 to 2 five times over the width. In its first half the line goes
        // one way, in the second it comes back, which makes ten strokes with sharp turns.
        const double place = std::fmod(10 * x, 2), line = place < 1 ? place : 2 - place;
        return std::abs(y - line) < 0.08 ? std::optional(20) : std::nullopt;
    };
    // Slanting lines, darker between 0.3 and 0.55 of the height, so that this band stands out like
    // a row of letters. A bar at the foot joins the lines.
    const Shade hatching = [](double x, double y) {
        const bool isDark = y > 0.3 && y < 0.55;
        return std::fmod(24 * x + 8 * y, 1) < 0.3 || y > 0.95 ? std::optional(isDark ? 20 : 90)
                                                              : std::nullopt;
    };
    const RECT read{700, 450, 9000, 850}, place{1050, 1700, 3150, 2200};
    for (const Shade& drawing : {zigzag, hatching})
        EXPECT_TRUE(KernelFindUnreadLetters(*scanOf(draft, place, drawing), {read}).touched.empty());
}

// Many languages have no dictionary here, and the library is less sure of a word that it doesn't know.
TEST(ReadPictures, ALargeUnknownWordIsATitleWhereItsLettersAreSure) {
    const auto isKept = [](float word, float letter) {
        std::vector<reading::Element> page(2);
        // The two lines of height 100 go to the first element and the one of 300 to the second, so
        // the word in question is three times as high as the other text on its page.
        for (const int height : {100, 100, 300}) {
            reading::Line line{.isMeasured = true};
            line.words.push_back({.confidence = word});
            for (const char16_t unit : std::u16string_view(u"Programm"))
                line.words[0].letters.push_back({unit, letter, {0, 0, 100, height}});
            page[height > 100].lines.push_back(line);
        }
        // The function knows no word, so the confidences and the height have to decide.
        reading::dropScrawls(page, [](const std::u16string&) { return false; });
        return page.size() == 2;
    };
    // The word may be unsure at 65 as long as its letters are sure at 96. A word at 43 or letters
    // at 70 are too little.
    EXPECT_TRUE(isKept(65, 96));
    EXPECT_FALSE(isKept(43, 96));
    EXPECT_FALSE(isKept(65, 70));
}

TEST(ReadPictures, ASearchThatMustMissNothingReadsTheNameUnderAPalerPen) {
    PageDraft draft({10000, 4000});
    draft.text({800, 500, 9000, 800}, u"We shall repair the boat on Monday, and mend the sail.", {12});
    draft.text({800, 2200, 9000, 2500}, u"Hal Manton", {12});
    const RECT pen{1050, 1700, 3900, 2600};
    const auto hasName = [&](int grey) {
        // Where the pen passes, the darker grey wins, so a letter stays black under a paler
        // stroke. With a grey of 0 the two are equally black, and nothing is left to tell them
        // apart, which is why the last case expects no name.
        const Shade shade = [&, print = printOf(draft, pen)](double x, double y) {
            return signature()(x, y) ? std::optional(std::min(print(x, y), grey)) : std::nullopt;
        };
        ReadingJob job(scanOf(draft, pen, shade), {}, true, 0);
        job.expected.textOnPictures = true;
        const ReadingResult result = KernelReadPage(job, [](int) { return true; });
        return wordsOf(result.text->body).find("Hal Manton") != std::string::npos;
    };
    EXPECT_TRUE(hasName(100));
    EXPECT_TRUE(hasName(60));
    EXPECT_FALSE(hasName(0));
}

// Blue ink is as dark as print without its colour.
TEST(ReadPictures, TheNameUnderABluePenIsRead) {
    PageDraft draft({10000, 4000});
    draft.text({800, 500, 9000, 800}, u"We shall repair the boat on Monday, and mend the sail.", {12});
    draft.text({800, 2200, 9000, 2500}, u"Hal Manton", {12});
    // The same page without and with the pen. Comparing the two shows which pixels the pen has
    // darkened.
    const Pixels print = scanOf(draft, {}, disc())->pixels(),
                 both = scanOf(draft, {1050, 1700, 3900, 2600}, signature())->pixels();
    const size_t width = size_t(print.width()), height = size_t(print.height());
    std::vector<uint8_t> paper(width * height), inked(paper.size()), colours;
    print.toRows(paper.data(), width);
    both.toRows(inked.data(), width);
    for (size_t i = 0; i < paper.size(); ++i) {
        // A pixel has the order blue, green, red. A stroke of 20 on white paper becomes 90, 20,
        // 20, a dark blue. On a black letter the pen isn't darker, so blue stays 0, and the
        // minimum brings the other two back from 20 to 0: letters keep their black under the pen.
        const uint8_t blue = inked[i] < paper[i] ? std::min<uint8_t>(paper[i], 90) : paper[i];
        colours.insert(colours.end(), {blue, std::min(inked[i], paper[i]), std::min(inked[i], paper[i])});
    }
    const auto scan = Picture::from(
        Pixels::fromRows(colours.data(), {print.width(), print.height()}, 24, 3 * width), dpi, dpi);
    // The colour is enough to part the pen from the print, so the name is expected in the ordinary
    // search as well.
    for (const bool missesNothing : {false, true}) {
        ReadingJob job(scan, {}, true, 0);
        job.expected.textOnPictures = missesNothing;
        const ReadingResult result = KernelReadPage(job, [](int) { return true; });
        EXPECT_NE(wordsOf(result.text->body).find("Hal Manton"), std::string::npos) << missesNothing;
    }
}

TEST(ReadPictures, APenIsOnlyWhereItsStrokesAre) {
    PageDraft draft({10000, 4000});
    draft.text({800, 500, 9000, 800}, u"We shall repair the boat on Monday, and mend the sail.", {12});
    const std::vector<RECT> strokes =
        KernelFindUnreadLetters(*scanOf(draft, {1050, 1700, 3900, 2600}, signature()), {}).strokes;
    const auto hasPen = [&](const RECT& place) {
        return std::ranges::any_of(strokes,
                                   [&](const RECT& stroke) { return platform::overlap(stroke, place); });
    };
    // At 1192 the pen is at 0.05 of its width, where its line lies at 0.5 + 0.4 * 0.97 = 0.89 of
    // the height, about 2499 on the page. That is within this place.
    EXPECT_TRUE(hasPen({1170, 2300, 1210, 2600}));
    // One box around the whole signature would cover this place too, so the strokes have to be
    // reported in small pieces.
    EXPECT_FALSE(hasPen({1170, 1720, 1210, 2000})); // above it, beside the next loop
}

TEST(ReadPictures, TheCommasOfLargePrintAreNoLogos) {
    PageDraft draft({12000, 5000});
    // At 36 points a comma is a solid piece of ink large enough to be taken for a small drawing.
    draft.text({800, 800, 11500, 4500}, u"Salt, timber, herring and rope, all on one quay.", {36});
    const NodeRef body = read(scanOf(draft, {}, disc()));
    EXPECT_TRUE(partsOf(body, LayoutKind::Picture).empty());
    EXPECT_EQ(wordsOf(body), "Salt, timber, herring and rope, all on one quay.");
}

// What reading makes of a signature that crosses the line to sign on.
TEST(ReadPictures, TheLoopsBelowASignatureGoWithIt) {
    std::vector<reading::Element> elements;
    // Makes an element of one line with one word. Its letters all have the box and the confidence
    // of the word, as their own places don't matter here.
    const auto add = [&](const std::u16string& text, float confidence, RECT box) {
        reading::Word word{.confidence = confidence, .box = box};
        for (const char16_t unit : text)
            word.letters.push_back({unit, confidence, box});
        elements.push_back({.lines = {{.words = {word}, .isMeasured = true, .box = box}}});
    };
    add(u"Ashford", 96, {1400, 1000, 2400, 1200});
    // The scrawl itself, with a confidence of 4. The "as" that follows lies 20 below it and within
    // its width, so it has to go too.
    add(u"Ky", 4, {1500, 1300, 3500, 1800});
    add(u"as", 30, {1600, 1820, 1750, 1880});
    add(u"Director", 96, {1500, 1890, 2500, 2040});
    // The same word with the same size and confidence, but far to the right of the scrawl. It has
    // to stay, which shows that the place decides and not the low confidence.
    add(u"as", 30, {6000, 1820, 6150, 1880});
    reading::dropScrawls(elements, [](const std::u16string&) { return false; });
    std::vector<LONG> kept;
    for (const reading::Element& element : elements)
        kept.push_back(element.lines[0].box.top);
    // Both "as" have a top of 1820, so the order tells which one is left: after 1890 it is the one
    // at the right.
    EXPECT_EQ(kept, (std::vector<LONG>{1000, 1890, 1820}));
}

TEST(ReadPictures, TheLinesBelowASignatureStayLines) {
    PageDraft draft({10000, 5000});
    draft.text({800, 500, 9000, 1100},
               u"We shall repair your boat next week and bring it to the old basin, where it "
               u"can lie until the winter storms are over.",
               {12});
    // The name and the office are short lines in one box, right below the strokes, and must not
    // flow together into one paragraph.
    draft.text({800, 2500, 9000, 3100}, u"Anna Pell\nManager", {12});
    const std::string words = wordsOf(read(scanOf(draft, {900, 1500, 3900, 2300}, signature())));
    EXPECT_TRUE(words.ends_with("|Anna Pell|Manager")) << words;
}

// Two staves on a place of 8400 x 3000 twips, with room for words between them.
Shade music() {
    return [](double x, double y) -> std::optional<int> {
        constexpr double space = 100;
        // Back to twips, so that the sizes below can be given as they are on the page. The width
        // holds 14 notes of 600 each, with the head in the middle.
        const double right = 8400 * x, note = std::floor(right / 600), centre = 600 * note + 300;
        for (const double top : {400.0, 2400.0}) {
            // Measured down from the top line of the stave. The heads repeat every three notes at
            // 0, 150 and 300, so they lie on lines as well as between them. A stave has five
            // lines, 14 thick, and a stem rises 300 from the right side of its head.
            const double down = 3000 * y - top, head = space / 2 * std::fmod(3 * note, 9);
            const bool isOnLine = down > -7 && down < 4 * space + 7 &&
                                  std::abs(down - space * std::round(down / space)) < 7,
                       isInHead = std::hypot((right - centre) / 65, (down - head) / 45) < 1,
                       isOnStem = std::abs(right - centre - 58) < 8 && down < head && down > head - 300;
            if (isOnLine || isInHead || isOnStem)
                return 0;
        }
        return std::nullopt;
    };
}

TEST(ReadPictures, TheStavesOfMusicArePicturesAndTheWordsBelowThemText) {
    PageDraft draft({10000, 6000});
    draft.text({800, 500, 9000, 1000}, u"The Evening Song", {20, true, false, u"Arial"});
    draft.text({1100, 2650, 9000, 2950}, u"Now the sun is low and the river turns to gold", {12});
    // The place has exactly the 8400 x 3000 twips that the music is made for. The staves lie at
    // 1900 to 2300 and 3900 to 4300 on the page, and the stems of the lower one begin at 3600,
    // which leaves the words at 2650 to 2950 free.
    const NodeRef body = read(scanOf(draft, {800, 1500, 9200, 4500}, music()));
    EXPECT_EQ(partsOf(body, LayoutKind::Picture).size(), 2u);
    // The long level lines of a stave could pass for the rules of a table.
    EXPECT_TRUE(partsOf(body, LayoutKind::Table).empty());
    EXPECT_EQ(wordsOf(body), "The Evening Song|Now the sun is low and the river turns to gold");
}

} // namespace
