/*
 * Tests the Windows-style helpers for paths, temporary files, file times and global memory, and
 * the shared facts about the machine. Most cases call a function and compare its result or last
 * error with what Windows callers rely on. The memory test follows one handle from allocation
 * through locking to a second, failing free; the last one changes the process-wide machine facts,
 * which no step sets back.
 */
#include "platform/core/Files.h"
#include "platform/core/Machine.h"
#include "platform/core/Text.h"

#include <gtest/gtest.h>

#include <cstring>

using namespace platform;

TEST(Files, SplitsPathsAtEitherSeparator) {
    // The extension starts at the last dot after the last separator, so the dot in "/a.b/c"
    // doesn't count, nor does the one that begins ".profile".
    const struct {
        const char16_t *path, *folder, *name, *extension;
    } cases[] = {
        {u"/home/me/scan.png", u"/home/me/", u"scan", u".png"},
        {u"C:\\x\\a.b.dll", u"C:\\x\\", u"a.b", u".dll"},
        {u"/a.b/c", u"/a.b/", u"c", u""},
        {u".profile", u"", u".profile", u""},
        {u"/x/", u"/x/", u"", u""},
        {u"", u"", u"", u""},
    };
    for (const auto& c : cases) {
        const PathParts parts = splitPath(c.path);
        EXPECT_EQ(parts.folder, c.folder);
        EXPECT_EQ(parts.name, c.name);
        EXPECT_EQ(parts.extension, c.extension);
    }
    EXPECT_EQ(joinPath(u"/a", u"b"), u"/a/b");
    EXPECT_EQ(joinPath(u"/a\\", u"b"), u"/a\\b");
    EXPECT_EQ(joinPath(u"", u"b"), u"b");
    EXPECT_TRUE(samePath(u"/a/./b\\c", u"/a//b/c"));
    EXPECT_FALSE(samePath(u"/a/b", u"/a/B"));
}

TEST(Files, TemporaryFileIsMadeAndFound) {
    WCHAR folder[MAX_PATH];
    WCHAR path[MAX_PATH];
    ASSERT_GT(GetTempPath(MAX_PATH, folder), 0u);
    // With 0 as its number, the function picks a free name and creates the file; three letters of
    // the prefix are used.
    ASSERT_NE(GetTempFileName(folder, u"XWFlong", 0, path), 0u);
    EXPECT_TRUE(fileName(path).starts_with(u"XWF"));
    WCHAR other[MAX_PATH];
    ASSERT_NE(GetTempFileName(folder, u"XWF", 0, other), 0u);
    EXPECT_FALSE(samePath(path, other));
    DeleteFile(other);

    const std::string text = "contents";
    EXPECT_TRUE(replaceFile(path, std::as_bytes(std::span(text))));
    WIN32_FILE_ATTRIBUTE_DATA data;
    ASSERT_TRUE(GetFileAttributesExW(path, GetFileExInfoStandard, &data));
    EXPECT_EQ(data.nFileSizeLow, 8u);
    SYSTEMTIME time;
    ASSERT_TRUE(FileTimeToSystemTime(&data.ftLastWriteTime, &time));
    EXPECT_GE(time.wYear, 2024);

    EXPECT_EQ(readFile(path)->size(), 8u);
    EXPECT_TRUE(DeleteFile(path));
    EXPECT_FALSE(DeleteFile(path));
    EXPECT_EQ(GetLastError(), ERROR_FILE_NOT_FOUND);
    EXPECT_EQ(GetTempFileName(u"/no/such/folder", u"a", 0, path), 0u);
}

TEST(Files, TimesCountFrom1601) {
    const uint64_t steps = 125911584000000000; // 2000-01-01 00:00 UTC, a Saturday
    // The steps are 100 ns long, so 15000 of them are 1.5 ms, which shows as 1 whole millisecond.
    // The casts split the count into its low and high 32 bits.
    const FILETIME start{DWORD(steps + 15000), DWORD(steps >> 32)};
    SYSTEMTIME t;
    ASSERT_TRUE(FileTimeToSystemTime(&start, &t));
    EXPECT_EQ(std::make_tuple(t.wYear, t.wMonth, t.wDay, t.wDayOfWeek, t.wHour, t.wMilliseconds),
              std::make_tuple(2000, 1, 1, 6, 0, 1));
}

TEST(Memory, HasExactlyTheSizeAskedFor) {
    for (const size_t size : {size_t(0), size_t(1), size_t(7), size_t(4097)}) {
        const HGLOBAL memory = GlobalAlloc(GHND, size);
        // Handles have to fit in 32 bits, even in a 64-bit process.
        EXPECT_LE(uintptr_t(memory), UINT32_MAX);
        EXPECT_EQ(GlobalSize(memory), size);
        void* const bytes = GlobalLock(memory);
        ASSERT_NE(bytes, nullptr);
        std::memset(bytes, 1, size);
        // FALSE here means that the last lock is gone, not that the call failed.
        EXPECT_FALSE(GlobalUnlock(memory));
        EXPECT_EQ(GlobalFree(memory), nullptr);
        // GlobalFree returns null on success and the handle itself on failure, so the second free
        // is recognised as one.
        EXPECT_EQ(GlobalFree(memory), memory);
        EXPECT_EQ(GlobalLock(memory), nullptr);
    }
}

TEST(Machine, ChangesAreToldAndFormerFactsStay) {
    // Static, because a lambda without captures can still reach it.
    static int heard = 0;
    listenToMachine([](const Machine& before, const Machine& now) { heard = now.dpi - before.dpi; });
    const Machine& before = machine();
    changeMachine([](Machine& machine) { machine.dpi += 24; });
    EXPECT_EQ(heard, 24);
    // A change must not alter the facts already handed out: the old reference still says 96 while
    // machine() says 96 + 24 = 120.
    EXPECT_EQ(before.dpi, 96);
    EXPECT_EQ(machine().dpi, 120);
    for (int i = 0; i < 25; ++i)
        for (int j = 0; j < i; ++j)
            EXPECT_NE(machine().colours[size_t(i)], machine().colours[size_t(j)]) << i << " and " << j;
}
