// What is painted, and that a window which repaints only the invalid rectangle stays right. With
// LUMERIC_PICTURES set to a folder, the pictures of all sample pages are written there to be looked at.
#include "platform/core/Rectangles.h"
#include "platform/gdi/Printer.h"
#include "platform/robot/Robot.h"
#include "tests/toolkit/engine/layout/SamplePages.h"
#include "tests/toolkit/engine/layout/ShownPage.h"
#include "toolkit/engine/layout/PageView.h"

#include <gtest/gtest.h>

#include <cstring>
#include <random>

using namespace samples;
using platform::Surface;

namespace {

constexpr COLORREF white = RGB(255, 255, 255);
// The marks are switched on together where a test wants as much as possible on the page; the mark
// for non-printing characters is a property of its own and added separately.
constexpr DWORD allMarks = LLE_PROPERTY_MARKERS | LLE_PROPERTY_NONDICTIONARY | LLE_PROPERTY_HIGHLIGHTFIELDS;
// Functions rather than finished pages, so that each round edits a page of its own. The names tell
// in a failure message which page it was.
const std::pair<const char*, store::TextRef (*)()> pages[] = {
    {"letter", letter}, {"columns", twoColumns}, {"table", table}, {"form", form}, {"card", card}};
const std::pair<const char*, DWORD> formats[] = {
    {"plain", plainFormat}, {"formatted", formattedFormat}, {"faithful", faithfulFormat}};

// Both surfaces must have the same size and stride, since the loops run over the first one's. Rows
// that are equal byte for byte are skipped; in the others the pixels decide, so bytes outside the
// pixels do not count.
int differingPixels(const Surface& one, const Surface& other) {
    int count = 0;
    for (int y = 0; y < one.height; ++y)
        if (std::memcmp(one.row(y), other.row(y), one.stride()) != 0)
            for (int x = 0; x < one.width; ++x)
                count += one.pixel(x, y) != other.pixel(x, y);
    return count;
}

// Right and bottom are exclusive, so the count for a rectangle that matches everywhere equals its
// area, and an empty one gives 0. The part is not clipped here and has to lie within the picture.
int countIn(const Surface& picture, const RECT& part, const std::function<bool(COLORREF)>& matches) {
    int count = 0;
    for (int y = part.top; y < part.bottom; ++y)
        for (int x = part.left; x < part.right; ++x)
            count += matches(picture.pixel(x, y));
    return count;
}

// Whatever is not exactly white counts as ink, so pale edges of letters, grounds and bars do too.
// A blank picture gives the empty rectangle.
RECT inkOf(const Surface& picture) {
    RECT ink{0, 0, 0, 0};
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x)
            if (picture.pixel(x, y) != white)
                ink = platform::united(ink, {x, y, x + 1, y + 1});
    return ink;
}

// The invalid rectangle is taken once and kept for both steps, because asking for it again
// straight away gives an empty one. Filling it first shows up whatever the page then fails to
// paint, as old pixels that happen to be right are gone.
void repaint(ShownPage& page, const std::shared_ptr<Surface>& window) {
    const RECT invalid = page.document.GetInvalidRect(), view{0, 0, window->width, window->height};
    engine::Canvas{engine::SurfaceContext(window), {}, view}.fill(invalid, 0); // as around the page
    page.draw(window, {0, 0}, invalid);
}

bool isBlack(COLORREF colour) { return colour == 0; }
// The three parts are added up: a grey of 99 gives 297 and is dark, one of 100 gives 300 and is
// not. The highlights and shadings used here lie far above that.
bool isDark(COLORREF colour) { return GetRValue(colour) + GetGValue(colour) + GetBValue(colour) < 300; }

} // namespace

TEST(Painting, PaintingInPiecesGivesTheSamePicture) {
    for (const auto& [pageName, make] : pages)
        for (const auto& [formatName, format] : formats)
            for (const int zoom : {50, 100, 200}) {
                ShownPage page(make(), format | allMarks | (zoom == 200 ? LLE_PROPERTY_NONPRINTING : 0));
                page.document.SetZoomFactor(zoom);
                // A selection is part of the picture, so its ground too has to join without a seam
                // where two pieces meet.
                page.select(8, 20);
                const auto whole = page.picture();
                const std::string name =
                    std::string(pageName) + "-" + formatName + "-" + std::to_string(zoom);
                platform::Robot::save(*whole, name);
                const auto pieces = Surface::create(whole->width, whole->height, whole->format);
                // The pieces grow with the zoom, from 150 by 50 pixels at 50 to 600 by 200 at 200.
                // The last ones in a row or column may reach beyond the picture.
                for (int y = 0; y < whole->height; y += zoom)
                    for (int x = 0; x < whole->width; x += 3 * zoom)
                        page.draw(pieces, {0, 0}, {x, y, x + 3 * zoom, y + zoom});
                EXPECT_EQ(differingPixels(*whole, *pieces), 0) << name;
            }
}

TEST(Painting, RepaintingTheInvalidRectangleKeepsAWindowRight) {
    const RECT view{0, 0, 600, 600};
    for (const auto& [pageName, make] : pages)
        for (const auto& [formatName, format] : formats) {
            ShownPage page(make(), format | allMarks);
            page.document.SetViewRect(view);
            // This one window lives through the whole list of actions and is brought up to date by
            // partial repaints, while the picture it is compared with is painted afresh each time.
            const auto window = page.picture(view);
            // The fixed seed gives the same sequence of numbers in each run, so a failure can be
            // repeated.
            std::mt19937 random(7);
            const LLECharFormat large{.mask = LLE_CHAR_SIZE, .size = 2400};
            const LLEParaFormat listed{.mask = LLE_PARA_BULLETS,
                                       .bullets = {.kind = LLE_LIST_SMALLROMAN, .after = u")"}};
            // The order matters: undo comes after the edits, so that there is something to take
            // back. Losing the focus changes no text, but it changes the colour of the selection,
            // which has to be repainted as well.
            const std::function<void()> actions[] = {
                [&] { page.document.DoCommand(LLC_TEXT, u"some more words ", -1); },
                [&] { page.document.DoCommand(LLC_TEXT, u"\n", -1); },
                [&] { page.document.DoCommand(LLC_CHARFORMAT, &large); },
                [&] { page.document.DoCommand(LLC_PARAFORMAT, &listed); },
                [&] { page.document.DoCommand(LLC_DELETE); },
                [&] { page.document.DoCommand(LLC_UNDO); },
                [&] { page.document.KillFocus(); }};
            for (const auto& action : actions) {
                // The length is read anew because the actions change the text. The anchor lies
                // between 0 and length - 1, and the selection is 0 to 11 long but ends with the
                // text; a length of 0 leaves just a caret. The text must not become empty, or the
                // remainder would divide by zero.
                const int length = page.document.GetPageText().GetLength(),
                          anchor = int(random() % unsigned(length));
                page.select(anchor, std::min(anchor + int(random() % 12), length));
                // This uses up what the new selection made invalid. Without it, an action that
                // reports too small a rectangle could be covered by the one left over from
                // selecting.
                repaint(page, window);
                action();
                repaint(page, window);
                // The last number in the message is the index of the action, for example 5 for
                // undo. The test stops here, since a wrong window would also fail after the
                // actions that follow.
                ASSERT_EQ(differingPixels(*window, *page.picture(view)), 0)
                    << pageName << " " << formatName << " " << &action - actions;
            }
        }
}

TEST(Painting, TypingLaysOutAndRepaintsOneParagraph) {
    ShownPage page(longPage(50000), formattedFormat);
    page.document.UpdateDocument();
    // The place is near the end of paragraph 50, which begins at 25000, so the rest of that
    // paragraph is what typing may touch.
    page.select(25498, 25498);
    // The result is dropped on purpose: it clears what is invalid so far, and the rectangle read
    // below then comes from typing alone.
    page.document.GetInvalidRect();
    // This has to be a copy. A reference, as taken after typing, would show the new layout on both
    // sides of the comparison.
    const engine::PageLayout before = page.document.session().view().layout();
    ASSERT_TRUE(page.document.DoCommand(LLC_TEXT, u"i", 1));
    const engine::PageLayout& after = page.document.session().view().layout();
    for (int i = 0; i < 100; ++i)
        EXPECT_EQ(before.paragraph(i).layout == after.paragraph(i).layout, i != 50) << i;
    // The two are read from left to right: the first call takes the rectangle, so the second must
    // find nothing. The tolerance of 12 pixels below allows for a margin around the lines.
    const RECT invalid = page.document.GetInvalidRect(), nothing = page.document.GetInvalidRect();
    EXPECT_NEAR(invalid.top, page.rectOf(page.at(25000)).top, 12);
    EXPECT_NEAR(invalid.bottom, page.rectOf(page.at(25498)).bottom, 12);
    EXPECT_TRUE(IsRectEmpty(&nothing));
}

TEST(Painting, LettersLieInTheirRectangles) {
    ShownPage page(twoColumns(), faithfulFormat);
    page.document.SetZoomFactor(200);
    const auto picture = page.picture();
    for (const LPCWSTR word : {u"Harbour", u"Upwards", u"Downwards"})
        EXPECT_GT(countIn(*picture, page.rectOf(word), isDark), 30);
    // The rectangle for a text is that of its first letter, here the space, or the word behind it
    // would be counted. Two pixels are left off above and below so that the edges do not matter.
    const RECT blank = page.rectOf(u" along"),
               middle{blank.left, blank.top + 2, blank.right, blank.bottom - 2};
    EXPECT_EQ(countIn(*picture, middle, isDark), 0);
}

TEST(Painting, PropertiesSwitchTheirMarksAndNothingElse) {
    // Each case names a text that must look different with the property and one that must not. "
    // Office" and "Office" differ in where they begin, so one tests the space and the other the
    // letter behind it.
    const struct {
        store::TextRef (*make)();
        DWORD property;
        LPCWSTR changes, stays;
    } cases[] = {{letter, LLE_PROPERTY_MARKERS, u"rnodern", u"highlight"},
                 {letter, LLE_PROPERTY_MARKERS, u"learnt", u"nknwn"},
                 {letter, LLE_PROPERTY_MARKERS, u"\U0010FF00", u"\U0001F600"},
                 {letter, allMarks, u"nknwn", u"secret"},
                 {letter, LLE_PROPERTY_NONPRINTING, u" Office", u"Office"},
                 {twoColumns, LLE_PROPERTY_HEADERFOOTER, u"Harbour", u"Page 1"}};
    for (const auto& one : cases) {
        ShownPage with(one.make(), faithfulFormat | one.property), without(one.make(), faithfulFormat);
        const auto differences = [&](LPCWSTR text) {
            // Each picture is cut out at the place the text has on its own page, so a text that
            // moves is still compared with itself.
            return differingPixels(*with.picture(with.rectOf(text)), *without.picture(without.rectOf(text)));
        };
        EXPECT_GT(differences(one.changes), 0) << &one - cases;
        EXPECT_EQ(differences(one.stays), 0) << &one - cases;
    }
}

TEST(Painting, BarsHideTheirLettersAndNoOthers) {
    const store::TextNode name = readLine(u"Contoso", {900, 2000}, 6800),
                          street = readLine(u"2 Kingdom Street", {920, 2545}, 2500);
    for (const int zoom : {33, 100, 200})
        for (const auto& [hidden, staying] : {std::pair(name, street), std::pair(street, name)}) {
            // The first page has both lines and gets the bar. The other two have one line each:
            // one tells where the hidden letters were, the other how the page should look around
            // the line that stays.
            ShownPage page(samples::page({name, street}), faithfulFormat),
                before(samples::page({hidden}), faithfulFormat),
                after(samples::page({staying}), faithfulFormat);
            for (ShownPage* each : {&page, &before, &after})
                each->document.SetZoomFactor(zoom);
            const LLEString secret = before.document.GetPageText();
            const int start = page.find(secret.GetString()), end = start + secret.GetLength();
            page.select(start, end);
            ASSERT_TRUE(page.document.DoCommand(LLC_REDACT, LLE_REDACT_SELECTION));
            // The selection is hidden because its ground would otherwise count as a difference or
            // as ink.
            page.selection().Show(FALSE, TRUE);

            const RECT readable = inkOf(*after.picture());
            // The bar must not touch a single pixel within the ink of the neighbouring line,
            // however close the two lie.
            EXPECT_EQ(differingPixels(*page.picture(readable), *after.picture(readable)), 0)
                << zoom << " " << start;
            RECT gone = inkOf(*before.picture()); // the bar is as wide as so many average letters
            gone.right = std::min(gone.right, page.rectOf(page.at(end - 1)).right);
            EXPECT_EQ(countIn(*page.picture(), gone, isBlack), platform::areaOf(gone))
                << zoom << " " << start;
        }
}

TEST(Painting, BarsLeaveTheSpaceBetweenLines) {
    const auto heightOfBar = [](int spacing) {
        const auto name = paragraph(u"Contoso", {.lineSpacing = {spacing}});
        ShownPage page(samples::page({box({900, 900, 8000, 3000}, {name})}), faithfulFormat);
        page.select(0, 7);
        // An ASSERT would not compile here, since it returns nothing and this lambda returns a
        // number.
        EXPECT_TRUE(page.document.DoCommand(LLC_REDACT, LLE_REDACT_SELECTION));
        page.selection().Show(FALSE, TRUE);
        return platform::heightOf(inkOf(*page.picture()));
    };
    // Without this, two pages with no bar at all would have equal heights and pass the comparison
    // below.
    EXPECT_GT(heightOfBar(LLE_SPACING_SINGLE), 10);
    EXPECT_EQ(heightOfBar(LLE_SPACING_DOUBLE), heightOfBar(LLE_SPACING_SINGLE));
}

TEST(Painting, GroundsHideNoLettersOfOtherLines) {
    const LLECharFormat shaded{.mask = LLE_CHAR_BACKGROUND, .background = RGB(200, 230, 255)};
    // The pale edges of letters match as well, which is why more than 1000 such pixels are asked
    // for below before a ground counts as painted.
    const auto isGround = [](COLORREF colour) { return colour != white && !isDark(colour); };
    for (const bool nameIsFirst : {true, false})
        for (const int kind : {0, 1, 2}) {
            store::TextNode name = readLine(u"Contoso", {900, 2000}, 6800),
                            street = readLine(u"2 Kingdom Street", {920, 2300}, 2500);
            // With the lines in either order, the ground of the later one gets its chance to cover
            // letters of the earlier one, both from below and from above.
            if (!nameIsFirst)
                std::swap(name, street);
            ShownPage page(samples::page({name, street}), faithfulFormat | LLE_PROPERTY_MARKERS);
            const auto without = page.picture();
            const int end = page.document.GetPageText().GetLength();
            page.select(0, end);
            if (kind == 0)
                page.document.DoCommand(LLC_MARK, LLE_MARK_HIGHLIGHT);
            else if (kind == 1)
                page.document.DoCommand(LLC_CHARFORMAT, &shaded);
            page.selection().Show(kind == 2, TRUE);
            const auto with = page.picture();
            EXPECT_GT(countIn(*with, inkOf(*with), isGround), 1000) << kind;
            for (int y = 0; y < with->height; ++y)
                for (int x = 0; x < with->width; ++x)
                    ASSERT_TRUE(without->pixel(x, y) != 0 || with->pixel(x, y) == 0)
                        << kind << " " << x << " " << y;
        }
}

TEST(Painting, AFilledBoxHidesTheTextBelowIt) {
    store::TextNode filled = box({2000, 1000, 3000, 2600}, {paragraph(u"")});
    filled.border.fill = RGB(255, 250, 220);
    store::Paragraph marked = paragraph(u"Highlighted from left to right", {}, {.size = 2500});
    for (LLELetter& letter : marked.letters)
        letter.flags |= LETTER_HIGHLIGHT;
    const store::TextNode name = readLine(u"Contoso", {900, 2000}, 6800),
                          above = box({900, 1500, 8000, 2000}, {marked});
    // The nodes are given from bottom to top: the name, the filled box over it, and the
    // highlighted line over both. The page without the name shows what the box should look like if
    // it hides the name completely.
    ShownPage with(samples::page({name, filled, above}), faithfulFormat),
        without(samples::page({filled, above}), faithfulFormat), alone(samples::page({name}), faithfulFormat);
    const RECT covered = engine::Scale{96, 96, 100}.toPixels(filled.shape.bound);
    EXPECT_EQ(differingPixels(*with.picture(covered), *without.picture(covered)), 0);
    // Beside the box, nothing but the highlight lies on the name. Its letters must remain, and the
    // upper line may add black pixels of its own, hence at least as many as for the name alone.
    const RECT beside{covered.right + 2, covered.top, inkOf(*alone.picture()).right, covered.bottom};
    const int letters = countIn(*alone.picture(), beside, isBlack);
    EXPECT_GT(letters, 1000);
    EXPECT_GE(countIn(*with.picture(), beside, isBlack), letters);
}

TEST(Painting, ADropCapIsBarredAndHighlightedInAllItsHeight) {
    for (const bool isRedacted : {true, false}) {
        ShownPage page(twoColumns(), faithfulFormat);
        const LLEObject cap = page.at(page.find(u"The harbour"));
        RECT place = page.rectOf(cap); // on the first of the three lines that the letter spans
        // With a line from 100 to 120, the bottom moves to 158, just short of three full lines.
        place.bottom += 2 * platform::heightOf(place) - 2; // rounding
        page.selection().SetRange(cap, page.at(page.positionOf(cap) + 1));
        ASSERT_TRUE(isRedacted ? page.document.DoCommand(LLC_REDACT, LLE_REDACT_SELECTION)
                               : page.document.DoCommand(LLC_MARK, LLE_MARK_HIGHLIGHT));
        page.selection().Show(FALSE, TRUE);
        // The right edge is read again, because the letter may take another width once it is
        // redacted.
        place.right = page.rectOf(cap).right;
        const auto picture = page.picture();
        EXPECT_EQ(countIn(*picture, place, [](COLORREF colour) { return colour == white; }), 0);
        // Both marks leave no white in the whole height, but a bar is black throughout and a
        // highlight is not.
        EXPECT_EQ(countIn(*picture, place, isBlack) == platform::areaOf(place), isRedacted);
    }
}

TEST(Painting, ABarIsRepaintedWithTheLettersBesideIt) {
    ShownPage page(card(), faithfulFormat);
    const auto window = page.picture();
    page.document.GetInvalidRect();
    for (const LPCWSTR line : {u"2 Kingdom Street", u"No. 27"}) {
        page.select(page.find(line), page.find(line) + int(std::u16string_view(line).size()));
        ASSERT_TRUE(page.document.DoCommand(LLC_DELETE));
        repaint(page, window);
        EXPECT_EQ(differingPixels(*window, *page.picture()), 0);
    }
}

TEST(Painting, TheSelectionIsColouredPaleOrHidden) {
    ShownPage page(letter(), formattedFormat);
    const RECT blank = page.rectOf(u" Office");
    // A space has no ink, so a pixel inside it shows the bare ground. The picture is painted anew
    // at each call and follows the state of the selection.
    const auto ground = [&] { return page.picture(blank)->pixel(1, 1); };
    page.select(0, 10);
    const COLORREF active = ground();
    EXPECT_NE(active, white);
    page.document.KillFocus();
    EXPECT_NE(ground(), active);
    EXPECT_NE(ground(), white);
    page.selection().Show(FALSE, TRUE);
    EXPECT_EQ(ground(), white);
}

TEST(Painting, APictureShowsItsPixelsAtAnyZoom) {
    ShownPage page(twoColumns(), faithfulFormat);
    for (const int zoom : {100, 3200}) { // the second is too large for the cache
        page.document.SetZoomFactor(zoom);
        // A pixel is 15 units at zoom 100, so the point lies at 501, 133 there and at 16043, 4267
        // at zoom 3200. Just 4 by 4 pixels are painted, as a whole page at that zoom would be
        // huge.
        const LONG x = MulDiv(7520, zoom, 1500), y = MulDiv(2000, zoom, 1500);
        const COLORREF middle = page.picture({x, y, x + 4, y + 4})->pixel(0, 0);
        EXPECT_NEAR(GetRValue(middle), 120, 4);
        EXPECT_NEAR(GetGValue(middle), 150, 4);
    }
}
