/*
 * Checks how the shell functions start programs, describe files and complete typed addresses. The
 * first test puts a Recorder in the launcher's place, so requests are noted and nothing is
 * started. The second sets no launcher and runs a real program, whose arguments are read back from
 * the files it makes. The other two compare the answers of single calls.
 */
#include "platform/dialogs/Shell.h"
#include "platform/com/Unknown.h"
#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "platform/core/Thread.h"

#include <gtest/gtest.h>

#include <filesystem>

using namespace platform;

namespace {

class Recorder : public Launcher {
public:
    // Stands in as launcher for as long as it lives. The destructor takes it out again, so that no
    // later test reaches a dead object.
    Recorder() { setLauncher(this); }
    ~Recorder() override { setLauncher(nullptr); }
    bool launch(const Launch& launch, HANDLE& process) override {
        // Noted before the answer, so refused launches count too.
        launches.push_back(launch);
        // An event that nobody sets plays the running process. The caller owns the handle and
        // closes it.
        process = willing ? CreateEventW(nullptr, TRUE, FALSE, nullptr) : nullptr;
        return willing;
    }
    std::vector<Launch> launches;
    bool willing = true;
};

} // namespace

TEST(Shell, HandsEverythingToTheLauncher) {
    Recorder recorder;
    // ShellExecute reports success by a value above 32.
    EXPECT_GT(reinterpret_cast<uintptr_t>(
                  ShellExecute(nullptr, u"open", u"http://a.org/?b&c", nullptr, nullptr, 1)),
              32u);
    ASSERT_EQ(recorder.launches.size(), 1u);
    EXPECT_EQ(recorder.launches[0].file, u"http://a.org/?b&c");

    SHELLEXECUTEINFO request{};
    request.cbSize = sizeof request;
    request.fMask = SEE_MASK_NOCLOSEPROCESS;
    request.lpVerb = u"edit";
    request.lpFile = u"/opt/paint";
    request.lpParameters = u"a b";
    EXPECT_TRUE(ShellExecuteEx(&request));
    // The timeout shows that the handle is the launcher's unset event.
    EXPECT_EQ(WaitForSingleObject(request.hProcess, 0), WAIT_TIMEOUT);
    CloseHandle(request.hProcess);
    recorder.willing = false;
    EXPECT_FALSE(ShellExecuteEx(&request));
    // The value left from the earlier call must not survive a failure.
    EXPECT_EQ(request.hProcess, nullptr);
    request.lpFile = nullptr;
    EXPECT_FALSE(ShellExecuteEx(&request));
    // One from ShellExecute, one granted and one refused. The request without a file never got as
    // far as the launcher.
    EXPECT_EQ(recorder.launches.size(), 3u);
}

TEST(Shell, StartsProgramsWithoutACommandShell) {
    const std::string folder =
        std::filesystem::temp_directory_path() / ("shell-" + std::to_string(GetCurrentProcessId()));
    std::filesystem::create_directory(folder);
    const std::u16string place = fromUtf8(folder);
    SHELLEXECUTEINFO request{};
    request.cbSize = sizeof request;
    request.fMask = SEE_MASK_NOCLOSEPROCESS;
    request.lpFile = u"/usr/bin/touch";
    // Quotes keep words together and the shell's special characters stay ordinary text, so
    // "$(hostname);x" is one file name. The empty pair of quotes can leave no file.
    request.lpParameters = u"plain \"two words\" $(hostname);x \"\"";
    request.lpDirectory = place.c_str();
    ASSERT_TRUE(ShellExecuteEx(&request));
    // The folder may be read only after the program has ended.
    EXPECT_EQ(WaitForSingleObject(request.hProcess, 10000), WAIT_OBJECT_0);
    CloseHandle(request.hProcess);
    std::set<std::string> files;
    for (const auto& entry : std::filesystem::directory_iterator(folder))
        files.insert(entry.path().filename());
    EXPECT_EQ(files, (std::set<std::string>{"plain", "two words", "$(hostname);x"}));
    std::filesystem::remove_all(folder);

    request.lpFile = u"/no/such/program";
    EXPECT_FALSE(ShellExecuteEx(&request));
}

TEST(Shell, DescribesFiles) {
    SHFILEINFO info;
    EXPECT_NE(
        SHGetFileInfo(u"/usr/bin", 0, &info, sizeof info, SHGFI_ICON | SHGFI_SMALLICON | SHGFI_DISPLAYNAME),
        0u);
    EXPECT_EQ(CString(info.szDisplayName), u"bin");
    const HICON folder = info.hIcon;
    // With SHGFI_USEFILEATTRIBUTES the name alone decides, so x.png need not exist. Without it a
    // missing path fails, as the last check shows.
    EXPECT_NE(
        SHGetFileInfo(u"x.png", 0, &info, sizeof info, SHGFI_ICON | SHGFI_USEFILEATTRIBUTES | SHGFI_TYPENAME),
        0u);
    EXPECT_EQ(CString(info.szTypeName), u"Picture");
    EXPECT_NE(info.hIcon, folder);
    EXPECT_EQ(SHGetFileInfo(u"/no/such", 0, &info, sizeof info, SHGFI_ICON), 0u);
}

TEST(Shell, CompletesAddresses) {
    const struct {
        const char16_t* typed;
        DWORD flags;
        const char16_t* result;
    } cases[] = {
        {u"www.example.org", 1, u"http://www.example.org"},
        {u"FTP.example.org/a", 1, u"ftp://FTP.example.org/a"},
        {u"example.org", 1, nullptr},
        {u"example.org", 3, u"http://example.org"},
        {u"https://example.org", 3, nullptr},
        {u"mailto:a@b.org", 3, nullptr},
        {u"", 3, nullptr},
        {u"www.example.org", 0, nullptr},
    };
    for (const auto& c : cases) {
        LPWSTR result = nullptr;
        EXPECT_EQ(TranslateURL(c.typed, c.flags, &result), c.result ? S_OK : S_FALSE);
        EXPECT_EQ(CString(result), CString(c.result));
        CoTaskMemFree(result);
    }
}
