// A person edits zones with the mouse: each tool of the tool bars by gestures, against the zones of the page
// afterwards. The page lies at 100 %, so that a view pixel is 14.4 twips, and is larger than the view.
#include "controls/imageviewer/QvZoneTracker.h"
#include "frame/control/ResourceIds.h"
#include "tests/controls/imageviewer/ImageViewRig.h"
#include "tests/frame/control/KeptLog.h"
#include "toolkit/support/Calls.h"

#include <cmath>

namespace {

using Keys = std::vector<UINT>;
using Path = std::vector<POINT>; // view pixels

// A twip is 1/1440 inch, so 100 view pixels make an inch.
constexpr double twips = 14.4;
constexpr SIZE pageSize{600, 800};

// Rounds to the nearest pixel, which undoes the rounding of draw(): 41 pixels are stored as 590
// twips, and 590 / 14.4 = 40.97 gives 41 again.
int pixels(LONG length) { return int(std::lround(length / twips)); }
std::string text(const RECT& r) {
    return std::to_string(pixels(r.left)) + "," + std::to_string(pixels(r.top)) + "-" +
           std::to_string(pixels(r.right)) + "," + std::to_string(pixels(r.bottom));
}

// The fixture of the mouse tests. Gestures go through at() and drag(), zones that are merely
// needed as a background come from draw(), and the outcome is read from the page as short strings
// by zones() and grid(). Coordinates are view pixels counted from the page's corner.
class ZoneEditing : public ImageViewTest {
protected:
    ZoneEditing() {
        pages.add(pageSize.cx, pageSize.cy);
        frame.attach(pages);
        frame.run(ID_IVC_ZOOM_100);
        // Keys such as Escape, Delete and the arrows have to reach the view.
        frame.view->SetFocus();
        robot.idle();
        // Empties the record of what the host was told, so that a test finds just its own events
        // in it.
        frame.take();
    }

    // Converts with the scroll position and zoom of this moment. A Spot made earlier doesn't
    // follow when the view scrolls, so it has to be made shortly before its use.
    Spot at(POINT point) {
        CPoint client(point);
        frame.view->ViewLPToDP(client);
        return Spot(frame.view->m_hWnd, client);
    }
    // Two presses in the same place are no double click.
    void drag(const Path& path, const Keys& keys = {}) {
        robot.pass(1000);
        for (const UINT key : keys)
            robot.keyDown(key);
        // The whole path is worked out before the button goes down, so scrolling during the drag
        // can't shift its later points.
        std::vector<Spot> spots;
        for (const POINT& point : path)
            spots.push_back(at(point));
        robot.drag(spots);
        for (const UINT key : keys)
            robot.keyUp(key);
        robot.idle();
    }
    void click(POINT point, const Keys& keys = {}) { drag({point, point}, keys); }

    // Puts a zone on the page without the mouse. Taking the frame's record afterwards keeps this
    // preparation out of what a test checks.
    void draw(RECT place, LONG type = HM::ZT_TEXT) {
        pages.draw({LONG(std::lround(place.left * twips)), LONG(std::lround(place.top * twips)),
                    LONG(std::lround(place.right * twips)), LONG(std::lround(place.bottom * twips))},
                   type);
        robot.idle();
        frame.take();
    }
    const store::ZoneOrder& order() { return pages[0].zones->order; }
    // "8 10,10-60,40; 16 …", the parts of one zone joined by "+".
    std::string zones() {
        // Zones come in reading order, which is also the order of the indexes that
        // SetCurrentZone() and selected() use.
        std::string result;
        for (const auto& zone : order()) {
            result += (result.empty() ? "" : "; ") + std::to_string(zone->data.type);
            const LLEShape& shape = zone->data.shape;
            for (int i = 0; i < shape.GetRectCount(); ++i)
                result += (i ? "+" : " ") + text(shape.GetRectArray()[i]);
        }
        return result;
    }
    // Inner lines of the first zone, and how many cells there are: "| 50 100 - 30 : 6".
    std::string grid() {
        // Reads the first zone, so there must be one. Lines are numbered from 0 at the outer edge,
        // hence the start at 1: three columns give two inner lines. Positions count from the
        // table's own corner, so a line at view pixel 100 in a table at 40 is shown as 60.
        const store::TableGrid& grid = order()[0]->data.grid;
        std::string result;
        for (const auto& [sign, direction] :
             {std::pair("|", store::TableGrid::Columns), {" -", store::TableGrid::Rows}}) {
            result += sign;
            for (int line = 1; line < grid.count(direction); ++line)
                result += " " + std::to_string(pixels(grid.position(direction, line)));
        }
        return result + " : " + std::to_string(grid.cells().size());
    }
    // Undoes until the editor has nothing left, which also removes the zones that draw() made.
    // Tool and scroll position go back too, because the cases of a loop share one view.
    void reset() {
        const auto editor = pages.editor();
        for (BOOL can = TRUE; can;) {
            LONG kind;
            editor->GetUndoState(&can, &kind);
            if (can)
                editor->Undo();
        }
        frame.run(ID_IVC_SELECT);
        frame.view->ScrollToPosition({0, 0});
        robot.idle();
    }
    void show(const char* name) {
        // Paints what is still pending, so that the saved picture shows the present state.
        frame.view->UpdateWindow();
        Robot::save(*Seen(frame.m_hWnd).picture(), name);
    }

    ViewFrame frame{{400, 300}};
};

} // namespace

TEST_F(ZoneEditing, DrawsZonesOfEachKind) {
    const struct {
        UINT tool;
        int kind;
    } cases[] = {
        {ID_IVC_ZONE_DRW_PROCESS, HM::ZT_AUTO},
        {ID_IVC_ZONE_DRW_IGNORE, HM::ZT_IGNORE},
        {ID_IVC_ZONE_DRW_TEXT, HM::ZT_TEXT},
        {ID_IVC_ZONE_DRW_HORIZONTALTEXT, HM::ZT_TEXT},
        {ID_IVC_ZONE_DRW_VERTICALTEXT, HM::ZT_VERTICAL},
        {ID_IVC_ZONE_DRW_LEFTVERTICALTEXT, HM::ZT_LEFTVERTICAL},
        {ID_IVC_ZONE_DRW_RIGHTVERTICALTEXT, HM::ZT_RIGHTVERTICAL},
        {ID_IVC_ZONE_DRW_GRAPHICS, HM::ZT_PICTURE},
        {ID_IVC_ZONE_DRW_TABLE, HM::ZT_TABLE},
        {ID_IVC_ZONE_DRW_FORM, HM::ZT_FORM},
    };
    for (const auto& given : cases) {
        SCOPED_TRACE(given.tool);
        frame.run(given.tool);
        // The middle point lies inside the final rectangle; the press and the release alone decide
        // about the zone.
        drag({{41, 32}, {90, 80}, {143, 97}});
        const std::string drawn = std::to_string(given.kind) + " 41,32-143,97";
        EXPECT_EQ(zones(), drawn);
        EXPECT_EQ(pages.selected(), "0");
        frame.run(ID_IVC_UNDO);
        EXPECT_EQ(zones(), "");
        frame.run(ID_IVC_REDO);
        EXPECT_EQ(zones(), drawn);
        reset();
    }
}

TEST_F(ZoneEditing, DrawsOnlyWhereThereIsRoom) {
    // Two pixels of width, from 41 to 43, give no zone, while three, from 41 to 44, do. An edge
    // dragged past the page's corner is held at 1, and a path from right to left still gives an
    // ordered rectangle.
    const struct {
        const char* what;
        Path path;
        std::string zones;
    } cases[] = {
        {"from right to left", {{143, 97}, {41, 32}}, "8 41,32-143,97"},
        {"too narrow", {{41, 32}, {43, 97}}, ""},
        {"just wide enough", {{41, 32}, {44, 35}}, "8 41,32-44,35"},
        {"beyond the page's corner", {{50, 40}, {-30, -30}}, "8 1,1-50,40"},
        {"a click", {{41, 32}, {41, 32}}, ""},
    };
    for (const auto& given : cases) {
        SCOPED_TRACE(given.what);
        frame.run(ID_IVC_ZONE_DRW_TEXT);
        drag(given.path);
        EXPECT_EQ(zones(), given.zones);
        reset();
    }

    // Over another zone it takes what is left; around one it is refused with a message.
    draw({100, 100, 200, 160});
    frame.run(ID_IVC_ZONE_DRW_GRAPHICS);
    drag({{50, 50}, {150, 130}});
    // The new rectangle 50,50-150,130 loses the corner that the text zone covers. What remains is
    // an L of two parts: the full width down to 100, then the left half down to 130.
    EXPECT_EQ(zones(), "8 100,100-200,160; 4 50,50-150,100+50,100-100,130");
    frame.take();
    // The answer has to be queued before the drag, since the message box holds everything up until
    // it is closed. The path surrounds the text zone on all four sides.
    robot.next(Robot::MessageBox, [&] { robot.key(VK_RETURN); });
    drag({{90, 170}, {210, 90}});
    EXPECT_EQ(order().size(), 2u);
    EXPECT_EQ(frame.take(), "enter; leave");
    frame.forbidden = true; // by the host: then there is no box
    drag({{90, 170}, {210, 90}});
    EXPECT_EQ(frame.take(), "enter");
}

TEST_F(ZoneEditing, EscapeLeavesEverythingAsItWas) {
    draw({100, 100, 200, 160});
    click({150, 130});
    // Taken with the zone active, handles included, to compare the view byte by byte after each
    // Escape.
    const auto before = Seen(*frame.view).picture();
    const struct {
        UINT tool;
        POINT from;
        Keys keys;
    } cases[] = {
        {ID_IVC_ZONE_DRW_TEXT, {20, 20}, {}},
        {ID_IVC_SELECT, {200, 160}, {}},
        {ID_IVC_SELECT, {20, 20}, {VK_SHIFT}},
    };
    for (const auto& given : cases) {
        frame.run(given.tool);
        robot.pass(1000);
        for (const UINT key : given.keys)
            robot.keyDown(key);
        // What is queued for Robot::Capture runs once the view has taken the mouse, that is inside
        // the drag that the press below begins. A move written after the press would come too late
        // for a loop that waits for input.
        robot.next(Robot::Capture, [&] {
            robot.move(at({230, 210}));
            show("zone-rubber");
            robot.key(VK_ESCAPE);
        });
        robot.press(at(given.from));
        // The button comes up after Escape has ended the gesture, and must not select or change
        // anything any more.
        robot.release();
        for (const UINT key : given.keys)
            robot.keyUp(key);
        EXPECT_EQ(zones(), "8 100,100-200,160");
        EXPECT_EQ(pages.selected(), "0");
        const auto after = Seen(*frame.view).picture();
        EXPECT_EQ(std::memcmp(before->memory(), after->memory(), before->size()), 0);
    }
}

TEST_F(ZoneEditing, ReshapesTheActiveZone) {
    // Dragged edges fall back to a multiple of five pixels: 223 gives 220, 189 gives 185 and 204
    // gives 200. Zone 0 gives way where it meets the neighbour at 250,110-350,200. Dragged to 390
    // it stops at 345, since past 350 it would close around the neighbour. A table can't lose a
    // corner, so it stops at 250.
    const struct {
        const char* what;
        LONG kind;
        Path path;
        Keys keys;
        std::string becomes;
    } cases[] = {
        {"corner, to the grid", HM::ZT_TEXT, {{200, 160}, {223, 189}}, {}, "100,100-220,185"},
        {"held beside its middle", HM::ZT_TEXT, {{202, 161}, {223, 189}}, {}, "100,100-220,185"},
        {"corner, freely", HM::ZT_TEXT, {{200, 160}, {223, 189}}, {VK_CONTROL}, "100,100-200,160"}, // pans
        {"edge", HM::ZT_TEXT, {{150, 100}, {190, 62}}, {}, "100,60-200,160"},
        {"back to where it was", HM::ZT_TEXT, {{200, 130}, {260, 130}, {204, 130}}, {}, "100,100-200,160"},
        {"beyond the page", HM::ZT_TEXT, {{100, 100}, {-20, -20}}, {}, "0,0-200,160"},
        {"into a neighbour", HM::ZT_TEXT, {{200, 130}, {280, 130}}, {}, "100,100-280,110+100,110-250,160"},
        {"never around a neighbour",
         HM::ZT_TEXT,
         {{200, 160}, {240, 210}, {390, 210}},
         {},
         "100,100-345,110+100,110-250,200+100,200-345,210"},
        {"a table stays a rectangle",
         HM::ZT_TABLE,
         {{200, 130}, {240, 130}, {280, 130}},
         {},
         "100,100-250,160"},
    };
    for (const auto& given : cases) {
        SCOPED_TRACE(given.what);
        draw({100, 100, 200, 160}, given.kind);
        draw({250, 110, 350, 200});
        // Zone 0 has to be active before its edges can be grabbed, and drawing the neighbour came
        // after it. The point lies inside, away from edges and corners.
        click({130, 115});
        drag(given.path, given.keys);
        const std::string neighbour = "; 8 250,110-350,200", kind = std::to_string(given.kind) + " ";
        EXPECT_EQ(zones(), kind + given.becomes + neighbour);
        // Without a change there is no step to take back, and Undo would remove the neighbour's
        // drawing instead.
        if (given.becomes != "100,100-200,160") {
            frame.run(ID_IVC_UNDO);
            EXPECT_EQ(zones(), kind + "100,100-200,160" + neighbour);
        }
        reset();
    }
}

TEST_F(ZoneEditing, GrabsTheActiveZoneWhereItTouchesAnother) {
    draw({100, 100, 200, 160});
    draw({200, 100, 300, 160});
    // Both zones have an edge at 200. The one drawn last is active, so its left edge moves and the
    // right edge of the other stays.
    drag({{200, 130}, {230, 130}});
    EXPECT_EQ(zones(), "8 100,100-200,160; 8 230,100-300,160");
    drag({{230, 130}, {180, 130}}); // and back, up to its neighbour
    EXPECT_EQ(zones(), "8 100,100-200,160; 8 200,100-300,160");
}

TEST_F(ZoneEditing, ReshapesWithArrowKeys) {
    draw({100, 100, 200, 160});
    // An arrow key moves the corner by ten pixels, so two to the right and one down lead from
    // 200,160 to 220,170. Return ends the drag as a release would.
    robot.next(Robot::Capture, [&] {
        for (const UINT key : {VK_RIGHT, VK_RIGHT, VK_DOWN, VK_RETURN})
            robot.key(key);
    });
    robot.press(at({200, 160}));
    robot.release();
    EXPECT_EQ(zones(), "8 100,100-220,170");
    // A click on a handle changes nothing, so that there is nothing to undo.
    click({220, 170});
    // Had the click been recorded as a step, this Undo would take back the click, and the zone
    // would stay at 220,170.
    frame.run(ID_IVC_UNDO);
    EXPECT_EQ(zones(), "8 100,100-200,160");
}

TEST_F(ZoneEditing, KeepsTheEdgesThatNobodyTouches) {
    // At a quarter of its size the page shows these edges only roughly.
    pages.draw({1001, 1003, 3007, 2009});
    pages.draw({3007, 1003, 5011, 1507});
    frame.run(ID_IVC_ZOOM_25);
    // At 25 % a view pixel covers 57.6 twips, so a point found this way can miss an edge by almost
    // that much.
    const auto pressed = [&](LONG x, LONG y) { return POINT{LONG(x / twips / 4), LONG(y / twips / 4)}; };
    click(pressed(2000, 1800));
    // Pulls the lower edge alone. The other three have to keep their exact twips. If the right one
    // were rounded to a pixel, it would no longer meet the neighbour at 3007, and an overlap could
    // split the shape into parts.
    drag({pressed(2004, 2009), pressed(2004, 4000)});
    const RECT bound = order()[0]->data.shape.bound;
    EXPECT_EQ(order()[0]->data.shape.GetRectCount(), 1);
    EXPECT_EQ(bound.left, 1001);
    EXPECT_EQ(bound.top, 1003);
    EXPECT_EQ(bound.right, 3007);
    EXPECT_GT(bound.bottom, 3500);
}

TEST_F(ZoneEditing, SelectsAndMovesWithShift) {
    draw({20, 20, 100, 80});
    draw({120, 20, 200, 80});
    draw({20, 120, 100, 180});
    // Drawing leaves a zone active; the steps have to start with none.
    frame.view->SetCurrentZone(-1);
    // The steps build on one another, so their order matters. A rectangle selects what it touches:
    // 10,10-150,40 covers neither of the first two zones fully and still takes both. The move goes
    // 25 across and 60 down, from 120,20 to 145,80.
    const struct {
        Path path;
        Keys keys;
        std::string selected;
        LONG active;
    } steps[] = {
        {{{60, 50}}, {}, "0", 0},
        {{{160, 50}}, {VK_SHIFT}, "0 1", 1},
        {{{60, 50}}, {VK_SHIFT}, "1", 1},
        {{{160, 50}}, {VK_SHIFT}, "", -1},              // the active one, by the release
        {{{10, 10}, {150, 40}}, {VK_SHIFT}, "0 1", 1},  // a rectangle
        {{{160, 50}}, {}, "1", 1},                      // collapses
        {{{160, 50}, {185, 110}}, {VK_SHIFT}, "1", 1},  // moves
        {{{300, 250}}, {}, "1", 1},                     // beside all zones
        {{{110, 100}, {115, 105}}, {VK_SHIFT}, "", -1}, // a rectangle around nothing
    };
    for (const auto& step : steps) {
        SCOPED_TRACE(&step - steps);
        drag(step.path.size() == 1 ? Path{step.path[0], step.path[0]} : step.path, step.keys);
        EXPECT_EQ(pages.selected(), step.selected);
        EXPECT_EQ(frame.view->GetCurrentZone(), step.active);
    }
    EXPECT_EQ(zones(), "8 20,20-100,80; 8 145,80-225,140; 8 20,120-100,180");
    // Two selections came after the move, yet a single Undo takes the move back: selecting is not
    // a step of its own.
    frame.run(ID_IVC_UNDO);
    EXPECT_EQ(zones(), "8 20,20-100,80; 8 120,20-200,80; 8 20,120-100,180");
}

TEST_F(ZoneEditing, MovesAZoneThatThePointerLeavesAtOnce) {
    draw({20, 20, 200, 40});
    click({60, 30});
    robot.pass(1000);
    // The press alone doesn't take the mouse; the move does, and the queued release then follows
    // at once. That single move ends at 100, far below the zone's edge at 40, and still the zone
    // has to go the full 30 across and 70 down.
    robot.next(Robot::Capture, [&] { robot.release(); });
    robot.keyDown(VK_SHIFT);
    robot.press(at({60, 30}));
    robot.move(at({90, 100}));
    robot.keyUp(VK_SHIFT);
    EXPECT_EQ(zones(), "8 50,90-230,110");
}

TEST_F(ZoneEditing, TheSelectionRectangleFollowsThePointerAlone) {
    draw({20, 20, 100, 80});
    draw({120, 20, 200, 80});
    frame.view->SetCurrentZone(-1);
    KeptLog log(LogChannel::ImageViewer);
    // Escape comes first because it selects nothing, so the second round begins without a
    // selection as well.
    for (const UINT key : {VK_ESCAPE, VK_RETURN}) {
        robot.pass(1000);
        robot.keyDown(VK_SHIFT);
        const auto before = Seen(*frame.view).picture();
        robot.next(Robot::Capture, [&] {
            // From 7,103 to here the rectangle ends at 113, short of the second zone at 120. If
            // the arrow key moved it by its usual ten pixels, it would reach 123 and select that
            // zone too.
            robot.move(at({113, 47}));
            EXPECT_NE(std::memcmp(before->memory(), Seen(*frame.view).picture()->memory(), before->size()),
                      0);
            robot.key(VK_RIGHT); // would reach the second zone
            robot.key(key);
        });
        robot.press(at({7, 103}));
        robot.release();
        robot.keyUp(VK_SHIFT);
        EXPECT_EQ(pages.selected(), key == VK_RETURN ? "0" : "");
        if (key == VK_ESCAPE) {
            // The rectangle has to vanish without a trace, since nothing else on the view has
            // changed.
            EXPECT_EQ(std::memcmp(before->memory(), Seen(*frame.view).picture()->memory(), before->size()),
                      0);
        }
    }
    // The press was at the lower left and the pointer at the upper right; the logged rectangle has
    // its sides sorted.
    EXPECT_TRUE(
        log.has("DrawRubberLine: <rect.left = 7> <rect.top = 47> <rect.rigtht = 113> <rect.bottom = 103>"));
}

TEST_F(ZoneEditing, ANewLineNeedsTheCellThatWasPressed) {
    draw({40, 40, 280, 160}, HM::ZT_TABLE);
    frame.run(ID_IVC_TABLE_INS_ROW);
    KeptLog log(LogChannel::ImageViewer);
    // The failure meets the first drag alone; the second one below succeeds without a reset.
    toolkit::failCall("HM::ICells::GetItemByKey", E_FAIL, 1);
    drag({{100, 60}, {100, 100}});
    EXPECT_EQ(grid(), "| - : 1");
    EXPECT_TRUE(log.has("QvZoneTracker.NewTableLine: function HM::ICells::GetItemByKey failed! HRESULT = "));

    // It runs through the table as that is when the drag ends.
    robot.next(Robot::Capture, [&] {
        robot.move(at({100, 100}));
        const HM::GridModParams line{1, LONG(200 * twips), 0, 0, 0};
        // Splits the table into two columns while the row line is being dragged. The row then has
        // to cross both, which gives four cells; through the pressed cell alone it would give
        // three.
        pages.editor()->InsertLine(pages.zone(0), &line);
        robot.release();
    });
    robot.pass(1000);
    robot.press(at({100, 60}));
    EXPECT_EQ(grid(), "| 200 - 60 : 4");
}

TEST_F(ZoneEditing, ReportsATableThatCannotBeDrawn) {
    draw({40, 40, 280, 160}, HM::ZT_TABLE);
    for (const auto& [call, named] : {std::pair("HM::ITableZone::GetCells", "HM::IZone::GetShape"),
                                      {"HM::ICells::Count", "HM::ICells::Count"},
                                      {"HM::ICell::GetHighRow", "HM::ICell::GetHighRow"}}) {
        // A log for each round, so that a line from the round before can't satisfy the check.
        KeptLog log(LogChannel::ImageViewer);
        toolkit::failCall(call, E_FAIL);
        // Paints immediately, while the failure is still in force; a mere invalidation would be
        // painted after forgetCalls().
        frame.view->RedrawWindow();
        toolkit::forgetCalls();
        // The name in the log is where the tracker reports, which may differ from the call that
        // was made to fail, as the first pair shows.
        EXPECT_TRUE(log.has(std::string("QvZoneTracker.Draw: function ") + named + " failed!")) << call;
    }
}

TEST_F(ZoneEditing, WorksOnTheLinesOfTables) {
    const UINT insertRow = ID_IVC_TABLE_INS_ROW, insertColumn = ID_IVC_TABLE_INS_COL;
    const UINT move = ID_IVC_TABLE_MOVELINE, remove = ID_IVC_TABLE_DEL, set = ID_IVC_TABLE_SET;
    // A table of 240 x 120 at 40, 40 with lines at 80 and 160 across and 60 down: six cells.
    const struct {
        const char* what;
        UINT tool;
        Path path;
        Keys keys;
        std::string grid;
    } cases[] = {
        {"a new row", insertRow, {{60, 60}, {90, 70}}, {}, "| 80 160 - 30 60 : 9"},
        {"a new column", insertColumn, {{60, 60}, {90, 70}}, {}, "| 50 80 160 - 60 : 8"},
        {"a new column by a click", insertColumn, {{60, 60}, {60, 60}}, {}, "| 20 80 160 - 60 : 8"},
        {"through one cell", insertRow, {{60, 60}, {90, 70}}, {VK_CONTROL}, "| 80 160 - 30 60 : 7"},
        {"on a line of its kind", insertRow, {{60, 100}, {60, 80}}, {}, "| 80 160 - 60 : 6"},
        {"beyond the table", insertRow, {{60, 60}, {60, 290}}, {}, "| 80 160 - 60 : 6"},
        {"a column line moves", move, {{120, 60}, {140, 80}}, {}, "| 100 160 - 60 : 6"},
        {"not beyond its neighbour", move, {{120, 60}, {270, 80}}, {}, "| 158 160 - 60 : 6"},
        {"a row line moves", move, {{60, 100}, {60, 131}}, {}, "| 80 160 - 91 : 6"},
        {"between two cells only", move, {{120, 60}, {140, 80}}, {VK_CONTROL}, "| 80 100 160 - 60 : 6"},
        {"not on a line", move, {{60, 60}, {90, 70}}, {}, "| 80 160 - 60 : 6"},
        {"a line goes", remove, {{120, 60}, {120, 60}}, {}, "| 160 - 60 : 4"},
        {"whole, with Shift", remove, {{120, 60}, {120, 60}}, {VK_SHIFT}, "| 160 - 60 : 4"},
        {"between two cells", remove, {{120, 60}, {120, 60}}, {VK_CONTROL}, "| 80 160 - 60 : 5"},
        {"nothing there", remove, {{60, 60}, {60, 60}}, {}, "| 80 160 - 60 : 6"},
        {"all lines go", set, {{60, 60}, {60, 60}}, {}, "| - : 1"},
    };
    draw({40, 40, 280, 160}, HM::ZT_TABLE);
    // Direction 1 makes a column line and 0 a row line; last is the index of the last cell that
    // the line crosses.
    const auto line = [&](LONG direction, double position, LONG last) {
        const HM::GridModParams params{direction, LONG(position * twips), 0, 0, last};
        EXPECT_EQ(pages.editor()->InsertLine(pages.zone(0), &params), S_OK);
    };
    // The column lines go in while there is a single row, so they cross cell 0 alone. The row line
    // comes last and has to cross the three columns, 0 to 2.
    line(1, 80, 0);
    line(1, 160, 0);
    line(0, 60, 2);
    const std::string before = "| 80 160 - 60 : 6";
    ASSERT_EQ(grid(), before);
    show("table-zone");
    for (const auto& given : cases) {
        SCOPED_TRACE(given.what);
        frame.run(given.tool);
        frame.view->SetCurrentZone(0);
        drag(given.path, given.keys);
        EXPECT_EQ(grid(), given.grid);
        EXPECT_EQ(pages.selected(), "0");
        // Goes back to the common table for the next case. Where the tool did nothing, the loop
        // isn't entered and no step of the preparation is lost.
        while (grid() != before)
            frame.run(ID_IVC_UNDO);
    }
}

TEST_F(ZoneEditing, ShowsTheLineThatIsDragged) {
    draw({40, 40, 280, 160}, HM::ZT_TABLE);
    frame.run(ID_IVC_TABLE_INS_COL);
    const auto before = Seen(*frame.view).picture();
    robot.next(Robot::Capture, [&] {
        robot.move(at({160, 90}));
        show("table-line");
        EXPECT_NE(std::memcmp(before->memory(), Seen(*frame.view).picture()->memory(), before->size()), 0);
        robot.key(VK_TAB); // the view's own keys have to wait
        robot.key(VK_ESCAPE);
    });
    robot.press(at({100, 60}));
    robot.release();
    // The press has already made the line at 100 - 40 = 60. Escape gives up the dragging, not the
    // line, so it takes an Undo to remove it.
    EXPECT_EQ(grid(), "| 60 - : 2"); // it stays where it began
    frame.run(ID_IVC_UNDO);
    EXPECT_EQ(grid(), "| - : 1");

    // Ctrl during the drag: only through the cell there.
    frame.view->SetCurrentZone(0);
    frame.run(ID_IVC_TABLE_INS_ROW);
    drag({{100, 60}, {100, 100}});
    frame.run(ID_IVC_TABLE_INS_COL);
    robot.next(Robot::Capture, [&] {
        robot.move(at({160, 70}));
        // Pressing Ctrl makes the view take the mouse anew, which starts these inner steps. They
        // must be queued before the key goes down.
        robot.next(Robot::Capture, [&] {
            robot.move(at({165, 70}));
            robot.release();
        });
        robot.keyDown(VK_CONTROL);
    });
    robot.pass(1000);
    robot.press(at({100, 60}));
    robot.keyUp(VK_CONTROL);
    // The pointer was let go at 165, so the line lies at 125. It passes through one of the two
    // rows, which makes three cells instead of four.
    EXPECT_EQ(grid(), "| 125 - 60 : 3");
}

TEST_F(ZoneEditing, AppliesEditsThatNeedRecognition) {
    draw({100, 100, 200, 160});
    draw({40, 200, 280, 280}, HM::ZT_TABLE);
    pages.editor()->SetUpdateMode(0); // each edit is processed at once
    const struct {
        const char* what;
        UINT tool;
        LONG active;
        Path path;
        Keys keys;
    } cases[] = {
        {"drawing", ID_IVC_ZONE_DRW_TEXT, -1, {{20, 20}, {80, 60}}, {}},
        {"reshaping", ID_IVC_SELECT, 0, {{200, 160}, {240, 180}}, {}},
        {"moving", ID_IVC_SELECT, 0, {{130, 115}, {160, 135}}, {VK_SHIFT}},
        {"a new line", ID_IVC_TABLE_INS_COL, 1, {{100, 220}, {120, 220}}, {}},
        {"reading order", ID_IVC_REORDER, -1, {{100, 220}, {100, 220}}, {}},
    };
    for (const auto& given : cases) {
        SCOPED_TRACE(given.what);
        pages.editor()->SetUpdateMode(0);
        frame.view->SetCurrentZone(given.active);
        frame.run(given.tool);
        // grid() looks at zone 0 alone and the table is zone 1, so its number of cells is added to
        // notice a new line there.
        const std::string before = zones() + grid() + std::to_string(order()[1]->data.grid.cells().size());
        frame.take();
        drag(given.path, given.keys);
        if (given.tool == ID_IVC_REORDER)
            robot.key(VK_ESCAPE);
        EXPECT_NE(zones() + grid() + std::to_string(order()[1]->data.grid.cells().size()), before);
        // The host has to be told to recognise the page, and a single Undo must then bring back
        // the zones as well as the grid.
        EXPECT_NE(frame.take().find("recognise 0"), std::string::npos);
        frame.run(ID_IVC_UNDO);
        EXPECT_EQ(zones() + grid() + std::to_string(order()[1]->data.grid.cells().size()), before);
    }
}

TEST_F(ZoneEditing, TakesTheReadingOrderThatIsClicked) {
    draw({20, 20, 100, 80});
    draw({120, 20, 200, 80});
    draw({20, 120, 100, 180});
    draw({120, 120, 200, 180});
    const auto ids = [&] {
        std::string result;
        for (const auto& zone : order())
            result += std::to_string(zone->id);
        return result;
    };
    frame.run(ID_IVC_REORDER);
    EXPECT_TRUE(pages[0].state & HM::PS_ORDERED);
    // Clicks zone 3, then 2, then 3 again. The second click on 3 moves it behind 2, which gives 2,
    // 3 and then the unclicked 1 and 4.
    for (const POINT place : {POINT{60, 150}, {160, 50}, {60, 150}})
        click(place);
    show("zone-order");
    frame.take();
    robot.key(VK_ESCAPE);
    EXPECT_EQ(ids(), "2314"); // each where it was clicked last, then the others
    EXPECT_NE(frame.take().find("order finished"), std::string::npos);
    EXPECT_EQ(frame.state(ID_IVC_REORDER).check, 1); // one can go on

    frame.run(ID_IVC_SELECT); // nothing was clicked: nothing to finish
    EXPECT_EQ(frame.take().find("order finished"), std::string::npos);
    frame.run(ID_IVC_REORDER);
    click({160, 150});
    frame.run(ID_IVC_ZONE_DRW_TEXT); // another tool ends it
    // Zone 4 was clicked and goes first; the others keep the order 2, 3, 1 that they had before.
    EXPECT_EQ(ids(), "4231");

    frame.run(ID_IVC_REORDER);
    click({60, 150});
    robot.idle();
    frame.take();
    frame.view->EnableChange(FALSE); // drops what was clicked, and its numbers on the image
    EXPECT_EQ(ids(), "4231");
    EXPECT_EQ(frame.take().find("order finished"), std::string::npos);
    EXPECT_EQ(frame.state(ID_IVC_SELECT).check, 1);
    // A part of the view is waiting to be painted, so the numbers don't stay on the image.
    EXPECT_NE(Seen(*frame.view).invalid().bottom, 0);
    EXPECT_FALSE(frame.state(ID_IVC_REORDER).enabled);
}

TEST_F(ZoneEditing, TheOrderThatIsClickedBelongsToItsPage) {
    pages.add(600, 800);
    for (const int page : {0, 1})
        for (const LONG left : {20, 120, 220})
            pages.draw({LONG(left * twips), LONG(20 * twips), LONG((left + 80) * twips), LONG(80 * twips)},
                       HM::ZT_TEXT, page);
    // Both pages are held before the removal, because the indexes in the model shift with it.
    const store::PageList former{pages.model().data.at(0)}, other{pages.model().data.at(1)};
    frame.run(ID_IVC_REORDER);
    // Clicks the second zone of the page that is about to go. If this click were carried over, the
    // remaining page would end as 231 instead of 312.
    click({160, 50});
    pages.model().remove(former);
    robot.idle();
    frame.run(ID_IVC_ZOOM_100);
    click({260, 50});
    robot.key(VK_ESCAPE);
    std::string ids;
    for (const auto& zone : other[0]->zones->order)
        ids += std::to_string(zone->id);
    EXPECT_EQ(ids, "312");
}

TEST_F(ZoneEditing, PromisesWithThePointerWhatAPressDoes) {
    draw({40, 40, 280, 160}, HM::ZT_TABLE);
    draw({40, 200, 140, 260});
    const HM::GridModParams line{1, LONG(80 * twips), 0, 0, 0};
    pages.editor()->InsertLine(pages.zone(0), &line);
    constexpr int arrow = 32512, cross = 32515, wait = 32514;
    // The column line stands 80 pixels into the table at 40, hence 120. The text zone reaches from
    // 40,200 to 140,260, and the last point lies beside both zones.
    const POINT inTable{70, 70}, onLine{120, 70}, inText{90, 210}, beside{300, 180};
    const struct {
        UINT tool;
        LONG active;
        POINT place;
        Keys keys;
        int cursor;
    } cases[] = {
        {ID_IVC_SELECT, 1, beside, {}, arrow},
        {ID_IVC_SELECT, 1, inText, {}, arrow},
        {ID_IVC_SELECT, 1, {140, 260}, {}, 32642},
        {ID_IVC_SELECT, 0, {140, 260}, {}, arrow}, // not the active zone's corner
        {ID_IVC_SELECT, 1, inText, {VK_CONTROL}, IDC_IVC_PAN},
        {ID_IVC_SELECT, 1, {140, 260}, {VK_CONTROL}, IDC_IVC_PAN},
        {ID_IVC_SELECT, 1, beside, {VK_SHIFT}, cross},
        {ID_IVC_ZONE_DRW_PROCESS, 1, beside, {}, IDC_IVC_DRAW_PROCESS},
        {ID_IVC_ZONE_DRW_IGNORE, 1, beside, {}, IDC_IVC_DRAW_IGNORE},
        {ID_IVC_ZONE_DRW_IGNORE, 1, {-3, 50}, {}, IDC_IVC_OUTSIDE},
        {ID_IVC_ZONE_DRW_TEXT, 1, inText, {}, IDC_IVC_DRAW_TEXT},
        {ID_IVC_ZONE_DRW_RIGHTVERTICALTEXT, 1, beside, {}, IDC_IVC_DRAW_TEXT},
        {ID_IVC_ZONE_DRW_GRAPHICS, 1, beside, {}, IDC_IVC_DRAW_GRAPHICS},
        {ID_IVC_ZONE_DRW_TABLE, 1, beside, {}, IDC_IVC_DRAW_TABLE},
        {ID_IVC_ZONE_DRW_FORM, 1, beside, {}, IDC_IVC_DRAW_FORM},
        {ID_IVC_ZONE_DRW_FORM, 1, inTable, {}, arrow},
        {ID_IVC_TABLE_DEL, 0, onLine, {}, IDC_IVC_DELETE_COLUMNLINE},
        {ID_IVC_TABLE_DEL, 0, inTable, {}, IDC_IVC_NO_LINE},
        {ID_IVC_TABLE_DEL, 1, onLine, {}, arrow},
        {ID_IVC_TABLE_MOVELINE, 0, onLine, {VK_CONTROL}, IDC_IVC_MOVE_COLUMNLINE},
        {ID_IVC_TABLE_MOVELINE, 0, inTable, {}, arrow},
        {ID_IVC_TABLE_INS_ROW, 0, onLine, {}, IDC_IVC_ADD_ROWLINE},
        {ID_IVC_TABLE_INS_COL, 0, onLine, {}, IDC_IVC_NO_COLUMNLINE},
        {ID_IVC_TABLE_INS_COL, 0, inTable, {}, IDC_IVC_ADD_COLUMNLINE},
        {ID_IVC_TABLE_SET, 0, inTable, {}, IDC_IVC_CLEAR_LINES},
    };
    for (const auto& given : cases) {
        SCOPED_TRACE(&given - cases);
        frame.run(given.tool);
        frame.view->SetCurrentZone(given.active);
        for (const UINT key : given.keys)
            robot.keyDown(key);
        // Goes elsewhere first, so that the next move is a real one even where two cases in a row
        // use the same place.
        robot.move(at({350, 250}));
        robot.move(at(given.place));
        EXPECT_EQ(robot.cursor(), given.cursor);
        for (const UINT key : given.keys)
            robot.keyUp(key);
    }

    frame.run(ID_IVC_TABLE_INS_ROW);
    frame.view->SetCurrentZone(0);
    robot.move(at(inTable));
    // Tab switches the tool from rows to columns, and the cursor has to follow although the
    // pointer rests.
    robot.key(VK_TAB); // the other kind of line
    EXPECT_EQ(robot.cursor(), IDC_IVC_ADD_COLUMNLINE);

    frame.run(ID_IVC_TABLE_DEL);
    // While the button is held, the cursor tells what a release at the pointer would do, not what
    // the press began with.
    robot.press(at(onLine));
    robot.move(at(inTable)); // the release would delete nothing here
    EXPECT_EQ(robot.cursor(), IDC_IVC_NO_LINE);
    robot.move(at(onLine));
    EXPECT_EQ(robot.cursor(), IDC_IVC_DELETE_COLUMNLINE);
    robot.release();
    EXPECT_EQ(grid(), "| - : 1");

    // The message is sent by hand with a percentage in the high word of its parameter. A step
    // includes its upper end: 20 still shows the first cursor and 21 the next one.
    for (const auto& [percent, cursor] :
         {std::pair(0, 7908), {20, 7908}, {21, 7909}, {80, 7911}, {100, 7912}}) {
        frame.view->SendMessage(WM_SETCURSOR, 0, MAKELPARAM(HTCLIENT, percent));
        EXPECT_EQ(robot.cursor(), cursor);
    }
    frame.workflowRuns = true;
    robot.move(at(beside));
    EXPECT_EQ(robot.cursor(), wait);
}

TEST_F(ZoneEditing, MakesZonesOfWhatThePageRecommends) {
    store::Zones& zonesOfPage = *pages[0].zones;
    const auto found = std::make_shared<store::Zone>();
    found->id = 1;
    found->data.type = HM::ZT_TEXT;
    // In view pixels this is an L: 30,30-200,100 on top of 30,100-100,150.
    found->data.shape = RECT{432, 432, 2880, 1440};
    found->data.shape.Union(RECT{432, 1440, 1440, 2160});
    zonesOfPage.recommended = {found};
    zonesOfPage.recommendedKnown = true;

    const auto plain = Seen(*frame.view).picture();
    const auto isShown = [&] {
        return std::memcmp(plain->memory(), Seen(*frame.view).picture()->memory(), plain->size()) != 0;
    };
    robot.move(at({50, 50}));
    EXPECT_FALSE(isShown());
    // The mark appears after the pointer has rested for a while, not with the move itself.
    robot.pass(250);
    EXPECT_TRUE(isShown());
    show("zone-recommended");
    robot.move(at({300, 250}));
    EXPECT_FALSE(isShown());
    robot.move(at({50, 50}));
    robot.pass(250);
    // The view gets no further move of its own here, so the mark has to go without one.
    robot.move(POINT{5, 5}); // out of the view at one go
    robot.pass(250);
    EXPECT_FALSE(isShown());

    frame.run(ID_IVC_ZONE_DRW_TEXT);
    robot.move(at({50, 50}));
    robot.pass(250);
    EXPECT_FALSE(isShown()); // only while selecting

    frame.run(ID_IVC_SELECT);
    robot.doubleClick(at({50, 50}));
    // A zone is made of each rectangle of the recommended shape, so the L gives two zones.
    EXPECT_EQ(zones(), "8 30,30-200,100; 8 30,100-100,150");
    robot.pass(1000);
    robot.doubleClick(at({50, 50})); // a zone of the page's own
    EXPECT_EQ(order().size(), 2u);

    // The shared zone is moved to 250,30-350,100, so that the press at 260,50 hits a recommended
    // zone and none of the page's own.
    found->data.shape = RECT{3600, 432, 5040, 1440};
    drag({{260, 50}, {20, 200}}, {VK_SHIFT}); // a selection rectangle may begin on a recommended zone
    EXPECT_EQ(pages.selected(), "0 1");
}

// They are looked for beside the window, which takes a second on a scan.
TEST_F(ZoneEditing, GoesOnWhenThePageKnowsWhatItRecommends) {
    store::Zones& zonesOfPage = *pages[0].zones;
    const auto found = std::make_shared<store::Zone>();
    found->data.type = HM::ZT_TEXT;
    found->data.shape = RECT{432, 432, 2880, 1440};
    int asked = 0;
    pages.model().onZonesWanted = [&](const store::PageRef&) { ++asked; };
    // Stands in for the search that ends later. The result has to be in place before
    // stateChanged() tells the view, which looks at it then.
    const auto come = [&] {
        zonesOfPage.recommended = {found};
        zonesOfPage.recommendedKnown = true;
        pages.model().stateChanged(pages[0], pages[0].state);
        robot.pass(250);
    };
    const auto plain = Seen(*frame.view).picture();
    robot.move(at({50, 50}));
    robot.pass(250);
    EXPECT_GT(asked, 0);
    come();
    EXPECT_NE(std::memcmp(plain->memory(), Seen(*frame.view).picture()->memory(), plain->size()), 0);
    // Setting even the same picture again makes the recommendation outdated. The false result
    // below shows that no marked zone was left to clear.
    pages.model().setPicture(pages[0], pages[0].picture);
    EXPECT_FALSE(frame.view->m_render.SetRecommendedZone({})) << "it belongs to the former picture";

    zonesOfPage.recommendedKnown = false;
    // Nothing is known yet, so no zone can be made. The double click is remembered and fulfilled
    // as soon as the result arrives.
    robot.doubleClick(at({50, 50}));
    EXPECT_EQ(zones(), "");
    come();
    EXPECT_EQ(zones(), "8 30,30-200,100");

    zonesOfPage.recommendedKnown = false;
    robot.doubleClick(at({250, 200}));
    frame.run(ID_IVC_ZOOM_50); // nobody knows any more what was meant
    // In view pixels 200,200-300,300, which does contain the point 250,200 of the double click.
    // Still no zone may appear, because the zoom has ended that wish.
    found->data.shape = RECT{2880, 2880, 4320, 4320};
    come();
    EXPECT_EQ(order().size(), 1u);
}

TEST_F(ZoneEditing, PansWithControl) {
    draw({100, 100, 200, 160});
    robot.keyDown(VK_CONTROL);
    // The press is on the zone's corner, yet with Ctrl the page follows the pointer: 50 to the
    // left and 60 up scroll it by as much. The second drag pulls far the other way and ends at 0,
    // 0.
    drag({{200, 160}, {150, 100}});
    EXPECT_EQ(frame.view->GetScrollPosition(), CPoint(50, 60));
    drag({{200, 160}, {900, 900}}); // not beyond the start
    EXPECT_EQ(frame.view->GetScrollPosition(), CPoint());
    robot.keyUp(VK_CONTROL);
    EXPECT_EQ(zones(), "8 100,100-200,160");
}

TEST_F(ZoneEditing, ScrollsWhileDrawingBeyondTheWindow) {
    frame.run(ID_IVC_ZONE_DRW_TEXT);
    robot.next(Robot::Capture, [&] {
        // The pointer rests at the lower border of the 300 pixel frame. The view has to scroll on
        // by itself as time passes, without further moves.
        robot.move(at({200, 290}));
        robot.pass(3000);
        EXPECT_GT(frame.view->GetScrollPosition().y, 400);
        robot.release();
    });
    robot.press(at({50, 200}));
    EXPECT_EQ(order()[0]->data.shape.bound.top, LONG(200 * twips));
    // The release counts where the scrolled page lies under the pointer, so the zone reaches
    // almost to the page's end at 800.
    EXPECT_GT(order()[0]->data.shape.bound.bottom, 780 * twips);
}

TEST_F(ZoneEditing, DeletesWithTheKey) {
    draw({20, 20, 100, 80});
    draw({120, 20, 200, 80});
    click({60, 50});
    robot.next(Robot::Capture, [&] {
        robot.key(VK_DELETE); // not what is being dragged
        robot.key(VK_ESCAPE);
    });
    robot.pass(1000);
    // Grabs the corner of the active zone; the Delete in the queue above then falls into the
    // middle of a reshape and must be ignored.
    robot.press(at({100, 80}));
    robot.release();
    EXPECT_EQ(order().size(), 2u);
    robot.key(VK_DELETE);
    EXPECT_EQ(zones(), "8 120,20-200,80");
    EXPECT_EQ(pages.selected(), "");
    // Nothing is selected any more, so the key must not fall back on the remaining zone.
    robot.key(VK_DELETE);
    EXPECT_EQ(order().size(), 1u);
}

TEST_F(ZoneEditing, DropsWhatWasBegunOnAnotherPage) {
    pages.add(600, 800);
    draw({100, 100, 200, 160});
    const struct {
        UINT tool;
        POINT from;
        UINT key;
    } cases[] = {{ID_IVC_ZONE_DRW_TEXT, {20, 20}, 0},
                 {ID_IVC_SELECT, {200, 160}, 0},
                 {ID_IVC_SELECT, {20, 20}, VK_SHIFT}};
    for (const auto& given : cases) {
        frame.run(given.tool);
        frame.view->SetCurrentZone(0);
        if (given.key)
            robot.keyDown(given.key);
        robot.next(Robot::Capture, [&] {
            robot.move(at({240, 190}));
            // Changes the page in the middle of the gesture. The release that follows must neither
            // finish it on the new page nor touch the zone of the old one.
            frame.run(ID_IVC_GOTO_NEXT_PAGE);
            robot.release();
        });
        robot.pass(1000);
        robot.press(at(given.from));
        if (given.key)
            robot.keyUp(given.key);
        EXPECT_EQ(zones(), "8 100,100-200,160");
        EXPECT_TRUE(pages[1].zones->order.empty());
        frame.run(ID_IVC_GOTO_FIRST_PAGE);
    }
}

TEST_F(ZoneEditing, BearsThatOthersChangeTheTableMeanwhile) {
    // The handle is kept because the last change destroys the view; frame.view can't be asked
    // after that.
    const HWND view = *frame.view;
    const std::function<void()> changes[] = {
        [&] { pages.editor()->DeleteAllLines(pages.zone(0)); },
        [&] { pages.editor()->SetType(pages.zone(0), HM::ZT_TEXT, 0); },
        [&] { pages.editor()->DeleteSelected(pages.zone(0), 0); },
        [&] { frame.view->DestroyWindow(); },
    };
    for (const auto& change : changes)
        for (const UINT tool : {ID_IVC_TABLE_MOVELINE, ID_IVC_TABLE_INS_ROW}) {
            // The last change ends the view with its first tool, so its second round stops here,
            // before reset() would use the view.
            if (!IsWindow(view)) {
                EXPECT_EQ(&change, std::end(changes) - 1) << "only the last one ends the view";
                return;
            }
            reset();
            draw({40, 40, 280, 160}, HM::ZT_TABLE);
            const HM::GridModParams line{1, LONG(80 * twips), 0, 0, 0};
            pages.editor()->InsertLine(pages.zone(0), &line);
            frame.view->SetCurrentZone(0);
            frame.run(tool);
            std::string changed;
            robot.next(Robot::Capture, [&] {
                robot.move(at({140, 70}));
                change();
                // Notes the zones right after the foreign change. The end of the drag must leave
                // them like that, whatever became of the table.
                changed = zones();
                // Releases at a fixed point, because at() needs a view and there may be none left.
                robot.release(POINT{0, 0});
            });
            robot.pass(1000);
            // A new row can begin anywhere in a cell, while moving needs the line itself at 40 +
            // 80 = 120.
            robot.press(at({tool == ID_IVC_TABLE_INS_ROW ? 90 : 120, 70}));
            EXPECT_EQ(zones(), changed);
        }
}

TEST_F(ZoneEditing, GoesOnWhereItBeganWhileTheWheelTurns) {
    frame.run(ID_IVC_ZONE_DRW_TEXT);
    int scrolled = 0;
    robot.next(Robot::Capture, [&] {
        robot.move(at({90, 80}));
        // The wheel moves the page under a pointer that rests. As no mouse move follows, the
        // release has to take the scrolling into account: the zone ends at 80 plus what was
        // scrolled.
        const POINT resting = robot.position();
        robot.wheel(resting, -1);
        scrolled = frame.view->GetScrollPosition().y;
        robot.release(resting); // without another move
    });
    robot.press(at({41, 32}));
    robot.idle();
    ASSERT_GT(scrolled, 0);
    EXPECT_EQ(zones(), "8 41,32-90," + std::to_string(80 + scrolled));
}

TEST_F(ZoneEditing, TheContextMenuWorksOnTheZoneThatWasClicked) {
    draw({10, 10, 60, 50});
    draw({80, 10, 130, 50});
    draw({150, 10, 200, 50});
    frame.view->SetMenuGroup(ID_IVC_GRP_MAIN, {{ID_IVC_UNDO, TRUE}});
    // A right click on a zone outside the selection selects that one alone. On a selected zone it
    // keeps the selection and makes that zone the active one; beside all zones it changes nothing.
    const struct {
        bool second; // is selected besides the first one
        POINT clicked;
        const char* after;
        int active;
    } cases[] = {
        {false, {100, 30}, "1", 1},
        {true, {30, 30}, "0 1", 0}, // the selection is kept
        {true, {170, 30}, "2", 2},
        {false, {100, 200}, "0", 0}, // beside all zones
    };
    for (const auto& given : cases) {
        SCOPED_TRACE(given.after);
        frame.view->SetCurrentZone(0);
        if (given.second)
            click({100, 30}, {VK_SHIFT});
        // The menu waits for input until it is closed, so the Escape has to be queued before the
        // click.
        robot.next(Robot::Menu, [&] { robot.key(VK_ESCAPE); });
        robot.rightClick(at(given.clicked));
        EXPECT_EQ(pages.selected(), given.after);
        EXPECT_EQ(frame.view->GetCurrentZone(), given.active);
    }
}
