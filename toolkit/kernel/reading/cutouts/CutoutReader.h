// Reads the text of cutouts that others have found: columns, cells of tables, text on its side.
#pragma once

#include "toolkit/kernel/reading/cutouts/OpticalReader.h"
#include "toolkit/kernel/reading/tables/RuledTables.h"

namespace reading {

float confidenceOf(const Element& element); // of its words, by their length; 0 without any

class CutoutReader {
public:
    using Block = OpticalReader::Block;
    using Layout = OpticalReader::Layout;

    // Without languages it only analyses: texts come without their lines.
    CutoutReader(const Cutout& page, const std::vector<std::string>& languages,
                 OpticalReader::Progress progress);

    const int boxWidth; // pixels; 0 on a page without boxes
    const std::function<bool(const std::u16string& word)> isKnown;
    const TextReader readLines; // `readText`, for the finders
    const TextReader skimLines; // without a second look at what is doubtful: to tell text from drawings

    bool canRead() const { return library.canRead(); }
    void expectOnly(const std::u16string& characters) { library.expectOnly(characters); }
    void expectInk(int64_t pixels) { inkToRead += pixels; } // for the progress

    // Blocks in reading order. Their lines aren't measured yet; `analyse` finds none.
    enum class Care { Full, Little }; // with a second look at what is doubtful, or without
    std::vector<Block> recognise(const Cutout& cutout, Layout layout, Care care = Care::Full);
    std::vector<Block> analyse(const Cutout& cutout) { return library.analyse(cutout); }
    void endIfStopped() const; // for analysis alone, which has no progress to report

    Element readText(const Cutout& cutout, int direction = LLE_DIRECTION_HORIZONTAL,
                     Layout layout = Layout::Block, Care care = Care::Full);
    Element readVertical(const Cutout& cutout); // may run either way
    Element readTable(const Cutout& withoutLines, const FoundTable& found);
    std::function<float(const Cutout& text)> uprightConfidence();
    Word readFigures(const Pixels& pixels, int dpi, const RECT& place) {
        return library.readFigures(pixels, dpi, place);
    }

private:
    size_t addLinesOf(const Cutout& upright, Layout layout, Care care, std::vector<Line>& lines);
    Element readCell(const Cutout& cutout, int direction);

    OpticalReader library;
    const OpticalReader::Progress progress;
    int64_t inkToRead = 1, inkRead = 0;
};

} // namespace reading
