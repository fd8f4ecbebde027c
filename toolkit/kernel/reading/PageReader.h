// Finds the elements of a page and reads them: the person's zones as they are drawn, everything else as page
// analysis sees it. Throws ReadFailure and std::bad_alloc.
#pragma once

#include "toolkit/kernel/ReadPage.h"
#include "toolkit/kernel/reading/Columns.h"
#include "toolkit/kernel/reading/ListMarks.h"
#include "toolkit/kernel/reading/OpticalReader.h"
#include "toolkit/kernel/reading/RuledTables.h"

namespace reading {

class PageReader {
public:
    // Without languages it only analyses: elements come without their lines.
    PageReader(const store::Picture& picture, const std::vector<std::string>& languages,
               OpticalReader::Progress progress);

    std::vector<Element> read(const std::vector<ReadingJob::Zone>& zones, bool background,
                              ReadingJob::Expected layout = {});

private:
    using Block = OpticalReader::Block;

    std::vector<Element> findElements(const std::vector<ReadingJob::Zone>& zones, bool background);
    std::vector<Element> readZone(const store::ZoneData& zone, double slant);
    std::vector<Element> readUnknown(const Cutout& part, std::vector<RECT> obstacles);
    struct TakenOut;
    void takeOut(TakenOut& found, std::vector<RECT>& obstacles);
    void putBack(TakenOut& found, std::vector<Element>& elements, std::span<const RECT> obstacles);
    std::vector<Element> readPhotograph(const Cutout& photograph);
    void addPrintOn(std::vector<Element>& elements, const Cutout& picture);
    std::vector<FoundTable> findTables(const Cutout& level, const Cutout& withoutLines,
                                       const RuleLines& lines);
    std::vector<Block> findBlocks(const TakenOut& found);
    std::vector<Block> findBlocksOf(const std::vector<Part>& parts, const Cutout& sheet, bool hasLines);
    std::vector<Block> findBlocksIn(const Cutout& sheet, Part::Kind kind);
    std::vector<Block> findRows(const Cutout& sheet);
    void addBlock(std::vector<Element>& elements, const Cutout& sheet, Block block,
                  std::span<const RECT> obstacles);
    Element readTable(const Cutout& withoutLines, const FoundTable& found);
    Element readCell(const Cutout& cutout, int direction);
    std::function<float(const Cutout& text)> uprightConfidence();
    Element readText(const Cutout& cutout, int direction = LLE_DIRECTION_HORIZONTAL,
                     OpticalReader::Layout layout = OpticalReader::Layout::Block);
    Element readVertical(const Cutout& cutout);
    void readWords(std::vector<ListMark>& marks, const Cutout& sheet);
    std::vector<ListMark> readListMarks(const Cutout& sheet);
    void addRowLabels(std::vector<ListMark>& marks, const Cutout& withoutMarks,
                      const std::vector<Part>& parts);
    Element readColumn(const Cutout& cutout);
    std::vector<Block> recognise(const Cutout& cutout, OpticalReader::Layout layout);

    OpticalReader reader;
    const bool readsSeveralLanguages;
    const Cutout page;
    const int boxWidth; // pixels; 0 on a page without boxes
    const OpticalReader::Progress progress;
    const std::function<bool(const std::u16string& word)> isKnown;
    const TextReader readLines; // readText, for the finders
    ReadingJob::Expected expected;
    int64_t inkToRead = 1, inkRead = 0;
};

} // namespace reading
