#include "toolkit/kernel/reading/words/UprightStrokes.h"

#include "tests/toolkit/kernel/Scans.h"

#include <set>

namespace {

using reading::Element;
using reading::Line;
using reading::Word;
using namespace scans;

// Blanks become borders between words and aren't kept as letters. The line starts with one empty
// word, so back() is valid for the first letter; two blanks in a row would leave an empty word
// between them. The letters have no place on a page.
std::vector<Element> elementsWith(std::u16string_view text) {
    Line line{.words = {{}}};
    for (const char16_t unit : text)
        if (unit == u' ')
            line.words.emplace_back();
        else
            line.words.back().letters.push_back({unit, 90, {}});
    return {{.lines = {line}}};
}

TEST(UprightStrokes, AreSettledByTheWordsAroundThem) {
    // A row without a third entry is settled as English and German. Rows where both texts are
    // equal matter as much as the others: they hold what must stay, such as "lvice lvor" once
    // Czech is among the languages.
    const struct {
        const char16_t *read, *meant;
        std::vector<std::string> languages = {"eng", "deu"};
    } cases[] = {
        {u"(lvor Craddock, llse)", u"(Ivor Craddock, Ilse)"},
        {u"lllingworth and Mcllroy met Maclntosh", u"Illingworth and McIlroy met MacIntosh"},
        {u"Mcintyre, Macintosh, O’lllan-lves", u"McIntyre, Macintosh, O’Illan-Ives"},
        {u"Mr lain Hall and Hill, lain; lona", u"Mr Iain Hall and Hill, Iain; lona"},
        {u"Had lain there, lain Low", u"Had lain there, Iain Low"},
        {u"Côte d'lvoire", u"Côte d'Ivoire"},
        {u"letter lyric llegar llama lhe ljus Mclean Maclean",
         u"letter lyric llegar llama lhe ljus Mclean Maclean"},
        {u"5 lbs, lfd. Nr., lfde. Nr., lxii lmG", u"5 lbs, lfd. Nr., lfde. Nr., lxii lmG"},
        {u"lvor@mail.example lvor.txt lv2or lbrown2", u"lvor@mail.example lvor.txt lv2or lbrown2"},
        {u"lvice lvor", u"lvice lvor", {"eng", "ces"}},
        {u"lvor,12 lvor2", u"Ivor,12 lvor2"},
        {u"Laura Brooks, lbrooks, lskelton", u"Laura Brooks, lbrooks, Iskelton"},
        {u"Part Il, Part Ill: Kapitel Vlll.", u"Part II, Part III: Kapitel VIII."},
        {u"mentally Ill, part. Ill, part ill", u"mentally Ill, part. Ill, part ill"},
        {u"Jong Il, Ill people", u"Jong Il, Ill people"},
        {u"3 mmol/I (mg/I), IU/I 5 /I, I/min.", u"3 mmol/l (mg/l), IU/l 5 /l, l/min."},
        {u"3 mmol/ + mg/ 5 / km/ and/", u"3 mmol/l + mg/l 5 / km/ and/"},
        {u"IIkley, IIse IImenau, IInd IInde IIème IIa IIB",
         u"Ilkley, Ilse Ilmenau, IInd IInde IIème IIa IIB"},
        {u"he/I, A/I, 2026/I, I/II", u"he/I, A/I, 2026/I, I/II"},
        {u"III.mo Sig. Sindaco, ci sono. lo lo vedo", u"Ill.mo Sig. Sindaco, ci sono. Io lo vedo", {"ita"}},
        {u"Ya vino. lo cual", u"Ya vino. lo cual", {"spa"}},
        {u"2I 1I:I2 280I, I.2 2Ib", u"21 11:12 2801, I.2 2Ib"},
    };
    // The lookup knows this one word, so any other spelling that it is asked about counts as
    // unknown.
    const std::set<std::u16string> dictionary{u"lxii"};
    for (const auto& [read, meant, languages] : cases) {
        std::vector<Element> elements = elementsWith(read);
        reading::settleStrokes(elements, languages,
                               [&](const std::u16string& word) { return dictionary.contains(word); });
        EXPECT_EQ(platform::toUtf8(textOf(elements[0].lines[0])), platform::toUtf8(meant));
    }
}

// Some faces without serifs give them to it, and it is read as a T.
TEST(UprightStrokes, ACapitalIWithSerifsHasAFootAsWideAsItsHead) {
    // In pixels: the letter is 29 high, its stem 4 wide and its head 14 wide. Only a foot of 14
    // without hanging ends makes it an I; feet of 7, 4 and 42 leave the T.
    constexpr int size = 40, height = 29, stem = 4, head = 14, none = 0, hanging = 9;
    const struct {
        int foot, ends; // how far the head hangs down there, as in a typewriter's T
        char16_t meant;
    } cases[] = {{head, none, u'I'},
                 {head / 2, none, u'T'},
                 {stem, none, u'T'},
                 {3 * head, none, u'T'}, // an underline
                 {head, hanging, u'T'}};
    for (const auto& [foot, ends, meant] : cases) {
        // Bars are centred on x = 50. Half the width is rounded down, so the foot of 7 covers 47
        // to 53, which is 6 pixels.
        const auto bar = [](int width, int top, int bottom) {
            return RECT{50 - width / 2, top, 50 + width / 2, bottom};
        };
        // Head, stem and foot, then the two ends of the head, 2 pixels wide at its left and right
        // edge. With ends of 0 those two rectangles are empty and add no ink.
        const std::vector<RECT> bars{bar(head, 20, 24),
                                     bar(stem, 20, 20 + height),
                                     bar(foot, 16 + height, 20 + height),
                                     {50 - head / 2, 20, 52 - head / 2, 20 + ends},
                                     {48 + head / 2, 20, 50 + head / 2, 20 + ends}};
        // A row of 120 pixels at one bit each needs 15 bytes; 16 are given, and the same number is
        // passed on as the row's length.
        const std::vector<uint8_t> paper(size_t(16) * 80);
        const store::Pixels ink = store::Pixels::fromRows(paper.data(), {120, 80}, 1, 16).blackened(bars);
        // The letter's place is as wide as the head, so the underline of 42 pixels sticks out on
        // both sides of it. The baseline lies at the bottom of the stem.
        reading::Line line{.words = {{.letters = {{u'T', 90, bar(head, 20, 20 + height)}}}},
                           .baseline = 20 + height};
        reading::correctStrokes(line, ink, size);
        EXPECT_EQ(line.words[0].letters[0].unit, meant) << foot << " " << ends;
    }
}

// Alone in the cell of a table, it is read as a brace.
TEST(UprightStrokes, AOneHasItsStemOnTheRight) {
    constexpr int size = 40;
    // Both signs fill the same 11 by 29 pixels, so the rectangle can't tell them apart; the bars
    // within it must.
    constexpr RECT sign{20, 20, 31, 49}, flag{20, 25, 31, 28}, hooks[] = {{25, 20, 31, 23}, {25, 46, 31, 49}};
    const auto meant = [&](const std::vector<RECT>& bars) {
        const std::vector<uint8_t> paper(size_t(16) * 80);
        const store::Pixels ink = store::Pixels::fromRows(paper.data(), {120, 80}, 1, 16).blackened(bars);
        reading::Line line{.words = {{.letters = {{u'{', 90, sign}}}}, .baseline = sign.bottom};
        reading::correctStrokes(line, ink, size);
        return line.words[0].letters[0].unit;
    };
    // The stem covers x from 27 to 31, the right edge of the sign, and the flag reaches left from
    // it.
    EXPECT_EQ(meant({flag, {27, 20, 31, 49}}), u'1');
    // Here the stem is in the middle, from 24 to 27, with hooks to the right at both ends and a
    // point to the left at half height.
    EXPECT_EQ(meant({hooks[0], {24, 20, 27, 49}, {20, 33, 25, 36}, hooks[1]}), u'{');
}

TEST(UprightStrokes, IAmStaysTwoWordsAndNamesStayOne) {
    PageDraft draft({11000, 2000});
    draft.text({400, 400, 10600, 1000}, u"As you know, I am sure that Liam, Ian and Siam are names.", arial);
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))),
              "As you know, I am sure that Liam, Ian and Siam are names.");
}

} // namespace
