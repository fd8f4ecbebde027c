/*
 * Checks the application object: settings in the registry, the separate state of a library loaded
 * at run time, message box titles, the wait cursor and the choice of printer. Where a test needs
 * an application it constructs a CHostApp, which AfxGetApp then returns until a library's state
 * takes over. A Robot answers boxes and reads the cursor, while changeMachine sets the host file
 * and the printers.
 */
#include "platform/mfc/App.h"
#include "platform/core/Machine.h"
#include "platform/mfc/Dialog.h"
#include "platform/robot/Robot.h"
#include "platform/user/Input.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {
class CHostApp : public CWinApp {
public:
    CHostApp() : CWinApp(u"Host") {}
};
} // namespace

TEST(App, SettingsLieBelowTheProfile) {
    CHostApp app;
    EXPECT_EQ(app.GetProfileInt(u"S", u"n", 5), 5u);
    EXPECT_FALSE(app.WriteProfileInt(u"S", u"n", 1)); // there is no place for them yet
    app.SetRegistryKey(u"Maker");
    // The application releases this string with free, so its replacement has to come from _wcsdup.
    std::free(const_cast<LPWSTR>(app.m_pszProfileName));
    app.m_pszProfileName = _wcsdup(u"Product\\Scan");

    EXPECT_TRUE(app.WriteProfileInt(u"Tool\\Bars", u"n", -3));
    // GetProfileInt returns an unsigned number: -3 comes back as 4294967293 and needs the cast.
    EXPECT_EQ(int(app.GetProfileInt(u"Tool\\Bars", u"n", 5)), -3);
    CRegKey key;
    EXPECT_EQ(key.Open(HKEY_CURRENT_USER, u"Software\\Maker\\Product\\Scan\\Tool\\Bars"), ERROR_SUCCESS);
    // The caller has to close the key it gets here; the temporary CRegKey does so at the end of
    // the statement.
    CRegKey(app.GetAppRegistryKey()).SetStringValue(u"voice", u"x");

    // The entry holds a number, and reading it as text yields the default instead of a conversion.
    EXPECT_EQ(app.GetProfileString(u"Tool\\Bars", u"n", u"other type"), u"other type");
    EXPECT_TRUE(app.WriteProfileString(u"Tool", u"text", u"größer"));
    EXPECT_EQ(app.GetProfileString(u"Tool", u"text"), u"größer");
    // A null text removes the entry, so the next read falls back to its default.
    EXPECT_TRUE(app.WriteProfileString(u"Tool", u"text", nullptr));
    EXPECT_EQ(app.GetProfileString(u"Tool", u"text"), u"");

    BYTE bytes[] = {1, 0, 3};
    BYTE* data = nullptr;
    UINT size = 99;
    // The second round stores an empty block: it must succeed and bring size down from 3 to 0.
    for (const UINT length : {3u, 0u}) {
        EXPECT_TRUE(app.WriteProfileBinary(u"Tool", u"b", bytes, length));
        EXPECT_TRUE(app.GetProfileBinary(u"Tool", u"b", &data, &size));
        EXPECT_EQ(std::vector(data, data + size), std::vector(bytes, bytes + length));
        // GetProfileBinary allocates the block with new[] and leaves it to the caller.
        delete[] data;
    }
    EXPECT_TRUE(app.WriteProfileString(u"Tool", nullptr, nullptr)); // with all sections inside
    EXPECT_FALSE(app.GetProfileBinary(u"Tool", u"b", &data, &size));
    // After the loop data still held the address of a deleted block, so this shows that a failing
    // read sets the pointer to null.
    EXPECT_EQ(data, nullptr);
    EXPECT_EQ(app.GetProfileInt(u"Tool\\Bars", u"n", 5), 5u);
}

TEST(App, EachLibraryHasItsState) {
    CHostApp app;
    const HMODULE texts = LoadLibrary(u"texts.res.dll");
    const HMODULE library = LoadLibrary(u"test-platform-mfc-library.dll");
    ASSERT_NE(library, nullptr);
    const auto application = reinterpret_cast<CWinApp* (*)()>(GetProcAddress(library, "application"));
    const auto work = reinterpret_cast<void (*)(HINSTANCE, void (*)())>(GetProcAddress(library, "work"));
    const auto canUnload = reinterpret_cast<HRESULT (*)(bool)>(GetProcAddress(library, "canUnload"));

    EXPECT_EQ(AfxGetApp(), &app);
    ASSERT_NE(application(), nullptr);
    EXPECT_NE(application(), &app);
    EXPECT_EQ(application()->m_hInstance, library);

    CString text;
    EXPECT_FALSE(text.LoadString(7));
    // While work runs the callback, the library's state is current: AfxGetApp gives the library's
    // application and strings come from texts.
    work(texts, [] {
        CString text;
        EXPECT_TRUE(text.LoadString(7));
        EXPECT_NE(AfxGetApp()->m_hInstance, GetModuleHandle(nullptr));
        // The switch lasts until the end of the enclosing block, here the rest of the callback.
        AFX_MANAGE_STATE(AfxGetStaticModuleState()) // back in the host's own code
        EXPECT_FALSE(text.LoadString(7));
        EXPECT_EQ(AfxGetApp()->m_hInstance, GetModuleHandle(nullptr));
    });
    EXPECT_EQ(AfxGetApp(), &app);
    EXPECT_FALSE(text.LoadString(7));

    EXPECT_EQ(canUnload(false), S_FALSE);
    EXPECT_EQ(canUnload(true), S_OK);
    EXPECT_TRUE(FreeLibrary(library));
    FreeLibrary(LoadLibrary(u"test-platform-mfc-library.dll"));
    app.SetRegistryKey(u"Maker");
    std::free(const_cast<LPWSTR>(app.m_pszProfileName));
    app.m_pszProfileName = _wcsdup(u"test-platform-mfc"); // the library took the host program's name
    // The library counts its own starts and ends in the settings. The first load and release make
    // 1, the combined line above makes 2, which also shows that the first FreeLibrary really
    // unloaded it.
    EXPECT_EQ(app.GetProfileInt(u"Life", u"Starts", 0), 2u);
    EXPECT_EQ(app.GetProfileInt(u"Life", u"Ends", 0), 2u);
    FreeLibrary(texts);
}

TEST(App, MessageBoxBearsTheProgramsName) {
    Robot robot;
    const auto answer = [&](const char16_t* title) {
        // The answer is queued first, because AfxMessageBox returns only when the box has been
        // closed.
        robot.next(Robot::MessageBox, [&, title](Seen box) {
            EXPECT_EQ(box.text(), title);
            robot.click(box.item(IDNO));
        });
        EXPECT_EQ(AfxMessageBox(u"Really?", MB_YESNO), IDNO);
    };
    changeMachine([](Machine& machine) { machine.hostFile = u"/opt/Scan.exe"; });
    // No application exists yet, so the title is the host file's name without folder and
    // extension: /opt/Scan.exe gives Scan.
    answer(u"Scan");
    CHostApp app;
    answer(u"Host");
}

TEST(App, WaitCursorNests) {
    Robot robot;
    SetCursor(LoadCursor(nullptr, IDC_CROSS));
    const int before = robot.cursor();
    {
        CWaitCursor outer;
        EXPECT_NE(robot.cursor(), before);
        { CWaitCursor inner; }
        // The inner object has ended but the outer one still lasts, so the wait cursor has to
        // stay.
        EXPECT_EQ(robot.cursor(), 32514);
    }
    EXPECT_EQ(robot.cursor(), before);
}

TEST(App, PrinterIsTheChosenOrTheDefaultOne) {
    CHostApp app;
    // Gives the paper width of the printer that the application would use, or 0 if it gets no
    // context.
    const auto widthOf = [&] {
        CDC context;
        return app.CreatePrinterDC(context) ? context.GetDeviceCaps(PHYSICALWIDTH) : 0;
    };
    changeMachine([](Machine& machine) {
        machine.printers.push_back({.name = u"Small", .paper = {1000, 1500}});
        machine.defaultPrinter = u"";
    });
    EXPECT_EQ(widthOf(), 0);
    changeMachine([](Machine& machine) { machine.defaultPrinter = u"Printer"; });
    EXPECT_EQ(widthOf(), 2480);
    app.SelectPrinter(printerNames(u"Small"), nullptr);
    // The default is still the printer with a width of 2480, so 1000 shows that the selected one
    // goes first.
    EXPECT_EQ(widthOf(), 1000);

    CPrintInfo info;
    info.SetMaxPage(4);
    EXPECT_EQ(info.GetMinPage(), 1u);
    EXPECT_EQ(info.GetMaxPage(), 4u);
}
