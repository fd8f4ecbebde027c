/*
 * Mends two ways in which numbers are torn from the text they belong to, working on the blocks in
 * place. `joinCutNumbers` merges a block with the one to its right if most lines there go on from
 * a digit, and marks the result as incomplete. `joinHeadings` moves single numbers from a column
 * of their own into the lines of the headings behind them, and drops a block that this empties.
 * Both judge by the boxes of lines and their letters, and leave a block alone where the signs
 * don't agree.
 */
#include "toolkit/kernel/reading/sides/CutNumbers.h"

#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/ink/Letters.h"

#include <algorithm>

namespace reading {
namespace {

using Block = OpticalReader::Block;

// At least half of the letters must be digits, so "12.85" passes with four of five. A line without
// words passes, too.
bool isNumber(const Line& line) {
    size_t letters = 0, digits = 0;
    for (const Word& word : line.words) {
        letters += word.letters.size();
        digits += platform::digitsOf(word.text()).size();
    }
    return 2 * digits >= letters;
}

// Columns stand further apart than a letter's width. Letters that were left over have no words yet.
bool goesOnIn(const Line& line, const Line& rest) {
    // At a height of 30 the bottoms may differ by 9 pixels, and the gap may go from an overlap of
    // 7 to a distance of 23.
    const int height = std::max(heightOf(line.box), heightOf(rest.box)), gap = rest.box.left - line.box.right;
    return 3 * std::abs(line.box.bottom - rest.box.bottom) < height && 5 * gap < 4 * height &&
           4 * gap > -height &&
           (line.words.empty() || isOneOf(line.words.back().letters.back().unit, u"0123456789.,"));
}

bool areCut(const Block& left, const Block& right) {
    const auto isCut = [&](const Line& rest) {
        return isNumber(rest) &&
               std::ranges::any_of(left.lines, [&](const Line& line) { return goesOnIn(line, rest); });
    };
    // Two thirds of the right block's lines must go on from some line on the left, so one misread
    // line among three does no harm.
    return left.kind == Block::Kind::Text && right.kind == Block::Kind::Text && !right.lines.empty() &&
           3 * size_t(std::ranges::count_if(right.lines, isCut)) >= 2 * right.lines.size();
}

// "§ 7", "Art. 7", "§ 7a"
bool mayCountHeading(const Line& line) {
    constexpr size_t longest = 7;
    size_t letters = 0, digits = 0;
    for (const Word& word : line.words) {
        letters += word.letters.size();
        digits += platform::digitsOf(word.text()).size();
    }
    return digits > 0 && letters <= longest;
}

struct Heading {
    Block* block = nullptr;
    Line* line = nullptr;
};

// The line before `index` must have words. `headingBehind` sees to that by leaving a block at its
// first line without any.
bool beginsText(const std::vector<Line>& lines, size_t index) {
    return index == 0 || isOneOf(lines[index - 1].words.back().letters.back().unit, u".!?:");
}

// The text that begins in the same line, no further away than headings are indented behind their numbers.
Heading headingBehind(const Line& number, std::vector<Block>& blocks) {
    for (Block& block : blocks)
        for (size_t i = 0; i < block.lines.size() && !block.lines[i].words.empty(); ++i) {
            Line& line = block.lines[i];
            const int gap = line.box.left - number.box.right;
            // The gap must be above zero, which also keeps a number from finding itself.
            if (gap > 0 && gap < 4 * heightOf(number.box) && areLevel(line.box, number.box) &&
                beginsText(block.lines, i))
                return {&block, &line};
        }
    return {};
}

// With something to its left on the same level, a number may be a cell of a table, and stays.
bool hasTextBefore(const Line& number, const std::vector<Block>& blocks) {
    return std::ranges::any_of(blocks, [&](const Block& block) {
        return std::ranges::any_of(block.lines, [&](const Line& line) {
            return line.box.right <= number.box.left && areLevel(line.box, number.box);
        });
    });
}

} // namespace

void joinCutNumbers(std::vector<Block>& blocks) {
    for (size_t i = 0; i < blocks.size(); ++i)
        for (size_t k = 0; k < blocks.size(); ++k) {
            if (i == k || !areCut(blocks[i], blocks[k]))
                continue;
            blocks[i].box = united(blocks[i].box, blocks[k].box);
            std::ranges::move(blocks[k].lines, std::back_inserter(blocks[i].lines));
            // The lines from the right are only put behind the others here, and "12." and "85" are
            // still two lines.
            blocks[i].isIncomplete = true;
            blocks.erase(blocks.begin() + ptrdiff_t(k));
            // `++i` wraps this round to 0, so the search begins anew. It ends, as each join leaves
            // one block less.
            i = size_t(-1); // the larger block may go on in another
            break;
        }
}

void joinHeadings(std::vector<Block>& blocks) {
    const auto isApart = [&](const Line& line) {
        return mayCountHeading(line) && headingBehind(line, blocks).line && !hasTextBefore(line, blocks);
    };
    const auto hasOnlyNumbers = [&](const Block& block) {
        return block.kind == Block::Kind::Text && !block.lines.empty() &&
               std::ranges::all_of(block.lines, isApart);
    };
    // Gathered before anything is moved, so that a number already put back still vouches for the
    // others in its column.
    std::vector<RECT> numbers;
    for (const Block& block : blocks)
        if (hasOnlyNumbers(block))
            std::ranges::transform(block.lines, std::back_inserter(numbers), &Line::box);
    const auto isInColumn = [&](const Line& line) {
        // The line's own box is normally among `numbers`, so it takes a second one with nearly the
        // same left edge, which may be in another block.
        return std::ranges::count_if(numbers, [&](const RECT& number) {
                   return 2 * std::abs(number.left - line.box.left) < heightOf(line.box);
               }) > 1;
    };
    const auto putBeforeHeading = [&](const Line& number) {
        const auto [block, heading] = headingBehind(number, blocks);
        if (!heading)
            return false;
        heading->words.insert(heading->words.begin(), number.words.begin(), number.words.end());
        // The heading now begins where its number does, so no other number finds it to the right
        // of itself again.
        heading->box = united(heading->box, number.box);
        block->box = united(block->box, number.box);
        return true;
    };
    // From the end, so that erasing a block doesn't shift those still to come.
    for (size_t i = blocks.size(); i-- > 0;)
        if (hasOnlyNumbers(blocks[i]) && std::ranges::all_of(blocks[i].lines, isInColumn)) {
            std::erase_if(blocks[i].lines, putBeforeHeading);
            if (blocks[i].lines.empty())
                blocks.erase(blocks.begin() + ptrdiff_t(i));
        }
}

} // namespace reading
