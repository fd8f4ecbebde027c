/*
 * Checks which page commands the thumbnail view offers and what they do to the pages of a
 * document. Pages builds a document with one page for each letter, SetIHDocument hands it to the
 * view, and commands arrive through the frame, the keyboard or the mouse. The outcome is read back
 * from the document as letters and from the frame as enabled commands, status text and a log. An
 * answer to a dialog, message box or menu has to be queued with robot.next before the action that
 * opens it.
 */
#include "tests/controls/thumbnails/ThumbnailRig.h"

#include "frame/control/ResourceIds.h"
#include "toolkit/support/NotifyHandler.h"

#include <set>

namespace {

// Members are destroyed in reverse order, so the frame goes while the library and the robot still
// exist.
struct Commands : testing::Test {
    Robot robot;
    LoadedLibrary library;
    Frame frame;

    // Walks the identifiers from ID_TVC_SELECTALL to ID_TVC_REDO, both included. A command
    // numbered outside this range would escape the comparison.
    std::set<UINT> enabled() const {
        std::set<UINT> result;
        for (UINT id = ID_TVC_SELECTALL; id <= ID_TVC_REDO; ++id)
            if (frame.enabled(id))
                result.insert(id);
        return result;
    }
};

TEST_F(Commands, WhatIsEnabled) {
    EXPECT_EQ(enabled(), std::set<UINT>()) << "without a document";
    // These are enabled for any of the documents below, whatever is selected; each case adds its
    // own.
    const std::set<UINT> always{ID_TVC_SELECTNOTED, ID_TVC_SELECTODD, ID_TVC_SELECTINVERT, ID_TVC_UNDO};
    // Selecting all is offered until all pages are selected. Selecting even pages and going to a
    // page need a second page, so both are missing for the document "A".
    const struct {
        const char *name, *pages, *selected;
        std::set<UINT> others;
    } cases[] = {
        {"nothing selected", "ABC", "", {ID_TVC_SELECTALL, ID_TVC_SELECTEVEN, ID_TVC_GOTOPAGE}},
        {"one selected",
         "ABC",
         "B",
         {ID_TVC_SELECTALL, ID_TVC_CLEAR, ID_TVC_UNSELECTALL, ID_TVC_SELECTEVEN, ID_TVC_BOOKMARKPLACE,
          ID_TVC_COPY, ID_TVC_GOTOPAGE}},
        {"all selected",
         "ABC",
         "ABC",
         {ID_TVC_CLEAR, ID_TVC_UNSELECTALL, ID_TVC_SELECTEVEN, ID_TVC_BOOKMARKPLACE, ID_TVC_COPY,
          ID_TVC_GOTOPAGE}},
        {"one page", "A", "A", {ID_TVC_CLEAR, ID_TVC_UNSELECTALL, ID_TVC_BOOKMARKPLACE, ID_TVC_COPY}},
    };
    for (const auto& c : cases) {
        Pages pages(c.pages);
        pages.select(c.selected);
        frame.view->SetIHDocument(pages.host);
        std::set<UINT> expected = always;
        expected.insert(c.others.begin(), c.others.end());
        EXPECT_EQ(enabled(), expected) << c.name;
        // A running workflow disables the whole range, even the commands that are otherwise always
        // there. A stopped one is checked for Clear alone, which stays disabled with pages
        // selected.
        RunOf(pages.host).state = RUN_RUNNING;
        EXPECT_EQ(enabled(), std::set<UINT>()) << c.name << ", while a workflow runs";
        RunOf(pages.host).state = RUN_STOPPED;
        EXPECT_FALSE(frame.enabled(ID_TVC_CLEAR)) << c.name << ", with a stopped workflow";
        // Takes the document away again, so that the next case starts from an empty view.
        frame.view->SetIHDocument(nullptr);
    }
}

TEST_F(Commands, SelectAllPagesThat) {
    Pages pages("ABCDE");
    pages[0].state |= HM::PS_BOOKMARKED | HM::PS_SAVED;
    pages[1].state |= HM::PS_RECOGNISED;
    pages[2].state |= HM::PS_RECOGNISED | HM::PS_MODIFIED;
    pages[3].state |= HM::PS_PROOFED;
    frame.view->SetIHDocument(pages.host);
    // The order matters for inverting: it follows the even pages, so "BD" becomes "ACE". The other
    // commands replace the selection left by the one before, and pages without the state lose
    // theirs.
    const struct {
        UINT command;
        const char* selected;
    } cases[] = {
        {ID_TVC_SELECTBOOKMARKED, "A"}, {ID_TVC_SELECTRECOGNIZED, "BC"}, {ID_TVC_SELECTMODIFIED, "C"},
        {ID_TVC_SELECTSAVED, "A"},      {ID_TVC_SELECTPROOFED, "D"},     {ID_TVC_SELECTODD, "ACE"},
        {ID_TVC_SELECTEVEN, "BD"},      {ID_TVC_SELECTINVERT, "ACE"},    {ID_TVC_SELECTALL, "ABCDE"},
        {ID_TVC_UNSELECTALL, ""},       {ID_TVC_SELECTNOTED, "ABCDE"},
    };
    for (const auto& c : cases) {
        frame.run(c.command);
        EXPECT_EQ(pages.selected(), c.selected) << c.command;
    }
    // An empty note counts as none. All five pages are still selected here, so the command has to
    // take B out of the selection.
    pages[1].note = u"";
    frame.run(ID_TVC_SELECTNOTED);
    EXPECT_FALSE(pages[1].state & HM::PS_SELECTED);
}

TEST_F(Commands, BookmarksOfTheSelection) {
    Pages pages("ABCD");
    frame.view->SetIHDocument(pages.host);
    pages.select("BC");
    // B has a bookmark and C has none, so placing and removing are both possible. Once both pages
    // have one, there is nothing left to place.
    pages[1].state |= HM::PS_BOOKMARKED;
    EXPECT_TRUE(frame.enabled(ID_TVC_BOOKMARKPLACE) && frame.enabled(ID_TVC_BOOKMARKREMOVE));
    frame.run(ID_TVC_BOOKMARKPLACE);
    EXPECT_EQ(pages.list(HM::PS_BOOKMARKED), "BC");
    EXPECT_FALSE(frame.enabled(ID_TVC_BOOKMARKPLACE));
    frame.run(ID_TVC_BOOKMARKREMOVE);
    EXPECT_EQ(pages.list(HM::PS_BOOKMARKED), "");
}

TEST_F(Commands, ClearAsksFirstAndCanBeUndone) {
    Pages pages("ABCDE");
    frame.view->SetIHDocument(pages.host);
    // Selects B and D, and the clicks also bring the keyboard to the view for the Delete key.
    robot.click(frame.tile(1));
    robot.click(frame.tile(3), {VK_CONTROL});

    robot.next(Robot::MessageBox, [&](Seen box) { robot.click(box.item(IDNO)); });
    robot.key(VK_DELETE);
    EXPECT_EQ(pages.names(), "ABCDE");
    // The log shows the question framed by an enter and a leave, even if the answer is no.
    EXPECT_EQ(std::exchange(frame.log, ""), "enter;leave;");

    // If the frame forbids it, the command ends after "enter;" without a question. No answer is
    // queued for one, and no leave follows.
    frame.forbidden = true;
    robot.key(VK_DELETE);
    EXPECT_EQ(std::exchange(frame.log, ""), "enter;");
    frame.forbidden = false;

    robot.next(Robot::MessageBox, [&](Seen box) { robot.click(box.item(IDYES)); });
    robot.key(VK_DELETE);
    EXPECT_EQ(pages.names(), "ACE");
    // Undo brings B and D back to their old places, not to the end, and redo removes the same two
    // again.
    frame.run(ID_TVC_UNDO);
    EXPECT_EQ(pages.names(), "ABCDE");
    frame.run(ID_TVC_REDO);
    EXPECT_EQ(pages.names(), "ACE");
}

// The question was about other pages than those that are there now.
TEST_F(Commands, ClearLeavesAnotherDocumentAlone) {
    Pages pages("ABC"), others("DEF");
    frame.view->SetIHDocument(pages.host);
    robot.next(Robot::MessageBox, [&](Seen box) {
        // The document changes while the question is open, so the yes arrives when other pages are
        // in the view. Neither document may lose a page.
        frame.view->SetIHDocument(others.host);
        robot.click(box.item(IDYES));
    });
    frame.run(ID_TVC_CLEAR);
    EXPECT_EQ(pages.names() + others.names(), "ABCDEF");
}

TEST_F(Commands, TheContextMenuActsOnTheClickedPage) {
    Pages pages("ABCDE");
    frame.view->SetIHDocument(pages.host);
    pages.select("AB");
    robot.next(Robot::Menu, [&](Seen menu) {
        // C was not part of the selection, so the right click selects it alone, before the menu
        // opens.
        EXPECT_EQ(pages.selected(), "C");
        robot.key(VK_DOWN);
        // Moving to a menu item makes the frame show a status text for it.
        EXPECT_FALSE(frame.status.empty());
        robot.key(VK_ESCAPE);
    });
    robot.rightClick(frame.tile(2));
    // B belongs to the selection this time, and the right click leaves "AB" as it is, so that a
    // menu command can act on both pages.
    pages.select("AB");
    robot.next(Robot::Menu, [&] { robot.key(VK_ESCAPE); });
    robot.rightClick(frame.tile(1));
    EXPECT_EQ(pages.selected(), "AB");

    // While a workflow runs, the right click opens no menu and doesn't select D either.
    RunOf(pages.host).state = RUN_RUNNING;
    robot.rightClick(frame.tile(3)); // a menu without an answer would fail
    EXPECT_EQ(pages.selected(), "AB");
}

TEST_F(Commands, GoToAPage) {
    Pages pages("ABCDE");
    pages[1].note = u"Invoice 7";
    frame.view->SetIHDocument(pages.host);
    // Queues the dialog's answer, then runs the command. The parameters are captured by value, so
    // the queued answer doesn't depend on this call's variables. An `edit` of 0 means that the
    // option needs no text; otherwise Ctrl+A selects the old text, to be replaced.
    const auto answer = [&](int option, int edit, std::u16string_view text) {
        robot.next(Robot::Dialog, IDD_GOTOPAGE, [&, option, edit, text](Seen dialog) {
            robot.click(dialog.item(option));
            if (edit) {
                robot.click(dialog.item(edit));
                robot.key('A', {VK_CONTROL});
                robot.type(text);
            }
            robot.click(dialog.item(IDOK));
        });
        frame.run(ID_TVC_GOTOPAGE);
        robot.idle();
    };
    answer(IDC_GOTO_LAST, 0, u"");
    EXPECT_EQ(pages.viewed(), "E");
    answer(IDC_GOTO_NUMBER, IDC_GOTO_PAGE_EDIT, u"3");
    EXPECT_EQ(pages.viewed(), "C");
    // The search ignores case and accepts part of a note: "invoice" finds "Invoice 7" on page B,
    // which has index 1.
    answer(IDC_GOTO_NOTE, IDC_GOTO_NOTE_EDIT, u"invoice");
    EXPECT_EQ(pages.model().data.active, 1);
    frame.log.clear();
    // No note contains "receipt", so a message box follows the dialog and the active page stays
    // the same. The two enter and leave pairs in the log show that the dialog has ended before the
    // box begins.
    robot.next(Robot::MessageBox, [&](Seen box) { robot.click(box.item(IDOK)); });
    answer(IDC_GOTO_NOTE, IDC_GOTO_NOTE_EDIT, u"receipt");
    EXPECT_EQ(pages.model().data.active, 1);
    EXPECT_EQ(frame.log, "enter;leave;enter;leave;");
}

TEST_F(Commands, F1AsksForHelp) {
    Pages pages("A");
    frame.view->SetIHDocument(pages.host);
    robot.click(frame.tile(0));
    // Discards requests left from earlier, so that the one read below can only come from F1.
    CNotifyHandler::GetInstance().takeLast();
    robot.key(VK_F1);
    const auto request = CNotifyHandler::GetInstance().takeLast();
    ASSERT_TRUE(request);
    EXPECT_EQ(request->data, 1300u);
}

} // namespace
