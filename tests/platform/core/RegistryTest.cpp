/*
 * Checks the registry in memory, through CRegKey and the plain functions, and then the file that
 * keeps it between runs. The tests of the memory work within the test process. Most tests of the
 * file fork a child for each program, so that every program has its own memory and they meet only
 * in the file. There a program opens the file first, changes values and saves, and saving joins
 * its own changes with what others have written since.
 */
#include "platform/core/Registry.h"
#include "platform/core/Files.h"
#include "platform/core/Machine.h"
#include "platform/core/Text.h"
#include "tests/RegistryText.h"

#include <gtest/gtest.h>

#include <filesystem>

#include <sys/wait.h>
#include <unistd.h>

using namespace platform;

// Create makes the missing keys on the path and opens those that exist, so a repeated call simply
// overwrites the value.
static void setText(HKEY root, LPCWSTR path, LPCWSTR name, LPCWSTR value) {
    CRegKey key;
    EXPECT_EQ(key.Create(root, path), ERROR_SUCCESS);
    EXPECT_EQ(key.SetStringValue(name, value), ERROR_SUCCESS);
}

TEST(Registry, KeepsTypedValues) {
    CRegKey key;
    ASSERT_EQ(key.Create(HKEY_CURRENT_USER, u"Software\\Maker\\Product"), ERROR_SUCCESS);
    key.SetDWORDValue(u"Number", 0xFFFFFFFF);
    // A null name means the default value of the key, which is read below under the empty name.
    key.SetStringValue(nullptr, u"äbc");
    key.SetBinaryValue(u"Nothing", nullptr, 0);

    DWORD number = 0;
    // Starts at 99 so that the 0 expected below can only come from the query.
    ULONG size = 99;
    EXPECT_EQ(key.QueryDWORDValue(u"NUMBER", number), ERROR_SUCCESS);
    EXPECT_EQ(number, 0xFFFFFFFF);
    EXPECT_EQ(key.QueryBinaryValue(u"Nothing", nullptr, &size), ERROR_SUCCESS);
    EXPECT_EQ(size, 0u);
    EXPECT_EQ(registryText(HKEY_CURRENT_USER, u"software\\maker\\product", u""), u"äbc");
    // A value of another type is no answer.
    EXPECT_EQ(key.QueryDWORDValue(u"", number), ERROR_INVALID_DATA);
    EXPECT_EQ(key.QueryBinaryValue(u"Number", nullptr, &size), ERROR_INVALID_DATA);
    EXPECT_EQ(key.QueryDWORDValue(u"Absent", number), ERROR_FILE_NOT_FOUND);

    WCHAR few[3];
    // Counts characters, going in as the room in the buffer and coming out as the room needed:
    // three letters and the closing null make 4.
    ULONG length = 3;
    EXPECT_EQ(key.QueryStringValue(nullptr, few, &length), ERROR_MORE_DATA);
    EXPECT_EQ(length, 4u);
    // Somebody wrote a text without its closing null, and with half a character.
    RegSetValueExW(key, u"Odd", 0, REG_SZ, reinterpret_cast<const BYTE*>(u"xy"), 3);
    // The three bytes are all of "x" and the first half of "y". The odd byte is dropped, and the
    // text ends without reading on for a null.
    EXPECT_EQ(registryText(key, u"", u"Odd"), u"x");
}

TEST(Registry, DeletesAndLists) {
    // "B" and "b" are the same key, which keeps the spelling it was created with. A therefore has
    // two subkeys, and B holds both C and E.
    for (LPCWSTR path : {u"A\\B\\C", u"A\\D", u"A\\b\\E"})
        setText(HKEY_CLASSES_ROOT, path, u"v", path);
    CRegKey key;
    ASSERT_EQ(key.Open(HKEY_CLASSES_ROOT, u"A"), ERROR_SUCCESS);
    std::vector<CString> names;
    WCHAR name[20];
    DWORD length = 20;
    for (DWORD i = 0;
         RegEnumKeyExW(key, i, name, &length, nullptr, nullptr, nullptr, nullptr) == ERROR_SUCCESS; ++i) {
        EXPECT_EQ(length, DWORD(lstrlen(name)));
        names.emplace_back(name);
        // The call replaced the size of the buffer with the length of the name. Without this reset
        // the next name would have only that much room.
        length = 20;
    }
    EXPECT_EQ(names, (std::vector<CString>{u"B", u"D"}));

    // DeleteSubKey refuses a key that has keys below it, while RecurseDeleteKey takes them along.
    EXPECT_EQ(key.DeleteSubKey(u"B"), ERROR_ACCESS_DENIED);
    EXPECT_EQ(key.RecurseDeleteKey(u"B"), ERROR_SUCCESS);
    EXPECT_EQ(key.DeleteSubKey(u"B"), ERROR_FILE_NOT_FOUND);
    CRegKey gone;
    // A handle that is open when its key is deleted remains a known handle, but writing through it
    // reports that the key is gone.
    ASSERT_EQ(gone.Open(key, u"D"), ERROR_SUCCESS);
    EXPECT_EQ(key.DeleteSubKey(u"D"), ERROR_SUCCESS);
    EXPECT_EQ(gone.SetDWORDValue(u"x", 1), ERROR_KEY_DELETED);
    // The address of a local object was never given out as a key, so it must be turned down
    // without being used as one.
    EXPECT_EQ(RegSetValueExW(reinterpret_cast<HKEY>(&gone), u"x", 0, REG_SZ, nullptr, 0),
              ERROR_INVALID_HANDLE);
}

TEST(Registry, TransactionLeavesNoTrace) {
    setText(HKEY_CURRENT_USER, u"T", u"v", u"before");
    // The first round deletes the whole key and lets its transaction end without keep. The second
    // writes again and keeps it, so the last read finds the text of that round.
    for (const bool keep : {false, true}) {
        RegistryTransaction transaction;
        setText(HKEY_CURRENT_USER, u"T", u"v", u"after");
        if (keep)
            transaction.keep();
        else
            CRegKey(HKEY_CURRENT_USER).RecurseDeleteKey(u"T");
    }
    EXPECT_EQ(registryText(HKEY_CURRENT_USER, u"T", u"v"), u"after");
}

TEST(Registry, MirrorsTheMachine) {
    EXPECT_EQ(registryText(HKEY_CURRENT_USER, u"Control Panel\\International", u"sDecimal"), u".");
    // Nothing is written to the registry here: the value follows the machine's setting at the time
    // of reading.
    changeMachine([](Machine& machine) { machine.decimalSign = std::u16string(u","); });
    EXPECT_EQ(registryText(HKEY_CURRENT_USER, u"Control Panel\\International", u"sDecimal"), u",");
}

// Gives each test a new, empty folder. path names a file in it that does not exist until a program
// saves.
class RegistryFile : public testing::Test {
protected:
    RegistryFile() {
        char name[] = "/tmp/registry-XXXXXX";
        // mkdtemp writes the final name over the X's, so it needs an array of its own and not a
        // literal.
        folder = mkdtemp(name);
        path = fromUtf8(folder) + u"/settings";
    }
    ~RegistryFile() override { std::filesystem::remove_all(folder); }

    // Each program has a registry of its own.
    static void program(const std::function<void()>& body) {
        // The child starts with a copy of all memory, so body can use the captured variables, but
        // what it assigns to them is lost to the parent. Only files and the exit status come back.
        // Calls may be nested.
        const pid_t child = fork();
        if (child == 0) {
            body();
            // _exit skips the destructors and the rest of the test run; otherwise the child would
            // delete the folder the parent still uses. A failed check gives status 1, also after
            // an ASSERT has left body early.
            _exit(testing::Test::HasFailure());
        }
        int status = -1;
        waitpid(child, &status, 0);
        // A child that was killed by a signal gives a status other than 0 as well.
        EXPECT_EQ(status, 0);
    }

    std::string folder;
    std::u16string path;
};

TEST_F(RegistryFile, ProgramsKeepEachOthersSettings) {
    program([&] {
        ASSERT_TRUE(openRegistryFile(path));
        setText(HKEY_CURRENT_USER, u"First", u"a", u"1");
        setText(HKEY_CURRENT_USER, u"First", u"b", u"1");
        program([&] { // runs meanwhile, and saves first
            ASSERT_TRUE(openRegistryFile(path));
            setText(HKEY_CURRENT_USER, u"Second", u"a", u"2");
            EXPECT_TRUE(saveRegistry());
        });
        // The file now holds Second, which this program has never seen. Saving must keep it, add
        // First, and bring Second into this program's memory.
        EXPECT_TRUE(saveRegistry());
        EXPECT_EQ(registryText(HKEY_CURRENT_USER, u"Second", u"a"), u"2");
        // A deletion is a change like any other and has to reach the file, as the next program
        // checks.
        CRegKey(HKEY_CURRENT_USER).RecurseDeleteKey(u"Second");
        EXPECT_TRUE(saveRegistry());
    });
    program([&] {
        ASSERT_TRUE(openRegistryFile(path));
        EXPECT_EQ(registryText(HKEY_CURRENT_USER, u"First", u"b"), u"1");
        EXPECT_EQ(registryText(HKEY_CURRENT_USER, u"Second", u"a"), u"(none)");
    });
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}),
              1); // nothing else is left behind
}

// Programs write all their settings when they end, also those that nobody has changed.
TEST_F(RegistryFile, AnUnchangedValueUndoesNoOtherProgramsChange) {
    program([&] {
        ASSERT_TRUE(openRegistryFile(path));
        setText(HKEY_CURRENT_USER, u"Key", u"kept", u"old");
        setText(HKEY_CURRENT_USER, u"Key", u"changed", u"old");
        EXPECT_TRUE(saveRegistry());
        // This program saves "new" for both values while the outer one still knows them as "old".
        program([&] {
            ASSERT_TRUE(openRegistryFile(path));
            setText(HKEY_CURRENT_USER, u"Key", u"kept", u"new");
            setText(HKEY_CURRENT_USER, u"Key", u"changed", u"new");
            EXPECT_TRUE(saveRegistry());
        });
        // Writing the text that is already known is no change, so the other program's "new"
        // survives the save. The value below was "newer" in between, so its "old" counts as
        // changed and wins.
        setText(HKEY_CURRENT_USER, u"Key", u"kept", u"old");
        setText(HKEY_CURRENT_USER, u"Key", u"changed", u"newer");
        setText(HKEY_CURRENT_USER, u"Key", u"changed", u"old"); // there and back is a change
        EXPECT_TRUE(saveRegistry());
        EXPECT_EQ(registryText(HKEY_CURRENT_USER, u"Key", u"kept"), u"new");
        EXPECT_EQ(registryText(HKEY_CURRENT_USER, u"Key", u"changed"), u"old");
    });
}

TEST_F(RegistryFile, MakesItsFolder) {
    program([&] {
        ASSERT_TRUE(openRegistryFile(fromUtf8(folder) + u"/new/folder/settings"));
        setText(HKEY_CURRENT_USER, u"Key", u"name", u"value");
        EXPECT_TRUE(saveRegistry());
        EXPECT_TRUE(std::filesystem::exists(folder + "/new/folder/settings"));
        std::string reason;
        // settings is a file here and cannot serve as a folder, so opening fails and says why.
        EXPECT_FALSE(openRegistryFile(fromUtf8(folder) + u"/new/folder/settings/below", &reason));
        EXPECT_FALSE(reason.empty());
    });
}

TEST_F(RegistryFile, DamagedFileIsRefusedAndStays) {
    program([&] {
        ASSERT_TRUE(openRegistryFile(path));
        setText(HKEY_CURRENT_USER, u"Key\\Below", u"name", u"value");
        ASSERT_TRUE(saveRegistry());
    });
    const auto whole = readFile(path);
    ASSERT_TRUE(whole);
    // After a refused open the registry still works, but it is no longer tied to the file: saving
    // succeeds and the damaged bytes stay exactly as they were.
    const auto refuses = [&](std::vector<std::byte> bytes) {
        ASSERT_TRUE(replaceFile(path, bytes));
        std::string reason;
        EXPECT_FALSE(openRegistryFile(path, &reason));
        EXPECT_FALSE(reason.empty());
        setText(HKEY_CURRENT_USER, u"Key", u"name", u"new");
        EXPECT_TRUE(saveRegistry()); // in memory only
        EXPECT_EQ(readFile(path), bytes);
    };
    // Lengths 0, 7, 14 and so on. The first is an empty file, which is refused although a missing
    // one is accepted.
    for (size_t length = 0; length < whole->size(); length += 7)
        refuses({whole->begin(), whole->begin() + ptrdiff_t(length)});
    // Flips a single bit in every third byte, each time in a fresh copy.
    for (size_t at = 0; at < whole->size(); at += 3) {
        auto damaged = *whole;
        damaged[at] ^= std::byte(4);
        refuses(damaged);
    }
}
