// Pages on their way: dragged, copied, cut and pasted, within a document and between two.
#include "tests/controls/thumbnails/ThumbnailRig.h"

namespace {

// Two views side by side, each with its own document. Both documents belong to one application,
// which is declared before them because they are created from it.
struct Transfer : testing::Test {
    Robot robot;
    LoadedLibrary library;
    Frame frame, other{400};
    const CComPtr<IHApplication> application = CreateHostApplication();
    Pages pages{"ABCDEFG", application}, otherPages{"UVWXYZ", application};

    void SetUp() override {
        frame.view->SetIHDocument(pages.host);
        other.view->SetIHDocument(otherPages.host);
        // Drops whatever the attaching may have logged, so a test's log begins with its own
        // actions.
        frame.log = other.log = "";
    }
    // `page` is pressed, and the selection goes to `to`. `meanwhile` runs above it, before the release.
    void drag(
        char page, const Spot& to, std::initializer_list<UINT> held = {},
        const std::function<void()>& meanwhile = [] {}) {
        // A drag runs in a loop inside the move that starts it, so what happens during it has to
        // be arranged beforehand.
        robot.next(Robot::Drag, [&] {
            robot.move(to);
            meanwhile();
            robot.release(to);
        });
        const Spot from = frame.tile(page - 'A');
        robot.press(from);
        // Pressed after the button, so the keys don't turn the press into a Ctrl or Shift click.
        for (const UINT key : held)
            robot.keyDown(key);
        // Five pixels are enough to start the drag, and the call comes back when the drag is over.
        robot.move(POINT{from.onScreen().x + 5, from.onScreen().y});
        for (const UINT key : held)
            robot.keyUp(key);
    }
};

// The drop index counts the places as they are before the move: BC dropped at 5 lands in front of
// F, and stands at 3 and 4 once its old places are closed. BCE dropped at 2, in front of a page
// that is itself moving, gathers there.
TEST_F(Transfer, DraggingReorders) {
    const struct {
        const char* selected;
        char pressed;
        int drop; // in front of that page
        const char *order, *question;
    } cases[] = {
        {"BC", 'B', 5, "ADEBCFG", "drag move;move 2 to 5;done;"},
        {"DF", 'F', 1, "ADFBCEG", "drag move;move 2 to 1;done;"},
        {"BCE", 'C', 2, "ABCEDFG", "drag move;move 3 to 2;done;"},
        {"A", 'A', 7, "BCDEFGA", "drag move;move 1 to 7;done;"},
        {"C", 'F', 0, "FABCDEG", "drag move;move 1 to 0;done;"},  // the press selects F
        {"CD", 'C', 3, "ABCDEFG", "drag move;move 2 to 3;done;"}, // where they are
    };
    for (const auto& c : cases) {
        Pages fresh("ABCDEFG", application);
        frame.view->SetIHDocument(fresh.host);
        fresh.select(c.selected);
        frame.log = "";
        // Index 7 has no tile of its own; the right half of the last tile means the place after
        // it.
        drag(c.pressed, c.drop < 7 ? frame.tile(c.drop, 20) : frame.tile(6, 80));
        EXPECT_EQ(fresh.names(), c.order) << c.selected << " to " << c.drop;
        // A finished move leaves nothing selected, even where the order hasn't changed.
        EXPECT_EQ(fresh.selected(), "");
        EXPECT_EQ(frame.log, c.question);
        frame.view->SetIHDocument(nullptr);
    }
}

TEST_F(Transfer, CtrlCopies) {
    pages.select("BC");
    drag('B', frame.tile(5, 20), {}, [&] {
        robot.keyDown(VK_CONTROL);
        // Moving by a pixel lets the drag take note of Ctrl before the cursor is read.
        robot.move(frame.tile(5, 21));
        EXPECT_EQ(robot.cursor(), IDC_COPYPAGES);
    });
    // Ctrl is still down at the release inside drag(), which makes the drop a copy.
    robot.keyUp(VK_CONTROL);
    EXPECT_EQ(pages.names(), "ABCDEBCFG");
    EXPECT_EQ(frame.log, "drag move;copy 2 to 5;done;");
}

// With every page selected there is no other page to move them past. The drop is refused, and the
// selection stays, unlike after a finished move.
TEST_F(Transfer, AllPagesOntoThemselvesStay) {
    pages.select("ABCDEFG");
    drag('B', frame.tile(5, 20), {}, [&] { EXPECT_EQ(robot.cursor(), LOWORD(uintptr_t(IDC_NO))); });
    EXPECT_EQ(pages.names(), "ABCDEFG");
    EXPECT_EQ(pages.selected(), "ABCDEFG");
}

TEST_F(Transfer, BetweenDocuments) {
    pages[2].state |= HM::PS_BOOKMARKED | HM::PS_RECOGNISED;
    const auto picture = pages[2].picture;
    pages.select("CE");
    drag('C', other.tile(1, 20), {}, [&] { EXPECT_EQ(robot.cursor(), IDC_MOVEPAGES); });
    EXPECT_EQ(pages.names(), "ABDFG");
    EXPECT_EQ(otherPages.names(), "UCEVWXYZ");
    // The picture is the same object as before, not a duplicate.
    EXPECT_EQ(otherPages[1].picture, picture);
    EXPECT_EQ(otherPages.list(HM::PS_BOOKMARKED), "C");
    // The source is asked about the drag; the target is asked about the drop and told when it is
    // done. The logs are joined in that order.
    EXPECT_EQ(frame.log + other.log, "drag move;move 2 to 1;done;");
    EXPECT_EQ(pages.selected() + otherPages.selected(), pages.viewed() + otherPages.viewed());
}

TEST_F(Transfer, WhoMayForbidIt) {
    // Expects that no page moves, and hands back both logs, emptied for the next attempt.
    const auto attempt = [&](const Spot& to) {
        pages.select("B");
        drag('B', to);
        EXPECT_EQ(pages.names() + otherPages.names(), "ABCDEFGUVWXYZ");
        return std::exchange(frame.log, "") + std::exchange(other.log, "");
    };
    other.forbidden = true;
    // The middle of tile 1 already belongs to its second half, hence index 2. The target's host
    // says no, so `done;` doesn't follow.
    EXPECT_EQ(attempt(other.tile(1)), "drag move;move 1 to 2;");
    other.forbidden = false;
    other.view->m_bEnablePageDropFromOtherDocument = FALSE;
    // With the property off, the target's host isn't even asked.
    EXPECT_EQ(attempt(other.tile(1)), "drag move;");
    frame.view->m_bEnablePageDropFromSameDocument = FALSE;
    EXPECT_EQ(attempt(frame.tile(5)), "drag move;");

    // Without a drag there is no loop, and the press ends as a click.
    frame.view->m_bEnablePageDrag = FALSE;
    robot.drag({frame.tile(3), frame.tile(5)});
    frame.view->m_bEnablePageDrag = TRUE;
    frame.forbidden = true;
    robot.drag({frame.tile(3), frame.tile(5)});
    EXPECT_EQ(pages.names(), "ABCDEFG");
    // The first ten characters are the question itself; whatever follows it is left open.
    EXPECT_EQ(frame.log.substr(0, 10), "drag move;");
}

TEST_F(Transfer, ADragThatIsRefusedOrEndsAtOnceIsAClick) {
    const struct {
        const char* name;
        char pressed;
        Robot::Keys held;
        const char *selected, *viewed;
    } cases[] = {
        {"one of several", 'B', {}, "B", "B"},
        {"another one", 'D', {}, "D", "D"},
        {"Ctrl takes away", 'B', {VK_CONTROL}, "C", "A"},
        {"Ctrl adds", 'E', {VK_CONTROL}, "BCE", "A"},
    };
    // The empty string stands for a drag that is allowed and ends on the page where it began. All
    // three ways have to give the same result for a row.
    for (const char* refusedBy : {"property", "host", ""}) {
        frame.view->m_bEnablePageDrag = refusedBy != std::string("property");
        frame.forbidden = refusedBy == std::string("host");
        for (const auto& c : cases) {
            // Each round starts with B and C selected and A viewed, so an expected "A" means that
            // the viewed page has stayed.
            pages.select("BC");
            pages.model().goTo(0, false);
            const int page = c.pressed - 'A';
            robot.drag({frame.tile(page), frame.tile(page, 60)}, c.held); // an unsteady hand
            EXPECT_EQ(pages.selected(), c.selected) << c.name << refusedBy;
            EXPECT_EQ(pages.viewed(), c.viewed) << c.name << refusedBy;
            EXPECT_EQ(pages.names(), "ABCDEFG") << c.name;
        }
    }
}

TEST_F(Transfer, AButtonReleasedDuringTheQuestionDropsNothing) {
    // The button comes up inside QueryDragEnabled, which still answers yes. The view has to notice
    // this, as the release a drag would wait for has already been.
    frame.onAsked = [&] { robot.release(frame.tile(5, 20)); };
    robot.press(frame.tile(1));
    robot.move(frame.tile(1, 60));
    robot.pass(1000);
    EXPECT_EQ(frame.log, "drag move;");
    EXPECT_EQ(pages.names(), "ABCDEFG");
}

TEST_F(Transfer, APressedPageComesAlong) {
    pages.select("B");
    // Done by hand instead of with drag(): Ctrl has to be down at the press, to add D to B, and up
    // again before the move, or the pages would be copied.
    robot.keyDown(VK_CONTROL);
    const Spot from = frame.tile(3);
    robot.press(from);
    robot.keyUp(VK_CONTROL);
    robot.next(Robot::Drag, [&] { robot.release(frame.tile(6, 80)); });
    robot.move(POINT{from.onScreen().x + 5, from.onScreen().y});
    EXPECT_EQ(pages.names(), "ACEFGBD");
}

TEST_F(Transfer, NoTipLiesInTheWayOfADrop) {
    for (const Frame* target : {&frame, &other}) {
        frame.view->SetFocus();
        robot.move(target->tile(0));
        drag('A', target->tile(4), {}, [&] {
            // Longer than the 1100 after which a resting pointer has brought up a tip in the last
            // test.
            robot.pass(2000);
            EXPECT_EQ(std::ranges::count(robot.windows(), u"ImgToolTip", &Seen::className), 0);
        });
    }
}

TEST_F(Transfer, ScrollingToAPlaceOutOfSight) {
    for (char name = 'H'; name <= 'Z'; ++name)
        pages.add(name, -1);
    const Seen view(*frame.view);
    drag('A', view.at(20, 200), {}, [&] {
        // Near the bottom edge the view scrolls while time passes.
        robot.move(view.at(20, view.size().cy - 3));
        robot.pass(1000);
        robot.move(view.at(20, 200)); // the view stays where it is now
        EXPECT_GT(view.scroll(SB_VERT).position, 360);
    });
    // Scrolled past 360, the point at y 200 lies beyond 560, which is row 4 or further, counted
    // from 0. That is index 12 at least, and 11 once A has left its old place.
    EXPECT_GT(pages.names().find('A'), 9u);
}

TEST_F(Transfer, ADocumentClosedInMidDrag) {
    pages.select("BC");
    drag('B', frame.tile(5), {}, [&] {
        // The document empties while its pages are being dragged. Nothing may be dropped
        // afterwards, and the view has to go on working with the same document.
        pages.host->Close();
        robot.move(frame.tile(1));
    });
    EXPECT_EQ(frame.log, "drag move;");
    pages.add('N', -1);
    EXPECT_EQ(pages.names(), "N");
    robot.click(frame.tile(0));
    EXPECT_EQ(pages.selected(), "N");
}

TEST_F(Transfer, AViewThatEndsInMidDrag) {
    // The source view is gone by the time of the drop, yet the page still arrives.
    drag('B', other.tile(1, 20), {}, [&] { frame.endView(); });
    EXPECT_EQ(otherPages.names(), "UBVWXYZ");

    frame.makeView();
    frame.view->SetIHDocument(pages.host);
    // Now the target ends while it is being asked. The answer is yes, but there is no view left to
    // drop on.
    other.onAsked = [&] { other.endView(); };
    drag('C', other.tile(1, 20));
    EXPECT_EQ(otherPages.names(), "UBVWXYZ");
}

TEST_F(Transfer, CopyAndPaste) {
    pages.select("BD");
    frame.run(ID_TVC_COPY);
    EXPECT_TRUE(frame.enabled(ID_TVC_PASTE) && other.enabled(ID_TVC_PASTE));
    robot.click(other.tile(2)); // shows W
    // The paste goes in front of the viewed page W, and the pasted pages become the selection.
    robot.key('V', {VK_CONTROL});
    EXPECT_EQ(otherPages.names(), "UVBDWXYZ");
    EXPECT_EQ(otherPages.selected(), "BD");

    // As often as one likes, and whatever has become of the places meanwhile.
    frame.view->SetFocus();
    robot.key('V', {VK_CONTROL});
    EXPECT_EQ(pages.names(), "BDABCDEFG");
    robot.key('V', {VK_CONTROL});
    EXPECT_EQ(pages.names(), "BDBDABCDEFG");
}

TEST_F(Transfer, CutAndPasteOnce) {
    robot.click(frame.tile(1));
    robot.click(frame.tile(4), {VK_CONTROL});
    // Cutting leaves the pages in place until they are pasted.
    robot.key('X', {VK_CONTROL});
    EXPECT_EQ(pages.names(), "ABCDEFG");
    // The new page shifts B and E from 1 and 4 to 2 and 5, so the cut has to remember pages and
    // not positions.
    pages.add('N', 0);
    robot.click(other.tile(2));
    robot.key('V', {VK_CONTROL});
    EXPECT_EQ(pages.names(), "NACDFG");
    EXPECT_EQ(otherPages.names(), "UVBEWXYZ");
    // A cut is used up by its paste, whereas a copy can be pasted again.
    EXPECT_FALSE(other.enabled(ID_TVC_PASTE));
}

TEST_F(Transfer, UndoBringsPagesBackInTheirOrder) {
    const std::function<void()> ways[] = {
        [&] { drag('B', other.tile(1, 20)); },
        [&] {
            frame.run(ID_TVC_COPY); // the focus
            robot.key('X', {VK_CONTROL});
            robot.click(other.tile(2));
            robot.key('V', {VK_CONTROL});
        },
    };
    for (const auto& way : ways) {
        pages.select("BCE");
        frame.view->SetFocus();
        way();
        EXPECT_EQ(pages.names(), "ADFG");
        // One undo in the target restores both documents. B, C and E return to places that aren't
        // all side by side, and the second way can start from the same state as the first.
        otherPages.model().undo();
        EXPECT_EQ(pages.names(), "ABCDEFG");
        EXPECT_EQ(otherPages.names(), "UVWXYZ");
    }
}

TEST_F(Transfer, PastingPagesWhereTheyAreLeavesNothingToUndo) {
    // This removal is the last step that can be undone. If the paste in place added a step of its
    // own, the undo below would take back that one and G would stay away.
    pages.model().remove({pages.model().data.at(6)});
    robot.click(frame.tile(2));
    robot.click(frame.tile(3), {VK_CONTROL});
    robot.key('X', {VK_CONTROL});
    robot.key('V', {VK_CONTROL});
    EXPECT_EQ(pages.names(), "ABCDEF");
    EXPECT_EQ(pages.selected(), "CD");
    pages.model().undo();
    EXPECT_EQ(pages.names(), "ABCDEFG");
}

TEST_F(Transfer, NothingSelectedLeavesTheClipboard) {
    pages.select("B");
    frame.run(ID_TVC_COPY);
    pages.select("");
    // The failing call has to leave the earlier copy alone, so that pasting is still possible.
    EXPECT_EQ(frame.view->DoCopyOrCut(RUN_SELECTED, TRUE), E_FAIL);
    EXPECT_TRUE(frame.enabled(ID_TVC_PASTE));
}

TEST_F(Transfer, KeysObeyTheWorkflow) {
    robot.click(frame.tile(1));
    robot.key('C', {VK_CONTROL});
    RunOf(pages.host).state = RUN_RUNNING;
    robot.key('V', {VK_CONTROL});
    // Had this cut got through, the last paste would put B where it already is and leave ABCDEFG
    // instead of doubling it.
    robot.key('X', {VK_CONTROL});
    EXPECT_EQ(pages.names(), "ABCDEFG");
    RunOf(pages.host).state = RUN_IDLE;
    robot.key('V', {VK_CONTROL});
    EXPECT_EQ(pages.names(), "ABBCDEFG"); // still the copy
}

TEST_F(Transfer, PagesNeitherComeNorGoWhileAWorkflowRuns) {
    // References, so the assignments below change the run state of the documents themselves.
    LONG &here = RunOf(pages.host).state, &there = RunOf(otherPages.host).state;
    there = RUN_RUNNING;
    drag('B', other.tile(1, 20), {}, [&] {
        robot.move(other.tile(1, 21));
        EXPECT_EQ(robot.cursor(), LOWORD(uintptr_t(IDC_NO)));
    });
    there = RUN_IDLE;
    // The source starts to run when the drag is already under way, and the release still has to be
    // refused.
    drag('B', other.tile(1, 20), {}, [&] { here = RUN_RUNNING; });
    here = RUN_IDLE;
    robot.click(frame.tile(1));
    robot.key('X', {VK_CONTROL});
    robot.click(other.tile(2));
    // A paste would take the cut page out of the running source, so it is disabled in the target
    // too. The cut itself survives, as the paste after the run shows.
    here = RUN_RUNNING;
    EXPECT_FALSE(other.enabled(ID_TVC_PASTE));
    robot.key('V', {VK_CONTROL});
    EXPECT_EQ(pages.names() + " " + otherPages.names(), "ABCDEFG UVWXYZ");

    here = RUN_IDLE;
    robot.key('V', {VK_CONTROL});
    EXPECT_EQ(pages.names() + " " + otherPages.names(), "ACDEFG UVBWXYZ");
    here = RUN_RUNNING;
    EXPECT_FALSE(other.enabled(ID_TVC_UNDO)) << "it would bring the page back";
    here = RUN_IDLE;
    EXPECT_TRUE(other.enabled(ID_TVC_UNDO));
}

TEST_F(Transfer, ADropAtNoPositionDoesNothing) {
    Frame narrow(800, 190); // one column, with room and a scroll bar beside it
    narrow.view->SetIHDocument(pages.host);
    // Beside the single column of 100: at 140 in the free room, at 185 on the scroll bar.
    for (const int x : {140, 185}) {
        drag('B', POINT{800 + x, 150});
        EXPECT_EQ(pages.names(), "ABCDEFG") << x;
    }
    Pages none("", application);
    narrow.view->SetIHDocument(none.host);
    drag('B', POINT{800 + 140, 150});
    // In an empty document the same point does count as a place.
    EXPECT_EQ(none.names(), "B");
}

TEST_F(Transfer, ADropBelowASingleColumnAppends) {
    Frame narrow(800, 190);
    Pages one("X", application);
    narrow.view->SetIHDocument(one.host);
    // The only tile ends at 120, so y 250 lies in the column below it.
    drag('B', POINT{800 + 50, 250});
    EXPECT_EQ(one.names(), "XB");
    narrow.view->SetIHDocument(nullptr);
}

TEST_F(Transfer, TheBottomEdgeTakesADropWhenNothingScrolls) {
    const Seen view(*other.view);
    // Six pages take two rows, 240 of 370 pixels, so there is nothing to scroll. The edge that
    // scrolls a long document takes the drop here, behind the last page.
    drag('B', view.at(150, view.size().cy - 3));
    EXPECT_EQ(otherPages.names(), "UVWXYZB");
}

TEST_F(Transfer, ACutPageLandsInFrontOfTheCurrentOne) {
    robot.click(frame.tile(1));
    robot.key('X', {VK_CONTROL});
    robot.click(frame.tile(4));
    robot.key('V', {VK_CONTROL});
    // The place in front of E shifts from index 4 to 3 as B leaves.
    EXPECT_EQ(pages.names(), "ACDBEFG");
    EXPECT_EQ(pages.selected(), "B");
}

TEST_F(Transfer, PasteEndsWithTheCopiedPages) {
    pages.select("BD");
    frame.run(ID_TVC_COPY);
    pages.model().remove({pages.model().data.at(1)});
    EXPECT_TRUE(other.enabled(ID_TVC_PASTE));
    // With B gone, D has moved from index 3 to 2. One remaining page was enough for pasting; after
    // this neither is left.
    pages.model().remove({pages.model().data.at(2)});
    EXPECT_FALSE(other.enabled(ID_TVC_PASTE));
}

TEST_F(Transfer, ATipGoesWhenAnotherPageComesUnderThePointer) {
    for (char name = 'H'; name <= 'Z'; ++name)
        pages.add(name, -1);
    const std::function<void()> changes[] = {
        [&] { pages.add('N', 0); },
        [&] { frame.view->SendMessage(WM_VSCROLL, SB_LINEDOWN); },
    };
    const size_t withoutTip = robot.windows().size();
    int tile = 1;
    for (const auto& change : changes) {
        // Another tile in each round, so that the pointer enters a page anew and a tip comes up.
        robot.move(frame.tile(tile++));
        robot.pass(1100);
        ASSERT_EQ(robot.windows().size(), withoutTip + 1);
        // The pointer rests; it is the page below it that changes.
        change();
        robot.idle();
        EXPECT_EQ(robot.windows().size(), withoutTip) << tile;
    }
}

} // namespace
