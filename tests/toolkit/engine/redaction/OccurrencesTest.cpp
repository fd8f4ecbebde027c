/*
 * Checks how the search finds a text in spite of other spelling, misreading, line ends and torn
 * boxes, and how it names what merely looks like the text. The tests build a page and ask
 * LLETextSearch for occurrences, which are ranges that can be marked, or LLELookalikes for
 * doubtful places, which come back as texts. Results are compared in readable form: '#' over the
 * letters of a range, or a list with semicolons. The last test goes the whole way through the
 * editor: find, select, mark, redact.
 */
#include "tests/toolkit/engine/editing/Editor.h"

#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/LLEUtils.h"

namespace {

struct Case {
    const char* purpose;
    std::vector<std::u16string> boxes;
    const char16_t* wanted;
    std::string marked; // '#' for every letter that is found, boxes one after the other
    DWORD flags = 0;
    // Beginnings of the wanted text whose rest was not found, each as the number of its paragraph
    // and the text.
    std::string openParts = {};
};

// Puts each text into a box of its own, 900 high and 1000 below the one before, so the second
// reaches from 2000 to 2900.
store::TextRef pageOf(const std::vector<std::u16string>& boxes) {
    PageDraft draft;
    int top = 1000;
    for (const std::u16string& text : boxes) {
        draft.text({1000, top, 10000, top + 900}, text);
        top += 1000;
    }
    return draft.finish();
}

std::string listOf(const std::vector<std::u16string>& texts) {
    std::string list;
    for (const std::u16string& text : texts)
        list += platform::toUtf8(text) + ";";
    return list;
}

// Letters with a redaction mark are passed over, as hidden already. Each call makes a new
// LLELookalikes, so nothing is carried from one search to the next.
std::vector<std::u16string> lookalikesOn(const store::TextRef& text, const std::u16string& wanted,
                                         DWORD findFlags = 0) {
    return LLELookalikes(text, findFlags, LETTER_REDACTIONMARK, LLEWordListOf(0)).find(wanted);
}

TEST(Occurrences, AreWhatAReaderTakesForTheText) {
    // The signs show what stands on the page, not what was wanted: for "O'Brien" the forms "O
    // Brien", "OBrien" and "O' Brien" give 7, 6 and 8 of them, and a ligature gives one for three
    // letters. What has no '#' is the counterexample: for "BS1 5SS" the "1i" is one figure read
    // twice, but "BS11 5SS" is another code.
    const Case cases[] = {
        {"typographic signs", {u"an O’Brien, O‘Brien"}, u"O'Brien", "an #######, #######"},
        {"also with match case", {u"o’brien O’Brien"}, u"O'Brien", "o’brien #######", LLE_FIND_MATCHCASE},
        {"mistaken apostrophes", {u"O Brien, OBrien, O' Brien"}, u"O'Brien", "#######, ######, ########"},
        {"hyphens and blanks",
         {u"Jean–Paul, Jean\u00A0Paul, JeanPaul"},
         u"Jean Paul",
         "#########, #########, JeanPaul"},
        {"ligatures and accents", {u"Grie\uFB03th René Rene"}, u"griEFFIth", "####### René Rene"},
        {"accents that are missing", {u"LEFEVRE, Lefe\u0300vre"}, u"Lefèvre", "#######, ########"},
        {"accents that are too many", {u"René Rene"}, u"rene", "#### ####"},
        {"ё", {u"Семенов СЕМЁНОВ"}, u"Семёнов", "####### #######"},
        {"strokes", {u"Lodz, Soren, DORDE"}, u"Łódź", "####, Soren, DORDE"},
        {"also with match case", {u"Lodz, SØREN, Soren"}, u"Søren", "Lodz, SØREN, #####", LLE_FIND_MATCHCASE},
        {"blanks beside signs", {u"J.R. Smith, J. R.Smith"}, u"J. R. Smith", "##########, ##########"},
        {"also where none was given", {u"03.11. 2024 § 5"}, u"03.11.2024", "########### § 5"},
        {"but no missing signs", {u"$ 100, 100, C++, C, §5, 5"}, u"$100", "#####, 100, C++, C, §5, 5"},
        {"an address that goes on",
         {u"at j.doe@exam", u"ple.com"},
         u"j.doe@example.com",
         "at ##########|#######"},
        {"the end of a line", {u"Blumen-\nthal"}, u"Blumenthal", "#######|####"},
        {"the end of a box", {u"the Blumen-", u"thal case"}, u"Blumenthal", "the #######|#### case"},
        {"capitals", {u"BLUMEN-", u"THAL"}, u"Blumenthal", "#######|####"},
        {"a box in between",
         {u"the Blumen-", u"Fig. 1", u"thal case"},
         u"Blumenthal",
         "the ######-|Fig. 1|#### case"},
        {"a name of two words", {u"by John", u"Smith"}, u"John Smith", "by ####|#####"},
        {"but not in a list of names", {u"Doe, John\nSmith, Ann"}, u"John Smith", "Doe, John|Smith, Ann"},
        {"figures that were read as letters",
         {u"2 0 118/24, 2 O 1l8/Z4, OXI OAB, 0X1 OAB"},
         u"2 O 118/24",
         "##########, 2 O 1l8/Z4, OXI OAB, 0X1 OAB"},
        {"or as signs", {u"IG] 1LX"}, u"IG1 1LX", "#######"},
        {"figures that were read twice",
         {u"GB0O5 BOFS, BS1i 5SS, GB055 BOFS"},
         u"GB05 BOFS",
         "##########, BS1i 5SS, GB055 BOFS"},
        {"also before a blank", {u"BS1i 5SS, BS11 5SS"}, u"BS1 5SS", "########, BS11 5SS"},
        {"numbers with other blanks",
         {u"07700900461, 07700-900 461"},
         u"07700 900461",
         "###########, #############"},
        {"also at letters", {u"40 211/24"}, u"4 O 211/24", "#########"},
        {"but not the figures of two columns", {u"318\t205, 318 205"}, u"318205", "318\t205, #######"},
        {"nor blanks in names", {u"Mar lowe, Marlowe"}, u"Marlowe", "Mar lowe, #######"},
        {"where there is a figure", {u"OXI OAB, 0X1 OAB"}, u"OX1 0AB", "OXI OAB, #######"},
        {"not in short numbers", {u"is, 15, 81.50"}, u"15", "is, ##, 81.50"},
        {"a capital I that was read as an l",
         {u"lvor, |vor, 1vor, LVOR, lVOR, Ivor"},
         u"Ivor",
         "####, ####, ####, LVOR, ####, ####"},
        {"or an l as a capital I", {u"AIbert, EIIen AIbert"}, u"ellen albert", "AIbert, ############"},
        {"in names with capitals inside", {u"Mcllroy, DlANA MC1LROY"}, u"McIlroy", "#######, DlANA #######"},
        {"also with match case", {u"lvor, lvOR, 1vor"}, u"Ivor", "####, lvOR, ####", LLE_FIND_MATCHCASE},
        {"an initial, but no number of a list", {u"l. Hall, 1. Hall"}, u"I. Hall", "#######, 1. Hall"},
        {"a small i is no l", {u"Nell, NElL, All, AIi"}, u"Neil", "Nell, ####, All, AIi"},
        {"nor are all short words alike", {u"AI, A1, All, III"}, u"Al", "AI, A1, ##l, III"},
        {"nor capitals and small letters", {u"a lot, loT, lOT"}, u"IoT", "a lot, ###, ###"},
        {"nor is it the beginning of a word", {u"lantern, elves, lan’s"}, u"Ian", "lantern, elves, ###’s"},
        {"letters that the language lacks",
         {u"Petrovié, llié, Sgren Michat, René"},
         u"Ilić",
         "Petrovié, ####, Sgren Michat, René"},
        {"several of them", {u"Sgren Michat, Soren Michal"}, u"Søren Michał", "############, ############"},
        {"whole words",
         {u"cats, cat, Blumen-", u"cat"},
         u"cat",
         "cats, ###, Blumen-|###",
         LLE_FIND_WHOLEWORD},
        {"a hyphen of its own", {u"pre- and present"}, u"pre-", "###- and present"},
        {"parts of words", {u"concatenated"}, u"cat", "con###enated"},
        {"no words that only follow each other", {u"I can not"}, u"Ann", "I can not"},
        {"the rest is missing",
         {u"the Blumen-", u"Fig. 1"},
         u"Blumenthal",
         "the Blumen-|Fig. 1",
         0,
         "0 Blumen-;"},
        {"another word goes on", {u"the Blumen-", u"vase"}, u"Blumenthal", "the Blumen-|vase"},
    };
    for (const auto& [purpose, boxes, wanted, marked, flags, openParts] : cases) {
        SCOPED_TRACE(purpose);
        const store::TextRef page = pageOf(boxes);
        const LLEOccurrences found = LLETextSearch(page, flags).occurrencesOf(wanted);
        std::u16string text = engine::PageTree(page).string({0, INT32_MAX});
        // Breaks inside a range stay breaks, so a divided word shows as "#######|####" and both of
        // its parts can be seen.
        for (const LLERange range : found.ranges)
            for (int i = range.start; i < range.end; ++i)
                text[size_t(i)] = text[size_t(i)] == u'\n' ? u'\n' : u'#';
        std::ranges::replace(text, u'\n', u'|');
        EXPECT_EQ(platform::toUtf8(text), marked);
        std::string open;
        // "Blumen-" before "Fig. 1" is reported as open, because no rest follows. Before "vase" it
        // is not, because there another word goes on.
        for (const auto& [paragraph, part] : found.openParts)
            open += std::to_string(paragraph) + " " + platform::toUtf8(part) + ";";
        EXPECT_EQ(open, openParts);
    }
}

TEST(Occurrences, CellsAreFoundOneByOne) {
    PageDraft draft;
    draft.table({1000, 1000, 7000, 2000}, {{u"John", u"Smith, Esq."}, {u"Ann", u"Doe"}}, {});
    const LLETextSearch page(draft.finish(), 0);
    // The first row reads "John", a break, then "Smith, Esq.": the name covers 0 to 4 and 5 to 10,
    // and the break at 4 is in neither range. The end of one row is not joined to the start of the
    // next.
    EXPECT_EQ(page.occurrencesOf(u"John Smith").ranges, (std::vector<LLERange>{{0, 4}, {5, 10}}));
    EXPECT_FALSE(page.has(u"Esq. Ann"));
}

// Letters of the same size, in boxes that stand as page analysis has found them.
struct PrintedBox {
    // The top left corner as if the print ran horizontally; printed() turns it for the other
    // directions.
    int left, top;
    std::u16string lines;
    int height = 200;
};
store::TextRef printed(const std::vector<PrintedBox>& boxes, int direction) {
    const auto body = std::make_shared<store::TextNode>();
    body->kind = store::LayoutKind::Body;
    for (const auto& [left, top, lines, height] : boxes) {
        const auto paragraph = std::make_shared<store::Paragraph>();
        POINT corner{left, top};
        for (const char16_t unit : lines) {
            RECT place{corner.x, corner.y, corner.x + 100, corner.y + height};
            LLEUtils::HORIZONTALtoORIGINAL(direction, place);
            // A line end becomes a blank with a flag and without a place; the paragraph goes on
            // across it.
            if (unit == u'\n')
                paragraph->letters.push_back({.unit = u' ', .flags = LETTER_LINEEND});
            else
                paragraph->letters.push_back({.place = place, .unit = unit});
            corner = unit == u'\n' ? POINT{left, corner.y + 300} : POINT{corner.x + 100, corner.y};
        }
        const auto box = std::make_shared<store::TextNode>();
        box->direction = direction;
        box->paragraphs = {paragraph};
        body->children.push_back(box);
    }
    const auto page = std::make_shared<store::PageText>();
    page->body = body;
    return page;
}

// Page analysis may have torn them, or taken a table for columns.
TEST(Occurrences, RunOverTheTearsOfLines) {
    // Whether boxes belong together follows from their distance. "John" ends at 1000 and "Smith"
    // starts at 1060, 20 lower: that is one torn line. With a start at 1900 they are two columns;
    // nothing is marked, but the name is given as a lookalike. "Lind" up to 400 and "qvist" from
    // 900 are not even that. A difference of 150 in height also keeps two lines apart.
    const struct {
        const char* purpose;
        std::vector<PrintedBox> boxes;
        const char16_t* wanted;
        const char *marked, *named = "";
    } cases[] = {
        {"a name",
         {{0, 0, u"I saw John\nand left"}, {1060, 20, u"Smith, who\nstayed"}},
         u"John Smith",
         "I saw #### and left|#####, who stayed"},
        {"torn twice, and in another order in the text",
         {{900, 0, u"Maria"}, {1500, 0, u"Lindqvist left"}, {0, 0, u"saw Anna"}},
         u"Anna Maria Lindqvist",
         "#####|######### left|saw ####"},
        {"a word", {{820, 0, u"qvist"}, {0, 0, u"saw Lind"}}, u"Lindqvist", "#####|saw ####"},
        {"from one line to the next",
         {{0, 0, u"when\nSmith left"}, {460, 0, u"John"}},
         u"John Smith",
         "when ##### left|####"},
        {"a divided word",
         {{0, 0, u"when\nqvist left"}, {460, 0, u"Lind-"}},
         u"Lindqvist",
         "when ##### left|#####"},
        {"the other way round",
         {{960, 0, u"John"}, {0, 0, u"by Smith,"}},
         u"John Smith",
         "John|by Smith,",
         "Smith, John;"},
        {"columns",
         {{0, 0, u"I saw John\nand left"}, {1900, 0, u"Smith, who\nstayed"}},
         u"John Smith",
         "I saw John and left|Smith, who stayed",
         "John Smith;"},
        {"but no word in two columns", {{900, 0, u"qvist"}, {0, 0, u"Lind"}}, u"Lindqvist", "qvist|Lind"},
        {"nor lines of different height",
         {{0, 0, u"John\nleft"}, {460, 150, u"Smith"}},
         u"John Smith",
         "John left|Smith"},
        {"nor a drop cap", {{0, 0, u"P", 800}, {120, 0, u"at no\nost in\nto"}}, u"Post", "P|at no ost in to"},
    };
    for (const int direction : {LLE_DIRECTION_HORIZONTAL, LLE_DIRECTION_DOWNWARDS, LLE_DIRECTION_UPWARDS})
        for (const auto& [purpose, boxes, wanted, marked, named] : cases) {
            SCOPED_TRACE(purpose);
            engine::NodeIds ids;
            engine::PageEditor editor{engine::PageTree(printed(boxes, direction)), ids};
            std::u16string text = editor.tree().string({0, INT32_MAX});
            std::ranges::replace(text, u'\n', u'|');
            for (const LLERange range : LLETextSearch(editor.tree().root(), 0).occurrencesOf(wanted).ranges) {
                std::fill(text.begin() + range.start, text.begin() + range.end, u'#');
                // Changes flags and no positions, so the ranges still to come stay valid. The
                // lookalikes below pass over what is marked here.
                editor.changeLetters(range, [](LLELetter& letter) { letter.flags |= LETTER_REDACTIONMARK; });
            }
            EXPECT_EQ(platform::toUtf8(text), marked);
            const store::TextRef page = editor.tree().root();
            // No occurrence may be left outside the marks. This holds for the columns too, where
            // nothing was marked, since the name there is a lookalike and not an occurrence.
            EXPECT_FALSE(LLETextSearch(page, 0).isReadable(wanted, LETTER_REDACTIONMARK));
            EXPECT_EQ(listOf(lookalikesOn(page, wanted)), named);
        }
}

// Recognition parts the capital from its word, and makes the line beside it as high.
TEST(Occurrences, GoOnBesideADropCap) {
    for (const bool isDropCap : {true, false}) {
        engine::NodeIds ids;
        engine::PageEditor editor{engine::PageTree(pageWith(u"P ettigrew left")), ids};
        int right = 1000;
        editor.changeLetters({0, editor.tree().length()}, [&](LLELetter& letter) {
            // Hands the right edge of a letter on as the left edge of the next, so the line has no
            // gaps. This needs the letters in reading order.
            const int left = std::exchange(right, right + (letter.unit == u'P' && isDropCap ? 450 : 100));
            letter.place = {left, 1000, right, isDropCap ? 1600 : 1200};
        });
        const LLETextSearch page(editor.tree().root(), 0);
        const std::vector<LLERange> expected(isDropCap ? 1 : 0, LLERange{0, 10});
        EXPECT_EQ(page.occurrencesOf(u"Pettigrew").ranges, expected);
    }
}

// To highlight and to strike out, only what the text says.
TEST(Occurrences, AreWrittenAlikeUnlessTheyAreToBeRedacted) {
    Editor editor({pageOf({u"all is well, we’ll see", u"LEFEVRE and LEFÈVRE, Lefè-", u"vre"})});
    const auto found = [&](const char16_t* text, DWORD flags) {
        LLEFindReplace search{.flags = LLE_FIND | LLE_FIND_TOMARK | flags, .findText = text};
        std::u16string all;
        // `search` carries the last hit into the next call, which goes on behind it until nothing
        // more is found.
        while (editor.FindReplaceText(search))
            all += editor.tree().string({search.start, search.end}) + u";";
        return platform::toUtf8(all);
    };
    EXPECT_EQ(found(u"we'll", 0), "we’ll;");
    // For redaction a lost apostrophe is allowed for, so "well" is taken too.
    EXPECT_EQ(found(u"we'll", LLE_FIND_TOREDACT), "well;we’ll;");
    EXPECT_EQ(found(u"Lefèvre", 0), "LEFÈVRE;Lefè-\nvre;");
    // A lost accent is allowed for in the same way, which adds "LEFEVRE". The divided word is one
    // hit in both searches, with the break inside.
    EXPECT_EQ(found(u"Lefèvre", LLE_FIND_TOREDACT), "LEFEVRE;LEFÈVRE;Lefè-\nvre;");
}

TEST(Occurrences, WhatLooksLikeAHiddenTextIsNamedAsItStandsThere) {
    // A misread sign makes a lookalike, a different one another text: for "12345" the "l2345" is
    // named, as l and 1 look alike, while "12346" and "72345" are other numbers. A sign at the end
    // is left off, as in "M.A.R.L.O.W.E". The parts of a name may change places, "Marlowe, Ann"
    // for "Ann Marlowe", but "Marlowe, Anna" is somebody else.
    const struct {
        const char16_t *text, *wanted;
        const char* lookalikes;
        DWORD flags = 0;
    } cases[] = {
        {u"an O’Brien", u"O'Brien", "O’Brien;"},
        {u"the Mar lowe case", u"Marlowe", "Mar lowe;"},
        {u"Mar\nlowe", u"Marlowe", "Mar lowe;"},
        {u"M.A.R.L.O.W.E.", u"Marlowe", "M.A.R.L.O.W.E;"},
        {u"MAR_OWE, Mar/owe/", u"Marlowe", "MAR_OWE;Mar/owe;"},
        {u"Doe, John\nSmith", u"John Smith", "John Smith;"},
        {u"I can not", u"Ann", ""},
        {u"schön", u"schon", "schön;"},
        {u"cats", u"cat", "", LLE_FIND_WHOLEWORD},
        {u"graceful MrMarloweand, Marlowe", u"Marlowe", "MrMarloweand;Marlowe;", LLE_FIND_WHOLEWORD},
        {u"graceful, Gracesaid", u"Grace", "Gracesaid;", LLE_FIND_WHOLEWORD},
        {u"by Ann Marlowesaid", u"Ann Marlowe", "Ann Marlowesaid;", LLE_FIND_WHOLEWORD},
        {u"cats", u"cat", "cats;"},
        {u"Cat", u"cat", "", LLE_FIND_MATCHCASE},
        {u"in concrete; vitamin C", u"C++", "C;"},
        {u"Mr (Lindgvist), Lindgvist", u"Eva Lindqvist", "Lindgvist;"},
        {u"by Eva Lindgvist and", u"Eva Lindqvist", "Eva Lindgvist;"},
        {u"Bemard, Bernad, Bemhard", u"Bernard", "Bemard;Bernad;"},
        {u"Abemathy, Abermaty", u"Abernathy", "Abemathy;Abermaty;"},
        {u"his houses", u"Houser", ""},
        {u"12346, l2345, 72345", u"12345", "l2345;"},
        {u"GB0O5 8OFS 8015, 8015 1000", u"GB05 BOFS 8015", "GB0O5 8OFS 8015;"},
        {u"B1, 81.50, is", u"8I", "B1;81.50;"},
        {u"Lange Gasse", u"6 Orchard Lane", ""},
        {u"S Elm Road, 5 Elm Roap, 7 Elm Road", u"5 Elm Road", "S Elm Road;5 Elm Roap;"},
        {u"17 Eastern Street", u"17 Lantern Street", ""},
        {u"2 December 1938, 4 November 1938", u"2 November 1938", ""},
        {u"O3.11.2024, 04.11.2024", u"03.11.2024", "O3.11.2024;"},
        {u"QQ 10 18 11\nQQ 10 18 12", u"QQ 10 18 11 C", "QQ 10 18 11;"},
        {u"FR18 2004 1MO2 8\nin Mill Lane", u"FR18 2004 1M02 811", "FR18 2004 1MO2 8;"},
        {u"E 88 40 98 981, 2 88 40 98 981", u"1 88 40 98 981", "E 88 40 98 981;"},
        {u"E 88 40", u"1 88 40", ""},
        {u"88 40 98 A 81, 88 40 98 B 81", u"88 40 98 1 81", ""},
        {u"in Mill Lane", u"Mill Lane 3", ""},
        {u"Jone", u"Jones", ""},
        {u"Eva Llnd, Eva Lund, Eve Lind", u"Eva Lind", "Eva Llnd;"},
        {u"Anna Marlowe", u"Ann Marlowe", ""},
        {u"Marlowe, Ann", u"Ann Marlowe", "Marlowe, Ann;"},
        {u"Marlowe, Anna", u"Ann Marlowe", ""},
        {u"Ann B. Marlowe", u"Marlowe, Ann B.", "Ann B. Marlowe;"},
        {u"an AI system, A1, All", u"Al", "AI;", LLE_FIND_WHOLEWORD},
        {u"Mecllroy, Mellroy", u"McIlroy", "Mecllroy;Mellroy;"},
        {u"Nufiez, Nujfiez, Nuez", u"Núñez", "Nufiez;Nujfiez;"},
        {u"Mtiller, Miiller, tiber", u"Müller", "Mtiller;Miiller;"},
        {u"anna@crillc.com, bob@crillc.com", u"anna@crtllc.com", "anna@crillc.com;"},
        {u"Sgren Kjeer, S@ren Kjzer", u"Søren Kjær", "Sgren;Kjeer;Kjzer;"},
    };
    for (const auto& [text, wanted, lookalikes, flags] : cases)
        EXPECT_EQ(listOf(lookalikesOn(pageWith(text), wanted, flags)), lookalikes) << platform::toUtf8(text);
}

struct Doubted {
    std::u16string text; // with a question mark behind each letter that recognition doubted
    std::u16string wanted;
    const char* lookalikes;
};
void expectLookalikes(BYTE doubt, std::span<const Doubted> cases) {
    // Copies each case, because the question marks are cut out of the text.
    for (auto [text, wanted, lookalikes] : cases) {
        std::vector<int> doubted;
        // The search starts again from the front after each cut, so the positions are those in the
        // text without marks. In "Qv?n" the mark stands at 2 and the doubted letter at 1. A case
        // cannot have a question mark of its own.
        for (size_t i = text.find(u'?'); i != text.npos; i = text.find(u'?')) {
            text.erase(i, 1);
            doubted.push_back(int(i) - 1);
        }
        engine::NodeIds ids;
        engine::PageEditor editor{engine::PageTree(pageWith(text)), ids};
        for (const int position : doubted)
            editor.changeLetters({position, position + 1},
                                 [&](LLELetter& letter) { letter.confidence = doubt; });
        EXPECT_EQ(listOf(lookalikesOn(editor.tree().root(), wanted)), lookalikes) << platform::toUtf8(text);
    }
}

TEST(Occurrences, WhatRecognitionDoubtedMayBeAHiddenText) {
    // Two doubted letters of seven may hide "Marlowe" in "Marbewe"; without doubt the same word is
    // left out. Where each letter or figure is in doubt, as in "Market" or the second date, the
    // doubt tells nothing and no text is named.
    const Doubted cases[] = {
        {u"Marb?e?we, Marbewe", u"Marlowe", "Marbewe;"},
        {u"Qv?n, Qxn", u"Qvin", "Qvn;"},
        {u"M?a?r?k?e?t?", u"Marlowe", ""},
        {u"5?/24/2012, 8/24/2012", u"9/24/2012", "5/24/2012;"},
        {u"5?/2?5?/2?0?1?3?", u"9/24/2012", ""},
        {u"Ann P?. Smith, Ann B. Smith", u"Ann F. Smith", "Ann P. Smith;"},
        {u"4?. Nagy, 3. Nagy", u"A. Nagy", "4. Nagy;"},
    };
    // A higher value means more doubt; the two tests below make do with 10.
    expectLookalikes(60, cases);
}

TEST(Occurrences, AMisreadNameIsToldByTheWordsBesideIt) {
    // Words that match make up for a weak doubt. For "Eva Lind" the text "Eva Lund" is named
    // because its u was doubted; "Eva Lond" has no doubted letter, and "Eve Lund" has another
    // first name. In a longer name the other words can also carry one that was misread without
    // doubt, as in "Otto ven der Berg".
    const Doubted cases[] = {
        {u"Eva Lu?nd, Eva Lond, Eve Lu?nd", u"Eva Lind", "Eva Lund;"},
        {u"Joa?n Smith, Jean Smith", u"John Smith", "Joan Smith;"},
        {u"Ani?m?a de ia Cruz", u"Anna de la Cruz", "Anima de ia Cruz;"},
        {u"Mary de la Cruz, Ana de la Cruz", u"Maria de la Cruz", ""},
        {u"Anna de ja Cruz, Anna de le Cruz, Anna de Lu Cruz", u"Anna de la Cruz", "Anna de ja Cruz;"},
        {u"Otto ven der Berg, Otto van der Berg", u"Otto von der Berg", "Otto ven der Berg;"},
        {u"Howard Linc qvist", u"Howard Lindqvist", "Howard Linc qvist;"},
        {u"Maria and her son", u"Maria Anderson", ""},
        {u"Otto 4. Nagy, Otto B. Nagy, Otto P?. Nagy", u"Otto A. Nagy", "Otto 4. Nagy;"},
        {u"3. Nagy, 5 Nagy Street, Nagy 450", u"O. Nagy", ""},
        {u"by Otto Dah!", u"Otto Dahl", "Otto Dah;"},
        {u"by Otto Dah.", u"Otto Dahl", ""},
        {u"Otto ©. Dahl, Otto Dahl", u"Otto C. Dahl", "Otto ©. Dahl;"},
        {u"Ann?a Marlowe, Anne Marlowe", u"Ann Marlowe", ""},
    };
    expectLookalikes(10, cases);
}

// Comparing them in every way would take for ever, and no stop would end it.
TEST(Occurrences, ASentenceIsSoonToldFromAnotherInWornPrint) {
    // Gives 60 words whose two letters are both doubted and both differ from the wanted ones. If
    // every combination were tried, the work would multiply with each word. The test passes when
    // the search comes to an end and names nothing.
    std::u16string sentence = u"The", worn = u"The";
    for (int word = 0; word < 60; ++word) {
        sentence += u" vn";
        worn += u" q?x?";
    }
    const Doubted cases[] = {{worn, sentence, ""}};
    expectLookalikes(10, cases);
}

TEST(Occurrences, TheNearestNumbersMayBeOneThatIsNowhere) {
    // The nearest number wins: for "56000" the text "56900" differs in one figure, "57900" and
    // "56990" in two. "57980" differs from "56900" in two figures and is still named, as nothing
    // nearer is there. Pieces of longer numbers do not count, such as the 432 in "1,432.50", nor
    // do texts without figures.
    const struct {
        const char16_t *text, *wanted;
        const char* nearest;
    } cases[] = {
        {u"56900 and 57900, 56990", u"56000", "56900;"},
        {u"No. JMIO325955-V", u"JM0325965-V", "JMIO325955-V;"},
        {u"on 16/03/2018, 18/05/2018", u"15/03/2018", "16/03/2018;"},
        {u"761-8669 or 761-4497", u"761-8609", "761-8669;"},
        {u"15, 25 and 2.40", u"35", ""}, // of two figures half would be another number
        {u"432, 4820, 48, 592", u"482", "432;"},
        {u"4.31 of 1,432.50 on 4/32/2010", u"482", ""}, // pieces
        {u"57980 or 5790", u"56900", "57980;"},
        {u"5790 or 56", u"56900", ""},
        {u"20.00 and 2430", u"$243,000", ""},
        {u"in proper order", u"Prop 61", ""},
        {u"Anna Marlow", u"Anna Marlowe", ""},
    };
    for (const auto& [text, wanted, nearest] : cases) {
        // Gets no word list, unlike the searches in lookalikesOn().
        LLELookalikes lookalikes(pageWith(text), 0, LETTER_REDACTED, nullptr);
        EXPECT_EQ(listOf(lookalikes.findNearestNumbers(wanted)), nearest) << platform::toUtf8(text);
    }
}

TEST(Occurrences, ANumberThatRunsOverTheEdgeOfItsCellIsNamed) {
    PageDraft draft;
    // In the first row the number is cut between two cells, with its "61" in front of the next
    // text. The second row has the same beginning and a stray letter. The third holds a complete
    // number with another last figure, so it is not named.
    draft.table({1000, 1000, 7000, 2000},
                {{u"07700 9004", u"61Clerk"}, {u"07700 9004E", u"Cook"}, {u"07700 900462", u"Porter"}}, {});
    EXPECT_EQ(lookalikesOn(draft.finish(), u"07700 900461"),
              (std::vector<std::u16string>{u"07700 9004", u"07700 9004E"}));
}

// A list asks for hundreds of texts on the same page.
TEST(Occurrences, AreTheSameForOneTextAndForMany) {
    const store::TextRef page =
        pageOf({u"Howard Lindqvist, O Brien and Lind-", u"Lindgvist, 07700 9004 61", u"qvist Howard, René"});
    // "Lindqvist" is there twice, so a search is also asked for the same text again.
    const std::u16string texts[] = {u"Howard Lindqvist", u"Lindqvist", u"O'Brien",   u"Howard",   u"Marlowe",
                                    u"07700 900461",     u"rene",      u"Lindqvist", u"and Lind-"};
    for (const DWORD flags : {DWORD(0), LLE_FIND_MATCHCASE, LLE_FIND_WHOLEWORD}) {
        // `search` and `lookalikes` answer for all the texts, while `alone` and lookalikesOn()
        // start afresh for each. Equal answers show that nothing kept from one text changes the
        // next.
        const LLETextSearch search(page, flags);
        LLELookalikes lookalikes(page, flags, LETTER_REDACTIONMARK, LLEWordListOf(0));
        for (const std::u16string& text : texts) {
            SCOPED_TRACE(platform::toUtf8(text));
            const LLETextSearch alone(page, flags);
            EXPECT_EQ(search.occurrencesOf(text).ranges, alone.occurrencesOf(text).ranges);
            EXPECT_EQ(search.occurrencesOf(text).openParts.size(),
                      alone.occurrencesOf(text).openParts.size());
            EXPECT_EQ(search.isReadable(text, 0), alone.isReadable(text, 0));
            EXPECT_EQ(lookalikes.find(text), lookalikesOn(page, text, flags));
        }
    }
}

TEST(Occurrences, ADividedWordIsMarkedInOneStep) {
    Editor editor({pageOf({u"the Blumen-", u"thal case"})});
    LLEFindReplace search{.flags = LLE_FIND | LLE_FIND_TOMARK, .findText = u"Blumenthal"};
    ASSERT_TRUE(editor.FindReplaceText(search));
    // The hit runs over two boxes, and so do the selection and the one command that marks it.
    editor.select(search.start, search.end);
    EXPECT_EQ(editor.shown(), "the [Blumen-\nthal] case");
    ASSERT_TRUE(editor.DoCommand(LLC_MARK, LLE_MARK_REDACTION));
    // The flag tells which letters count as hidden. After marking, the word is gone if marks
    // count, but still readable if it takes a finished redaction.
    EXPECT_FALSE(editor.IsReadable(search, LETTER_REDACTIONMARK));
    EXPECT_TRUE(editor.IsReadable(search, LETTER_REDACTED));
    ASSERT_TRUE(editor.DoCommand(LLC_REDACT, LLE_REDACT_MARKED));
    // The seven signs of "Blumen-" and the four of "thal" give as many blocks: the hyphen goes
    // too, and the break stays.
    EXPECT_EQ(editor.text(), "the ███████\n████ case");
    // `search` is set up anew, so that it starts at the beginning and not behind the earlier hit.
    EXPECT_FALSE(editor.FindReplaceText(search = {.flags = LLE_FIND, .findText = u"Blumenthal"}));
}

} // namespace
