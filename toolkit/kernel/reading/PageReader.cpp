/*
 * Reads a page in two ways and merges the results: zones that were drawn are read as their type
 * says, and the rest goes through page analysis. For the latter, readUnknown first takes out what
 * would disturb the analysis (tables, contents, page numbers, drop capitals, list marks, logos),
 * lets BlockReader read what is left, and then puts the pieces back in reading order. Most steps
 * look at the shared reader and at the expected layout, which read() sets first. Once all elements
 * are there, read() makes its corrections to the words and letters.
 */
#include "toolkit/kernel/reading/PageReader.h"

#include "toolkit/kernel/Characters.h"
#include "toolkit/kernel/reading/BlockReader.h"
#include "toolkit/kernel/reading/cutouts/Sideways.h"
#include "toolkit/kernel/reading/ink/BlackBars.h"
#include "toolkit/kernel/reading/ink/Orientation.h"
#include "toolkit/kernel/reading/ink/Panels.h"
#include "toolkit/kernel/reading/ink/RedactedText.h"
#include "toolkit/kernel/reading/ink/Shades.h"
#include "toolkit/kernel/reading/parts/Contents.h"
#include "toolkit/kernel/reading/parts/DashedLines.h"
#include "toolkit/kernel/reading/parts/Drawings.h"
#include "toolkit/kernel/reading/parts/DropCaps.h"
#include "toolkit/kernel/reading/parts/LineNumbers.h"
#include "toolkit/kernel/reading/parts/Logos.h"
#include "toolkit/kernel/reading/parts/PageNumbers.h"
#include "toolkit/kernel/reading/parts/Pictures.h"
#include "toolkit/kernel/reading/parts/RowLabels.h"
#include "toolkit/kernel/reading/parts/Staves.h"
#include "toolkit/kernel/reading/pens/LightLines.h"
#include "toolkit/kernel/reading/pens/Pens.h"
#include "toolkit/kernel/reading/pens/SlantingPrint.h"
#include "toolkit/kernel/reading/sides/CutText.h"
#include "toolkit/kernel/reading/tables/DarkHeads.h"
#include "toolkit/kernel/reading/tables/PlainTables.h"
#include "toolkit/kernel/reading/text/TextAround.h"
#include "toolkit/kernel/reading/words/LoneLetters.h"
#include "toolkit/kernel/reading/words/Measure.h"
#include "toolkit/kernel/reading/words/ReadingOrder.h"
#include "toolkit/kernel/reading/words/Signs.h"
#include "toolkit/kernel/reading/words/UprightStrokes.h"

namespace reading {
namespace {

using Layout = OpticalReader::Layout;
using store::LayoutKind;

RECT boundsOf(const Element& element) { return element.shape.bound; }

// One doubtful word is enough to reject the line, and so is the lack of a word of at least four
// letters. A line without words fails too, because any_of finds nothing in it.
bool isSurelyRead(const Line& line) {
    constexpr float leastConfidence = 85;
    constexpr size_t longWord = 4;
    const auto isSure = [](const Word& word) { return word.confidence >= leastConfidence; };
    return std::ranges::all_of(line.words, isSure) &&
           std::ranges::any_of(line.words, [](const Word& word) { return word.letters.size() >= longWord; });
}

int lineStyleOf(LONG zoneLines) {
    return zoneLines == HM::LINES_NONE     ? LLE_LINE_NONE
           : zoneLines == HM::LINES_DOUBLE ? LLE_LINE_DOUBLE
                                           : LLE_LINE_SINGLE;
}

// Page analysis may count a line across the page before the text that it stands in or below. Where there is
// room for it, it parts that text.
void putRulesInOrder(std::vector<Element>& elements) {
    // A rule from 1000 to 1010 thus becomes a place from 880 to 1130 that text has to stop at.
    constexpr int room = 120;
    // Only rules at least as wide as they are high are taken out and put in again. Upright ones
    // stay where they are in the order.
    const auto isOther = [](const Element& element) {
        const RECT& place = element.shape.bound;
        return element.kind != LayoutKind::RuleLine || widthOf(place) < heightOf(place);
    };
    const auto found = std::stable_partition(elements.begin(), elements.end(), isOther);
    std::vector<Element> rules(found, elements.end()), flow;
    elements.erase(found, elements.end());
    std::vector<RECT> places;
    for (const Element& rule : rules) {
        const RECT& place = rule.shape.bound;
        places.push_back({place.left, place.top - room, place.right, place.bottom + room});
    }
    for (Element& element : elements) {
        std::vector<Element> parts;
        if (element.kind == LayoutKind::TextBox && element.direction == LLE_DIRECTION_HORIZONTAL)
            addText(parts, element.lines, places);
        // Text that no rule parts keeps its own element, with its shape and zone, instead of the
        // one that addText has made. Elements that aren't horizontal text have no parts and come
        // through here as well.
        if (parts.size() > 1)
            std::ranges::move(parts, std::back_inserter(flow));
        else
            flow.push_back(std::move(element));
    }
    // The rules go in last, when the text above and below them has become separate elements that
    // they can be placed between.
    for (Element& rule : rules)
        insertInOrder(flow, {std::move(rule)}, boundsOf);
    elements = std::move(flow);
}

// Text begins at the top of its box. Where a zone is drawn with room above its first line, the box begins
// lower, so that the text stays where it stands on the page.
void leaveOutRoomAbove(Element& text) {
    if (text.kind != LayoutKind::TextBox || text.direction != LLE_DIRECTION_HORIZONTAL || text.lines.empty())
        return;
    RECT above = text.shape.bound;
    // The strip to leave out ends textPadding above the first line. If the line begins nearer to
    // the top than that, the strip has no height and the shape stays whole.
    above.bottom = text.lines.front().place().top - textPadding;
    if (heightOf(above) > 0)
        text.shape.Subtract(above);
}

bool isMostlyZoned(const std::vector<RECT>& places, const std::vector<RECT>& zoned) {
    int64_t all = 0, covered = 0;
    for (const RECT& place : places) {
        all += areaOf(place);
        for (const RECT& zone : zoned)
            covered += areaOf(common(place, zone));
    }
    // More than half has to be covered: of an area of 1000, 501 is enough and 500 isn't. Without
    // any places the answer is no.
    return 2 * covered > all;
}

// Not in a zone that is drawn for figures only.
bool mayHoldLetters(const Element& element, const std::vector<ReadingJob::Zone>& zones) {
    // Elements from outside the zones find no match here and get an empty set, which means no
    // limit. If there is a set, the letter S has to be in it for the element to be corrected.
    const auto zone = std::ranges::find(zones, element.zone, &ReadingJob::Zone::id);
    const std::u16string only =
        zone == zones.end() ? std::u16string() : KernelCharactersOf(zone->data.content);
    return only.empty() || isOneOf(u'S', only);
}

// No column begins behind a bar between words, and no paragraph ends where one fills the end of a line.
void countAsPrint(const Pixels& bars, std::vector<Element>& elements, const Cutout& page) {
    // Without bars the fields of words and lines keep the values they have.
    if (bars.countInk(bars.bounds()) == 0)
        return;
    forLines(elements, [&](Line& line) {
        // The ink of the letters counts, not the box of the word. The result is in pixels, as the
        // bars are looked up in an image.
        const auto placeOf = [&](const Word& word) {
            RECT place{};
            for (const Letter& letter : word.letters)
                place = united(place, letter.box);
            return page.fromPage(place);
        };
        // Relies on each line having at least one word, as does the subspan below.
        RECT last = placeOf(line.words[0]);
        for (Word& word : std::span(line.words).subspan(1)) {
            const RECT place = placeOf(word);
            const int y = centreOf(place).y;
            // Counts ink in a strip one pixel high at mid-height of the word, so that the count is
            // the width of the bar. Between words that end at 100 and begin at 160, a bar from 110
            // to 150 gives 40 pixels, which are then turned into twips.
            if (last.right < place.left)
                word.barBefore = page.inTwips(double(bars.countInk({last.right, y, place.left, y + 1})));
            last = place;
        }
        const int blank = page.fromPage(RECT{0, 0, line.size / 2, 0}).right, y = centreOf(last).y;
        LONG end = last.right;
        // The limit moves along with the end, so several bars are followed as long as no gap
        // between them exceeds half the line's size. With a line ending at 200 and a blank of 10,
        // ink from 205 to 300 moves the end to 300, and the search goes on to 310.
        for (LONG x = end; x <= end + blank; ++x)
            if (bars.isInk(x, y))
                end = x;
        line.barBehind = page.inTwips(double(end - last.right));
    });
}

} // namespace

// The order of the members in the class matters: the page is made without the bars, and the reader
// from that page rather than from the parameter of the same name. If bars are to be left, a blank
// image takes their place and nothing is removed. The picture is kept as a reference and has to
// outlive this object.
PageReader::PageReader(const store::Picture& picture, const Cutout& page,
                       const std::vector<std::string>& languages, OpticalReader::Progress progress,
                       bool leavesBars)
    : languages(languages), picture(picture), bars(leavesBars ? blankLike(page.ink) : barsInText(page)),
      page(page.without(bars)), reader(this->page, languages, std::move(progress)) {}

std::vector<Element> PageReader::read(const std::vector<ReadingJob::Zone>& zones, bool background,
                                      ReadingJob::Expected layout) {
    // Has to come before findElements, since the methods below it look at the member instead of
    // being handed the layout.
    expected = layout;
    std::vector<Element> elements = findElements(zones, background);
    countAsPrint(bars, elements, page);
    settleSigns(elements, reader.isKnown);
    for (Element& element : elements)
        if (mayHoldLetters(element, zones))
            correctLoneFives(element, page);
    settleLoneLetters(elements);
    settleStrokes(elements, languages, reader.isKnown);
    return elements;
}

std::vector<Element> PageReader::findElements(const std::vector<ReadingJob::Zone>& zones, bool background) {
    // Without zones the whole page is background, whatever the caller asked for.
    background |= zones.empty();
    std::vector<RECT> zoned, obstacles;
    for (const ReadingJob::Zone& zone : zones) {
        const bool hasText = zone.data.type != HM::ZT_IGNORE && zone.data.type != HM::ZT_PICTURE;
        for (const RECT& area : page.fromPage(zone.data.shape)) {
            zoned.push_back(area);
            // The ink of all zones, and of the background below, is announced before any of it is
            // read. Zones that are ignored or hold a picture count as 0 because nothing is read in
            // them.
            reader.expectInk(hasText ? page.ink.countInk(common(area, page.frame)) : 0);
        }
        // Ignored zones are obstacles too: the text around them must not be taken for one piece.
        obstacles.push_back(zone.data.shape.bound);
    }
    const Cutout rest = page.without(zoned);
    reader.expectInk(background ? rest.ink.countInk(rest.frame) : 0);

    // Measured once on the whole page, as a small zone may hold too little to tell. Only zones use
    // it; readUnknown measures the slant of its own part.
    const double slant = zones.empty() ? 0 : straighteningAngle(page.ink, page.dpi);
    std::vector<Element> drawn;
    for (const ReadingJob::Zone& zone : zones) {
        reader.expectOnly(KernelCharactersOf(zone.data.content));
        for (Element& element : readZone(zone.data, slant)) {
            element.zone = zone.id;
            drawn.push_back(std::move(element));
        }
    }
    // The limit to certain characters stays in the reader until it is replaced. Without this line
    // the background would be read with that of the last zone.
    reader.expectOnly({});
    if (!background)
        return drawn;
    std::vector<Element> elements = readUnknown(rest, obstacles);
    std::erase_if(elements, [&](const Element& element) { // the edges of a picture that stick out of its zone
        return element.kind == LayoutKind::Picture && isMostlyZoned(page.fromPage(element.shape), zoned);
    });
    insertInOrder(elements, std::move(drawn), boundsOf);
    leaveRoomForPictures(elements);
    return elements;
}

std::vector<Element> PageReader::readZone(const store::ZoneData& zone, double slant) {
    if (zone.type == HM::ZT_IGNORE)
        return {};
    if (zone.type == HM::ZT_PICTURE)
        return {{LayoutKind::Picture, zone.shape}};
    const Cutout cutout =
        withSolidLines(page.within(page.fromPage(zone.shape)).straightened(slant).withDarkPrint());
    Element element;
    switch (zone.type) {
    case HM::ZT_TABLE: {
        // Works on the page instead of the cutout above, because it also needs what is around the
        // zone. The grid is a copy, so lines that are added to it don't change the zone.
        const TableZone table(page, zone.shape.bound);
        store::TableGrid grid = zone.grid;
        table.addLines(grid); // where nobody has said where its cells are
        const Cutout printed = table.around.without(table.lines.mask);
        element = reader.readTable(
            printed,
            {table.bounds, grid, directionOf(printed.within(table.bounds), reader.uprightConfidence())});
        element.innerLines = lineStyleOf(zone.gridStyle);
        element.outerLines = lineStyleOf(zone.borderStyle);
        break;
    }
    case HM::ZT_TEXT: // may lie over a table or on ruled paper
        element = readColumn(cutout.without(RuleLines(cutout.grey, cutout.ink, cutout.dpi).mask));
        break;
    case HM::ZT_VERTICAL:
        element = reader.readVertical(cutout);
        break;
    case HM::ZT_LEFTVERTICAL:
        element = reader.readText(cutout, LLE_DIRECTION_UPWARDS);
        break;
    case HM::ZT_RIGHTVERTICAL:
        element = reader.readText(cutout, LLE_DIRECTION_DOWNWARDS);
        break;
    default:
        // A form is analysed as rows, which also turns off the search for lists. The member is put
        // back afterwards, so that the next zone and the background get the caller's layout again.
        const ReadingJob::Expected outside = expected;
        if (zone.type == HM::ZT_FORM)
            expected = {.flow = ReadingJob::Expected::Rows};
        const std::vector<Element> found = readUnknown(cutout, {});
        expected = outside;
        // What analysis finds keeps its own shapes and may be several elements. Only if it finds
        // nothing is the zone read as one text that gets the shape of the zone.
        if (!found.empty())
            return found;
        element = reader.readText(cutout);
    }
    // The shape has to be set first, since leaveOutRoomAbove cuts the strip off it.
    element.shape = zone.shape;
    leaveOutRoomAbove(element);
    return {element};
}

// Marks that already have words are left alone. The places of the others are read together in one
// go, and the lines are then moved from that part back to the sheet to be matched with their
// marks.
void PageReader::readWords(std::vector<ListMark>& marks, const Cutout& sheet) {
    std::vector<RECT> places;
    for (const ListMark& mark : marks)
        if (mark.words.empty())
            places.push_back(grown(mark.place, 2));
    if (places.empty())
        return;
    const Cutout unread = sheet.within(places);
    takeWords(marks, movedFromPart(reader.readText(withBracketsApart(unread)).lines, unread, places, sheet),
              sheet);
}

std::vector<ListMark> PageReader::readListMarks(const Cutout& sheet) {
    std::vector<ListMark> marks = findListMarks(sheet);
    readWords(marks, sheet);
    settleNumbers(marks, sheet);
    return marks;
}

void PageReader::addRowLabels(std::vector<ListMark>& marks, const Cutout& withoutMarks,
                              const std::vector<Part>& parts) {
    std::vector<ListMark> labels = findRowLabels(withoutMarks);
    std::erase_if(labels,
                  [&](const ListMark& label) { return !areInOnePart(parts, label.place, label.item); });
    readWords(labels, withoutMarks);
    std::ranges::move(labels, std::back_inserter(marks));
    // Looks at all marks, not just the new labels: a list mark that nothing could be read in goes
    // as well. Its ink then has to stay in the sheet, so callers take the marks out anew after
    // this call.
    std::erase_if(marks, [](const ListMark& mark) { return mark.words.empty(); });
}

// What is looked for before page analysis, and the part of the page without it.
struct PageReader::TakenOut {
    // Each member is made from earlier ones, so their order in the struct has to stay as it is.
    // Photographs go before the search for lines and staves. Lines are searched again only if
    // staves were removed; otherwise the first result serves for both.
    TakenOut(const Cutout& part, bool missesNothing)
        : slant(straighteningAngle(part.ink, part.dpi)), asPrinted(withSolidLines(part.straightened(slant))),
          whole(missesNothing ? asPrinted.withDarkPrintEverywhere() : asPrinted.withDarkPrint()),
          photographs(findPhotographs(whole)), withStaves(whole.without(photographs)),
          drawn(linesOn(withStaves)), staves(withStaves, drawn),
          level(staves.ink ? withStaves.without(staves.ink) : withStaves),
          lines(staves.ink ? linesOn(level) : drawn), withoutLines(level.without(lines.mask)),
          withMarks(level), rest(level) {}
    // Takes the edges of panels from the sheet as printed, where dark grounds are still dark. It
    // is called while the members are being made, so asPrinted has to stand before drawn and
    // lines.
    RuleLines linesOn(const Cutout& sheet) const {
        return {sheet.grey, sheet.ink, sheet.dpi, levelEdgesOfPanels(asPrinted.ink, sheet.dpi)};
    }
    Cutout unredacted() const { return withoutLines.without(blackBarsOn(level)); }

    const double slant;     // before it was straightened
    const Cutout asPrinted; // with light print on its dark ground
    const Cutout whole;
    const std::vector<RECT> photographs;
    const Cutout withStaves; // without photographs
    const RuleLines drawn;
    const Staves staves;
    const Cutout level; // without either
    const RuleLines lines;
    const Cutout withoutLines;
    std::vector<Element> tables, contents;
    std::vector<Line> pageNumbers;
    std::vector<RECT> logos;
    std::vector<DropCap> capitals;
    std::vector<ListMark> marks;
    std::vector<Part> parts;
    bool isProse = false;   // else a form, or text on its side
    Cutout withMarks, rest; // `rest` is what page analysis sees
};

bool PageReader::findsLists() const {
    return reader.canRead() && expected.flow != ReadingJob::Expected::Rows;
}

// Returns the places of all that text doesn't flow through, such as tables.
std::vector<RECT> PageReader::takeOutAreas(TakenOut& found, std::vector<RECT>& obstacles) {
    const Cutout &level = found.level, &withoutLines = found.withoutLines;
    // Two kinds of coordinates are in use here: obstacles are places on the page, while the places
    // returned are in pixels of the sheet. Each search below leaves out what the earlier ones have
    // found, so nothing is taken twice.
    for (const std::vector<RECT>& pictures : {found.photographs, found.staves.places})
        for (const RECT& picture : pictures)
            obstacles.push_back(level.onPage(picture));
    std::vector<RECT> places;
    for (FoundTable& table : findTables(level, withoutLines, found.lines)) {
        // The table is read without its lines, but it was found with them.
        const Cutout readable = withDarkHead(withoutLines, found.asPrinted.ink, table);
        found.tables.push_back(reader.readTable(readable, table));
        places.push_back(grown(table.bounds, 4));
        obstacles.push_back(found.tables.back().shape.bound);
    }

    for (const RECT& area : findsLists() ? findContents(level.without(places)) : std::vector<RECT>()) {
        places.push_back(grown(area, 4));
        addText(found.contents, reader.readText(withoutLines.within(places.back())).lines, {});
        obstacles.push_back(withoutLines.onPage(area));
    }
    if (findsLists())
        for (PageNumber& number : findPageNumbers(withoutLines.without(places), reader)) {
            places.push_back(grown(number.place, 4));
            obstacles.push_back(withoutLines.onPage(number.place));
            found.pageNumbers.push_back(std::move(number.line));
        }
    // Line numbers are only cut away: they are neither read nor kept, and they form no obstacle.
    if (const auto margin =
            expected.lineNumbers ? findLineNumbers(withoutLines, reader.readLines) : std::nullopt)
        places.push_back(*margin);
    if (findsLists())
        found.logos = findLogos(withoutLines.without(places), reader.boxWidth);
    for (const RECT& logo : found.logos)
        places.push_back(grown(logo, 2));
    return places;
}

void PageReader::takeOut(TakenOut& found, std::vector<RECT>& obstacles) {
    const std::vector<RECT> places = takeOutAreas(found, obstacles);
    // Both sheets stay alike until list marks are found. From then on withMarks keeps the marks
    // and rest loses them.
    found.rest = found.withMarks = found.level.without(places);
    if (findsLists()) {
        found.capitals = findDropCaps(found.rest, reader.readLines);
        found.rest = found.withMarks = withoutDropCaps(found.rest, found.capitals);
        const Signatures signatures =
            findSignatures(found.rest, found.lines, reader.skimLines, reader.isKnown);
        if (signatures.strokes)
            found.rest = found.withMarks = withoutPens(found.rest, signatures, found, places);
        // Signatures join the logos, so putBack makes pictures of them.
        std::ranges::copy(signatures.places, std::back_inserter(found.logos));
    }
    const bool isUpright = !liesOnItsSide(found.rest.ink, found.rest.dpi); // else letters stand like marks
    found.isProse = findsLists() && isUpright;
    if (found.isProse) {
        found.marks = readListMarks(found.withMarks);
        found.rest = withoutListMarks(found.withMarks, found.marks);
    }
    // Parts are found after the list marks are gone and before the row labels are sought, because
    // a label counts only if it lies in one part with its item.
    if (isUpright && expected.flow == ReadingJob::Expected::Columns)
        found.parts = partsOf(found.rest.ink.whitened(found.lines.mask), found.rest.dpi);
    if (found.isProse) {
        addRowLabels(found.marks, found.rest, found.parts);
        // Starts from withMarks again, since addRowLabels has added labels and dropped marks that
        // stayed without words.
        found.rest = withoutListMarks(found.withMarks, found.marks);
    }
}

// What a coloured pen has run through is read as if the pen hadn't been there.
Cutout PageReader::withoutPens(const Cutout& sheet, const Signatures& signatures, const TakenOut& found,
                               std::span<const RECT> takenOut) const {
    // The fallback for all cases below: the strokes are cut out, along with any print they cross.
    Cutout result = sheet.without(signatures.strokes);
    if (!found.level.isWholePage || !hasColours(picture.pixels()))
        return result;
    constexpr int darkest = 128; // of the edges that pens leave
    // Goes through the same steps as the sheet, with the same slant, so that both images match
    // pixel by pixel. If their bounds differ all the same, places on one mean nothing on the other
    // and the fallback is returned.
    const Cutout level =
        Cutout(picture, Cutout::Colours::Gone).without(bars).straightened(found.slant).withDarkPrint();
    const Cutout black =
        level.withOnly(darkerThan(level.grey, darkest)).without(found.lines.mask).without(takenOut);
    const RECT own = sheet.grey.bounds(), other = black.grey.bounds();
    if (!EqualRect(&own, &other))
        return result;
    const Pixels print = black.ink.whitened(signatures.strokes);
    for (const RECT& place : signatures.places) {
        const int64_t left = black.ink.countInk(place) - print.countInk(place); // of the pen
        // If more than half of a pen's ink is gone once colours are removed, the pen was coloured:
        // of 1000 pixels, 400 may be left but not 500. The print is black if over three fifths of
        // it remain, such as 700 of 1000. Only when both hold does the black version replace the
        // place.
        const bool isPenColoured = signatures.strokes.countInk(place) > 2 * left;
        const bool isPrintBlack = 5 * print.countInk(place) > 3 * result.ink.countInk(place);
        if (isPenColoured && isPrintBlack)
            result = result.withPartOf(black, place);
    }
    return result;
}

void PageReader::putBack(TakenOut& found, std::vector<Element>& elements, std::span<const RECT> obstacles) {
    // A drop capital whose word isn't found becomes a text of its own, so that it isn't lost.
    // Marks without an item are treated likewise.
    for (const DropCap& capital : found.capitals)
        if (!putBeforeItsWord(elements, capital, reader.isKnown))
            addText(elements, {capital.line}, {});
    for (Line& mark : putBeforeItems(elements, found.marks, found.withMarks))
        addText(elements, {std::move(mark)}, {});
    // A number that fits into no line goes to the contents, which are inserted further down. This
    // loop therefore has to run before that.
    for (const Line& number : found.pageNumbers)
        if (!putIntoLine(elements, number.words))
            addText(found.contents, {number}, {});
    joinCutText(elements, obstacles);
    orderSidewaysText(elements);

    const auto addPicture = [&](const RECT& place) {
        insertInOrder(elements, {{LayoutKind::Picture, found.level.onPage(place)}}, boundsOf);
    };
    std::ranges::for_each(found.staves.places, addPicture);
    std::ranges::for_each(found.logos, addPicture);
    for (const RECT& photograph : found.photographs)
        insertInOrder(elements, readPhotograph(found.whole.within(photograph)), boundsOf);
    // All tables are put in order by the direction of the first cell of the first one. findTables
    // has sorted them from the top, so that is the uppermost table.
    const int direction =
        found.tables.empty() ? LLE_DIRECTION_HORIZONTAL : found.tables[0].cells.at(0).direction;
    insertInOrder(elements, std::move(found.tables),
                  [&](const Element& element) { return uprightPlace(boundsOf(element), direction); });
    for (Element& column : found.contents) // they may stand side by side
        insertInOrder(elements, {std::move(column)}, boundsOf);

    if (!reader.canRead())
        return;
    dropScrawls(elements, reader.isKnown);
    const std::vector<RECT> leftOver = logosLeftOver(found.rest.without(found.lines.mask), elements);
    std::ranges::for_each(leftOver, addPicture);
    if (expected.textOnPictures) {
        addPrintOnPictures(elements, found, leftOver);
        addPrintUnderPens(elements, found);
    }
}

void PageReader::addPrintOnPictures(std::vector<Element>& elements, const TakenOut& found,
                                    const std::vector<RECT>& leftOver) {
    // Light lines are taken out of the pictures and read once, all together, at the end. Otherwise
    // a line that lies on a picture would be read twice.
    const LightLines light(found.whole);
    const Cutout others = found.whole.without(light.places);
    for (const std::vector<RECT>& pictures : {found.logos, leftOver, found.photographs, found.staves.places})
        for (const RECT& picture : pictures)
            addPrintOn(elements, others.within(picture));
    if (light.ink)
        addText(elements, reader.readText(found.whole.withOnly(light.ink)).lines, {});
}

// Coloured pens are paler than print where colours are pale, unless their ink covers it.
void PageReader::addPrintUnderPens(std::vector<Element>& elements, const TakenOut& found) {
    const auto add = [&](const DarkerPrint& print, const Cutout& sheet) {
        if (print.ink)
            addText(elements, reader.readText(sheet.withOnly(print.ink)).lines, {});
    };
    const Cutout sheet = found.unredacted();
    const Pens pens(sheet);
    add(DarkerPrint(sheet, pens), sheet);
    // The second look, at paler colours, is worth its time only if there are pens on the page and
    // colours to tell them by.
    if (pens.signatures.empty() || !hasColours(picture.pixels()))
        return;
    // The picture is loaded anew and goes through the same preparation as the page, this time with
    // dark print sought everywhere. Only the resulting sheet is kept.
    const Cutout pale = TakenOut(Cutout(picture, Cutout::Colours::Pale), true).unredacted();
    add(DarkerPrint(pale, Pens(pale), true), pale);
}

std::vector<Element> PageReader::readUnknown(const Cutout& part, const std::vector<RECT>& zones) {
    TakenOut found(part, expected.textOnPictures);
    reader.endIfStopped();
    // A copy, because takeOut adds the places it finds. makeDrawingsPictures below gets the zones
    // alone.
    std::vector<RECT> obstacles = zones;
    takeOut(found, obstacles);
    reader.endIfStopped();
    std::vector<Element> elements =
        BlockReader(reader, expected).read(found.rest, found.parts, found.lines, obstacles);
    putBack(found, elements, obstacles);
    if (expected.textOnPictures)
        for (const SlantingPrint& stamp : findSlantingPrint(picture, part))
            addText(elements, reader.readText(stamp.levelOn(part)).lines, {});
    setRunningLinesApart(elements, found.whole.onPage(found.whole.frame));
    if (expected.pictures)
        makeDrawingsPictures(elements, found.level, found.lines, zones);
    else
        std::erase_if(elements, [](const Element& element) { return element.kind == LayoutKind::Picture; });
    if (found.isProse)
        putRulesInOrder(elements);
    return elements;
}

// With the words that surely stand on it, such as a title. Page analysis makes others of its shades.
std::vector<Element> PageReader::readPhotograph(const Cutout& photograph) {
    std::vector<Element> elements{{LayoutKind::Picture, photograph.onPage(photograph.frame)}};
    std::vector<Line> title;
    if (reader.canRead())
        for (OpticalReader::Block& block : reader.recognise(photograph, Layout::Column))
            std::ranges::copy_if(block.lines, std::back_inserter(title), isSurelyRead);
    // These lines come straight from recognition, so their lengths still have to be turned into
    // twips. Those from readText are added without this step.
    measure(title, photograph);
    if (!title.empty())
        addText(elements, std::move(title), {});
    return elements;
}

// For a search that must miss nothing. Of what is read several times, also from the ground around the
// letters, only the surest line is text.
void PageReader::addPrintOn(std::vector<Element>& elements, const Cutout& picture) {
    std::vector<std::vector<Line>> readings;
    for (const auto print : {Cutout::Print::Dark, Cutout::Print::Black, Cutout::Print::Light})
        readings.push_back(reader.readText(picture.onlyPrint(print)).lines);
    const auto confidence = [](const Line& line) { return confidenceOf({.lines = {line}}); };
    // Lines are compared with the full readings while they are erased from the others, so the
    // result doesn't depend on the order. If A (90) overlaps B (80) and B overlaps C (70), each
    // from another reading, C goes although B goes too.
    const std::vector<std::vector<Line>> all = readings;
    for (size_t own = 0; own < all.size(); ++own) {
        const auto isSurer = [&](const Line& line, size_t other, const Line& rival) {
            // Only lines that overlap are rivals. At equal confidence the earlier reading wins, so
            // exactly one of two equal lines stays.
            return areaOf(common(line.place(), rival.place())) > 0 &&
                   (confidence(rival) > confidence(line) ||
                    (other < own && confidence(rival) == confidence(line)));
        };
        std::erase_if(readings[own], [&](const Line& line) {
            for (size_t other = 0; other < all.size(); ++other)
                if (other != own && std::ranges::any_of(all[other], [&](const Line& rival) {
                        return isSurer(line, other, rival);
                    }))
                    return true;
            return false;
        });
        addText(elements, std::move(readings[own]), {});
    }
}

std::vector<FoundTable> PageReader::findTables(const Cutout& level, const Cutout& withoutLines,
                                               const RuleLines& lines) {
    using Expected = ReadingJob::Expected;
    if (!expected.tables)
        return {};
    std::vector<FoundTable> tables = findRuledTables(level, lines);
    std::ranges::move(findSidewaysTables(level, withoutLines, lines, reader.uprightConfidence()),
                      std::back_inserter(tables));
    if (expected.lists != Expected::AsText) {
        std::vector<RECT> areas;
        for (const FoundTable& table : tables)
            areas.push_back(table.bounds);
        // The page may be taken as one table only if no ruled or sideways table was found. Plain
        // tables are sought outside the areas of those.
        const bool isOneTable = tables.empty() && expected.lists == Expected::OneTable;
        std::ranges::move(findPlainTables(withoutLines.without(areas), lines, isOneTable),
                          std::back_inserter(tables));
    }
    // Sorted from the top and then from the left, as seen with the table upright. putBack relies
    // on the first one.
    std::ranges::sort(tables, {}, [](const FoundTable& table) {
        const RECT place = uprightPlace(table.bounds, table.direction);
        return std::pair(place.top, place.left);
    });
    return tables;
}

// Does for a single zone what takeOut and putBack do for a page: capitals and marks are removed,
// the rest is read as one column, and then they return to their lines.
Element PageReader::readColumn(const Cutout& cutout) {
    if (!reader.canRead())
        return reader.readText(cutout);
    const std::vector<DropCap> capitals = findDropCaps(cutout, reader.readLines);
    const Cutout withMarks = withoutDropCaps(cutout, capitals);
    std::vector<ListMark> marks = readListMarks(withMarks);
    addRowLabels(marks, withoutListMarks(withMarks, marks), {});
    std::vector<Element> column{
        reader.readText(withoutListMarks(withMarks, marks), LLE_DIRECTION_HORIZONTAL, Layout::Column)};
    // Refers into the first element of the column, so nothing may be added to the column while
    // this is in use.
    std::vector<Line>& lines = column[0].lines;
    for (const DropCap& capital : capitals)
        if (!putBeforeItsWord(column, capital, reader.isKnown))
            lines.insert(lines.begin(), capital.line);
    for (Line& mark : putBeforeItems(column, marks, withMarks))
        lines.insert(std::ranges::lower_bound(lines, mark.baseline, {}, &Line::baseline), std::move(mark));
    return column[0];
}

} // namespace reading
