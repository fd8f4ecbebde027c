// Keyboard, mouse and clipboard behave as in any word processor.
#include "platform/com/Clipboard.h"
#include "platform/core/Files.h"
#include "platform/dialogs/Shell.h"
#include "tests/Fixture.h"
#include "tests/editor/view/ViewRig.h"

namespace {

// The defaults let a table row write a plain key as {VK_TAB}.
struct Key {
    UINT key;
    bool shift = false, control = false;
};
// The control flag is kept, so Shift(Ctrl(key)) holds both. The nesting works only this way round,
// as Ctrl takes a bare key code and clears the shift flag.
Key Shift(Key key) { return {key.key, true, key.control}; }
Key Ctrl(UINT key) { return {key, false, true}; }

class Typing : public ViewTest {
protected:
    void press(Key key) {
        key.shift&& key.control ? robot.key(key.key, {VK_SHIFT, VK_CONTROL})
        : key.shift             ? robot.key(key.key, {VK_SHIFT})
        : key.control           ? robot.key(key.key, {VK_CONTROL})
                                : robot.key(key.key);
    }
    // The bytes go in exactly as given, without a terminator, so a caller can also offer blocks
    // that are cut short. The clipboard must be opened and emptied before data is set, and the
    // block must be global memory, which the system owns afterwards.
    void putOnClipboard(UINT format, std::string_view bytes) {
        OpenClipboard(nullptr);
        EmptyClipboard();
        ::SetClipboardData(
            format, platform::makeGlobal({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()}));
        CloseClipboard();
    }
};

} // namespace

TEST_F(Typing, KeysMoveSelectAndEditInEveryFormat) {
    // In the texts, | is the caret and [ ] enclose the selection. A letter key without Shift types
    // a small letter, so 'X' gives x. For the remembered column: from column 4 of "12345", Down
    // stops at column 1 of the line "1", and the next Down is back at 4. With Left in between, the
    // caret goes from 2 to 1 in "11", and Down then stays at column 1.
    const struct {
        const char* what;
        const char16_t* before;
        std::vector<Key> keys;
        const char* after;
    } cases[] = {
        {"a letter replaces the selection", u"one [two] three", {{'X'}}, "one x| three"},
        {"Backspace", u"one| two", {{VK_BACK}}, "on| two"},
        {"Delete", u"one| two", {{VK_DELETE}}, "one|two"},
        {"a full stop is no Delete", u"one| two", {{VK_OEM_PERIOD}}, "one.| two"},
        {"Enter", u"one| two", {{VK_RETURN}}, "one\n| two"},
        {"Tab", u"one|two", {{VK_TAB}}, "one\t|two"},
        {"Insert overtypes", u"|one", {{VK_INSERT}, {'X'}, {VK_INSERT}, {'Y'}}, "xy|ne"},
        {"Left goes on from a selection's end", u"one [two] three", {{VK_LEFT}}, "one tw|o three"},
        {"Right does so too", u"one [two] three", {{VK_RIGHT}}, "one two |three"},
        {"Shift selects", u"one| two", {Shift({VK_LEFT}), Shift({VK_LEFT})}, "o[ne] two"},
        {"by words", u"|one two three", {Ctrl(VK_RIGHT), Shift(Ctrl(VK_RIGHT))}, "one [two ]three"},
        {"by words to the text's end", u"one |two", {Shift(Ctrl(VK_RIGHT))}, "one [two]"},
        {"Home and End", u"one\ntw|o\nthree", {{VK_HOME}, Shift({VK_END})}, "one\n[two]\nthree"},
        {"to the text's end", u"o|ne\ntwo", {Shift(Ctrl(VK_END))}, "o[ne\ntwo]"},
        {"the column outlasts a short line", u"1234|5\n1\n12345", {{VK_DOWN}, {VK_DOWN}}, "12345\n1\n1234|5"},
        {"Left forgets it", u"1234|5\n11\n12345", {{VK_DOWN}, {VK_LEFT}, {VK_DOWN}}, "12345\n11\n1|2345"},
        {"Shift+Down in the last line", u"one\nt|wo", {Shift({VK_DOWN})}, "one\nt[wo]"},
        {"Down in the last line", u"one\nt|wo", {{VK_DOWN}}, "one\nt|wo"},
        {"Down with a selection there", u"one\n[tw]o", {{VK_DOWN}, {'X'}}, "one\ntwx|o"},
        {"Up with a selection in the first", u"o[ne]\ntwo", {{VK_UP}, {'X'}}, "onex|\ntwo"},
        {"Right after all was selected",
         u"|one\ntwo",
         {Shift(Ctrl(VK_END)), {VK_RIGHT}, {'X'}},
         "one\ntwox|"},
        {"Down then", u"|one\ntwo", {Shift(Ctrl(VK_END)), {VK_DOWN}, {'X'}}, "one\ntwox|"},
        {"Left after all was selected upwards", u"one\ntwo|", {Shift(Ctrl(VK_HOME)), {VK_LEFT}}, "|one\ntwo"},
        {"Up then", u"one\ntwo|", {Shift(Ctrl(VK_HOME)), {VK_UP}}, "|one\ntwo"},
        {"by words then", u"one\ntwo|", {Shift(Ctrl(VK_HOME)), Ctrl(VK_LEFT)}, "|one\ntwo"},
        {"by paragraphs then", u"one\ntwo|", {Shift(Ctrl(VK_HOME)), Ctrl(VK_UP)}, "|one\ntwo"},
        {"up by paragraphs", u"one\ntwo\nthr|ee", {Ctrl(VK_UP), Ctrl(VK_UP)}, "one\n|two\nthree"},
        {"cut and paste", u"[one ]two ", {Shift({VK_DELETE}), {VK_END}, Shift({VK_INSERT})}, "two one |"},
        {"copy and paste", u"[one]", {Ctrl(VK_INSERT), {VK_END}, Shift({VK_INSERT})}, "oneone|"},
    };
    for (const int format : {HLE_VIEW_PLAINTEXT, HLE_VIEW_FORMATTEDTEXT, HLE_VIEW_FACSIVIEW})
        for (const auto& row : cases) {
            // Each row starts from a newly opened text, so no row sees the caret, the remembered
            // column or the overtype mode of the one before. The clipboard is not reset; the
            // pasting rows fill it themselves.
            open(row.before, format);
            for (const Key key : row.keys)
                press(key);
            EXPECT_EQ(shown(), row.after) << row.what << " in format " << format;
        }
}

TEST_F(Typing, AllIsDeselectedAlsoWhereThePageEndsWithAPicture) {
    PageDraft draft;
    draft.text({1000, 1000, 9000, 2000}, u"one");
    // The picture comes after the last letter, so the end of the selection is not a place in text.
    // Both keys must still bring the caret behind "one".
    draft.picture({1000, 3000, 4000, 5000});
    const store::TextRef page = draft.finish();
    for (const int format : {HLE_VIEW_FORMATTEDTEXT, HLE_VIEW_FACSIVIEW})
        for (const UINT key : {VK_RIGHT, VK_DOWN}) {
            open({page}, format);
            run(ID_TEC_SELECTALL);
            press({key});
            EXPECT_EQ(shown(), "one|");
        }
}

TEST_F(Typing, AltAndTheKeypadSpellACharacter) {
    open(u"|");
    // With a leading zero the digits are a code of the Windows code page, where 233 is é. Without
    // it they belong to the older OEM code page, where 129 is ü.
    for (const std::string_view digits : {"0233", "129"}) {
        robot.keyDown(VK_MENU);
        for (const char digit : digits)
            robot.key(VK_NUMPAD0 + UINT(digit - '0'));
        // The character is complete only when Alt is released, so this must happen after each
        // number.
        robot.keyUp(VK_MENU);
    }
    EXPECT_EQ(shown(), "éü|");
}

TEST_F(Typing, TabWalksThroughATableAndCtrlTabTypes) {
    open({mixedPage()});
    const int cell = view->GetPageText().Find(u"a\tb");
    view->SetSelectionByTextPos(cell, cell, TRUE);
    // Two steps forward and one back lead from the cell of a by way of c to that of b. Ctrl+Tab
    // then types a tab there, so the text has two in a row: the first parts the cells, the second
    // is the typed one.
    robot.key(VK_TAB);
    robot.key(VK_TAB);
    robot.key(VK_TAB, {VK_SHIFT});
    robot.key(VK_TAB, {VK_CONTROL});
    EXPECT_NE(shown().find("a\t\t|b\tc"), std::string::npos) << shown();
    // VK_CLEAR is the middle key of the keypad without Num Lock. What it selects is judged by the
    // merge command, which must be enabled afterwards.
    robot.key(VK_CLEAR, {VK_MENU});
    EXPECT_TRUE(stateOf(ID_TEC_MERGECELLS).enabled);
}

TEST_F(Typing, ShiftWithArrowsSelectsCellsWithinTheirRow) {
    PageDraft draft;
    draft.table({1000, 3000, 7000, 4500}, {{u"a", u"b", u"c"}, {u"d", u"e", u"f"}, {u"g", u"h", u"i"}}, {});
    open({draft.finish()});
    const int cell = view->GetPageText().Find(u"e");
    view->SetSelectionByTextPos(cell, cell, TRUE);
    // Each call goes on from the selection that the previous one left, so the second list of keys
    // extends the first result by a row.
    const auto selected = [&](std::initializer_list<UINT> keys) {
        for (const UINT key : keys)
            robot.key(key, {VK_SHIFT});
        return platform::toUtf8(view->GetSelection()->GetText().view());
    };
    // One step right of e is f, the last cell of the row; the further presses must not run on into
    // the row of g.
    EXPECT_EQ(selected({VK_RIGHT, VK_RIGHT, VK_RIGHT, VK_RIGHT}), "e\tf");
    EXPECT_EQ(selected({VK_DOWN}), "e\tf\nh\ti");
    robot.key(VK_DOWN);
    robot.type(u"x");
    EXPECT_EQ(shown(), "a\tb\tc\nd\te\tf\ng\th\tx|i") << "no row follows, and no cell was emptied";
}

TEST_F(Typing, AKeyRepaintsOnlyItsParagraphAndAllThatItChanged) {
    for (const int format : {HLE_VIEW_PLAINTEXT, HLE_VIEW_FORMATTEDTEXT, HLE_VIEW_FACSIVIEW}) {
        open(u"first|\nsecond\nthird\nfourth\nlast", format);
        // Paints that are still waiting are finished first; otherwise they could wipe out the mark
        // set below.
        robot.idle();
        CPoint far = before(u"last").onScreen();
        view->ScreenToClient(&far);
        // The mark is drawn straight to the window, without the view knowing of it. It survives
        // typing in the first paragraph only if the last line is not painted again.
        CClientDC(view).FillSolidRect(CRect(far, CSize(2, 2)), RGB(1, 2, 3));
        robot.type(u" words");
        EXPECT_EQ(Seen(*view).pixel(far.x, far.y), RGB(1, 2, 3)) << format;

        // Enter opens an empty paragraph, the first Delete joins it with "second", the next takes
        // away the s, and Backspace joins the rest to the first line. The lines below therefore
        // move down and up again, and none may leave dots behind.
        for (const UINT key : {VK_RETURN, VK_DELETE, VK_DELETE, VK_BACK})
            robot.key(key);
        EXPECT_EQ(staleDots(), 0) << format;
    }
}

TEST_F(Typing, TheCaretStaysInSight) {
    open(u"|");
    // The caret must be both shown and inside the client area; a caret that was scrolled away
    // could still count as shown.
    const auto caretIsInSight = [&] {
        CRect client;
        view->GetClientRect(client);
        return robot.caret().hidden == 0 && client.PtInRect(robot.caret().place);
    };
    // Each \r is an Enter, which gives far more lines than the window can hold.
    for (int line = 0; line < 100; ++line)
        robot.type(u"x\r");
    EXPECT_GT(view->GetScrollPosition().y, 0);
    EXPECT_TRUE(caretIsInSight());
    const int bottom = view->GetScrollPosition().y;
    robot.key(VK_PRIOR);
    EXPECT_LT(view->GetScrollPosition().y, bottom);
    EXPECT_TRUE(caretIsInSight());
    robot.key(VK_HOME, {VK_CONTROL});
    EXPECT_TRUE(caretIsInSight());
    EXPECT_EQ(shown().front(), '|');
}

TEST_F(Typing, TheMouseSelects) {
    for (const int format : {HLE_VIEW_PLAINTEXT, HLE_VIEW_FORMATTEDTEXT, HLE_VIEW_FACSIVIEW}) {
        open(u"one two three\nfour five", format);
        // The steps build on each other, as the page is opened only once for each format.
        robot.click(before(u"two"));
        EXPECT_EQ(shown(), "one |two three\nfour five");
        robot.click(before(u"five"), {VK_SHIFT});
        EXPECT_EQ(shown(), "one [two three\nfour ]five");
        // This click also prepares the next step: "our" lies within the former selection, and a
        // press there would drag the text instead of selecting anew.
        robot.click(before(u"three"));
        EXPECT_EQ(shown(), "one two |three\nfour five") << "a click into the selection";
        // The drag starts at "our" and runs backwards. The stop at "ree" must leave nothing
        // behind, since only the start and the last place count.
        robot.drag({before(u"our"), before(u"ree"), before(u"wo")});
        EXPECT_EQ(shown(), "one t[wo three\nf]our five");
        robot.doubleClick(before(u"ive"));
        EXPECT_EQ(shown(), "one two three\nfour [five]");
    }
}

TEST_F(Typing, ADoubleClickOnAFieldOrRuleSelectsNoWordElsewhere) {
    // The places are in twips of the page. At half size 30 of them make a pixel, so the check box
    // is clicked at (171, 345).
    const std::pair<const char*, CPoint> places[] = {
        {"text field", {2000, 10400}}, {"check box", {5150, 10350}}, {"rule", {5000, 7210}}};
    for (const auto& [what, twips] : places) {
        open({mixedPage()}, HLE_VIEW_FACSIVIEW);
        run(ID_TEC_ZOOM_50);
        robot.doubleClick(at({twips.x / 30, twips.y / 30}));
        EXPECT_NE(view->GetSelection()->GetType(), LLE_SELECTION_TEXT) << what << ": " << shown();
    }
}

TEST_F(Typing, ASelectionDoesNotRunOnFromALineOfAForm) {
    using namespace store;
    const auto form = engine::newNode({}, LayoutKind::Form, RECT{1000, 1000, 9000, 9000}, FormKind::Form);
    for (const int row : {0, 1, 2}) {
        // The labels lie 2000 twips apart: rowA from 1200 to 1800, rowB from 3200 to 3800, rowC
        // from 5200 to 5800.
        const auto label = engine::newNode(
            {}, LayoutKind::Form, RECT{1200, 1200 + row * 2000, 8800, 1800 + row * 2000}, FormKind::Text);
        // A label needs paragraphs, and a small page made by pageWith provides them.
        label->paragraphs = pageWith(u"row" + std::u16string(1, u'A' + row))->body->children[0]->paragraphs;
        form->children.push_back(label);
    }
    // The line stands at 2500, between rowA and rowB, but comes last among the children. Its place
    // on the page and its place in the order of nodes thus disagree.
    form->children.push_back(
        engine::newNode({}, LayoutKind::Form, RECT{1200, 2500, 8800, 2500}, FormKind::Line));
    auto page = std::make_shared<PageText>(*pageWith(u""));
    page->body = engine::changed(*page->body, [&](TextNode& body) { body.children = {form}; });
    open({page}, HLE_VIEW_FACSIVIEW);
    run(ID_TEC_ZOOM_50);

    const Spot line = at({5000 / 30, 2500 / 30});
    // The drag ends on the line. If the line counted by its place among the children, the
    // selection would run past rowC.
    robot.drag({before(u"rowA"), before(u"owB"), line});
    EXPECT_EQ(shown(), "[rowA\nrowB]\nrowC");
    // Neither extending to the line nor starting from it may give a text selection.
    robot.click(line, {VK_SHIFT});
    robot.drag({line, before(u"owB")});
    EXPECT_NE(view->GetSelection()->GetType(), LLE_SELECTION_TEXT) << shown();

    open({mixedPage()}, HLE_VIEW_FACSIVIEW); // whose rule line stands between texts
    run(ID_TEC_ZOOM_50);
    robot.drag({before(u"ast box"), at({5000 / 30, 7210 / 30})});
    EXPECT_NE(shown().find("[L]ast box"), std::string::npos) << shown();
}

TEST_F(Typing, HoldingTheButtonBelowTheWindowScrolls) {
    std::u16string lines;
    for (int line = 0; line < 100; ++line)
        lines += u"line\n";
    open(lines + u"end");
    // This drag leaves the window without waiting there; its scroll position is the measure for
    // the second one.
    robot.drag({before(u"line"), Spot(*view, POINT{100, 720})});
    const int without = view->GetScrollPosition().y;
    view->SetSelectionByTextPos(0, 0, TRUE);
    // The steps must be prepared before the press, because they run once the button is down and
    // the mouse is captured. Two seconds pass below the window before the button is released, time
    // enough to scroll on and to carry the selection to the last letter.
    robot.next(Robot::Capture, [&] {
        robot.move(Spot(*view, POINT{400, 720}));
        robot.pass(2000);
        robot.release();
    });
    robot.press(before(u"ine"));
    EXPECT_GT(view->GetScrollPosition().y, without);
    EXPECT_EQ(shown().back(), ']');
}

TEST_F(Typing, DraggedTextMovesOrIsCopiedInOneStep) {
    // The place to drag from lies inside the selection, so the press takes hold of the text. A key
    // of 0 means that none is held; with Control the text is copied, with Shift it moves as
    // without a key.
    const struct {
        const char16_t *before, *from, *to;
        UINT key;
        const char* after;
    } cases[] = {{u"[one ]two three", u"ne", u"three", 0, "two one |three"},
                 {u"one two [three ]x", u"ree", u"one", 0, "three |one two x"},
                 {u"[one ]two three", u"ne", u"three", VK_CONTROL, "one two one |three"},
                 {u"[one ]two three", u"ne", u"three", VK_SHIFT, "two one |three"}};
    for (const auto& row : cases) {
        open(row.before);
        const std::string former = text(0);
        const std::vector<Spot> way{before(row.from), before(u"wo"), before(row.to)};
        row.key ? robot.drag(way, {row.key}) : robot.drag(way);
        EXPECT_EQ(shown(), row.after);
        // A move removes text in one place and inserts it in another. One undo must take back
        // both, and nothing may be left to undo.
        run(ID_TEC_UNDO);
        EXPECT_EQ(text(0), former);
        EXPECT_FALSE(stateOf(ID_TEC_UNDO).enabled);
    }
}

TEST_F(Typing, PastingTakesAnyBlock) {
    using namespace std::literals;
    // The literals need the sv suffix, as a plain string would end at its first zero byte. Text in
    // UTF-16 ends at a zero character, so "junk" is ignored. An odd last byte is dropped: five
    // bytes give "ab". A single byte holds no character, so nothing is pasted and the selection
    // stays.
    const struct {
        UINT format;
        std::string_view bytes;
        const char* after;
    } cases[] = {{CF_UNICODETEXT, "a\0b\0\0\0junk"sv, "<ab|>"},
                 {CF_UNICODETEXT, "a\0b\0c"sv, "<ab|>"},
                 {CF_UNICODETEXT, "a"sv, "<[x]>"},
                 {CF_TEXT, "caf\xE9"sv, "<café|>"},
                 {CF_RTF, "{\\rtf1 rich}"sv, "<rich|>"},
                 {RegisterClipboardFormatW(u"Editor PageStream Data"), "\xFF\xFF\xFF\xFF\x01"sv, "<[x]>"}};
    for (const auto& row : cases) {
        open(u"<[x]>");
        const CReplaceErrorHandler silence(view);
        putOnClipboard(row.format, row.bytes);
        run(ID_TEC_PASTE);
        EXPECT_EQ(shown(), row.after);
    }
}

TEST_F(Typing, ACopyOutlivesItsWindowAndReadOnlyTextStays) {
    open(u"[kept] text");
    // Cutting and typing must do nothing from here on, while copying still works.
    view->SetReadOnly(TRUE);
    robot.key(VK_DELETE, {VK_SHIFT});
    robot.type(u"x");
    EXPECT_EQ(shown(), "[kept] text");
    run(ID_TEC_COPY);
    // Opening again replaces the view from which the text was copied, so the paste cannot rely on
    // it.
    open(u"|");
    run(ID_TEC_PASTE);
    EXPECT_EQ(shown(), "kept|");
}

TEST_F(Typing, AClickOnALinkOpensAddressesAndDocumentsOnly) {
    struct Recorder : platform::Launcher {
        std::u16string opened;
        // The launcher notes the target and reports success, so the test starts no program.
        bool launch(const platform::Launch& launch, HANDLE&) override { return opened = launch.file, true; }
    } shell;
    platform::setLauncher(&shell);
    const std::u16string document = platform::fromUtf8(fixturePath("toolkit/engine/formats/libreoffice.rtf"));
    const std::pair<std::u16string, std::u16string> cases[] = {
        {u"HTTPS://example.org", u"HTTPS://example.org"},
        {u"mailto:a@example.org", u"mailto:a@example.org"},
        {u"www.example.org", u"http://www.example.org"},
        {document, document},
        {u"/" + document, u""},
        {u"/bin/sh", u""},
        {u"/nowhere/letter.pdf", u""},
        {u"javascript:run()", u""}};
    for (const auto& [address, opened] : cases) {
        open(u"see [this link] now");
        ASSERT_TRUE(view->SetHyperlink({LLE_CROSSREF_LINK, u"this link", address.c_str()}));
        // The caret is moved away from the link, so the click does not land in a selection.
        view->SetSelectionByTextPos(0, 0, TRUE);
        // Without this, a refused link would show the target of the row before.
        shell.opened.clear();
        robot.click(before(u"link"));
        EXPECT_EQ(platform::toUtf8(shell.opened), platform::toUtf8(opened));
    }
    // The launcher lives on the stack of this test and must be taken out before it goes.
    platform::setLauncher(nullptr);
}

TEST_F(Typing, TheArrowsFollowVerticalText) {
    const struct {
        int direction;
        UINT onwards, toNextLine;
    } cases[] = {{LLE_DIRECTION_DOWNWARDS, VK_DOWN, VK_LEFT}, {LLE_DIRECTION_UPWARDS, VK_UP, VK_RIGHT}};
    for (const auto& [direction, onwards, toNextLine] : cases) {
        auto page = std::make_shared<store::PageText>(*pageWith(u"one two\none six"));
        page->body = engine::changed(*page->body, [direction = direction](store::TextNode& body) {
            body.children[0] = engine::changed(*body.children[0], [=](store::TextNode& box) {
                box.direction = direction;
                // The box is 2000 twips wide and 4000 high, so each line of vertical text has room
                // for its seven letters.
                box.shape = RECT{1000, 1000, 3000, 5000};
            });
        });
        open({page}, HLE_VIEW_FACSIVIEW);
        // Two steps along the line lead behind "on", and the next key goes to the same place in
        // the second line. The c then makes "once", and Shift with the first key selects the e
        // after it.
        robot.key(onwards);
        robot.key(onwards);
        robot.key(toNextLine);
        robot.type(u"c");
        robot.key(onwards, {VK_SHIFT});
        EXPECT_EQ(shown(), "one two\nonc[e] six") << direction;

        CRect letter;
        // Letter 5 is the w of "two", counted from 0, so the double click lands inside that word.
        engine().GetObjectRect({LLE_OBJECT_LETTER, 5, LLE_BEFORE}, letter);
        robot.doubleClick(at(letter.CenterPoint()));
        EXPECT_EQ(shown(), "one [two]\nonce six") << direction;
    }
}
