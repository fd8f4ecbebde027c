// Property sheets: which page is asked what, and when.
#include "platform/core/Modules.h"
#include "platform/dialogs/PropertySheet.h"
#include "platform/robot/Robot.h"
#include "platform/user/Input.h"
#include "platform/user/Window.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

// Filled by the page procedure with entries such as "show1", the notification followed by the page
// number.
std::vector<std::string> heard;
std::string refused; // the notification that a page says no to

// Serves the three pages alike. It logs the four notifications in the table and leaves other
// messages to the default handling by returning FALSE.
INT_PTR page(HWND window, UINT message, WPARAM, LPARAM lParam) {
    static const std::map<UINT, const char*> names = {
        {PSN_SETACTIVE, "show"}, {PSN_KILLACTIVE, "leave"}, {PSN_APPLY, "apply"}, {PSN_RESET, "reset"}};
    if (message == WM_INITDIALOG) {
        // Creation hands over the page's description, whose lParam the fixture set to 0, 1 or 2.
        // The number is kept in the window, where later notifications find it.
        const auto number = reinterpret_cast<const PROPSHEETPAGEW*>(lParam)->lParam;
        SetWindowLongPtrW(window, DWLP_USER, number);
        heard.push_back("create" + std::to_string(number));
        SetDlgItemTextW(window, 111, u"7.94 cm"); // on the first page
        return TRUE;
    }
    if (message != WM_NOTIFY)
        return FALSE;
    const auto name = names.find(reinterpret_cast<const NMHDR*>(lParam)->code);
    if (name == names.end())
        return FALSE;
    heard.push_back(name->second + std::to_string(GetWindowLongPtrW(window, DWLP_USER)));
    // The comparison gives 1 for the refused entry and 0 otherwise. For PSN_KILLACTIVE 1 means
    // stay, for PSN_APPLY it is PSNRET_INVALID, so one line refuses both. The sheet reads this
    // value because TRUE is returned.
    SetWindowLongPtrW(window, DWLP_MSGRESULT, heard.back() == refused);
    return TRUE;
}

class Sheets : public testing::Test {
protected:
    Sheets() {
        // Both are globals and would carry entries over from the test before.
        heard.clear();
        refused.clear();
        for (int i = 0; i < 3; ++i) {
            pages[i].hInstance = module;
            // The templates are 110, 120 and 130.
            pages[i].pszTemplate = MAKEINTRESOURCE(110 + 10 * i);
            pages[i].pfnDlgProc = page;
            pages[i].lParam = i;
        }
    }
    INT_PTR run(DWORD flags = 0, UINT start = 0, UINT count = 3) {
        PROPSHEETHEADERW header{};
        header.dwFlags = PSH_PROPSHEETPAGE | flags;
        header.pszCaption = u"Options";
        header.nPages = count;
        header.nStartPage = start;
        header.ppsp = pages;
        return PropertySheetW(&header);
    }
    using Order = std::vector<std::string>;

    Robot robot;
    // Members are initialised before the constructor's body runs, so the module is loaded when the
    // pages take its handle.
    const HMODULE module = LoadLibraryW(u"dialogs.res.dll");
    PROPSHEETPAGEW pages[3]{};
};

} // namespace

TEST_F(Sheets, PagesAreMadeWhenFirstShownAndAppliedInOrder) {
    robot.next(Robot::Dialog, [&](Seen sheet) {
        // The sheet starts on page 1, so the focus belongs in a control of that page.
        EXPECT_EQ(GetDlgCtrlID(GetFocus()), 121);
        EXPECT_FALSE(sheet.item(ID_APPLY_NOW).enabled());
        robot.click(sheet.item(AFX_IDC_TAB_CONTROL).row(u"General"));
        SendMessageW(sheet, PSM_CHANGED, SendMessageW(sheet, PSM_GETCURRENTPAGEHWND, 0, 0), 0);
        EXPECT_TRUE(sheet.item(ID_APPLY_NOW).enabled());
        robot.click(sheet.item(ID_APPLY_NOW));
        EXPECT_FALSE(sheet.item(ID_APPLY_NOW).enabled());
        // Separates what the Apply button caused from what OK causes.
        heard.push_back("--");
        robot.click(sheet.item(IDOK));
    });
    EXPECT_EQ(run(0, 1), IDOK);
    // Page 2 is never shown, hence never created or asked. Apply leaves the current page, applies
    // both existing pages and shows the current one again, while OK ends without that last
    // "show0".
    EXPECT_EQ(heard, (Order{"create1", "show1", "leave1", "create0", "show0", "leave0", "apply0", "apply1",
                            "show0", "--", "leave0", "apply0", "apply1"}));
}

TEST_F(Sheets, APageMayRefuseToBeLeftOrApplied) {
    robot.next(Robot::Dialog, [&](Seen sheet) {
        const Seen tabs = sheet.item(AFX_IDC_TAB_CONTROL);
        refused = "leave0";
        robot.click(tabs.row(u"Advanced"));
        EXPECT_EQ(tabs.selected(), 0);
        // "leave0" is still refused, so OK cannot close the sheet either, and the next steps find
        // it open.
        robot.click(sheet.item(IDOK));
        refused = "";
        robot.key(VK_TAB, {VK_CONTROL});
        EXPECT_EQ(tabs.selected(), 1);
        refused = "apply0";
        robot.click(sheet.item(IDOK));
        EXPECT_EQ(tabs.selected(), 0); // where the fault is
        // Only the cancelling is to be compared. It resets pages 0 and 1, the ones that were
        // created.
        heard.clear();
        robot.key(VK_ESCAPE);
    });
    EXPECT_EQ(run(), IDCANCEL);
    EXPECT_EQ(heard, (Order{"reset0", "reset1"}));
}

TEST_F(Sheets, TypingReplacesWhatTheFirstFieldHolds) {
    robot.next(Robot::Dialog, [&](Seen sheet) {
        // The field holds "7.94 cm" and is selected when the sheet opens, so the key replaces the
        // text instead of adding to it.
        robot.type(u"5");
        EXPECT_EQ(sheet.item(111).text(), u"5");
        robot.key(VK_ESCAPE);
    });
    run();
}

TEST_F(Sheets, EndCodesButtonsAndNoPages) {
    robot.next(Robot::Dialog, [&](Seen sheet) {
        EXPECT_FALSE(sheet.item(ID_APPLY_NOW).visible());
        EXPECT_FALSE(sheet.item(IDHELP).visible());
        EndDialog(sheet, 3);
    });
    EXPECT_EQ(run(PSH_NOAPPLYNOW), 3);
    // Without pages the call fails at once and no dialog opens, so the robot needs no further
    // step.
    EXPECT_EQ(run(0, 0, 0), -1);
}
