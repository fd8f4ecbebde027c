/*
 * Drives the file, colour and print dialogs through a robot that takes the place of the person in
 * front of them. The robot's actions are queued before the dialog function is called, because that
 * call returns only when the dialog has closed. Expectations inside the queued function look at
 * the open dialog, those after the call at what came back in the request. The file tests share a
 * fixture with a temporary folder and a prepared request, while the colour and print tests fill in
 * their own.
 */
#include "platform/dialogs/CommonDialog.h"
#include "platform/core/Files.h"
#include "platform/core/Machine.h"
#include "platform/core/Text.h"
#include "platform/dialogs/Dialog.h"
#include "platform/gdi/Context.h"
#include "platform/gdi/Printer.h"
#include "platform/gdi/Surface.h"
#include "platform/robot/Robot.h"
#include "platform/user/Input.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include <unistd.h>

using namespace platform;

namespace {

// Each test gets a new object and so a new folder. The files differ in case, number and extension,
// one is hidden and one lies in a subfolder, so that sorting and filtering have something to show.
// The request points into members of the fixture, which therefore have to outlive the dialog
// calls.
class Files : public testing::Test {
protected:
    Files() {
        // mkdtemp replaces the X's in place, so the name has to be a writable array.
        char name[] = "/tmp/files-XXXXXX";
        folder = mkdtemp(name);
        for (const char* file : {"page 2.png", "Page 1.PNG", "notes.txt", ".hidden.png", "scans/old.png"}) {
            const auto path = std::filesystem::path(folder) / file;
            std::filesystem::create_directories(path.parent_path());
            std::ofstream(path) << "x";
        }
        request.lStructSize = sizeof request;
        // The buffer works both ways: the dialog takes a proposed name from it and writes the
        // choice into it. It starts empty, so nothing is proposed.
        request.lpstrFile = path;
        request.nMaxFile = MAX_PATH;
        // Labels and patterns alternate, each ended by a null. The literal's own terminator adds
        // the second null that ends the list.
        request.lpstrFilter = u"Pictures\0*.png;*.bmp\0All files\0*.*\0";
        // The request keeps a pointer into start, so start must not change while the request is in
        // use.
        request.lpstrInitialDir = start.assign(fromUtf8(folder)).c_str();
        request.lpstrDefExt = u"png";
    }
    ~Files() override { std::filesystem::remove_all(folder); }

    void answer(const std::function<void(Seen)>& lines) { robot.next(Robot::File, lines); }
    // Relative to the test's folder, which keeps its random name out of the expectations.
    std::u16string chosen() const {
        return fromUtf8(std::filesystem::relative(nativePath(path), folder).string());
    }

    // Numbers of the dialog's controls, by which the tests find them.
    enum : int { parentButton = 1024, list = 1121, type = 1136, places = 1137, name = 1152 };
    using Rows = std::vector<std::u16string>;

    Robot robot;
    std::string folder;
    std::u16string start;
    WCHAR path[MAX_PATH] = u"";
    OPENFILENAME request{};
};

} // namespace

TEST_F(Files, AreFoundByMouse) {
    answer([&](Seen dialog) {
        EXPECT_EQ(dialog.text(), u"Open");
        // Folders come before files, and *.png also matches the upper-case extension. The filter
        // leaves out notes.txt, and the file with the leading dot isn't listed.
        EXPECT_EQ(dialog.item(list).rows(), (Rows{u"scans", u"Page 1.PNG", u"page 2.png"}));
        Robot::save(*dialog.picture(), "open-dialog");
        robot.choose(dialog.item(type), u"All files");
        // Now notes.txt joins, in front of Page 1.PNG because sorting ignores case. The hidden
        // file stays out even here.
        EXPECT_EQ(dialog.item(list).rows(), (Rows{u"scans", u"notes.txt", u"Page 1.PNG", u"page 2.png"}));
        robot.doubleClick(dialog.item(list).row(u"scans"));
        EXPECT_EQ(dialog.item(list).rows(), Rows{u"old.png"});
        robot.click(dialog.item(parentButton));
        robot.click(dialog.item(list).row(u"notes.txt"));
        EXPECT_EQ(dialog.item(name).text(), u"notes.txt");
        // A double click both chooses and confirms, replacing notes.txt, which the single click
        // had put into the name field.
        robot.doubleClick(dialog.item(list).row(u"page 2.png"));
    });
    ASSERT_TRUE(GetOpenFileName(&request));
    EXPECT_EQ(chosen(), u"page 2.png");
    // Filters are counted from 1, so 2 is "All files", which was chosen in the dialog.
    EXPECT_EQ(request.nFilterIndex, 2u);
    EXPECT_EQ(CString(path + request.nFileOffset), u"page 2.png");
    EXPECT_EQ(CString(path + request.nFileExtension), u"png");
}

// What stands in the name field decides what Return does: a missing file brings up a message, a
// folder is opened, a pattern replaces the filter, and an existing file closes the dialog.
TEST_F(Files, AreFoundByKeyboard) {
    request.Flags = OFN_FILEMUSTEXIST;
    answer([&](Seen dialog) {
        robot.type(u"absent.png");
        // The message box opens while Return is being handled, so its answer has to be queued
        // before the key is sent.
        robot.next(Robot::MessageBox, [&](Seen box) {
            EXPECT_NE(box.item(0xFFFF).text().find(u"absent.png"), std::u16string::npos);
            robot.key(VK_RETURN);
        });
        robot.key(VK_RETURN);
        EXPECT_TRUE(dialog.item(name).focused());
        robot.type(u"scans/../scans"); // over the selected text
        robot.key(VK_RETURN);
        EXPECT_EQ(dialog.item(list).rows(), Rows{u"old.png"});
        robot.type(u"*.t*");
        robot.key(VK_RETURN);
        // The pattern applies to the folder now open, scans, where only old.png lies; notes.txt is
        // one level higher.
        EXPECT_EQ(dialog.item(list).rows(), Rows{});
        // Selects whatever the field holds, so that the next name replaces it.
        robot.key('A', {VK_CONTROL});
        robot.type(u"old"); // the extension is added
        robot.key(VK_RETURN);
    });
    ASSERT_TRUE(GetOpenFileName(&request));
    EXPECT_EQ(chosen(), u"scans/old.png");

    answer([&](Seen) { robot.key(VK_ESCAPE); });
    EXPECT_FALSE(GetOpenFileName(&request));
    // An extended error of 0 tells a cancelled dialog from one that failed.
    EXPECT_EQ(CommDlgExtendedError(), 0u);
    EXPECT_EQ(chosen(), u"scans/old.png"); // untouched

    // The buffer still holds the path chosen first, which Return accepts. It is longer than five
    // characters, so the call fails and the error gives the reason.
    request.nMaxFile = 5;
    answer([&](Seen) { robot.key(VK_RETURN); });
    EXPECT_FALSE(GetOpenFileName(&request));
    EXPECT_EQ(CommDlgExtendedError(), FNERR_BUFFERTOOSMALL);
}

TEST_F(Files, AreLookedForWhereTheLastOneWas) {
    answer([&](Seen dialog) {
        // A pair of quotes with nothing between them must leave the dialog open instead of
        // returning an empty name.
        robot.type(u"\"\"");
        robot.key(VK_RETURN);
        ASSERT_TRUE(dialog.visible()) << "that names no file";
        robot.key('A', {VK_CONTROL});
        robot.type(u"scans/old.png");
        robot.key(VK_RETURN);
    });
    ASSERT_TRUE(GetOpenFileName(&request));
    *path = 0;
    // With neither an initial folder nor a proposed path, only the memory of the previous choice
    // can lead to scans.
    request.lpstrInitialDir = nullptr;
    answer([&](Seen dialog) {
        EXPECT_EQ(dialog.item(list).rows(), Rows{u"old.png"});
        robot.key(VK_ESCAPE);
    });
    GetOpenFileName(&request);
}

TEST_F(Files, SeveralComeWithTheirFolder) {
    request.Flags = OFN_ALLOWMULTISELECT | OFN_EXPLORER;
    // Both passes expect the same result: Ctrl+A also selects the folder scans, but only the two
    // files may be returned.
    for (const bool all : {false, true}) {
        answer([&](Seen dialog) {
            robot.click(dialog.item(list).row(u"Page 1.PNG"));
            if (all)
                robot.key('A', {VK_CONTROL}); // the folder among them is no file
            else
                robot.click(dialog.item(list).row(u"page 2.png"), {VK_CONTROL});
            robot.click(dialog.item(IDOK));
        });
        *path = 0;
        ASSERT_TRUE(GetOpenFileName(&request));
        // The folder is followed by a null, each name by another, and one more ends the list: 1 +
        // 10 + 1 + 10 + 2 = 24 characters after the folder. The literal needs its length spelled
        // out, as it would otherwise end at its first null.
        EXPECT_EQ(std::u16string(path, path + start.size() + 24),
                  start + std::u16string(u"\0Page 1.PNG\0page 2.png\0\0", 24));
    }
}

TEST_F(Files, OfAnyNameCanBeChosen) {
    // These names contain wildcards, quotes, outer blanks, a backslash and a byte that isn't valid
    // UTF-8. Each must come back unchanged and not be read as a pattern, a quoted list or a path
    // with a folder. That is why they pass through fromNativePath and nativePath instead of the
    // UTF-8 conversion.
    const std::string names[] = {"What?.png",      "* best *.png", " blanks .png ",
                                 "\"quoted\".png", "M\xE4rz.png",  "back\\slash.png"};
    for (const std::string& each : names)
        std::ofstream(folder + "/" + each) << "x";
    request.lpstrFilter = u"All files\0*\0";
    request.Flags = OFN_ALLOWMULTISELECT | OFN_EXPLORER | OFN_FILEMUSTEXIST;
    for (const std::string& each : names) {
        answer([&](Seen dialog) {
            robot.click(dialog.item(list).row(fromNativePath(each)));
            robot.click(dialog.item(IDOK));
        });
        *path = 0;
        ASSERT_TRUE(GetOpenFileName(&request)) << each;
        EXPECT_EQ(nativePath(path), folder + "/" + each);
    }
    // Also when the program proposes it.
    answer([&](Seen) { robot.key(VK_RETURN); });
    // The question mark in the proposal must not turn it into a filter when Return confirms it.
    lstrcpynW(path, fromNativePath(folder + "/What?.png").c_str(), MAX_PATH);
    ASSERT_TRUE(GetOpenFileName(&request));
    EXPECT_EQ(chosen(), u"What?.png");
}

// Numbers within names are compared by value: scan 2 follows scan 1, where plain character order
// would put scan 10.
TEST_F(Files, AreSortedByTheirNumbersAndScrolled) {
    for (int i = 1; i <= 40; ++i)
        std::ofstream(folder + "/scans/scan " + std::to_string(i) + ".png") << "x";
    answer([&](Seen dialog) {
        robot.doubleClick(dialog.item(list).row(u"scans"));
        const Rows rows = dialog.item(list).rows();
        // The 40 new files and old.png, which sorts first; the scans therefore begin at index 1.
        ASSERT_EQ(rows.size(), 41u);
        EXPECT_EQ(Rows(rows.begin() + 1, rows.begin() + 4),
                  (Rows{u"scan 1.png", u"scan 2.png", u"scan 3.png"}));
        // The bar's own colours stand at the right edge, not the list's white ground.
        const auto picture = dialog.item(list).picture();
        // Counts the white pixels in one column, 8 from the right edge, leaving out 30 rows at the
        // top and bottom. Fewer than a quarter of the picture's height may be white.
        int white = 0;
        for (int y = 30; y < picture->height - 30; ++y)
            white += picture->pixel(picture->width - 8, y) == RGB(255, 255, 255);
        EXPECT_LT(white, picture->height / 4);
        robot.key(VK_ESCAPE);
    });
    GetOpenFileName(&request);
}

TEST_F(Files, AreNotOverwrittenUnasked) {
    request.Flags = OFN_OVERWRITEPROMPT;
    answer([&](Seen dialog) {
        EXPECT_EQ(dialog.text(), u"Save As");
        // The default extension makes this page 2.png, which exists, so the question appears.
        // Answering No must leave the dialog open for another name.
        robot.type(u"page 2");
        robot.next(Robot::MessageBox, [&](Seen box) { robot.click(box.item(IDNO)); });
        robot.click(dialog.item(IDOK));
        ASSERT_TRUE(dialog.visible());
        robot.type(u"new"); // over the former name
        robot.key(VK_RETURN);
    });
    ASSERT_TRUE(GetSaveFileName(&request));
    EXPECT_EQ(chosen(), u"new.png");
}

// An extension is kept if it belongs to one of the dialog's types, whatever its case; otherwise
// that of the chosen type is added. So .docx and .2024 count as part of the name under "Plain
// text". "All files" has no extension of its own: there a name with a dot stays as typed, and one
// without gets the default, txt.
TEST_F(Files, GetTheExtensionOfTheirTypeWhenSaved) {
    request.lpstrFilter = u"Plain text\0*.txt\0Spreadsheet\0*.csv\0All files\0*\0";
    request.lpstrDefExt = u"txt";
    const struct {
        LPCWSTR typed, type, saved;
    } cases[] = {
        {u"letter", u"Plain text", u"letter.txt"},
        {u"letter 14.03.2024", u"Plain text", u"letter 14.03.2024.txt"},
        {u"letter.docx", u"Plain text", u"letter.docx.txt"},
        {u"letter.CSV", u"Plain text", u"letter.CSV"}, // a type of this dialog, too
        {u"sums", u"Spreadsheet", u"sums.csv"},
        {u"letter", u"All files", u"letter.txt"},
        {u"letter 14.03.2024", u"All files", u"letter 14.03.2024"},
    };
    for (const auto& [typed, kind, saved] : cases) {
        *path = 0;
        answer([&, typed = typed, kind = kind](Seen dialog) {
            // The type is chosen before the name is typed, so the extension depends on the type in
            // force when the dialog is confirmed.
            robot.choose(dialog.item(type), kind);
            robot.click(dialog.item(name));
            robot.type(typed);
            robot.click(dialog.item(IDOK));
        });
        ASSERT_TRUE(GetSaveFileName(&request)) << toUtf8(typed);
        EXPECT_EQ(chosen(), saved);
    }
}

TEST(Colours, AreChosenByPatchFieldAndNumber) {
    Robot robot;
    COLORREF custom[16] = {};
    CHOOSECOLOR request{};
    request.lStructSize = sizeof request;
    request.rgbResult = RGB(10, 200, 30);
    request.lpCustColors = custom;
    request.Flags = CC_RGBINIT | CC_FULLOPEN | CC_ANYCOLOR;
    robot.next(Robot::Colour, [&](Seen dialog) {
        // Red, green and blue as the three number fields show them, joined so that one comparison
        // covers them all.
        const auto numbers = [&] {
            return dialog.item(706).text() + u" " + dialog.item(707).text() + u" " + dialog.item(708).text();
        };
        EXPECT_EQ(numbers(), u"10 200 30");
        Robot::save(*dialog.picture(), "colour-dialog");
        const SIZE patches = dialog.item(720).size();
        robot.click(dialog.item(720).at(5, patches.cy / 2 - 5)); // the first column is red
        EXPECT_EQ(numbers(), u"255 0 0");
        // Down and up again must end on the same patch, which shows that the arrow keys continue
        // from the one clicked.
        robot.key(VK_DOWN);
        robot.key(VK_UP);
        EXPECT_EQ(numbers(), u"255 0 0");
        robot.click(dialog.item(712));
        // The colour reaches the caller's array at once, while the dialog is still open.
        EXPECT_EQ(custom[0], RGB(255, 0, 0));
        robot.click(dialog.item(702).at(5, 1)); // as bright as can be
        EXPECT_NE(numbers(), u"255 0 0");
        // A double click selects the old number, so that typing replaces it instead of adding
        // digits.
        robot.doubleClick(dialog.item(706));
        // Too large for a colour part; it is limited to 255, as the result after the dialog shows.
        robot.type(u"999");
        robot.doubleClick(dialog.item(707));
        robot.type(u"7");
        robot.doubleClick(dialog.item(708));
        robot.type(u"0");
        robot.click(dialog.item(IDOK));
    });
    EXPECT_TRUE(ChooseColor(&request));
    EXPECT_EQ(request.rgbResult, RGB(255, 7, 0));

    robot.next(Robot::Colour, [&] { robot.key(VK_ESCAPE); });
    EXPECT_FALSE(ChooseColor(&request));
    // Cancelling leaves the earlier result as it was.
    EXPECT_EQ(request.rgbResult, RGB(255, 7, 0));
}

TEST(Printing, RangeCopiesAndPrinterAreChosen) {
    Robot robot;
    changeMachine([](Machine& machine) { machine.printers.push_back({.name = u"Second"}); });
    PRINTDLG request{};
    request.lStructSize = sizeof request;
    request.Flags = PD_RETURNDC | PD_PAGENUMS | PD_NOSELECTION;
    request.nMinPage = 1, request.nMaxPage = 12;
    request.nFromPage = request.nToPage = 3;
    robot.next(Robot::Print, [&](Seen dialog) {
        Robot::save(*dialog.picture(), "print-dialog");
        // PD_PAGENUMS preselects the page range, and PD_NOSELECTION disables the choice of
        // printing a selection.
        EXPECT_TRUE(dialog.item(1058).checked());
        EXPECT_FALSE(dialog.item(1057).enabled());
        // A printer that turns up while the dialog is open has to be offered as well. It goes in
        // at the front and shifts the others, so choosing "Second" afterwards shows that the
        // choice goes by name and not by an old position.
        changeMachine(
            [](Machine& machine) { machine.printers.insert(machine.printers.begin(), {.name = u"New"}); });
        robot.choose(dialog.item(1139), u"New");
        robot.choose(dialog.item(1139), u"Second");
        robot.doubleClick(dialog.item(1153));
        // One more than nMaxPage, so OK brings up a message instead of closing the dialog. The
        // focus then returns to the field, where 7 replaces 13.
        robot.type(u"13");
        robot.next(Robot::MessageBox, [&] { robot.key(VK_RETURN); });
        robot.click(dialog.item(IDOK));
        EXPECT_TRUE(dialog.item(1153).focused());
        robot.type(u"7");
        robot.doubleClick(dialog.item(1154));
        robot.type(u"2");
        robot.click(dialog.item(IDOK));
    });
    ASSERT_TRUE(PrintDlg(&request));
    EXPECT_EQ(std::make_tuple(request.nFromPage, request.nToPage, request.nCopies), std::make_tuple(3, 7, 2));
    // Of these three flags only the page range may be set, matching what was chosen in the dialog.
    EXPECT_EQ(request.Flags & (PD_PAGENUMS | PD_SELECTION | PD_PRINTTOFILE), PD_PAGENUMS);
    EXPECT_NE(request.hDC, nullptr);
    DeleteDC(request.hDC);
    const auto* names = static_cast<const DEVNAMES*>(GlobalLock(request.hDevNames));
    // The offset counts characters from the start of the structure, hence the cast before the
    // addition.
    EXPECT_EQ(CString(reinterpret_cast<LPCWSTR>(names) + names->wDeviceOffset), u"Second");
    EXPECT_EQ(names->wDefault, 0);
    GlobalUnlock(request.hDevNames);
    // The handle is cleared as it is freed, so that the next call isn't given a dead one.
    GlobalFree(std::exchange(request.hDevNames, nullptr));

    // Opens the dialog without device names and checks which printer it starts with. It then
    // confirms the default printer, which replaces "Second" as the last choice. The second use
    // thus shows that the dialog follows the default when this changes to "New".
    const auto isFirst = [&](const char16_t* printer) {
        robot.next(Robot::Print, [=, &robot](Seen dialog) {
            EXPECT_EQ(dialog.item(1139).text(), printer);
            robot.choose(dialog.item(1139), machine().defaultPrinter);
            robot.click(dialog.item(IDOK));
        });
        PrintDlg(&request);
        DeleteDC(request.hDC);
        GlobalFree(std::exchange(request.hDevNames, nullptr));
    };
    isFirst(u"Second"); // as chosen before
    changeMachine([](Machine& machine) { machine.defaultPrinter = u"New"; });
    isFirst(u"New");
}

// Prints one landscape and one portrait page with two copies asked for, and returns the sheets of
// the job in order: '-' for wide, '|' for high. Uncollated copies give "--||", collated ones
// "-|-|".
TEST(Printing, ThePrinterMakesTheCopiesAndTurnsThePaper) {
    Robot robot;
    const auto sheets = [&](std::initializer_list<int> clicks) {
        PRINTDLG request{};
        request.lStructSize = sizeof request;
        request.Flags = PD_RETURNDC | PD_USEDEVMODECOPIES;
        robot.next(Robot::Print, [&](Seen dialog) {
            robot.doubleClick(dialog.item(1154));
            robot.type(u"2");
            for (const int button : clicks)
                robot.click(dialog.item(button));
            robot.click(dialog.item(IDOK));
        });
        EXPECT_TRUE(PrintDlg(&request));
        // With PD_USEDEVMODECOPIES the printer repeats the pages, so the program is told to print
        // just once.
        EXPECT_EQ(request.nCopies, 1);
        const DOCINFO document{sizeof document, u"Sheets"};
        StartDoc(request.hDC, &document);
        for (const int16_t orientation : {DMORIENT_LANDSCAPE, DMORIENT_PORTRAIT}) {
            const DEVMODE turned{.dmFields = DM_ORIENTATION, .dmOrientation = orientation};
            // The program turns the paper only if the person hasn't settled on an orientation;
            // otherwise both pages keep the chosen one. ResetDC has to come between pages, before
            // StartPage.
            if (!(platform::printerSettings(request.hDevMode).dmFields & DM_ORIENTATION))
                ResetDC(request.hDC, &turned);
            StartPage(request.hDC);
            EndPage(request.hDC);
        }
        EndDoc(request.hDC);
        DeleteDC(request.hDC);
        GlobalFree(request.hDevNames);
        GlobalFree(request.hDevMode);
        std::string shapes;
        for (const auto& page : platform::printJobs().back()->pages)
            shapes += page->width > page->height ? '-' : '|';
        return shapes;
    };
    constexpr int collateBox = 1041, portraitButton = 1042, landscapeButton = 1043;
    EXPECT_EQ(sheets({}), "--||");
    EXPECT_EQ(sheets({collateBox}), "-|-|");
    EXPECT_EQ(sheets({portraitButton}), "||||");
    EXPECT_EQ(sheets({landscapeButton}), "----");
}

// Without a printer the dialog can still be confirmed, but it returns neither a device context nor
// names. Asking for the default opens no dialog, so nothing is queued for that call, and it fails
// with an error of its own.
TEST(Printing, OpensWithoutAnyPrinter) {
    Robot robot;
    changeMachine([](Machine& machine) {
        machine.printers.clear();
        machine.defaultPrinter.clear();
    });
    PRINTDLG request{};
    request.lStructSize = sizeof request;
    request.Flags = PD_RETURNDC;
    request.nMaxPage = 1;
    robot.next(Robot::Print, [&](Seen dialog) { robot.click(dialog.item(IDOK)); });
    EXPECT_TRUE(PrintDlg(&request));
    EXPECT_EQ(request.hDC, nullptr);
    EXPECT_EQ(request.hDevNames, nullptr);
    request.Flags = PD_RETURNDEFAULT;
    EXPECT_FALSE(PrintDlg(&request));
    EXPECT_EQ(CommDlgExtendedError(), PDERR_NODEFAULTPRN);
}
