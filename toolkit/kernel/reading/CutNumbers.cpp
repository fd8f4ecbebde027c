#include "toolkit/kernel/reading/CutNumbers.h"

#include <algorithm>

namespace reading {
namespace {

using Block = OpticalReader::Block;

bool isNumber(const Line& line) {
    size_t letters = 0, digits = 0;
    for (const Word& word : line.words) {
        letters += word.letters.size();
        digits += size_t(std::ranges::count_if(
            word.letters, [](const Letter& letter) { return isOneOf(letter.unit, u"0123456789"); }));
    }
    return 2 * digits >= letters;
}

// Columns stand further apart than a letter's width. Letters that were left over have no words yet.
bool goesOnIn(const Line& line, const Line& rest) {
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
    return left.kind == Block::Kind::Text && right.kind == Block::Kind::Text && !right.lines.empty() &&
           3 * size_t(std::ranges::count_if(right.lines, isCut)) >= 2 * right.lines.size();
}

} // namespace

void joinCutNumbers(std::vector<Block>& blocks) {
    for (size_t i = 0; i < blocks.size(); ++i)
        for (size_t k = 0; k < blocks.size(); ++k) {
            if (i == k || !areCut(blocks[i], blocks[k]))
                continue;
            blocks[i].box = united(blocks[i].box, blocks[k].box);
            std::ranges::move(blocks[k].lines, std::back_inserter(blocks[i].lines));
            blocks[i].isIncomplete = true;
            blocks.erase(blocks.begin() + ptrdiff_t(k));
            i = size_t(-1); // the larger block may go on in another
            break;
        }
}

} // namespace reading
