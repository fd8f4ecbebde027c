// What is left for page analysis: the blocks that it finds on a part of the page, and the elements that these
// become when they are read.
#pragma once

#include "toolkit/kernel/ReadPage.h"
#include "toolkit/kernel/reading/cutouts/CutoutReader.h"
#include "toolkit/kernel/reading/ink/RuleLines.h"
#include "toolkit/kernel/reading/sides/SideBySide.h"

namespace reading {

// One element for each run of measured lines that no obstacle interrupts.
void addText(std::vector<Element>& elements, std::vector<Line> lines, std::span<const RECT> obstacles);

// Lines that were read from areas of the sheet, measured as if they had been read from the sheet.
std::vector<Line> movedFromPart(std::vector<Line> lines, const Cutout& part, std::span<const RECT> areas,
                                const Cutout& sheet);

class BlockReader {
public:
    BlockReader(CutoutReader& reader, const ReadingJob::Expected& expected)
        : reader(reader), expected(expected) {}

    // In reading order. `lines` are those that are drawn on the sheet.
    std::vector<Element> read(const Cutout& sheet, const std::vector<Part>& parts, const RuleLines& lines,
                              std::span<const RECT> obstacles);

private:
    using Block = OpticalReader::Block;

    std::vector<Block> findBlocks(const Cutout& sheetWithBoxes, const std::vector<Part>& parts,
                                  const RuleLines& lines);
    std::vector<Block> findBlocksOf(const std::vector<Part>& parts, const Cutout& sheet, bool hasLines);
    std::vector<Block> findBlocksIn(const Cutout& sheet, Part::Kind kind);
    std::vector<Block> findRows(const Cutout& sheet);
    void addBlock(std::vector<Element>& elements, const Cutout& sheet, Block block,
                  std::span<const RECT> obstacles);

    CutoutReader& reader;
    const ReadingJob::Expected& expected;
};

} // namespace reading
