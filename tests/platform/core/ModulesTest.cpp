/*
 * Checks how modules are found, started, counted and ended, whether they are shared objects,
 * records registered by the program or language files. The fixture registers a listener module
 * before each test; its entry notes every start and end in told, and refuse lets a test turn a
 * start down. Later tests select a loaded language file as the source of texts, damage a copy of
 * it byte by byte, and ask for the path of the host program. Globals and selected resources
 * outlive a test, so the tests that change them put them back.
 */
#include "platform/core/Modules.h"
#include "platform/core/Files.h"
#include "platform/core/Machine.h"
#include "platform/core/Text.h"

#include <gtest/gtest.h>

#include <dlfcn.h>

using namespace platform;

namespace {

// Reasons in the order they arrived. The fixture empties the list, so each test counts from zero.
std::vector<DWORD> told;
// While this is TRUE, a start is answered with FALSE and LoadLibrary fails. The fixture does not
// reset it, so a test that sets it has to clear it again.
BOOL refuse = FALSE;
// The handle must already lead to the file name while the library is starting, and still do so
// while it ends. An end is always accepted, because refuse only matters for the other reasons.
BOOL listen(HINSTANCE module, DWORD reason) {
    told.push_back(reason);
    WCHAR path[MAX_PATH];
    EXPECT_GT(GetModuleFileNameW(module, path, MAX_PATH), 0u);
    EXPECT_EQ(fileName(path), u"test-platform-core-library.dll");
    return reason == DLL_PROCESS_DETACH || !refuse;
}

// Loading "LISTENER" finds "listener.dll": the case is ignored and the extension is added.
class Modules : public testing::Test {
protected:
    Modules() {
        told.clear();
        registerModule({.name = u"listener.dll", .entries = {{"listen", reinterpret_cast<void*>(&listen)}}});
        listener = LoadLibrary(u"LISTENER");
    }
    HMODULE listener;
};

} // namespace

// Two loads in each round give one start and a count of two. The first FreeLibrary only lowers the
// count, the second ends the library, and the third finds nothing to free.
TEST_F(Modules, SharedObjectStartsAndEndsEachTime) {
    for (int round = 0; round < 3; ++round) {
        const HMODULE first = LoadLibrary(u"Test-Platform-Core-Library.DLL"); // the case doesn't matter
        ASSERT_NE(first, nullptr);
        EXPECT_EQ(LoadLibraryA("test-platform-core-library"), first);
        EXPECT_EQ(GetModuleHandle(u"test-platform-core-library.dll"), first);
        const auto answer = reinterpret_cast<int (*)()>(GetProcAddress(first, "answer"));
        ASSERT_NE(answer, nullptr);
        EXPECT_EQ(answer(), 42);
        EXPECT_EQ(GetProcAddress(first, "question"), nullptr);
        EXPECT_TRUE(FreeLibrary(first));
        // Earlier rounds left a start and an end each, and this round has only its start: in round
        // 2 that makes 2 * 2 + 1 = 5.
        EXPECT_EQ(told.size(), size_t(2 * round + 1));
        EXPECT_TRUE(FreeLibrary(first));
        EXPECT_FALSE(FreeLibrary(first));
        EXPECT_EQ(GetModuleHandle(u"test-platform-core-library.dll"), nullptr);
    }
    EXPECT_EQ(told, (std::vector<DWORD>{1, 0, 1, 0, 1, 0}));

    // A refused start must leave nothing half loaded, so that the same library loads normally once
    // refuse is cleared.
    refuse = TRUE;
    EXPECT_EQ(LoadLibrary(u"test-platform-core-library"), nullptr);
    EXPECT_EQ(GetLastError(), ERROR_DLL_INIT_FAILED);
    refuse = FALSE;
    EXPECT_TRUE(FreeLibrary(LoadLibrary(u"test-platform-core-library")));
}

TEST_F(Modules, LinkedLibraryKeepsItsHandle) {
    const std::string file = nativePath(machine().moduleFolder + u"test-platform-core-library.dll");
    // Maps the library without going through LoadLibrary, as happens to one the program is linked
    // with. moduleAt then finds the handle from an address inside it.
    void* const linked = dlopen(file.c_str(), RTLD_LAZY);
    const HMODULE itself = moduleAt(dlsym(linked, "answer"));
    EXPECT_EQ(GetModuleHandle(u"test-platform-core-library.dll"), nullptr); // nobody has started it
    EXPECT_EQ(LoadLibrary(u"test-platform-core-library.dll"), itself);
    EXPECT_TRUE(FreeLibrary(itself));
    // FreeLibrary takes back only its own load. The reference from dlopen keeps the code mapped,
    // so the address stays valid and gives the same handle.
    EXPECT_EQ(moduleAt(dlsym(linked, "answer")), itself);
    dlclose(linked);
}

TEST_F(Modules, RegisteredRecordsComeAndGo) {
    int running = 0;
    // The comma makes start add 0 or 1 and then return willing, so a refused start leaves running
    // unchanged and needs no stop.
    const auto record = [&](bool willing) {
        return Module{.name = u"Reader.dll",
                      .version = {5, 30, 0, 1},
                      .start = [&running, willing] { return running += willing, willing; },
                      .stop = [&running] { --running; }};
    };
    registerModule(record(false));
    EXPECT_EQ(LoadLibrary(u"reader.dll"), nullptr);
    // A second registration under the same name replaces the first. It does not start the module,
    // so there is no handle until LoadLibrary.
    registerModule(record(true));
    EXPECT_EQ(GetModuleHandle(u"reader.dll"), nullptr);
    // A registered module is found by its file name alone, whatever folder is asked for.
    const HMODULE module = LoadLibrary(u"/some/folder/reader.dll");
    ASSERT_NE(module, nullptr);
    EXPECT_EQ(running, 1);

    const DWORD size = GetFileVersionInfoSizeW(u"READER.DLL", nullptr);
    std::vector<BYTE> data(size);
    VS_FIXEDFILEINFO* info = nullptr;
    ASSERT_TRUE(GetFileVersionInfoW(u"READER.DLL", 0, size, data.data()));
    ASSERT_TRUE(VerQueryValueW(data.data(), u"\\", reinterpret_cast<void**>(&info), nullptr));
    // The major number is in the high word and the minor in the low one. MAKELONG takes the low
    // word first, so 5.30 is MAKELONG(30, 5), or 0x0005001E.
    EXPECT_EQ(info->dwFileVersionMS, MAKELONG(30, 5));
    EXPECT_EQ(GetFileVersionInfoSizeW(u"absent.dll", nullptr), 0u);

    FreeLibrary(module);
    EXPECT_EQ(running, 0);
    EXPECT_EQ(LoadLibrary(u"reader.dll"), module); // known as before
    // The record's functions refer to running, a local variable, so the record has to go before
    // the test returns.
    removeModule(u"reader.dll");
    EXPECT_EQ(LoadLibrary(u"reader.dll"), nullptr);
    EXPECT_EQ(GetLastError(), ERROR_MOD_NOT_FOUND);
}

TEST_F(Modules, TextsComeFromTheCurrentLanguage) {
    CString text(u"before");
    // With no language selected the load fails, and a failed load leaves the old text alone.
    EXPECT_FALSE(text.LoadString(100));
    EXPECT_EQ(text, u"before");

    const HMODULE language = LoadLibrary(u"language.res.dll");
    ASSERT_NE(language, nullptr);
    setFrameworkResources(language);
    EXPECT_TRUE(text.LoadString(100));
    EXPECT_EQ(text, u"Seiten");
    // The inserted "%1" stays as it is: inserted texts are not searched for placeholders again.
    AfxFormatString2(text, 101, u"3", u"%1");
    EXPECT_EQ(text, u"3 von %1");
    // The pointer is really the number 100, which the constructor must take as the id of a text
    // and not as an address.
    EXPECT_EQ(CString(MAKEINTRESOURCE(100)), u"Seiten");
    EXPECT_FALSE(text.LoadString(999));

    // Another library's thread sees its own language, and that of the templates when it has none.
    ResourceSource other;
    ResourceSource* const former = exchangeResourceSource(&other);
    EXPECT_FALSE(text.LoadString(100));
    EXPECT_EQ(exchangeTemplateResources(language), nullptr);
    EXPECT_TRUE(text.LoadString(100));
    EXPECT_EQ(exchangeTemplateResources(nullptr), language);
    // other lives on this stack, so the former source has to be back in place before the test
    // returns.
    exchangeResourceSource(former);

    FreeLibrary(language);
    EXPECT_FALSE(text.LoadString(100)); // the handle is still selected, but nothing stands behind it
    setFrameworkResources(nullptr);
}

TEST_F(Modules, DamagedLanguageFileIsRefused) {
    const auto whole = readFile(machine().moduleFolder + u"language.res.dll");
    ASSERT_TRUE(whole);
    const std::u16string copy = joinPath(machine().temporaryFolder, u"LmResXyz.dll");
    // True only if the module loads and can be freed again. Freeing it makes sure that the next
    // call reads the new bytes and not a module still in memory.
    const auto loads = [&](std::span<const std::byte> bytes) {
        EXPECT_TRUE(replaceFile(copy, bytes));
        const HMODULE module = LoadLibrary(copy.c_str());
        return module && FreeLibrary(module);
    };
    EXPECT_TRUE(loads(*whole));
    EXPECT_FALSE(loads(std::span(*whole).first(whole->size() - 1)));
    EXPECT_FALSE(loads({}));
    // Each round starts from a fresh copy, so exactly one bit is wrong in the file.
    for (size_t at = 0; at < whole->size(); at += 5) {
        auto damaged = *whole;
        damaged[at] ^= std::byte(0x10);
        EXPECT_FALSE(loads(damaged)) << at;
    }
    DeleteFile(copy.c_str());
}

TEST_F(Modules, HostProgramIsWhatTheMachineSays) {
    changeMachine([](Machine& machine) { machine.hostFile = u"/opt/scan/Scan.exe"; });
    WCHAR path[MAX_PATH];
    // The result leaves out the closing null: the path has 18 characters. With room for 5, four
    // characters and the null are written, and the result is the size of the buffer.
    EXPECT_EQ(GetModuleFileName(nullptr, path, MAX_PATH), 18u);
    EXPECT_EQ(CString(path), u"/opt/scan/Scan.exe");
    EXPECT_EQ(GetModuleFileName(nullptr, path, 5), 5u);
    EXPECT_EQ(CString(path), u"/opt");
    EXPECT_EQ(GetLastError(), ERROR_INSUFFICIENT_BUFFER);
}
