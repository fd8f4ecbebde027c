/*
 * Tests bulleted and numbered lists, from reading a start number and restoring stored slots up to
 * work in the dialogs. Many tests change a list by the button, a dialog, the mouse or the
 * clipboard and then read the paragraphs' numbers from the engine as one string, where "1201"
 * means two items, a plain line and a new beginning. The slots are global tables: customising in a
 * dialog changes them, and the numbering button takes the slot used last.
 */
#include "editor/dialogs/BulletSlots.h"
#include "editor/dialogs/HLENumberingEdits.h"
#include "platform/mfc/App.h"
#include "tests/editor/dialogs/DialogRig.h"

namespace {

struct ListDialogs : DialogTest {
    std::string numbers() { // of all paragraphs, 0 for none
        // The numbers are joined without a gap, so the string can be read only while each is below
        // ten.
        std::string all;
        for (const engine::ParagraphPlace& place : engine().session().tree().paragraphs())
            all += std::to_string(place.number);
        return all;
    }
    void turnNumbers(const char16_t* first, const char16_t* last) { // on or off
        // Both words are searched from the start of the text, so each must occur first at the
        // place that is meant.
        select(first, last);
        run(ID_TEC_PARA_NUMBERING);
    }
};

TEST_F(ListDialogs, StartNumbersAreReadInTheirKind) {
    // A result of 0 means that the number was read, -1 that there were only spaces, -2 that the
    // text is no number of that kind. After z the letters are doubled, so "cc" is 26 + 3 = 29,
    // while "ab" is refused. Plain digits count in a list of letters too.
    const struct {
        int kind;
        const char16_t* text;
        int result, number;
    } cases[] = {{LLE_LIST_SMALLROMAN, u"iv", 0, 4},    {LLE_LIST_CAPITALROMAN, u" XL ", 0, 40},
                 {LLE_LIST_SMALLLETTERS, u"cc", 0, 29}, {LLE_LIST_SMALLLETTERS, u"12", 0, 12},
                 {LLE_LIST_SMALLLETTERS, u"ab", -2, 0}, {LLE_LIST_DECIMAL, u"iv", -2, 0},
                 {LLE_LIST_DECIMAL, u" ", -1, 0}};
    for (const auto& one : cases) {
        // Set to 0 for each case, so the refused texts also show that the number is left at 0.
        int number = 0;
        EXPECT_EQ(HLEParseListNumber(one.text, one.kind, number), one.result) << platform::toUtf8(one.text);
        EXPECT_EQ(number, one.number);
    }
}

TEST_F(ListDialogs, DamagedStoredSlotsBecomeTheBuiltInOnes) {
    // This change is valid and has to survive the loading. The ones after it do damage, each of
    // another sort: an unknown kind, a position far too large, a text without an end.
    NumberingSlotTable[1].after[0] = u':';
    NumberingSlotTable[2].kind = 99;
    NumberingSlotTable[3].left = 1'000'000;
    // Fills the text up to its last place and so overwrites the closing zero. After loading it
    // ends after three letters.
    std::ranges::fill(NumberingSlotTable[4].before, u'x');
    // Loading doesn't accept 8 as the last slot and falls back to 1.
    LastNumberingSlot = 8;
    SaveNumberingSettings(u"Lists");
    // A stored block of the wrong length, for slot 5.
    BYTE tooShort[75] = {};
    AfxGetApp()->WriteProfileBinary(u"Lists", u"NumData5", tooShort, sizeof tooShort);

    LoadNumberingSettings(u"Lists");
    EXPECT_EQ(CString(NumberingSlotTable[1].after), u":");
    EXPECT_EQ(CString(NumberingSlotTable[4].before), u"xxx");
    // Slots 2, 3 and 5 were damaged; slot 6 was not and stands here for comparison.
    for (const size_t slot : {2, 3, 5, 6})
        EXPECT_EQ(NumberingSlotTable[slot], DefaultNumberingSlots[slot]) << slot;
    EXPECT_EQ(LastNumberingSlot, 1);
}

TEST_F(ListDialogs, ASecondEditorKeepsWhatTheFirstHasNotSavedYet) {
    SaveBulletsSettings(u"Lists");
    BulletSlotTable[2].character = u'*';
    LastBulletSlot = 2;
    // This section is already in memory, so loading it again must not replace the unsaved asterisk
    // with what was stored before.
    LoadBulletsSettings(u"Lists");
    EXPECT_EQ(BulletSlotTable[2].character, u'*');
    EXPECT_EQ(LastBulletSlot, 2);

    SaveBulletsSettings(u"Lists");
    // Another section is really loaded. Nothing has been stored there, so the built-in slots
    // appear.
    LoadBulletsSettings(u"Other");
    EXPECT_EQ(BulletSlotTable, DefaultBulletSlots);
}

TEST_F(ListDialogs, ASecondParagraphContinuesTheListOrRestartsIt) {
    openPage();
    for (const char16_t* word : {u"quick", u"lazy"}) {
        select(word);
        inDialog(ID_TEC_BULNUMDLG, [&](Seen sheet) {
            turnTo(sheet, 1);
            click(sheet, IDC_BULNUM_SLOT_FIRST + 2);
            // The first paragraph has no list above it to continue. The second one gets the same
            // slot as the first, and so the dialog proposes to go on.
            EXPECT_EQ(sheet.item(IDC_BULNUM_CONTINUE).checked(), word[0] == u'l');
            click(sheet, IDOK);
        });
    }
    // A start of 0 means that the paragraph counts on from the list above; any other start, like
    // the 1 below, begins anew.
    EXPECT_EQ(context().paraFormat->bullets.start, 0);
    EXPECT_EQ(LastNumberingSlot, 2);
    inDialog(ID_TEC_BULNUMDLG, [&](Seen sheet) {
        EXPECT_TRUE(shownItem(sheet, IDC_BULNUM_SLOT_FIRST + 2).checked());
        click(sheet, IDC_BULNUM_RESTART);
        click(sheet, IDOK);
    });
    EXPECT_EQ(context().paraFormat->bullets.start, 1);
}

TEST_F(ListDialogs, ANumberAddedByTheButtonStandsUnderThePrecedingOne) {
    openPage();
    inDialog(ID_TEC_BULNUMDLG, [&](Seen sheet) {
        turnTo(sheet, 1);
        click(sheet, IDC_BULNUM_SLOT_FIRST + 1);
        robot.next(Robot::Dialog, IDD_HLE_CUSTOM_NUMBER, [&](Seen dialog) {
            enter(dialog, IDC_NUMBER_POSITIONS, u"0.5");
            enter(dialog, IDC_NUMBER_POSITIONS + 2, u"1");
            enter(dialog, IDC_NUMBER_POSITIONS + 4, u"1");
            click(dialog, IDOK);
        });
        click(sheet, IDC_BULNUM_CUSTOMIZE);
    });
    select(u"lazy");
    // The button opens no dialog, so it has to take the customised slot together with its
    // positions.
    run(ID_TEC_PARA_NUMBERING);
    EXPECT_EQ(context().paraFormat->bullets.start, 0);
    // An inch has 1440 units. The text begins at 1", which is 1440, and the number at 0.5", which
    // is 720, so the first line starts at 720 - 1440 = -720 relative to the text.
    EXPECT_EQ(context().paraFormat->left, 1440);
    EXPECT_EQ(context().paraFormat->firstLine, -720);
}

TEST_F(ListDialogs, ParagraphsNumberedOneByOneAreOneList) {
    openPage();
    for (const char16_t* word : {u"quick", u"lazy"}) {
        select(word);
        run(ID_TEC_PARA_NUMBERING);
    }
    select(u"quick", u"lazy");
    EXPECT_TRUE(stateOf(ID_TEC_PARA_NUMBERING).checked);
    const int steps = engine().GetUndoLevels();
    // OK without a change must not write the shown values back, in these two dialogs or in the
    // list sheet below. The number of undo steps would give it away.
    for (const UINT command : {ID_TEC_PARADLG, ID_TEC_TABSDLG})
        inDialog(command, [&](Seen dialog) { click(dialog, IDOK); });
    inDialog(ID_TEC_BULNUMDLG, [&](Seen sheet) {
        EXPECT_TRUE(shownItem(sheet, IDC_BULNUM_SLOT_FIRST + 1).checked());
        click(sheet, IDOK);
    });
    EXPECT_EQ(engine().GetUndoLevels(), steps);
    // Both paragraphs are numbered and form one list, so the button now takes the numbers away.
    run(ID_TEC_PARA_NUMBERING);
    EXPECT_EQ(context().paraFormat->bullets, _LS_BULLETS());
}

TEST_F(ListDialogs, AListThatWasNumberedAtOnceCanBeRestartedContinuedAndInterrupted) {
    open(u"[one\ntwo\nthree\nfour]");
    // Gives one item the chosen button and returns the new numbers. The button must not be checked
    // beforehand, which also proves that the dialog read the item's state correctly.
    const auto start = [&](const char16_t* item, int button) {
        select(item);
        inDialog(ID_TEC_BULNUMDLG, [&](Seen sheet) {
            EXPECT_FALSE(shownItem(sheet, button).checked());
            click(sheet, button);
            click(sheet, IDOK);
        });
        return numbers();
    };
    run(ID_TEC_PARA_NUMBERING);
    // "three" becomes 1 and "four" counts on from it, though the four items were numbered in one
    // go.
    EXPECT_EQ(start(u"three", IDC_BULNUM_RESTART), "1212");
    EXPECT_EQ(start(u"three", IDC_BULNUM_CONTINUE), "1234");
    EXPECT_EQ(start(u"two", IDC_BULNUM_RESTART), "1123");

    // Back at "1234" with "two" still selected, the button takes its number away. "three" counts
    // on from "one" across the gap, so it becomes 2.
    run(ID_TEC_UNDO);
    run(ID_TEC_PARA_NUMBERING);
    EXPECT_EQ(numbers(), "1023");
    run(ID_TEC_UNDO);
    // Without its number, "one" leaves the list to "two", which then has to begin at 1.
    select(u"one");
    run(ID_TEC_PARA_NUMBERING);
    EXPECT_EQ(numbers(), "0123");
}

TEST_F(ListDialogs, AnItemBelowAListOfTheSameFormatCanBeginAnew) {
    open(u"[one\ntwo]\nplain\nthree\nfour\nfive\nsix");
    run(ID_TEC_PARA_NUMBERING);
    // The numbers are now "1201230": a second list below the plain line, and "six" still without a
    // number.
    turnNumbers(u"three", u"five");
    std::string shown;
    for (const char16_t* item : {u"four", u"five", u"six"}) {
        select(item);
        inDialog(ID_TEC_BULNUMDLG, [&](Seen sheet) {
            turnTo(sheet, 1);
            click(sheet, IDC_BULNUM_SLOT_FIRST + 1);
            click(sheet, IDC_BULNUM_RESTART);
            click(sheet, IDOK);
        });
        shown += numbers() + " ";
    }
    EXPECT_EQ(shown, "1201120 1201110 1201111 ");
    // The three lines are numbered, but each begins a list of its own. So the button doesn't
    // remove the numbers: it joins the lines to "three", as 2, 3 and 4.
    turnNumbers(u"four", u"six");
    EXPECT_EQ(numbers(), "1201234");
}

TEST_F(ListDialogs, AListThatIsJoinedToTheOneAboveCountsOnToItsEnd) {
    open(u"[one]\ntwo\nthree\nfour");
    run(ID_TEC_PARA_NUMBERING);
    turnNumbers(u"three", u"four");
    // The numbers were "1012". "two" is still plain, so the button turns numbers on for both
    // lines. "four" wasn't selected but has to follow, from 2 to 4.
    turnNumbers(u"two", u"three");
    EXPECT_EQ(numbers(), "1234");
}

TEST_F(ListDialogs, AListThatLosesItsFirstItemBeginsAsBefore) {
    open(u"|one\ntwo\nplain\nthree\nfour\nfive");
    for (const char16_t* item : {u"one", u"two", u"three", u"four", u"five"})
        turnNumbers(item, item);
    EXPECT_EQ(numbers(), "120123");
    // The line end is selected as well, so the paragraph goes as a whole. "four" itself only
    // counted on from "three"; unless the beginning passes to it, it would continue the upper list
    // as 3.
    select(u"three\n");
    robot.key(VK_DELETE);
    EXPECT_EQ(numbers(), "12012");
}

TEST_F(ListDialogs, AFirstItemCountsOnWhereItIsPastedOrDropped) {
    open(u"|one\ntwo\nthree\nplain\nend");
    for (const char16_t* item : {u"one", u"two", u"three"})
        turnNumbers(item, item);
    // The first 13 characters are the three items and the two line ends between them: 3 + 1 + 5 +
    // 1 + 3.
    const auto shownList = [&] { return view->GetPageText().Left(13).text() + platform::widen(numbers()); };
    // As first item "one" carries the beginning of the list. When it is cut, "two" must take that
    // over, and when it is pasted at the end, it has to become 3 rather than a second 1.
    select(u"one\n");
    EXPECT_TRUE(view->Cut());
    EXPECT_EQ(numbers(), "1200");
    robot.click(before(u"plain"));
    EXPECT_TRUE(view->Paste());
    EXPECT_EQ(shownList(), u"two\nthree\none12300");
    select(u"two\n");
    robot.drag({before(u"two"), before(u"plain")});
    EXPECT_EQ(shownList(), u"three\none\ntwo12300");
    for (const std::string& former : {"12300", "1200", "12300"}) { // a step each
        run(ID_TEC_UNDO);
        EXPECT_EQ(numbers(), former);
    }
}

TEST_F(ListDialogs, ALineThatIsNumberedAboveAListBecomesItsFirstItem) {
    open(u"|one\ntwo\nthree\nfour\nfive");
    turnNumbers(u"two", u"four");
    EXPECT_EQ(numbers(), "01230");
    // The new line takes the number 1, and the old first item gives up its own beginning to count
    // on as 2.
    turnNumbers(u"one", u"one");
    EXPECT_EQ(numbers(), "12340");
    run(ID_TEC_UNDO);
    EXPECT_EQ(numbers(), "01230");
    // Without "three" the list is "two" as 1 and "four" as 2. Numbering "one" to "three"
    // afterwards fills the gap, and "four" moves on to 4.
    turnNumbers(u"three", u"three");
    EXPECT_EQ(numbers(), "01020");
    turnNumbers(u"one", u"three");
    EXPECT_EQ(numbers(), "12340");
    turnNumbers(u"five", u"five");
    EXPECT_EQ(numbers(), "12345");
}

TEST_F(ListDialogs, ALineThatIsNumberedAboveAnotherSortOfListBeginsItsOwn) {
    // The button takes the slot used last, so the tables are set here and don't depend on earlier
    // work.
    NumberingSlotTable = DefaultNumberingSlots;
    LastNumberingSlot = 1;
    const auto listBelow = [&](int slot, int start) {
        open(u"|one\ntwo\nthree");
        select(u"two", u"three");
        LLEParaFormat format{.mask = LLE_PARA_BULLETS, .bullets = DefaultNumberingSlots[size_t(slot)]};
        // The start holds for the first of the selected paragraphs; the second counts on. A start
        // of 5 gives 5 and 6.
        format.bullets.start = start;
        EXPECT_TRUE(view->SetParaFormat(format));
        turnNumbers(u"one", u"one");
        return numbers();
    };
    // With the same format and a start of 1 the lists become one. A list that starts at 5 keeps
    // its 5, and one of another slot keeps its own 1.
    EXPECT_EQ(listBelow(1, 1), "123");
    EXPECT_EQ(listBelow(1, 5), "156");
    EXPECT_EQ(listBelow(2, 1), "112");
}

TEST_F(ListDialogs, ALineThatIsNumberedBesideAListLeavesThatAsItIs) {
    PageDraft table, columns;
    table.table({1000, 3000, 7000, 4500}, {{u"a", u"b"}, {u"c", u"d"}}, {});
    columns.text({1000, 1000, 5000, 3000}, u"a");
    columns.text({6000, 1000, 9000, 3000}, u"b\nd");
    const struct {
        store::TextRef page;
        int format;
        std::string numbers;
    } cases[] = {{table.finish(), HLE_VIEW_FORMATTEDTEXT, "1102"},
                 {columns.finish(), HLE_VIEW_FACSIVIEW, "112"},
                 {columns.finish(), HLE_VIEW_FORMATTEDTEXT, "123"}}; // there it stands below
    for (const auto& [page, format, expected] : cases) {
        open({page}, format);
        // The list is made first and the single line beside it afterwards. In the table the
        // selection from "b" to "d" takes the right column, so "c" stays without a number.
        for (const auto& [first, last] : {std::pair(u"b", u"d"), {u"a", u"a"}}) {
            const CString words = view->GetPageText();
            view->SetSelectionByTextPos(words.Find(first), words.Find(last) + 1, TRUE);
            run(ID_TEC_PARA_NUMBERING);
        }
        EXPECT_EQ(numbers(), expected);
    }
}

TEST_F(ListDialogs, AListCountsOnAfterAMoveInTheOutline) {
    open(u"|one\ntwo\nthree\nplain");
    for (const char16_t* item : {u"one", u"two", u"three"})
        turnNumbers(item, item);
    std::string moves;
    for (const char16_t* target : {u"two", u"three", u"plain"}) {
        inDialog(ID_TEC_OUTLINEDLG, [&](Seen dialog) {
            const Seen tree = dialog.item(IDC_OUTLINE_TREE);
            // An entry that is dragged downwards lands behind its target. The last drop puts "one"
            // below the plain line, where it still counts on as 3.
            robot.drag({tree.row(u"one"), tree.row(target)});
            robot.key(VK_ESCAPE);
        });
        moves += numbers() + " ";
    }
    EXPECT_EQ(moves, "1230 1230 1203 ");
}

TEST_F(ListDialogs, ASelectionThatIsOnlyPartlyNumberedOpensWithTheBullets) {
    openPage();
    run(ID_TEC_PARA_NUMBERING);
    for (const char16_t* last : {u"quick", u"lazy"}) {
        select(u"quick", last);
        inDialog(ID_TEC_BULNUMDLG, [&](Seen sheet) {
            // Alone, the numbered first paragraph opens the page of numbers. Together with the
            // plain second one the selection has no common list, and the first page, the bullets,
            // comes up.
            EXPECT_EQ(sheet.item(AFX_IDC_TAB_CONTROL).selected(), last[0] == u'q' ? 1 : 0);
            robot.key(VK_ESCAPE);
        });
    }
}

TEST_F(ListDialogs, ACustomisedBulletIsAppliedRememberedAndCanBeReset) {
    openPage();
    inDialog(ID_TEC_BULNUMDLG, [&](Seen sheet) {
        click(sheet, IDC_BULNUM_SLOT_FIRST + 2);
        // The slot is still the built-in one, so there is nothing to reset.
        EXPECT_FALSE(sheet.item(IDC_BULNUM_RESET).enabled());
        robot.next(Robot::Dialog, IDD_HLE_CUSTOM_BULLET, [&](Seen dialog) {
            robot.click(dialog.item(IDC_BULLET_LIST).row(u"Triangle"));
            picture(dialog, "CustomBullet");
            enter(dialog, IDC_BULLET_POSITIONS, u"1");
            // Moving the bullet to 1" has pushed the text along, as it may not begin before the
            // bullet.
            EXPECT_EQ(dialog.item(IDC_BULLET_POSITIONS + 2).text(), u"1\"");
            enter(dialog, IDC_BULLET_POSITIONS + 2, u"0.5");
            // A text at 0.5" would stand left of its bullet at 1". The dialog stays open after the
            // message with the wrong value selected, so the next text typed replaces it.
            expectMessage(u"between 1\" and 22\"");
            click(dialog, IDOK);
            robot.type(u"1.25");
            click(dialog, IDOK);
        });
        click(sheet, IDC_BULNUM_CUSTOMIZE);
    });
    EXPECT_EQ(context().paraFormat->bullets.character, u'►');
    // The sum is the place of the bullet, 1" or 1440 units. The text stands at 1.25", hence the
    // distance of 0.25", which is 360.
    EXPECT_EQ(context().paraFormat->left + context().paraFormat->firstLine, 1440);
    EXPECT_EQ(BulletSlotTable[2].distance, 360);

    inDialog(ID_TEC_BULNUMDLG, [&](Seen sheet) {
        expectMessage(u"reset", IDYES);
        click(sheet, IDC_BULNUM_RESET);
        // The reset has already taken effect and closing won't take it back, so the button no
        // longer says Cancel.
        EXPECT_EQ(sheet.item(IDCANCEL).text(), u"Close");
        click(sheet, IDCANCEL);
    });
    EXPECT_EQ(BulletSlotTable[2], DefaultBulletSlots[2]);
}

TEST_F(ListDialogs, OnlyTheTextsAroundTheNumberCanBeEdited) {
    openPage();
    inDialog(ID_TEC_BULNUMDLG, [&](Seen sheet) {
        turnTo(sheet, 1);
        click(sheet, IDC_BULNUM_SLOT_FIRST + 1);
        robot.next(Robot::Dialog, IDD_HLE_CUSTOM_NUMBER, [&](Seen dialog) {
            const Seen format = dialog.item(IDC_NUMBER_FORMAT);
            robot.click(format);
            // The number itself can't be deleted. At most one letter stands behind it, so the
            // second Backspace meets the number and changes nothing.
            robot.key(VK_HOME);
            robot.key(VK_DELETE);
            robot.type(u"No. ");
            robot.key(VK_END);
            robot.key(VK_BACK);
            robot.key(VK_BACK);
            robot.type(u")");
            EXPECT_EQ(format.text(), u"No. 1)");

            enter(dialog, IDC_NUMBER_START, u"1000");
            // 1000 is allowed for decimal numbers but not for letters, so the message comes as
            // soon as the kind is chosen.
            expectMessage(u"between 1 and 780");
            robot.choose(dialog.item(IDC_NUMBER_KIND), u"a, b, c, ...");
            enter(dialog, IDC_NUMBER_START, u"c");
            // From "c", which is 3, one step up leads to "d".
            spinUp(dialog, IDC_NUMBER_START_SPIN);
            click(dialog, IDOK);
            // The text before a number holds three letters, so "No. " loses its space. The first
            // OK shortens it and leaves the dialog open to show the result; the second one accepts
            // it.
            EXPECT_EQ(format.text(), u"No.d)");
            picture(dialog, "CustomNumber");
            click(dialog, IDOK);
        });
        click(sheet, IDC_BULNUM_CUSTOMIZE);
    });
    const _LS_BULLETS& list = context().paraFormat->bullets;
    EXPECT_EQ(CString(list.before) + HLEFormatListNumber(list.kind, list.start) + list.after, u"No.d)");
}

} // namespace
