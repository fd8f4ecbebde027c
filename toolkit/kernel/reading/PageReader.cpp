#include "toolkit/kernel/reading/PageReader.h"

#include "platform/core/Text.h"
#include "platform/core/Unicode.h"
#include "toolkit/kernel/Characters.h"
#include "toolkit/kernel/Languages.h"
#include "toolkit/kernel/Speller.h"
#include "toolkit/kernel/reading/Boxes.h"
#include "toolkit/kernel/reading/Contents.h"
#include "toolkit/kernel/reading/Drawings.h"
#include "toolkit/kernel/reading/Leaders.h"
#include "toolkit/kernel/reading/LeftOver.h"
#include "toolkit/kernel/reading/Measure.h"
#include "toolkit/kernel/reading/ReadingOrder.h"
#include "toolkit/kernel/reading/Signs.h"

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
            for (const Letter& letter : word.letters)
                text += letter.unit;
        }
    return confidenceOf(element) >= leastConfidence && 4 * covered >= inked &&
           (text.size() > 1 || (text.size() == 1 && platform::isDigit(text[0])));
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

// Page analysis cuts one picture into pieces, and calls a scanner's border, shading and dirt pictures too.
void tidyPictures(std::vector<Block>& blocks, const Cutout& sheet) {
    const auto isPicture = [](const Block& block) { return block.kind == Block::Kind::Picture; };
    const std::vector<Block> found = blocks;
    const auto isNoPicture = [&](const Block& block) {
        const RECT& box = block.box;
        int64_t text = 0;
        for (const Block& other : found)
            if (other.kind == Block::Kind::Text)
                text += areaOf(common(box, other.box));
        const bool surroundsText = text > 0 && 2 * areaOf(box) > areaOf(sheet.frame);
        const bool atEdge = areaOf(common(box, grown(sheet.frame, -sheet.dpi / 10))) < areaOf(box);
        const bool strip = std::min(widthOf(box), heightOf(box)) * 6 < std::max(widthOf(box), heightOf(box));
        return std::min(widthOf(box), heightOf(box)) < sheet.dpi / 8 || 3 * text > areaOf(box) ||
               (atEdge && sheet.isWholePage && (strip || surroundsText));
    };
    std::erase_if(blocks, [&](const Block& block) { return isPicture(block) && isNoPicture(block); });
    // The coloured bars of headings are pictures that touch, too, with text between them.
    const auto coversText = [&](const RECT& box) {
        return std::ranges::any_of(blocks, [&](const Block& block) {
            return block.kind == Block::Kind::Text && areaOf(common(block.box, box)) > 0;
        });
    };
    for (size_t i = 0; i < blocks.size(); ++i)
        for (size_t k = i + 1; k < blocks.size() && isPicture(blocks[i]); ++k)
            if (const RECT whole = united(blocks[i].box, blocks[k].box);
                isPicture(blocks[k]) &&
                areaOf(common(grown(blocks[i].box, sheet.dpi / 30), blocks[k].box)) > 0 &&
                !coversText(whole)) {
                blocks[i].box = whole;
                blocks.erase(blocks.begin() + ptrdiff_t(k));
                k = i; // the larger box may touch one that was passed
            }
}

// The box of a rule includes its soft edges and its wavering; its thickness is its ink over its length.
RECT thinnedToInk(const RECT& box, const Cutout& sheet) {
    constexpr int thinnest = 5; // twips
    const double pixels = double(sheet.ink.countInk(box)) / std::max({widthOf(box), heightOf(box), 1});
    const int half = std::max(sheet.inTwips(pixels), thinnest) / 2;
    const RECT place = sheet.onPage(box);
    const POINT middle = centreOf(place);
    return widthOf(place) >= heightOf(place)
               ? RECT{place.left, middle.y - half, place.right, middle.y + half}
               : RECT{middle.x - half, place.top, middle.x + half, place.bottom};
}

// The runs of ink in the left third that have blank paper on both sides and are no wider than a line number.
std::vector<RECT> narrowStripsOf(const Cutout& sheet) {
    const int widest = sheet.dpi / 2, leastGap = sheet.dpi / 15, lowestDigit = sheet.dpi / 20;
    std::vector<RECT> blobs = blobsOf(sheet.ink), strips;
    std::erase_if(blobs, [&](const RECT& blob) { return heightOf(blob) < lowestDigit; });
    std::ranges::sort(blobs, {}, &RECT::left);
    for (const RECT& blob : blobs) {
        if (strips.empty() || blob.left - strips.back().right >= leastGap)
            strips.emplace_back();
        strips.back() = united(strips.back(), blob);
    }
    std::erase_if(strips, [&](const RECT& strip) {
        return widthOf(strip) > widest || strip.right > sheet.frame.left + widthOf(sheet.frame) / 3;
    });
    for (RECT& strip : strips)
        strip = grown(strip, leastGap / 2);
    return strips;
}

bool isColumnOfNumbers(const Element& text) {
    constexpr size_t fewestLines = 5;
    const auto isDigit = [](const Letter& letter) { return letter.unit >= u'0' && letter.unit <= u'9'; };
    const size_t numbers = size_t(std::ranges::count_if(text.lines, [&](const Line& line) {
        return line.words.size() == 1 && std::ranges::all_of(line.words[0].letters, isDigit);
    }));
    return numbers >= fewestLines && 2 * numbers > text.lines.size();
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
    : reader(languages), page(picture), progress(std::move(progress)),
      isKnown([languages](const std::u16string& word) { return isInDictionary(word, languages); }) {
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
        element = readTable(table.around.without(table.lines.mask), table.bounds, grid);
        element.innerLines = lineStyleOf(zone.gridStyle);
        element.outerLines = lineStyleOf(zone.borderStyle);
        break;
    }
    case HM::ZT_TEXT: // may lie over a table or on ruled paper
        element = readColumn(cutout.without(RuleLines(cutout.ink, cutout.dpi).mask));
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

// Alone, a large letter is often read twice, in both sizes: "Pp". Or not in every layout.
std::optional<Line> PageReader::readCapital(const Cutout& cutout) {
    for (const Layout layout : {Layout::Line, Layout::Block, Layout::Column}) {
        std::vector<Line> lines = readText(cutout, LLE_DIRECTION_HORIZONTAL, layout).lines;
        std::vector<Letter> letters;
        for (const Line& line : lines)
            for (const Word& word : line.words)
                std::ranges::copy_if(word.letters, std::back_inserter(letters),
                                     [](const Letter& letter) { return !isOneOf(letter.unit, u".,'"); });
        if (letters.empty())
            continue;
        Letter capital = letters[0];
        for (Letter& letter : letters) {
            letter.unit = letter.unit == u'0' ? u'O' : platform::upper(letter.unit);
            capital.box = united(capital.box, letter.box);
        }
        capital.unit = letters[0].unit;
        if (!platform::isCapital(capital.unit) ||
            size_t(std::ranges::count(letters, capital.unit, &Letter::unit)) < letters.size())
            continue;
        lines.resize(1);
        lines[0].words.resize(1);
        lines[0].words[0].letters = {capital};
        return lines[0];
    }
    return std::nullopt;
}

std::vector<DropCap> PageReader::readDropCaps(const Cutout& sheet) {
    std::vector<DropCap> capitals;
    for (const RECT& place : findDropCaps(sheet))
        if (auto capital = readCapital(sheet.within(grown(place, 2))))
            capitals.push_back({std::move(*capital), place, sheet.inTwips(place)});
    return capitals;
}

std::vector<Element> PageReader::readUnknown(const Cutout& part, std::vector<RECT> obstacles) {
    const double angle = straighteningAngle(part.ink, part.dpi);
    const Cutout level = part.straightened(angle).withDarkPrint();
    const RuleLines lines(level.ink, level.dpi);
    const Cutout withoutLines = level.without(lines.mask);
    std::vector<Element> tables, contents;
    std::vector<RECT> takenOut;
    for (const RuledTable& found :
         expected.tables ? findRuledTables(level, lines) : std::vector<RuledTable>()) {
        tables.push_back(readTable(withoutLines, found.bounds, found.grid));
        takenOut.push_back(grown(found.bounds, 4));
        obstacles.push_back(tables.back().shape.bound);
    }

    const bool findsLists = reader.canRead() && expected.flow != ReadingJob::Expected::Rows;
    for (const RECT& area : findsLists ? findContents(level.without(takenOut)) : std::vector<RECT>()) {
        takenOut.push_back(grown(area, 4));
        addText(contents, readText(withoutLines.within(takenOut.back())).lines, {});
        obstacles.push_back(withoutLines.onPage(area));
    }

    if (const auto margin = expected.lineNumbers ? findLineNumbers(withoutLines) : std::nullopt)
        takenOut.push_back(*margin);

    const Cutout withCapitals = level.without(takenOut);
    const std::vector<DropCap> capitals = findsLists ? readDropCaps(withCapitals) : std::vector<DropCap>();
    const Cutout sheet = withoutDropCaps(withCapitals, capitals);
    std::vector<Element> elements;
    for (Block& block : findBlocks(sheet))
        addBlock(elements, sheet, std::move(block), obstacles);
    for (const DropCap& capital : capitals)
        if (!putBeforeItsWord(elements, capital, isKnown))
            addText(elements, {capital.line}, {});
    insertInOrder(elements, std::move(tables), boundsOf);
    for (Element& column : contents) // they may stand side by side
        insertInOrder(elements, {std::move(column)}, boundsOf);
    setRunningLinesApart(elements);
    if (expected.pictures)
        makeDrawingsPictures(elements, level, lines);
    else
        std::erase_if(elements, [](const Element& element) { return element.kind == LayoutKind::Picture; });
    return elements;
}

// The margin from the page's left edge to the end of the numbers.
std::optional<RECT> PageReader::findLineNumbers(const Cutout& withoutLines) {
    for (const RECT& strip : narrowStripsOf(withoutLines))
        if (const Element text = readText(withoutLines.within(strip)); isColumnOfNumbers(text))
            return RECT{withoutLines.frame.left, strip.top, strip.right, strip.bottom};
    return std::nullopt;
}

std::vector<Block> PageReader::findBlocks(const Cutout& withBoxes) {
    using Expected = ReadingJob::Expected;
    const std::vector<Box> boxes = reader.canRead() ? boxesOf(withBoxes) : std::vector<Box>();
    const Cutout sheet = withoutBoxes(withBoxes, boxes);
    std::vector<Block> blocks = !reader.canRead()                    ? reader.analyse(sheet)
                                : expected.flow == Expected::Rows    ? findRows(sheet)
                                : expected.flow == Expected::Columns ? recognise(sheet, Layout::Page)
                                                                     : recognise(sheet, Layout::Column);
    std::erase_if(blocks, [&](const Block& block) {
        return block.kind == Block::Kind::Text && reader.canRead() && block.lines.empty();
    });
    tidyPictures(blocks, sheet);
    if (reader.canRead())
        takeInLeftOver(blocks, sheet, expected.flow != Expected::Rows); // else they are read as rows already
    else
        addOverlookedInk(blocks, sheet);
    insertBoxes(blocks, boxes, sheet.dpi);
    return blocks;
}

// The lines and boxes of a form's fields would be read as letters, so they are found apart.
std::vector<Block> PageReader::findRows(const Cutout& sheet) {
    std::vector<RECT> letters = blobsOf(sheet.ink); // the stems of large ones would pass for lines
    std::erase_if(letters,
                  [&](const RECT& blob) { return std::max(widthOf(blob), heightOf(blob)) > sheet.dpi / 2; });
    const RuleLines rules(sheet.without(letters).ink, sheet.dpi);
    std::vector<Block> blocks = recognise(sheet.without(rules.mask), Layout::Block);
    for (Block& block : blocks)
        for (Line& line : block.lines)
            line.standsAlone = true;
    for (const Pixels* direction : {&rules.horizontal, &rules.vertical})
        for (const RECT& rule : blobsOf(*direction))
            blocks.push_back({Block::Kind::Rule, rule});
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
            block.lines = readText(cutout).lines;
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
    case Block::Kind::Overlooked:
        if (const Cutout cutout =
                block.lines.empty() ? sheet.within(area) : sheet.within(placesOf(block.lines));
            reader.canRead() && looksPrinted(cutout.grey))
            if (Element text = readText(cutout); isSurelyText(text, block, sheet)) {
                addText(elements, std::move(text.lines), {});
                return;
            }
        if (block.kind == Block::Kind::Picture)
            element.kind = LayoutKind::Picture;
        else if (reader.canRead())
            return;
        break;
    case Block::Kind::Rule:
        // Not the edge of the paper, nor a line across a skewed page, whose bounds are a band.
        if ((sheet.isWholePage && areaOf(common(block.box, grown(sheet.frame, -sheet.dpi / 4))) == 0) ||
            std::min(widthOf(element.shape.bound), heightOf(element.shape.bound)) > 3 * padding)
            return;
        element = {LayoutKind::RuleLine, thinnedToInk(block.box, sheet)};
        break;
    }
    if (!element.shape.IsShapeEmpty())
        elements.push_back(std::move(element));
}

Element PageReader::readTable(const Cutout& withoutLines, const RECT& bounds, const store::TableGrid& grid) {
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
    for (const store::TableGrid::Cell& cell : grid.cells()) {
        const RECT place = placeOf(grid, cell);
        const auto pixel = [&](LONG origin, LONG twips) {
            return origin + LONG(twips * pixelsPerTwip + 0.5);
        };
        table.cells.push_back(readText(
            withoutLines.within({pixel(bounds.left, place.left), pixel(bounds.top, place.top),
                                 pixel(bounds.left, place.right), pixel(bounds.top, place.bottom)})));
        table.cells.back().shape = onPage(place);
        if (RECT& room = table.cells.back().frame; !IsRectEmpty(&room))
            InflateRect(&room, -store::cellPadding.cx, 0); // indents count from there
    }
    return table;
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
        const std::vector<Box> boxes = boxesOf(seen);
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
    const std::vector<DropCap> capitals = reader.canRead() ? readDropCaps(cutout) : std::vector<DropCap>();
    std::vector<Element> column{
        readText(withoutDropCaps(cutout, capitals), LLE_DIRECTION_HORIZONTAL, Layout::Column)};
    for (const DropCap& capital : capitals)
        if (!putBeforeItsWord(column, capital, isKnown))
            column[0].lines.insert(column[0].lines.begin(), capital.line);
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
    if (!report(100))
        throw ReadFailure::Stopped;
    inkRead += ink;
    return blocks;
}

} // namespace reading
