// The recognition library, seen by one class. An object belongs to the thread that made it.
#pragma once

#include "toolkit/kernel/reading/ink/Cutout.h"
#include "toolkit/kernel/reading/words/Findings.h"

#include <functional>
#include <memory>
#include <string>
#include <unordered_map>

namespace tesseract {
class TessBaseAPI;
}

namespace reading {

class OpticalReader {
public:
    enum class Layout { Page, Column, Block, Line };
    struct Block {
        enum class Kind {
            Text,
            VerticalText,
            Picture,
            Rule,
            Overlooked
        } kind; // the last is not the library's
        RECT box;
        std::vector<Line> lines;
        bool isIncomplete = false; // the box holds more than the lines: it must be read again
    };
    using Progress = std::function<bool(int percent)>; // false gives up the reading

    // Uses those languages whose data is installed. Without any it can only analyse, and reads nothing.
    // Letters of few pixels are read better when the library sees them enlarged, so many times.
    explicit OpticalReader(const std::vector<std::string>& languages, int enlargement = 1);
    ~OpticalReader();

    static std::vector<std::string> installedLanguages();

    bool canRead() const { return hasData; }
    void expectOnly(const std::u16string& characters); // from now on; empty: all
    // Blocks in reading order.
    std::vector<Block> read(const Cutout& cutout, Layout layout, Progress progress);
    std::vector<Line> readLines(const Cutout& cutout, Layout layout, Progress progress); // of all blocks
    std::vector<Block> analyse(const Cutout& cutout); // the same with empty lines
    // The words of the line at a place of the cutout's ink or grey.
    std::vector<Word> readLine(const Pixels& pixels, int dpi, const RECT& place);
    // The number at a place of the cutout's ink or grey, with the "§" before it. Empty while only certain
    // characters are expected.
    Word readFigures(const Pixels& pixels, int dpi, const RECT& place);
    // The same for a word, as the English data read it.
    Word readEnglish(const Pixels& pixels, int dpi, const RECT& place);
    // Whether the data of the first language have the sign, or English ones are used beside them.
    bool knows(char16_t unit) const;
    bool hasLetter(char16_t unit) const; // that of the first language, while all characters are expected
    bool expectsOrdinals() const { return hasOrdinals && expectsAll; } // such as "2.º"

private:
    using KnownLines = std::unordered_map<size_t, std::vector<Word>>;

    Word readInEnglish(KnownLines& known, const char* expected, const Pixels& pixels, int dpi,
                       const RECT& place);
    void show(const Cutout& cutout, Layout layout);

    const std::unique_ptr<tesseract::TessBaseAPI> library;
    const int enlargement;
    const bool mayBeEnglish, hasOrdinals;
    bool hasData = false, expectsAll = true;
    std::unique_ptr<tesseract::TessBaseAPI> englishLibrary; // made when it is needed
    bool canReadEnglish = false;
    // What single lines said, by their pictures' fingerprints. On a scan in black and white the ink and the
    // grey of a line are the same, and the lines of lists are read with several cutouts.
    KnownLines knownLines, knownFigures, knownEnglish;
};

// Reads the text of a cutout into measured lines, for what looks for something special and has to know what
// it says.
using TextReader = std::function<std::vector<Line>(const Cutout&, OpticalReader::Layout)>;

} // namespace reading
