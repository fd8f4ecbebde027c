// What the page list shows, and what a person does with it.
#include "tests/controls/docmanager/HostedDmc.h"
#include "tests/frame/control/KeptLog.h"
#include "tests/toolkit/framework/EventLog.h"
#include "toolkit/support/Calls.h"

namespace {

using Rows = std::vector<std::u16string>;
using Indexes = std::vector<int>;
using PageList = PageListTest;

// Five pages have the rows 0 to 4 and the totals row 5. The totals stay right behind the last
// page, so their index changes with the number of pages.
TEST_F(PageList, ShowsEachPageAndTheTotals) {
    EXPECT_EQ(dmc.list().rows(), (Rows{u"1 (active)", u"2", u"3", u"4", u"5", u"Total"}));
    EXPECT_EQ(dmc.cell(1, DMLV_CSTATUS), u"Acquired");
    EXPECT_EQ(dmc.cell(1, DMLV_CIMAGESIZE), u"20x30");
    EXPECT_EQ(dmc.cell(1, DMLV_CIMAGERESOLUTION), u"300, 300");
    EXPECT_EQ(dmc.cell(1, DMLV_CACCURACY), u"");

    for (const int index : {1, 3}) {
        // In milliseconds: 1250 is shown as 1.250. The time is set before setText, because that is
        // the change the list hears of.
        pages[index].recognitionTime = 1250;
        pages.model().setText(pages[index], std::make_shared<store::PageText>(), 0);
    }
    EXPECT_EQ(dmc.cell(1, DMLV_CSTATUS), u"Recognized");
    EXPECT_EQ(dmc.cell(1, DMLV_CRECOGNITIONTIME), u" 1.250");
    EXPECT_EQ(dmc.cell(5, DMLV_CRECOGNITIONTIME), u" 2.500");
    pages.model().remove({pages.model().data.at(1)});
    // One of the two timed pages is gone, so the total falls from 2.500 to 1.250, and the totals
    // have moved up to row 4.
    EXPECT_EQ(dmc.cell(4, DMLV_CRECOGNITIONTIME), u" 1.250");
}

TEST_F(PageList, FiguresAreWorkedOutFromTheStatistics) {
    // Accuracy is (characters - rejected) / characters in percent: 997 of 1000 give 99.700. More
    // rejected than characters gives a negative figure, and no characters give an empty cell
    // instead of a division by zero.
    const struct {
        LONG characters, rejected, words, milliseconds;
        // Words per minute are words * 60000 / milliseconds, without the fraction: 100 * 60000 /
        // 7000 = 857. A time of 0 counts as 1, so 5 words give 300000, and 60000000000 is held at
        // the largest LONG.
        const char16_t *accuracy, *wordsPerMinute;
    } cases[] = {{1000, 3, 100, 7000, u"99.700", u"857"},
                 {1, 1, 5, 0, u" 0.000", u"300000"},
                 {1, 2, 120, 60000, u"-100.000", u"120"},
                 {0, 0, 1000000, 0, u"", u"2147483647"}};
    for (const auto& c : cases) {
        auto& statistics = pages[1].statistics;
        statistics[HM::STAT_CHARACTERS] = c.characters;
        statistics[HM::STAT_REJECTED] = c.rejected;
        statistics[HM::STAT_WORDS] = c.words;
        statistics[HM::STAT_RECOGNITIONTIME] = c.milliseconds;
        // The state is the same as before; the call just makes the list read the page again.
        pages.model().stateChanged(pages[1], pages[1].state);
        EXPECT_EQ(dmc.cell(1, DMLV_CACCURACY), c.accuracy);
        EXPECT_EQ(dmc.cell(1, DMLV_CWORDSPERMINUTE), c.wordsPerMinute);
    }
}

TEST_F(PageList, APastedPictureComesFromTheClipboard) {
    // The name counts in small letters too, but it needs hexadecimal digits between CLP and the
    // extension. X is none, the third name has no digits, and the last has a folder in front.
    for (const auto& [file, shown] : {std::pair(u"clp1f3a.tmp", u"Clipboard"),
                                      {u"CLPX1.TMP", u"CLPX1.TMP"},
                                      {u"CLP.TMP", u"CLP.TMP"},
                                      {u"/a/CLP0.TMP", u"/a/CLP0.TMP"}}) {
        pages[1].sourceFile = file;
        pages.model().stateChanged(pages[1], pages[1].state);
        EXPECT_EQ(dmc.cell(1, DMLV_CIMAGESOURCE), shown);
    }
}

TEST_F(PageList, TotalsFollowEachArrivingPage) {
    for (const char16_t* total : {u" 1.500", u" 3.000"}) {
        const auto page = pages.model().newPage(pages[0].picture);
        page->acquisitionTime = 1500;
        pages.model().insert(-1, {page});
        // The index equals the number of pages, because the totals come right after them. The five
        // first pages took no time, so each new one adds 1.500.
        EXPECT_EQ(dmc.cell(pages.model().data.count(), DMLV_CACQUISITIONTIME), total);
    }
}

TEST_F(PageList, WhatIsCutOffHasATip) {
    const auto tipAt = [&](POINT point) {
        robot.move(point);
        robot.pass(1000);
        return robot.tip();
    };
    pages.model().setNote(pages[2], u"Longer than its column");
    const POINT note = dmc.list().cellAt(2, columnOf(DMLV_CNOTE));
    EXPECT_EQ(tipAt(note), u"Longer than its column");
    // This note is one letter and fits its column, so there is nothing a tip could add.
    EXPECT_EQ(tipAt(dmc.list().cellAt(1, columnOf(DMLV_CNOTE))), u"");
    dmc.put(u"EnableToolTips", no);
    // The same place as before: only the property has changed.
    EXPECT_EQ(tipAt(note), u"");

    const POINT divider = dmc.list().divider(columnOf(DMLV_CREJECTCHAR));
    // Twenty to the left of the divider is inside this column's header. Its tip still appears
    // although the tips of the cells are switched off.
    EXPECT_EQ(tipAt({divider.x - 20, divider.y}), u"Rejected Characters");
}

TEST_F(PageList, APagesPictureGoesWithAKeyTheWheelOrItsPage) {
    // The picture is a window of its own that holds the mouse capture while it is open, so the
    // capture tells whether it is there.
    const auto picture = [] { return Seen(GetCapture()).className() == u"ZTitleTip"; };
    // The list view reads from left which rectangle is wanted, and then overwrites the whole
    // structure with it.
    RECT icon{.left = LVIR_ICON};
    SendMessageW(dmc.list(), LVM_GETITEMRECT, 2, LPARAM(&icon));
    const Spot place = dmc.list().at(icon.right - 4, icon.top + 8);
    // The order matters: the third way removes a page and the last takes the document away, after
    // which there is no picture left to open.
    const std::function<void()> ways[] = {[&] { robot.key(VK_DOWN); }, [&] { robot.wheel(place, -1); },
                                          [&] { pages.model().remove({pages.model().data.at(2)}); },
                                          [&] { dmc.control->Detach(); }};
    robot.click(dmc.row(0));
    for (const auto& way : ways) {
        // Leaves the icon first, so that moving to it counts as arriving and opens the picture
        // again.
        robot.move(dmc.row(4));
        robot.move(place);
        EXPECT_TRUE(picture());
        way();
        EXPECT_FALSE(picture());
    }
}

TEST_F(PageList, ADoubleClickThatBeginsOnThePictureOpensThePage) {
    RECT icon{.left = LVIR_ICON};
    SendMessageW(dmc.list(), LVM_GETITEMRECT, 2, LPARAM(&icon));
    const Spot place = dmc.list().at(icon.right - 4, icon.top + 8);
    robot.click(dmc.row(0));
    robot.move(place);
    ASSERT_EQ(Seen(GetCapture()).className(), u"ZTitleTip");
    // The picture lies over the row and receives the first press, which must still count as the
    // first half of the double click.
    robot.doubleClick(place);
    EXPECT_EQ(pages.viewed(), "C");
}

TEST_F(PageList, EachStateHasItsIcon) {
    const std::pair<DMLVCOLUMN, LONG> columns[] = {
        {DMLV_CRECOGNIZED, HM::PS_RECOGNISED}, {DMLV_CMODIFIED, HM::PS_MODIFIED},
        {DMLV_CPROOFED, HM::PS_PROOFED},       {DMLV_CSAVED, HM::PS_SAVED},
        {DMLV_CPENDING, HM::PS_PENDING},       {DMLV_CBOOKMARKED, HM::PS_BOOKMARKED}};
    // Wide enough to have the columns of the icons in view, as the test compares pixels on the
    // screen.
    SetWindowPos(dmc.window, nullptr, 0, 0, 3000, 200, SWP_NOMOVE | SWP_NOZORDER);
    for (const auto& [column, state] : columns) {
        const auto picture = [&, place = columnOf(column)] {
            // For a cell the list view reads the kind of rectangle from left and the column from
            // top.
            RECT cell{.left = LVIR_BOUNDS, .top = place};
            SendMessageW(dmc.list(), LVM_GETSUBITEMRECT, 3, LPARAM(&cell));
            robot.idle();
            const auto whole = dmc.list().picture();
            std::vector<COLORREF> colours;
            // Reads the 16 by 16 pixels of the icon row by row: i % 16 is the column and i / 16
            // the row.
            for (int i = 0; i < 16 * 16; ++i)
                colours.push_back(whole->pixel(cell.left + i % 16, cell.top + i / 16));
            return colours;
        };
        const auto before = picture();
        // The states add up from turn to turn, but a picture is compared only with the one of the
        // same column just before.
        pages.model().setState(pages[3], pages[3].state | state);
        EXPECT_NE(picture(), before) << column;
    }
}

// Its message tells which page a person wants to see.
TEST_F(PageList, TheHostsMainWindowHearsOfThePage) {
    struct : CWindowImpl<CWindow> {
        std::vector<WPARAM> asked;
        BOOL ProcessWindowMessage(HWND, UINT message, WPARAM wParam, LPARAM, LRESULT&, DWORD) override {
            if (message == WM_SETVIEWINGPAGE)
                asked.push_back(wParam);
            // Passes the message on, so the window behaves as before and the test merely listens.
            return FALSE;
        }
    } main;
    main.SubclassWindow(dmc.window);
    RECT icon{.left = LVIR_ICON};
    SendMessageW(dmc.list(), LVM_GETITEMRECT, 2, LPARAM(&icon));
    robot.click(dmc.list().at(icon.left + 4, icon.top + 8));
    robot.key(VK_DOWN);
    robot.key(VK_RETURN);
    // The click on the icon asks for page 2 and Return for page 3. VK_DOWN alone moves the
    // selection and asks for nothing.
    EXPECT_EQ(main.asked, (std::vector<WPARAM>{2, 3}));
    // main is a local variable, so it must leave the window before it ends.
    main.UnsubclassWindow();
}

TEST_F(PageList, FollowsPagesThatComeMoveAndGo) {
    pages.add('X', 2);
    EXPECT_EQ(dmc.names(), "ABXCDE");
    // The target is counted before the page is taken out: 4 is the place in front of D, so A lands
    // between C and D.
    pages.model().move({pages.model().data.at(0)}, 4);
    EXPECT_EQ(dmc.names(), "BXCADE");
    // A was the active page and takes its mark along to its new place.
    EXPECT_EQ(dmc.list().cell(3, 0), u"4 (active)");
    pages.select("XD");
    pages.model().removeSelected();
    EXPECT_EQ(dmc.names(), "BCAE");
    run(DMC_UNDO);
    EXPECT_EQ(dmc.names(), pages.names());
    pages.model().remove(pages.model().data.pages);
    // Without pages the totals row goes as well; it returns with the next page.
    EXPECT_EQ(dmc.list().rows(), Rows());
    pages.add('Y', 0);
    EXPECT_EQ(dmc.list().rows(), (Rows{u"1 (active)", u"Total"}));
}

TEST_F(PageList, KeepsItsMarksWhenAHostMovesPagesWhileOneMoves) {
    // The host hears first, since it registered before the list was attached again.
    const auto host = EventLog::on(pages.model().root.p, "host");
    dmc.control->Detach();
    dmc.control->Attach(pages.host);
    bool moved = false;
    host->during = [&](const std::string& event) {
        // The second condition lets the host answer only the first move. Its own move raises the
        // same event and would otherwise start yet another.
        if (event.starts_with("MovePages") && !std::exchange(moved, true))
            pages.model().move({pages.model().data.at(1)}, 4);
    };
    robot.click(dmc.row(0));
    // The host moves a page while hearing of this move, so the list learns of the inner move
    // before the outer one, although the outer began first.
    pages.model().move({pages.model().data.at(0)}, 5);
    EXPECT_EQ(dmc.names(), pages.names());
    // Compares letters, not indexes: the marked row must still be the selected page after both
    // moves.
    const std::string marked(1, dmc.names().at(size_t(dmc.list().selection().at(0))));
    EXPECT_EQ(marked, pages.selected());
}

TEST_F(PageList, ShowsThePagesSelectionAfterAPageWentDuringAPress) {
    robot.click(dmc.row(1));
    // Prepared before the press, because the list follows the mouse in its own loop and returns
    // only after the release.
    robot.next(Robot::Capture, [&] {
        pages.model().remove({pages.model().data.at(4)});
        robot.release();
    });
    robot.press(dmc.row(3));
    robot.idle();
    EXPECT_EQ(pages.selected(), "B");
    // The page went in the middle of the press on row 3, so that press selects nothing and the
    // list must go back to what the document says.
    EXPECT_EQ(dmc.list().selection(), (Indexes{1}));
}

TEST_F(PageList, SharesSelectionAndActivePageWithTheThumbnails) {
    HostedTvc tvc;
    tvc.control->Attach(pages.host);
    robot.click(dmc.row(1));
    robot.click(dmc.row(3), {VK_SHIFT});
    // Shift has selected B to D; Ctrl takes C out again.
    robot.click(dmc.row(2), {VK_CONTROL});
    EXPECT_EQ(pages.selected(), "BD");
    robot.click(dmc.row(5)); // the totals
    EXPECT_EQ(dmc.list().selection(), (Indexes{1, 3}));

    robot.doubleClick(dmc.row(4));
    EXPECT_EQ(pages.viewed(), "E");
    EXPECT_EQ(pages.selected(), "E");
    // Moves from E to D, so that Return opens a different page than the double click did.
    robot.key(VK_UP);
    robot.key(VK_RETURN);
    EXPECT_EQ(pages.viewed(), "D");

    robot.click(tvc.tile(1));
    robot.click(tvc.tile(2), {VK_CONTROL});
    EXPECT_EQ(pages.selected(), "BC");
    EXPECT_EQ(dmc.list().selection(), (Indexes{1, 2}));
    pages.model().goTo(0, false);
    EXPECT_EQ(dmc.list().cell(0, 0), u"1 (active)");
    EXPECT_EQ(dmc.list().cell(3, 0), u"4");
    EXPECT_EQ(dmc.list().selection(), Indexes{0});
}

TEST_F(PageList, TheTotalsRowIsNeverSelected) {
    robot.click(dmc.row(3));
    // Shift+End would reach down to the totals in row 5; the selection must stop at the last page.
    robot.key(VK_END, {VK_SHIFT});
    EXPECT_EQ(dmc.list().selection(), (Indexes{3, 4}));
    EXPECT_EQ(pages.selected(), "DE");
    pages.model().remove({pages.model().data.at(4)});
    // The focus was on the page that went. It must pass to the new last page, not to the totals,
    // which have moved into row 4.
    EXPECT_EQ(SendMessageW(dmc.list(), LVM_GETNEXTITEM, WPARAM(-1), LVNI_FOCUSED), 3);
}

TEST_F(PageList, NotesAreEditedInPlace) {
    const Spot note = dmc.list().cellAt(2, columnOf(DMLV_CNOTE));
    robot.click(note);
    // Long enough that the next press is a second click and not a double click, which would open
    // the page.
    robot.pass(1000);
    robot.click(note);
    ASSERT_EQ(robot.focus().className(), u"Edit");
    robot.type(u"Cover");
    // Selects back to the beginning, so that Copy takes the whole text; End then puts the pasted
    // copy behind it.
    robot.key(VK_HOME, {VK_SHIFT});
    robot.next(Robot::Menu, [&](Seen menu) { robot.click(menu.row(u"Copy")); }); // not the pages' menu
    robot.rightClick(robot.focus());
    robot.key(VK_END);
    robot.next(Robot::Menu, [&](Seen menu) { robot.click(menu.row(u"Paste")); });
    robot.rightClick(robot.focus());
    // Copy and Paste from the field's own menu worked on text and added no page.
    EXPECT_EQ(pages.names(), "ABCDE");
    // A click elsewhere ends the editing and stores the note.
    robot.click(dmc.row(0));
    EXPECT_TRUE(pages[2].note.ends_with(u"CoverCover"));
    EXPECT_EQ(dmc.cell(2, DMLV_CNOTE), pages[2].note);
}

TEST_F(PageList, TheFieldOfANoteIsWholeInView) {
    RECT cell{.left = LVIR_BOUNDS, .top = columnOf(DMLV_CNOTE)};
    SendMessageW(dmc.list(), LVM_GETSUBITEMRECT, 0, LPARAM(&cell));
    // Leaves 10 pixels of the note column in view, so the list has to scroll before the field can
    // be seen whole.
    SetWindowPos(dmc.window, nullptr, 0, 0, cell.left + 10, 200, SWP_NOZORDER);
    robot.click(dmc.list().at(cell.left + 5, cell.top + 5));
    robot.pass(1000);
    robot.click(robot.position());
    ASSERT_EQ(robot.focus().className(), u"Edit");
    EXPECT_LE(robot.focus().rectangle().right, dmc.list().rectangle().right);
}

TEST_F(PageList, ANoteThatIsBeingTypedIsSaved) {
    robot.click(dmc.list().cellAt(0, columnOf(DMLV_CNOTE)));
    // Typing right after the click opens the field; no second click is needed.
    robot.type(u"Cover");
    // Text in the field is not yet the page's. Without the event below, saving would write the old
    // note.
    ASSERT_EQ(pages[0].note, u"A");
    pages.model().fire(HM::EN_BEGINSAVE);
    EXPECT_EQ(pages[0].note, u"Cover");
}

TEST_F(PageList, ANoteThatIsRefusedStaysInItsFieldUntilEscape) {
    const Spot note = dmc.list().cellAt(0, columnOf(DMLV_CNOTE));
    robot.click(note);
    robot.type(u"Cover");
    toolkit::failCall("HM::IPage::SetNote", E_FAIL, 1);
    robot.key(VK_RETURN);
    // The page refused the note, so the field stays open with what was typed, and the text isn't
    // lost.
    EXPECT_EQ(robot.focus().text(), u"Cover");
    robot.key(VK_ESCAPE);
    EXPECT_EQ(HWND(robot.focus()), HWND(dmc.list()));
    EXPECT_EQ(pages[0].note, u"A");
}

TEST_F(PageList, NotesAreEditedInTheirDialog) {
    robot.click(dmc.row(1));
    const std::u16string note(120, u'n');
    // Cancel comes first: the check at the start of the second turn shows that it changed nothing.
    for (const int button : {IDCANCEL, IDOK}) {
        EXPECT_EQ(pages[1].note, u"B");
        robot.next(Robot::Dialog, IDD_DMC_NOTE, [&](Seen dialog) {
            EXPECT_EQ(dialog.item(IDC_DMC_NOTE_TEXT).text(), u"B");
            SetWindowTextW(dialog.item(IDC_DMC_NOTE_TEXT), note.c_str());
            robot.click(dialog.item(button));
        });
        robot.key(VK_F2);
    }
    EXPECT_EQ(pages[1].note, note);
    // A cell shows at most 100 characters, here 97 and three dots, while the page keeps all 120.
    EXPECT_EQ(dmc.cell(1, DMLV_CNOTE), note.substr(0, 97) + u"...");
}

TEST_F(PageList, ANoteInItsDialogIsThePagesWhenTheSessionEnds) {
    robot.click(dmc.row(1));
    robot.next(Robot::Dialog, IDD_DMC_NOTE, [&](Seen dialog) {
        robot.type(u"Cover");
        SendMessage(dialog, WM_ENDSESSION, FALSE, 0);
        EXPECT_EQ(pages[1].note, u"B") << "another program wouldn't let it end";
        SendMessage(dialog, WM_ENDSESSION, TRUE, 0);
        // Stored while the message is being handled, because the process may be ended as soon as
        // that returns.
        EXPECT_EQ(pages[1].note, u"Cover");
        robot.click(dialog.item(IDCANCEL));
    });
    robot.key(VK_F2);
}

TEST_F(PageList, TheNoteOfTheOnlySelectedPageIsEdited) {
    // Returns the note that F2 offers. In these tests a page's note is its letter, so it also
    // names the page being edited.
    const auto edited = [&] {
        std::u16string note;
        robot.next(Robot::Dialog, IDD_DMC_NOTE, [&](Seen dialog) {
            note = dialog.item(IDC_DMC_NOTE_TEXT).text();
            robot.key(VK_ESCAPE);
        });
        // The thumbnails may have taken the focus, and F2 goes to the window that has it.
        SetFocus(dmc.list());
        robot.key(VK_F2);
        return platform::toUtf8(note);
    };
    robot.click(dmc.row(1));
    robot.key('C', {VK_CONTROL});
    robot.click(dmc.row(3));
    robot.key('V', {VK_CONTROL});
    EXPECT_EQ(pages.names(), "ABCBDE");
    EXPECT_EQ(edited(), "B");
    Pages other("Z", application);
    HostedTvc thumbnails;
    thumbnails.control->Attach(other.host);
    dragPages(robot, dmc.row(5), {[&] { return thumbnails.tile(0); }});
    EXPECT_EQ(pages.names(), "ABCBD");
    // The dragged page has gone to the other document, so F2 must offer the page that is selected
    // now and not remember the former one.
    EXPECT_EQ(edited(), pages.selected());
}

TEST_F(PageList, ColumnsAreChosenOrderedAndSized) {
    robot.next(Robot::Dialog, IDD_DMC_CUSTOMIZE, [&](Seen dialog) {
        const Seen columns = dialog.item(IDC_DMC_CUSTOMIZE_LIST);
        EXPECT_FALSE(dialog.item(IDC_DMC_CUSTOMIZE_UP).enabled());
        robot.click(columns.box(u"Characters"));
        robot.click(columns.row(u"Status"));
        robot.click(dialog.item(IDC_DMC_CUSTOMIZE_DOWN));
        // Twice down brings Status from place 2 to place 4.
        robot.click(dialog.item(IDC_DMC_CUSTOMIZE_DOWN));
        // Selects the number in the field, so that typing replaces it.
        robot.doubleClick(dialog.item(IDC_DMC_CUSTOMIZE_WIDTH));
        robot.type(u"90");
        robot.click(dialog.item(IDOK));
    });
    run(DMC_CUSTOMIZE);
    EXPECT_EQ(dmc.get(u"ShowCharacters"), no);
    EXPECT_EQ(dmc.get(u"OrderStatus").lVal, 4);
    EXPECT_EQ(dmc.get(u"WidthStatus").lVal, 90);
    // Place 2 is list column 1, so place 4 would be column 3. Characters, which is hidden, stood
    // before it, so Status is in column 2.
    EXPECT_EQ(dmc.list().cell(0, 2), u"Acquired");

    const POINT divider = dmc.list().divider(2);
    robot.drag({divider, POINT{divider.x + 30, divider.y}});
    // The 90 from the dialog and the 30 of the drag.
    EXPECT_EQ(dmc.get(u"WidthStatus").lVal, 120);
    robot.doubleClick(dmc.list().divider(2)); // as wide as its texts
    EXPECT_EQ(dmc.get(u"WidthStatus").lVal, SendMessageW(dmc.list(), LVM_GETCOLUMNWIDTH, 2, 0));
    EXPECT_LT(dmc.get(u"WidthStatus").lVal, 90);
}

TEST_F(PageList, WidthsDraggedInAnEmptyListHoldForTheNextDocument) {
    SetWindowPos(dmc.window, nullptr, 0, 0, 1200, 200, SWP_NOZORDER); // with room for the last column
    for (const auto& [id, property] :
         {std::pair(DMLV_CSTATUS, u"WidthStatus"), {DMLV_CBOOKMARKED, u"WidthBookmarked"}}) {
        // Dragged while no document is attached, so there is nothing but the list itself to take
        // the width from.
        dmc.control->Detach();
        robot.idle();
        const int column = columnOf(id);
        const POINT divider = dmc.list().divider(column);
        const LONG before = dmc.get(property).lVal;
        robot.drag({divider, POINT{divider.x + 30, divider.y}});
        EXPECT_EQ(dmc.get(property).lVal, before + 30);
        dmc.control->Attach(pages.host);
        // The width must hold after a document is attached, not just in the list where it was
        // dragged.
        EXPECT_EQ(SendMessageW(dmc.list(), LVM_GETCOLUMNWIDTH, WPARAM(column), 0), before + 30);
        robot.drag({dmc.list().divider(column), POINT(divider)}); // all lists of the process share them
    }
}

TEST_F(PageList, AWidthHoldsForTheNextDocumentThoughNothingWasPaintedSince) {
    const HWND list = dmc.list();
    const LRESULT before = SendMessageW(list, LVM_GETCOLUMNWIDTH, 0, 0);
    for (const LRESULT width : {before + 30, before}) { // all lists of the process share them
        SendMessageW(list, LVM_SETCOLUMNWIDTH, 0, width);
        NMHEADERW dragged{};
        dragged.hdr.code = HDN_ENDTRACKW;
        // Nothing handles the queue between this notification and Attach, so the list must take
        // the width over right here and not when it next paints.
        SendMessageW(list, WM_NOTIFY, 0, reinterpret_cast<LPARAM>(&dragged));
        dmc.control->Attach(pages.host);
        EXPECT_EQ(SendMessageW(dmc.list(), LVM_GETCOLUMNWIDTH, 0, 0), width);
    }
}

TEST_F(PageList, NewColumnsLeaveThePlaceInTheListAlone) {
    for (int i = 0; i < 40; ++i)
        pages.add('x', 5);
    robot.click(dmc.row(30));
    const auto top = SendMessageW(dmc.list(), LVM_GETTOPINDEX, 0, 0);
    // With the list at its top, the comparison below would hold even if the place were lost.
    ASSERT_GT(top, 0);
    dmc.put(u"ShowStatus", no);
    CComQIPtr<IHDmc>(dmc.control)->SetColumnFlags();
    EXPECT_EQ(SendMessageW(dmc.list(), LVM_GETTOPINDEX, 0, 0), top);
    EXPECT_EQ(dmc.list().selection(), Indexes{30});
    // Changed without telling the list, so the dialog shows which page the list really connects
    // with row 30.
    pages[30].note = u"Of the selected page";
    robot.next(Robot::Dialog, IDD_DMC_NOTE, [&](Seen dialog) {
        EXPECT_EQ(dialog.item(IDC_DMC_NOTE_TEXT).text(), u"Of the selected page");
        robot.key(VK_ESCAPE);
    });
    robot.key(VK_F2);
    dmc.control->Attach(pages.host); // another document would begin at the top, too
    EXPECT_EQ(SendMessageW(dmc.list(), LVM_GETTOPINDEX, 0, 0), 0);
}

TEST_F(PageList, AnotherListChangesTheOrderButNotTheChoiceOfColumns) {
    dmc.put(u"ShowStatus", no);
    // The property alone doesn't rearrange the list; this call applies it.
    CComQIPtr<IHDmc>(dmc.control)->SetColumnFlags();
    {
        HostedDmc other;
        // The two columns exchange their places, so Note comes right after the page column. other
        // ends with this block, but the order it applied remains.
        other.put(u"OrderStatus", CComVariant(LONG(DMLV_CNOTE)));
        other.put(u"OrderNote", CComVariant(LONG(DMLV_CSTATUS)));
        CComQIPtr<IHDmc>(other.control)->SetColumnFlags();
    }
    // One less than usual, because Status is hidden in this list.
    const POINT divider = dmc.list().divider(columnOf(DMLV_CNOTE) - 1); // still in its former place
    robot.drag({divider, POINT{divider.x + 30, divider.y}});
    dmc.control->Attach(pages.host);
    // Attaching takes over the other list's order, so Note is now column 1.
    EXPECT_EQ(dmc.list().cell(0, 1), u"A");
    // The distance between two neighbouring dividers is the width of column 1.
    EXPECT_EQ(POINT(dmc.list().divider(1)).x - POINT(dmc.list().divider(0)).x, 75);
}

TEST_F(PageList, DraggingReorders) {
    robot.click(dmc.row(0));
    robot.click(dmc.row(2), {VK_CONTROL});
    // Both selected pages travel, though only C was gripped. They keep their order and land
    // together in front of E.
    dragPages(robot, dmc.row(2), {[&] { return dmc.above(4); }});
    EXPECT_EQ(pages.names(), "BDACE");
    EXPECT_EQ(dmc.names(), "BDACE");
    // The two pages were moved as one step, so one undo brings both back.
    run(DMC_UNDO);
    EXPECT_EQ(dmc.names(), "ABCDE");
}

TEST_F(PageList, PagesDroppedInTheirOwnPlaceAreMovedLikeAnyOthers) {
    const POINT row = dmc.row(1);
    dragPages(robot, row, {[&] { return POINT{row.x, row.y + 6}; }});
    EXPECT_EQ(pages.names(), "ABCDE");
    // The order is the same, but the empty selection shows that a move took place; a drop that was
    // ignored would have left B selected.
    EXPECT_EQ(pages.selected(), "");

    run(DMC_SELECTALL); // only a whole document stays as it is
    dragPages(robot, dmc.row(1), {[&] { return dmc.above(4); }});
    EXPECT_EQ(pages.selected(), "ABCDE");
}

TEST_F(PageList, DraggingASelectedRowWithCtrlCopiesIt) {
    robot.click(dmc.row(1));
    // Held until after the drop, since a drag without Ctrl moves the page instead of copying it.
    robot.keyDown(VK_CONTROL);
    dragPages(robot, dmc.row(1), {[&] { return dmc.above(4); }});
    robot.keyUp(VK_CONTROL);
    EXPECT_EQ(dmc.names(), "ABCDBE");
}

TEST_F(PageList, DeleteAsksFirst) {
    robot.click(dmc.row(1));
    for (const auto& [button, left] : {std::pair(IDNO, "ABCDE"), {IDYES, "ACDE"}}) {
        const int answer = button;
        robot.next(Robot::MessageBox, [&](Seen box) { robot.click(box.item(answer)); });
        robot.key(VK_DELETE);
        // The first turn answers no and keeps the pages; the second answers yes and removes B.
        EXPECT_EQ(dmc.names(), left);
    }
}

TEST_F(PageList, CopiedPagesAreWithdrawnWhenAPageArrives) {
    robot.click(dmc.row(1));
    robot.key('C', {VK_CONTROL});
    pages.add('X', 0);
    robot.key('V', {VK_CONTROL});
    // Nothing is pasted: X arrived after the copying, and that withdrew the copied page.
    EXPECT_EQ(dmc.names(), "XABCDE");
    EXPECT_FALSE(dmc.enabled(DMC_EDIT_PASTE));
}

TEST_F(PageList, PagesCopiedInTheThumbnailsCanBePastedThereAgain) {
    HostedTvc thumbnails;
    thumbnails.control->Attach(pages.host);
    robot.click(thumbnails.tile(1));
    robot.key('C', {VK_CONTROL});
    robot.key('V', {VK_CONTROL});
    // The first paste also adds a page, yet it must not withdraw the copy: two pastes give two
    // more Bs.
    robot.key('V', {VK_CONTROL});
    EXPECT_EQ(pages.names(), "ABBBCDE");
}

TEST_F(PageList, AnOpenedDocumentReplacesTheRows) {
    const auto page = pages.model().newPage(pages[0].picture);
    page->note = u"Z";
    pages.model().open(u"", {page}, 0);
    // The rows are built a second time over the existing ones; without clearing them first the
    // names would be "ZZ".
    pages.model().fire(HM::EN_ENDLOAD); // again, without closing
    EXPECT_EQ(dmc.names(), "Z");
}

TEST_F(PageList, KeysObeyTheWorkflow) {
    robot.click(dmc.row(1));
    robot.key('C', {VK_CONTROL});
    RunOf(pages.host).state = RUN_RUNNING;
    robot.key('V', {VK_CONTROL});
    // While the workflow runs, neither key has an effect. Had the cut been taken, B would now be
    // marked for moving instead of copying.
    robot.key('X', {VK_CONTROL});
    EXPECT_EQ(pages.names(), "ABCDE");
    RunOf(pages.host).state = RUN_IDLE;
    robot.key('V', {VK_CONTROL});
    // B is there twice: the copy survived the running workflow and the refused cut.
    EXPECT_EQ(pages.names(), "ABBCDE"); // still the copy
}

TEST_F(PageList, NoPagesAreDraggedWhileTheWorkflowRuns) {
    Pages other("Z", application);
    HostedTvc thumbnails;
    thumbnails.control->Attach(other.host);
    RunOf(pages.host).state = RUN_RUNNING;
    // Prepares moves for the press but none for a drag, because the list must not begin one.
    robot.next(Robot::Capture, [&] {
        robot.move(dmc.above(4));
        robot.release();
    });
    robot.press(dmc.row(1));
    // The other direction: these pages come from a document of their own, and the list must refuse
    // the drop as its document's workflow is running.
    dragPages(robot, thumbnails.tile(0), {[&] { return dmc.above(4); }});
    EXPECT_EQ(pages.names() + " " + other.names(), "ABCDE Z");
    RunOf(pages.host).state = RUN_IDLE;
}

TEST_F(PageList, CopiesCutsAndPastesByKeys) {
    robot.click(dmc.row(3));
    robot.key('C', {VK_CONTROL});
    robot.click(dmc.row(1));
    robot.key('V', {VK_CONTROL});
    EXPECT_EQ(dmc.names(), "ADBCDE");
    robot.click(dmc.row(5));
    robot.key('X', {VK_CONTROL});
    robot.click(dmc.row(0));
    robot.key('V', {VK_CONTROL});
    // Rows are now A D B C D E. E is cut from row 5 and pasted in front of A.
    EXPECT_EQ(dmc.names(), "EADBCD");
    // Cut pages can be pasted once, unlike copied ones.
    EXPECT_FALSE(dmc.enabled(DMC_EDIT_PASTE));
}

TEST_F(PageList, TheLogTellsWhatIsAsked) {
    // Made before the first click, so that what follows is in it.
    KeptLog log(LogChannel::DocumentManager);
    robot.click(dmc.row(1));
    dragPages(robot, dmc.row(1), {[&] { return dmc.above(4); }});
    for (const DMCCOMMAND command : {DMC_CLEAR, DMC_CUSTOMIZE, DMC_EDIT_SELECT_BOOKMARK})
        dmc.enabled(command);
    VARIANT_BOOL on = VARIANT_FALSE;
    dmc.control->put_EnableToolTips(VARIANT_TRUE);
    dmc.control->get_EnableToolTips(&on);
    EXPECT_EQ(on, VARIANT_TRUE);
    dmc.control->get_ShowStatus(&on);
    dmc.control->get_TextColor(nullptr);
    robot.next(Robot::Dialog, IDD_DMC_CUSTOMIZE, [&](Seen dialog) {
        // Sent straight to the dialog, so that its handler writes its line without a menu being
        // opened by hand.
        SendMessageW(dialog, WM_CONTEXTMENU, WPARAM(HWND(dialog)), 0);
        robot.key(VK_ESCAPE);
    });
    run(DMC_CUSTOMIZE);
    // The lines are matched by their spelling, and get_EnableTooltips is written differently from
    // put_EnableToolTips. Who changes a text in the log must change it here too.
    for (const char* line : {"DetailView.OnUpdateEditClear.", "DetailView.OnUpdateCustomizeColumns.",
                             "DetailView.OnUpdateSelectBookmarked.",
                             "DetailView.GetSelectionPageCount. <nCount = 1>", "Dmc.put_EnableToolTips",
                             "Dmc.get_EnableTooltips: <bEnable = 1>", "Dmc.get_ShowStatus: <bShow = 1>",
                             "Dmc.get_TextColor: invalid parameter!", "DmcCustomDlg.OnContextMenu."})
        EXPECT_TRUE(log.has(line)) << line;
}

TEST_F(PageList, TheContextMenuRunsCommands) {
    robot.next(Robot::Menu, [&](Seen menu) { robot.click(menu.row(u"Invert Selection")); });
    robot.rightClick(dmc.row(1));
    // The right click first selected B. Inverting the initial selection, which is A, would have
    // given BCDE.
    EXPECT_EQ(pages.selected(), "ACDE");
}

} // namespace
