// Finds the elements of a page and reads them: the person's zones as they are drawn, everything else as page
// analysis sees it. Throws ReadFailure and std::bad_alloc.
#pragma once

#include "toolkit/kernel/ReadPage.h"
#include "toolkit/kernel/reading/cutouts/CutoutReader.h"
#include "toolkit/kernel/reading/ink/RuleLines.h"
#include "toolkit/kernel/reading/parts/ListMarks.h"
#include "toolkit/kernel/reading/sides/SideBySide.h"

namespace reading {

struct Signatures;

class PageReader {
public:
    // `page` shows the whole picture. Without languages it only analyses: elements come without their lines.
    PageReader(const store::Picture& picture, const Cutout& page, const std::vector<std::string>& languages,
               OpticalReader::Progress progress, bool leavesBars = false);

    std::vector<Element> read(const std::vector<ReadingJob::Zone>& zones, bool background,
                              ReadingJob::Expected layout = {});

private:
    std::vector<Element> findElements(const std::vector<ReadingJob::Zone>& zones, bool background);
    std::vector<Element> readZone(const store::ZoneData& zone, double slant);
    std::vector<Element> readUnknown(const Cutout& part, const std::vector<RECT>& zones);
    struct TakenOut;
    bool findsLists() const;
    std::vector<RECT> takeOutAreas(TakenOut& found, std::vector<RECT>& obstacles);
    void takeOut(TakenOut& found, std::vector<RECT>& obstacles);
    void putBack(TakenOut& found, std::vector<Element>& elements, std::span<const RECT> obstacles);
    std::vector<Element> readPhotograph(const Cutout& photograph);
    void addPrintOnPictures(std::vector<Element>& elements, const TakenOut& found,
                            const std::vector<RECT>& leftOver);
    void addPrintOn(std::vector<Element>& elements, const Cutout& picture);
    Cutout withoutPens(const Cutout& sheet, const Signatures& signatures, const TakenOut& found,
                       std::span<const RECT> takenOut) const;
    void addPrintUnderPens(std::vector<Element>& elements, const TakenOut& found);
    std::vector<FoundTable> findTables(const Cutout& level, const Cutout& withoutLines,
                                       const RuleLines& lines);
    void readWords(std::vector<ListMark>& marks, const Cutout& sheet);
    std::vector<ListMark> readListMarks(const Cutout& sheet);
    void addRowLabels(std::vector<ListMark>& marks, const Cutout& withoutMarks,
                      const std::vector<Part>& parts);
    Element readColumn(const Cutout& cutout);

    const std::vector<std::string> languages;
    const store::Picture& picture;
    const Pixels bars; // of a redaction
    const Cutout page; // without them
    CutoutReader reader;
    ReadingJob::Expected expected;
};

} // namespace reading
