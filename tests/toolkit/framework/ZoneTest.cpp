/*
 * Edits the zones of a blank page through its zone editor and compares shapes, undo steps, page
 * states and events. The editor makes the changes, the zone list reads them back, and the log
 * tells what listeners heard; all three belong to the same page. An edit that can't be made
 * answers HM_E_ZONEREFUSED, whereas HM_E_PAGENOTRECOGNISED reports an edit that was made but left
 * the page's recognition out of date. The last two tests need no editor: they compose a picture
 * and let the kernel find zones or table lines in it.
 */
#include "tests/toolkit/framework/EventLog.h"
#include "toolkit/framework/PageObjects.h"
#include "toolkit/framework/Shape.h"
#include "toolkit/framework/ZoneModel.h"
#include "toolkit/framework/Zones.h"
#include "toolkit/host/HostObjects.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/FindZones.h"
#include "toolkit/kernel/PageDraft.h"

#include <gtest/gtest.h>

namespace {

// A page of 10 x 10 inches at 100 dpi: 14400 twips a side.
struct Fixture {
    // Initialised from the top: the model comes from the host and the log from the model. The
    // page, editor and zone list below are filled in by the constructor, once the page is in the
    // model.
    CComPtr<IHDocument> host = CreateHostDocument(nullptr);
    std::shared_ptr<HM::DocumentModel> model = StoreOf(host);
    CComPtr<EventLog> log = EventLog::on(model->root);
    CComPtr<HM::IPage> page;
    CComPtr<HM::IZoneEditor> editor;
    CComPtr<HM::IUserZones> zones;

    Fixture() {
        const auto surface = platform::Surface::create(1000, 1000, platform::PixelFormat::Rgb32);
        const auto record = model->newPage(std::make_shared<store::Picture>(*surface, 100, 100));
        model->insert(-1, {record});
        page = HM::pageObject(*model, record);
        page->GetZoneEditor(&editor);
        page->GetUserZones(&zones);
        log->take();
    }
    // Hands the editor's result on unchecked, because many tests expect a refusal.
    HRESULT create(LONG left, LONG top, LONG right, LONG bottom, LONG type = HM::ZT_TEXT) {
        return editor->Create(left, top, right, bottom, type, {}, FALSE);
    }
    HM::IP<HM::IZone> zone(LONG position) {
        HM::IP<HM::IZone> zone;
        zones->GetItem(position, zone.Out());
        return zone;
    }
    // Lists the bounding rectangles in the order of the zones as left,top,right,bottom, parted by
    // blanks. A page without zones gives an empty string.
    std::string shapes() {
        std::string text;
        LONG count = 0;
        zones->Count(&count);
        for (LONG i = 0; i < count; ++i) {
            CComPtr<HM::IShape> shape;
            RECT r{};
            zone(i)->GetShape(&shape);
            shape->GetBoundRectangle(&r);
            text += (i ? " " : "") + std::to_string(r.left) + "," + std::to_string(r.top) + "," +
                    std::to_string(r.right) + "," + std::to_string(r.bottom);
        }
        return text;
    }
};

// A new zone gets the part of its rectangle that lies on the page and is not taken. If nothing is
// left, or the rest would not be one rectangle, it is refused. Example: 4000 to 6000 beside a zone
// that ends at 5000 becomes 5000 to 6000, and 13000 to 20000 is cut at the page's edge, 14400.
TEST(Zones, TakeOnlyWhatIsFree) {
    Fixture f;
    EXPECT_EQ(f.create(1000, 1000, 5000, 3000), S_OK);
    EXPECT_EQ(f.log->take(), "PrepareZonesChanged; ZonesChanged");
    // The cases run on the same page, so zones that were made stay for the later ones. The refused
    // cases come first and add nothing to the final list.
    const struct {
        const char* name;
        RECT place;
        HRESULT result;
    } cases[] = {{"inside another", {2000, 1500, 3000, 2000}, HM::HM_E_ZONEREFUSED},
                 {"around another", {500, 500, 6000, 4000}, HM::HM_E_ZONEREFUSED},
                 {"off the page", {15000, 0, 16000, 500}, HM::HM_E_ZONEREFUSED},
                 {"empty", {100, 100, 100, 500}, HM::HM_E_ZONEREFUSED},
                 {"right across another", {2000, 500, 3000, 4000}, HM::HM_E_ZONEREFUSED},
                 {"partly covered", {4000, 1000, 6000, 3000}, S_OK},
                 {"partly off the page", {13000, 13000, 20000, 20000}, S_OK}};
    for (const auto& c : cases)
        EXPECT_EQ(f.create(c.place.left, c.place.top, c.place.right, c.place.bottom), c.result) << c.name;
    EXPECT_EQ(f.shapes(), "1000,1000,5000,3000 5000,1000,6000,3000 13000,13000,14400,14400");
}

// Undo must bring back the very object and not an equal copy, since callers may still hold the
// zone and older undo steps refer to it. The steps are create, change type and delete: the first
// undo restores the zone, the second its text type, and redo makes it a picture again.
TEST(Zones, UndoBringsBackTheSameZone) {
    Fixture f;
    f.create(1000, 1000, 2000, 2000);
    const auto zone = f.zone(0);
    f.editor->SetType(zone, HM::ZT_PICTURE, 1);
    EXPECT_EQ(f.editor->DeleteSelected({}, 1), HM::HM_E_ZONEREFUSED); // none is selected
    EXPECT_EQ(f.editor->DeleteSelected(zone, 1), S_OK);
    EXPECT_EQ(f.shapes(), "");
    BOOL can = FALSE;
    LONG kind = 0, type = 0;
    f.editor->GetUndoState(&can, &kind);
    EXPECT_TRUE(can);
    // The kind belongs to the newest step, the deletion. A creation reports 11, as
    // WhoHearsOfAnEditFindsItComplete shows.
    EXPECT_EQ(kind, 5);
    f.editor->Undo();
    EXPECT_EQ(f.zone(0).get(), zone.get());
    f.editor->Undo();
    zone->GetType(&type);
    EXPECT_EQ(type, HM::ZT_TEXT);
    f.editor->Redo();
    zone->GetType(&type);
    EXPECT_EQ(type, HM::ZT_PICTURE);
}

// Drawing a zone on a recognised page adds the pending flag. Undo clears it again, because the
// zones are then those that the recognition has seen.
TEST(Zones, EditsOfARecognisedPageWaitForRecognition) {
    Fixture f;
    f.page->SetState(HM::PS_RECOGNISED, 0);
    // Drops the event of SetState, so that the comparison below begins with the edit.
    f.log->take();
    f.editor->SetUpdateMode(0);
    EXPECT_EQ(f.create(1000, 1000, 2000, 2000), HM::HM_E_PAGENOTRECOGNISED); // made all the same
    EXPECT_EQ(f.shapes(), "1000,1000,2000,2000");
    EXPECT_EQ(
        f.log->take(),
        "PrepareZonesChanged; ZonesChanged; PSChanged Index=0 OldState=image|recognised|background|selected "
        "NewState=image|recognised|pending|background|selected");
    f.editor->Undo(); // back to what was recognised
    EXPECT_EQ(f.log->take(), "PrepareZonesChanged; ZonesChanged; PSChanged Index=0 "
                             "OldState=image|recognised|pending|background|selected "
                             "NewState=image|recognised|background|selected");
    EXPECT_EQ(f.editor->Check(0), S_OK);
}

// An enhancement is an undo step that covers the picture and the preprocessed flag. A redacted
// picture must outlast undo, otherwise what was blackened would be readable again.
TEST(Zones, UndoTakesBackAnEnhancementButNoRedaction) {
    Fixture f;
    const store::PageRef record = f.model->data.at(0);
    // All three are kept here because the comparisons below are of pointers: they ask which
    // picture object the record holds, not what it looks like.
    const auto old = record->picture, enhanced = old->blackWhite(), redacted = old->blackened({});
    HM::ZoneModel(f.model, record).enhance(enhanced);
    EXPECT_EQ(record->picture, enhanced);
    EXPECT_TRUE(record->state & HM::PS_PREPROCESSED);
    f.editor->Undo();
    EXPECT_EQ(record->picture, old);
    EXPECT_FALSE(record->state & HM::PS_PREPROCESSED);
    f.editor->Redo();
    EXPECT_EQ(record->picture, enhanced);
    // Set in the model and not through the zone model, after the redo. The undo that follows could
    // go back to the old picture but must leave this one.
    f.model->setPicture(*record, redacted);
    f.editor->Undo();
    EXPECT_EQ(record->picture, redacted);
}

// Naming a locked zone is refused. With no zone named, the edit goes to the selected ones, leaves
// the locked one out and still succeeds.
TEST(Zones, LockedOnesAreLeftAlone) {
    Fixture f;
    f.create(1000, 1000, 2000, 2000);
    f.create(3000, 1000, 4000, 2000);
    // The first argument holds the flags to set, so this selects both zones, and the next line
    // locks the first.
    f.zones->ModifyState(HM::ZS_SELECTED, 0);
    f.zone(0)->ModifyState(HM::ZS_LOCKED, 0);
    EXPECT_EQ(f.editor->SetType(f.zone(0), HM::ZT_PICTURE, 1), HM::HM_E_ZONEREFUSED);
    EXPECT_EQ(f.editor->SetType({}, HM::ZT_PICTURE, 1), S_OK);
    LONG types[2] = {};
    f.zone(0)->GetType(&types[0]);
    f.zone(1)->GetType(&types[1]);
    EXPECT_EQ(types[0], HM::ZT_TEXT);
    EXPECT_EQ(types[1], HM::ZT_PICTURE);
}

// Switching the background is an undo step like others, but listeners hear of a changed page state
// and not of changed zones.
TEST(Zones, TheBackgroundIsNoZone) {
    Fixture f;
    EXPECT_EQ(f.editor->SetBackground(0, 1), S_OK);
    EXPECT_EQ(f.log->take(), "PSChanged Index=0 OldState=image|background|selected NewState=image|selected");
    f.editor->Undo();
    EXPECT_EQ(f.log->take(), "PSChanged Index=0 OldState=image|selected NewState=image|background|selected");
}

// When ZonesChanged arrives, the undo step and the pending flag must already be there, as a
// listener may ask for them at once.
TEST(Zones, WhoHearsOfAnEditFindsItComplete) {
    Fixture f;
    f.page->SetState(HM::PS_RECOGNISED, 0);
    BOOL can = FALSE;
    LONG kind = 0, state = 0;
    f.log->during = [&](const std::string& event) {
        if (event != "ZonesChanged")
            return;
        f.editor->GetUndoState(&can, &kind);
        f.page->GetState(&state);
        // Lets go of the fixture's reference while Create is still running. The editor has to stay
        // alive until that call returns.
        f.editor = nullptr; // in the middle of its own operation
    };
    f.editor->SetUpdateMode(0);
    EXPECT_EQ(f.create(1000, 1000, 2000, 2000), HM::HM_E_PAGENOTRECOGNISED);
    EXPECT_TRUE(can);
    EXPECT_EQ(kind, 11);
    EXPECT_TRUE(state & HM::PS_PENDING);
    f.log->during = nullptr;
    // A new editor object on the same page. The two undos below reach back to the zone that the
    // released editor made, so the undo steps aren't lost with an editor.
    f.page->GetZoneEditor(&f.editor);
    f.create(3000, 1000, 4000, 2000);
    EXPECT_EQ(f.editor->Undo(), HM::HM_E_PAGENOTRECOGNISED); // still not what was recognised
    // The first undo left one zone where recognition had seen none. This one removes it, and the
    // page is up to date again.
    EXPECT_EQ(f.editor->Undo(), S_OK);
}

// Grid positions count from the zone's own corner and not from the page's. The zone is 4000 wide
// and 2000 high, so the lines at 2000 and 1000 halve it into two columns and two rows.
TEST(Zones, TableGridByItsInterface) {
    Fixture f;
    f.create(1000, 1000, 5000, 3000, HM::ZT_TABLE);
    const auto zone = f.zone(0);
    HM::GridModParams column{1, 2000, 0, 0, 0}, row{0, 1000, 0, 0, 1};
    EXPECT_EQ(f.editor->InsertLine(zone, &column), S_OK);
    EXPECT_EQ(f.editor->InsertLine(zone, &row), S_OK);
    // The same line again changes nothing, which is reported as S_FALSE and not as an error.
    EXPECT_EQ(f.editor->InsertLine(zone, &row), S_FALSE);
    CComQIPtr<HM::ITableZone> table(zone.get());
    ASSERT_TRUE(table);
    LONG first = -1, last = -1, line = -1, index = -1;
    table->GetColLineSpanAt(2020, 500, &first, &last, &line);
    EXPECT_EQ(first, 0);
    EXPECT_EQ(last, 1);
    EXPECT_EQ(line, 1);
    HM::GridModParams lower{1, 2040, 0, 1, 1}; // only through the second row
    EXPECT_EQ(f.editor->InsertLine(zone, &lower), S_OK);
    // In the second row the new line at 2040 is the third, number 2. In the first row it doesn't
    // exist, so the same x finds the line at 2000, number 1.
    table->GetColLineSpanAt(2040, 1500, &first, &last, &line);
    EXPECT_EQ(line, 2);
    table->GetColLineSpanAt(2040, 500, &first, &last, &line);
    EXPECT_EQ(line, 1);
    table->GetRowIndex(1001, &index); // on the edge: the later one
    EXPECT_EQ(index, 1);
    f.editor->SetType(zone, HM::ZT_TEXT, 1);
    // A zone offers the table interface just as long as it is a table.
    EXPECT_FALSE(CComQIPtr<HM::ITableZone>(zone.get()));
}

// The blocks are found from top to bottom and with the right types, and the table with its four
// rows and two columns.
TEST(Zones, BlocksOfAComposedPageAreFound) {
    PageDraft draft;
    draft.text({1400, 1000, 8000, 1900}, u"Invoice", {20, true});
    draft.table({1400, 3900, 10500, 7300},
                {{u"Item", u"Sum"}, {u"Paper", u"4"}, {u"Ink", u"9"}, {u"Total", u"13"}}, {});
    draft.picture({1400, 9000, 10500, 14000});
    std::shared_ptr<store::Picture> picture;
    KernelComposePage(*draft.finish(), 150, picture);
    const auto found = KernelFindZones(*picture);
    // Ends the test on a wrong number, since the lines below index the first three entries.
    ASSERT_EQ(found.size(), 3u);
    EXPECT_EQ(found[0].type, HM::ZT_TEXT);
    EXPECT_EQ(found[1].type, HM::ZT_TABLE);
    EXPECT_EQ(found[1].grid.count(store::TableGrid::Rows), 4);
    EXPECT_EQ(found[1].grid.count(store::TableGrid::Columns), 2);
    EXPECT_EQ(found[2].type, HM::ZT_PICTURE);
}

// Nobody draws a zone exactly along the table's frame.
TEST(Zones, TheDrawnLinesOfATableAreFound) {
    PageDraft draft;
    const RECT frame{1400, 3900, 10500, 7300};
    draft.table(frame, {{u"Item", u"Sum"}, {u"Paper", u"4"}, {u"Ink", u"9"}, {u"Total", u"13"}}, {});
    std::shared_ptr<store::Picture> picture;
    KernelComposePage(*draft.finish(), 150, picture);
    // With -30 the drawn frame lies outside the zone, and with 400 well inside it. Neither may add
    // or lose a row: 4 rows by 2 columns give 8 cells each time.
    for (const int margin : {-30, 0, 60, 150, 400}) {
        const RECT zone{frame.left - margin, frame.top - margin, frame.right + margin, frame.bottom + margin};
        store::TableGrid grid(zone.right - zone.left, zone.bottom - zone.top);
        KernelFindTableLines(*picture, zone, grid);
        EXPECT_EQ(grid.count(store::TableGrid::Rows), 4) << margin;
        EXPECT_EQ(grid.cells().size(), 8u) << margin;
        // The last line is the edge of the zone, not that of the drawn frame: with a margin of 150
        // the frame is 9100 wide and the zone 9400.
        EXPECT_EQ(grid.lines(store::TableGrid::Columns).back(), zone.right - zone.left);
    }
    store::TableGrid blank(3000, 2000);
    // An empty place below the table, 3000 by 2000 like the grid. Without drawn lines the grid
    // must stay as it was made.
    KernelFindTableLines(*picture, {1400, 9000, 4400, 11000}, blank);
    EXPECT_EQ(blank, store::TableGrid(3000, 2000));
}

} // namespace
