/*
 * Turns a sheet into elements in two stages. First it finds blocks, over the whole sheet or part
 * by part, and mends them: cut numbers and headings are joined, sums parted, tick boxes put back.
 * Then each block becomes text, a picture or a rule, or is dropped. Blocks are in pixels of the
 * sheet, elements in twips of the page, and what is read from a cutout must be moved back to where
 * it was cut. When the reader can't read, the blocks keep their places without text.
 */
#include "toolkit/kernel/reading/BlockReader.h"

#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/cutouts/Boxes.h"
#include "toolkit/kernel/reading/cutouts/JoinedSums.h"
#include "toolkit/kernel/reading/cutouts/LeftOver.h"
#include "toolkit/kernel/reading/cutouts/LoneDashes.h"
#include "toolkit/kernel/reading/cutouts/Sideways.h"
#include "toolkit/kernel/reading/ink/Shades.h"
#include "toolkit/kernel/reading/parts/Pictures.h"
#include "toolkit/kernel/reading/sides/CutNumbers.h"
#include "toolkit/kernel/reading/words/Confidence.h"
#include "toolkit/kernel/reading/words/Leaders.h"
#include "toolkit/kernel/reading/words/Measure.h"
#include "toolkit/kernel/reading/words/ReadingOrder.h"

namespace reading {
namespace {

using Block = OpticalReader::Block;
using Layout = OpticalReader::Layout;
using store::LayoutKind;

// Whether what page analysis took for a picture, or passed over, reads as text: a large, bold title does.
// Dirt often looks like a letter, so only a digit may stand alone.
bool isSurelyText(const Element& element, const Block& block, const Cutout& sheet) {
    // Compares areas in twips: the words that were read must cover at least a quarter of the
    // block's lines, or of its box where it has none. For lines of 8000 square twips, words of
    // 2000 are enough. This keeps a few letters found in a large picture from replacing it.
    int64_t covered = 0, inked = block.lines.empty() ? areaOf(sheet.inTwips(block.box)) : 0;
    for (const Line& line : block.lines)
        inked += areaOf(sheet.inTwips(line.box));
    std::u16string text;
    for (const Line& line : element.lines)
        for (const Word& word : line.words) {
            covered += areaOf(word.box);
            text += word.text();
        }
    return confidenceOf(element) >= sureText && 4 * covered >= inked &&
           (text.size() > 1 || (text.size() == 1 && platform::isDigit(text[0])));
}

// Reading all of it in vain may take minutes, and a few lines tell.
bool isGrain(const Cutout& cutout, CutoutReader& reader) {
    // The trial reading is slow, so it's made only for ink that may be grain at all.
    return mayBeGrain(cutout.ink) && reader.uprightConfidence()(cutout) < sureText;
}

// A page's number may stand on an empty sheet. So short a text is never sure, unless it's read twice.
void confirmDigit(Element& text, CutoutReader& reader, const Cutout& sheet, const RECT& place) {
    // Goes on only with one line of one word of one digit. The second reading can raise the
    // confidence but never lower it, and only if it finds the same digit: 60 and then 95 give 95,
    // another digit leaves 60.
    if (text.lines.size() != 1 || text.lines[0].words.size() != 1)
        return;
    Word& word = text.lines[0].words[0];
    if (word.letters.size() != 1 || !platform::isDigit(word.letters[0].unit))
        return;
    if (const Word again = reader.readFigures(sheet.ink, sheet.dpi, place);
        again.letters.size() == 1 && again.letters[0].unit == word.letters[0].unit)
        word.confidence = std::max(word.confidence, again.confidence);
}

std::vector<RECT> placesOf(const std::vector<Line>& lines) {
    std::vector<RECT> places;
    for (const Line& line : lines)
        places.push_back(line.box);
    return places;
}

// The box of a rule includes its soft edges and its wavering; its thickness is its ink over its length. On a
// slanted page it lies level with its left end, where the label of a line to fill in stands.
RECT thinnedToInk(const RECT& box, const Cutout& sheet) {
    constexpr int thinnest = 5; // twips
    // 1800 inked pixels in a box 600 long make a rule 3 pixels thick, about 14 twips at 300 dpi.
    // The 1 keeps an empty box from dividing by zero.
    const double pixels = double(sheet.ink.countInk(box)) / std::max({widthOf(box), heightOf(box), 1});
    const int half = std::max(sheet.inTwips(pixels), thinnest) / 2;
    const RECT place = sheet.onPage(box);
    // The height is taken from the leftmost column of pixels instead of the whole box, whose
    // middle would lie too high or too low on a slanted page.
    const int x = centreOf(place).x,
              y = centreOf(sheet.onPage({box.left, box.top, box.left + 1, box.bottom})).y;
    return widthOf(place) >= heightOf(place) ? RECT{place.left, y - half, place.right, y + half}
                                             : RECT{x - half, place.top, x + half, place.bottom};
}

// On a page with little text, page analysis leaves a wide margin around a line.
RECT withoutMargin(const RECT& box, const Cutout& sheet) {
    // The blobs are measured from the corner of the part and must be moved by that of the box. A
    // line has to span more than nine tenths of the box; otherwise the box comes back unchanged,
    // and the caller can still take it for a bar.
    for (RECT line : blobsOf(RuleLines(sheet.grey.part(box), sheet.ink.part(box), sheet.dpi).horizontal))
        if (10 * widthOf(line) > 9 * widthOf(box)) {
            OffsetRect(&line, box.left, box.top);
            return line;
        }
    return box;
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

// Page analysis may tear a column off a list, and overlooks one that holds only dashes.
bool isTorn(const std::vector<Block>& list, const Cutout& sheet) {
    // Blocks without lines, such as pictures and rules, don't count as columns.
    std::vector<RECT> places;
    for (const Block& block : list)
        if (!block.lines.empty())
            places.push_back(block.box);
    // Two blocks stand side by side if they share some height but no width. A block shares its
    // width with itself, so it needn't be left out of the comparison.
    const auto standsBesideOther = [&](const RECT& one) {
        return std::ranges::any_of(
            places, [&](const RECT& other) { return overlapDown(one, other) && !overlapAcross(one, other); });
    };
    return std::ranges::any_of(places, standsBesideOther) || isDashBeside(places, sheet.ink, sheet.dpi);
}

RuleLines rulesOn(const Cutout& sheet) {
    // At 300 dpi, blobs of up to 150 pixels both ways are taken off the sheet. What is longer
    // stays and may hold a rule.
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
    // Moves on past blocks until the one before the place ends a sentence, so that a box never
    // splits one. If the first block ends in "he came" and the second in "home.", a box placed at
    // 1 goes to 2. A block without words counts as an end, and the very beginning is left as it
    // is.
    size_t position = positionAmong(places, box);
    while (position > 0 && position < blocks.size() && !endsSentence(blocks[position - 1]))
        ++position;
    return position;
}

} // namespace

std::vector<Line> movedFromPart(std::vector<Line> lines, const Cutout& part, std::span<const RECT> areas,
                                const Cutout& sheet) {
    // The areas are clipped to the sheet, because they may have been grown beyond its edge and
    // nothing was cut there.
    RECT bounds{};
    for (const RECT& area : areas)
        bounds = united(bounds, common(area, sheet.grey.bounds()));
    // The print doesn't begin at the corner of the cutout but at its frame. If the area begins at
    // pixel 120 and the frame at 20, the lines move by 100 pixels, which is 480 twips at 300 dpi.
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

// The first line begins a new element, so text is never added to one that was in the list before.
// An obstacle begins another when more than half of its height lies between two lines: one of 20
// within a gap of 60 does, a picture of 300 that stands beside them doesn't.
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
        elements.back().shape = united(elements.back().shape.bound, grown(place, textPadding));
        elements.back().lines.push_back(std::move(line));
        last = place;
    }
}

std::vector<Element> BlockReader::read(const Cutout& sheet, const std::vector<Part>& parts,
                                       const RuleLines& lines, std::span<const RECT> obstacles) {
    std::vector<Element> elements;
    for (Block& block : findBlocks(sheet, parts, lines))
        addBlock(elements, sheet, std::move(block), obstacles);
    return elements;
}

std::vector<Block> BlockReader::findBlocks(const Cutout& sheetWithBoxes, const std::vector<Part>& parts,
                                           const RuleLines& lines) {
    // Tick boxes are taken off the sheet before anything is read, or they would be read as
    // letters. Their signs come back last, when the other steps have joined and parted the blocks.
    const std::vector<Box> boxes =
        reader.canRead() ? boxesOf(sheetWithBoxes, reader.boxWidth) : std::vector<Box>();
    const Cutout sheet = withoutBoxes(sheetWithBoxes, boxes);
    // A single part is searched as the whole sheet, whatever its place. No parts at all count as
    // plain text.
    std::vector<Block> blocks = parts.size() < 2
                                    ? findBlocksIn(sheet, parts.empty() ? Part::Kind::Text : parts[0].kind)
                                    : findBlocksOf(parts, sheet, lines.mask.countInk(sheet.frame) > 0);
    joinCutNumbers(blocks);
    joinHeadings(blocks);
    partJoinedSums(blocks, sheet.ink);
    markSidewaysText(blocks, sheet);
    insertBoxes(blocks, boxes, sheet.dpi);
    return blocks;
}

std::vector<Block> BlockReader::findBlocksOf(const std::vector<Part>& parts, const Cutout& sheet,
                                             bool hasLines) {
    std::vector<Block> frames; // may lie around several parts
    Cutout print = sheet;
    if (hasLines) {
        // Rules are looked for on the whole sheet, since a frame that runs through several parts
        // would be cut to pieces in them. They are then taken off the print, so the parts don't
        // find them again.
        const RuleLines rules = rulesOn(sheet);
        print = sheet.without(rules.mask);
        addRules(frames, rules);
    }
    std::vector<RECT> framed;
    for (const Part& part : parts)
        if (part.kind == Part::Kind::Box)
            framed.push_back(part.place);
    // What lies in boxes is whitened for the other parts. Where a box lies within another part,
    // its words would otherwise be read twice.
    const Cutout around = framed.empty() ? print : print.without(framed);
    std::vector<Block> blocks;
    for (const auto& [place, kind] : parts) {
        const Cutout part = (kind == Part::Kind::Box ? print : around).within(place);
        std::vector<Block> found = findBlocksIn(part, kind);
        // The blocks were measured on the cutout, so they are moved by the distance between its
        // frame and the place on the sheet.
        for (Block& block : found)
            move(block, place.left - part.frame.left, place.top - part.frame.top);
        // A box looks for its position among the blocks found so far, so the text that flows
        // around it must come before it in `parts`. Other parts are appended in their order.
        const auto position =
            kind == Part::Kind::Box ? positionBetweenSentences(blocks, place) : blocks.size();
        blocks.insert(blocks.begin() + ptrdiff_t(position), std::move_iterator(found.begin()),
                      std::move_iterator(found.end()));
    }
    // Frames come last, since positions are sought among blocks of text, and a frame without lines
    // would pass for the end of a sentence.
    std::ranges::move(frames, std::back_inserter(blocks));
    return blocks;
}

std::vector<Block> BlockReader::findBlocksIn(const Cutout& sheet, Part::Kind kind) {
    using Expected = ReadingJob::Expected;
    // Entries are read as one block, and lists as one column. Whole pages are searched for columns
    // only where the job expects them.
    const Layout layout = kind == Part::Kind::Entries                                      ? Layout::Block
                          : kind == Part::Kind::List || expected.flow != Expected::Columns ? Layout::Column
                                                                                           : Layout::Page;
    std::vector<Block> blocks = !reader.canRead()                 ? reader.analyse(sheet)
                                : expected.flow == Expected::Rows ? findRows(sheet)
                                                                  : reader.recognise(sheet, layout);
    // Without reading, no block of text has lines, and all must stay. With it, one without lines
    // holds nothing to show.
    std::erase_if(blocks, [&](const Block& block) {
        return block.kind == Block::Kind::Text && reader.canRead() && block.lines.empty();
    });
    tidyPictures(blocks, sheet);
    if (reader.canRead())
        takeInLeftOver(blocks, sheet, expected.flow != Expected::Rows); // else they are read as rows already
    else
        addOverlookedInk(blocks, sheet);
    // The second attempt is of another kind, so it can't come back here and the recursion ends
    // after one step.
    if (kind == Part::Kind::List && reader.canRead() && isTorn(blocks, sheet))
        return findBlocksIn(sheet, Part::Kind::Entries);
    return blocks;
}

// The lines and boxes of a form's fields would be read as letters, so they are found apart.
std::vector<Block> BlockReader::findRows(const Cutout& sheet) {
    const RuleLines rules = rulesOn(sheet);
    std::vector<Block> blocks = reader.recognise(sheet.without(rules.mask), Layout::Block);
    // Marks each line as one of its own, since here a row is a line and doesn't flow on into the
    // next. The rules that were taken off before reading come back as blocks of their own.
    for (Block& block : blocks)
        for (Line& line : block.lines)
            line.standsAlone = true;
    addRules(blocks, rules);
    return blocks;
}

void BlockReader::addBlock(std::vector<Element>& elements, const Cutout& sheet, Block block,
                           std::span<const RECT> obstacles) {
    // Starts as an empty text box at the block's place. This is what remains of text when the
    // reader can't read.
    Element element{LayoutKind::TextBox, sheet.onPage(block.box)};
    const RECT area = grown(block.box, 3);
    switch (block.kind) {
    case Block::Kind::Text:
        if (!reader.canRead())
            break;
        // Page analysis needs the leaders to keep a line together; reading is better done without them.
        if (Cutout cutout = sheet.within(area); block.isIncomplete || !leadersOf(cutout).empty()) {
            if (block.isIncomplete) // the lines between its rows would be read, too
                cutout = cutout.without(rulesOn(cutout).mask);
            // Read anew from the cutout, so the lines must be moved back to the sheet. In the
            // other case the lines of page analysis are kept and only measured. Either way they
            // are in twips of the page when they reach addText.
            block.lines = movedFromPart(reader.readText(cutout).lines, cutout, {&area, 1}, sheet);
        } else {
            measure(block.lines, sheet);
        }
        addText(elements, std::move(block.lines), obstacles);
        return;
    case Block::Kind::VerticalText:
        element = reader.readVertical(sheet.within(area));
        // Upright text in which nothing was read is dropped, but its place is kept when there was
        // no reading at all.
        if (reader.canRead() && element.lines.empty())
            return;
        break;
    case Block::Kind::Picture:
    case Block::Kind::Overlooked: {
        // Where page analysis saw lines, only these are cut out, so that the drawing around them
        // doesn't disturb the reading. The list is never empty, which areas[0] below relies on.
        const std::vector<RECT> areas = block.lines.empty() ? std::vector{area} : placesOf(block.lines);
        const Cutout cutout = sheet.within(areas);
        // The quick look at the greys comes first and the full reading last, since most of the
        // time goes into reading.
        if (reader.canRead() && looksPrinted(cutout.grey) && !isGrain(cutout, reader)) {
            Element text = reader.readText(cutout);
            // Must come before the test for sure text, which a lone digit may pass only with the
            // confidence of its second reading.
            confirmDigit(text, reader, sheet, areas[0]);
            if (isSurelyText(text, block, sheet)) {
                addText(elements, movedFromPart(std::move(text.lines), cutout, areas, sheet), {});
                return;
            }
        }
        if (expected.textOnPictures && reader.canRead())
            addText(elements, reader.readText(sheet.within(area)).lines, {});
        // A picture stays a picture. Overlooked ink that doesn't read as text is taken for dirt
        // and dropped, unless nothing could be read and it may still be text.
        if (block.kind == Block::Kind::Picture)
            element.kind = LayoutKind::Picture;
        else if (reader.canRead())
            return;
        break;
    }
    case Block::Kind::Rule: {
        // Not the edge of the paper, nor a bar. The bounds of a line on a slanted page are a band.
        const auto thicknessOf = [](const RECT& box) { return std::min(widthOf(box), heightOf(box)); };
        constexpr int thickest = 3 * textPadding;
        // Two tests, both in twips. The ink itself mustn't be too thick, nor the whole band, which
        // may reach a twentieth of its length on a slanted page: 200 for a rule of 4000.
        const auto isBar = [&](const RECT& box) {
            const RECT band = sheet.onPage(box);
            return thicknessOf(thinnedToInk(box, sheet)) > thickest ||
                   thicknessOf(band) > std::max(thickest, int(std::max(widthOf(band), heightOf(band))) / 20);
        };
        // A box that looks like a bar gets a second chance, because it may be a thin line with a
        // wide margin. If no line is found in it, it fails the same test again and is dropped.
        const RECT rule = isBar(block.box) ? withoutMargin(block.box, sheet) : block.box;
        // On a whole page, a rule that lies entirely in the outer quarter of an inch is taken for
        // the paper's edge. At 300 dpi these are 75 pixels.
        if ((sheet.isWholePage && areaOf(common(rule, grown(sheet.frame, -sheet.dpi / 4))) == 0) ||
            isBar(rule))
            return;
        element = {LayoutKind::RuleLine, thinnedToInk(rule, sheet)};
        break;
    }
    }
    if (!element.shape.IsShapeEmpty())
        elements.push_back(std::move(element));
}

} // namespace reading
