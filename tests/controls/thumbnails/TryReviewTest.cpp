/*
 * Plays a person at a thumbnail control with twelve pages: it clicks, types, scrolls, drags,
 * pastes, undoes and resizes, and leaves pictures and printed lines to be read by eye, for nothing
 * here is compared. The pages are made first and handed to the hosted control, then the robot
 * works on the view, the child window of the control. After a step one helper prints names,
 * selection, scroll position and undo state, and another saves a picture. Selection, undo steps
 * and scrolling carry over from step to step, so a step moved or left out changes what the later
 * ones show.
 */
#include "tests/controls/thumbnails/HostedTvc.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/PageDraft.h"

namespace {
struct Try : testing::Test {
    Robot robot;
    const RegisteredLibrary library;
    int shot = 0;
    void look(const char* what) {
        // Counting from 10 keeps two digits for 90 pictures, so that sorted by name they stand in
        // the order taken: "try-10-start", then "try-11-click".
        Robot::save(*robot.picture(), "try-" + std::to_string(10 + shot++) + "-" + what);
    }
};
// The letter in heading and note comes from the index, so a page can be followed after it has
// moved; with more than 26 pages the letters run past Z.
void fill(Pages& pages, int count) {
    for (int i = 0; i < count; ++i) {
        // Of twelve pages the indexes 3 and 8, D and I, lie on their side, so that tiles of both
        // shapes are mixed.
        const bool wide = i % 5 == 3;
        PageDraft draft(wide ? SIZE{16838, 11906} : pageA4);
        draft.text({1400, 1400, 10500, 2400}, u"Chapter " + std::u16string(1, char16_t('A' + i)),
                   {.points = 28, .bold = true});
        draft.text({1400, 2600, 10500, 8000},
                   u"The pages of this document are as plain as a letter can be, and long enough to be seen "
                   u"as text even when they are small. The pages of this document are as plain as a letter "
                   u"can be.\nAnother paragraph follows with more to say about nothing in particular.");
        // Indexes 1, 4, 7 and 10 get a picture: B, E, H and K.
        if (i % 3 == 1)
            draft.picture({3000, 8500, 9000, 11500});
        std::shared_ptr<store::Picture> picture;
        KernelComposePage(*draft.finish(), 75, picture);
        auto page = pages.model().newPage(picture);
        page->note = std::u16string(1, char16_t('A' + i));
        page->sourceFile = u"C:\\Scans\\Contract.tif";
        page->numberInFile = i;
        // Index -1 puts each page behind those already there; the steps below rely on that when
        // they take tile 1 for B.
        pages.model().insert(-1, {page});
    }
}
} // namespace

TEST_F(Try, Person) {
    Pages pages("");
    fill(pages, 12);
    HostedControl<ITvc> host(u"Lumeric.Tvc", {20, 20, 20 + 360, 20 + 420});
    host.control->putref_Document(pages.host);
    // Size and scroll range are read just below, so the control must first have worked off its
    // messages.
    robot.idle();
    const Seen view = GetWindow(host.own(), GW_CHILD);
    const auto size = view.size();
    printf("size %d %d scroll %d %d pos %d shown %d\n", int(size.cx), int(size.cy),
           view.scroll(SB_VERT).maximum, view.scroll(SB_VERT).page, view.scroll(SB_VERT).position,
           view.scroll(SB_VERT).shown);
    look("start");
    // Three columns of 100 by 120: tile 4 is column 1, row 1, so its point is 150, 180. An x of 20
    // or 90 aims at the left or right part of a tile. Scrolling does not enter, so in a scrolled
    // view the index names a place, not a page.
    const auto tile = [&](int i, int x = 50, int y = 60) {
        return view.at(i % 3 * 100 + x, i / 3 * 120 + y);
    };
    const auto say = [&](const char* what) {
        printf("%-28s names %s sel %s viewed %s pos %d undo %d\n", what, pages.names().c_str(),
               pages.selected().c_str(), pages.viewed().c_str(), view.scroll(SB_VERT).position,
               pages.model().canUndo());
    };
    robot.click(tile(1));
    say("click B");
    look("click");
    robot.click(tile(4), {VK_CONTROL});
    say("ctrl click E");
    robot.click(tile(6), {VK_SHIFT});
    say("shift click G");
    look("shift");
    robot.key(VK_RIGHT);
    say("right");
    look("right");
    robot.key(VK_DOWN);
    say("down");
    robot.key(VK_DOWN, {VK_SHIFT});
    say("shift down");
    look("shiftdown");
    robot.key(VK_SPACE);
    say("space");
    robot.key(VK_RETURN);
    say("return");
    robot.key(VK_HOME);
    say("home");
    look("home");
    robot.key(VK_NEXT);
    say("page down");
    look("pagedown");
    robot.key(VK_NEXT);
    say("page down");
    robot.key(VK_PRIOR);
    say("page up");
    robot.key(VK_END);
    say("end");
    look("end");
    robot.wheel(view, 1);
    say("wheel up");
    robot.wheel(view, 3);
    say("wheel up 3");
    look("wheel");
    robot.move(tile(2));
    // The tip needs time with the mouse at rest, so the picture has to wait.
    robot.pass(3000);
    look("tip");
    printf("tip <%s>\n", platform::narrow(robot.tip()).c_str());
    robot.click(tile(0));
    robot.click(tile(1), {VK_CONTROL});
    say("A,B");
    // B is pressed while A and B are selected. The first move stays on its tile, 10 to the right,
    // and the next two show the left and the right part of E as a target.
    robot.press(tile(1));
    robot.move(tile(1, 60));
    robot.move(tile(4, 20));
    look("drag");
    robot.move(tile(4, 90));
    look("drag2");
    robot.release(tile(4, 90));
    say("dropped behind E");
    look("dropped");
    robot.key('Z', {VK_CONTROL});
    say("ctrl z");
    look("undone");
    robot.key('Y', {VK_CONTROL});
    say("ctrl y");
    robot.key('Z', {VK_CONTROL});
    say("ctrl z");
    // Ends at x 10, in the left part of D, because the side of the tile decides whether the copy
    // lands before or behind it.
    robot.drag({tile(0), tile(0, 60), tile(3, 30), tile(3, 10)}, {VK_CONTROL});
    say("ctrl drag A before D");
    look("copied");
    robot.key('Z', {VK_CONTROL});
    say("ctrl z");
    // Has to be set up before the right click: a menu runs its own message loop, so whatever
    // happens in it must be waiting already.
    robot.next(Robot::Menu, [&](Seen menu) {
        look("menu");
        for (auto& r : menu.rows())
            printf("  | %s\n", platform::narrow(r).c_str());
        robot.key(VK_ESCAPE);
    });
    robot.rightClick(tile(5));
    say("right click F");
    robot.key('A', {VK_CONTROL});
    say("ctrl a");
    look("all");
    robot.key('C', {VK_CONTROL});
    robot.click(tile(2));
    robot.key('V', {VK_CONTROL});
    say("copied all, pasted at C");
    look("pasted");
    robot.key('Z', {VK_CONTROL});
    say("ctrl z");
    robot.click(tile(3));
    robot.key(VK_DELETE);
    say("delete D");
    look("deleted");
    robot.key('Z', {VK_CONTROL});
    say("ctrl z");
    robot.key('G', {VK_CONTROL});
    say("ctrl g");
    // Runs from narrower than one 100 wide tile to room for many columns, at the same height.
    for (int width : {110, 90, 230, 600, 1000}) {
        host.window.MoveWindow(20, 20, width, 420);
        robot.idle();
        look(("width" + std::to_string(width)).c_str());
    }
    host.window.MoveWindow(20, 20, 360, 420);
    host.control->put_EnableMulticolumn(VARIANT_FALSE);
    robot.idle();
    look("onecolumn");
    // With one column x stays at 50 and the index alone gives the height: row 2 is at 50, 300.
    // This holds for an unscrolled view, hence the Home key first.
    const auto row = [&](int i, int y = 60) { return view.at(50, i * 120 + y); };
    robot.key(VK_HOME);
    robot.click(row(0));
    say("one: click A");
    robot.press(row(0));
    robot.move(row(0, 70));
    robot.move(row(2, 20));
    look("onedrag");
    robot.move(row(2, 100));
    look("onedrag2");
    robot.release(row(2, 100));
    say("one: dropped below C");
    look("onedropped");
    robot.key('Z', {VK_CONTROL});
    say("ctrl z");
    // auto scroll near the lower edge
    robot.press(row(0));
    robot.move(row(0, 70));
    // Four pixels above the lower edge the mouse stops; from here on time alone passes, without
    // another move.
    robot.move(view.at(50, view.size().cy - 4));
    robot.pass(1500);
    say("held at lower edge");
    look("autoscroll");
    // Escape comes while the button is still down, so that the drag is given up before the button
    // is let go.
    robot.key(VK_ESCAPE);
    robot.release();
    say("escaped");
    look("escaped");
    robot.key(VK_TAB);
    look("tab");
}
