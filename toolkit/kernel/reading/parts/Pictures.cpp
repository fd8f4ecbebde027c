#include "toolkit/kernel/reading/parts/Pictures.h"

#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/ink/Photographs.h"

#include <algorithm>

namespace reading {

using Block = OpticalReader::Block;

namespace {

bool isPicture(const Block& block) { return block.kind == Block::Kind::Picture; }

// Whether next to nothing is drawn there but letters.
bool isBlankBesideLetters(const RECT& place, const Cutout& sheet) {
    int64_t drawn = 0;
    for (const RECT& piece : blobsOf(sheet.ink.part(common(place, sheet.frame))))
        if (std::max(widthOf(piece), heightOf(piece)) > highestPrint(sheet.dpi))
            drawn += areaOf(piece);
    return 10 * drawn < areaOf(place);
}

// The dark border of a scan runs along the page's edge, and there is nothing but print within it.
bool isBlankWithinEdge(const RECT& box, const Cutout& sheet) {
    const RECT page = sheet.pageInPixels();
    const int edge = std::min({sheet.dpi / 2, widthOf(page) / 8, heightOf(page) / 8});
    return isBlankBesideLetters(common(box, grown(page, -edge)), sheet);
}

// But a scanner's border, shading or dirt.
bool isNoPicture(const RECT& box, const std::vector<Block>& found, const Cutout& sheet) {
    int64_t text = 0; // by the lines, since the box of text that goes on below a picture covers it
    for (const Block& other : found)
        if (other.kind == Block::Kind::Text)
            for (const Line& line : other.lines)
                text += areaOf(common(box, line.box));
    const auto [shorter, longer] = std::minmax({widthOf(box), heightOf(box)});
    const bool isMostOfSheet = 2 * areaOf(box) > areaOf(sheet.frame);
    const bool isAtEdge = areaOf(common(box, grown(sheet.pageInPixels(), -sheet.dpi / 10))) < areaOf(box);
    const int64_t title = sheet.isWholePage ? 0 : areaOf(box) / 10; // may be printed on a photograph
    const bool isStrip = 6 * shorter < longer && (sheet.isWholePage || text > 0);
    const bool isBorder =
        isAtEdge && (isStrip || (isMostOfSheet && (text > title || isBlankWithinEdge(box, sheet))));
    return shorter < sheet.dpi / 8 || 3 * text > areaOf(box) || isBorder ||
           (isMostOfSheet && isBlankBesideLetters(box, sheet));
}

} // namespace

std::vector<RECT> findPhotographs(const Cutout& sheet) {
    const int softEdge = std::max(2, sheet.dpi / 75);
    std::vector<RECT> areas = photographsOn(sheet.grey, sheet.dpi);
    std::erase_if(areas, [&](const RECT& area) { return 2 * areaOf(area) > areaOf(sheet.frame); });
    // Something white on a photograph may part what lies within it, such as coffee in a cup.
    const std::vector<RECT> all = areas;
    std::erase_if(areas, [&](const RECT& area) {
        return std::ranges::any_of(all, [&](const RECT& other) {
            return areaOf(other) > areaOf(area) && areaOf(common(other, area)) == areaOf(area);
        });
    });
    for (RECT& area : areas)
        area = grown(area, softEdge);
    return areas;
}

// Page analysis cuts one picture into pieces, and calls other things pictures, too.
void tidyPictures(std::vector<Block>& blocks, const Cutout& sheet) {
    const std::vector<Block> found = blocks;
    std::erase_if(
        blocks, [&](const Block& block) { return isPicture(block) && isNoPicture(block.box, found, sheet); });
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
