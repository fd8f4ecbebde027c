// The workflow viewer, driven by automation and by a person.
#include "controls/workflow/viewer/ResourceIds.h"
#include "controls/workflow/viewer/WfvcTypes.h"
#include "platform/core/Machine.h"
#include "platform/dialogs/Shell.h"
#include "tests/controls/HostedControl.h"
#include "tests/toolkit/host/WorkflowRig.h"
#include "toolkit/support/Calls.h"

using platform::Robot;
using platform::Seen;

namespace {

// Shows a workflow run in the viewer and checks what a person sees and what automation reports.
// Most tests call runHalfway first, which stops a run of four steps and four input files at a
// known point. They then use the mouse at fixed pixels of the view, so the positions depend on the
// layout of a 700 by 260 window. Results come back through properties and HitTest, through the
// events the listener writes down, and through the file names caught in place of a real launch.
struct HostedWfvc : HostedControl<IWfvc> {
    HostedWfvc() : HostedControl(u"Lumeric.Wfvc", {0, 0, 700, 260}) {}
};

struct Listener final : platform::Object<IWfvcEvents> {
    // Events are joined in the order they arrive, each closed by ";", so one comparison checks
    // their kind, number and order.
    std::string heard;
    // Handed back to the control for each click on an object. VARIANT_FALSE stops what the control
    // would do next, such as opening a picture.
    VARIANT_BOOL answer = VARIANT_TRUE;
    // Starts as an empty lambda because calling a std::function without a target throws.
    std::function<void()> onObject = [] {};

    HRESULT OnWorkflowChanged() override { return hear("changed"); }
    HRESULT OnStationClicked(LONG, LONG, LONG message, LONG station, VARIANT_BOOL*) override {
        // A click sends more than one mouse message. Only the button's release is written down, so
        // one click gives one "station" entry.
        return message == LONG(WM_LBUTTONUP) ? hear("station " + std::to_string(station)) : S_OK;
    }
    HRESULT OnObjectClicked(LONG, LONG, LONG, LONG, VARIANT_BOOL* goOn) override {
        *goOn = answer;
        // Runs while the control is still inside its own click handling, which lets a test detach
        // it at that moment.
        onObject();
        return S_OK;
    }
    HRESULT OnKeyPressed(LONG, LONG, LONG, VARIANT_BOOL*) override { return S_OK; }
    HRESULT OnViewerModeChanged(EViewerMode mode) override { return hear("mode " + std::to_string(mode)); }
    HRESULT hear(const std::string& line) {
        heard += line + ";";
        return S_OK;
    }
};

struct WfvcTest : PropertyPagesTest<HostedWfvc>, WorkflowRig, platform::Launcher {
    const CComPtr<Listener> listener = new Listener;
    std::vector<std::u16string> opened;

    WfvcTest() {
        platform::setLauncher(this);
        DWORD cookie;
        // Connected before Attach, so that events raised by attaching are heard too.
        AtlAdvise(host.control, listener, IID_IWfvcEvents, &cookie);
        EXPECT_EQ(host.control->Attach(document), S_OK);
    }
    // The fixture is the launcher itself, so it has to be taken out before it is destroyed.
    ~WfvcTest() override { platform::setLauncher(nullptr); }
    // Notes the bare file name and reports success, so no program is started.
    bool launch(const platform::Launch& launch, HANDLE&) override {
        opened.push_back(platform::fileName(launch.file));
        return true;
    }

    // Waits in the zoning step, at the second page.
    void runHalfway() {
        load("load\nzone\nrecognise\nexport\n");
        // The script in second place is the one input that is not a picture. Tests rely on this
        // order: closed, row 0 is letter.png, row 1 run.sh and row 2 invoice.png.
        setInput({picture(u"letter.png"), write(u"run.sh", "#!/bin/sh"), picture(u"invoice.png"),
                  picture(u"note.png")});
        handler->Execute(EXECUTE);
        robot.pass(100);
        // Steps count from 0, so 1 is the zone step. Its first page is reported as done and the
        // run moves on to the second.
        handler->SignalStep(1, HM::UTRES_PAGEDONE);
        robot.pass(100);
    }
    Seen view() const { return GetWindow(host.own(), GW_CHILD); }
    // Rows are 20 pixels apart with the first at 93, so row 2 is at 93 + 40 = 133. labelOfRow uses
    // the same sums and must change with them.
    platform::Spot row(int index) const { return view().at(80, 93 + 20 * index); }
    std::u16string labelOfRow(int index) const {
        UINT node = 0;
        CComBSTR label;
        host.control->HitTest(80, 93 + 20 * index, nullptr, nullptr, &node);
        host.control->QueryNodeInfo(LONG(node), INFOTYPE_INFOLABEL, &label);
        // A string cannot be built from a null pointer, so a missing label becomes an empty text.
        return label ? label.m_str : u"";
    }
};

} // namespace

TEST_F(WfvcTest, ShowsARunInEveryMode) {
    runHalfway();
    EXPECT_EQ(host.get(u"StationCount"), CComVariant(4));
    EXPECT_EQ(labelOfRow(1), u"run.sh");
    host.control->ExpandAllNodes();
    // The page of letter.png now sits below it and pushes run.sh down. The label of row 1 thus
    // tells open nodes from closed ones, here and in later tests.
    EXPECT_EQ(labelOfRow(1), u"Page 1");
    robot.click(view().at(230, 30));
    // Counts through the modes, so it needs their values to follow one another without a gap.
    for (LONG mode = MD_MIXED; mode <= MD_STATION_H_COMPACT; ++mode) {
        host.put(u"ViewerMode", mode);
        robot.idle();
        Robot::save(*host.own().picture(), "workflow-viewer-" + std::to_string(mode));
    }
    // "changed" stands here once: neither a click on a station nor a new mode counts as a change
    // of the workflow.
    EXPECT_EQ(listener->heard, "changed;station 2;mode 1;mode 2;mode 3;mode 4;mode 5;");
    host.put(u"ElasticStations", yes);
    EXPECT_NEAR(host.get(u"WorkflowWidth").lVal, view().size().cx, 4);
}

TEST_F(WfvcTest, ItsStationsGrowWithTheTextsOfAFineScreen) {
    runHalfway();
    host.put(u"ViewerMode", LONG(MD_STATION_H));
    const struct {
        int dpi;
        LONG width, height, whole;
    } screens[] = {{96, 150, 63, 680}, {192, 300, 126, 1360}};
    for (const auto& screen : screens) {
        platform::changeMachine([&](platform::Machine& facts) { facts.dpi = screen.dpi; });
        EXPECT_EQ(host.get(u"StationWidth"), CComVariant(screen.width));
        EXPECT_EQ(host.get(u"StationHeight"), CComVariant(screen.height));
        EXPECT_EQ(host.get(u"WorkflowWidth"), CComVariant(screen.whole));
    }
}

TEST_F(WfvcTest, ColumnsCanBeMadeNarrowAgain) {
    runHalfway();
    host.window.MoveWindow(0, 0, 400, 260);
    // The drag ends far outside the window, which is only 400 wide, so the control has to follow
    // the mouse beyond its edge.
    robot.drag({view().at(170, 200), view().at(900, 200)});
    const LONG widest = host.get(u"StationWidth").lVal;
    // The first column's line lies 20 pixels right of its width: at 170 for 150, and so at widest
    // + 20 now. Dragging it back to 170 must give 150 again.
    robot.drag({view().at(widest + 20, 200), view().at(170, 200)});
    EXPECT_GT(widest, 300);
    EXPECT_EQ(host.get(u"StationWidth"), CComVariant(150));
}

TEST_F(WfvcTest, ADraggedColumnLineFollowsTheMouseAlsoAtTheEnd) {
    runHalfway();
    host.window.MoveWindow(0, 0, 400, 260);
    for (int i = 0; i < 2; ++i)
        robot.click(view().at(395, 20)); // scrolls
    robot.press(view().at(226, 200));
    for (const LONG x : {196, 166, 256}) {
        robot.move(view().at(x, 200));
        EWFVHitTestResult hit{};
        UINT station = 0;
        host.control->HitTest(x, 200, &hit, &station, nullptr);
        EXPECT_EQ(std::pair(hit, station), std::pair(WFVHT_ON_STATION_GRIPPER, 3u)) << x;
    }
    robot.release();
    // The line held is the third one, so three columns share the way it went: from 226 to 256 is
    // 30 pixels, 10 for each, and 150 becomes 160.
    EXPECT_EQ(host.get(u"StationWidth"), CComVariant(160));
}

TEST_F(WfvcTest, ADoubleClickOpensPicturesAndNothingElse) {
    runHalfway();
    robot.doubleClick(row(0));
    robot.doubleClick(row(1));
    // Set only after the script's row, so that the script is refused by the control itself. The
    // third row is a picture and stays shut because of the listener's answer.
    listener->answer = VARIANT_FALSE;
    robot.doubleClick(row(2));
    EXPECT_EQ(opened, std::vector<std::u16string>{u"letter.png"});
}

TEST_F(WfvcTest, TheObjectMenuExpandsAndExplains) {
    runHalfway();
    robot.next(Robot::Menu, [&](Seen menu) { robot.click(menu.row(u"Show Details")); });
    robot.rightClick(row(1));
    POINT pointer;
    GetCursorPos(&pointer);
    robot.move(POINT{pointer.x + 1, pointer.y});
    EXPECT_NE(robot.tip().find(folder.file(u"run.sh")), std::u16string::npos);
    robot.next(Robot::Menu, [&](Seen menu) { robot.click(menu.row(u"Expand")); });
    robot.rightClick(row(0));
    EXPECT_EQ(labelOfRow(1), u"Page 1");

    // The document goes away in the middle of the click on an object. The control must get through
    // the rest of that click, and Reload then finds nothing attached.
    listener->onObject = [&] { host.control->Detach(); };
    robot.rightClick(row(0));
    EXPECT_EQ(host.control->Reload(), E_FAIL);
}

TEST_F(WfvcTest, AReloadLeavesOpenNodesOpen) {
    runHalfway();
    host.control->ExpandAllNodes();
    EXPECT_EQ(host.control->Reload(), S_OK);
    EXPECT_EQ(labelOfRow(1), u"Page 1");
    handler->StopWorkflow(0);
    robot.pass(100);
    // Open nodes are kept for a reload of the same run only. A new run starts with its nodes
    // closed, so row 1 is the script again.
    runHalfway();
    EXPECT_EQ(labelOfRow(1), u"run.sh");
}

TEST_F(WfvcTest, AFailedReloadKeepsTheDescriptionAndForeignNumbersAreIgnored) {
    runHalfway();
    // Makes the reload fail on the way. Its code must come back unaltered, and the double click
    // further down shows that the old description is still in use.
    toolkit::failCall("HM::IPropertyStore::GetObject", E_ABORT, 1);
    EXPECT_EQ(host.control->Reload(), E_ABORT);
    // Messages from the range left to applications, sent with a number the control never gave out.
    // SendMessage returns after they are handled, so the double click meets whatever they left
    // behind.
    for (const UINT message : {0x80C8, 0x80C9, 0x80CB})
        SendMessage(host.own(), message, 0x1234, 0);
    robot.doubleClick(row(0));
    EXPECT_EQ(opened.size(), 1u);
    EXPECT_EQ(host.control->Clear(), S_OK);
    EXPECT_EQ(host.get(u"StationCount"), CComVariant(0));
}

TEST_F(WfvcTest, PropertiesAndColoursAreStored) {
    host.put(u"ViewBKClr", ULONG(RGB(1, 2, 3)));
    std::vector<uint8_t> bytes = saved(host.control);
    ASSERT_EQ(bytes.size(), 232u);
    // A colour is stored with its lowest byte first, which for RGB puts red in front: 1, 2, 3 and
    // a zero.
    EXPECT_EQ(std::vector(bytes.begin() + 28, bytes.begin() + 40),
              (std::vector<uint8_t>{1, 2, 3, 0, 5, 0, 0, 0, 1, 1, 0, 0}));
    bytes[22] = bytes[23] = 0; // locks the mode

    HostedWfvc other;
    EXPECT_EQ(CComQIPtr<IPersistStreamInit>(other.control)->Load(platform::makeStream(bytes)), S_OK);
    // Saving what was loaded gives the same bytes, the lock included, although the lock then keeps
    // automation from changing the mode.
    EXPECT_EQ(saved(other.control), bytes);
    EXPECT_EQ(other.control->put_ViewerMode(MD_STATION_V), E_ACCESSDENIED);
    // As long as nothing is attached that is reported first. The null pointer is only complained
    // about after Attach.
    EXPECT_EQ(other.control->get_StationCount(nullptr), E_FAIL);
    other.control->Attach(document);
    EXPECT_EQ(other.control->get_StationCount(nullptr), E_INVALIDARG);
    robot.idle();
    EXPECT_EQ(Seen(GetWindow(other.own(), GW_CHILD)).pixel(5, 5), RGB(1, 2, 3));
    // Starts as false so that a call that leaves it alone cannot pass. The arrows were given no
    // colour, and that must survive storing and loading.
    VARIANT_BOOL automatic = VARIANT_FALSE;
    CComQIPtr<IHWfvcColorHelper>(other.control)->IsColorAuto(DISPID_WFVC_ARROWCLR, &automatic);
    EXPECT_EQ(automatic, VARIANT_TRUE);
}

TEST_F(WfvcTest, ItsPagesChangeLayoutAndColours) {
    inFrame([&](Seen frame) {
        EXPECT_FALSE(frame.item(IDC_WFVGENERAL_NOLABELS).enabled());
        robot.choose(frame.item(IDC_WFVGENERAL_LAYOUT), u"Stations in a column");
        // The box can be used only once a column layout is chosen. Both controls feed one
        // property: column and no labels together give MD_STATION_V_NOLABEL.
        robot.click(frame.item(IDC_WFVGENERAL_NOLABELS));
        Robot::save(*frame.picture(), "workflow-general-page");
        robot.click(frame.child(u"SysTabControl32").row(u"Color"));
        robot.click(frame.item(IDC_WFVCOLOR_LIST).row(u"Arrows"));
        robot.choose(frame.item(IDC_WFVCOLOR_FIRST), u"Red");
        Robot::save(*frame.picture(), "workflow-colour-page");
        robot.click(frame.item(IDOK));
    });
    EXPECT_EQ(host.get(u"ViewerMode"), CComVariant(LONG(MD_STATION_V_NOLABEL)));
    EXPECT_EQ(host.get(u"ArrowClr"), CComVariant(ULONG(RGB(255, 0, 0))));
}

TEST_F(WfvcTest, AColourThatIsAutomaticAgainIsShownAtOnce) {
    const auto background = [&] { return view().pixel(600, 200); };
    robot.idle();
    // The automatic colour is read from the screen before any change, so the test does not depend
    // on a particular value.
    const COLORREF former = background();
    inFrame([&](Seen frame) {
        // No row of the colour list is selected first, so this changes the row the page opens
        // with, which has to be the one for the background.
        const auto choose = [&](const char16_t* colour) {
            robot.choose(frame.item(IDC_WFVCOLOR_SECOND), colour);
            robot.click(frame.item(ID_APPLY_NOW));
            robot.idle();
        };
        robot.click(frame.child(u"SysTabControl32").row(u"Color"));
        choose(u"Red");
        EXPECT_EQ(background(), RGB(255, 0, 0));
        choose(u"Automatic");
        EXPECT_EQ(background(), former);
        choose(u"Red");
        // Unlike a choice, the reset shows without Apply: the background is checked before OK is
        // clicked.
        robot.click(frame.item(IDC_WFVCOLOR_RESET));
        robot.idle();
        EXPECT_EQ(background(), former);
        robot.click(frame.item(IDOK));
    });
}
