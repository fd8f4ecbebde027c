// Signs and figures that reading mistakes at first.
#include "tests/toolkit/kernel/Scans.h"
#include "toolkit/kernel/reading/cutouts/Accents.h"
#include "toolkit/kernel/reading/cutouts/Figures.h"
#include "toolkit/kernel/reading/cutouts/LoneDashes.h"
#include "toolkit/kernel/reading/cutouts/Ordinals.h"
#include "toolkit/kernel/reading/cutouts/UnknownSigns.h"
#include "toolkit/kernel/reading/sides/CutNumbers.h"
#include "toolkit/kernel/reading/words/LoneLetters.h"
#include "toolkit/kernel/reading/words/LostOnes.h"
#include "toolkit/kernel/reading/words/Measure.h"
#include "toolkit/kernel/reading/words/Signs.h"
#include "toolkit/kernel/reading/words/UprightStrokes.h"
#include "toolkit/kernel/reading/words/WordShapes.h"
#include "toolkit/store/ZoneContent.h"

#include <array>
#include <optional>

namespace {

using namespace store;
using namespace scans;

TEST(ReadSigns, NumbersThatPageAnalysisCutAreReadAgain) {
    using reading::OpticalReader;
    // Makes a block of one line with one word. Every letter gets the box of the whole block, so
    // only the boxes of the blocks and the text can tell what belongs together.
    const auto block = [](const RECT& box, const std::u16string& text) {
        reading::Word word{.box = box};
        for (const char16_t unit : text)
            word.letters.push_back({unit, 90, box});
        return OpticalReader::Block{OpticalReader::Block::Kind::Text, box, {{.words = {word}, .box = box}}};
    };
    // Between "12" and ".85" lie 15 pixels, from 140 to 155, at a height of 30. The "7" of the
    // next column begins 100 pixels behind the cents, and "kg" stands just where the cents do, so
    // that only the text differs.
    const OpticalReader::Block number = block({100, 100, 140, 130}, u"12"),
                               cents = block({155, 100, 200, 130}, u".85"),
                               column = block({300, 100, 340, 130}, u"7"),
                               word = block({155, 100, 200, 130}, u"kg");
    // The cents come before their number here, so joining must go by place and not by the order of
    // the blocks.
    std::vector blocks{cents, column, number};
    reading::joinCutNumbers(blocks);
    ASSERT_EQ(blocks.size(), 2u);
    // With the cents gone, the column is block 0 and the number block 1. Its box now reaches to
    // 200, the right edge of the cents, and it is marked as incomplete because its text has yet to
    // be read again.
    EXPECT_TRUE(blocks[1].isIncomplete);
    EXPECT_EQ(blocks[1].box.right, 200);
    // A word behind a number is no piece of it, so all three blocks stay.
    blocks = {word, column, number};
    reading::joinCutNumbers(blocks);
    EXPECT_EQ(blocks.size(), 3u);
}

TEST(ReadSigns, SignsAreToldApartByTheirShapes) {
    constexpr PageDraft::Look large{16, false, false, u"Arial"};
    PageDraft draft({11000, 5000});
    draft.text({400, 400, 10600, 1000}, u"If I can, I shall mix them – not 50% – on pages 12–15.", large);
    draft.text({400, 2000, 10600, 2600}, u"Home | News | Sport: well-known, 5 × 4 large, in % of sales",
               large);
    draft.text({400, 3600, 10600, 4400}, u"Take 1½ pints and 5% more", {24, false, false, u"Arial"});
    // In the expected text a "|" without blanks parts two paragraphs, while those with blanks
    // around them are printed bars.
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))),
              "If I can, I shall mix them – not 50% – on pages 12–15.|"
              "Home | News | Sport: well-known, 5 × 4 large, in % of sales|"
              "Take 1½ pints and 5% more");
}

TEST(ReadSigns, TheDotsOfALetterheadAreNoHyphensAndABoldLetterIsNoBullet) {
    PageDraft draft({11000, 2000});
    // The line has middle dots and a hyphen, both with blanks around them, so the blanks can't
    // tell which is which.
    draft.text({400, 400, 10600, 1000}, u"Moor & Pell · 4 Quay Street · Whitby - open all day", arial);
    draft.text({400, 1200, 10600, 1600}, u"She painted a boat for a friend, and he gave her a lamp.",
               {8, true, false, u"Arial"});
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))),
              "Moor & Pell · 4 Quay Street · Whitby - open all day|"
              "She painted a boat for a friend, and he gave her a lamp.");
}

// What reading makes of a printed line when the library sees these words in it, each so sure of itself.
class MisreadLine {
public:
    // The cutout can be made only after the line is drawn, hence the optional that is filled in
    // here. The scan also hands back the drawn text, whose letters tell add() where each printed
    // sign stands. The printed text must fit into one line.
    explicit MisreadLine(const std::u16string& printed, const PageDraft::Look& look = arial)
        : draft({8000, 2400}) {
        draft.text({400, 400, 7600, 900}, printed, look);
        cutout.emplace(*scanOf(draft, &drawn));
    }

    // Here first and count are places in the printed text, blanks included, while text is what the
    // library claims to see there and may be longer or shorter. Neither count nor text may be
    // empty, as the last letter of both is used.
    void add(size_t first, size_t count, std::u16string_view text, float confidence) {
        const auto& letters = drawn->body->children[0]->paragraphs[0]->letters;
        // Letters are placed on the page, but the words of a line in the cutout, so the box that
        // spans the printed letters has to be converted.
        const RECT box =
            cutout->fromPage(reading::united(letters[first].place, letters[first + count - 1].place));
        reading::Word& word = line.words.emplace_back(reading::Word{.confidence = confidence, .box = box});
        for (const char16_t unit : text)
            word.letters.push_back({unit, confidence, box});
        // The letters share the box of the word, except for the last, which gets that of the last
        // printed letter. With "1431" for "17,31", the first three have the whole box and the
        // final 1 has that of the printed 1. A single "a" for "15" has the box of the 5 alone.
        word.letters.back().box = cutout->fromPage(letters[first + count - 1].place);
        line.box = reading::united(line.box, box);
    }
    // Makes the line three times as high as it is wide, so that it passes for text on its side.
    // Call it after add(), since the width comes from the words added so far; their own boxes stay
    // as they are.
    void standOnEnd() { line.box.bottom = line.box.top + 3 * reading::widthOf(line.box); }

    // Puts a copy of the line into a block as large as the cutout and lets a real English reader
    // look at the doubtful places. The result thus depends on the picture as well as on the words
    // that were added.
    std::string readAgain() const {
        std::vector<reading::OpticalReader::Block> blocks{{.box = cutout->frame, .lines = {line}}};
        blocks[0].lines[0].baseline = line.box.bottom;
        reading::OpticalReader reader({"eng"});
        reading::readFiguresAgain(blocks, *cutout, reader);
        return platform::toUtf8(textOf(blocks[0].lines[0]));
    }
    std::string withSignsUnknown() const {
        reading::OpticalReader reader({"eng"});
        EXPECT_EQ(reading::unknownSigns(reader), u"");
        // The unknown signs are named here and not taken from the reader, so a test can treat a
        // sign as unknown although the reader for English can read it.
        return after([&](reading::Line& own) { readUnknownSigns(own, u"@&%°", *cutout, reader); });
    }
    std::string withOrdinals() const {
        return after([&](reading::Line& own) { findOrdinals(own, cutout->ink); });
    }
    std::string withAccents(const std::u16string& accented) const {
        return after([&](reading::Line& own) { correctAccents(own, accented, cutout->ink); });
    }
    // Both steps work on the same copy, one after the other, so the second sees what the first has
    // changed.
    std::string correctedAlone() const {
        return after([&](reading::Line& own) {
            correctLoneLetters(own, cutout->ink);
            findBareStrokes(own, cutout->ink);
        });
    }
    // Measuring takes a list of lines and the whole cutout, not just its ink, so this makes its
    // own copy instead of using after(). The baseline has to be set before, here too.
    std::string measured() const {
        std::vector<reading::Line> lines{line};
        lines[0].baseline = line.box.bottom;
        reading::measure(lines, *cutout);
        return platform::toUtf8(textOf(lines[0]));
    }

private:
    // Runs one correction on a copy and gives its text. The line itself stays as the library saw
    // it, so corrections don't build on each other. The bottom of the line serves as its baseline,
    // since add() sets none.
    template <class Correct>
    std::string after(Correct correct) const {
        reading::Line corrected = line;
        corrected.baseline = line.box.bottom;
        correct(corrected);
        return platform::toUtf8(textOf(corrected));
    }

    PageDraft draft;
    // The text as it was drawn, with the place of each letter. Only add() needs it, to turn places
    // in the printed text into boxes.
    TextRef drawn;
    std::optional<reading::Cutout> cutout;
    reading::Line line;
};

// German data know no "§", and any data may misread a number.
TEST(ReadSigns, DoubtfulNumbersAndSectionsAreReadASecondTime) {
    MisreadLine line(u"17,31 § 7 83 1,581.48 1,276.12 1, 276.12 1,618.29", {});
    line.add(0, 5, u"1431", 40);
    // The "§ 7" was read as "87", and with great certainty, so certainty alone can't decide what
    // is read again. The "83" beside it is just as sure and is right.
    line.add(6, 3, u"87", 97);
    line.add(10, 2, u"83", 97);
    // This one is doubtful but right, and must come through a second reading unchanged.
    line.add(13, 8, u"1,581.48", 40);
    // The library parted a number that is printed in one piece, so the two words have to become
    // "1,276.12".
    line.add(22, 2, u"1,", 40);
    line.add(24, 6, u"276.12", 90);
    // The same two words again, but this time a blank is printed between them, so they must stay
    // apart.
    line.add(31, 2, u"1,", 90);
    line.add(34, 6, u"276.12", 90);
    line.add(41, 8, u"1.,.618.29", 58);
    EXPECT_EQ(line.readAgain(), "17,31 § 7 83 1,581.48 1,276.12 1, 276.12 1,618.29");
}

// Spanish data know none of these signs, Swedish data no "%".
TEST(ReadSigns, SignsThatALanguageLacksAreReadAsEnglish) {
    MisreadLine line(u"Ruiz & Vega, 26 25 % 14% ana@vega.example");
    line.add(0, 4, u"Ruiz", 95);
    // A sign that the data don't know comes out as a figure that looks like it, and with no sign
    // of doubt: 96 here, as much as for the true 26 below.
    line.add(5, 1, u"8", 96);
    line.add(7, 5, u"Vega,", 95);
    line.add(13, 2, u"26", 96);
    line.add(16, 2, u"25", 96);
    // This 26 is a printed "%", while the one at 13 is a number that must stay.
    line.add(19, 1, u"26", 96);
    line.add(21, 3, u"1426", 90);
    // The address was seen as two words, with the "@" read as a capital O at the start of the
    // second. They have to become one word again.
    line.add(25, 3, u"ana", 90);
    line.add(28, 13, u"Ovega.example", 50);
    EXPECT_EQ(line.withSignsUnknown(), "Ruiz & Vega, 26 25 % 14% ana@vega.example");

    MisreadLine rings(u"1.º A, 20 °C", {16, false, false, u"Arial"});
    // A ring behind "1." is an ordinal, the one before the C a degree sign, although the first was
    // read as a figure and the second as an asterisk.
    rings.add(0, 3, u"1.2", 86);
    rings.add(4, 2, u"A,", 95);
    rings.add(7, 2, u"20", 95);
    rings.add(10, 2, u"*C", 80);
    EXPECT_EQ(rings.withSignsUnknown(), "1.º A, 20 °C");
}

// As Spanish data read them, which know neither.
TEST(ReadSigns, OrdinalsAreToldByTheirShapes) {
    // Several rows are there to show what must not change: a raised 2 or 3, a printed asterisk, a
    // full-sized 2 as in "122", and a quotation mark. In "2.*?" two letters were read for one
    // sign, and both give way to a single "ª".
    const struct {
        const char16_t *printed, *read;
        const char* text;
    } cases[] = {{u"(n.º", u"(n.?", "(n.º"},
                 {u"11.º,", u"11.2,", "11.º,"},
                 {u"2.ª", u"2.*?", "2.ª"},
                 {u"12ª", u"122", "12ª"},
                 {u"nº", u"n*", "nº"},
                 {u"°C", u"ºC", "°C"},
                 {u"4ºC", u"4ºC", "4ºC"}, // a floor and its flat
                 {u"1998.²", u"1998.2", "1998.2"},
                 {u"1994.³", u"1994.*", "1994.*"},
                 {u"7.*", u"7.*", "7.*"},
                 {u"122", u"122", "122"},
                 {u"5”", u"5\"", "5\""}};
    for (const char16_t* const face : {u"Arial", u"Times New Roman", u"DejaVu Sans"})
        for (const auto& [printed, read, text] : cases) {
            MisreadLine line(printed, {10, false, false, face});
            // The whole printed text is one word with the whole wrong reading, so the shapes in
            // the picture must tell which letter stands where.
            line.add(0, std::u16string_view(printed).size(), read, 60);
            EXPECT_EQ(line.withOrdinals(), text) << platform::toUtf8(face);
        }
}

// Swedish data don't know it.
TEST(ReadSigns, AnABeforeAPriceHasTheAccentThatIsPrinted) {
    // Only a printed grave before a number is put back. The "ä" stays the "å" that was read, and
    // so does the "à" of "à la carte", as no price follows.
    const std::pair<const char16_t*, const char*> cases[] = {{u"à 12 kr", "à 12 kr"},
                                                             {u"å 12 kr", "å 12 kr"},
                                                             {u"ä 12 kr", "å 12 kr"},
                                                             {u"à la carte", "å la carte"}};
    for (const auto& [printed, text] : cases) {
        MisreadLine line(printed);
        // Leaves out the first letter and its blank. For "à 12 kr" the rest is "12 kr" with its
        // blank at 2, so "12" is added at place 2 and "kr" at 3 + 2 = 5.
        const std::u16string_view rest = std::u16string_view(printed).substr(2);
        const size_t blank = rest.find(u' ');
        // Whatever accent is printed, the library is made to see an "å".
        line.add(0, 1, u"å", 90);
        line.add(2, blank, rest.substr(0, blank), 90);
        line.add(3 + blank, rest.size() - blank - 1, rest.substr(blank + 1), 90);
        EXPECT_EQ(line.measured(), text);
    }
}

TEST(ReadSigns, CapitalsHaveTheAccentThatIsPrinted) {
    const std::u16string portuguese = u"ÁÀÂÃÉÊÍÓÔÕÚ", swedish = u"ÄÅÉÖ", french = u"ÀÂÉÈÊËÎÏÔÙÛÜ";
    const struct {
        const char16_t *printed, *read;
        // This may be a reference even where a case gives a literal: a temporary bound to a member
        // in such a list in braces lives as long as the array.
        const std::u16string& accented;
        // Only accents from the given list may be put on. That is why "Emile" stays as it is with
        // "ÄÖÜ", although an acute is printed.
        const char* text;
    } cases[] = {{u"Évora", u"Evora", portuguese, "Évora"},
                 {u"Êxito", u"Éxito", portuguese, "Êxito"},
                 {u"Âmbito", u"Ambito", portuguese, "Ambito"}, // a tilde is as wide
                 {u"D’Ávila", u"D’Avila", portuguese, "D’Ávila"},
                 {u"ÓRGÃO", u"ORGÃO", portuguese, "ÓRGÃO"},
                 {u"Åmål", u"Ämål", swedish, "Åmål"},
                 {u"Ängar", u"Angar", swedish, "Ängar"},
                 {u"Ängar", u"Ängar", swedish, "Ängar"},
                 {u"Ève", u"Êve", french, "Ève"},
                 {u"Eva", u"Eva", french, "Eva"},
                 {u"Émile", u"Emile", u"ÄÖÜ", "Emile"},
                 {u"Évora", u"Evoa", portuguese, "Evoa"}}; // no telling which letter is which
    for (const char16_t* const face : {u"Arial", u"Times New Roman"})
        for (const int size : {10, 14})
            for (const auto& [printed, read, accented, text] : cases) {
                MisreadLine line(printed, {size, false, false, face});
                line.add(0, std::u16string_view(printed).size(), read, 90);
                EXPECT_EQ(line.withAccents(accented), text) << platform::toUtf8(face) << size;
            }
}

TEST(ReadSigns, WhatHangsFromTheLineAboveIsNoAccent) {
    PageDraft draft({8000, 2400});
    draft.text({400, 400, 7600, 700}, u"jgy,;jgy,;jgy,;jgy,;jgy", arial);
    // The second line begins at 630, before the first one ends at 700, so the tails of its
    // letters, commas and semicolons reach into the room where accents would be.
    const RECT below{400, 630, 7600, 930};
    draft.text(below, u"EAOUIEAOUIEAOUIE", arial);
    TextRef drawn;
    const reading::Cutout cutout(*scanOf(draft, &drawn));
    reading::Word word;
    // Here each letter gets its own box, and the box of the word grows with them. The second child
    // is the lower line.
    for (const LLELetter& letter : drawn->body->children.at(1)->paragraphs[0]->letters) {
        word.letters.push_back({letter.unit, 90, cutout.fromPage(letter.place)});
        word.box = reading::united(word.box, word.letters.back().box);
    }
    reading::Line line{.words = {word}, .box = word.box};
    // The list has several accents for each of the five vowels, so that a tail taken for an accent
    // would find a letter to go with it.
    reading::correctAccents(line, u"ÁÀÂÄÅÉÈÊËÍÌÎÏÓÒÔÖÚÙÛÜ", cutout.ink);
    EXPECT_EQ(platform::toUtf8(textOf(line)), "EAOUIEAOUIEAOUIE");
}

// Its 4 hangs below the line, and its 0 is a ring that stands on it.
TEST(ReadSigns, AnOldStyleNumberIsNoOrdinal) {
    // A row of 80 pixels at one bit each takes 10 bytes. The zeros are the white paper on which
    // the strokes are then blackened.
    const std::vector<uint8_t> white(size_t(10) * 60);
    // Draws the 4 as a full bar, 20 to 50, and the ring as four strokes two pixels thick. Both
    // letters are given as figures, so only shape and place can turn the second into an ordinal.
    const auto textWith = [&](const RECT& ring) {
        const RECT four{16, 20, 28, 50},
            strokes[] = {four,
                         {ring.left + 2, ring.top, ring.right - 2, ring.top + 2},
                         {ring.left + 2, ring.bottom - 2, ring.right - 2, ring.bottom},
                         {ring.left, ring.top + 2, ring.left + 2, ring.bottom - 2},
                         {ring.right - 2, ring.top + 2, ring.right, ring.bottom - 2}};
        reading::Word word{.letters = {{u'4', 90, four}, {u'0', 90, ring}},
                           .box = reading::united(four, ring)};
        reading::Line line{.words = {word}, .box = word.box};
        reading::findOrdinals(line, Pixels::fromRows(white.data(), {80, 60}, 1, 10).blackened(strokes));
        return platform::toUtf8(line.words[0].text());
    };
    // This ring is 21 high beside the 30 of the 4, so it is a figure. The next one is 14 high,
    // less than half, and ends at 34, far above the foot of the 4.
    EXPECT_EQ(textWith({32, 20, 50, 41}), "40");
    EXPECT_EQ(textWith({32, 20, 44, 34}), "4º");
}

TEST(ReadSigns, PointsAndCommasOfNumbersAreToldByTheirShapes) {
    const struct {
        const char16_t *printed, *read;
        const char* text;
        // Left out, the size is 12. The last case repeats the first at 4 points, where a comma has
        // too few pixels to tell, so the point that was read stays.
        int size = 12;
    } cases[] = {{u"17,96", u"17.96", "17,96"},
                 {u"(19.446)", u"(19,446)", "(19.446)"},
                 {u"4.", u"4,", "4."},
                 {u"1,276.12", u"1,276.12", "1,276.12"},
                 {u"17,96", u"17.96", "17.96", 4}}; // of few pixels
    for (const auto& [printed, read, text, size] : cases) {
        MisreadLine line(printed, {size, false, false, u"Arial"});
        line.add(0, std::u16string_view(printed).size(), read, 60);
        EXPECT_EQ(line.measured(), text);
    }
}

TEST(ReadSigns, NumbersHaveTheSignsThatArePrinted) {
    // One word as the library sees it: first and count are places in the printed text, and text is
    // what it reads there.
    struct Seen {
        size_t first, count;
        const char16_t* text;
        float confidence;
    };
    // The cases mix signs that were lost with numbers that never had any: "1417" becomes "14:17"
    // where the colon is printed and stays "1417" where it is not. In the last case "19.3" and "%"
    // overlap at place 4, and the result has a blank between them that is not printed.
    const struct {
        const char16_t* printed;
        std::vector<Seen> words;
        const char* text;
    } cases[] = {
        {u"§ 3 Duties of every tenant", // the sign may be read as two letters
         {{0, 3, u"8$3", 44},
          {4, 6, u"Duties", 96},
          {11, 2, u"of", 96},
          {14, 5, u"every", 96},
          {20, 6, u"tenant", 96}},
         "§ 3 Duties of every tenant"},
        {u"14:17 22,72 1417", // however sure
         {{0, 5, u"1417", 96}, {6, 5, u"2272", 96}, {12, 4, u"1417", 96}},
         "14:17 22,72 1417"},
        {u"-2.5% 25%", {{0, 5, u"-25%", 96}, {6, 3, u"25%", 96}}, "-2.5% 25%"},
        {u"2 931,47", {{0, 8, u"293147", 74}}, "2 931,47"},
        {u"19.3% of 44 = 8", // the library may have found two words at a place without parting it
         {{0, 5, u"19.3", 74},
          {4, 1, u"%", 74},
          {6, 2, u"of", 96},
          {9, 2, u"44", 80},
          {12, 1, u"=", 90},
          {14, 1, u"8", 96}},
         "19.3 % of 44 = 8"},
    };
    for (const auto& [printed, words, text] : cases) {
        MisreadLine line(printed);
        for (const auto& [first, count, seen, confidence] : words)
            line.add(first, count, seen, confidence);
        EXPECT_EQ(line.readAgain(), text);
    }
}

TEST(ReadSigns, CodesAndNumbersHaveOneLetterForEachPrintedSign) {
    // The number of printed signs decides. "ZA49" loses its A when only "Z49" is printed and keeps
    // it when it is there, while "2" gains a one in front when "12" is printed and "4" one behind
    // it when "41" is.
    const struct {
        const char16_t *printed, *read;
        const char* text;
    } cases[] = {{u"Z49", u"ZA49", "Z49"},     {u"A8", u"A8&", "A8"},      {u"S50", u"Ss50", "S50"},
                 {u"ZA49", u"ZA49", "ZA49"},   {u"AS51", u"AS51", "AS51"}, {u"11", u"1", "11"},
                 {u"12", u"2", "12"},          {u"711", u"71", "711"},     {u"41", u"4", "41"},
                 {u"10:40", u"10:40", "10:40"}};
    for (const auto& [printed, read, text] : cases) {
        MisreadLine line(printed);
        line.add(0, std::u16string_view(printed).size(), read, 60);
        EXPECT_EQ(line.measured(), text);
    }
}

TEST(ReadSigns, AOneMayTouchTheNextFigure) {
    const std::vector<uint8_t> white(size_t(10) * 40);
    // The foot of the one ends at 29 and the next figure begins at 28, so the two run into each
    // other and form one piece of ink. The four strokes from 28 to 41 make that figure. The border
    // runs through all 40 rows, well beyond the height of the word.
    const RECT one{20, 10, 24, 30}, foot{16, 28, 29, 30}, left{28, 10, 31, 30}, right{38, 10, 41, 30},
        top{28, 10, 41, 12}, bottom{28, 28, 41, 30}, speck{43, 28, 45, 30}, border{43, 0, 45, 40},
        box{16, 10, 45, 30};
    // The word has a single letter whose box covers everything, so a lost one can be found only in
    // the ink.
    const auto textWith = [&](const std::vector<RECT>& strokes, char16_t read = u'8') {
        reading::Word word{.letters = {{read, 90, box}}, .box = box};
        reading::addLostOnes(word, Pixels::fromRows(white.data(), {80, 40}, 1, 10).blackened(strokes));
        return platform::toUtf8(word.text());
    };
    EXPECT_EQ(textWith({one, foot, left, right, top, bottom}), "18");
    EXPECT_EQ(textWith({one, foot, left, right, top, bottom}, u'0'), "0"); // old-style ones are wide
    EXPECT_EQ(textWith({left, right, top, bottom}), "8");
    EXPECT_EQ(textWith({left, right, top, bottom, speck}), "8");
    // Neither the small speck nor the long border beside the figure may be counted as a one.
    EXPECT_EQ(textWith({left, right, top, bottom, border}), "8");
}

TEST(ReadSigns, AStrokeApartFromAnAmountIsALitre) {
    struct Seen {
        size_t first, count;
        const char16_t* text;
    };
    // The blank that is printed decides: "21" becomes "2 l" before milk but stays "21" before
    // eggs. A "|" behind a number may be a litre or the word "I", and an exclamation mark that is
    // really printed stays one.
    const struct {
        const char16_t* printed;
        std::vector<Seen> words;
        const char* text;
        // Times is tried as well, since its one and its small l look much alike.
        const char16_t* face = u"Arial";
    } cases[] = {
        {u"2 l milk", {{0, 3, u"21"}, {4, 4, u"milk"}}, "2 l milk"},
        {u"1/2 l milk", {{0, 5, u"1/2!"}, {6, 4, u"milk"}}, "1/2 l milk"},
        {u"1 l milk", {{0, 3, u"11"}, {4, 4, u"milk"}}, "1 l milk"},
        {u"1 l milk", {{0, 3, u"11"}, {4, 4, u"milk"}}, "1 l milk", u"Times New Roman"},
        {u"2 l      milk", {{0, 1, u"2"}, {2, 1, u"|"}, {9, 4, u"milk"}}, "2 l milk"},
        {u"7 I went", {{0, 1, u"7"}, {2, 1, u"|"}, {4, 4, u"went"}}, "7 I went"},
        {u"21 eggs", {{0, 2, u"21"}, {3, 4, u"eggs"}}, "21 eggs"},
        {u"11 eggs", {{0, 2, u"11"}, {3, 4, u"eggs"}}, "11 eggs", u"Times New Roman"},
        {u"à 5 !", {{0, 1, u"à"}, {2, 3, u"5!"}}, "à 5!"},
    };
    for (const auto& [printed, words, text, face] : cases) {
        MisreadLine line(printed, {12, false, false, face});
        for (const auto& [first, count, seen] : words)
            line.add(first, count, seen, 60);
        EXPECT_EQ(line.measured(), text);
    }
}

TEST(ReadSigns, WhatStandsAloneMayBeANumberThatWasReadAsWords) {
    const struct {
        const char16_t* printed;
        std::vector<std::u16string> words;
        const char* text;
    } cases[] = {{u"1,377.21", {u"Toile", u"2d:"}, "1,377.21"},
                 {u"1", {u"L:"}, "1"},
                 {u"Felt pads", {u"Fell", u"pods"}, "Felt pads"}};
    for (const auto& [printed, words, text] : cases) {
        MisreadLine line(printed);
        // The printed text is shared out evenly, rounding down. For "1,377.21" that is 4 places
        // each, so "Toile" covers "1,37" and "2d:" the rest. "Felt pads" has 9 places, so the
        // second box begins at the blank and leaves out the final s.
        const size_t share = std::u16string_view(printed).size() / words.size();
        for (size_t i = 0; i < words.size(); ++i)
            line.add(i * share, share, words[i], 40);
        EXPECT_EQ(line.readAgain(), text);
    }
}

// The library reads a row in one go, gaps and all.
TEST(ReadSigns, DoubtfulEntriesOfARowAreReadByThemselves) {
    MisreadLine row(u"Cushion            15            D7            –            38");
    row.add(0, 7, u"Cushion", 96);
    // Two figures were seen as one letter, so the word must be read again from its box, apart from
    // the rest of the row.
    row.add(19, 2, u"a", 60);
    row.add(33, 2, u"eee)", 40);
    row.add(47, 1, u"_", 60);
    // Nothing casts doubt on this word, so it is not read again, and the wrong "88" stays in the
    // result although "38" is printed.
    row.add(60, 2, u"88", 96); // was sure
    EXPECT_EQ(row.readAgain(), "Cushion 15 D7 - 88");
}

TEST(ReadSigns, ALetterThatStandsAloneIsOneAndInItsCase) {
    // Two letters for one printed sign become one, as "Vv" does. Where two signs are printed, as
    // in "Il" or "Oo", both stay. "I" and "1" follow what is printed, even if the other was read.
    const struct {
        const char16_t *printed, *read;
        const char* text;
    } cases[] = {{u"V", u"Vv", "V"},     {u"O", u"oO", "O"},   {u"I", u"a", "I"},
                 {u"III", u"om", "III"}, {u"Il", u"Il", "Il"}, {u"Oo", u"Oo", "Oo"},
                 {u"III", u"Hl", "III"}, {u"I", u"1", "I"},    {u"1", u"1", "1"}};
    for (const auto& [printed, read, text] : cases) {
        MisreadLine line(printed);
        line.add(0, std::u16string_view(printed).size(), read, 40);
        EXPECT_EQ(line.correctedAlone(), text);
    }
    // The same reading as in the first case, but beside another word the height of the sign shows
    // that it is a small letter.
    MisreadLine small(u"Take v");
    small.add(0, 4, u"Take", 95);
    small.add(5, 1, u"Vv", 40);
    EXPECT_EQ(small.correctedAlone(), "Take v");
    MisreadLine cut(u"le joint");
    // Two letters were read in a box that holds only one sign. Here the box is wrong and not the
    // text, so neither letter may go.
    cut.add(0, 1, u"le", 96); // the box lacks the e
    EXPECT_EQ(cut.correctedAlone(), "le");
}

TEST(ReadSigns, AThinDashThatSlantsIsLevelAndAScribbleIsNot) {
    const auto isDash = [](const std::vector<RECT>& strokes) {
        const std::vector<uint8_t> paper(size_t(10) * 40);
        // An empty rectangle stands for no dash found.
        const RECT dash = reading::loneDashAt(
            {0, 0, 80, 40}, Pixels::fromRows(paper.data(), {80, 40}, 1, 10).blackened(strokes), 200);
        return !IsRectEmpty(&dash);
    };
    // Three pieces that overlap and step down as they go right make a stroke 10 wide and 3 high,
    // which still counts as level. The second shape is as wide but 5 high, with two bars joined at
    // the left end.
    EXPECT_TRUE(isDash({{20, 20, 24, 22}, {23, 21, 27, 22}, {26, 21, 30, 23}}));
    EXPECT_FALSE(isDash({{20, 20, 30, 21}, {20, 20, 21, 25}, {20, 24, 30, 25}}));
}

TEST(ReadSigns, ASingleBarIsADash) {
    const std::vector<uint8_t> white(size_t(10) * 40);
    const RECT upper{20, 16, 40, 19}, lower{20, 24, 40, 27};
    for (const bool isDouble : {true, false}) {
        // For a single bar the same rectangle is given twice, which changes neither the ink nor
        // the box. The library reads "=" in both cases, and only the ink shows whether there is a
        // second bar.
        const std::vector<RECT> bars{upper, isDouble ? lower : upper};
        const RECT box = reading::united(bars[0], bars[1]);
        reading::Line line{.words = {{.letters = {{u'=', 90, box}}, .box = box}}, .baseline = 32};
        reading::correctSigns(line, Pixels::fromRows(white.data(), {80, 40}, 1, 10).blackened(bars), 30);
        EXPECT_EQ(line.words[0].letters[0].unit, isDouble ? u'=' : u'-');
    }
}

TEST(ReadSigns, TwoDotsAreADiaeresisButNoAcuteBesideACaronOrAnF) {
    for (const int size : {9, 11, 14}) {
        // Only "Noë" is read wrongly below. In the other words the acute stands near a caron or
        // the hook of an f, which together could pass for two dots.
        MisreadLine line(u"Říjnové ďábel fía Noë", {size, false, false, u"Times New Roman"});
        line.add(0, 7, u"Říjnové", 90);
        line.add(8, 5, u"ďábel", 90);
        line.add(14, 3, u"fía", 90);
        line.add(18, 3, u"Noé", 90);
        EXPECT_EQ(line.measured(), "Říjnové ďábel fía Noë") << size;
    }
}

// Some books have hyphens as long as a dash, many longer ones than between figures.
TEST(ReadSigns, AWordGoesOnInTheNextLineBehindAHyphen) {
    // Lengths are measured against the size of 200: the long hyphen is 0.35 of it, the one like a
    // dash 0.45.
    constexpr int size = 200, longHyphen = 70, likeDash = 90;
    const struct {
        std::u16string_view start, rest;
        int length;
        char16_t sign;
    } cases[] = {
        {u"“proce-", u"dures,", likeDash, u'-'}, {u"Pritch-", u"ard", longHyphen, u'-'},
        {u"door-", u"and", likeDash, u'–'},      {u"proce.-", u"dures", likeDash, u'–'},
        {u"proce-", u"“dures", likeDash, u'–'},  {u"1990-", u"1995", longHyphen, u'–'},
        {u"-", u"procedures", likeDash, u'–'},
    };
    for (const auto& [start, rest, length, sign] : cases) {
        // The length is copied under its own name, since not every compiler lets a lambda capture
        // a structured binding directly. Letters are 140 high and the hyphen 10, and all of them
        // begin at 0, so only their sizes count.
        const auto lineWith = [length = length](std::u16string_view text) {
            reading::Line line{.words = {{}}, .size = size};
            for (const char16_t unit : text)
                line.words[0].letters.push_back({unit, 90, {0, 0, length, unit == u'-' ? 10 : 140}});
            return line;
        };
        std::vector<reading::Element> text{{.lines = {lineWith(start), lineWith(rest)}}};
        // The word list knows a single word, so all other cases have to be settled by length and
        // by the signs around the hyphen.
        reading::settleSigns(text, [](const std::u16string& word) { return word == u"procedures"; });
        EXPECT_EQ(text[0].lines[0].words[0].letters.back().unit, sign) << platform::toUtf8(start);
    }
}

// With a piece of that, as in "Г-н", it is high, but no dash.
TEST(ReadSigns, AHyphenUnderTheArmOfALetterStaysOne) {
    // The box of the hyphen reaches from 0 to 100, up to the top of the "Г", because it has taken
    // in a piece of the arm. It is only 40 wide at a size of 200, and the word list knows nothing,
    // so the shape alone must keep it a hyphen.
    reading::Line line{.words = {{.box = {0, 0, 300, 140}}}, .size = 200};
    line.words[0].letters = {
        {u'Г', 90, {0, 0, 100, 140}}, {u'-', 90, {100, 0, 140, 100}}, {u'н', 90, {150, 40, 300, 140}}};
    std::vector<reading::Element> text{{.lines = {line}}};
    reading::settleSigns(text, [](const std::u16string&) { return false; });
    EXPECT_EQ(text[0].lines[0].words[0].text(), u"Г-н");
}

// As both look at 200 dpi.
TEST(ReadSigns, ASmallTimesSignIsNoBullet) {
    // Each number is one row of eight pixels, with the highest bit at the left. The first row of
    // the times sign, 11000111, blackens x = 0, 1, 5, 6 and 7, which lands at 16, 17, 21, 22 and
    // 23 on the paper.
    constexpr std::array times{0b11000111u, 0b11101111u, 0b01111110u, 0b00111100u,
                               0b01111100u, 0b11111110u, 0b11100110u, 0b11000011u},
        bullet{0b00111100u, 0b01111110u, 0b11111111u, 0b11111111u,
               0b11111111u, 0b11111111u, 0b01111110u, 0b00111100u};
    for (const auto& [shape, sign] : {std::pair(times, u'x'), std::pair(bullet, u'•')}) {
        std::vector<RECT> dots;
        for (int y = 0; y < int(shape.size()); ++y)
            for (int x = 0; x < 8; ++x)
                if (shape[size_t(y)] >> (7 - x) & 1)
                    dots.push_back({16 + x, 10 + y, 17 + x, 11 + y});
        const std::vector<uint8_t> white(size_t(8) * 32);
        const RECT box{16, 10, 24, 18};
        // Both shapes are given as an "x" in the same box, 8 by 8, so only their ink can tell them
        // apart.
        reading::Line line{.words = {{.letters = {{u'x', 90, box}}, .box = box}}, .baseline = 20};
        reading::correctDots(line, Pixels::fromRows(white.data(), {64, 32}, 1, 8).blackened(dots), 28);
        EXPECT_EQ(line.words[0].letters[0].unit, sign);
    }
}

// In a cell of a table nothing beside it tells, but the other cells do.
TEST(ReadSigns, ALetterAloneHasTheCaseThatItsHeightTells) {
    // The line is marked as measured, and the height of its one letter is all that there is to go
    // by.
    const auto lineWith = [](char16_t unit, int height) {
        return reading::Line{.words = {{.letters = {{unit, 90, {0, 0, 100, height}}}}}, .isMeasured = true};
    };
    const struct {
        char16_t read;
        int height;
        char16_t meant;
    } cases[] = {
        {u'c', 200, u'C'}, {u'S', 146, u's'}, {u'x', 146, u'x'}, {u'C', 168, u'C'}, {u'c', 168, u'c'}};
    for (const auto& [read, height, meant] : cases) {
        std::vector<reading::Element> elements(1);
        // The letter has a cell to itself, and its measure is found only in the cell before it.
        elements[0].cells = {{.lines = {lineWith(u'B', 200)}}, {.lines = {lineWith(read, height)}}};
        reading::settleLoneLetters(elements);
        const reading::Line& line = elements[0].cells[1].lines[0];
        EXPECT_EQ(line.words[0].letters[0].unit, meant);
        // A changed case also changes what the height says about the font: "C" at 200 and "s" at
        // 146 must both come out at about the same size.
        if (read != meant) // a capital C as high as this would else be of a large font
            EXPECT_NEAR(line.size, 297, 10);
    }
}

TEST(ReadSigns, AnSAloneIsNoFive) {
    for (const char16_t* face : {u"Arial", u"Times New Roman", u"Courier New"})
        for (const int points : {9, 12, 18}) {
            PageDraft draft({8000, 2400});
            draft.text({400, 400, 7600, 1200}, u"S 5", {points, false, false, face});
            const reading::Cutout page(*scanOf(draft));
            // Each of the two signs is one piece of ink, so the pieces serve as their boxes. They
            // are sorted from left to right, since the order of the words makes the text that is
            // compared.
            std::vector<RECT> signs = reading::blobsOf(page.ink);
            std::ranges::sort(signs, {}, &RECT::left);
            reading::Element text{.lines = {{}}};
            // Both signs are given as a 5, so the S has to be told by its shape. The pieces are
            // placed in the cutout, but the words of an element on the page, hence onPage().
            for (const RECT& sign : signs)
                text.lines[0].words.push_back({.letters = {{u'5', 90, page.onPage(sign)}}, .confidence = 60});
            reading::correctLoneFives(text, page);
            EXPECT_EQ(platform::toUtf8(textOf(text.lines[0])), "S 5")
                << platform::toUtf8(face) << " " << points;
        }
}

TEST(ReadSigns, AnSAloneIsAFigureWhereOnlyFiguresAreExpected) {
    PageDraft draft({8000, 2400});
    draft.text({400, 400, 7600, 1200}, u"12 S 40", {10, false, false, u"DejaVu Sans"});
    // The zone covers the whole line and admits figures only, so even an S that is really printed
    // must come out as the figure most like it.
    ZoneData figures = zone(HM::ZT_TEXT, RECT{300, 300, 7700, 1300});
    figures.content = HM::ZFILTER_DIGIT;
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft), {figures}))), "12 5 40");
}

// The library may place a word without its first letter, or without its last ones.
TEST(ReadSigns, LettersBesideTheBoxOfTheirWordAreKept) {
    MisreadLine sentence(u"Open from 9 h to 12 h.");
    sentence.add(0, 4, u"Open", 96);
    sentence.add(5, 4, u"from", 96);
    // Place 12 is the "h" alone, so the 9 that was read lies to the left of its box. Reading that
    // box again by itself would lose the 9. In running text the word stays as it was read, without
    // the printed blank.
    sentence.add(12, 1, u"9h", 70);
    sentence.add(14, 2, u"to", 80);
    sentence.add(17, 2, u"12", 86);
    sentence.add(20, 2, u"h.", 86);
    EXPECT_EQ(sentence.readAgain(), "Open from 9h to 12 h.");
    MisreadLine hours(u"Monday                 9 h");
    hours.add(0, 6, u"Monday", 96);
    // Again the box holds only the "h", but now the entry stands alone behind a wide gap. It is
    // read again with what is beside it, and so gets its blank.
    hours.add(25, 1, u"9h", 70);
    EXPECT_EQ(hours.readAgain(), "Monday 9 h");
    MisreadLine ways(u"Harbour              5 km            12");
    ways.add(0, 7, u"Harbour", 96);
    // This time the box holds only the first sign, and "km" lies to its right.
    ways.add(21, 1, u"5km", 60);
    ways.add(37, 2, u"12", 96);
    EXPECT_EQ(ways.readAgain(), "Harbour 5 km 12");
}

TEST(ReadSigns, TextOnItsSideHasNoNumbersThatWereReadAsWords) {
    MisreadLine line(u"1,377.21");
    line.add(0, 8, u"Toile", 40);
    // Has to come after add(), as the shape is worked out from the word. Lying flat, so doubtful a
    // word that covers a whole number would be read again.
    line.standOnEnd();
    EXPECT_EQ(line.readAgain(), "Toile");
}

TEST(ReadSigns, TheFiguresOfNotesAreRaisedAndOtherRaisedSignsStay) {
    PageDraft draft({11000, 3000});
    draft.text({400, 400, 10600, 900}, u"It rained until the early hours of the morning.", arial);
    draft.text({400, 1600, 10600, 2100}, u"All the guests’ beds were taken at 18°, and Acme® paid.", arial);
    TextRef drawn;
    // This first scan serves only to learn where the letters stand, so that the figure of the note
    // can be put at the end of the first line.
    scanOf(draft, &drawn);
    const auto& first = drawn->body->children[0]->paragraphs[0]->letters;
    // The figure begins 80 above the full stop and a little before its right edge, close enough to
    // belong to the line.
    const LONG top = first.front().place.top - 80, left = first.back().place.right - 45;
    draft.text({left, top, left + 400, top + 300}, u"3", {8, false, false, u"Arial"});

    // The page is scanned anew, now with the 3 on it. The places used above are those of the
    // drawing without it.
    const NodeRef body = read(jobFor(scanOf(draft)));
    EXPECT_EQ(wordsOf(body), "It rained until the early hours of the morning.3|"
                             "All the guests’ beds were taken at 18°, and Acme® paid.");
    // In the first paragraph the 3 must be raised and nothing else. The second paragraph is
    // compared by its text, where the apostrophe, the degree sign and the "®" must not have turned
    // into figures.
    for (const LLELetter& letter : body->children.at(0)->paragraphs.at(0)->letters)
        EXPECT_EQ(LLEFormatOf(letter.format).character.position == LLE_POSITION_SUPERSCRIPT,
                  letter.unit == u'3');
}

TEST(ReadSigns, TheHookOfAnFIsNoDotOfTheNextLetter) {
    PageDraft draft({11000, 2000});
    // In slanted type the hook of an f leans over the next letter and could make an "é" look like
    // an "ë". The "ë" of "Noël" is there to show that real dots are still found.
    draft.text({400, 400, 10600, 1000}, u"Nous préférons la fédération, Noël.",
               {14, false, true, u"Times New Roman"});
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))), "Nous préférons la fédération, Noël.");
}

} // namespace
