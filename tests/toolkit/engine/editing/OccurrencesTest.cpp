/*
 * Checks the search for a text on a page, and the control that judges how far a text can still be
 * read there. Pages are built from strings, and the ranges that the search returns are painted
 * over the page's text as '#', so that a case shows what was found. A text that runs on into the
 * next box or cell is found in parts. At the end an editor finds, marks and redacts a divided
 * word, in that order, since each step works on what the one before left.
 */
#include "tests/toolkit/engine/editing/Editor.h"

#include "toolkit/engine/LLEPages.h"

namespace {

struct Case {
    const char* purpose;
    std::vector<std::u16string> boxes;
    const char16_t* wanted;
    std::string marked; // '#' for every letter that is found, boxes one after the other
    DWORD flags = 0;
    // A paragraph's index and the beginning of a word that the page does not finish, closed by
    // ';'. Left empty, it demands that none is reported.
    std::string openParts = {};
};

// Stacks the boxes from top to bottom, 900 high at steps of 1000, so they do not overlap: the
// second reaches from 2000 to 2900.
store::TextRef pageOf(const std::vector<std::u16string>& boxes) {
    PageDraft draft;
    int top = 1000;
    for (const std::u16string& text : boxes) {
        draft.text({1000, top, 10000, top + 900}, text);
        top += 1000;
    }
    return draft.finish();
}

TEST(Occurrences, AreWhatAReaderTakesForTheText) {
    const Case cases[] = {
        {"typographic signs", {u"an O’Brien, O‘Brien"}, u"O'Brien", "an #######, #######"},
        {"also with match case", {u"o’brien O’Brien"}, u"O'Brien", "o’brien #######", LLE_FIND_MATCHCASE},
        {"mistaken apostrophes", {u"O Brien, OBrien, O' Brien"}, u"O'Brien", "#######, ######, ########"},
        {"hyphens and blanks",
         {u"Jean–Paul, Jean\u00A0Paul, JeanPaul"},
         u"Jean Paul",
         "#########, #########, JeanPaul"},
        {"ligatures and accents", {u"Grie\uFB03th René Rene"}, u"griEFFIth", "####### René Rene"},
        {"an accent makes another letter", {u"René Rene"}, u"rene", "René ####"},
        {"the end of a line", {u"Blumen-\nthal"}, u"Blumenthal", "#######|####"},
        {"the end of a box", {u"the Blumen-", u"thal case"}, u"Blumenthal", "the #######|#### case"},
        {"capitals", {u"BLUMEN-", u"THAL"}, u"Blumenthal", "#######|####"},
        {"a box in between",
         {u"the Blumen-", u"Fig. 1", u"thal case"},
         u"Blumenthal",
         "the ######-|Fig. 1|#### case"},
        {"a name of two words", {u"by John", u"Smith"}, u"John Smith", "by ####|#####"},
        {"but not in a list of names", {u"Doe, John\nSmith, Ann"}, u"John Smith", "Doe, John|Smith, Ann"},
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
        const LLEOccurrences found = LLEFindOccurrences(*page, wanted, flags);
        std::u16string text = engine::PageTree(page).string({0, INT32_MAX});
        // Each UTF-16 unit becomes one '#', so positions hold: the nine letters of griEFFIth are
        // found in seven units, as one sign stands for ffi. Line ends stay, since a range may run
        // across them.
        for (const LLERange range : found.ranges)
            for (int i = range.start; i < range.end; ++i)
                text[size_t(i)] = text[size_t(i)] == u'\n' ? u'\n' : u'#';
        std::ranges::replace(text, u'\n', u'|');
        EXPECT_EQ(platform::toUtf8(text), marked);
        std::string open;
        for (const auto& [paragraph, part] : found.openParts)
            open += std::to_string(paragraph) + " " + platform::toUtf8(part) + ";";
        EXPECT_EQ(open, openParts);
    }
}

TEST(Occurrences, CellsAreFoundOneByOne) {
    PageDraft draft;
    draft.table({1000, 1000, 7000, 2000}, {{u"John", u"Smith, Esq."}, {u"Ann", u"Doe"}}, {});
    const store::TextRef page = draft.finish();
    // John takes 0 to 4 and the end of the cell one position, so Smith is 5 to 10. Ann follows
    // Esq. in the text too, but in the next row, and is not joined to it.
    EXPECT_EQ(LLEFindOccurrences(*page, u"John Smith", 0).ranges, (std::vector<LLERange>{{0, 4}, {5, 10}}));
    EXPECT_TRUE(LLEFindOccurrences(*page, u"Esq. Ann", 0).ranges.empty());
}

TEST(Occurrences, TheControlComparesLettersOnly) {
    using enum LLELegibility;
    // Blanks, points and line ends between the letters make the result Doubtful, not Illegible, so
    // "M.A.R.L.O.W.E." still counts. Another accent does not, nor do letters that only meet in the
    // middle of "can not".
    const struct {
        const char16_t *text, *wanted;
        LLELegibility legibility;
        DWORD flags = 0;
    } cases[] = {
        {u"an O’Brien", u"O'Brien", Clear},
        {u"the Mar lowe case", u"Marlowe", Doubtful},
        {u"Mar\nlowe", u"Marlowe", Doubtful},
        {u"M.A.R.L.O.W.E.", u"Marlowe", Doubtful},
        {u"Doe, John\nSmith", u"John Smith", Doubtful},
        {u"I can not", u"Ann", Illegible},
        {u"schön", u"schon", Illegible},
        {u"cats", u"cat", Illegible, LLE_FIND_WHOLEWORD},
        {u"cats", u"cat", Clear},
        {u"Cat", u"cat", Illegible, LLE_FIND_MATCHCASE},
    };
    for (const auto& [text, wanted, legibility, flags] : cases)
        EXPECT_EQ(LLEGetLegibility(*pageWith(text), wanted, flags, LETTER_REDACTIONMARK), legibility)
            << platform::toUtf8(text);
}

TEST(Occurrences, ADividedWordIsMarkedInOneStep) {
    Editor editor({pageOf({u"the Blumen-", u"thal case"})});
    LLEFindReplace search{.flags = LLE_FIND | LLE_FIND_TOMARK, .findText = u"Blumenthal"};
    ASSERT_TRUE(editor.FindReplaceText(search));
    editor.select(search.start, search.end);
    EXPECT_EQ(editor.shown(), "the [Blumen-\nthal] case");
    ASSERT_TRUE(editor.DoCommand(LLC_MARK, LLE_MARK_REDACTION));
    // The flag says which letters count as gone. Marked ones are still in the page, so with
    // LETTER_REDACTED the word stays readable until it is redacted.
    EXPECT_FALSE(editor.IsReadable(search, LETTER_REDACTIONMARK));
    EXPECT_TRUE(editor.IsReadable(search, LETTER_REDACTED));
    ASSERT_TRUE(editor.DoCommand(LLC_REDACT, LLE_REDACT_MARKED));
    EXPECT_EQ(editor.text(), "the ███████\n████ case");
    // Assigns a whole new search, so that start and end of the earlier hit do not steer this one.
    EXPECT_FALSE(editor.FindReplaceText(search = {.flags = LLE_FIND, .findText = u"Blumenthal"}));
}

} // namespace
