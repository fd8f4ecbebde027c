#include "toolkit/kernel/reading/PageReader.h"

#include "platform/core/Text.h"
#include "platform/core/Unicode.h"
#include "toolkit/kernel/Characters.h"
#include "toolkit/kernel/Languages.h"
#include "toolkit/kernel/Speller.h"
#include "toolkit/kernel/reading/Boxes.h"
#include "toolkit/kernel/reading/Contents.h"
#include "toolkit/kernel/reading/CutNumbers.h"
#include "toolkit/kernel/reading/CutText.h"
#include "toolkit/kernel/reading/DarkHeads.h"
#include "toolkit/kernel/reading/Drawings.h"
#include "toolkit/kernel/reading/DropCaps.h"
#include "toolkit/kernel/reading/Figures.h"
#include "toolkit/kernel/reading/JoinedWords.h"
#include "toolkit/kernel/reading/Leaders.h"
#include "toolkit/kernel/reading/LeftOver.h"
#include "toolkit/kernel/reading/LightLines.h"
#include "toolkit/kernel/reading/LineNumbers.h"
#include "toolkit/kernel/reading/Logos.h"
#include "toolkit/kernel/reading/Measure.h"
#include "toolkit/kernel/reading/Pictures.h"
#include "toolkit/kernel/reading/PlainTables.h"
#include "toolkit/kernel/reading/RaisedFigures.h"
#include "toolkit/kernel/reading/ReadingOrder.h"
#include "toolkit/kernel/reading/RowLabels.h"
#include "toolkit/kernel/reading/Sideways.h"
#include "toolkit/kernel/reading/Signs.h"
#include "toolkit/kernel/reading/TextAround.h"

#include <cmath>

namespace reading {
namespace {

using Block = OpticalReader::Block;
using Layout = OpticalReader::Layout;
using store::LayoutKind;

constexpr int padding = 20; // twips around the ink of a text that was found

RECT boundsOf(const Element& element) { return element.shape.bound; }

// Of the words, by their length; 0 without any.
float confidenceOf(const Element& element) {
    float sum = 0, letters = 0;
    for (const Line& line : element.lines)
        for (const Word& word : line.words) {
            sum += word.confidence * float(word.letters.size());
            letters += float(word.letters.size());
        }
    return sum / std::max(letters, 1.0f);
}

// Whether what page analysis took for a picture, or passed over, reads as text: a large, bold title does.
// Dirt often looks like a letter, so only a digit may stand alone.
bool isSurelyText(const Element& element, const Block& block, const Cutout& sheet) {
    constexpr float leastConfidence = 75;
    int64_t covered = 0, inked = block.lines.empty() ? areaOf(sheet.inTwips(block.box)) : 0;
    for (const Line& line : block.lines)
        inked += areaOf(sheet.inTwips(line.box));
    std::u16string text;
    for (const Line& line : element.lines)
        for (const Word& word : line.words) {
            covered += areaOf(word.box);
            text += word.text();
        }
    return confidenceOf(element) >= leastConfidence && 4 * covered >= inked &&
           (text.size() > 1 || (text.size() == 1 && platform::isDigit(text[0])));
}

// A page's number may stand on an empty sheet. So short a text is never sure, unless it's read twice.
void confirmDigit(Element& text, OpticalReader& reader, const Cutout& sheet, const RECT& place) {
    if (text.lines.size() != 1 || text.lines[0].words.size() != 1)
        return;
    Word& word = text.lines[0].words[0];
    if (word.letters.size() != 1 || !platform::isDigit(word.letters[0].unit))
        return;
    if (const Word again = reader.readFigures(sheet.ink, sheet.dpi, place);
        again.letters.size() == 1 && again.letters[0].unit == word.letters[0].unit)
        word.confidence = std::max(word.confidence, again.confidence);
}

bool isSurelyRead(const Line& line) {
    constexpr float leastConfidence = 85;
    constexpr size_t longWord = 4;
    const auto isSure = [](const Word& word) { return word.confidence >= leastConfidence; };
    return std::ranges::all_of(line.words, isSure) &&
           std::ranges::any_of(line.words, [](const Word& word) { return word.letters.size() >= longWord; });
}

bool isInDictionary(const std::u16string& word, const std::vector<std::string>& languages) {
    for (int code = 0; code < LANGUAGE_COUNT; ++code)
        if (const KernelLanguage* const row = KernelFindLanguage(code);
            row && std::ranges::count(languages, row->readerData))
            if (const auto speller = Speller::of(code); speller && speller->knows(word))
                return true;
    return false;
}

std::vector<RECT> placesOf(const std::vector<Line>& lines) {
    std::vector<RECT> places;
    for (const Line& line : lines)
        places.push_back(line.box);
    return places;
}

int lineStyleOf(LONG zoneLines) {
    return zoneLines == HM::LINES_NONE     ? LLE_LINE_NONE
           : zoneLines == HM::LINES_DOUBLE ? LLE_LINE_DOUBLE
                                           : LLE_LINE_SINGLE;
}

// The box of a rule includes its soft edges and its wavering; its thickness is its ink over its length. On a
// slanted page it lies level with its left end, where the label of a line to fill in stands.
RECT thinnedToInk(const RECT& box, const Cutout& sheet) {
    constexpr int thinnest = 5; // twips
    const double pixels = double(sheet.ink.countInk(box)) / std::max({widthOf(box), heightOf(box), 1});
    const int half = std::max(sheet.inTwips(pixels), thinnest) / 2;
    const RECT place = sheet.onPage(box);
    const int x = centreOf(place).x,
              y = centreOf(sheet.onPage({box.left, box.top, box.left + 1, box.bottom})).y;
    return widthOf(place) >= heightOf(place) ? RECT{place.left, y - half, place.right, y + half}
                                             : RECT{x - half, place.top, x + half, place.bottom};
}

// Lines that were read from a part of the sheet, measured as if they had been read from the sheet.
std::vector<Line> movedFromPart(std::vector<Line> lines, const Cutout& part, std::span<const RECT> areas,
                                const Cutout& sheet) {
    RECT bounds{};
    for (const RECT& area : areas)
        bounds = united(bounds, common(area, sheet.grey.bounds()));
    const int right = sheet.inTwips(bounds.left - part.frame.left),
              down = sheet.inTwips(bounds.top - part.frame.top);
    for (Line& line : lines) {
        OffsetRect(&line.box, right, down);
        line.baseline += down;
        for (Word& word : line.words)
            OffsetRect(&word.box, right, down);
    }
    return lines;
}

void move(Block& block, int right, int down) {
    OffsetRect(&block.box, right, down);
    for (Line& line : block.lines) {
        OffsetRect(&line.box, right, down);
        line.baseline += down;
        for (Word& word : line.words) {
            OffsetRect(&word.box, right, down);
            for (Letter& letter : word.letters)
                OffsetRect(&letter.box, right, down);
        }
    }
}

RuleLines rulesOn(const Cutout& sheet) {
    std::vector<RECT> letters = blobsOf(sheet.ink); // the stems of large ones would pass for lines
    std::erase_if(letters,
                  [&](const RECT& blob) { return std::max(widthOf(blob), heightOf(blob)) > sheet.dpi / 2; });
    const Cutout lines = sheet.without(letters);
    return RuleLines(lines.grey, lines.ink, lines.dpi);
}

void addRules(std::vector<Block>& blocks, const RuleLines& rules) {
    for (const Pixels* direction : {&rules.horizontal, &rules.vertical})
        for (const RECT& rule : blobsOf(*direction))
            blocks.push_back({Block::Kind::Rule, rule});
}

// Where a box is read among the text that flows around it.
size_t positionBetweenSentences(const std::vector<Block>& blocks, const RECT& box) {
    std::vector<RECT> places;
    for (const Block& block : blocks)
        places.push_back(block.box);
    const auto endsSentence = [](const Block& block) {
        return block.lines.empty() || block.lines.back().words.empty() ||
               isOneOf(block.lines.back().words.back().letters.back().unit, u".!?:)\"”“»");
    };
    size_t position = positionAmong(places, box);
    while (position > 0 && position < blocks.size() && !endsSentence(blocks[position - 1]))
        ++position;
    return position;
}

// One element for each run of lines that no obstacle interrupts.
void addText(std::vector<Element>& elements, std::vector<Line> lines, std::span<const RECT> obstacles) {
    RECT last{};
    for (Line& line : lines) {
        const RECT place = line.place();
        const RECT gap{std::min(last.left, place.left), last.bottom, std::max(last.right, place.right),
                       place.top};
        const bool interrupted = std::ranges::any_of(obstacles, [&](const RECT& obstacle) {
            return 2 * heightOf(common(obstacle, gap)) > heightOf(obstacle);
        });
        if (&line == &lines.front() || interrupted)
            elements.emplace_back();
        elements.back().shape = united(elements.back().shape.bound, grown(place, padding));
        elements.back().lines.push_back(std::move(line));
        last = place;
    }
}

// Page analysis may count a line across the page before the text that it stands in or below. Where there is
// room for it, it parts that text.
void putRulesInOrder(std::vector<Element>& elements) {
    constexpr int room = 120;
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
        if (parts.size() > 1)
            std::ranges::move(parts, std::back_inserter(flow));
        else
            flow.push_back(std::move(element));
    }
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
    above.bottom = text.lines.front().place().top - padding;
    if (heightOf(above) > 0)
        text.shape.Subtract(above);
}

} // namespace

PageReader::PageReader(const store::Picture& picture, const std::vector<std::string>& languages,
                       OpticalReader::Progress progress)
    : reader(languages), readsSeveralLanguages(languages.size() > 1), page(picture),
      boxWidth(reader.canRead() ? usualBoxWidth(page) : 0), progress(std::move(progress)),
      isKnown([languages](const std::u16string& word) { return isInDictionary(word, languages); }),
      readLines([this](const Cutout& cutout, Layout layout) {
          return readText(cutout, LLE_DIRECTION_HORIZONTAL, layout).lines;
      }) {
    if (!languages.empty() && !reader.canRead())
        throw ReadFailure::NoLanguageData;
}

std::vector<Element> PageReader::read(const std::vector<ReadingJob::Zone>& zones, bool background,
                                      ReadingJob::Expected layout) {
    expected = layout;
    std::vector<Element> elements = findElements(zones, background);
    settleSigns(elements, isKnown);
    return elements;
}

std::vector<Element> PageReader::findElements(const std::vector<ReadingJob::Zone>& zones, bool background) {
    background |= zones.empty();
    std::vector<RECT> zoned, obstacles;
    for (const ReadingJob::Zone& zone : zones) {
        const bool hasText = zone.data.type != HM::ZT_IGNORE && zone.data.type != HM::ZT_PICTURE;
        for (const RECT& area : page.fromPage(zone.data.shape)) {
            zoned.push_back(area);
            inkToRead += hasText ? page.ink.countInk(common(area, page.frame)) : 0;
        }
        obstacles.push_back(zone.data.shape.bound);
    }
    const Cutout rest = page.without(zoned);
    inkToRead += background ? rest.ink.countInk(rest.frame) : 0;

    const double slant = zones.empty() ? 0 : straighteningAngle(page.ink, page.dpi);
    std::vector<Element> drawn;
    for (const ReadingJob::Zone& zone : zones) {
        reader.expectOnly(KernelCharactersOf(zone.data.content));
        for (Element& element : readZone(zone.data, slant)) {
            element.zone = zone.id;
            drawn.push_back(std::move(element));
        }
    }
    reader.expectOnly({});
    if (!background)
        return drawn;
    std::vector<Element> elements = readUnknown(rest, obstacles);
    insertInOrder(elements, std::move(drawn), boundsOf);
    leaveRoomForPictures(elements);
    return elements;
}

std::vector<Element> PageReader::readZone(const store::ZoneData& zone, double slant) {
    if (zone.type == HM::ZT_IGNORE)
        return {};
    if (zone.type == HM::ZT_PICTURE)
        return {{LayoutKind::Picture, zone.shape}};
    const Cutout cutout = page.within(page.fromPage(zone.shape)).straightened(slant).withDarkPrint();
    Element element;
    switch (zone.type) {
    case HM::ZT_TABLE: {
        const TableZone table(page, zone.shape.bound);
        store::TableGrid grid = zone.grid;
        table.addLines(grid); // where nobody has said where its cells are
        const Cutout printed = table.around.without(table.lines.mask);
        element = readTable(
            printed, {table.bounds, grid, directionOf(printed.within(table.bounds), uprightConfidence())});
        element.innerLines = lineStyleOf(zone.gridStyle);
        element.outerLines = lineStyleOf(zone.borderStyle);
        break;
    }
    case HM::ZT_TEXT: // may lie over a table or on ruled paper
        element = readColumn(cutout.without(RuleLines(cutout.grey, cutout.ink, cutout.dpi).mask));
        break;
    case HM::ZT_VERTICAL:
        element = readVertical(cutout);
        break;
    case HM::ZT_LEFTVERTICAL:
        element = readText(cutout, LLE_DIRECTION_UPWARDS);
        break;
    case HM::ZT_RIGHTVERTICAL:
        element = readText(cutout, LLE_DIRECTION_DOWNWARDS);
        break;
    default:
        const ReadingJob::Expected outside = expected;
        if (zone.type == HM::ZT_FORM)
            expected = {.flow = ReadingJob::Expected::Rows};
        const std::vector<Element> found = readUnknown(cutout, {});
        expected = outside;
        if (!found.empty())
            return found;
        element = readText(cutout);
    }
    element.shape = zone.shape;
    leaveOutRoomAbove(element);
    return {element};
}

void PageReader::readWords(std::vector<ListMark>& marks, const Cutout& sheet) {
    std::vector<RECT> places;
    for (const ListMark& mark : marks)
        if (mark.words.empty())
            places.push_back(grown(mark.place, 2));
    if (places.empty())
        return;
    const Cutout unread = sheet.within(places);
    takeWords(marks, movedFromPart(readText(withBracketsApart(unread)).lines, unread, places, sheet), sheet);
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
    std::erase_if(marks, [](const ListMark& mark) { return mark.words.empty(); });
}

// What is looked for before page analysis, and the part of the page without it.
struct PageReader::TakenOut {
    explicit TakenOut(const Cutout& straightened)
        : whole(straightened), photographs(findPhotographs(whole)), level(whole.without(photographs)),
          lines(level.grey, level.ink, level.dpi), withoutLines(level.without(lines.mask)), withMarks(level),
          rest(level) {}

    const Cutout whole;
    const std::vector<RECT> photographs;
    const Cutout level; // without them
    const RuleLines lines;
    const Cutout withoutLines;
    std::vector<Element> tables, contents;
    std::vector<RECT> logos;
    std::vector<DropCap> capitals;
    std::vector<ListMark> marks;
    std::vector<Part> parts;
    bool isProse = false;   // else a form, or text on its side
    Cutout withMarks, rest; // `rest` is what page analysis sees
};

void PageReader::takeOut(TakenOut& found, std::vector<RECT>& obstacles) {
    const Cutout &level = found.level, &withoutLines = found.withoutLines;
    for (const RECT& photograph : found.photographs)
        obstacles.push_back(level.onPage(photograph));
    std::vector<RECT> places;
    for (FoundTable& table : findTables(level, withoutLines, found.lines)) {
        const Cutout readable = withDarkHead(withoutLines, table);
        found.tables.push_back(readTable(readable, table));
        places.push_back(grown(table.bounds, 4));
        obstacles.push_back(found.tables.back().shape.bound);
    }

    const bool findsLists = reader.canRead() && expected.flow != ReadingJob::Expected::Rows;
    for (const RECT& area : findsLists ? findContents(level.without(places)) : std::vector<RECT>()) {
        places.push_back(grown(area, 4));
        addText(found.contents, readText(withoutLines.within(places.back())).lines, {});
        obstacles.push_back(withoutLines.onPage(area));
    }
    if (const auto margin = expected.lineNumbers ? findLineNumbers(withoutLines, readLines) : std::nullopt)
        places.push_back(*margin);
    if (findsLists)
        found.logos = findLogos(withoutLines.without(places), boxWidth);
    for (const RECT& logo : found.logos)
        places.push_back(grown(logo, 2));

    found.rest = found.withMarks = level.without(places);
    if (findsLists) {
        found.capitals = findDropCaps(found.rest, readLines);
        found.rest = found.withMarks = withoutDropCaps(found.rest, found.capitals);
        const Signatures signatures = findSignatures(found.rest, found.lines, readLines, isKnown);
        if (signatures.strokes)
            found.rest = found.withMarks = found.rest.without(signatures.strokes);
        std::ranges::copy(signatures.places, std::back_inserter(found.logos));
    }
    const bool isUpright = !liesOnItsSide(found.rest.ink, found.rest.dpi); // else letters stand like marks
    found.isProse = findsLists && isUpright;
    if (found.isProse) {
        found.marks = readListMarks(found.withMarks);
        found.rest = withoutListMarks(found.withMarks, found.marks);
    }
    if (isUpright && expected.flow == ReadingJob::Expected::Columns)
        found.parts = partsOf(found.rest.ink.whitened(found.lines.mask), found.rest.dpi);
    if (found.isProse) {
        addRowLabels(found.marks, found.rest, found.parts);
        found.rest = withoutListMarks(found.withMarks, found.marks);
    }
}

void PageReader::putBack(TakenOut& found, std::vector<Element>& elements, std::span<const RECT> obstacles) {
    for (const DropCap& capital : found.capitals)
        if (!putBeforeItsWord(elements, capital, isKnown))
            addText(elements, {capital.line}, {});
    for (Line& mark : putBeforeItems(elements, found.marks, found.withMarks))
        addText(elements, {std::move(mark)}, {});
    joinCutText(elements, obstacles);
    orderSidewaysText(elements);

    const auto addPicture = [&](const RECT& place) {
        insertInOrder(elements, {{LayoutKind::Picture, found.level.onPage(place)}}, boundsOf);
    };
    std::ranges::for_each(found.logos, addPicture);
    for (const RECT& photograph : found.photographs)
        insertInOrder(elements, readPhotograph(found.whole.within(photograph)), boundsOf);
    const int direction =
        found.tables.empty() ? LLE_DIRECTION_HORIZONTAL : found.tables[0].cells.at(0).direction;
    insertInOrder(elements, std::move(found.tables),
                  [&](const Element& element) { return uprightPlace(boundsOf(element), direction); });
    for (Element& column : found.contents) // they may stand side by side
        insertInOrder(elements, {std::move(column)}, boundsOf);

    if (!reader.canRead())
        return;
    dropScrawls(elements, isKnown);
    const std::vector<RECT> leftOver = logosLeftOver(found.rest.without(found.lines.mask), elements);
    std::ranges::for_each(leftOver, addPicture);
    if (!expected.textOnPictures)
        return;
    const LightLines light(found.whole);
    const Cutout others = found.whole.without(light.places);
    for (const std::vector<RECT>& pictures : {found.logos, leftOver, found.photographs})
        for (const RECT& picture : pictures)
            addPrintOn(elements, others.within(picture));
    if (light.ink)
        addText(elements, readText(found.whole.withOnly(light.ink)).lines, {});
}

std::vector<Element> PageReader::readUnknown(const Cutout& part, std::vector<RECT> obstacles) {
    TakenOut found(part.straightened(straighteningAngle(part.ink, part.dpi)).withDarkPrint());
    takeOut(found, obstacles);
    std::vector<Element> elements;
    for (Block& block : findBlocks(found))
        addBlock(elements, found.rest, std::move(block), obstacles);
    putBack(found, elements, obstacles);
    setRunningLinesApart(elements, found.whole.onPage(found.whole.frame));
    if (expected.pictures)
        makeDrawingsPictures(elements, found.level, found.lines);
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
        for (Block& block : recognise(photograph, Layout::Column))
            std::ranges::copy_if(block.lines, std::back_inserter(title), isSurelyRead);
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
        readings.push_back(readText(picture.onlyPrint(print)).lines);
    const auto confidence = [](const Line& line) { return confidenceOf({.lines = {line}}); };
    const std::vector<std::vector<Line>> all = readings;
    for (size_t own = 0; own < all.size(); ++own) {
        const auto isSurer = [&](const Line& line, size_t other, const Line& rival) {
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
    std::ranges::move(findSidewaysTables(level, withoutLines, lines, uprightConfidence()),
                      std::back_inserter(tables));
    if (expected.lists != Expected::AsText) {
        std::vector<RECT> areas;
        for (const FoundTable& table : tables)
            areas.push_back(table.bounds);
        const bool isOneTable = tables.empty() && expected.lists == Expected::OneTable;
        std::ranges::move(findPlainTables(withoutLines.without(areas), lines, isOneTable),
                          std::back_inserter(tables));
    }
    std::ranges::sort(tables, {}, [](const FoundTable& table) {
        const RECT place = uprightPlace(table.bounds, table.direction);
        return std::pair(place.top, place.left);
    });
    return tables;
}

std::vector<Block> PageReader::findBlocks(const TakenOut& found) {
    const std::vector<Part>& parts = found.parts;
    const std::vector<Box> boxes = reader.canRead() ? boxesOf(found.rest, boxWidth) : std::vector<Box>();
    const Cutout sheet = withoutBoxes(found.rest, boxes);
    std::vector<Block> blocks = parts.size() < 2
                                    ? findBlocksIn(sheet, parts.empty() ? Part::Kind::Text : parts[0].kind)
                                    : findBlocksOf(parts, sheet, found.lines.mask.countInk(sheet.frame) > 0);
    joinCutNumbers(blocks);
    joinHeadings(blocks);
    markSidewaysText(blocks);
    insertBoxes(blocks, boxes, sheet.dpi);
    return blocks;
}

std::vector<Block> PageReader::findBlocksOf(const std::vector<Part>& parts, const Cutout& sheet,
                                            bool hasLines) {
    std::vector<Block> frames; // may lie around several parts
    Cutout print = sheet;
    if (hasLines) {
        const RuleLines rules = rulesOn(sheet);
        print = sheet.without(rules.mask);
        addRules(frames, rules);
    }
    std::vector<RECT> framed;
    for (const Part& part : parts)
        if (part.kind == Part::Kind::Box)
            framed.push_back(part.place);
    const Cutout around = framed.empty() ? print : print.without(framed);
    std::vector<Block> blocks;
    for (const auto& [place, kind] : parts) {
        const Cutout part = (kind == Part::Kind::Box ? print : around).within(place);
        std::vector<Block> found = findBlocksIn(part, kind);
        for (Block& block : found)
            move(block, place.left - part.frame.left, place.top - part.frame.top);
        const auto position =
            kind == Part::Kind::Box ? positionBetweenSentences(blocks, place) : blocks.size();
        blocks.insert(blocks.begin() + ptrdiff_t(position), std::move_iterator(found.begin()),
                      std::move_iterator(found.end()));
    }
    std::ranges::move(frames, std::back_inserter(blocks));
    return blocks;
}

std::vector<Block> PageReader::findBlocksIn(const Cutout& sheet, Part::Kind kind) {
    using Expected = ReadingJob::Expected;
    const Layout layout = kind == Part::Kind::Entries                                      ? Layout::Block
                          : kind == Part::Kind::List || expected.flow != Expected::Columns ? Layout::Column
                                                                                           : Layout::Page;
    std::vector<Block> blocks = !reader.canRead()                 ? reader.analyse(sheet)
                                : expected.flow == Expected::Rows ? findRows(sheet)
                                                                  : recognise(sheet, layout);
    std::erase_if(blocks, [&](const Block& block) {
        return block.kind == Block::Kind::Text && reader.canRead() && block.lines.empty();
    });
    tidyPictures(blocks, sheet);
    if (reader.canRead())
        takeInLeftOver(blocks, sheet, expected.flow != Expected::Rows); // else they are read as rows already
    else
        addOverlookedInk(blocks, sheet);
    return blocks;
}

// The lines and boxes of a form's fields would be read as letters, so they are found apart.
std::vector<Block> PageReader::findRows(const Cutout& sheet) {
    const RuleLines rules = rulesOn(sheet);
    std::vector<Block> blocks = recognise(sheet.without(rules.mask), Layout::Block);
    for (Block& block : blocks)
        for (Line& line : block.lines)
            line.standsAlone = true;
    addRules(blocks, rules);
    return blocks;
}

void PageReader::addBlock(std::vector<Element>& elements, const Cutout& sheet, Block block,
                          std::span<const RECT> obstacles) {
    Element element{LayoutKind::TextBox, sheet.onPage(block.box)};
    const RECT area = grown(block.box, 3);
    switch (block.kind) {
    case Block::Kind::Text:
        if (!reader.canRead())
            break;
        // Page analysis needs the leaders to keep a line together; reading is better done without them.
        if (const Cutout cutout = sheet.within(area); block.isIncomplete || !leadersOf(cutout).empty())
            block.lines = movedFromPart(readText(cutout).lines, cutout, {&area, 1}, sheet);
        else
            measure(block.lines, sheet);
        addText(elements, std::move(block.lines), obstacles);
        return;
    case Block::Kind::VerticalText:
        element = readVertical(sheet.within(area));
        if (reader.canRead() && element.lines.empty())
            return;
        break;
    case Block::Kind::Picture:
    case Block::Kind::Overlooked: {
        const std::vector<RECT> areas = block.lines.empty() ? std::vector{area} : placesOf(block.lines);
        const Cutout cutout = sheet.within(areas);
        if (reader.canRead() && looksPrinted(cutout.grey)) {
            Element text = readText(cutout);
            confirmDigit(text, reader, sheet, areas[0]);
            if (isSurelyText(text, block, sheet)) {
                addText(elements, movedFromPart(std::move(text.lines), cutout, areas, sheet), {});
                return;
            }
        }
        if (expected.textOnPictures && reader.canRead())
            addText(elements, readText(sheet.within(area)).lines, {});
        if (block.kind == Block::Kind::Picture)
            element.kind = LayoutKind::Picture;
        else if (reader.canRead())
            return;
        break;
    }
    case Block::Kind::Rule: {
        // Not the edge of the paper, nor a bar. The bounds of a line on a slanted page are a band.
        const RECT line = thinnedToInk(block.box, sheet), band = element.shape.bound;
        const auto thicknessOf = [](const RECT& box) { return std::min(widthOf(box), heightOf(box)); };
        const int length = std::max(widthOf(band), heightOf(band)), thickest = 3 * padding;
        if ((sheet.isWholePage && areaOf(common(block.box, grown(sheet.frame, -sheet.dpi / 4))) == 0) ||
            thicknessOf(line) > thickest || thicknessOf(band) > std::max(thickest, length / 20))
            return;
        element = {LayoutKind::RuleLine, line};
        break;
    }
    }
    if (!element.shape.IsShapeEmpty())
        elements.push_back(std::move(element));
}

std::function<float(const Cutout& text)> PageReader::uprightConfidence() {
    return [this](const Cutout& text) { return confidenceOf(readText(text)); };
}

Element PageReader::readTable(const Cutout& withoutLines, const FoundTable& found) {
    const auto& [bounds, grid, direction, isRuled] = found;
    const double pixelsPerTwip = 1000.0 / withoutLines.inTwips(1000);
    // On a skewed page the table lies level about its centre, so that its cells stay a grid.
    const POINT centre = centreOf(withoutLines.onPage(bounds));
    const RECT whole{0, 0, grid.lines(store::TableGrid::Columns).back(),
                     grid.lines(store::TableGrid::Rows).back()};
    const auto onPage = [&](RECT place) {
        OffsetRect(&place, centre.x - whole.right / 2, centre.y - whole.bottom / 2);
        return place;
    };
    Element table{LayoutKind::Table, onPage(whole)};
    table.grid = grid;
    if (!isRuled)
        table.innerLines = table.outerLines = LLE_LINE_NONE;
    for (const store::TableGrid::Cell& cell : grid.cells()) {
        const RECT place = placeOf(grid, cell);
        const auto pixel = [&](LONG origin, LONG twips) {
            return origin + LONG(twips * pixelsPerTwip + 0.5);
        };
        Element& text = table.cells.emplace_back(
            readCell(withoutLines.within({pixel(bounds.left, place.left), pixel(bounds.top, place.top),
                                          pixel(bounds.left, place.right), pixel(bounds.top, place.bottom)}),
                     direction));
        text.shape = onPage(place);
        const bool isLevel = text.direction == LLE_DIRECTION_HORIZONTAL;
        if (!IsRectEmpty(&text.frame)) // indents count from there
            InflateRect(&text.frame, isLevel ? -store::cellPadding.cx : -store::cellPadding.cy, 0);
    }
    return table;
}

// Narrow columns often have headings that stand on end.
Element PageReader::readCell(const Cutout& cutout, int direction) {
    constexpr float unsure = 75;
    Element text = readText(cutout, direction);
    RECT ink{};
    for (const Line& line : text.lines)
        ink = united(ink, line.place());
    if (direction != LLE_DIRECTION_HORIZONTAL || heightOf(ink) < 2 * widthOf(ink) ||
        confidenceOf(text) >= unsure)
        return text;
    Element turned = readVertical(cutout);
    return confidenceOf(turned) >= unsure ? turned : text;
}

Element PageReader::readText(const Cutout& cutout, int direction, Layout layout) {
    Element element{LayoutKind::TextBox, cutout.onPage(cutout.frame), 0, direction};
    const int64_t leastInk = cutout.dpi * cutout.dpi / 6000; // less than a hyphen's
    if (!reader.canRead() || cutout.ink.countInk(cutout.frame) <= leastInk)
        return element;
    const Cutout upright = direction == LLE_DIRECTION_HORIZONTAL
                               ? cutout
                               : cutout.turned(direction == LLE_DIRECTION_UPWARDS ? 1 : 3);
    // Returns how many letters were left over.
    const auto read = [&](const Cutout& printed, Layout layout, std::vector<Line>& lines) {
        const std::vector<Leader> leaders = leadersOf(printed);
        const Cutout seen = withoutLeaders(printed, leaders);
        const std::vector<Box> boxes = boxesOf(seen, boxWidth);
        const Cutout letters = withoutBoxes(seen, boxes);
        std::vector<Block> blocks = recognise(letters, layout);
        const size_t leftOver = lettersLeftOver(blocks, letters).size();
        insertBoxes(blocks, boxes, seen.dpi);
        for (Block& block : blocks) {
            markLeaders(block.lines, leaders);
            measure(block.lines, seen);
            lines.insert(lines.end(), block.lines.begin(), block.lines.end());
        }
        return leftOver;
    };
    const size_t leftOver = read(upright, layout, element.lines);
    // Within a column, too, page analysis takes a large title for a picture, and short entries for noise.
    if (layout == Layout::Column && leftOver > 0)
        if (std::vector<Line> rows; read(upright, Layout::Block, rows) < leftOver)
            element.lines = std::move(rows);
    element.frame = upright.inTwips(upright.frame);
    if (element.lines.empty()) { // the library finds no line in a single digit or sign
        RECT ink{};
        for (const RECT& blob : blobsOf(upright.ink))
            ink = united(ink, blob);
        if (heightOf(ink) < upright.dpi / 2 && heightOf(ink) > upright.dpi / 25) {
            element.frame = {};
            read(upright.within(ink), Layout::Line, element.lines);
        }
    }
    return element;
}

Element PageReader::readColumn(const Cutout& cutout) {
    if (!reader.canRead())
        return readText(cutout);
    const std::vector<DropCap> capitals = findDropCaps(cutout, readLines);
    const Cutout withMarks = withoutDropCaps(cutout, capitals);
    std::vector<ListMark> marks = readListMarks(withMarks);
    addRowLabels(marks, withoutListMarks(withMarks, marks), {});
    std::vector<Element> column{
        readText(withoutListMarks(withMarks, marks), LLE_DIRECTION_HORIZONTAL, Layout::Column)};
    std::vector<Line>& lines = column[0].lines;
    for (const DropCap& capital : capitals)
        if (!putBeforeItsWord(column, capital, isKnown))
            lines.insert(lines.begin(), capital.line);
    for (Line& mark : putBeforeItems(column, marks, withMarks))
        lines.insert(std::ranges::lower_bound(lines, mark.baseline, {}, &Line::baseline), std::move(mark));
    return column[0];
}

// Text that may run either way.
Element PageReader::readVertical(const Cutout& cutout) {
    constexpr float sure = 85;
    const Element downwards = readText(cutout, LLE_DIRECTION_DOWNWARDS);
    if (confidenceOf(downwards) >= sure)
        return downwards;
    const Element upwards = readText(cutout, LLE_DIRECTION_UPWARDS);
    return confidenceOf(upwards) > confidenceOf(downwards) ? upwards : downwards;
}

std::vector<Block> PageReader::recognise(const Cutout& cutout, Layout layout) {
    const int64_t ink = cutout.ink.countInk(cutout.ink.bounds());
    const auto report = [&](int percent) {
        return progress(int(std::min<int64_t>(99, (inkRead * 100 + ink * percent) / inkToRead)));
    };
    std::vector<Block> blocks;
    if (ink > 0 && report(0))
        blocks = reader.read(cutout, layout, report);
    for (Block& block : blocks)
        for (Line& line : block.lines)
            if (readsSeveralLanguages)
                partJoinedWords(line, cutout.ink, isKnown);
    readFiguresAgain(blocks, cutout, reader);
    readRaisedFigures(blocks, cutout, reader);
    if (!report(100))
        throw ReadFailure::Stopped;
    inkRead += ink;
    return blocks;
}

} // namespace reading
