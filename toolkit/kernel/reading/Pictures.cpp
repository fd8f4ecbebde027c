#include "toolkit/kernel/reading/Pictures.h"

#include "toolkit/kernel/reading/Letters.h"

#include <algorithm>

namespace reading {

using Block = OpticalReader::Block;

std::vector<RECT> findPhotographs(const Cutout& sheet) {
    const int softEdge = std::max(2, sheet.dpi / 75);
    std::vector<RECT> areas = photographsOn(sheet.grey, sheet.dpi);
    std::erase_if(areas, [&](const RECT& area) { return 2 * areaOf(area) > areaOf(sheet.frame); });
    for (RECT& area : areas)
        area = grown(area, softEdge);
    return areas;
}

// Page analysis cuts one picture into pieces, and calls a scanner's border, shading and dirt pictures too.
void tidyPictures(std::vector<Block>& blocks, const Cutout& sheet) {
    const auto isPicture = [](const Block& block) { return block.kind == Block::Kind::Picture; };
    const std::vector<Block> found = blocks;
    const auto isNoPicture = [&](const Block& block) {
        const RECT& box = block.box;
        int64_t text = 0; // by the lines, since the box of text that goes on below a picture covers it
        for (const Block& other : found)
            if (other.kind == Block::Kind::Text)
                for (const Line& line : other.lines)
                    text += areaOf(common(box, line.box));
        const bool surroundsText = text > 0 && 2 * areaOf(box) > areaOf(sheet.frame);
        int64_t drawn = 0; // beside letters
        for (const RECT& piece : blobsOf(sheet.ink.part(common(box, sheet.frame))))
            if (std::max(widthOf(piece), heightOf(piece)) > highestPrint(sheet.dpi))
                drawn += areaOf(piece);
        const bool isShadedPaper = 10 * drawn < areaOf(box) && 2 * areaOf(box) > areaOf(sheet.frame);
        const bool atEdge = areaOf(common(box, grown(sheet.frame, -sheet.dpi / 10))) < areaOf(box);
        const bool strip = std::min(widthOf(box), heightOf(box)) * 6 < std::max(widthOf(box), heightOf(box));
        return std::min(widthOf(box), heightOf(box)) < sheet.dpi / 8 || 3 * text > areaOf(box) ||
               isShadedPaper || (atEdge && sheet.isWholePage && (strip || surroundsText));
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
