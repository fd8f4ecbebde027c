// The view follows its document, whatever happens to the document, the window or the host.
#include "tests/controls/thumbnails/ThumbnailRig.h"

#include "toolkit/diagnostics/Log.h"
#include "toolkit/framework/Objects.h"

#include <set>

namespace {

struct ViewLife : testing::Test {
    Robot robot;
    LoadedLibrary library;
    Frame frame;

    Seen view() const { return Seen(*frame.view); }
    // The page that a click at a place selects: what the grid holds there.
    std::string at(Pages& pages, int place) {
        // The selection is emptied first, so a click where no page lies gives an empty string and
        // not the page selected before.
        pages.select("");
        robot.click(frame.tile(place));
        return pages.selected();
    }
};

TEST_F(ViewLife, PagesComeGoAndMove) {
    Pages pages("ABCDE");
    frame.view->SetIHDocument(pages.host);
    pages.add('N', 1);
    // The order is now A N B C D E, so place 1 holds N and place 5 holds E.
    EXPECT_EQ(at(pages, 1) + at(pages, 5), "NE");
    pages.model().remove({pages.model().data.at(0)});
    // Without A, five pages are left in places 0 to 4. Place 5 is empty and adds nothing to the
    // text.
    EXPECT_EQ(at(pages, 0) + at(pages, 5), "N");
    // Of N B C D E, index 4 is E, which goes to the front.
    pages.model().move({pages.model().data.at(4)}, 0);
    EXPECT_EQ(at(pages, 0), "E");
    pages.host->Close();
    EXPECT_EQ(at(pages, 0), "");
}

TEST_F(ViewLife, TheFocusStaysWithItsPage) {
    // The focus can't be read directly, so Right shows where it is by selecting the page after it.
    // When D itself moves to the front, the order is D A B C E F and Right gives A; when D is
    // removed, E inherits the focus and Right gives F.
    const struct {
        const char* name;
        std::function<void(Pages&)> change;
        const char* selected; // by Right, after D had the focus
    } cases[] = {
        {"one before it goes", [](Pages& pages) { pages.model().remove({pages.model().data.at(0)}); }, "E"},
        {"one before it moves", [](Pages& pages) { pages.model().move({pages.model().data.at(0)}, 6); }, "E"},
        {"one comes before it", [](Pages& pages) { pages.add('N', 0); }, "E"},
        {"it moves", [](Pages& pages) { pages.model().move({pages.model().data.at(3)}, 0); }, "A"},
        {"it goes, and E takes its place",
         [](Pages& pages) { pages.model().remove({pages.model().data.at(3)}); }, "F"},
    };
    for (const auto& c : cases) {
        Pages pages("ABCDEF");
        frame.view->SetIHDocument(pages.host);
        robot.click(frame.tile(3));
        c.change(pages);
        robot.key(VK_RIGHT);
        EXPECT_EQ(pages.selected(), c.selected) << c.name;
        // The frame serves the next case too, so the view leaves this document before its pages go
        // out of scope.
        frame.view->SetIHDocument(nullptr);
    }
}

TEST_F(ViewLife, AStateChangeRepaintsOneTile) {
    Pages pages("ABCDEFGH");
    frame.view->SetIHDocument(pages.host);
    // Everything waiting is painted first, so that the invalid area afterwards comes from the
    // state change alone.
    robot.idle();
    pages.model().setState(pages[4], pages[4].state | HM::PS_BOOKMARKED);
    // Tiles are 100 by 120 and three stand in a row. Index 4 is row 1, column 1, which gives 100
    // to 200 across and 120 to 240 down.
    const RECT invalid = view().invalid(), tile{100, 120, 200, 240};
    EXPECT_TRUE(EqualRect(&invalid, &tile));
}

TEST_F(ViewLife, TheWindowIsMadeAgain) {
    Pages pages("ABCDE");
    frame.view->SetIHDocument(pages.host);
    frame.endView();
    // F arrives while the view is gone, so the new view can know of it only by reading the
    // document when it is attached.
    pages.add('F', -1);
    frame.makeView();
    frame.view->SetIHDocument(pages.host);
    EXPECT_EQ(at(pages, 5), "F");
}

TEST_F(ViewLife, AttachedBeforeThereIsAWindow) {
    Pages pages("ABC");
    // Create is never called, so both attaching and the news of page D must work without a window.
    auto view = std::make_unique<CThumbnailView>(&frame);
    view->SetIHDocument(pages.host);
    pages.add('D', -1);
    view.reset();
    // The view is deleted by now. Had it stayed connected to the document, this event would reach
    // a dead object.
    HM::fire(pages.model().root, "ESN_DMC", "EN_DMC_PAGESPASTED");
    pages.host->Close(); // nobody listens any more
}

TEST_F(ViewLife, SmallerThumbnailsFillTheWidth) {
    Pages pages("ABCDEFGH");
    frame.view->SetIHDocument(pages.host);
    // Thumbnails of 600 leave room for one column only. If that column count survived the change
    // to 100, the start of the second row would hold B instead of D.
    pages.model().setThumbnails({600, 600}, RGB(255, 255, 255));
    pages.model().setThumbnails({100, 100}, RGB(255, 255, 255));
    EXPECT_EQ(at(pages, 3), "D");
}

TEST_F(ViewLife, AGrownWindowShowsTheFirstPagesAgain) {
    Pages pages("ABCDEFGHIJKLMNOPQR");
    frame.view->SetIHDocument(pages.host);
    robot.click(frame.tile(0));
    robot.key(VK_END, {VK_CONTROL});
    EXPECT_GT(view().scroll(SB_VERT).position, 0);
    // Eighteen pages in three columns make six rows, 720 pixels high. A height of 760 shows them
    // all, so no scroll position other than 0 is left.
    frame.view->SetWindowPos(nullptr, 0, 0, 330, 760, SWP_NOZORDER);
    EXPECT_EQ(view().scroll(SB_VERT).position, 0);
}

// The log names what a document shouldn't have told.
TEST_F(ViewLife, OddNewsIsReported) {
    Pages pages("A");
    frame.view->SetIHDocument(pages.host);
    toolkit::keepLog(67);
    // Taking the log empties it, so that only lines written by the removal are examined below.
    toolkit::takeLog(67);
    pages.model().remove({pages.model().data.at(0)});
    // A set, because the same report may come more than once and only its presence matters.
    std::set<std::string> reports;
    for (const auto& line : toolkit::takeLog(67))
        if (line.reported)
            reports.insert(line.text);
    toolkit::keepLog(67, false);
    EXPECT_TRUE(reports.contains("nPageCount > 0") && reports.contains("nPages > 0"));
}

// Pages that are pasted by a list of pages elsewhere end what lies on the clipboard.
TEST_F(ViewLife, AnotherKindOfViewPastes) {
    Pages pages("ABC");
    frame.view->SetIHDocument(pages.host);
    frame.run(ID_TVC_COPY);
    EXPECT_TRUE(frame.enabled(ID_TVC_PASTE));
    // Only the event is fired and nothing is really pasted, so the event alone must disable the
    // command.
    HM::fire(pages.model().root, "ESN_DMC", "EN_DMC_PAGESPASTED");
    EXPECT_FALSE(frame.enabled(ID_TVC_PASTE));
}

TEST_F(ViewLife, AViewThatGetsNoWindowEndsQuietly) {
    // The pointer must be neither used nor deleted after the failed Create, since the object is
    // already gone.
    auto* const view = new CThumbnailView(&frame); // deletes itself
    EXPECT_FALSE(view->Create(nullptr, u"", 0, CRect(), nullptr, 0));
}

} // namespace
