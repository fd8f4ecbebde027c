// Dialogs and property sheets through their objects: data in and out, controls that draw themselves.
#include "platform/mfc/Dialog.h"
#include "platform/mfc/App.h"
#include "platform/mfc/Controls.h"
#include "platform/robot/Robot.h"
#include "tests/platform/mfc/Desk.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

class ColourCombo : public CComboBox {
public:
    int drawn = 0, chosen = 0;

private:
    void DrawItem(LPDRAWITEMSTRUCT item) override {
        ++drawn;
        CDC* context = CDC::FromHandle(item->hDC);
        // The item data is the colour itself, stored when the dialog fills the list.
        context->FillSolidRect(&item->rcItem, COLORREF(item->itemData));
    }
    void OnChosen() { ++chosen; }
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(ColourCombo, CComboBox)
ON_CONTROL_REFLECT(CBN_SELENDOK, &ColourCombo::OnChosen)
END_MESSAGE_MAP()

class FrameDialog : public CDialog {
public:
    FrameDialog() : CDialog(310) {}
    CString name = u"Border";
    int width = 3;
    ColourCombo colour;
    int changes = 0;

private:
    BOOL OnInitDialog() override {
        // Must come first: it runs the data exchange, which ties the colour member to its control.
        // Before that AddString would have no window to work on.
        CDialog::OnInitDialog();
        for (const COLORREF each : {RGB(255, 0, 0), RGB(0, 160, 0)})
            colour.SetItemData(colour.AddString(each == RGB(255, 0, 0) ? u"Red" : u"Green"), each);
        colour.SetCurSel(0);
        return TRUE;
    }
    void DoDataExchange(CDataExchange* exchange) override {
        // DDX_Control attaches the object in the first exchange, while the DDX_Text lines copy
        // values in both directions.
        DDX_Control(exchange, 313, colour);
        DDX_Text(exchange, 311, name);
        DDX_Text(exchange, 312, width);
    }
    void OnChange() { ++changes; }
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(FrameDialog, CDialog)
ON_EN_CHANGE(311, &FrameDialog::OnChange)
END_MESSAGE_MAP()

class Dialogs : public testing::Test {
protected:
    // Dialog templates are looked up in this library until the destructor resets the handle.
    Dialogs() { AfxSetResourceHandle(LoadLibraryW(u"desk.res.dll")); }
    ~Dialogs() override { AfxSetResourceHandle(nullptr); }
    Robot robot;
};

} // namespace

TEST_F(Dialogs, TakeTheirDataOverOnOk) {
    FrameDialog frame;
    // DoModal returns only when the dialog has closed, so all that happens inside is queued before
    // the call.
    robot.next(Robot::Dialog, 310, [&](Seen dialog) {
        EXPECT_EQ(dialog.item(311).text(), u"Border");
        EXPECT_EQ(dialog.item(312).text(), u"3");
        EXPECT_EQ(frame.changes, 0); // filling the controls is no change by a person
        robot.choose(dialog.item(313), u"Green");
        Robot::save(*dialog.picture(), "mfc-dialog");

        // The double click selects the 3, and the x typed next replaces it.
        robot.doubleClick(dialog.item(312));
        robot.type(u"x");
        // Queued before the click on OK, since the complaint about the number opens a box of its
        // own.
        robot.next(Robot::MessageBox, [&] { robot.key(VK_RETURN); });
        robot.click(dialog.item(IDOK)); // refused: no number
        ASSERT_TRUE(dialog.visible());
        EXPECT_TRUE(dialog.item(312).focused());
        // The focus is back in the refused field with its text selected, so 12 replaces the x
        // instead of following it.
        robot.type(u"12");
        robot.click(dialog.item(311));
        robot.type(u"!");
        robot.key(VK_RETURN);
    });
    EXPECT_EQ(frame.DoModal(), IDOK);
    EXPECT_EQ(frame.width, 12);
    // Where the click put the caret depends on the font, so only the presence of the mark is
    // checked.
    EXPECT_TRUE(frame.name.Find(u'!') >= 0);
    // Just the "!" counts: the handler is bound to field 311, and typing in field 312 doesn't
    // reach it.
    EXPECT_EQ(frame.changes, 1);
    EXPECT_EQ(frame.colour.chosen, 1);
    EXPECT_GT(frame.colour.drawn, 0);

    FrameDialog second;
    robot.next(Robot::Dialog, [&] { robot.key(VK_ESCAPE); });
    EXPECT_EQ(second.DoModal(), IDCANCEL);
    // There is no template with this number, and DoModal reports the failure as -1.
    EXPECT_EQ(CDialog(9999).DoModal(), -1);
}

TEST_F(Dialogs, SheetsAskTheirPages) {
    struct Page : CPropertyPage {
        Page(UINT id, Log& log) : CPropertyPage(id), log(log), name(std::to_string(id)) {}
        BOOL OnSetActive() override { return log.push_back("show " + name), TRUE; }
        // Asked whenever the page is to be left; false keeps the sheet on it.
        BOOL OnKillActive() override { return log.push_back("leave " + name), mayLeave; }
        void OnOK() override { log.push_back("take " + name); }
        void OnCancel() override { log.push_back("reset " + name); }
        Log& log;
        const std::string name;
        bool mayLeave = true;
    };
    Log log;
    // Shows a sheet with three pages, lets lines act on it and returns what closed it. mayLeave
    // applies to the first page only.
    const auto run = [&](auto lines, bool mayLeave = true) {
        // The third page is never opened in either run, which shows that untouched pages are not
        // asked.
        Page first(320, log), second(330, log), third(330, log);
        first.mayLeave = mayLeave;
        CPropertySheet sheet(u"Properties");
        sheet.m_psh.dwFlags |= PSH_NOAPPLYNOW;
        for (Page* page : {&first, &second, &third})
            sheet.AddPage(page);
        robot.next(Robot::Dialog, [&](Seen shown) { lines(shown, sheet); });
        return sheet.DoModal();
    };
    EXPECT_EQ(run([&](Seen shown, CPropertySheet& sheet) {
                  robot.click(Seen(shown.item(12320)).row(u"Second"));
                  EXPECT_EQ(sheet.GetActiveIndex(), 1);
                  Robot::save(*shown.picture(), "mfc-sheet");
                  robot.click(shown.item(IDOK));
              }),
              IDOK);
    // OK first asks the active page whether it may be left, then lets the pages that were shown
    // take their data, in their order.
    EXPECT_EQ(take(log), (Log{"show 320", "leave 320", "show 330", "leave 330", "take 320", "take 330"}));
    EXPECT_EQ(run(
                  [&](Seen shown, CPropertySheet& sheet) {
                      sheet.SetActivePage(1);
                      EXPECT_EQ(sheet.GetActiveIndex(), 0); // the first page keeps it
                      robot.click(shown.item(IDCANCEL));
                  },
                  false),
              IDCANCEL);
    // The refused change logs "leave 320" once. Cancel asks no page for leave and resets only the
    // one that was shown.
    EXPECT_EQ(take(log), (Log{"show 320", "leave 320", "reset 320"}));
    // A sheet without pages can't be shown and fails like a missing template.
    EXPECT_EQ(CPropertySheet(u"Empty").DoModal(), -1);
}
