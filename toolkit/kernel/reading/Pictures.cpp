#include "toolkit/kernel/reading/Pictures.h"

#include <algorithm>

namespace reading {

using Block = OpticalReader::Block;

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

} // namespace reading
