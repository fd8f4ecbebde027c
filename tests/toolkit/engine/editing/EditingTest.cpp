/*
 * Drives an editor through its command interface and checks what each command leaves behind: text,
 * caret, formats, links, notifications, undo steps and the stored pages. A test builds an Editor
 * from a text or from pages, sets the selection, sends commands and compares the outcome, often as
 * a string in which the caret or selection is drawn in. Commands work on the current selection of
 * the open page, so the order of select, command and check matters, as does which page was opened
 * last. Tests with many similar cases keep them in a table of rows and make a fresh Editor for
 * each row, so no row sees the edits of another.
 */
#include "platform/core/Thread.h"
#include "tests/toolkit/engine/editing/Editor.h"

using namespace store;

namespace {

// With state left at 0 the code is a character to insert, as in {'b'}; a key such as Enter needs
// the key state beside it.
struct Key {
    int code, state = 0;
};
constexpr int key = LLE_KEYSTATE_KEY, withControl = key | LLE_KEYSTATE_CONTROL;

// Opens a text in which "|", or "[" and "]", say what is selected.
std::unique_ptr<Editor> editorShowing(std::string_view shown) {
    // The conversion comes first because positions count UTF-16 units, so an emoji before the mark
    // counts as two. The text must hold a "|" or "[": without one, start is npos and erase throws.
    std::u16string text = platform::fromUtf8(shown);
    const size_t start = text.find_first_of(u"|[");
    text.erase(start, 1);
    // Looked up after the opening mark is gone, so it is already a position in the bare text.
    // "a[bc]d" becomes "abc]d" with end 3, then "abcd" with 1 to 3 selected. Without "]" the
    // selection is a caret at start.
    const size_t end = text.find(u']');
    std::erase(text, u']');
    auto editor = std::make_unique<Editor>(text);
    editor->select(int(start), int(end == text.npos ? start : end));
    return editor;
}

// Collects the start of each match in the order found, so a search upwards gives falling numbers.
// The same search object goes into each call and carries the last match along; a fresh one each
// time would find the first match for ever.
std::vector<int> matchesOf(Editor& editor, const char16_t* text, DWORD flags) {
    LLEFindReplace search{.flags = LLE_FIND | flags, .findText = text};
    std::vector<int> starts;
    while (editor.FindReplaceText(search))
        starts.push_back(search.start);
    return starts;
}

// Rows worth knowing: overtyping before a paragraph break inserts instead of swallowing the break,
// an emoji of two units goes with one Backspace or Delete, and Backspace at the very start changes
// nothing yet still counts as done. With Control, a word goes together with the blank behind it,
// but at the end of a paragraph only the break goes.
TEST(Typing, KeysDoWhatTheyDoInAnyEditor) {
    const struct {
        const char* before;
        Key pressed;
        const char* after;
    } cases[] = {{"a|c", {'b'}, "ab|c"},
                 {"a[bc]d", {'x'}, "ax|d"},
                 {"a|c", {'.'}, "a.|c"},
                 {"a|bc", {'x', LLE_KEYSTATE_OVERTYPE}, "ax|c"},
                 {"a|\nb", {'x', LLE_KEYSTATE_OVERTYPE}, "ax|\nb"},
                 {"a|b", {LLE_KEY_ENTER, key}, "a\n|b"},
                 {"a|b", {LLE_KEY_SOFTHYPHEN, withControl}, "a\u00AD|b"},
                 {"a\n|b", {LLE_KEY_BACKSPACE, key}, "a|b"},
                 {"|a", {LLE_KEY_BACKSPACE, key}, "|a"},
                 {"a😀|b", {LLE_KEY_BACKSPACE, key}, "a|b"},
                 {"a|😀b", {LLE_KEY_DELETE, key}, "a|b"},
                 {"a[b\nc]d", {LLE_KEY_DELETE, key}, "a|d"},
                 {"one two |three", {LLE_KEY_BACKSPACE, withControl}, "one |three"},
                 {"one |two three", {LLE_KEY_DELETE, withControl}, "one |three"},
                 {"one|\ntwo", {LLE_KEY_DELETE, withControl}, "one|two"}};
    for (const auto& [before, pressed, after] : cases) {
        const auto editor = editorShowing(before);
        EXPECT_TRUE(editor->DoCommand(LLC_TYPE, pressed.code, pressed.state)) << before;
        EXPECT_EQ(editor->shown(), after) << before;
    }
}

// Backspace at position 0 has nothing to erase but must not upset what follows: Delete still takes
// the "o", and "ab" lands before "ne".
TEST(Typing, GoesOnAfterBackspaceAtTheStartOfThePage) {
    Editor editor(u"one\ntwo");
    editor.select(0, 0);
    editor.press(LLE_KEY_BACKSPACE);
    editor.press(LLE_KEY_DELETE);
    editor.type(u"ab");
    EXPECT_EQ(editor.shown(), "ab|ne\ntwo");
}

// Text typed in place of linked words takes over the link for as many words as were there: "that
// page too" over "this site" links two words and leaves " too" out. Rubbing out the end of the
// link and typing on keeps it as well. Deleting the whole link first, or typing behind an
// untouched one, gives plain text.
TEST(Typing, ALinkedWordThatIsTypedAnewStaysLinked) {
    const struct {
        LLERange selected;
        std::vector<int> erased;
        const char16_t* typed;
        const char* linked; // the letters of the link
    } cases[] = {{{4, 8}, {}, u"site then", "site"},
                 {{4, 13}, {}, u"that page too", "that page"},
                 {{13, 13}, {LLE_KEY_BACKSPACE, LLE_KEY_BACKSPACE}, u"st it", "this sist"},
                 {{4, 4}, {LLE_KEY_DELETE}, u"T", "This site"},
                 {{4, 13}, {LLE_KEY_DELETE}, u"text", ""},
                 {{13, 13}, {}, u"s", "this site"}};
    for (const auto& row : cases) {
        Editor editor(u"see this site now");
        const LLECrossRefAttr link{LLE_CROSSREF_LINK, u"", u"a.org"};
        // Only the row that selects 4 to 8 links "this" alone; the other rows link "this site", 4
        // to 13, whatever they select afterwards.
        editor.select(4, row.selected.end == 8 ? 8 : 13);
        ASSERT_TRUE(editor.DoCommand(LLC_LINK, &link));
        editor.select(row.selected.start, row.selected.end);
        for (const int key : row.erased)
            editor.press(key);
        editor.type(row.typed);
        std::u16string linked;
        // Gathers the linked letters of the whole page in order, so a link that spread too far or
        // broke off too early shows up in the string.
        for (const LLELetter& letter : editor.tree().letters({0, editor.tree().length()}))
            linked += letter.link ? std::u16string(1, letter.unit) : u"";
        EXPECT_EQ(platform::toUtf8(linked), row.linked) << editor.text();
    }
}

// "¶" ends a line of the scanned page, and belongs to the letter before it.
TextRef scanned(std::u16string_view text) {
    // Works on a copy of the page, and below replaces the body, its first box and the paragraphs
    // by changed copies, since pages share these parts by pointer.
    auto page = std::make_shared<PageText>(*pageWith(std::u16string(text)));
    page->body = engine::changed(*page->body, [](TextNode& body) {
        body.children[0] = engine::changed(*body.children[0], [](TextNode& box) {
            for (ParagraphRef& paragraph : box.paragraphs) {
                const auto copy = std::make_shared<Paragraph>(*paragraph);
                copy->letters.clear();
                // The mark itself is not stored: it sets a flag on the letter stored last. So it
                // must follow a letter of the same paragraph, as back() needs a letter to return.
                for (const LLELetter& letter : paragraph->letters)
                    if (letter.unit == u'¶')
                        copy->letters.back().flags |= LETTER_LINEEND;
                    else
                        copy->letters.push_back(letter);
                paragraph = copy;
            }
        });
    });
    return page;
}

// The reverse of scanned: writes "¶" behind each letter that has the flag, so a result can be
// compared with a page written in the same notation.
std::string withLineEnds(const Editor& editor) {
    std::u16string text;
    for (const LLELetter& letter : editor.tree().letters({0, editor.tree().length()})) {
        text += letter.unit;
        text += letter.flags & LETTER_LINEEND ? u"¶" : u"";
    }
    return platform::toUtf8(text);
}

// Typing behind the last letter of a line moves the line end to the new last letter: "two¶"
// becomes "twox.¶". A paragraph break put in there, or the joining of two paragraphs, drops the
// line end instead. In the last two rows the place between the soft hyphen and "b" is given once
// as behind letter 3 and once as before letter 4; the first types at the end of the upper line,
// the second at the start of the lower one.
TEST(Typing, BehindTheLastLetterOfALineStaysOnThatLine) {
    const struct {
        const char16_t* page;
        LLEObject caret;
        std::function<void(Editor&)> edit;
        const char* result;
    } cases[] = {
        {u"one ¶two¶", {2, 7, 0}, [](Editor& e) { e.type(u"x."); }, "one ¶twox.¶"},
        {u"one¶\ntwo¶", {2, 3, 0}, [](Editor& e) { e.DoCommand(LLC_TEXT, u"x\ny", -1); }, "onex\ny\ntwo¶"},
        {u"one¶\ntwo¶", {2, 4, 0}, [](Editor& e) { e.press(LLE_KEY_BACKSPACE); }, "onetwo¶"},
        {u"one ¶two¶", {2, 4, 0}, [](Editor& e) { e.type(u"x"); }, "one ¶xtwo¶"},
        {u"har\u00AD¶bour¶", {2, 3, 1}, [](Editor& e) { e.type(u"xy"); }, "har\u00ADxy¶bour¶"},
        {u"har\u00AD¶bour¶", {2, 4, 0}, [](Editor& e) { e.type(u"xy"); }, "har\u00AD¶xybour¶"}};
    for (const auto& [page, caret, edit, result] : cases) {
        Editor editor({scanned(page)});
        // Set by object and not with select, which takes a bare position and so could not tell the
        // end of one line from the start of the next.
        ASSERT_TRUE(editor.selection().SetRange(caret, caret));
        edit(editor);
        EXPECT_EQ(withLineEnds(editor), result);
    }

    // The "d" of the copied "word" ends a line on its own page. Pasted at the start of another
    // page it must come without that line end, or the line there would break after "word".
    Editor source({scanned(u"last word¶")}), target({scanned(u"one ¶two¶")});
    source.select(u"word");
    const UINT copied = source.CreateClipboardData(LLE_DATA_FOR_COPY);
    DWORD size = 0;
    const void* data = nullptr;
    ASSERT_TRUE(source.RenderClipboardData(copied, LLE_PAGESTREAM, size, data));
    target.select(0, 0);
    ASSERT_TRUE(target.DoCommand(LLC_PAGESTREAM, data, int(size)));
    EXPECT_EQ(withLineEnds(target), "wordone ¶two¶");
}

TEST(Typing, ListsAreLeftWithEnterAndBackspace) {
    Editor editor(u"a\nb\nc");
    const LLEParaFormat list{.mask = LLE_PARA_BULLETS | LLE_PARA_LEFT | LLE_PARA_FIRSTLINE,
                             .firstLine = -360,
                             .left = 1080,
                             .bullets = {.kind = LLE_LIST_DECIMAL}};
    // Position 4 is the start of "c", and a selection that ends at the start of a paragraph leaves
    // that paragraph out, so only "a" and "b" become items.
    editor.select(0, 4);
    editor.DoCommand(LLC_PARAFORMAT, &list);
    const auto shown = [&] { // numbers and left indents
        std::string all;
        for (const engine::ParagraphPlace& place : editor.tree().paragraphs())
            all += std::to_string(place.number) + ":" + std::to_string(place.paragraph->format.left) + " ";
        return all;
    };
    // Enter at the end of "b" makes a third, empty item. Enter in that empty item takes it out of
    // the list instead of adding a fourth; its left indent becomes 1080 - 360 = 720, the place
    // where the first line began.
    editor.select(3, 3);
    editor.press(LLE_KEY_ENTER);
    EXPECT_EQ(shown(), "1:1080 2:1080 3:1080 0:0 ");
    editor.press(LLE_KEY_ENTER);
    EXPECT_EQ(shown(), "1:1080 2:1080 0:720 0:0 ");
    // Backspace at the start of "b" first takes away only the number, with the same indent of 720,
    // and the text stays. The second Backspace finds no number any more and joins the paragraph to
    // "a".
    editor.select(2, 2);
    editor.press(LLE_KEY_BACKSPACE);
    EXPECT_EQ(shown(), "1:1080 0:720 0:720 0:0 ");
    editor.press(LLE_KEY_BACKSPACE);
    EXPECT_EQ(editor.text(), "ab\n\nc");
}

// Puts itself in as the seat for as long as it lives, so time stands still unless a test moves it,
// and rest returns at once. Tests declare it before their Editor, which is therefore destroyed
// first and has the clock to the end.
struct StoppedClock : platform::Seat {
    StoppedClock() { platform::setSeat(this); }
    ~StoppedClock() override { platform::setSeat(nullptr); }
    platform::Moment now() override { return time; }
    void rest(std::unique_lock<std::recursive_mutex>&, platform::Moment) override {}
    void wake() override {}
    platform::Moment time = 100'000;
};

// A pause of 2000 begins a new step, one of 1999 does not: "ab" and "cd" are two steps because
// only the pause after "b" is 2000. The two Backspaces form a step of their own, and typing "e"
// after them begins another, which makes four undos from "abe" back to the empty page.
TEST(Typing, BeginsANewStepAfterAPauseAndWithErasing) {
    StoppedClock clock;
    Editor editor(u"");
    for (const char16_t letter : std::u16string_view(u"abcd")) {
        // Typed one letter at a time so that the clock can move between letters.
        editor.type({&letter, 1});
        clock.time += letter == u'b' ? 2000 : 1999;
    }
    editor.press(LLE_KEY_BACKSPACE);
    editor.press(LLE_KEY_BACKSPACE);
    editor.type(u"e");
    for (const char* expected : {"ab|", "abcd|", "ab|", "|"}) {
        ASSERT_TRUE(editor.DoCommand(LLC_UNDO));
        EXPECT_EQ(editor.shown(), expected);
    }
}

// The clock never moves here, so pauses cannot be what divides the steps. Enter belongs to the
// step it ends, so "one" and its break go together, while moving the caret puts "X" in a step of
// its own. Three undos empty the list and the fourth is refused.
TEST(Typing, JoinsOneStepUntilTheCaretMovesOrEnterIsPressed) {
    const StoppedClock clock;
    Editor editor(u"");
    editor.type(u"one");
    editor.press(LLE_KEY_ENTER);
    editor.type(u"two");
    editor.select(0, 0);
    editor.type(u"X");
    for (const char* expected : {"|one\ntwo", "one\n|", "|"}) {
        ASSERT_TRUE(editor.DoCommand(LLC_UNDO));
        EXPECT_EQ(editor.shown(), expected);
    }
    EXPECT_FALSE(editor.DoCommand(LLC_UNDO));
}

TEST(Typing, AFormatChosenAtTheCaretHoldsUntilItMoves) {
    Editor editor(u"ab");
    editor.select(1, 1);
    editor.DoCommand(LLC_STYLEBIT, LLE_STYLE_BOLD, TRUE);
    EXPECT_EQ(editor.selection().GetContext().charFormat->style, LLE_STYLE_BOLD);
    // A format chosen at a mere caret changes no text, so it makes no undo step.
    EXPECT_EQ(editor.GetUndoLevels(), 0);
    editor.type(u"xy");
    // Italic is chosen behind "axy", but moving the caret to 4 drops it before anything is typed,
    // so "z" comes out plain.
    editor.DoCommand(LLC_STYLEBIT, LLE_STYLE_ITALIC, TRUE);
    editor.select(4, 4);
    editor.type(u"z");
    EXPECT_EQ(editor.formatAt(2).style, LLE_STYLE_BOLD);
    EXPECT_EQ(editor.formatAt(4).style, 0);
    // "a" is plain and "xy" is bold, so the style bits have no common value and their flag is
    // missing from the mask, while the other properties still agree.
    editor.select(0, 3);
    EXPECT_EQ(editor.selection().GetContext().charFormat->mask, LLE_CHAR_ALL & ~LLE_CHAR_STYLE);
}

TEST(Moving, ThroughWordsSentencesAndParagraphs) {
    using Move = std::function<BOOL(const LLEMoveTo&, LLEObject&)>;
    // Fixes the kind of word in advance, so that the word moves can be called with the same two
    // arguments as the moves that need no kind.
    const auto word = [](auto move, int kind) -> Move {
        return [=](const LLEMoveTo& moveTo, LLEObject& object) { return (moveTo.*move)(object, kind); };
    };
    // The kinds of word differ at punctuation: from "|one, two" a user's word stops before the
    // comma, a recognised one runs on to "two". An apostrophe within "don't" and the signs within
    // "1,250.50" do not part a word, nor does the point in "1.5" end a sentence. At either end of
    // the text a move to the next or previous object succeeds without moving, but a caret between
    // two blanks has no word to go to the beginning of.
    const struct {
        const char* before;
        Move move;
        const char* after; // null: refused
    } cases[] = {{"a|😀b", &LLEMoveTo::NextObject, "a😀|b"},
                 {"ab|", &LLEMoveTo::NextObject, "ab|"},
                 {"|ab", &LLEMoveTo::PrevObject, "|ab"},
                 {"|one, two", word(&LLEMoveTo::NextWord, LLE_WORD_USER), "one|, two"},
                 {"|one, two", word(&LLEMoveTo::NextWord, LLE_WORD_RECOGNISED), "one, |two"},
                 {"one\n|two", word(&LLEMoveTo::PrevWord, LLE_WORD_USER), "|one\ntwo"},
                 {"a don't| b", word(&LLEMoveTo::BeginOfWord, LLE_WORD_USER), "a |don't b"},
                 {"a 1,250.50| b", word(&LLEMoveTo::BeginOfWord, LLE_WORD_USER), "a |1,250.50 b"},
                 {"|one.", word(&LLEMoveTo::EndOfWord, LLE_WORD_RECOGNISED), "one.|"},
                 {"a | b", word(&LLEMoveTo::BeginOfWord, LLE_WORD_USER), nullptr},
                 {"|It is 1.5 m. So!", &LLEMoveTo::NextSentence, "It is 1.5 m. |So!"},
                 {"a\nb\nc|d", &LLEMoveTo::PrevPara, "a\n|b\ncd"},
                 {"|a\nbc", &LLEMoveTo::LastPara, "a\n|bc"}};
    for (const auto& [before, move, after] : cases) {
        const auto editor = editorShowing(before);
        LLEObject object = editor->selection().GetEndPos(FALSE);
        EXPECT_EQ(move(*editor->GetMoveToHandler(), object), after != nullptr) << before;
        editor->selection().SetRange(object, object);
        // A refused move must leave the object as it was, so the caret is then expected where it
        // started.
        EXPECT_EQ(editor->shown(), after ? after : before);
    }
}

// The range covers "two", 4 to 7. Text put in at its start is taken in, text put in at its end is
// not. An edit that overlaps one side leaves the rest covered: replacing 5 to 9, "wo t", by "AB"
// gives "tAB", and erasing 2 to 5, "e t", leaves "wo".
TEST(Ranges, FollowEditsAndTheirUndoing) {
    const struct {
        LLERange replaced;
        const char16_t *text, *covered;
    } cases[] = {{{0, 3}, u"1", u"two"}, {{4, 4}, u"x", u"xtwo"}, {{7, 7}, u"x", u"two"},
                 {{4, 7}, u"2", u"2"},   {{5, 9}, u"AB", u"tAB"}, {{2, 5}, u"", u"wo"}};
    for (const auto& [replaced, text, covered] : cases) {
        Editor editor(u"one two three");
        LLERange range{4, 7};
        // The document is handed the address and moves the numbers in this very object, which is
        // why they are read again after each edit.
        editor.AddRange(&range);
        editor.select(replaced.start, replaced.end);
        editor.DoCommand(LLC_TEXT, text, -1);
        EXPECT_EQ(editor.GetPageText(range.start, range.length()).text(), covered);
        editor.DoCommand(LLC_UNDO);
        // Undoing need not restore the exact bounds; it is enough that the range still contains
        // "two".
        EXPECT_GE(editor.GetPageText(range.start, range.length()).Find(u"two"), 0);
    }
}

TEST(Notifications, ComeInOrderAndOnceAGroup) {
    Editor editor(u"abc");
    // Brings the document up to date first, so that the letters gathered below come from the
    // typing alone.
    editor.UpdateDocument();
    editor.notifications.clear();
    editor.type(u"x");
    EXPECT_EQ(std::exchange(editor.notifications, {}), "MSU");
    // Inside a group each letter still reports its selection, but the change of the document is
    // reported once, when the group ends. The step is then listed under the command given at the
    // beginning, not as typing.
    editor.DoCommand(LLC_BEGIN, LLC_PASTE, LLE_GROUP_PLAIN);
    editor.type(u"yz");
    editor.DoCommand(LLC_END);
    EXPECT_EQ(std::exchange(editor.notifications, {}), "SSM");
    EXPECT_EQ(editor.GetUndoCommand(0), LLC_PASTE);

    // A group in which nothing happened ends without a notification or an undo step. The second
    // end has no beginning to match and is refused.
    editor.DoCommand(LLC_BEGIN, LLC_CUT, LLE_GROUP_PLAIN);
    EXPECT_TRUE(editor.DoCommand(LLC_END));
    EXPECT_FALSE(editor.DoCommand(LLC_END));
    EXPECT_EQ(editor.notifications, "");
    EXPECT_EQ(editor.GetUndoLevels(), 2);
}

TEST(Pages, EditsAreInTheStoreAndOnlyAnUnchangedPageKeepsItsUndoList) {
    Editor editor({pageWith(u"one"), nullptr});
    editor.type(u"x");
    EXPECT_EQ(LLEGetLetters(*editor.page().text).size(), 4u);
    EXPECT_TRUE(editor.stored.modified);
    // Closing keeps the document usable but leaves no page to type on. The stored text is
    // unchanged when the page is opened again, so its one undo step is still there.
    editor.ClosePage();
    EXPECT_TRUE(editor.IsLogicalPageAvailable() && !editor.IsPageOpened() &&
                !editor.DoCommand(LLC_TYPE, 'y', 0));
    editor.OpenPage(0);
    EXPECT_EQ(editor.GetUndoLevels(), 1);

    // Replaces the stored text behind the editor's back. The old step belongs to a text that is
    // gone, so it is dropped: after undoing "y" no level is left.
    editor.page().text = pageWith(u"read again");
    editor.type(u"y");
    editor.DoCommand(LLC_UNDO);
    EXPECT_EQ(editor.text(), "read again");
    EXPECT_EQ(editor.GetUndoLevels(), 0);

    // A page without text opens as an empty one, yet only looking at it must not write a text into
    // the store.
    editor.OpenPage(editor.GetPageID(1), -1);
    EXPECT_EQ(editor.shown(), "|");
    EXPECT_EQ(editor.page(1).text, nullptr);
    try {
        editor.OpenPage(2);
        ADD_FAILURE();
    } catch (LLEException* error) {
        // The exception is thrown as a pointer, so the handler takes ownership and frees it once
        // the code has been read.
        EXPECT_EQ(std::unique_ptr<LLEException>(error)->GetCode(), LLE_ERROR_PAGE);
    }
    editor.SetProperties({LLE_PROPERTY_READONLY});
    EXPECT_FALSE(editor.DoCommand(LLC_TYPE, 'y', 0));
}

// The soft hyphen in the second word is skipped, so that word is found at 7. Matching whole words
// in the right case leaves only 7, as 0 has a capital and 23 goes on with an "s". The search for
// similar shapes takes "rn" for "m" and so finds "rnodern" at 15.
TEST(Searching, Options) {
    Editor editor(u"Modern mod\u00ADern\nrnodern moderns");
    EXPECT_EQ(matchesOf(editor, u"modern", 0), (std::vector{0, 7, 23}));
    EXPECT_EQ(matchesOf(editor, u"modern", LLE_FIND_UP), (std::vector{23, 7, 0}));
    EXPECT_EQ(matchesOf(editor, u"modern", LLE_FIND_MATCHCASE | LLE_FIND_WHOLEWORD), (std::vector{7}));
    EXPECT_EQ(matchesOf(editor, u"modern", LLE_FIND_SIMILAR | LLE_FIND_WHOLEWORD), (std::vector{0, 7, 15}));
}

// Signs from the keyboard find their typographic forms, and a plain and a no-break blank find each
// other. Matching case also makes the apostrophe exact but still leaves blanks alike, so "and
// gone" is found at 28 across a no-break blank.
TEST(Searching, TypographicSignsAreThoseOfTheKeyboard) {
    Editor editor(u"O’Brien said: “well‑known – and\u00A0gone”");
    const std::pair<const char16_t*, int> texts[] = {
        {u"o'brien", 0}, {u"\"Well-known - AND gone\"", 14}, {u"O’Brien\u00A0said", 0}};
    for (const auto& [text, position] : texts)
        EXPECT_EQ(matchesOf(editor, text, 0), std::vector{position});
    EXPECT_TRUE(matchesOf(editor, u"O'Brien", LLE_FIND_MATCHCASE).empty());
    EXPECT_EQ(matchesOf(editor, u"and gone", LLE_FIND_MATCHCASE), std::vector{28}); // blanks look alike
}

// A hyphen on its own finds only hyphens, but within "1914-1918" it finds the dash too. A
// typographic sign in the search finds just itself, as "don’t" leaves "don't" alone. The plain
// blank finds the no-break one even on its own, but not the other way round.
TEST(Searching, SignsThatAreSearchedForAloneOrAreTypographicFindOnlyThemselves) {
    const struct {
        const char16_t *text, *find, *replace;
        const char* result;
    } cases[] = {{u"1914–1918, a-b", u"-", u"", "1914–1918, ab"},
                 {u"«one» “two”", u"«", u"„", "„one» “two”"},
                 {u"«one» “two”", u"“", u"„", "«one» „two”"},
                 {u"1914–1918 or 1914-1918", u"1914-1918", u"then", "then or then"},
                 {u"don’t, don't", u"don't", u"do not", "do not, do not"},
                 {u"don’t, don't", u"don’t", u"do not", "do not, don't"},
                 {u"a\u00A0b c", u" ", u"_", "a_b_c"},
                 {u"a\u00A0b c", u"\u00A0", u"_", "a_b c"}};
    for (const auto& [text, find, replace, result] : cases) {
        Editor editor(text);
        LLEFindReplace search{.flags = LLE_FIND_REPLACEALL, .findText = find, .replaceText = replace};
        EXPECT_TRUE(editor.FindReplaceText(search));
        EXPECT_EQ(editor.text(), result) << platform::toUtf8(find);
    }
}

TEST(Searching, ReplacesOneAllOrOnAnotherPage) {
    Editor editor({pageWith(u"a b a\na"), pageWith(u"aa")});
    LLEFindReplace search{.flags = LLE_FIND_STEP, .findText = u"a", .replaceText = u"aX"};
    ASSERT_TRUE(editor.FindReplaceText(search));
    // Puts in an empty text between finding and replacing. This must not count as an edit: it
    // makes no undo step, and the first "a" can still be replaced afterwards.
    editor.select(0, 0);
    editor.DoCommand(LLC_TEXT, u"", 0);
    search.flags = LLE_FIND_REPLACE;
    EXPECT_TRUE(editor.FindReplaceText(search));
    EXPECT_FALSE(editor.FindReplaceText(search)); // "aX" is no match
    search.flags = LLE_FIND_REPLACEALL;
    // The callback answers 0 from 50 percent on, which stops the search. The stopped run must
    // leave the text alone, as the next one still makes three replacements: "aX b a\na" becomes
    // "aXX b aX\naX". The two undo levels are the single replacement and this full run.
    editor.GetProgress().callback = [](int percent, void*) { return int(percent < 50); };
    EXPECT_FALSE(editor.FindReplaceText(search));
    editor.GetProgress() = {};
    EXPECT_TRUE(editor.FindReplaceText(search));
    EXPECT_EQ(search.replacements, 3);
    EXPECT_EQ(editor.text(), "aXX b aX\naX");
    EXPECT_EQ(editor.GetUndoLevels(), 2);

    // Replaces on a page that is not open, straight in the store. The range of nine reaches past
    // the four letters and yields just those that are there.
    search.pageId = editor.GetPageID(1);
    EXPECT_TRUE(editor.FindReplaceText(search));
    EXPECT_EQ(engine::PageTree(editor.page(1).text).string({0, 9}), u"aXaX");

    ASSERT_TRUE(editor.OpenPage(1));
    // Keeps a copy of the page as it was opened, to show that the undo of a replacement made while
    // the page was closed restores the letters without touching the margins or the identity of the
    // body.
    const store::PageText page = editor.tree().text();
    EXPECT_TRUE(editor.DoCommand(LLC_UNDO));
    EXPECT_EQ(editor.text(), "aa");
    EXPECT_EQ(edgesOf(editor.tree().text().margins), edgesOf(page.margins));
    EXPECT_EQ(editor.tree().text().body->id, page.body->id);
}

// The extra box is the first child and has no paragraph, so the editor adds one on opening, which
// shifts the positions behind it. The match found while the page was closed must already allow for
// that.
TEST(Searching, APlaceOnAnotherPageIsRightOnceThatIsOpen) {
    const auto page = std::make_shared<store::PageText>(*pageWith(u"a needle"));
    page->body = engine::changed(*page->body, [](store::TextNode& body) {
        const RECT above{1000, 200, 10000, 900};
        const auto blank = engine::newNode({}, store::LayoutKind::TextBox, above);
        blank->paragraphs.clear(); // the editor adds one
        body.children.insert(body.children.begin(), blank);
    });
    Editor editor({pageWith(u"b"), page});
    LLEFindReplace search{.flags = LLE_FIND_STEP, .findText = u"needle"};
    search.pageId = editor.GetPageID(1);
    ASSERT_TRUE(editor.FindReplaceText(search));
    ASSERT_TRUE(editor.OpenPage(1));
    EXPECT_EQ(search.start, editor.find(u"needle"));
}

// The paragraphs of the table come row by row, so a column numbered downwards reads 0 1 0, 0 2 0,
// 0 3 0. Paragraphs outside the table add nothing to the string.
TEST(Lists, TheCellsOfAColumnAreNumberedDownwards) {
    Editor editor({mixedPage()});
    editor.selectCells(0, 1, 2, 1);
    const LLEParaFormat list{.mask = LLE_PARA_BULLETS, .bullets = {.kind = LLE_LIST_DECIMAL, .start = 1}};
    ASSERT_TRUE(editor.DoCommand(LLC_PARAFORMAT, &list));
    std::string numbers;
    for (const engine::ParagraphPlace& place : editor.tree().paragraphs())
        numbers += place.table ? std::to_string(place.number) : "";
    EXPECT_EQ(numbers, "010020030");
}

TEST(Lists, AreNumberedOverThePage) {
    Editor editor(u"a\nb\nplain\nc\nd");
    const auto number = [&](int from, int to, int start) {
        const LLEParaFormat list{.mask = LLE_PARA_BULLETS,
                                 .bullets = {.kind = LLE_LIST_DECIMAL, .start = start}};
        editor.select(from, to);
        ASSERT_TRUE(editor.DoCommand(LLC_PARAFORMAT, &list));
    };
    number(0, 4, 5); // ends at the start of "plain"
    // A start of 0 carries on the list above, past "plain", so "c" gets 7 after 5 and 6. A start
    // of 1 begins anew, so "d" gets 1.
    number(10, 10, 0);
    number(12, 12, 1);
    std::vector<int> numbers;
    for (const engine::ParagraphPlace& place : editor.tree().paragraphs())
        numbers.push_back(place.number);
    EXPECT_EQ(numbers, (std::vector{5, 6, 0, 7, 1}));

    LLEParaFormat before, list;
    // The paragraph just above "c" has no number, yet the last number of the list is still found
    // further up, at "b".
    editor.select(10, 10);
    EXPECT_TRUE(editor.selection().GetNumberingInfo(before, list));
    EXPECT_FALSE(before.mask & LLE_PARA_NUMBERED);
    EXPECT_EQ(editor.selection().GetNumberingLastNumber(), 6);
}

TEST(Lists, LeaveAPictureAloneThatIsSelectedFromTheTextBelowIt) {
    PageDraft draft;
    draft.picture({1000, 1000, 4000, 3000});
    draft.text({1000, 4000, 10000, 8000}, u"text");
    Editor editor({draft.finish()});
    // Pictures hold no letters to point at, so this end of the selection is named by the id of the
    // picture's node. The selection starts in the text and runs up to the picture above it.
    const LLEObject picture{LLE_OBJECT_PICTURE, 0, 0, editor.node(store::LayoutKind::Picture).id.second};
    ASSERT_TRUE(editor.selection().SetRange(editor.selection().GetLLEObject(0), picture));
    const LLEParaFormat list{.mask = LLE_PARA_BULLETS, .bullets = {.kind = LLE_LIST_DECIMAL, .start = 1}};
    editor.DoCommand(LLC_PARAFORMAT, &list);
    EXPECT_EQ(editor.tree().paragraphs()[0].number, 0);
}

TEST(Styles, AChangedStyleChangesItsTextOnAllPages) {
    Editor editor({pageWith(u"one"), pageWith(u"Title bold\ntext")});
    LLEParaStyle heading{.name = u"Heading", .character = {.format = {.size = 1800}}};
    ASSERT_TRUE(editor.DoCommand(LLC_ADDPARASTYLE, &heading));
    // A second style of the same name is refused.
    EXPECT_FALSE(editor.DoCommand(LLC_ADDPARASTYLE, &heading));
    editor.OpenPage(1);
    editor.select(u"bold");
    editor.DoCommand(LLC_STYLEBIT, LLE_STYLE_BOLD, TRUE);
    ASSERT_TRUE(editor.DoCommand(LLC_PARASTYLE, &heading));
    EXPECT_EQ(editor.selection().GetContext().paraStyle->name, u"Heading");
    EXPECT_EQ(editor.formatAt(0).size, 1800);

    editor.OpenPage(0);
    editor.notifications.clear();
    // Edited while the first page is open and the style is in use only on the second. Hence a page
    // and the document report a change, but no selection does.
    heading.character.format.size = 2400;
    heading.character.format.style = LLE_STYLE_ITALIC;
    ASSERT_TRUE(editor.DoCommand(LLC_EDITPARASTYLE, editor.GetParaStyles().back().id, &heading));
    EXPECT_EQ(editor.notifications, "PM");
    const auto formatOnSecond = [&](size_t i) {
        return LLEFormatOf(LLEGetLetters(*editor.page(1).text)[i].format).character;
    };
    EXPECT_EQ(formatOnSecond(6).size, 2400);
    EXPECT_EQ(formatOnSecond(0).style, LLE_STYLE_ITALIC);
    // "bold" at 6 keeps its own bold and gains the italic of the style. Position 12 is in the
    // second paragraph, which does not have the style and keeps its size.
    EXPECT_EQ(formatOnSecond(6).style, LLE_STYLE_BOLD | LLE_STYLE_ITALIC);
    EXPECT_EQ(formatOnSecond(12).size, 1100);

    // The count tells that something changed, not how far the document is from its first state, so
    // undoing raises it as well.
    const int count = editor.GetDocLayerModifyCount();
    editor.DoCommand(LLC_UNDO);
    EXPECT_EQ(formatOnSecond(6).size, 1800);
    EXPECT_GT(editor.GetDocLayerModifyCount(), count);
}

TEST(Styles, AStyleThatAnotherPageUsesOutlivesTheUndoOfItsMaking) {
    Editor editor({pageWith(u"one"), pageWith(u"two")});
    const LLEParaStyle heading{.name = u"Heading"}, quote{.name = u"Quote"};
    const LLECharStyle code{.name = u"Code"};
    // Must follow the making of the style on the first page: undo lists belong to pages, so the
    // undo after returning there takes back the making, not the use on the second page.
    const auto useOnSecondPage = [&](int command, const auto& style) {
        editor.OpenPage(1);
        editor.select(0, 3);
        ASSERT_TRUE(editor.DoCommand(command, &style));
        editor.OpenPage(0);
        ASSERT_TRUE(editor.DoCommand(LLC_UNDO));
    };
    ASSERT_TRUE(editor.DoCommand(LLC_ADDPARASTYLE, &heading));
    useOnSecondPage(LLC_PARASTYLE, heading);
    ASSERT_TRUE(editor.DoCommand(LLC_ADDCHARSTYLE, &code));
    useOnSecondPage(LLC_CHARSTYLE, code);
    ASSERT_TRUE(editor.DoCommand(LLC_ADDPARASTYLE, &quote) && editor.DoCommand(LLC_UNDO)); // nobody uses it
    // "Quote" is gone because no page used it, which leaves the style a new document starts with
    // and "Heading".
    EXPECT_EQ(editor.GetParaStyles().size(), 2u);
    editor.OpenPage(1);
    editor.select(0, 3);
    EXPECT_EQ(editor.selection().GetContext().paraStyle->name, u"Heading");
    EXPECT_EQ(editor.selection().GetContext().charStyle->name, u"Code");
}

TEST(Styles, ChangeOnlyWhatTheyName) {
    Editor editor(u"Title\ntext");
    editor.select(0, 5);
    const LLEFontAttr arial{.name = u"Arial"};
    const LLECharFormat large{.mask = LLE_CHAR_SIZE, .size = 1800};
    ASSERT_TRUE(editor.DoCommand(LLC_FONT, &arial) && editor.DoCommand(LLC_CHARFORMAT, &large));
    const LLELetterFormat own = LLEFormatOf(editor.tree().letterAt(0).format);

    // An empty mask and an empty font name make a style that sets nothing for letters. "Quote"
    // therefore changes the indent and leaves Arial and 1800 in place.
    const LLECharStyle nothing{.format = {.mask = 0}, .font = {.name = {}}};
    const LLEParaStyle quote{.name = u"Quote", .format = {.left = 720}, .character = nothing};
    ASSERT_TRUE(editor.DoCommand(LLC_ADDPARASTYLE, &quote) && editor.DoCommand(LLC_PARASTYLE, &quote));
    EXPECT_EQ(editor.selection().GetContext().paraFormat->left, 720);
    EXPECT_EQ(LLEFormatOf(editor.tree().letterAt(0).format), own);

    LLECharStyle italic = nothing, red = nothing;
    italic.name = u"Emphasis", italic.format = {.mask = LLE_CHAR_STYLE, .style = LLE_STYLE_ITALIC};
    red.name = u"Warning", red.format = {.mask = LLE_CHAR_TEXTCOLOUR, .textColour = RGB(255, 0, 0)};
    for (const LLECharStyle& style : {italic, red}) {
        ASSERT_TRUE(editor.DoCommand(LLC_ADDCHARSTYLE, &style) && editor.DoCommand(LLC_CHARSTYLE, &style));
        // Starts from the letters' own format in each round, so the italic of the first style must
        // have gone when the second is applied.
        LLELetterFormat expected = own;
        expected.character.CopyEx(style.format);
        expected.style = editor.GetCharStyles().back().id;
        EXPECT_EQ(LLEFormatOf(editor.tree().letterAt(0).format), expected);
    }
    // Going back to the first character style takes off only what the last style added, so the
    // size is still 1800. Applying it again clears the letters' own formats too.
    const LLECharStyle none = editor.GetCharStyles().front();
    ASSERT_TRUE(editor.DoCommand(LLC_CHARSTYLE, &none));
    EXPECT_EQ(LLEFormatOf(editor.tree().letterAt(0).format), own);
    ASSERT_TRUE(editor.DoCommand(LLC_CHARSTYLE, &none)); // once more: the letters' own formats
    EXPECT_EQ(editor.formatAt(0).size, none.format.size);
}

TEST(Styles, PastedTextBringsThoseOfItsDocument) {
    const auto styled = [](Editor& editor, LPCWSTR name, int size) {
        LLEParaStyle style{.name = name, .character = {.format = {.size = size}}};
        EXPECT_TRUE(editor.DoCommand(LLC_ADDPARASTYLE, &style));
        editor.select(0, 1);
        EXPECT_TRUE(editor.DoCommand(LLC_PARASTYLE, &style));
    };
    // Each document gets one style of its own, in the same place in its list. A paste that went by
    // place and not by name would show "Address" where "Heading" is expected.
    Editor invoice(u"Total"), letter(u"To\nyou");
    styled(invoice, u"Heading", 1800);
    styled(letter, u"Address", 900);
    invoice.select(0, 5);
    DWORD size = 0;
    const void* data = nullptr;
    invoice.RenderClipboardData(invoice.CreateClipboardData(LLE_DATA_FOR_COPY), LLE_PAGESTREAM, size, data);
    // Copied out, so the paste does not depend on how long the bytes rendered by the other
    // document stay in place.
    std::vector<BYTE> piece(static_cast<const BYTE*>(data), static_cast<const BYTE*>(data) + size);

    letter.select(3, 6);
    ASSERT_TRUE(letter.DoCommand(LLC_PAGESTREAM, piece.data(), int(piece.size())));
    letter.select(4, 4);
    EXPECT_EQ(letter.selection().GetContext().paraStyle->name, u"Heading");
    letter.select(0, 0);
    EXPECT_EQ(letter.selection().GetContext().paraStyle->name, u"Address");
    // One undo takes back the pasted text together with the style it brought.
    letter.DoCommand(LLC_UNDO);
    EXPECT_EQ(letter.GetParaStyles().size(), 2u);
}

TEST(Links, AreSetChangedAndRemovedAsAWhole) {
    Editor editor(u"see here now");
    LLECrossRefAttr link{LLE_CROSSREF_LINK, u"there", u"https://example.org"}, found;
    editor.select(u"here");
    EXPECT_FALSE(editor.IsCommandEnabled(LLC_UNLINK));
    // The link has a text of its own, which replaces the selected one: "here" becomes "there", 4
    // to 9.
    ASSERT_TRUE(editor.DoCommand(LLC_LINK, &link));
    editor.type(u"!"); // behind it, so not in it
    // A caret anywhere within the link is enough: both the query and the removal take it as a
    // whole, as letter 4 shows, and the words stay.
    editor.select(6, 6);
    ASSERT_TRUE(editor.selection().GetCrossRefAttr(found));
    EXPECT_EQ(found, link);
    ASSERT_TRUE(editor.DoCommand(LLC_UNLINK));
    EXPECT_FALSE(editor.GetCrossRefAttr({LLE_OBJECT_LETTER, 4}, found));
    EXPECT_EQ(editor.text(), "see there! now");
}

TEST(StoredPages, AreCountedAndReadLetterByLetter) {
    Editor editor(u"one t\uFFFDo\nthree");
    int counts[LLE_COUNT_SIZE], info[LLE_INFO_SIZE];
    // The 11 are the letters without the blank and the break, 3 + 3 + 5, and they form 3 words.
    LLECountText(*editor.page().text, counts);
    EXPECT_EQ(std::vector(counts, counts + 8), (std::vector{1, 11, 3, 0, 0, 0, 0, 1}));
    EXPECT_TRUE(editor.UpdatePageStatistics());
    // Nothing has changed since the call before, so there is nothing left to update.
    EXPECT_FALSE(editor.UpdatePageStatistics());

    editor.select(u"three");
    editor.DoCommand(LLC_MARK, LLE_MARK_HIGHLIGHT);
    // Position 8 is the "t" of "three", as the break at 7 counts as a letter. Lines and paragraphs
    // count from 0. The text has 13 positions, so 13 itself is refused.
    ASSERT_TRUE(LLEGetCharacter(*editor.page().text, 8, info));
    EXPECT_EQ((std::vector{info[LLE_INFO_UNIT], info[LLE_INFO_FORMAT], info[LLE_INFO_LINE],
                           info[LLE_INFO_PARAGRAPH]}),
              (std::vector<int>{'t', LLE_LOOK_HIGHLIGHTMARK, 1, 1}));
    EXPECT_FALSE(LLEGetCharacter(*editor.page().text, 13, info));
}

TEST(Undo, TwoHundredStepsOnALargePageHoldLessThanTwentyMegabytes) {
    std::u16string text;
    for (int i = 0; i < 100; ++i)
        text += std::u16string(499, u'x') + u'\n';
    Editor editor(text);
    // Moving the caret each time keeps the letters from joining into one step. Of the 210 steps
    // only the last 200 are kept.
    for (int step = 0; step < 210; ++step) {
        editor.select(step * 200, step * 200);
        editor.type(u"y");
    }
    ASSERT_EQ(editor.GetUndoLevels(), 200);

    // Steps share the nodes and paragraphs that did not change, so each address is counted once.
    // Separate copies would come to 200 times 50,000 letters, ten million, far over the limit.
    std::set<const void*> counted;
    size_t bytes = 0;
    for (const engine::Step& step : editor.session().history.undoable()) {
        bytes += sizeof step + sizeof(PageText);
        const engine::PageTree tree(step.before.text);
        for (const engine::NodePlace& place : tree.nodes())
            if (counted.insert(place.node).second)
                bytes += sizeof(TextNode) + place.node->paragraphs.capacity() * sizeof(ParagraphRef);
        for (const engine::ParagraphPlace& place : tree.paragraphs())
            if (counted.insert(place.paragraph).second)
                bytes += sizeof(Paragraph) + place.paragraph->letters.capacity() * sizeof(LLELetter);
    }
    RecordProperty("bytes", int(bytes));
    EXPECT_LT(bytes, 20'000'000u);
}

} // namespace
