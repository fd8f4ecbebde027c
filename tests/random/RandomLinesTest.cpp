// Lines of random words go through all that corrects a page once it is read. The recognition library may be
// wrong in everything: which letters stand in a word, how many, where, and whether there is ink.
#include "platform/gdi/Surface.h"
#include "tests/random/Dice.h"
#include "tests/random/Seeds.h"
#include "tests/random/Watchdog.h"
#include "toolkit/kernel/reading/cutouts/Boxes.h"
#include "toolkit/kernel/reading/cutouts/JoinedSums.h"
#include "toolkit/kernel/reading/sides/CutText.h"
#include "toolkit/kernel/reading/text/Fonts.h"
#include "toolkit/kernel/reading/text/TextTree.h"
#include "toolkit/kernel/reading/words/BetterReading.h"
#include "toolkit/kernel/reading/words/JoinedNumbers.h"
#include "toolkit/kernel/reading/words/JoinedWords.h"
#include "toolkit/kernel/reading/words/LoneLetters.h"
#include "toolkit/kernel/reading/words/Measure.h"
#include "toolkit/kernel/reading/words/ReadingOrder.h"
#include "toolkit/kernel/reading/words/Signs.h"
#include "toolkit/kernel/reading/words/UprightStrokes.h"

namespace {

using namespace reading;
using Block = OpticalReader::Block;

// A seed stands for a run of this many pages, drawn one after the other from the same dice. The
// run ends early at the first failure.
constexpr int pagesOfARun = 50;

// What the corrections look for.
constexpr std::u16string_view
    usualSigns = u"0123456789AaSsJjlIiTxoOvVéíóäüLmkBQ|{}()[]/%½=+×÷.,:;-–—'’\"“”«»*°§&$€·•☐☒!?_ıאב",
    usualWords[] = {u"A4",    u"S5",    u"ZA49",  u"1:24",  u"2l",        u"21",       u"2I",    u"50%",
                    u"½",     u"104",   u"27-81", u"9-17",  u"don’t",     u"1.5",      u"§7",    u"87",
                    u"xx",    u"3x5",   u"Ilya",  u"III",   u"l",         u"I",        u"|",     u"11",
                    u"(1)",   u"2kg",   u"mg/",   u"mg/l",  u"92:53=990", u"1,104.14", u"S",     u"5",
                    u"a",     u"8",     u"=",     u"-",     u"—",         u"é6",       u"$5",    u"Vv",
                    u"lam",   u"Aman",  u"Bus60", u"Part",  u"Ill",       u"McIvor",   u"proce", u"dures",
                    u"proc-", u"1104",  u"{",     u"Jena",  u"•",         u"3)",       u"“",     u"..",
                    u"/l",    u"12:30", u"x-3",   u"ltem.", u"IIkley",    u"lain,",    u"Brook", u"½½%"};

// The print, and what the library makes of it.
class RandomPage {
public:
    // The paper is made in the size drawn just before it, which works because `size` is declared
    // ahead of `paper`. All that is random comes from the dice in a fixed order, so changing the
    // order of draws changes what a seed stands for.
    explicit RandomPage(Dice& dice)
        : dice(dice), size{dice.between(60, 700), dice.between(30, 200)},
          paper(platform::Surface::create(size.cx, size.cy, platform::PixelFormat::Rgb24, true)) {
        fill({0, 0, size.cx, size.cy}, 255);
        for (int left = dice.between(1, 4); left > 0; --left)
            addLine();
    }

    std::shared_ptr<store::Picture> picture() const {
        // The resolution is drawn without regard to the size of the print: a sign 40 pixels high
        // is more than half an inch at 72 dpi, but a fifteenth of an inch at 600.
        const int dpi = dice.oneOf({72, 150, 200, 300, 600});
        return std::make_shared<store::Picture>(*paper, dpi, dpi);
    }
    const std::vector<Line>& read() const { return lines; }

private:
    void addLine() {
        const int height = dice.between(3, 40);
        Line line{.baseline = dice.between(3, size.cy)};
        // A line begins left of 20 and the paper is at least 60 wide, so at least one word is
        // made. wordAt moves x itself, and the gap is added to that; a gap of 0 lets words touch.
        // The limit on words also ends the loop where narrow signs hardly move x.
        for (int x = dice.below(20); x < size.cx && line.words.size() < 9; x += dice.between(0, 40)) {
            line.words.push_back(wordAt(x, line.baseline, height));
            // The box takes in the new word while it is still the last one, before partIAm works
            // on the list.
            line.box = united(line.box, line.words.back().box);
            partIAm(line.words, "eng");
        }
        if (!line.words.empty())
            lines.push_back(std::move(line));
    }

    // Moves `x` behind it.
    Word wordAt(int& x, int baseline, int height) {
        // Without a usual word the text starts empty, and the loop then adds at least one sign. No
        // word is therefore without letters, which expectLetters demands later.
        std::u16string text(dice.percent(70) ? dice.among(usualWords) : u"");
        while (text.empty() || dice.percent(30))
            text += dice.among(usualSigns);
        // A pale word is read but leaves no ink at all; in other words single signs go unprinted.
        const bool isPale = dice.percent(25);
        Word word{.confidence = float(dice.between(0, 100)), .afterLeader = dice.percent(3)};
        for (const char16_t unit : text) {
            // Most signs stand on the baseline, some reach below it and some end above it. With
            // height 12 the last are 4 above: if such a sign also starts only 1 above baseline 50,
            // it runs from 49 to 46. onPaper makes that an empty box at 49, and nothing is
            // printed.
            const RECT sign{x, baseline - dice.between(1, height), x + dice.between(1, height),
                            baseline + dice.oneOf({0, 0, 0, height / 4, -height / 3})};
            if (!isPale && dice.percent(85))
                print(sign);
            RECT seen = sign; // like the words, the letters that the library sees lie on the paper
            // The ink is already printed, so this shift of up to one height lets the library see a
            // letter beside its print.
            if (dice.percent(20))
                OffsetRect(&seen, dice.between(-height, height), 0);
            word.letters.push_back({unit, float(dice.between(0, 100)), onPaper(seen), dice.percent(3)});
            word.box = united(word.box, word.letters.back().box);
            // The next sign follows the print, not the place where the letter was seen. With -2
            // two signs overlap, and after a sign one pixel wide x even goes back by one.
            x = sign.right + dice.oneOf({-2, 0, 1, 2, height / 3});
        }
        // Both sides move independently, so the word's box may be too wide, cut through its
        // letters or shrink to nothing, but its right side never lies left of its left.
        if (dice.percent(30))
            word.box = onPaper({word.box.left + dice.between(-height, height), word.box.top,
                                word.box.right + dice.between(-height, height), word.box.bottom});
        return word;
    }

    // Solid, a frame, or a stem with a head.
    void print(const RECT& sign) {
        // The stroke grows with the sign: a width of 20 gives 5, so a frame keeps 10 white pixels
        // inside. A width of 1 gives 1, and the inner area turns inside out, which fill takes as
        // empty.
        const int shade = dice.oneOf({0, 0, 60, 150}), stroke = 1 + widthOf(sign) / 5;
        fill(sign, shade);
        if (dice.percent(30))
            fill(grown(sign, -stroke), 255);
        else if (dice.percent(50))
            fill({sign.left + stroke, sign.top + stroke, sign.right, sign.bottom}, 255);
    }
    void fill(const RECT& area, int shade) {
        // Clipping comes first, so row() is asked only for rows on the paper. A pixel takes three
        // bytes, hence the factor.
        const RECT seen = onPaper(area);
        for (int y = seen.top; y < seen.bottom; ++y)
            std::fill_n(paper->row(y) + 3 * seen.left, 3 * widthOf(seen), uint8_t(shade));
    }
    RECT onPaper(const RECT& area) const {
        // The clamped left and top become the lower limits for right and bottom. The result is
        // therefore never inverted, even if the area was.
        const LONG left = std::clamp<LONG>(area.left, 0, size.cx),
                   top = std::clamp<LONG>(area.top, 0, size.cy);
        return {left, top, std::clamp<LONG>(area.right, left, size.cx),
                std::clamp<LONG>(area.bottom, top, size.cy)};
    }

    Dice& dice;
    const SIZE size;
    const std::shared_ptr<platform::Surface> paper;
    std::vector<Line> lines;
};

void expectLetters(const std::vector<Line>& lines) {
    for (const Line& line : lines) {
        EXPECT_FALSE(line.words.empty());
        for (const Word& word : line.words)
            EXPECT_FALSE(word.letters.empty());
    }
}

// In the order in which a page passes them.
void correct(Dice& dice) {
    // Stands in for a dictionary: words of odd length are known, so "proce" is and "Jena" is not.
    // It gives both answers and repeats them for the same word.
    const KnownWord isKnown = [](const std::u16string& word) { return word.size() % 2 > 0; };
    const RandomPage page(dice), other(dice);
    const std::shared_ptr<store::Picture> picture = page.picture();
    const Cutout sheet(*picture);
    std::vector<Block> blocks{{Block::Kind::Text, sheet.frame, page.read()}};
    for (Line& line : blocks[0].lines) {
        // A word from an unrelated page serves as the rival reading. The answer of isBetterEntry
        // is dropped; the call is made to see that it copes with such input.
        const Entry& second = dice.among(other.read()).words;
        isBetterEntry(second, dice.percent(50), line.words, line.box, sheet.ink);
        partJoinedWords(line, sheet.ink, isKnown);
        partJoinedNumbers(line, sheet.ink);
    }
    partJoinedSums(blocks, sheet.ink);
    insertBoxes(blocks, boxesOf(sheet, usualBoxWidth(sheet)), sheet.dpi);

    std::vector<Element> elements;
    for (Block& block : blocks) {
        measure(block.lines, sheet);
        expectLetters(block.lines);
        // The lines are moved out of the block, so measuring and the first check have to come
        // before this, and later steps work on the elements alone.
        Element text{.shape = sheet.onPage(block.box), .lines = std::move(block.lines)};
        // The text becomes the only cell of a table as large as itself. The right side copies the
        // old element into the cell before the assignment replaces it.
        if (dice.percent(30)) {
            const store::TableGrid oneCell(widthOf(text.shape.bound), heightOf(text.shape.bound));
            text = {.kind = store::LayoutKind::Table, .shape = text.shape, .grid = oneCell, .cells = {text}};
        }
        elements.push_back(std::move(text));
    }
    joinCutText(elements, {});
    setRunningLinesApart(elements, sheet.onPage(sheet.frame));
    settleSigns(elements, isKnown);
    for (Element& element : elements)
        correctLoneFives(element, sheet);
    settleLoneLetters(elements);
    settleStrokes(elements, {"eng"}, isKnown);
    forLines(elements, [](const Line& line) { expectLetters({line}); });
    settleFonts(elements);
    EXPECT_TRUE(textOf(elements, ReadingJob(picture, {}, true, 0)));
}

[[noreturn]] void correctAndExit(unsigned seed) {
    restartWatchdog();
    Dice dice(seed);
    // Stops at the first failure, so the page that failed is the last one drawn from this seed.
    for (int left = pagesOfARun; left > 0 && !testing::Test::HasFailure(); --left)
        correct(dice);
    exitWithResult();
}

using RandomLines = testing::TestWithParam<unsigned>;

// EXPECT_EXIT runs the seed in a child process. A crash or a hang that the watchdog ends fails
// this seed alone, and the other seeds still run.
TEST_P(RandomLines, AreCorrected) {
    EXPECT_EXIT(correctAndExit(GetParam()), testing::ExitedWithCode(0), "") << "Seed " << GetParam();
}

INSTANTIATE_TEST_SUITE_P(Seed, RandomLines, seeds(1), testing::PrintToStringParamName());

} // namespace
