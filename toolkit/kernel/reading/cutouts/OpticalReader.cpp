#include "toolkit/kernel/reading/cutouts/OpticalReader.h"

#include "platform/core/Text.h"
#include "toolkit/kernel/reading/ink/Tints.h"
#include "toolkit/kernel/reading/words/UprightStrokes.h"
#include "toolkit/store/Leptonica.h"

#include <dlfcn.h>
#include <tesseract/baseapi.h>
#include <tesseract/ocrclass.h>
#include <tesseract/resultiterator.h>

#include <cstdlib>
#include <mutex>
#include <string_view>
#include <utility>

namespace reading {
namespace {

using namespace tesseract;
using Block = OpticalReader::Block;

constexpr const char* english = "eng";

// The library's OpenMP threads wait for each other by spinning, which makes it many times slower on a busy
// machine and hardly faster on an idle one. This setting holds for the calling thread only.
void stayOnThisThread() {
    if (const auto set = reinterpret_cast<void (*)(int)>(dlsym(RTLD_DEFAULT, "omp_set_max_active_levels")))
        set(0);
}

// The library aborts when it is refused memory for a picture, so we ask first.
void checkMemoryFor(const Pixels& grey) {
    constexpr size_t copies = 12;
    void* volatile trial = std::malloc(grey.bytes() * copies);
    if (!trial)
        throw std::bad_alloc();
    std::free(trial);
}

// One setting for the process.
void silence(TessBaseAPI& library) {
    static std::once_flag silenced;
    std::call_once(silenced, [&] { library.SetVariable("debug_file", "/dev/null"); });
}

// Where hardly anything is printed, the library would take the paper's grain for print.
Pixels withoutGrain(const Cutout& cutout) {
    constexpr int64_t leastInk = 500; // of so many pixels one
    const RECT all = cutout.ink.bounds();
    if (leastInk * cutout.ink.countInk(all) >= areaOf(all))
        return cutout.grey;
    std::vector<RECT> print = blobsOf(cutout.ink);
    for (RECT& piece : print)
        piece = common(grown(piece, 2), all); // with its soft edges
    return cutout.grey.onlyWithin(print);
}

RECT boxOf(const PageIterator& place, PageIteratorLevel level) {
    RECT box{};
    place.BoundingBox(level, &box.left, &box.top, &box.right, &box.bottom);
    return box;
}

Block blockAt(const PageIterator& place) {
    const PolyBlockType type = place.BlockType();
    const Block::Kind kind = type == PT_VERTICAL_TEXT ? Block::Kind::VerticalText
                             : PTIsLineType(type)     ? Block::Kind::Rule
                             : PTIsImageType(type)    ? Block::Kind::Picture
                                                      : Block::Kind::Text;
    return {kind, boxOf(place, RIL_BLOCK)};
}

Word wordAt(ResultIterator place) {
    Word word{{}, place.Confidence(RIL_WORD), boxOf(place, RIL_WORD)};
    do {
        const std::unique_ptr<char[]> text(place.GetUTF8Text(RIL_SYMBOL));
        for (const char16_t unit : platform::fromUtf8(text ? text.get() : ""))
            if (unit > u' ')
                word.letters.push_back({unit, place.Confidence(RIL_SYMBOL), boxOf(place, RIL_SYMBOL)});
    } while (place.Next(RIL_SYMBOL) && !place.IsAtBeginningOf(RIL_WORD));
    return word;
}

Line lineAt(const ResultIterator& place) {
    int left = 0, leftY = 0, right = 0, rightY = 0;
    place.Baseline(RIL_TEXTLINE, &left, &leftY, &right, &rightY);
    return {.startsParagraph = place.IsAtBeginningOf(RIL_PARA),
            .box = boxOf(place, RIL_TEXTLINE),
            .baseline = (leftY + rightY) / 2};
}

// Where most of a page's text is vertical, the library turns the page for itself and reports the kinds of
// text the wrong way round. The shape of the lines tells; such a block is then read again by itself.
void correctDirection(Block& block) {
    constexpr int clearly = 4;
    int widths = 0, heights = 0, words = 0;
    for (const Line& line : block.lines) {
        widths += line.box.right - line.box.left;
        heights += line.box.bottom - line.box.top;
        words += int(line.words.size());
    }
    if (block.kind == Block::Kind::Text && words > 1 && heights > 2 * clearly * widths)
        block = {Block::Kind::VerticalText, block.box};
    else if (block.kind == Block::Kind::VerticalText && widths > clearly * heights)
        block = {Block::Kind::Overlooked, block.box};
}

std::vector<Block> blocksFrom(ResultIterator& place, bool mayBeEnglish) {
    std::vector<Block> blocks;
    do {
        if (place.Empty(RIL_BLOCK))
            continue;
        if (blocks.empty() || place.IsAtBeginningOf(RIL_BLOCK))
            blocks.push_back(blockAt(place));
        if (place.Empty(RIL_WORD))
            continue;
        std::vector<Line>& lines = blocks.back().lines;
        if (lines.empty() || place.IsAtBeginningOf(RIL_TEXTLINE))
            lines.push_back(lineAt(place));
        if (Word word = wordAt(place); !word.letters.empty()) {
            std::vector<Word>& words = lines.back().words;
            words.push_back(std::move(word));
            if (mayBeEnglish)
                partIAm(words, place.WordRecognitionLanguage());
        }
    } while (place.Next(RIL_WORD));
    for (Block& block : blocks) {
        std::erase_if(block.lines, [](const Line& line) { return line.words.empty(); });
        correctDirection(block);
    }
    return blocks;
}

// The rules that the library has found, where they are more than a page has: it takes the dots of a coarse
// screen for such. Its search for paragraphs needs a time that grows with the cube of their number.
std::vector<RECT> needlessRules(TessBaseAPI& library) {
    constexpr size_t most = 500;
    const std::unique_ptr<ResultIterator> results(library.GetIterator());
    std::vector<RECT> rules;
    if (results) {
        PageIterator place(*results); // the other's steps take as long as the search
        do {
            if (PTIsLineType(place.BlockType()))
                rules.push_back(boxOf(place, RIL_BLOCK));
        } while (place.Next(RIL_BLOCK));
    }
    return rules.size() > most ? rules : std::vector<RECT>();
}

// Stops when there are needless rules, and tells them.
std::vector<Block> recognised(TessBaseAPI& library, const OpticalReader::Progress& progress,
                              bool mayBeEnglish, std::vector<RECT>& needless) {
    ETEXT_DESC monitor;
    bool isFirst = true;
    std::function<bool()> givesUp = [&] { // asked before each line
        if (std::exchange(isFirst, false))
            needless = needlessRules(library);
        return !needless.empty() || !progress(monitor.progress);
    };
    monitor.cancel_this = &givesUp;
    monitor.cancel = [](void* ask, int) { return (*static_cast<std::function<bool()>*>(ask))(); };
    const std::unique_ptr<ResultIterator> results(library.Recognize(&monitor) == 0 ? library.GetIterator()
                                                                                   : nullptr);
    return results ? blocksFrom(*results, mayBeEnglish) : std::vector<Block>();
}

Pixels enlarged(const Pixels& pixels, int times) {
    if (times == 1)
        return pixels;
    const Pixels larger = pixels.scaled({times * pixels.width(), times * pixels.height()});
    if (!larger)
        throw std::bad_alloc();
    return larger;
}

RECT reduced(const RECT& box, int times) {
    const auto up = [&](LONG edge) { return (edge + times - 1) / times; };
    return {box.left / times, box.top / times, up(box.right), up(box.bottom)};
}

// What was found on an enlarged picture, on the original.
std::vector<Block> reduced(std::vector<Block> blocks, int times) {
    for (Block& block : blocks) {
        block.box = reduced(block.box, times);
        for (Line& line : block.lines) {
            line.box = reduced(line.box, times);
            line.baseline /= times;
            for (Word& word : line.words) {
                word.box = reduced(word.box, times);
                for (Letter& letter : word.letters)
                    letter.box = reduced(letter.box, times);
            }
        }
    }
    return blocks;
}

// A line and the white around it, as the library gets it.
Pixels pictureOf(const Pixels& pixels, const RECT& area, int margin) {
    const RECT own = grown({0, 0, widthOf(area), heightOf(area)}, -margin);
    return pixels.part(area).onlyWithin({&own, 1}).inDepth(8);
}

// The dots of a screen may pass for one line of large print, which takes the library seconds.
bool isFullOfDots(const Pixels& pixels, int dpi, const RECT& line) {
    constexpr size_t mostPieces = 500; // of a title
    return heightOf(line) > dpi / 2 && blobsOf(pixels.part(line).inDepth(1)).size() > mostPieces;
}

// Pictures that differ have different ones, but for one in billions.
size_t fingerprintOf(const Pixels& grey, int dpi) {
    std::vector<uint8_t> rows(size_t(grey.width()) * size_t(grey.height()));
    grey.toRows(rows.data(), size_t(grey.width()));
    for (const int figure : {grey.width(), dpi})
        rows.insert(rows.end(), {uint8_t(figure), uint8_t(figure >> 8), uint8_t(figure >> 16)});
    return std::hash<std::string_view>()({reinterpret_cast<const char*>(rows.data()), rows.size()});
}

std::vector<Word> wordsOf(TessBaseAPI& library, const Pixels& line, int dpi, int times, bool mayBeEnglish) {
    library.SetPageSegMode(PSM_SINGLE_LINE);
    library.SetImage(store::LentPix(enlarged(line, times)));
    library.SetSourceResolution(times * dpi);
    const std::unique_ptr<ResultIterator> results(library.Recognize(nullptr) == 0 ? library.GetIterator()
                                                                                  : nullptr);
    std::vector<Word> words;
    for (const Block& block :
         results ? reduced(blocksFrom(*results, mayBeEnglish), times) : std::vector<Block>())
        for (const Line& line : block.lines)
            words.insert(words.end(), line.words.begin(), line.words.end());
    return words;
}

// Reads the line at a place of the pixels, unless the same picture is known from a former reading.
template <class Read>
std::vector<Word> readOnce(std::unordered_map<size_t, std::vector<Word>>& known, const Pixels& pixels,
                           int dpi, const RECT& place, Read read) {
    constexpr int margin = 10;
    const RECT area = grown(place, margin);
    const Pixels line = pictureOf(pixels, area, margin);
    const size_t fingerprint = fingerprintOf(line, dpi);
    auto reading = known.find(fingerprint);
    if (reading == known.end())
        reading = known.emplace(fingerprint, read(line)).first;
    std::vector<Word> words = reading->second;
    for (Word& word : words) {
        OffsetRect(&word.box, area.left, area.top);
        for (Letter& letter : word.letters)
            OffsetRect(&letter.box, area.left, area.top);
    }
    return words;
}

} // namespace

OpticalReader::OpticalReader(const std::vector<std::string>& languages, int enlargement)
    : library(std::make_unique<TessBaseAPI>()), enlargement(enlargement),
      mayBeEnglish(std::ranges::count(languages, english) > 0),
      hasOrdinals(std::ranges::any_of(languages, [](const std::string& language) {
          return language == "spa" || language == "por" || language == "glg";
      })) {
    stayOnThisThread();
    silence(*library);
    std::string names;
    for (const std::string& language : languages)
        names += (names.empty() ? "" : "+") + language;
    hasData = !names.empty() && library->Init(nullptr, names.c_str()) == 0;
    if (names.empty())
        library->InitForAnalysePage();
}

OpticalReader::~OpticalReader() = default;

void OpticalReader::expectOnly(const std::u16string& characters) {
    const std::u16string withBlank = characters.empty() ? u"" : characters + u' '; // else words are joined
    library->SetVariable("tessedit_char_whitelist", platform::toUtf8(withBlank).c_str());
    expectsAll = characters.empty();
    knownLines.clear();
}

void OpticalReader::show(const Cutout& cutout, Layout layout) {
    const Pixels grey = enlarged(withoutGrain(cutout), enlargement);
    const int dpi = enlargement * cutout.dpi;
    checkMemoryFor(grey);
    library->SetPageSegMode(layout == Layout::Page     ? PSM_AUTO
                            : layout == Layout::Column ? PSM_SINGLE_COLUMN
                            : layout == Layout::Block  ? PSM_SINGLE_BLOCK
                                                       : PSM_RAW_LINE);
    library->SetImage(store::LentPix(grey)); // makes a copy
    library->SetSourceResolution(dpi);
    // The library parts ink from paper by itself.
    const WithoutTints clear(grey, Pixels(library->GetThresholdedImage()), dpi);
    if (clear.places.empty())
        return;
    library->SetImage(store::LentPix(clear.grey));
    library->SetSourceResolution(dpi);
}

std::vector<Block> OpticalReader::read(const Cutout& cutout, Layout layout, Progress progress) {
    if (!canRead())
        return {};
    show(cutout, layout);
    std::vector<RECT> needless;
    std::vector<Block> blocks = recognised(*library, progress, mayBeEnglish, needless);
    if (needless.empty())
        return reduced(std::move(blocks), enlargement);
    for (RECT& rule : needless)
        rule = reduced(rule, enlargement);
    show(cutout.without(needless), layout);
    blocks = recognised(*library, progress, mayBeEnglish, needless); // nothing, should as many be left
    return reduced(std::move(blocks), enlargement);
}

std::vector<Line> OpticalReader::readLines(const Cutout& cutout, Layout layout, Progress progress) {
    std::vector<Line> lines;
    for (Block& block : read(cutout, layout, std::move(progress)))
        std::ranges::move(block.lines, std::back_inserter(lines));
    return lines;
}

std::vector<Block> OpticalReader::analyse(const Cutout& cutout) {
    show(cutout, Layout::Page);
    std::vector<Block> blocks;
    if (const std::unique_ptr<PageIterator> place(library->AnalyseLayout()); place)
        do {
            if (blocks.empty() || place->IsAtBeginningOf(RIL_BLOCK))
                blocks.push_back(blockAt(*place));
            if (!place->Empty(RIL_TEXTLINE))
                blocks.back().lines.push_back({.box = boxOf(*place, RIL_TEXTLINE)});
        } while (place->Next(RIL_TEXTLINE));
    return reduced(std::move(blocks), enlargement);
}

std::vector<Word> OpticalReader::readLine(const Pixels& pixels, int dpi, const RECT& place) {
    if (!canRead() || isFullOfDots(pixels, dpi, place))
        return {};
    return readOnce(knownLines, pixels, dpi, place, [&](const Pixels& line) {
        return wordsOf(*library, line, dpi, enlargement, mayBeEnglish);
    });
}

Word OpticalReader::readInEnglish(KnownLines& known, const char* expected, const Pixels& pixels, int dpi,
                                  const RECT& place) {
    if (!expectsAll || isFullOfDots(pixels, dpi, place))
        return {};
    if (!englishLibrary) {
        englishLibrary = std::make_unique<TessBaseAPI>();
        canReadEnglish = englishLibrary->Init(nullptr, english) == 0;
    }
    if (!canReadEnglish)
        return {};
    englishLibrary->SetVariable("tessedit_char_whitelist", expected);
    const auto read = [&](const Pixels& line) {
        Word whole;
        for (const Word& word : wordsOf(*englishLibrary, line, dpi, enlargement, false))
            whole.letters.insert(whole.letters.end(), word.letters.begin(), word.letters.end());
        whole.confidence = float(englishLibrary->MeanTextConf());
        return std::vector{whole};
    };
    Word word = readOnce(known, pixels, dpi, place, read).front();
    word.box = {};
    for (const Letter& letter : word.letters)
        word.box = united(word.box, letter.box);
    return word;
}

// The data of others don't know "§".
Word OpticalReader::readFigures(const Pixels& pixels, int dpi, const RECT& place) {
    return readInEnglish(knownFigures, "0123456789.,:-/%§$£€", pixels, dpi, place);
}

Word OpticalReader::readEnglish(const Pixels& pixels, int dpi, const RECT& place) {
    return readInEnglish(knownEnglish, "", pixels, dpi, place);
}

bool OpticalReader::knows(char16_t unit) const {
    return mayBeEnglish || library->IsValidCharacter(platform::toUtf8({&unit, 1}).c_str());
}

bool OpticalReader::hasLetter(char16_t unit) const {
    return expectsAll && library->IsValidCharacter(platform::toUtf8({&unit, 1}).c_str());
}

std::vector<std::string> OpticalReader::installedLanguages() {
    TessBaseAPI library;
    silence(library);
    library.Init(nullptr, "none"); // fails, but has found the folder by then
    std::vector<std::string> names;
    library.GetAvailableLanguagesAsVector(&names);
    return names;
}

} // namespace reading
