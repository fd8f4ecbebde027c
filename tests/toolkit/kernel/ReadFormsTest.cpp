// Forms with their boxes and lines to fill in.
#include "tests/Fixture.h"
#include "tests/toolkit/kernel/Scans.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/kernel/reading/cutouts/Boxes.h"
#include "toolkit/kernel/reading/parts/DashedLines.h"
#include "toolkit/store/PictureFile.h"

#include <array>
#include <cmath>
#include <regex>

namespace {

using namespace store;
using namespace scans;

TEST(ReadForms, AFormZoneBecomesAFormWithFields) {
    PageDraft draft({6000, 3000});
    draft.text({400, 400, 1400, 800}, u"Name:", arial);
    draft.rule({1400, 640, 5000, 660});
    draft.text({400, 1200, 1400, 1600}, u"Street:", arial);
    draft.text({3500, 1200, 5000, 1600}, u"Number:", arial);
    draft.rule({400, 2300, 5000, 2320});
    const NodeRef body = read(jobFor(scanOf(draft), {zone(HM::ZT_FORM, RECT{200, 200, 5800, 2800})}));
    ASSERT_EQ(body->children.size(), 1u);
    // The form's own kind goes first, so the kinds are one ahead of the children: kinds[2] belongs
    // to children[1].
    std::vector<FormKind> kinds{body->children[0]->field};
    for (const NodeRef& field : body->children[0]->children)
        kinds.push_back(field->field);
    using enum FormKind;
    // The rule beside "Name:" becomes its field to fill in, while the one at the bottom, with no
    // label in its row, stays a line. The outer parentheses keep the macro from splitting the list
    // at its commas.
    ASSERT_EQ(kinds, (std::vector{Form, Text, FillText, Text, Text, Line}));
    // The field takes its name from the label, without the colon.
    EXPECT_EQ(body->children[0]->children[1]->formData.text, u"Name");
}

TEST(ReadForms, TheTextInAFormsTableStandsClearOfItsLines) {
    PageDraft draft({5000, 2400});
    draft.table({400, 400, 4400, 2000}, {{u"Item", u"Price"}, {u"Paper", u"Forty"}}, arial);
    const NodeRef body = read(jobFor(scanOf(draft), {zone(HM::ZT_FORM, RECT{200, 200, 4600, 2200})}));
    ASSERT_EQ(body->children.size(), 1u);
    const NodeRef table = body->children[0]->children.at(0);
    ASSERT_EQ(table->field, FormKind::Table);
    ASSERT_EQ(table->children.size(), 4u);
    for (const NodeRef& cell : table->children) {
        // The table has two columns, so child 2 * row is the first cell of a row: for row 1 it is
        // child 2. The text there is the measure for the others in the row.
        const RECT &room = cell->shape.bound, &text = cell->children.at(0)->shape.bound,
                   &first = table->children[size_t(2 * cell->cell.row)]->children[0]->shape.bound;
        // On the left the padding must be exact. At the top there may be more of it, as long as
        // the texts of one row start at nearly the same height.
        EXPECT_EQ(text.left - room.left, store::cellPadding.cx);
        EXPECT_GE(text.top - room.top, store::cellPadding.cy);
        EXPECT_LT(std::abs(text.top - first.top), 15) << "a row is level";
    }
}

TEST(ReadForms, TheLargeTitleOfAFormIsNotTakenForLines) {
    PageDraft draft({6000, 1600});
    draft.text({400, 400, 5600, 1200}, u"Membership", {20, false, false, u"Arial"});
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft), {zone(HM::ZT_FORM, RECT{200, 200, 5800, 1400})}))),
              "Membership");
}

TEST(ReadForms, AFormIsReadRowByRowAndTheCustomModeLooksForNothing) {
    PageDraft draft({8000, 5000});
    draft.text({400, 400, 3000, 1800}, u"Family name\nStreet\nHarbour", arial);
    draft.text({4500, 400, 7600, 1800}, u"Hollis\nQuay Street\nPortmarsh", arial);
    draft.rule({4500, 1500, 7600, 1515});
    // The mode is set on a copy of sid 0 and not on sid 0 itself. The copy is freed at the end.
    const int sid = KernelCopySID(0);
    // The draft is captured by reference and scanned anew in each call, so the later calls see the
    // picture that is added in between.
    const auto wordsIn = [&](int mode) {
        KernelSetProcessingMode(sid, mode);
        return wordsOf(read(ReadingJob(scanOf(draft), {}, false, sid)));
    };
    const std::string rows = wordsIn(PROCESSING_FORM);
    // Labels and entries must alternate; read by columns, "Street" would follow "Family name". The
    // pattern has to match the whole text, but lets empty fields stand around "Portmarsh", which
    // has a rule near it.
    EXPECT_TRUE(std::regex_match(
        rows, std::regex("Family name\\|Hollis\\|Street\\|Quay Street\\|Harbour\\|+Portmarsh\\|*")))
        << rows;

    draft.picture({400, 2200, 4000, 4600});
    EXPECT_NE(wordsIn(PROCESSING_AUTOMATIC).find("(picture)"), std::string::npos);
    // The same page is read in both modes, so the missing picture is due to the mode and not to
    // the drawing.
    EXPECT_EQ(wordsIn(PROCESSING_CUSTOM).find("(picture)"), std::string::npos);
    KernelFreeSID(sid);
}

// They are shown in another face than the scan's, which may be wider.
TEST(ReadForms, TheLabelsOfAFormHaveTheRoomUpToTheirNeighbours) {
    PageDraft draft({8000, 3000});
    draft.text({400, 400, 2000, 800}, u"Street", arial);
    draft.text({3000, 400, 5000, 800}, u"Telephone", arial);
    draft.text({400, 1400, 2000, 1800}, u"Town", arial);
    const int sid = KernelCopySID(0);
    KernelSetProcessingMode(sid, PROCESSING_FORM);
    const NodeRef form = read(ReadingJob(scanOf(draft), {}, false, sid))->children.at(0);
    ASSERT_EQ(form->children.size(), 3u);
    const RECT street = form->children[0]->shape.bound, telephone = form->children[1]->shape.bound;
    // The room of "Street" ends at most 60 before its neighbour and must not reach into it.
    EXPECT_NEAR(street.right, telephone.left, 60);
    EXPECT_LE(street.right, telephone.left);
    // Nothing stands to the right of "Telephone", so its room goes on to the edge of the page. So
    // does that of "Town": the "Telephone" in the row above doesn't limit it.
    EXPECT_NEAR(telephone.right, 8000, 2);
    EXPECT_NEAR(form->children[2]->shape.bound.right, 8000, 2);
    KernelFreeSID(sid);
}

// A frame with something in it or nothing.
void drawBox(PageDraft& draft, LONG x, LONG y, bool ticked) {
    constexpr int side = 220, line = 15;
    // The two offsets, 0 and 205, give the upper and left sides, then the lower and right ones. So
    // the frame measures 220 on the outside.
    for (const int offset : {0, side - line}) {
        draft.rule({x, y + offset, x + side, y + offset + line});
        draft.rule({x + offset, y, x + offset + line, y + side});
    }
    // The mark is an upright cross in the middle of the box. It stays 45 away from the frame on
    // each side (60 - 15), so it doesn't run together with it.
    if (ticked) {
        draft.rule({x + 60, y + 100, x + 160, y + 120});
        draft.rule({x + 100, y + 60, x + 120, y + 160});
    }
}

TEST(ReadForms, BoxesAreSignsAndFieldsWhetherTickedOrNot) {
    PageDraft draft({6000, 2600});
    int top = 400;
    for (const auto& [words, ticked] :
         {std::pair(u"Sailing boat", false), std::pair(u"Motor boat", true), std::pair(u"Barge", false)}) {
        drawBox(draft, 500, top + 80, ticked);
        draft.text({800, top, 5400, top + 400}, words, arial);
        top += 450;
    }
    const RECT place{300, 300, 5700, 2300};
    const auto scan = scanOf(draft);
    // In a text zone a box becomes a sign before its words. The same scan in a form zone gives
    // fields instead.
    EXPECT_EQ(wordsOf(read(jobFor(scan, {zone(HM::ZT_TEXT, place)}))), "☐ Sailing boat|☒ Motor boat|☐ Barge");
    const NodeRef form = read(jobFor(scan, {zone(HM::ZT_FORM, place)}))->children.at(0);
    std::string fields;
    // One letter for each field: x for a ticked box, o for an empty one, t for anything else.
    // "otxtot" thus means that each box is followed by its label and that only the second is
    // ticked.
    for (const NodeRef& field : form->children)
        fields += field->field == FormKind::CheckBox ? field->inputLine.value ? "x" : "o" : "t";
    EXPECT_EQ(fields, "otxtot");
}

TEST(ReadForms, ABoldLetterOnAScreenIsNoBox) {
    constexpr int screen = 96;
    // At 96 dots per inch, 11 points are about 15 pixels and 13 about 17, so a bold letter with a
    // closed shape has hardly more detail than a small box.
    for (const int points : {11, 13}) {
        PageDraft draft({8000, 1600});
        draft.text({500, 500, 7500, 1100}, u"Meeting on Thursday at noon", {points, true, false, u"Arial"});
        std::shared_ptr<Picture> picture;
        KernelComposePage(*draft.finish(), screen, picture);
        // Without its link to the drawn page, the picture must be read from its pixels.
        picture->drawnFrom = nullptr;
        EXPECT_EQ(wordsOf(read(jobFor(picture))), "Meeting on Thursday at noon") << points;
    }
}

TEST(ReadForms, ALetterOfFewPixelsIsNoBox) {
    // Builds a small page with a square frame, two pixels thick, adds the strokes and counts the
    // boxes found. One bit per pixel makes 50 bytes for a row of 400, and zero bytes are white
    // here.
    const auto boxesWith = [](int side, std::vector<RECT> strokes) {
        constexpr int coarse = 135;
        constexpr SIZE size{400, 400};
        const std::vector<uint8_t> white(size_t(size.cx / 8 * size.cy));
        const Pixels page = Pixels::fromRows(white.data(), size, 1, size_t(size.cx / 8))
                                .blackened(std::array{RECT{100, 100, 100 + side, 100 + side}})
                                .whitened(std::array{RECT{102, 102, 98 + side, 98 + side}})
                                .blackened(strokes);
        return reading::boxesOf(reading::Cutout(*Picture::from(page.inDepth(8), coarse, coarse)), side)
            .size();
    };
    // At 135 dots per inch, 10 pixels are about 1.9 mm and 14 about 2.6 mm. The same empty frame
    // is a letter at the first size and a box at the second.
    EXPECT_EQ(boxesWith(10, {}), 0u) << "a typed n";
    EXPECT_EQ(boxesWith(14, {}), 1u);
    // Both strokes run from side to side of the frame. The upright one alone makes a letter of it,
    // while the two together are a mark in a box.
    const RECT stem{107, 100, 110, 117}, bar{100, 107, 117, 110};
    EXPECT_EQ(boxesWith(17, {stem}), 0u) << "an m whose serifs touch";
    EXPECT_EQ(boxesWith(17, {stem, bar}), 1u) << "a cross";
    // The sides are now 5 pixels thick and leave 7 between them. Thick sides alone don't rule out
    // a box; the stroke across the middle does.
    const RECT thickLeft{100, 100, 105, 117}, thickRight{112, 100, 117, 117};
    EXPECT_EQ(boxesWith(17, {thickLeft, thickRight, bar}), 0u) << "a bold в";
    EXPECT_EQ(boxesWith(17, {thickLeft, thickRight}), 1u);
}

TEST(ReadForms, ASolidSquareIsATickedBoxWhereOthersAreAsLarge) {
    const auto wordsWith = [](int side) {
        PageDraft draft({6000, 2000});
        drawBox(draft, 500, 480, false);
        draft.text({800, 400, 5400, 800}, u"Sailing boat", arial);
        // The solid square stands as far below the top of its line as the hollow box does. With
        // 220 it is as large as that one, with 130 much smaller.
        draft.rule({500, 930, 500 + side, 930 + side});
        draft.text({800, 850, 5400, 1250}, u"Motor boat", arial);
        return wordsOf(read(jobFor(scanOf(draft), {zone(HM::ZT_TEXT, RECT{300, 300, 5700, 1700})})));
    };
    EXPECT_EQ(wordsWith(220), "☐ Sailing boat|☒ Motor boat");
    // This checks no more than that the small square isn't a ticked box; what it is read as is
    // left open.
    EXPECT_EQ(wordsWith(130).find("☒"), std::string::npos) << "a bullet";
}

TEST(ReadForms, ALineToFillInBelongsToItsLabelHoweverFarAndSlanted) {
    PageDraft draft({9000, 4000});
    const char16_t* const labels[] = {u"Name", u"Telephone number", u"Town"};
    for (int i = 0; i < 3; ++i) {
        draft.text({500, 600 + 800 * i, 4000, 900 + 800 * i}, labels[i], arial);
        // All lines start at 4000, however short the label is, so the gap after "Name" and "Town"
        // is much wider than that after "Telephone number".
        draft.rule({4000, 850 + 800 * i, 8400, 870 + 800 * i});
    }
    const int sid = KernelCopySID(0);
    KernelSetProcessingMode(sid, PROCESSING_FORM);
    for (const double slant : {0.0, 0.02, -0.02}) {
        SCOPED_TRACE(slant);
        // The finished scan is turned, so labels and lines slant together and the two ends of a
        // row lie at different heights.
        const auto scan = Picture::from(scanOf(draft)->pixels().rotated(slant), dpi, dpi);
        const NodeRef form = read(ReadingJob(scan, {}, false, sid))->children.at(0);
        std::vector<std::u16string> fields;
        for (const NodeRef& field : form->children)
            if (field->field == FormKind::FillText)
                fields.push_back(field->formData.text.GetString());
        // The fields must carry the labels in the order of the rows. A line that was given to a
        // neighbouring row would show up here.
        EXPECT_EQ(fields, std::vector<std::u16string>(std::begin(labels), std::end(labels))) << wordsOf(form);
    }
    KernelFreeSID(sid);
}

TEST(ReadForms, ALineToWriteOnMayBeARowOfStrokes) {
    for (const auto& [stroke, gap] : {std::pair(90, 75), std::pair(130, 60)}) {
        SCOPED_TRACE(gap);
        PageDraft draft({9000, 4000});
        int top = 600;
        for (const auto& [label, next] : {std::pair(u"Name:", u"Class: 10"), std::pair(u"Street:", u""),
                                          std::pair(u"Town:", u"Room: 7")}) {
            draft.text({500, top, 1600, top + 300}, label, arial);
            // No stroke reaches 5000, and the next words start at 5100. With strokes of 90 and
            // gaps of 75 there are 21 of them, and the last ends at 4890.
            for (int x = 1500; x + stroke < 5000; x += stroke + gap)
                draft.rule({x, top + 315, x + stroke, top + 330});
            draft.text({5100, top, 8000, top + 300}, next, arial);
            top += 400;
        }
        draft.text({500, top, 8500, 3800}, prose, arial);
        // The row of strokes leaves no letters behind. A tab stands in its place where words
        // follow, and nothing does after "Street:".
        EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))),
                  "Name:\tClass: 10||Street:||Town:\tRoom: 7||" + platform::toUtf8(prose));
    }
}

// As on receipts. A scan makes some strokes shorter, so that a part of the row ends beside the text above it.
TEST(ReadForms, ADashedLineBelowTextIsNoneToWriteOn) {
    PageDraft draft({7000, 2000});
    draft.text({2800, 500, 6000, 800}, u"Total: 22.00", arial);
    for (int x = 500; x < 6500; x += 150)
        draft.rule({x, 850, x + (x == 2600 ? 50 : 90), 865});
    const reading::Cutout cutout(*scanOf(draft));
    // A row taken for a line to write on would have its gaps filled. The same amount of ink before
    // and after means that nothing was filled.
    EXPECT_EQ(reading::withSolidLines(cutout).ink.countInk(cutout.frame), cutout.ink.countInk(cutout.frame));
}

TEST(ReadForms, UnderscoresThatDoNotTouchAreNoLetters) {
    const std::string text = wordsOf(read(
        jobFor(loadPicture(platform::fromUtf8(fixturePath("toolkit/kernel/pictures/broken-line.png"))))));
    // The separator right after the 8 matters: strokes read as letters would stand before it. The
    // rest of the picture isn't checked.
    EXPECT_TRUE(text.starts_with("Name:\tClass: 8|")) << text;
}

TEST(ReadForms, ATickMayStickOutOfItsBox) {
    PageDraft draft({6000, 3600});
    const char16_t* const words[] = {u"Apple", u"Plum", u"Cherry", u"Grape"};
    for (int i = 0; i < 4; ++i) {
        // The boxes grow from 180 to 330, so one test covers ticks in boxes of several sizes.
        const int top = 500 + 700 * i, side = 180 + 50 * i;
        for (const int offset : {0, side - 12}) {
            draft.rule({600, top + offset, 600 + side, top + offset + 12});
            draft.rule({600 + offset, top, 612 + offset, top + side});
        }
        // The first box stays empty. In the others the stroke rises to the right for the length of
        // a side: with 280 it starts at 740, 210 below the top, and ends near 1046, above the box,
        // whose right side is at 880.
        for (int step = 0; i > 0 && step < side; step += 4) // from the middle of the box
            draft.rule({600 + side / 2 + step, top + side * 3 / 4 - step, 630 + side / 2 + step,
                        top + side * 3 / 4 - step + 20});
        draft.text({1200, top + side / 2 - 150, 5000, top + side / 2 + 150}, words[i], arial);
    }
    // The dot after each sign accepts a space as well as a tab.
    const std::regex marked("☐.Apple\\|☒.Plum\\|☒.Cherry\\|☒.Grape");
    const auto scan = scanOf(draft);
    for (const int resolution : {150, 200}) {
        // The pixels shrink along with the resolution, so the page keeps its size on paper. At 150
        // dots per inch, the smallest box is about 19 pixels wide.
        const SIZE size{scan->width() * resolution / dpi, scan->height() * resolution / dpi};
        const std::string text =
            wordsOf(read(jobFor(Picture::from(scan->pixels().scaled(size), resolution, resolution))));
        EXPECT_TRUE(std::regex_search(text, marked)) << resolution << text;
    }
}

TEST(ReadForms, AFormZoneKeepsItsOuterLines) {
    PageDraft draft({6000, 3000});
    for (const int y : {400, 2500})
        draft.rule({400, y, 5600, y + 15});
    draft.text({600, 1000, 3000, 1400}, u"Family name", arial);
    const NodeRef form =
        read(jobFor(scanOf(draft), {zone(HM::ZT_FORM, RECT{300, 300, 5700, 2620})}))->children.at(0);
    // Both lines lie within the zone but near its edges, where they could pass for its border.
    EXPECT_EQ(
        std::ranges::count(form->children, FormKind::Line, [](const auto& node) { return node->field; }), 2);
}

} // namespace
