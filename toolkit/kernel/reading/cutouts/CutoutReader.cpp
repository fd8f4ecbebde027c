/*
 * Turns cutouts into measured lines of text and corrects what the library reads on the way.
 * `readText` sets the cutout upright and has `addLinesOf` take leaders and boxes out, pass the
 * rest through `recognise`, and bring them back before measuring. `readVertical` tries the text on
 * its side in both directions; `readTable` goes cell by cell and at the end gives lone dashes the
 * size of the table's other text. `recognise` adds the ink it has read to a count shared by all
 * calls, from which progress is told, and throws when the progress function asks to stop.
 */
#include "toolkit/kernel/reading/cutouts/CutoutReader.h"

#include "toolkit/kernel/Languages.h"
#include "toolkit/kernel/ReadPage.h"
#include "toolkit/kernel/Speller.h"
#include "toolkit/kernel/reading/cutouts/Accents.h"
#include "toolkit/kernel/reading/cutouts/Boxes.h"
#include "toolkit/kernel/reading/cutouts/Figures.h"
#include "toolkit/kernel/reading/cutouts/JoinedSums.h"
#include "toolkit/kernel/reading/cutouts/LeftOver.h"
#include "toolkit/kernel/reading/cutouts/LoneDashes.h"
#include "toolkit/kernel/reading/cutouts/Ordinals.h"
#include "toolkit/kernel/reading/cutouts/RaisedFigures.h"
#include "toolkit/kernel/reading/cutouts/UnknownSigns.h"
#include "toolkit/kernel/reading/ink/Groups.h"
#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/ink/Median.h"
#include "toolkit/kernel/reading/ink/Panels.h"
#include "toolkit/kernel/reading/ink/Shades.h"
#include "toolkit/kernel/reading/words/Confidence.h"
#include "toolkit/kernel/reading/words/JoinedNumbers.h"
#include "toolkit/kernel/reading/words/JoinedWords.h"
#include "toolkit/kernel/reading/words/Leaders.h"
#include "toolkit/kernel/reading/words/Measure.h"

namespace reading {
namespace {

using store::LayoutKind;

// The grain of a photograph lies anywhere, and the dots of broken letters one above the other.
bool standInLines(const std::vector<RECT>& letters) {
    constexpr size_t fewestInLine = 3, most = 20000; // of a page
    if (letters.size() > most)
        return false;
    size_t inLines = 0, stacked = 0;
    for (const LetterLine& line : linesOf(letters)) {
        inLines += line.letters.size() >= fewestInLine ? line.letters.size() : 0;
        for (size_t i = 1; i < line.letters.size(); ++i)
            stacked += line.letters[i].left < line.letters[i - 1].right;
    }
    // Of 100 letters, at least 61 must stand in lines of three or more, and at most 24 may begin
    // before the one to their left ends. Without letters the answer is no, since 0 is not more
    // than 0.
    return 5 * inLines > 3 * letters.size() && 4 * stacked < letters.size();
}

// Twice where the usual letters are as small as ordinary print between these resolutions. Still smaller
// pieces are the dots of a screen.
int enlargementFor(const Cutout& page) {
    constexpr int coarsest = 75, fine = 150, longestSide = 2100; // of a legal sheet at 150 dpi
    const int printed = dpiByLetters(page.ink).value_or(fine);
    const bool isSmall = printed > coarsest && printed < fine &&
                         longerSideOf(page.ink.bounds()) <= longestSide && !mayBeGrain(page.ink) &&
                         standInLines(lettersOn(page.ink, lowestLetter(page.dpi), highestPrint(page.dpi)));
    return isSmall ? 2 : 1;
}

// One dictionary that knows the word is enough. Languages without a speller are passed over, so
// that with no speller at all every word counts as unknown.
bool isInDictionary(const std::u16string& word, const std::vector<std::string>& languages) {
    for (int code = 0; code < LANGUAGE_COUNT; ++code)
        if (const KernelLanguage* const row = KernelFindLanguage(code);
            row && std::ranges::count(languages, row->readerData))
            if (const auto speller = Speller::of(code); speller && speller->knows(word))
                return true;
    return false;
}

// In a dark head, some columns have a single letter or sign, or nothing.
Cutout withDarkPrintIn(const Cutout& cell) {
    for (const Panel& panel : panelsOn(cell.ink, cell.dpi))
        if (2 * areaOf(panel.place) > areaOf(cell.frame))
            return cell.withDarkPrintOn(panel, {}, 0);
    return cell;
}

// Well away from the cell's borders, of which a rest may be left.
RECT loneDashIn(const Cutout& cell) {
    const int dpi = cell.dpi, border = dpi / 30;
    const RECT dash = loneDashAt(cell.ink.bounds(), cell.ink, dpi);
    const bool isWithin = isAsLargeAsDash(dash, dpi) && dash.top - cell.frame.top >= border &&
                          cell.frame.bottom - dash.bottom >= border;
    return isWithin ? dash : RECT{};
}

// Its size, which the other cells tell, is still 0.
Line lineOfDash(const RECT& dash, const Cutout& cell) {
    // The baseline is the middle of the dash for now; `settleDashes` knows such lines by their
    // size and moves it down.
    const RECT place = cell.inTwips(dash);
    return {.words = {{{{u'-', certain, cell.onPage(dash)}}, certain, place, double(heightOf(place))}},
            .isMeasured = true,
            .box = place,
            .baseline = int(centreOf(place).y)};
}

// A dash stands a quarter of its size above the baseline.
void settleDashes(std::vector<Element>& cells) {
    constexpr int usual = 200; // twips, where there is nothing but dashes
    std::vector<int> sizes;
    for (const Element& cell : cells)
        for (const Line& line : cell.lines)
            if (line.size > 0)
                sizes.push_back(line.size);
    const int size = sizes.empty() ? usual : median(std::move(sizes));
    for (Element& cell : cells)
        for (Line& line : cell.lines)
            if (line.size == 0) {
                // With the size set, a second call wouldn't move the baseline again. Among text of
                // 200 twips it goes down by 50.
                line.size = size;
                line.baseline += size / 4;
            }
}

size_t lettersIn(const Element& element) {
    size_t letters = 0;
    for (const Line& line : element.lines)
        for (const Word& word : line.words)
            letters += word.letters.size();
    return letters;
}

} // namespace

float confidenceOf(const Element& element) {
    float sum = 0, letters = 0;
    for (const Line& line : element.lines)
        for (const Word& word : line.words) {
            // A word of 8 letters at 90 and one of 2 at 40 give (720 + 80) / 10 = 80, not the 65
            // of a plain mean.
            sum += word.confidence * float(word.letters.size());
            letters += float(word.letters.size());
        }
    return sum / std::max(letters, 1.0f);
}

// The functions made here hold `this` while `library` isn't built yet: they may be called only
// after the constructor has ended, and in a copy of the reader they would still call the one it
// was made from.
CutoutReader::CutoutReader(const Cutout& page, const std::vector<std::string>& languages,
                           OpticalReader::Progress progress)
    : boxWidth(languages.empty() ? 0 : usualBoxWidth(page)),
      isKnown([languages](const std::u16string& word) { return isInDictionary(word, languages); }),
      readLines([this](const Cutout& cutout, Layout layout) {
          return readText(cutout, LLE_DIRECTION_HORIZONTAL, layout).lines;
      }),
      skimLines([this](const Cutout& cutout, Layout layout) {
          return readText(cutout, LLE_DIRECTION_HORIZONTAL, layout, Care::Little).lines;
      }),
      library(languages, enlargementFor(page)), progress(std::move(progress)) {
    if (!languages.empty() && !canRead())
        throw ReadFailure::NoLanguageData;
}

void CutoutReader::endIfStopped() const {
    if (!canRead() && !progress(0))
        throw ReadFailure::Stopped;
}

std::vector<CutoutReader::Block> CutoutReader::recognise(const Cutout& cutout, Layout layout, Care care) {
    const int64_t ink = cutout.ink.countInk(cutout.ink.bounds());
    // Turns the percentage of this cutout into that of all the ink expected. With 3000 of 10001
    // pixels read, half of a cutout of 1000 gives 350000 / 10001 = 34. A cutout that is read twice
    // counts twice, so the sum may pass what was expected; hence the 99.
    const auto report = [&](int percent) {
        return progress(int(std::min<int64_t>(99, (inkRead * 100 + ink * percent) / inkToRead)));
    };
    std::vector<Block> blocks;
    if (ink > 0 && report(0))
        blocks = library.read(cutout, layout, report);
    for (Block& block : blocks)
        for (Line& line : block.lines) {
            partJoinedWords(line, cutout.ink, isKnown);
            partJoinedNumbers(line, cutout.ink);
        }
    if (care == Care::Full) {
        const std::u16string unknown = unknownSigns(library), accented = accentedCapitals(library);
        for (Block& block : blocks)
            for (Line& line : block.lines) {
                // Before `readFiguresAgain`, which doesn't take a text with º or ª for a misread
                // number.
                if (library.expectsOrdinals())
                    findOrdinals(line, cutout.ink);
                correctAccents(line, accented, cutout.ink);
                readUnknownSigns(line, unknown, cutout, library);
            }
        readFiguresAgain(blocks, cutout, library);
        readRaisedFigures(blocks, cutout, library);
    }
    // After a refused `report(0)` the blocks are empty although there is ink. Asking again here
    // makes that an exception rather than a cutout without text.
    if (!report(100))
        throw ReadFailure::Stopped;
    inkRead += ink;
    return blocks;
}

// Returns how many letters were left over.
size_t CutoutReader::addLinesOf(const Cutout& upright, Layout layout, Care care, std::vector<Line>& lines) {
    const std::vector<Leader> leaders = leadersOf(upright);
    const Cutout seen = withoutLeaders(upright, leaders);
    const std::vector<Box> boxes = boxesOf(seen, boxWidth);
    const Cutout letters = withoutBoxes(seen, boxes);
    std::vector<Block> blocks = recognise(letters, layout, care);
    // Counted before the boxes return and against the cutout without them, so that neither boxes
    // nor leaders pass for letters the library has missed.
    const size_t leftOver = lettersLeftOver(blocks, letters).size();
    partJoinedSums(blocks, letters.ink);
    insertBoxes(blocks, boxes, seen.dpi);
    for (Block& block : blocks) {
        markLeaders(block.lines, leaders);
        // Measured with the ink of the boxes, which the lines have again, but without that of the
        // leaders.
        measure(block.lines, seen);
        lines.insert(lines.end(), block.lines.begin(), block.lines.end());
    }
    return leftOver;
}

Element CutoutReader::readText(const Cutout& cutout, int direction, Layout layout, Care care) {
    Element element{LayoutKind::TextBox, cutout.onPage(cutout.frame), 0, direction};
    const int64_t leastInk = cutout.dpi * cutout.dpi / 6000; // less than a hyphen's
    // At 300 dpi, 15 pixels of ink still count as nothing and 16 are read.
    if (!canRead() || cutout.ink.countInk(cutout.frame) <= leastInk)
        return element;
    // From here on places are those of the upright cutout, so that lines run level whatever the
    // direction. One that is neither level nor upwards is taken as downwards.
    const Cutout upright = direction == LLE_DIRECTION_HORIZONTAL
                               ? cutout
                               : cutout.turned(direction == LLE_DIRECTION_UPWARDS ? 1 : 3);
    const size_t leftOver = addLinesOf(upright, layout, care, element.lines);
    // Within a column, too, page analysis takes a large title for a picture, and short entries for noise.
    if (layout == Layout::Column && leftOver > 0)
        if (std::vector<Line> rows; addLinesOf(upright, Layout::Block, care, rows) < leftOver)
            element.lines = std::move(rows);
    element.frame = upright.inTwips(upright.frame);
    if (element.lines.empty()) { // the library finds no line in a single digit or sign
        const RECT ink = united(blobsOf(upright.ink));
        // At 300 dpi the ink must be 13 to 149 pixels high to be tried as one line. The frame is
        // emptied, which keeps `readTable` from taking the cell's padding off it.
        if (heightOf(ink) < upright.dpi / 2 && heightOf(ink) > upright.dpi / 25) {
            element.frame = {};
            addLinesOf(upright.within(ink), Layout::Line, care, element.lines);
        }
    }
    return element;
}

Element CutoutReader::readVertical(const Cutout& cutout) {
    constexpr float sure = 85;
    constexpr size_t enoughLetters = 30; // a name may look like another word upside down
    // Downwards goes first and wins a tie, also where neither direction yields a word. With 30
    // letters at a confidence of 85, the second reading is spared.
    const Element downwards = readText(cutout, LLE_DIRECTION_DOWNWARDS);
    if (lettersIn(downwards) >= enoughLetters && confidenceOf(downwards) >= sure)
        return downwards;
    const Element upwards = readText(cutout, LLE_DIRECTION_UPWARDS);
    return confidenceOf(upwards) > confidenceOf(downwards) ? upwards : downwards;
}

std::function<float(const Cutout& text)> CutoutReader::uprightConfidence() {
    return [this](const Cutout& text) {
        const Cutout enough = mayBeGrain(text.ink) ? text.fewLines() : text;
        if (mayBeGrain(enough.ink)) // as many letters of small print take less room
            return 0.0f;
        return confidenceOf(readText(enough, LLE_DIRECTION_HORIZONTAL, Layout::Block, Care::Little));
    };
}

Element CutoutReader::readTable(const Cutout& withoutLines, const FoundTable& found) {
    const auto& [bounds, grid, direction, isRuled] = found;
    const double pixelsPerTwip = 1000.0 / withoutLines.inTwips(1000);
    // On a skewed page the table lies level about its centre, so that its cells stay a grid.
    const POINT centre = centreOf(withoutLines.onPage(bounds));
    const RECT whole{0, 0, grid.lines(store::TableGrid::Columns).back(),
                     grid.lines(store::TableGrid::Rows).back()};
    const auto onPage = [&](RECT place) {
        // Moves the middle of the grid, which starts at 0, to the centre: with a width of 6000
        // twips and a centre at 5000, the left edge comes to 2000.
        OffsetRect(&place, centre.x - whole.right / 2, centre.y - whole.bottom / 2);
        return place;
    };
    Element table{LayoutKind::Table, onPage(whole)};
    table.grid = grid;
    if (!isRuled)
        table.innerLines = table.outerLines = LLE_LINE_NONE;
    for (const store::TableGrid::Cell& cell : grid.cells()) {
        const RECT place = placeOf(grid, cell);
        // Neighbouring cells compute their common edge from the same twips and so get the same
        // pixel, without gap or overlap. At 0.208 pixels to the twip, 1000 twips round to 208.
        const auto pixel = [&](LONG origin, LONG twips) {
            return origin + LONG(twips * pixelsPerTwip + 0.5);
        };
        const Cutout cutout = withDarkPrintIn(
            withoutLines.within({pixel(bounds.left, place.left), pixel(bounds.top, place.top),
                                 pixel(bounds.left, place.right), pixel(bounds.top, place.bottom)}));
        const RECT dash = direction == LLE_DIRECTION_HORIZONTAL ? loneDashIn(cutout) : RECT{};
        Element& text =
            table.cells.emplace_back(IsRectEmpty(&dash) ? readCell(cutout, direction)
                                                        : Element{.lines = {lineOfDash(dash, cutout)},
                                                                  .frame = cutout.inTwips(cutout.frame)});
        text.shape = onPage(place);
        // Asked of the text, since `readCell` may have turned it. In turned text the lines end at
        // the cell's upper and lower edges, where the padding is `cy`.
        const bool isLevel = text.direction == LLE_DIRECTION_HORIZONTAL;
        if (!IsRectEmpty(&text.frame)) // indents count from there
            InflateRect(&text.frame, isLevel ? -store::cellPadding.cx : -store::cellPadding.cy, 0);
    }
    settleDashes(table.cells);
    return table;
}

// Narrow columns often have headings that stand on end.
Element CutoutReader::readCell(const Cutout& cutout, int direction) {
    Element text = readText(cutout, direction);
    RECT ink{};
    for (const Line& line : text.lines)
        ink = united(ink, line.place());
    // Level text is tried on its side if it comes out unsure and at least twice as high as wide. A
    // cell without lines has a height and width of 0 and passes the test of shape too.
    if (direction != LLE_DIRECTION_HORIZONTAL || heightOf(ink) < 2 * widthOf(ink) ||
        confidenceOf(text) >= sureText)
        return text;
    Element turned = readVertical(cutout);
    return confidenceOf(turned) >= sureText ? turned : text;
}

} // namespace reading
