// The page list in a window of its own, on a document whose pages are named by letters.
#pragma once

#include "controls/docmanager/pagelist/DmcTypes.h"
#include "controls/docmanager/pagelist/ResourceIds.h"
#include "tests/controls/thumbnails/HostedTvc.h"
#include "toolkit/store/PageText.h"

// Where a column stands while all are shown in their usual order.
constexpr int columnOf(DMLVCOLUMN id) { return id - DMLV_CPAGE; }

class HostedDmc : public HostedControl<IDmc> {
public:
    HostedDmc() : HostedControl(u"Lumeric.Dmc", {0, 400, 800, 600}) {}

    Seen list() const { return own().item(IDC_DMC_LIST); }
    Spot row(int index) const { return list().cellAt(index, columnOf(DMLV_CSTATUS)); }
    Spot above(int index) const { return POINT{row(index).onScreen().x, row(index).onScreen().y - 4}; }
    std::u16string cell(int row, DMLVCOLUMN id) const { return list().cell(row, columnOf(id)); }
    std::string names() const {
        std::u16string notes;
        for (size_t i = 0; i + 1 < list().rows().size(); ++i)
            notes += cell(int(i), DMLV_CNOTE);
        return platform::toUtf8(notes);
    }
    bool enabled(DMCCOMMAND command) const {
        VARIANT_BOOL checked, enabled = VARIANT_FALSE;
        EXPECT_EQ(control->GetCommandState(command, &checked, &enabled), S_OK);
        return enabled == VARIANT_TRUE;
    }
};

// Drags from `from` along `way`, and drops at its end. Each place is looked up when its turn comes.
inline void dragPages(Robot& robot, const Spot& from, const std::vector<std::function<Spot()>>& way) {
    const auto start = [&] { robot.move(POINT{from.onScreen().x + 8, from.onScreen().y}); };
    const bool inList = Seen(WindowFromPoint(from)).className() == u"SysListView32";
    if (inList) // which follows the mouse in a loop of its own from the press on
        robot.next(Robot::Capture, start);
    robot.next(Robot::Drag, [&] {
        for (const auto& place : way) {
            const POINT point = place();
            robot.move(POINT{point.x + 1, point.y});
            robot.move(point);
        }
        robot.release();
    });
    robot.pass(1000); // or it would be the second press of a double click
    robot.press(from);
    if (!inList)
        start();
    robot.idle();
}

struct PageListTest : testing::Test {
    Robot robot;
    RegisteredLibrary library;
    const CComPtr<IHApplication> application = CreateHostApplication();
    Pages pages{"ABCDE", application};
    HostedDmc dmc;

    void SetUp() override {
        ASSERT_EQ(dmc.control->Attach(pages.host), S_OK);
        robot.idle();
    }
    void run(DMCCOMMAND command) {
        EXPECT_EQ(dmc.control->ExecuteCommand(command), S_OK);
        robot.idle();
    }
};
