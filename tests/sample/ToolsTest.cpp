// The scanner's settings and the small controls, from the sample's menu.
#include "controls/scanner/ResourceIds.h"
#include "controls/workflow/bar/BarItems.h"
#include "editor/proofing/charmap/ResourceIds.h"
#include "tests/sample/SampleRig.h"
#include "toolkit/kernel/RecognitionSettings.h"

namespace {

struct Tools : SampleRig {
    template <class Lines>
    void inDialog(const std::u16string& line, Lines lines) {
        robot.next(Robot::Menu, [=, this](Seen menu) { robot.click(menu.row(line)); });
        robot.next(Robot::Dialog, [&](Seen dialog) {
            lines(dialog);
            robot.click(dialog.item(IDOK));
        });
        robot.key('O', {VK_MENU});
        robot.idle();
    }
};

TEST_F(Tools, TheWorkflowBarScansAsTheSettingsWindowSays) {
    open();
    const Seen bar = pane(Place::WorkflowBar);
    robot.choose(bar.item(IDC_SOURCEBOX), u"Scan Color");
    inDialog(u"Scanner Settings...", [&](Seen sheet) {
        robot.choose(sheet.item(IDC_SPC_RESOLUTION), u"100 dpi");
        robot.key(VK_TAB, {VK_CONTROL});
        robot.choose(sheet.item(IDC_SPC_COLORMODE), u"Black and white");
        robot.doubleClick(sheet.item(IDC_SPC_BOTTOM));
        robot.type(u"50");
    });
    EXPECT_EQ(bar.item(IDC_SOURCEBOX).text(), u"Scan Black and White");
    robot.click(bar.item(IDC_SOURCEBUTTON));
    robot.idle();
    waitForTheRun();
    const store::Picture& page = *StoreOf(session.document)->data.pages.at(0)->picture;
    EXPECT_EQ(std::tuple(page.width(), page.height(), page.xDpi, page.depth()), std::tuple(827, 585, 100, 1));
}

TEST_F(Tools, TheKeyboardReachesMenusAndPanesFromAFloatingControl) {
    open();
    choose('W', u"Show Viewer");
    ASSERT_NE(GetActiveWindow(), window->m_hWnd);
    choose('W', u"Two-Step Bar");
    EXPECT_EQ(window->bar.Mode(), WBC_MODE_1_23);
    robot.key(VK_F6);
    EXPECT_TRUE(window->IsChild(GetFocus()));
}

TEST_F(Tools, TheExportFormatHoldsForTheNextSession) {
    open();
    inDialog(u"Export Format...", [&](Seen dialog) { robot.key('R', {VK_MENU}); });
    EXPECT_EQ(std::u16string(Session().ExportFormat()), HM::CONVERTER_RTF);
}

TEST_F(Tools, TheFontsChosenHoldForOpenDocumentsAndNewOnes) {
    constexpr int installedList = 100;
    open();
    inDialog(u"Fonts...", [&](Seen dialog) { robot.doubleClick(dialog.item(installedList).row(u"Arial")); });
    session.NewDocument();
    inDialog(u"Fonts...",
             [&](Seen dialog) { robot.doubleClick(dialog.item(installedList).row(u"Courier New")); });
    session.NewDocument();
    for (const auto& document : session.Documents())
        EXPECT_EQ(KernelFontNames(StoreOf(document)->data.settingsId),
                  (std::vector<std::u16string>{u"Arial", u"Courier New"}));
}

TEST_F(Tools, TheCharactersAreSeenWhenTheirWindowOpens) {
    open();
    choose('O', u"Characters...");
    robot.idle();
    EXPECT_EQ(robot.window(u"Characters").item(IDC_CHARMAP_MAP).pixel(8, 8), RGB(255, 255, 255));
}

} // namespace
