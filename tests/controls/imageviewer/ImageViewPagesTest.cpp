// Which page the image view shows, and how it looks at it, while the document changes.
#include "tests/controls/imageviewer/ImageViewRig.h"

namespace {

// Drives one image view through changes of a shared document and checks which page it shows, with
// what zoom, position and selected zone. The constructor builds three pages, 1000, 500 and 800
// wide and 1000 high, and attaches the frame to them; the tests then change the document through
// the model or run commands through the frame, and read the result from the view. The notes the
// frame took while attaching are thrown away, so that a later take() returns what the test itself
// caused.
class ImageViewPages : public ImageViewTest {
protected:
    ImageViewPages() {
        for (const int width : {1000, 500, 800})
            pages.add(width, 1000);
        frame.attach(pages);
        frame.take();
    }
    HM::DocumentModel& model() { return pages.model(); }
    bool shows(int index) { return frame.view->GetActivePage().get() == pages.page(index).p; }
    // Asks for both, since a view could let go of its page and still hold the old image in its
    // renderer.
    bool showsNothing() {
        const auto page = frame.view->GetActivePage();
        return !page && frame.view->m_render.GetScaledImageSize() == CSize();
    }
    // Whole percent; the 0.5 is there because the cast cuts off, and a float factor just below
    // 0.39 would otherwise read as 38.
    int zoom() { return int(frame.view->m_render.GetScaleRatio().fScale * 100 + 0.5); }

    ViewFrame frame;
};

TEST_F(ImageViewPages, FollowsTheActivePage) {
    EXPECT_TRUE(shows(0));
    EXPECT_EQ(zoom(), 28); // 290 of 1000 pixels, rounded down
    model().goTo(1, true);
    EXPECT_TRUE(shows(1));
    EXPECT_EQ(zoom(), 39); // 390 of 1000, in height
}

TEST_F(ImageViewPages, EachPageKeepsZoomAndPosition) {
    frame.run(ID_IVC_ZOOM_100);
    frame.view->OnScrollBy({300, 200}, TRUE);
    const CPoint position = frame.view->GetScrollPosition();
    EXPECT_EQ(position, CPoint(300, 200));
    model().goTo(2, true);
    EXPECT_EQ(zoom(), 100); // a page that was never shown takes the factor over,
    EXPECT_EQ(frame.view->GetScrollPosition(), CPoint()) << "but begins at its top";
    frame.run(ID_IVC_ZOOM_50);
    // The factor used last is 50 % here, so reading 100 % proves that it is kept for the page and
    // not for the view.
    model().goTo(0, true);
    EXPECT_EQ(zoom(), 100);
    EXPECT_EQ(frame.view->GetScrollPosition(), position);
    model().goTo(2, true);
    EXPECT_EQ(zoom(), 50);
}

// Calls the pages A, B and C: C is left at 100 % and scrolled, B at 50 %. Without A the order is
// B, C, so index 1 must give 100 %, although B had that index when it got its 50 %. After C moves
// to the front the order is C, B, and index 1 gives 50 % again. Settings kept by index would fail
// at the first of these steps.
TEST_F(ImageViewPages, ZoomAndPositionStayWithAPageThatMoves) {
    // Holds on to the page itself, because its index goes from 2 to 1 and then to 0.
    const auto third = model().data.at(2);
    model().goTo(2, true);
    frame.run(ID_IVC_ZOOM_100);
    frame.view->OnScrollBy({300, 200}, TRUE);
    const CPoint position = frame.view->GetScrollPosition();
    model().goTo(1, true);
    frame.run(ID_IVC_ZOOM_50);

    model().remove({model().data.at(0)});
    model().goTo(1, true);
    EXPECT_EQ(zoom(), 100);
    EXPECT_EQ(frame.view->GetScrollPosition(), position);
    model().move({third}, 0);
    model().goTo(1, true);
    EXPECT_EQ(zoom(), 50);
    model().goTo(0, true);
    EXPECT_EQ(zoom(), 100);
    EXPECT_EQ(frame.view->GetScrollPosition(), position);
}

TEST_F(ImageViewPages, TheZoneThatIsSelectedIsActiveAgain) {
    pages.draw({1000, 1000, 3000, 3000});
    pages.draw({1000, 4000, 3000, 6000});
    frame.view->SetCurrentZone(1);
    model().goTo(1, true);
    // The second page has no zones, so an index carried over from the first would point at
    // nothing.
    EXPECT_EQ(frame.view->GetCurrentZone(), -1);
    model().goTo(0, true);
    EXPECT_EQ(frame.view->GetCurrentZone(), 1);
    // The command is asked as well, to show that the restored index counts for commands and isn't
    // just a number handed back.
    EXPECT_TRUE(frame.state(ID_IVC_ZONE_CHG_GRAPHICS).enabled);
}

TEST_F(ImageViewPages, ShowsNothingOnceThePageHasGone) {
    // Another page than the one shown goes first, which must not disturb the view.
    model().remove({model().data.at(2)});
    EXPECT_TRUE(shows(0));
    // The last two go in one call, so there is no neighbour left that the view could turn to.
    model().remove({model().data.at(0), model().data.at(1)});
    EXPECT_TRUE(showsNothing());
    EXPECT_FALSE(Seen(*frame.view).scroll(SB_VERT).shown);
    pages.add(100, 100);
    model().goTo(0, true);
    EXPECT_TRUE(shows(0));
    model().close();
    EXPECT_TRUE(showsNothing());
}

TEST_F(ImageViewPages, DetachingEndsItAll) {
    // Proves that detaching ends the tie of one view and not that of the document: the second must
    // still follow to page 1 while the first stays empty.
    ViewFrame second; // both hear of everything
    second.attach(pages);
    frame.view->SetHollowmere({});
    EXPECT_TRUE(showsNothing());
    model().goTo(1, true);
    EXPECT_TRUE(showsNothing());
    EXPECT_EQ(second.view->GetActivePage().get(), pages.page(1).p);
    // A message sent earlier can arrive after the view has let go of its document, so it has to be
    // answered with 0 without a page to work on.
    EXPECT_EQ(frame.view->SendMessage(WM_FIRSTEVENT + 7), 0); // came late

    const Pages empty;
    frame.attach(empty);
    EXPECT_TRUE(showsNothing());
    // The view heard nothing of the change to page 1, so it has to ask the document for the active
    // page when it is attached. This also takes the frame off `empty`, which ends with the test
    // while the frame lives on in the fixture.
    frame.attach(pages);
    EXPECT_TRUE(shows(1));
}

TEST_F(ImageViewPages, AHostMayEndTheViewInsideANotification) {
    pages.draw({1000, 1000, 3000, 3000});
    // Destroys the window while the view is still inside the call that notifies its host, so the
    // view must not count on its window once that call returns. The check of the handle lets the
    // callback run again, for instance through a notification sent during the destruction.
    frame.during = [&] {
        if (frame.m_hWnd)
            frame.DestroyWindow();
    };
    pages.editor()->SetType(pages.zone(0), HM::ZT_PICTURE, 1);
    // Also shows that the callback ran at all; without a notification the window would still be
    // there.
    EXPECT_EQ(frame.m_hWnd, nullptr);
}

TEST_F(ImageViewPages, ANewImageKeepsTheZoom) {
    frame.run(ID_IVC_ZOOM_75);
    const auto surface = platform::Surface::create(400, 200, platform::PixelFormat::Rgb32);
    model().setPicture(pages[1], std::make_shared<store::Picture>(*surface, 100, 100)); // another page
    // 75 % of 1000 x 1000; the new picture of a page that isn't shown must leave this alone.
    EXPECT_EQ(frame.view->m_render.GetScaledImageSize(), CSize(750, 750));
    model().setPicture(pages[0], std::make_shared<store::Picture>(*surface, 100, 100));
    // 75 % of 400 x 200. The factor stays and the size follows the new picture, which now fits, so
    // the bar has to go too.
    EXPECT_EQ(frame.view->m_render.GetScaledImageSize(), CSize(300, 150));
    EXPECT_EQ(Seen(*frame.view).scroll(SB_VERT).shown, false);
}

TEST_F(ImageViewPages, RepaintsForStatesThatShow) {
    // The states in the table are toggled against this value with ^, not set. As PS_BACKGROUND is
    // in it, a `to` of PS_BACKGROUND clears that bit and a `to` of 0 leaves it set, which is why
    // the last two rows read the wrong way round.
    const LONG fresh = pages[0].state | HM::PS_BACKGROUND;
    const struct {
        const char* name;
        LONG from, to;
        bool repaints;
    } cases[] = {
        {"saved", 0, HM::PS_SAVED, false},
        {"has text now", 0, HM::PS_TEXT, true},
        {"has lost its text", HM::PS_TEXT, 0, false},
        {"preprocessed", 0, HM::PS_PREPROCESSED, true},
        {"background is ignored now", 0, HM::PS_BACKGROUND, true}, // `fresh` has it
        {"background is processed now", HM::PS_BACKGROUND, 0, true},
    };
    // The second page goes through the same changes without being shown, and must cause neither a
    // repaint nor a change of the progress flag.
    for (const auto& c : cases)
        for (const int index : {0, 1}) {
            model().setState(pages[index], fresh ^ c.from);
            frame.view->m_render.m_bShowProgress = TRUE;
            // Paints what the starting state made invalid, so that the rectangle read below comes
            // from the second change alone.
            robot.idle();
            model().setState(pages[index], fresh ^ c.to);
            EXPECT_EQ(Seen(*frame.view).invalid().bottom != 0, c.repaints && index == 0) << c.name;
            // The progress display ends when the shown page gets its text; the other changes leave
            // it on.
            EXPECT_EQ(frame.view->m_render.m_bShowProgress, index != 0 || c.to != HM::PS_TEXT) << c.name;
        }
}

// ---- commands on the page ---------------------------------------------------------------------------------

TEST_F(ImageViewPages, GoesToAnotherPage) {
    // One character for each command, in the order first, previous, next, last: "--xx" on the
    // first page means that the way leads forward only.
    const auto enabled = [&] {
        std::string text;
        for (const UINT id :
             {ID_IVC_GOTO_FIRST_PAGE, ID_IVC_GOTO_PREV_PAGE, ID_IVC_GOTO_NEXT_PAGE, ID_IVC_GOTO_LAST_PAGE})
            text += frame.state(UINT(id)).enabled ? 'x' : '-';
        return text;
    };
    EXPECT_EQ(enabled(), "--xx");
    frame.run(ID_IVC_GOTO_NEXT_PAGE);
    EXPECT_TRUE(shows(1));
    EXPECT_EQ(enabled(), "xxxx");
    frame.run(ID_IVC_GOTO_LAST_PAGE);
    EXPECT_TRUE(shows(2));
    EXPECT_EQ(enabled(), "xx--");
    // Must do nothing. Had it wrapped round to the first page, the step back that follows could
    // not end on page 1.
    frame.run(ID_IVC_GOTO_NEXT_PAGE); // disabled
    frame.run(ID_IVC_GOTO_PREV_PAGE);
    EXPECT_TRUE(shows(1));
    frame.run(ID_IVC_GOTO_FIRST_PAGE);
    EXPECT_TRUE(shows(0));
    // The first page is shown, so two commands would be enabled if the host did not report a
    // running workflow.
    frame.workflowRuns = true;
    EXPECT_EQ(enabled(), "----");
}

TEST_F(ImageViewPages, ZoomStepsGoThroughAllSizes) {
    frame.run(ID_IVC_ZOOM_25); // the page fits the window with 28 % in width, 39 % in height
    std::string steps;
    // Notes the factor before each step; the loop ends at the largest without noting it, so the
    // comparison adds it.
    for (; frame.state(ID_IVC_ZOOMIN).enabled; frame.run(ID_IVC_ZOOMIN))
        steps += std::to_string(zoom()) + ' ';
    EXPECT_EQ(steps + std::to_string(zoom()), "25 28 37 50 75 100"); // a scroll bar takes its part of 39 %
    EXPECT_EQ(frame.state(ID_IVC_ZOOM_100).check, 1);
    EXPECT_EQ(frame.state(ID_IVC_ZOOM_75).check, 0);
    while (frame.state(ID_IVC_ZOOMOUT).enabled)
        frame.run(ID_IVC_ZOOMOUT);
    EXPECT_EQ(zoom(), 25);
}

TEST_F(ImageViewPages, ZoomingKeepsThePlace) {
    // Reads the range anew at each call, because it grows and shrinks with the zoom: the same
    // percentage is another position at 50 % than at 100 %.
    const auto expected = [&](int percent) {
        int first, last;
        frame.view->GetScrollRange(SB_VERT, &first, &last);
        return last * percent / 100;
    };
    frame.run(ID_IVC_ZOOM_100);
    for (const int percent : {0, 50, 100}) {
        // The inner loop ends with 100 %, so each round starts from the same zoom. The tolerance
        // of 3 is for positions rounded to whole pixels at each change.
        frame.view->SetScrollPos(SB_VERT, expected(percent));
        for (const UINT zoom : {ID_IVC_ZOOM_50, ID_IVC_ZOOM_75, ID_IVC_ZOOM_100}) {
            frame.run(zoom);
            EXPECT_NEAR(frame.view->GetScrollPos(SB_VERT), expected(percent), 3) << percent;
        }
    }
}

TEST_F(ImageViewPages, ThePlaceIsKeptWhileTheViewHasNoRoom) {
    // With a fixed factor just the position is at stake; with the fitted one the factor depends on
    // the window height too, which drops to 0 in between.
    for (const UINT zoom : {ID_IVC_ZOOM_100, ID_IVC_FIT_VERT}) {
        frame.run(zoom);
        frame.view->OnScrollBy({40, 0}, TRUE);
        const CPoint position = frame.view->GetScrollPosition();
        // Without this a view that did not scroll at all would pass, as 0 equals 0.
        EXPECT_GT(position.x, 0);
        CRect place;
        frame.view->GetWindowRect(place);
        for (const CSize size : {CSize(), place.Size()})
            frame.view->SetWindowPos(nullptr, 0, 0, size.cx, size.cy, SWP_NOMOVE | SWP_NOZORDER);
        EXPECT_EQ(frame.view->GetScrollPosition(), position) << zoom;
    }
}

TEST_F(ImageViewPages, TurnsAPageWithTextOnlyAfterAQuestion) {
    frame.run(ID_IVC_ROTATE_RIGHT);
    EXPECT_EQ(frame.take(), "");
    model().setState(pages[1], pages[1].state | HM::PS_TEXT);
    model().goTo(1, true);
    // This page is 500 wide and 1000 high, so a width of 1000 means a quarter turn.
    const auto turned = [&] { return pages[1].picture->width() == 1000; };
    // The answer has to be arranged before the command runs, since the command does not return
    // until the box is closed.
    robot.next(Robot::MessageBox, [&](Seen box) { robot.click(box.item(IDCANCEL)); });
    frame.run(ID_IVC_ROTATE_LEFT);
    EXPECT_FALSE(turned());
    frame.forbidden = true;
    frame.run(ID_IVC_ROTATE_LEFT);
    EXPECT_FALSE(turned());
    frame.forbidden = false;
    robot.next(Robot::MessageBox, [&](Seen box) { robot.click(box.item(IDOK)); });
    frame.run(ID_IVC_ROTATE_LEFT);
    EXPECT_TRUE(turned());
    // Cancel gives the first pair, the host's refusal an "enter" without a "leave" and without a
    // box, and OK the last pair. The page without text, turned at the start, added nothing.
    EXPECT_EQ(frame.take(), "enter; leave; enter; enter; leave");
    EXPECT_EQ(frame.view->m_render.GetImageSize(), CSize(1000, 500));
}

// ---- marks of the text editor -----------------------------------------------------------------------------

TEST_F(ImageViewPages, MarksOfTheTextEditorReplaceEachOther) {
    const auto mark = [&](const char* event, LONG x, LONG y, LONG cx, LONG cy) {
        HM::fire(model().root, "ESN_TEC", event,
                 {{"EPN_TEC_X", x}, {"EPN_TEC_Y", y}, {"EPN_TEC_CX", cx}, {"EPN_TEC_CY", cy}});
    };
    // The page is blank, so a pixel that isn't white belongs to a mark.
    const auto inverted = [&](int x, int y) { return Seen(*frame.view).pixel(x, y) != RGB(255, 255, 255); };
    frame.run(ID_IVC_ZOOM_100); // the image begins at 5, 5
    robot.idle();
    // 1440 units are 100 pixels here, so with the image at 5 the left edge lies at x = 105; 720
    // units more put the lower edge at y = 155, and 120 is in between.
    mark("EN_TEC_DRAWRECT", 1440, 1440, 720, 720);
    EXPECT_TRUE(inverted(105, 120));
    // Inverting the same rectangle twice would wipe it out, so a repeated rectangle must not
    // simply be drawn over the former one.
    mark("EN_TEC_DRAWRECT", 1440, 1440, 720, 720);
    EXPECT_TRUE(inverted(105, 120));
    frame.view->Invalidate();
    robot.idle();
    EXPECT_TRUE(inverted(105, 120)); // also after painting
    mark("EN_TEC_DRAWRECT", 2880, 1440, 720, 720);
    EXPECT_FALSE(inverted(105, 120));
    EXPECT_TRUE(inverted(205, 120));
    // An empty rectangle takes the mark away and puts none in its place.
    mark("EN_TEC_DRAWRECT", 0, 0, 0, 0);
    EXPECT_FALSE(inverted(205, 120));

    mark("EN_TEC_DRAWPOS", 1440, 1440, 0, 0);
    // The position mark reaches above its point at y = 105: row 101 belongs to it, row 99 does
    // not.
    EXPECT_TRUE(inverted(105, 101));
    EXPECT_FALSE(inverted(105, 99));
    // Unlike a rectangle, a position sent twice is switched off, and the repaint below must not
    // bring it back.
    mark("EN_TEC_DRAWPOS", 1440, 1440, 0, 0); // taken away by the editor
    EXPECT_FALSE(inverted(105, 101));
    frame.view->Invalidate();
    robot.idle();
    EXPECT_FALSE(inverted(105, 101));
    mark("EN_TEC_DRAWPOS", 1440, 1440, 0, 0);
    mark("EN_TEC_DRAWPOS", 0, 0, 0, 0);
    EXPECT_FALSE(inverted(105, 101));
}

TEST_F(ImageViewPages, ZoomStepsAlwaysLeadOnAtAnySize) {
    const auto height = [&] { return frame.view->m_render.GetScaledImageSize().cy; };
    // Runs the command until it is disabled. `direction` turns the comparisons round: with -1 the
    // height must shrink at each step and end at or below `end`. A step that changes nothing would
    // loop for ever, so it ends the walk by ASSERT.
    const auto walk = [&](UINT command, int direction, int end) {
        while (frame.state(command).enabled) {
            const int former = height();
            frame.run(command);
            ASSERT_GT((height() - former) * direction, 0) << "from " << former;
        }
        EXPECT_GE((height() - end) * direction, 0);
    };
    // The two nearly square pages are about as large as some of the windows below, where fitting
    // in width, fitting in height and 100 % almost coincide and a scroll bar can decide which is
    // larger.
    for (const CSize page : {CSize(1240, 1754), CSize(490, 505), CSize(505, 490)}) {
        Pages one;
        one.add(page.cx, page.cy);
        frame.attach(one);
        for (const int cx : {200, 480, 495, 510, 520, 900})
            for (const int cy : {200, 495, 510, 525, 650, 700})
                for (const UINT start : {ID_IVC_FIT_HORZ, ID_IVC_FIT_VERT, ID_IVC_ZOOM_100}) {
                    SCOPED_TRACE(testing::Message()
                                 << page.cx << " in " << cx << " x " << cy << ' ' << start);
                    frame.view->MoveWindow(0, 0, cx, cy, FALSE);
                    frame.run(start);
                    walk(ID_IVC_ZOOMIN, 1, page.cy);
                    frame.run(start);
                    walk(ID_IVC_ZOOMOUT, -1, page.cy / 4);
                    // An ASSERT inside the lambda leaves just the lambda; this one ends the test
                    // at the first size that fails.
                    ASSERT_FALSE(HasFailure());
                }
        // `one` ends with this round while the frame goes on, so the view has to let go of it
        // first.
        frame.view->SetHollowmere({});
    }
}

} // namespace
