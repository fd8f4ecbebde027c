// Formats, zoom, settings, searching, printing, proofing, speech and zones, as commands reach them.
#include "editor/dialogs/ResourceIds.h"
#include "editor/view/HLEZoneManager.h"
#include "editor/view/ViewResourceIds.h"
#include "platform/core/Machine.h"
#include "platform/core/Modules.h"
#include "platform/mfc/App.h"
#include "tests/editor/view/ViewRig.h"
#include "tests/toolkit/engine/proofing/ProofedPage.h"
#include "toolkit/speech/MemorySound.h"
#include "toolkit/speech/TTSManager.h"

using ViewCommands = ViewTest;

TEST_F(ViewCommands, FormatCommandsToggleAndAreOneUndoStep) {
    for (const UINT command :
         {ID_TEC_FONT_BOLD, ID_TEC_FONT_ITALIC, ID_TEC_FONT_UNDERLINE, ID_TEC_FONT_STRIKETHRU,
          ID_TEC_FONT_SUPERSCRIPT, ID_TEC_FONT_SUBSCRIPT, ID_TEC_PARA_BULLETS, ID_TEC_PARA_NUMBERING}) {
        open(u"one [two] three");
        std::string checks;
        // The signs follow the steps: set, taken away, set again by undoing the removal, cleared
        // by undoing the first use, and set by redo. If one command made two undo steps, the last
        // three would not alternate.
        for (const UINT step : {command, command, UINT(ID_TEC_UNDO), UINT(ID_TEC_UNDO), UINT(ID_TEC_REDO)}) {
            run(step);
            checks += stateOf(command).checked ? 'x' : '-';
        }
        EXPECT_EQ(checks, "x-x-x") << command;
    }
}

TEST_F(ViewCommands, ItalicsAreTakenAwayAlsoAroundABoldWord) {
    open(u"one [two] three");
    // The bold word splits the text into pieces with different formats. Italics must still count
    // as set for the whole selection, or the second use would set them again instead of removing
    // them.
    run(ID_TEC_FONT_BOLD);
    view->SelectAll();
    std::string checks;
    for (int count = 0; count < 3; ++count) {
        run(ID_TEC_FONT_ITALIC);
        checks += stateOf(ID_TEC_FONT_ITALIC).checked ? 'x' : '-';
    }
    EXPECT_EQ(checks, "x-x");
    EXPECT_FALSE(stateOf(ID_TEC_FONT_BOLD).checked) << "only one word is";
}

TEST_F(ViewCommands, AKeyThatWaitsComesAfterTheFormatCommandBeforeIt) {
    open(u"one [two] three");
    for (const bool down : {true, false})
        platform::addInput(
            {.kind = platform::InputEvent::Kind::Key, .due = GetTickCount(), .down = down, .key = VK_END});
    run(ID_TEC_FONT_BOLD);
    EXPECT_EQ(shown(), "one two three|");
    // Undo brings back the selection of its step, which shows that the bold went to "two" and not
    // to the caret at the end.
    run(ID_TEC_UNDO);
    EXPECT_EQ(shown(), "one [two] three") << "the word became bold";
}

TEST_F(ViewCommands, UndoNamesItsStep) {
    open(u"[one] two");
    // The part after the tab is the shortcut that the menu shows at its right edge.
    EXPECT_EQ(stateOf(ID_TEC_UNDO).text, u"&Undo\tCtrl+Z");
    run(ID_TEC_FONT_BOLD);
    EXPECT_EQ(stateOf(ID_TEC_UNDO).text, u"&Undo\tCtrl+Z") << "its own label would be one of redo";
    run(ID_TEC_CUT);
    EXPECT_EQ(stateOf(ID_TEC_UNDO).text, u"&Undo Cut\tCtrl+Z");
    run(ID_TEC_UNDO);
    EXPECT_EQ(stateOf(ID_TEC_REDO).text, u"&Redo Cut\tCtrl+Y");
}

TEST_F(ViewCommands, SelectionValuesAreCheckedAndReadBack) {
    open(u"[one] two");
    // Sizes of 0 and 145 are both refused. The second call is made only because the first returns
    // FALSE.
    EXPECT_FALSE(view->SetSelFontSize(0) || view->SetSelFontSize(145));
    EXPECT_TRUE(view->SetSelFontSize(24) && view->SetSelColor(RGB(200, 0, 0)));
    EXPECT_EQ(view->GetSelFontSize(), 24);
    EXPECT_TRUE(view->SetSelLeftIndent(720) && view->SetSelHangingIndent(360));
    EXPECT_EQ(view->GetSelLeftIndent(), 720);
    // A hanging indent is given as a positive number but read back as a negative one, the offset
    // of the first line from the left indent.
    EXPECT_EQ(view->GetSelHangingIndent(), -360);
    EXPECT_FALSE(view->SetSelRightIndent(20000)) << "no room for text";
    // The selection now holds "one" with its new size and colour and " two" without them. Mixed
    // values are read back as -1.
    view->SelectAll();
    EXPECT_EQ(view->GetSelFontSize(), -1);
    EXPECT_EQ(view->GetSelColor(), COLORREF(-1));

    // In plain text the font belongs to the view, not to the page. The new name must therefore
    // arrive in the forced font, while the page keeps the very text it had.
    const store::TextRef formatted = stored.at(0)->text;
    run(ID_TEC_VIEW_PLAINTEXT);
    EXPECT_TRUE(view->SetSelFontName("Courier New"));
    EXPECT_EQ(engine().GetGlobals().forcedFont.name, u"Courier New");
    EXPECT_EQ(stored.at(0)->text, formatted);

    // Without a page there is no letter to take a format from, so the context must be empty.
    view->ClosePage(TRUE);
    EXPECT_FALSE(view->GetSelectionContext().charFormat);
}

TEST_F(ViewCommands, ListsAndHangingIndentsStartFromEachParagraphsOwnIndents) {
    open(u"one\n|two");
    // Only the second paragraph is indented, which gives the two different starting points.
    ASSERT_TRUE(view->SetSelLeftIndent(720));
    view->SelectAll();
    // The list holds the left indent and the first line's offset for each paragraph in turn.
    const auto indents = [&] {
        std::vector<int> all;
        for (const auto& paragraph : stored.at(0)->text->body->children[0]->paragraphs)
            all.insert(all.end(), {paragraph->format.left, paragraph->format.firstLine});
        return all;
    };
    // In all three lists the left indent and the offset add up to the same start of the first
    // line: 0 for "one" and 720 for "two". A hanging indent of 360 thus gives 360 and -360, and
    // 1080 and -360; one of -360 gives -360 and 360, and 360 and 360.
    const std::vector flush{0, 0, 720, 0}, hanging{360, -360, 1080, -360}, indented{-360, 360, 360, 360};
    // The steps run one after the other on the same page. Repeating a hanging indent must not add
    // to it, and going from bullets to numbers must not indent twice.
    const std::pair<std::function<BOOL()>, std::vector<int>> steps[] = {
        {[&] { return view->SetSelBullet(FALSE); }, flush},
        {[&] { return view->SetSelBullet(TRUE); }, hanging},
        {[&] { return view->SetSelNumbering(TRUE); }, hanging},
        {[&] { return view->SetSelNumbering(FALSE); }, flush},
        {[&] { return view->SetSelHangingIndent(360); }, hanging},
        {[&] { return view->SetSelHangingIndent(360); }, hanging},
        {[&] { return view->SetSelHangingIndent(0); }, flush},
        {[&] { return view->SetSelHangingIndent(-360); }, indented},
        {[&] { return view->SetSelHangingIndent(-360); }, indented}};
    for (const auto& [set, expected] : steps) {
        EXPECT_TRUE(set());
        EXPECT_EQ(indents(), expected) << "step " << &set - &steps[0].first;
    }
}

TEST_F(ViewCommands, TheCaretGoesToTheHeaderThatIsEdited) {
    auto page = std::make_shared<store::PageText>(*pageWith(u"body"));
    // The header is taken from the body of a second page, so it has paragraphs of its own.
    page->header = pageWith(u"header")->body;
    open({page}, HLE_VIEW_FORMATTEDTEXT);
    view->SetHeaderFooterVisible(TRUE);
    // Nothing moves the caret between showing the header and typing, so the x shows where the
    // command has put it. The text of the page lists the header after the body.
    robot.type(u"x");
    EXPECT_EQ(text(0), "body\nxheader");
}

TEST_F(ViewCommands, TheMarkerMarksWhatTheMouseSelectsUntilSomethingIsTyped) {
    open(u"|one two three");
    run(ID_TEC_MARKTEXT_MARKREDACT);
    // While the marker is on, the drag marks the word and leaves a caret, not a selection. The
    // command stays checked, ready for the next word.
    robot.drag({before(u"two"), before(u" three")});
    EXPECT_EQ(shown(), "one two| three");
    EXPECT_TRUE(stateOf(ID_TEC_MARKTEXT_MARKREDACT).checked);
    // Each marked letter becomes one block, so the three letters of "two" give three. This also
    // switches the marker off.
    run(ID_TEC_MARKTEXT_REDACTDOCUMENT);
    EXPECT_EQ(text(0), "one ███ three");
    EXPECT_FALSE(stateOf(ID_TEC_MARKTEXT_MARKREDACT).checked);
}

TEST_F(ViewCommands, FitZoomsFollowTheWindowAndTheFormat) {
    open({mixedPage()}, HLE_VIEW_FACSIVIEW);
    run(ID_TEC_ZOOM_WHOLEPAGE);
    // In the wide window the height limits the page, in the narrow one the width. The smaller of
    // the two free margins must therefore be about 26 pixels in both.
    for (const CSize size : {CSize(900, 700), CSize(300, 700)}) {
        frame->MoveWindow(0, 0, size.cx, size.cy);
        CRect page, client;
        view->GetPageRect(page);
        view->GetClientRect(client);
        EXPECT_NEAR(std::min(client.right - page.right, client.bottom - page.bottom), 26, 6);
    }
    // Formatted text does not offer the whole page as a zoom, so the view must change over to the
    // page width.
    run(ID_TEC_VIEW_FORMATTEDTEXT);
    EXPECT_TRUE(stateOf(ID_TEC_ZOOM_PAGEWIDTH).checked);
    EXPECT_FALSE(stateOf(ID_TEC_ZOOM_WHOLEPAGE).enabled);
    // A factor of 5 is below the smallest allowed and must be raised to 10.
    const HLEZoom tiny{HLE_ZOOM_FACTOR, 5};
    view->SetZoom(&tiny, FALSE);
    EXPECT_TRUE(stateOf(ID_TEC_ZOOM_10).checked);
}

TEST_F(ViewCommands, TextAtPageWidthScrollsSidewaysOnlyForALineThatIsTooLong) {
    open(u"|short");
    run(ID_TEC_ZOOM_PAGEWIDTH);
    // The line is far wider than the window. At page width it is broken there, so nothing is left
    // to scroll to; as plain text it stays one long line.
    robot.type(std::u16string(200, u'm'));
    EXPECT_FALSE(view->OnScrollBy({100, 0}));
    run(ID_TEC_VIEW_PLAINTEXT);
    // Typing has left the caret at the end of the line. Home brings the view back to the left, so
    // there is room to scroll to the right.
    robot.key(VK_HOME);
    EXPECT_TRUE(view->OnScrollBy({100, 0}));
}

TEST_F(ViewCommands, TheLeftStripStaysBlankWhenTextScrollsSideways) {
    open({mixedPage()});
    run(ID_TEC_ZOOM_500);
    ASSERT_TRUE(view->OnScrollBy({100, 0}));
    // The picture is taken only after the scrolled window has been painted.
    robot.idle();
    const auto picture = Seen(*view).picture();
    // Ink is any dot that differs from the window's colour, counted from left up to, but not
    // including, right.
    const auto inkIn = [&](int left, int right) {
        int ink = 0;
        for (int y = 0; y < 600; ++y)
            for (int x = left; x < right; ++x)
                ink += picture->pixel(x, y) != GetSysColor(COLOR_WINDOW);
        return ink;
    };
    // Ink right behind the strip proves that letters do reach its edge; a blank strip beside blank
    // text would prove nothing.
    EXPECT_EQ(inkIn(0, 24), 0);
    EXPECT_GT(inkIn(24, 48), 0);
    // A step that is too large is cut to the distance that is left and still counts as scrolling.
    // At the end even one pixel more must be refused.
    EXPECT_TRUE(view->OnScrollBy({100000, 0}));
    EXPECT_FALSE(view->OnScrollBy({1, 0}));
}

TEST_F(ViewCommands, SettingsComeBackAndBadOnesBecomeDefaults) {
    open(u"text", HLE_VIEW_FORMATTEDTEXT);
    for (const UINT command :
         {ID_TEC_ZOOM_150, ID_TEC_MMTUNIT_PICAS, ID_TEC_TOGGLE_NONPRCHARS, ID_TEC_VIEW_PLAINTEXT})
        run(command);
    // In plain text this sets the forced font, which is saved with the other settings.
    view->SetSelFontName("Courier New");
    view->SaveSettings(u"Test");
    // The new view starts in another format, so the checks below can hold only through loading.
    open(u"text", HLE_VIEW_FACSIVIEW);
    view->LoadSettings(u"Test");
    for (const UINT command :
         {ID_TEC_ZOOM_150, ID_TEC_MMTUNIT_PICAS, ID_TEC_TOGGLE_NONPRCHARS, ID_TEC_VIEW_PLAINTEXT})
        EXPECT_TRUE(stateOf(command).checked) << command;
    EXPECT_EQ(engine().GetGlobals().forcedFont.name, u"Courier New");

    // The value -7 is valid for none of these settings, so each must fall back to its default
    // instead of being used or stopping the load.
    for (const LPCWSTR key :
         {u"ViewFormat", u"ZoomFactor", u"ZoomType", u"MeasurementUnit", u"ForcedFontSize"})
        AfxGetApp()->WriteProfileInt(u"Test", key, -7);
    view->LoadSettings(u"Test");
    for (const UINT command : {ID_TEC_ZOOM_100, ID_TEC_VIEW_FACSIVIEW, ID_TEC_TOGGLE_WORDWRAP})
        EXPECT_TRUE(stateOf(command).checked) << command;
    EXPECT_EQ(engine().GetGlobals().forcedFormat.size, 1000);
}

TEST_F(ViewCommands, AFailedOpeningIsReportedAndLeavesNoDocument) {
    open(u"text");
    // The message has to be announced before the call that shows it.
    expectMessage(u"Open Process\n");
    EXPECT_FALSE(view->Open(u"/nowhere/document.kwy"));
    // The document that was open before is gone as well: a failed opening does not bring it back.
    EXPECT_FALSE(engine().IsOpened());
    EXPECT_FALSE(view->Guarded(HLE_PROCESS_DISPLAY, [] { throw 1; })) << "without a message";
}

// ---- searching ----

TEST_F(ViewCommands, FindWalksThePagesAndAsksAtTheEnd) {
    open({pageWith(u"a cat"), pageWith(u"no"), pageWith(u"cat or cat")});
    // The search starts on the middle page, which has no match, so it must go on to the last page,
    // then to the first, and end where it began.
    view->SwitchToPage(1);
    LLEFindReplace search{.flags = LLE_FIND | LLE_FIND_DOWN, .findText = u"cat", .pageIndex = 1};
    view->InitFindReplace(search, FALSE);
    // A dash stands for a call that finds nothing.
    const auto next = [&] { return view->FindReplace(search) ? shown() : "-"; };
    EXPECT_EQ(next(), "[cat] or cat");
    EXPECT_EQ(next(), "cat or [cat]");
    // After a No the same search can be called again. It asks the same question, and Yes then
    // takes it to the first page.
    expectMessage(u"end of the document", IDNO);
    EXPECT_EQ(next(), "-");
    expectMessage(u"end of the document", IDYES);
    EXPECT_EQ(next(), "a [cat]");
    expectMessage(u"finished");
    EXPECT_EQ(next(), "-");
    EXPECT_EQ(next(), "[cat] or cat") << "another round";
}

TEST_F(ViewCommands, ARoundOfTheSearchShowsEachMatchOnce) {
    const struct {
        const char16_t* page;
        DWORD direction;
        std::vector<std::string> shown;
    } cases[] = {{u"cat |cat cat", 0, {"cat [cat] cat", "cat cat [cat]", "[cat] cat cat"}},
                 {u"cat |cat cat", LLE_FIND_UP, {"[cat] cat cat", "cat cat [cat]", "cat [cat] cat"}},
                 {u"|cat cat", 0, {"[cat] cat", "cat [cat]"}},
                 {u"[cat] cat", 0, {"cat [cat]", "[cat] cat"}},
                 {u"cat|", 0, {"[cat]"}}};
    for (const auto& row : cases) {
        open(row.page);
        LLEFindReplace search{.flags = LLE_FIND | row.direction, .findText = u"cat"};
        // The round begins and ends at the selection. A word that is selected at the start, as in
        // "[cat] cat", is therefore found last.
        view->GetSelectionTextRange(search.start, search.end);
        view->InitFindReplace(search, FALSE);
        std::vector<std::string> matches;
        const auto findNext = [&] { return view->FindReplace(search); };
        // Upwards, the search asks when it reaches the beginning of the text. The other rows go
        // round without a question.
        if (row.direction)
            expectMessage(u"beginning of the document", IDYES);
        expectMessage(u"finished");
        // The limit of nine ends the loop if the search should keep finding the same matches.
        while (matches.size() < 9 && findNext())
            matches.push_back(shown());
        EXPECT_EQ(matches, row.shown) << platform::toUtf8(row.page);
    }
}

TEST_F(ViewCommands, AReplacementThatHoldsTheTextIsNotReplacedAgain) {
    for (const std::u16string page :
         {u"|Smith, Jones, Smith", u"Smith, |Jones, Smith", u"[Smith], Jones, Smith", u"two pages"}) {
        const bool hasTwoPages = page == u"two pages";
        hasTwoPages ? open({pageWith(u"Smith, Jones, Smith"), pageWith(u"Smith")}) : open(page);
        // Position 7 is just before "Jones", so the search starts in the middle of the first page,
        // as in the second row.
        if (hasTwoPages)
            view->SetSelectionByTextPos(7, 7, TRUE);
        // The steps are prepared first, because the command returns only when the dialog has
        // closed.
        robot.next(Robot::Dialog, [&](Seen dialog) {
            const auto item = [&](int id) {
                // The fields and buttons are children of the current page of the dialog, not of
                // the dialog itself, so they are looked up through that page.
                return Seen(GetDlgItem(HWND(SendMessage(dialog, PSM_GETCURRENTPAGEHWND, 0, 0)), id));
            };
            SetFocus(item(IDC_FIND_TEXT));
            robot.type(u"Smith");
            SetFocus(item(IDC_FIND_REPLACEMENT));
            robot.type(u"Smith & Co");
            expectMessage(u"finished");
            // One press more than there are matches is made: three for two matches, four for the
            // three on two pages. A replacement found again within "Smith & Co" would show in the
            // text.
            for (int press = 0; press < 3 + hasTwoPages; ++press)
                robot.click(item(IDC_FIND_REPLACE));
            robot.click(item(IDCANCEL));
        });
        run(ID_TEC_REPLACEDLG);
        EXPECT_EQ(text(0), "Smith & Co, Jones, Smith & Co") << platform::toUtf8(page);
        if (hasTwoPages)
            EXPECT_EQ(text(1), "Smith & Co");
    }
}

TEST_F(ViewCommands, ReplaceAllVisitsEachPageOnce) {
    open({pageWith(u"a a"), pageWith(u"b"), pageWith(u"a")});
    // Starting on the last page, the replacing has to go round to the other two and must not come
    // back to this one. Two matches on the first page and one on the last make 3; with "aa" for
    // "a", a second visit would be seen at once.
    view->SwitchToPage(2);
    LLEFindReplace search{
        .flags = LLE_FIND_REPLACEALL, .findText = u"a", .replaceText = u"aa", .pageIndex = 2};
    view->InitFindReplace(search, FALSE);
    expectMessage(u"made: 3");
    EXPECT_TRUE(view->ReplaceAll(search));
    EXPECT_EQ(text(0) + "," + text(1) + "," + text(2), "aa aa,b,aa");
}

TEST_F(ViewCommands, ReplaceAllIsOneStepOnAllPages) {
    // The view stays on the first page, which has no match, while the other three hold four
    // together.
    open({pageWith(u"b"), pageWith(u"a"), pageWith(u"a a"), pageWith(u"a")});
    const auto texts = [&] { return text(0) + "," + text(1) + "," + text(2) + "," + text(3); };
    LLEFindReplace search{.flags = LLE_FIND_REPLACEALL, .findText = u"a", .replaceText = u"x"};
    expectMessage(u"made: 4");
    ASSERT_TRUE(view->ReplaceAll(search));
    EXPECT_EQ(texts(), "b,x,x x,x");
    EXPECT_EQ(stateOf(ID_TEC_UNDO).text, u"&Undo Replace\tCtrl+Z") << "on a page without a match, too";
    run(ID_TEC_UNDO);
    EXPECT_EQ(texts(), "b,a,a a,a");

    // The step belongs to all pages, so it can be repeated from another page than the one on which
    // it was undone.
    view->SwitchToPage(2);
    run(ID_TEC_REDO);
    EXPECT_EQ(texts(), "b,x,x x,x");
    view->SwitchToPage(1);
    // The caret is at the start of the page, so the text becomes "yx". From now on this page no
    // longer looks as the replacing left it.
    robot.type(u"y");
    view->SwitchToPage(3);
    expectMessage(u"as they are: 1");
    // Undo takes back the other pages and leaves this one alone, which the message counts as 1.
    run(ID_TEC_UNDO);
    EXPECT_EQ(texts(), "b,yx,a a,a") << "what was changed since stays";
    view->SwitchToPage(0);
    EXPECT_FALSE(stateOf(ID_TEC_UNDO).enabled);
    view->SwitchToPage(1);
    // The first undo takes away the y, the second the replacement that was left over on this page.
    run(ID_TEC_UNDO);
    run(ID_TEC_UNDO); // no message: the other pages are as this one
    EXPECT_EQ(texts(), "b,a,a a,a");
}

// ---- zones ----

struct ZoneValidation : ViewTest {
    // Each text is a zone, with a picture behind the first.
    void openZones(std::initializer_list<const char16_t*> texts) {
        PageDraft draft;
        // Each zone starts 2500 twips below the one before, so none of them overlap.
        LONG top = 1000;
        std::vector<std::shared_ptr<store::Zone>> zones;
        // Zones are numbered from 1 in the order in which they are added.
        const auto addZone = [&](LONG type) {
            zones.push_back(std::make_shared<store::Zone>(
                store::Zone{.id = LONG(zones.size()) + 1, .data = {.type = type}}));
            top += 2500;
        };
        for (const char16_t* text : texts) {
            draft.text({1000, top, 9000, top + 1000}, text);
            addZone(HM::ZT_TEXT);
            if (zones.size() == 1) {
                draft.picture({1000, top, 4000, top + 2000});
                addZone(HM::ZT_PICTURE);
            }
        }
        auto page = std::make_shared<store::PageText>(*draft.finish());
        // The elements of the body get the numbers 1, 2, 3 in the same order, which ties each to
        // its zone. This works only while every text or picture makes exactly one element and one
        // zone.
        page->body = engine::changed(*page->body, [](store::TextNode& body) {
            for (LONG zone = 0; auto& child : body.children)
                child = engine::changed(*child, [&](store::TextNode& element) { element.zone = ++zone; });
        });
        open({page}, HLE_VIEW_FACSIVIEW);
        // The zones can be stored only after the page has been opened, and must be there before
        // validation starts.
        stored.at(0)->zones->order.assign(zones.begin(), zones.end());
        run(ID_TEC_ZONE_TOGGLE_VALIDATION);
    }
};

TEST_F(ZoneValidation, KeepsThePersonsHandsOffTheHiddenZones) {
    struct Key {
        UINT key;
        std::vector<UINT> held = {};
    };
    // At most two keys may be held, as the loop below tells apart just none, one and two.
    const Key toStart{VK_HOME, {VK_CONTROL}}, toEnd{VK_END, {VK_CONTROL}};
    const struct {
        const char* what;
        std::vector<Key> keys;
        const char* after;
    } cases[] = {{"selecting all and typing", {{'X'}}, "x"},
                 {"deleting all", {{VK_DELETE}}, ""},
                 {"cutting", {{VK_DELETE, {VK_SHIFT}}}, ""},
                 {"Right before typing", {{VK_RIGHT}, {'X'}}, "one two\nthreex"},
                 {"typing behind the last letter",
                  {{VK_RIGHT}, toEnd, {VK_RIGHT}, {VK_DOWN}, {'X'}},
                  "one two\nthreex"},
                 {"typing before the first", {toStart, {VK_LEFT}, {VK_UP}, {'X'}}, "xone two\nthree"},
                 {"Backspace at the start", {toStart, {VK_BACK}, {VK_BACK, {VK_CONTROL}}}, "one two\nthree"},
                 {"Delete at the end", {toEnd, {VK_DELETE}, {VK_DELETE, {VK_CONTROL}}}, "one two\nthree"},
                 {"selecting beyond the end",
                  {toEnd, {VK_DOWN, {VK_SHIFT, VK_CONTROL}}, {VK_END, {VK_SHIFT, VK_CONTROL}}, {'X'}},
                  "one two\nthreex"}};
    for (const auto& row : cases) {
        openZones({u"above", u"one two\nthree", u"below"});
        // The picture is the second zone but has no text, so the next zone to validate is the
        // third.
        run(ID_TEC_ZONE_NEXT);
        run(ID_TEC_SELECTALL);
        EXPECT_EQ(shown(), "above\n[one two\nthree]\nbelow");
        // The lists of held keys are written out by length because their number must be known
        // where the call is written.
        for (const Key& key : row.keys)
            key.held.size() == 2 ? robot.key(key.key, {key.held[0], key.held[1]})
            : key.held.empty()   ? robot.key(key.key)
                                 : robot.key(key.key, {key.held[0]});
        // The texts before and after the zone must stay whole, whatever the keys do at its ends.
        EXPECT_EQ(text(0), std::string("above\n") + row.after + "\nbelow") << row.what;
    }
}

TEST_F(ZoneValidation, UndoLeadsToTheZoneThatItChanges) {
    openZones({u"first", u"second"});
    // The first zone is selected when it is shown, so the x replaces all of it.
    robot.type(u"x");
    run(ID_TEC_ZONE_NEXT);
    // The change was made in the zone before, so undo must return there. The y then replaces
    // "first" again, and not the text of the second zone.
    run(ID_TEC_UNDO);
    EXPECT_EQ(view->GetZoneManager()->GetActiveZoneText(), u"first");
    robot.type(u"y");
    EXPECT_EQ(text(0), "y\nsecond");
}

TEST_F(ZoneValidation, ShowsOneZoneAtATime) {
    openZones({u"first cat", u"second dog"});
    EXPECT_EQ(view->GetViewFormat(), HLE_VIEW_FORMATTEDTEXT);
    // Validation shows formatted text only for a while. What is saved is the format from before,
    // to which the view returns when validation ends.
    view->SaveSettings(u"Test");
    EXPECT_EQ(AfxGetApp()->GetProfileInt(u"Test", u"ViewFormat", -1), UINT(HLE_VIEW_FACSIVIEW));
    EXPECT_FALSE(stateOf(ID_TEC_VIEW_FACSIVIEW).enabled || stateOf(ID_TEC_ZONE_PREV).enabled);
    EXPECT_EQ(shown(), "[first cat]\nsecond dog");

    // The word does exist on the page, but in the hidden zone, where the search must not look.
    LLEFindReplace search{.flags = LLE_FIND, .findText = u"dog"};
    view->InitFindReplace(search, FALSE);
    expectMessage(u"not found");
    EXPECT_FALSE(view->FindReplace(search));

    run(ID_TEC_ZONE_NEXT);
    // The picture between the texts is passed over, so this is already the last zone to show.
    EXPECT_FALSE(stateOf(ID_TEC_ZONE_NEXT).enabled || stateOf(ID_TEC_ZONE_LAST).enabled);
    EXPECT_TRUE(view->GetZoneManager()->SetActiveZoneText(u"new"));
    EXPECT_EQ(view->GetZoneManager()->GetActiveZoneText(), u"new");
    run(ID_TEC_ZONE_TOGGLE_VALIDATION);
    EXPECT_EQ(view->GetViewFormat(), HLE_VIEW_FACSIVIEW);
    EXPECT_EQ(shown(), "|first cat\nnew");
}

// ---- printing ----

struct ViewPrinting : ViewTest {
    using Failure = platform::PrinterFact::Failure;

    // The first page takes two sheets.
    ViewPrinting() {
        // The printer is set to one that fails nowhere; single tests may put another in its place.
        setPrinter(Failure::Nowhere);
        std::u16string lines;
        for (int line = 0; line < 70; ++line)
            lines += u"line\n";
        open({pageWith(lines), pageWith(u"second page")});
    }
    static void setPrinter(Failure failure) {
        platform::changeMachine([=](platform::Machine& machine) {
            machine.printers = {
                {.name = u"Laser", .dpi = 100, .paper = {850, 1100}, .margin = {10, 10}, .failure = failure}};
            machine.defaultPrinter = u"Laser";
        });
    }
    // Only a job that is done counts, so one that broke off is not taken for a print. The number
    // of jobs becomes true when it is not 0.
    static bool hasPrinted() {
        return std::ranges::count(platform::printJobs(), platform::PrintJob::State::Done,
                                  &platform::PrintJob::state);
    }
};

TEST_F(ViewPrinting, LongPagesAreSlicedAndTheViewIsPutBack) {
    view->SwitchToPage(1);
    run(ID_TEC_ZOOM_150);
    run(ID_TEC_TOGGLE_NONPRCHARS);
    // Letters 7 to 11 are the word "page"; with the zoom and the signs set above, they must be
    // found unchanged after printing.
    view->SetSelectionByTextPos(7, 11, TRUE);

    run(ID_FILE_PRINT_DIRECT);
    EXPECT_EQ(platform::printJobs().back()->pages.size(), 1u) << "the page on view";
    robot.next(Robot::Print, [&](Seen dialog) {
        // Alt+A chooses all pages in the dialog: two sheets for the first and one for the second
        // make three.
        robot.key('A', {VK_MENU});
        robot.click(dialog.item(IDOK));
    });
    run(ID_TEC_PRINT);
    EXPECT_EQ(platform::printJobs().back()->pages.size(), 3u);
    EXPECT_EQ(platform::printJobs().back()->state, platform::PrintJob::State::Done);
    EXPECT_EQ(shown(), "second [page]");
    EXPECT_TRUE(stateOf(ID_TEC_ZOOM_150).checked && stateOf(ID_TEC_TOGGLE_NONPRCHARS).checked);
}

TEST_F(ViewPrinting, AFailingPrinterIsReportedAndLeavesTheViewAsItWas) {
    run(ID_TEC_ZOOM_150);
    // Each line takes five letters with its break, so 5 to 9 is the second "line".
    view->SetSelectionByTextPos(5, 9, TRUE);
    const std::string former = shown();
    for (const Failure failure :
         {Failure::StartDocument, Failure::StartPage, Failure::EndPage, Failure::EndDocument}) {
        // Each stage of a job fails once. The view must be put back each time, as the next pass
        // starts from it.
        setPrinter(failure);
        expectMessage(u"could not be printed");
        run(ID_FILE_PRINT_DIRECT);
        EXPECT_FALSE(hasPrinted() || view->IsPrinting());
        EXPECT_EQ(shown(), former);
        EXPECT_TRUE(stateOf(ID_TEC_ZOOM_150).checked);
    }
}

TEST_F(ViewPrinting, ThePreviewShowsEachSheetAndPrintsNothing) {
    std::string pages;
    robot.next(Robot::Dialog, [&](Seen dialog) {
        // The controls are found by the start of their text, going through the children of the
        // dialog in turn.
        const auto item = [&](std::u16string_view start) {
            HWND child = GetWindow(dialog, GW_CHILD);
            while (child && !Seen(child).text().starts_with(start))
                child = GetWindow(child, GW_HWNDNEXT);
            return Seen(child);
        };
        Robot::save(*dialog.picture(), "editor-print-preview");
        for (const LPCWSTR button : {u"&Next", u"&Next", u"&Next", u"Pre&vious", u"Pre&vious", u"Close"}) {
            // The label is read before each click, and letter 5 of "Page 1" is the number. The
            // sheets belong to pages 1, 1 and 2. The third Next finds nothing more, so 2 is read
            // twice, and the two steps back give 1 and 1.
            pages += char(item(u"Page ").text().at(5));
            robot.click(item(button));
        }
    });
    run(ID_FILE_PRINT_PREVIEW);
    EXPECT_EQ(pages, "112211");
    EXPECT_FALSE(hasPrinted());
    EXPECT_EQ(view->GetOpenedPageIndex(), 0);

    // The windows go away while the preview is still open, and the command must come to an end all
    // the same.
    robot.next(Robot::Dialog, [&] { destroyWindows(); });
    run(ID_FILE_PRINT_PREVIEW);
}

// ---- pages that somebody else changes ----

TEST_F(ViewCommands, WhatAnotherHasWrittenIsShownBeforeAClickSelectsInIt) {
    open(u"|old words here");
    // The text is exchanged behind the view's back. The place to click is still taken from the old
    // text, and the view must show the new one before it decides which word lies there.
    stored.at(0)->text = pageWith(u"new and longer words here");
    robot.doubleClick(before(u"ld"));
    EXPECT_EQ(shown(), "[new] and longer words here");
    EXPECT_EQ(staleDots(), 0);
}

TEST_F(ViewCommands, ADialogsResultIsNotForThePageThatHasTakenThePlaceOfItsOwn) {
    open({pageWith(u"first"), pageWith(u"second")});
    robot.next(Robot::Dialog, [&](Seen dialog) {
        robot.type(u"c"); // centred
        // The page is removed while its dialog is open, so the second page moves up to index 0. OK
        // then comes for a page that has the same index but is another one, and it must change
        // neither its alignment nor its undo steps.
        stored.at(0)->document = nullptr;
        stored.pages.erase(stored.pages.begin());
        stored.orderChanged();
        view->ClosePage(FALSE);
        view->OpenPage(0);
        robot.click(dialog.item(IDOK));
    });
    run(ID_TEC_PARADLG);
    EXPECT_EQ(text(0), "second");
    EXPECT_FALSE(view->IsSelAlignment(LLE_ALIGN_CENTRE));
    EXPECT_FALSE(stateOf(ID_TEC_UNDO).enabled);
}

// ---- the context menu ----

TEST_F(ViewCommands, TheMenuOfASuspectWordCorrectsIt) {
    // The stars mark the suspect words and are not part of the text.
    open({ProofedPage::recognised(u"The *qnick fox, *zzxq.")});
    view->SetShowMarkers(TRUE);
    robot.next(Robot::Menu, [&](Seen menu) {
        snapshot("editor-suggestions");
        // The first row is the first suggestion, which takes the place of the whole word although
        // the click was in its middle.
        robot.click(menu.row(0));
    });
    robot.rightClick(before(u"nick"));
    EXPECT_EQ(text(0), "The quick fox, zzxq.");
    robot.next(Robot::Menu, [&](Seen menu) { robot.click(menu.row(u"Ignore All")); });
    robot.rightClick(before(u"xq"));
    EXPECT_EQ(view->GetProofing()->GetSuspectWordCount(), 0);
    EXPECT_EQ(staleDots(), 0) << "the mark is gone";

    robot.next(Robot::Menu, [&](Seen menu) { robot.click(menu.row(u"Select All")); });
    // The menu key opens the same menu without the mouse.
    robot.key(VK_APPS);
    EXPECT_EQ(shown(), "[The quick fox, zzxq.]");
}

TEST_F(ViewCommands, TheMenuKeyCorrectsTheWordAtTheCaret) {
    open({ProofedPage::recognised(u"The *qnick fox")});
    view->SetShowMarkers(TRUE);
    std::string suspect;
    // The word takes letters 4 to 9. A caret at either edge belongs to it, and so does a selection
    // that runs backwards; positions 3 and 10 are already outside.
    for (const LLERange range : {LLERange{3, 3}, {4, 4}, {4, 9}, {9, 4}, {9, 9}, {10, 10}}) {
        view->SetSelectionByTextPos(range.start, range.end, TRUE);
        robot.next(Robot::Menu, [&](Seen menu) {
            const auto rows = menu.rows();
            suspect += std::ranges::count(rows, u"Ignore All") > 0 ? 'x' : '-';
            robot.key(VK_ESCAPE);
        });
        robot.key(VK_APPS);
    }
    EXPECT_EQ(suspect, "-xxxx-");
}

TEST_F(ViewCommands, AWordThatOnlyTheDictionaryLacksIsSuspectWhileSuchWordsAreMarked) {
    for (const BOOL marked : {FALSE, TRUE}) {
        open(u"|The zzxq fox");
        view->SetMarkNonDictWords(marked);
        // The dictionary is asked in both passes, so only the setting decides whether the word is
        // offered as suspect.
        view->GetProofing()->MarkNonDictionaryWords({0, 0});
        robot.next(Robot::Menu, [&](Seen menu) {
            const auto rows = menu.rows();
            EXPECT_EQ(std::ranges::count(rows, u"Ignore All") > 0, marked);
            robot.key(VK_ESCAPE);
        });
        robot.rightClick(before(u"zxq"));
    }
}

TEST_F(ViewCommands, AWordAtWhichTheSearchStopsIsSuspectAlsoWithoutAMark) {
    open(u"|The zzxq fox");
    view->GetProofing()->MarkNonDictionaryWords({0, 0});
    LLEString word;
    LLERange found;
    ASSERT_TRUE(view->GetProofing()->FindFirstSuspectWord(0, word, found));
    // Here no marking was switched on. What makes the word suspect is that the selection covers
    // exactly the range that the search has found.
    view->SetSelectionByTextPos(found.start, found.end, TRUE);
    robot.next(Robot::Menu, [&](Seen menu) { robot.click(menu.row(u"Ignore All")); });
    robot.key(VK_APPS);
    EXPECT_EQ(view->GetProofing()->GetSuspectWordCount(), 0);
}

// ---- speech ----

TEST_F(ViewCommands, SpeechModeReadsWhatTheCaretPasses) {
    const auto sound = std::make_shared<speech::MemorySound>();
    speech::setSoundOutput(sound);
    open(u"|One two. Next page");
    // This step comes before speech mode is on, so it must not be heard.
    robot.key(VK_RIGHT);
    run(ID_TEC_TTS_TOGGLE_SPEECHMODE);
    // The caret goes from behind the O to the next word and passes "ne ", the first text to be
    // spoken.
    robot.key(VK_RIGHT, {VK_CONTROL});
    run(ID_TEC_TTS_SPEAKWORD);
    robot.type(u"x");
    // The Delete takes the t, so the text is now "One xwo." It is not heard, as the list has
    // nothing between "x" and the page.
    robot.key(VK_DELETE);
    run(ID_TEC_TTS_SPEAKPAGE);
    run(ID_TEC_TTS_NEXTSENTENCE);
    run(ID_TEC_TTS_SPEAKWORD);
    run(ID_TEC_TTS_SPEAKSENTENCE);
    run(ID_TEC_TTS_NEXTSENTENCE);
    robot.click(before(u"wo."));
    EXPECT_EQ(sound->texts,
              (std::vector<std::u16string>{u"ne ", u"two", u"x", u"One xwo. Next page", u"wo. ", u"Next ",
                                           u"Next page", u"Next page", u"One xwo. Next page"}));
    // The output is shared by all tests, so it is put back for those that follow.
    speech::setSoundOutput(nullptr);
}

TEST_F(ViewCommands, WithoutTheSpeechLibraryThereAreNoVoices) {
    int attempts = 0;
    // The library counts each attempt to start it and then fails.
    platform::registerModule({.name = u"liblumeric-speech.so", .start = [&] { return ++attempts, false; }});
    const auto sound = std::make_shared<speech::MemorySound>();
    speech::setSoundOutput(sound);
    open(u"|One two. Next page");
    EXPECT_EQ(attempts, 0) << "nobody has asked for speech";
    // Asking for the state is the first need for speech, so it makes the one attempt. None of the
    // commands below may try again.
    EXPECT_FALSE(stateOf(ID_TEC_TTS_TOGGLE_SPEECHMODE).enabled);
    for (const UINT command :
         {ID_TEC_TTS_TOGGLE_SPEECHMODE, ID_TEC_TTS_SPEECHSETTINGSDLG, ID_TEC_TTS_PAUSE, ID_TEC_TTS_FASTER,
          ID_TEC_TTS_DEFAULTS, ID_TEC_TTS_SPEAKWORD, ID_TEC_TTS_SPEAKPAGE})
        run(command);
    view->SpeakText(u"text", 4);
    robot.type(u"x");
    EXPECT_FALSE(view->IsSpeechMode() || stateOf(ID_TEC_TTS_SPEECHSETTINGSDLG).enabled);
    EXPECT_TRUE(sound->texts.empty());
    EXPECT_EQ(attempts, 1);
    speech::setSoundOutput(nullptr);
    // The start function refers to a local counter, so it must be removed before the test ends.
    platform::removeModule(u"liblumeric-speech.so");
}

TEST_F(ViewCommands, SpeechSettingsChangeOnlyWithOK) {
    open(u"text");
    run(ID_TEC_TTS_TOGGLE_SPEECHMODE);
    ITTSManager& manager = *view->GetSpeechManager();
    int slowest = 0, fastest = 0;
    manager.GetRateRange(slowest, fastest);
    robot.next(Robot::Dialog, [&](Seen dialog) {
        snapshot("editor-speech-settings");
        SetFocus(dialog.item(IDC_TTS_RATE));
        // Home goes to the first end of the slider, which is the fastest rate.
        robot.key(VK_HOME);
        robot.click(dialog.item(IDOK));
    });
    run(ID_TEC_TTS_SPEECHSETTINGSDLG);
    EXPECT_EQ(manager.GetRate(), fastest);
    robot.next(Robot::Dialog, [&](Seen dialog) {
        // The defaults would change the rate, but Cancel follows, so the manager must still have
        // the rate chosen before.
        robot.click(dialog.item(IDC_TTS_DEFAULTS));
        robot.click(dialog.item(IDCANCEL));
    });
    run(ID_TEC_TTS_SPEECHSETTINGSDLG);
    EXPECT_EQ(manager.GetRate(), fastest);
}
