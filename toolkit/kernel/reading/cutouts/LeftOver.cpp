#include "toolkit/kernel/reading/cutouts/LeftOver.h"

#include "toolkit/kernel/reading/ink/JustifiedText.h"
#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/ink/Median.h"
#include "toolkit/kernel/reading/ink/Orientation.h"
#include "toolkit/kernel/reading/words/ReadingOrder.h"

namespace reading {
namespace {

using Block = OpticalReader::Block;

bool isWithin(POINT point, const RECT& area) {
    return point.x >= area.left && point.x < area.right && point.y >= area.top && point.y < area.bottom;
}

RECT boundsOf(const Block& block) { return block.box; }

// Ink that may be a letter, or a few that touch: no line, bar or frame, nor a scanner's border.
std::vector<RECT> printOn(const Cutout& cutout, int lowest) {
    const RECT inner = grown(cutout.ink.bounds(), cutout.isWholePage ? -cutout.dpi / 50 : 0);
    std::vector<RECT> letters = lettersOn(cutout.ink, lowest, highestTitle(cutout.dpi));
    std::erase_if(letters, [&](const RECT& blob) {
        const int width = widthOf(blob), height = heightOf(blob);
        if (width > 8 * height || height > 12 * width || areaOf(common(blob, inner)) < areaOf(blob))
            return true;
        const double filled = double(cutout.ink.countInk(blob)) / double(areaOf(blob));
        return (width > height && filled > 0.75) || filled < 0.1;
    });
    return letters;
}

// Each in a block of its own.
std::vector<Block> blocksOfLines(std::vector<RECT> letters) {
    std::vector<Block> lines;
    for (const LetterLine& line : linesOf(std::move(letters)))
        lines.push_back({Block::Kind::Overlooked, line.box, {{.box = line.box}}});
    std::ranges::sort(lines, {}, [](const Block& line) { return line.box.top; });
    return lines;
}

// Lines of one size that stand below each other make one block. A list may lack an entry, and the numbers of
// paragraphs stand far apart in one line.
std::vector<Block> columnsOf(std::vector<RECT> letters, int dpi) {
    std::vector<Block> columns;
    for (Block& line : blocksOfLines(std::move(letters))) {
        const int height = heightOf(line.box);
        const auto column = std::ranges::find_if(columns, [&](const Block& column) {
            const RECT& last = column.lines.back().box;
            const int shorter = std::min(height, heightOf(last)), taller = std::max(height, heightOf(last));
            const bool isAligned =
                5 * taller < 6 * shorter && std::min(std::abs(line.box.left - last.left),
                                                     std::abs(line.box.right - last.right)) <= dpi / 50;
            return overlapAcross(column.box, line.box) && taller < 2 * shorter &&
                   line.box.top - last.bottom < (isAligned ? dpi : 4 * height);
        });
        if (column == columns.end()) {
            columns.push_back(std::move(line));
        } else {
            column->box = united(column->box, line.box);
            column->lines.push_back(std::move(line.lines[0]));
        }
    }
    return columns;
}

// Page analysis takes the column of a list for vertical text when its entries have one or two letters. Those
// of vertical text stand close.
bool isColumnOfEntries(const Block& block, const std::vector<RECT>& letters) {
    if (block.kind != Block::Kind::VerticalText)
        return false;
    std::vector<RECT> own;
    std::ranges::copy_if(letters, std::back_inserter(own),
                         [&](const RECT& letter) { return isWithin(centreOf(letter), block.box); });
    const std::vector<Block> lines = blocksOfLines(std::move(own));
    std::vector<double> gaps;
    for (size_t i = 1; i < lines.size(); ++i)
        gaps.push_back(double(lines[i].box.top - lines[i - 1].box.bottom) / heightOf(lines[i].box));
    constexpr double apart = 0.35;
    return gaps.empty() || median(gaps) > apart;
}

size_t countWideGaps(const Line& line) {
    size_t gaps = 0;
    for (size_t i = 1; i < line.words.size(); ++i)
        gaps += line.words[i].box.left - line.words[i - 1].box.right > heightOf(line.box);
    return gaps;
}

// Its blanks may be as wide as the gaps of a list.
bool isJustified(const Block& block) {
    std::vector<WordsOfLine> lines;
    std::vector<int> heights;
    for (const Line& line : block.lines) {
        lines.emplace_back();
        heights.push_back(heightOf(line.box));
        for (const Word& word : line.words)
            lines.back().push_back(word.box);
    }
    return areJustified(lines, median(std::move(heights)) / 2);
}

bool hasFullLines(const Block& block) {
    constexpr size_t wordsInLine = 4;
    size_t words = 0, withGaps = 0;
    for (const Line& line : block.lines) {
        words += line.words.size();
        withGaps += countWideGaps(line) > 0;
    }
    return block.kind == Block::Kind::Text && block.lines.size() > 1 &&
           ((words >= wordsInLine * block.lines.size() && 4 * withGaps < block.lines.size()) ||
            isJustified(block));
}

// One or more columns of a list, as page analysis sees them: each word stands apart. A single entry may be
// dirt.
bool isColumn(const Block& block) {
    const size_t fewestEntries = block.kind == Block::Kind::Overlooked ? 2 : 3;
    const auto standApart = [](const Line& line) { return line.words.size() <= 1 + countWideGaps(line); };
    return (block.kind == Block::Kind::Text || block.kind == Block::Kind::Overlooked) &&
           block.lines.size() >= fewestEntries &&
           4 * size_t(std::ranges::count_if(block.lines, standApart)) >= 3 * block.lines.size() &&
           !isJustified(block);
}

// Of dirt and drawings page analysis makes words too.
bool isReadable(const Block& block) {
    constexpr float readable = 70;
    std::vector<float> confidences;
    for (const Line& line : block.lines)
        for (const Word& word : line.words)
            confidences.push_back(word.confidence);
    return confidences.empty() || median(std::move(confidences)) >= readable;
}

// Whether the lines of the two are the rows of one list.
bool shareRows(const Block& one, const Block& other) {
    const bool oneIsShorter = one.lines.size() <= other.lines.size();
    const Block &fewer = oneIsShorter ? one : other, &more = oneIsShorter ? other : one;
    const auto isShared = [&](const Line& line) {
        return std::ranges::any_of(more.lines, [&](const Line& partner) {
            return areLevel(line.box, partner.box) && !overlapAcross(line.box, partner.box);
        });
    };
    return 3 * size_t(std::ranges::count_if(fewer.lines, isShared)) >= 2 * fewer.lines.size();
}

// Numbers and bullets that stand before the lines of running text.
bool areSignsBefore(const Block& text, const Block& column, int dpi) {
    return column.lines.size() > 1 && column.box.right <= text.box.left &&
           text.box.left - column.box.left < dpi / 2 && shareRows(column, text);
}

// A single number beside a line stands on its base and is as tall as its letters, unlike dirt.
bool isSignOfLine(const Block& text, const RECT& sign, int dpi) {
    const int height = heightOf(sign);
    return std::ranges::any_of(text.lines, [&](const Line& line) {
        const int gap = std::max(line.box.left - sign.right, sign.left - line.box.right);
        return gap >= 0 && gap < dpi / 2 && 6 * std::abs(sign.bottom - line.baseline) <= height &&
               5 * height > 3 * heightOf(line.box) && sign.top > line.box.top - height / 4;
    });
}

bool belongTogether(const Block& column, const Block& other, int dpi) {
    if (column.kind == Block::Kind::Overlooked && column.lines.size() == 1 && other.kind == Block::Kind::Text)
        return isSignOfLine(other, column.box, dpi);
    if (!isColumn(column) || (!isColumn(other) && other.kind != Block::Kind::Text) || !isReadable(column) ||
        !isReadable(other))
        return false;
    return hasFullLines(other) ? column.kind == Block::Kind::Overlooked && areSignsBefore(other, column, dpi)
                               : shareRows(column, other);
}

// Makes one block of the two and of all that stands between them; not when that is something else.
bool unite(std::vector<Block>& blocks, size_t one, size_t other) {
    std::vector<size_t> members;
    RECT box = united(blocks[one].box, blocks[other].box);
    for (size_t i = 0; i < blocks.size(); ++i) {
        const Block& block = blocks[i];
        if (block.kind == Block::Kind::Rule || areaOf(common(block.box, box)) == 0 ||
            std::ranges::find(members, i) != members.end())
            continue;
        if (i != one && i != other &&
            (block.kind == Block::Kind::Picture || block.kind == Block::Kind::VerticalText ||
             hasFullLines(block)))
            return false;
        members.push_back(i);
        box = united(box, block.box);
        i = size_t(-1); // the larger box may reach others
    }
    Block whole{Block::Kind::Overlooked, box};
    whole.isIncomplete = true;
    std::ranges::sort(members, std::greater());
    for (const size_t i : members) {
        if (blocks[i].kind == Block::Kind::Text)
            whole.kind = Block::Kind::Text;
        std::ranges::move(blocks[i].lines, std::back_inserter(whole.lines));
        blocks.erase(blocks.begin() + ptrdiff_t(i));
    }
    insertInOrder(blocks, {std::move(whole)}, boundsOf);
    return true;
}

// Dirt may look like a letter. A true one that belongs to no word, such as a page's number, stands clear of
// all others.
bool isStray(const Block& block, const std::vector<RECT>& letters) {
    const int height = heightOf(block.box);
    const RECT around = grown(block.box, 3 * height);
    return block.kind == Block::Kind::Overlooked && block.lines.size() == 1 &&
           2 * widthOf(block.box) < 3 * height && std::ranges::any_of(letters, [&](const RECT& letter) {
               return areaOf(common(letter, around)) > 0 && areaOf(common(letter, block.box)) == 0;
           });
}

void uniteLists(std::vector<Block>& blocks, int dpi) {
    for (size_t i = 0; i < blocks.size(); ++i) {
        std::vector<std::pair<int, size_t>> partners; // the nearest first
        for (size_t k = 0; k < blocks.size(); ++k)
            if (const RECT& own = blocks[i].box, &box = blocks[k].box;
                i != k && belongTogether(blocks[i], blocks[k], dpi))
                partners.emplace_back(std::max(box.left - own.right, own.left - box.right), k);
        std::ranges::sort(partners);
        if (std::ranges::any_of(partners,
                                [&](const auto& partner) { return unite(blocks, i, partner.second); }))
            i = size_t(-1); // the larger block may reach others
    }
}

} // namespace

std::vector<RECT> lettersLeftOver(std::span<const Block> blocks, const Cutout& cutout) {
    std::vector<RECT> letters = printOn(cutout, lowestLetter(cutout.dpi));
    std::vector<RECT> words;
    for (const Block& block : blocks)
        for (const Line& line : block.lines)
            for (const Word& word : line.words)
                words.push_back(grown(word.box, heightOf(word.box) / 4));
    std::erase_if(letters, [&](const RECT& letter) {
        return std::ranges::any_of(words, [&](const RECT& word) {
            return isWithin(centreOf(letter), word) || isWithin(centreOf(word), letter);
        });
    });
    return letters;
}

void takeInLeftOver(std::vector<Block>& blocks, const Cutout& sheet, bool findLists) {
    const std::vector<RECT> letters = printOn(sheet, lowestLetter(sheet.dpi));
    if (!liesOnItsSide(sheet.ink, sheet.dpi)) // else that is a line of the text
        std::erase_if(blocks, [&](const Block& block) { return isColumnOfEntries(block, letters); });
    std::vector<RECT> leftOver = lettersLeftOver(blocks, sheet);
    std::erase_if(leftOver, [&](const RECT& letter) {
        return std::ranges::any_of(blocks, [&](const Block& block) {
            return block.kind != Block::Kind::Text && isWithin(centreOf(letter), block.box);
        });
    });
    insertInOrder(blocks, columnsOf(std::move(leftOver), sheet.dpi), boundsOf);
    if (findLists)
        uniteLists(blocks, sheet.dpi);
    std::erase_if(blocks, [&](const Block& block) { return isStray(block, letters); });
    for (Block& block : blocks)
        for (Line& line : block.lines)
            if (block.kind == Block::Kind::Overlooked)
                line.box =
                    grown(line.box, std::max(sheet.dpi / 50, heightOf(line.box) / 4)); // dots and accents
}

void addOverlookedInk(std::vector<Block>& blocks, const Cutout& sheet) {
    std::vector<RECT> known;
    for (const Block& block : blocks)
        known.push_back(grown(block.box, 2));
    const Cutout rest = sheet.without(known);
    std::vector<Block> found = blocksOfLines(printOn(rest, blocks.empty() ? sheet.dpi / 25 : sheet.dpi / 6));
    for (Block& line : found)
        line.box = grown(line.box, heightOf(line.box) / 4); // dots and accents
    insertInOrder(blocks, std::move(found), boundsOf);
}

} // namespace reading
