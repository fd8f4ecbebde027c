/*
 * Draws lines as bars of ink whose words are joined where the library would miss a blank, and
 * checks where the joined words, numbers and sums are parted again. printOf makes the letter boxes
 * and the ink from the same bars, so a test can falsify the boxes afterwards while the ink stays
 * true. The parting functions change the line in place, and its text is then compared. Words are
 * judged by a small dictionary and the ink, numbers and sums without a dictionary.
 */
#include "toolkit/kernel/reading/words/JoinedWords.h"

#include "tests/toolkit/kernel/Scans.h"
#include "toolkit/kernel/reading/cutouts/JoinedSums.h"
#include "toolkit/kernel/reading/words/JoinedNumbers.h"

#include <set>

namespace {

using reading::Letter;
using reading::Line;
using reading::Word;

// With the usual room, bars in a word stand 3 apart, those around a '~' 8, around a '_' or a space
// 14, and around a tab 60.
constexpr int height = 20, letterWidth = 10, gap = 3, halfBlank = 8, blank = 14, column = 60;

struct Print {
    Line line;
    store::Pixels ink;
};

// Letters are bars. The library sees the blanks and the gap of a tab, but no '_', nor the smaller gap of a
// '~'.
Print printOf(std::u16string_view text, int room = gap) {
    // One empty word stands ready, so that the first letter has a word to go into.
    Line line{.words = {{}}};
    std::vector<RECT> bars;
    int x = 50;
    for (const char16_t unit : text) {
        // Only a space or a tab begins a new word. A '_' or '~' just moves on, which leaves the
        // letters on both sides in one word with a wider gap in the ink.
        if (reading::isOneOf(unit, u" \t"))
            line.words.emplace_back();
        if (reading::isOneOf(unit, u" \t_~")) {
            // The letter before has already added its room, so gap is taken off: 3 + 14 - 3 gives
            // a blank of 14. With a wider room the blanks grow as well: at 9, a '~' comes to 14
            // and a '_' to 20.
            x += (unit == u'~' ? halfBlank : unit == u'\t' ? column : blank) - gap;
            continue;
        }
        Word& word = line.words.back();
        const int width = unit == u':' ? 4 : letterWidth;
        bars.push_back({x, 10, x + width, 10 + height});
        word.letters.push_back({unit, 90, bars.back()});
        word.box = reading::united(word.box, bars.back());
        line.box = reading::united(line.box, bars.back());
        x += width + room;
    }
    // One bit for each pixel, rounded up to whole bytes, with a margin of 50 pixels on the right
    // as on the left.
    const int rowBytes = (x + 50 + 7) / 8;
    const std::vector<uint8_t> paper(size_t(rowBytes * 2 * height));
    return {line,
            store::Pixels::fromRows(paper.data(), {x + 50, 2 * height}, 1, size_t(rowBytes)).blackened(bars)};
}

// Takes the print by value, so the parting changes a copy and the caller's print stays as it was.
std::u16string parted(Print print) {
    static const std::set<std::u16string> words{u"a",  u"small", u"man", u"of",  u"the", u"in",
                                                u"to", u"re",    u"10",  u"000", u"into"};
    reading::partJoinedWords(print.line, print.ink,
                             [](const std::u16string& word) { return words.contains(word); });
    return scans::textOf(print.line);
}

TEST(JoinedWords, ArePartedAtABlankBetweenWords) {
    // A full blank parts "in_to" although "into" is a word too, but the narrower one in "in~to"
    // does not. "of_thx" stays whole with one unknown half, while "Anna_O'Neill" is parted with
    // two. "10_000" stays whole here even though both halves are in the set.
    const std::pair<const char16_t*, const char16_t*> cases[] = {
        {u"against a_small fee", u"against a small fee"},
        {u"the height of_the, hedge", u"the height of the, hedge"},
        {u"the fee is ¿small_in no", u"the fee is ¿small in no"},
        {u"it went into the pit", u"it went into the pit"},
        {u"he went in_to see in~to it", u"he went in to see into it"},
        {u"they a~re here", u"they are here"},
        {u"they of_thx here", u"they ofthx here"},
        {u"paid 10_000 crowns", u"paid 10000 crowns"},
        {u"they a_r_e here", u"they are here"},
        {u"small of_the\t10\t10", u"small of the 10 10"}, // a row of a list
        {u"of_the", u"of the"},
        {u"they met Anna_O'Neill in a pub", u"they met Anna O'Neill in a pub"}, // the blank alone tells
        {u"they met z_o_e in a pub", u"they met z o e in a pub"},
        {u"they met An~na in a pub", u"they met Anna in a pub"},
        {u"they met Anna_: and a man", u"they met Anna: and a man"},
    };
    for (const auto& [printed, expected] : cases)
        EXPECT_EQ(parted(printOf(printed)), expected);
}

TEST(JoinedWords, TakeInALetterThatTheirBoxLeavesOut) {
    // Gives one letter the box of its neighbour and shrinks the word to fit, so the letter's ink
    // lies outside its word. The ink itself is untouched.
    const auto leaveOut = [](Word& word, size_t letter, size_t neighbour) {
        word.letters[letter].box = word.letters[neighbour].box;
        word.box = {};
        for (const Letter& other : word.letters)
            word.box = reading::united(word.box, other.box);
    };
    // The third word is "asmall" in one line and "mana" in the other, so the letter left out is
    // the 'a' at its beginning or at its end.
    Print first = printOf(u"we paid a_small fee"), last = printOf(u"we paid man_a fee");
    leaveOut(first.line.words[2], 0, 1);
    leaveOut(last.line.words[2], 3, 2);
    EXPECT_EQ(parted(first), u"we paid a small fee");
    EXPECT_EQ(parted(last), u"we paid man a fee");

    // A box may also reach over the blank.
    Print wide = printOf(u"we paid a_small fee");
    // The 's' now begins where the 'a' ends, so going by the boxes there is no blank left, and
    // only the ink shows the 14 pixels.
    wide.line.words[2].letters[1].box.left = wide.line.words[2].letters[0].box.right;
    EXPECT_EQ(parted(wide), u"we paid a small fee");

    // What stands beside the word before it is a part of that.
    Print other = printOf(u"of the~s to fee");
    // The 's' is taken from "thes", but its ink stays, 8 pixels from "the" and 14 from "to". The
    // next word becomes "ato", whose 'a' has no ink of its own. Both "a" and "to" are in the
    // dictionary, yet the 's' must not be taken for that 'a', so the word stays whole.
    std::vector<Word>& words = other.line.words;
    words[1].letters.pop_back();
    words[1].box.right = words[1].letters.back().box.right;
    words[2] = {
        {{u'a', 90, words[2].box}, {u't', 90, words[2].letters[0].box}, {u'o', 90, words[2].letters[1].box}},
        90,
        words[2].box};
    EXPECT_EQ(parted(other), u"of the ato fee");
}

TEST(JoinedNumbers, ArePartedWhereABlankStandsBesideFigures) {
    // What stands beside the blank decides as well: "1_104" is parted before a group of three
    // figures and "12_34" is not, "2_kg" before a unit and "1_RY" is not. A colon needs a blank on
    // both sides, so "13:_40" is closed up.
    const std::pair<const char16_t*, const char16_t*> cases[] = {
        {u"Total 1_104,14", u"Total 1 104,14"},
        {u"2_000_000", u"2 000 000"},
        {u"92_:_53 =_990", u"92 : 53 = 990"},
        {u"15_h_25", u"15 h 25"},
        {u"12:30 1104,14 8x10=80", u"12:30 1104,14 8x10=80"},
        {u"27~:~76", u"27 : 76"},
        {u"01.01.1_971", u"01.01.1971"},
        {u"12_34", u"1234"}, // no thousands
        {u"13:_40", u"13:40"},
        {u"A1_104", u"A1104"},
        {u"2_kg 200_g 1_tsp 1/2_l", u"2 kg 200 g 1 tsp 1/2 l"},
        {u"2-3_kg 2-3kg", u"2-3 kg 2-3kg"},
        {u"2kg 2~kg 1~st 3~AB", u"2kg 2 kg 1st 3 AB"}, // a 1 has room beside it
        {u"AB12 1_RY", u"AB12 1RY"},                   // no unit
        {u"Bus_60 Bus60 AB_60", u"Bus 60 Bus60 AB60"}, // the last is a code
        {u"3~A~B", u"3AB"},                            // spaced letters
    };
    for (const auto& [printed, expected] : cases) {
        Print print = printOf(printed);
        reading::partJoinedNumbers(print.line, print.ink);
        EXPECT_EQ(scans::textOf(print.line), expected);
    }
    // Figures stand 9 apart here and the colon 14 from its neighbours, which is too little
    // difference. In "27~:~76" above it is 8 against 3, and that is parted.
    Print typed = printOf(u"13~:~20", 3 * gap); // where each sign has as much room
    reading::partJoinedNumbers(typed.line, typed.ink);
    EXPECT_EQ(scans::textOf(typed.line), u"13:20");
}

std::u16string withSums(std::u16string_view text, int room = gap) {
    const Print print = printOf(text, room);
    std::vector<reading::OpticalReader::Block> blocks{
        {reading::OpticalReader::Block::Kind::Text, print.line.box, {print.line}}};
    reading::partJoinedSums(blocks, print.ink);
    return scans::textOf(blocks[0].lines[0]);
}

TEST(JoinedSums, ArePartedWhereABlankStandsOnBothSidesOfASign) {
    // A blank on one side is not enough: "12_-5" stays whole, and so does the "-5" after an equals
    // sign. "5~-~3" alone gives too little to compare its gaps with, but beside other words the
    // same gaps count as blanks.
    const std::pair<const char16_t*, const char16_t*> cases[] = {
        {u"27_-_81_=_478", u"27 - 81 = 478"},
        {u"9_–_17", u"9 – 17"},
        {u"3_-_8_=_-5", u"3 - 8 = -5"},
        {u"13 -_99_=191", u"13 - 99=191"}, // the library has seen one of the blanks
        {u"x_-_4_=_5", u"x - 4 = 5"},
        {u"9-17 12–14 2024-05-12 0944-186-71 27-81=47", u"9-17 12–14 2024-05-12 0944-186-71 27-81=47"},
        {u"12_-5", u"12-5"},
        {u"6._-_14.", u"6.-14."},                                 // a point has room of its own
        {u"of the small 2~0~2~4~-~2~5", u"of the small 2024-25"}, // spaced figures
        {u"5~-~3", u"5-3"},                                       // is that a blank?
        {u"of the small 5~-~3", u"of the small 5 - 3"},
    };
    for (const auto& [printed, expected] : cases)
        EXPECT_EQ(withSums(printed), expected);
    EXPECT_EQ(withSums(u"of the small 9-5", 3 * gap), u"of the small 9-5"); // typewritten
}

TEST(JoinedSums, TakeInAFigureThatTheirBoxLeavesOut) {
    Print print = printOf(u"of the small 2_-_3 to");
    Word& sum = print.line.words[3];
    // The box now begins at the '-', leaving out the 2. This has to come before the blocks are
    // made, as they get a copy of the line.
    sum.box.left = sum.letters[1].box.left;
    std::vector<reading::OpticalReader::Block> blocks{
        {reading::OpticalReader::Block::Kind::Text, print.line.box, {print.line}}};
    reading::partJoinedSums(blocks, print.ink);
    EXPECT_EQ(scans::textOf(blocks[0].lines[0]), u"of the small 2 - 3 to");
}

} // namespace
