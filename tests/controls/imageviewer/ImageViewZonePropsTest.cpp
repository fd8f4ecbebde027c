// Commands on the kind and the properties of zones: what each changes, when it is enabled and checked.
#include "tests/controls/imageviewer/ImageViewRig.h"

namespace {

// Zone 0 is text, 1 a picture and 2 a table, one below the other without touching. They are drawn
// before the view is attached, so no zone is active or selected when a test begins.
class ImageViewZoneProps : public ImageViewTest {
protected:
    ImageViewZoneProps() {
        pages.add(1000, 1000);
        pages.draw({1000, 1000, 5000, 3000}, HM::ZT_TEXT);
        pages.draw({1000, 4000, 5000, 6000}, HM::ZT_PICTURE);
        pages.draw({1000, 7000, 5000, 9000}, HM::ZT_TABLE);
        frame.attach(pages);
        frame.take();
    }
    // Takes at least one position, since the last one is read without a check. Making it current
    // deselects the others, so the rest are marked afterwards; the log is emptied of the news this
    // causes.
    void select(std::initializer_list<int> positions) {     // the last one is the active zone
        frame.view->SetCurrentZone(*(positions.end() - 1)); // it alone
        for (const int position : positions)
            pages.zone(position)->ModifyState(HM::ZS_SELECTED, 0);
        frame.take();
    }
    // "x" enabled, "v" checked, "X" both, "-" neither.
    std::string states(int first, int last) {
        std::string text;
        // One letter for each id, so the commands from first to last must have consecutive
        // numbers.
        for (int id = first; id <= last; ++id) {
            const auto state = frame.state(UINT(id));
            // Unchecked (0) and never set (-1) look the same here.
            text += state.check == 1 ? (state.enabled ? 'X' : 'v') : (state.enabled ? 'x' : '-');
        }
        return text;
    }
    // Asks the zone for the interface that the getter belongs to, so one helper reads general and
    // special properties. The result is -1 when the zone is missing or lacks that interface.
    template <class Object>
    LONG get(int position, HRESULT (Object::*getter)(LONG*)) {
        LONG value = -1;
        CComQIPtr<Object> object(pages.zone(position).get());
        if (object)
            (object.p->*getter)(&value);
        return value;
    }

    ViewFrame frame;
};

TEST_F(ImageViewZoneProps, EachCommandSetsItsValue) {
    // The rows run one after another on the same zone, so their order counts: the id that stands
    // for nothing must leave the 0x4000 of the row above.
    const struct {
        int command;
        HRESULT (HM::IZone::*getter)(LONG*);
        LONG value;
    } cases[] = {
        {ID_IVC_ZONE_CHG_IGNORE, &HM::IZone::GetType, HM::ZT_IGNORE},
        {ID_IVC_ZONE_CHG_LEFTVERTICALTEXT, &HM::IZone::GetType, HM::ZT_LEFTVERTICAL},
        {ID_IVC_ZONE_CHG_FORM, &HM::IZone::GetType, HM::ZT_FORM},
        {ID_IVC_ZONE_CHG_HORIZONTALTEXT, &HM::IZone::GetType, HM::ZT_TEXT},
        {ID_IVC_ZONE_FILLMETH_ASIAN, &HM::IZone::GetFilling, 0x4000},
        {ID_IVC_ZONE_FILLMETH_ASIAN + 1, &HM::IZone::GetFilling, 0x4000}, // stands for nothing
        {ID_IVC_ZONE_FILLMETH_NOOCR, &HM::IZone::GetFilling, 0x8000},
        {ID_IVC_RECMODULE_GENERAL, &HM::IZone::GetRecModule, 0x400},
        {ID_IVC_RECMODULE_OTHER_B, &HM::IZone::GetRecModule, 0x100},
    };
    select({0});
    for (const auto& c : cases) {
        frame.run(UINT(c.command));
        EXPECT_EQ(get(0, c.getter), c.value) << c.command;
    }
}

// With recognition after each edit switched on, a command on a recognised page first brings the
// question. Yes lets the edit through and asks for recognition of page 0; afterwards the view is
// back to collecting.
TEST_F(ImageViewZoneProps, AnEditIsMadeOnAPageThatNeedsRecognition) {
    select({0});
    pages[0].state |= HM::PS_RECOGNISED;
    frame.run(ID_IVC_PROCESS_CMDS);
    frame.take();
    EXPECT_EQ(frame.state(ID_IVC_PROCESS_CMDS).check, 1);
    robot.next(Robot::MessageBox, [&](Seen box) { robot.click(box.item(IDYES)); });
    frame.run(ID_IVC_ZONE_CHG_FORM);
    EXPECT_EQ(get(0, &HM::IZone::GetType), HM::ZT_FORM);
    // Searched for rather than compared, because the log also holds the news of the changed zone.
    EXPECT_NE(frame.take().find("enter; leave; recognise 0"), std::string::npos);
    EXPECT_EQ(frame.state(ID_IVC_COLLECT_CMDS).check, 1);
}

TEST_F(ImageViewZoneProps, StatesFollowTheSelection) {
    const int first = ID_IVC_ZONE_CHG_PROCESS, last = ID_IVC_ZONE_CHG_RIGHTVERTICALTEXT;
    EXPECT_EQ(states(first, last), "----------"); // no active zone
    select({0});
    // Two entries are checked for a text zone: the third and the fourth both describe it.
    EXPECT_EQ(states(first, last), "xxXXxxxxxx");
    EXPECT_EQ(states(ID_IVC_ZONE_FILLMETH_DEFAULT, ID_IVC_ZONE_FILLMETH_DRAFTDOT9), "Xxx");
    // Table commands are neither enabled nor checked on a text zone.
    EXPECT_EQ(states(ID_IVC_TABLE_GRID_NONE, ID_IVC_TABLE_GRID_DOUBLE), "---");
    select({0, 1}); // text and a picture
    // The checks of a mixed selection add up: the picture adds the seventh to those of text.
    EXPECT_EQ(states(first, last), "xxXXxxXxxx");
    // One picture in the selection is enough to disable the recognition modules; the first stays
    // checked.
    EXPECT_EQ(states(ID_IVC_RECMODULE_AUTO, ID_IVC_RECMODULE_ASIAN), "v--");
    select({2});
    EXPECT_EQ(states(ID_IVC_TABLE_BORDER_NONE, ID_IVC_TABLE_BORDER_DOUBLE), "xXx");
    frame.run(ID_IVC_TABLE_BORDER_DOUBLE);
    EXPECT_EQ(states(ID_IVC_TABLE_BORDER_NONE, ID_IVC_TABLE_BORDER_DOUBLE), "xxX");
    EXPECT_EQ(states(ID_IVC_TABLE_GRID_NONE, ID_IVC_TABLE_GRID_DOUBLE), "xXx"); // as it was
    frame.workflowRuns = true;
    // A running workflow disables the commands, but the check still shows that the zone is a
    // table.
    EXPECT_EQ(states(first, last), "-----v----");
    frame.isInZoning = true;
    // A page in zoning may be edited although the workflow runs.
    EXPECT_EQ(states(first, last), "xxxxxXxxxx");
    frame.view->EnableChange(FALSE);
    // EnableChange(FALSE) outweighs the zoning.
    EXPECT_EQ(states(first, last), "-----v----");
}

TEST_F(ImageViewZoneProps, ContentIsChosenByKindsOfCharacters) {
    // The content is a set of bits. A single kind is toggled: 0 becomes 0x1 and then 0 again. The
    // groups replace what was there: 0x18 becomes 0x27. Choosing a group that is already set gives
    // 0x1F, as 0x21 does with NUM. ALL clears 0x1F to 0 and turns anything else here into 0x3F.
    const struct {
        LONG before;
        int command;
        LONG after;
    } cases[] = {
        {0, ID_IVC_ZONE_FILTER_DIGIT, 0x1},       {0x1, ID_IVC_ZONE_FILTER_DIGIT, 0},
        {0x1F, ID_IVC_ZONE_FILTER_ALL, 0},        {0x20, ID_IVC_ZONE_FILTER_ALL, 0x3F},
        {0x18, ID_IVC_ZONE_FILTER_APHANUM, 0x27}, {0x27, ID_IVC_ZONE_FILTER_APHANUM, 0x1F},
        {0, ID_IVC_ZONE_FILTER_NUM, 0x21},        {0x21, ID_IVC_ZONE_FILTER_NUM, 0x1F},
        {0x27, ID_IVC_ZONE_FILTER_NUM, 0x21},     {0x3F, ID_IVC_ZONE_FILTER_DEFAULT, 0},
    };
    select({0});
    for (const auto& c : cases) {
        // Sets the starting value past the command, so no row depends on the result of the one
        // before.
        pages.editor()->SetContent(pages.zone(0), c.before, 0);
        frame.run(UINT(c.command));
        EXPECT_EQ(get(0, &HM::IZone::GetContent), c.after) << c.command << " on " << c.before;
    }
    // The first letter is the default, checked for 0. The second to the seventh follow the bits
    // 0x1 to 0x20, and the last three stand for 0x1F, 0x27 and 0x21 as a whole. So 0x21 checks the
    // second, the seventh and the tenth.
    const struct {
        LONG content;
        const char* states;
    } shown[] = {{0, "Xxxxxxxxxx"}, {0x1F, "xXXXXXxXxx"}, {0x27, "xXXXxxXxXx"}, {0x21, "xXxxxxXxxX"}};
    for (const auto& c : shown) {
        pages.editor()->SetContent(pages.zone(0), c.content, 0);
        EXPECT_EQ(states(ID_IVC_ZONE_FILTER_DEFAULT, ID_IVC_ZONE_FILTER_NUM), c.states);
    }
    select({1}); // a picture has no characters
    EXPECT_EQ(states(ID_IVC_ZONE_FILTER_DEFAULT, ID_IVC_ZONE_FILTER_NUM), "v---------");
}

TEST_F(ImageViewZoneProps, OnlyWhatFitsBecomesATable) {
    // The overlap, 4000 to 5000 by 2000 to 3000, is taken from the new zone's upper left corner,
    // which leaves an L. A form may have such a shape, a table may not.
    pages.draw({4000, 2000, 7000, 3500}); // the first zone keeps its corner: this one isn't a rectangle
    select({3});
    EXPECT_FALSE(frame.state(ID_IVC_ZONE_CHG_TABLE).enabled);
    EXPECT_TRUE(frame.state(ID_IVC_ZONE_CHG_FORM).enabled);
    pages.editor()->DeleteSelected(pages.zone(0), 1);
    // Without zone 0 the later zones move up by one: the one drawn last was 3 and is now 2.
    select({2});
    EXPECT_TRUE(frame.state(ID_IVC_ZONE_CHG_TABLE).enabled);
}

TEST_F(ImageViewZoneProps, BackgroundIsProcessedOrIgnored) {
    EXPECT_EQ(states(ID_IVC_SPB, ID_IVC_SIB), "Xx");
    select({0});
    // The command concerns the whole page and not the selected zone; it also clears the selection.
    frame.run(ID_IVC_SIB);
    EXPECT_EQ(states(ID_IVC_SPB, ID_IVC_SIB), "xX");
    EXPECT_EQ(pages.selected(), "");
}

// Just one tool is in hand at a time, over both groups: choosing to draw a table puts the column
// tool away.
TEST_F(ImageViewZoneProps, ToolsAreChosenAndPutAway) {
    const int first = ID_IVC_TABLE_SET, last = ID_IVC_TABLE_MOVELINE;
    EXPECT_EQ(states(first, last), "xxxxx");
    frame.run(ID_IVC_TABLE_INS_COL);
    EXPECT_EQ(states(first, last), "xxxXx");
    frame.run(ID_IVC_ZONE_DRW_TABLE);
    EXPECT_EQ(states(first, last), "xxxxx");
    EXPECT_EQ(states(ID_IVC_ZONE_DRW_IGNORE, ID_IVC_ZONE_DRW_RIGHTVERTICALTEXT), "xxxxxxXxxxxx");
    frame.view->EnableCreate(FALSE);
    // The table tool in hand may no longer be used, so the view falls back to the ninth one, which
    // stays enabled.
    EXPECT_EQ(states(ID_IVC_ZONE_DRW_IGNORE, ID_IVC_ZONE_DRW_RIGHTVERTICALTEXT), "--------Xx--");
    frame.run(ID_IVC_TABLE_SET);
    frame.view->EnableChange(FALSE);
    // The same fallback, this time from a table tool: its whole group is now disabled.
    EXPECT_EQ(states(ID_IVC_ZONE_DRW_IGNORE, ID_IVC_ZONE_DRW_RIGHTVERTICALTEXT), "--------X---");
    EXPECT_EQ(states(first, last), "-----");
}

// ---- all zones, undo --------------------------------------------------------------------------------------

TEST_F(ImageViewZoneProps, SelectsAndRemovesAllZones) {
    select({1});
    frame.run(ID_IVC_ZONE_SELECT_ALL);
    EXPECT_EQ(pages.selected(), "0 1 2");
    // Selecting all keeps the active zone, and with nothing left to select the command is
    // disabled.
    EXPECT_EQ(frame.view->GetCurrentZone(), 1);
    EXPECT_FALSE(frame.state(ID_IVC_ZONE_SELECT_ALL).enabled);
    select({1});
    // The next step must remove zones that aren't selected too, so it has to start with just one
    // selected.
    ASSERT_EQ(pages.selected(), "1");
    frame.run(ID_IVC_ZONE_REMOVE_ALL);
    EXPECT_FALSE(pages.zone(0));
    EXPECT_FALSE(frame.state(ID_IVC_ZONE_REMOVE_ALL).enabled);
    EXPECT_EQ(frame.state(ID_IVC_UNDO).text, CString(u"&Undo Remove Zones\tCtrl+Z"));
    frame.run(ID_IVC_UNDO);
    EXPECT_TRUE(pages.zone(2));
    // Undo brings back the zones but not their selection.
    EXPECT_EQ(pages.selected(), "");
    // Redo is reachable under two ids: this one carries the text and is run, the other is checked
    // below.
    EXPECT_EQ(frame.state(ID_EDIT_REDO).text, CString(u"&Redo Remove Zones\tCtrl+Y"));
    frame.run(ID_EDIT_REDO);
    EXPECT_FALSE(pages.zone(0));
    EXPECT_FALSE(frame.state(ID_IVC_REDO).enabled);
}

TEST_F(ImageViewZoneProps, TellsWhatHasChangedAndSelectsIt) {
    pages.editor()->SetType(pages.zone(1), HM::ZT_FORM, 1);
    // The news before the edit comes first, then the new active zone, then what has changed. The
    // view selects the zone although the edit was not its own.
    EXPECT_EQ(frame.take(), "changing; active 1; changed 1 by 16");
    EXPECT_EQ(pages.selected(), "1");
    select({0, 2});
    frame.run(ID_IVC_ZONE_CHG_TEXT); // only the table is another kind
    // Zone 0 was text already, so nothing changes there and the selection shrinks to the zone that
    // did.
    EXPECT_EQ(pages.selected(), "2");
    select({0});
    pages.add(100, 100);
    pages.draw({100, 100, 500, 500}, HM::ZT_TEXT, 1);
    // The notice before the edit comes for other pages too; the active zone and the selection here
    // stay as they are.
    EXPECT_EQ(frame.take(), "changing"); // on another page
    EXPECT_EQ(pages.selected(), "0");
    // An event that names no zone leaves none active and clears the selection.
    HM::fire(pages.model().root, "DocMan", "ZonesChanged", {{"Page", CComPtr<IUnknown>(pages.page(0))}});
    EXPECT_EQ(frame.take(), "active none; changed none by 0");
    EXPECT_EQ(pages.selected(), "");
    select({0});
    pages.editor()->DeleteSelected(pages.zone(0), 1); // by somebody else
    EXPECT_EQ(frame.take(), "changing; active none; changed none by 2");
    // Without an active zone the default stays checked but can't be chosen.
    EXPECT_EQ(states(ID_IVC_ZONE_FILTER_DEFAULT, ID_IVC_ZONE_FILTER_DIGIT), "v-");
}

} // namespace
