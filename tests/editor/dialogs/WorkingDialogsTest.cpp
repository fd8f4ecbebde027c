// The dialogs that change the document while they are open, and the hyperlink's addresses.
#include "editor/dialogs/HLEFindReplaceDlg.h"
#include "editor/dialogs/HLEHyperlinkDlg.h"
#include "editor/dialogs/LanguageNames.h"
#include "tests/editor/dialogs/DialogRig.h"

namespace {

using FindSheet = DialogTest;

TEST_F(FindSheet, FindsReplacesAndKeepsItsTextFromPageToPage) {
    open(u"one[ cat ]two cat three cat");
    inDialog(ID_TEC_FINDDLG, [&](Seen sheet) {
        // The selection was " cat " with its spaces, and the field takes the word alone.
        EXPECT_EQ(robot.focus().text(), u"cat");
        picture(sheet, "Find");
        robot.key(VK_RETURN);
        EXPECT_EQ(shown(), "one cat two [cat] three cat");
        // Turns to the page for replacing. The text to find isn't typed again there, so the steps
        // below work only if it came along.
        robot.key('P', {VK_MENU});
        enter(sheet, IDC_FIND_REPLACEMENT, u"dog");
        picture(sheet, "Replace");
        click(sheet, IDC_FIND_REPLACE);
        // Replace changes the selected match and goes straight on to the next one.
        EXPECT_EQ(shown(), "one cat two dog three [cat]");
        // Two matches are left, the first and the third. Replace All has to reach the first one
        // too, although it lies above the selection.
        expectMessage(u"2");
        click(sheet, IDC_FIND_REPLACEALL);
        robot.key(VK_ESCAPE);
    });
    EXPECT_EQ(text(0), "one dog two dog three dog");
}

TEST_F(FindSheet, MarksAndRedactsWhatItFinds) {
    open(u"|a cat, a cat, a cat");
    inDialog(ID_TEC_MARKTEXTDLG, [&](Seen sheet) {
        // With no text to find there is nothing to mark, so the button is off until something has
        // been typed.
        EXPECT_FALSE(shownItem(sheet, IDC_FIND_HIGHLIGHT).enabled());
        robot.type(u"cat");
        click(sheet, IDC_FIND_NEXT);
        // Marks the match that Find Next has selected and moves on to the second, which the next
        // button redacts. The third one ends up selected but unchanged.
        click(sheet, IDC_FIND_HIGHLIGHT);
        picture(sheet, "Mark");
        click(sheet, IDC_FIND_REDACT);
        SendMessage(sheet, WM_CLOSE, 0, 0);
    });
    LLELetterArray letters;
    // Letter 2 is the "c" of the first "cat".
    engine().GetPageLetters(2, 1, letters);
    EXPECT_TRUE(letters[0].flags & LETTER_HIGHLIGHT);
    EXPECT_EQ(text(0), "a cat, a ███, a cat");
}

// The mouse stays on its button.
TEST_F(FindSheet, TheTextMovesRatherThanTheSheet) {
    std::u16string all = u"|";
    for (int line = 0; line < 80; ++line)
        all += u"a cat\n";
    open(all);
    inDialog(ID_TEC_MARKTEXTDLG, [&](Seen sheet) {
        robot.type(u"cat");
        const CRect place = sheet.rectangle();
        // The first press already marks the first match and selects the second, so after press 79
        // the last of the 80 matches is selected.
        for (int count = 1; count < 80; ++count) { // the last one ends the search
            click(sheet, IDC_FIND_MARKREDACT);
            // The match is converted from the document to the screen, because the sheet's
            // rectangle is given in screen coordinates.
            CRect found;
            view->GetSelectionRect(found);
            view->DocToClient(found);
            view->ClientToScreen(found);
            // Three things must hold after each press: the sheet doesn't cover the match, it
            // hasn't moved, and the match is inside the view. So the view has to scroll to a place
            // beside the sheet.
            ASSERT_TRUE((found & place).IsRectEmpty());
            ASSERT_EQ(CRect(sheet.rectangle()), place);
            ASSERT_TRUE(CRect(Seen(*view).rectangle()).PtInRect(found.CenterPoint()));
        }
        robot.key(VK_ESCAPE);
    });
}

TEST_F(FindSheet, DoesNotHideTextThatRunsOverALineEnd) {
    // The run of x grows from 40 to 99 letters, so the name moves on by one letter from paragraph
    // to paragraph. That brings it to many places in a line, also across a line's end.
    std::u16string all = u"|";
    for (int line = 0; line < 60; ++line)
        all += std::u16string(size_t(line) + 40, u'x') + u" with John Smith and many others\n";
    open(all);
    inDialog(ID_TEC_FINDDLG, [&](Seen sheet) {
        robot.type(u"John Smith");
        for (int count = 1; count < 60; ++count) {
            click(sheet, IDC_FIND_NEXT);
            LLERange found;
            view->GetSelectionTextRange(found.start, found.end);
            // The first and the last letter are looked at separately. A rectangle around a match
            // in two lines would span the space between them, and the sheet may well stand there.
            // The end of the range is exclusive, hence the - 1.
            for (const int letter : {found.start, found.end - 1}) {
                CRect place;
                engine().GetObjectRect(view->GetSelection()->GetLLEObject(letter), place);
                view->DocToClient(place);
                view->ClientToScreen(place);
                ASSERT_TRUE((place & sheet.rectangle()).IsRectEmpty()) << "match " << count;
            }
        }
        robot.key(VK_ESCAPE);
    });
}

TEST_F(FindSheet, StaysOnTheScreenWhenAWholePageIsSelected) {
    std::u16string all = u"|";
    for (int line = 0; line < 60; ++line)
        all += u"a cat\n";
    open(all + u"and a dog that sleeps in the sun beside the old wall of the harbour", HLE_VIEW_FACSIVIEW);
    HLEZoom zoom{.nType = HLE_ZOOM_WHOLEPAGE};
    view->SetZoom(&zoom, TRUE);
    view->SelectAll();
    const SIZE screen = platform::machine().screen;
    const auto resize = [](SIZE size) {
        platform::changeMachine([&](platform::Machine& machine) { machine.screen = size; });
    };
    // On a screen this low the selected page leaves hardly any free place beside it. The sheet may
    // cover the selection then, but it must not leave the screen.
    resize({screen.cx, 700});
    inDialog(ID_TEC_MARKTEXTDLG, [&](Seen sheet) {
        const CRect place = sheet.rectangle(), shown(CPoint(), platform::machine().screen);
        EXPECT_EQ(place & shown, place);
        robot.key(VK_ESCAPE);
    });
    // The screen belongs to the platform and not to the view, so the former size has to be put
    // back.
    resize(screen);
}

// Here nothing can be scrolled.
TEST_F(FindSheet, APressThatWasMeantForAnotherPlaceDoesNothing) {
    open(u"|a cat, a cat, a cat\na cat", HLE_VIEW_FACSIVIEW);
    HLEZoom zoom{.nType = HLE_ZOOM_WHOLEPAGE};
    view->SetZoom(&zoom, TRUE);
    inDialog(ID_TEC_MARKTEXTDLG, [&](Seen sheet) {
        robot.type(u"cat");
        // Moves the sheet so that its corner lies 20 pixels above and to the left of the
        // selection, which is then hidden.
        const auto cover = [&] {
            CRect found;
            view->GetSelectionRect(found);
            view->DocToClient(found);
            view->ClientToScreen(found);
            SetWindowPos(sheet, nullptr, found.left - 20, found.top - 20, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
        };
        cover();
        const CRect before = sheet.rectangle();
        click(sheet, IDC_FIND_NEXT);
        const CRect after = sheet.rectangle();
        // The view can't scroll at this zoom, so the sheet itself has to give way to the match.
        ASSERT_NE(after, before);
        const POINT pointer = robot.position(),
                    below = platform::Spot(shownItem(sheet, IDC_FIND_MATCHCASE)).onScreen();
        // Shifts the sheet until its check box lies under the resting pointer. With the box at x =
        // 300 and the pointer at 340, the sheet moves 40 to the right.
        SetWindowPos(sheet, nullptr, after.left + pointer.x - below.x, after.top + pointer.y - below.y, 0, 0,
                     SWP_NOSIZE | SWP_NOZORDER);
        // The time that passes doesn't make the press count: the pointer still rests where it was
        // when the sheet moved beneath it.
        robot.pass(3000); // a person looks at each place first
        robot.click(pointer);
        EXPECT_FALSE(shownItem(sheet, IDC_FIND_MATCHCASE).checked());
        // Once the pointer has moved within the sheet, a press is meant for what lies under it and
        // works again.
        robot.move(shownItem(sheet, IDC_FIND_TEXT));
        click(sheet, IDC_FIND_MATCHCASE);
        EXPECT_TRUE(shownItem(sheet, IDC_FIND_MATCHCASE).checked());
        robot.key(VK_ESCAPE);
    });
}

TEST_F(FindSheet, LooksCloserForWhatIsToBeRedacted) {
    open(u"|we'll, well, we'll, well, we'll");
    inDialog(ID_TEC_MARKTEXTDLG, [&](Seen sheet) {
        robot.type(u"we'll");
        click(sheet, IDC_FIND_HIGHLIGHT);
        // Highlighting marks the first word and goes on to the next exact match, past "well".
        EXPECT_EQ(shown(), "we'll, well, [we'll], well, we'll");
        click(sheet, IDC_FIND_REDACT);
        // Redacting stops at "well" too, since that may be "we'll" with its apostrophe misread.
        // The word is only selected; it takes another press to black it out.
        EXPECT_EQ(shown(), "we'll, well, █████, [well], we'll");
        click(sheet, IDC_FIND_REDACT);
        SendMessage(sheet, WM_CLOSE, 0, 0);
    });
    EXPECT_EQ(text(0), "we'll, well, █████, ████, we'll");
}

// What lies between its parts is another text.
TEST_F(FindSheet, RedactsADividedWordAsAWhole) {
    PageDraft draft;
    int top = 0;
    // The values in braces are evaluated from left to right, so the lower edge already uses the
    // raised `top`: the first box runs from 1000 to 1900, the second from 2000 to 2900.
    for (const char16_t* text : {u"the Blumen-", u"Fig. 1", u"thal case", u"of Blumenthal"})
        draft.text({1000, top += 1000, 9000, top + 900}, text);
    open({draft.finish()});
    const std::string before = text(0);
    inDialog(ID_TEC_MARKTEXTDLG, [&](Seen sheet) {
        robot.type(u"Blumenthal");
        click(sheet, IDC_FIND_REDACT);
        // One press blacks out both parts and leaves the hyphen and the box between them alone.
        // Then the undivided name is selected.
        EXPECT_EQ(shown(), "the ██████-\nFig. 1\n████ case\nof [Blumenthal]");
        SendMessage(sheet, WM_CLOSE, 0, 0);
    });
    // A single undo brings back both parts, so they were one step.
    ASSERT_TRUE(view->Undo());
    EXPECT_EQ(text(0), before);
}

// One stands in one piece, one is divided, and one is torn: page analysis has made two boxes of its line.
TEST_F(FindSheet, RedactsOneNameAfterTheOther) {
    const std::pair<const char16_t*, POINT> boxes[] = {
        {u"by Ann Marlowe", {1000, 1000}}, {u"Ann Mar-", {1000, 1500}},     {u"Fig. 1", {1000, 2000}},
        {u"lowe, when", {1000, 2500}},     {u"Marlowe left", {1800, 3000}}, {u"saw Ann", {1000, 3000}},
        {u"of Ann Marlowe", {1000, 3500}},
    };
    PageDraft draft;
    for (const auto& [text, corner] : boxes)
        draft.text({corner.x, corner.y, corner.x + 3000, corner.y + 400}, text);
    engine::NodeIds ids;
    // The letters get places of their own here, because whether two boxes belong to one line
    // depends on where their letters stand.
    engine::PageEditor editor{engine::PageTree(draft.finish()), ids};
    int start = 0;
    for (const auto& [text, corner] : boxes) {
        const int end = start + lstrlen(text);
        int right = corner.x;
        editor.changeLetters({start, end}, [&, top = corner.y](LLELetter& letter) {
            // `left` takes the former right edge, and `right` moves on by 100. The seven letters
            // of "saw Ann" thus run from 1000 to 1700, and "Marlowe" begins at 1800, one letter's
            // width further in the same line.
            const int left = std::exchange(right, right + 100);
            letter.place = {left, top, right, top + 200};
        });
        // Skips the line end that separates two boxes in the text.
        start = end + 1;
    }
    open({editor.tree().root()});

    // The first entry is the text before any press, entry i the text after press i. In the torn
    // name the second word comes before the first, since its box was added earlier.
    const std::string states[] = {
        text(0),
        "by ███████████\nAnn Mar-\nFig. 1\nlowe, when\nMarlowe left\nsaw Ann\nof Ann Marlowe",
        "by ███████████\n███████-\nFig. 1\n████, when\nMarlowe left\nsaw Ann\nof Ann Marlowe",
        "by ███████████\n███████-\nFig. 1\n████, when\n███████ left\nsaw ███\nof Ann Marlowe",
    };
    inDialog(ID_TEC_MARKTEXTDLG, [&](Seen sheet) {
        robot.type(u"Ann Marlowe");
        for (size_t i = 1; i < std::size(states); ++i) {
            click(sheet, IDC_FIND_REDACT);
            EXPECT_EQ(text(0), states[i]);
        }
        // The fourth name is selected but not yet redacted, as the loop has pressed only three
        // times.
        EXPECT_EQ(view->GetSelection()->GetText(), u"Ann Marlowe");
        SendMessage(sheet, WM_CLOSE, 0, 0);
    });
    // Goes back through the same states. Each name has to return with one undo, also the two that
    // were blacked out in two pieces.
    for (size_t i = std::size(states) - 1; i > 0; --i) {
        ASSERT_TRUE(view->Undo());
        EXPECT_EQ(text(0), states[i - 1]);
    }
}

TEST_F(FindSheet, ANewTextIsFoundWhereItIsMisread) {
    open(u"|Schafer, Schäfer, Schafer, Schäfer");
    inDialog(ID_TEC_MARKTEXTDLG, [&](Seen sheet) {
        robot.type(u"Schäfer");
        robot.key(VK_RETURN);
        // The first search for a new text accepts "Schafer" as a misread "Schäfer", so a person
        // sees that such places exist.
        EXPECT_EQ(shown(), "[Schafer], Schäfer, Schafer, Schäfer");
        click(sheet, IDC_FIND_HIGHLIGHT);
        // Highlighting and striking out then move on to exact matches: the third name, misread
        // again, is passed over.
        EXPECT_EQ(shown(), "Schafer, [Schäfer], Schafer, Schäfer");
        click(sheet, IDC_FIND_STRIKEOUT);
        EXPECT_EQ(shown(), "Schafer, Schäfer, Schafer, [Schäfer]");
        SendMessage(sheet, WM_CLOSE, 0, 0);
    });
    LLELetterArray letters;
    // Letter 0 belongs to the misread name, which was marked because it was the selected match.
    engine().GetPageLetters(0, 1, letters);
    EXPECT_TRUE(letters[0].flags & LETTER_HIGHLIGHT);
}

TEST_F(FindSheet, EnterPressesTheButtonThatHasTheFocus) {
    open(u"[cat] and cat");
    inDialog(ID_TEC_REPLACEDLG, [&](Seen sheet) {
        robot.key(VK_TAB);
        robot.type(u"dog");
        // Goes on by Tab until the button has the focus. If Tab couldn't reach it, this loop would
        // not end.
        while (HWND(robot.focus()) != shownItem(sheet, IDC_FIND_REPLACEALL))
            robot.key(VK_TAB);
        expectMessage(u"2");
        // Return has to press the focused button here and not the one that finds the next match,
        // or the message about two replacements would not come.
        robot.key(VK_RETURN);
        robot.key(VK_ESCAPE);
    });
    EXPECT_EQ(text(0), "dog and dog");
}

TEST_F(DialogTest, AWordDividedAtALineEndIsShownWhole) {
    open(u"a [har\u00ADbour] and a harbour");
    const std::string former = text(0);
    inDialog(ID_TEC_FINDDLG, [&](Seen sheet) {
        EXPECT_EQ(robot.focus().text(), u"harbour");
        robot.key(VK_ESCAPE);
    });
    inDialog(ID_TEC_OUTLINEDLG, [&](Seen dialog) {
        EXPECT_EQ(dialog.item(IDC_OUTLINE_TREE).rows().back(), u"a harbour and a harbour");
        robot.key(VK_ESCAPE);
    });
    inDialog(ID_TEC_HLINK_EDITDLG, [&](Seen dialog) {
        EXPECT_EQ(dialog.item(IDC_LINK_TEXT).text(), u"harbour");
        robot.type(u"www.example.org");
        robot.key(VK_RETURN);
    });
    // The link dialog showed "harbour" in one piece. It may set the link but must not write that
    // text back, or the division would be lost.
    EXPECT_EQ(text(0), former);
    EXPECT_TRUE(context().link);
}

TEST_F(FindSheet, OnlyAsksForAHost) {
    open(u"|a cat");
    // Both flags come from the host. The dialog has to start with them and return the person's
    // changes in the same structure.
    LLEFindReplace search{.flags = LLE_FIND_MATCHCASE | LLE_FIND_UP};
    robot.next(Robot::Dialog, [&](Seen sheet) {
        EXPECT_EQ(sheet.item(AFX_IDC_TAB_CONTROL).rows().size(), 1u);
        robot.type(u"cat");
        click(sheet, IDC_FIND_SIMILAR);
        // A search for similar text can't match case as well. So that flag is missing from the
        // result, while the upward direction passes through unchanged.
        EXPECT_FALSE(sheet.item(IDC_FIND_MATCHCASE).enabled());
        click(sheet, IDC_FIND_REPLACEALL);
    });
    // Starts with a value that is no expected answer, so the check shows that the dialog has
    // written one.
    int result = -1;
    ASSERT_TRUE(view->ShowReplaceDialog(search, &result));
    EXPECT_EQ(result, CHLEFindReplaceDlg::ReplaceAllPressed);
    EXPECT_EQ(search.findText, u"cat");
    EXPECT_EQ(search.flags, LLE_FIND_SIMILAR | LLE_FIND_UP);
    // The dialog reports which button was pressed and leaves the text and the caret alone; the
    // replacing is up to the caller.
    EXPECT_EQ(shown(), "|a cat");
}

using StyleDialog = DialogTest;

TEST_F(StyleDialog, MakesAppliesAndModifiesAStyle) {
    openPage();
    // Arranges the menu and the font dialog first and then presses the button that starts the
    // chain. `size` is captured by value, so the inner step doesn't depend on this parameter still
    // being alive.
    const auto setSize = [&](Seen style, const char16_t* size) {
        robot.next(Robot::Menu, [&](Seen menu) { robot.click(menu.row(u"Font...")); });
        robot.next(Robot::Dialog, IDD_HLE_FONT, [&, size](Seen font) {
            enter(font, IDC_FONT_SIZE, size);
            robot.key(VK_RETURN);
        });
        click(style, IDC_NEWSTYLE_FORMAT);
    };
    inDialog(ID_TEC_STYLEDLG, [&](Seen dialog) {
        EXPECT_EQ(dialog.item(IDC_STYLES_LIST).rows()[size_t(dialog.item(IDC_STYLES_LIST).selected())],
                  u"Normal");
        picture(dialog, "Styles");
        robot.next(Robot::Dialog, IDD_HLE_NEWSTYLE, [&](Seen style) {
            EXPECT_EQ(style.item(IDC_NEWSTYLE_NAME).text(), u"Style 1");
            // Names that differ only in case count as the same. The dialog stays open after the
            // message with the name selected, so the next text replaces it.
            robot.type(u"NORMAL");
            expectMessage(u"already");
            click(style, IDOK);
            robot.type(u" Large ");
            robot.choose(style.item(IDC_NEWSTYLE_KIND), u"Character");
            setSize(style, u"30");
            // The description lists what the style itself sets, here just the size.
            EXPECT_EQ(style.item(IDC_NEWSTYLE_DESCRIPTION).text(), u"Font: 30 pt");
            picture(style, "NewStyle");
            click(style, IDOK);
        });
        click(dialog, IDC_STYLES_NEW);
        click(dialog, IDOK);
    });
    // The spaces around the typed name are gone.
    EXPECT_EQ(context().charStyle->name, u"Large");
    EXPECT_EQ(context().charFormat->size, 3000);

    inDialog(ID_TEC_STYLEDLG, [&](Seen dialog) {
        robot.next(Robot::Dialog, IDD_HLE_NEWSTYLE, [&](Seen style) {
            setSize(style, u"40");
            click(style, IDOK);
        });
        click(dialog, IDC_STYLES_MODIFY);
        // Modifying changes the document at once. The button that could have cancelled now just
        // closes, and the text keeps the new size.
        EXPECT_EQ(dialog.item(IDCANCEL).text(), u"Close");
        click(dialog, IDCANCEL);
    });
    EXPECT_EQ(context().charFormat->size, 4000);
}

TEST_F(StyleDialog, AnUntouchedOkLeavesTheTextItsOwnFormats) {
    openPage();
    // The style shown is the one the paragraph already has. Applying it again would wipe out the
    // indents of its own that openPage() gave it.
    inDialog(ID_TEC_STYLEDLG, [&](Seen dialog) { click(dialog, IDOK); });
    EXPECT_EQ(engine().GetUndoLevels(), 0);
    // A double click is an explicit choice, so "Normal" is applied although the paragraph has it
    // already, and the left indent of 1001 becomes 0.
    inDialog(ID_TEC_STYLEDLG,
             [&](Seen dialog) { robot.doubleClick(dialog.item(IDC_STYLES_LIST).row(u"Normal")); });
    EXPECT_EQ(context().paraFormat->left, 0);
}

TEST_F(StyleDialog, ModifyingWithoutAChangeIsNoUndoStep) {
    openPage();
    inDialog(ID_TEC_STYLEDLG, [&](Seen dialog) {
        // The dialog opens with the style's present values, and Return confirms them as they are.
        robot.next(Robot::Dialog, IDD_HLE_NEWSTYLE, [&] { robot.key(VK_RETURN); });
        click(dialog, IDC_STYLES_MODIFY);
        robot.key(VK_ESCAPE);
    });
    EXPECT_EQ(engine().GetUndoLevels(), 0);
    EXPECT_EQ(context().paraFormat->left, 1001);
}

using OutlineDialog = DialogTest;

TEST_F(OutlineDialog, MovesByDraggingAndByKeysButNeverIntoItself) {
    openPage();
    inDialog(ID_TEC_OUTLINEDLG, [&](Seen dialog) {
        const Seen tree = dialog.item(IDC_OUTLINE_TREE);
        // The drag ends on a paragraph inside the dragged text box. Moving the box there would put
        // it into itself, so nothing happens and no undo step is made.
        robot.drag({tree.row(u"Text box 1"), tree.row(u"The quick fox"), tree.row(u"The lazy dog")});
        EXPECT_EQ(engine().GetUndoLevels(), 0);
        // Dragged upwards, an entry lands before its target. The pointer passes over the table on
        // its way, but only the last place counts.
        robot.drag({tree.row(u"The lazy dog"), tree.row(u"Table 1"), tree.row(u"The quick fox")});
        robot.click(tree.row(u"Table 1"));
        // Cut and paste move an entry by keys: Home goes to the first row, and the table is
        // inserted before it.
        robot.key('X', {VK_CONTROL});
        robot.key(VK_HOME);
        robot.key('V', {VK_CONTROL});
        EXPECT_EQ(tree.rows(), (std::vector<std::u16string>{u"Table 1", u"Text box 1", u"The lazy dog",
                                                            u"The quick fox", u"Picture 1"}));
        MoveWindow(dialog, 50, 60, 400, 300, TRUE);
        robot.idle();
        picture(dialog, "Outline");
        click(dialog, IDOK);
    });
    // The order in the tree must be the order in the document: "south" is in the table, which now
    // comes first.
    EXPECT_LT(text(0).find("south"), text(0).find("lazy"));
    EXPECT_LT(text(0).find("lazy"), text(0).find("quick"));
    // The view keeps the dialog's last place: 50 + 400 = 450 and 60 + 300 = 360 are its right and
    // lower edges.
    EXPECT_EQ(view->m_rectOutline, CRect(50, 60, 450, 360));
}

TEST_F(OutlineDialog, TheTipNamesTheKindOfAnEntry) {
    openPage();
    inDialog(ID_TEC_OUTLINEDLG, [&](Seen dialog) {
        robot.move(dialog.item(IDC_OUTLINE_TREE).row(u"The lazy dog"));
        robot.pass(1000);
        EXPECT_EQ(robot.tip(), u"Paragraph 2");
        robot.key(VK_ESCAPE);
    });
    // The dialog was neither moved nor resized, so there is no place to keep.
    EXPECT_TRUE(view->m_rectOutline.IsRectEmpty());
}

using HyperlinkDialog = DialogTest;

TEST_F(HyperlinkDialog, CompletesAddresses) {
    const std::pair<const char16_t*, const char16_t*> cases[] = {
        {u"MAILTO:a@example.org", u"MAILTO:a@example.org"},
        {u"see x://y", u"see x://y"},
        {u"www.пример.example", u"http://www.пример.example"},
        {u"a@example.org", u"mailto:a@example.org"},
        {u"/usr", u"file:///usr"},
        {u"just words", u"just words"}};
    for (const auto& [typed, address] : cases)
        EXPECT_EQ(CHLEHyperlinkDlg::NormalizeAddress(typed), address) << platform::toUtf8(typed);
}

TEST_F(HyperlinkDialog, StartsOnlyABrowserWithAFullPath) {
    // The program is what stands in quotes or before the first space; the arguments are dropped. A
    // name without a path or a program that doesn't exist gives an empty result.
    const std::pair<std::u16string, const char16_t*> cases[] = {{u"/bin/sh -x %1", u"/bin/sh"},
                                                                {u"\"/bin/sh\" %1", u"/bin/sh"},
                                                                {u"sh", u""},
                                                                {u"/no/such browser", u""}};
    HKEY key = nullptr;
    RegCreateKeyExW(HKEY_CLASSES_ROOT, u"http\\shell\\open\\command", 0, nullptr, 0, KEY_WRITE, nullptr, &key,
                    nullptr);
    for (const auto& [command, program] : cases) {
        // The size is in bytes and includes the closing zero: two for each UTF-16 unit and two
        // more, so "sh" takes 6.
        RegSetValueExW(key, nullptr, 0, REG_SZ, reinterpret_cast<const BYTE*>(command.c_str()),
                       DWORD(2 * command.size() + 2));
        EXPECT_EQ(CHLEHyperlinkDlg::GetDefaultBrowser(), program) << platform::toUtf8(command);
    }
    RegCloseKey(key);
}

TEST_F(HyperlinkDialog, LinksToAChosenFileAndRemovesTheLink) {
    open(u"see |");
    inDialog(ID_TEC_HLINK_EDITDLG, [&](Seen dialog) {
        robot.next(Robot::File, [&](Seen files) {
            robot.type(u"/bin/sh");
            click(files, IDOK);
        });
        click(dialog, IDC_LINK_FILE);
        click(dialog, IDOK);
    });
    // Nothing was selected when the link was made, so the path itself has been inserted as its
    // text.
    select(u"/bin/sh");
    ASSERT_TRUE(context().link);
    EXPECT_EQ(context().link->address, u"file:///bin/sh");
    // Remove closes the dialog by itself, so no OK follows.
    inDialog(ID_TEC_HLINK_EDITDLG, [&](Seen dialog) { click(dialog, IDC_LINK_REMOVE); });
    EXPECT_FALSE(context().link);
}

TEST_F(HyperlinkDialog, ALinkOverSeveralParagraphsLeavesTheirText) {
    // The selection holds a tab and a paragraph end, which a one-line field can't give back. The
    // dialog must leave the text alone when only the address was typed.
    open(u"see [one\ttwo\nthree] here");
    const std::string former = text(0);
    inDialog(ID_TEC_HLINK_EDITDLG, [&](Seen) {
        robot.type(u"www.example.org");
        robot.key(VK_RETURN);
    });
    EXPECT_EQ(text(0), former);
    // The last paragraph shows that the link covers the whole selection and not just its first
    // part.
    select(u"three");
    EXPECT_TRUE(context().link);
}

TEST_F(DialogTest, LanguagesHaveTheirNamesAcrossTheGapsInTheIds) {
    EXPECT_EQ(GetLanguageName(36) + GetLanguageName(37) + GetLanguageName(38) + GetLanguageName(39),
              u"RussianIrishWelshAfrikaans");
    // Runs one step beyond either end of the valid range: -1 and HLE_LANGUAGE_COUNT have no name,
    // and no language between them may lack one.
    for (int language = -1; language <= HLE_LANGUAGE_COUNT; ++language)
        EXPECT_EQ(GetLanguageName(language).IsEmpty(), language < 0 || language == HLE_LANGUAGE_COUNT)
            << language;
}

} // namespace
