// Finds the elements of a page and reads them: the person's zones as they are drawn, everything else as page
// analysis sees it. Throws ReadFailure and std::bad_alloc.
#pragma once

#include "toolkit/kernel/ReadPage.h"
#include "toolkit/kernel/reading/DropCaps.h"
#include "toolkit/kernel/reading/OpticalReader.h"
#include "toolkit/kernel/reading/RuledTables.h"

#include <optional>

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
    std::optional<RECT> findLineNumbers(const Cutout& withoutLines);
    std::vector<Block> findBlocks(const Cutout& sheet);
    std::vector<Block> findRows(const Cutout& sheet);
    void addBlock(std::vector<Element>& elements, const Cutout& sheet, Block block,
                  std::span<const RECT> obstacles);
    Element readTable(const Cutout& withoutLines, const RECT& bounds, const store::TableGrid& grid);
    Element readText(const Cutout& cutout, int direction = LLE_DIRECTION_HORIZONTAL,
                     OpticalReader::Layout layout = OpticalReader::Layout::Block);
    Element readVertical(const Cutout& cutout);
    std::optional<Line> readCapital(const Cutout& cutout);
    std::vector<DropCap> readDropCaps(const Cutout& sheet);
    Element readColumn(const Cutout& cutout);
    std::vector<Block> recognise(const Cutout& cutout, OpticalReader::Layout layout);

    OpticalReader reader;
    const Cutout page;
    const OpticalReader::Progress progress;
    const std::function<bool(const std::u16string& word)> isKnown;
    ReadingJob::Expected expected;
    int64_t inkToRead = 1, inkRead = 0;
};

} // namespace reading
