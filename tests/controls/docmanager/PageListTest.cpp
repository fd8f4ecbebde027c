// What the page list shows, and what a person does with it.
#include "tests/controls/docmanager/HostedDmc.h"

namespace {

using Rows = std::vector<std::u16string>;
using Indexes = std::vector<int>;
using PageList = PageListTest;

TEST_F(PageList, ShowsEachPageAndTheTotals) {
    EXPECT_EQ(dmc.list().rows(), (Rows{u"1 (current)", u"2", u"3", u"4", u"5", u"Total"}));
    EXPECT_EQ(dmc.cell(1, DMLV_CSTATUS), u"Acquired");
    EXPECT_EQ(dmc.cell(1, DMLV_CIMAGESIZE), u"20x30");
    EXPECT_EQ(dmc.cell(1, DMLV_CIMAGERESOLUTION), u"300, 300");
    EXPECT_EQ(dmc.cell(1, DMLV_CACCURACY), u"");

    for (const int index : {1, 3}) {
        pages[index].recognitionTime = 1250;
        pages.model().setText(pages[index], std::make_shared<store::PageText>(), 0);
    }
    EXPECT_EQ(dmc.cell(1, DMLV_CSTATUS), u"Recognized");
    EXPECT_EQ(dmc.cell(1, DMLV_CRECOGNITIONTIME), u" 1.250");
    EXPECT_EQ(dmc.cell(5, DMLV_CRECOGNITIONTIME), u" 2.500");
    pages.model().remove({pages.model().data.at(1)});
    EXPECT_EQ(dmc.cell(4, DMLV_CRECOGNITIONTIME), u" 1.250");
}

TEST_F(PageList, FollowsPagesThatComeMoveAndGo) {
    pages.add('X', 2);
    EXPECT_EQ(dmc.names(), "ABXCDE");
    pages.model().move({pages.model().data.at(0)}, 4);
    EXPECT_EQ(dmc.names(), "BXCADE");
    EXPECT_EQ(dmc.list().cell(3, 0), u"4 (current)");
    pages.select("XD");
    pages.model().removeSelected();
    EXPECT_EQ(dmc.names(), "BCAE");
    run(DMC_UNDO);
    EXPECT_EQ(dmc.names(), pages.names());
    pages.model().remove(pages.model().data.pages);
    EXPECT_EQ(dmc.list().rows(), Rows());
    pages.add('Y', 0);
    EXPECT_EQ(dmc.list().rows(), (Rows{u"1 (current)", u"Total"}));
}

TEST_F(PageList, SharesSelectionAndActivePageWithTheThumbnails) {
    HostedTvc tvc;
    tvc.control->Attach(pages.host);
    robot.click(dmc.row(1));
    robot.click(dmc.row(3), {VK_SHIFT});
    robot.click(dmc.row(2), {VK_CONTROL});
    EXPECT_EQ(pages.selected(), "BD");
    robot.click(dmc.row(5)); // the totals
    EXPECT_EQ(dmc.list().selection(), (Indexes{1, 3}));

    robot.doubleClick(dmc.row(4));
    EXPECT_EQ(pages.viewed(), "E");
    EXPECT_EQ(pages.selected(), "E");
    robot.key(VK_UP);
    robot.key(VK_RETURN);
    EXPECT_EQ(pages.viewed(), "D");

    robot.click(tvc.tile(1));
    robot.click(tvc.tile(2), {VK_CONTROL});
    EXPECT_EQ(pages.selected(), "BC");
    EXPECT_EQ(dmc.list().selection(), (Indexes{1, 2}));
    pages.model().goTo(0, false);
    EXPECT_EQ(dmc.list().cell(0, 0), u"1 (current)");
    EXPECT_EQ(dmc.list().cell(3, 0), u"4");
    EXPECT_EQ(dmc.list().selection(), Indexes{0});
}

TEST_F(PageList, TheTotalsRowIsNeverSelected) {
    robot.click(dmc.row(3));
    robot.key(VK_END, {VK_SHIFT});
    EXPECT_EQ(dmc.list().selection(), (Indexes{3, 4}));
    EXPECT_EQ(pages.selected(), "DE");
}

TEST_F(PageList, NotesAreEditedInPlace) {
    const Spot note = dmc.list().cellAt(2, columnOf(DMLV_CNOTE));
    robot.click(note);
    robot.pass(1000);
    robot.click(note);
    ASSERT_EQ(robot.focus().className(), u"Edit");
    robot.type(u"Cover");
    robot.click(dmc.row(0));
    EXPECT_TRUE(pages[2].note.ends_with(u"Cover"));
    EXPECT_EQ(dmc.cell(2, DMLV_CNOTE), pages[2].note);
}

TEST_F(PageList, NotesAreEditedInTheirDialog) {
    robot.click(dmc.row(1));
    const std::u16string note(120, u'n');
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
    EXPECT_EQ(dmc.cell(1, DMLV_CNOTE), note.substr(0, 97) + u"...");
}

TEST_F(PageList, ColumnsAreChosenOrderedAndSized) {
    robot.next(Robot::Dialog, IDD_DMC_CUSTOMIZE, [&](Seen dialog) {
        const Seen columns = dialog.item(IDC_DMC_CUSTOMIZE_LIST);
        EXPECT_FALSE(dialog.item(IDC_DMC_CUSTOMIZE_UP).enabled());
        robot.click(columns.box(u"Characters"));
        robot.click(columns.row(u"Status"));
        robot.click(dialog.item(IDC_DMC_CUSTOMIZE_DOWN));
        robot.click(dialog.item(IDC_DMC_CUSTOMIZE_DOWN));
        robot.doubleClick(dialog.item(IDC_DMC_CUSTOMIZE_WIDTH));
        robot.type(u"90");
        robot.click(dialog.item(IDOK));
    });
    run(DMC_CUSTOMIZE);
    EXPECT_EQ(dmc.get(u"ShowCharacters"), no);
    EXPECT_EQ(dmc.get(u"OrderStatus").lVal, 4);
    EXPECT_EQ(dmc.get(u"WidthStatus").lVal, 90);
    EXPECT_EQ(dmc.list().cell(0, 2), u"Acquired");

    const POINT divider = dmc.list().divider(2);
    robot.drag({divider, POINT{divider.x + 30, divider.y}});
    EXPECT_EQ(dmc.get(u"WidthStatus").lVal, 120);
}

TEST_F(PageList, DraggingReorders) {
    robot.click(dmc.row(0));
    robot.click(dmc.row(2), {VK_CONTROL});
    dragPages(robot, dmc.row(2), {[&] { return dmc.above(4); }});
    EXPECT_EQ(pages.names(), "BDACE");
    EXPECT_EQ(dmc.names(), "BDACE");
    run(DMC_UNDO);
    EXPECT_EQ(dmc.names(), "ABCDE");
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
    EXPECT_EQ(dmc.names(), "EADBCD");
    EXPECT_FALSE(dmc.enabled(DMC_EDIT_PASTE));
}

TEST_F(PageList, TheContextMenuRunsCommands) {
    robot.next(Robot::Menu, [&](Seen menu) { robot.click(menu.row(u"Invert Selection")); });
    robot.rightClick(dmc.row(1));
    EXPECT_EQ(pages.selected(), "ACDE");
}

} // namespace
